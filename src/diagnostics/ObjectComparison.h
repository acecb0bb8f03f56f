#pragma once

#include <list>
#include <vector>

#include "common/FlatMap.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class Object;
class QORBody;

// What the Compare functions of persistent objects share. 0 is equal, otherwise the sign orders the two. Lengths are
// compared by CompareLinear.

inline int CompareBools(bool a, bool b) { return a - b; }
int CompareIntArray(const std::vector<int>& a, const std::vector<int>& b, bool ordered);
int CompareWithAngularTolerance(double a, double b);
// Of the application's notes; no text comes before some.
int CompareApplicationStrings(const Object& a, const Object& b);
// Lists in files hold no entities that have ended.
int CountLiving(const std::vector<int>& entities);
// Entities by their identifiers, which a copy of the model shares.
int CompareEntityTagArrays(const std::vector<int>& a, const std::vector<int>& b, bool ordered);
int CompareEntityTagArrayArrays(const std::vector<std::vector<int>>& a, const std::vector<std::vector<int>>& b);
int CompareKYMItems(QOR::Version version, int a, int b);
// Either may be null, which comes first.
int CompareObjectPointers(TaggedEntity* a, TaggedEntity* b, TaggedEntity::CompareMode mode);
// Puts both lists in order and drops what is null.
int CompareObjectArrays(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b, TaggedEntity::CompareMode mode);
// By their ids; those of different interactions are equal.
int CompareInstances(const Instance* a, const Instance* b);

// The same as CompareObjectArrays, but each object that differs, is missing or is too many becomes a line on the host's
// channel. Answers whether there was none.
struct DifferenceTexts {
  const char* missing = "Missing object";
  const char* differs = "Object differs";
  const char* extra = "Extra object";
};
bool CompareObjectArraysAndReport(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b,
                                  TaggedEntity::CompareMode mode, const DifferenceTexts& texts = {});
// The same for any two collections of objects, which stay as they are.
template <class Objects>
bool CompareObjectsAndReport(const Objects& a, const Objects& b, int mode, const DifferenceTexts& texts = {}) {
  std::vector<TaggedEntity*> mine(a.begin(), a.end()), theirs(b.begin(), b.end());
  return CompareObjectArraysAndReport(mine, theirs, TaggedEntity::CompareMode(mode), texts);
}
// Objects or text may be null.
void ReportObjectDifference(const TaggedEntity* first, const TaggedEntity* second, const char* text);

// How many positions differ; 1 when the lists are not as long.
int CompareRefDefPairArrays(const std::vector<RefDefPair>& a, const std::vector<RefDefPair>& b);
using ObjectRefDefPairMap = FlatMap<TaggedEntity*, std::vector<RefDefPair>, TaggedEntityPtrLessThan>;
int CompareObjectRefDefPairMaps(const ObjectRefDefPairMap& a, const ObjectRefDefPairMap& b,
                                TaggedEntity::CompareMode mode);

// The difference of the counts, else 0 when each two bodies are one model to the kernel and the toolkit. What differs
// is noted with both interactions, unless they are the same.
int CompareBodyArrays(Interaction* interaction, const std::vector<QORBody>& bodies, Interaction* otherInteraction,
                      const std::vector<QORBody>& otherBodies, bool sort, TaggedEntity::CompareMode mode);

// Puts the bodies of two parts side by side.
struct QORBodyLessThanByTopology {
  bool operator()(const QORBody& a, const QORBody& b) const;
};

}  // namespace VOVERAD019

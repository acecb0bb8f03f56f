#pragma once

#include <vector>

#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class QORBody;

// What the Compare functions of persistent objects share. 0 is equal, otherwise the sign orders the two. Lengths are
// compared by CompareLinear.

inline int CompareBools(bool a, bool b) { return a - b; }
int CompareIntArray(const std::vector<int>& a, const std::vector<int>& b, bool ordered);
// Either may be null, which comes first.
int CompareObjectPointers(TaggedEntity* a, TaggedEntity* b, TaggedEntity::CompareMode mode);
// Puts both lists in order and drops what is null.
int CompareObjectArrays(std::vector<TaggedEntity*>& a, std::vector<TaggedEntity*>& b, TaggedEntity::CompareMode mode);
// By their ids; those of different interactions are equal.
int CompareInstances(const Instance* a, const Instance* b);

// Puts the bodies of two parts side by side.
struct QORBodyLessThanByTopology {
  bool operator()(const QORBody& a, const QORBody& b) const;
};

}  // namespace VOVERAD019

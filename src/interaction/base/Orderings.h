#pragma once

#include <map>
#include <utility>

#include "host/Callbacks.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Interaction;
class PatternPosition;
class QORPart;
class SectionClusterData;
struct BendRadiusChangeData;

// The orders of all sets and maps of objects: by tag, never by address, so that every run visits a model in the same
// order. None comes before some.

struct TaggedEntityPtrLessThan {
  bool operator()(const TaggedEntity* a, const TaggedEntity* b) const {
    return a && b ? a->GetTag() < b->GetTag() : !a && b;
  }
};
template <class Kind, class Value>
using ByObject = std::map<Kind*, Value, TaggedEntityPtrLessThan>;
template <class Value>
using ByPair = std::map<RefDefPair, Value, RefDefPairLessThan>;

struct RefDefPairPairLessThan {
  using Key = std::pair<RefDefPair, RefDefPair>;
  bool operator()(const Key& a, const Key& b) const;
};

// The number is a relation's or a geometry's subtype.
struct RefDefRelSubtypePairLessThan {
  using Key = std::pair<RefDefPair, int>;
  bool operator()(const Key& a, const Key& b) const;
};
using RefDefGeomSubtypePairLessThan = RefDefRelSubtypePairLessThan;

// The plane's pair, and a second instance.
struct SymmetryPlaneDefPairLessThan {
  using Key = std::pair<RefDefPair, Instance*>;
  bool operator()(const Key& a, const Key& b) const;
};

// An object and the index of an occurrence in it.
struct OccurrenceLessThan {
  using Key = std::pair<TaggedEntity*, int>;
  bool operator()(const Key& a, const Key& b) const;
};

// Records of other subsystems.
struct PatternPositionLessThan {
  bool operator()(const PatternPosition& a, const PatternPosition& b) const;
};
struct BendRadiusChangeDataLessThan {
  bool operator()(const BendRadiusChangeData& a, const BendRadiusChangeData& b) const;
};
struct SectionClusterDataLessThan {
  bool operator()(const SectionClusterData& a, const SectionClusterData& b) const;
};
struct QORPartLessThan {
  bool operator()(const QORPart& a, const QORPart& b) const;
};

// Features, by the toolkit's identifier.
struct FeatureLessThanById {
  bool operator()(int a, int b) const;
};

// Features in the order of making them anew: as the host decides, otherwise by identifier.
class RecreateFeaturePriorityLessThan {
 public:
  explicit RecreateFeaturePriorityLessThan(const Interaction& interaction);
  bool operator()(int a, int b) const;

 private:
  QOR::ComplexFeaturePriorityCallback priority_;  // may be null
  int interactionTag_;
};

}  // namespace VOVERAD019

#pragma once

#include <utility>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class FoundRelationData;
class RelationFinderInfo;

// Gathers the ends of relations that count while one find is gone through, each with its cluster. Only afterwards do
// they keep out others.
struct RelatedReferenceCollector {
  void Collect(const FoundRelationData& relation, RelationFinderInfo& info);
  void ApplyTo(RelationFinderInfo& info) const;
  // Whether earlier finds have related the far end, or both ends, in this way.
  static bool IsAlreadyRelated(const FoundRelationData& relation, const RelationFinderInfo& info, bool bothEnds);

  std::vector<std::pair<QOR::RelationType, RefDefPair>> members;
};

}  // namespace VOVERAD019

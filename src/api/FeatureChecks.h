#pragma once

#include <set>
#include <vector>

#include "host/Result.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

class Interaction;

FeatureMultipleBodyParameters& SiblingsOf(Interaction* interaction, int feature);

// Whether a feature can be made of some faces, or rest on others. Each check answers success, or why not. Types are
// those of the toolkit; the feature that is there already is 0 for a new one.

// Where a complex feature may have some faces in any case, the others must neither carry features nor lie in a plate.
QOR::ResultType CheckFeatureFaces(Interaction& interaction, int type, int feature, const std::vector<int>& faces,
                                  const std::set<int>* allowed = nullptr);
QOR::ResultType CheckBodiesInOnePart(Interaction& interaction, const std::set<int>& entities);
// Only rigid features are particular about it.
QOR::ResultType CheckRigidFeatureUnder(Interaction& interaction, int type, int feature, const std::vector<int>& unders);
QOR::ResultType CheckAllAreFaces(const std::vector<int>& entities);

// Whether the host lets an interaction use the partitions in which some entities lie. Each is asked about once.
QOR::ResultType CheckPartitionUsage(int interaction, const std::vector<int>& entities);

}  // namespace VOVERAD019

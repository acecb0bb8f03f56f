#pragma once

#include <vector>

#include "adaptors/kernel/QORBody.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

// A feature in a list of those to be made anew. It is known by its identifier when its tag is gone.
struct FeatureBodyId {
  // A null body is that of the feature, an identifier of 0 the feature's own.
  explicit FeatureBodyId(KernelTag feature, const QORBody& body = {}, int identifier = 0);

  KernelTag feature;
  QORBody body;
  int identifier;
};

// How one feature depends on another: it rests on one of its topologies, or has a topology that the other rests on.
enum class FeatureDependency : int { Both, ThroughTopols, ThroughUnders };

// Looks for features that depend on each other in a cycle, so that none can be made before the others. The outputs
// become the features of the cycle, from the one that closes it back to the first, and for each the topologies through
// which it depends on the one before it; both are empty without a cycle. The result becomes 0.
bool FindFeatureDependencyCycle(QOR::Version version, const KernelTags& features, FeatureDependency dependency,
                                FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                std::vector<KernelTags>& topols, QOR::ResultType* result = nullptr);
bool FindFeatureDependencyCycleOfFeature(QOR::Version version, KernelTag feature, FeatureDependency dependency,
                                         FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                         std::vector<KernelTags>& topols, QOR::ResultType* result = nullptr);
// Among all features of a body, through topologies. The result is 5 when they cannot be found.
bool FindFeatureDependencyCycleOfBody(QOR::Version version, const QORBody& body,
                                      FeatureMultipleBodyParameters& parameters, KernelTags& cycle,
                                      std::vector<KernelTags>& topols, QOR::ResultType* result = nullptr);

}  // namespace VOVERAD019

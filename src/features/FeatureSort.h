#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
struct FeatureBodyId;

// The order in which features leave the model before a change and are made anew after it.
class FeatureSort {
 public:
  // Each feature after all that it rests on, otherwise as the host decides. One in a cycle is left out.
  static void SortFeaturesInRecreateOrder(Interaction* interaction, std::vector<FeatureBodyId>& features);
  static void SortFeaturesInRecreateOrder(Interaction* interaction, std::vector<int>& features);

  // A group for each feature that rests on none of the others: the rigid features that go with it, each before those
  // that rest on it. False when features that hang together have no single one that all others rest on, or when a
  // feature would have to go twice.
  static bool GetSortedArrayOfFeaturesAndDependenciesInRemoveOrder(Interaction* interaction,
                                                                   const std::vector<int>& features,
                                                                   std::vector<std::vector<int>>& groups);
};

}  // namespace VOVERAD019

/*
 * Answers questions that join features with the topology they lie on or rest on: what lies under a
 * feature, which features of a topology depend on it, and whether two topologies are linked. Most
 * lists come from AskTopolFeatures, so corner features are gone and the rest is reduced through
 * the caller's Parameters before anything is compared by tag. AnyOverEntityNeighbours spreads a
 * yes-or-no question from an entity to its neighbours by calling itself.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"

// Features together with the topology that they lie on.
namespace VOVERAD019 {

namespace {

// A topology that cannot be read gives an empty list, so to the callers it looks like one without
// features.
KernelTags FeaturesOn(KernelTag topol, FeatureMultipleBodyParameters& parameters) {
  KernelTags features;
  KYMUtils::AskTopolFeatures(parameters.GetVersion(), topol, parameters, features);
  return features;
}

KernelTags ShellPartners(KernelTag face) {
  int status = KYM::ShellPartner::None;
  double distance = 0;
  KernelArray<int> partners;
  const int error = KYM_FACE_find_shell_partners(face, &status, &partners.count, &partners.array, &distance);
  // An error and a status of None both count as no partners.
  return error || status == KYM::ShellPartner::None ? KernelTags() : partners.ToVector();
}

}  // namespace

bool KYMUtils::FeatureTopolsAreAllFaces(KernelTag feature, Parameters& parameters) {
  KernelTags topols;
  AskFeatureTopolList(feature, parameters, topols);
  // Holds for an empty list as well, so a feature without topologies answers true.
  return std::ranges::all_of(topols, [](KernelTag topol) { return BXUtils().EntityIsFace(topol); });
}

// Goes down two levels: from the feature to its first under, from there to the first Rigid feature
// on it, and on to that one's first under. The output is written only when each step finds
// something.
bool KYMUtils::GetStackedRigidFeatureUnder(QOR::Version version, KernelTag feature, Parameters& parameters,
                                           KernelTag& under) {
  if (!IsFeatureOfType(version, feature, KYM::FeatureType::Rigid)) return false;
  KernelTags unders;
  KernelTags below;
  if (!AskFeatureUnders(feature, parameters, unders) || unders.empty()) return false;
  // The return value can be ignored, because a topology that cannot be read leaves the list empty,
  // which the next line tests.
  AskTopolFeaturesOfType(version, unders.front(), KYM::FeatureType::Rigid, parameters, below);
  if (below.empty() || !AskFeatureUnders(below.front(), parameters, unders) || unders.empty()) return false;
  under = unders.front();
  return true;
}

bool KYMUtils::AskTopolDependentFeatures(QOR::Version version, KernelTag topol, Parameters& parameters,
                                         KernelTags& features) {
  const bool succeeded = AskTopolFeatures(version, topol, parameters, features);
  // A feature whose role cannot be found on this body stays in the list, since AskTopolFeatureRole
  // then answers NotVariational.
  std::erase_if(features, [&](KernelTag feature) {
    return AskTopolFeatureRole(version, topol, feature, parameters) == KYM::Role::RemainsVariational;
  });
  return succeeded;
}

// Tests the entity first, then its neighbours. An edge leads to its faces, and each of these may
// lead to its shell partners; there the recursion ends, because a face passes the flag on as
// false.
bool KYMUtils::AnyOverEntityNeighbours(QOR::Version version, EntityPredicate holds, KernelTag entity,
                                       bool followShellPartners) {
  if (holds(version, entity)) return true;
  BXUtils bx;
  KernelTags neighbours;
  if (bx.EntityIsFace(entity)) {
    if (followShellPartners) neighbours = ShellPartners(entity);
    followShellPartners = false;  // not back again
  } else if (bx.EntityIsEdge(entity) || bx.EntityIsVertex(entity)) {
    neighbours = bx.EdgeOrVertexGetFaces(entity);
  }
  return std::ranges::any_of(neighbours, [&](KernelTag neighbour) {
    // The lambda captures the flag by reference and so sees the value changed above.
    return AnyOverEntityNeighbours(version, holds, neighbour, followShellPartners);
  });
}

bool KYMUtils::EntityHasNonVariationalComplexFeature(QOR::Version version, KernelTag entity) {
  return AnyOverEntityNeighbours(version, TopolHasNonVariationalComplexFeature, entity, true);
}

bool KYMUtils::TopolHasFeaturesOtherThan(KernelTag topol, KernelTag feature, Parameters& parameters) {
  return std::ranges::any_of(FeaturesOn(topol, parameters), [&](KernelTag other) { return other != feature; });
}

bool KYMUtils::TopolHasUnfilteredFeature(KernelTag topol, Parameters& parameters) {
  return !FeaturesOn(topol, parameters).empty();  // corner features are left out already
}

bool KYMUtils::FindFeaturesLinkingTopols(QOR::Version version, KernelTag topol, KernelTag otherTopol,
                                         Parameters& parameters, KernelTags* features) {
  if (features) features->clear();
  KernelTags dependent;
  AskDependentFeatures(version, topol, parameters, dependent);
  const KernelTags on = FeaturesOn(otherTopol, parameters);
  // When each side has exactly one feature, a shared one links them whatever its type. With two or
  // more on either side, only shared Rigid features count.
  const bool mayBeOfAnyType = dependent.size() == 1 && on.size() == 1;
  bool isLinked = false;
  for (const KernelTag feature : dependent) {
    if (!Contains(on, feature)) continue;
    if (!mayBeOfAnyType && !IsFeatureOfType(version, feature, KYM::FeatureType::Rigid)) continue;
    isLinked = true;
    // Without a list to fill, the first link settles the answer.
    if (!features) break;
    features->push_back(feature);
  }
  return isLinked;
}

}  // namespace VOVERAD019

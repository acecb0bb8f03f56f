/*
 * Lists the features that lie on a topology or belong to a body, and answers yes-or-no questions
 * built on these lists. Raw tags come from the toolkit through two helpers, one for a topology and
 * one for a body. They are then thinned in a fixed order: by type where one is asked for, by
 * corner attribute, and last by the caller's Parameters, which reduce them to master features.
 * Some methods stop before that last step, so their lists may be longer.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"

// The features of a topology and of a body.
namespace VOVERAD019 {

namespace {

// The host marks the features of its corners with an attribute of its own, and wants them left alone.
void RemoveCornerFeatures(KernelTags& features) {
  // A definition of 0 means there is nothing to filter by, and the list stays as it is.
  const KernelTag attdef = QOR::StaticData::GetCornerCPFAttDefForFiltering();
  if (attdef == 0) return;
  std::erase_if(features, [&](KernelTag feature) { return KYMUtils::EntityHasAttrib(feature, attdef); });
}

// Corner features are looked for only among Complex ones. For other types the type test alone
// decides.
void KeepTypeWithoutCorners(QOR::Version version, int type, KernelTags& features) {
  std::erase_if(features, [&](KernelTag feature) { return KYMUtils::AskFeatureType(version, feature) != type; });
  if (type == KYM::FeatureType::Complex) RemoveCornerFeatures(features);
}

// False for what is no live face, edge or vertex.
bool AskFeaturesOn(KernelTag topol, KernelTags& features) {
  // Cleared before any test, so a failure leaves an empty list. TopolHasFeatureOfType ignores the
  // return value and relies on this.
  features.clear();
  if (!BXUtils().EntityIsFaceEdgeOrVertex(topol)) return false;
  KernelArray<int> found;
  if (KYM_TOPOL_ask_feats(topol, &found.count, &found.array)) return false;
  features = found.ToVector();
  return true;
}

// Unlike AskFeaturesOn, this leaves the caller's list untouched on failure.
bool AskFeaturesOfBody(KernelTag body, int identifier, KernelTags& features) {
  KernelArray<int> found;
  if (KYM_PART_find_feats(body, identifier, &found.count, &found.array)) return false;
  features = found.ToVector();
  return true;
}

}  // namespace

// Of a topology.

bool KYMUtils::AskTopolFeatures(QOR::Version, KernelTag topol, Parameters& parameters, KernelTags& features) {
  // False means either that the topology could not be read or that the reduction to master
  // features failed.
  if (!AskFeaturesOn(topol, features)) return false;
  RemoveCornerFeatures(features);
  return parameters.ReduceToMasterFeatures(features);
}

bool KYMUtils::AskTopolFeaturesOfType(QOR::Version version, KernelTag topol, int type, Parameters& parameters,
                                      KernelTags& features) {
  if (!AskFeaturesOn(topol, features)) return false;
  // The type is asked of the raw features, before they are reduced.
  KeepTypeWithoutCorners(version, type, features);
  return parameters.ReduceToMasterFeatures(features);
}

bool KYMUtils::TopolHasFeatureOfType(QOR::Version version, KernelTag topol, int type) {
  // Without Parameters there is no reduction to masters. That does not matter here, since only
  // emptiness counts.
  KernelTags features;
  AskFeaturesOn(topol, features);
  KeepTypeWithoutCorners(version, type, features);
  return !features.empty();
}

int KYMUtils::AskTopolFeatureRole(QOR::Version version, KernelTag topol, KernelTag feature, Parameters& parameters,
                                  Result* result) {
  // This is the answer when no sibling of the feature is found on the topology's body, so callers
  // that need to tell the cases apart must pass result.
  int role = KYM::Role::NotVariational;
  KernelTag sibling = 0;
  const bool isKnown = parameters.FindSiblingFeatureOnBody(QORBody::BodyTagOfEntity(topol), feature, sibling, true) &&
                       KYM_TOPOL_ask_variational(topol, sibling, OptionsFor(version), &role) == 0;
  SetResult(result, isKnown ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed);
  return role;
}

bool KYMUtils::TopolHasNonVariationalComplexFeature(QOR::Version version, KernelTag topol) {
  auto parameters = Parameters::OfBodyWith(version, topol);
  KernelTags features;
  AskTopolFeaturesOfType(version, topol, KYM::FeatureType::Complex, parameters, features);
  return std::ranges::any_of(features, [&](KernelTag feature) {
    return AskTopolFeatureRole(version, topol, feature, parameters) == KYM::Role::NotVariational;
  });
}

// Intersects the feature lists of the topologies, then looks for a Rigid one in what is left. With
// lists {5, 7} and {7, 9}, only 7 is tested. No topologies at all give false.
bool KYMUtils::TopolsShareRigidFeature(QOR::Version version, const KernelTags& topols, Parameters& parameters) {
  KernelTags shared;
  bool isFirst = true;
  for (const KernelTag topol : topols) {
    KernelTags features;
    AskTopolFeatures(version, topol, parameters, features);
    // The first list seeds the intersection; the erase below then removes nothing from it.
    if (isFirst) shared = features;
    std::erase_if(shared, [&](KernelTag feature) { return !Contains(features, feature); });
    if (shared.empty()) return false;
    isFirst = false;
  }
  return std::ranges::any_of(
      shared, [&](KernelTag feature) { return IsFeatureOfType(version, feature, KYM::FeatureType::Rigid); });
}

// Of a body.

bool KYMUtils::FindPartFeatures(KernelTag body, int identifier, KernelTags& features) {
  if (!AskFeaturesOfBody(body, identifier, features)) return false;
  RemoveCornerFeatures(features);
  return true;
}

bool KYMUtils::FindFeaturesInPart(KernelTag body, int identifier, KernelTags& features, Parameters& parameters) {
  if (!FindPartFeatures(body, identifier, features)) return false;
  // The outcome of the reduction is not passed on: true says that the body's features were read.
  parameters.ReduceToMasterFeatures(features);
  return true;
}

bool KYMUtils::FindPartFeaturesOfType(QOR::Version version, KernelTag body, int identifier, int type,
                                      KernelTags& features) {
  // Collected in a local list, so the caller's features survive a failed call.
  KernelTags found;
  if (!AskFeaturesOfBody(body, identifier, found)) return false;
  KeepTypeWithoutCorners(version, type, found);
  features = std::move(found);
  return true;
}

bool KYMUtils::FindPartFeaturesFiltered(QOR::Version version, KernelTag body, int identifier, int type,
                                        Parameters& parameters, KernelTags& features) {
  // On failure the reduction is skipped and features still holds what the caller put in.
  if (!FindPartFeaturesOfType(version, body, identifier, type, features)) return false;
  parameters.ReduceToMasterFeatures(features);
  return true;
}

}  // namespace VOVERAD019

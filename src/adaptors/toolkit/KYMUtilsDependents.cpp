/*
 * Works out which features depend on an entity or a feature, which lie beneath one, and which have
 * to go along with others. Single steps lead from an entity to features, or from a feature to its
 * topologies or unders. CollectTransitively alternates two such steps until nothing new turns up,
 * and CollectOverFeatureItems starts that walk from each item of a feature. One set serves as
 * result and as guard against cycles. The last functions use such lists to order removals, delete
 * orphans and find a face to place a rigid feature by.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"

// Features that depend on each other: one rests on faces of another, its unders.
namespace VOVERAD019 {

namespace {

using Parameters = FeatureMultipleBodyParameters;

void KeepType(QOR::Version version, int type, KernelTags& features) {
  std::erase_if(features, [&](KernelTag feature) { return !KYMUtils::IsFeatureOfType(version, feature, type); });
}

// A step answers what hangs on an item; a collector adds all that hangs on it, near and far.
using Step = bool (*)(QOR::Version, KernelTag item, Parameters&, KernelTags& found);
using Collector = bool (*)(QOR::Version, KernelTag item, Parameters&, KernelTagSet& found);

// Goes on from the children of an item to what the next step gives for each, and from there again. What was visited
// before is not entered again, so that cycles end.
bool CollectTransitively(QOR::Version version, KernelTag item, Parameters& parameters, KernelTagSet& visited,
                         Step children, Step next) {
  // Only children enter the visited set, not the item itself. Say face 10 has the dependent
  // feature 20 with topologies 11 and 12: 20 is recorded, then 11 and 12 are asked, and when 11
  // answers 20 again nothing is left to follow.
  KernelTags found;
  bool succeeded = children(version, item, parameters, found);
  // The insert in the test does two jobs: it records the child as a result, and it drops children
  // met before, repeats within this answer included.
  std::erase_if(found, [&](KernelTag child) { return !visited.insert(child).second; });
  for (const KernelTag child : found) {
    KernelTags items;
    next(version, child, parameters, items);
    for (const KernelTag further : items) {
      succeeded = CollectTransitively(version, further, parameters, visited, children, next);
      if (!succeeded) return false;
    }
    if (!succeeded) break;
  }
  return succeeded;
}

bool CollectDependentFeaturesThroughTopols(QOR::Version version, KernelTag entity, Parameters& parameters,
                                           KernelTagSet& features) {
  return CollectTransitively(version, entity, parameters, features, KYMUtils::AskDependentFeatures,
                             KYMUtils::CollectFeatureTopols);
}

bool CollectDependentComplexFeaturesThroughRoleTopols(QOR::Version version, KernelTag entity, Parameters& parameters,
                                                      KernelTagSet& features) {
  // Only complex features are followed here, so a complex one that is reached just through another
  // type is missing from the result.
  return CollectTransitively(version, entity, parameters, features, KYMUtils::AskDependentComplexFeatures,
                             KYMUtils::CollectNotVariationalTopols);
}

bool CollectTopolFeaturesThroughUnders(QOR::Version version, KernelTag topol, Parameters& parameters,
                                       KernelTagSet& features) {
  return CollectTransitively(version, topol, parameters, features, KYMUtils::AskTopolFeatures,
                             KYMUtils::CollectFeatureUnders);
}

// Collects over all items that the step gives for a feature. The list stays as it is when something fails.
bool CollectOverFeatureItems(QOR::Version version, KernelTag feature, Parameters& parameters, KernelTags& features,
                             Step step, Collector collect) {
  KernelTags items;
  if (!step(version, feature, parameters, items)) return false;
  // The set is shared by all items, so what was reached from one is not walked again for the next.
  // The feature itself is not kept out if a walk comes back to it.
  KernelTagSet found;
  for (const KernelTag item : items) {
    if (!collect(version, item, parameters, found)) return false;
  }
  features.assign(found.begin(), found.end());
  return true;
}

// The features on the faces around a feature, with repeats. Its unders do not count.
KernelTags FindAdjacentFeaturesOfType(QOR::Version version, KernelTag feature, int type, Parameters& parameters) {
  KernelTags features;
  KernelTags topols;
  KernelTags unders;
  KYMUtils::AskFeatureTopolList(feature, parameters, topols);
  KYMUtils::AskFeatureUnders(feature, parameters, unders);
  const KernelTagSet own(topols.begin(), topols.end());
  const KernelTagSet below(unders.begin(), unders.end());
  BXUtils bx;
  for (const KernelTag topol : own) {
    if (!bx.EntityIsFace(topol)) continue;
    for (const KernelTag neighbour : bx.FaceGetAdjacentFaceSet(topol)) {
      // A face within the feature is no neighbour of it. Two of the faces that remain may belong
      // to the same feature, which is where the repeats come from.
      if (own.contains(neighbour) || below.contains(neighbour)) continue;
      KernelTags found;
      KYMUtils::AskTopolFeaturesOfType(version, neighbour, type, parameters, found);
      Append(features, found);
    }
  }
  return features;
}

// Appends a complex feature after those that depend on it, unless it is handled already.
void AppendAfterDependents(QOR::Version version, KernelTag feature, Parameters& parameters, KernelTagSet& handled,
                           KernelTags& features) {
  // Other types end here without a look at what hangs on them. Complex features beyond them are
  // still met, since the list of dependents below already reaches near and far.
  if (!KYMUtils::IsFeatureOfType(version, feature, KYM::FeatureType::Complex)) return;
  // Marked before going deeper, so that two features that depend on each other do not call each
  // other forever.
  if (!handled.insert(feature).second) return;
  KernelTags dependent;
  KYMUtils::FindDependentFeaturesOfTopols(version, feature, parameters, dependent);
  // When B depends on A and C on B, the list becomes C, B, A, so a caller can delete from the
  // front without taking away what a later entry rests on.
  for (const KernelTag next : dependent) AppendAfterDependents(version, next, parameters, handled, features);
  features.push_back(feature);
}

}  // namespace

// Features that depend on an entity.

bool KYMUtils::AskDependentFeatures(QOR::Version, KernelTag entity, Parameters& parameters, KernelTags& features) {
  if (!BXUtils().EntityIsFaceEdgeOrVertex(entity)) return false;
  KernelArray<int> found;
  const int error = KYM_ENTITY_ask_dependent_feats(entity, &found.count, &found.array);
  // Taken over before the error is looked at, so the caller's list is replaced either way. Only a
  // good answer is reduced to master features.
  features = found.ToVector();
  if (error) return false;
  parameters.ReduceToMasterFeatures(features);
  return true;
}

bool KYMUtils::AskDependentComplexFeatures(QOR::Version version, KernelTag entity, Parameters& parameters,
                                           KernelTags& features) {
  KernelTags dependent;
  if (!AskDependentFeatures(version, entity, parameters, dependent)) return false;
  KeepType(version, KYM::FeatureType::Complex, dependent);
  features = std::move(dependent);
  return true;
}

KernelTags KYMUtils::AskDependentFeaturesOfType(QOR::Version version, KernelTag entity, int type,
                                                Parameters& parameters) {
  KernelTags features;
  AskDependentFeatures(version, entity, parameters, features);
  KeepType(version, type, features);
  return features;
}

bool KYMUtils::EntityHasDependentFeatures(KernelTag entity, Parameters& parameters) {
  KernelTags features;
  return AskDependentFeatures(parameters.GetVersion(), entity, parameters, features) && !features.empty();
}

bool KYMUtils::CollectDependentFeaturesTransitively(QOR::Version version, KernelTag entity, Parameters& parameters,
                                                    KernelTags& features) {
  KernelTagSet found;
  const bool succeeded = CollectDependentFeaturesThroughTopols(version, entity, parameters, found);
  features.assign(found.begin(), found.end());
  return succeeded;
}

KernelTags KYMUtils::CollectDependentFeaturesOfTypeTransitively(QOR::Version version, KernelTag entity, int type,
                                                                Parameters& parameters) {
  KernelTags features;
  CollectDependentFeaturesTransitively(version, entity, parameters, features);
  // Filtered only after the walk, so that features of other types still lead on to those of the
  // wanted one.
  KeepType(version, type, features);
  return features;
}

// Features that depend on a feature, and those that it rests on.

bool KYMUtils::FindDependentFeaturesOfTopols(QOR::Version version, KernelTag feature, Parameters& parameters,
                                             KernelTags& features) {
  return CollectOverFeatureItems(version, feature, parameters, features, CollectFeatureTopols,
                                 CollectDependentFeaturesThroughTopols);
}

bool KYMUtils::FindDependentFeatures(QOR::Version version, KernelTag feature, Parameters& parameters,
                                     KernelTags& features) {
  const int type = AskFeatureType(version, feature);
  if (type != KYM::FeatureType::Rigid && type != KYM::FeatureType::Complex) return false;
  // A rigid feature starts from all its topologies, a complex one only from those that are not
  // variational. From there on the walk is the same for both.
  return CollectOverFeatureItems(version, feature, parameters, features,
                                 type == KYM::FeatureType::Rigid ? CollectFeatureTopols : CollectNotVariationalTopols,
                                 CollectDependentComplexFeaturesThroughRoleTopols);
}

bool KYMUtils::FindDependentFeaturesOfUnders(QOR::Version version, KernelTag feature, Parameters& parameters,
                                             KernelTags& features) {
  return CollectOverFeatureItems(version, feature, parameters, features, CollectFeatureUnders,
                                 CollectTopolFeaturesThroughUnders);
}

// Features that go.

KernelTags KYMUtils::RemoveComplexProceduralFeatures(QOR::Version version, const KernelTags& features,
                                                     Parameters& parameters) {
  KernelTags removed;
  // Nothing is deleted here; the features that have to go are only listed. The given ones count as
  // handled from the start, so they are not listed themselves, even when they are complex and
  // adjacent to one another. The set also absorbs the repeats among adjacent features.
  KernelTagSet handled(features.begin(), features.end());
  for (const KernelTag feature : features) {
    for (const KernelTag complex :
         FindAdjacentFeaturesOfType(version, feature, KYM::FeatureType::Complex, parameters)) {
      AppendAfterDependents(version, complex, parameters, handled, removed);
    }
  }
  return removed;
}

bool KYMUtils::DeleteOrphanUnderOnlyFeatures(Parameters& parameters) {
  KernelTags orphans;
  Parameters now = parameters.Anew();  // the model has changed
  for (const QORBody& body : parameters.GetBodies()) {
    if (IsGone(body.tag())) continue;  // a part keeps it until it is undone
    KernelTags features;
    if (!FindPartFeatures(body.tag(), 0, features)) return false;
    for (const KernelTag feature : features) {
      if (!now.GetFeaturePropertiesValue(feature)) continue;
      KernelTags topols;
      if (!AskSingleFeatureTopols(feature, topols)) return false;
      if (!topols.empty()) continue;

      // Its unders are wanted while a sibling holds topologies.
      if (!AskFeatureTopolList(feature, now, topols)) return false;
      // The feature has no topologies itself here. If no sibling has any either, it goes, with or
      // without unders. If a sibling has some, its own unders decide: with 2 of them it stays,
      // with 0 it goes.
      KernelArray<int> own;
      if (!topols.empty()) {
        if (KYM_FEAT_ask_unders(feature, &own.count, &own.array, nullptr)) return false;
        if (own.count > 0) continue;
      }
      orphans.push_back(feature);
    }
  }
  // Deleted only after all bodies were searched, so a failure on the way returns false with
  // nothing deleted.
  std::ranges::for_each(orphans, DeleteFeatureOnly);
  return true;
}

// A face that a rigid feature can be placed by.

bool KYMUtils::GetRigidFeatureLayerFace(QOR::Version version, KernelTag feature, Parameters& parameters,
                                        KernelTag& face) {
  if (!IsFeatureOfType(version, feature, KYM::FeatureType::Rigid)) return false;
  // The feature's own layer faces come first. The features below are tried only when it has none,
  // and the first of them with any decides.
  KernelTags layers = FindLayerFacesOfFeature(version, feature, parameters);
  if (layers.empty()) {
    KernelTags below;
    FindDependentFeaturesOfUnders(version, feature, parameters, below);
    for (const KernelTag lower : below) {
      layers = FindLayerFacesOfFeature(version, lower, parameters);
      if (!layers.empty()) break;
    }
  }
  if (layers.empty()) return false;
  face = layers.front();
  return true;
}

bool KYMUtils::GetRigidFeaturePlanarUnder(QOR::Version version, KernelTag feature, Parameters& parameters,
                                          KernelTag& face) {
  if (!IsFeatureOfType(version, feature, KYM::FeatureType::Rigid)) return false;
  KernelTags candidates;
  FindDependentFeaturesOfUnders(version, feature, parameters, candidates);
  // Going first makes the feature's own under the weakest choice, as any feature below with a
  // planar one overrides it. With candidates 5, 7 and 9, where the first unders of 5 and 7 are
  // planar and that of 9 is not, the face is the one of 7.
  candidates.insert(candidates.begin(), feature);
  // The last one counts.
  bool isFound = false;
  for (const KernelTag candidate : candidates) {
    KernelTags unders;
    if (!AskFeatureUnders(candidate, parameters, unders) || unders.empty()) continue;
    if (!BXUtils().FaceIsPlanar(unders.front())) continue;
    face = unders.front();
    isFound = true;
  }
  return isFound;
}

}  // namespace VOVERAD019

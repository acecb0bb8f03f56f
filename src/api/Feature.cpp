/*
 * Answers the host's questions about features, creates hole features and writes the properties
 * kept on rigid ones. Most entry points run alike: an EntryScope is opened, See is shown the tags,
 * and work goes on only while the scope holds. The toolkit is then asked through KYMUtils, often
 * with the sibling parameters that SiblingsOf fetches for the feature. Answers are gathered in
 * local vectors and copied to the host's arrays afterwards. Failures go through Refuse, and tests
 * such as "if (result)" rely on success being zero.
 */
#include <algorithm>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/FeatureProperties.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/FeatureChecks.h"
#include "api/HostGeometry.h"
#include "api/HostHoles.h"
#include "configure/ConfigureManagerBase.h"
#include "features/FeatureCycles.h"
#include "features/FeatureProcedureRecreateCallbackInformation.h"
#include "features/FeatureSort.h"
#include "host/Features.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/RigidFeatureCSys.h"
#include "update/UpdateManager.h"

namespace VOVERAD019::Implementation {
namespace {

// Guards the entry points that deal with properties or a rigid position. They answer
// ResultTypeNotFound when this is false, even though the feature may well exist as another type.
bool IsRigid(const EntryScope& entry, int feature) {
  return KYMUtils::IsFeatureOfType(entry->GetInterfaceVersion(), feature, KYM::FeatureType::Rigid);
}

FeatureProperties PropertiesOf(const EntryScope& entry, int feature) {
  return {entry->GetFeaturePropertiesAttDefTag(), entry->GetInterfaceVersion(), feature};
}

// The last to be made anew comes first.
void GetDependentFeatures(EntryHandle& handle, int feature, FeatureDependency dependency,
                          decltype(KYMUtils::FindDependentFeaturesOfTopols)* find, Array<int>& features,
                          ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  const Version version = entry->GetInterfaceVersion();
  FeatureMultipleBodyParameters& siblings = SiblingsOf(entry, feature);
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  // This must come before the sort: features that depend on each other in a ring have no recreate
  // order. On a cycle the host's list is left as it was. The cycle and its topologies are dropped
  // here; FeatureFindCycles hands them over.
  if (FindFeatureDependencyCycleOfFeature(version, feature, dependency, siblings, cycle, topols, &result)) {
    entry.Refuse(ResultTypeRecreateCycle);
    return;
  }
  // The list works both ways. What the host put into it is the starting content for the search,
  // and the outcome replaces it below.
  std::vector<int> dependents = FromHost(features);
  if (find(version, feature, siblings, dependents)) {
    // Sorting gives the order of making anew, and the reversal turns it round: 5, 8, 9 becomes 9,
    // 8, 5. When the search returns false, the vector goes back unsorted.
    FeatureSort::SortFeaturesInRecreateOrder(entry, dependents);
    std::ranges::reverse(dependents);
  }
  ToHost(dependents, &features);
}

// On all siblings of a rigid feature, or on none.
template <class T>
void SetProperty(const EntryScope& entry, int feature, T value, T (FeatureProperties::*get)() const,
                 bool (FeatureProperties::*set)(T)) {
  if (!IsRigid(entry, feature)) return entry.Refuse(ResultTypeNotFound);
  // Only the features in this list are written. The feature named by the caller gets the value as
  // one of them, not through a write of its own.
  std::vector<int> siblings;
  if (!SiblingsOf(entry, feature).FindRPFSiblingFeatures(feature, siblings)) return entry.Refuse(ResultTypeFailed);
  std::vector<std::pair<FeatureProperties, T>> changed;  // with what it had before
  // The old value is read and stored before the new one is written, since a later sibling may fail
  // and the earlier ones must then go back. The reference into the vector is used only until the
  // next emplace_back, which may move the elements.
  for (const int sibling : siblings) {
    FeatureProperties& properties = changed.emplace_back(PropertiesOf(entry, sibling), T{}).first;
    changed.back().second = (properties.*get)();
    if ((properties.*set)(value)) continue;
    // The one that failed is taken out, because only the ones before it were changed. If the third
    // of three siblings fails, the first two get their own old values back, which may differ from
    // each other.
    changed.pop_back();
    for (auto& [written, before] : changed) (written.*set)(before);
    return entry.Refuse(ResultTypeFailed);
  }
}

// While a configure has the host construct features, only one clear place counts; later the first one.
bool FindFlangePosition(const EntryScope& entry, int bend, FlangePosition& position) {
  const UpdateManager* const update = entry->GetUpdateManager();
  const ConfigureManagerBase* const configure = update ? update->GetConfigureManager() : nullptr;
  // All these conditions must hold for the configure's own positions to be used; otherwise the
  // update manager is asked. In this branch a bend with no position, or with two or more, yields
  // false without any refusal, so the caller gets no error code from here.
  if (APISupport::GetApiLevel() >= 2 && configure && configure->IsCPFConstructionCallbackInProgress()) {
    const std::vector<FlangePosition>* const positions = configure->GetContourFlangeBendPositions(bend);
    if (!positions || positions->size() != 1) return false;
    position = positions->front();
    return true;
  }
  // This code stands if there is no update manager to ask. Otherwise the call below receives it
  // and may put a more exact one in its place.
  ResultType result = ResultTypeNotConfigured;
  const bool isFound = update && update->GetContourFlangeBendPosition(bend, position, result);
  if (!isFound) entry.Refuse(result);
  return isFound;
}

bool IsFeatureOrHole(const EntryScope& entry, int tag) {
  const Version version = entry->GetInterfaceVersion();
  return KYMUtils::IsFeature(version, tag) || KYMUtils::IsHole(version, tag);
}

}  // namespace

int CreateHoleFeature(EntryHandle& handle, const HoleFeatureData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(data);
  if (!entry) return 0;
  // Data that can't be converted leaves the optional empty, so the interaction isn't asked at all.
  // Feature 0 then leads to the same refusal as a creation that failed.
  const std::optional<HoleFeatureDataUnit> hole = HoleFeatureDataToUnit(data);
  const int feature = hole ? entry->CreateHoleFeature(*hole) : 0;
  if (!feature) entry.Refuse(ResultTypeFailed);
  return feature;
}

// What a feature is.

FeatureType FeatureGetType(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return FeatureTypeNone;
  // Holes are let through along with features, but only the types rigid and complex have a
  // counterpart for the host. Any other type falls through to the refusal, just like a tag that is
  // neither.
  if (IsFeatureOrHole(entry, feature)) {
    const int type = KYMUtils::AskFeatureType(entry->GetInterfaceVersion(), feature);
    if (type == KYM::FeatureType::Rigid) return FeatureTypeRigid;
    if (type == KYM::FeatureType::Complex) return FeatureTypeComplex;
  }
  entry.Refuse(ResultTypeFailed);
  return FeatureTypeNone;
}

int FeatureGetIdentifier(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  return entry ? KYMUtils::AskFeatureIdentifier(feature) : 0;
}

bool FeatureIsDormant(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  return entry && KYMUtils::IsFeatureDormant(feature);
}

bool FeatureIsComplete(EntryHandle& handle, int feature) {
  const EntryScope entry(handle);
  entry.See(feature);
  return entry && KYMUtils::IsFeatureComplete(feature, SiblingsOf(entry, feature));
}

bool FeatureIsPristine(EntryHandle& handle, int feature, Array<int>& offendingTopologies, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return false;
  std::vector<int> offending;
  int error = 0;
  // The answer and the error are separate. Offending topologies are handed over even if error is
  // set, and the bool is returned as it came, so it counts only when result shows no failure.
  const bool isPristine = KYMUtils::IsFeaturePristine(feature, SiblingsOf(entry, feature), &offending, &error);
  ToHost(offending, &offendingTopologies);
  if (error) entry.Refuse(ResultTypeFailed);
  return isPristine;
}

void FeatureGetCanonicalCounts(EntryHandle& handle, int feature, int& first, int& second, ResultType& result) {
  const EntryScope entry(handle);
  entry.See(feature);
  if (!entry) return;
  // The scope above was opened without result; the code comes straight from this call, which also
  // fills both counts.
  KYMUtils::AskFeatureCanonicalCounts(entry->GetInterfaceVersion(), feature, SiblingsOf(entry, feature), first, second,
                                      &result);
}

// Its topologies and unders, each with its label.

void FeatureGetTopols(EntryHandle& handle, int feature, Array<int>& topologies, Array<int>& companions,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  std::vector<int> found, labels;
  // A failure is refused but doesn't end the function: both lists are still handed over, with
  // whatever was found up to then.
  if (!KYMUtils::AskFeatureTopols(feature, SiblingsOf(entry, feature), found, labels)) entry.Refuse(ResultTypeFailed);
  ToHost(found, &topologies);
  ToHost(labels, &companions);
}

void FeatureGetUnders(EntryHandle& handle, int feature, Array<int>& unders, Array<int>& secondUnders,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  // The code is tested as well as the scope, so a result that is already set stops the query even
  // if the scope still holds.
  if (!entry || result) return;
  std::vector<int> found, labels;
  if (!KYMUtils::AskFeatureUnders(feature, SiblingsOf(entry, feature), found, &labels)) entry.Refuse(ResultTypeFailed);
  ToHost(found, &unders);
  ToHost(labels, &secondUnders);
}

int FeatureGetLabelledTopols(EntryHandle& handle, int feature, Array<int>* topologies, Array<int>* labels,
                             Array<FeatureLabelVariationalType>* types, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry || result) return 0;
  // The refusal doesn't stop the query. Lists and count are still filled from what the toolkit
  // says about the tag.
  if (!IsFeatureOrHole(entry, feature)) entry.Refuse(ResultTypeFailed);
  std::vector<int> foundTopologies, foundLabels, roles;
  const int count = KYMUtils::AskFeatureTopolsWithRoles(
      entry->GetInterfaceVersion(), feature, SiblingsOf(entry, feature), &foundTopologies, &foundLabels, &roles);
  ToHost(foundTopologies, topologies);
  ToHost(foundLabels, labels);
  if (!types) return count;
  types->RemoveAll();
  // Adds one entry for each role, in the same order. Whatever isn't RemainsVariational counts as
  // not variational, including the roles that FeatureGetVariationalTypeOfTopol would refuse.
  for (const int role : roles) {
    types->Add(role == KYM::Role::RemainsVariational ? FeatureLabelVariationalTypeRemainVariational
                                                     : FeatureLabelVariationalTypeNotVariational);
  }
  return count;
}

bool FeatureGetVariationalTypeOfTopol(EntryHandle& handle, int feature, int topology, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature, topology);
  if (!entry) return false;
  const Version version = entry->GetInterfaceVersion();
  const int role = KYMUtils::AskTopolFeatureRole(version, topology, feature, SiblingsOf(entry, feature), &result);
  // Covers two cases at once: an error gives false, and a topology that remains variational gives
  // true. Past this line there is no error and the answer is false; what is left to decide is
  // whether the role deserves a refusal.
  if (result || role == KYM::Role::RemainsVariational) return !result;
  // Faces of holes tell the number of their segment.
  if (role != KYM::Role::NotVariational && !KYMUtils::IsHole(version, feature)) entry.Refuse(ResultTypeNotAllowed);
  return false;
}

// Features that depend on it.

bool FeatureFindCycles(EntryHandle& handle, int feature, Array<int>& features, Array<Array<int>>& cycles,
                       ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return false;
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  // Looks at dependencies through topologies and through unders together, whereas the two
  // functions below look at one kind each. A cycle is the answer here and not a reason to refuse;
  // without one, false is returned and both lists are still written.
  const bool isFound =
      FindFeatureDependencyCycleOfFeature(entry->GetInterfaceVersion(), feature, FeatureDependency::Both,
                                          SiblingsOf(entry, feature), cycle, topols, &result);
  ToHost(cycle, &features);
  ToHost(topols, &cycles);
  return isFound;
}

void FeatureGetDependentFeaturesOfTopols(EntryHandle& handle, int feature, Array<int>& features, ResultType& result) {
  GetDependentFeatures(handle, feature, FeatureDependency::ThroughTopols, KYMUtils::FindDependentFeaturesOfTopols,
                       features, result);
}

void FeatureGetDependentFeaturesOfUnders(EntryHandle& handle, int feature, Array<int>& features, ResultType& result) {
  GetDependentFeatures(handle, feature, FeatureDependency::ThroughUnders, KYMUtils::FindDependentFeaturesOfUnders,
                       features, result);
}

// What the host keeps on a rigid one.

bool FeatureIsPropertiesFlagSet(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return false;
  if (IsRigid(entry, feature)) return PropertiesOf(entry, feature).GetFlag();
  entry.Refuse(ResultTypeNotFound);
  return false;
}

void FeatureComputeRigidPosition(EntryHandle& handle, int feature, double* position, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(feature);
  if (!entry) return;
  std::vector<int> unders;
  // The order of the tests matters: unders are asked for only on a rigid feature, and the
  // emptiness test protects the front() below.
  if (!IsRigid(entry, feature) || !KYMUtils::AskFeatureUnders(feature, SiblingsOf(entry, feature), unders) ||
      unders.empty()) {
    return entry.Refuse(ResultTypeNotFound);
  }
  Vec found;
  if (!RigidFeatureCSys::ComputePosition(*entry, unders.front(), feature, found)) {
    return entry.Refuse(ResultTypeFailed);
  }
  ToHost(found, position);
}

int FeatureGetFeaturePropertiesValue(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  // A staged scope gives 0 without a refusal. The flag getter above has no such exception.
  if (!entry || entry.IsStaged()) return 0;
  if (IsRigid(entry, feature)) return PropertiesOf(entry, feature).GetValue();
  entry.Refuse(ResultTypeNotFound);
  return 0;
}

void FeatureSetPropertiesFlag(EntryHandle& handle, int feature, bool value, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (entry) SetProperty(entry, feature, value, &FeatureProperties::GetFlag, &FeatureProperties::SetFlag);
}

void FeatureSetFeaturePropertiesValue(EntryHandle& handle, int feature, int value, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  // While staged nothing is written, and no refusal is made for it here.
  if (!entry || entry.IsStaged()) return;
  SetProperty(entry, feature, value, &FeatureProperties::GetValue, &FeatureProperties::SetValue);
}

// How it has moved, for the callback that makes it anew.
bool FeatureProcedureRecreateCallbackInformationGetXform(EntryHandle& handle, int information, int feature,
                                                         Double4x4& transform, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found =
      entry.Find<VOVERAD019::FeatureProcedureRecreateCallbackInformation>(information, ResultTypeFailed);
  if (!found) return false;
  // A feature unknown to the information isn't an error: the host gets the transform of a
  // default-made Xform and false, with no refusal. If the information itself isn't found, the
  // transform isn't touched.
  const Xform* const known = found->GetFeatureXform(feature);
  transform = ToHost((known ? *known : Xform()).ToKernelTransform());
  return known;
}

bool FeatureGetContourFlangePosition(EntryHandle& handle, int feature, int& contourFlange, int& column, int& row,
                                     ResultType& result) {
  // Set at the start because FindFlangePosition can return false without a code while features are
  // being constructed.
  result = ResultTypeSuccess;
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(feature);
  FlangePosition position;
  if (!entry || !FindFlangePosition(entry, feature, position)) return false;
  // The three outputs are written together and only once a position is known, so after false they
  // still hold what the caller had in them.
  contourFlange = TagOf(position.flange);
  column = position.column;
  row = position.row;
  return true;
}

}  // namespace VOVERAD019::Implementation

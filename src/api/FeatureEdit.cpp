#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "features/FeatureCycles.h"
#include "features/FeatureSort.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"

namespace VOVERAD019::Implementation {
namespace {

// The features that rest on the topologies of a feature, and so go and come back with it.
ResultType FindDependents(Interaction* interaction, int feature, std::vector<int>& dependents) {
  const Version version = interaction->GetInterfaceVersion();
  FeatureMultipleBodyParameters& siblings = *interaction->GetFeatureMultipleBodyParameters(feature);
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  ResultType result = ResultTypeSuccess;
  if (FindFeatureDependencyCycleOfFeature(version, feature, FeatureDependency::Both, siblings, cycle, topols,
                                          &result)) {
    return ResultTypeRecreateCycle;
  }
  if (result) return result;
  return KYMUtils::FindDependentFeaturesOfTopols(version, feature, siblings, dependents) ? ResultTypeSuccess
                                                                                         : ResultTypeFailed;
}

std::vector<FeatureBodyId> InRecreateOrder(Interaction* interaction, const std::vector<int>& features) {
  std::vector<FeatureBodyId> sorted(features.begin(), features.end());
  FeatureSort::SortFeaturesInRecreateOrder(interaction, sorted);
  return sorted;
}

ResultType EditComplexFeature(Interaction* interaction, int feature) {
  std::vector<int> features;
  if (const ResultType result = FindDependents(interaction, feature, features)) return result;
  features.push_back(feature);

  const auto tellJournal = [interaction](bool after) {
    if (const auto callback = StaticData::GetJournalFeatureRemoveCallback2()) callback(interaction->GetTag(), after);
  };
  tellJournal(false);
  const std::vector<FeatureBodyId> removed = InRecreateOrder(interaction, features);
  const ResultType result = Model::RemoveComplexProceduralFeatures(interaction, {}, removed, true);
  tellJournal(true);
  return result ? result : Model::RecreateComplexProceduralFeatures(interaction, removed);
}

ResultType EditRigidFeature(Interaction* interaction, int feature) {
  if (!interaction->GetReplaceToolBodyCallback() && !interaction->GetFeatureProcedureCallback()) {
    return ResultTypeFailed;
  }
  std::vector<int> features;
  if (const ResultType result = FindDependents(interaction, feature, features)) return result;
  std::erase_if(features, [interaction](int dependent) {
    return !KYMUtils::IsFeatureOfType(interaction->GetInterfaceVersion(), dependent, KYM::FeatureType::Complex);
  });

  const std::vector<FeatureBodyId> removed = InRecreateOrder(interaction, features);
  if (const ResultType result = Model::RemoveComplexProceduralFeatures(interaction, {}, removed, true)) return result;
  if (const ResultType result = ReplaceRPFToolBody(interaction, feature)) return result;
  return Model::RecreateComplexProceduralFeatures(interaction, removed);
}

}  // namespace

// The host's callbacks take the feature and what rests on it out of the model and make them anew.
void EditProceduralFeature(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  switch (KYMUtils::AskFeatureType(entry->GetInterfaceVersion(), feature)) {
    case KYM::FeatureType::Complex:
      return entry.Refuse(EditComplexFeature(entry, feature));
    case KYM::FeatureType::Rigid:
      return entry.Refuse(EditRigidFeature(entry, feature));
    default:
      return entry.Refuse(ResultTypeNotFound);
  }
}

}  // namespace VOVERAD019::Implementation

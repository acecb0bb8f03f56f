// Rigid features in an edit. The host makes a tool body for each that is not whole in the model.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/patterns/Pattern.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/RigidFeatureRecord.h"
#include "solver/Solver.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// A sheet in one piece, or one on which every face belongs to the feature.
bool IsToolBodyUsable(Interaction& interaction, const QORBody& tool) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  if (!tool.IsBody() || !tool.IsSheetBody()) return false;
  if (tool.IsSingleRegionSheet(version)) return true;
  FeatureMultipleBodyParameters& siblings = *interaction.GetFeatureMultipleBodyParameters(tool);
  std::vector<int> features;
  tool.FindFeatures(0, siblings, features);
  if (features.size() != 1) return false;
  int topologies = 0, unders = 0;
  KYMUtils::AskFeatureCanonicalCounts(version, features.front(), siblings, topologies, unders);
  return topologies == static_cast<int>(tool.GetFaces(version).size());
}

// The first face of the occurrence that belongs to the feature; 0 for none.
int FindFaceOfFeature(Interaction& interaction, const Pattern& pattern, int occurrence, int feature) {
  KernelTags topologies;
  KYMUtils::CollectFeatureTopols(interaction.GetInterfaceVersion(), feature,
                                 *interaction.GetFeatureMultipleBodyParameters(feature), topologies);
  std::vector<Reference*> faces;
  pattern.GetFilteredFacesFromOccurrence(occurrence, faces);
  for (const Reference* const face : faces) {
    if (face && std::ranges::count(topologies, face->GetEntityTag())) return face->GetEntityTag();
  }
  return 0;
}

}  // namespace

// Features in occurrences of a pattern that the solver moves as a whole: one face tells how each has moved.
void UpdateManager::BuildPureConfiguredRPFRepresentativeFaces(ConfigureManagerBase& manager,
                                                              ConfiguredModel& configured) const {
  const auto& positions = manager.GetPatternRedundantPositions();
  for (Pattern* const pattern : interaction_->GetPatterns()) {
    const auto redundant = positions.find(pattern);
    if (redundant == positions.end() || !interaction_->IsStructureSupportedForSparseSolving(pattern) ||
        !pattern->GetRigidOccurrences() || !edit_->solver->Patterns().GetEntityPatternStar(pattern)) {
      continue;
    }
    for (const auto& [feature, occurrence] : redundant->second) {
      if (edit_->solver->FindSolverRigidFeature(feature)) continue;
      const int face = FindFaceOfFeature(*interaction_, *pattern, occurrence, feature);
      if (face) configured.representativeFaces[feature] = face;
    }
  }
}

bool UpdateManager::EvaluateIncompleteRPFs(const std::vector<int>& features, bool skipComplete, bool isReplaced,
                                           bool& isRefused) {
  for (const int feature : features) {
    if (edit_->rigidFeatures.contains(feature)) continue;
    FeatureMultipleBodyParameters& siblings = *interaction_->GetFeatureMultipleBodyParameters(feature);
    if (skipComplete && KYMUtils::IsFeatureComplete(feature, siblings)) continue;

    RigidFeatureRecord record;
    const QOR::ResultType result = AskHostForToolBody(*interaction_, feature, isReplaced, record);
    if (result || !IsToolBodyUsable(*interaction_, record.toolBody)) {
      isRefused = result == QOR::ResultTypeFeatureCallbackFailed;
      EndToolBody(*interaction_, record);
      return false;
    }
    edit_->rigidFeatures[feature] = record;
  }
  return true;
}

}  // namespace VOVERAD019

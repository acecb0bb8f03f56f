#include "modelling/operations/EditCornersOperation.h"

#include <set>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Enums.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019 {

EditCornersOperation::EditCornersOperation(Interaction* interaction, const std::vector<Corner*>& corners)
    : Operation(interaction), corners_(corners) {
  CollectSeeds();
}

EditCornersOperation::~EditCornersOperation() = default;

QOR::OperationType EditCornersOperation::GetType() const { return QOR::OperationTypeEditCorners; }

void EditCornersOperation::CollectSeeds() {
  const FilterCornerCPFs filter(*interaction_, true);
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  seeds_.clear();
  std::set<int> features;
  for (const Corner* const corner : corners_) {
    for (const int face : corner->GetVariationalThicknessFaces()) seeds_.push_back({face, nullptr});
    const int feature = corner->TestGetCPF();
    FeatureMultipleBodyParameters& siblings = *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature);
    std::vector<int> onTopologies;
    KYMUtils::FindDependentFeaturesOfTopols(version, feature, siblings, onTopologies);
    for (const int dependent : onTopologies) {
      std::vector<int> further;
      KYMUtils::FindDependentFeatures(version, dependent, siblings, further);
      features.insert(dependent);
      features.insert(further.begin(), further.end());
    }
  }
  seedFeatures_.assign(features.begin(), features.end());
}

void EditCornersOperation::ResetConfigure() { CollectSeeds(); }
void EditCornersOperation::GetSeedData(RefDefPairs& seeds) { seeds = seeds_; }
void EditCornersOperation::GetSeedCPFs(std::vector<int>& features) { features = seedFeatures_; }

}  // namespace VOVERAD019

#include "adaptors/toolkit/KYMUtils.h"
#include "interaction/Interaction.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "update/FeatureTracking.h"

namespace VOVERAD019 {

bool DeleteOrDelabelFeature(Interaction* interaction, int feature, bool deleteFaces) {
  if (deleteFaces) return Model::DeleteFeatureFaces(interaction, feature, true) == 0;

  FeatureMultipleBodyParameters& parameters = *interaction->GetFeatureMultipleBodyParameters(feature);
  const int identifier = KYMUtils::AskFeatureIdentifier(feature);
  std::vector<int> topologies;
  KYMUtils::AskFeatureTopolList(feature, parameters, topologies);
  if (!KYMUtils::DeleteFeature(feature, parameters)) return false;
  FeatureTrackingEventUnit::AddFeatureTrackingEventDelabelled(*interaction->GetTrackingManager(), identifier, feature,
                                                              topologies);
  return true;
}

}  // namespace VOVERAD019

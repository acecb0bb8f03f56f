#include "adaptors/toolkit/KYMUtils.h"
#include "features/ToolkitHoles.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "update/FeatureTracking.h"

namespace VOVERAD019 {

int CreateToolkitHoleFeature(Interaction* interaction, const HoleFeatureDataUnit& hole) {
  if (hole.signature.components.empty()) return 0;
  const ToolkitHole toolkitHole(hole);
  int feature = 0;
  if (!toolkitHole.faces.empty()) {
    std::vector<int> created;
    feature = KYMUtils::FaceMakeHole(toolkitHole.faces, toolkitHole.segmentOfFace, toolkitHole.record, created);
  } else {
    std::vector<int> bodies;
    for (const QORBody& body : QORPart::EntityGetQORPart(interaction, hole.GetUnder()).GetParentBodies()) {
      bodies.push_back(body.tag());
    }
    if (!bodies.empty()) feature = Model::CreateHole(interaction, bodies, toolkitHole.record);
  }
  if (feature) {
    FeatureTrackingEventUnit::AddFeatureTrackingEventCreated(*BaseOf(interaction)->GetTrackingManager(),
                                                             hole.identifier, feature);
  }
  return feature;
}

bool DeleteOrDelabelFeature(Interaction* interaction, int feature, bool deleteFaces) {
  if (deleteFaces) return Model::DeleteFeatureFaces(interaction, feature) == 0;

  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature);
  const int identifier = KYMUtils::AskFeatureIdentifier(feature);
  std::vector<int> topologies;
  KYMUtils::AskFeatureTopolList(feature, parameters, topologies);
  if (!KYMUtils::DeleteFeature(feature, parameters)) return false;
  FeatureTrackingEventUnit::AddFeatureTrackingEventDelabelled(*BaseOf(interaction)->GetTrackingManager(), identifier,
                                                              feature, topologies);
  return true;
}

}  // namespace VOVERAD019

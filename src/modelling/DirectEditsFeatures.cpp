/*
 * Swaps the tool body of a rigid feature for one the host supplies, makes toolkit holes, and
 * deletes or delabels features. For a swap, ReplaceRPFToolBody gets a record from the host and
 * Reintegrate gathers the blends, chamfers and offsets that hang on the feature's faces, then
 * hands them to a FaceChanger that carries the edit out. The record is ended whether or not the
 * swap worked. Creating and delabelling also report to the tracking manager, which needs the
 * feature's identifier beside its tag.
 */
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/CoincidentControlData.h"
#include "configure/OffsetDataArray.h"
#include "configure/ReblendChainArray.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferChainArray.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/holes/ToolkitHoles.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/QORPart.h"
#include "modelling/DirectEdits.h"
#include "modelling/FaceChanger.h"
#include "modelling/Model.h"
#include "modelling/RigidFeatureRecord.h"
#include "update/tracking/FeatureTracking.h"

namespace VOVERAD019 {
namespace {

QOR::ResultType Reintegrate(Interaction* interaction, int feature, const RigidFeatureRecord& record) {
  const QORBody body = QORBody::QORBodyOfEntity(feature);
  // The tool body is moved into the partition of the feature's own body before the two are used
  // together.
  record.toolBody.ChangePartition(interaction->GetInterfaceVersion(), body.GetPartition());
  std::vector<int> topologies, labels;
  if (!KYMUtils::AskFeatureTopols(feature, *interaction->GetFeatureMultipleBodyParameters(feature), topologies,
                                  labels)) {
    return QOR::ResultTypeFailed;
  }

  // Blends and chamfers that depend on the feature's faces must be known before the change, so
  // that the changer can deal with them along with the faces.
  ReblendChainArray reblends;
  reblends.AddDependentChainsOfFaces(interaction, {topologies.begin(), topologies.end()}, false);
  ChamferDataUnit::Chains chains;
  std::vector<int> chamferEntities;
  // Starts as success because the chamfer search reports through its last argument, and any other
  // value ends the work here.
  QOR::ResultType result = QOR::ResultTypeSuccess;
  interaction->Model()->EntityIdentifyChamfers(topologies, QOR::ChamferIdentifyTypeDependent,
                                               interaction->GetDefaultEntityIdentifyChamfersOptions(), &chamferEntities,
                                               &chains, &result);
  if (result) return result;
  ChamferChainArray chamfers;
  chamfers.AddChains(chains);
  OffsetDataArray offsets;
  // Offsets are looked for on the feature's own faces and also on its dependent blends and
  // chamfers, so a wall that touches only a blend is found too.
  for (const std::vector<int>& faces : {topologies, reblends.GetAllDependentBlendFaces(), chamferEntities}) {
    offsets.FindAndAddOffsetData(interaction, faces);
  }

  FaceChanger changer(interaction, reblends, offsets, chamfers, {}, {}, interaction->GetStepFaceTypeDragging(),
                      interaction->GetStepFaceType());
  std::map<int, int> newFaces;
  // The feature stays where it is and only its shape is replaced, so the setup and the callback
  // below both get the identity.
  const Xform unmoved = Xform::Identity();
  result =
      interaction->SetupReintegrateOperations(feature, record.toolBody, unmoved, record.data, changer, true, newFaces);
  if (result) return result;
  // A nonzero return means failure. The host's post-apply callback comes after this test and so
  // hears only of features that were really changed.
  if (changer.ChangeFaces()) return QOR::ResultTypeFaceChangeFailed;
  interaction->CallFeaturePostApplyCallback(feature, record.toolBody.tag(), unmoved, false);
  return QOR::ResultTypeSuccess;
}

}  // namespace

QOR::ResultType ReplaceRPFToolBody(Interaction* interaction, int feature) {
  RigidFeatureRecord record;
  QOR::ResultType result = AskHostForToolBody(*interaction, feature, true, record);
  // A host that reports success but gives no body is treated as a failed callback, so Reintegrate
  // can count on a tool body.
  if (!result && !record.toolBody.IsNotNull()) result = QOR::ResultTypeFeatureCallbackFailed;
  if (!result) result = Reintegrate(interaction, feature, record);
  // Reached on every path, even when the host refused. An early return added above would skip it
  // and leave the record open.
  EndToolBody(*interaction, record);
  return result;
}

int CreateToolkitHoleFeature(Interaction* interaction, const HoleFeatureDataUnit& hole) {
  // A hole without components in its signature makes nothing, and 0 tells the caller that there is
  // no feature.
  if (hole.signature.components.empty()) return 0;
  ToolkitHole toolkitHole(hole);
  int feature = 0;
  if (!toolkitHole.faces.empty()) {
    // AddPieces lengthens the face list and gives, for each added face, the index of the named
    // face it belongs to. Copying that face's segment keeps both lists parallel: with segments {0,
    // 1} and one piece of face 1, the segments become {0, 1, 1}.
    for (const std::size_t named : KYMUtils::AddPieces(interaction->GetInterfaceVersion(), toolkitHole.faces)) {
      toolkitHole.segmentOfFace.push_back(toolkitHole.segmentOfFace[named]);
    }
    std::vector<int> created;
    feature = KYMUtils::FaceMakeHole(toolkitHole.faces, toolkitHole.segmentOfFace, toolkitHole.record, created);
  } else {
    // Without faces to turn into a hole, one is cut into the parent bodies of the part that the
    // hole lies under. If there are no such bodies, the feature stays 0.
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
  // Here 0 means success, so the comparison turns it into the bool of this function. This path
  // adds no tracking event of its own.
  if (deleteFaces) return Model::DeleteFeatureFaces(interaction, feature) == 0;

  FeatureMultipleBodyParameters& parameters = *BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature);
  // The identifier and the topology are read while the feature still exists, because the event
  // below is sent after it has been deleted.
  const int identifier = KYMUtils::AskFeatureIdentifier(feature);
  std::vector<int> topologies;
  KYMUtils::AskFeatureTopolList(feature, parameters, topologies);
  if (!KYMUtils::DeleteFeature(feature, parameters)) return false;
  FeatureTrackingEventUnit::AddFeatureTrackingEventDelabelled(*BaseOf(interaction)->GetTrackingManager(), identifier,
                                                              feature, topologies);
  return true;
}

}  // namespace VOVERAD019

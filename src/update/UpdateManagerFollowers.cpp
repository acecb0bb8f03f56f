// Objects of the host and of the unit that hang on what a solve has moved.

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/RigidFeatureRecord.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/FeatureTracking.h"
#include "update/GeometryChangeForUpdate.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// The entity itself, unless the host edits others in its place: then the only one of those, or 0.
int GetEditedEntity(int entity) {
  return QOR::StaticData::GetGetAlternateEntitiesCallback() ? GetOnlyAlternate(entity) : entity;
}

// Only the knots count: control points outlive every other change of their curve.
bool AreKnotsChanged(const CurveDescriptor& before, const Reference& curve) {
  const BcurveDef* const old = before.GetBcurveDef();
  const CurveDescriptor now(curve.GetEntityTag());
  // A curve that had no knots before counts as unchanged. One that had knots and is now of another
  // kind counts as changed.
  return old && (!now.GetBcurveDef() || !AreParameterListsEqual(old->knots, now.GetBcurveDef()->knots));
}

// The radius of a round bend, where it has one.
double GetBendRadius(BXUtils& kernel, int face) {
  GeometryDefinition bend;
  // Gives 0 for a missing face and for one that is not a cylinder, which callers take to mean no
  // radius.
  return face && kernel.EntityGetGeometryDefinition(face, bend) == EntityClass::Cylinder ? bend.radius : 0;
}

// The inner face of its bend. None for a joint whose radius is its own.
int FindFaceOfRadius(BXUtils& kernel, QOR::Version version, int joint) {
  if (KYMUtils::AskJointAxisType(version, joint) != KYM::JointAxis::InsidePlusOffset) return 0;
  int inner = 0, outer = 0;
  std::vector<int> contactEdges;
  KYMUtils::AskJointBendFaces(version, joint, inner, outer, contactEdges);
  // If the inner face and the toolkit both say 3, the face is returned; if the toolkit says 5, the
  // joint has a radius of its own and the answer is 0.
  return IsEqualLinear(GetBendRadius(kernel, inner), KYMUtils::AskJointRadius(version, joint)) ? inner : 0;
}

// The attribute of a feature's frame, after the feature has moved. False when it does not fit the feature any more.
bool MoveFrame(Interaction& interaction, int attribute, int feature, int under, const Xform& move) {
  CSysAttribData data(attribute, &interaction);
  if (!data.ReadAttributeData()) return false;
  // The origin takes the whole move, the axes only its rotation: a pure shift by 10 moves the
  // origin and leaves the directions as they are.
  data.origin = move * data.origin;
  for (CSysAttribData::Axis& axis : data.axes) {
    if (axis.isSet) axis.direction = move.rotation * axis.direction;
  }
  // The order matters: the moved frame is checked before it is written, so data that does not fit
  // never reaches the attribute.
  return KYMUtils::IsItem(interaction.GetInterfaceVersion(), feature) && data.ValidateData(under) &&
         data.WriteAttributeData(data.version);
}

}  // namespace

// Connectors. The toolkit keeps the radius of a bend, whose faces have it already.

void UpdateManager::CollectJoints(OperationsManager& operations, SolvedChanges& changes) const {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  std::set<QORBody> bodies = changes.entities.GetBodies();
  // Adds the bodies of the operations to those with changes; the set keeps a shared body from
  // being walked twice.
  operations.GetBodies(bodies);
  for (const QORBody& body : bodies) {
    for (const int joint : body.FindJointsById(version, 0)) {
      // Has to be collected while the bend still has the radius that the toolkit knows, because
      // the face is recognised by the two being equal. UpdateConnectors reads the new radius from
      // this face.
      changes.joints[joint] = FindFaceOfRadius(interaction_->GetBXUtils(), version, joint);
    }
  }
}

// Brings the toolkit's bend radii into line with the solved model and then sets the neutral
// factors that the operations ask for. Only the factors can fail; the first that does ends the
// method, and what was set before it stays.
QOR::ResultType UpdateManager::UpdateConnectors(OperationsManager& operations, const SolvedChanges& changes) {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  for (const auto& [joint, face] : changes.joints) {
    const Connector* const connector = solver_->Sheetmetal().FindConnector(joint);
    double radius = 0;
    // The solver's radius comes first. The face is measured only if the solver has no connector or
    // no radius for the joint.
    if (!connector || !connector->GetBendRadius(radius)) radius = GetBendRadius(interaction_->GetBXUtils(), face);
    const int edited = radius > 0 ? GetEditedEntity(joint) : 0;
    // Equal radii are not written again. A joint without exactly one alternate has 0 here and is
    // passed over.
    if (edited && !IsEqualLinear(radius, KYMUtils::AskJointRadius(version, edited))) {
      KYMUtils::SetJointRadius(version, edited, radius);
    }
  }
  std::vector<std::pair<int, double>> factors;
  operations.GetConnectorNeutralFactors(factors);
  for (const auto& [connector, factor] : factors) {
    const int edited = GetEditedEntity(connector);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    // Unlike the radius, a factor falls back to the connector itself when there is no single
    // alternate.
    interaction_->ConnectorSetNeutralFactor(edited ? edited : connector, factor, result);
    if (result) return result;
  }
  return QOR::ResultTypeSuccess;
}

// Frames of rigid features move with them, also those that only the model remembers.
void UpdateManager::UpdateCoordinateSystemAttributes() {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (CoordinateSystem* const system : interaction_->GetCoordinateSystems()) {
    // Systems whose feature was made anew are pointed to the new feature before the frames are
    // looked up and moved below.
    const auto recreated = recreatedFeatures_.find(system->GetCoordinateSystemEntity());
    if (recreated == recreatedFeatures_.end()) continue;
    system->SetCoordinateSystemEntity(recreated->second);
    system->TestCreateEmptyAttribute();
  }
  const bool hasAlternates = QOR::StaticData::GetGetAlternateEntitiesCallback() != nullptr;
  for (const int solved : solver_->GetRigidFeatures()) {
    const RigidFeatureCSys* const frame = solver_->FindSolverRigidFeature(solved)->GetRigidFeatureFCS();
    Transition change;
    // The order of the tests matters: each relies on the pointer checked before it, and the kind
    // of change is read only after it has been filled in.
    if (!frame || !kernel.EntityIsValid(frame->GetAttrib()) || !frame->GetCSysSet() ||
        !frame->GetCSysSet()->GetQuaSenChange(change) || change.kind == Transition::NoChange) {
      continue;
    }
    CoordinateSystem* const system = interaction_->FindCoordinateSystem(solved);
    // Where the interaction has its own object and the host has no alternates, the object updates
    // its attribute itself.
    if (system && !hasAlternates) {
      system->UpdateAttrib();
      continue;
    }
    const int feature = GetEditedEntity(frame->GetFeatureTag());
    if (!feature) continue;
    // With alternates the attribute has to be found on the edited feature, since the frame names
    // the one on the solved feature.
    const int attribute = hasAlternates ? CoordinateSystem::FindCSysAttrib(interaction_, feature) : frame->GetAttrib();
    const int under = GetEditedEntity(frame->GetUnder());
    // A frame that could not be moved is deleted, as it would go on showing the old place. The
    // validity test covers the case that no attribute was found.
    if (!MoveFrame(*interaction_, attribute, feature, under, Xform(change.matrix)) && kernel.EntityIsValid(attribute)) {
      kernel.EntityDelete(attribute);
    }
  }
  interaction_->DestroyStaleSheetMetalObjects();
}

// Rigid features.

std::set<int> UpdateManager::FindAllRigidFeatureTags() const {
  // The set joins both sources, so a feature known to the solver and also by its face appears
  // once.
  const std::vector<int> solved = solver_->GetRigidFeatures();
  std::set<int> features(solved.begin(), solved.end());
  for (const auto& [feature, face] : pureConfiguredRepresentativeFaces_) features.insert(feature);
  return features;
}

// Gives the tag under which a feature lives now. Records kept during the solve use the old tag, so
// this belongs at the point where a tag leaves for the host or the toolkit.
int UpdateManager::GetPresentFeature(int feature) const {
  const auto recreated = recreatedFeatures_.find(feature);
  return recreated == recreatedFeatures_.end() ? feature : recreated->second;
}

// The solver knows it, or the face that tells of the feature.
Xform UpdateManager::GetRigidFeatureMoveTransform(int feature, bool* isMoved) const {
  std::optional<Xform> move = solver_->GetFeatureTransform(feature);
  const auto face = pureConfiguredRepresentativeFaces_.find(feature);
  if (!move && face != pureConfiguredRepresentativeFaces_.end()) {
    const GeometryChangeForUpdate* const change = AskGeometryChangeForKYM(face->second);
    if (change) move = Xform(change->GetTransform());
    // A face that stayed in place counts as not moved. This holds only for the face: an identity
    // from the solver still reports the feature as moved.
    if (move && move->IsIdentity()) move.reset();
  }
  if (isMoved) *isMoved = move.has_value();
  return move.value_or(Xform::Identity());
}

void UpdateManager::NotifyHostOfFeatureTransforms() {
  const auto tellTransform = interaction_->GetFeatureTransformCallback();
  const auto tellApplied = interaction_->GetFeaturePostApplyCallback();
  // One callback is enough to go on; only without both is there nobody to tell.
  if (!tellTransform && !tellApplied) return;
  const auto tell = [&](int feature, bool isOfEdit) {
    bool isMoved = false;
    const Xform move = GetRigidFeatureMoveTransform(feature, &isMoved);
    // The transform is told only for features of the edit that really move, while the call at the
    // end of the lambda is made for each feature, with the flag telling whether it moved.
    if (tellTransform && isOfEdit && !move.IsIdentity()) {
      KernelMatrix matrix = move.ToKernelTransform();
      QOR::ResultType unused{};
      // The callback takes rows of four numbers, so the matrix is handed over as such. What it
      // reports back is not used.
      tellTransform(interaction_->GetTag(), GetPresentFeature(feature), reinterpret_cast<double(*)[4]>(matrix.data()),
                    unused);
    }
    const auto record = rigidFeatures_.find(feature);
    // A feature without a record is reported with 0 as its tool body.
    const int toolBody = record == rigidFeatures_.end() ? 0 : record->second.toolBody.tag();
    interaction_->CallFeaturePostApplyCallback(GetPresentFeature(feature), toolBody, move, isMoved);
  };
  const std::set<int> features = FindAllRigidFeatureTags();
  for (const int feature : features) tell(feature, true);
  // Those that were only in the way.
  for (const auto& [feature, record] : rigidFeatures_) {
    // Features of the edit were told above, so this keeps them from being told twice.
    if (!features.contains(feature)) tell(feature, false);
  }
}

// Records a transform event for each rigid feature that is a hole. The event carries the present
// tag, but the move is looked up under the old one, by which the solver and the representative
// faces know the feature.
void UpdateManager::TrackHoles() {
  for (const int feature : FindAllRigidFeatureTags()) {
    const int present = GetPresentFeature(feature);
    if (!KYMUtils::IsHole(interaction_->GetInterfaceVersion(), present)) continue;
    FeatureTrackingEventUnit::AddFeatureTrackingEventTransformed(*interaction_->GetTrackingManager(),
                                                                 KYMUtils::AskFeatureIdentifier(present), present,
                                                                 GetRigidFeatureMoveTransform(feature));
  }
}

// Control points belong to the knots of a curve: they end when those change.

void UpdateManager::CollectControlPointCurves(SolvedChanges& changes) const {
  for (const ControlPoint* const point : interaction_->GetControlPoints()) {
    const Reference* const curve = point->GetOwnerEntityReference();
    // Several points may share a curve, so it is described once, under the tag of its reference.
    if (!curve || curve->GetIsDangling() || changes.controlPointCurves.contains(curve->GetTag())) continue;
    // Describes the curve as it is at this moment, so this has to run before the curves change;
    // afterwards there would be no old knots to compare with.
    changes.controlPointCurves.emplace(curve->GetTag(), curve->GetEntityTag());
  }
}

// Ends the points whose curve is lost or has other knots than those collected before. They are
// gathered first and destroyed together, so the list is not altered while it is walked.
void UpdateManager::DeleteControlPointsOfChangedCurves(const SolvedChanges& changes) {
  std::vector<ControlPoint*> ended;
  std::ranges::copy_if(interaction_->GetControlPoints(), std::back_inserter(ended), [&](const ControlPoint* point) {
    const Reference* const curve = point->GetOwnerEntityReference();
    // A point without a living curve ends in any case, whether or not its curve was collected.
    if (!curve || curve->GetIsDangling()) return true;
    const auto known = changes.controlPointCurves.find(curve->GetTag());
    // A curve that was not collected has nothing to compare with, so its points stay.
    return known != changes.controlPointCurves.end() && AreKnotsChanged(known->second, *curve);
  });
  interaction_->DestroyObjects(ended);
}

}  // namespace VOVERAD019

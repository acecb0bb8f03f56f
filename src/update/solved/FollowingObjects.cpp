/*
 * Brings what depends on moved geometry up to date after a solve: frame attributes, host
 * callbacks, hole tracking, control points, section cuts and placed instances. Control points and
 * sections need two calls: one notes curves or bodies while the model is still old, the other uses
 * those notes once it has changed. Motion is read from the solver's total transitions, from the
 * update manager's transform of a feature or from the collected changes. The records of the
 * running edit tell which features were recreated and which rigid features took part.
 */
#include "update/solved/FollowingObjects.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureCycles.h"
#include "geometry/GeometryUtils.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Section.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/Set.h"
#include "update/tracking/FeatureTracking.h"

namespace VOVERAD019 {
namespace {

// Only the knots count: control points outlive every other change of their curve.
bool AreKnotsChanged(const CurveDescriptor& before, const Reference& curve) {
  // A curve that had no B-curve definition before gives false. One that had it and has lost it
  // counts as changed.
  const BcurveDef* const old = before.GetBcurveDef();
  const CurveDescriptor now(curve.GetEntityTag());
  return old && (!now.GetBcurveDef() || !AreParameterListsEqual(old->knots, now.GetBcurveDef()->knots));
}

// The attribute of a feature's frame, after the feature has moved. False when it does not fit the feature any more.
bool MoveFrame(Interaction& interaction, int attribute, int feature, int under, const Xform& move) {
  // The origin takes the whole move, the axes only its rotation: a shift of 5 along x moves the
  // origin by 5 and leaves the directions alone. The work is done on a copy, so a failed check
  // returns before anything is written to the attribute.
  CSysAttribData data(attribute, &interaction);
  if (!data.ReadAttributeData()) return false;
  data.origin = move * data.origin;
  for (CSysAttribData::Axis& axis : data.axes) {
    if (axis.isSet) axis.direction = move.rotation * axis.direction;
  }
  return KYMUtils::IsItem(interaction.GetInterfaceVersion(), feature) && data.ValidateData(under) &&
         data.WriteAttributeData(data.version);
}

// An instance without a node in the solver counts as not moved.
bool HasMoved(const Solver& solver, Instance* instance) {
  RTNode* const node = solver.GetRTNode(instance);
  return node && node->GetTotalTransitions().kind != Transition::NoChange;
}

// Whether something places the plane of a section: what uses it besides, or a size from what the section shows to
// anything else.
bool IsPlaced(const Section& section, const Reference& plane) {
  // Each section on the plane is expected among its users. With two sections and three users,
  // something else holds the plane as well.
  if (plane.GetUsingObjects().size() > plane.GetSections().size()) return true;
  const auto isShown = [&section](const ReferenceBase* end) {
    return section.DoesReferToSections(end->GetRefDefPair());
  };
  // Only a relation with ends on both sides counts. One wholly inside the section moves along with
  // it, and one wholly outside does not concern it.
  return std::ranges::any_of(BaseOf(section.GetInteraction())->GetRelations(), [&](const Relation* relation) {
    const std::vector<ReferenceBase*>& ends = relation->GetReferences();
    return !relation->GetMadeByConfigure() && std::ranges::any_of(ends, isShown) && !std::ranges::all_of(ends, isShown);
  });
}

// Whether the plane of a section has left the place where the host has put it for a size between lines of the section.
bool HasMovedForSize(const Section& section, const SolvedChanges& changes, const OperationsManager& operations) {
  const Reference* const reference = section.GetSectionPlane();
  const int plane = reference ? reference->GetEntityTag() : 0;
  const auto moved = changes.freeGeometries.find(plane);
  const bool isOfSize = operations.GetFirstOperationType() == QOR::OperationTypeRelation;
  // The plane matters only if the edit starts with a relation, the solve has moved the plane as
  // free geometry and nothing else places it.
  if (!isOfSize || moved == changes.freeGeometries.end() || IsPlaced(section, *reference)) return false;
  const Xform move(moved->second.GetTransform());
  const Vec position = BXUtils().PlaneGetPosition(plane);
  const Dir normal = BXUtils().PlaneGetNormal(plane);
  // A slide within the plane changes no cut. For a plane through the origin with its normal along
  // z, a move of (5, 0, 0) does not count, but (0, 0, 5) does.
  return !ArePlanesCoincident(position, normal, move * position, Dir(move.rotation * normal));
}

}  // namespace

// Frames of rigid features move with them, also those that only the model remembers.
void FollowingObjects::UpdateCoordinateSystemAttributes() {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (CoordinateSystem* const system : interaction_->GetCoordinateSystems()) {
    // Systems of recreated features take over the new entity first, so that the loop over the
    // solver's features finds them already pointing at it.
    const auto recreated = edit_.update.pass.recreatedFeatures.find(system->GetCoordinateSystemEntity());
    if (recreated == edit_.update.pass.recreatedFeatures.end()) continue;
    system->SetCoordinateSystemEntity(recreated->second);
    system->TestCreateEmptyAttribute();
  }
  for (const int solved : solver_->GetRigidFeatures()) {
    const RigidFeatureCSys* const frame = solver_->FindSolverRigidFeature(solved)->GetRigidFeatureFCS();
    if (!frame || !kernel.EntityIsValid(frame->GetAttrib()) || !frame->GetCSysSet()) continue;
    const Transition change = frame->GetCSysSet()->GetTotalTransitions();
    if (change.kind == Transition::NoChange) continue;
    const int feature = GetEditedEntity(frame->GetFeatureTag());
    const bool isItself = feature == frame->GetFeatureTag();
    CoordinateSystem* const system = interaction_->FindCoordinateSystem(solved);
    // A system whose feature is still the same entity updates its own attribute. In the other
    // cases the attribute is moved directly: the frame's own one if the feature has stayed, else
    // the one found on the entity that took its place.
    if (system && isItself) {
      system->UpdateAttrib();
      continue;
    }
    if (!feature) continue;
    const int attribute = isItself ? frame->GetAttrib() : CoordinateSystem::FindCSysAttrib(interaction_, feature);
    const int under = GetEditedEntity(frame->GetUnder());
    // An attribute that no longer fits is deleted, because it would go on describing the place
    // before the move. One that is already invalid is left alone.
    if (!MoveFrame(*interaction_, attribute, feature, under, Xform(change.matrix)) && kernel.EntityIsValid(attribute)) {
      kernel.EntityDelete(attribute);
    }
  }
  interaction_->DestroyStaleSheetMetalObjects();
}

// Rigid features.

// Cheap questions first: the last one visits every body.
void FollowingObjects::TellOfFeatures() {
  const bool hasFeatures = !edit_.rigidFeatures.empty() || !update_.FindAllRigidFeatureTags().empty();
  if (!hasFeatures || !interaction_->ContainsKYMFeatures()) return;
  NotifyHostOfFeatureTransforms();
  TrackHoles();
}

void FollowingObjects::NotifyHostOfFeatureTransforms() {
  const auto tellTransform = interaction_->GetFeatureTransformCallback();
  const auto tellApplied = interaction_->GetFeaturePostApplyCallback();
  // Working out the transforms is wasted when the host listens to neither callback.
  if (!tellTransform && !tellApplied) return;
  // The two messages have different conditions. The transform goes out only for a feature of the
  // edit whose move is not the identity, while the call after applying is made for each feature
  // told, with a flag for whether it moved.
  const auto tell = [&](int feature, bool isOfEdit) {
    bool isMoved = false;
    const Xform move = update_.GetRigidFeatureMoveTransform(feature, &isMoved);
    if (tellTransform && isOfEdit && !move.IsIdentity()) {
      KernelMatrix matrix = move.ToKernelTransform();
      QOR::ResultType unused{};
      tellTransform(interaction_->GetTag(), update_.GetPresentFeature(feature),
                    reinterpret_cast<double(*)[4]>(matrix.data()), unused);
    }
    // The record is looked up and not indexed, since indexing would add an empty one to the edit.
    // Without a record the tool body is 0.
    const auto record = edit_.rigidFeatures.find(feature);
    const int toolBody = record == edit_.rigidFeatures.end() ? 0 : record->second.toolBody.tag();
    interaction_->CallFeaturePostApplyCallback(update_.GetPresentFeature(feature), toolBody, move, isMoved);
  };
  // If the update finds features 4 and 7 and the records hold 7 and 9, then 4 and 7 are told as
  // part of the edit, and 9 gets only the second message. No feature is told twice.
  const std::set<int> features = update_.FindAllRigidFeatureTags();
  for (const int feature : features) tell(feature, true);
  // Those that were only in the way.
  for (const auto& [feature, record] : edit_.rigidFeatures) {
    if (!features.contains(feature)) tell(feature, false);
  }
}

void FollowingObjects::TrackHoles() {
  for (const int feature : update_.FindAllRigidFeatureTags()) {
    // The move is kept under the feature's former tag, but the event must name the entity that
    // exists now, so both tags are needed.
    const int present = update_.GetPresentFeature(feature);
    if (!KYMUtils::IsHole(interaction_->GetInterfaceVersion(), present)) continue;
    FeatureTrackingEventUnit::AddFeatureTrackingEventTransformed(*interaction_->GetTrackingManager(),
                                                                 KYMUtils::AskFeatureIdentifier(present), present,
                                                                 update_.GetRigidFeatureMoveTransform(feature));
  }
}

// Control points belong to the knots of a curve: they end when those change.

void FollowingObjects::CollectControlPointCurves(SolvedChanges& changes) const {
  // Several points can share a curve, which is described once, under the tag of its reference.
  // This has to run before the model changes, or the later comparison would find the new knots on
  // both sides.
  for (const ControlPoint* const point : interaction_->GetControlPoints()) {
    const Reference* const curve = point->GetOwnerEntityReference();
    if (!curve || curve->GetIsDangling() || changes.controlPointCurves.contains(curve->GetTag())) continue;
    changes.controlPointCurves.emplace(curve->GetTag(), curve->GetEntityTag());
  }
}

void FollowingObjects::DeleteControlPointsOfChangedCurves(const SolvedChanges& changes) {
  // The points are gathered first and destroyed together, so the list is not altered while it is
  // walked.
  std::vector<ControlPoint*> ended;
  std::ranges::copy_if(interaction_->GetControlPoints(), std::back_inserter(ended), [&](const ControlPoint* point) {
    const Reference* const curve = point->GetOwnerEntityReference();
    // A point without a usable curve ends too. One whose curve was not collected beforehand stays,
    // as there is nothing to compare it with.
    if (!curve || curve->GetIsDangling()) return true;
    const auto known = changes.controlPointCurves.find(curve->GetTag());
    return known != changes.controlPointCurves.end() && AreKnotsChanged(known->second, *curve);
  });
  interaction_->DestroyObjects(ended);
}

// Sections are cut again where what they cut has changed, or their plane has moved.

void FollowingObjects::CollectBodies(const OperationsManager& operations) {
  // The bodies serve only to choose which parts are cut again, so without sections they are not
  // asked for.
  if (!interaction_->GetSections().empty()) operations.GetBodies(editedBodies_);
}

// One that cannot be cut keeps what it has, and the others go on.
StepOutcome FollowingObjects::RegenerateSections(const SolvedChanges& changes, OperationsManager& operations,
                                                 StepOutcome soFar) {
  if (interaction_->GetSections().empty()) return soFar;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::RegenerateSections);
  // A body counts as touched if an entity of it changed, if it moved as a whole, if an operation
  // edited it or if a feature in it is recreated. Instances are matched by part, so the bodies are
  // turned into parts.
  std::set<QORBody> bodies = changes.entities.GetBodies();
  for (const auto& [body, move] : changes.wholeBodies) bodies.insert(body);
  bodies.insert(editedBodies_.begin(), editedBodies_.end());
  for (const FeatureBodyId& feature : edit_.recreateFeatures) bodies.insert(feature.body);
  std::vector<QORPart> parts;
  for (const QORBody& body : bodies) parts.emplace_back(interaction_, body, false);

  for (Section* const section : interaction_->GetSections()) {
    const Reference* const reference = section->GetSectionPlane();
    const int plane = reference ? reference->GetEntityTag() : 0;
    // The first refusal is kept: neither this check nor a failed cut replaces an earlier one. The
    // loop does not stop here, so this section and those after it are still cut.
    if (!soFar && HasMovedForSize(*section, changes, operations)) {
      soFar = Refusal{"section", "its plane would have to move", {plane}};
    }
    const bool isPlaneMoved = changes.freeGeometries.contains(plane) || changes.bodyGeometries.contains(plane);
    for (Instance* const instance : section->GetCutInstances()) {
      // A moved plane cuts each instance of its section again. With the plane at rest, an instance
      // is skipped unless another plane cuts it, it has moved itself or its part has a touched
      // body.
      if (isPlaneMoved || section->IsCutByOtherPlane(instance) || HasMoved(*solver_, instance) ||
          std::ranges::find(parts, instance->GetQORPart()) != parts.end()) {
        const Section::Outcome outcome = section->GenerateSectionGeometry(instance);
        if (outcome == Section::Outcome::Failed && !soFar) {
          soFar = {{"section", "a part cannot be cut anew"}, QOR::ResultTypeFailed};
        }
      }
    }
  }
  return soFar;
}

// Placed parts.

void FollowingObjects::MoveInstances(bool onlyDriven) {
  std::set<Instance*> moved;
  for (Instance* const instance : interaction_->GetInstances()) {
    RTNode* const node = solver_->GetRTNode(instance);
    // Instances that the solver does not know stay where they are. With onlyDriven, so do those
    // whose node is not configured.
    if (!node || (onlyDriven && !node->IsConfigured())) continue;
    const Transition change = node->GetTotalTransitions();  // a snap comes on top of the step before it
    if (change.kind == Transition::NoChange) continue;
    // The change is combined with the present placement and does not replace it, so applying the
    // same transitions twice would move the instance twice.
    instance->SetXform(Xform(Xform(change.matrix), instance->GetXform()));
    moved.insert(instance);
  }
  edit_.update.pass.intent->AddInstances(moved);
}

}  // namespace VOVERAD019

/*
 * Adds to a solve's changes what contour flanges, corners and the ends of bends need, and brings
 * the radii, frames and neutral factors of joints up to date. The flanges, corners and bend ends
 * share one SolvedChanges, which GetTransforms passes through them in that order. CollectJoints
 * notes in it which face shows the radius of each joint, and UpdateConnectors reads those notes,
 * so it has to run later. Steps that can fail return a StepOutcome, which is empty on success.
 */
#include "update/sheetmetal/SheetMetalUpdate.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/GeneralCornerUpdateHelper.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "update/sheetmetal/BendEnds.h"
#include "update/sheetmetal/FlangeFollower.h"

namespace VOVERAD019 {
namespace {

// The radius of a round bend, where it has one.
double GetBendRadius(BXUtils& kernel, int face) {
  // Gives 0 for no face and for a bend that is not a cylinder, so callers can take a positive
  // value as a real radius.
  GeometryDefinition bend;
  return face && kernel.EntityGetGeometryDefinition(face, bend) == EntityClass::Cylinder ? bend.radius : 0;
}

// The inner face of its bend. None for a joint whose radius is its own.
int FindFaceOfRadius(BXUtils& kernel, QOR::Version version, int joint) {
  if (KYMUtils::AskJointAxisType(version, joint) != KYM::JointAxis::InsidePlusOffset) return 0;
  int inner = 0, outer = 0;
  std::vector<int> contactEdges;
  KYMUtils::AskJointBendFaces(version, joint, inner, outer, contactEdges);
  // The face can speak for the joint only while both radii agree. An inner face of radius 2 with a
  // joint radius of 2 gives the face; with a joint radius of 3 it gives 0.
  return IsEqualLinear(GetBendRadius(kernel, inner), KYMUtils::AskJointRadius(version, joint)) ? inner : 0;
}

bool HasPlanarPlates(QOR::Version version, int joint) {
  int first = 0, second = 0;
  KYMUtils::AskJointPlates(version, joint, &first, &second);
  // A joint that lacks one of its plates counts as not planar.
  return first && second && KYMUtils::AskPlateLayerGeometryClass(version, first) == EntityClass::Plane &&
         KYMUtils::AskPlateLayerGeometryClass(version, second) == EntityClass::Plane;
}

bool HasRelations(const Interaction& interaction, const CoordinateSystem& frame) {
  std::vector<int> entities;
  frame.AppendReferenceEntities(entities);
  // One relation on any reference to any of the frame's entities is enough to hold the frame in
  // place.
  return std::ranges::any_of(entities, [&](int entity) {
    return std::ranges::any_of(interaction.FindAllInReferenceMap(entity),
                               [](const Reference* reference) { return !reference->GetRelations().empty(); });
  });
}

// A frame lies on the axis of its joint, which goes with the radius and the thickness. Only between planar plates
// can the axis be told while the bend is taken out. One with sizes waits for the next solve, which keeps these.
void BringToAxis(Interaction& interaction, CoordinateSystem& frame, int joint) {
  if (!HasPlanarPlates(interaction.GetInterfaceVersion(), joint) || HasRelations(interaction, frame)) return;
  Vec origin, position;
  Dir axis;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::GetJointPositionAndDirection(*interaction.GetFeatureMultipleBodyParameters(joint), joint,
                                         interaction.GetConnectorAxisType(), position, axis, &result, true);
  // The frame stays where it is if the axis cannot be worked out, and is not written again if it
  // already lies on it.
  if (result || !frame.GetOriginVec(origin) || IsPointOnLine(origin, position, axis)) return;
  // Only the origin moves, straight onto the axis. With an axis along z through (1, 0, 0), an
  // origin at (4, 0, 5) goes to (1, 0, 5).
  frame.SetOrigin(ProjectPointOnLine(origin, position, axis), false);
}

}  // namespace

StepOutcome SheetMetalUpdate::GetTransforms(SolvedChanges& changes) {
  if (!interaction_->GetContourFlanges().empty()) ContourFlangeGetTransforms(changes);
  // Corners work out their gaps from the changes, so the flanges have to be through with them
  // first. The ends of bends follow only if no corner has failed.
  StepOutcome outcome = CornerGetTransforms(changes);
  if (!outcome) MoveEndsOfBends(*interaction_, changes);
  return outcome;
}

// The first corner that fails ends the update.
StepOutcome SheetMetalUpdate::CornerGetTransforms(SolvedChanges& changes) {
  std::set<Corner*, TaggedEntityPtrLessThan> edited;
  BaseOf(interaction_)->GetOperationsManager()->GetEditedCorners(edited);
  for (Corner* const corner : BaseOf(interaction_)->GetCorners()) {
    // A corner without a recorded level is passed over and does not count as a failure.
    const auto level = edit_.configured->sheetMetal.generalCornerLevels.find(corner);
    if (level == edit_.configured->sheetMetal.generalCornerLevels.end()) continue;
    const double gap = update_.DetermineGapSizeForCorner(*corner, changes.entities);
    GeneralCornerUpdateHelper helper(*corner, update_, edited.contains(corner), level->second, changes.entities);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    const bool isUpdated = helper.UpdateThicknessFacePositions(changes.entities, changes.seen, gap, result);
    // There are two ways to fail: an error code is passed on as it is, while a plain false without
    // a code becomes a refusal with its own text.
    if (result) return result;
    if (!isUpdated) return Refusal{"corner", "the ends of its plates have no place"};
  }
  return {};
}

// The edited corners and their plates are collected once for all flanges. They must outlive the
// followers, which keep references to them.
void SheetMetalUpdate::ContourFlangeGetTransforms(SolvedChanges& changes) {
  FlangeFollower::Corners corners;
  BaseOf(interaction_)->GetOperationsManager()->GetEditedCorners(corners);
  std::set<int> plates;
  for (const Corner* const corner : corners) corner->InsertPlates(plates);
  for (ContourFlange* const flange : BaseOf(interaction_)->GetContourFlanges()) {
    FlangeFollower follower({update_, *interaction_, *solver_, edit_.configured->sheetMetal,
                             edit_.removed.healFaces.ofFlangePlates, corners, plates},
                            *flange, changes);
    // The vertex positions and edge curves are results of this call, so they are read only after
    // it.
    follower.FollowSolve();
    // A later flange replaces the position of a vertex that an earlier one has set, whereas edge
    // changes are appended one after another.
    for (const auto& [vertex, position] : follower.GetVertexPositions())
      edit_.update.pass.replacementVertexPositions[vertex] = position;
    for (const auto& [edge, curve] : follower.GetEdgeCurves()) {
      edit_.update.pass.additionalEdgeChanges.push_back({edge, curve.first, curve.second});
    }
  }
}

// Whether the ends that corners have placed are still there: none may be pushed beyond its plate.
StepOutcome SheetMetalUpdate::CheckCornerEnds(const SolvedChanges& changes) const {
  const SheetMetalRecords& records = edit_.configured->sheetMetal;
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [face, change] : *changes.entities.GetBodyChanges(body)) {
      const auto label = records.faceCornerLabels.find(face);
      // Only faces that a corner has labelled and whose change puts a replacement in their place
      // are looked at.
      if (label == records.faceCornerLabels.end() || !change.UseReplacementForTransform()) continue;
      const auto& [corner, number] = label->second;
      // The recorded number is looked up among the labels that the corner has now. If a face was
      // recorded under 3 and the corner has only 1 and 2 left, the update is refused and that face
      // is named.
      if (!corner->GetFacesByLabel().contains(number)) {
        return Refusal{"corner", "an end of its plates would be pushed beyond its plate", {face}};
      }
    }
  }
  return {};
}

// Connectors. The toolkit keeps the radius of a bend, whose faces have it already.

// A bend that the host makes may get another radius while its body stays as it is.
void SheetMetalUpdate::CollectJoints(OperationsManager& operations, SolvedChanges& changes) const {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  // Joints come from the solver and from the bodies that the changes or the operations touch. The
  // set keeps a joint that is found in several of these from being handled twice.
  std::set<int> joints = solver_->Sheetmetal().GetJoints();
  std::set<QORBody> bodies = changes.entities.GetBodies();
  operations.GetBodies(bodies);
  for (const QORBody& body : bodies) {
    const std::vector<int> own = body.FindJointsById(version, 0);
    joints.insert(own.begin(), own.end());
  }
  for (const int joint : joints) {
    // A joint without such a face is entered with 0, so that UpdateConnectors still visits it. The
    // search compares the joint with its face as they are now, so it has to come before either
    // gets a new radius.
    changes.joints[joint] = FindFaceOfRadius(interaction_->GetBXUtils(), version, joint);
  }
}

StepOutcome SheetMetalUpdate::UpdateConnectors(OperationsManager& operations, const SolvedChanges& changes) {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  for (const auto& [joint, face] : changes.joints) {
    const Connector* const connector = solver_->Sheetmetal().FindConnector(joint);
    double radius = 0;
    // The solver's radius has priority. Otherwise the radius is measured on the edited counterpart
    // of the noted face, and 0 means that none is known, so the joint keeps its own.
    if (!connector || !connector->GetBendRadius(radius)) {
      radius = face ? GetBendRadius(interaction_->GetBXUtils(), GetEditedEntity(face)) : 0;
    }
    const int edited = GetEditedEntity(joint);
    if (!edited) continue;
    if (radius > 0 && !IsEqualLinear(radius, KYMUtils::AskJointRadius(version, edited)))
      KYMUtils::SetJointRadius(version, edited, radius);
    // The frame is found by the original joint but placed by the edited one. This comes after the
    // radius is set, because the axis depends on it.
    if (CoordinateSystem* const frame = interaction_->FindCoordinateSystem(joint))
      BringToAxis(*interaction_, *frame, edited);
  }
  std::vector<std::pair<int, double>> factors;
  operations.GetConnectorNeutralFactors(factors);
  for (const auto& [connector, factor] : factors) {
    const int edited = GetEditedEntity(connector);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    // Unlike a radius, a factor is also set where the connector has no edited counterpart, on the
    // connector itself. The first error ends the loop, and factors set before it stay.
    interaction_->ConnectorSetNeutralFactor(edited ? edited : connector, factor, result);
    if (result) return result;
  }
  return QOR::ResultTypeSuccess;
}

StepOutcome SheetMetalUpdate::CheckWrapCuts() const {
  const auto& partners = edit_.configured->sheetMetal.wrapCutBendPartners;
  // Without recorded partners there is no bend to check across, and the step succeeds at once.
  return partners.empty() ? QOR::ResultTypeSuccess : WrapCut::CheckIsContinuousAcrossBend(*interaction_, partners);
}

}  // namespace VOVERAD019

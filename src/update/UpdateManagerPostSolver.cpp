// From a solution to the changed model. A step for which the model has nothing is passed by.

#include <list>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/FeatureCycles.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RTNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/BendEnds.h"
#include "update/HeldIntent.h"
#include "update/ProfileSweepManager.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Whether the ends that corners have placed are still there: none may be pushed beyond its plate.
bool AreCornerEndsKept(const SheetMetalRecords& records, const SolvedChanges& changes) {
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [face, change] : *changes.entities.GetBodyChanges(body)) {
      const auto label = records.faceCornerLabels.find(face);
      if (label == records.faceCornerLabels.end() || !change.UseReplacementForTransform()) continue;
      const auto& [corner, number] = label->second;
      if (!corner->GetFacesByLabel().contains(number)) return false;
    }
  }
  return true;
}

}  // namespace

QOR::ResultType UpdateManager::PostSolverOperation(OperationsManager& operations, bool isStaged, bool isSnap) {
  times_.apply = -1;
  const Stopwatch stopwatch;
  UnitAccessData& access = interaction_->GetUnitAccessData();
  access.reblendEntities.clear();
  access.rechamferEntities.clear();
  access.profileBcurveChanges.clear();
  deletedEntities_.clear();
  recreatedFeatures_.clear();
  ClearBXTransformCache();
  replacementVertexPositions_.clear();
  additionalEdgeChanges_.clear();
  const QOR::ResultType result = ApplyToModel(operations, isStaged, isSnap);
  times_.apply = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  return result;
}

QOR::ResultType UpdateManager::ApplyToModel(OperationsManager& operations, bool isStaged, bool isSnap) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::PostSolverOperation);
  if (solver_->GetSolvedStatus() != SolvedStatus::Solved) return kUnchanged;
  const bool onlyDriven = isStaged && solver_->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  SolvedChanges changes;
  if (isSnap) {
    changes.solution = interaction_->GetCachedSolutionChangeData();
    changes.solution.SetAccumulate(true);
  } else if (!interaction_->GetCachedSolutionChangeData().IsEmpty()) {
    interaction_->SetCachedSolutionChangeData(changes.solution);
  }
  QOR::ResultType result = GetTransforms(onlyDriven, changes);
  TellIntentOfChanges(changes);
  if (!result) result = ApplyBodies(operations, isSnap, changes);
  result = ApplyVirtualGeometry(changes, result);
  if (!result) result = OutcomeOf(interaction_->DeleteOrphanUnderOnlyFeatures());

  const QOR::PreviewMode preview = interaction_->GetPreviewMode();
  const bool showsFailure = preview == QOR::PreviewModeFailureOnly;
  if (preview == QOR::PreviewModeAlways || (showsFailure && result) ||
      interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn) {
    interaction_->SetCachedSolutionChangeData(changes.solution);
  }
  if (!result || showsFailure) MoveInstances(onlyDriven);
  if (!result) result = UpdateObjects(operations, changes);
  if (!interaction_->GetSections().empty()) {
    const QOR::ResultType sections = RegenerateSections(changes, operations);
    if (!result) result = sections;
  }
  if (!result) interaction_->RunAfterSolverOperation();
  return result;
}

// Who asks first decides about an entity: faces, edges, vertices, free geometry, then what moves in a group.
QOR::ResultType UpdateManager::GetTransforms(bool onlyDriven, SolvedChanges& changes) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::GetTransforms);
  std::list<Geometry*> faces, edges, vertices, others;
  std::map<GeometryBase*, int> tippingVertices;
  solver_->GetQSNDrivenGeometries(faces, edges, vertices, others, tippingVertices, onlyDriven);
  changes.wholeBodies = solver_->GetSingleTransformBodies();
  FaceGetTransforms(faces, changes);
  EdgeGetTransforms(edges, changes);
  VertexGetTransforms(vertices, tippingVertices, changes);
  VirtualGeometryGetTransforms(others, changes);
  if (const QOR::ResultType result = EntityGroupGetTransforms(changes)) return result;
  if (!changes.bodyGeometries.empty()) VirtualGeometryPropagateTransforms(changes);
  if (!interaction_->GetContourFlanges().empty()) ContourFlangeGetTransforms(changes);
  if (const QOR::ResultType result = CornerGetTransforms(changes)) return result;
  MoveEndsOfBends(*interaction_, changes);
  ProfileHeightLockedBcurveGetTransforms(changes);
  for (Pattern* const pattern : interaction_->GetPatterns()) {
    if (!solver_->Patterns().GetEntityPatternStar(pattern)) continue;
    if (!interaction_->IsStructureSupportedForSparseSolving(pattern) && !pattern->IsWireBodyEdgePattern()) continue;
    if (pattern->GetMemberObjectType() == StructureObject::MemberObjectType::References) {
      FacePatternGetTransforms(*pattern, changes);
    } else {
      PatternOfPatternsGetTransforms(*pattern, changes);
    }
  }
  return QOR::ResultTypeSuccess;
}

// Wires are faces for a while, so that one change of faces does for all bodies.
QOR::ResultType UpdateManager::ApplyBodies(OperationsManager& operations, bool isSnap, SolvedChanges& changes) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  const bool hasProfiles = !interaction_->GetProfiles().empty();
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (hasProfiles) {
    const StageTimer timer(collector, InfoCollectorType::PrepareProfilesForUpdate);
    result = PrepareProfilesForUpdate(changes, isSnap);
  }
  if (!result && !interaction_->GetControlPoints().empty()) CollectControlPointCurves(changes);
  CollectJoints(operations, changes);
  if (!interaction_->GetThreeDSketches().empty()) {
    const StageTimer timer(collector, InfoCollectorType::ApplyWirebodyEdgeTransforms);
    if (!result) result = OutcomeOf(ApplyWirebodyEdgeTransforms(operations, changes));
  }
  if (hasProfiles) {
    changes.profileEntities = changes.entities;
    const StageTimer timer(collector, InfoCollectorType::ApplyZeroLengthEdgeChanges);
    if (!result) result = OutcomeOf(ApplyProfileEdgeChanges(changes));
  }
  {
    const StageTimer timer(collector, InfoCollectorType::ApplyFaceTransforms);
    if (!result) result = ApplyFaceTransforms(operations, changes);
  }
  if (!changes.wholeBodies.empty()) {
    const StageTimer timer(collector, InfoCollectorType::ApplyBodyTransforms);
    if (!result) result = OutcomeOf(ApplyBodyTransforms(changes));
  }
  if (hasProfiles) TransformProfileEdgeLabelledData(changes);
  if (profileSweep_) {
    const StageTimer timer(collector, InfoCollectorType::RevertSweptProfiles);
    const bool isReverted = profileSweep_->RevertSweptProfiles();
    if (!result) result = OutcomeOf(isReverted);
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const int curve : solver_->GetPostSolveEntityTags()) {
    kernel.EntityClearLabelledData(kernel.EntityGetGeometry(curve));
  }
  if (result || !hasProfiles) return result;
  return OutcomeOf(MergeCoincidentProfileVertices(changes));
}

// A preview of a failure shows free geometry where it would be.
QOR::ResultType UpdateManager::ApplyVirtualGeometry(SolvedChanges& changes, QOR::ResultType soFar) {
  if (soFar && interaction_->GetPreviewMode() != QOR::PreviewModeFailureOnly) return soFar;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::TransformVirtualGeom);
  const bool isFreeMoved =
      changes.freeGeometries.empty() || TransformVirtualGeom(changes.freeGeometries, changes.solution);
  const bool isMoved = changes.bodyGeometries.empty() || TransformVirtualGeom(changes.bodyGeometries, changes.solution);
  if (interaction_->GetPreviewMode() != QOR::PreviewModeAlways) {
    for (EquivalenceClass* const shared : interaction_->GetEquivalenceClasses()) shared->UpdateCommonCurve();
  }
  return soFar ? soFar : OutcomeOf(isMoved && isFreeMoved);
}

// Faces are told when they change.
void UpdateManager::TellIntentOfChanges(const SolvedChanges& changes) {
  intent_->BeginUpdate();
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<int> bodies;
  for (const auto& [body, move] : changes.wholeBodies) bodies.push_back(body.tag());
  intent_->AddBodies(bodies);
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      if (kernel.EntityIsEdge(entity)) intent_->AddEdgeOfWire(entity);
      if (!kernel.EntityIsVertex(entity)) continue;
      for (const int edge : kernel.VertexGetOrientedEdges(entity)) intent_->AddEdgeOfWire(edge);
    }
  }
  for (const auto* const geometries : {&changes.freeGeometries, &changes.bodyGeometries}) {
    for (const auto& [entity, change] : *geometries) intent_->AddEntity(entity);
  }
}

void UpdateManager::MoveInstances(bool onlyDriven) {
  std::set<Instance*> moved;
  for (Instance* const instance : interaction_->GetInstances()) {
    RTNode* const node = solver_->GetRTNode(instance);
    Transition change;
    if (!node || (onlyDriven && !node->IsConfigured()) || !node->GetQuaSenChange(change)) continue;
    if (change.kind == Transition::NoChange) continue;
    instance->SetXform(Xform(Xform(change.matrix), instance->GetXform()));
    moved.insert(instance);
  }
  intent_->AddInstances(moved);
}

QOR::ResultType UpdateManager::UpdateObjects(OperationsManager& operations, SolvedChanges& changes) {
  const bool isModelChanged = interaction_->GetPreviewMode() != QOR::PreviewModeAlways;
  if (isModelChanged && !operations.AreDrivenEndsKept()) return kUnchanged;
  if (isModelChanged && !AreCornerEndsKept(sheetMetal_, changes)) return kUnchanged;
  // Cheap questions first: the last one visits every body.
  const bool hasFeatures =
      (!rigidFeatures_.empty() || !FindAllRigidFeatureTags().empty()) && interaction_->ContainsKYMFeatures();
  if (const QOR::ResultType result = UpdateConnectors(operations, changes)) return result;
  if (!interaction_->GetCoordinateSystems().empty()) UpdateCoordinateSystemAttributes();
  if (!interaction_->GetRelations().empty()) solver_->ReadBackRelationsAfterSolve();
  if (!interaction_->GetPatterns().empty()) {
    if (!UpdatePatternsFromSolver()) return kUnchanged;
    PatternSetOccurrenceTransforms(changes);
  }
  if (hasFeatures) {
    NotifyHostOfFeatureTransforms();
    TrackHoles();
  }
  if (!sheetMetal_.wrapCutBendPartners.empty()) {
    const QOR::ResultType result = WrapCut::CheckIsContinuousAcrossBend(*interaction_, sheetMetal_.wrapCutBendPartners);
    if (result) return result;
  }
  if (!interaction_->GetControlPoints().empty()) DeleteControlPointsOfChangedCurves(changes);
  return recreateFeatures_.empty() ? QOR::ResultTypeSuccess : RecreateFeatures();
}

}  // namespace VOVERAD019

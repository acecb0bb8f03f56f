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
#include "sheetmetal/WrapCut.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RTNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/ProfileSweepManager.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

bool UpdateManager::PostSolverOperation(OperationsManager& operations, bool isStaged, bool isSnap,
                                        QOR::ResultType& result) {
  times_.apply = -1;
  const Stopwatch stopwatch;
  result = QOR::ResultTypeSuccess;
  InfoCollector& collector = interaction_->GetInfoCollector();
  bool isOk = false;
  {
    const StageTimer timer(collector, InfoCollectorType::PostSolverOperation);
    UnitAccessData& access = interaction_->GetUnitAccessData();
    access.reblendEntities.clear();
    access.rechamferEntities.clear();
    access.profileBcurveChanges.clear();
    deletedEntities_.clear();
    ClearBXTransformCache();
    replacementVertexPositions_.clear();
    additionalEdgeChanges_.clear();
    if (solver_->GetSolvedStatus() == SolvedStatus::Solved) {
      const bool onlyDriven =
          isStaged && interaction_->GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
      SolvedChanges changes;
      if (isSnap) {
        changes.solution = interaction_->GetCachedSolutionChangeData();
        changes.solution.SetAccumulate(true);
      } else if (!interaction_->GetCachedSolutionChangeData().IsEmpty()) {
        interaction_->SetCachedSolutionChangeData(changes.solution);
      }
      isOk = true;
      GetTransforms(onlyDriven, changes, result, isOk);
      isOk = isOk && ApplyBodies(operations, isSnap, changes, result);
      isOk = ApplyVirtualGeometry(changes, isOk) && isOk;
      isOk = isOk && interaction_->DeleteOrphanUnderOnlyFeatures();

      const QOR::PreviewMode preview = interaction_->GetPreviewMode();
      if (preview == QOR::PreviewModeAlways || (preview == QOR::PreviewModeFailureOnly && !isOk) ||
          interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn) {
        interaction_->SetCachedSolutionChangeData(changes.solution);
      }
      if (isOk || preview == QOR::PreviewModeFailureOnly) MoveInstances(onlyDriven);
      isOk = isOk && UpdateObjects(operations, changes, result);
      if (!interaction_->GetSections().empty()) RegenerateSections(changes, operations);
      if (isOk) interaction_->RunAfterSolverOperation();
    }
  }
  times_.apply = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  return isOk;
}

// Who asks first decides about an entity: faces, edges, vertices, free geometry, then what moves in a group.
void UpdateManager::GetTransforms(bool onlyDriven, SolvedChanges& changes, QOR::ResultType& result, bool& isOk) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::GetTransforms);
  std::list<Geometry*> faces, edges, vertices, others;
  std::map<GeometryBase*, int> tippingVertices;
  solver_->GetQSNDrivenGeometries(faces, edges, vertices, others, tippingVertices, onlyDriven);
  changes.wholeBodies = solver_->GetSingleTransformBodies();
  FaceGetTransforms(faces, changes);
  EdgeGetTransforms(edges, changes);
  VertexGetTransforms(vertices, tippingVertices, changes);
  for (const std::list<Geometry*>& nodes : {edges, vertices}) {
    for (Geometry* const node : nodes) {
      GeometryChangeForUpdate change;
      if (node->GetInstance() || !PlacedEdges::HasRelations(*interaction_, node->GetEntityTag())) continue;
      AskChange(node, change);
      changes.placedEdges.Expect(node->GetEntityTag(), change);
    }
  }
  VirtualGeometryGetTransforms(others, changes);
  isOk = EntityGroupGetTransforms(changes);
  if (!isOk) result = QOR::ResultTypeFailed;
  if (!changes.bodyGeometries.empty()) VirtualGeometryPropagateTransforms(changes);
  if (!interaction_->GetContourFlanges().empty()) ContourFlangeGetTransforms(changes);
  if (!interaction_->GetCorners().empty()) isOk = CornerGetTransforms(changes, result) && isOk;
  if (!isOk) return;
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
}

// Wires are faces for a while, so that one change of faces does for all bodies.
bool UpdateManager::ApplyBodies(OperationsManager& operations, bool isSnap, SolvedChanges& changes,
                                QOR::ResultType& result) {
  InfoCollector& collector = interaction_->GetInfoCollector();
  const bool hasProfiles = !interaction_->GetProfiles().empty();
  bool isOk = true;
  if (hasProfiles) {
    const StageTimer timer(collector, InfoCollectorType::PrepareProfilesForUpdate);
    isOk = PrepareProfilesForUpdate(changes, isSnap, result);
  }
  if (isOk && !interaction_->GetControlPoints().empty()) CollectControlPointCurves(changes);
  CollectJoints(changes);
  if (!interaction_->GetThreeDSketches().empty()) {
    const StageTimer timer(collector, InfoCollectorType::ApplyWirebodyEdgeTransforms);
    isOk = isOk && ApplyWirebodyEdgeTransforms(operations, changes, result);
  }
  if (hasProfiles) {
    changes.profileEntities = changes.entities;
    const StageTimer timer(collector, InfoCollectorType::ApplyZeroLengthEdgeChanges);
    isOk = isOk && ApplyProfileEdgeChanges(changes, result);
  }
  {
    const StageTimer timer(collector, InfoCollectorType::ApplyFaceTransforms);
    isOk = isOk && ApplyFaceTransforms(operations, changes, result);
  }
  if (!changes.wholeBodies.empty()) {
    const StageTimer timer(collector, InfoCollectorType::ApplyBodyTransforms);
    isOk = isOk && ApplyBodyTransforms(changes);
  }
  if (hasProfiles) TransformProfileEdgeLabelledData(changes);
  if (profileSweep_) {
    const StageTimer timer(collector, InfoCollectorType::RevertSweptProfiles);
    isOk = profileSweep_->RevertSweptProfiles() && isOk;
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const int curve : solver_->GetPostSolveEntityTags()) {
    kernel.EntityClearLabelledData(kernel.EntityGetGeometry(curve));
  }
  return isOk && (!hasProfiles || MergeCoincidentProfileVertices(changes));
}

// A preview of a failure shows free geometry where it would be.
bool UpdateManager::ApplyVirtualGeometry(SolvedChanges& changes, bool isOk) {
  if (!isOk && interaction_->GetPreviewMode() != QOR::PreviewModeFailureOnly) return false;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::TransformVirtualGeom);
  const bool isFreeMoved =
      changes.freeGeometries.empty() || TransformVirtualGeom(changes.freeGeometries, changes.solution);
  const bool isMoved = changes.bodyGeometries.empty() || TransformVirtualGeom(changes.bodyGeometries, changes.solution);
  if (interaction_->GetPreviewMode() != QOR::PreviewModeAlways) {
    for (EquivalenceClass* const shared : interaction_->GetEquivalenceClasses()) shared->UpdateCommonCurve();
  }
  return isMoved && isFreeMoved;
}

void UpdateManager::MoveInstances(bool onlyDriven) {
  for (Instance* const instance : interaction_->GetInstances()) {
    RTNode* const node = solver_->GetRTNode(instance);
    Transition change;
    if (!node || (onlyDriven && !node->IsConfigured()) || !node->GetQuaSenChange(change)) continue;
    if (change.kind != Transition::NoChange) instance->SetXform(Xform(Xform(change.matrix), instance->GetXform()));
  }
}

bool UpdateManager::UpdateObjects(OperationsManager& operations, SolvedChanges& changes, QOR::ResultType& result) {
  // A preview leaves the edges where they were.
  const bool isModelChanged = interaction_->GetPreviewMode() != QOR::PreviewModeAlways;
  if (isModelChanged && !changes.placedEdges.AreRelationsKept(*interaction_)) return false;
  const bool hasFeatures = interaction_->ContainsKYMFeatures();
  UpdateConnectors(operations, changes, result);
  if (result) return false;
  if (!interaction_->GetCoordinateSystems().empty()) UpdateCoordinateSystemAttributes();
  if (!interaction_->GetRelations().empty()) solver_->ReadBackRelationsAfterSolve();
  if (!interaction_->GetPatterns().empty()) {
    if (!UpdatePatternsFromSolver()) return false;
    PatternSetOccurrenceTransforms(changes);
  }
  if (hasFeatures) {
    NotifyHostOfFeatureTransforms();
    TrackHoles();
  }
  if (!sheetMetal_.wrapCutBendPartners.empty()) {
    result = WrapCut::CheckIsContinuousAcrossBend(*interaction_, sheetMetal_.wrapCutBendPartners);
    if (result) return false;
  }
  if (!interaction_->GetControlPoints().empty()) DeleteControlPointsOfChangedCurves(changes);
  return recreateFeatures_.empty() || RecreateFeatures(result);
}

}  // namespace VOVERAD019

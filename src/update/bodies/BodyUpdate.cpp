/*
 * Carries out on the bodies what a solve has found: faces change group by group, and bodies that
 * move as a whole are transformed in one call. For each group a FaceChanger is built and set up,
 * the state before is recorded, RigidFeatureChange runs the change, and counts and finishes are
 * read back from the changer. SolvedChanges brings the input and also collects the solution and
 * the counts. Features found in the way stay in the running pass, where the repair of complex
 * features looks for them. An outcome that tests true is a failure.
 */
#include "update/bodies/BodyUpdate.h"

#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/StringHelpers.h"
#include "configure/ConfigureConnectionArray.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/chamfers/ChamferLabelManager.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/Model.h"
#include "modelling/operations/Operation.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "update/bodies/ReplacementLookup.h"
#include "update/bodies/RigidFeatureChange.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/tracking/SmallChangeDetector.h"

namespace VOVERAD019 {

namespace {

// The faces that change, and those whose change changes nothing, by its kind. The second count is of no use any more.
void CountFaces(const FaceChanger& changer, std::array<int, 11>& counts) {
  const FaceChanger::NullChangeCounts& null = changer.GetNullChangeCounts();
  // The position in this list is the meaning of a count, so the zero must stay in second place to
  // keep the later ones where they are.
  const std::array<int, 11> further = {changer.GetNumberOfFacesToChange(),
                                       0,
                                       null.identityTransforms,
                                       null.cylinderRadii,
                                       null.sphereRadii,
                                       null.torusRadii,
                                       null.minorRadii,
                                       null.angles,
                                       null.blendUnders,
                                       null.chamferFaces,
                                       null.offsetFaces};
  // Adds to what earlier groups have left: if the first group changes 3 faces and the second 4,
  // the first count ends at 7.
  std::ranges::transform(counts, further, counts.begin(), std::plus());
}

}  // namespace

// Group by group; the first that fails ends it.
StepOutcome BodyUpdate::ApplyFaceTransforms(OperationsManager& operations, SolvedChanges& changes) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::ApplyFaceTransforms);
  std::set<QORBody> editedBodies;
  if (!operations.GetBodies(editedBodies)) {
    return {{"kernel", "it does not tell which bodies are edited"}, QOR::ResultTypeFailed};
  }
  // Bodies that move as a whole are left to ApplyBodyTransforms; changed here as well, their faces
  // would move twice.
  std::erase_if(editedBodies, [&](const QORBody& body) { return changes.IsInWholeBody(body); });
  // Faces are used up as they change, and a further pass needs the connections again.
  ConfigureConnectionArray connections = edit_.connections;
  connections.DuplicateSweptConfigureConnections(update_);
  if (edit_.profileSweep) edit_.profileSweep->MapToSweptEntities(changes.entities);
  StepOutcome result;
  // Reset once for all groups, since ChangeGroup only adds to the counts.
  changes.faceCounts = {};
  for (auto& group : changes.entities.SplitBodyEntityChangesInCompatibleGroups(*interaction_, editedBodies)) {
    // The same copy of the connections goes through all groups, so what one group uses up is gone
    // for the next. After a failure the loop ends, but the geometry and the counts gathered so far
    // are still handed on below.
    result = ChangeGroup(group.bodies, group.changes, connections, operations, changes);
    if (result) break;
  }
  // What the connections did to free geometry, unless the solver did it.
  const auto& geometries = connections.GetPointGeometryChanges();
  changes.bodyGeometries.insert(geometries.begin(), geometries.end());
  if (QOR::StaticData::GetTestDataCallbackHandler()) {
    std::vector<std::string> texts;
    for (const int count : changes.faceCounts) texts.push_back(IntToString(count));
    QOR::StaticData::ReportInfoTrueInTest(QOR::TestDataCallbackHandler::FaceTransformCounters, texts);
  }
  return result;
}

// Changes the faces of one group of bodies. What must be known of the old faces is gathered before
// ChangeFaces runs, and what depends on the new ones is read after it.
StepOutcome BodyUpdate::ChangeGroup(const std::set<QORBody>& bodies, std::map<int, GeometryChangeForUpdate>& group,
                                    ConfigureConnectionArray& connections, OperationsManager& operations,
                                    SolvedChanges& changes) {
  UpdatePass& pass = edit_.update.pass;
  // Noted before the setup, so the pass also knows the changes of a group that then fails.
  pass.appliedFaceChanges.insert(group.begin(), group.end());
  const bool isPreviewed = interaction_->GetPreviewMode() != QOR::PreviewModeOff;
  // Built inside a lambda so that the timer covers the constructor alone.
  FaceChanger changer = [&] {
    const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::FaceChangerConstructor);
    return FaceChanger(interaction_, bodies,
                       isPreviewed || interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn, &changes.solution,
                       connections, edit_.configured->laminarEdgeControls, operations.GetStepFaceType(),
                       interaction_->GetStepFaceType());
  }();
  StepOutcome result;
  if (!SetUpFaceChanger(changer, group, operations, changes)) {
    result = {{"face change", "a face has no new surface"}, QOR::ResultTypeFailed};
  }
  // The changer gets the list of the pass itself, not a copy; what it holds after the change
  // decides the outcome at the end.
  changer.SetFeatureBodyIds(&pass.discoveredFeatures);
  // A failed setup ends the group, except in a preview that shows failures: there the work goes
  // on, and ChangeFaces is given the failed result.
  if (result && interaction_->GetPreviewMode() != QOR::PreviewModeFailureOnly) return result;

  const std::set<int> faces = CollectFacesToChange(changer);
  std::set<int> entities;  // edges of profiles have faces only for the change
  // The loop variable is a copy because the mapping overwrites it. A swept face is recorded as the
  // profile edge it came from, while the set of faces keeps the face itself for the steps below.
  for (int face : faces) {
    update_.MapToProfileEdgeIfEntityIsSweptFace(face);
    entities.insert(face);
  }
  edit_.RecordBeforeChange(entities);
  ChamferLabelManager chamferLabels(*interaction_);
  // The labels have to be stored while the old chamfer faces are still there; they are brought up
  // to date after the change, and only if it succeeded.
  chamferLabels.StoreChamferLabels(faces);
  UpdateManager::CallFaceChangerHook(changer);
  // Found before the change, because the test looks at the neighbours of faces, and these may
  // differ afterwards.
  const std::set<int> features = CollectRigidFeaturesAffectedByFaceChange(bodies, faces);
  RigidFeatureChange change(update_, edit_, changer, operations);
  result = change.ChangeFaces(features, result);
  // Features may have got new entities during the change, so the solution has to name those
  // instead of the replaced ones.
  changes.solution.ReplaceEntityTags(change.GetReplacedEntities());
  interaction_->SetFaceChangedFaces(faces);
  if (!result) chamferLabels.UpdateChamferLabels(*interaction_->GetTrackingManager());
  if (pass.smallChanges) pass.smallChanges->ProcessTrackingData(*interaction_->GetTrackingManager());
  CountFaces(changer, changes.faceCounts);
  RecordFinishes(changer);
  // Even a change that went well is refused while features stand in its way. The refusal names the
  // first of them; the whole list stays in the pass.
  if (!result && !pass.discoveredFeatures.empty()) {
    result = Refusal{
        "feature", "the faces run into a feature that the host makes", {pass.discoveredFeatures.front().feature}};
  }
  return result;
}

// Prepares the changer for one group. False means that a face got no new surface, and then no help
// points are set.
bool BodyUpdate::SetUpFaceChanger(FaceChanger& changer, std::map<int, GeometryChangeForUpdate>& group,
                                  OperationsManager& operations, const SolvedChanges& changes) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::FaceChangerSetup);
  if (!changer.Setup(group, &operations, &update_, &changes.bodyGeometries)) return false;
  changer.TestGetFaceChangeOptions().SetEdgeHelpPoints(LocateDraggedEdges(operations));
  return true;
}

// Round faces may meet twice: the edge between them is where it was dragged to.
std::vector<HelpPoint> BodyUpdate::LocateDraggedEdges(const OperationsManager& operations) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<RefDefPair> seeds;
  operations.GetSeedData(seeds);
  std::vector<HelpPoint> places;
  for (const RefDefPair& seed : seeds) {
    const bool isStraight = kernel.EntityIsEdge(seed.entity) && kernel.EntityIsLinear(seed.entity);
    // Only straight edges that belong to no instance are looked up; for others the line stays
    // null, and the test below skips them before the solver is asked for a transform.
    Geometry* const line = isStraight && !seed.instance ? solver_->FindGeometry(seed, true) : nullptr;
    GeometryChangeForUpdate change;
    HelpPoint place{.entity = seed.entity};
    if (!line || !update_.GetGeometryTransformFromSolver(line, &change) ||
        !kernel.EdgeGetMidPosition(seed.entity, place.point)) {
      continue;
    }
    // The middle of the edge before the change is carried along by the solved move: an edge from
    // (0,0,0) to (10,0,0) that moves by (0,4,0) gives the help point (5,4,0).
    TransformPositionInPlace(Xform(change.GetTransform()), place.point);
    places.push_back(place);
  }
  return places;
}

// As a set, so that a face counts once and can be looked up quickly when features are tested.
std::set<int> BodyUpdate::CollectFacesToChange(const FaceChanger& changer) const {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::DetectHeadRef);
  const std::vector<int> faces = changer.GetFacesToChange();
  return {faces.begin(), faces.end()};
}

// Blends and chamfers that were made anew, for tests.
void BodyUpdate::RecordFinishes(const FaceChanger& changer) const {
  UnitAccessData& access = interaction_->GetUnitAccessData();
  for (int i = 0; i < changer.GetNumberOfFacesToChange(); ++i) {
    const auto [face, operation] = changer.GetFaceToChange(i);
    // An operation that is no blend gives null here and is passed over. Chamfers are blends too,
    // told apart by the form of their cross section.
    const FaceBlend* const blend = operation->Get<FaceBlend>();
    if (!blend) continue;
    if (blend->options.form != KYM::CrossSection::Chamfer) {
      access.reblendEntities.push_back(face);
      continue;
    }
    // The mapping writes to its argument, so it gets a copy of the face. A chamfer on a swept face
    // is thus reported by its profile edge.
    int chamfer = face;
    update_.MapToProfileEdgeIfEntityIsSweptFace(chamfer);
    access.rechamferEntities.push_back(chamfer);
  }
}

// They are replaced, or a face of theirs or beside one of theirs changes.
std::set<int> BodyUpdate::CollectRigidFeaturesAffectedByFaceChange(const std::set<QORBody>& bodies,
                                                                   const std::set<int>& faces) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  const ReplacementLookup* const replacements = solver_->GetReplacementLookup();
  // If a feature owns the faces 7 and 8, and 9 lies beside 8, a change of 9 alone touches the
  // feature. Its edges and vertices do not count by themselves.
  const auto isTouched = [&](int topology) {
    if (!kernel.EntityIsFace(topology)) return false;
    const auto changes = [&faces](int face) { return faces.contains(face); };
    return changes(topology) || std::ranges::any_of(kernel.FaceGetAdjacentFaces(topology), changes);
  };
  std::set<int> affected;
  for (const auto& [feature, record] : edit_.rigidFeatures) {
    // Features that have died, or that lie on bodies of another group, are left out before their
    // topologies are asked for.
    if (!kernel.EntityIsValid(feature) || !interaction_->EntityIsInBodyList(feature, bodies)) continue;
    KernelTags topologies;
    KYMUtils::CollectFeatureTopols(interaction_->GetInterfaceVersion(), feature,
                                   *interaction_->GetFeatureMultipleBodyParameters(feature), topologies);
    // There may be no lookup of replacements at all; then only the faces decide.
    if ((replacements && replacements->IsReplacingRPF(feature)) || std::ranges::any_of(topologies, isTouched)) {
      affected.insert(feature);
    }
  }
  return affected;
}

// Construction bodies go with their body.
StepOutcome BodyUpdate::ApplyBodyTransforms(SolvedChanges& changes) {
  // Leaving early also makes sure that the list of bodies has a first one to name in a refusal.
  if (changes.wholeBodies.empty()) return {};
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::ApplyBodyTransforms);
  const QOR::Version version = interaction_->GetInterfaceVersion();
  std::vector<QORBody> bodies;
  std::vector<int> transforms;
  for (const auto& [body, move] : changes.wholeBodies) {
    // One transform serves the body and its construction bodies. The two lists run in step: a body
    // with two construction bodies adds three entries to each, and all three transforms are the
    // same.
    const int transform = update_.GetOrCreateBXTransform(move.ToKernelTransform());
    std::vector<QORBody> moving = body.GetConstructionBodies(version);
    moving.push_back(body);
    for (const QORBody& each : moving) {
      bodies.push_back(each);
      transforms.push_back(transform);
    }
    // The moves of single faces are written down only for a preview or when solution data is asked
    // for; otherwise the kernel move is enough.
    if (interaction_->GetPreviewMode() == QOR::PreviewModeOff &&
        interaction_->GetSolutionDataMode() != QOR::SolutionDataModeOn) {
      continue;
    }
    for (const QORBody& each : moving) {
      for (const int face : each.GetOwnFaces()) changes.solution.AddEntityTransform(face, move.ToKernelTransform());
    }
  }
  // In a preview that is shown always the kernel is not called, and the move exists only in the
  // solution. In other modes all bodies go to the kernel together, after the loop.
  const bool isMoved = interaction_->GetPreviewMode() == QOR::PreviewModeAlways ||
                       Model::BodyTransform(interaction_, bodies, transforms, interaction_->GetModellingTolerance());
  if (!isMoved) return Refusal{"kernel", "a body cannot move as a whole", {bodies.front().tag()}};
  return {};
}

}  // namespace VOVERAD019

// What others ask while an edit runs.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/FeatureCycles.h"
#include "features/ModelDataCache.h"
#include "features/blends/TemporaryNotchBlendLabelManager.h"
#include "features/patterns/Pattern.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/RigidFeatureRecord.h"
#include "relations/OverdefinedRegion.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/Solver.h"
#include "solver/geometry/GeometryBase.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/bodies/ReplacementLookup.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// What is asked between two edits is answered as by one that has only begun.
template <class Part>
const Part kNone;

}  // namespace

// Null between edits, and also while a running edit holds no solver. IsBeingReplaced and the
// function after it test for this before they use it.
Solver* UpdateManager::GetSolver() const { return edit_ ? edit_->solver.get() : nullptr; }

// Returns a reference to one object, which the lookups below rely on: they take an iterator from
// one call and compare it with end() from another. If this returned a copy, the two would belong
// to different containers.
const ConfiguredModel& UpdateManager::GetConfigured() const {
  return edit_ ? *edit_->configured : kNone<ConfiguredModel>;
}

const UpdateOutcome& UpdateManager::GetOutcome() const { return edit_ ? edit_->update : kNone<UpdateOutcome>; }

// Parts with which a configure works. Tests fill them before.

ConfigureConnectionArray& UpdateManager::GetConfigureConnections() { return EnsureEdit().connections; }

OverdefiningRelationsAndECs& UpdateManager::GetOverdefiningRelationsAndECs() { return EnsureEdit().overdefining; }

// The set of what is left open is carried over when PopulateUnsolvedRelationsAndECs rebuilds the
// other records and when ConfigureAgain renews the solver, so the answer holds across an automatic
// relaxation.
bool UpdateManager::IsLeftOpen(const Object* object) const {
  return edit_ && edit_->overdefining.leftOpen.contains(object);
}

EditedBehaviours* UpdateManager::GetEditedBehaviours() { return edit_ ? &edit_->behaviours : nullptr; }

// Null for either of two reasons: the interaction has no update manager, or no edit is running.
EditedBehaviours* GetEditedBehaviours(const Interaction& interaction) {
  UpdateManager* const updates = BaseOf(interaction).GetUpdateManager();
  return updates ? updates->GetEditedBehaviours() : nullptr;
}

TemporaryNotchBlendLabelManager& UpdateManager::GetNotchBlendLabels() { return EnsureEdit().notchBlendLabels; }

// During automatic relaxation ConfigureAgain stores here the regions in which something was let
// go, not those that the solver still reports. A region that could not be relaxed is therefore
// absent.
const std::vector<OverdefinedRegionUnit>& UpdateManager::GetOverdefinedRegions() const {
  return edit_ ? edit_->overdefinedRegions : kNone<std::vector<OverdefinedRegionUnit>>;
}

// What was configured.

bool UpdateManager::IsAConfiguredEntity(int entity) const {
  // The order of the tests matters. Between edits the configured entities are empty, so the first
  // test fails and edit_ is not dereferenced. Within an edit, an entity that was configured but
  // has been replaced no longer counts.
  return GetConfigured().entities.contains(entity) && !edit_->removed.replacedEntities.contains(entity);
}

const UpdateManager::RefDefPairSet& UpdateManager::GetFixedBoundaryRefDefPairs() const {
  return GetConfigured().fixedBoundaryPairs;
}

const UpdateManager::RefDefPairSet& UpdateManager::GetFixedRefDefPairs() const {
  return GetConfigured().fixedAxisPairs;
}

const UpdateManager::RefDefPairSet& UpdateManager::GetNotFixedReferencesProcessedByConfigureManager() const {
  return GetConfigured().notFixedPairs;
}

// Both vectors are overwritten, so whatever the caller had in them is lost; between edits both
// come back empty.
void UpdateManager::GetUpdatedEntities(std::vector<int>& first, std::vector<int>& second) const {
  first = GetConfigured().movingEntities;
  second = GetConfigured().otherEntities;
}

// Not offered: there is no preview that could have any.
int UpdateManager::GetPreviewConfigureEntities(std::vector<RefDefPair>& pairs) const {
  pairs.clear();
  return 0;
}

// Replaced faces.

bool UpdateManager::IsBeingReplaced(int entity) const {
  // Either the solver or its lookup may be absent, and both cases mean that nothing is being
  // replaced.
  const ReplacementLookup* const lookup = GetSolver() ? GetSolver()->GetReplacementLookup() : nullptr;
  return lookup && lookup->IsBeingReplaced(entity);
}

int UpdateManager::IsDependentOffsetOfEntityBeingReplaced(int entity) const {
  const ReplacementLookup* const lookup = GetSolver() ? GetSolver()->GetReplacementLookup() : nullptr;
  return lookup ? lookup->IsDependentOffsetOfEntityBeingReplaced(entity) : 0;
}

bool UpdateManager::ContainsTemporaryNotchBlendLabel(int entity) const {
  return edit_ && edit_->notchBlendLabels.Contains(entity);
}

// Features.

const std::vector<FeatureBodyId>& UpdateManager::GetRecreateFeatures() const {
  return edit_ ? edit_->recreateFeatures : kNone<std::vector<FeatureBodyId>>;
}

const std::multimap<int, int>& UpdateManager::GetGeomToFaceLateBindingMap() const {
  return edit_ ? edit_->removed.geometryToFaceLateBinding : kNone<std::multimap<int, int>>;
}

void UpdateManager::GetFeatureToToolBodyMapping(std::map<int, int>& toolBodies) const {
  // Cleared before the test for an edit, so that a map the caller uses again does not keep tool
  // bodies from an earlier edit.
  toolBodies.clear();
  if (!edit_) return;
  for (const auto& [feature, record] : edit_->rigidFeatures) toolBodies[feature] = record.toolBody.tag();
}

// Keeps the order of the features to recreate and drops their bodies, so a feature listed on two
// bodies comes out twice.
std::vector<int> UpdateManager::GetOperationEntities() const {
  std::vector<int> features;
  for (const FeatureBodyId& feature : GetRecreateFeatures()) features.push_back(feature.feature);
  return features;
}

// True means that a face represents the entity's feature, not that the feature has moved. If an
// entity belongs to feature 7, whose representative face is 31, and face 31 has no applied change,
// the answer is true with feature 7 and a default change. The feature is written only on success,
// but the change is reset in any case.
bool UpdateManager::IsPureConfiguredRPFEntity(int entity, int& feature, GeometryChangeForUpdate& change) const {
  change = {};
  if (!BaseOf(interaction_)->GetBXUtils().EntityIsValid(entity)) return false;
  const int found = BaseOf(interaction_)->Model()->TopolGetFeature(entity);
  const auto face = GetConfigured().representativeFaces.find(found);
  if (face == GetConfigured().representativeFaces.end()) return false;
  feature = found;
  if (const GeometryChangeForUpdate* const applied = AskGeometryChangeForKYM(face->second)) change = *applied;
  return true;
}

// A feature may be known both to the solver and through a representative face, and the set keeps
// it once: {3, 7} from the solver and {7, 9} from the faces give {3, 7, 9}. The solver is used
// without a test, so ask only while an edit has one.
std::set<int> UpdateManager::FindAllRigidFeatureTags() const {
  const std::vector<int> solved = GetSolver()->GetRigidFeatures();
  std::set<int> features(solved.begin(), solved.end());
  for (const auto& [feature, face] : GetConfigured().representativeFaces) features.insert(feature);
  return features;
}

// Follows the map of recreated features one step. With 12 recreated as 40, asking for 12 gives 40,
// and a feature that is not in the map is given back as it came.
int UpdateManager::GetPresentFeature(int feature) const {
  const auto recreated = GetOutcome().pass.recreatedFeatures.find(feature);
  return recreated == GetOutcome().pass.recreatedFeatures.end() ? feature : recreated->second;
}

// The solver knows it, or the face that tells of the feature.
Xform UpdateManager::GetRigidFeatureMoveTransform(int feature, bool* isMoved) const {
  std::optional<Xform> move = GetSolver()->GetFeatureTransform(feature);
  const auto face = GetConfigured().representativeFaces.find(feature);
  // The face is asked only when the solver has no transform. An identity found through the face
  // counts as not moved, whereas one from the solver is reported as moved whatever it is. Since a
  // feature that has not moved also yields the identity, isMoved is the way to tell the two apart.
  if (!move && face != GetConfigured().representativeFaces.end()) {
    const GeometryChangeForUpdate* const change = AskGeometryChangeForKYM(face->second);
    if (change) move = Xform(change->GetTransform());
    if (move && move->IsIdentity()) move.reset();
  }
  if (isMoved) *isMoved = move.has_value();
  return move.value_or(Xform::Identity());
}

// Changes.

int UpdateManager::GetGeometryTransformFromSolver(GNode* node, GeometryChangeForUpdate* change) const {
  // Takes the change when the caller passes null and wants only the returned code, so that the
  // solver is given an object to fill either way.
  GeometryChangeForUpdate unused;
  return edit_->solver->GetDimSysTransform(node, change ? change : &unused);
}

int UpdateManager::GetGeometryTransformFromSolver(GeometryBase* geometry, GeometryChangeForUpdate* change) const {
  // The cast selects the overload for nodes. Without it the call would match this same overload
  // best and recurse without end.
  return GetGeometryTransformFromSolver(static_cast<GNode*>(geometry), change);
}

// The key joins the pattern and the occurrence number, so equal numbers in different patterns stay
// apart. When nothing is found, the transform is left as the caller had it.
bool UpdateManager::GetOccurrenceTransform(Pattern* pattern, int occurrence, Xform& transform) const {
  const auto found = GetOutcome().occurrenceTransforms.find({pattern, occurrence});
  if (found == GetOutcome().occurrenceTransforms.end()) return false;
  transform = found->second;
  return true;
}

bool UpdateManager::IsTransformWithinSymmetry(int face, GeometryChangeForUpdate& change) {
  // A change of size cannot be a symmetry, so both radii are tested before the kernel is asked. A
  // turn that maps the face onto itself passes, but not when a radius change of 2 comes with it.
  return IsZeroLinear(change.GetRadius()) && IsZeroLinear(change.GetRadiusMinor()) &&
         BXUtils().EntityIsInvariantUnderXform(change.GetTransform(), face);
}

// In the interaction's own partition, so that it outlives a roll.
int UpdateManager::GetOrCreateBXTransform(const KernelMatrix& matrix) {
  // Equal matrices share one kernel transform: the first request creates it, and later ones in the
  // same edit are answered from this map.
  std::map<KernelMatrix, int>& transforms = EnsureEdit().kernelTransforms;
  const auto known = transforms.find(matrix);
  if (known != transforms.end()) return known->second;
  const CurrentPartitionSwitch own(BaseOf(interaction_)->GetQORPartition(true));
  return transforms[matrix] = BaseOf(interaction_)->GetBXUtils().TransfCreateFromMatrix(matrix);
}

// The pointer leads into the outcome itself, so it must not be kept beyond the edit. Null means
// that no change was applied to the face.
const GeometryChangeForUpdate* UpdateManager::AskGeometryChangeForKYM(int face) const {
  const auto found = GetOutcome().pass.appliedFaceChanges.find(face);
  return found == GetOutcome().pass.appliedFaceChanges.end() ? nullptr : &found->second;
}

const std::vector<UpdateChangeRecord>& UpdateManager::GetUpdateChangeRecords() const {
  return GetOutcome().changeRecords;
}

const std::vector<UpdateManager::AdditionalEdgeChange>& UpdateManager::GetAdditionalEdgeChanges() const {
  return GetOutcome().pass.additionalEdgeChanges;
}

// Profiles.

const std::map<QORBody, Profile*>& UpdateManager::GetBodyToProfileInstanceMap() const {
  return edit_ ? edit_->profileBodies : kNone<std::map<QORBody, Profile*>>;
}

const std::map<QORBody, ThreeDSketch*>& UpdateManager::GetBodyToSketchInstanceMap() const {
  return edit_ ? edit_->sketchBodies : kNone<std::map<QORBody, ThreeDSketch*>>;
}

ProfileSweepManager* UpdateManager::GetProfileSweepManager() const {
  return edit_ ? edit_->profileSweep.get() : nullptr;
}

// Made at the first request and then kept in the edit. GetProfileSweepManager does not make one,
// so the mapping functions below can be asked without starting a sweep.
ProfileSweepManager& UpdateManager::EnsureProfileSweepManager() {
  std::unique_ptr<ProfileSweepManager>& sweeps = EnsureEdit().profileSweep;
  if (!sweeps) sweeps = std::make_unique<ProfileSweepManager>(*interaction_);
  return *sweeps;
}

// The entity is both question and answer. Without a sweep manager the answer is false and the
// entity stays as it was; the next two functions follow the same rule.
bool UpdateManager::MapToSweptFaceIfEntityIsProfileEdge(int& entity) const {
  return GetProfileSweepManager() && GetProfileSweepManager()->MapToSweptFaceIfEntityIsProfileEdge(entity);
}

bool UpdateManager::MapToProfileEdgeIfEntityIsSweptFace(int& entity) const {
  return GetProfileSweepManager() && GetProfileSweepManager()->MapToProfileEdgeIfEntityIsSweptFace(entity);
}

bool UpdateManager::MapToProfileVertexIfEntityIsSweptEdge(int& entity) const {
  return GetProfileSweepManager() && GetProfileSweepManager()->MapToProfileVertexIfEntityIsSweptEdge(entity);
}

// Here a missing sweep manager means true, unlike in the three functions above: with nothing
// swept, an entity stands for itself, which is why swept is set to it beforehand.
bool UpdateManager::GetSweptEntityIfProfileEntity(int entity, int& swept) const {
  swept = entity;
  return !GetProfileSweepManager() || GetProfileSweepManager()->GetSweptEntityIfProfileEntity(entity, swept);
}

// Flanges.

const SheetMetalRecords& UpdateManager::GetSheetMetalRecords() const { return GetConfigured().sheetMetal; }

const HealFaces& UpdateManager::GetHealFaces() const { return edit_ ? edit_->removed.healFaces : kNone<HealFaces>; }

bool UpdateManager::GetContourFlangeBendPosition(int bendFace, FlangePosition& position,
                                                 QOR::ResultType& result) const {
  // Zero is success, and the code tells only whether the model is configured. A face without a
  // bend position therefore gives false together with success.
  result = IsConfigured() ? QOR::ResultTypeSuccess : QOR::ResultTypeNotConfigured;
  const auto found = GetSheetMetalRecords().flangeBendPositions.find(bendFace);
  // The test for an empty list protects front() below. Where several positions are recorded for a
  // face, the first is taken.
  if (result || found == GetSheetMetalRecords().flangeBendPositions.end() || found->second.empty()) return false;
  position = found->second.front();
  return true;
}

QOR::ContourFlangeEditType UpdateManager::GetContourFlangeEditType(ContourFlange* flange,
                                                                   QOR::ResultType& result) const {
  const auto found = GetSheetMetalRecords().flangeEditTypes.find(flange);
  const bool isKnown = found != GetSheetMetalRecords().flangeEditTypes.end();
  // A model that is not configured is reported ahead of an unknown flange. Success requires a
  // known flange, so the next line dereferences found only when it is not end().
  result = !IsConfigured() ? QOR::ResultTypeNotConfigured : isKnown ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return result ? QOR::ContourFlangeEditType{} : found->second;
}

// Chamfers. The face looks towards the edge that the chamfer took away, or away from it; both sides are told alike.
bool UpdateManager::CalculateChamferOrientations(Interaction* interaction, int chamfer,
                                                 const std::vector<std::vector<int>>& sides, std::vector<int>& senses,
                                                 std::vector<int>& orientations, QOR::ResultType& result) {
  // Each side must be a single face, because one plane from each is needed to find the edge. Sides
  // of one and two faces are refused, and senses and orientations are then left untouched.
  if (sides.size() != 2 || sides[0].size() != 1 || sides[1].size() != 1) {
    result = QOR::ResultTypeNotAllowed;
    return false;
  }
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  GeometryDefinition first, second, surface;
  kernel.EntityGetGeometryDefinition(sides[0][0], first);
  kernel.EntityGetGeometryDefinition(sides[1][0], second);
  kernel.EntityGetGeometryDefinition(chamfer, surface);
  Vec edge;
  // The edge itself is no longer in the model, so a position on it is computed from the planes of
  // the two side faces.
  IntersectPlanes(first.position, first.axis, second.position, second.axis, &edge);
  Vec nearest;
  kernel.FaceGetClosestPosition(chamfer, edge, &nearest);
  const Dir towardsEdge(edge - nearest);
  // The axis belongs to the surface, which the face may use reversed; the sense decides the sign
  // that gives the normal of the face.
  const Dir normal = kernel.TopolGetGeometrySense(chamfer) ? surface.axis : -surface.axis;
  // With the edge at the origin and the nearest chamfer position at (1, 1, 0), the direction
  // towards the edge is along (-1, -1, 0). A normal along that direction gives senses {1, 1} and
  // Behind twice; the opposite normal gives {0, 0} and InFront twice.
  const bool looksTowardsEdge = AreDirsSameSense(towardsEdge, normal);
  senses.assign(2, looksTowardsEdge);
  orientations.assign(2, looksTowardsEdge ? KYM::BlendSide::Behind : KYM::BlendSide::InFront);
  // This path does not set the result, so it must come in as success for the answer to be true.
  return !result;
}

}  // namespace VOVERAD019

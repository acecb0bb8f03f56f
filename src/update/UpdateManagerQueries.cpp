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
#include "update/GeometryChangeForUpdate.h"
#include "update/ProfileSweepManager.h"
#include "update/ReplacementLookup.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Replaced faces.

bool UpdateManager::IsBeingReplaced(int entity) const {
  const ReplacementLookup* const lookup = solver_ ? solver_->GetReplacementLookup() : nullptr;
  return lookup && lookup->IsBeingReplaced(entity);
}

int UpdateManager::IsDependentOffsetOfEntityBeingReplaced(int entity) const {
  const ReplacementLookup* const lookup = solver_ ? solver_->GetReplacementLookup() : nullptr;
  return lookup ? lookup->IsDependentOffsetOfEntityBeingReplaced(entity) : 0;
}

bool UpdateManager::ContainsTemporaryNotchBlendLabel(int entity) const { return notchBlendLabels_->Contains(entity); }

// Features.

void UpdateManager::GetFeatureToToolBodyMapping(std::map<int, int>& toolBodies) const {
  toolBodies.clear();
  for (const auto& [feature, record] : rigidFeatures_) toolBodies[feature] = record.toolBody.tag();
}

std::vector<int> UpdateManager::GetOperationEntities() const {
  std::vector<int> features;
  for (const FeatureBodyId& feature : recreateFeatures_) features.push_back(feature.feature);
  return features;
}

bool UpdateManager::IsPureConfiguredRPFEntity(int entity, int& feature, GeometryChangeForUpdate& change) const {
  change = {};
  if (!BaseOf(interaction_)->GetBXUtils().EntityIsValid(entity)) return false;
  const int found = BaseOf(interaction_)->Model()->TopolGetFeature(entity);
  const auto face = pureConfiguredRepresentativeFaces_.find(found);
  if (face == pureConfiguredRepresentativeFaces_.end()) return false;
  feature = found;
  if (const GeometryChangeForUpdate* const applied = AskGeometryChangeForKYM(face->second)) change = *applied;
  return true;
}

// Changes.

int UpdateManager::GetGeometryTransformFromSolver(GNode* node, GeometryChangeForUpdate* change) const {
  GeometryChangeForUpdate unused;
  return solver_->GetDimSysTransform(node, change ? change : &unused);
}

int UpdateManager::GetGeometryTransformFromSolver(GeometryBase* geometry, GeometryChangeForUpdate* change) const {
  return GetGeometryTransformFromSolver(static_cast<GNode*>(geometry), change);
}

bool UpdateManager::GetOccurrenceTransform(Pattern* pattern, int occurrence, Xform& transform) const {
  const auto found = occurrenceTransforms_.find({pattern, occurrence});
  if (found == occurrenceTransforms_.end()) return false;
  transform = found->second;
  return true;
}

bool UpdateManager::IsTransformWithinSymmetry(int face, GeometryChangeForUpdate& change) {
  return IsZeroLinear(change.GetRadius()) && IsZeroLinear(change.GetRadiusMinor()) &&
         BXUtils().EntityIsInvariantUnderXform(change.GetTransform(), face);
}

// In the interaction's own partition, so that it outlives a roll.
int UpdateManager::GetOrCreateBXTransform(const KernelMatrix& matrix) {
  const auto known = kernelTransforms_.find(matrix);
  if (known != kernelTransforms_.end()) return known->second;
  const CurrentPartitionSwitch own(BaseOf(interaction_)->GetQORPartition(true));
  return kernelTransforms_[matrix] = BaseOf(interaction_)->GetBXUtils().TransfCreateFromMatrix(matrix);
}

const GeometryChangeForUpdate* UpdateManager::AskGeometryChangeForKYM(int face) const {
  const auto found = appliedFaceChanges_.find(face);
  return found == appliedFaceChanges_.end() ? nullptr : &found->second;
}

void UpdateManager::GetUpdatedEntities(std::vector<int>& first, std::vector<int>& second) const {
  first = updatedEntities_[0];
  second = updatedEntities_[1];
}

int UpdateManager::GetPreviewConfigureEntities(std::vector<RefDefPair>& pairs) const {
  pairs.clear();
  if (IsPreviewConfigured()) pairs = previewPairs_;
  return static_cast<int>(pairs.size());
}

// Profiles.

bool UpdateManager::MapToSweptFaceIfEntityIsProfileEdge(int& entity) const {
  return profileSweep_ && profileSweep_->MapToSweptFaceIfEntityIsProfileEdge(entity);
}

bool UpdateManager::MapToProfileEdgeIfEntityIsSweptFace(int& entity) const {
  return profileSweep_ && profileSweep_->MapToProfileEdgeIfEntityIsSweptFace(entity);
}

bool UpdateManager::MapToProfileVertexIfEntityIsSweptEdge(int& entity) const {
  return profileSweep_ && profileSweep_->MapToProfileVertexIfEntityIsSweptEdge(entity);
}

bool UpdateManager::GetSweptEntityIfProfileEntity(int entity, int& swept) const {
  swept = entity;
  return !profileSweep_ || profileSweep_->GetSweptEntityIfProfileEntity(entity, swept);
}

// Flanges.

bool UpdateManager::GetContourFlangeBendPosition(int bendFace, FlangePosition& position,
                                                 QOR::ResultType& result) const {
  result = IsConfigured() ? QOR::ResultTypeSuccess : QOR::ResultTypeNotConfigured;
  const auto found = sheetMetal_.flangeBendPositions.find(bendFace);
  if (result || found == sheetMetal_.flangeBendPositions.end() || found->second.empty()) return false;
  position = found->second.front();
  return true;
}

QOR::ContourFlangeEditType UpdateManager::GetContourFlangeEditType(ContourFlange* flange,
                                                                   QOR::ResultType& result) const {
  const auto found = sheetMetal_.flangeEditTypes.find(flange);
  const bool isKnown = found != sheetMetal_.flangeEditTypes.end();
  result = !IsConfigured() ? QOR::ResultTypeNotConfigured : isKnown ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return result ? QOR::ContourFlangeEditType{} : found->second;
}

// Chamfers. The face looks towards the edge that the chamfer took away, or away from it; both sides are told alike.
bool UpdateManager::CalculateChamferOrientations(Interaction* interaction, int chamfer,
                                                 const std::vector<std::vector<int>>& sides, std::vector<int>& senses,
                                                 std::vector<int>& orientations, QOR::ResultType& result) {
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
  IntersectPlanes(first.position, first.axis, second.position, second.axis, &edge);
  Vec nearest;
  kernel.FaceGetClosestPosition(chamfer, edge, &nearest);
  const Dir towardsEdge(edge - nearest);
  const Dir normal = kernel.TopolGetGeometrySense(chamfer) ? surface.axis : -surface.axis;
  const bool looksTowardsEdge = AreDirsSameSense(towardsEdge, normal);
  senses.assign(2, looksTowardsEdge);
  orientations.assign(2, looksTowardsEdge ? KYM::BlendSide::Behind : KYM::BlendSide::InFront);
  return !result;
}

}  // namespace VOVERAD019

// Several operations may compete for a face. One wins, and what depends on it follows.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "update/GeometryChangeForUpdate.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

using Operations = std::vector<KYMFaceChangeOperationData*>;

bool IsDependentOffset(const KYMFaceChangeOperationData& operation) {
  return operation.type == KYMFaceChangeType::Offset && operation.GetOffsetReference();
}

// The edit itself asks for it.
bool IsOwn(const KYMFaceChangeOperationData& operation) {
  return operation.type >= KYMFaceChangeType::OwnRelationOffset && operation.type <= KYMFaceChangeType::Own;
}

// The face is patched, and an offset keeps it at a distance.
bool IsPatchedOffset(const Operations& operations) {
  const auto isPatch = [](const auto* operation) { return operation->type == KYMFaceChangeType::Patch; };
  return std::ranges::any_of(operations, isPatch) &&
         std::ranges::any_of(operations, [](const auto* operation) { return IsDependentOffset(*operation); });
}

bool IsPrimary(const Operations& operations) {
  return std::ranges::any_of(operations, [](const auto* operation) { return IsOwn(*operation); }) ||
         IsPatchedOffset(operations);
}

// Something else than its neighbours changes the face.
bool IsSecondary(const Operations& operations) {
  return std::ranges::any_of(operations, [](const KYMFaceChangeOperationData* operation) {
    switch (operation->type) {
      case KYMFaceChangeType::ChamferEdit:
      case KYMFaceChangeType::Transform:
      case KYMFaceChangeType::Taper:
      case KYMFaceChangeType::Replace:
        return true;
      case KYMFaceChangeType::Blend: {
        const FaceBlend* const blend = operation->Get<FaceBlend>();
        return blend && !IsZeroAngular(blend->options.radius);
      }
      default:
        return false;
    }
  });
}

bool HasPlainOffset(const Operations& operations) {
  return std::ranges::any_of(operations, [](const KYMFaceChangeOperationData* operation) {
    return operation->Get<FaceOffset>() && !operation->GetOffsetReference();
  });
}

bool HasChange(const SolutionChangeData::EntityChangeData& change) {
  return change.isTransformed || change.isMajorRadiusChanged || change.isMinorRadiusChanged ||
         change.isHalfAngleChanged || change.isReblended || change.isChamferEdit || change.isDependentOffset;
}

}  // namespace

void FaceChanger::FilterOperations() {
  other_.operations.clear();
  other_.bodies.clear();
  Competition competition = GroupOperationsByFace();

  std::vector<int> primary, others;
  std::set<int> laidFaces;  // that only keep their distance from others
  for (const int face : competition.faces) {
    const Operations& operations = competition.operations[face];
    if (IsPrimary(operations)) primary.push_back(face);
    if (IsSecondary(operations)) others.push_back(face);
    const bool isLaid =
        std::ranges::any_of(operations, [](const auto* operation) { return IsDependentOffset(*operation); });
    if (isLaid && !(IsPrimary(operations) && HasPlainOffset(operations))) laidFaces.insert(face);
  }
  while (ProcessShellSides(laidFaces, primary, competition)) {
  }
  ProcessFaces(primary, competition);
  others.insert(others.end(), competition.faces.begin(), competition.faces.end());
  for (const int face : others) ProcessFaces({face}, competition);

  OrderOperationsByFaceGroups();
  std::swap(working_.operations, other_.operations);
  std::swap(working_.bodies, other_.bodies);
  MergeTransformOperations();
  DeleteUnusedReplacementSurfaces();
}

// The first type comes first.
FaceChanger::Competition FaceChanger::GroupOperationsByFace() const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto& movedOtherwise = connections_->GetPointGeometryChanges();
  Competition competition;
  for (const auto& [entity, operation] : working_.operations) {
    int face = entity;
    if (updateManager_ && !updateManager_->GetSweptEntityIfProfileEntity(entity, face)) continue;
    if (movedOtherwise.contains(face) || kernel.EntityIsGeometry(face)) continue;
    Operations& operations = competition.operations[face];
    if (operations.empty()) competition.faces.push_back(face);
    operations.push_back(operation);
  }
  for (auto& [face, operations] : competition.operations) {
    std::ranges::stable_sort(operations, {}, &KYMFaceChangeOperationData::type);
  }
  return competition;
}

void FaceChanger::AddFilteredOperation(int face, KYMFaceChangeOperationData* operation, Competition& competition) {
  const SolutionChangeData::EntityChangeData& change = operation->entityChange;
  if (solutionChanges_ && HasChange(change)) {
    int changed = face;
    if (updateManager_) updateManager_->MapToProfileEdgeIfEntityIsSweptFace(changed);
    solutionChanges_->AddEntityChange(changed, change);
  }
  if (operation->GetOffsetReference()) offsetReferences_[face].insert(operation->GetOffsetReference());
  // Each face owns what happens to it.
  const bool isFirst = competition.kept.insert(operation).second;
  other_.operations.push_back(
      {face, isFirst ? operation : KYMFaceChangeOperationData::DuplicateOperation(store_, operation)});
  other_.bodies.insert(BaseOf(interaction_)->EntityGetParentBody(face));
}

// The faces of the staged operations come first, in their order.
void FaceChanger::OrderOperationsByFaceGroups() {
  std::map<int, std::size_t> places;
  for (const std::vector<int>& group : faceGroups_) {
    for (int face : group) {
      if (updateManager_) updateManager_->MapToSweptFaceIfEntityIsProfileEdge(face);
      places.try_emplace(face, places.size());
    }
  }
  if (places.empty()) return;
  std::ranges::stable_sort(other_.operations, {}, [&places](const FaceOperation& operation) {
    const auto place = places.find(operation.face);
    return place == places.end() ? places.size() : place->second;
  });
}

// Faces of a body that move alike share one operation. Answers how many gave up their own.
int FaceChanger::MergeTransformOperations() {
  std::map<std::pair<int, QORBody>, KYMFaceChangeOperationData*> shared;
  int merged = 0;
  for (auto& [face, operation] : working_.operations) {
    const FaceTransform* const transform = operation->Get<FaceTransform>();
    if (!transform) continue;
    const auto [found, isNew] = shared.try_emplace({transform->transform, QORBody::QORBodyOfEntity(face)}, operation);
    if (isNew) continue;
    operation = found->second;
    ++merged;
  }
  return merged;
}

// Surfaces that were made for operations which have lost.
void FaceChanger::DeleteUnusedReplacementSurfaces() {
  std::set<int> used, made;
  for (const FaceOperation& operation : working_.operations) used.insert(operation.operation->GetReplacementSurface());
  for (const auto& operation : store_.GetOperations()) made.insert(operation->GetReplacementSurface());
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const int surface : made) {
    if (!used.contains(surface) && kernel.EntityIsValid(surface)) kernel.EntityDelete(surface);
  }
}

// Laminar edges that follow the changed faces.

void FaceChanger::CollectLaminarEdgeControls() {
  if (laminarEdgeControls_.GetUnits().empty()) return;
  for (const FaceOperation& operation : working_.operations) CollectLaminarEdgeControlsOfFace(operation.face);
}

void FaceChanger::CollectLaminarEdgeControlsOfFace(int face) {
  std::set<int>& controls = working_.laminarEdgeControls;
  const std::vector<int> following = laminarEdgeControls_.GetLaminarEdgeControlDataUnitIndexByFace(face);
  controls.insert(following.begin(), following.end());
  if (!following.empty()) return;
  const std::vector<LaminarEdgeControlDataUnit>& units = laminarEdgeControls_.GetUnits();
  for (std::size_t i = 0; i < units.size(); ++i) {
    if (units[i].IsAdjacentFace(face)) controls.insert(static_cast<int>(i));
  }
}

// The edge takes its distance from a face that changes, if any. Its own faces must take part.
void FaceChanger::ApplyLaminarEdgeControls(FaceChangeOptions& options) {
  for (const int place : working_.laminarEdgeControls) {
    const LaminarEdgeControlDataUnit& control = laminarEdgeControls_.GetUnits()[place];
    const auto changed =
        std::ranges::find_if(control.entities, [this](int face) { return working_.processed.IsFaceInProcessed(face); });
    int entity = control.entities.empty() ? 0 : control.entities.front();
    if (changed != control.entities.end()) entity = *changed;
    options.AddEdgeData(control.edge, entity, control.sense == QOR::EdgeSenseTypeWithoutSense, control.offset, 0, 0);
    for (const int face : control.adjacentFaces) AddNullOperation(face);
  }
}

}  // namespace VOVERAD019

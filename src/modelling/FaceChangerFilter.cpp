// From all that was asked of the faces to what the toolkit is told.

#include <algorithm>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "modelling/BendFaces.h"
#include "modelling/FaceChangeFilter.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Cuts the staged operations down to those the toolkit is given and tidies up after the cut. The
// filter's result replaces the operations and bodies in working_, and the later steps read or
// rewrite that same list. Solution changes are recorded before transforms are merged, since a
// merged face no longer points at its own entityChange. Sorting also precedes merging, so the
// first face in the order is the one whose operation is shared. Replacement surfaces are deleted
// last, when the list shows which of them are still in use.
bool HasChange(const SolutionChangeData::EntityChangeData& change) {
  return change.isTransformed || change.isMajorRadiusChanged || change.isMinorRadiusChanged ||
         change.isHalfAngleChanged || change.isReblended || change.isChamferEdit || change.isDependentOffset;
}

}  // namespace

void FaceChanger::FilterOperations() {
  FaceChangeFilter filter({interaction_, updateManager_, *connections_, equivalentFaces_, dependentFaces_, store_},
                          working_);
  OperationPacket filtered = filter.FilterOperations();
  working_.operations = std::move(filtered.operations);
  working_.bodies = std::move(filtered.bodies);
  KeepBendsWhole(*interaction_, working_.operations, store_);
  RecordSolutionChanges();
  OrderOperationsByFaceGroups();
  MergeTransformOperations();
  DeleteUnusedReplacementSurfaces();
}

void FaceChanger::RecordSolutionChanges() {
  if (!solutionChanges_) return;
  for (const auto& [face, operation] : working_.operations) {
    if (!HasChange(operation->entityChange)) continue;
    int changed = face;
    // The mapping writes into its argument, so it works on a copy. The change is filed under the
    // profile edge, while the operation in the list stays with the swept face.
    if (updateManager_) updateManager_->MapToProfileEdgeIfEntityIsSweptFace(changed);
    solutionChanges_->AddEntityChange(changed, operation->entityChange);
  }
}

// The faces of the staged operations come first, in their order.
void FaceChanger::OrderOperationsByFaceGroups() {
  std::map<int, std::size_t> places;
  for (const std::vector<int>& group : faceGroups_) {
    for (int face : group) {
      if (updateManager_) updateManager_->MapToSweptFaceIfEntityIsProfileEdge(face);
      // A face named twice keeps its first place, and the places stay without gaps. Groups {7, 9}
      // and {9, 4} give 7 place 0, 9 place 1 and 4 place 2.
      places.try_emplace(face, places.size());
    }
  }
  if (places.empty()) return;
  std::ranges::stable_sort(working_.operations, {}, [&places](const FaceOperation& operation) {
    const auto place = places.find(operation.face);
    // Faces that no group names share the place after the last one, and the stable sort leaves
    // them in the order they had.
    return place == places.end() ? places.size() : place->second;
  });
}

// Faces of a body that move alike, with the same steps at their edges, share one operation. Answers how many gave up
// their own.
int FaceChanger::MergeTransformOperations() {
  std::map<std::tuple<int, int, QORBody>, KYMFaceChangeOperationData*> shared;
  int merged = 0;
  for (auto& [face, operation] : working_.operations) {
    const FaceTransform* const transform = operation->Get<FaceTransform>();
    if (!transform) continue;
    const auto [found, isNew] =
        shared.try_emplace({transform->transform, transform->options.step, QORBody::QORBodyOfEntity(face)}, operation);
    if (isNew) continue;
    // The binding is a reference, so this changes the entry in the list. The operation given up
    // stays in store_.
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
    // The set offers a surface once even if several operations name it, and the validity check
    // passes over tags that no longer exist.
    if (!used.contains(surface) && kernel.EntityIsValid(surface)) kernel.EntityDelete(surface);
  }
}

}  // namespace VOVERAD019

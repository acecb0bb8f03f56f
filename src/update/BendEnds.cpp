#include "update/BendEnds.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "sheetmetal/OutwardPlane.h"
#include "update/SolvedChanges.h"

namespace VOVERAD019 {
namespace {

std::set<int> FindJointsOfMovedPlates(Interaction& interaction, const EntityChangesForUpdate::Changes& changes) {
  std::set<int> plates, joints;
  const ModelQuestion model = BaseOf(interaction).Model();
  for (const auto& [face, change] : changes) {
    if (model->FaceIsLayerFace(face)) plates.insert(model->FaceGetPlate(face));
  }
  for (const int plate : plates) {
    const std::vector<int> own = KYMUtils::AskPlateJoints(BaseOf(interaction).GetInterfaceVersion(), plate);
    joints.insert(own.begin(), own.end());
  }
  return joints;
}

// Of a bend that touches two layers, neither of which turns. None for others.
std::optional<Vec> FindStep(Interaction& interaction, const std::set<int>& beside, const QORBody& body,
                            const EntityChangesForUpdate& changes) {
  std::vector<std::pair<Dir, double>> shifts;
  for (const int face : beside) {
    if (!BaseOf(interaction).Model()->FaceIsLayerFace(face) || !BXUtils().FaceIsPlanar(face)) continue;
    const OutwardPlane before = ReadOutwardPlane(face), after = TransformPlanarFace(face, body, changes);
    if (!AreDirsEqual(before.normal, after.normal)) return std::nullopt;
    shifts.emplace_back(before.normal, DotProduct(after.position - before.position, before.normal));
  }
  if (shifts.size() != 2 || AreDirsParallel(shifts[0].first, shifts[1].first)) return std::nullopt;
  const auto& [first, a] = shifts[0];
  const auto& [second, b] = shifts[1];
  const double cosine = DotProduct(first, second), square = 1 - cosine * cosine;
  return (a - cosine * b) / square * first + (b - cosine * a) / square * second;
}

// A plate that reaches over its neighbour at a corner hangs on where its bend ends.
bool HangsOverBend(Interaction& interaction, int face) {
  const std::set<int> beside = BXUtils().FaceGetAdjacentFaceSet(face);
  ModelQuestion model = BaseOf(interaction).Model();
  return std::ranges::any_of(beside, [&](int end) {
    return interaction.IsCornerThicknessFace(end) && std::ranges::any_of(beside, [&](int layer) {
             return model->FaceIsLayerFace(layer) && model->FaceGetPlate(layer) == model->FaceGetPlate(end);
           });
  });
}

// Around both sides of the bend, and behind those.
std::vector<int> FindEnds(Interaction& interaction, const std::set<int>& beside, const std::set<int>& besideOuter) {
  std::vector<int> ends;
  std::ranges::set_intersection(beside, besideOuter, std::back_inserter(ends));
  if (BaseOf(interaction).GetCorners().empty()) return ends;
  std::set<int> behind;
  for (const int end : ends) behind.merge(BXUtils().FaceGetAdjacentFaceSet(end));
  std::ranges::copy_if(behind, std::back_inserter(ends),
                       [&](int face) { return !std::ranges::count(ends, face) && HangsOverBend(interaction, face); });
  return ends;
}

}  // namespace

void MoveEndsOfBends(Interaction& interaction, SolvedChanges& changes) {
  const ModelQuestion model(BaseOf(interaction));  // one for all that is asked here
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  const std::set<QORBody> bodies = changes.entities.GetBodies();
  for (const QORBody& body : bodies) {
    const EntityChangesForUpdate::Changes* const ofBody = changes.entities.GetBodyChanges(body);
    if (!ofBody) continue;
    for (const int joint : FindJointsOfMovedPlates(interaction, *ofBody)) {
      int inner = 0, outer = 0;
      std::vector<int> edges;
      KYMUtils::AskJointBendFaces(BaseOf(interaction).GetInterfaceVersion(), joint, inner, outer, edges);
      if (!inner || !outer) continue;
      // When the sheet gets another thickness, one side of a bend may stay, and its axis with it.
      const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(inner),
                          besideOuter = kernel.FaceGetAdjacentFaceSet(outer);
      const auto step = FindStep(interaction, beside, body, changes.entities);
      const auto outerStep = FindStep(interaction, besideOuter, body, changes.entities);
      if (!step || !outerStep || IsZeroLengthVec(*outerStep)) continue;
      GeometryDefinition bend;
      kernel.EntityGetGeometryDefinition(inner, bend);
      for (const int end : FindEnds(interaction, beside, besideOuter)) {
        if (!kernel.FaceIsPlanar(end) || changes.entities.EntityHasAChange(body, end)) continue;
        const OutwardPlane plane = ReadOutwardPlane(end);
        const bool isThroughAxis = IsLineInPlane(bend.position, bend.axis, plane.position, plane.normal);
        if (!isThroughAxis || IsZeroLinear(DotProduct(*step, plane.normal)) || !changes.seen.insert(end).second)
          continue;
        GeometryChangeForUpdate change;
        change.SetChange(GeometryChangeForUpdate::Moved);
        change.SetTransform(Xform(Rot(), *step));
        changes.entities.AddOrUpdateEntityChange(body, end, change);
      }
    }
  }
}

}  // namespace VOVERAD019

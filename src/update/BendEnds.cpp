/*
 * Lets the flat faces at the ends of bends follow when the plates beside them move. From the
 * changed layer faces it finds the plates and their joints, and for each joint it compares the
 * planes beside the bend before and after. That gives a step for the bend's axis and, where a
 * layer turns, a rotation, which are recorded as a change of each end that lies on the axis. The
 * planes after are worked out from the changes passed in, so those of the plates must be there
 * before the call.
 */
#include "update/BendEnds.h"

#include <algorithm>
#include <array>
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

// Any change of a layer face counts, whatever its kind. Sets are used because both layers of a
// plate may change, and a joint between two changed plates would otherwise come up twice.
std::set<int> FindJointsOfMovedPlates(Interaction& interaction, const EntityChangesForUpdate::Changes& changes) {
  std::set<int> plates, joints;
  for (const auto& [face, change] : changes) {
    if (BaseOf(interaction).Model()->FaceIsLayerFace(face))
      plates.insert(BaseOf(interaction).Model()->FaceGetPlate(face));
  }
  for (const int plate : plates) {
    const std::vector<int> own = KYMUtils::AskPlateJoints(BaseOf(interaction).GetInterfaceVersion(), plate);
    joints.insert(own.begin(), own.end());
  }
  return joints;
}

struct Layer {
  OutwardPlane before, after;

  bool IsTurned() const { return !AreDirsEqual(before.normal, after.normal); }
  // Measured along the old normal, so sliding within the plane counts as nothing: with normal (0,
  // 0, 1), a move by (5, 0, 2) is a shift of 2. It tells enough only when the layer has not
  // turned, which is why IsStill asks that first.
  double GetShift() const { return DotProduct(after.position - before.position, before.normal); }
  bool IsStill() const { return !IsTurned() && IsZeroLinear(GetShift()); }
};
using Layers = std::array<Layer, 2>;

// Of a bend that touches two flat ones. None for others.
std::optional<Layers> FindLayers(Interaction& interaction, const std::set<int>& beside, const QORBody& body,
                                 const EntityChangesForUpdate& changes) {
  std::vector<Layer> found;
  for (const int face : beside) {
    if (!BaseOf(interaction).Model()->FaceIsLayerFace(face) || !BXUtils().FaceIsPlanar(face)) continue;
    found.push_back({ReadOutwardPlane(face), TransformPlanarFace(face, body, changes)});
  }
  // The old normals must cross to give FindMotion an axis, and the new ones must cross as well, or
  // FindStep would have no single place for the axis.
  const bool areTwo = found.size() == 2 && !AreDirsParallel(found[0].before.normal, found[1].before.normal) &&
                      !AreDirsParallel(found[0].after.normal, found[1].after.normal);
  return areTwo ? std::optional(Layers{found[0], found[1]}) : std::nullopt;
}

// From where the axis of the bend was to where it is as far from both layers.
Vec FindStep(const GeometryDefinition& bend, const Layers& layers) {
  // How far the axis must go along the new normal to regain its old distance. If the axis lies 3
  // below a layer that rises by 2, the distances are -3 before and -5 after, so the way is -3 -
  // (-5) = 2.
  const auto wayOf = [&](const Layer& layer) {
    return DotProduct(bend.position - layer.before.position, layer.before.normal) -
           DotProduct(bend.position - layer.after.position, layer.after.normal);
  };
  return *FindStepWithPlanes(layers[0].after.normal, wayOf(layers[0]), layers[1].after.normal, wayOf(layers[1]));
}

// What stands upright on a layer at the axis turns with it.
Xform FindMotion(const GeometryDefinition& bend, const Layers& layers, const Vec& step, const Dir& end) {
  const auto isUpright = [&end](const Layer& layer) { return AreDirsPerpendicular(layer.before.normal, end); };
  const auto own = std::ranges::find_if(layers, isUpright);
  // Without an upright layer there is nothing to turn with, and without a turned one nothing
  // turns, so the end only takes the step.
  if (own == layers.end() || std::ranges::none_of(layers, &Layer::IsTurned)) return Xform(Rot(), step);
  const auto place = [&](OutwardPlane Layer::*when, const Vec& origin) {
    const Dir axis = GetNormalDir((layers[0].*when).normal, (layers[1].*when).normal), normal = ((*own).*when).normal;
    return Xform(origin, axis, normal, GetNormalDir(axis, normal));
  };
  // Leads from a frame on the old axis to the same frame on the new one. Both are built from the
  // layers in the same order, since swapping them in one would reverse its axis and flip the end.
  return Xform(place(&Layer::after, bend.position + step), place(&Layer::before, bend.position).Inverse());
}

// A plate that reaches over its neighbour at a corner hangs on where its bend ends.
bool HangsOverBend(Interaction& interaction, int face) {
  const std::set<int> beside = BXUtils().FaceGetAdjacentFaceSet(face);
  ModelQuestion model = BaseOf(interaction).Model();
  // The face must touch both a thickness face at a corner and a layer of that same plate; touching
  // layers of other plates is not enough.
  return std::ranges::any_of(beside, [&](int end) {
    return interaction.IsCornerThicknessFace(end) && std::ranges::any_of(beside, [&](int layer) {
             return model->FaceIsLayerFace(layer) && model->FaceGetPlate(layer) == model->FaceGetPlate(end);
           });
  });
}

// Around both sides of the bend, and behind those.
std::vector<int> FindEnds(Interaction& interaction, const std::set<int>& beside, const std::set<int>& besideOuter) {
  std::vector<int> ends;
  // Both inputs are sets and so already sorted, as the intersection requires.
  std::ranges::set_intersection(beside, besideOuter, std::back_inserter(ends));
  if (BaseOf(interaction).GetCorners().empty()) return ends;
  std::set<int> behind;
  for (const int end : ends) behind.merge(BXUtils().FaceGetAdjacentFaceSet(end));
  // Checking against ends leaves out those found already, as neighbours of one end may be ends
  // themselves.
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
    // The joints are collected before the loop starts, so the changes added below do not disturb
    // the walk through ofBody.
    for (const int joint : FindJointsOfMovedPlates(interaction, *ofBody)) {
      int inner = 0, outer = 0;
      std::vector<int> edges;
      KYMUtils::AskJointBendFaces(BaseOf(interaction).GetInterfaceVersion(), joint, inner, outer, edges);
      if (!inner || !outer) continue;
      // When the sheet gets another thickness, one side of a bend may stay, and its axis with it.
      const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(inner),
                          besideOuter = kernel.FaceGetAdjacentFaceSet(outer);
      const auto layers = FindLayers(interaction, beside, body, changes.entities);
      const auto outerLayers = FindLayers(interaction, besideOuter, body, changes.entities);
      // The outer layers decide whether anything is done, while the step comes from the inner
      // ones.
      if (!layers || !outerLayers || std::ranges::all_of(*outerLayers, &Layer::IsStill)) continue;
      GeometryDefinition bend;
      kernel.EntityGetGeometryDefinition(inner, bend);
      const Vec step = FindStep(bend, *layers);
      for (const int end : FindEnds(interaction, beside, besideOuter)) {
        // An end that already has a change keeps it, so what was solved for it is not overwritten
        // by the bend.
        if (!kernel.FaceIsPlanar(end) || changes.entities.EntityHasAChange(body, end)) continue;
        const OutwardPlane plane = ReadOutwardPlane(end);
        // Only an end whose plane holds the axis belongs to it; the step would say nothing about
        // where another plane should go.
        if (!IsLineInPlane(bend.position, bend.axis, plane.position, plane.normal)) continue;
        const Xform motion = FindMotion(bend, *layers, step, plane.normal);
        // Compares planes, not points: an end with normal (1, 0, 0) that is moved by (0, 0, 2)
        // still fills the same plane and needs no change.
        const bool isStill = AreDirsEqual(motion * plane.normal, plane.normal) &&
                             IsZeroLinear(DotProduct(motion * plane.position - plane.position, plane.normal));
        // Stillness is asked first, so a still end is not entered in seen and another joint may
        // yet move it. An end seen before is left as it is.
        if (isStill || !changes.seen.insert(end).second) continue;
        GeometryChangeForUpdate change;
        change.SetChange(GeometryChangeForUpdate::Moved);
        change.SetTransform(motion);
        changes.entities.AddOrUpdateEntityChange(body, end, change);
      }
    }
  }
}

}  // namespace VOVERAD019

/*
 * Adds changes for the flat end faces of bends, so that they follow plates whose faces already
 * have changes. For each body with changes, the joints of its moved plates are collected; for each
 * joint, the axis of the bend and the faces beside it are read, and from these the two flat layers
 * on the inner and on the outer side, before and after. The inner layers give a step for the axis
 * and a motion for each end. The changes of the plates must be in place before the call, as the
 * rest is derived from them. An end that has a change already keeps it.
 */
#include "update/sheetmetal/BendEnds.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "sheetmetal/CornerEnds.h"
#include "sheetmetal/OutwardPlane.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {
namespace {

// Of plates that move, or end elsewhere at a corner.
std::set<int> FindJointsOfMovedPlates(Interaction& interaction, const ModelQuestion& model,
                                      const EntityChangesForUpdate::Changes& changes) {
  // Sets, because a bend between two moved plates is listed by both and must be handled once.
  std::set<int> plates, joints;
  for (const auto& [face, change] : changes) {
    // Changes of other faces do not bring in the joints of their plate.
    const bool isOfPlate = model->FaceIsLayerFace(face) || interaction.IsCornerThicknessFace(face);
    if (isOfPlate) plates.insert(model->FaceGetPlate(face));
  }
  for (const int plate : plates) {
    const std::vector<int> own = KYMUtils::AskPlateJoints(BaseOf(interaction).GetInterfaceVersion(), plate);
    joints.insert(own.begin(), own.end());
  }
  return joints;
}

// A flat face of the sheet beside a bend, as it lies now and as the changes will leave it.
struct Layer {
  OutwardPlane before, after;

  bool IsTurned() const { return !AreDirsEqual(before.normal, after.normal); }
  // Measured along the old normal, so that sliding within the plane does not count: with normal
  // (0, 0, 1), going from (0, 0, 0) to (5, 0, 2) is a shift of 2. For a turned plane the value
  // depends on the point chosen, so the turn is tested separately.
  double GetShift() const { return DotProduct(after.position - before.position, before.normal); }
  bool IsStill() const { return !IsTurned() && IsZeroLinear(GetShift()); }
};
using Layers = std::array<Layer, 2>;

// Of a bend that touches two flat ones. None for others.
std::optional<Layers> FindLayers(const ModelQuestion& model, const std::set<int>& beside, const QORBody& body,
                                 const EntityChangesForUpdate& changes) {
  std::vector<Layer> found;
  for (const int face : beside) {
    if (!model->FaceIsLayerFace(face) || !BXUtils().FaceIsPlanar(face)) continue;
    found.push_back({ReadOutwardPlane(face), TransformPlanarFace(face, body, changes)});
  }
  // Parallel layers do not determine an axis. FindStep dereferences its result without a test, and
  // FindMotion needs a common normal of both layers before and after, so both states have to pass
  // here.
  const bool areTwo = found.size() == 2 && !AreDirsParallel(found[0].before.normal, found[1].before.normal) &&
                      !AreDirsParallel(found[0].after.normal, found[1].after.normal);
  return areTwo ? std::optional(Layers{found[0], found[1]}) : std::nullopt;
}

// From where the axis of the bend was to where it is as far from both layers.
Vec FindStep(const Vec& axis, const Layers& layers) {
  // How far the axis must go along the new normal to regain its old distance from the layer. If it
  // was 3 away and the layer has come 2 closer, it is 1 away now, and the way is 3 - 1 = 2.
  const auto wayOf = [&](const Layer& layer) {
    return DotProduct(axis - layer.before.position, layer.before.normal) -
           DotProduct(axis - layer.after.position, layer.after.normal);
  };
  return *FindStepWithPlanes(layers[0].after.normal, wayOf(layers[0]), layers[1].after.normal, wayOf(layers[1]));
}

// What stands upright on a layer at the axis turns with it.
Xform FindMotion(const Vec& axis, const Layers& layers, const Vec& step, const Dir& end) {
  const auto isUpright = [&end](const Layer& layer) { return AreDirsPerpendicular(layer.before.normal, end); };
  const auto own = std::ranges::find_if(layers, isUpright);
  // An end that is upright on neither layer only takes the step, and so does any end while no
  // layer turns.
  if (own == layers.end() || std::ranges::none_of(layers, &Layer::IsTurned)) return Xform(Rot(), step);
  // A frame at the axis: the direction normal to both layer normals, the normal of the layer that
  // the end stands on, and the one normal to these two. The first two are perpendicular by
  // construction.
  const auto place = [&](OutwardPlane Layer::*when, const Vec& origin) {
    const Dir along = GetNormalDir((layers[0].*when).normal, (layers[1].*when).normal), normal = ((*own).*when).normal;
    return Xform(origin, along, normal, GetNormalDir(along, normal));
  };
  // Takes a point to the old frame's coordinates and puts it at the same ones in the new frame. A
  // point at the old position of the axis has coordinates 0 there, so it lands exactly one step
  // further.
  return Xform(place(&Layer::after, axis + step), place(&Layer::before, axis).Inverse());
}

// A bend as it is before the move. The ends are candidates: some may not be flat or not be ends of
// this bend, and a face may be listed twice; MoveEndsOfBends sorts that out.
struct BendAndEnds {
  Vec position;
  Dir axis;
  std::set<int> besideInner, besideOuter;
  std::vector<int> ends;
};

// None for a joint without a bend. While that is taken out, the joint and its plates tell where it will be.
std::optional<BendAndEnds> FindBend(Interaction& interaction, int joint) {
  BXUtils kernel;
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  BendAndEnds bend;
  int inner = 0, outer = 0, plates[2] = {};
  std::vector<int> edges;
  KYMUtils::AskJointBendFaces(version, joint, inner, outer, edges);
  KYMUtils::AskJointPlates(version, joint, &plates[0], &plates[1]);
  if (inner && outer) {
    GeometryDefinition cylinder;
    kernel.EntityGetGeometryDefinition(inner, cylinder);
    bend = {cylinder.position,
            cylinder.axis,
            kernel.FaceGetAdjacentFaceSet(inner),
            kernel.FaceGetAdjacentFaceSet(outer),
            {}};
    // A face that touches both the front and the back of a bend piece spans the sheet between
    // them, and so ends the bend. The intersection needs sorted input, which the sets give.
    for (const auto& [front, back] : KYMUtils::AskJointBendPieces(version, joint))
      std::ranges::set_intersection(kernel.FaceGetAdjacentFaceSet(front), kernel.FaceGetAdjacentFaceSet(back),
                                    std::back_inserter(bend.ends));
  }
  // Corners can leave faces to move even at a joint whose bend faces are missing. Without corners,
  // such a joint is passed over.
  if (BaseOf(interaction).GetCorners().empty()) return inner && outer ? std::optional(bend) : std::nullopt;
  for (const int plate : plates) {
    const std::vector<int> overhangs = FindFacesBesideCorners(interaction, plate);
    bend.ends.insert(bend.ends.end(), overhangs.begin(), overhangs.end());
  }
  if (inner && outer) return bend;

  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::GetJointPositionAndDirection(*BaseOf(interaction).GetFeatureMultipleBodyParameters(joint), joint,
                                         QOR::ConnectorAxisType{}, bend.position, bend.axis, &result, true);
  for (const int plate : plates) {
    std::vector<int> first, second;
    KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second);
    if (result || first.empty() || second.empty()) return std::nullopt;
    // One face for each side of a plate, because FindLayers accepts exactly two faces: one from
    // each plate.
    bend.besideInner.insert(first.front());
    bend.besideOuter.insert(second.front());
  }
  return bend;
}

}  // namespace

void MoveEndsOfBends(Interaction& interaction, SolvedChanges& changes) {
  const ModelQuestion model(BaseOf(interaction));  // one for all that is asked here
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  // A copy, as changes are added to the same container inside the loop.
  const std::set<QORBody> bodies = changes.entities.GetBodies();
  for (const QORBody& body : bodies) {
    const EntityChangesForUpdate::Changes* const ofBody = changes.entities.GetBodyChanges(body);
    if (!ofBody) continue;
    // The joints are collected in full before the first end is added to the changes that they are
    // read from.
    for (const int joint : FindJointsOfMovedPlates(interaction, model, *ofBody)) {
      const std::optional<BendAndEnds> bend = FindBend(interaction, joint);
      if (!bend) continue;
      const auto layers = FindLayers(model, bend->besideInner, body, changes.entities);
      const auto outerLayers = FindLayers(model, bend->besideOuter, body, changes.entities);
      if (!layers || !outerLayers) continue;
      // When the sheet gets another thickness, one side of a bend may stay, and its axis with it.
      const bool isStaying = std::ranges::all_of(*outerLayers, &Layer::IsStill);
      const Vec step = isStaying ? Vec() : FindStep(bend->position, *layers);
      const auto motionOf = [&](const Dir& end) { return FindMotion(bend->position, *layers, step, end); };
      for (const int end : bend->ends) {
        if (!kernel.FaceIsPlanar(end) || changes.entities.EntityHasAChange(body, end)) continue;
        const OutwardPlane plane = ReadOutwardPlane(end);
        const bool isAcross = AreDirsParallel(plane.normal, bend->axis);
        const bool isAtAxis = IsLineInPlane(bend->position, bend->axis, plane.position, plane.normal);
        // Two kinds of ends remain: those across the axis, and those whose plane contains it. The
        // latter go with the axis, and so stay when it stays.
        if (!isAcross && (isStaying || !isAtAxis)) continue;
        // An end across the axis is shifted without being turned; one through the axis takes the
        // full motion of the bend.
        const Xform motion = isAcross ? Xform(Rot(), FindStepAlongBend(interaction, end, motionOf, &changes.entities))
                                      : motionOf(plane.normal);
        // Sliding within its own plane leaves a flat face as it is: with normal (1, 0, 0), a move
        // by (0, 4, 0) counts as still. Such faces are not marked as seen, because that test comes
        // first below.
        const bool isStill = AreDirsEqual(motion * plane.normal, plane.normal) &&
                             IsZeroLinear(DotProduct(motion * plane.position - plane.position, plane.normal));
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

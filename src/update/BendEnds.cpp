#include "update/BendEnds.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "sheetmetal/OutwardPlane.h"
#include "update/SolvedChanges.h"

namespace VOVERAD019 {
namespace {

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

struct BendAndEnds {
  Vec position;
  Dir axis;
  std::set<int> besideInner, besideOuter;
  std::vector<int> ends;
};

// A plate that reaches over its neighbour at a corner hangs on where its bend ends.
void AddOverhangs(Interaction& interaction, int plate, std::vector<int>& ends) {
  BXUtils kernel;
  const QOR::Version version = BaseOf(interaction).GetInterfaceVersion();
  const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(version, plate);
  for (const int border : KYMUtils::AskPlateBorderFaces(version, plate)) {
    if (!interaction.IsCornerThicknessFace(border)) continue;
    for (const int face : kernel.FaceGetAdjacentFaceSet(border)) {
      const std::set<int> beside = kernel.FaceGetAdjacentFaceSet(face);
      const bool isOnPlate = std::ranges::any_of(layers, [&](int layer) { return beside.contains(layer); });
      if (isOnPlate && !std::ranges::count(layers, face) && !std::ranges::count(ends, face)) ends.push_back(face);
    }
  }
}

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
    std::ranges::set_intersection(bend.besideInner, bend.besideOuter, std::back_inserter(bend.ends));
  }
  if (BaseOf(interaction).GetCorners().empty()) return inner && outer ? std::optional(bend) : std::nullopt;
  for (const int plate : plates) AddOverhangs(interaction, plate, bend.ends);
  if (inner && outer) return bend;

  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::GetJointPositionAndDirection(*BaseOf(interaction).GetFeatureMultipleBodyParameters(joint), joint,
                                         QOR::ConnectorAxisType{}, bend.position, bend.axis, &result, true);
  for (const int plate : plates) {
    std::vector<int> first, second;
    KYMUtils::AskPlateLayerFacesBySide(version, plate, &first, &second);
    if (result || first.empty() || second.empty()) return std::nullopt;
    bend.besideInner.insert(first.front());
    bend.besideOuter.insert(second.front());
  }
  return bend;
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
      const std::optional<BendAndEnds> bend = FindBend(interaction, joint);
      if (!bend) continue;
      // When the sheet gets another thickness, one side of a bend may stay, and its axis with it.
      const auto step = FindStep(interaction, bend->besideInner, body, changes.entities);
      const auto outerStep = FindStep(interaction, bend->besideOuter, body, changes.entities);
      if (!step || !outerStep || IsZeroLengthVec(*outerStep)) continue;
      for (const int end : bend->ends) {
        if (!kernel.FaceIsPlanar(end) || changes.entities.EntityHasAChange(body, end)) continue;
        const OutwardPlane plane = ReadOutwardPlane(end);
        const bool isThroughAxis = IsLineInPlane(bend->position, bend->axis, plane.position, plane.normal);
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

/*
 * Finds slots by walking from a face over straight, smooth edges through rings of four faces, in
 * which flat sides and round ends alternate. FindSlotdogs keeps the pairs of ends that such rings
 * have, and GetOrMakeSlotdog makes at most one slot for a pair, so that the same slot comes back
 * whichever of its faces was asked about. FindRings and ExtendRing do the search, and MakeSlotdog
 * checks the geometry. Answers are remembered by tag, failures too, so a finder has to be used on
 * topology that does not change.
 */
#include "features/holes/SlotdogFinder.h"

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/TangentFaces.h"
#include "common/Lists.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Faces with more loops than this are not walked over, which bounds the search.
constexpr std::size_t kMostLoops = 5;
constexpr std::size_t kRingSize = 4;

bool IsRound(EntityClass surface) { return surface == EntityClass::Cylinder || surface == EntityClass::Cone; }

// Where a side meets an end: a point of the edge, and the direction across it that leaves the side.
struct TangentEdge {
  int edge = 0;
  Vec position;
  Dir outwards;

  // The tolerance lets a point that lies on the edge itself count as behind it.
  bool IsBehind(const Vec& point) const { return DotProduct(point - position, outwards) <= LinearTolerance; }
};

std::optional<TangentEdge> FindTangentEdge(BXUtils& kernel, int side, int end) {
  for (const int edge : kernel.FacesGetCommonEdges(side, end)) {
    GeometryDefinition line, round;
    Dir along;
    if (!kernel.EntityIsLinear(edge) || !IsTangentEdge(kernel, edge) || kernel.EdgeIsTolerant(edge) ||
        !kernel.EdgeGetDirectionOnFace(edge, side, along)) {
      continue;
    }
    // The end's axis is more exact than an edge between two vertices.
    kernel.EntityGetGeometryDefinition(edge, line);
    kernel.EntityGetGeometryDefinition(end, round);
    // The axis may point either way, so it is turned to run along the edge as the side sees it.
    // Only then does the cross product leave the side: an edge along x on a side with normal z
    // gives -y, away from material of the side at +y.
    const Dir axis = DotProduct(round.axis, along) < 0 ? -round.axis : round.axis;
    return TangentEdge{edge, line.position, Dir(CrossProduct(axis, kernel.FaceGetPlaneNormal(side)))};
  }
  return {};
}

// The side with both ends: it has to lie between them.
std::optional<std::array<TangentEdge, 2>> FindTangentEdges(BXUtils& kernel, int side, int end0, int end1) {
  const auto first = FindTangentEdge(kernel, side, end0), second = FindTangentEdge(kernel, side, end1);
  // The two directions have to point apart, and each edge has to lie behind the other. Otherwise
  // the side would not be the strip between them.
  if (!first || !second || DotProduct(first->outwards, second->outwards) >= 0 || !first->IsBehind(second->position) ||
      !second->IsBehind(first->position)) {
    return {};
  }
  const auto isBetween = [&](int vertex) {
    const Vec corner = kernel.VertexGetPosition(vertex);
    return first->IsBehind(corner) && second->IsBehind(corner);
  };
  // Edges in the right place are not enough: a side that reaches past one of them at some corner
  // is refused too.
  if (!std::ranges::all_of(kernel.FaceGetVertices(side), isBetween)) return {};
  return std::array{*first, *second};
}

}  // namespace

SlotdogFinder::SlotdogFinder(Interaction& interaction) : kernel_(BaseOf(interaction).GetBXUtils()) {}

std::vector<Slotdog> SlotdogFinder::FindSlotdogs(int face) {
  // An entry is made even when the face has no rings, so a second question about it does not
  // search again.
  const auto [known, isNew] = endsOfFaces_.try_emplace(face);
  if (isNew) {
    for (const Ring& ring : FindRings(face)) {
      const Ends ends = std::minmax(ring.end0, ring.end1);
      if (std::ranges::find(known->second, ends) == known->second.end()) known->second.push_back(ends);
    }
  }
  std::vector<Slotdog> found;
  for (const Ends& ends : known->second) {
    const std::optional<Slotdog>& slot = GetOrMakeSlotdog(ends);
    // The slot was made from one ring of its ends, so the face is checked against the finished
    // slot, with its connectors, before it counts as a part.
    if (slot && (slot->TestIsFaceAxialEnd(face) || slot->TestIsFaceConnector(face))) found.push_back(*slot);
  }
  return found;
}

std::vector<SlotdogFinder::Ring> SlotdogFinder::FindRings(int face) {
  std::vector<Ring> rings;
  // A tag that is not a face gets no loops and so ends up without rings.
  const KernelTags loops = kernel_.EntityIsFace(face) ? kernel_.FaceGetLoops(face) : KernelTags();
  Tags faces;
  if (loops.size() > kMostLoops || !CanFollow(faces, face)) return rings;
  faces.push_back(face);
  KernelTag outer = 0;
  if (kernel_.FaceIsPlanar(face)) kernel_.FaceFindOuterLoop(face, outer);
  for (const KernelTag loop : loops) {
    // A flat side is left only through its outer loop; holes inside it do not bound the slot.
    // Round faces are tried with all their loops.
    if (kernel_.FaceIsPlanar(face) && loop != outer) continue;
    for (const KernelTag fin : kernel_.LoopGetFins(loop)) {
      if (const int across = GetFinAcross(fin)) ExtendRing(faces, across, rings);
    }
  }
  return rings;
}

// Onto the face of a fin, and from there over each edge that is not beside the one by which it was entered.
void SlotdogFinder::ExtendRing(Tags& faces, int fin, std::vector<Ring>& rings) {
  const int face = kernel_.FinGetFace(fin);
  // Four faces are gathered, so the walk has to be back at its start. The ring is then turned so
  // that it begins with an end, whether the walk began at a side or at an end.
  if (faces.size() == kRingSize) {
    if (face != faces.front()) return;
    const bool startsAtSide = kernel_.FaceIsPlanar(face);
    const Ring ring =
        startsAtSide ? Ring{faces[1], faces[2], faces[3], faces[0]} : Ring{faces[0], faces[1], faces[2], faces[3]};
    if (AreEndsOfSlot(ring.end0, ring.end1)) rings.push_back(ring);
    return;
  }
  if (Contains(faces, face) || !CanFollow(faces, face) || kernel_.FaceGetLoops(face).size() > kMostLoops) return;
  const KernelTag loop = kernel_.FinGetLoop(fin);
  KernelTag outer = 0;
  if (kernel_.FaceIsPlanar(face) && (!kernel_.FaceFindOuterLoop(face, outer) || loop != outer)) return;

  KernelTags fins = kernel_.LoopGetFins(loop);
  // Puts the fin of entry at index 0. The loop below then leaves out index 0, index 1 and the last
  // one, which are the entry and its neighbours: with four fins only index 2, the opposite one,
  // remains.
  std::ranges::rotate(fins, std::ranges::find(fins, fin));
  faces.push_back(face);
  for (std::size_t i = 2; i + 2 <= fins.size(); ++i) {
    if (const int across = GetFinAcross(fins[i])) ExtendRing(faces, across, rings);
  }
  // The list is shared by the whole recursion, so each face has to be taken off again before the
  // next branch is tried.
  faces.pop_back();
}

// Sides and ends alternate.
bool SlotdogFinder::CanFollow(const Tags& faces, int next) {
  const EntityClass surface = kernel_.TopolGetGeometryClass(next);
  if (surface != EntityClass::Plane && !IsRound(surface)) return false;
  // Compares whether each is flat: a plane may follow only a round face, and a round face only a
  // plane.
  return faces.empty() || (surface == EntityClass::Plane) != kernel_.FaceIsPlanar(faces.back());
}

int SlotdogFinder::GetFinAcross(int fin) {
  // A new entry starts as 0, which also stands for an edge that cannot be crossed, so refusals are
  // remembered as well.
  const auto [known, isNew] = finsAcross_.try_emplace(fin);
  if (!isNew) return known->second;
  const KernelTag edge = kernel_.FinGetEdge(fin);
  const KernelTags fins = kernel_.EdgeGetFins(edge);
  if (fins.size() == 2 && kernel_.EntityIsLinear(edge) && IsTangentEdge(kernel_, edge)) {
    known->second = fins[0] == fin ? fins[1] : fins[0];
  }
  return known->second;
}

// Beside each other, both hollow or both round outwards.
bool SlotdogFinder::AreEndsOfSlot(int first, int second) {
  GeometryDefinition a, b;
  const EntityClass surface = kernel_.EntityGetGeometryDefinition(first, a);
  // Equal sense means that both are hollow or both bulge. Ends on one common axis are refused, as
  // a slot needs two that lie apart.
  if (surface != kernel_.EntityGetGeometryDefinition(second, b) ||
      kernel_.TopolGetGeometrySense(first) != kernel_.TopolGetGeometrySense(second) ||
      IsPointOnLine(b.position, a.position, a.axis)) {
    return false;
  }
  // Turning the axis of a cylinder leaves the same surface, so parallel is enough. That of a cone
  // tells which way it widens, so the directions have to agree.
  return surface == EntityClass::Cone ? AreDirsEqual(a.axis, b.axis) && IsEqualLinear(a.halfAngle, b.halfAngle)
                                      : AreDirsParallel(a.axis, b.axis);
}

// All faces that join the two ends belong to one slot, whichever was asked about.
const std::optional<Slotdog>& SlotdogFinder::GetOrMakeSlotdog(const Ends& ends) {
  const auto [known, isNew] = slots_.try_emplace(ends);
  // Refers into a map, whose elements stay in place when others are added, so the caller may hold
  // on to the result.
  std::optional<Slotdog>& slot = known->second;
  if (!isNew) return slot;
  // The first end is round, so FindRings puts it at end0 in these rings and only end1 is left to
  // compare.
  std::vector<Ring> rings = FindRings(ends.first);
  std::erase_if(rings, [&](const Ring& ring) { return ring.end1 != ends.second; });
  for (const Ring& ring : rings) {
    // Tries the rings in turn until one makes a slot. The sides of the others are added below as
    // connectors.
    if (!slot) slot = MakeSlotdog(ring);
  }
  for (const Ring& ring : slot ? rings : std::vector<Ring>()) {
    for (const int side : {ring.side0, ring.side1}) {
      Tags edges = kernel_.FacesGetCommonEdges(side, ends.first);
      Append(edges, kernel_.FacesGetCommonEdges(side, ends.second));
      slot->AddConnector(kernel_, side, edges);
    }
  }
  return slot;
}

std::optional<Slotdog> SlotdogFinder::MakeSlotdog(const Ring& ring) {
  Dir normal0, normal1;
  Vec position0, position1;
  kernel_.FaceGetPlaneData(ring.side0, normal0, &position0);
  kernel_.FaceGetPlaneData(ring.side1, normal1, &position1);
  const auto first = FindTangentEdges(kernel_, ring.side0, ring.end0, ring.end1);
  const auto second = FindTangentEdges(kernel_, ring.side1, ring.end0, ring.end1);
  // Sides in one and the same plane enclose nothing, and each side needs a proper edge at both
  // ends.
  if (ArePlanesCoincident(position0, normal0, position1, normal1) || !first || !second) return {};
  Tags edges;
  std::vector<Vec> positions;
  std::vector<Dir> directions;
  for (const auto& side : {*first, *second}) {
    for (const TangentEdge& tangent : side) {
      edges.push_back(tangent.edge);
      positions.push_back(tangent.position);
      directions.push_back(tangent.outwards);
    }
  }
  // The number is used up only here, so rings that fail leave no gaps. Edges, positions and
  // directions run in parallel: side0 at end0 and end1, then side1 likewise.
  return Slotdog(count_++, ring.end0, ring.end1, ring.side0, ring.side1, edges, positions, directions);
}

}  // namespace VOVERAD019

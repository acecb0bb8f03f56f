/*
 * Reads the topology and geometry of a face: its edges, vertices, loops and shells, then
 * positions, normals, parameter boxes and periodicity. Topology queries return lists that are
 * filtered in place. Geometry queries work on the surface beneath the face, so they fetch its
 * sense too and turn the normal round where face and surface disagree. Functions that return bool
 * generally report a kernel refusal as false, and their outputs then hold no answer to rely on.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

namespace {

KernelTags AskRedundant(const KernelTags& topols, const BX_TOPOL_identify_redundant_o_s& options) {
  KernelArray<int> redundant;
  BX_TOPOL_identify_redundant(Count(topols), topols.data(), &options, &redundant.count, &redundant.array);
  return redundant.ToVector();
}

}  // namespace

// Topology.

KernelTags BXUtils::FaceGetEdges(KernelTag face) { return AskList(BX_FACE_ask_edges, face); }

KernelTags BXUtils::FaceGetVertices(KernelTag face) { return AskList(BX_FACE_ask_vertices, face); }

KernelTags BXUtils::FaceGetEdgesAndVertices(KernelTag face) {
  KernelTags both = FaceGetEdges(face);
  Append(both, FaceGetVertices(face));
  return both;
}

KernelTagSet BXUtils::FaceGetEdgeSet(KernelTag face) {
  const KernelTags edges = FaceGetEdges(face);
  return {edges.begin(), edges.end()};
}

KernelTags BXUtils::FaceGetLoops(KernelTag face) { return AskList(BX_FACE_ask_loops, face); }

KernelTags BXUtils::FaceGetEdgesOfGeometryClass(KernelTag face, EntityClass entityClass) {
  KernelTags edges = FaceGetEdges(face);
  std::erase_if(edges, [&](KernelTag edge) { return EntityGetGeometryDefinition(edge) != entityClass; });
  return edges;
}

KernelTags BXUtils::FaceGetEdgesOfType3701(KernelTag face) {
  KernelTags edges = FaceGetEdges(face);
  std::erase_if(edges, [this](KernelTag edge) { return !EntityIsEdgeOfType3701(edge); });
  return edges;
}

KernelTags BXUtils::FaceGetOpenEdges(KernelTag face) {
  KernelTags edges = FaceGetEdges(face);
  // An edge with fewer than two fins has no face on at least one side, which makes it open.
  std::erase_if(edges, [](KernelTag edge) { return AskCount(BX_EDGE_ask_fins, edge) >= 2; });
  return edges;
}

KernelTagSet BXUtils::FaceGetLoopEdges(KernelTag face) {
  KernelTagSet edges;
  for (const KernelTag loop : FaceGetLoops(face)) {
    const int type = LoopGetType(loop);
    // Edges of the remaining loop types, such as holes, are left out; FaceGetEdges is the call
    // that includes them.
    if (type != BX::LoopType::Outer && type != BX::LoopType::Winding && type != BX::LoopType::Lone) continue;
    for (const KernelTag edge : LoopGetEdges(loop)) edges.insert(edge);
  }
  return edges;
}

KernelTags BXUtils::FaceGetNonRedundantVertices(KernelTag face) {
  KernelTags vertices = FaceGetVertices(face);
  // Redundancy is judged by the kernel for the whole vertex list in one call, and the vertices it
  // names are then removed from that list.
  const KernelTags redundant = AskRedundant(vertices, {});
  std::erase_if(vertices, [&](KernelTag v) { return Contains(redundant, v); });
  return vertices;
}

// Success alone doesn't promise a loop, so test the tag against 0 as well, as
// FaceGetOuterLoopNeighbourFaces does.
bool BXUtils::FaceFindOuterLoop(KernelTag face, KernelTag& loop) {
  return BX_FACE_find_outer_loop(face, nullptr, &loop) == BX::Error::Ok;
}

bool BXUtils::FaceGetShells(KernelTag face, std::pair<KernelTag, KernelTag>& shells) {
  KernelTag sides[2] = {};
  if (BX_FACE_ask_shells(face, sides) != BX::Error::Ok) return false;
  shells = {sides[0], sides[1]};
  return true;
}

bool BXUtils::FaceHasSameShellOnBothSides(KernelTag face) {
  std::pair<KernelTag, KernelTag> shells;
  return FaceGetShells(face, shells) && shells.first == shells.second;
}

bool BXUtils::FaceHasRedundantEdges(KernelTag face) {
  const KernelTags edges = EntityIsFace(face) ? FaceGetEdges(face) : KernelTags();
  // The empty check keeps a non-face or an edgeless face from reaching the kernel query.
  return !edges.empty() && !AskRedundant(edges, {}).empty();
}

// Geometry.

bool BXUtils::FaceFindInteriorVector(KernelTag face, Vec& position) {
  BX_VECTOR_s found;
  if (BX_FACE_find_interior_vec(face, nullptr, &found) != BX::Error::Ok) return false;
  position = ToVec(found);
  return true;
}

bool BXUtils::FaceFindExtreme(KernelTag face, const Vec& first, const Vec& second, const Vec& third, Vec& position) {
  const BX_VECTOR_s directions[] = {FromVec(first), FromVec(second), FromVec(third)};
  BX_VECTOR_s found;
  if (BX_FACE_find_extreme(face, &directions[0], &directions[1], &directions[2], &found, nullptr) != BX::Error::Ok) {
    return false;
  }
  position = ToVec(found);
  return true;
}

bool BXUtils::FaceContainsVectors(KernelTag face, const Vec& position, KernelTag* topol) {
  const BX_VECTOR_s asked = FromVec(position);
  BX_FACE_contains_vectors_o_s options;
  // The options hold only a pointer to the local vector, so that vector has to outlive the kernel
  // call.
  options.positions = &asked;
  KernelTag holder = 0;
  // A holder of 0 means the position isn't on the face. Otherwise it is the entity that holds the
  // position, passed on if the caller asked for it.
  if (BX_FACE_contains_vectors(face, &options, &holder) != BX::Error::Ok || holder == 0) return false;
  if (topol) *topol = holder;
  return true;
}

bool BXUtils::FaceGetUVBox(KernelTag face, UVBox& box) {
  BX_UVBOX_s found;
  if (BX_FACE_find_uvbox(face, &found) != BX::Error::Ok) return false;
  // The box is filled by position, lows before highs: uLow, vLow, uHigh, vHigh. Pairing the two u
  // values first would mix up the directions without any error.
  box = {found.uLow, found.vLow, found.uHigh, found.vHigh};
  return true;
}

void BXUtils::FaceGetUVSpans(KernelTag face, double& uSpan, double& vSpan) {
  UVBox box;
  FaceGetUVBox(face, box);
  uSpan = std::abs(box.uHigh - box.uLow);
  vSpan = std::abs(box.vHigh - box.vLow);
}

bool BXUtils::FaceGetUVBoxPositions(KernelTag face, std::vector<Vec>& positions) {
  UVBox box;
  if (!EntityIsFace(face) || !FaceGetUVBox(face, box)) return false;
  return SurfaceEvaluateCorners(EntityGetGeometry(face), box, positions);
}

// The distance is measured to the whole surface, not to the trimmed face, so the nearest position
// may lie outside the face's boundary. Without a nearest pointer the call only tells whether the
// face has a surface.
bool BXUtils::FaceGetClosestPosition(KernelTag face, const Vec& position, Vec* nearest) {
  bool sense = true;
  const KernelTag surface = TopolGetOrientedGeometry(face, sense);
  if (!EntityIsSurface(surface)) return false;
  if (!nearest) return true;

  const BX_VECTOR_s from = FromVec(position);
  BX_UV_s uv;
  // Only a position reported as off the surface needs the range search below; otherwise the
  // position is its own nearest point.
  if (BX_SURF_parameterise_vector(surface, &from, &uv) != BX::Error::NotOnSurface) {
    *nearest = position;
    return true;
  }
  int found = BX::RangeResult::NotFound;
  BX_RANGE_1_s range;
  BX_GEOM_range_vector(surface, &from, nullptr, &found, &range);
  if (found == BX::RangeResult::Found) *nearest = ToVec(range.end.position);
  return true;
}

// The point is the middle of the parameter box: u from 0 to 4 and v from -1 to 3 gives (2, 1). On
// a face with a hole or a concave outline that point can lie off the face itself.
void BXUtils::FaceGetMidPointAndNormal(KernelTag face, Vec& point, Dir& normal) {
  bool sense = true;
  const KernelTag surface = TopolGetOrientedGeometry(face, sense);
  UVBox box;
  FaceGetUVBox(face, box);
  if (!SurfaceEvaluateAtUV(surface, {(box.uLow + box.uHigh) * 0.5, (box.vLow + box.vHigh) * 0.5}, point, &normal)) {
    return;
  }
  if (!sense) normal = -normal;
}

bool BXUtils::FaceEvaluateAtPosition(KernelTag face, const Vec& position, Dir* normal, Dir* uDirection, Dir* vDirection,
                                     double* u, double* v) {
  bool sense = true;
  const KernelTag surface = TopolGetOrientedGeometry(face, sense);
  if (!EntityIsSurface(surface)) return false;
  const BX_VECTOR_s from = FromVec(position);
  BX_UV_s uv;
  if (BX_SURF_parameterise_vector(surface, &from, &uv) != BX::Error::Ok) return false;

  // First derivatives are evaluated only when a direction is wanted. That is also the only case in
  // which values[1] and values[2] are read.
  const int order = uDirection || vDirection ? 1 : 0;
  BX_VECTOR_s values[3];  // P, Pu, Pv
  BX_VECTOR_s surfaceNormal;
  if (BX_SURF_eval_with_normal(surface, uv, order, order, 1, values, &surfaceNormal) != BX::Error::Ok) return false;
  // Only the normal follows the face's sense; the u and v directions remain those of the surface.
  if (normal) *normal = sense ? ToDir(surfaceNormal) : -ToDir(surfaceNormal);
  if (uDirection) *uDirection = ToDir(values[1]);
  if (vDirection) *vDirection = ToDir(values[2]);
  if (u) *u = uv.u;
  if (v) *v = uv.v;
  return true;
}

// The position is taken back into the face's own space, evaluated there, and the normal brought
// out again. Only the rotation is applied to it, as a direction doesn't shift: under a pure move
// by (10, 0, 0), position (12, 0, 0) is evaluated at (2, 0, 0) and the normal returns unchanged.
Dir BXUtils::FaceGetNormalAtPlacedPosition(KernelTag face, const Vec& position, const Xform& placement) {
  Dir normal;
  EntityEvaluateNormalAtPosition(face, placement.Inverse() * position, normal);
  // Sense belongs to topology, so a bare surface passed in keeps its own normal.
  if (EntityIsFace(face) && !TopolGetGeometrySense(face)) normal = -normal;
  return placement.rotation * normal;
}

bool BXUtils::FaceGetPlaneData(KernelTag face, Dir& normal, Vec* position) {
  GeometryDefinition plane;
  if (EntityGetGeometryDefinition(face, plane) != EntityClass::Plane) return false;
  normal = TopolGetGeometrySense(face) ? plane.axis : -plane.axis;
  if (position) *position = plane.position;
  return true;
}

std::pair<bool, bool> BXUtils::FaceGetPeriodicity(KernelTag face) {
  int u = BX::Periodic::No;
  int v = BX::Periodic::No;
  BX_FACE_is_periodic(face, &u, &v);
  return {u != BX::Periodic::No, v != BX::Periodic::No};
}

bool BXUtils::FaceIsCoincident(KernelTag first, KernelTag second, double tolerance) {
  int answer = BX::Coincidence::No;
  BX_FACE_is_coincident(first, second, tolerance, nullptr, &answer);
  // Faces that coincide but point opposite ways count as coincident too.
  return answer == BX::Coincidence::Same || answer == BX::Coincidence::Opposed;
}

}  // namespace VOVERAD019

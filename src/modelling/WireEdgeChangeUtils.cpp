/*
 * Changes the curves and points of wires one by one. Both public methods keep the same order:
 * curves, then vertices, then a check of the edges touched, since an edge fits its ends again only
 * when both have moved. ApplyEdgeChanges derives the missing vertex positions from the old model
 * first, while ApplyProfileEdgeChanges gets its vertices from the caller and can also replace,
 * collapse or restore an edge. The first step that fails ends the whole change.
 */
#include "modelling/WireEdgeChangeUtils.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

Vec MovedPosition(BXUtils& kernel, int transform, Vec position) {
  if (transform) kernel.VectorTransform(transform, position);
  return position;
}

// A line through two of its points, each moved. None for an edge that is not straight.
struct Line {
  Vec position;
  Dir direction;
};
std::optional<Line> GetMovedLine(BXUtils& kernel, int edge, int transform) {
  GeometryDefinition line;
  if (kernel.EntityGetGeometryDefinition(edge, line) != EntityClass::Line) return std::nullopt;
  const Vec start = MovedPosition(kernel, transform, line.position);
  // The axis is not transformed by itself, as a shift would spoil it. Take position (2, 0, 0),
  // axis (1, 0, 0) and a shift by (0, 5, 0): the points go to (2, 5, 0) and (3, 5, 0), and their
  // difference is still (1, 0, 0).
  return Line{start, Dir(MovedPosition(kernel, transform, line.position + line.axis) - start)};
}

// An edge that is not listed counts as one that stays, just like one listed with 0.
int GetTransform(const std::map<int, int>& edges, int edge) {
  const auto found = edges.find(edge);
  return found == edges.end() ? 0 : found->second;
}

}  // namespace

WireEdgeChangeUtils::WireEdgeChangeUtils(Interaction& interaction)
    : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()) {}

// Moving.

bool WireEdgeChangeUtils::ApplyEdgeChanges(const std::map<int, int>& edges, const std::map<int, Vec>& vertices) {
  // All positions are found before the first curve moves, because FindNewPosition reads the old
  // geometry of both edges at a vertex. Up to the end of this loop a failure leaves the model as
  // it was.
  std::map<int, Vec> positions;
  for (const auto& [edge, transform] : edges) {
    if (!kernel_.EntityIsValid(edge)) continue;
    for (const int vertex : kernel_.EdgeGetVertices(edge)) {
      // A vertex shared by two listed edges is settled by the one with the lower tag, as the map
      // is in ascending order.
      if (!vertex || positions.contains(vertex)) continue;
      const auto own = vertices.find(vertex);
      const std::optional<Vec> position = own == vertices.end() ? FindNewPosition(vertex, edge, edges) : own->second;
      if (!position) return false;
      positions[vertex] = *position;
    }
  }
  for (const auto& [edge, transform] : edges) {
    if (transform && kernel_.EntityIsValid(edge) && !MoveCurve(edge, transform)) return false;
  }
  std::set<int> touched;
  for (const auto& [vertex, position] : positions) {
    if (!MoveVertex(vertex, position)) return false;
    // This takes in neighbours that are not listed: their curves rest, but an end of theirs may
    // have moved.
    for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) touched.insert(edge);
  }
  return CheckAndRepairEdges(touched);
}

std::optional<Vec> WireEdgeChangeUtils::FindNewPosition(int vertex, int edge, const std::map<int, int>& edges) const {
  const Vec position = kernel_.VertexGetPosition(vertex);
  const int transform = GetTransform(edges, edge);
  const KernelTags others = kernel_.VertexGetOtherEdges(edge, vertex);
  // At a free end there is no other edge, so the vertex simply goes with its own. Otherwise the
  // first of the others is the one compared.
  const int otherTransform = others.empty() ? transform : GetTransform(edges, others.front());
  // Tags are compared, not matrices. Two tags for the same motion go on to the intersection below.
  if (transform == otherTransform) return MovedPosition(kernel_, transform, position);

  const std::optional<Line> line = GetMovedLine(kernel_, edge, transform),
                            other = GetMovedLine(kernel_, others.front(), otherTransform);
  Vec meeting, onOther;
  // Only straight edges can be intersected here. Where an arc and its neighbour move apart, the
  // caller has to give the position of the vertex.
  if (!line || !other) return std::nullopt;
  // On one line they meet anywhere, so the vertex stays.
  const Vec nearVertex = ProjectPointOnLine(position, line->position, line->direction);
  // Say a line along x moves up by 2 and one along y stays, with their corner at the origin. The
  // corner is projected to (0, 2, 0) on the moved line, and there the two meet. Skew lines have
  // closest points that lie apart, and give none.
  GetClosestPointsOfLines(nearVertex, line->direction, other->position, other->direction, &meeting, &onOther);
  if (!IsZeroLengthVec(meeting - onOther)) return std::nullopt;
  return meeting;
}

bool WireEdgeChangeUtils::MoveCurve(int edge, int transform) {
  const int curve = kernel_.EdgeGetCurve(edge);
  // An edge without length only has its curve assigned, not attached, so there is nothing to
  // detach.
  if (kernel_.EdgeGetZeroLengthPoint(edge)) return kernel_.GeometryTransform(curve, transform);
  // Read before the curve is detached, as it is needed to attach it the same way round.
  const bool sense = kernel_.TopolGetGeometrySense(edge);
  return kernel_.TopolDetachGeometry(edge) && kernel_.GeometryTransform(curve, transform) &&
         kernel_.EdgeAttachCurveKeepingLabels(edge, curve, &sense);
}

bool WireEdgeChangeUtils::MoveVertex(int vertex, const Vec& position) {
  const Vec displacement = position - kernel_.VertexGetPosition(vertex);
  if (displacement.SquaredLength() == 0) return true;
  const int point = kernel_.TopolGetGeometry(vertex);
  const int transform = kernel_.TransfCreateTranslation(displacement);
  const bool isMoved = kernel_.TopolDetachGeometry(vertex) && kernel_.GeometryTransform(point, transform) &&
                       kernel_.VertexAttachPoints(vertex, point);
  // Deleted on failure, too; the transform serves this one vertex.
  kernel_.EntityDelete(transform);
  return isMoved;
}

// Profiles.

bool WireEdgeChangeUtils::ApplyProfileEdgeChanges(Changes& edges, const Changes& vertices,
                                                  const std::map<int, bool>& senses) {
  std::set<int> touched;
  for (auto& [edge, change] : edges) {
    const auto sense = senses.find(edge);
    if (!ChangeProfileEdge(edge, change, sense == senses.end() || sense->second)) return false;
    touched.insert(edge);
  }
  for (const auto& [vertex, change] : vertices) {
    // A vertex without a change is left alone, and does not add its edges to those checked.
    if (!change.GetChange()) continue;
    Vec position = kernel_.VertexGetPosition(vertex);
    if (!TransformPositionByKernelMatrix(change.GetTransform(), position) || !MoveVertex(vertex, position)) {
      return false;
    }
    for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) touched.insert(edge);
  }
  return CheckAndRepairEdges(touched);
}

bool WireEdgeChangeUtils::ChangeProfileEdge(int edge, GeometryChangeForUpdate& change, bool sense) {
  const auto& replacement = change.GetReplacement();
  const int newCurve = replacement && replacement->kind == GeometryChangeForUpdate::Replacement::Kind::Surface
                           ? replacement->surface
                           : 0;
  const int transform = newCurve ? 0 : change.GetBXTransformTag(nullptr);  // the new one is where it goes
  const bool collapses = change.GetChange() & GeometryChangeForUpdate::Collapsed;
  // Asked before anything changes, since the steps below can mark the edge anew.
  const bool hadLength = !kernel_.EdgeGetZeroLengthPoint(edge);
  if (collapses && hadLength) {
    return Collapse(edge, transform, newCurve, change.GetChange() & GeometryChangeForUpdate::RadiusChanged);
  }
  if (newCurve && !ReplaceCurve(edge, newCurve, replacement->isSameSense)) return false;
  if (transform && !newCurve && !MoveCurve(edge, transform)) return false;
  // An edge that gets its length again comes here with its curve moved or replaced but still
  // marked as without length; attaching the curve ends that.
  return hadLength || collapses || kernel_.EdgeAttachCurve(edge, sense);
}

// The curve stays with the edge as what it stands for.
bool WireEdgeChangeUtils::Collapse(int edge, int transform, int newCurve, bool isRadiusChanged) {
  int curve = kernel_.EdgeGetCurve(edge);
  if (!kernel_.TopolDetachGeometry(edge)) return false;
  if (newCurve) {
    // The groups are told while the old curve still exists; after that it can be deleted.
    kernel_.OffsetCurveGroupsReplaceEntity(curve, newCurve);
    if (!kernel_.EntityDelete(curve)) return false;
    curve = newCurve;
  } else if (transform && !kernel_.GeometryTransform(curve, transform)) {
    return false;
  }
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  if (isRadiusChanged && !kernel_.CircleCreateCentrePoint(curve, &body)) return false;
  return kernel_.EdgeMarkZeroLength(edge, curve);
}

bool WireEdgeChangeUtils::ReplaceCurve(int edge, int newCurve, bool sense) {
  const int curve = kernel_.EdgeGetCurve(edge);
  const bool hasLength = !kernel_.EdgeGetZeroLengthPoint(edge);
  if (!kernel_.TopolDetachGeometry(edge)) return false;
  kernel_.OffsetCurveGroupsReplaceEntity(curve, newCurve);
  const bool isAttached = hasLength ? kernel_.EdgeAttachCurveKeepingLabels(edge, newCurve, &sense)
                                    : kernel_.EdgeMarkZeroLength(edge, newCurve);
  // The old curve may be gone by now, and is deleted only if it is still valid.
  return isAttached && (!kernel_.EntityIsValid(curve) || kernel_.EntityDelete(curve));
}

// Mending.

bool WireEdgeChangeUtils::CheckAndRepairEdges(const std::set<int>& edges) {
  return std::ranges::all_of(edges, [this](int edge) { return CheckAndRepairEdge(edge); });
}

bool WireEdgeChangeUtils::CheckAndRepairEdge(int edge) {
  std::vector<int> faults;
  if (kernel_.EdgeCheck(edge, &faults)) return true;
  // Only a single fault is mended. An edge with two is refused, even if each alone could be put
  // right.
  if (faults.size() != 1) return false;
  switch (faults.front()) {
    case BX::Fault::WrongOrder:
      return ReverseOnCurve(edge);
    case BX::Fault::NoLength:
      return kernel_.EdgeGetZeroLengthPoint(edge) || DeleteEdgeWithoutLength(edge);
    // Without a curve attached, an edge is in order only when it is marked as without length.
    case BX::Fault::NoCurve:
      return kernel_.EdgeGetZeroLengthPoint(edge);
    default:
      return false;
  }
}

// The ends have changed places along the curve. It keeps its direction, which relations speak of.
bool WireEdgeChangeUtils::ReverseOnCurve(int edge) {
  const int curve = kernel_.EdgeGetCurve(edge);
  const bool sense = !kernel_.TopolGetGeometrySense(edge);
  return kernel_.TopolDetachGeometry(edge) && kernel_.EdgeAttachCurveKeepingLabels(edge, curve, &sense);
}

// Its neighbours meet in its place. A body keeps its last edge.
bool WireEdgeChangeUtils::DeleteEdgeWithoutLength(int edge) {
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  // Body and ends are read while the edge exists. The count of edges is tested before the
  // deletion, so a last edge is refused untouched.
  const KernelTags ends = kernel_.EdgeGetVertices(edge);
  if (body.GetEdges(BaseOf(interaction_).GetInterfaceVersion()).size() < 2 || !kernel_.EdgesDelete({edge}))
    return false;
  // There is a gap to close only if two different ends are left after the deletion. Otherwise the
  // work is done.
  const bool isBetween = ends.size() == 2 && ends[0] != ends[1] &&
                         std::ranges::all_of(ends, [this](int vertex) { return kernel_.EntityIsValid(vertex); });
  return !isBetween || kernel_.BodyKnit(body, {{ends[0], ends[1]}});
}

}  // namespace VOVERAD019

/*
 * Finds points that can serve as pivots and computes where one would lie that the model does not
 * have. A search picks candidate vertices, replaces blends and chamfers around each one by what
 * they rest on, and sorts the results by distance. PivotVertexData carries the state between the
 * steps: its defining entities say what must meet, its position is the starting guess and later
 * the result, and isVirtual tells whether the result differs from a real vertex. The position
 * comes either from intersecting two curves or from a temporary solver in which only the point can
 * move.
 */
#include "interaction/geometry/VirtualVertexFoundation.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/ReferenceAnalyser.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

using TagGroups = Interaction::TagGroups;

// A vertex inside the face, such as the rim of a hole has, is no candidate.
bool IsBoundaryLoop(BXUtils& kernel, int loop) {
  const int type = kernel.LoopGetType(loop);
  return type == BX::LoopType::Outer || type == BX::LoopType::Winding || type == BX::LoopType::Lone;
}

// Coincident surfaces count once, however many faces lie on them. Where two halves of a cylinder
// meet a flat cap there are three faces but two surfaces, so the result is false; a further plane
// through that vertex makes it true.
bool DoThreeSurfacesMeet(BXUtils& kernel, int vertex) {
  std::vector<int> surfaces;
  for (const int face : kernel.VertexGetFaces(vertex)) {
    const int surface = kernel.TopolGetGeometry(face);
    const auto isSame = [&](int other) { return kernel.GeometryIsCoincident(surface, other); };
    if (std::ranges::none_of(surfaces, isSame)) surfaces.push_back(surface);
  }
  return surfaces.size() > 2;
}

// An entity that is neither face nor edge gives an empty list, which the searches report as
// failure. The other entity is taken out only for an edge; for a face, s_findPivotPointsForEntity
// does that check itself.
std::vector<int> CandidateVertices(Interaction* interaction, int entity, int other) {
  BXUtils& kernel = interaction->GetBXUtils();
  std::vector<int> vertices;
  if (kernel.EntityIsFace(entity)) {
    for (const int loop : kernel.FaceGetLoops(entity)) {
      if (IsBoundaryLoop(kernel, loop)) Append(vertices, kernel.LoopGetVertices(loop));
    }
    // Where an edge merely runs on, the face has no corner.
    const KernelTags known = kernel.FaceGetNonRedundantVertices(entity);
    const std::set<int> corners(known.begin(), known.end());
    std::erase_if(vertices, [&](int vertex) { return !corners.contains(vertex); });
    // Nor has half of a round face where its other half begins.
    std::vector<int> pieces{entity};
    // The list starts with the face alone, so more than one piece afterwards means that the face
    // is part of a divided one. Only then is the stricter test on surfaces applied.
    KYMUtils::AddPieces(interaction->GetInterfaceVersion(), pieces);
    if (pieces.size() > 1) std::erase_if(vertices, [&](int vertex) { return !DoThreeSurfacesMeet(kernel, vertex); });
  } else if (kernel.EntityIsEdge(entity)) {
    vertices = kernel.EdgeGetVertices(entity);
    std::erase(vertices, other);
  }
  // Tag 0 is no vertex. If it stayed, the list would not be empty and the callers would go on to
  // ask the kernel about it.
  std::erase(vertices, 0);
  return vertices;
}

// False for a pivot that lies on the entity, or whose distance the kernel cannot tell.
bool MeasureFrom(BXUtils& kernel, int entity, PivotVertexData& pivot) {
  // Measured into a local variable, so that the pivot keeps its old distance when the result is
  // false.
  double distance = 0;
  if (!kernel.TopolRangeVector(entity, pivot.position, distance) || IsZeroLinear(distance)) return false;
  pivot.distance = distance;
  return true;
}

// Those that are equally far, but for rounding, keep their order.
template <class Order>
void SortByDistance(std::vector<PivotVertexData>& pivots, Order order) {
  // Each distance is replaced by the first one seen that equals it within tolerance, and the sort
  // then compares exact numbers. A comparison with tolerance inside the sort would not be a
  // consistent order, since a can equal b and b equal c while a and c differ. The pivots keep the
  // replaced distances.
  std::set<double> distances;
  for (PivotVertexData& pivot : pivots) {
    // Starting one tolerance lower also finds a known distance slightly below this one. With 10
    // known and a pivot at 10 plus half a tolerance, the search starts below 10, finds it, and the
    // pivot gets 10.
    const auto known = distances.lower_bound(pivot.distance - LinearTolerance);
    const bool isKnown = known != distances.end() && IsEqualLinear(*known, pivot.distance);
    pivot.distance = isKnown ? *known : *distances.insert(pivot.distance).first;
  }
  std::ranges::stable_sort(pivots, order, &PivotVertexData::distance);
}

// The faces that a blend or chamfer finally rests on, or that the end of a slot joins, a list for each side.
bool FindUnders(Interaction* interaction, int entity, int maximumLevel, TagGroups& unders) {
  // Ovals are ruled out first, then the search for a blend or chamfer goes before the one for a
  // slot end. The first that succeeds ends the search.
  return !IsInOval(entity) && (interaction->FindTerminalUndersOfBlendOrChamfer(entity, maximumLevel, unders) ||
                               interaction->IsSmallerSlotdogAxialEnd(entity, &unders));
}

}  // namespace

// Searches.

bool VirtualVertexFoundation::s_findExisitingPivotPoints(int entity, int face, Pivots& pivots) {
  // Works on real vertices only, with a kernel of its own, and computes no virtual points.
  BXUtils kernel;
  for (const int vertex : kernel.FaceGetVertices(face)) {
    PivotVertexData pivot;
    pivot.position = kernel.VertexGetPosition(vertex);
    // MeasureFrom is not used here because it gives false both for a failed measurement and for a
    // distance of zero. Here the first ends the search, before any sorting, and the second only
    // skips the vertex.
    if (!kernel.TopolRangeVector(entity, pivot.position, pivot.distance)) return false;
    if (IsZeroLinear(pivot.distance)) continue;
    pivot.vertex = vertex;
    pivot.entity = face;
    pivot.definingEntities = kernel.VertexGetFaces(vertex);
    pivots.push_back(pivot);
  }
  SortByDistance(pivots, std::greater());
  return true;
}

// Without a purity manager, impure chamfers are not told apart and are resolved like the others.
bool VirtualVertexFoundation::s_findPivotPoints(Interaction* interaction, int entity, int searched, Pivots& pivots) {
  return s_findPivotPoints(interaction, nullptr, {{entity, searched}}, pivots);
}

// Each pair adds to the same list, and the sort at the end puts all of it in one order, including
// what the caller had in it. A pair without candidates returns before that sort. With no pairs at
// all the result is true.
bool VirtualVertexFoundation::s_findPivotPoints(Interaction* interaction, PurityManager* purity,
                                                const std::vector<std::pair<int, int>>& pairs, Pivots& pivots) {
  for (const auto& [entity, searched] : pairs) {
    const std::vector<int> vertices = CandidateVertices(interaction, searched, entity);
    if (vertices.empty()) return false;
    s_findPivotPointsForEntity(interaction, purity, vertices, searched, entity, true, pivots);
  }
  SortByDistance(pivots, std::greater());
  return true;
}

bool VirtualVertexFoundation::s_findPivotPointsClosestToLine(Interaction* interaction, PurityManager* purity,
                                                             const std::vector<int>& entities, const Vec& linePoint,
                                                             const Dir& direction, Pivots& pivots) {
  for (const int entity : entities) {
    const std::vector<int> vertices = CandidateVertices(interaction, entity, 0);
    if (vertices.empty()) return false;
    Pivots found;
    // Collected in a list of its own, because without another entity no distance is measured
    // there. The loop below fills in the distance to the line for these pivots and leaves earlier
    // ones in the caller's list alone.
    s_findPivotPointsForEntity(interaction, purity, vertices, entity, 0, true, found);
    for (PivotVertexData& pivot : found) {
      pivot.distance = DistancePointToLine(pivot.position, linePoint, direction);
      pivots.push_back(pivot);
    }
  }
  SortByDistance(pivots, std::less());
  return true;
}

// Also where one face stands within another, which has no corners of its own there.
bool VirtualVertexFoundation::s_doAllReachLine(Interaction* interaction, PurityManager* purity,
                                               const std::vector<int>& entities, const Vec& linePoint,
                                               const Dir& direction) {
  BXUtils& kernel = interaction->GetBXUtils();
  return std::ranges::all_of(entities, [&](int entity) {
    // The vertices of the face are tried first, without the filters of CandidateVertices, so a
    // vertex that is no corner can count as well. Only if none lies on the line is the costlier
    // search for virtual points made.
    const bool ends = std::ranges::any_of(kernel.FaceGetVertices(entity), [&](int vertex) {
      return IsPointOnLine(kernel.VertexGetPosition(vertex), linePoint, direction);
    });
    // A fresh list for each entity: the nearest pivot is at the front after sorting, and it must
    // belong to this entity. With no entities the whole result is true.
    Pivots pivots;
    return ends || (s_findPivotPointsClosestToLine(interaction, purity, {entity}, linePoint, direction, pivots) &&
                    !pivots.empty() && IsZeroLinear(pivots.front().distance));
  });
}

// Gives at most one pivot for each vertex, either the computed point or the vertex itself. The
// result is true even if nothing was added, so callers must look at the list.
bool VirtualVertexFoundation::s_findPivotPointsForEntity(Interaction* interaction, PurityManager* purity,
                                                         const std::vector<int>& vertices, int entity, int other,
                                                         bool compute, Pivots& pivots) {
  BXUtils& kernel = interaction->GetBXUtils();
  const bool isFace = kernel.EntityIsFace(entity);
  for (const int vertex : vertices) {
    if (isFace && other && kernel.EdgeHasVertex(vertex, other)) continue;
    const bool isReferenceable = Reference::CanCreateReference(interaction, vertex);
    // The body is asked only when no reference can be made. A vertex of a construction body is let
    // through for the sake of the point computed from it, but is never a candidate itself.
    const bool isOnConstruction =
        !isReferenceable && QORBody::QORBodyOfEntity(vertex).IsConstructionBody(interaction->GetInterfaceVersion());
    if (!isReferenceable && !isOnConstruction) continue;

    PivotVertexData pivot;
    pivot.vertex = vertex;
    pivot.entity = entity;
    pivot.position = kernel.VertexGetPosition(vertex);
    // For a searched edge outside a profile or sketch the defining entities stay empty. No blend
    // is then found, and the vertex itself is used.
    if (isFace) {
      pivot.definingEntities = kernel.VertexGetFaces(vertex);
    } else if (interaction->IsProfileOrSketchEntity(vertex)) {
      pivot.definingEntities = kernel.VertexGetOrientedEdges(vertex);
    }

    if (compute && (isOnConstruction || s_findBlendOrChamferEntity(interaction, purity, pivot))) {
      // Resolving overwrites the defining entities even when it fails later, so it works on a copy
      // and the pivot stays fit for use as the plain vertex.
      PivotVertexData computed = pivot;
      if (s_resolveBlendsAndComputePosition(interaction, computed) && computed.isVirtual) {
        // Once a virtual point was found, the vertex is done with. If that point lies on the other
        // entity, nothing is added, rather than falling back to the vertex at the blend.
        if (!other || MeasureFrom(kernel, other, computed)) pivots.push_back(computed);
        continue;
      }
    }
    // No point of its own: the vertex itself is the candidate.
    if (!isOnConstruction && (!other || MeasureFrom(kernel, other, pivot))) pivots.push_back(pivot);
  }
  return true;
}

// Reads only the defining entities of the pivot and stops at the first match. The output entity is
// written only on success, and may be null for callers that just want a yes or no.
bool VirtualVertexFoundation::s_findBlendOrChamferEntity(Interaction* interaction, PurityManager* purity,
                                                         const PivotVertexData& pivot, int* entity) {
  for (const int defining : pivot.definingEntities) {
    // Only the answer counts here and the list is dropped. s_resolveBlendsAndComputePosition asks
    // again with a higher level to get what the blend finally rests on.
    TagGroups unders;
    if (!FindUnders(interaction, defining, 1, unders)) continue;
    // An impure chamfer is an entity of the edit in its own right.
    if (purity && interaction->Model()->EntityIsChamfer(defining) && purity->QueryEntityImpurity(defining)) continue;
    if (entity) *entity = defining;
    return true;
  }
  return false;
}

bool VirtualVertexFoundation::s_isVertexOnBlendOrChamfer(Interaction* interaction, PurityManager* purity, int vertex,
                                                         int& entity) {
  BXUtils& kernel = interaction->GetBXUtils();
  PivotVertexData pivot;
  pivot.definingEntities = kernel.VertexGetFaces(vertex);
  // A vertex without faces, as in a wire or sketch, is judged by its edges.
  if (pivot.definingEntities.empty()) pivot.definingEntities = kernel.VertexGetOrientedEdges(vertex);
  return s_findBlendOrChamferEntity(interaction, purity, pivot, &entity);
}

// Positions.

bool VirtualVertexFoundation::s_resolveBlendsAndComputePosition(Interaction* interaction, PivotVertexData& pivot) {
  // Sets, because neighbouring blends can rest on the same face, and that face must enter the
  // computation once. For a vertex between a top face T and a blend over the sides S1 and S2, the
  // result is S1, S2 and T, which meet in the sharp corner.
  std::set<int> entities;
  std::set<int> replaced;
  for (const int entity : pivot.definingEntities) {
    // Such an entity is left out altogether: neither it nor anything under it helps to define the
    // point.
    if (interaction->Model()->TopolHasAssociatedNonVariationalComplexFeature(entity)) continue;
    TagGroups unders;
    if (!FindUnders(interaction, entity, 3, unders)) {
      entities.insert(entity);
      continue;
    }
    const std::size_t before = entities.size();
    for (const std::vector<int>& side : unders) entities.insert(side.begin(), side.end());
    // Unders that are all known already are fine if there are two sides, as when both faces beside
    // a blend also touch the vertex. With fewer sides and nothing new, the blend would vanish
    // without a replacement, so this gives up.
    if (entities.size() == before && unders.size() < 2) return false;
    replaced.insert(entity);
  }
  pivot.definingEntities.assign(entities.begin(), entities.end());
  bool isUnderDefined = false;
  // Whether the point is still free to move is not passed on; a point that the solver accepts is
  // used either way.
  if (entities.empty() || !s_computePivotPosition(interaction, pivot, isUnderDefined, true)) return false;
  if (!replaced.empty()) pivot.replacedFaces = replaced;
  return true;
}

bool VirtualVertexFoundation::s_computePivotPosition(Interaction* interaction, PivotVertexData& pivot,
                                                     bool& isUnderDefined, bool intersect) {
  BXUtils& kernel = interaction->GetBXUtils();
  const std::vector<int>& entities = pivot.definingEntities;
  const auto isOnCurve = [&kernel](int entity) { return kernel.EntityIsCurve(kernel.EntityGetGeometry(entity)); };
  // The direct intersection needs exactly two entities, both on curves. Faces, mixed pairs and
  // three or more entities go to the solver even when intersecting is asked for.
  if (!intersect || entities.size() != 2 || !std::ranges::all_of(entities, isOnCurve)) {
    return s_solvePivotPosition(interaction, pivot, isUnderDefined);
  }

  isUnderDefined = false;
  Vec position;
  if (!s_computeEdgeEdgeVirtualIntersection(entities[0], entities[1], pivot.position, position)) return false;
  // A pivot without a vertex is always virtual. With one, it is virtual only if the intersection
  // lies elsewhere; otherwise the position stays as it was, free of rounding from the computation.
  pivot.isVirtual = !pivot.vertex || !ArePositionsCoincident(position, pivot.position);
  if (pivot.isVirtual) pivot.position = position;
  return true;
}

bool VirtualVertexFoundation::s_solvePivotPosition(Interaction* interaction, PivotVertexData& pivot,
                                                   bool& isUnderDefined) {
  TemporarySolver solver(
      interaction, GetQS3XVersion(interaction->GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion()));
  DimSys& dimSys = solver.GetDimSys();
  // The point starts at the pivot's position, which therefore influences the solution reached when
  // several are possible.
  GPoint* const point = GPoint::Create(dimSys, pivot.position);
  for (const int entity : pivot.definingEntities) {
    const RefDefPair pair{entity, nullptr};
    Geometry* geometry = solver.GetOrMakeGeometry(pair, true, false);
    // A free-form entity gets a second try with the last argument set. If an entity still has no
    // geometry the whole computation fails, because a point solved without it would miss one of
    // its conditions.
    if (!geometry && Geometry::EntityIsFreeForm(entity)) geometry = solver.GetOrMakeGeometry(pair, true, true);
    if (!geometry) return false;
    TypedBond::Add(DimSysDTypeCoincident, {point, geometry});
    // With the geometry fixed, the point has to come to the entities and not the other way round.
    geometry->Fix(true);
  }
  if (solver.SolveSystem(nullptr, false) != SolvedStatus::Solved) return false;

  DimSysGNodeStatus status{};
  // Two planes, for example, leave the point free along their common line. The system still counts
  // as solved, and the caller learns of the freedom through this flag.
  isUnderDefined = point->GetGStatus(status) && status == DimSysGNodeStatusUnderDefined;
  GeometryChangeForUpdate change;
  switch (solver.GetDimSysTransform(point, &change)) {
    case GeometryChangeForUpdate::Moved:
      pivot.isVirtual = true;
      // The solver tells how the point moved, not where it is, so the motion is applied to the
      // position it started from.
      TransformPositionInPlace(Xform(change.GetTransform()), pivot.position);
      return true;
    case 0:
      // The point already lay on everything. If the pivot names a vertex, that start must also be
      // where the vertex is, since a hint may have put it elsewhere.
      pivot.isVirtual = !pivot.vertex;
      return pivot.isVirtual ||
             ArePositionsCoincident(interaction->GetBXUtils().VertexGetPosition(pivot.vertex), pivot.position);
    default:
      return false;
  }
}

bool VirtualVertexFoundation::s_makeVirtualVertexData(Interaction* interaction, const std::vector<int>& entities,
                                                      const Vec& hint, PivotVertexData& pivot, bool& isUnderDefined,
                                                      bool intersect) {
  if (entities.empty()) return false;
  // Entities already in the pivot are kept and take part as well. With a zero hint the pivot's own
  // position remains the starting guess.
  Append(pivot.definingEntities, entities);
  if (!hint.IsZero()) pivot.position = hint;
  return s_computePivotPosition(interaction, pivot, isUnderDefined, intersect);
}

bool VirtualVertexFoundation::s_makeVirtualVertexData(Interaction* interaction,
                                                      const std::vector<Reference*>& references, const Vec& hint,
                                                      PivotVertexData& pivot, bool intersect) {
  std::vector<int> entities;
  for (const Reference* const reference : references) {
    // The negations turn both pointers into yes or no, so different instances pass as long as all
    // references have one or all have none. An empty list skips this loop and fails in the call
    // below.
    if (!reference->GetInstance() != !references.front()->GetInstance()) return false;
    entities.push_back(reference->GetEntityTag());
  }
  bool isUnderDefined = false;
  return s_makeVirtualVertexData(interaction, entities, hint, pivot, isUnderDefined, intersect);
}

bool VirtualVertexFoundation::s_computeEdgeEdgeVirtualIntersection(int first, int second, const Vec& hint,
                                                                   Vec& position) {
  // Only an edge is searched on one side; a curve has no end to go on from.
  struct Line {
    int curve = 0;
    std::optional<Interval> within;
    // Null stands for a curve without limits, which is how the kernel gets it when no interval was
    // set.
    const Interval* Within() const { return within ? &*within : nullptr; }
  };
  BXUtils kernel;
  const auto extend = [&](int entity, Line& line) {
    if (!kernel.EntityIsEdge(entity)) {
      line.curve = entity;
      return kernel.EntityIsCurve(entity);
    }
    line.curve = kernel.TopolGetGeometry(entity);
    // Without a hint there is no telling which end to go on from, so the whole curve is searched.
    // With one, an edge that cannot be extended makes the intersection fail.
    return hint.IsZero() || s_getEdgeExtensionInterval(entity, hint, line.within.emplace());
  };
  Line a;
  Line b;
  std::vector<Vec> points;
  if (!extend(first, a) || !extend(second, b) ||
      !kernel.CurvesIntersect(a.curve, b.curve, a.Within(), b.Within(), &points) || points.empty()) {
    return false;
  }
  // Curves can cross several times, and the crossing nearest to the hint wins. With a zero hint
  // that is the one nearest to the origin.
  position = *std::ranges::min_element(points, {}, [&](const Vec& point) { return (point - hint).SquaredLength(); });
  return true;
}

bool VirtualVertexFoundation::s_getEdgeExtensionInterval(int edge, const Vec& hint, Interval& interval) {
  BXUtils kernel;
  if (!kernel.EntityIsEdge(edge)) return false;
  bool runsWithCurve = true;
  const int curve = kernel.TopolGetOrientedGeometry(edge, runsWithCurve);
  Dir direction;
  Vec start;
  Vec end;
  // Only the two end points are wanted, so both tangents go into the same variable and are not
  // used. The interval first receives the full range of the curve.
  if (!kernel.EdgeGetEndTangents(edge, direction, direction, &start, &end) || !kernel.CurveGetParam(curve, interval)) {
    return false;
  }
  if (kernel.EntityIsClass(curve, EntityClass::Line)) interval = {-kEndless, kEndless};
  // At equal distances the end of the edge is preferred to its start.
  const bool isBeyondEnd = (hint - end).Length() <= (hint - start).Length();
  // The chosen edge end becomes one bound and the curve's own limit stays as the other. On a line
  // with the edge from 2 to 5 and a hint at 8, the low bound becomes 5 and the interval runs from
  // 5 to kEndless. If the edge runs against the curve, its end has the smaller parameter, so the
  // high bound is set instead.
  double& edgeEnd = isBeyondEnd == runsWithCurve ? interval.low : interval.high;
  // The reference writes into the interval before the comparison reads it. An edge that already
  // reaches the limit of its curve leaves nothing beyond, and the result is false.
  return kernel.CurveParameteriseVector(curve, isBeyondEnd ? end : start, &edgeEnd) && interval.low < interval.high;
}

int VirtualVertexFoundation::s_computeVirtualVertexPosition(Interaction* interaction,
                                                            const std::vector<Reference*>& references,
                                                            const Vec& position) {
  // Stays a default body when the references are not all in a single part; the point is then
  // created with that.
  QORBody body;
  if (ReferenceAnalyser(interaction, references).IsSinglePart()) {
    body = interaction->EntityGetParentBody(references.front()->GetEntityTag());
  }
  return interaction->GetBXUtils().PointCreate(position, &body);
}

}  // namespace VOVERAD019

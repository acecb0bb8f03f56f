/*
 * Stands in for an edge with a few constructions: points at its ends, a chord through them and
 * tangent lines at the ends. The solver keeps one such object for each edge and makes it on
 * demand. The points and tangents are made when first asked for, and coincidences tie them to the
 * nodes of the end vertices and to the profile's plane. After solving, the movement of these
 * constructions is read back as displacements of the ends and new tangent directions.
 */
#include "solver/SolverHeightLockedBcurve.h"

#include <algorithm>
#include "common/Lists.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

SolverHeightLockedBcurve* Solver::FindSolverHeightLockedBcurve(int edge) const {
  return FindOrNull(heightLockedBcurves_, edge);
}

std::vector<SolverHeightLockedBcurve*> Solver::GetConfiguredSolverHeightLockedBcurves() const {
  std::vector<SolverHeightLockedBcurve*> curves;
  for (const auto& [edge, curve] : heightLockedBcurves_) {
    bool isConfigured = false;
    // The call has to succeed and also say yes; a curve that cannot answer is left out.
    if (curve->IsConfigured(isConfigured) && isConfigured) curves.push_back(curve.get());
  }
  return curves;
}

SolverHeightLockedBcurve* Solver::GetOrMakeSolverHeightLockedBcurve(int edge) {
  // The lookup itself creates an empty slot, which is filled at once, so a known edge keeps its
  // object.
  std::unique_ptr<SolverHeightLockedBcurve>& curve = heightLockedBcurves_[edge];
  if (!curve) curve = std::make_unique<SolverHeightLockedBcurve>(*this, edge);
  return curve.get();
}

GeometryBase* SolverHeightLockedBcurve::GetOrMakeVertexControlPointGeom(int point) {
  // A vertex is first translated to the matching end of this edge, so that callers may pass a
  // vertex that merely corresponds to it. Anything else is used as it is, and zero means no match.
  const int end = BXUtils().EntityIsVertex(point) ? BXUtils().EdgeFindMatchingVertex(point, edge_) : point;
  if (!end) return nullptr;
  if (const auto known = ends_.find(end); known != ends_.end()) return known->second;

  GeometryDefinition place;
  BXUtils().EntityGetGeometryDefinition(end, place);
  GeometryBase* const made =
      AddConstruction(solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Point, place, true));
  if (!made) return nullptr;
  MakeCoincident(solver_.GetOrMakeGeometry({end, nullptr}, true, false), made);
  ends_[end] = made;
  // Known ends return early above, so this count is reached once, when the second end is added,
  // and the chord is made a single time.
  if (ends_.size() == 2) MakeChord();
  return made;
}

void SolverHeightLockedBcurve::MakeChord() {
  GeometryBase *const first = ends_.begin()->second, *const second = ends_.rbegin()->second;
  GeometryDefinition line;
  Vec end;
  // Without both locations there is no direction, and no chord is made.
  if (!first->GetLocation(line.position, true) || !second->GetLocation(end, true)) return;
  line.axis = Dir(end - line.position);
  GeometryBase* const chord =
      AddConstruction(solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, line, true));
  for (const auto& [vertex, point] : ends_) MakeCoincident(point, chord);
}

// The tangent lies in the profile's plane.
GeometryBase* SolverHeightLockedBcurve::GetOrMakeTangentGeomAtVertexPosition(int vertex) {
  const int end = BXUtils().EdgeFindMatchingVertex(vertex, edge_);
  if (const auto known = tangents_.find(end); known != tangents_.end()) return known->second;
  GeometryDefinition line;
  Profile* profile = nullptr;
  // All conditions are checked before anything is created: a matching end, a tangent there, and an
  // edge that belongs to a profile. A refusal therefore leaves no half made construction.
  if (!end || !GetTangentIntoEdge(end, line.axis) ||
      !BaseOf(solver_.GetInteraction())->IsProfileEntity(edge_, &profile)) {
    return nullptr;
  }
  line.position = BXUtils().VertexGetPosition(end);
  GeometryBase* const tangent =
      AddConstruction(solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, line, true));
  if (!tangent) return nullptr;
  solver_.AddProfileAuxiliaryGeometry(tangent);
  tangents_[end] = tangent;

  GeometryBase* const plane = solver_.FindOrMakeProfilePlane(profile);
  if (plane && plane->DoesQuaSenNodeExist()) {
    TypedBond* const bond = TypedBond::Add(DimSysDTypeCoincident, {plane, tangent});
    if (bond) solver_.AddProfileBond(profile, bond);
  }
  // The corner lies on it as on what it joins: so the library knows where they touch.
  MakeCoincident(tangent, solver_.GetOrMakeGeometry({end, nullptr}, true, false));
  // The end point comes with the tangent, so asking for the tangents at both ends also brings
  // about the chord.
  GetOrMakeVertexControlPointGeom(end);
  return tangent;
}

bool SolverHeightLockedBcurve::GetTangentIntoEdge(int vertex, Dir& tangent) const {
  int end = -1;
  const int matching = BXUtils().EdgeFindMatchingVertex(vertex, edge_, &end);
  if (!matching || !BXUtils().EdgeGetTangentAtVertex(edge_, matching, tangent)) return false;
  // The tangent is turned round at the far end so that it points into the edge from either side.
  // On a straight edge from x = 0 to x = 10 it is +x at the start and -x at the end.
  if (end == 1) tangent = -tangent;
  return true;
}

std::vector<int> SolverHeightLockedBcurve::GetEndVertices() const {
  std::vector<int> vertices;
  for (const auto& [vertex, point] : ends_) vertices.push_back(vertex);
  return vertices;
}

std::vector<GeometryBase*> SolverHeightLockedBcurve::CollectTangentGeometries() const {
  std::vector<GeometryBase*> tangents;
  for (const auto& [vertex, tangent] : tangents_) tangents.push_back(tangent);
  return tangents;
}

GeometryBase* SolverHeightLockedBcurve::AddConstruction(GeometryBase* geometry) {
  // The insertion tells whether the geometry is new, so this object becomes its user only once.
  if (geometry && constructions_.insert(geometry).second) geometry->AddUser(this);
  return geometry;
}

Bond* SolverHeightLockedBcurve::MakeCoincident(GeometryBase* first, GeometryBase* second) {
  TypedBond* const bond = TypedBond::Add(DimSysDTypeCoincident, {first, second});
  if (bond) bonds_.push_back(bond);
  return bond;
}

// Nodes that are not constructions of this curve need nothing and count as success. For its own,
// the supports of the edge itself are added; the direct conditions below work in the same way.
bool SolverHeightLockedBcurve::AddSupports(GNode* node) {
  return !constructions_.contains(node) || solver_.AddSupportsForRefDefPair({edge_, nullptr});
}

bool SolverHeightLockedBcurve::AddDirectConditions(GNode* node) {
  return !constructions_.contains(node) || solver_.AddDirectConditionsFromRefDefPair({edge_, nullptr});
}

// The return value says that the question can be answered, and the answer is in the argument. One
// movable end or tangent is enough.
bool SolverHeightLockedBcurve::IsAbleToMove(bool& able) const {
  const auto isAble = [](const auto& entry) { return entry.second->IsAbleToMove(); };
  able = std::ranges::any_of(ends_, isAble) || std::ranges::any_of(tangents_, isAble);
  return true;
}

bool SolverHeightLockedBcurve::IsConfigured(bool& configured) const {
  configured = std::ranges::any_of(constructions_, [](GNode* node) { return node->IsConfigured(); });
  return true;
}

bool SolverHeightLockedBcurve::SetupGeometryChangeForKYM(GeometryChangeForUpdate& change) const {
  bool isMoved = false;
  // Besides giving the transform, this notes whether any construction has moved, which decides the
  // final answer.
  const auto askMove = [&](GeometryBase* geometry) {
    GeometryChangeForUpdate move;
    if (solver_.GetDimSysTransform(geometry, &move) == GeometryChangeForUpdate::Moved) isMoved = true;
    return Xform(move.GetTransform());
  };
  for (const auto& [vertex, point] : ends_) {
    Vec position;
    point->GetLocation(position, true);
    // What is passed on is the displacement, not the new position: a point at (2, 0, 0) that a
    // quarter turn about z takes to (0, 2, 0) gives (-2, 2, 0).
    change.SetBcurveEndEntityTransform(vertex, askMove(point) * position - position);
    const auto tangent = tangents_.find(vertex);
    Dir direction;
    if (tangent == tangents_.end()) continue;
    const Xform turn = askMove(tangent->second);
    // The direction is read from the edge and turned by the movement of the tangent line. An end
    // without a tangent reports its displacement only.
    if (GetTangentIntoEdge(vertex, direction)) change.SetBcurveEndEntityTangentDir(vertex, turn * direction);
  }
  if (isMoved) change.SetChange(GeometryChangeForUpdate::BcurveChanged);
  return isMoved;
}

}  // namespace VOVERAD019

// Points about which faces tip.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

// The pivot, and whatever keeps the face on it.
void SolverRules::AddTippingPoint(TippingPointData& point) {
  const RefDefPair vertex{point.fixedEntity, nullptr};
  // One of three pivots: a separate construction point, geometry got or made for the vertex, or
  // whatever the solver already has or places for it. In the last case createdGeometry is left as
  // it came, so the point does not claim geometry that others use.
  Geometry* pivot = nullptr;
  if (point.useConstructionPoint) {
    // Beside the vertex's own geometry, which moves.
    pivot = Geometry::Create(solver_.GetDimSys(), vertex, nullptr, false);
    pivot->SetGeometryPurpose(GeometryPurpose::TippingPoint);
    pivot->AddToQuaSen();
    point.createdGeometry = pivot;
  } else if (point.makeOwnGeometry) {
    pivot = solver_.GetOrMakeGeometry(vertex, true, false);
    point.createdGeometry = pivot;
  } else {
    pivot = solver_.FindOrPlaceGeometry(vertex.entity);
  }

  // The supporting face is tied to the pivot by a coincident bond, for which there must be a pivot
  // at all.
  if (point.addSupportingConstraints && pivot) {
    Geometry* face = solver_.FindOrPlaceGeometry(point.supportingFace);
    // Only a free-form face gets geometry made for it when the solver finds or places none.
    if (!face && Geometry::EntityIsFreeForm(point.supportingFace)) {
      face = solver_.GetOrMakeGeometry(RefDefPair{point.supportingFace, nullptr}, true, true);
    }
    // The ends of a cylinder tell where it is.
    if (face && BXUtils().FaceIsCylindrical(point.supportingFace)) face->SetAllowCircleInversion();
    if (TypedBond* const bond = TypedBond::Add(DimSysDTypeCoincident, {pivot, face})) {
      solver_.FixHelpParameterAtCurveEnd(bond);
      // Kept on the point because RemoveTippingPoints takes out just the bonds recorded there.
      if (point.makeOwnGeometry) point.createdBond = bond;
    }
  }
  // The map holds a copy, so this has to come after the created geometry and bond are filled in.
  tippingPointData_[point.fixedEntities].push_back(point);
  fixedByTippingPoints_.insert(point.fixedEntity);
}

// Those filed under the vertex alone come before others about it.
const std::vector<TippingPointData>& SolverRules::GetTippingPointDataForVertex(int vertex) const {
  static const std::vector<TippingPointData> none;
  const auto own = tippingPointData_.find({vertex});
  if (own != tippingPointData_.end()) return own->second;
  // Spares the search through all groups for a vertex that was never a pivot. A point filed under
  // {3, 7} with 7 as its fixed entity is found for 7 by the search below, but 3 gets the empty
  // list.
  if (!fixedByTippingPoints_.contains(vertex)) return none;
  const auto shared = std::ranges::find_if(tippingPointData_, [vertex](const auto& entry) {
    return std::ranges::find(entry.second, vertex, &TippingPointData::fixedEntity) != entry.second.end();
  });
  return shared == tippingPointData_.end() ? none : shared->second;
}

bool SolverRules::IsTippingPointAbleToMove(const TippingPointData& point) {
  return point.createdGeometry && point.createdGeometry->IsAbleToMove();
}

bool SolverRules::IsVertexUnableToMoveDueToTippingPointData(int vertex) const {
  const std::vector<TippingPointData>& points = GetTippingPointDataForVertex(vertex);
  // The check for empty is needed because all_of holds for no points at all. A pivot counts as
  // held only if it was made for its point, cannot move and is configured; one not yet configured
  // says nothing.
  return !points.empty() && std::ranges::all_of(points, [](const TippingPointData& point) {
    bool isConfigured = false;
    return point.createdGeometry && !point.createdGeometry->IsAbleToMove(&isConfigured) && isConfigured;
  });
}

bool SolverRules::RemoveTippingPoints(const std::vector<TippingPointData>& points) {
  Geometry* const pivot = points.empty() ? nullptr : points.front().createdGeometry;
  // All points are checked before the first removal, so a refusal leaves the solver as it was.
  if (!pivot || !std::ranges::all_of(points, [&](const auto& point) { return point.createdGeometry == pivot; })) {
    return false;
  }
  const RefDefPair pair{pivot->GetEntityTag(), nullptr};
  // The rule that holds the pivot and the bonds on it go first, the pivot itself last, as they
  // refer to it.
  if (SolverRule* const rule = FindSolverRule(RuleData(QOR::RuleTypeDoNotMove, {pair}))) rule->RemoveFromQuaSen();
  for (const TippingPointData& point : points) {
    if (point.createdBond) point.createdBond->RemoveFromQuaSen();
  }
  tippingPointData_.erase(points.front().fixedEntities);
  solver_.ForgetGeometry({points.front().fixedEntity, nullptr});
  pivot->RemoveFromQuaSen();
  return true;
}

bool SolverRules::HasTippingPointData(const std::vector<int>& vertices) const {
  // Compared as sets: 7, 3, 7 matches a group filed under {3, 7}, while 3 alone does not.
  return tippingPointData_.contains({vertices.begin(), vertices.end()});
}

}  // namespace VOVERAD019

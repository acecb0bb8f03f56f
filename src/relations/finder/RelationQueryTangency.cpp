#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/finder/RelationQuery.h"
#include "relations/records/HelpData.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

bool IsLineOrPlane(DimSysGType kind) { return kind == DimSysGTypeLine || kind == DimSysGTypePlane; }

}  // namespace

RelationQuery::Answer RelationQuery::DoTangentIsSatisfiedQuery(const GeometryData& first, const GeometryData& second,
                                                               const std::vector<HelpData>* help) {
  const DimSysGType a = first.GetEffectiveKind();
  const DimSysGType b = second.GetEffectiveKind();
  if (a == DimSysGTypePoint || b == DimSysGTypePoint || (IsLineOrPlane(a) && IsLineOrPlane(b))) return {};
  return DoSolverTangentTest(first, second, help, DimSysDimensionToGeometry);
}

RelationQuery::Answer RelationQuery::DoTangentIsSatisfiedQuery(const RefDefPair& first, const RefDefPair& second) {
  return DoTangentIsSatisfiedQuery(GeometryData(first), GeometryData(second));
}

// The library chooses the side on which they touch when it gets the bond.
RelationQuery::Answer RelationQuery::DoSolverTangentTest(const GeometryData& first, const GeometryData& second,
                                                         const std::vector<HelpData>* help,
                                                         DimSysDimensionTo component) {
  GeometryBase* const geometries[] = {PutInPlace(first, Place::First), PutInPlace(second, Place::Second)};
  if (!geometries[0] || !geometries[1]) return {};
  TypedBond& bond = GetOrMakeBond(DimSysDTypeTangent, {geometries[0], geometries[1]});
  bond.RemoveFromQuaSen();
  HelpDataMap helpData;
  for (int i = 0; i < 2; ++i) {
    if (help && help->at(i).type != QOR::ReferenceHelpDataTypeNone) helpData[geometries[i]] = help->at(i);
    bond.SetDimToComponentForGeom(i, component);
  }
  bond.SetHelpData(helpData, true);
  return IsSatisfied(bond);
}

std::vector<Vec> RelationQuery::FindTangentPositions(int first, int second, const std::vector<Vec>& firstStarts,
                                                     const std::vector<Vec>& secondStarts) {
  std::vector<Vec> found;
  GeometryBase* const geometries[] = {PutInPlace(GeometryData({first, nullptr}), Place::First),
                                      PutInPlace(GeometryData({second, nullptr}), Place::Second)};
  if (!geometries[0] || !geometries[1]) return found;
  TypedBond& bond = GetOrMakeBond(DimSysDTypeTangent, {geometries[0], geometries[1]});
  bond.RemoveFromQuaSen();

  BXUtils kernel;
  const std::pair<int, int> curves(kernel.EntityGetGeometry(first), kernel.EntityGetGeometry(second));
  for (GeometryBase* const geometry : geometries) geometry->Fix(true);
  for (std::size_t i = 0; i < std::min(firstStarts.size(), secondStarts.size()); ++i) {
    const std::optional<Vec> position = SolveForTangentPosition(bond, curves, {firstStarts[i], secondStarts[i]});
    const auto isSame = [&](const Vec& other) { return ArePositionsCoincident(*position, other); };
    if (position && std::ranges::none_of(found, isSame) && kernel.CurvesAreTangentAtPosition(curves, *position))
      found.push_back(*position);
  }
  for (GeometryBase* const geometry : geometries) geometry->Fix(false);
  return found;
}

// The geometries stay: only the place of contact is solved for.
std::optional<Vec> RelationQuery::SolveForTangentPosition(TypedBond& bond, const std::pair<int, int>& curves,
                                                          const std::pair<Vec, Vec>& starts) {
  BXUtils kernel;
  HelpDataMap help;
  const auto addHelp = [&](GeometryBase* geometry, int curve, const Vec& start) {
    DimSysGType kind;
    geometry->GetGType(kind);
    double parameter = 0;
    if (kind == DimSysGTypeCircle) {
      help[geometry] = HelpData(start);
    } else if (kind != DimSysGTypeLine && kernel.CurveGetClosestPosition(curve, start, &parameter)) {
      help[geometry] = HelpData(parameter, 0);
    }
  };
  addHelp(bond.GetGeom(0), curves.first, starts.first);
  addHelp(bond.GetGeom(1), curves.second, starts.second);
  bond.SetHelpData(help, true);

  std::optional<Vec> found;
  if (bond.AddToQuaSen() && solver_->SolveSystem(nullptr, false) == SolvedStatus::Solved) {
    bond.UpdateFromQuaSen();
    for (const auto& [geometry, data] : help) {
      const int curve = geometry == bond.GetGeom(0) ? curves.first : curves.second;
      Vec position;
      double parameter = 0;
      std::vector<Vec> values;
      if (bond.GetHelpPoint(geometry, position)) {
        found = position;
      } else if (bond.GetHelpParams(geometry, &parameter, nullptr) &&
                 kernel.CurveEvaluate(curve, parameter, 0, values)) {
        found = values.front();
      }
    }
  }
  solver_->GetDimSys().UndoEvaluation();
  bond.ClearHelpData();
  bond.RemoveFromQuaSen();
  return found;
}

}  // namespace VOVERAD019

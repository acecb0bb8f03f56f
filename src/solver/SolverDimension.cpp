/*
 * Turns a horizontal or vertical distance between two points into a directed distance bond of the
 * constraint model. Create runs AddToSolver once and hands the object out only when that succeeds,
 * so the questions asked later can count on the bond being set. The measuring direction is a line
 * made for this dimension and then fixed.
 */
#include "solver/SolverDimension.h"

#include "host/Enums.h"
#include "host/Result.h"
#include "relations/Dimension.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DirectedDistanceBond.h"
#include "solver/geometry/GLine.h"

namespace VOVERAD019 {
namespace {

// Null unless one reference defines the end, and its geometry is a point.
GeometryBase* FindPoint(Solver& solver, const DimensionEndDef& end) {
  // A value-initialised enum is the enumerator with value zero, the one end type accepted here. An
  // end with no reference or with two gives null, and AddToSolver then fails.
  if (end.type != QOR::DimensionEndType{} || end.definingRefs.size() != 1) return nullptr;
  GeometryBase* const geometry = solver.GetOrMakeGeometry(end.definingRefs.front());
  DimSysGType type{};
  return geometry && geometry->GetGType(type) && type == DimSysGTypePoint ? geometry : nullptr;
}

}  // namespace

std::unique_ptr<SolverDimension> SolverDimension::Create(Solver& solver, Dimension& dimension) {
  std::unique_ptr<SolverDimension> made(new SolverDimension(solver, dimension));
  if (made->AddToSolver()) return made;
  // A code set deeper down, for example while a geometry was made, is kept. The general one is
  // written only while the result still reads success.
  if (solver.GetSolverResult() == QOR::ResultTypeSuccess) solver.SetSolveResult(QOR::ResultTypeNotAllowed);
  return nullptr;
}

bool SolverDimension::AddToSolver() {
  const bool isHorizontal = dimension_.GetDimensionType() == QOR::DimensionTypeHorizontalDistance;
  if (!isHorizontal && dimension_.GetDimensionType() != QOR::DimensionTypeVerticalDistance) return false;
  const std::vector<DimensionEndDef>& ends = dimension_.GetDimensionEnds();
  if (ends.size() != 2) return false;
  GeometryBase* const first = FindPoint(solver_, ends[0]);
  GeometryBase* const second = FindPoint(solver_, ends[1]);
  if (!first || !second) return false;

  DimSys& dimSys = solver_.GetDimSys();
  GLine* const line = GLine::Create(dimSys, dimension_.GetPlanePos(),
                                    isHorizontal ? dimension_.GetHorizontalDir() : dimension_.GetVerticalDir());
  bond_ = DirectedDistanceBond::Create(dimSys, DimSysDTypeDistance, {first, second, line}, dimension_.GetValue());
  if (!bond_ || !bond_->AddToQuaSen()) return false;
  bond_->SetRigid(true);
  line->Fix(true);
  return true;
}

Bond* SolverDimension::GetDimensionBond() const { return bond_; }

bool SolverDimension::IsConfigured(bool& configured) const {
  // Existence is tested first, so the bond is asked only when the library has it. Otherwise
  // configured is false and so is the return value.
  configured = bond_->DoesQuaSenNodeExist() && bond_->IsConfigured();
  return bond_->DoesQuaSenNodeExist();
}

bool SolverDimension::ComputeSolveStatus(QOR::SolveStatus& status) const {
  status = QOR::SolveStatusUnset;
  std::vector<Bond*> bonds;
  std::vector<GNode*> nodes;
  return solver_.ExtractNodesForSolveStatus({bond_}, {}, bonds, nodes, status, false) &&
         solver_.ExtractSolveStatusFromInputStatus(bonds, nodes, status, false);
}

}  // namespace VOVERAD019

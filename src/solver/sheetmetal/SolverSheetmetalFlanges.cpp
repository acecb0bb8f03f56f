// Contour flanges: columns of plates that move alike.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPlane.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/ContourFlangeStar.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
ContourFlangeStar& SolverSheetmetal::GetOrMakeContourFlangeStar(ContourFlange* flange) {
  // One lookup serves the test and the filling, and a flange gets a single star however often it
  // is asked for.
  std::unique_ptr<ContourFlangeStar>& star = contourFlangeStars_[flange];
  if (!star) star = std::make_unique<ContourFlangeStar>(solver_, *flange);
  return *star;
}

void SolverSheetmetal::AddContourFlangePosition(ContourFlange* flange, int column, int row) {
  GetOrMakeContourFlangeStar(flange).AddPosition(column, row);
}

// Looks without making: null means that no position or linked pair has called for a star yet.
ContourFlangeStar* SolverSheetmetal::GetContourFlangeStar(ContourFlange* flange) const {
  return FindOrNull(contourFlangeStars_, flange);
}

void SolverSheetmetal::SetContourFlangeColumnsToFix(ContourFlange* flange, const std::set<int>& columns) {
  // Replaces the earlier set, and has to come before AddContourFlangeRigidPlates, which reads it
  // while it adds a column.
  contourFlangeColumnsToFix_[flange] = columns;
}

// Each pair once. An edit of radii only needs them equal; other edits solve the columns one by one.
void SolverSheetmetal::AddContourFlangeLinkedEntities(ContourFlange* flange, int master, int other, int column) {
  const ConfigureManagerBase* const configure = solver_.GetConfigureManager();
  // Without a configure manager the edit counts as none, so the pair goes to the star.
  const QOR::ContourFlangeEditType edit =
      configure ? configure->GetContourFlangeEditType(flange) : QOR::ContourFlangeEditTypeNone;
  // The pair is recorded whatever the edit, even when no bond or star comes of it. Order matters:
  // (5, 8) and (8, 5) are two pairs.
  if (!contourFlangeLinkedEntities_[flange].emplace(master, other).second) return;
  const auto isRound = [](int entity) { return BXUtils().EntityGetGeometryClass(entity) == EntityClass::Cylinder; };
  if (edit == QOR::ContourFlangeEditTypeNone) {
    GetOrMakeContourFlangeStar(flange).AddLinkedEntityPair(master, other, column);
  } else if (edit == QOR::ContourFlangeEditTypeEqualRadii && isRound(master) && isRound(other)) {
    TypedBond::Add(DimSysDTypeEqualRadius, {AddFace(master), AddFace(other)});
  }
}

// The plates of a column move as one, along what the flange stands on.
void SolverSheetmetal::AddContourFlangeRigidPlates(ContourFlange* flange, const std::vector<int>& plates, int column) {
  std::vector<int> faces;
  for (const int plate : plates) {
    const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(BaseOf(interaction_)->GetInterfaceVersion(), plate);
    faces.insert(faces.end(), layers.begin(), layers.end());
  }
  const EntityGroup* const group = solver_.MakeRigidEntityGroup(faces, nullptr);
  // With a negative column the faces have still been passed on as one rigid group, but no set is
  // taken and nothing more is tied.
  Set* const set = group && column >= 0 ? group->GetBodyLevelSet(nullptr) : nullptr;
  if (!set) return;
  // A column to fix needs no anchor, so the work ends here. The indexing adds an empty set for a
  // flange that has none.
  if (contourFlangeColumnsToFix_[flange].contains(column)) {
    set->Fix(true);
    return;
  }
  GeometryDefinition plane;
  GeometryBase* base = nullptr;
  if (flange->IsSingleBasePlateContourFlange()) {
    const int face = flange->GetBaseFaceReferenceForColumn(column)->GetEntityTag();
    base = AddFace(face);
    if (base) base->Fix(true);
    BXUtils().EntityGetGeometryDefinition(face, plane);
  } else {
    flange->CalculateContourFlangePlane(plane.position, plane.axis);
  }
  GPlane* const anchor = Added(GPlane::Create(dimSys_, plane.position, plane.axis));
  if (!base) anchor->Fix(true);
  // The anchor joins the column's set. Where there is a fixed base face, the coincidence below
  // then lets the column slide in the plane of that face but not leave it.
  solver_.UnionGeometryWithSet(set, anchor);
  TypedBond::Add(DimSysDTypeCoincident, {base, anchor});
}

}  // namespace VOVERAD019

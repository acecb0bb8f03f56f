/*
 * Drags the selection within a plane, with mouse positions projected onto it. The library may
 * carry the motion by bonds, each measured from a plane; KeepBonds stores them as axes_, and
 * SetupForSolve splits the move among them. Otherwise GetSolveParameters passes the move as one
 * translation. The class also supplies a line for the rigid group to turn about, and adds the
 * blends that dragged points are held on.
 */
#include "modelling/operations/DragPlanarOperation.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GLine.h"

namespace VOVERAD019 {
namespace {

// Returns the first plane among the geometries of the bond, or null. Entries may be null
// themselves and are passed over.
GeometryBase* FindPlane(const Bond& bond) {
  for (GeometryBase* const geometry : bond.GetGeoms()) {
    DimSysGType type{};
    if (geometry && geometry->GetGType(type) && type == DimSysGTypePlane) return geometry;
  }
  return nullptr;
}

Vec GetPlaneNormal(const GeometryBase& plane) {
  Dir normal;
  plane.GetNormal(normal, true);
  return normal;
}

}  // namespace

// The start is projected with the members point_ and normal_, so these have to be initialised
// before positions_.
DragPlanarOperation::DragPlanarOperation(Interaction* interaction, const Vec& point, const Vec& normal,
                                         const Vec& position)
    : DragOperation(interaction),
      point_(point),
      normal_(normal),
      positions_(ProjectPointOnPlane(position, point_, normal_)) {}

QOR::OperationType DragPlanarOperation::GetType() const { return QOR::OperationTypeDragPlanar; }

void DragPlanarOperation::AddSolverData(Solver& solver, bool) {
  // Cleared before the group is made, so that a failure from an earlier configuration does not
  // decide ComputeSelectionSolveStatus.
  hasFixedLineSelectionFailed_ = false;
  MakeRigidGroupFromSelection(solver, true);
}

// The group turns about its first member, which has to lie where the edge does.
GeometryBase* DragPlanarOperation::MakeRigidGroupConstruction(Solver& solver,
                                                              const std::vector<RefDefBehaviourPair>& items) {
  if (items.empty()) return nullptr;
  BXUtils& kernel = interaction_->GetBXUtils();
  const int geometry = kernel.EntityGetGeometry(items.front().pair.entity);
  GeometryDefinition line;
  // Only a straight line gives an axis. Anything else leaves the group without a construction.
  if (!kernel.EntityIsClass(geometry, EntityClass::Line) || !kernel.LineGetData(geometry, line)) return nullptr;
  return GLine::Create(solver.GetDimSys(), line.position, line.axis);
}

void DragPlanarOperation::ResetConfigure() {
  Operation::ResetConfigure();
  positions_.Reset();
  axes_ = {};
}

bool DragPlanarOperation::AddDesiredMotion(DimSys& dimSys, GNode* dragSet, std::vector<Bond*>& bonds) {
  return dimSys.AddDesiredPlanarTranslation(dragSet, normal_, bonds);
}

void DragPlanarOperation::KeepBonds(const std::vector<Bond*>& bonds) {
  // The bonds are taken only as a full set, one for each axis. With another number axes_ stays as
  // it was.
  if (bonds.size() != axes_.size()) return;
  for (std::size_t i = 0; i < axes_.size(); ++i) axes_[i] = {DragBond(bonds[i]), FindPlane(*bonds[i])};
  // A partial set is thrown away whole, so that the drag goes either by bonds or by the transform.
  // Other methods dereference the planes once IsDrivenByBonds holds, so it must not hold without
  // them.
  if (!IsDrivenByBonds()) axes_ = {};
}

void DragPlanarOperation::SetupForSolve(Solver&) {
  if (!IsDrivenByBonds()) return;
  const Vec move = positions_.GetNew() - positions_.GetStart();
  // Each bond gets the part of the move along the normal of its own plane. A move of (3, 4, 0)
  // with normals along x and y adds 3 to one initial value and 4 to the other.
  for (const Axis& axis : axes_) axis.bond.Drive(DotProduct(move, GetPlaneNormal(*axis.plane)));
}

bool DragPlanarOperation::GetSolveParameters(bool&, DimSysTransformData& transform, bool&, bool& useTransform) {
  if (!rigidGroup_) return false;
  // SetupForSolve has put the move into the bonds, so no transform is asked for.
  if (IsDrivenByBonds()) return true;
  transform = MakeTranslationData(positions_);
  useTransform = true;
  return true;
}

void DragPlanarOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  for (const Axis& axis : axes_) solver.SetBondDriving(axis.bond.bond);
}

bool DragPlanarOperation::ComputeSelectionSolveStatus(QOR::SolveStatus& status) {
  // A failed selection of the fixed line is reported as not solved, without asking the base class.
  if (!hasFixedLineSelectionFailed_) return Operation::ComputeSelectionSolveStatus(status);
  status = QOR::SolveStatusNotSolved;
  return true;
}

// A point that is dragged takes the blends with it that it is held on.
void DragPlanarOperation::GetBlendData(std::set<int>& blends, std::set<int>&) {
  RefDefPairs seeds;
  GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) {
    // Seeds that are not points bring no blends along.
    if (!interaction_->GetBXUtils().EntityIsClass(seed.entity, EntityClass::Point)) continue;
    std::vector<Relation*> relations;
    interaction_->GetRelationsOfTypeForEntity(seed.entity, QOR::RelationTypeCoincident, &relations);
    for (const Relation* const relation : relations) {
      // A relaxed relation does not hold the point, so its blend stays behind.
      if (relation->IsRelaxed()) continue;
      for (const ReferenceBase* const reference : relation->GetReferences()) {
        const int entity = reference->GetEntityTag();
        // The relation also lists the point itself, which is left out. The set takes a blend once
        // even if several points lie on it.
        if (entity != seed.entity && interaction_->Model()->EntityIsBlend(entity)) blends.insert(entity);
      }
    }
  }
}

QOR::ResultType DragPlanarOperation::StepDragLinear(const Vec& position) {
  // Only the part within the plane counts: for the plane z = 0, a position of (1, 2, 5) is stored
  // as (1, 2, 0).
  positions_.Step(ProjectPointOnPlane(position, point_, normal_));
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragPlanarOperation::GetNewDragPosition(Vec& position) const {
  position = positions_.GetNew();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragPlanarOperation::GetDirection(Vec& direction) const {
  // For this drag the direction is the normal of the plane, not the way of the move.
  direction = normal_;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragPlanarOperation::GetStartPosition(Vec& position) const {
  position = positions_.GetStart();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragPlanarOperation::GetPosition(Vec& position) const {
  position = point_;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragPlanarOperation::GetConstructionPlaneNormals(Vec& first, Vec& second) const {
  // The planes come from the bonds, so without these the call fails and leaves both vectors
  // untouched.
  if (!IsDrivenByBonds()) return QOR::ResultTypeFailed;
  first = GetPlaneNormal(*axes_[0].plane);
  second = GetPlaneNormal(*axes_[1].plane);
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019

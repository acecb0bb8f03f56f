/*
 * Holds what all kinds of bond share: the ordered nodes, the questions to the library about
 * status, and the answers for operations that a kind does not have. Derived kinds override those
 * operations. Status and configuration are asked of the dimension system each time, not stored
 * here.
 */
#include "solver/dimsys/Bond.h"

#include <algorithm>

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

Bond::Bond(DimSys& dimSys, std::vector<GNode*> nodes, void* quaSenNode)
    : Node(dimSys, quaSenNode), nodes_(std::move(nodes)) {}

Bond::~Bond() = default;

bool Bond::IsConfigured() {
  if (!DoesQuaSenNodeExist()) return false;
  std::vector<GNode*> ends;
  // The ends come from the library, not from nodes_. A bond on a single geometry is no DNode and
  // has its one end looked up separately.
  if (GetDimSysNodeType() == DimSysNodeTypeDNode)
    ends = GetDimSys().GetGNodesOfD(this);
  else if (GNode* end = GetDimSys().GetGNodeOfR(this))
    ends = {end};
  else
    return false;
  if (!std::ranges::all_of(ends, [](GNode* end) { return end->IsConfigured(); })) return false;

  const DimSysDNodeStatus status = GetDStatus();
  return status != DimSysDNodeStatusUnknown && status != DimSysDNodeStatusWithinSet &&
         status != DimSysDNodeStatusBetweenFixed;
}

std::string Bond::ToString() const { return "Bond"; }

// The defaults leave their output arguments unset, so callers must test the answer before they
// read the value.
bool Bond::GetDType(DimSysDType&) const { return false; }

bool Bond::SetValue(double) { return false; }

bool Bond::GetValue(double&) const { return false; }

bool Bond::SetRigid(bool) { return false; }

bool Bond::GetRigid(bool&) const { return false; }

bool Bond::SetCannotDriveGNode(GNode*) { return false; }

GNode* Bond::GetCannotDriveGNode() const { return nullptr; }

std::string Bond::ToStringWithGeometries() const {
  // Two geometries A and B read "Bond (between A and B)", a single one "Bond (between A)".
  std::string text = ToString() + " (between ";
  const char* joint = "";
  for (const GeometryBase* geometry : GetGeoms()) {
    text += joint + geometry->ToString();
    joint = " and ";
  }
  return text + ")";
}

// Leaves out null nodes and those that are no geometry, so places can shift: of a line, null and a
// plane, the plane is second here but has index 2 in GetGeom.
std::vector<GeometryBase*> Bond::GetGeoms() const {
  std::vector<GeometryBase*> geometries;
  for (int i = 0; i < std::ssize(nodes_); ++i)
    if (GeometryBase* geometry = GetGeom(i)) geometries.push_back(geometry);
  return geometries;
}

GeometryBase* Bond::GetGeom(int index) const {
  return index >= 0 && index < std::ssize(nodes_) && nodes_[index] ? nodes_[index]->AsGeometry() : nullptr;
}

DimSysDNodeStatus Bond::GetDStatus() const {
  return DoesQuaSenNodeExist() ? GetDimSys().GetDimensionStatus(this) : DimSysDNodeStatusUnknown;
}

bool Bond::UpdateInputStatus(QOR::SolveStatus& status) const {
  return DimSysUtils::UpdateSolveStatusFromDStatus(GetDStatus(), status);
}

std::vector<GeometryBase*> Bond::GeomsHaveBeenProcessedForAddSupports() const {
  std::vector<GeometryBase*> geometries = GetGeoms();
  std::erase_if(geometries, [](const GeometryBase* g) { return !g->HasBeenProcessedForAddSupports(); });
  return geometries;
}

}  // namespace VOVERAD019

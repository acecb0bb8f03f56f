/*
 * Holds two geometries apart by a distance that lives in a separate node, so that several
 * constraints can follow one value. On adding, the two geometries go into the library first, then
 * a dimension is requested that refers either to the node's two lines or to the node itself. The
 * sides of the geometries are kept here and are looked up by geometry.
 */
#include "solver/dimsys/EqualDistanceConstraint.h"

#include <algorithm>

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/geometry/GLine.h"

namespace VOVERAD019 {

EqualDistanceConstraint* EqualDistanceConstraint::Create(DimSys& dimSys, EqualDistanceNode* node, GeometryBase* first,
                                                         GeometryBase* second, GeometryBase* plane) {
  return new EqualDistanceConstraint(dimSys, node, {first, second}, plane);
}

EqualDistanceConstraint::EqualDistanceConstraint(DimSys& dimSys, EqualDistanceNode* node, std::vector<GNode*> nodes,
                                                 GeometryBase* plane)
    : Bond(dimSys, std::move(nodes)), node_(node), plane_(plane) {}

EqualDistanceConstraint::~EqualDistanceConstraint() = default;

// The shared node is not added here, so it has to be in the library beforehand. Otherwise this
// answers false, and goes on doing so until the constraint has been removed and is added again.
bool EqualDistanceConstraint::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  GNode *first = GetGNodes()[0], *second = GetGNodes()[1];
  first->AddToQuaSen();
  second->AddToQuaSen();

  // The first geometry alone decides whether this counts as a surface. A surface is never measured
  // against the node's lines or in the plane.
  DimSysGType type = DimSysGTypePoint;
  first->GetGType(type);
  DimSys& dimSys = GetDimSys();
  const bool isSurface = type != DimSysGTypePoint && !DimSysUtils::IsCurveType(type);
  if (!isSurface && node_->GetSecondLine())
    return SetQuaSenNode(dimSys.AddDimension(this, first, second, node_->GetFirstLine(), node_->GetSecondLine()));
  if (!node_->DoesQuaSenNodeExist()) return false;
  return SetQuaSenNode(isSurface || !plane_ ? dimSys.AddDimension(this, first, second, node_)
                                            : dimSys.AddDimension(this, first, second, plane_, node_));
}

std::string EqualDistanceConstraint::ToString() const {
  std::string text = "EqualDistanceConstraint  HS:";
  if (halfSpaces_.empty()) return text + " NULL";
  for (const DimSysHalfSpace halfSpace : halfSpaces_)
    text += halfSpace == DimSysHalfSpaceNotGiven ? " ?" : halfSpace == DimSysHalfSpacePositive ? " +" : " -";
  return text;
}

bool EqualDistanceConstraint::GetDType(DimSysDType& type) const {
  type = DimSysDTypeEqualDistance;
  return true;
}

// The first valid call makes room for both geometries, so a lookup can index the list whenever it
// is not empty.
bool EqualDistanceConstraint::SetHalfSpaceForGeom(int index, DimSysHalfSpace halfSpace) {
  if (index < 0 || index >= std::ssize(GetGNodes())) return false;
  halfSpaces_.resize(GetGNodes().size());
  halfSpaces_[index] = halfSpace;
  return true;
}

// The constraint's own geometries come first. The node's lines have fixed sides, positive for the
// first and negative for the second, whatever was set here.
DimSysHalfSpace EqualDistanceConstraint::GetHalfSpaceForGeom(const GeometryBase* geometry) const {
  const auto found = std::ranges::find(GetGNodes(), geometry);
  if (found != GetGNodes().end())
    return halfSpaces_.empty() ? DimSysHalfSpaceNotGiven : halfSpaces_[found - GetGNodes().begin()];
  if (!node_->GetSecondLine()) return DimSysHalfSpaceNotGiven;
  if (geometry == node_->GetFirstLine()) return DimSysHalfSpacePositive;
  return geometry == node_->GetSecondLine() ? DimSysHalfSpaceNegative : DimSysHalfSpaceNotGiven;
}

}  // namespace VOVERAD019

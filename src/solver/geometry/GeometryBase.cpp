/*
 * The common ground of the solver's geometries: adding a node to the library, answering false for
 * values that a kind lacks, comparing directions, and bringing a solved change into the node's own
 * frame. A kind overrides just the getters it can answer, and the comparisons here work through
 * those in assembly coordinates. An optional user extension is told of added nodes and asked for
 * supports and conditions.
 */
#include "solver/geometry/GeometryBase.h"

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"

namespace VOVERAD019 {
namespace {

// The first answer wins: direction, then normal, then axis. The assembly frame is asked for
// because two nodes may be kept in different parts.
bool GetAnyDirection(const GeometryBase* geometry, Dir& direction) {
  return geometry->GetDirection(direction, true) || geometry->GetNormal(direction, true) ||
         geometry->GetAxis(direction, true);
}

}  // namespace

GeometryBase::GeometryBase(DimSys& dimSys, const Xform* x, void* quaSenNode) : GNode(dimSys, quaSenNode) {
  SetXform(x);
}

GeometryBase::~GeometryBase() = default;

// Keeps a copy, so the caller's transform need not outlive the node. Null removes the placing.
void GeometryBase::SetXform(const Xform* x) { xform_ = x ? std::make_unique<const Xform>(*x) : nullptr; }

void GeometryBase::TellOfReplacement() const {
  // A node that is not in the library yet has given it nothing to read again.
  if (DoesQuaSenNodeExist()) GetDimSys().ReadAnew();
}

bool GeometryBase::AddToQuaSen() {
  // A repeated call adds nothing and only tells whether the library has the node.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  SetQuaSenNode(GetDimSys().AddGeometry(this));
  // The extension is told after the handle is set, so it can already use the node in the library.
  if (DimSysUserExtension* extension = GetDimSys().GetUserExtension()) extension->GeometryAdded(this);
  return DoesQuaSenNodeExist();
}

std::string GeometryBase::ToString() const { return "GeometryBase"; }

bool GeometryBase::AddSupports() {
  DimSysUserExtension* extension = GetDimSys().GetUserExtension();
  return !extension || extension->AddSupportsForGeometryBase(this);
}

bool GeometryBase::AddDirectConditions() {
  DimSysUserExtension* extension = GetDimSys().GetUserExtension();
  return !extension || extension->AddDirectConditionsForGeometryBase(this);
}

// From here on stand the answers of a kind without the value: false, or 0 for a tag, with the
// outputs untouched.
bool GeometryBase::GetLocation(Vec&, bool) const { return false; }

bool GeometryBase::GetDirection(Dir&, bool) const { return false; }

bool GeometryBase::GetAxis(Dir&, bool) const { return false; }

bool GeometryBase::GetNormal(Dir&, bool) const { return false; }

bool GeometryBase::GetRadius(double&) const { return false; }

bool GeometryBase::GetMinorRadius(double&) const { return false; }

bool GeometryBase::GetConeData(Vec&, Dir&, double&, double&, bool) const { return false; }

bool GeometryBase::GetTorusData(Vec&, Dir&, double&, double&, bool) const { return false; }

bool GeometryBase::GetEllipseData(Vec&, Dir&, Dir&, double&, double&, bool) const { return false; }

bool GeometryBase::GetBcurveData(DimSysBcurveData&, bool) const { return false; }

bool GeometryBase::GetConicData(DimSysConicData&, bool) const { return false; }

bool GeometryBase::GetOffsetCurveData(GeometryBase**, double*, DimSysOffsetCurveSide*, EntityClass*) const {
  return false;
}

bool GeometryBase::GetParameterForPosition(const Vec&, double&, double&) const { return false; }

int GeometryBase::GetFrustumGeomTag() const { return 0; }

bool GeometryBase::GetAllowCircleInversion() const { return false; }

bool GeometryBase::SetBaseGeometry(GeometryBase*) { return false; }

// A plane gives its normal, so a line along (0, 0, 1) is parallel here to a plane with normal (0,
// 0, 1), though it stands upright on it. False also when either has no direction, so it does not
// prove that the two are at an angle.
bool GeometryBase::IsParallel(const GeometryBase* other) const {
  Dir a, b;
  return GetAnyDirection(this, a) && GetAnyDirection(other, b) && AreDirsParallel(a, b);
}

bool GeometryBase::IsPerpendicular(const GeometryBase* other) const {
  Dir a, b;
  return GetAnyDirection(this, a) && GetAnyDirection(other, b) && AreDirsPerpendicular(a, b);
}

// The change comes in assembly terms. It is turned into the part's frame by placing the value,
// applying the change and undoing the placing. For a part turned by 90 degrees about z, a shift of
// (1, 0, 0) in the assembly becomes (0, -1, 0) in the part. The size changes need no such step and
// are passed on as they come.
bool GeometryBase::EnquireOwnChange(Xform& change, double& firstSizeChange, double& secondSizeChange) const {
  if (!DoesQuaSenNodeExist() || !GetDimSys().GetTransform(this, change, &firstSizeChange, &secondSizeChange))
    return false;
  // The library moves things in the assembly.
  if (xform_) change = Xform(xform_->Inverse(), Xform(change, *xform_));
  return true;
}

}  // namespace VOVERAD019

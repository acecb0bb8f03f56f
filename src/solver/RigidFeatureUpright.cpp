// The frame that keeps a rigid feature upright on the face under it.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/geometry/CSysAttribData.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/dimsys/EqualParameterConstraint.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// It shares the origin of the feature's own frame.
bool RigidFeatureCSys::ConstructNCS() {
  // The own frame must have been built before, if the feature has one. Its origin is reused, so
  // that both frames meet in one node.
  const RigidFeatureCSys* const own = feature_.GetRigidFeatureFCS();
  Vec position;
  if (own) origin_ = own->origin_;
  const bool isKnown = origin_ && origin_->GetLocation(position, true);
  Dir along = GetXAxisDir(), upright = GetZAxisDir();
  // The directions and the under are settled before any node is made, so a failure leaves no lines
  // or planes in the solver.
  Geometry* const under = GetUnder() && FindPlacement(position, isKnown, along, upright) ? GetUnderGeometry() : nullptr;
  if (!under) return false;

  DimSys& dimSys = solver_.GetDimSys();
  // Only the first and the third line are made; the second stays null, and this frame has no Y
  // axis.
  lines_[0] = GLine::Create(dimSys, position, along);
  lines_[2] = GLine::Create(dimSys, position, upright);
  // A pivot is needed when there is no own frame, or when that frame is rigid to this one. In the
  // second case the origin stays the node of the own frame and the pivot is a separate point at
  // the same place.
  if (!own || own->constrainingType_ == QOR::CoordinateSystemConstrainingTypeRigidToNCS) {
    pivot_ = GPoint::Create(dimSys, position);
    pivot_->SetIsPivot();  // the feature does not slide along its under only because that turns
    pivot_->AddToQuaSen();
    if (!origin_) origin_ = pivot_;
  }
  const EntityClass surface = BXUtils().EntityGetGeometryClass(GetUnder());
  const bool isSimple = surface == EntityClass::Plane || surface == EntityClass::Cylinder;
  // The plane is also needed over a plane or a cylinder when the solver works with another surface
  // in its place. Whether it exists later decides how the frame is tied.
  if (!isSimple || !IsOnOwnSurface(*under)) tangentPlane_ = GPlane::Create(dimSys, position, upright);
  return true;
}

// A direction in the face, and the face's normal at the position. False for a surface that nothing can stand on.
bool RigidFeatureCSys::FindPlacement(Vec& position, bool isKnown, Dir& along, Dir& upright) const {
  BXUtils kernel;
  GeometryDefinition surface;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(GetUnder(), surface);
  // A known origin wins over the model: the position is computed only when the origin gave none.
  const bool isFound = isKnown || ComputePosition(interaction_, GetUnder(), GetFeatureTag(), position);
  if (kind == EntityClass::Plane) {
    // On a plane, and likewise on a cylinder, a position that cannot be found is no failure,
    // because a point of the surface itself serves.
    if (!isFound) position = surface.position;
    upright = surface.axis;
    along = surface.refDirection;
    return true;
  }
  if (kind == EntityClass::Cylinder) {
    if (!isFound) position = surface.position + surface.refDirection * surface.radius;
    // The normal of a cylinder is the direction from the foot on the axis to the position, so it
    // turns with the position around the axis, while the other direction stays along the axis.
    upright = Dir(position - ProjectPointOnLine(position, surface.position, surface.axis));
    along = surface.axis;
    return true;
  }
  if (!CSysAttribData::IsGeneralSurfaceUnderType(kernel.EntityGetGeometryClass(GetUnder()))) return false;
  kernel.FaceEvaluateAtPosition(GetUnder(), position, &upright, &along);
  return true;
}

// Runs after ConstructNCS, whose lines it uses unchecked. Bonds are gathered first and join the
// solver only after the lines, pivot and plane that they refer to.
bool RigidFeatureCSys::ConstructNCSGeometry() {
  Geometry* const under = GetUnderGeometry();
  if (!under) return false;
  std::vector<TypedBond*> bonds;
  const EntityClass surface = BXUtils().EntityGetGeometryClass(GetUnder());
  // The plane is asked about before the class of the face, because a planar or cylindrical face
  // can have one too.
  if (tangentPlane_) {
    TieToSurface(*under, bonds);
  } else if (surface == EntityClass::Plane) {
    TieToPlane(*under, bonds);
  } else if (surface != EntityClass::Cylinder || !TieToCylinder(*under, bonds)) {
    return false;
  }

  GLine *const along = lines_[0], *const upright = lines_[2];
  // When the pivot is the origin, it shares a rigid set with the lines and needs no bonds. Any
  // other origin has to be held on both lines.
  if (origin_ != pivot_) {
    for (GLine* const line : {along, upright}) {
      bonds.push_back(TypedBond::Create(solver_.GetDimSys(), DimSysDTypeCoincident, {line, origin_}));
    }
  }
  std::vector<GeometryBase*> members = {along, upright};
  if (pivot_) members.push_back(pivot_);
  if (tangentPlane_) members.push_back(tangentPlane_);
  for (GeometryBase* const member : members) member->AddToQuaSen();
  for (TypedBond* const bond : bonds) {
    // A bond that could not be made is left as null in the list and skipped here.
    if (bond) bond->AddToQuaSen();
  }

  // The feature's own frame moves with this one only when it is rigid to it.
  const RigidFeatureCSys* const own = feature_.GetRigidFeatureFCS();
  Set* set = nullptr;
  if (!own) {
    set = GetOrMakeSet();
  } else if (own->constrainingType_ == QOR::CoordinateSystemConstrainingTypeRigidToNCS) {
    set = own->GetCSysSet();
  }
  // A fresh set leaves this frame free to move apart from the feature's own. It is also the
  // fallback when the own frame has no set.
  if (!set) set = Set::Create(solver_.GetDimSys(), true, false);
  for (GeometryBase* const member : members) {
    if (member->DoesQuaSenNodeExist()) solver_.UnionGeometryWithSet(set, member);
  }
  return true;
}

void RigidFeatureCSys::TieToPlane(Geometry& under, std::vector<TypedBond*>& bonds) {
  // This keeps the first line in the plane, but the frame could still tilt about that line. The
  // second bond takes that tilt away.
  bonds.push_back(MakeBondToUnder(DimSysDTypeCoincident, lines_[0], under));
  bonds.push_back(MakeBondToUnder(DimSysDTypeParallel, lines_[2], under));
}

// The upright line meets the axis.
bool RigidFeatureCSys::TieToCylinder(Geometry& under, std::vector<TypedBond*>& bonds) {
  GeometryBase* const axis = GetOrMakeAxis(under);
  // The axis is fetched before any bond is added, so a failure leaves the list as it was.
  if (!axis) return false;
  bonds.push_back(MakeBondToUnder(DimSysDTypeCoincident, lines_[0], under));
  // With the first line on the surface the frame could still turn about it. Distance 0 from the
  // axis makes the upright line point along a radius.
  bonds.push_back(TypedBond::Create(solver_.GetDimSys(), DimSysDTypeDistance, {lines_[2], axis}, 0));
  return true;
}

// Only the first algorithm shares one axis among all that ask for it.
GeometryBase* RigidFeatureCSys::GetOrMakeAxis(Geometry& cylinder) const {
  if (solver_.GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1) {
    std::vector<GeometryBase*> axes;
    const bool isMade = solver_.GetOrMakeConstructionGeometry(GeometrySubtype::Axis, {GetUnder(), nullptr}, axes);
    return isMade && axes.size() == 1 ? axes.front() : nullptr;
  }
  Vec position;
  Dir direction;
  if (!cylinder.GetLocation(position, false) || !cylinder.GetAxis(direction, false)) return nullptr;
  // Other algorithms get a new line for each call. It is not among the frame's members, so it
  // joins the solver here, and the concentric bond keeps it on the cylinder.
  GLine* const axis = GLine::Create(solver_.GetDimSys(), position, direction, cylinder.GetXform());
  axis->AddToQuaSen();
  if (TypedBond* const bond = MakeBondToUnder(DimSysDTypeConcentric, axis, cylinder)) bond->AddToQuaSen();
  return axis;
}

// A plane touches the surface where the origin lies.
void RigidFeatureCSys::TieToSurface(Geometry& under, std::vector<TypedBond*>& bonds) {
  const RigidFeatureCSys* const own = feature_.GetRigidFeatureFCS();
  if (own) underCoincidence_ = own->underCoincidence_;
  CreateUnderCoincidence();
  // The solver's geometry is asked, not the face, since the two can differ in class. On a plane
  // there is no point of contact to track, so coincidence is enough.
  if (BXUtils().EntityGetGeometryClass(under.GetFrustumGeomTag()) == EntityClass::Plane) {
    bonds.push_back(MakeBondToUnder(DimSysDTypeCoincident, tangentPlane_, under));
    return;
  }
  TypedBond* const tangent = MakeBondToUnder(DimSysDTypeTangent, tangentPlane_, under);
  if (!tangent || !underCoincidence_) return;
  double u = 0, v = 0;
  // The tangency starts from the surface parameters of the coincidence, so that both begin at the
  // same spot.
  if (underCoincidence_->GetHelpParams(&under, &u, &v)) tangent->SetHelpParams(1, u, v, false);
  bonds.push_back(tangent);
  // Tangency alone would let the plane touch the surface anywhere. Equal parameters hold the point
  // of contact where the coincidence is.
  bonds.push_back(EqualParameterConstraint::Create(solver_.GetDimSys(), &under, underCoincidence_, tangent));
}

}  // namespace VOVERAD019

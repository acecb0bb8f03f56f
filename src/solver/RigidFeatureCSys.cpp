/*
 * Puts the coordinate frame of a rigid feature into the solver, as an origin and the axes that are
 * given. The feature's own frame comes either from a coordinate system that exists in the
 * interaction or from an attribute, and its origin is then bonded to the face under the feature.
 * Whether system_ is set tells the two cases apart later, when axes or the attribute are asked
 * for. The second kind of frame is built in two steps, and a factory returns null as soon as a
 * step fails.
 */
#include "solver/RigidFeatureCSys.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

std::unique_ptr<RigidFeatureCSys> RigidFeatureCSys::CreateRigidFeatureFCS(Interaction& interaction, Solver& solver,
                                                                          SolverRigidFeature& feature,
                                                                          CoordinateSystem* system) {
  std::unique_ptr<RigidFeatureCSys> made(new RigidFeatureCSys(interaction, solver, feature));
  return made->ConstructFCS(system) ? std::move(made) : nullptr;
}

std::unique_ptr<RigidFeatureCSys> RigidFeatureCSys::CreateRigidFeatureNCS(Interaction& interaction, Solver& solver,
                                                                          SolverRigidFeature& feature) {
  std::unique_ptr<RigidFeatureCSys> made(new RigidFeatureCSys(interaction, solver, feature));
  // The geometry is made only once ConstructNCS has succeeded.
  return made->ConstructNCS() && made->ConstructNCSGeometry() ? std::move(made) : nullptr;
}

RigidFeatureCSys::RigidFeatureCSys(Interaction& interaction, Solver& solver, SolverRigidFeature& feature)
    : interaction_(interaction), solver_(solver), feature_(feature) {}

bool RigidFeatureCSys::ConstructFCS(CoordinateSystem* system) {
  // The attribute is searched for only when no system is given; ReadAttribute depends on it.
  if (!system) attribute_ = CoordinateSystem::FindCSysAttrib(&interaction_, GetFeatureTag());
  // Without a face under the feature nothing is made at all.
  if (!GetUnder() || !(system ? UseCoordinateSystem(*system) : ReadAttribute())) return false;
  // The outcome is not asked for, so a frame without this bond still counts as constructed.
  CreateUnderCoincidence();
  return true;
}

// Its own geometry takes part in the solve. Axes are there only where they are locked.
bool RigidFeatureCSys::UseCoordinateSystem(CoordinateSystem& system) {
  const auto add = [this](Reference* reference) {
    GeometryBase* const geometry = reference ? solver_.GetOrMakeGeometry(reference) : nullptr;
    if (geometry) geometry->AddToQuaSen();
    return geometry;
  };
  origin_ = add(system.GetOrigin());
  if (!origin_) return false;
  // Z and X are enough, since the third axis is square to both. A missing one does not fail the
  // frame, unlike a missing origin.
  if (system.GetConstrainingType() == QOR::CoordinateSystemConstrainingTypeAxisLocking) {
    add(system.GetZAxis());
    add(system.GetXAxis());
  }
  // Set only after the origin is there, so a failed attempt does not leave the frame pointing to a
  // system.
  system_ = &system;
  constrainingType_ = system.GetConstrainingType();
  return true;
}

bool RigidFeatureCSys::ReadAttribute() {
  CSysAttribData data(attribute_);
  // The order matters: the data is read only if there is an attribute, and checked against the
  // face only once read. Nothing has been created in the solver up to here.
  if (!attribute_ || !data.ReadAttributeData() || !data.ValidateData(GetUnder())) return false;
  DimSys& dimSys = solver_.GetDimSys();
  Set* const set = GetOrMakeSet();
  // Origin and axes go into the same set, so that they move as one body.
  const auto add = [&](GeometryBase* geometry) {
    geometry->AddToQuaSen();
    solver_.UnionGeometryWithSet(set, geometry);
  };
  origin_ = GPoint::Create(dimSys, data.origin);
  add(origin_);
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    // An axis that the attribute does not give gets no line, and GetAxis has nothing to return for
    // it.
    if (!data.axes[i].isSet) continue;
    lines_[i] = GLine::Create(dimSys, data.origin, Dir(data.axes[i].direction));
    add(lines_[i]);
  }
  constrainingType_ = data.constrainingType;
  return true;
}

// That of the feature, if it has one.
Set* RigidFeatureCSys::GetOrMakeSet() const {
  // Null asks for the set outside instances. Sharing it makes the frame move with the feature; a
  // new set is made if there is no group or the group has no such set.
  const EntityGroup* const group = feature_.GetEntityGroup();
  Set* const own = group ? group->GetBodyLevelSet(nullptr) : nullptr;
  return own ? own : Set::Create(solver_.GetDimSys(), true, false);
}

// Axes count from 1 in the order X, Y, Z, so 2 is Y and reads index 1. Other numbers give null.
// With a system, an axis can also be null because it has no reference or no geometry.
GeometryBase* RigidFeatureCSys::GetAxis(int axis) const {
  if (axis < 1 || axis > 3) return nullptr;
  if (!system_) return lines_[axis - 1];
  Reference* const references[] = {system_->GetXAxis(), system_->GetYAxis(), system_->GetZAxis()};
  return references[axis - 1] ? solver_.FindGeometry(references[axis - 1], false) : nullptr;
}

// Lines exist only for a frame read from an attribute, where they share the set of the origin, so
// the first one will do. With a system the answer is the set of the origin.
Set* RigidFeatureCSys::GetCSysSet() const {
  for (const GLine* const line : lines_) {
    if (line) return line->GetSet();
  }
  return origin_ ? origin_->GetSet() : nullptr;
}

int RigidFeatureCSys::GetFeatureTag() const { return feature_.GetFeature(); }
int RigidFeatureCSys::GetUnder() const { return feature_.GetUnder(); }
int RigidFeatureCSys::GetAttrib() const { return system_ ? system_->GetAttrib() : attribute_; }

// How a frame holds to the face under it.

Geometry* RigidFeatureCSys::GetUnderGeometry() const {
  Geometry* const geometry = solver_.GetOrMakeGeometry(RefDefPair{GetUnder(), nullptr}, true, true);
  if (geometry) geometry->AddToQuaSen();
  return geometry;
}

// Compares the surface that the kernel gives for the face with the one that the solver's geometry
// was made from.
bool RigidFeatureCSys::IsOnOwnSurface(const Geometry& under) const {
  return BXUtils().EntityGetGeometry(GetUnder()) == under.GetFrustumGeomTag();
}

// The feature follows its under, never the other way round.
TypedBond* RigidFeatureCSys::MakeBondToUnder(DimSysDType type, GeometryBase* own, Geometry& under) const {
  // Not yet added to the library, so that the caller can still set parameters on the bond.
  TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), type, {own, &under});
  if (bond) bond->SetCannotDriveGNode(&under);
  return bond;
}

void RigidFeatureCSys::CreateUnderCoincidence() {
  // Does nothing if the bond is already there or the frame has no origin, so a second call does
  // not make a second bond.
  Geometry* const under = underCoincidence_ || !origin_ ? nullptr : GetUnderGeometry();
  if (!under) return;
  underCoincidence_ = MakeBondToUnder(DimSysDTypeCoincident, origin_, *under);
  if (!underCoincidence_) return;
  BXUtils kernel;
  const int surface = under->GetFrustumGeomTag();
  // On a general surface the solver gets a starting point for the contact: the parameters of the
  // origin on that surface, or 0, 0 if they cannot be found. Index 1 is the face, as the second
  // geometry of the bond.
  if (CSysAttribData::IsGeneralSurfaceUnderType(kernel.EntityGetGeometryClass(surface))) {
    Vec position;
    origin_->GetLocation(position, true);
    double u = 0, v = 0;
    if (!kernel.EntityParameteriseVector(surface, position, &u, &v, true)) u = v = 0;
    underCoincidence_->SetHelpParams(1, u, v, false);
  }
  // Comes after the help parameters so that the bond enters the library with them.
  underCoincidence_->AddToQuaSen();
}

}  // namespace VOVERAD019

/*
 * Puts a plate into the solver from thickness faces that were found beforehand. The layers are
 * constrained first where the plate needs it, then rigid faces join the plate's rigid groups and
 * the others are bonded upright or at an angle to the layer node. A fixed plate is pinned by its
 * layer and two construction planes in its own set.
 */
#include "solver/sheetmetal/Plate1.h"

#include "interaction/Reference.h"
#include "sheetmetal/PlateFoundData.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

Plate1::~Plate1() = default;

// A plate that was only reached through a thickness face stays as it is, unless its thickness changes.
bool Plate1::AddToSolver(const PlateFoundData& found, bool isFixed) {
  if (found.wasFoundViaLayerFace || IsInThicknessEdit()) {
    if (!ConstrainLayers()) return false;
    if (isFixed) MakeFixedConstruction();
    // With no thickness faces to add, success means that the layers have a rigid group.
    if (found.rigidThicknessFaces.empty() && found.otherThicknessFaces.empty()) return rigidGroup_ != nullptr;
  }
  AddFoundThicknessFaces(found);
  return true;
}

void Plate1::AddFoundThicknessFaces(const PlateFoundData& found) {
  if (!found.rigidThicknessFaces.empty()) MakeRigidGroups(found.rigidThicknessFaces);
  rigidThicknessFaces_.insert(found.rigidThicknessFaces.begin(), found.rigidThicknessFaces.end());
  for (const int face : found.otherThicknessFaces) AddThicknessFace(face);
  uprightThicknessFaces_.insert(found.otherThicknessFaces.begin(), found.otherThicknessFaces.end());
}

bool Plate1::AddThicknessFace(int face) {
  GeometryBase* const layer = GetOrCreateLayerGNode();
  GeometryBase* geometry = solver_.GetOrMakeGeometry(RefDefPair{face, nullptr}, true, false);
  if (!layer || !geometry) return false;
  geometry->AddToQuaSen();
  LetTurnWithLayer(face, *geometry);
  DimSysGType kind{};
  geometry->GetGType(kind);
  // For a layer with normal (0,0,1), a side plane with normal (1,0,0) is perpendicular, while a
  // hole with axis (0,0,1) is parallel. Any other surface is replaced by a line along the layer
  // normal, which is parallel too.
  DimSysDType type = DimSysDTypePerpendicular;
  if (kind == DimSysGTypeCylinder) {
    type = DimSysDTypeParallel;
  } else if (kind != DimSysGTypePlane) {
    if (GeometryBase* const line = MakeUprightLine(face, *geometry)) {
      geometry = line;
      type = DimSysDTypeParallel;
    }
  }
  // Measured on the replacement line if there is one. A lean overrides the type chosen above and
  // becomes the value of an angle bond.
  const std::optional<double> lean = FindLean(*geometry);
  TypedBond::Add(lean ? DimSysDTypeAngle : type, {geometry, layer}, lean.value_or(0));
  return true;
}

GeometryBase* Plate1::MakeUprightLine(int face, GeometryBase& surface) {
  Set* set = surface.GetSet();
  if (!set) {
    const EntityGroup* const group = solver_.MakeRigidEntityGroup(std::vector{face}, nullptr);
    set = group ? group->GetBodyLevelSet(nullptr) : nullptr;
  }
  Vec position;
  Dir normal;
  // layer_ is used without a check here, so the layer node has to be made first, as
  // AddThicknessFace does.
  if (!set || !layer_->GetLocation(position, true) || !layer_->GetNormal(normal, true)) return nullptr;
  GeometryBase* const point = KeepConstruction(GPoint::Create(GetDimSys(), position), set);
  TypedBond::Add(DimSysDTypeCoincident, {point, layer_});
  return KeepConstruction(GLine::Create(GetDimSys(), position, normal), set);
}

GeometryBase* Plate1::FindThicknessFaceGeometry(int face) const {
  return solver_.FindGeometry(RefDefPair{face, nullptr}, false);
}

// With the layer two planes upright on it hold the plate.
void Plate1::MakeFixedConstruction() {
  GeometryBase* const layer = GetOrCreateLayerGNode();
  Vec position;
  Dir normal;
  if (!GetSet() || !layer || !layer->GetLocation(position, true) || !layer->GetNormal(normal, true)) return;
  Dir directions[2];
  // For a normal of (0,0,1) both directions lie in the XY plane. Three planes at right angles
  // leave the plate no shift and no turn.
  GetOrthonormalFrame(normal, directions[0], directions[1]);
  for (const Dir& direction : directions) {
    KeepConstruction(GPlane::Create(GetDimSys(), position, direction), GetSet())->Fix(true);
  }
  layer->Fix(true);
}

}  // namespace VOVERAD019

/*
 * Passes free-form curves and surfaces to the dimension solver as records and takes the solved
 * curves back. On the way in, a definition comes from the known substitute values or else from the
 * kernel, is placed in the global frame, and is completed with point nodes and derivative
 * conditions from the user curve data. On the way back, UpdateCurveFromQuaSen overwrites a shape
 * that must already hold a B-curve or a conic, as FillSubstituteCurve makes it, and returns it to
 * the geometry's own frame. User curve data has to be set before a record is built, because it
 * decides which points and conditions go in.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/GeometryData.h"
#include "solver/geometry/SubstituteGeomProperties.h"

// Curves and surfaces that the library gets as a record.

namespace VOVERAD019 {

bool Geometry::AddToQuaSen() {
  // With a node in place, or the flag refused, nothing is added and the answer is only whether
  // there is a node. Repeated calls are therefore harmless.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  const EntityClass entityClass =
      Known().entityClass ? *Known().entityClass : BXUtils().EntityGetClass(GetFrustumGeomTag());
  SetQuaSenNode(AddByClass(entityClass));
  // The extension hears of the geometry only after the node is stored, so it can already look it
  // up.
  if (DimSysUserExtension* extension = GetDimSys().GetUserExtension()) extension->GeometryAdded(this);
  return DoesQuaSenNodeExist();
}

// Null means that the record could not be read or the solver gave no node. The status is not
// passed on.
void* Geometry::AddByClass(EntityClass entityClass) {
  DimSys& dimSys = GetDimSys();
  DimSysBsStatus status;
  // This has to run before the record is built: the user curve data that an extension may set
  // decides about interpolation points, point nodes and smoothness.
  const auto collectCurveData = [&] {
    if (DimSysUserExtension* extension = dimSys.GetUserExtension()) extension->CollectAdditionalCurveData(this);
  };
  switch (entityClass) {
    case EntityClass::Bsurface: {
      DimSysBsSurfaceData data;
      return GetBsurfaceData(data) ? dimSys.AddSplineSurface(this, data, status) : nullptr;
    }
    case EntityClass::Bcurve: {
      collectCurveData();
      DimSysBcurveData data;
      return GetBcurveData(data, true) ? dimSys.AddSpline(this, data, status) : nullptr;
    }
    case EntityClass::Conic: {
      collectCurveData();
      DimSysConicData data;
      return GetConicData(data, true) ? dimSys.AddConic(this, data, status) : nullptr;
    }
    case EntityClass::OffsetCurve:
      if (!base_) return nullptr;
      // The offset curve refers to its base in the solver, so the base is added first. If it is
      // there already, the call does nothing more.
      base_->AddToQuaSen();
      return dimSys.AddOffsetCurve(this, base_);
    default:
      return dimSys.AddGeometry(this);
  }
}

// Only B-curves and conics have their record sent again. For other classes there is nothing to do
// here, which counts as success.
bool Geometry::UpdateInQuaSen() {
  const EntityClass entityClass = BXUtils().EntityGetClass(GetFrustumGeomTag());
  if (entityClass == EntityClass::Bcurve) {
    DimSysBcurveData data;
    return GetBcurveData(data, true) && GetDimSys().UpdateSpline(this, data) == DimSysBsStatusSuccess;
  }
  if (entityClass == EntityClass::Conic) {
    DimSysConicData data;
    return GetConicData(data, true) && GetDimSys().UpdateConic(this, data) == DimSysBsStatusSuccess;
  }
  return true;
}

// B-curves.

bool Geometry::GetBcurveDef(BcurveDef& definition) const {
  if (Known().bcurve) {
    definition = *Known().bcurve;
    return true;
  }
  // No instance is given, so the definition comes in the geometry's own frame. Callers that want
  // it in the assembly apply the transform themselves.
  const GeometryData data({GetFrustumGeomTag(), nullptr});
  if (!data.GetBcurveDef()) return false;
  definition = *data.GetBcurveDef();
  return true;
}

// The steps build on each other: the definition is placed, turned into a record, stripped of
// points that don't drive it, linked to nodes, and only then given its missing conditions.
bool Geometry::GetBcurveData(DimSysBcurveData& data, bool global) const {
  BcurveDef definition;
  if (!GetBcurveDef(definition)) return false;
  if (global && GetXform()) definition.Transform(*GetXform());
  data = DimSysBcurveData(definition);
  // The points that the curve was drawn through follow its shape, unless they drive it.
  if (!HasUserCurveInterpolationPoints()) {
    data.interpolationPoints.clear();
    data.interpolationParameters.clear();
  }
  if (userCurveData_) LinkPointNodes(data);
  CompleteConditions(definition, global, data);
  return true;
}

// Points without a node of their own get one, too: the curve follows its neighbours with these.
void Geometry::LinkPointNodes(DimSysBcurveData& data) const {
  // Nodes go to one set of points only, and control points win when both sets have geometry.
  if (!userCurveData_->GetControlPointGeoms().empty()) {
    data.controlPointNodes = GetOrMakePointNodes(data.controlPoints);
  } else if (!userCurveData_->GetInterpolationPointGeoms().empty()) {
    data.interpolationPointNodes = GetOrMakePointNodes(data.interpolationPoints);
  }
}

// The result runs parallel to the points, node i for point i. With four points and nodes for the
// first and last, two are made and four returned. New nodes are stored in the user curve data, so
// the next call finds them instead of making more. That data must exist, which both callers check.
std::vector<GeometryBase*> Geometry::GetOrMakePointNodes(const std::vector<Vec>& points) const {
  std::vector<GeometryBase*> nodes;
  for (int index = 0; index < std::ssize(points); ++index) {
    GeometryBase* node = userCurveData_->GetPointGeomForIndex(index);
    if (!node) {
      node = GPoint::Create(GetDimSys(), points[index]);
      // The node enters the solver here, before the curve whose record refers to it.
      node->AddToQuaSen();
      userCurveData_->AddPointGeom(index, node);
    }
    nodes.push_back(node);
  }
  return nodes;
}

// Conditions without a direction or a magnitude, and points that must stay smooth, get those of the curve as it is.
void Geometry::CompleteConditions(const BcurveDef& definition, bool global, DimSysBcurveData& data) const {
  std::set<int> withoutDirection, withoutMagnitude, smooth, curved;
  std::map<int, double> parameters;
  definition.GetIncompleteDerivativeConditions(withoutDirection, withoutMagnitude, &parameters);
  if (userCurveData_) {
    curved = userCurveData_->GetG2ConstrainedIndices();
    smooth = userCurveData_->GetG1ConstrainedIndices();
    // Equal curvature includes an equal tangent, so curved points join the smooth ones: smooth {0}
    // and curved {3} give smooth {0, 3}.
    smooth.insert(curved.begin(), curved.end());
    definition.GetConditionParameters(smooth, parameters);
  }
  BXUtils kernel;
  for (const auto& [index, parameter] : parameters) {
    const bool isCurved = curved.contains(index), isSmooth = smooth.contains(index);
    std::vector<Vec> values;
    // The values are the position, then the first and, for curved points only, the second
    // derivative. A point that can't be evaluated is skipped and its conditions stay as they were.
    if (!kernel.CurveEvaluate(GetFrustumGeomTag(), parameter, isCurved ? 2 : 1, values)) continue;
    // The kernel curve is in its own frame while the record may be global. Derivatives are
    // vectors, so they are rotated but not shifted.
    const auto placed = [&](const Vec& v) { return global && GetXform() ? GetXform()->rotation * v : v; };
    const Vec tangent = placed(values[1]);
    // Smooth points get both parts even where the definition had its own, while others get only
    // what is missing. A tangent of (0, 3, 4) gives the direction (0, 0.6, 0.8) and the magnitude
    // 5.
    if (isSmooth || withoutDirection.contains(index)) data.firstDerivativeDirections[index] = {Dir(tangent)};
    if (isSmooth || withoutMagnitude.contains(index)) data.firstDerivativeMagnitudes[index] = {tangent.Length()};
    if (isCurved) data.secondDerivatives[index] = {placed(values[2])};
  }
}

bool Geometry::TestGetBcurveData(BcurveDef& definition) const { return GetBcurveDef(definition); }

// Conics.

bool Geometry::GetConicPoints(std::vector<Vec>& points, double& rho) const {
  // A known conic replaces the kernel's altogether. Without one, a known rho still overrides the
  // kernel's, while the points remain the kernel's.
  if (Known().conic) {
    points = Known().conic->GetPoints();
    rho = Known().conic->GetRho();
    return !points.empty();
  }
  if (!BXUtils().ConicGetData(GetFrustumGeomTag(), points, rho)) return false;
  if (Known().rho) rho = *Known().rho;
  return true;
}

bool Geometry::GetConicData(DimSysConicData& data, bool global) const {
  data = {};
  if (!GetConicPoints(data.points, data.rho)) return false;
  for (Vec& point : data.points) point = Placed(point, global);
  if (!userCurveData_) return true;

  // The points are already placed, so nodes made for them start in the same frame as the record.
  data.pointNodes = GetOrMakePointNodes(data.points);
  if (userCurveData_->IsRhoChangeable()) data.rhoMode = DimSysConicData::RhoChangeable;
  return true;
}

bool Geometry::TestGetConicData(ConicDef& definition) const {
  std::vector<Vec> points;
  double rho = 0;
  // The definition is set only when the points could be read. They stay in the geometry's own
  // frame.
  return GetConicPoints(points, rho) && (definition.Set(points, rho), true);
}

// Offset curves and B-surfaces.

bool Geometry::GetOffsetCurveData(GeometryBase** base, double* offset, DimSysOffsetCurveSide* side,
                                  EntityClass* entityClass) const {
  // Each output may be null. The result tells whether the ultimate base was found, and offset,
  // side and base are written before that is known, so they can be filled even when it is false.
  BXUtils kernel;
  const int curve = GetFrustumGeomTag();
  if (!curve || !kernel.EntityIsLabelledOffsetCurve(curve)) return false;
  SubstituteGeomProperties::Offset from;
  if (Known().offset) {
    from = *Known().offset;
  } else {
    OffsetCurveData data;
    if (!kernel.EntityGetOffsetCurveData(curve, data)) return false;
    from = {data.distance, data.side ? DimSysOffsetCurveSideSecond : DimSysOffsetCurveSideFirst};
  }
  if (offset) *offset = from.distance;
  if (side) *side = from.side;
  if (base) *base = base_;
  int baseEntity = 0;
  const bool isFound = kernel.OffsetCurveGetUltimateBase(curve, baseEntity) && baseEntity;
  if (entityClass) *entityClass = isFound ? kernel.EntityGetGeometryClass(baseEntity) : EntityClass::None;
  return isFound;
}

bool Geometry::GetBsurfaceData(DimSysBsSurfaceData& data) const {
  BsurfDef definition;
  if (!BXUtils().BsurfAsk(GetFrustumGeomTag(), definition)) return false;
  data.degreeU = definition.uDegree;
  data.degreeV = definition.vDegree;
  data.knotsU = definition.uKnots;
  data.knotsV = definition.vKnots;
  data.countU = definition.uCount;
  data.countV = definition.vCount;
  data.controlPoints = definition.controlPoints;
  // The solver gets surfaces in the global frame, so there is no choice of frame as there is for
  // curves.
  for (Vec& point : data.controlPoints) point = Placed(point, true);
  data.weights = definition.weights;
  // Only a weight other than exactly 1 makes the surface rational: {1, 1, 0.5} does, while {1, 1,
  // 1} or an empty list does not.
  data.isRational = !std::ranges::all_of(data.weights, [](double weight) { return weight == 1; });
  return true;
}

// The solved shape.

bool Geometry::FillSubstituteCurve(DimSysGType type, SubstituteGeomProperties& shape) const {
  // A type other than these three leaves the shape alone and still succeeds. False means that the
  // curve's definition could not be read.
  if (type == DimSysGTypeSplineCurve) {
    BcurveDef definition;
    if (!GetBcurveDef(definition)) return false;
    shape.bcurve = definition;
    shape.entityClass = EntityClass::Bcurve;
  } else if (type == DimSysGTypeConic) {
    ConicDef definition;
    if (!TestGetConicData(definition)) return false;
    shape.conic = definition;
    shape.entityClass = EntityClass::Conic;
  } else if (type == DimSysGTypeOffsetCurve) {
    SubstituteGeomProperties::Offset from;
    if (!GetOffsetCurveData(nullptr, &from.distance, &from.side, nullptr)) return false;
    shape.offset = from;
  }
  return true;
}

void Geometry::UpdateCurveFromQuaSen(SubstituteGeomProperties& shape) const {
  if (!DoesQuaSenNodeExist() || (!shape.bcurve && !shape.conic)) return;
  // The solver works in the global frame and the shape in the geometry's own, so results go
  // through the inverse. Without a transform both are the identity.
  const Xform there = GetXform() ? *GetXform() : Xform(), back = there.Inverse();
  if (shape.bcurve) {
    DimSysBcurveData data;
    if (GetDimSys().GetSplineData(this, data) != DimSysBsStatusSuccess) return;
    // The shape goes to the global frame before the solver's values are written into it, so that
    // the parts they don't replace are in the same frame when all of it is moved back. A failed
    // read returns before this and leaves the shape untouched.
    shape.bcurve->Transform(there);  // also what the library is silent about
    data.ToBXBcurveData(*shape.bcurve, false);
    shape.bcurve->Transform(back);
  }
  if (shape.conic) {
    DimSysConicData data;
    if (GetDimSys().GetConicData(this, data) != DimSysBsStatusSuccess) return;
    // Points and rho both come from the solver, so the old conic needs no trip to the global
    // frame.
    for (Vec& point : data.points) point = back * point;
    shape.conic->Set(data.points, data.rho);
  }
}

// The geometry owns its own copy, which replaces an earlier one together with the point nodes
// recorded there.
void Geometry::SetUserCurveData(const DimSysUserCurveData& data) {
  userCurveData_ = std::make_unique<DimSysUserCurveData>(data);
}

bool Geometry::HasUserCurveControlPoints() const {
  return userCurveData_ && !userCurveData_->GetControlPoints().empty();
}

// GetBcurveData keeps the interpolation points in the record only when this is true. No user data
// counts as no points.
bool Geometry::HasUserCurveInterpolationPoints() const {
  return userCurveData_ && !userCurveData_->GetInterpolationPoints().empty();
}

}  // namespace VOVERAD019

// Geometry that the solver makes for itself, and what a geometry stands for.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/GeometricFindOptions.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GBcurve.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCone.h"
#include "solver/geometry/GConic.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GEllipse.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GOffsetCurve.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GSphere.h"
#include "solver/geometry/GTorus.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/SubstituteGeomProperties.h"

namespace VOVERAD019 {
namespace {

// The shape of a node in its own frame, moved there by a transform, as a node of the given type. Null when it cannot be
// read whole.
GeometryBase* CopyAnalyticShape(const GeometryBase& source, DimSysGType type, const Xform& move) {
  DimSys& dimSys = source.GetDimSys();
  // The copy takes over the source's frame pointer, so the shape is read in local terms and move
  // is applied inside that frame. A source without a frame gives a copy without one.
  const Xform* const frame = source.GetXform();
  Vec location;
  Dir direction, majorDirection;
  double radius = 0, second = 0;
  // The two checks also fill location, direction and radius, so they must run before the values
  // are used. The conditions below see to that, and a failed read returns before a node is
  // created.
  const auto isLocated = [&] { return source.GetLocation(location, false); };
  const auto isRound = [&] { return source.GetAxis(direction, false) && source.GetRadius(radius); };
  switch (type) {
    case DimSysGTypePoint:
      return isLocated() ? GPoint::Create(dimSys, move * location, frame) : nullptr;
    case DimSysGTypeLine:
      if (!isLocated() || !source.GetDirection(direction, false)) return nullptr;
      return GLine::Create(dimSys, move * location, move * direction, frame);
    case DimSysGTypeCircle:
      if (!isLocated() || !isRound()) return nullptr;
      // The argument order differs between the Create functions: circle and ellipse take the
      // radius before the direction, cylinder, torus and cone after it.
      return GCircle::Create(dimSys, move * location, radius, move * direction, frame);
    case DimSysGTypePlane:
      if (!isLocated() || !source.GetNormal(direction, false)) return nullptr;
      return GPlane::Create(dimSys, move * location, move * direction, frame);
    case DimSysGTypeCylinder:
      if (!isLocated() || !isRound()) return nullptr;
      return GCylinder::Create(dimSys, move * location, move * direction, radius, frame);
    case DimSysGTypeSphere:
      if (!isLocated() || !source.GetRadius(radius)) return nullptr;
      return GSphere::Create(dimSys, move * location, radius, frame);
    case DimSysGTypeTorus:
      // A torus and a cone are read whole by one call. Both numbers go on to Create in the order
      // in which they were read.
      if (!source.GetTorusData(location, direction, radius, second, false)) return nullptr;
      return GTorus::Create(dimSys, move * location, move * direction, radius, second, frame);
    case DimSysGTypeCone:
      if (!source.GetConeData(location, direction, radius, second, false)) return nullptr;
      return GCone::Create(dimSys, move * location, move * direction, radius, second, frame);
    case DimSysGTypeEllipse:
      if (!source.GetEllipseData(location, direction, majorDirection, radius, second, false)) return nullptr;
      // The major direction has to turn with the move as the axis does, or the ellipse would keep
      // its old orientation in its plane.
      return GEllipse::Create(dimSys, move * location, radius, second, move * direction, move * majorDirection, frame);
    default:
      // Null here covers the free-form types too, and lets ConstructGeometryCopy try
      // CopyFreeFormShape next.
      return nullptr;
  }
}

// Copies spline curves, conics and offset curves, and gives null for other types or when the data
// cannot be read. Unlike the analytic copies, these get no frame of their own.
GeometryBase* CopyFreeFormShape(const GeometryBase& source, DimSysGType type, const Xform& move) {
  DimSys& dimSys = source.GetDimSys();
  // The source's frame and the move are joined into one transform, since the copy has nowhere else
  // to keep the frame. Without a frame the move alone places the curve.
  const Xform placed = source.GetXform() ? Xform(*source.GetXform(), move) : move;
  if (type == DimSysGTypeSplineCurve) {
    DimSysBcurveData data;
    return source.GetBcurveData(data, false) ? GBcurve::CreateFromDimSysData(dimSys, data, &placed) : nullptr;
  }
  if (type == DimSysGTypeConic) {
    DimSysConicData data;
    if (!source.GetConicData(data, false)) return nullptr;
    // GConic::Create is given no transform, so the points themselves are moved beforehand. The rho
    // value stays as read, because placing a conic elsewhere does not alter it.
    for (Vec& point : data.points) point = placed * point;
    return GConic::Create(dimSys, data);
  }
  if (type != DimSysGTypeOffsetCurve) return nullptr;
  // It shares the base, and so lies where that puts it.
  GeometryBase* base = nullptr;
  double offset = 0;
  auto side = DimSysOffsetCurveSideSecond;
  auto entityClass = EntityClass::Point;
  // The values set above only matter as starting values: a curve is made only when the read
  // succeeds and also delivers a base.
  const bool isRead = source.GetOffsetCurveData(&base, &offset, &side, &entityClass) && base;
  return isRead ? GOffsetCurve::Create(dimSys, base, offset, side, entityClass) : nullptr;
}

// The curve that a chain of offset curves starts from.
GeometryBase* MakeUltimateBaseCurve(DimSys& dimSys, int entity) {
  // Reads the shape from the kernel by entity, not from a solver node, and makes an ellipse, a
  // spline curve or a conic from it. Other classes give null. The new node is not added here;
  // GetOrMakeOffsetCurveBaseGeometry does that.
  GeometryDefinition shape;
  switch (BXUtils().EntityGetGeometryDefinition(entity, shape)) {
    case EntityClass::Ellipse:
      return GEllipse::Create(dimSys, shape.position, shape.radius, shape.minorRadius, shape.axis, shape.refDirection);
    case EntityClass::Bcurve: {
      BcurveDef definition;
      return BXUtils().BcurveGetData(shape.geometry, definition) ? GBcurve::Create(dimSys, definition) : nullptr;
    }
    case EntityClass::Conic: {
      const ConicDef conic(shape.geometry);
      DimSysConicData data;
      data.points = conic.GetPoints();
      data.rho = conic.GetRho();
      // Points and rho are copied before the conic is tested, but no node is created from an
      // invalid one.
      return conic.IsValid() ? GConic::Create(dimSys, data) : nullptr;
    }
    default:
      return nullptr;
  }
}

// Keeps the plane of a profile as a point and a normal, read once on construction.
// FindOrMakeProfilePlane builds a node from them, and FindPurpose uses Holds to test an entity
// against them.
struct PlaneOfProfile {
  explicit PlaneOfProfile(const Profile& profile) {
    Dir xDirection;
    profile.GetPlaneDefinition(position, normal, xDirection);
  }
  // Decides from the kernel's shape of the entity. A circle or ellipse counts only when its own
  // plane, given by centre and axis, coincides with the profile's; a centre on the plane is not
  // enough. Classes not listed, such as spline curves, give false even if they happen to lie in
  // the plane.
  bool Holds(int entity) const {
    GeometryDefinition shape;
    switch (BXUtils().EntityGetGeometryDefinition(entity, shape)) {
      case EntityClass::Point:
        return IsPointOnPlane(shape.position, position, normal);
      case EntityClass::Line:
        return IsLineInPlane(shape.position, shape.axis, position, normal);
      case EntityClass::Circle:
      case EntityClass::Ellipse:
        return ArePlanesCoincident(shape.position, shape.axis, position, normal);
      default:
        return false;
    }
  }

  Vec position;
  Dir normal;
};

}  // namespace

// A curve of splines or a conic keeps its shape data; the transform places the whole.
GeometryBase* Solver::ConstructGeometryCopy(GeometryBase* source, const Xform* extra) {
  DimSysGType type{};
  if (!source->GetGType(type)) return nullptr;
  // Without an extra transform the copy lies exactly on its source.
  const Xform& move = extra ? *extra : Xform::Identity();
  GeometryBase* copy = CopyAnalyticShape(*source, type, move);
  // This also runs when an analytic type could not be read. The type then matches none of the
  // free-form branches and the result stays null.
  if (!copy) copy = CopyFreeFormShape(*source, type, move);
  // Callers receive a node that has been added already, or null.
  if (copy) copy->AddToQuaSen();
  return copy;
}

// Looks up by the base entity, not by the offset curve, and makes nothing.
GeometryBase* Solver::GetOffsetCurveBaseGeometry(int base) const {
  return FindOrNull(offsetCurveBaseGeometries_, base);
}

// When only the start of a chain of offset curves has a node, the properties tell the whole distance from it.
GeometryBase* Solver::GetOrMakeOffsetCurveBaseGeometry(int offsetCurve,
                                                       std::unique_ptr<SubstituteGeomProperties>& properties) {
  // There are three cases. A base without an entry gets its ordinary geometry; an entry holding
  // null asks for a curve made from the start of the chain; an entry holding a curve is reused.
  int base = 0;
  BXUtils().OffsetCurveGetBaseEntity(BXUtils().EntityGetGeometry(offsetCurve), base);
  const auto known = offsetCurveBaseGeometries_.find(base);
  if (known == offsetCurveBaseGeometries_.end()) {
    // A base of 0 means that no base entity was found, and the result is null. The geometry made
    // here is not entered in offsetCurveBaseGeometries_, so later calls take this way again.
    Geometry* const geometry = base ? GetOrMakeGeometry({base, nullptr}, true, false) : nullptr;
    if (geometry) geometry->AddToQuaSen();
    return geometry;
  }
  if (!known->second) {
    int ultimateBase = 0, side = 0;
    double offset = 0;
    if (!BXUtils().OffsetCurveGetUltimateBase(BXUtils().EntityGetGeometry(offsetCurve), ultimateBase, &offset, &side)) {
      return nullptr;
    }
    // An object that the caller passes in is kept and given the substitute value; a new one is
    // made only when there is none.
    if (!properties) properties = std::make_unique<SubstituteGeomProperties>();
    properties->DefineSubstituteValue(offset, static_cast<DimSysOffsetCurveSide>(side));
    // If no curve can be made, the entry stays null and the next call for this base tries again.
    known->second = MakeUltimateBaseCurve(*dimSys_, ultimateBase);
  }
  if (known->second) known->second->AddToQuaSen();
  return known->second;
}

// In the frame of the section's instance. The caller adds it.
GeometryBase* Solver::CreateSectionPlaneConstructionGeometry(const RefDefPair& plane, Instance* sectionInstance) {
  const Geometry* const geometry = GetOrMakeGeometry(plane, true, false);
  Vec position;
  Dir normal;
  // Position and normal are both read with true, unlike the local reads in CopyAnalyticShape, so
  // that the inverse below has the instance's placement to undo. If either is missing, no plane is
  // made.
  if (!geometry || !geometry->GetLocation(position, true) || !geometry->GetNormal(normal, true)) return nullptr;
  // For example, with an instance shifted by 10 along x, a plane at x = 12 lands at x = 2 in the
  // section's frame.
  const Xform toSection = sectionInstance->GetXform().Inverse();
  return GPlane::Create(*dimSys_, toSection * position, toSection * normal);
}

// Makes one plane for each profile object and returns the same node on later calls.
GeometryBase* Solver::FindOrMakeProfilePlane(Object* profile) {
  const auto known = profilePlanes_.find(profile);
  if (known != profilePlanes_.end()) return known->second;
  // The cast is unchecked: the object passed in must really be a Profile.
  const PlaneOfProfile shape(*static_cast<const Profile*>(profile));
  GPlane* const plane = GPlane::Create(*dimSys_, shape.position, shape.normal);
  profilePlanes_[profile] = plane;
  plane->SetGeometryPurpose(GeometryPurpose::ProfilePlane);
  // The plane is fixed only when AddToQuaSen returns true. It is in profilePlanes_ either way, so
  // a later call does not repeat this step.
  if (plane->AddToQuaSen()) plane->Fix(true);
  return plane;
}

GeometryBase* Solver::GetOrMakeFixedPlane(const Dir& normal) {
  // The reference points into the map. Looking up a new normal creates an empty entry, and the
  // assignment below fills it, so the next call with that normal returns the same fixed plane.
  GeometryBase*& plane = fixedDirectionPlanes_[normal];
  if (plane) return plane;
  plane = dimSys_->CreatePlane({}, normal);
  plane->AddToQuaSen();
  plane->Fix(true);
  return plane;
}

// Null for an object that is neither a reference nor a class, and for a class without a geometry.
GeometryBase* Solver::GetOrMakeEquivalenceClassGeometry(Object* object) {
  // A reference, a class reference and a class are first brought to the same terms, a
  // representative pair with a behaviour. The second half then finds or makes the geometry without
  // regard to where the pair came from.
  EquivalenceClassRepresentative representative;
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  if (const auto* const reference = ObjectCast<Reference>(object)) {
    representative.pair = reference->GetRefDefPair();
    behaviour = reference->GetBehaviour();
  } else {
    auto* const classReference = ObjectCast<EquivalenceClassReference>(object);
    auto* const equivalenceClass =
        classReference ? classReference->GetEquivalenceClass() : ObjectCast<EquivalenceClass>(object);
    // The class must be added before its solver counterpart is looked up in the next step.
    if (!equivalenceClass || !AddEquivalenceClass(equivalenceClass, false)) return nullptr;
    const SolverEquivalenceClass* const solverClass = FindSolverEquivalenceClass(equivalenceClass);
    if (!solverClass || !solverClass->GetRepresentative(representative)) return nullptr;
    // A representative that has its geometry already needs neither instance nor behaviour.
    if (representative.geometry) return representative.geometry;
    // The instance comes from the class reference, as the class itself does not tell which
    // occurrence is meant. A class passed directly keeps the pair as the representative gave it.
    if (classReference) representative.pair.instance = classReference->GetInstance();
    Reference::FindBehaviourForEntity(interaction_, representative.pair.entity, behaviour);
  }

  const RefDefPair& pair = representative.pair;
  // All three conditions must hold: modelling behaviour, no instance, and an entity that belongs
  // to a body. Other pairs go through the body star map.
  const bool isInPart = behaviour == QOR::ReferenceBehaviourModelling && !pair.instance &&
                        QORBody::QORBodyOfEntity(pair.entity).IsNotNull();
  if (isInPart) {
    Geometry* geometry = nullptr;
    GeometryBase* main = nullptr;
    std::vector<GeometryBase*> others;
    const bool isMade =
        GetOrMakeSubtypeConstructionGeometries(representative.subtype, pair, geometry, main, others) && main;
    // Without a main construction the pair's plain geometry is the answer, which may still be
    // null.
    return isMade ? main : geometry;
  }
  // A pair that has an entry in geometries_ is not added a second time.
  if (!geometries_.contains(pair)) AddToBodyStarMap(pair, behaviour, representative.subtype);
  GeometryBase* const construction = GetConstructionGeometry(pair, representative.subtype);
  // A construction made for the subtype takes precedence over the plain geometry of the pair.
  return construction ? construction : FindGeometry(pair, false);
}

// Only models with profiles or with planes through axes tell geometries apart.
void Solver::DetermineGeometryPurpose(Geometry* geometry) const {
  if (!interaction_ ||
      (BaseOf(interaction_)->GetProfiles().empty() && BaseOf(interaction_)->GetCoplaxisPlanes().empty()))
    return;
  const EntityClass kind = BXUtils().EntityGetClass(geometry->GetEntityTag());
  // On this return and the one above, the geometry keeps the purpose it had.
  if (!BXUtils::IsSupportedGeometryClass(kind)) return;
  geometry->SetGeometryPurpose(FindPurpose(*geometry, kind));
}

// The order of the tests decides: plane roles first, then axis roles of lines, then class heads,
// and the profile's plane last.
GeometryPurpose Solver::FindPurpose(const Geometry& geometry, EntityClass kind) const {
  Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(geometry.GetRefDefPair(), false);
  // For example, a direction along z gives AnglePlane, and one along x gives Other.
  const auto ofAngle = [](const Dir& direction) {
    return AreDirsParallel(direction, GetZAxisDir()) ? GeometryPurpose::AnglePlane : GeometryPurpose::Other;
  };
  // Every path in this block returns, so a plane with a reference never reaches the class or
  // profile tests. Symmetry wins over coplaxis, and the find options win over what the reference
  // says of itself.
  if (reference && kind == EntityClass::Plane) {
    const GeometricFindOptions& options = *BaseOf(interaction_)->GetGeometricFindOptions();
    if (options.IsSymmetryPlane(reference) || reference->IsSymmetryPlaneReference()) {
      return GeometryPurpose::SymmetryPlane;
    }
    if (options.IsCoplaxisReference(reference)) return GeometryPurpose::CoplaxisOptionPlane;
    if (reference->IsCoplaxisPlaneReference()) return GeometryPurpose::CoplaxisPlane;
    if (!reference->IsPlanarAnglePlaneReference()) return GeometryPurpose::Other;
    Dir normal;
    geometry.GetNormal(normal, true);
    return ofAngle(normal);
  }
  // headed is read only when isHead is true, since only then has the call named a class.
  EquivalenceClass* headed = nullptr;
  const bool isHead = reference && reference->IsEquivalenceClassHeadReference(&headed);
  // A line with neither role leaves this block and is judged by the tests below like other
  // geometry.
  if (reference && kind == EntityClass::Line) {
    if (isHead && headed->GetClassType() == QOR::EquivalenceClassTypeSameAxis) return GeometryPurpose::ClassAxis;
    if (reference->IsPlanarAnglePlaneReference()) {
      Dir direction;
      geometry.GetDirection(direction, true);
      return ofAngle(direction);
    }
  }
  if (isHead) return GeometryPurpose::Ordinary;

  // What is left is ordinary only when it lies in the plane of its own profile. An entity without
  // a profile ends up as Other.
  const Profile* const profile = QORPart(interaction_, geometry.GetEntityTag()).GetProfile();
  const bool isInPlane = profile && PlaneOfProfile(*profile).Holds(geometry.GetEntityTag());
  return isInPlane ? GeometryPurpose::Ordinary : GeometryPurpose::Other;
}

}  // namespace VOVERAD019

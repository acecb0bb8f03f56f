/*
 * Keeps the small model in which the constraint library is asked about symmetry and tangency.
 * PutInPlace loads the data of a question into the geometry kept for that place and kind, making
 * it at first use. GetOrMakeBond then finds the bond kept for those geometries, and IsSatisfied
 * adds it to the model and reads the verdict. Geometries must be in place before their bond is
 * sought, because their creation ids are its key.
 */
#include "relations/finder/RelationQuery.h"

#include "adaptors/kernel/KernelRecords.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// The kinds of which the model takes geometries.
EntityClass GetEntityClass(DimSysGType kind) {
  switch (kind) {
    case DimSysGTypePoint:
      return EntityClass::Point;
    case DimSysGTypeLine:
      return EntityClass::Line;
    case DimSysGTypeCircle:
      return EntityClass::Circle;
    case DimSysGTypePlane:
      return EntityClass::Plane;
    case DimSysGTypeCylinder:
      return EntityClass::Cylinder;
    case DimSysGTypeSphere:
      return EntityClass::Sphere;
    case DimSysGTypeTorus:
      return EntityClass::Torus;
    case DimSysGTypeCone:
      return EntityClass::Cone;
    case DimSysGTypeEllipse:
      return EntityClass::Ellipse;
    case DimSysGTypeOffsetCurve:
      return EntityClass::OffsetCurve;
    case DimSysGTypeConic:
      return EntityClass::Conic;
    case DimSysGTypeSplineCurve:
      return EntityClass::Bcurve;
    default:
      return EntityClass::None;
  }
}

// The library reads the form of these once, when it gets them.
bool IsFreeForm(DimSysGType kind) {
  return kind == DimSysGTypeSplineCurve || kind == DimSysGTypeConic || kind == DimSysGTypeOffsetCurve;
}

int GetBehaviourVersion(const Interaction& interaction) {
  return GetQS3XVersion(BaseOf(interaction).GetInterfaceVersion(), QOR::InterfaceManager::GetCurrentVersion());
}

}  // namespace

// The interaction must not be null, as its version is read here, and it must outlive the query,
// which keeps the pointer.
RelationQuery::RelationQuery(Interaction* interaction)
    : interaction_(interaction),
      solver_(std::make_unique<TemporarySolver>(interaction, GetBehaviourVersion(*interaction))) {}

// Defined here because the header only declares TemporarySolver, and unique_ptr needs the complete
// type to delete it.
RelationQuery::~RelationQuery() = default;

// Null for a kind that the model does not take.
GeometryBase* RelationQuery::PutInPlace(const GeometryData& data, Place place) {
  const DimSysGType kind = data.GetEffectiveKind();
  GeometryBase* base = nullptr;
  if (kind == DimSysGTypeOffsetCurve) {
    double offset = 0;
    DimSysOffsetCurveSide side;
    RefDefPair basePair;
    data.GetOffsetCurveData(offset, side, basePair);
    const GeometryData baseData(basePair);
    // The base goes into the slot of its own kind in the same place. An offset of an offset would
    // need the single slot for offset curves twice, so it ends with null.
    if (baseData.GetEffectiveKind() != DimSysGTypeOffsetCurve) base = PutInPlace(baseData, place);
    if (!base) return nullptr;
  }

  GeometryBase*& geometry = geometries_[{place, kind}];
  if (!geometry) return geometry = MakeGeometry(data, base);
  // These kinds just take new values, while they and their bonds stay where they are.
  if (!IsFreeForm(kind)) {
    geometry->ReplaceGeometryData(data);
    return geometry;
  }
  // Taken out, changed and added again, so that the library reads the new form. Bonds that leave
  // with it are not put back here; IsSatisfied adds the one it needs.
  TakeOut(*geometry);
  geometry->ReplaceGeometryData(data);
  // The base can be another object than last time, since a line and a circle, for example, have
  // different slots.
  if (base) {
    geometry->SetBaseGeometry(base);
    base->AddDependent(geometry);
  }
  geometry->AddToQuaSen();
  return geometry;
}

GeometryBase* RelationQuery::MakeGeometry(const GeometryData& data, GeometryBase* base) {
  GeometryBase* geometry = nullptr;
  const EntityClass entityClass = GetEntityClass(data.GetEffectiveKind());
  if (entityClass == EntityClass::OffsetCurve) {
    double offset = 0;
    DimSysOffsetCurveSide side;
    RefDefPair basePair;
    data.GetOffsetCurveData(offset, side, basePair);
    geometry = solver_->MakeConstructionGeometry(base, entityClass, offset, side, true);
  } else if (const ConicDef* const conic = data.GetConicDef()) {
    DimSysConicData definition;
    definition.points = conic->GetPoints();
    definition.rho = conic->GetRho();
    geometry = solver_->MakeConstructionGeometry(nullptr, definition, true);
  } else if (const BcurveDef* const bcurve = data.GetBcurveDef()) {
    geometry = solver_->MakeConstructionGeometry(nullptr, *bcurve, true);
  } else {
    GeometryDefinition definition;
    definition.position = data.GetPosition();
    definition.axis = data.GetDirection();
    definition.radius = data.GetRadius();
    definition.minorRadius = data.GetMinorRadius();
    definition.halfAngle = data.GetHalfAngle();
    if (const Dir* const reference = data.GetReferenceDirection()) definition.refDirection = *reference;
    geometry = solver_->MakeConstructionGeometryFromDefinition(nullptr, entityClass, definition, true);
  }
  return geometry;
}

// Of the library, with the bonds that hold it and the curves that are offsets of it.
void RelationQuery::TakeOut(GeometryBase& geometry) {
  // A bond on an offset curve depends on the base as well, so each held geometry is also asked for
  // its base. The bonds leave before the geometry does and stay in the map for later questions.
  for (const auto& [key, bond] : bonds_) {
    for (GeometryBase* const held : bond->GetGeoms()) {
      GeometryBase* base = nullptr;
      if (held == &geometry || (held->GetOffsetCurveData(&base, nullptr, nullptr, nullptr) && base == &geometry))
        bond->RemoveFromQuaSen();
    }
  }
  geometry.RemoveFromQuaSen();
}

// A bond always holds the same geometries; it stands in the model or waits outside.
TypedBond& RelationQuery::GetOrMakeBond(DimSysDType type, const std::vector<GeometryBase*>& geometries) {
  // Two ids are enough even for symmetry, which holds three geometries: the third is the mirror,
  // and its place is given planes only, hence the same geometry each time.
  TypedBond*& bond = bonds_[{type, geometries[0]->GetCreationId(), geometries[1]->GetCreationId()}];
  if (!bond) bond = TypedBond::Create(solver_->GetDimSys(), type, geometries);
  return *bond;
}

RelationQuery::Answer RelationQuery::IsSatisfied(TypedBond& bond) {
  if (!bond.AddToQuaSen()) return {};
  // At this distance a turn by the angular tolerance moves a point by just the linear tolerance,
  // so the two tolerances agree.
  constexpr double kSize = LinearTolerance / AngularTolerance;
  switch (solver_->GetDimSys().IsSatisfied(&bond, LinearTolerance, kSize)) {
    case DimSysSatisfiedStatusSatisfied:
      return true;
    case DimSysSatisfiedStatusNotSatisfied:
      return false;
    // Other statuses give no verdict on the geometry, so they must not pass for false.
    default:
      return {};
  }
}

}  // namespace VOVERAD019

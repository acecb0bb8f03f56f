// The common way: one bond of the library between the geometries of the references, with what that bond needs.

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/RelationPart.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DirectedDistanceBond.h"
#include "solver/dimsys/EqualDirectionBond.h"
#include "solver/dimsys/PlanarAngleBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"

namespace VOVERAD019 {
namespace {

// Turns a relation's references into geometries, picks the library's bond type from the relation
// type and the shapes, then creates the bonds and hands them to the library. AddReferenceBonds
// starts the path: AddBondForReferences finds the geometries, AddBondBetween chooses the type, and
// MakeBonds creates and registers what CreateBonds returns. The main bond must come first in
// bonds_, since help data and half spaces go to it alone. Geometries keep the order of the
// references throughout, because bonds address them by index. A failed step returns false and ends
// the chain.
EntityClass ClassOf(const GeometryBase* geometry) {
  const auto* const entity = dynamic_cast<const Geometry*>(geometry);
  return entity ? BXUtils().EntityGetGeometryClass(entity->GetEntityTag()) : EntityClass::None;
}

// A circle on a torus lies in its surface, or goes around its tube. None when that cannot be told.
std::optional<DimSysDType> GetCoincidentType(const std::vector<GeometryBase*>& geometries) {
  // Only a pair can be a torus and a circle, so any other number of geometries takes the plain
  // type.
  if (geometries.size() != 2) return DimSysDTypeCoincident;
  const EntityClass first = ClassOf(geometries[0]), second = ClassOf(geometries[1]);
  const bool areTorusAndCircle = (first == EntityClass::Torus && second == EntityClass::Circle) ||
                                 (first == EntityClass::Circle && second == EntityClass::Torus);
  if (!areTorusAndCircle) return DimSysDTypeCoincident;
  Dir axis, other;
  if (!geometries[0]->GetAxis(axis, true) || !geometries[1]->GetAxis(other, true)) return std::nullopt;
  // A circle whose axis runs along that of the torus lies in its surface the long way round; one
  // whose axis is square to it goes around the tube. With axes 10 degrees apart the bond is plain
  // coincidence, with 80 degrees it is the one around the spine.
  return AreDirsNearerParallelThanPerpendicular(axis, other) ? DimSysDTypeCoincident : DimSysDTypeCoincidentAroundSpine;
}

// The library takes a plane by its normal, so that an axis along the plane is perpendicular to it.
bool ArePlaneAndAxis(const std::vector<GeometryBase*>& geometries) {
  const auto isPlane = [](const GeometryBase* geometry) {
    Dir normal;
    return geometry->GetNormal(normal, true);
  };
  // Cylinders and cones count by their shape even when GetDirection gives nothing for them.
  const auto isAxis = [](const GeometryBase* geometry) {
    Dir direction;
    const EntityClass shape = ClassOf(geometry);
    return geometry->GetDirection(direction, true) || shape == EntityClass::Cylinder || shape == EntityClass::Cone;
  };
  // The order of the two does not matter, but both roles must be filled: two planes or two axes do
  // not count.
  return geometries.size() == 2 &&
         ((isPlane(geometries[0]) && isAxis(geometries[1])) || (isPlane(geometries[1]) && isAxis(geometries[0])));
}

// Parallel and perpendicular are said of a plane itself: an axis that stands upright on it is perpendicular. Where the
// plane stands for a class of equal directions, or for a common plane of axes, they are said of its normal.
bool TakesPlanesByNormal(const Relation& relation) {
  // Other relation types are turned away first, so the references are searched only where the
  // answer matters.
  const QOR::RelationType type = relation.GetRelationType();
  return (type == QOR::RelationTypeParallel || type == QOR::RelationTypePerpendicular) &&
         std::ranges::any_of(relation.GetReferences(), [](const ReferenceBase* reference) {
           EquivalenceClass* shared = nullptr;
           const bool isHead = reference->IsEquivalenceClassHeadReference(&shared);
           // The pointer is set only for a head reference, so isHead has to be tested before the
           // class is read.
           return (isHead && shared->GetClassType() == QOR::EquivalenceClassTypeSameDirection) ||
                  reference->IsCoplaxisPlaneReference();
         });
}

// None for relations that are no single bond.
std::optional<DimSysDType> GetBondType(const Relation& relation, const std::vector<GeometryBase*>& geometries) {
  const QOR::RelationType type = relation.GetRelationType();
  switch (type) {
    case QOR::RelationTypeDistance:
    case QOR::RelationTypeDirectedDistance:
    case QOR::RelationTypeOffset:
      return DimSysDTypeDistance;
    case QOR::RelationTypeAngle:
    case QOR::RelationTypePlanarAngle:
      return DimSysDTypeAngle;
    case QOR::RelationTypeHalfAngle:
      return DimSysDTypeHalfAngle;
    // A torus or an ellipse has two radii, and a plain radius relation means the major one. With
    // no geometry the shape is None, which gives the ordinary radius.
    case QOR::RelationTypeRadius: {
      const EntityClass shape = geometries.empty() ? EntityClass::None : ClassOf(geometries.front());
      return shape == EntityClass::Torus || shape == EntityClass::Ellipse ? DimSysDTypeMajorRadius : DimSysDTypeRadius;
    }
    case QOR::RelationTypeMinorRadius:
      return DimSysDTypeMinorRadius;
    case QOR::RelationTypeEqualRadius:
      return DimSysDTypeEqualRadius;
    case QOR::RelationTypeParallel:
    case QOR::RelationTypePerpendicular: {
      // The type is swapped when a plane meets an axis. A parallel relation between a plane and a
      // line becomes a perpendicular bond, as the line is square to the normal; a perpendicular
      // one becomes a parallel bond. Between two planes isOfNormal is false and the type stays as
      // stated.
      const bool isOfNormal = !TakesPlanesByNormal(relation) && ArePlaneAndAxis(geometries);
      return (type == QOR::RelationTypeParallel) == isOfNormal ? DimSysDTypePerpendicular : DimSysDTypeParallel;
    }
    case QOR::RelationTypeCoincident:
      return GetCoincidentType(geometries);
    case QOR::RelationTypeConcentric:
      return DimSysDTypeConcentric;
    case QOR::RelationTypeTangent:
      return DimSysDTypeTangent;
    case QOR::RelationTypeSymmetric:
      return DimSysDTypeSymmetric;
    case QOR::RelationTypeMidPoint:
      return DimSysDTypeMidpoint;
    case QOR::RelationTypeEqualDirection:
      return DimSysDTypeEqualDirection;
    case QOR::RelationTypeEqualCurvature:
      return DimSysDTypeEqualCurvature;
    case QOR::RelationTypeNormal:
      return DimSysDTypeNormal;
    // These end without a bond type. AddBondBetween takes that as success and adds nothing, so
    // their bonds have to come from the methods made for them.
    case QOR::RelationTypeSimilar:
    case QOR::RelationTypeCoPlanar:
    case QOR::RelationTypeCoPlaxis:
    case QOR::RelationTypeFixed:
    case QOR::RelationTypeRigid:
    case QOR::RelationTypeScalable:
    case QOR::RelationTypeLength:
    case QOR::RelationTypeEqualLength:
      break;
  }
  return std::nullopt;
}

// Between two directions.
std::optional<double> GetWantedAngle(DimSysDType type, double value) {
  // The relation's value plays no part here: perpendicular is always a quarter turn. Types without
  // an angle, such as parallel, give none, which keeps MakeBonds from turning anything and
  // CreateBonds from looking for a hinge.
  if (type == DimSysDTypePerpendicular) return std::numbers::pi / 2;
  return type == DimSysDTypeAngle ? std::optional(value) : std::nullopt;
}

// A template, because the construction bonds come as vectors of a derived type, which do not
// convert to a vector of Bond pointers as a whole.
template <class T>
void Append(std::vector<Bond*>& bonds, const std::vector<T*>& others) {
  bonds.insert(bonds.end(), others.begin(), others.end());
}

}  // namespace

// The order of the relation is kept, since later steps find a geometry by the index of its
// reference.
SolverRelation::ReferenceList SolverRelation::ListReferences() const {
  ReferenceList list;
  list.reserve(relation_.GetReferences().size());
  for (ReferenceBase* const reference : relation_.GetReferences()) {
    list.emplace_back(reference, GetSubtype(reference));
  }
  return list;
}

GeometrySubtype SolverRelation::GetSubtype(const ReferenceBase* reference) const {
  return GetRelatedPart(relation_.GetRelationSubtype(reference));
}

// The list is a copy, so resolving classes changes what is bonded but not the relation. The same
// resolved list serves the main bond and the class bonds. The main bond is made first because the
// front of bonds_ is taken for it, also when help data is read back.
bool SolverRelation::AddReferenceBonds() {
  ReferenceList references = ListReferences();
  ResolveEquivalenceClassReferences(references);
  return AddBondForReferences(references) && AddBoundaryReferenceBonds() && AddEquivalenceClassBonds(references);
}

bool SolverRelation::AddOffsetBonds() {
  if (!AddReferenceBonds()) return false;
  // The index is built from bonds_, so it can only follow AddReferenceBonds. Without distance
  // rules it stays empty.
  if (BaseOf(relation_.GetInteraction())->DefineOffsetRelationDistanceAsRules(&relation_)) IndexOffsetDistanceBonds();
  return true;
}

bool SolverRelation::AddBondForReferences(const ReferenceList& references) {
  const std::vector<GeometryBase*> geometries = GetReferenceGeometries(references);
  // A single missing geometry fails the whole relation. This check must precede AddBondBetween,
  // which dereferences the geometries.
  return !std::ranges::count(geometries, nullptr) && AddBondBetween(geometries);
}

bool SolverRelation::AddBondBetween(const std::vector<GeometryBase*>& geometries) {
  const std::optional<DimSysDType> type = GetBondType(relation_, geometries);
  return !type || MakeBonds(geometries, *type, relation_.GetValue());
}

// One for each reference, null where there is none.
std::vector<GeometryBase*> SolverRelation::GetReferenceGeometries(const ReferenceList& references) {
  std::vector<GeometryBase*> geometries;
  geometries.reserve(references.size());
  WrapCut* wrapCut = nullptr;
  // A wrap cut relation holds in the flattened sheet, so its bond needs the flattened counterpart
  // of each geometry. If the solver has no such wrap cut, each entry is null and
  // AddBondForReferences fails.
  if (!relation_.IsWrapCutRelation(&wrapCut)) {
    for (const auto& [reference, subtype] : references) geometries.push_back(GetReferenceGeometry(reference, subtype));
    return geometries;
  }
  SolverWrapCut* const flattened = solver_.Sheetmetal().FindSolverWrapCut(wrapCut);
  for (const auto& [reference, subtype] : references) {
    GeometryBase* const geometry = GetReferenceGeometry(reference, subtype);
    geometries.push_back(
        flattened ? flattened->GetOrMakeGeometryForBXEntityInFlattenedSpace(reference->GetEntityTag(), geometry)
                  : nullptr);
  }
  return geometries;
}

GeometryBase* SolverRelation::GetReferenceGeometry(ReferenceBase* reference, GeometrySubtype subtype) {
  // The entity has to be entered in the body map before its geometry is looked up; if that fails
  // there is nothing to bond. A construction geometry for the wanted part goes before the geometry
  // of the whole entity.
  if (!solver_.AddToBodyStarMap(reference, subtype)) return nullptr;
  GeometryBase* const part = solver_.GetConstructionGeometryForReference(reference, subtype);
  return part ? part : solver_.FindGeometry(reference, false);
}

bool SolverRelation::MakeBonds(const std::vector<GeometryBase*>& geometries, DimSysDType type, double value) {
  // The direction of a planar angle is added with its bond.
  const std::size_t count = type == DimSysDTypeAngle && geometries.size() == 3 ? 2 : geometries.size();
  // Each geometry counted here must already be a node of the library. For a planar angle that is
  // the first two of three, as CreateBonds adds the third itself.
  const bool areInLibrary = std::all_of(geometries.begin(), geometries.begin() + static_cast<std::ptrdiff_t>(count),
                                        [](const GeometryBase* geometry) { return geometry->DoesQuaSenNodeExist(); });
  if (!areInLibrary) {
    solver_.SetSolveResult(QOR::ResultTypeGeometryNotSolvable);
    return false;
  }

  std::vector<Bond*> made = CreateBonds(geometries, type, value);
  if (made.empty()) return false;
  // The geometries are turned before the bonds are added below, so the solve starts from the
  // turned position.
  if (const auto angle = GetWantedAngle(type, value)) TurnAboutCommonLine(geometries, *angle);
  // Help data and half spaces are stated for the relation's own references, so only its first bond
  // takes them. Bonds added later, for boundaries or class members, join other geometries and
  // would get them wrongly.
  if (auto* const main = dynamic_cast<TypedBond*>(made.front()); main && bonds_.empty()) {
    if (!SetHelpData(*main, geometries)) return false;
    SetHalfSpaces(*main);
  }
  // A bond that the library refuses stays listed: its status tells.
  return std::ranges::all_of(made, [this](Bond* bond) {
    // Listing comes before adding, which keeps a refused bond in the list. The first refusal ends
    // the loop, so bonds after it are neither listed nor added.
    bonds_.push_back(bond);
    return bond->AddToQuaSen();
  });
}

// The main one first; none when it cannot be made.
std::vector<Bond*> SolverRelation::CreateBonds(const std::vector<GeometryBase*>& geometries, DimSysDType type,
                                               double value) {
  DimSys& dimSys = solver_.GetDimSys();
  std::vector<Bond*> others;
  Bond* main = nullptr;
  // Offsets are asked for first because their bond type is also distance; with three geometries
  // they would otherwise be taken for a directed distance.
  if (relation_.GetRelationType() == QOR::RelationTypeOffset) {
    main = solver_.CreateOffsetBond(geometries, value, relation_, others);
  } else if (type == DimSysDTypeDistance && geometries.size() == 3) {
    main = CreateDirectedDistance(geometries, value);
  } else if (type == DimSysDTypeAngle && geometries.size() == 3) {
    // The third geometry is the direction about which the angle is measured. Whether the library
    // took it is passed on to the bond.
    const bool isInLibrary = geometries[2]->AddToQuaSen();
    PlanarAngleBond* const angle = PlanarAngleBond::Create(dimSys, type, geometries, value, isInLibrary);
    if (angle) Append(others, angle->GetConstructionBonds());
    main = angle;
  } else if (type == DimSysDTypeEqualDirection || type == DimSysDTypeEqualCurvature) {
    main = CreateSmoothnessBond(geometries, type, others);
    if (!main) solver_.SetSolveResult(QOR::ResultTypeBoundaryReferencesInconsistent);
  } else {
    const std::optional<double> angle = GetWantedAngle(type, value);
    // Where a hinge is found, even a perpendicular bond is made as an angle: the two geometries
    // and the hinge with a value of pi/2. Without one the plain bond of the given type is used.
    GeometryBase* const hinge = angle ? MakeHinge(geometries, *angle) : nullptr;
    main = hinge
               ? PlanarAngleBond::Create(dimSys, DimSysDTypeAngle, {geometries[0], geometries[1], hinge}, *angle, false)
               : TypedBond::Create(dimSys, type, geometries, value);
  }
  if (!main) return {};
  // MakeBonds takes the front as the main bond, so it goes before the construction bonds gathered
  // above.
  others.insert(others.begin(), main);
  return others;
}

Bond* SolverRelation::CreateDirectedDistance(const std::vector<GeometryBase*>& geometries, double value) {
  auto* const bond = DirectedDistanceBond::Create(solver_.GetDimSys(), DimSysDTypeDistance, geometries, value);
  // Any other alignment leaves the bond as it was created.
  const QOR::AlignmentType alignment = relation_.GetAlignment();
  if (bond && alignment == QOR::AlignmentTypeAligned) bond->SetAlignment(DirectedDistanceBond::Aligned);
  if (bond && alignment == QOR::AlignmentTypeOpposed) bond->SetAlignment(DirectedDistanceBond::AntiAligned);
  return bond;
}

// How a B-curve goes on in another curve. At its end no help point is needed.
Bond* SolverRelation::CreateSmoothnessBond(const std::vector<GeometryBase*>& geometries, DimSysDType type,
                                           std::vector<Bond*>& others) {
  DimSys& dimSys = solver_.GetDimSys();
  GeometryBase* const onCurve = relation_.IsHelpPointAtCurveEnd() ? nullptr : GetHelpPointGeometry(EntityClass::Bcurve);
  if (type == DimSysDTypeEqualCurvature) {
    EqualCurvatureBond* const bond = EqualCurvatureBond::Create(dimSys, geometries, onCurve);
    if (bond) Append(others, bond->GetConstructionBonds());
    return bond;
  }
  GeometryBase* const onCircle = GetHelpPointGeometry(EntityClass::Circle);
  // The casts give null for a missing help point, so either one may be absent.
  EqualDirectionBond* const bond = EqualDirectionBond::Create(dimSys, geometries, dynamic_cast<Geometry*>(onCurve),
                                                              dynamic_cast<Geometry*>(onCircle));
  if (bond) Append(others, bond->GetConstructionBonds());
  return bond;
}

// The help point of the first reference of that shape that has help data.
GeometryBase* SolverRelation::GetHelpPointGeometry(EntityClass shape) const {
  for (const ReferenceBase* const reference : relation_.GetReferences()) {
    const HelpData* const help = relation_.GetReferenceHelpData(reference);
    if (!help || BXUtils().TopolGetGeometryClass(reference->GetEntityTag()) != shape) continue;
    // The first match decides. If its help data has no point, the result is null and later
    // references are not tried.
    return help->helpPoint ? solver_.GetOrMakeGeometry(help->helpPoint) : nullptr;
  }
  return nullptr;
}

void SolverRelation::SetHalfSpaces(TypedBond& bond) const {
  int index = 0;
  for (const ReferenceBase* const reference : relation_.GetReferences()) {
    const QOR::ReferenceHalfSpaceType halfSpace = relation_.GetReferenceHalfSpace(reference);
    // The index advances for unspecified references too, so that it stays that of the geometry. If
    // only the second reference states a side, the call is made for index 1. The cast carries the
    // number over, so both enumerations must number the sides alike.
    if (halfSpace != QOR::ReferenceHalfSpaceTypeNotSpecified) {
      bond.SetHalfSpaceForGeom(index, static_cast<DimSysHalfSpace>(halfSpace));
    }
    ++index;
  }
}

}  // namespace VOVERAD019

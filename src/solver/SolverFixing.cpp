// Geometry that must not move, that gets a node of its own, or that leaves the model.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "relations/Relation.h"
#include "solver/BodyStar.h"
#include "solver/RelationPart.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// Fixes geometry in the constraint model, gives an entity a geometry of its own where it shared
// one, and takes geometry out of the model with its bonds. Fixing acts either on the geometry
// itself or through a coincident bond to a fixed copy, which effectivelyFixedEntities_ keeps by
// entity. Detaching and deleting both work on geometries_, the map from an entity and its instance
// to its geometry, and drop entries there so that later lookups do not find the old geometry.
// Deleting first gathers bonds through the geometries they join, and only then removes anything.
template <class T>
void AppendNew(std::vector<T*>& list, T* item) {
  if (std::ranges::find(list, item) == list.end()) list.push_back(item);
}

}  // namespace

// The entity's own geometry still takes part: it is tied to a fixed copy.
bool Solver::EffectivelyFixEntity(int entity) {
  if (effectivelyFixedEntities_.contains(entity)) return true;
  const EntityClass surface = BXUtils().EntityGetGeometryClass(entity);
  const bool isCopied = surface == EntityClass::Plane || surface == EntityClass::Cylinder;
  // Other kinds of surface are left alone and still give true, so true means that nothing failed,
  // not that the entity is fixed.
  if (!isCopied && !CSysAttribData::IsGeneralSurfaceUnderType(surface)) return true;

  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(entity, shape);
  Geometry* const geometry = GetOrMakeGeometry({entity, nullptr}, true, true);
  if (!geometry) return false;
  geometry->AddToQuaSen();
  // A general surface gets no copy and is fixed directly. It is not entered in the map either, so
  // a second call fixes it again.
  if (!isCopied) {
    geometry->Fix(true);
    return true;
  }
  GeometryBase* copy = nullptr;
  if (surface == EntityClass::Plane) copy = GPlane::Create(GetDimSys(), shape.position, shape.axis);
  if (surface == EntityClass::Cylinder) {
    copy = GCylinder::Create(GetDimSys(), shape.position, shape.axis, shape.radius);
  }
  copy->AddToQuaSen();
  copy->Fix(true);
  TypedBond::Add(DimSysDTypeCoincident, {geometry, copy});
  effectivelyFixedEntities_[entity] = copy;
  return true;
}

bool Solver::FixReference(ReferenceBase* reference, Relation* relation) {
  // The code stays in the solver, so records that AddFoundRecord builds afterwards fail with it
  // too.
  if (!reference->IsFEVGReference()) {
    solverResult_ = QOR::ResultTypeNotAllowed;
    return false;
  }
  const GeometrySubtype subtype =
      relation ? GetRelatedPart(relation->GetRelationSubtype(reference)) : GeometrySubtype::Whole;
  AddToBodyStarMap(reference, subtype);
  // The geometry of the related part comes first, and the entity's own is the fallback. When there
  // is neither, nothing is fixed and the result is still true.
  GeometryBase* const part = GetConstructionGeometryForReference(reference, subtype);
  GeometryBase* const fixed = part ? part : FindGeometry(reference, false);
  if (fixed) fixed->Fix(true);

  // What an offset curve is offset from stays too.
  for (int entity = reference->GetEntityTag(); BXUtils().EntityIsLabelledOffsetCurve(entity);) {
    // The base replaces the entity, so the loop climbs a chain: for a curve 9 offset from 8,
    // itself offset from 7, it fixes 8 and then 7. A base that has no geometry is passed over, and
    // the climb goes on.
    if (!BXUtils().OffsetCurveGetBaseEntity(entity, entity)) break;
    if (Geometry* const base = FindGeometry({entity, reference->GetInstance()}, false)) base->Fix(true);
  }
  return true;
}

// Stops at the first reference that is refused; those before it stay fixed. An empty list gives
// true.
bool Solver::FixReferences(const std::vector<ReferenceBase*>& references, Relation* relation) {
  return std::ranges::all_of(references, [&](ReferenceBase* reference) { return FixReference(reference, relation); });
}

// A point at the end of a curve stays at the end.
void Solver::FixHelpParameterAtCurveEnd(TypedBond* bond) {
  // The bond must hold the point first and the curve second. The curve has to be an entity's
  // geometry, because the test for its end needs the tag.
  const GeometryBase* const point = bond->GetGeom(0);
  const auto* const curve = dynamic_cast<const Geometry*>(bond->GetGeom(1));
  DimSysGType type{};
  if (!point || !curve || !curve->GetGType(type)) return;
  if (type != DimSysGTypeConic && type != DimSysGTypeSplineCurve) return;
  Vec position;
  if (point->GetLocation(position, true) && BXUtils().PositionIsAtCurveEnd(position, curve->GetEntityTag())) {
    bond->FixHelpParam(1);
  }
}

Geometry* Solver::DetachEquivalentEntity(int entity, Geometry* geometry, TypedBond** bond) {
  // Nothing to detach when the geometry is named after this entity or does not stand for it.
  if (geometry->GetEntityTag() == entity || !geometry->IsEquivalentEntity(entity)) return geometry;
  const RefDefPair pair{entity, nullptr};
  // The entry has to go first, or the next call would find the shared geometry again and make
  // nothing.
  geometries_.erase(pair);
  Geometry* const own = GetOrMakeGeometry(pair, true, false);
  if (!own) return nullptr;

  TypedBond* const tie = TypedBond::Add(DimSysDTypeCoincident, {geometry, own});
  // An earlier code is kept. The new geometry is still returned, but without a bond, and the
  // caller's bond pointer is not written.
  if (!tie) {
    if (!solverResult_) solverResult_ = QOR::ResultTypeNotAllowed;
    return own;
  }
  if (bond) *bond = tie;
  if (const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(entity, nullptr)) {
    const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
    // Only a sole class can be taken as the owner of the tie; with none or several, no class is
    // told.
    SolverEquivalenceClass* const owner = classes.size() == 1 ? FindSolverEquivalenceClass(classes.front()) : nullptr;
    if (owner) owner->AddMember(own, tie);
  }
  return own;
}

void Solver::DetachEquivalentEntity(const RefDefPair& pair) {
  if (const auto known = geometries_.find(pair); known != geometries_.end()) {
    DetachEquivalentEntity(pair.entity, known->second, nullptr);
  }
}

void Solver::DeleteGeometriesAndBonds(const Pairs& entities,
                                      const std::vector<std::pair<RefDefPair, GeometrySubtype>>& made) {
  std::vector<Bond*> bonds;
  std::vector<GeometryBase*> geometries;
  const auto remove = [&](GeometryBase* geometry) {
    AppendNew(geometries, geometry);
    // A bond between two geometries that both go is met twice, once from each end, but must be
    // removed once.
    for (Bond* const bond : GetDimSys().GetDNodesOfG(geometry)) AppendNew(bonds, bond);
  };
  for (const RefDefPair& pair : entities) {
    // The star forgets the entity even when the checks below skip its geometry.
    if (BodyStar* const star = GetBodyStar(pair.entity)) star->Forget(pair.entity);
    if (Bond* const bond = RemoveProfileEntityConstraint(pair.entity)) AppendNew(bonds, bond);
    const auto known = geometries_.find(pair);
    if (known == geometries_.end() || !known->second->DoesQuaSenNodeExist()) continue;
    remove(known->second);
    geometries_.erase(known);
  }
  for (const auto& [pair, subtype] : made) {
    if (BodyStar* const star = GetBodyStar(pair.entity)) star->Forget(pair.entity, subtype);
    // The entry leaves the map whether or not its geometries have nodes; only those with a node
    // are removed from the model.
    const auto known = constructionGeometries_.extract({pair, static_cast<int>(subtype)});
    if (!known) continue;
    for (GeometryBase* const geometry : known.mapped()) {
      if (geometry->DoesQuaSenNodeExist()) remove(geometry);
    }
  }

  // Bonds go before the geometries they join, and a geometry leaves its set before its node goes.
  for (Bond* const bond : bonds) bond->RemoveFromQuaSen();
  for (GeometryBase* const geometry : geometries) {
    if (Set* const set = geometry->GetSet()) set->RemoveGeometry(geometry);
    geometry->RemoveFromQuaSen();
  }
}

}  // namespace VOVERAD019

// What ties entities of profiles to the planes of their profiles.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// Accepts the curves and points that a plane can hold whole. Surfaces and other classes give
// false, and both callers then make no bond.
bool LiesInPlane(EntityClass shape) {
  return shape == EntityClass::Line || shape == EntityClass::Circle || shape == EntityClass::Ellipse ||
         shape == EntityClass::Bcurve || shape == EntityClass::Point;
}

// Of lines or circles alone, and of edges or vertices alone.
std::optional<DimSysDType> GetBondTypeOfAxes(const EquivalenceClass& equivalenceClass) {
  // Sets drop repeats, so a size of one means that the references agree. Two straight edges give
  // {Edge} and {Line} and pass; a straight edge and a round one give two shapes and get no bond.
  // An empty class gives size zero and stops at the same test, before begin() is read.
  std::set<EntityClass> kinds, shapes;
  for (const RefDefPair& pair : equivalenceClass.GetAllReferences()) {
    kinds.insert(BXUtils().EntityGetClass(pair.entity));
    shapes.insert(BXUtils().EntityGetGeometryClass(pair.entity));
  }
  if (kinds.size() != 1 || shapes.size() != 1) return std::nullopt;
  // A circle's direction is its axis, square to the circle's own plane, so parallel suits it
  // whatever the class type.
  if (*shapes.begin() == EntityClass::Circle) return DimSysDTypeParallel;
  if (*shapes.begin() != EntityClass::Line) return std::nullopt;
  // Lines on one axis are all the same line, which can lie in the plane. Lines that share just a
  // direction may lie apart, so only that direction is held, square to the plane's normal.
  return equivalenceClass.GetClassType() == QOR::EquivalenceClassTypeSameAxis ? DimSysDTypeCoincident
                                                                              : DimSysDTypePerpendicular;
}

}  // namespace

// No value means that the entity needs no bond, which is not a failure. The order of the tests
// counts: faces, edges and vertices are settled by their shape alone and never reach the lookup of
// references below.
std::optional<DimSysDType> Solver::DetermineProfileEntityBondType(int entity) const {
  if (!interaction_ || IsTemporarySolver()) return std::nullopt;
  if (configureManager_ && configureManager_->IsRefDefPairFixed({entity, nullptr})) return std::nullopt;
  if (BXUtils().EntityIsFaceEdgeOrVertex(entity)) {
    if (!LiesInPlane(BXUtils().EntityGetGeometryClass(entity))) return std::nullopt;
    return DimSysDTypeCoincident;
  }
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  EquivalenceClass* headOf = nullptr;
  // The head of an equivalence class stands for the whole class, so the class type decides and not
  // the shape of this one entity.
  if (reference && reference->IsEquivalenceClassHeadReference(&headOf)) return DetermineProfileECBondType(*headOf);
  if (interaction_->IsEntityUsedAsRelationshipReferenceGeometry(entity)) return std::nullopt;
  return DimSysDTypeCoincident;
}

std::optional<DimSysDType> Solver::DetermineProfileECBondType(const EquivalenceClass& equivalenceClass) {
  switch (equivalenceClass.GetClassType()) {
    case QOR::EquivalenceClassTypeIdentical: {
      // The call needs somewhere to write the definition; only the class that it returns is used.
      GeometryDefinition ignored;
      const EntityClass shape = equivalenceClass.GetGeometryDefinition(ignored);
      // A B-curve is refused here, though an edge of that shape does get a bond in
      // DetermineProfileEntityBondType.
      if (!LiesInPlane(shape) || shape == EntityClass::Bcurve) return std::nullopt;
      return DimSysDTypeCoincident;
    }
    case QOR::EquivalenceClassTypeSamePlane:
    case QOR::EquivalenceClassTypeSameCentre:
      return DimSysDTypeCoincident;
    case QOR::EquivalenceClassTypeSameAxis:
    case QOR::EquivalenceClassTypeSameDirection:
      return GetBondTypeOfAxes(equivalenceClass);
    default:
      return std::nullopt;
  }
}

// Entities that need no bond, or have theirs, are fine.
bool Solver::AddProfileEntityConstraints(int entity, Geometry* geometry) {
  Profile* profile = nullptr;
  // The insert comes last, so profile is already filled in and only entities that pass the other
  // tests are marked. A second call for the same entity finds it marked and makes no second bond.
  if (!interaction_ || BXUtils().EntityIsFace(entity) || !interaction_->IsProfileEntity(entity, &profile) ||
      !processedProfileEntities_[profile].insert(entity).second) {
    return true;
  }
  GeometryBase* const plane = FindOrMakeProfilePlane(profile);
  if (!plane) return false;
  const std::optional<DimSysDType> type = DetermineProfileEntityBondType(entity);
  // The plane is made before this test, so a profile has one even if this entity gets no bond to
  // it.
  if (!plane->DoesQuaSenNodeExist() || !type) return true;
  // The geometry has to be in the model before a bond can name it.
  if (!geometry->AddToQuaSen()) {
    solverResult_ = QOR::ResultTypeNotAllowed;
    return false;
  }
  TypedBond* const bond = TypedBond::Add(*type, {plane, geometry});
  if (!bond) return false;
  AddProfileBond(profile, bond);
  profileEntityBonds_[entity] = bond;
  return true;
}

}  // namespace VOVERAD019

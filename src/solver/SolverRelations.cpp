// Relations and dimensions in the model, and entities that the topology ties together.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverDimension.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

SolverRelation* Solver::GetSolverRelation(const Relation* relation) const {
  return FindOrNull(solverRelations_, relation);
}

SolverDimension* Solver::GetSolverDimension(const Dimension* dimension) const {
  return FindOrNull(solverDimensions_, dimension);
}

SolverEquivalenceClass* Solver::FindSolverEquivalenceClass(const EquivalenceClass* equivalenceClass) const {
  return FindOrNull(solverEquivalenceClasses_, equivalenceClass);
}

// False also for a class that is not in the model; both lists are then left as they came.
bool Solver::GetBondInformationForSoftEC(EquivalenceClass* equivalenceClass, std::vector<Bond*>& bonds,
                                         std::vector<std::vector<Object*>>& groups) {
  const SolverEquivalenceClass* const known = FindSolverEquivalenceClass(equivalenceClass);
  return known && known->GetSoftBonds(bonds, groups);
}

// The return value says whether the relation is in the model, the result whether that went well.
// One that is already there counts as success and stays as it is, whatever the other arguments
// say.
bool Solver::AddRelation(Relation* relation, bool asRigidGroups, const PairPairs* symmetricPairs,
                         QOR::ResultType* result) {
  QOR::ResultType ignored;
  QOR::ResultType& answer = result ? *result : ignored;
  answer = QOR::ResultTypeSuccess;
  if (solverRelations_.contains(relation)) return true;

  std::unique_ptr<SolverRelation> made = SolverRelation::Create(*this, *relation, asRigidGroups, symmetricPairs);
  if (!made) {
    // The reason is read from solverResult_, as Create itself returns no more than null.
    answer = solverResult_;
    return false;
  }
  if (symmetricPairs) made->SetAdditionalSymmetricEntityPairs(*symmetricPairs);
  // Driven is a relation that is being edited and for which an edited value is listed as well; one
  // of the two is not enough.
  const bool isDriven =
      editedRelations_.contains(relation) &&
      std::ranges::any_of(editedRelationValues_, [relation](const auto& value) { return value.first == relation; });
  // SetNonRigid is tried only after the value was accepted. If either fails, the relation still
  // goes into the model: the function returns true and the result says ResultTypeFailed.
  if (isDriven && !(made->SetValue(relation->GetValue()) && made->SetNonRigid())) answer = QOR::ResultTypeFailed;
  // From here on the map owns it, and GetSolverRelation finds it. It has to be there before
  // ProcessListsForAddBonds runs, which looks up the relation to give it its bonds.
  solverRelations_.emplace(relation, std::move(made));
  return true;
}

// A class without members is refused in either mode. With headReferenceOnly nothing is created: a
// class not yet in the model gives true, and a known one gets its head reference.
bool Solver::AddEquivalenceClass(EquivalenceClass* equivalenceClass, bool headReferenceOnly) {
  if (equivalenceClass->GetMembers().empty()) return false;
  const auto next = solverEquivalenceClasses_.lower_bound(equivalenceClass);
  // Classes are compared by tag, so another object with the same tag counts as known. If it is
  // new, the position found serves as the hint for the insertion below.
  const bool isKnown = next != solverEquivalenceClasses_.end() && next->first->GetTag() == equivalenceClass->GetTag();
  if (headReferenceOnly) return !isKnown || next->second->AddHeadReference();
  if (isKnown) return true;
  std::unique_ptr<SolverEquivalenceClass> made = SolverEquivalenceClass::Create(*this, *equivalenceClass);
  if (!made) return false;
  solverEquivalenceClasses_.emplace_hint(next, equivalenceClass, std::move(made));
  return true;
}

bool Solver::RemoveSolverRelation(Relation* relation) {
  const auto known = solverRelations_.find(relation);
  // An unknown relation counts as removed, on which SolverRelationTrial relies when adding one has
  // failed.
  if (known == solverRelations_.end()) return true;
  // The bonds must leave the library while the SolverRelation is still there to list them.
  for (Bond* const bond : known->second->GetBonds()) bond->RemoveFromQuaSen();
  relationVNodes_.erase(relation);
  solverRelations_.erase(known);
  return true;
}

std::map<RefDefPairPairLessThan::Key, Bond*, RefDefPairPairLessThan> Solver::GetOffsetRelationEndBonds(
    const Relation* relation) const {
  const SolverRelation* const known = GetSolverRelation(relation);
  // A relation that is not in the model gives an empty map.
  return known ? known->GetOffsetDistanceBonds() : SolverRelation::OffsetBonds();
}

// Adding a dimension twice keeps the first one. Unlike AddRelation, it gives no reason for a
// failure.
bool Solver::AddDimension(Dimension* dimension) {
  if (solverDimensions_.contains(dimension)) return true;
  std::unique_ptr<SolverDimension> made = SolverDimension::Create(*this, *dimension);
  if (!made) return false;
  solverDimensions_.emplace(dimension, std::move(made));
  return true;
}

// The first entity carries the others.
bool Solver::AddTopological(const std::vector<int>& entities, QOR::ResultType& result) {
  // The head is tied to each of the others, and these are not tied to one another: {3, 7, 8} asks
  // for the bonds 3-7 and 3-8. An empty list, or a head alone, succeeds without a bond.
  if (entities.empty()) return true;
  const RefDefPair head{entities.front(), nullptr};
  Geometry* geometry = FindGeometry(head, false);
  // The head may belong to a body that has not been taken in so far, so the lookup is repeated
  // after that.
  if (!geometry && AddEntityToBodyStarMap(head.entity)) geometry = FindGeometry(head, false);

  for (std::size_t i = 1; i < entities.size(); ++i) {
    // Without a head no pair can be tied. The first round already decides for the whole list.
    if (!geometry) return AcceptMissingGeometry(result);
    if (!AddTopologicalBond(*geometry, entities[i], result)) return false;
  }
  return true;
}

// An entity without a geometry stays out of the model, unless the host wants to hear of it.
bool Solver::AcceptMissingGeometry(QOR::ResultType& result) const {
  // When the entity is accepted, the result stays as the caller set it.
  if (!interaction_->GetConfigureOptions()->GetUnsupportedGeometryChecking()) return true;
  result = QOR::ResultTypeGeometryNotSolvable;
  return false;
}

// Returns false only through AcceptMissingGeometry; the other ways out count as success.
bool Solver::AddTopologicalBond(Geometry& head, int entity, QOR::ResultType& result) {
  GeometryBase* geometry = nullptr;
  const DimSysDType type = GetTopologicalBondType(head, entity);
  if (heightLockedBcurveEntities_.contains(entity)) {
    SolverHeightLockedBcurve* const curve = GetOrMakeSolverHeightLockedBcurve(entity);
    // A curve that keeps its height is tied by its control point at the head, not as a whole. If
    // that cannot be had, the pair is left out without a report.
    geometry = curve ? curve->GetOrMakeVertexControlPointGeom(head.GetEntityTag()) : nullptr;
    if (!geometry) return true;
  } else {
    const RefDefPair pair{entity, nullptr};
    geometry = FindGeometry(pair, false);
    // A free-form entity that is to coincide with a vertex gets its geometry at once. This is
    // tried before the body star map, and a failure here is not reported to the host.
    if (!geometry && Geometry::EntityIsFreeForm(entity) && BXUtils().EntityIsVertex(head.GetEntityTag()) &&
        type == DimSysDTypeCoincident) {
      geometry = GetOrMakeGeometry(pair, true, true);
      if (!geometry) return true;
    }
    if (!geometry && AddEntityToBodyStarMap(entity)) geometry = FindGeometry(pair, false);
    if (!geometry) return AcceptMissingGeometry(result);
  }
  TypedBond* const bond = TypedBond::Add(type, {&head, geometry});
  // A curve may pass close to the vertex at several parameters. Where the bond depends on one, it
  // is set to the end of the curve.
  if (bond && TypedBond::DoesGeometryRequireHelpDataForBond(geometry, type, &head)) FixHelpParameterAtCurveEnd(bond);
  return true;
}

// A circle that goes once around the tube of a torus is tied to the tube, any other to the surface.
DimSysDType Solver::GetTopologicalBondType(const Geometry& head, int entity) {
  GeometryDefinition torus, circle;
  // The classes are tested before the definitions are read, so most pairs end early. The circle is
  // taken with the transform of the head.
  const bool isCircleOnTorus =
      BXUtils().TopolGetGeometryClass(entity) == EntityClass::Torus &&
      BXUtils().EntityGetGeometryClass(head.GetEntityTag()) == EntityClass::Circle &&
      BXUtils().EntityGetGeometryDefinition(entity, torus) == EntityClass::Torus &&
      BXUtils().EntityGetGeometryDefinition(head.GetEntityTag(), circle, head.GetXform()) == EntityClass::Circle;
  // For a torus with axis (0, 0, 1), a circle around the tube has an axis such as (0, 1, 0); their
  // product is 0, which gives CoincidentAroundSpine. A circle around the hole has the axis (0, 0,
  // 1) itself and gets Coincident.
  return isCircleOnTorus && AreDirsPerpendicular(circle.axis, torus.axis) ? DimSysDTypeCoincidentAroundSpine
                                                                          : DimSysDTypeCoincident;
}

bool Solver::HasBondBetween(const GNode* node, const GeometryBase* other, DimSysDType type) const {
  return std::ranges::any_of(dimSys_->GetDNodesOfG(node), [&](const Bond* bond) {
    // A bond with a third node does not count, even if it joins these two and has the right type.
    DimSysDType found{};
    return bond->GetDType(found) && found == type && bond->GetGNodes().size() == 2 &&
           std::ranges::count(bond->GetGeoms(), other) > 0;
  });
}

// A pair can be added only if nothing stands for it yet, be it a geometry, a group, an offset
// construction or a replacement entity. A temporary solver takes none.
bool Solver::CanAddRefDefPair(const RefDefPair& pair) const {
  return !IsTemporarySolver() && !geometries_.contains(pair) && !entityGroups_.contains(pair) &&
         !FindOffsetConstruction(pair.entity) && !GetReplacementEntity(pair.entity);
}

// Unlike CanAddRefDefPair, this allows a pair that already has a geometry. What rules it out is a
// group, a replacement, or a change under way in a profile or sketch.
bool Solver::CanRefDefPairBeEquivalenceMember(const RefDefPair& pair) const {
  if (IsTemporarySolver() || !BXUtils().EntityIsFaceEdgeOrVertex(pair.entity) || GetReplacementEntity(pair.entity)) {
    return false;
  }
  const bool isBeingChanged = interaction_->IsProfileOrSketchEntity(pair.entity) &&
                              interaction_->GetOperationsManager()->IsEntityBeingChanged(pair.entity);
  if (isBeingChanged || entityGroups_.contains(pair)) return false;
  // Only a profile edge can fail here, and only if it belongs to a loop.
  return !interaction_->EntityIsProfileEdge(pair.entity) || !interaction_->EntityIsEdgeOfLoop(pair.entity);
}

void Solver::AddProfileBond(Object* profile, Bond* bond) { profileBonds_[profile].push_back(bond); }

// The caller takes the bond out of the library.
Bond* Solver::RemoveProfileEntityConstraint(int entity) {
  // Extracting takes the entry out of the map but keeps it in the handle, so the bond can still be
  // read at the end. A second call for the same entity returns null.
  const auto known = profileEntityBonds_.extract(entity);
  if (!known) return nullptr;
  Profile* profile = nullptr;
  // An entity that is no longer in a profile has no lists to tidy up, but its bond is returned all
  // the same.
  if (interaction_->IsProfileEntity(entity, &profile)) {
    std::list<Bond*>& bonds = profileBonds_[profile];
    // The bond need not be in the list of the profile, so it is looked for before it is erased.
    if (const auto listed = std::ranges::find(bonds, known.mapped()); listed != bonds.end()) bonds.erase(listed);
    processedProfileEntities_[profile].erase(entity);
  }
  return known.mapped();
}

HelpDataMap Solver::GetRelationHelpData(const Relation* relation) const {
  HelpDataMap all;
  const SolverRelation* const found = GetSolverRelation(relation);
  // A relation that is not in the model gives an empty map. Bonds that are not typed, and
  // geometries without help data, add nothing to it.
  for (const Bond* const bond : found ? found->GetBonds() : std::list<Bond*>()) {
    const TypedBond* const typed = bond->AsTypedBond();
    for (GeometryBase* const geometry : typed ? typed->GetGeoms() : std::vector<GeometryBase*>()) {
      HelpData help;
      if (typed->GetHelpData(geometry, help)) all.emplace(geometry, help);
    }
  }
  return all;
}

}  // namespace VOVERAD019

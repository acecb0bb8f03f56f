/*
 * Drives relations to target values in a solver and reports what that touches: seeds, anchors,
 * blends, plates and tied faces. values_ holds the target of each changed relation and signs_ its
 * direction against the common value; newRelation_ is set instead when one is being added, and
 * with neither the operation stands for solving everything anew. AddSolverData sets up the solver
 * in one of two ways, depending on the configure algorithm. After that SetRelationValue alters the
 * targets, SetupForSolve passes them on, and ApplyRelationValues finally writes them into the
 * relations.
 */
#include "modelling/operations/RelationOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "configure/ConfigureOptions.h"
#include "features/ModelDataCache.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/records/BendRadiusChangeData.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Loop.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

using BendRadiusChanges = std::set<BendRadiusChangeData, BendRadiusChangeDataLessThan>;

bool UsesAlgorithm2(const Interaction& interaction) {
  return BaseOf(interaction).GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
}

// A radius of a bend. One that several bends share is none of theirs.
void CollectBendRadiusChange(Relation& relation, bool isNew, BendRadiusChanges& changes) {
  // Only the first reference of a radius relation is looked at, so one without references has to
  // be turned away before front().
  if (relation.GetRelationType() != QOR::RelationTypeRadius || relation.GetReferences().empty()) return;
  const ReferenceBase* const reference = relation.GetReferences().front();
  std::vector<BendConstruction*> bends;
  for (Object* const user : reference->GetUsingObjects()) {
    if (auto* const bend = dynamic_cast<BendConstruction*>(user)) bends.push_back(bend);
  }
  // No bend means that the radius is something else's; two or more mean that it is shared. Neither
  // is recorded.
  if (bends.size() != 1) return;
  changes.insert({bends.front()->GetConnector(), &relation, bends.front()->GetOuterGeometry() != reference, isNew});
}

// All bends of a row have one radius.
void ExpandRows(const Interaction& interaction, BendRadiusChanges& changes) {
  // Grows the set while walking it, which std::set allows, as inserting leaves its iterators
  // valid. New entries that sort behind the current one are visited too, but they only lead to
  // connectors of the same rows, which the set turns away as duplicates, so the walk ends.
  for (const BendRadiusChangeData& change : changes) {
    for (const ContourFlange* const flange : BaseOf(interaction).GetContourFlanges()) {
      // A negative column says that the connector is in no row of this flange.
      if (flange->GetColumnForRowConnector(change.connector) < 0) continue;
      for (const int connector : flange->GetAllConnectorsInSameRowAs(change.connector)) {
        changes.insert({connector, change.relation, change.isInner, change.isNewRelation});
      }
    }
  }
}

// Used by GetAnchors: any type other than these three counts as fixing where the centre of an arc
// lies.
bool PlacesCentre(const Relation* relation) {
  const QOR::RelationType type = relation->GetRelationType();
  return type != QOR::RelationTypeRadius && type != QOR::RelationTypeEqualRadius && type != QOR::RelationTypeTangent;
}

bool BringsEndsTogether(const Relation& relation) {
  // Some types have no gap by nature; others have their value as the gap and count only when it is
  // zero within tolerance. Such a relation brings its ends together at 0 but not at 5.
  const RelationTraits::Gap gap = TraitsOf(relation.GetRelationType()).gap;
  return gap == RelationTraits::Gap::None || (gap == RelationTraits::Gap::Value && IsZeroLinear(relation.GetValue()));
}

void AppendSeeds(const ReferenceBase& reference, std::vector<RefDefPair>& seeds) {
  // A loop stands for its edges and is not a seed itself. If the referenced object is no Loop, the
  // reference is treated like an ordinary one below.
  if (const auto* const loop =
          reference.IsLoopReference() ? dynamic_cast<Loop*>(reference.GetReferencedObject()) : nullptr) {
    for (const Reference* const edge : loop->GetReferences()) seeds.push_back(edge->GetRefDefPair());
    return;
  }
  seeds.push_back(reference.GetRefDefPair());
  if (!reference.IsEquivalenceClassHeadReference()) return;
  for (const EquivalenceClass* const owner : reference.GetEquivalenceClasses()) {
    // A reference may head one class and be a plain member of another; only the classes it heads
    // bring their members along.
    if (owner->GetHeadReference() != &reference) continue;
    const std::vector<RefDefPair> members = owner->GetAllReferences();
    seeds.insert(seeds.end(), members.begin(), members.end());
  }
}

}  // namespace

RelationOperation::RelationOperation(Interaction* interaction) : Operation(interaction) {}
RelationOperation::RelationOperation(Interaction* interaction, Relation* newRelation)
    : Operation(interaction), newRelation_(newRelation) {}

RelationOperation::RelationOperation(Interaction* interaction, Relation* relation, double value)
    : Operation(interaction) {
  // Without a relation both maps stay empty, and the operation acts like the one that solves
  // everything.
  if (!relation) return;
  values_[relation] = value;
  signs_[relation] = 1;
}

RelationOperation::RelationOperation(Interaction* interaction, const std::vector<Relation*>& relations)
    : Operation(interaction) {
  // The first relation that is not null sets the sign. Values of 5, 5 and -5 give the signs 1, 1
  // and -1, which SetRelationValue later relies on.
  const Relation* first = nullptr;
  for (Relation* const relation : relations) {
    if (!relation) continue;
    if (!first) first = relation;
    values_[relation] = relation->GetValue();
    signs_[relation] = IsEqualLinear(relation->GetValue(), first->GetValue()) ? 1 : -1;
  }
}

QOR::OperationType RelationOperation::GetType() const { return QOR::OperationTypeRelation; }

// An empty result is meaningful: callers such as IsAboutDirections and ResizeRepeatedBlends then
// turn to all relations of the interaction.
std::vector<Relation*> RelationOperation::GetRelations() const {
  if (newRelation_) return {newRelation_};
  std::vector<Relation*> relations;
  for (const auto& [relation, value] : values_) relations.push_back(relation);
  return relations;
}

bool RelationOperation::HasRelation(const Relation* relation) const {
  // The cast is needed just for the key type of the map; nothing is changed through it. A relation
  // that is being added is not found here.
  return values_.contains(const_cast<Relation*>(relation));
}

bool RelationOperation::IsAboutDirections() const {
  const auto isOfDirection = [](const Relation* relation) {
    constexpr QOR::RelationType kTypes[] = {QOR::RelationTypeAngle,         QOR::RelationTypePlanarAngle,
                                            QOR::RelationTypeHalfAngle,     QOR::RelationTypeParallel,
                                            QOR::RelationTypePerpendicular, QOR::RelationTypeEqualDirection};
    return std::ranges::count(kTypes, relation->GetRelationType()) > 0;
  };
  // A relation that cannot be judged at its value counts as not holding.
  const auto holds = [](Relation* relation) {
    bool isSatisfied = false;
    return relation->IsSatisfiedAt(relation->GetValue(), isSatisfied) && isSatisfied;
  };
  // Worked out on the first call and kept, even across ResetConfigure. Where relations are named,
  // their types decide alone; otherwise a direction relation counts only while it does not hold.
  if (!isAboutDirections_) {
    const std::vector<Relation*> named = GetRelations();
    isAboutDirections_ =
        std::ranges::any_of(named, isOfDirection) ||
        (named.empty() && std::ranges::any_of(BaseOf(interaction_)->GetRelations(),
                                              [&](Relation* each) { return isOfDirection(each) && !holds(each); }));
  }
  return *isAboutDirections_;
}

// Configure.

void RelationOperation::AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) {
  // Remembered because HasValidRigidGroups is asked later and must know whether a missing group is
  // a failure.
  needsRigidGroup_ = UseAdaptiveLiftMode();
  if (needsRigidGroup_) {
    std::vector<std::vector<ReferenceBase*>> groups;
    // Several groups are made only if the caller allows them and this operation finds some;
    // otherwise the selection forms a single group.
    if (allSuitMultipleRigidGroups && IsSuitableForMultipleRigidGroups(groups)) {
      MakeMultipleRigidGroups(solver, groups);
    } else {
      MakeRigidGroupFromSelection(solver, false);
    }
  }
  // Leaves early: under the second algorithm neither AddRelation nor SetupForSolve is called from
  // here.
  if (UsesAlgorithm2(*interaction_)) return AddRelationChangeData(solver);
  for (const auto& [relation, value] : values_) solver.SetOperationDrivenRelation(relation, value);
  // The targets have been announced as driven before the relations are added; SetupForSolve then
  // puts in the values, so the solver starts from them.
  for (Relation* const relation : GetRelations()) solver.AddRelation(relation, false, nullptr, nullptr);
  SetupForSolve(solver);
}

// The second algorithm adds the relations itself, and asks the solver which of them change.
void RelationOperation::AddRelationChangeData(Solver& solver) {
  // A new relation is driven without a target value, which nullopt expresses.
  if (newRelation_) solver.SetOperationDrivenRelation(newRelation_, std::nullopt);
  for (const auto& [relation, value] : values_) solver.SetOperationDrivenRelation(relation, value);
  // A single relation has nothing to share. For several, one node and value are made once and then
  // reused until ResetConfigure drops them; every relation is tied to that value, so that setting
  // it moves them together.
  if (values_.size() > 1) {
    if (!sharedValue_) {
      solver.MakeEqualDistanceNodeAndValue(sharedDistance_, sharedValue_);
      sharedValue_->SetValue(values_.begin()->second);
    }
    for (const auto& [relation, value] : values_) solver.AddEqualDistanceValue(relation, sharedValue_);
  }
  BendRadiusChanges changes;
  if (newRelation_) CollectBendRadiusChange(*newRelation_, true, changes);
  for (const auto& [relation, value] : values_) CollectBendRadiusChange(*relation, false, changes);
  // Has to run before the changes are handed over, or bends in the same row would keep their old
  // radius.
  ExpandRows(*interaction_, changes);
  solver.Sheetmetal().SetBendRadiusChanges(changes);
}

// What the ends of the relations carry along moves in groups of its own.
bool RelationOperation::IsSuitableForMultipleRigidGroups(std::vector<std::vector<ReferenceBase*>>& groups) {
  // Emptied first, so that the caller finds no old groups even when the answer is false.
  groups.clear();
  if (!UsesAlgorithm2(*interaction_)) return false;
  for (const Relation* const relation : GetRelations()) {
    for (ReferenceBase* const reference : relation->GetReferences()) {
      const Relation::EndData* const end = relation->GetEndData(reference);
      std::vector<ReferenceBase*> moving;
      // A reference without end data has no supports and so forms no group. A relation with two
      // references, of which one has two moving supports, gives one group of two.
      for (std::size_t i = 0; end && i < end->supports.size(); ++i) {
        const auto& [support, behaviour] = end->supports[i];
        if (behaviour == QOR::RelationEndBehaviourTypeMoving) moving.push_back(support);
      }
      if (!moving.empty()) groups.push_back(std::move(moving));
    }
  }
  return !groups.empty();
}

void RelationOperation::MakeMultipleRigidGroups(Solver& solver,
                                                const std::vector<std::vector<ReferenceBase*>>& groups) {
  // Groups of an earlier configure are forgotten before new ones are made. A group that the solver
  // refuses is skipped; if all are refused, no lift constructions are made and HasValidRigidGroups
  // finds nothing in multipleRigidGroups_.
  multipleRigidGroups_.clear();
  multipleRigidGroupEntities_.clear();
  for (const std::vector<ReferenceBase*>& group : groups) {
    EntityGroup* const made = solver.MakeEntityGroup(group, false, nullptr);
    if (!made) continue;
    multipleRigidGroups_.push_back(made);
    for (const RefDefPair& pair : made->GetRefDefPairs()) multipleRigidGroupEntities_.insert(pair.entity);
  }
  if (!multipleRigidGroups_.empty()) MakeAdaptiveLiftConstructionsForGroups(solver);
}

bool RelationOperation::HasValidRigidGroups() const {
  return !needsRigidGroup_ || rigidGroup_ || !multipleRigidGroups_.empty();
}

void RelationOperation::ResetConfigure() {
  // The targets return to what the relations hold now, while the signs stay as the constructor set
  // them. The node and value below are the solver's, so they are only let go; the next
  // AddRelationChangeData makes new ones.
  for (auto& [relation, value] : values_) value = relation->GetValue();
  sharedDistance_ = nullptr;
  sharedValue_ = nullptr;
  Operation::ResetConfigure();
}

// Solve.

void RelationOperation::SetupForSolve(Solver& solver) {
  for (const auto& [relation, value] : values_) {
    // Made non-rigid only where the solver has accepted the value.
    if (solver.SetRelationValue(relation, value)) solver.SetRelationNonRigid(relation);
  }
}

void RelationOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  for (Relation* const relation : GetRelations()) solver.SetRelationDriving(relation);
}

bool RelationOperation::SetRelationValue(Relation* relation, double value) {
  const auto sign = signs_.find(relation);
  if (sign == signs_.end()) return false;
  // A sign is 1 or -1, so multiplying by it also undoes it. With signs 1, 1 and -1, setting the
  // third relation to -8 gives a common value of 8, and the targets become 8, 8 and -8. The shared
  // value, where there is one, has to follow, or the solver would keep the old one.
  const double common = sign->second * value;
  for (auto& [changed, own] : values_) own = signs_.at(changed) * common;
  if (sharedValue_) sharedValue_->SetValue(common);
  return true;
}

double RelationOperation::GetAppliedValue(Relation& relation) const {
  // The relation must be one that the operation changes, since at() throws for any other.
  return relation.GetReachedValue(values_.at(&relation));
}

void RelationOperation::ApplyRelationValues() {
  // A relation that is being added has no entry in values_ and is not written.
  for (const auto& [relation, value] : values_) relation->SetValue(GetAppliedValue(*relation));
}

// Faces that are driven into one plane may become one.
bool RelationOperation::AreEndsKept() const {
  // Relations driven to zero are excused from having valid ends, and so is a new one that brings
  // its ends together. At a value of 5 a dangling relation makes the answer false, at 0 it does
  // not.
  const auto hasEnds = [](const Relation& relation) {
    return !relation.GetIsDangling() && relation.IsReferenceCombinationValid();
  };
  if (newRelation_ && !BringsEndsTogether(*newRelation_) && !hasEnds(*newRelation_)) return false;
  return std::ranges::all_of(values_, [&hasEnds](const auto& driven) {
    const auto& [relation, value] = driven;
    return IsZeroLinear(value) || hasEnds(*relation);
  });
}

// What it touches.

void RelationOperation::GetSeedData(RefDefPairs& seeds) {
  GetAdaptiveLiftSeedData(seeds);
  GetRelationSeeds(seeds);
}

void RelationOperation::GetRelationSeeds(RefDefPairs& seeds) const {
  for (const Relation* const relation : GetRelations()) {
    for (const ReferenceBase* const reference : relation->GetReferences()) AppendSeeds(*reference, seeds);
  }
}

// A round corner gets its new radius between the edges beside it: both stay, or neither. Where a relation places its
// centre, these make room.
std::vector<Operation::RefDefPairs> RelationOperation::GetAnchors() const {
  std::vector<RefDefPairs> anchors;
  for (const Relation* const relation : GetRelations()) {
    if (relation->GetRelationType() != QOR::RelationTypeRadius) continue;
    for (const ReferenceBase* const arc : relation->GetReferences()) {
      // An arc that is no round corner gives no anchor, nor does one whose centre another relation
      // places. Both side edges take the arc's instance and go into one entry, which is what binds
      // them to each other.
      const std::optional<SmoothArc> corner = FindRoundCorner(arc->GetEntityTag());
      if (!corner || std::ranges::any_of(arc->GetRelations(), PlacesCentre)) continue;
      anchors.push_back({{corner->sides[0], arc->GetInstance()}, {corner->sides[1], arc->GetInstance()}});
    }
  }
  return anchors;
}

void RelationOperation::GetRDPsWithOperationRigidity(RefDefPairSet& pairs) {
  for (const Relation* const relation : GetRelations()) {
    if (relation->GetRelationType() != QOR::RelationTypeRigid) continue;
    for (const ReferenceBase* const reference : relation->GetReferences()) pairs.insert(reference->GetRefDefPair());
  }
}

std::vector<RefDefPair> RelationOperation::GetCylindersOfRadii() const {
  std::vector<RefDefPair> cylinders;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const auto& [relation, value] : values_) {
    if (relation->GetRelationType() != QOR::RelationTypeRadius || relation->GetReferences().empty()) continue;
    const RefDefPair pair = relation->GetReferences().front()->GetRefDefPair();
    // Whether it is a face is asked first, as an edge may be the reference of a radius too.
    const bool isCylinder =
        kernel.EntityIsFace(pair.entity) && kernel.EntityGetGeometryClass(pair.entity) == EntityClass::Cylinder;
    if (isCylinder) cylinders.push_back(pair);
  }
  return cylinders;
}

void RelationOperation::GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) {
  for (const RefDefPair& pair : GetCylindersOfRadii()) {
    // Cylinders within an instance are left out, because the list carries bare entities and could
    // not tell which instance was meant.
    if (!pair.instance) blends.push_back(pair.entity);
  }
}

void RelationOperation::GetPlatesChangingRadius(std::set<int>& plates) {
  for (const RefDefPair& pair : GetCylindersOfRadii()) {
    // Zero stands for no plate. Two faces of the same plate leave one entry in the set.
    const int plate = BaseOf(interaction_)->Model()->FaceIsLayerFace(pair.entity)
                          ? BaseOf(interaction_)->Model()->FaceGetPlate(pair.entity)
                          : 0;
    if (plate) plates.insert(plate);
  }
}

QOR::StepFaceType RelationOperation::GetStepFaceType() const {
  return BaseOf(interaction_)->GetExactDragging() ? BaseOf(interaction_)->GetStepFaceTypeDragging() : QOR::StepFaceOff;
}

// Blends that repeat one in a pattern get its new radius with it. The solver knows only those that belong to an
// occurrence alone.
void RelationOperation::ResizeRepeatedBlends(FaceChanger& changer) const {
  // Without patterns there is nothing that repeats a blend.
  if (BaseOf(interaction_)->GetPatterns().empty()) return;
  const ModelQuestion model = BaseOf(interaction_)->Model();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // A copy, so that adding all relations below does not turn them into ones that the operation
  // changes.
  Values values = values_;
  if (GetRelations().empty())
    for (Relation* const relation : BaseOf(interaction_)->GetRelations())
      values.emplace(relation, relation->GetValue());
  for (const auto& [relation, value] : values) {
    if (relation->GetRelationType() != QOR::RelationTypeRadius || relation->GetReferences().empty()) continue;
    const int blend = relation->GetReferences().front()->GetEntityTag();
    double radius = 0, own = 0;
    // The order matters: radius is filled by the second test and compared in the third. A blend
    // already at its target needs nothing.
    if (kernel.EntityGetGeometryClass(blend) != EntityClass::Cylinder || !model->EntityGetBlendRadius(blend, radius) ||
        IsEqualLinear(radius, value)) {
      continue;
    }
    std::vector<int> others;
    // Only copies that still have the old radius follow. If a blend of 2 is driven to 3, a copy of
    // 2 goes along and one of 4 stays as it is.
    for (const int other : GetRepeatedFaces(*interaction_, blend))
      if (model->EntityGetBlendRadius(other, own) && IsEqualLinear(own, radius)) others.push_back(other);
    std::vector<int> chains;
    // Blends that depend on each other have to change together, so the copies are widened to their
    // chains first.
    if (!others.empty()) model->EntityGetBlendExcChainWithMutuallyDependent(others, chains);
    for (const int other : chains) {
      if (KYMFaceChangeOperationData* const change = changer.AddOwnOperation(other))
        change->GenerateBlendDataOperation(nullptr, radius, value, changer.IsSweptFace(other), false);
    }
  }
}

// An offset relation whose distance the edit changes lays its one end at the new distance from the other.
bool RelationOperation::AddTiedFaceChanges(FaceChanger& changer) {
  ResizeRepeatedBlends(changer);
  // Again a copy: the new relation takes part here with its own value but must not enter values_.
  // Relations other than offsets are then removed.
  Values values = values_;
  if (newRelation_) values.emplace(newRelation_, newRelation_->GetValue());
  std::erase_if(values, [](const auto& value) { return value.first->GetRelationType() != QOR::RelationTypeOffset; });

  // Taken once before the loop, so each offset relation judges by the same set of moved faces,
  // while the propagation is shared and carries on from one to the next.
  const std::set<int> movedFaces = changer.GetChangedEntities();
  FaceChangePropagation propagation = changer.MakePropagation();
  return std::ranges::all_of(values, [&](const auto& value) {
    auto* const connection = static_cast<ConfigureConnectionOffsetRelation*>(
        changer.GetConfigureConnections().GetConfigureConnectionRepresentingOffsetRelation(value.first));
    // Nothing to do counts as success: either no connection stands for the relation, or it has
    // been used already.
    if (!connection || connection->IsUsedInKYMPropagation()) return true;
    // Marked before the change is generated, so that a connection met again is not used twice. The
    // first one that fails ends the walk and makes the result false.
    connection->SetUsedInKYMPropagationFlag(true);
    return connection->GenerateRelationValueChangeOperation(value.second, movedFaces, propagation);
  });
}

}  // namespace VOVERAD019

// One relation of the model on its way into the solver.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "solver/Solver.h"
#include "solver/dimsys/EquationData.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {

// Brings one relation into the solver together with what depends on it. CheckShouldProcessRelation
// first sorts out relations that are let go, refused or without effect; the rest are added as
// found data, then entered in the behaviour graph, and at the end their symmetric plates and
// equations follow. Equations lead back into ProcessRelationData for their other relations, so the
// marks on processed relations and equations are what ends the recursion. The answer true means
// that the work may go on, also when the relation was skipped, and false that adding it failed or
// was refused. Value rules for offsets and soft relations are registered with the manager as
// clusters.
bool ConnectedRelations::ProcessRelationData(Relation* relation, const int* entity) {
  // Marked before any work, because the equations below can come back to the same relation. A
  // second call answers true without doing anything.
  if (!manager_.MarkProcessed(*relation)) return true;
  const ProcessingCheck check = CheckShouldProcessRelation(*relation, entity);
  if (!check.isToBeProcessed) return check.answer;

  const bool isOffset = relation->GetRelationType() == QOR::RelationTypeOffset;
  // An offset that is already in the found data is added from there, so that no second entry is
  // built for it.
  if (isOffset && manager_.GetFoundData().ContainsQORObject(relation->GetTag())) {
    // The face change carries a pure one.
    if (!manager_.Purity().IsOffsetRelationConnectionImpure(*relation, entity)) return true;
    manager_.AddKnownFoundDataToSolver(*manager_.GetFoundData().ContainsQORObject(relation->GetTag()));
  } else {
    ConfigureFoundData data = {.type = ConfigureFoundDataType::Relation,
                               .callbackFeature = relation->GetConfigureEntity(),
                               .object = relation,
                               .addRelationAsRigidGroups = ShouldAddRelationAsRigidGroups(*relation)};
    const bool isOfClasses = !relation->IsBetweenEquivalenceClasses().empty();
    // The pairs go into data, so they have to be gathered before it is handed to the solver below.
    if (relation->GetRelationType() == QOR::RelationTypeSymmetric && isOfClasses &&
        relation->GetReferenceBoundaryReferences(relation->GetReference(0)).empty()) {
      AddImplicitSymmetricPairs(*relation, data);
    }
    // A relaxed relation ends here, so it reaches neither the behaviour graph nor its equations.
    if (BaseOf(interaction_).GetFoundDataManager().IsRelaxed(data)) return true;
    if (manager_.IsRelationFound(relation) && IsOfFreeConic(*relation)) return true;
    if (!manager_.AddFoundDataToSolver(data)) return false;
  }
  // Comes after the relation was added, since AddOffsetValueRules asks the solver for its bonds
  // and looks up its found data.
  if (isOffset && BaseOf(interaction_).DefineOffsetRelationDistanceAsRules(relation)) AddOffsetValueRules(*relation);
  manager_.GetBehaviourGraph().AddRelation(*relation);
  if (relation->GetRelationType() == QOR::RelationTypeSymmetric) {
    if (manager_.IsRelationFound(relation)) KeepMirror(*relation);
    AddConnectedSymmetricPlates(*relation);
  }
  AddConnectedEquations(*relation);
  return true;
}

// The constraint library knows no conics: they follow what lies beside them, unless they are dragged themselves.
bool ConnectedRelations::IsOfFreeConic(const Relation& relation) const {
  // One conic end is enough, provided that none of its identical members is selected or made
  // rigid.
  return std::ranges::any_of(relation.GetReferences(), [this](const ReferenceBase* reference) {
    return kernel_.EntityGetGeometryClass(reference->GetEntityTag()) == EntityClass::Conic &&
           std::ranges::none_of(RefDefPairGetIdenticalMembers(reference->GetRefDefPair()),
                                [this](const auto& member) { return manager_.IsRigidlySelectedOrMadeRigid(member); });
  });
}

// Decides in three steps: relations that are let go are skipped with the answer true, offsets that
// cannot be done are refused with false, and what remains is processed unless it lies within one
// body or is a loop offset whose edges are already collected rigidly.
ConnectedRelations::ProcessingCheck ConnectedRelations::CheckShouldProcessRelation(Relation& relation,
                                                                                   const int* entity) {
  const OperationsManager& operations = *manager_.GetOperationsManager();
  const auto& references = relation.GetReferences();
  const bool isLetGo = BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(references.front(), &relation) ||
                       manager_.IsRelationRelaxed(&relation) || relation.GetIsDangling() ||
                       !relation.IsReferenceCombinationValid();
  // A relation that the operation changes or adds is processed even if it counts as let go.
  if (isLetGo && !operations.IsRelationBeingChanged(&relation) &&
      !operations.IsRelationOrEquivalenceClassBeingAdded(&relation)) {
    return {.isToBeProcessed = false, .answer = true};
  }

  if (relation.GetRelationType() == QOR::RelationTypeOffset) {
    // A replacement entity of 0 means that the reference keeps its own entity.
    const bool isReplaced = std::ranges::any_of(references, [this](const ReferenceBase* reference) {
      return manager_.GetSolver()->GetReplacementEntity(reference->GetEntityTag()) != 0;
    });
    if (relation.GetAlignment() == QOR::AlignmentTypeCurrent && isReplaced) return Refuse(QOR::ResultTypeNotAllowed);
    // An impure offset with non-analytic references is refused only if this operation adds it. One
    // that was there before goes on.
    if (relation.ContainsNonAnalyticReferences() &&
        manager_.Purity().IsOffsetRelationConnectionImpure(relation, entity) &&
        operations.GetRelationsAdded().contains(&relation)) {
      return Refuse(QOR::ResultTypeOffsetImpure);
    }
  }
  // Without an entity there is nothing to compare the ends with, and the body test is left out.
  const bool isWithinBody = entity && IsRelationWithinCoordinateSystemBody(relation, *entity);
  return {.isToBeProcessed = !isWithinBody && CanLoopOffsetRelationBeProcessed(relation), .answer = true};
}

// Sets the result for the host and gives an answer that makes ProcessRelationData return false.
ConnectedRelations::ProcessingCheck ConnectedRelations::Refuse(QOR::ResultType result) {
  manager_.SetConfigureResult(result);
  return {.isToBeProcessed = false, .answer = false};
}

// Its ends move as one anyway.
bool ConnectedRelations::IsRelationWithinCoordinateSystemBody(const Relation& relation, int entity) const {
  if (relation.GetRelationType() == QOR::RelationTypeFixed) return false;
  if (!manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return false;
  const bool isFindByClasses = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  std::vector<int> entities;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    // A class head ends the test, for its members may lie on other bodies.
    if (isFindByClasses && reference->IsEquivalenceClassHeadReference()) return false;
    AppendEntities(*reference, entities);
  }
  entities.push_back(entity);
  return AreEntitiesOnOneCoordinateSystemBody(entities);
}

// A loop reference contributes the entities of all its edges, any other reference its own. Results
// are appended, so what the caller already put in the list stays.
void ConnectedRelations::AppendEntities(const ReferenceBase& reference, std::vector<int>& entities) {
  const auto* const ofLoop = dynamic_cast<const LoopReference*>(&reference);
  if (!ofLoop) return entities.push_back(reference.GetEntityTag());
  for (const Reference* const edge : ofLoop->GetReferencedLoop()->GetReferences())
    entities.push_back(edge->GetEntityTag());
}

bool ConnectedRelations::CanLoopOffsetRelationBeProcessed(const Relation& relation) const {
  if (!relation.IsLoopOffsetRelation()) return true;
  std::vector<bool> senses;
  // A set, since an edge can occur in more than one group of the mapping.
  std::set<Reference*, TaggedEntityPtrLessThan> edges;
  for (const std::vector<Reference*>& group : relation.CollectOffsetLoopEdgeMapping(senses)) {
    edges.insert(group.begin(), group.end());
  }
  return !manager_.GetExpansion().AreReferencesRigidlyCollected({edges.begin(), edges.end()});
}

// Rigid relations qualify by type alone, offsets if they have non-analytic references. Any
// relation with profile entities, offsets included, can also qualify through the profiles.
bool ConnectedRelations::ShouldAddRelationAsRigidGroups(Relation& relation) const {
  const QOR::RelationType type = relation.GetRelationType();
  return type == QOR::RelationTypeRigid ||
         (type == QOR::RelationTypeOffset && relation.ContainsNonAnalyticReferences()) ||
         (relation.ContainsProfileEntities() && manager_.Profiles().ShouldAddRelationAsRigidGroups(relation));
}

// What over-defines the model may be broken, so that it can be let go.
void ConnectedRelations::AddSoftRelationRule(Relation& relation) {
  OverdefiningRelationsAndECs& overdefining = manager_.GetUpdateManager()->GetOverdefiningRelationsAndECs();
  if (!overdefining.ShouldAutoRelaxRelation(&relation)) return;
  manager_.AddNewRuleWithCluster(ConfigureRule::CreateSoftRelationRule(&relation),
                                 ConfigureRuleCluster::SoftRelationsAndECs);
  overdefining.MarkAutoRelaxHandled(&relation);
}

// Each distance that an offset keeps is a rule that can be let go by itself.
void ConnectedRelations::AddOffsetValueRules(Relation& relation) {
  // Once the value has been relaxed explicitly, there is no distance left to keep.
  if (BaseOf(interaction_).GetFoundDataManager().IsRelationValueRelaxedExplicitly(&relation)) return;
  for (const auto& [ends, bond] : manager_.GetSolver()->GetOffsetRelationEndBonds(&relation)) {
    const ConfigureManager2::AddedRule added = manager_.AddNewRuleWithCluster(
        ConfigureRule::CreateOffsetRelationValueRule(&relation, ends), ConfigureRuleCluster::OffsetValue);
    ConfigureFoundData* const data = manager_.GetFoundData().ContainsQORObject(relation.GetTag());
    // The found data records the positions of rules that are new and not redundant, so that a rule
    // shared with something else is not listed as belonging to this relation.
    if (added.isNew && !added.isRedundant && data) data->configureRulePositions.push_back(added.position);
  }
}

// The equation is stored once and shared under each relation in its terms: one with three
// relations appears under three keys. AddConnectedEquations recognises it by its address, so
// separate copies would be processed separately.
void ConnectedRelations::AddEquation(const EquationDataForRelation& equation) {
  const auto shared = std::make_shared<const EquationDataForRelation>(equation);
  for (const auto& [relation, coefficient] : shared->GetTerms()) equations_[relation].push_back(shared);
}

// The relations of an equation come in together.
void ConnectedRelations::AddConnectedEquations(Relation& relation) {
  const auto known = equations_.find(&relation);
  if (known == equations_.end()) return;
  // A copy of the list, so the loop does not depend on the map while ProcessRelationData runs
  // inside it.
  const auto equations = known->second;
  for (const auto& equation : equations) {
    // Marked before its terms are processed. For an equation of A and B reached from A, the call
    // for A returns at once, the call for B finds the equation already marked, and the equation is
    // then added once, after both relations.
    if (!processedEquations_.insert(equation.get()).second) continue;
    for (const auto& [term, coefficient] : equation->GetTerms()) {
      ProcessRelationData(term);
      manager_.GetOperationsManager()->AddVariableRelation(term);
    }
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Equation,
                                   .callbackFeature = relation.GetConfigureEntity(),
                                   .equation = *equation});
  }
}

bool ConnectedRelations::IsRelationUsedByEquation(const Relation* relation) const {
  // The map is keyed by non-const pointers; the cast serves the lookup and nothing is changed
  // through it.
  return equations_.contains(const_cast<Relation*>(relation));
}

}  // namespace VOVERAD019

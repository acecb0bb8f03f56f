/*
 * Collects the host's relations and equivalence classes that the solver holds but that fail a
 * check of their own, so that the solver can be run with or without them. The constructor passes
 * each candidate to AddIfOpen, which fills the objects for the caller and the nodes that LeaveOut
 * and PutBack later take out and return. FindRefused is separate: it asks the relations themselves
 * and needs no solver.
 */
#include "update/OpenIntent.h"

#include <algorithm>
#include <iterator>

#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

OpenIntent::OpenIntent(const Solver& solver, const std::set<int>* among) {
  InteractionBase& interaction = *BaseOf(solver.GetInteraction());
  const OperationsManager& operations = *interaction.GetOperationsManager();
  // A relation operation that lists no relations counts as being about all of them, so nothing is
  // left to be open and both lists stay empty.
  const bool isAboutAll = std::ranges::any_of(operations.GetOperationsOf<RelationOperation>(),
                                              [](const auto* operation) { return operation->GetRelations().empty(); });
  if (isAboutAll) return;
  const auto meant = operations.GetRelationsMeant();
  // Without a set every object is asked about; with one, only those whose tag is in it.
  const auto isAsked = [=](const Object* object) { return !among || among->contains(object->GetTag()); };
  for (Relation* const relation : interaction.GetRelations()) {
    if (!isAsked(relation)) continue;
    const SolverRelation* const solved = solver.GetSolverRelation(relation);
    if (solved && !relation->GetMadeByConfigure() && !meant.contains(relation)) {
      AddIfOpen(*relation, solved->GetHeldNodes());
    }
  }
  for (EquivalenceClass* const shared : interaction.GetEquivalenceClasses()) {
    if (!isAsked(shared)) continue;
    const SolverEquivalenceClass* const solved = solver.FindSolverEquivalenceClass(shared);
    // A class that an operation is just adding belongs to the edit itself and is not open intent.
    if (solved && !operations.IsRelationOrEquivalenceClassBeingAdded(shared)) AddIfOpen(*shared, solved->GetBonds());
  }
}

OpenIntent::Objects OpenIntent::FindRefused(Interaction& interaction) {
  Objects refused;
  const auto meant = BaseOf(interaction).GetOperationsManager()->GetRelationsMeant();
  for (Relation* const relation : BaseOf(interaction).GetRelations()) {
    // A relation that is new, made by the configure or dangling was not part of what the host last
    // updated.
    const bool isOfUpdate = !relation->GetIsNew() && !relation->GetMadeByConfigure() && !relation->GetIsDangling();
    bool isSatisfied = false;
    // A relation whose check fails to give an answer is not counted as refused.
    const bool isOpen = isOfUpdate && !meant.contains(relation) &&
                        relation->IsSatisfiedAt(relation->GetValue(), isSatisfied) && !isSatisfied;
    if (isOpen) refused.insert(relation);
  }
  return refused;
}

// Tests the object alone in a temporary solver, so other conditions cannot hide or cause its
// failure. Here a check that gives no answer counts as open, unlike in FindRefused.
template <class Nodes>
void OpenIntent::AddIfOpen(Object& object, const Nodes& nodes) {
  std::vector<Node*> held;
  std::ranges::copy_if(nodes, std::back_inserter(held), &Node::DoesQuaSenNodeExist);
  if (held.empty()) return;  // it is done without already
  const QOR::Version version = BaseOf(object.GetInteraction())->GetInterfaceVersion();
  TemporarySolver solver(object.GetInteraction(), GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
  bool isSatisfied = false;
  if (solver.IsValidAndSatisfied(object, isSatisfied, nullptr) && isSatisfied) return;
  objects_.insert(&object);
  nodes_.insert(nodes_.end(), held.begin(), held.end());
}

void OpenIntent::LeaveOut() const {
  for (Node* const node : nodes_) node->RemoveFromQuaSen();
}

void OpenIntent::PutBack() const {
  for (Node* const node : nodes_) node->AddToQuaSen();
}

}  // namespace VOVERAD019

/*
 * Tests relations and equivalence classes against the model as it stands and collects those that
 * fail. FindOpenIntent walks both lists of the interaction, passes over what the edit adds and
 * what a configure has found, and asks Holds about the rest. The answer is a snapshot: an
 * operation added afterwards does not change it.
 */
#include "update/intent/OpenIntent.h"

#include <algorithm>

#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/geometry/EntityMiddle.h"

namespace VOVERAD019 {

bool Holds(Object& object) {
  if (auto* const relation = dynamic_cast<Relation*>(&object)) {
    bool isSatisfied = false;
    // A dangling relation counts as holding. One whose value cannot be tested counts as not
    // holding.
    return relation->GetIsDangling() || (relation->IsSatisfiedAt(relation->GetValue(), isSatisfied) && isSatisfied);
  }
  auto* const shared = dynamic_cast<EquivalenceClass*>(&object);
  if (!shared) return true;
  const QOR::Version version = BaseOf(shared->GetInteraction())->GetInterfaceVersion();
  TemporarySolver solver(shared->GetInteraction(), GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
  // Unlike with a relation, doubt speaks for a class: when the solver gives no answer, it counts
  // as holding.
  return solver.AreMembersAlike(*shared, shared->GetMembers()).value_or(true);
}

std::set<const Object*, TaggedEntityPtrLessThan> FindOpenIntent(Interaction& interaction) {
  const OperationsManager& operations = *BaseOf(interaction).GetOperationsManager();
  // An operation that lists no relations is taken to be about all of them, so nothing may be set
  // aside as open.
  const bool isAboutAll = std::ranges::any_of(operations.GetOperationsOf<RelationOperation>(),
                                              [](const auto* operation) { return operation->GetRelations().empty(); });
  if (isAboutAll) return {};
  const KnownMiddles middles;
  std::set<const Object*, TaggedEntityPtrLessThan> open;
  const OperationsManager::Relations meant = operations.GetRelationsAdded();
  // An earlier configure may have found what holds only once the edit is done.
  const NonPersistentObjectManager& found = BaseOf(interaction).GetNonPersistentObjectManager();
  for (Relation* const relation : BaseOf(interaction).GetRelations()) {
    const bool isSaid = !relation->GetMadeByConfigure() && !found.IsCreated(relation);
    if (isSaid && !meant.contains(relation) && !Holds(*relation)) open.insert(relation);
  }
  for (EquivalenceClass* const shared : BaseOf(interaction).GetEquivalenceClasses()) {
    const bool isMeant = operations.IsRelationOrEquivalenceClassBeingAdded(shared);
    if (!isMeant && !found.IsCreated(shared) && !Holds(*shared)) open.insert(shared);
  }
  return open;
}

}  // namespace VOVERAD019

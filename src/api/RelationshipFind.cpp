#include "api/Entries.h"
#include "api/EntryScope.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"

namespace VOVERAD019::Implementation {

// Each way of finding keeps its own record. Appended.
int GetFoundRelations(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  std::vector<int> found;
  const GeometricFindAlgorithm algorithm = entry->GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  if (algorithm == GeometricFindAlgorithmRelationBased) {
    for (const auto& [relation, level] : entry->GetRelationFinder().GetFoundRelations())
      found.push_back(TagOf(relation));
  } else if (algorithm == GeometricFindAlgorithmEquivalenceClassBased) {
    for (const auto& [object, level] : entry->GetNonPersistentObjectManager().GetFoundLevels()) {
      const ObjectType type = object->GetType();
      if (type == ObjectTypeRelation || type == ObjectTypeEquivalenceClass) found.push_back(TagOf(object));
    }
  }
  AppendToHost(found, tags);
  return static_cast<int>(found.size());
}

int GetFoundRelationLevel(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  auto* const relation = entry.Find<VOVERAD019::Relation>(object, ResultTypeNotAllowed);
  return relation ? entry->GetRelationFinder().GetFoundRelationLevel(relation, &result) : 0;
}

}  // namespace VOVERAD019::Implementation

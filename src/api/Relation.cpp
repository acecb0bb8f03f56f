#include "relations/Relation.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019::Implementation {

int CreateRelation(EntryHandle& handle, RelationType type, const Array<int>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const ConfigureCallbackTimer timer(*entry, InfoCollectorType::CreateRelation);
  return TagOf(VOVERAD019::Relation::Create(entry, type, entry.Get<ReferenceBase>(references), result));
}

int GetRelationCount(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? static_cast<int>(entry->GetRelations().size()) : 0;
}

int GetRelation(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? entry.TagAt(entry->GetRelations(), index) : 0;
}

}  // namespace VOVERAD019::Implementation

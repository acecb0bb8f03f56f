#include "api/LaminarEdge.h"

#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/EntryScope.h"

namespace VOVERAD019::Implementation {

// All or none: the partitions go back when one edge fails.
void DeleteLaminarEdgeControls(EntryHandle& handle, const Array<int>& edges, int, ResultType& result) {
  constexpr int laminarEdgeRelation = 50945;  // the toolkit's number
  const EntryScope entry(handle, result);
  entry.See(edges);
  if (!entry || result) return;
  BXUtils& kernel = entry->GetBXUtils();
  std::map<int, int> marks;  // by partition
  bool isDone = edges.GetSize() > 0;
  for (const int edge : edges) {
    const QORBody body = entry->EntityGetParentBody(edge);
    isDone = isDone && body.IsNotNull();
    if (!isDone) break;
    int& mark = marks[body.GetPartition()];
    if (!mark) mark = kernel.PartitionMakePmark(body.GetPartition());
  }
  for (const int edge : edges) {
    isDone = isDone && KYMUtils::EntityRemoveRelation(entry->GetInterfaceVersion(), edge, laminarEdgeRelation) == 0;
  }
  for (const auto& [partition, mark] : marks) {
    if (!isDone) kernel.PmarkGoto(mark);
    kernel.PmarkDelete(mark);
  }
  if (!isDone) entry.Refuse(ResultTypeFailed);
}

}  // namespace VOVERAD019::Implementation

/*
 * Entry points for loops of edge references: building one, listing its edges, and setting or
 * reading the cap type of an edge or the constrain mode of its ends. Each opens an EntryScope
 * first. Calls on an existing loop then resolve tags through FindLoop or FindEdge and go on only
 * with what these return. Values from the host are checked after the lookup and before the loop is
 * changed.
 */
#include "sheetmetal/Loop.h"

#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/InputChecks.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {
namespace {

using End = VOVERAD019::Loop::End;

VOVERAD019::Loop* FindLoop(const EntryScope& entry, int loop) {
  return entry.Find<VOVERAD019::Loop>(loop, ResultTypeFailed, ResultTypeFailed);
}

// Null, with a code, unless the edge is one of the loop.
std::pair<VOVERAD019::Loop*, const Reference*> FindEdge(const EntryScope& entry, int loop, int edge) {
  VOVERAD019::Loop* const found = FindLoop(entry, loop);
  const auto* const reference = found ? entry.Get<Reference>(edge) : nullptr;
  // Index 0 is the first edge and counts, so only a negative index means that the edge isn't in
  // the loop. The pair comes back with both pointers set or both null, which is why callers test
  // the edge alone.
  if (reference && found->GetIndexOfEdge(reference) >= 0) return {found, reference};
  entry.Refuse(ResultTypeFailed);
  return {};
}

bool IsEnd(const EntryScope& entry, int end) {
  // Callers cast to End right after this, so nothing but 0 and 1 may pass.
  if (end == 0 || end == 1) return true;
  entry.Refuse(ResultTypeFailed);
  return false;
}

}  // namespace

int CreateLoop(EntryHandle& handle, const Array<int>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<Reference*> edges = entry.Get<Reference>(references);
  // One null refuses the whole loop, so Create gets no gaps. An empty list has no nulls and goes
  // on to Create.
  if (std::ranges::count(edges, nullptr) == 0) return TagOf(VOVERAD019::Loop::Create(entry, edges, &result));
  entry.Refuse(ResultTypeFailed);
  return 0;
}

int LoopGetEdges(EntryHandle& handle, int loop, Array<int>& edgeReferences, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindLoop(entry, loop);
  if (!found) return 0;
  ToHost(TagsOf(found->GetReferences()), &edgeReferences);
  return edgeReferences.GetSize();
}

void LoopEdgeSetCapType(EntryHandle& handle, int loop, int edgeReference, LoopEdgeCapType capType, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto [found, edge] = FindEdge(entry, loop, edgeReference);
  if (edge && IsNamed(entry, capType)) found->SetEdgeCapType(edge, capType);
}

void LoopEdgeUnsetCapType(EntryHandle& handle, int loop, int edgeReference, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto [found, edge] = FindEdge(entry, loop, edgeReference);
  // An edge whose cap type can't be removed gives ResultTypeNotFound, apart from the
  // ResultTypeFailed of FindEdge.
  if (edge && !found->RemoveEdgeCapType(edge)) entry.Refuse(ResultTypeNotFound);
}

bool LoopEdgeIsCapEdge(EntryHandle& handle, int loop, int edgeReference, LoopEdgeCapType& capType, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto [found, edge] = FindEdge(entry, loop, edgeReference);
  // False stands for a failed lookup as well as for an edge without a cap; result tells them
  // apart.
  return edge && found->EdgeIsCapEdge(edge, &capType);
}

void LoopEdgeSetPointConstrainMode(EntryHandle& handle, int loop, int edgeReference, int end,
                                   LoopEdgeOpenEndConstrainMode mode, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto [found, edge] = FindEdge(entry, loop, edgeReference);
  if (edge && IsEnd(entry, end) && IsNamed(entry, mode)) found->SetEdgePointConstrainMode(edge, End(end), mode);
}

LoopEdgeOpenEndConstrainMode LoopEdgeGetPointConstrainMode(EntryHandle& handle, int loop, int edgeReference, int end,
                                                           ResultType& result) {
  const EntryScope entry(handle, result);
  const auto [found, edge] = FindEdge(entry, loop, edgeReference);
  // Aligned is also a real mode, so on failure only result shows that this isn't an answer.
  if (!edge || !IsEnd(entry, end)) return LoopEdgeOpenEndConstrainModeAligned;
  return found->GetEdgePointConstrainMode(edge, End(end));
}

}  // namespace VOVERAD019::Implementation

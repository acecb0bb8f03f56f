/*
 * Declares the host's calls on loops of edge references, which name the loop and the edge by tag
 * and an end of the edge by 0 or 1. Read result beside the returned value, since false or a
 * constrain mode can be a real answer or the fallback of a failed call.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateLoop(EntryHandle& handle, const Array<int>& references, ResultType& result);
int LoopGetEdges(EntryHandle& handle, int loop, Array<int>& edgeReferences, ResultType& result);
void LoopEdgeSetCapType(EntryHandle& handle, int loop, int edgeReference, LoopEdgeCapType, ResultType& result);
void LoopEdgeUnsetCapType(EntryHandle& handle, int loop, int edgeReference, ResultType& result);
bool LoopEdgeIsCapEdge(EntryHandle& handle, int loop, int edgeReference, LoopEdgeCapType& capType, ResultType& result);
void LoopEdgeSetPointConstrainMode(EntryHandle& handle, int loop, int edgeReference, int end,
                                   LoopEdgeOpenEndConstrainMode, ResultType& result);
LoopEdgeOpenEndConstrainMode LoopEdgeGetPointConstrainMode(EntryHandle& handle, int loop, int edgeReference, int end,
                                                           ResultType& result);

}  // namespace VOVERAD019::Implementation

#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, ResultType&)> CreateLoop{987};
inline constexpr MainSlot<int(EntryHandle&, int loop, Array<int>& edgeReferences, ResultType&)> LoopGetEdges{988};
inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, LoopEdgeCapType, ResultType&)>
    LoopEdgeSetCapType{1005};
inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, ResultType&)> LoopEdgeUnsetCapType{1006};
// Answers whether the edge has a cap type.
inline constexpr MainSlot<bool(EntryHandle&, int loop, int edgeReference, LoopEdgeCapType& capType, ResultType&)>
    LoopEdgeIsCapEdge{1007};
inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, int end, LoopEdgeOpenEndConstrainMode,
                               ResultType&)>
    LoopEdgeSetPointConstrainMode{1008};
inline constexpr MainSlot<LoopEdgeOpenEndConstrainMode(EntryHandle&, int loop, int edgeReference, int end, ResultType&)>
    LoopEdgeGetPointConstrainMode{1009};

}  // namespace QOR::slot

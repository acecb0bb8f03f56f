#pragma once

// Edges of a profile in a closed or open row, taken as one thing: an offset relation can hold two loops at a distance.
// It takes references made of the loops.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// References to edges, one after the other. `QueryLoopReferencesAreValid` tells whether they meet: LoopNotChained.
// Ask first: the call takes any references, even to faces.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, ResultType&)> CreateLoop{987};

inline constexpr MainSlot<int(EntryHandle&, int loop, Array<int>& edgeReferences, ResultType&)> LoopGetEdges{988};

// A cap only joins the sides of an offset loop at a corner. Name all that the other loop lacks, or the offset never
// holds. No distance holds a cap: when the loop is offset farther, an arc keeps its radius and a line its place. What
// is said of an open end is kept for the host alone: the end stays where it is along its edge. `end` is 0 or 1.

inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, LoopEdgeCapType capType, ResultType&)>
    LoopEdgeSetCapType{1005};
inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, ResultType&)> LoopEdgeUnsetCapType{1006};
inline constexpr MainSlot<bool(EntryHandle&, int loop, int edgeReference, LoopEdgeCapType& capType, ResultType&)>
    LoopEdgeIsCapEdge{1007};
inline constexpr MainSlot<void(EntryHandle&, int loop, int edgeReference, int end, LoopEdgeOpenEndConstrainMode mode,
                               ResultType&)>
    LoopEdgeSetPointConstrainMode{1008};
inline constexpr MainSlot<LoopEdgeOpenEndConstrainMode(EntryHandle&, int loop, int edgeReference, int end, ResultType&)>
    LoopEdgeGetPointConstrainMode{1009};

}  // namespace QOR::slot

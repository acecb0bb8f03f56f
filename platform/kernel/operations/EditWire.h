// Edges and vertices joined, parted and taken away where they stand. Wires mostly, but splitting, merging and turning
// round also serve edges between faces.
#pragma once

#include <span>
#include <vector>

#include "kernel/model/Tracks.h"

namespace kernel {

// At the middle; the old edge keeps its start, or its end. A ring only gets a vertex, and the new edge is 0.
struct SplitOff {
  int vertex = 0, edge = 0;
};
SplitOff SplitEdgeInTwo(int edge, bool keepStart);
// The kept one of the two edges at a vertex goes on over the other and keeps its curve, whether that fits or not.
void MergeEdges(int vertex, int kept);
void ReverseEdge(int edge);

// All that hangs on the gone one goes over to the kept one, which takes its place in its groups.
void MergeVertices(int kept, int gone);
// Vertices at one place, or edges along one curve; the first of each pair stays.
void Knit(int body, std::span<const int> kept, std::span<const int> gone, bool general);

// The edge's end gets a vertex of its own, which is answered. What then hangs together with the edge alone becomes
// a new body.
int TakeEdgeOff(int vertex, int edge);

struct TakenOut {
  std::vector<int> bodies;  // of the edges
  std::vector<int> others;  // pieces into which the rest fell, without that which keeps the body
  std::vector<TagPair> vertices;
};
TakenOut TakeEdgesOut(std::span<const int> edges);

// The gap stays. Vertices without an edge go too.
void DeleteWires(std::span<const int> edges);
// The neighbours go on until they meet in one vertex. Answers the merged vertices; false when the gap cannot be closed:
// the caller undoes what was done so far.
bool DeleteWiresAndClose(std::span<const int> edges, std::vector<TagPair>& merged);

}  // namespace kernel

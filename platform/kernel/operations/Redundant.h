// Topology that parts nothing: an edge between two faces on one surface, a vertex between two edges on one curve.
#pragma once

#include <span>
#include <vector>

#include "kernel/net.h"

namespace kernel {

// Two edges run on smoothly with the same faces beside them; or a closed edge between faces needs no vertex.
bool IsRedundantVertex(int vertex);
bool IsRedundantEdge(int edge);

// Of the given entities, and with `bounds` also of what bounds them, those that part nothing.
std::vector<int> FindRedundant(std::span<const int> topols, bool bounds);

// Faces beside redundant edges become one, the larger of them. Answers the edges that went.
std::vector<int> MergeFaces(std::span<const int> edges, std::vector<Event>& events);

// Removes what is redundant among the given edges and vertices, between the given faces, and vertices that this leaves
// without purpose. The rest stays.
std::vector<Event> DeleteRedundant(std::span<const int> topols);

}  // namespace kernel

#pragma once

#include <vector>

#include "kernel/net.h"

namespace kernel {

// A new vertex on an edge of the net, which keeps its first part; the rest is a new edge. A place at an end is the
// vertex there. Answers the vertex.
int SplitEdge(Net& net, int edge, double t);

// Lays a curve that lies in the face's surface over the face: edges that it meets are split, the face falls into as
// many as the curve parts. What runs along an edge or beside the face leaves no trace. Answers the new edges of the
// net, in the direction of the curve.
std::vector<int> ImprintCurve(Net& net, int face, const CurvePtr& curve, const Interval& within);

}  // namespace kernel

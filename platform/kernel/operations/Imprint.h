#pragma once

#include <vector>

#include "kernel/net.h"

namespace kernel {

// How far a curve that cuts a face should run on behind it, so that it is surely cut at the rim.
constexpr double kBeyond = 1e-3;

// A new vertex on an edge of the net, which keeps its first part; the rest is a new edge. A place at an end is the
// vertex there. Answers the vertex.
int SplitEdge(Net& net, int edge, double t);

// Lays a curve that lies in the face's surface over the face: edges that it meets are split, the face falls into as
// many as the curve parts. What runs along an edge or beside the face leaves no trace. Answers the new edges of the
// net, in the direction of the curve.
std::vector<int> ImprintCurve(Net& net, int face, const CurvePtr& curve, const Interval& within);

// The same on faces of the model; what they are parted into joins them. Answers the tags of the new edges.
std::vector<int> ImprintOnFaces(std::vector<int>& faces, const CurvePtr& curve, const Interval& within);

// Splits the faces of a body along a plane. One that misses it, or only touches, changes nothing.
std::vector<Event> ImprintPlane(int body, const SurfacePtr& plane);

}  // namespace kernel

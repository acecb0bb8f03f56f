// Puts a tool where its boundary does not find its way over the body: beyond a rim, over half a hole, into something
// taller.
#pragma once

#include "kernel/topology/Patch.h"
#include "toolkit/change/Around.h"
#include "toolkit/edit/Ends.h"

namespace toolkit {

// How steeply a wall rises from a face beside an edge that has it on its left: 1 upright, below 0 into the face. Also a
// fillet that begins along the face rises a little.
template <class Face>
double RiseOf(const Net::Face& wall, const kernel::Arc& edge, const Face& from) {
  const double t = edge.within.Middle(), step = 1e-3 * edge.curve->ArcLength(edge.within);
  const kernel::Vec3 p = edge.curve->Point(t), next = p + step * Cross(OutwardAt(wall, p), edge.Tangent(t));
  return HeightOver(from, wall.surface->Point(wall.surface->Nearest(next))) / step;
}

// The net holds the tool alone, in its place, and the whole solid afterwards. The tool stands on the faces in whose
// planes its boundary lies, whether it has room there or not; a closed one just stands in its place. What then runs
// into each other is cut. False when that does not work out, when the tool changes nothing or does not touch the body,
// or does not add or subtract as the KYM::PasteType tells.
bool LayOnBody(Net& net, const Turns& turns, int body, int type);

}  // namespace toolkit

// The open sides of a tool. A pad that was level with two sides of its plate has no faces of its own there: they are
// made where it is put elsewhere.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "kernel/topology/Patch.h"
#include "toolkit/change/reading/Around.h"

namespace toolkit {

// By how much the body's outside turned to a plane face beyond an open edge of a tool, by the edge's tag there.
using Turns = std::map<int, double>;

// In which a tool has ended. A boss stands on its ground, and the walls of a pocket stand on its floor; from a rim the
// body only went on.
struct EndPlane {
  kernel::SurfacePtr surface;
  std::set<int> walls = {};  // of the tool, that stood on it, by the tags from which they were read
  bool IsFoot() const { return !walls.empty(); }
};

// How steeply a wall rises from a face beside an edge that has it on its left: 1 upright, below 0 into the face. Also a
// fillet that begins along the face rises a little.
template <class Face>
double RiseOf(const Net::Face& wall, const kernel::Arc& edge, const Face& from) {
  const double t = edge.within.Middle(), step = 1e-3 * edge.curve->ArcLength(edge.within);
  const kernel::Vec3 p = edge.curve->Point(t), next = p + step * Cross(OutwardAt(wall, p), edge.Tangent(t));
  return HeightOver(from, wall.surface->Point(wall.surface->Nearest(next))) / step;
}

// How a plane face looks in a plane, which may be as inexact as the edges of that face. No: it does not lie there.
kernel::Facing FacingIn(const kernel::Surface& plane, const Net& net, const Net::Face& face);

// Closes an open boundary, as a hole runs, by plane faces that meet as those beside the tool did. Answers the planes of
// its ends; any other face is there only for the time being, as that between a bend and its plate. None where nothing
// tells how it has ended.
std::optional<std::vector<EndPlane>> CloseEnd(Net& net, const Turns& turns, const std::vector<Net::Fin>& boundary);

// Gives the tool the faces that it lacks: what stands out is open at its feet, a hollow at its mouth, and either where
// it is level with a side of a body. False where it lacks none.
bool CloseSides(Net& net, const Turns& turns, const std::vector<Net::Fin>& boundary, int levelWith = 0);

// Whether the sides would close as they are in the body from which the tool was copied. Else the tool is only a part of
// what stands there.
bool ClosesAsItWas(const Net& tool, const Turns& turns, int body);

// In which direction walls would go on beyond their rim. None where they lean.
std::optional<kernel::Vec3> WayOut(const Net& net, const std::vector<Net::Fin>& rim);
// How far it is at most from the rim to a body that lies there; 0: it is not there. None where that is not level, and
// no corner of the rim is farthest from it or it does not lie under all of the rim.
std::optional<double> GapBefore(const Net& net, const std::vector<Net::Fin>& rim, const kernel::Vec3& way, int body,
                                double most);
// Ends the walls farther out, under a face of their own.
bool LeadOut(Net& net, const std::vector<Net::Fin>& rim, const kernel::Vec3& by);

}  // namespace toolkit

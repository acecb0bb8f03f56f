#include "toolkit/edit/Laying.h"

#include <algorithm>
#include <set>

#include "kernel/model/Contents.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Depths.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/edit/Covers.h"
#include "toolkit/edit/Trace.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

constexpr double kLeastEffect = 1e-9;  // of its volume, that a closed tool must have on a body

// Of the tool, as holes in the faces on which it stands.
std::vector<Fins> HolesFor(const Net& tool) {
  std::vector<Fins> holes = OpenLoopsOf(tool);
  for (Fins& hole : holes) {
    std::ranges::reverse(hole);
    for (Net::Fin& fin : hole) fin.forward = !fin.forward;
  }
  return holes;
}

bool LiesIn(const Net& net, const Net::Fin& fin, const Net::Face& face) {
  const Arc arc = ArcOf(net, fin);
  return LiesOn(*arc.curve, arc.within, *face.surface);
}

// Part of a boundary may also be more of the face.
bool MayHold(const Net& net, const Net::Face& face, const Fins& loop, bool isPart) {
  if (!As<Plane>(face.surface)) return false;
  std::vector<Arc> arcs;
  for (const Net::Fin& fin : loop) {
    arcs.push_back(ArcOf(net, fin));
    if (!LiesIn(net, fin, face)) return false;
  }
  return isPart || SweepOf({face.surface.get(), face.forward, {}}, arcs).IsHole();
}

// The beginning of a boundary becomes a loop of its own, with a line between its ends that the rest has, too.
Fins TakePart(Net& net, Fins& loop, Fins::iterator end) {
  Fins part(loop.begin(), end);
  const int from = EndOf(net, part.back()), to = StartOf(net, part.front());
  if (from == to) {  // it touches the rest in a corner alone
    loop.erase(loop.begin(), end);
    return part;
  }
  const Vec3 start = net.vertices[from].point, way = net.vertices[to].point - start;
  Net::Edge line{.curve = MakeLine(start, Unit(way)), .start = from, .end = to};
  line.t1 = Length(way);
  part.push_back({static_cast<int>(net.edges.size()), true});
  loop.erase(loop.begin(), end);
  loop.insert(loop.begin(), {part.back().edge, false});
  net.edges.push_back(line);
  return part;
}

// Takes the part of a boundary that lies in a plane. None unless that is one stretch of several edges.
Fins PartIn(Net& net, const Net::Face& plane, Fins& loop) {
  const auto isIn = [&](const Net::Fin& fin) { return LiesIn(net, fin, plane); };
  const auto out = std::ranges::find_if_not(loop, isIn);
  if (out == loop.end()) return {};
  std::ranges::rotate(loop, out);
  std::ranges::rotate(loop, std::ranges::find_if(loop, isIn));  // the part comes first
  const auto end = std::ranges::find_if_not(loop, isIn);
  return end - loop.begin() < 2 || std::any_of(end, loop.end(), isIn) ? Fins() : TakePart(net, loop, end);
}

// A tool that is level with a side of the body, as a flange at the end of its base, has an open boundary there, too:
// that goes over a corner. Answers the part in the plane of a face; none where there is no such face.
Fins PartAtCorner(Net& net, std::size_t toolFaces, Fins& loop) {
  for (std::size_t i = toolFaces; i < net.faces.size(); ++i)
    if (As<Plane>(net.faces[i].surface))
      if (const Fins part = PartIn(net, net.faces[i], loop); !part.empty()) return part;
  return {};
}

// One that was level with such a side and has left it has an open end there.
Fins PartAtEnd(Net& net, Fins& loop) {
  const Around around(net);
  for (std::size_t i = 0; i < loop.size(); ++i) {
    const Arc arc = ArcOf(net, loop[i]), next = ArcOf(net, loop[(i + 1) % loop.size()]);
    const auto turnTo = [&](const Arc& other) {
      return Cross(arc.Tangent(arc.forward ? arc.within.low : arc.within.high),
                   other.Tangent(other.forward ? other.within.high : other.within.low));
    };
    const Vec3 normal = Length(turnTo(arc)) > kSmooth ? turnTo(arc) : turnTo(next);
    if (Length(normal) < kSmooth) continue;
    const Net::Face end{.surface = MakePlane(Frame(arc.Start(), Unit(normal)))};
    const auto [left, right] = around.sides[loop[i].edge];
    if (FacingOf(net.faces[std::max(left, right)], end) != Facing::No) continue;  // it is beside a face, not an end
    if (const Fins part = PartIn(net, end, loop); !part.empty()) return part;
  }
  return {};
}

// Whether every face of the tool that is left is joined to the body.
bool HangsTogether(const Net& net, const std::set<int>& sources) {
  const Around around(net);
  std::vector<int> next;
  std::set<int> tool, reached;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    if (!net.faces[i].tag && !net.faces[i].from.empty() && sources.contains(net.faces[i].from.front()))
      tool.insert(static_cast<int>(i));
    if (net.faces[i].tag) next.push_back(static_cast<int>(i));
  }
  while (!next.empty()) {
    const int face = next.back();
    next.pop_back();
    if (!reached.insert(face).second) continue;
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        if (const int other = around.sides[fin.edge].Other(face); other >= 0) next.push_back(other);
  }
  return !tool.empty() && std::ranges::includes(reached, tool);
}

// Whether a tool on a face does what is wanted of it. The loop is a hole in that face.
bool IsAsWished(const Net& net, const Fins& loop, const Net::Face& under, int type) {
  if (type == KYM::PasteType::AsRemembered) return true;
  const auto [edge, isForward] = loop.front();
  const Arc arc = ArcOf(net, {edge, !isForward});
  const Vec3 p = arc.curve->Point(arc.within.Middle());
  const Around::Sides sides = Around(net).sides[edge];
  const Vec3 out = PatchOf(net, static_cast<int>(&under - net.faces.data())).NormalAt(p);
  const Net::Face& face = net.faces[isForward ? sides.right : sides.left];
  return (RiseOf(face, p, arc.Tangent(arc.within.Middle()), out) > 0) == (type == KYM::PasteType::Add);
}

}  // namespace

double RiseOf(const Net::Face& face, const Vec3& p, const Vec3& along, const Vec3& outwards) {
  return Dot(Cross(OutwardAt(face, p), along), outwards);
}

bool LayOnBody(Net& net, int body, int type) {
  const Body& record = TheModel().Get<Body>(body);
  const std::vector<int> faces = TagsOf(TheModel(), kFaces, record);
  std::vector<Fins> loops = HolesFor(net);
  const bool isClosed = loops.empty();
  if (record.type != BX::BodyType::Solid) return false;
  const std::size_t toolFaces = net.faces.size();
  std::set<int> sources;
  Box moved;
  for (std::size_t i = 0; i < toolFaces; ++i) {
    sources.insert(net.faces[i].from.begin(), net.faces[i].from.end());
    moved.Add(BoxOf(PatchOf(net, static_cast<int>(i))));
  }
  const double toolVolume = isClosed ? VolumeOf(net) : 0;
  ExtendShape(net, faces);
  for (bool isParted = false; !loops.empty();) {
    Fins& loop = loops.back();
    const auto under = std::find_if(net.faces.begin() + static_cast<std::ptrdiff_t>(toolFaces), net.faces.end(),
                                    [&](const Net::Face& face) { return MayHold(net, face, loop, isParted); });
    if (under != net.faces.end()) {
      if (!IsAsWished(net, loop, *under, type)) return false;
      under->loops.push_back({.fins = loop});
    } else if (const Fins part = PartAtCorner(net, toolFaces, loop); !part.empty()) {
      isParted = true;
      loops.push_back(part);
      continue;
    } else if (isParted && CoverRim(net, loop)) {  // the side was left behind
    } else if (const Fins end = PartAtEnd(net, loop); !end.empty() && CoverRim(net, end)) {
      continue;
    } else {
      return false;
    }
    loops.pop_back();
  }
  const Net apart = isClosed ? net : Net();
  if (!Untangle(net, moved)) return false;
  // A closed one may take a whole piece of the body away, and leave nothing of itself.
  return isClosed ? std::abs(VolumeGained(apart, net) + toolVolume) > kLeastEffect * std::abs(toolVolume)
                  : HangsTogether(net, sources);
}

}  // namespace toolkit

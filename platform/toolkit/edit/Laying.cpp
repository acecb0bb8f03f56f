#include "toolkit/edit/Laying.h"

#include <algorithm>
#include <set>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Untangling.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/edit/Trace.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

constexpr double kLeastEffect = 1e-9;  // of its volume, that a closed tool must have on a body

// Whether all of a loop lies in the plane of a face, as a hole in it. What is level with that alone has no place there.
bool MayHold(const Net& net, const Around& around, const Net::Face& face, const Fins& loop) {
  if (!As<Plane>(face.surface)) return false;
  const auto [left, right] = around.sides[loop[0].edge];
  const Net::Face& own = net.faces[std::max(left, right)];
  const auto isOpen = [&](const Net::Fin& fin) {
    return around.sides[fin.edge].left < 0 || around.sides[fin.edge].right < 0;
  };
  if (FacingOf(own, face) != Facing::No && std::ranges::all_of(FinsRound(own), isOpen)) return false;
  std::vector<Arc> arcs;
  for (const Net::Fin& fin : loop) {
    arcs.push_back(ArcOf(net, fin));
    if (!LiesOn(*arcs.back().curve, arcs.back().within, *face.surface)) return false;
  }
  return SweepOf({face.surface.get(), face.forward, {}}, arcs).IsHole();
}

bool IsOfTool(const Net::Face& face, const std::set<int>& sources) {
  return !face.tag && !face.from.empty() && sources.contains(face.from.front());
}

bool StandsInFront(const Net& net, const Net::Face& wall, const Net::Fin& fin, const Net::Face& plane) {
  return RiseOf(wall, ArcOf(net, {fin.edge, !fin.forward}), plane) > kSmooth;
}

// What has closed the tool may stay where that has ended, or beside it the body. A hollow stays open but where its own
// walls stood.
bool HasRightEnds(const Net& net, const std::set<int>& sources, const std::vector<EndPlane>& ends) {
  const Around around(net);
  for (int i = 0; i < std::ssize(net.faces); ++i) {
    const Net::Face& end = net.faces[i];
    if (end.tag || !end.from.empty()) continue;
    const auto isThere = [&](const SurfacePtr& plane) { return FacingIn(*plane, net, end) != Facing::No; };
    const auto isBeside = [&](const Net::Face& face) { return face.tag && isThere(face.surface); };
    std::vector<int> walls;  // of a hollow before it
    for (const Net::Fin& fin : FinsRound(end))
      if (const int beside = around.sides[fin.edge].Other(i);
          beside >= 0 && IsOfTool(net.faces[beside], sources) && StandsInFront(net, net.faces[beside], fin, end))
        walls.push_back(beside);
    const auto stoodThere = [&](int wall) {
      return std::ranges::any_of(ends, [&](const EndPlane& plane) {
        return plane.walls.contains(net.faces[wall].from.front()) && isThere(plane.surface);
      });
    };
    const bool isEnd = !walls.empty() ? std::ranges::any_of(walls, stoodThere)
                                      : std::ranges::any_of(ends, isThere, &EndPlane::surface) ||
                                            std::ranges::any_of(net.faces, isBeside);
    if (!isEnd) return false;
  }
  return true;
}

// Whether every face of the tool that is left is joined to the body.
bool HangsTogether(const Net& net, const std::set<int>& sources) {
  const Around around(net);
  std::vector<int> next;
  std::set<int> tool, reached;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    if (IsOfTool(net.faces[i], sources)) tool.insert(static_cast<int>(i));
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

}  // namespace

bool LayOnBody(Net& net, const Turns& turns, int body, int type) {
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
  const std::size_t corners = net.vertices.size();
  std::vector<EndPlane> ends;
  for (std::size_t i = 0; i < toolFaces; ++i)
    if (net.faces[i].from.empty()) ends.push_back({net.faces[i].surface});  // it has got that side before
  const Around around(net);
  for (const Fins& loop : loops) {
    const auto under = std::find_if(net.faces.begin() + static_cast<std::ptrdiff_t>(toolFaces), net.faces.end(),
                                    [&](const Net::Face& face) { return MayHold(net, around, face, loop); });
    const bool isUnder = under != net.faces.end();
    if (isUnder) {
      under->loops.push_back({.fins = loop});
      ends.push_back({under->surface});
    } else {
      const auto planes = CloseEnd(net, turns, loop);
      if (!planes) return false;
      ends.insert(ends.end(), planes->begin(), planes->end());
    }
    if (type == KYM::PasteType::AsRemembered) continue;
    // What stands on a face is added. In front of one that closes it there is a hollow.
    const auto [left, right] = Around(net).sides[loop[0].edge];
    const int face = loop[0].forward ? left : right, own = loop[0].forward ? right : left;
    const bool isAdded = StandsInFront(net, net.faces[own], loop[0], net.faces[face]) == isUnder;
    if (isAdded != (type == KYM::PasteType::Add)) return false;
  }
  for (std::size_t i = corners; i < net.vertices.size(); ++i) moved.Add(net.vertices[i].point);
  const Net apart = isClosed ? net : Net();
  if (!Untangle(net, moved)) return false;
  // A closed one may take a whole piece of the body away, and leave nothing of itself.
  return isClosed ? std::abs(VolumeGained(apart, net) + toolVolume) > kLeastEffect * std::abs(toolVolume)
                  : HasRightEnds(net, sources, ends) && HangsTogether(net, sources);
}

}  // namespace toolkit

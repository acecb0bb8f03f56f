#include "toolkit/change/placing/Sharpening.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <optional>
#include <utility>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

// What closes a blend, or lies between two, shrinks to a vertex. The two edges at which it leaves its faces smoothly
// become one, and of a patch nothing is left but the vertex.
class Sharpening {
 public:
  Sharpening(const Net& before, const std::set<int>& blends, Net& net)
      : before_(before), blends_(blends), net_(net), around_(before), corners_(before.vertices.size()) {
    std::iota(corners_.begin(), corners_.end(), 0);
  }

  bool Run() {
    if (!ShrinkEnds()) return false;
    for (const int blend : blends_)
      if (!JoinSides(blend)) return false;
    MoveVertices();
    PutIntoLoops();
    return std::none_of(net_.faces.begin(), net_.faces.end(), [](const Net::Face& face) {
      return !IsGone(face) && std::any_of(face.loops.begin(), face.loops.end(),
                                          [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
    });
  }

 private:
  int CornerOf(int vertex) {
    if (vertex < 0) return vertex;
    while (corners_[vertex] != vertex) vertex = corners_[vertex] = corners_[corners_[vertex]];
    return vertex;
  }

  // A blend may end in the open, but must have faces on both sides.
  bool ShrinkEnds() {
    for (const int blend : blends_) {
      int sides = 0, openEnds = 0;
      for (const Net::Loop& loop : before_.faces[blend].loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& edge = before_.edges[fin.edge];
          const int other = around_.sides[fin.edge].Other(blend);
          if (edge.fixed) return false;
          if (edge.start < 0) {  // it goes all round
            if (other < 0 || blends_.contains(other) || !IsSmooth(before_, around_, fin.edge)) return false;
            ++sides;
            continue;
          }
          if (before_.vertices[edge.start].fixed || before_.vertices[edge.end].fixed) return false;
          openEnds += other < 0;
          if (other >= 0 && !blends_.contains(other) && IsSmooth(before_, around_, fin.edge)) {
            ++sides;
            continue;
          }
          joined_[fin.edge] = -1;
          corners_[CornerOf(edge.start)] = CornerOf(edge.end);
        }
      if (openEnds > 0 && sides < 2) return false;
    }
    return true;
  }

  bool JoinSides(int blend) {
    std::vector<Net::Fin> sides;
    for (const Net::Loop& loop : before_.faces[blend].loops)
      for (const Net::Fin& fin : loop.fins) {
        if (joined_.contains(fin.edge)) continue;
        const Net::Edge& edge = before_.edges[fin.edge];
        if (edge.start >= 0 && CornerOf(edge.start) == CornerOf(edge.end))
          joined_[fin.edge] = -1;
        else
          sides.push_back(fin);
      }
    if (sides.empty()) return true;
    if (sides.size() != 2) return false;
    Net::Edge edge = before_.edges[sides[0].edge];
    const Net::Edge& other = before_.edges[sides[1].edge];
    // Two holes of one face do not become one: what stands in them would lie on the same side of the edge.
    const bool areRings = edge.start < 0 && other.start < 0;
    if (areRings && sides[0].forward == (sides[1].forward == RunAlike(edge, other))) return false;
    edge.tag = 0;
    edge.start = CornerOf(edge.start), edge.end = CornerOf(edge.end);
    const int start = CornerOf(other.start), end = CornerOf(other.end);
    if (std::minmax(start, end) != std::minmax(edge.start, edge.end)) return false;
    for (const Net::Fin& side : sides) joined_[side.edge] = static_cast<int>(net_.edges.size());
    net_.edges.push_back(edge);
    return true;
  }

  static bool RunAlike(const Net::Edge& ring, const Net::Edge& other) {
    const Vec3 way = ring.curve->Tangent(ring.t0);
    const double t = other.curve->Nearest(ring.curve->Point(ring.t0));
    return (Dot(way, other.curve->Tangent(t)) > 0) == (ring.forward == other.forward);
  }

  // Each corner lies amid all that it came from.
  void MoveVertices() {
    std::map<int, std::pair<Vec3, int>> sums;
    for (std::size_t i = 0; i < before_.vertices.size(); ++i) {
      auto& [sum, count] = sums[CornerOf(static_cast<int>(i))];
      sum += before_.vertices[i].point, ++count;
    }
    for (const auto& [corner, of] : sums)
      if (of.second > 1) merged_.push_back(corner), net_.vertices[corner].point = of.first / of.second;
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      for (int* const end : {&net_.edges[i].start, &net_.edges[i].end})
        if (*end >= 0) *end = CornerOf(*end);
  }

  void PutIntoLoops() {
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      if (blends_.contains(static_cast<int>(i))) {
        TakeOut(net_, static_cast<int>(i));
        continue;
      }
      for (Net::Loop& loop : net_.faces[i].loops) {
        std::vector<Net::Fin> fins;
        for (const Net::Fin& fin : loop.fins) {
          const auto joined = joined_.find(fin.edge);
          if (joined == joined_.end()) {
            fins.push_back(fin);
          } else if (joined->second >= 0) {
            const Net::Edge& old = before_.edges[fin.edge];
            const int start = CornerOf(fin.forward ? old.start : old.end);
            const Net::Edge& now = net_.edges[joined->second];
            fins.push_back({joined->second, start < 0 ? fin.forward == RunAlike(old, now) : start == now.start});
          }
        }
        loop.fins = std::move(fins);
      }
    }
    DropFolded();
    // Where the edge only went on nothing is left of the vertex.
    JoinEdges(net_, merged_);
  }

  // The end of a round wall, in one plane with those beside it, is nothing but a line once both of its sides are sharp.
  void DropFolded() {
    const Around around(net_);
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      const int face = static_cast<int>(i);
      const std::vector<Net::Loop>& loops = net_.faces[i].loops;
      if (loops.size() != 1 || loops[0].fins.size() != 2) continue;
      const Net::Fin kept = loops[0].fins[0], folded = loops[0].fins[1];
      const auto isWithinPlane = [&](const Net::Fin& fin) {
        const int other = around.sides[fin.edge].Other(face);
        return other >= 0 && other != face && !IsGone(net_.faces[other]) && As<Line>(net_.edges[fin.edge].curve) &&
               As<Plane>(net_.faces[i].surface) &&
               Coincident(*net_.faces[i].surface, *net_.faces[other].surface) != Facing::No;
      };
      if (kept.edge == folded.edge || !isWithinPlane(kept) || !isWithinPlane(folded)) continue;
      TakeOut(net_, face);
      for (Net::Face& other : net_.faces)
        for (Net::Loop& loop : other.loops)
          for (Net::Fin& fin : loop.fins)
            if (fin.edge == folded.edge) fin = {kept.edge, (fin.forward == folded.forward) != kept.forward};
    }
  }

  const Net& before_;
  const std::set<int>& blends_;
  Net& net_;
  const Around around_;
  std::vector<int> corners_;   // by vertex, the one that it becomes; through others
  std::map<int, int> joined_;  // edges of blends with the new ones; -1 where nothing is left
  std::vector<int> merged_;
};

// Part of a side of a blend that something else has: a window in its wall, whose sill lies where the blend begins.
struct Notch {
  int blend;
  Net::Fin last, sill, next;  // round the blend; it touches the side before and after
};

std::optional<Notch> FindNotch(const Net& net, const std::set<int>& blends) {
  const Around around(net);
  for (const int blend : blends)
    for (const Net::Loop& loop : net.faces[blend].loops) {
      const std::size_t count = loop.fins.size();
      if (count < 2 || count == 3) continue;  // nothing would be left beside the edge that takes their place
      for (std::size_t i = 0; i < count; ++i) {
        const Notch notch{blend, loop.fins[(i + count - 1) % count], loop.fins[i], loop.fins[(i + 1) % count]};
        const auto beside = [&](const Net::Fin& fin) { return around.sides[fin.edge].Other(blend); };
        const int last = beside(notch.last), next = beside(notch.next), other = beside(notch.sill);
        if (last < 0 || next < 0 || other < 0 || blends.contains(other)) continue;
        const SurfacePtr& side = net.faces[last].surface;
        const Net::Edge& sill = net.edges[notch.sill.edge];
        if (sill.fixed || IsSmooth(net, around, notch.sill.edge)) continue;
        const bool touchesOneSide = IsSmooth(net, around, notch.last.edge) && IsSmooth(net, around, notch.next.edge) &&
                                    Coincident(*side, *net.faces[next].surface) != Facing::No;
        if (touchesOneSide && LiesOn(*sill.curve, IntervalOf(sill), *side)) return notch;
      }
    }
  return std::nullopt;
}

bool IsSame(const Net::Fin& a, const Net::Fin& b) { return a.edge == b.edge && a.forward == b.forward; }
Net::Fin Turned(const Net::Fin& fin) { return {fin.edge, !fin.forward}; }

// The loop of a fin, and what follows there once round.
struct LoopPlace {
  int face;
  std::size_t loop;
  std::vector<Net::Fin> rest;
};
LoopPlace FindLoop(const Net& net, const Net::Fin& fin) {
  for (int face = 0; face < std::ssize(net.faces); ++face)
    for (std::size_t loop = 0; loop < net.faces[face].loops.size(); ++loop) {
      std::vector<Net::Fin> fins = net.faces[face].loops[loop].fins;
      const auto at = std::ranges::find_if(fins, [&](const Net::Fin& each) { return IsSame(each, fin); });
      if (at == fins.end()) continue;
      std::ranges::rotate(fins, at);
      return {face, loop, {fins.begin() + 1, fins.end()}};
    }
  return {-1, 0, {}};
}

// The side goes on between the blend and what had cut it. False where loops run another way, as those of a reflection.
bool CloseNotch(Net& net, const Notch& notch) {
  const LoopPlace blend = FindLoop(net, notch.sill);
  const LoopPlace last = FindLoop(net, Turned(notch.last)), next = FindLoop(net, Turned(notch.next));
  if (blend.face != notch.blend || last.face < 0 || next.face < 0) return false;
  const bool isRing = notch.last.edge == notch.next.edge;  // nothing else stands there
  Net::Edge edge = net.edges[notch.last.edge];
  edge.tag = 0;
  (notch.last.forward ? edge.end : edge.start) = EndOf(net, notch.next);
  if (isRing) {
    const Range range = edge.curve->Parameters();
    edge.start = edge.end = -1, edge.t0 = range.low, edge.t1 = range.high;
  }
  const Net::Fin whole{static_cast<int>(net.edges.size()), notch.last.forward};
  net.edges.push_back(edge);
  std::vector<Net::Fin>& own = net.faces[blend.face].loops[blend.loop].fins;
  own.clear();
  if (!isRing) own.assign(blend.rest.begin() + 1, blend.rest.end() - 1);
  own.push_back(whole);

  std::vector<Net::Loop>& loops = net.faces[last.face].loops;
  std::vector<Net::Fin> fins = last.rest;
  const bool isWindow = last.face == next.face && last.loop == next.loop;  // that has a loop of its own then
  if (isRing) {
    fins.push_back(notch.sill);
    loops.push_back({.fins = std::exchange(fins, {})});
  } else if (isWindow) {
    const auto at = std::ranges::find_if(fins, [&](const Net::Fin& fin) { return IsSame(fin, Turned(notch.next)); });
    std::vector<Net::Fin> window(at + 1, fins.end());
    window.push_back(notch.sill);
    fins.erase(at, fins.end());
    loops.push_back({.fins = window});
  } else {
    fins.push_back(notch.sill);
    fins.insert(fins.end(), next.rest.begin(), next.rest.end());
  }
  fins.push_back(Turned(whole));
  loops[last.loop].fins = fins;
  if (isWindow) return true;
  std::vector<Net::Loop>& others = net.faces[next.face].loops;
  others.erase(others.begin() + next.loop);
  if (last.face == next.face) return true;
  loops.insert(loops.end(), others.begin(), others.end());
  std::vector<int>& from = net.faces[last.face].from;
  std::ranges::copy(net.faces[next.face].from, std::back_inserter(from));
  if (net.faces[next.face].tag) from.push_back(net.faces[next.face].tag);
  TakeOut(net, next.face);
  return true;
}

}  // namespace

bool Sharpen(const Net& before, const std::set<int>& blends, Net& net) {
  std::optional<Notch> notch = FindNotch(before, blends);
  if (!notch) return Sharpening(before, blends, net).Run();
  Net closed = before;
  for (; notch; notch = FindNotch(closed, blends))
    if (!CloseNotch(closed, *notch) || !CloseNotch(net, *notch)) return false;
  return Sharpening(closed, blends, net).Run();
}

}  // namespace toolkit

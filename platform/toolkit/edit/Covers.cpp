#include "toolkit/edit/Covers.h"

#include <algorithm>
#include <set>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/edit/Removal.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// About which the rim turns, longer for a larger one.
Vec3 NormalOf(const Net& net, const std::vector<Net::Fin>& rim) {
  Vec3 normal;
  const Net::Edge& first = net.edges[rim[0].edge];
  const Vec3 origin = first.curve->Point(first.t0);
  for (const Net::Fin& fin : rim) {
    const Net::Edge& edge = net.edges[fin.edge];
    Vec3 last = edge.curve->Point(edge.t0);
    for (int i = 1; i <= 8; ++i) {
      const Vec3 p = edge.curve->Point(IntervalOf(edge).At(i / 8.0));
      normal += (edge.forward == fin.forward ? 1 : -1) * Cross(last - origin, p - origin);
      last = p;
    }
  }
  return normal;
}

// A gap may have several ends, as that of a bend between two plates.
std::vector<std::vector<Net::Fin>> LoopsOf(const Net& net, const std::vector<Net::Fin>& rim) {
  std::vector<std::vector<Net::Fin>> loops;
  std::vector<Net::Fin> left = rim;
  while (!left.empty()) {
    std::vector<Net::Fin>& loop = loops.emplace_back(1, left.back());
    left.pop_back();
    const auto follows = [&](const Net::Fin& fin) {
      return StartOf(net, fin) >= 0 && StartOf(net, fin) == EndOf(net, loop.back());
    };
    for (auto next = std::ranges::find_if(left, follows); next != left.end();
         next = std::ranges::find_if(left, follows)) {
      loop.push_back(*next);
      left.erase(next);
    }
  }
  return loops;
}

// Whether a surface covers the rim with its outside, or with its back: the host has made it either way. A sphere or
// torus could do both, and the tip of a cone, which count as they are.
bool CoversForward(const Net& net, const std::vector<Net::Fin>& rim, const Surface& surface) {
  if (Closes(surface)) return true;
  double turns = 0, area = 0;
  for (const std::vector<Net::Fin>& loop : LoopsOf(net, rim)) {
    std::vector<Arc> arcs;
    for (const Net::Fin& fin : loop) arcs.push_back(ArcOf(net, fin));
    const Sweep sweep = SweepOn(surface, true, arcs);
    turns += sweep.uTurns + sweep.vTurns, area += sweep.area;
  }
  return turns != 0 || area > 0;
}

}  // namespace

bool CoverRim(Net& net, const std::vector<Net::Fin>& rim, const SurfacePtr& surface) {
  for (const Net::Fin& fin : rim) {
    const Net::Edge& edge = net.edges[fin.edge];
    if (!LiesOn(*edge.curve, {edge.t0, edge.t1}, *surface)) return false;
  }
  net.faces.push_back({.surface = surface, .forward = CoversForward(net, rim, *surface)});
  Reloop(net, static_cast<int>(net.faces.size()) - 1, rim);
  return true;
}

bool CoverRim(Net& net, const std::vector<Net::Fin>& rim) {
  const Net::Edge& first = net.edges[rim[0].edge];
  const Vec3 normal = NormalOf(net, rim);
  const SurfacePtr plane = Length(normal) > kLinear ? MakePlane({first.curve->Point(first.t0), normal}) : nullptr;
  return plane && CoverRim(net, rim, plane);
}

namespace {

// Surfaces that are meant for the faces that are gone come first.
bool Cover(Net& net, const std::vector<Net::Fin>& rim, std::span<const int> gone, const RemovalRules& rules) {
  if (rim.empty()) return true;
  const auto isMeant = [&](const RemovalRules::CappingSurface& cap) {
    return std::ranges::any_of(gone, [&](int face) { return cap.faces.contains(face); });
  };
  std::vector<RemovalRules::CappingSurface> caps = rules.cappingSurfaces;
  std::ranges::stable_partition(caps, isMeant);
  for (const RemovalRules::CappingSurface& cap : caps) {
    const SurfacePtr* surface = std::get_if<SurfacePtr>(&TheModel().Get<Geometry>(cap.surface).value);
    if (surface && CoverRim(net, rim, *surface)) return true;
  }
  return rules.heal != KYM::Heal::CapsOnly && CoverRim(net, rim);
}

// Sides that go on along what is gone, as those of an angle do along its flange, end straight between the lines where
// its bend began. False where the rim runs another way.
bool EndAtBends(const Net& old, Net& net, std::vector<Net::Fin>& rim) {
  const Around around(old);
  const auto sideOf = [&](const Net::Fin& f) {
    return f.forward ? around.sides[f.edge].right : around.sides[f.edge].left;
  };
  // Beside a round corner of what is gone the same side goes on.
  std::set<int> bends;
  for (std::size_t i = 0, count = rim.size(); i < count; ++i) {
    const int side = sideOf(rim[i]), last = sideOf(rim[(i + count - 1) % count]), next = sideOf(rim[(i + 1) % count]);
    if (IsSmooth(old, around, rim[i].edge) && (side != last || side != next)) bends.insert(rim[i].edge);
  }
  const auto begins = [&](const Net::Fin& fin) { return bends.contains(fin.edge); };
  const auto first = std::ranges::find_if(rim, begins);
  if (first == rim.end()) return false;
  std::ranges::rotate(rim, first);
  std::vector<Net::Fin> straight;
  for (auto fin = rim.begin(); fin != rim.end();) {
    if (begins(*fin)) {
      straight.push_back(*fin++);
      continue;
    }
    const auto end = std::find_if(fin, rim.end(), begins);
    const int side = sideOf(*fin);
    const bool isOne = std::all_of(fin, end, [&](const Net::Fin& f) { return sideOf(f) == side; });
    if (side < 0 || !isOne || !As<Plane>(old.faces[side].surface)) return false;
    ExtendShape(net, std::array{old.faces[side].tag});
    std::vector<Net::Fin> fins;
    for (const Net::Loop& loop : net.faces[side].loops)
      std::ranges::copy_if(loop.fins, std::back_inserter(fins), [&](const Net::Fin& f) {
        return std::none_of(fin, end, [&](const Net::Fin& gone) { return gone.edge == f.edge; });
      });
    Net::Edge line{.start = StartOf(net, *fin), .end = EndOf(net, *std::prev(end))};
    const Vec3 start = net.vertices[line.start].point, way = net.vertices[line.end].point - start;
    if (Length(way) < kLinear) return false;
    line.curve = MakeLine(start, Unit(way)), line.t1 = Length(way);
    straight.push_back({static_cast<int>(net.edges.size()), true});
    fins.push_back({straight.back().edge, false});
    net.edges.push_back(line);
    Reloop(net, side, fins);
    fin = end;
  }
  const bool isOther = straight.size() != rim.size();
  rim = std::move(straight);
  return isOther;
}

// The faces on the backs of new ones. False when such a face covers all of a new one, so that there is nothing
// between the two.
bool FindCovered(const Net& net, std::size_t oldCount, std::set<int>& covered) {
  const Around around(net);
  for (std::size_t i = oldCount; i < net.faces.size(); ++i) {
    const Net::Face& cap = net.faces[i];
    bool isAllCovered = true;
    for (const Net::Loop& loop : cap.loops)
      for (const Net::Fin& fin : loop.fins) {
        const int beside = around.sides[fin.edge].Other(static_cast<int>(i));
        const bool isCovered = beside >= 0 && FacingOf(cap, net.faces[beside]) == Facing::Opposed;
        if (isCovered) covered.insert(net.faces[beside].tag);
        isAllCovered = isAllCovered && isCovered;
      }
    if (isAllCovered) {
      covered.clear();
      return false;
    }
  }
  return true;
}

// What a cap would cover from behind has to go too.
std::optional<Net> Cap(std::span<const int> faces, const RemovalRules& rules, std::set<int>& covered) {
  const Net old = ReadShape(faces);
  const Around around(old);
  Net net = Without(faces);
  const int count = static_cast<int>(faces.size());
  std::vector<char> seen(count);
  for (int first = 0; first < count; ++first) {
    if (seen[first]) continue;
    const std::size_t caps = net.faces.size();
    std::vector<Net::Fin> rim;
    std::vector<int> next{first}, gone;
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      if (std::exchange(seen[face], true)) continue;
      gone.push_back(faces[face]);
      for (const Net::Loop& loop : old.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          const int other = around.sides[fin.edge].Other(face);
          if (other >= 0 && other < count)
            next.push_back(other);
          else
            rim.push_back(fin);
        }
    }
    const auto cover = [&](std::vector<Net::Fin>& loop) {
      return (rules.mayCap && Cover(net, loop, gone, rules)) ||
             (EndAtBends(old, net, loop) && Cover(net, loop, gone, rules));
    };
    if (!rules.mayCap || !Cover(net, rim, gone, rules)) {
      std::vector<std::vector<Net::Fin>> loops = LoopsOf(net, rim);
      if (!std::ranges::all_of(loops, cover)) return std::nullopt;
    }
    // Who asks for no cap wants the faces gone, not the same ones again.
    const auto isCovered = [&](int face) { return LiesOn(*AsItIs(face).surface, *net.faces[caps].surface); };
    const bool isAsBefore = net.faces.size() > caps && std::ranges::all_of(gone, isCovered);
    Require(!isAsBefore || rules.heal != KYM::Heal::CloseOrCap, KYM::Error::CannotHeal);
  }
  const bool isWhole = FindCovered(net, old.faces.size(), covered) && covered.empty();
  return isWhole ? std::optional(std::move(net)) : std::nullopt;
}

}  // namespace

Net Without(std::span<const int> faces) {
  Net net = ReadShape(faces);
  for (std::size_t i = 0; i < faces.size(); ++i) TakeOut(net, static_cast<int>(i));
  return net;
}

std::optional<Net> Cap(std::span<const int> faces, const RemovalRules& rules) {
  std::vector<int> going(faces.begin(), faces.end());
  while (true) {
    std::set<int> covered;
    if (std::optional<Net> capped = Cap(going, rules, covered)) return capped;
    if (covered.empty()) return std::nullopt;
    going.insert(going.end(), covered.begin(), covered.end());
  }
}

}  // namespace toolkit

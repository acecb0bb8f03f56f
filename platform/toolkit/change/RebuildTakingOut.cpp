// What becomes of faces that one which moved has passed: they turn their outside in, or go.
#include <array>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Bystanders.h"
#include "toolkit/change/Rebuild.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a face that moved, with what it has passed, fills a hole of another one: it cannot take the place of that.
bool StandsIn(const Shape& shape, int by, const std::set<int>& passed, int face) {
  const auto belongs = [&](int, int at) { return at != face && (at == by || passed.contains(at)); };
  return shape.FillHole(ConnectedFaces(shape.before, shape.Sides(), {by}, belongs), face);
}

// Whether what goes on beyond a face that was passed lies between all that bounds the one that moved, as a shaft does
// beyond its ring groove. Then that takes its place with all that stands in it.
bool HasRoomFor(const Shape& shape, int by, const std::set<int>& passed, int face) {
  const std::optional<Vec3> own = InteriorPoint(PatchOf(shape.before, by));
  if (!own) return false;
  const auto isWithin = [&](const Vec3& p) {
    return std::ranges::all_of(shape.FacesBeside(by, nullptr), [&](int bound) {
      const bool isBefore = HeightOver(shape.before.faces[bound], *own) > 0;
      return (isBefore ? -1 : 1) * HeightOver(shape.wished.faces[bound], p) < kLinear;
    });
  };
  return std::ranges::all_of(shape.before.faces[face].loops, [&](const Net::Loop& loop) {
    return std::ranges::all_of(loop.fins, [&](const Net::Fin& fin) {
      const int beyond = shape.Sides()[fin.edge].Other(face);
      const Arc arc = ArcOf(shape.before, fin);
      return beyond == by || passed.contains(beyond) ||
             (isWithin(arc.Start()) && isWithin(arc.curve->Point(arc.within.Middle())));
    });
  });
}

// One that goes on smoothly into others would be folded back on them if they turned alone.
bool IsSmoothBeside(const Shape& shape, const std::set<int>& faces, int face) {
  const Around& around = shape.Neighbours();
  return std::ranges::any_of(shape.before.faces[face].loops, [&](const Net::Loop& loop) {
    return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
      return faces.contains(around.sides[fin.edge].Other(face)) && IsSmooth(shape.before, around, fin.edge);
    });
  });
}

// Whether a face has another one all along some of its loops, and only others along the rest, as what is under a
// hexagon head has the shank.
bool IsRingRound(const Shape& shape, int inner, int face) {
  std::set<bool> kinds;
  for (const Net::Loop& loop : shape.before.faces[face].loops) {
    const auto isInner = [&](const Net::Fin& fin) {
      const int other = shape.Sides()[fin.edge].Other(face);
      return other >= 0 && shape.AreHalves(inner, other);
    };
    const auto count = std::ranges::count_if(loop.fins, isInner);
    if (count > 0 && count < std::ssize(loop.fins)) return false;
    kinds.insert(count > 0);
  }
  return kinds.size() == 2;
}

// Of the neighbours that a face has passed, each connected set that stands between it and a hole of another face.
std::vector<std::set<int>> TurningOf(const Shape& shape, int by, const std::set<int>& passed) {
  std::vector<std::set<int>> turning;
  for (const std::set<int>& connected : shape.PartsOf(passed)) {
    std::set<int> bounds = shape.FacesRound(connected);
    std::erase_if(bounds, [&](int face) { return shape.AreHalves(by, face); });
    if (bounds.empty()) continue;
    const int bound = *bounds.begin();
    const bool isRing = connected.size() == 1 && IsRingRound(shape, by, *connected.begin());
    if (!isRing && !std::ranges::all_of(bounds, [&](int face) { return shape.AreHalves(bound, face); })) continue;
    const bool isHole = bounds.size() > 1 || shape.FillHole(connected, bound);
    const auto isSmooth = [&](int face) { return IsSmoothBeside(shape, connected, face); };
    if (isHole && std::ranges::none_of(bounds, isSmooth)) turning.push_back(connected);
  }
  return turning;
}

// Whether two faces have the same neighbours, as the walls of a slot have: where they meet nothing is left of either.
bool AreBetweenSame(const Shape& shape, int face, int other) {
  const auto allStandIn = [&](const std::vector<int>& faces, const std::vector<int>& others) {
    return std::all_of(faces.begin(), faces.end(), [&](int a) {
      return std::any_of(others.begin(), others.end(), [&](int b) { return shape.IsOneSurface(a, b); });
    });
  };
  const std::vector<int> own = shape.FacesBeside(face, nullptr), others = shape.FacesBeside(other, nullptr);
  return allStandIn(own, others) && allStandIn(others, own);
}

// What was passed goes too where all that stands round it goes, as the bottom of a groove between its sides.
void AddEnclosed(const Shape& shape, const Passings& passings, std::set<int>& taken) {
  std::set<int> left;
  for (const auto& [by, passing] : passings.by)
    std::set_difference(passing.all.begin(), passing.all.end(), taken.begin(), taken.end(),
                        std::inserter(left, left.end()));
  for (const std::set<int>& connected : shape.PartsOf(left))
    if (std::ranges::includes(taken, shape.FacesRound(connected))) taken.insert(connected.begin(), connected.end());
}

// Of two faces that passed each other either stays: the one that moved when it grows over the other, or none, or the
// other one, which the host may want to grow.
enum class Stays { Moved, None, Other };
class Rivals {
 public:
  Rivals(const Shape& shape, const Blends& blends, const Passings& passings, bool otherGrows)
      : shape_(shape), passings_(passings) {
    for (const auto& [by, passing] : passings.by) {
      const std::set<int> opposed = OpposedTo(shape, by, passing.mutual);
      // Where it has passed the far sides of what it met, too, it has come out again.
      std::set<int> met = passing.mutual;
      std::erase_if(met, [&, by = by](int face) { return !AreBetweenSame(shape, by, face); });
      const auto isOpposed = [&](int face) { return opposed.contains(face); };
      if (2 * std::ranges::count_if(met, isOpposed) > std::ssize(met)) usedUp_[by] = met;
      const auto standsIn = [&, by = by, &all = passing.all](int face) { return StandsIn(shape, by, all, face); };
      const auto hasRoom = [&, by = by, &all = passing.all](int face) { return HasRoomFor(shape, by, all, face); };
      mayGrow_ = mayGrow_ && (blends.Has(by) || std::ranges::none_of(passing.mutual, standsIn) ||
                              std::ranges::all_of(passing.all, hasRoom));
      mayGo_ = mayGo_ && (passing.mutual.empty() || !opposed.empty() || otherGrows);
      areAny_ = areAny_ || !passing.mutual.empty();
    }
  }

  bool Allow(Stays stays) const {
    if (stays != Stays::None && !usedUp_.empty()) return false;
    return stays == Stays::Moved ? mayGrow_ : areAny_ && mayGo_;
  }

  // What was passed, or of that the neighbours alone, but for what stays.
  std::set<int> GoingWhere(Stays stays, std::set<int> Passing::*passed = &Passing::all) const {
    std::set<int> going;
    for (const auto& [by, passing] : passings_.by) {
      const auto met = usedUp_.find(by);
      const std::set<int>& own = met == usedUp_.end() ? passing.*passed : met->second;
      going.insert(own.begin(), own.end());
      if (stays != Stays::Moved && !passing.mutual.empty()) going.insert(by);
    }
    if (stays == Stays::Other)
      for (const auto& [by, passing] : passings_.by)
        for (const int face : passing.mutual) going.erase(face);
    if (stays == Stays::None) AddEnclosed(shape_, passings_, going);
    return going;
  }

 private:
  const Shape& shape_;
  const Passings& passings_;
  std::map<int, std::set<int>> usedUp_;  // by what moved: what goes with it, and nothing that lies beyond that
  bool mayGrow_ = true;  // one that stood in what it has passed goes on only where all beyond has room in it
  bool mayGo_ = true;    // the one that moved goes only where it has met others head-on
  bool areAny_ = false;
};

// Of faces that were passed, those that lie behind all that moved: a boss has come down on them. Others it only went
// by.
std::set<int> FindCovered(const Shape& shape, const Blends& blends, const std::set<int>& passed) {
  std::set<int> covered;
  for (const int face : passed) {
    bool isCovered = true;
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = ArcOf(shape.before, fin).Start();
        for (std::size_t i = 0; i < shape.wished.faces.size() && isCovered; ++i) {
          const Net::Face& moved = shape.wished.faces[i];
          if (moved.surface == shape.before.faces[i].surface || blends.Has(static_cast<int>(i))) continue;
          isCovered = HeightOver(moved, p) < kLinear;
        }
      }
    if (isCovered) covered.insert(face);
  }
  return covered;
}

// Faces that moved until nothing is left of them: no edge has its place, though they still meet their neighbours. Where
// a vertex was missed it is chance whether its edges have turned.
std::set<int> FindShrunk(const Shape& shape, const Blends& blends, const Placement& faults) {
  const std::set<int> turned(faults.turnedEdges.begin(), faults.turnedEdges.end()),
      missed(faults.missedVertices.begin(), faults.missedVertices.end()),
      lost(faults.lostEdges.begin(), faults.lostEdges.end());
  std::set<int> shrunk;
  for (std::size_t i = 0; i < shape.before.faces.size() && !(turned.empty() && missed.empty()); ++i) {
    const Net::Face& face = shape.before.faces[i];
    if (blends.Has(static_cast<int>(i)) || face.loops.size() != 1) continue;
    const std::vector<Net::Fin>& fins = face.loops[0].fins;
    const auto hasEnds = [&](const Net::Fin& fin) {
      const Net::Edge& edge = shape.before.edges[fin.edge];
      return !missed.contains(edge.start) && !missed.contains(edge.end);
    };
    const auto isTurned = [&](const Net::Fin& fin) { return turned.contains(fin.edge) && hasEnds(fin); };
    const auto hasPlace = [&](const Net::Fin& fin) { return hasEnds(fin) && !turned.contains(fin.edge); };
    const auto isLost = [&](const Net::Fin& fin) { return lost.contains(fin.edge); };
    const bool meets = std::ranges::none_of(fins, isLost) || std::ranges::any_of(fins, isTurned);
    if (meets && std::ranges::none_of(fins, hasPlace)) shrunk.insert(static_cast<int>(i));
  }
  return shrunk;
}

// Whether what moved stands out over a face that stays: it has gone by above, and must not take that away.
bool EndsUnderOverhang(const Shape& shape, int face) {
  if (shape.IsChanged(face)) return false;
  const std::vector<int> beside = shape.FacesBeside(face, nullptr);
  return std::ranges::any_of(beside, [&](int under) {
    const Net::Face& f = shape.before.faces[under];
    return As<Plane>(f.surface) && f.surface == shape.wished.faces[under].surface &&
           std::ranges::any_of(beside,
                               [&](int top) { return FacingOf(f, shape.before.faces[top]) == Facing::Opposed; });
  });
}

// A boss that moves takes no hollow away, nor a hollow a boss; one that grows does. Of what was passed, what may go.
Passings WithoutOpposites(const Shape& shape, Passings passings) {
  std::set<int> changed;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face)) changed.insert(face);
  const auto isChanged = [&](int, int face) { return changed.contains(face); };
  const auto standOut = [&](const std::set<int>& faces, int base) {
    return std::ranges::any_of(faces, [&](int face) {
      const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, face));
      return inside && HeightOver(shape.before.faces[base], *inside) > kLinear;
    });
  };
  for (auto& [by, passing] : passings.by) {
    if (FindMovedWith(shape, by).empty()) continue;
    const std::set<int> own = ConnectedFaces(shape.before, shape.Sides(), {by}, isChanged);
    const std::set<int> bases = shape.FacesRound(own);
    for (const std::set<int>& part : shape.PartsOf(passing.all)) {
      const bool isOpposite = std::ranges::any_of(shape.FacesRound(part), [&](int base) {
        return bases.contains(base) && As<Plane>(shape.before.faces[base].surface) && shape.FillHole(own, base) &&
               shape.FillHole(part, base) && standOut(own, base) != standOut(part, base);
      });
      if (!isOpposite) continue;
      for (const int face : part) passing.all.erase(face), passing.next.erase(face), passing.mutual.erase(face);
    }
  }
  std::erase_if(passings.by, [](const auto& own) { return own.second.all.empty(); });
  return passings;
}

// The end that two edges have in common.
int JointOf(const Net& net, int edge, int other) {
  const Net::Edge &a = net.edges[edge], &b = net.edges[other];
  return a.start == b.start || a.start == b.end ? a.start : a.end;
}

template <class Item>
void SwapNames(Item& a, Item& b) {
  std::swap(a.tag, b.tag);
  std::swap(a.from, b.from);
}

// Faces that moved past each other though they looked at each other, as the walls of a slot or of a rib do.
std::set<int> OppositesOf(const Shape& shape, int by, const Passing& passing) {
  std::set<int> opposites;
  for (const int face : passing.mutual) {
    const Net::Edge& edge = shape.before.edges[shape.before.faces[face].loops[0].fins[0].edge];
    const Vec3 p = edge.curve->Point(edge.t0);
    if (Dot(OutwardAt(shape.before.faces[face], p), OutwardAt(shape.before.faces[by], p)) < 0) opposites.insert(face);
  }
  return opposites;
}

// The edges of a face, each with that of another one beside the same surface. None when the two do not stand between
// the same surfaces, or when nothing else does: then they bound all of the body.
std::map<int, int> PairEdges(const Shape& shape, int face, int other) {
  const std::vector<Net::Loop>&own = shape.before.faces[face].loops, &others = shape.before.faces[other].loops;
  if (own.size() != 1 || others.size() != 1 || own[0].fins.size() != others[0].fins.size()) return {};
  const Around& around = shape.Neighbours();
  std::map<int, int> pairs;
  std::set<int> between{face, other}, paired;
  for (const Net::Fin& fin : own[0].fins) {
    const int beside = around.sides[fin.edge].Other(face);
    const auto mate = std::find_if(others[0].fins.begin(), others[0].fins.end(), [&](const Net::Fin& candidate) {
      const int there = around.sides[candidate.edge].Other(other);
      return !paired.contains(candidate.edge) && beside >= 0 && there >= 0 && shape.IsOneSurface(beside, there);
    });
    if (mate == others[0].fins.end()) return {};
    pairs[fin.edge] = mate->edge;
    paired.insert(mate->edge);
    between.insert({beside, around.sides[mate->edge].Other(other)});
  }
  const auto isClosed = [&](int one) {
    if (!shape.before.faces[one].whole) return false;
    for (const Net::Loop& loop : shape.before.faces[one].loops)
      for (const Net::Fin& fin : loop.fins)
        if (!between.contains(around.sides[fin.edge].Other(one))) return false;
    return true;
  };
  const bool isAll = std::all_of(between.begin(), between.end(), isClosed);
  return isAll ? std::map<int, int>{} : pairs;
}

}  // namespace

// A boss pushed below its plate is a pocket, a shoulder that its shaft outgrows looks the other way: what stands
// between the face that moved and a hole of another one turns its outside in. What else was passed, but for that which
// lies beyond, goes.
bool Rebuild::Reverse(const Placement& faults, const Passings& passings) {
  std::map<int, std::set<int>> turning;  // by the face that moved
  for (const auto& [by, passing] : passings.by) {
    std::set<int> next;  // also to its other half
    for (const auto& [other, its] : passings.by)
      if (shape_.AreHalves(by, other)) next.insert(its.next.begin(), its.next.end());
    for (const std::set<int>& faces : TurningOf(shape_, by, next)) turning[by].insert(faces.begin(), faces.end());
  }
  if (turning.empty()) return false;
  if (Reverse(faults, passings, turning)) return true;
  // What one has passed may go while that of another turns.
  return turning.size() > 1 && std::ranges::any_of(turning, [&](const auto& own) {
           auto others = turning;
           others.erase(own.first);
           return MayTryAgain() && Reverse(faults, passings, others);
         });
}

bool Rebuild::Reverse(const Placement& faults, const Passings& passings, const std::map<int, std::set<int>>& turning) {
  Passings rests;
  rests.left = passings.left;
  std::set<int> turned;
  for (const auto& [by, passing] : passings.by) {
    const auto found = turning.find(by);
    const std::set<int> own = found == turning.end() ? std::set<int>() : found->second;
    turned.insert(own.begin(), own.end());
    const auto stays = [&](int, int face) { return passing.all.contains(face) && !own.contains(face); };
    Passing rest{.all = ConnectedFaces(shape_.before, shape_.Sides(), passing.next, stays)};
    std::set_intersection(passing.next.begin(), passing.next.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.next, rest.next.end()));
    std::set_intersection(passing.mutual.begin(), passing.mutual.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.mutual, rest.mutual.end()));
    if (!rest.all.empty()) rests.by[by] = rest;
  }
  if (rests.by.empty()) return Try(shape_.wished, {.overrun = passings.Overrun(), .turned = turned, .waived = Names});
  return TakeOut(faults, rests, turned);
}

void Rebuild::Attempt::TakePlaceless(const Shape& shape, const Placement& faults) {
  const Around& around = shape.Neighbours();
  const auto isAlive = [&](int edge) {
    const auto [left, right] = around.sides[edge];
    return !taken.faces.contains(left) && !taken.faces.contains(right) && !shape.IsBetween(turned, edge);
  };
  // A hole whose rim has opened still cuts its plate: that does not close over it.
  const auto mayGo = [&](int edge) { return isAlive(edge) && !faults.openedRims.contains(edge); };
  std::ranges::copy_if(faults.EdgesAmiss(), std::inserter(taken.edges, taken.edges.end()), mayGo);
  for (const int vertex : faults.missedVertices) {
    const std::vector<int>& edges = around.edges[vertex];
    const auto isDead = [&](int edge) { return !isAlive(edge) || taken.edges.contains(edge); };
    if (std::none_of(edges.begin(), edges.end(), isDead)) taken.vertices.insert(vertex);
  }
}

// What was passed goes, with all that did not find its place.
bool Rebuild::TakeOut(const Placement& faults, const Passings& all, const std::set<int>& turned) {
  const Attempt start{.overrun = all.Overrun(), .turned = turned, .waived = Names};
  const int growing = options_.growingFaces;
  if (growing == KYM::GrowingFaces::None && !all.by.empty() && TurnOver(all, start)) return true;
  if (growing == KYM::GrowingFaces::None || growing == KYM::GrowingFaces::Fail) return false;
  if (std::ranges::any_of(all.All(), [this](int face) { return EndsUnderOverhang(shape_, face); })) return false;
  if (!clashes_.MayTakeOut(all.All())) return false;
  const Passings passings = WithoutOpposites(shape_, all);
  const std::set<int> passed = passings.All();
  shape_.ReadAround(faults.EdgesAmiss());
  const auto closeWithout = [&](const std::set<int>& faces, const std::set<int>& spent) {
    Attempt attempt = start;
    attempt.taken.faces = faces, attempt.spent = spent;
    return Close(attempt);
  };

  const bool otherGrows = growing == KYM::GrowingFaces::Fixed;
  const Rivals rivals(shape_, blends_, passings, otherGrows);
  std::array order{Stays::Moved, Stays::None, Stays::Other};
  if (otherGrows) std::ranges::reverse(order);
  for (const Stays stays : order) {
    if (!rivals.Allow(stays)) continue;
    Attempt attempt = start;
    if (otherGrows && stays == Stays::Other) attempt.waived |= Remains;  // the one that sank does not go so far
    // What lies beyond a neighbour that goes may hold what stays, though it was passed, too.
    attempt.taken.faces = rivals.GoingWhere(stays, &Passing::next);
    const std::set<int> going = rivals.GoingWhere(stays);
    if (stays != Stays::None && attempt.taken.faces.size() < going.size() && Close(attempt)) return true;
    attempt.taken.faces = going;
    attempt.TakePlaceless(shape_, faults);
    if (Close(attempt)) return true;
  }

  const std::set<int> covered = FindCovered(shape_, blends_, passed);
  if (!covered.empty() && covered.size() < passed.size() && closeWithout(covered, {})) return true;
  const std::set<int> spent = passings.left.empty() ? FindShrunk(shape_, blends_, faults) : passings.left;
  if (spent.empty() || !clashes_.MayTakeOut(spent)) return false;
  if (closeWithout(spent, spent)) return true;
  // One that is gone may have taken the ends of another, which stays.
  return spent.size() > 1 &&
         std::ranges::any_of(spent, [&](int face) { return MayTryAgain() && closeWithout({face}, {face}); });
}

// A wall that has passed the one across changes places with it; a floor that has risen above its slot leaves walls that
// look the other way.
bool Rebuild::TurnOver(const Passings& passings, const Attempt& attempt) {
  Net net = shape_.wished;
  Motions motions = shape_.motions;
  std::set<int> turned;
  std::vector<std::pair<int, int>> changed;  // places
  std::vector<std::map<int, int>> pairs;     // of their edges
  for (const auto& [by, passing] : passings.by) {
    const std::set<int> opposites = OppositesOf(shape_, by, passing);
    if (opposites.size() > 1) return false;
    if (!opposites.empty()) {
      const int other = *opposites.begin();
      if (std::find(changed.begin(), changed.end(), std::pair(other, by)) != changed.end()) continue;
      changed.push_back({by, other});
      pairs.push_back(PairEdges(shape_, by, other));
      if (pairs.back().empty()) return false;
      std::swap(net.faces[by].surface, net.faces[other].surface);
      net.faces[by].forward = !shape_.wished.faces[other].forward,
      net.faces[other].forward = !shape_.wished.faces[by].forward;
      motions[by].reset(), motions[other].reset();
      continue;
    }
    const auto turns = [&](int, int face) { return passing.all.contains(face) && !passing.mutual.contains(face); };
    turned.merge(ConnectedFaces(shape_.before, shape_.Sides(), passing.next, turns));
  }

  Placement placement(shape_.before, net, motions, guide_);
  placement.Run();
  const Around around(net);
  const bool isPlaced = placement.lostEdges.empty() && placement.shrunkEdges.empty() &&
                        placement.missedVertices.empty() &&
                        std::all_of(placement.turnedEdges.begin(), placement.turnedEdges.end(), [&](int edge) {
                          return turned.contains(around.sides[edge].left) || turned.contains(around.sides[edge].right);
                        });
  if (!isPlaced) return false;
  for (const int face : turned) net.faces[face].forward = !net.faces[face].forward;

  // Each face has the other one's loop now; with the names it gets its own again.
  for (std::size_t i = 0; i < changed.size(); ++i) {
    Net::Face &face = net.faces[changed[i].first], &other = net.faces[changed[i].second];
    SwapNames(face, other);
    std::swap(face.loops[0].tag, other.loops[0].tag);
    const std::vector<Net::Fin> fins = face.loops[0].fins;
    for (std::size_t k = 0; k < fins.size(); ++k) {
      const int edge = fins[k].edge, next = fins[(k + 1) % fins.size()].edge;
      const int vertex = JointOf(net, edge, next), mate = JointOf(net, pairs[i].at(edge), pairs[i].at(next));
      SwapNames(net.edges[edge], net.edges[pairs[i].at(edge)]);
      if (vertex >= 0 && mate >= 0) SwapNames(net.vertices[vertex], net.vertices[mate]);
    }
  }
  return Accept(std::move(net), attempt);
}

}  // namespace toolkit

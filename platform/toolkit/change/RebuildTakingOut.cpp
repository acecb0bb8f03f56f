// What becomes of faces that one which moved has passed: they turn their outside in, or go.
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Rebuild.h"

namespace toolkit {

using namespace kernel;

// Whether what a face has in common with others are holes in it, or goes round it.
bool Rebuild::FillHole(const std::set<int>& faces, int face) const {
  const Around around(before_);
  const Patch patch = PatchOf(before_, face);
  bool isAnyCommon = false;
  for (std::size_t i = 0; i < patch.loops.size(); ++i) {
    const std::vector<Net::Fin>& fins = before_.faces[face].loops[i].fins;
    const bool isCommon = std::any_of(fins.begin(), fins.end(), [&](const Net::Fin& fin) {
      return faces.contains(around.sides[fin.edge].Other(face));
    });
    if (!isCommon) continue;
    isAnyCommon = true;
    const Sweep sweep = SweepOf(patch, patch.loops[i]);
    if (!sweep.Winds() && sweep.area > 0) return false;
  }
  return isAnyCommon;
}

// Whether a face that moved, with what it has passed, fills a hole of another one: it cannot take the place of that.
bool Rebuild::StandsIn(int by, const std::set<int>& passed, int face) const {
  const auto belongs = [&](int, int at) { return at != face && (at == by || passed.contains(at)); };
  return FillHole(ConnectedFaces(before_, LookAround().sides, {by}, belongs), face);
}

// One that goes on smoothly into others would be folded back on them if they turned alone.
bool Rebuild::IsSmoothBeside(const std::set<int>& faces, int face) const {
  const Around around(before_);
  return std::ranges::any_of(before_.faces[face].loops, [&](const Net::Loop& loop) {
    return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
      return faces.contains(around.sides[fin.edge].Other(face)) && IsSmooth(before_, around, fin.edge);
    });
  });
}

bool Rebuild::IsBetween(const std::set<int>& faces, int edge) const {
  if (faces.empty() || edge >= static_cast<int>(before_.edges.size())) return false;
  const auto [left, right] = LookAround().sides[edge];
  return faces.contains(left) && faces.contains(right);
}

// Whether two faces are parts of one that goes all round, or the same.
bool Rebuild::AreHalves(int face, int other) const {
  return face == other || (!As<Plane>(before_.faces[face].surface) && IsOneSurface(face, other));
}

// Of the neighbours that a face has passed, each connected set that stands between it and a hole of another face.
std::vector<std::set<int>> Rebuild::TurningOf(int by, const std::set<int>& passed) const {
  std::vector<std::set<int>> turning;
  for (const std::set<int>& connected : PartsOf(passed)) {
    std::set<int> bounds = FacesRound(connected);
    std::erase_if(bounds, [&](int face) { return AreHalves(by, face); });
    if (bounds.empty()) continue;
    const int bound = *bounds.begin();
    if (!std::ranges::all_of(bounds, [&](int face) { return AreHalves(bound, face); })) continue;
    const bool isFlat = IsOneSurface(by, bound);  // nothing is left between them
    const bool isHole = bounds.size() > 1 || FillHole(connected, bound);
    if (!isFlat && isHole && !IsSmoothBeside(connected, bound)) turning.push_back(connected);
  }
  return turning;
}

// A boss pushed below its plate is a pocket, a shoulder that its shaft outgrows looks the other way: what stands
// between the face that moved and a hole of another one turns its outside in. What else was passed, but for that which
// lies beyond, goes.
bool Rebuild::Reverse(const Placement& faults, const Passings& passings) {
  std::map<int, std::set<int>> turning;  // by the face that moved
  for (const auto& [by, passing] : passings.by) {
    std::set<int> next;  // also to its other half
    for (const auto& [other, its] : passings.by)
      if (AreHalves(by, other)) next.insert(its.next.begin(), its.next.end());
    for (const std::set<int>& faces : TurningOf(by, next)) turning[by].insert(faces.begin(), faces.end());
  }
  if (turning.empty()) return false;
  if (Reverse(faults, passings, turning)) return true;
  // What one has passed may go while that of another turns.
  return turning.size() > 1 && std::ranges::any_of(turning, [&](const auto& own) {
           auto others = turning;
           others.erase(own.first);
           return !HasSearchedEnough() && Reverse(faults, passings, others);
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
    Passing rest{.all = ConnectedFaces(before_, LookAround().sides, passing.next, stays)};
    std::set_intersection(passing.next.begin(), passing.next.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.next, rest.next.end()));
    std::set_intersection(passing.mutual.begin(), passing.mutual.end(), rest.all.begin(), rest.all.end(),
                          std::inserter(rest.mutual, rest.mutual.end()));
    if (!rest.all.empty()) rests.by[by] = rest;
  }
  if (rests.by.empty()) return Try(net_, {.overrun = passings.Overrun(), .turned = turned});
  return TakeOut(faults, rests, turned);
}

// What was passed goes too where all that stands round it goes, as the bottom of a groove between its sides.
void Rebuild::AddEnclosed(const Passings& passings, std::set<int>& taken) const {
  std::set<int> left;
  for (const auto& [by, passing] : passings.by)
    std::set_difference(passing.all.begin(), passing.all.end(), taken.begin(), taken.end(),
                        std::inserter(left, left.end()));
  for (const std::set<int>& connected : PartsOf(left))
    if (std::ranges::includes(taken, FacesRound(connected))) taken.insert(connected.begin(), connected.end());
}

// Of what stands round an edge that goes, part may not have been read.
void Rebuild::ReadAround(const Placement& faults) {
  for (const std::vector<int>* edges : {&faults.lostEdges, &faults.turnedEdges, &faults.shrunkEdges})
    for (const int edge : *edges) {
      const auto isOpen = [&](int vertex) { return vertex >= 0 && before_.vertices[vertex].fixed; };
      if (!isOpen(before_.edges[edge].start) && !isOpen(before_.edges[edge].end)) continue;
      const auto [left, right] = LookAround().sides[edge];
      for (const int face : {left, right})
        if (face >= 0) Read(before_.faces[face].tag);
    }
}

// Edges and vertices between faces that stay go alone when they did not find their place.
void Rebuild::AddPlaceless(const Placement& faults, Attempt& attempt) const {
  Gaps::Taken& taken = attempt.taken;
  const Around around(before_);
  const auto isAlive = [&](int edge) {
    const auto [left, right] = around.sides[edge];
    return !taken.faces.contains(left) && !taken.faces.contains(right) && !IsBetween(attempt.turned, edge);
  };
  for (const std::vector<int>* edges : {&faults.lostEdges, &faults.turnedEdges, &faults.shrunkEdges})
    for (const int edge : *edges)
      if (isAlive(edge)) taken.edges.insert(edge);
  for (const int vertex : faults.missedVertices) {
    const std::vector<int>& edges = around.edges[vertex];
    const auto isDead = [&](int edge) { return !isAlive(edge) || taken.edges.contains(edge); };
    if (std::none_of(edges.begin(), edges.end(), isDead)) taken.vertices.insert(vertex);
  }
}

// Of faces that were passed, those that lie behind all that moved: a boss has come down on them. Others it only went
// by.
std::set<int> Rebuild::FindCovered(const std::set<int>& passed) const {
  std::set<int> covered;
  for (const int face : passed) {
    bool isCovered = true;
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = ArcOf(before_, fin).Start();
        for (std::size_t i = 0; i < net_.faces.size() && isCovered; ++i) {
          const Net::Face& moved = net_.faces[i];
          if (moved.surface == before_.faces[i].surface || blends_.Has(static_cast<int>(i))) continue;
          isCovered = (moved.forward ? 1 : -1) * moved.surface->Height(p) < kLinear;
        }
      }
    if (isCovered) covered.insert(face);
  }
  return covered;
}

// Faces that moved until nothing is left of them: no edge has its place, though they still meet their neighbours. Where
// a vertex was missed it is chance whether its edges have turned.
std::set<int> Rebuild::FindShrunk(const Placement& faults) const {
  const std::set<int> turned(faults.turnedEdges.begin(), faults.turnedEdges.end()),
      missed(faults.missedVertices.begin(), faults.missedVertices.end()),
      lost(faults.lostEdges.begin(), faults.lostEdges.end());
  std::set<int> shrunk;
  for (std::size_t i = 0; i < before_.faces.size() && !(turned.empty() && missed.empty()); ++i) {
    const Net::Face& face = before_.faces[i];
    if (blends_.Has(static_cast<int>(i)) || face.loops.size() != 1) continue;
    const std::vector<Net::Fin>& fins = face.loops[0].fins;
    const auto hasEnds = [&](const Net::Fin& fin) {
      const Net::Edge& edge = before_.edges[fin.edge];
      return !missed.contains(edge.start) && !missed.contains(edge.end);
    };
    const auto isTurned = [&](const Net::Fin& fin) { return turned.contains(fin.edge) && hasEnds(fin); };
    const auto hasPlace = [&](const Net::Fin& fin) { return hasEnds(fin) && !turned.contains(fin.edge); };
    const auto isLost = [&](const Net::Fin& fin) { return lost.contains(fin.edge); };
    const bool meets = std::ranges::none_of(fins, isLost) || std::ranges::any_of(fins, isTurned);
    const bool hasMoved = face.surface != net_.faces[i].surface;
    // Half of a wall that has moved alone leaves the other one.
    const auto leavesOther = [&](const Net::Fin& fin) {
      const int other = LookAround().sides[fin.edge].Other(static_cast<int>(i));
      return hasMoved && !As<Plane>(face.surface) && other >= 0 &&
             Coincident(*before_.faces[other].surface, *face.surface) != Facing::No;
    };
    if (!hasMoved && std::ranges::none_of(fins, isTurned)) continue;
    if (meets && std::ranges::none_of(fins, hasPlace) && std::ranges::none_of(fins, leavesOther))
      shrunk.insert(static_cast<int>(i));
  }
  return shrunk;
}

// Whether what moved stands out over a face that stays: it has gone by above, and must not take that away.
bool Rebuild::EndsUnderOverhang(int face) const {
  if (before_.faces[face].surface != net_.faces[face].surface) return false;
  const std::vector<int> beside = FacesBeside(face, nullptr);
  return std::ranges::any_of(beside, [&](int under) {
    const Net::Face& f = before_.faces[under];
    return As<Plane>(f.surface) && f.surface == net_.faces[under].surface && std::ranges::any_of(beside, [&](int top) {
             const Net::Face& g = before_.faces[top];
             const Facing facing = Coincident(*f.surface, *g.surface);
             return facing != Facing::No && (facing == Facing::Opposed) == (f.forward == g.forward);
           });
  });
}

// What was passed goes, with all that did not find its place. Of two that passed each other either stays: the one
// that moved when it grows over the other, or none, or the other one.
bool Rebuild::TakeOut(const Placement& faults, const Passings& passings, const std::set<int>& turned) {
  const Attempt start{.overrun = passings.Overrun(), .turned = turned};
  if (options_.growingFaces == KYM::GrowingFaces::None && !passings.by.empty() && TurnOver(passings, start))
    return true;
  enum class Stays { Moved, None, Other };
  const int growing = options_.growingFaces;
  mayTakeOut_ = mayTakeOut_ && growing != KYM::GrowingFaces::None && growing != KYM::GrowingFaces::Fail;
  if (!mayTakeOut_) return false;
  const std::set<int> passed = passings.All();
  if (std::ranges::any_of(passed, [this](int face) { return EndsUnderOverhang(face); })) return false;
  mayTakeOut_ = passed.empty() || MayGoOn(KYM::ClashType::Neighbours, passed, passed);
  if (!mayTakeOut_) return false;
  ReadAround(faults);
  // The one that moved goes only where it has met others head-on. Those that use it up go with it, and nothing that
  // lies beyond them.
  bool mayGo = true, mayGrow = true;
  std::map<int, std::set<int>> usedUp;
  for (const auto& [by, passing] : passings.by) {
    const std::set<int> opposed = OpposedTo(by, passing.mutual);
    for (const int face : opposed)
      if (AreBetweenSame(by, face)) usedUp[by].insert(face);
    const auto standsIn = [&, by = by, &all = passing.all](int face) { return StandsIn(by, all, face); };
    mayGrow = mayGrow && std::none_of(passing.mutual.begin(), passing.mutual.end(), standsIn);
    mayGo = mayGo && (passing.mutual.empty() || !opposed.empty() || growing == KYM::GrowingFaces::Fixed);
  }
  std::vector<Stays> order{Stays::Moved, Stays::None, Stays::Other};
  if (growing == KYM::GrowingFaces::Fixed) std::reverse(order.begin(), order.end());
  for (const Stays stays : order) {
    Attempt attempt = start;
    std::set<int>& taken = attempt.taken.faces;
    bool isMutual = false;
    for (const auto& [by, passing] : passings.by) {
      isMutual = isMutual || !passing.mutual.empty();
      const auto met = usedUp.find(by);
      const std::set<int>& going = met == usedUp.end() ? passing.all : met->second;
      taken.insert(going.begin(), going.end());
      if (stays != Stays::Moved && !passing.mutual.empty()) taken.insert(by);
    }
    if (stays == Stays::Other)
      for (const auto& [by, passing] : passings.by)
        for (const int face : passing.mutual) taken.erase(face);
    if (stays != Stays::None && !usedUp.empty()) continue;
    if (stays == Stays::Moved && !mayGrow) continue;
    if (stays != Stays::Moved && (!isMutual || !mayGo)) continue;

    if (stays == Stays::None) AddEnclosed(passings, taken);
    AddPlaceless(faults, attempt);
    if (Close(attempt)) return true;
  }
  const auto closeWithout = [&](const std::set<int>& faces, const std::set<int>& spent) {
    Attempt attempt = start;
    attempt.taken.faces = faces, attempt.spent = spent;
    return Close(attempt);
  };
  const std::set<int> covered = FindCovered(passed);
  if (!covered.empty() && covered.size() < passed.size() && closeWithout(covered, {})) return true;
  const std::set<int> spent = passings.left.empty() ? FindShrunk(faults) : passings.left;
  if (spent.empty() || !MayGoOn(KYM::ClashType::Neighbours, spent, spent)) return false;
  if (closeWithout(spent, spent)) return true;
  // One that is gone may have taken the ends of another, which stays.
  return spent.size() > 1 &&
         std::ranges::any_of(spent, [&](int face) { return !HasSearchedEnough() && closeWithout({face}, {face}); });
}

// Whether faces that moved out of the body have left all of it behind them, and those that moved into it, as the cut
// corner of a cavity, before them. Else they would still cut it. What closes the gap of one does not ask the others.
bool Rebuild::LieBehind(const Net& closed, const std::set<int>& spent) const {
  if (spent.empty()) return true;
  const Around around(closed), aroundBefore(before_);
  const auto isClear = [&](int face, const Vec3& p) {
    const bool isSunk =
        HeightOver(net_.faces[face], ArcOf(before_, before_.faces[face].loops[0].fins[0]).Start()) > kLinear;
    return (isSunk ? -1 : 1) * HeightOver(net_.faces[face], p) < kLinear;
  };
  std::map<int, std::set<int>> neighbours;
  for (const int face : spent)
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        neighbours[face].insert(aroundBefore.sides[fin.edge].Other(face));
        const int vertex = before_.edges[fin.edge].start;
        if (vertex >= 0 && !around.edges[vertex].empty() && !isClear(face, closed.vertices[vertex].point)) return false;
      }
  for (std::size_t i = before_.edges.size(); i < closed.edges.size(); ++i) {
    const Net::Edge& edge = closed.edges[i];
    const auto [left, right] = around.sides[i];
    if (left < 0 && right < 0) continue;
    const auto closes = [&, left = left, right = right](int face) {
      return neighbours[face].contains(left) && neighbours[face].contains(right);
    };
    const bool isOfOne = std::ranges::any_of(spent, closes);
    for (const int face : spent)
      for (const double share : {0.0, 0.5, 1.0})
        if ((!isOfOne || closes(face)) && !isClear(face, edge.curve->Point(Interval{edge.t0, edge.t1}.At(share))))
          return false;
  }
  return true;
}

}  // namespace toolkit

#include "toolkit/change/building/Build.h"

#include <array>
#include <cassert>
#include <numeric>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Seams.h"
#include "toolkit/change/passing/StandingBeside.h"
#include "toolkit/change/placing/Collapse.h"
#include "toolkit/change/placing/Rings.h"
#include "toolkit/change/placing/Sharpening.h"
#include "toolkit/change/placing/Survivors.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/reading/SharedSurfaces.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr std::size_t kVeryMany = 10;  // gaps

std::set<int> EndsOfNewEdges(const Net& net, std::size_t oldCount) {
  std::set<int> ends;
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins)
        if (fin.edge >= static_cast<int>(oldCount)) ends.insert({net.edges[fin.edge].start, net.edges[fin.edge].end});
  return ends;
}

// Where all edges run the same way a vertex lies anywhere on them.
bool IsLoose(const Net& net, const Around& around, int vertex) {
  std::vector<Vec3> ways;
  for (const int index : around.edges[vertex]) {
    const CurvePtr& curve = net.edges[index].curve;
    if (curve) ways.push_back(curve->Tangent(curve->Nearest(net.vertices[vertex].point)));
  }
  return ways.size() > 2 && std::ranges::all_of(ways, [&](const Vec3& way) { return Parallel(way, ways.front()); });
}

// Puts edges together that a closing has only parted: at vertices between edges of which some are new, or at others.
void JoinClosed(Net& net, const std::vector<Gaps::Closing>& closings, const std::set<int>& atNewEdges, bool isNew) {
  std::vector<int> meant;
  for (const Gaps::Closing& closing : closings)
    std::ranges::copy_if(closing.vertices, std::back_inserter(meant),
                         [&](int vertex) { return atNewEdges.contains(vertex) == isNew; });
  JoinEdges(net, meant);
}

// Leaves of a net what stands round some edges, a face and its neighbours far: enough to place what ends there.
Net LeaveRound(Net net, const std::set<int>& edges) {
  constexpr std::size_t kFewLoops = 4;  // of a face with more only those count that come near
  std::vector<char> isNear(net.edges.size()), isCorner(net.vertices.size());
  const auto reach = [&](int edge) {
    isNear[edge] = true;
    for (const int vertex : {net.edges[edge].start, net.edges[edge].end})
      if (vertex >= 0) isCorner[vertex] = true;
  };
  for (const int edge : edges) reach(edge);
  const auto isReached = [&](const Net::Loop& loop) {
    return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
      const Net::Edge& edge = net.edges[fin.edge];
      return isNear[fin.edge] || (edge.start >= 0 && (isCorner[edge.start] || isCorner[edge.end]));
    });
  };
  std::vector<const Net::Loop*> reached;
  for (const bool isLast : {false, true}) {
    reached.clear();
    for (const Net::Face& face : net.faces) {
      const bool isAny = face.loops.size() <= kFewLoops && std::ranges::any_of(face.loops, isReached);
      for (const Net::Loop& loop : face.loops)
        if (isAny || isReached(loop)) reached.push_back(&loop);
    }
    for (const Net::Loop* loop : reached)
      for (const Net::Fin& fin : loop->fins)
        if (!isLast) reach(fin.edge);
  }
  const std::set<const Net::Loop*> left(reached.begin(), reached.end());
  for (Net::Face& face : net.faces) {
    std::vector<Net::Loop> loops;
    for (const Net::Loop& loop : face.loops)
      if (left.contains(&loop)) loops.push_back(loop);
    face.whole = face.whole && loops.size() == face.loops.size();
    face.loops = std::move(loops);
  }
  return net;
}

// Whether a face only closed the end of a round one.
bool IsLid(const Shape& shape, int face) {
  const std::vector<Net::Loop>& loops = shape.before.faces[face].loops;
  return loops.size() == 1 && loops[0].fins.size() == 1 && shape.before.edges[loops[0].fins[0].edge].start < 0;
}

// The edge that is in the way of another one, or of a face.
std::vector<int> ClashingEdgesOf(const Placement& placement, Net net) {
  Collapse(placement, net);
  const Net packed = Packed(std::move(net));
  const NetResult result = CheckAll(packed);
  const bool isClash = result.fault == NetFault::Crossing || result.fault == NetFault::Piercing;
  return isClash ? std::vector{result.at} : std::vector<int>();
}

// A hole that led from one removed face to another cuts through what has closed there: it has not lost its boundary,
// and ends in that. False when it would not end all round in one face.
bool OpenHolesAgain(const Shape& shape, const std::set<int>& removed, Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const int hole = static_cast<int>(i);
    const Net::Face& old = shape.before.faces[i];
    if (removed.contains(hole) || !IsGone(closed.faces[i]) || As<Plane>(old.surface)) continue;
    const std::vector<int> beside = shape.FacesBeside(hole, nullptr);
    if (!std::ranges::all_of(beside, [&](int face) { return removed.contains(face); })) continue;
    const Box box = BoxOf(PatchOf(shape.before, hole)), room = box.Grown(box.Diagonal());
    std::vector<std::pair<int, MeetingPiece>> rims;  // with the face in which each lies
    for (std::size_t k = 0; k < closed.faces.size(); ++k) {
      if (IsGone(closed.faces[k])) continue;
      const Patch patch = PatchOf(closed, static_cast<int>(k));
      for (const MeetingPiece& piece : IntersectSurfaces(old.surface, closed.faces[k].surface, room).pieces) {
        if (!piece.curve) continue;
        const auto& [low, high] = piece.interval;
        const auto inside = std::ranges::count_if(std::array{0.0, 0.25, 0.5, 0.75}, [&](double share) {
          return HoldingOf(patch, piece.curve->Point(piece.interval.At(share))).place == Holding::In;
        });
        if (inside == 0) continue;
        if (inside < 4 || !SamePoint(piece.curve->Point(low), piece.curve->Point(high))) return false;
        rims.push_back({static_cast<int>(k), piece});
      }
    }
    if (rims.empty()) continue;
    if (rims.size() != old.loops.size()) return false;
    closed.faces[i] = shape.wished.faces[i];
    closed.faces[i].loops.clear();
    for (const Net::Loop& loop : old.loops) {
      const int edge = loop.fins.front().edge;  // the rim next to it goes on in its place
      const Vec3 p = shape.before.edges[edge].curve->Point(shape.before.edges[edge].t0);
      const auto rim = std::ranges::min_element(rims, {}, [&](const auto& known) {
        return Distance(p, known.second.curve->Point(known.second.curve->Nearest(p)));
      });
      const auto [face, piece] = *rim;
      rims.erase(rim);
      closed.edges[edge] = {.tag = shape.before.edges[edge].tag, .curve = piece.curve};
      closed.edges[edge].t0 = piece.interval.low, closed.edges[edge].t1 = piece.interval.high;
      std::vector<Net::Loop>& loops = closed.faces[face].loops;
      loops.push_back({.fins = {{edge, true}}});
      const Patch patch = PatchOf(closed, face);
      const bool isHole = SweepOf(patch, patch.loops.back()).IsHole();
      loops.back().fins[0].forward = isHole;
      closed.faces[i].loops.push_back({.fins = {{edge, !isHole}}});
    }
  }
  return true;
}

// A face without any has got a back.
bool HasName(const Net::Face& face) { return face.tag || !face.from.empty(); }
bool HaveNames(const Net& cut) { return std::ranges::all_of(cut.faces, HasName); }

// Whether a face is the back of something that has gone on past the end of what it stands before.
bool IsBackBeyondEnd(const Shape& shape, const Net::Face& back) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!shape.IsChanged(face)) continue;
    for (const Foot& foot : FindFeetBeside(shape, face))
      if (FacingOf(back, shape.before.faces[foot.end]) == Facing::Opposed) return true;
  }
  return false;
}

// Whether two faces that had looked at each other across a gap lie on each other now.
bool HaveClosedGap(const Shape& shape, int face, int other) {
  const auto isBefore = [&](int one, int beyond) {
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, beyond));
    return inside && HeightOver(shape.before.faces[one], *inside) > kLinear;
  };
  return FacingOf(shape.wished.faces[face], shape.wished.faces[other]) == Facing::Opposed && isBefore(face, other) &&
         isBefore(other, face);
}

// Whether all that has happened is that faces became one with others, or closed a gap: nothing ran into anything, nor
// hangs over.
bool OnlyTouches(const Task& task, const Shape& shape, const Net& placed, const Net& cut) {
  constexpr double kSameVolume = 1e-9;
  const double volume = VolumeOf(cut);
  if (std::abs(VolumeOf(Packed(placed)) - volume) > kSameVolume * std::abs(volume)) return false;
  const std::set<int> gone = shape.GoneFrom(cut);
  const SharedSurfaces surfaces(shape.wished);
  const int growing = task.options.growingFaces;  // where a gap closes, one grows over the other
  const bool mayClose = growing == KYM::GrowingFaces::Automatic || growing == KYM::GrowingFaces::Moving;
  const auto isUsedUp = [&](int face) {
    return IsGone(placed.faces[face]) ||  // there was nothing left of it to touch
           std::ranges::any_of(surfaces.OnThatOf(face), [&](int other) {
             return (!gone.contains(other) && shape.IsOneSurface(face, other)) ||
                    (mayClose && HaveClosedGap(shape, face, other));
           });
  };
  return std::ranges::all_of(gone, isUsedUp) && std::ranges::all_of(cut.faces, [&](const Net::Face& face) {
           return HasName(face) || IsBackBeyondEnd(shape, face);
         });
}

}  // namespace

bool Builder::Close(Proposal proposal) {
  mayCut_ = !proposal.opened.empty();
  Gaps::Taken& taken = proposal.taken;
  if (taken.faces.empty() && taken.edges.empty() && taken.vertices.empty()) return false;
  // Whether a round face that loses a loop still closes is seen on all of it, and so is what a plane bounds without its
  // outer loop.
  const Around around(shape_.wished);
  std::vector<int> halves, open;
  for (std::size_t i = 0; i < shape_.wished.faces.size(); ++i) {
    const Net::Face& face = shape_.wished.faces[i];
    const int index = static_cast<int>(i);
    const auto isLost = [&](const Net::Fin& fin) {
      return taken.faces.contains(around.sides[fin.edge].Other(index)) || taken.edges.contains(fin.edge);
    };
    const bool isPlane = As<Plane>(face.surface);
    if (face.whole) continue;
    // Of two that may become one only the one that stays can do without its other loops.
    const auto hasLost = [&](const Net::Loop& loop) { return std::ranges::any_of(loop.fins, isLost); };
    if (std::ranges::any_of(face.loops, hasLost)) {
      if (std::ranges::any_of(open, [&](int other) { return shape_.IsOneSurface(index, other); }))
        halves.push_back(face.tag);
      else
        open.push_back(index);
    }
    const Patch patch = PatchOf(shape_.wished, index);
    for (std::size_t k = 0; k < face.loops.size(); ++k) {
      const std::vector<Net::Fin>& fins = face.loops[k].fins;
      if (!std::all_of(fins.begin(), fins.end(), isLost)) continue;
      if (!isPlane || (!fins.empty() && SweepOf(patch, patch.loops[k]).IsOuter())) halves.push_back(face.tag);
    }
  }
  for (const int face : halves) shape_.Read(face);
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) taken.kept.insert(static_cast<int>(i));
  if (Net sharp = Open(); taken.edges.empty() && taken.vertices.empty() && Sharpen(shape_.before, taken.faces, sharp)) {
    if (Place(std::move(sharp), proposal, true)) return true;
  }
  // For seams more may have been read.
  return CloseSeams(proposal, false) || CloseGaps(Open(), proposal, nullptr) || CloseSeams(proposal, true);
}

// The net that has gaps to close. Holes in faces that go stand in those already to which they go on. One that ends
// where it had opened is closed there by what it had opened into.
Net Builder::Open() const {
  Net open = shape_.wished;
  for (const auto& [face, holes] : task_.holes)
    for (const auto& [tag, level] : holes) {
      std::vector<Net::Loop>& loops = open.faces[face].loops;
      const auto there = std::ranges::find(loops, tag, &Net::Loop::tag);
      const Net::Loop hole = *there;
      loops.erase(there);
      const Net::Face& ground = shape_.before.faces[face];
      if (level == face)
        open.faces.push_back({.surface = ground.surface, .forward = !ground.forward, .loops = {hole}});
      else
        open.faces[level].loops.push_back(hole);
    }
  return open;
}

bool Builder::CloseSeams(const Proposal& proposal, bool withEnds) {
  const Seams seams(
      shape_.wished, proposal.taken.faces, [&](int a, int b) { return shape_.IsOneSurface(a, b); }, withEnds);
  if (seams.IsEmpty()) return false;
  for (const int side : seams.GetSides()) shape_.Read(shape_.wished.faces[side].tag);
  Net joined = Open();
  Proposal across = proposal;
  across.taken = seams.Join(joined, proposal.taken);
  return CloseGaps(joined, across, &seams);
}

// Faces that a closing has made one part again where something tells them apart. False when nothing had to.
bool Builder::PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const {
  bool isAny = false;
  const SidesOfEdges sidesBefore = SidesOf(shape_.wished);
  SidesOfEdges sides = SidesOf(closed);
  for (std::size_t i = 0; i < shape_.wished.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (!IsGone(closed.faces[i]) || IsGone(open.faces[i]) || taken.contains(face)) continue;
    const int other = FindJoined(closed, sides, shape_.wished, sidesBefore, face);
    const bool mustPart = other >= 0 && !task_.MayBeOne(shape_.wished.faces[face].tag, shape_.wished.faces[other].tag);
    if (mustPart && PartFaces(closed, shape_.wished, {face, other})) isAny = true, sides = SidesOf(closed);
  }
  return isAny;
}

bool Builder::CloseGaps(const Net& net, const Proposal& proposal, const Seams* seams) {
  const Gaps gaps(net, proposal.taken);
  // Very many are mostly alike. Where nothing closes one of them they need not be tried together.
  const auto mayClose = [&](int gap) { return MayClose(gaps, gap, net, proposal); };
  if (!seams && task_.removed.empty() && gaps.Count() > kVeryMany &&
      !std::ranges::all_of(gaps.OneOfEachKind(), mayClose))
    return false;
  for (int way = 0; way < gaps.Ways(); ++way) {
    if (way > 0 && !search_.MayGoOn()) break;
    if (CloseWith(gaps, gaps.ChoiceOf(way), net, proposal, seams)) return true;
    if (way == 0 && gaps.HaveMoreWays() && CloseEach(gaps, net, proposal, seams)) return true;
  }
  return false;
}

// Whether a gap has a way in which all that ends there finds its place. It is seen alone, as if the others had not
// been.
bool Builder::MayClose(const Gaps& gaps, int gap, const Net& net, const Proposal& proposal) const {
  const std::set<int>& lost = gaps.EdgesAt(gap);
  std::set<int> ends, endsElsewhere;
  for (const int edge : lost) ends.insert({net.edges[edge].start, net.edges[edge].end});
  for (int other = 0; other < static_cast<int>(gaps.Count()); ++other)
    for (const int edge : gaps.EdgesAt(other))
      if (other != gap) endsElsewhere.insert({net.edges[edge].start, net.edges[edge].end});
  Gaps::Taken taken = proposal.taken;
  std::erase_if(taken.faces, [&](int face) {
    const auto isThere = [&](const Net::Fin& fin) { return lost.contains(fin.edge); };
    return std::ranges::none_of(FinsRound(net.faces[face]), isThere);
  });
  std::erase_if(taken.edges, [&](int edge) { return !lost.contains(edge); });
  std::erase_if(taken.vertices, [&](int vertex) { return !ends.contains(vertex); });
  const Net before = LeaveRound(shape_.before, lost), open = LeaveRound(net, lost);
  const Gaps alone(open, taken);
  if (alone.Count() != 1) return true;
  Meetings meetings;
  for (int way = 0; way < alone.Ways(); ++way) {
    Net closed = open;
    const auto closings = alone.Close({way}, closed);
    if (!closings) continue;
    if (Net parted = closed; PartAgain(parted, open, taken.faces)) return true;
    const std::set<int> atNewEdges = EndsOfNewEdges(closed, net.edges.size());
    for (const bool isNew : {true, false}) JoinClosed(closed, *closings, atNewEdges, isNew);
    Placement placement(before, closed, shape_.motions, task_.guide, &meetings);
    placement.Run();
    const auto isThere = [&](int vertex) { return std::ranges::count(closings->front().vertices, vertex) > 0; };
    const auto endsThere = [&](int edge) {
      const Net::Edge& e = closed.edges[edge];
      return (isThere(e.start) || isThere(e.end)) && !endsElsewhere.contains(e.start) && !endsElsewhere.contains(e.end);
    };
    const auto isTurned = [&](int edge) { return endsThere(edge) && !shape_.IsBetween(proposal.turned, edge); };
    if (std::ranges::none_of(placement.missedVertices, isThere) &&
        std::ranges::none_of(placement.lostEdges, endsThere) && std::ranges::none_of(placement.turnedEdges, isTurned))
      return true;
  }
  return false;
}

bool Builder::CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Proposal& proposal,
                        const Seams* seams) {
  Net closed = net;
  const auto closings = gaps.Close(choice, closed);
  if (!closings || (seams && !seams->Part(closed, shape_.wished))) return false;
  if (!IsClosed(closed)) return false;  // not every choice fits together
  // What two faces bound that are to part must not have become one edge.
  const std::set<int> atNewEdges = EndsOfNewEdges(closed, net.edges.size());
  JoinClosed(closed, *closings, atNewEdges, true);
  if (Net parted = closed; PartAgain(parted, net, proposal.taken.faces)) {
    JoinClosed(parted, *closings, atNewEdges, false);
    if (Place(std::move(parted), proposal)) return true;
  }
  JoinClosed(closed, *closings, atNewEdges, false);
  return Place(closed, proposal) || (!task_.removed.empty() && TurnBared(closed, proposal));
}

// Many gaps have more ways together than can be tried. Each goes on to its next one until all is well there. Where
// there are very many the first goes ahead alone: they are mostly alike, and when it has no way the others need not be
// tried.
bool Builder::CloseEach(const Gaps& gaps, const Net& net, const Proposal& proposal, const Seams* seams) {
  Gaps::Choice choice = gaps.ChoiceOf(0);
  bool isFirstAhead = choice.size() > kVeryMany;
  while (search_.MayGoOn()) {
    Net closed = net;
    const auto closings = gaps.Close(choice, closed);
    if (!closings) return false;
    ++search_.tries;
    Placement placement(shape_.before, closed, shape_.motions, task_.guide, &search_.meetings);
    placement.Run();
    const Around around(closed);
    std::set<int> amiss(placement.missedVertices.begin(), placement.missedVertices.end()), ringsAmiss;
    const auto addEnds = [&](const std::vector<int>& edges, bool areNew) {
      for (const int edge : edges)
        if ((edge >= static_cast<int>(net.edges.size())) != areNew)
          continue;
        else if (const auto [start, end] = std::pair(closed.edges[edge].start, closed.edges[edge].end); start < 0)
          ringsAmiss.insert(edge);
        else
          amiss.insert({start, end});
    };
    addEnds(placement.lostEdges, true);
    addEnds(placement.turnedEdges, true);
    for (const Gaps::Closing& closing : *closings)
      std::ranges::copy_if(closing.vertices, std::inserter(amiss, amiss.end()),
                           [&](int at) { return IsLoose(closed, around, at); });
    const auto isAllWell = [&] { return amiss.empty() && ringsAmiss.empty(); };
    if (isAllWell()) addEnds(placement.turnedEdges, false), addEnds(placement.shrunkEdges, false);

    const auto gapsAmiss = [&] {
      std::vector<int> found;
      for (std::size_t gap = 0; gap < choice.size(); ++gap)
        if (std::ranges::any_of((*closings)[gap].vertices, [&](int vertex) { return amiss.contains(vertex); }) ||
            std::ranges::any_of((*closings)[gap].rings, [&](int ring) { return ringsAmiss.contains(ring); }))
          found.push_back(static_cast<int>(gap));
      return found;
    };
    std::vector<int> next = gapsAmiss();
    isFirstAhead = isFirstAhead && !next.empty() && next.front() == 0;
    if (isFirstAhead) next = {0};
    if (isAllWell()) {
      if (CloseWith(gaps, choice, net, proposal, seams)) return true;
      addEnds(ClashingEdgesOf(placement, closed), false);
      next = gapsAmiss();
      // Either end of the edge may be wrong: that goes on which has done so less.
      if (next.size() > 1) next = {*std::ranges::min_element(next, {}, [&](int gap) { return choice[gap]; })};
      if (next.empty()) addEnds(placement.shrunkEdges, true), next = gapsAmiss();  // what met may have to part
    }
    const auto goesOn = [&](int gap) { return gaps.Advance(gap, choice); };
    if (next.empty() || !std::ranges::all_of(next, goesOn)) return false;
  }
  return false;
}

// A face that has lost its outer loop may bound what stood on it, as the shoulder of a shaft without its head. Nothing
// else may go for that but the end of the head.
bool Builder::TurnBared(const Net& closed, Proposal proposal) {
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const Net::Face& f = closed.faces[i];
    if (IsGone(f) && !task_.removed.contains(face) && !IsLid(shape_, face)) return false;
    if (IsGone(f) || !f.whole || f.loops.empty() || shape_.before.faces[i].loops.size() <= f.loops.size()) continue;
    const Patch patch = PatchOf(closed, face);
    const auto isHole = [&](const std::vector<Arc>& loop) {  // an edge that has just come has no place yet
      return std::ranges::all_of(loop, [](const Arc& arc) { return arc.curve != nullptr; }) &&
             SweepOf(patch, loop).IsHole();
    };
    if (std::ranges::all_of(patch.loops, isHole)) proposal.turned.insert(face);
  }
  return !proposal.turned.empty() && Place(closed, proposal);
}

// Edges and corners find their places between the faces of a closed net.
bool Builder::Place(Net net, const Proposal& proposal, bool isSharp) {
  ++search_.tries;
  assert(IsClosed(net));
  Placement placement(shape_.before, net, shape_.motions, task_.guide, &search_.meetings);
  const bool isPlaced = placement.Try();
  // Edges of faces that turn over run the other way in space.
  std::erase_if(placement.turnedEdges, [&](int edge) {
    if (edge >= std::ssize(shape_.before.edges)) return false;
    const auto [left, right] = shape_.Sides()[edge];
    return proposal.turned.contains(left) || proposal.turned.contains(right);
  });
  // So do those that had led back to a fillet, as where its floor is cut within its reach.
  if (isSharp) {
    const auto endsAtTaken = [&](int edge) {
      const auto isAtTaken = [&](int vertex) {
        return vertex >= 0 && std::ranges::any_of(shape_.Neighbours().faces[vertex],
                                                  [&](int face) { return proposal.taken.faces.contains(face); });
      };
      const auto& edges = shape_.before.edges;
      return edge < std::ssize(edges) && (isAtTaken(edges[edge].start) || isAtTaken(edges[edge].end));
    };
    std::erase_if(placement.turnedEdges, endsAtTaken);
  }
  // More than three faces may go on meeting in one place, while another one leaves it. What led up to a face that was
  // removed, or to an edge that found no place, may go with it.
  const auto maySpend = [&](int edge) {
    if (edge >= static_cast<int>(shape_.before.edges.size())) return true;
    const Around& around = shape_.Neighbours();
    return std::ranges::any_of(
        std::array{shape_.before.edges[edge].start, shape_.before.edges[edge].end}, [&](int vertex) {
          return std::ranges::any_of(around.faces[vertex], [&](int face) { return task_.removed.contains(face); }) ||
                 std::ranges::any_of(around.edges[vertex], [&](int at) { return proposal.taken.edges.contains(at); });
        });
  };
  const bool isFound = isPlaced || placement.IsSound() ||
                       (std::ranges::all_of(placement.shrunkEdges, maySpend) && Collapse(placement, net));
  assert(!isFound || IsClosed(net));
  if (!isFound || (!task_.removed.empty() && !OpenHolesAgain(shape_, task_.removed, net))) return false;
  assert(IsClosed(net));
  if (proposal.opened.empty()) return Finish({std::move(net)}, proposal);
  return AddRounds(shape_, net, proposal.opened) && (Finish({net}, proposal) || CutTouching(net, proposal));
}

bool Builder::Cut(const Net& placed) {
  const auto mayBeOne = [this](int face, int other) { return task_.MayBeOne(face, other); };
  std::optional<Made> cut = CutWhereFacesMeet(Packed(placed), shape_.WayTo(placed), mayBeOne);
  if (!cut) return false;
  cut->hasClashed = !OnlyTouches(task_, shape_, placed, cut->body);
  return Finish(std::move(*cut), {});
}

// Blends go on again, and what is to turn its outside in does so.
bool Builder::Finish(Made made, const Proposal& proposal) {
  Net& body = made.body;
  assert(IsClosed(body));
  const std::span groups(proposal.recipes);
  for (std::size_t i = 0; i < groups.size(); ++i)
    if (!PutOn(body, groups[i], groups.subspan(i + 1)) || !IsClosed(body)) return false;  // one may not fit
  for (const int face : proposal.turned) {
    body.faces[face].forward = !body.faces[face].forward;
    if (!task_.removed.empty()) PartLoops(body, face);  // what stood on one face stands alone
  }
  assert(IsClosed(body));
  return search_.accept(shape_, proposal, made);
}

// Where such a hole touches a side they share a vertex, which only cutting them finds. All of the solid takes part.
bool Builder::CutTouching(const Net& closed, const Proposal& proposal) {
  if (!std::exchange(mayCut_, false) || !shape_.IsSolid()) return false;
  Box way;
  for (const int face : proposal.opened) way.Add(BoxOf(PatchOf(closed, face)));
  std::optional<Made> cut = CutWhereFacesMeet(WithAllOthers(closed), way);
  const auto isLeft = [&](int face) {
    return std::ranges::any_of(cut->body.faces,
                               [&](const Net::Face& f) { return f.tag == shape_.before.faces[face].tag; });
  };
  if (!cut || !HaveNames(cut->body) || !std::ranges::all_of(proposal.opened, isLeft)) return false;
  const auto hasMoved = [&](int face) { return face >= 0 && shape_.IsChanged(face); };
  return std::ranges::all_of(FindTurned(shape_, cut->body), hasMoved) && Finish(std::move(*cut), {});
}

}  // namespace toolkit

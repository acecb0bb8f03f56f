// Faces, edges and vertices are taken out, and the others close the gap.
#include <numeric>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Collapse.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Seams.h"
#include "toolkit/change/Sharpening.h"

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
void JoinClosed(Net& net, const std::vector<std::vector<int>>& vertices, const std::set<int>& atNewEdges, bool isNew) {
  std::vector<int> meant;
  for (const std::vector<int>& ofGap : vertices)
    std::ranges::copy_if(ofGap, std::back_inserter(meant),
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

// The faces at which some blends end. Larger ones may go on to what lies beyond.
std::vector<int> EndsOf(const Shape& shape, const std::set<int>& blends) {
  std::vector<int> ends;
  for (const int blend : blends)
    for (const Net::Loop& loop : shape.before.faces[blend].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = shape.Sides()[fin.edge].Other(blend);
        if (other >= 0 && !IsSmooth(shape.before, shape.Neighbours(), fin.edge))
          ends.push_back(shape.before.faces[other].tag);
      }
  return ends;
}

}  // namespace

// Blends that cannot just follow go, and come back on the edges that are there then.
bool Rebuild::TakeBlendsOff(const std::vector<std::vector<BlendRecipe>>& recipes) {
  if (blends_.HoldDistances()) return false;
  if (recipes.empty() || recipes.back().empty()) return false;
  Attempt attempt = Removal();  // what is removed does not come back with them
  attempt.recipes = recipes;
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (blends_.Has(static_cast<int>(i))) attempt.taken.faces.insert(static_cast<int>(i));
  if (blends_.AreResized()) shape_.Read(EndsOf(shape_, attempt.taken.faces));
  return Close(attempt);
}

// A body as it would be without some faces.
std::optional<Net> Rebuild::Without(const std::set<int>& tags, Net body) const {
  Rebuild off(std::move(body), options_);
  for (int face = 0; face < std::ssize(off.shape_.before.faces); ++face)
    if (tags.contains(off.shape_.before.faces[face].tag)) off.Remove(face);
  return off.Foresee();
}

// Ends what would take forever: the longest searches known to find something need two hundred tries. No cache, nor how
// fast the kernel answers, counts.
bool Rebuild::MayTryAgain() const {
  constexpr int kMostTries = 500;
  return tries_ < kMostTries;
}

bool Rebuild::Close(Attempt attempt) {
  Gaps::Taken& taken = attempt.taken;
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
  if (Net sharp = shape_.wished;
      taken.edges.empty() && taken.vertices.empty() && Sharpen(shape_.before, taken.faces, sharp)) {
    Attempt sharpened = attempt;
    sharpened.isSharp = true;
    if (Try(std::move(sharp), sharpened)) return true;
  }
  // For seams more may have been read.
  return CloseSeams(attempt, false) || CloseGaps(Net(shape_.wished), attempt, nullptr) || CloseSeams(attempt, true);
}

bool Rebuild::CloseSeams(const Attempt& attempt, bool withEnds) {
  const Seams seams(
      shape_.wished, attempt.taken.faces, [&](int a, int b) { return shape_.IsOneSurface(a, b); }, withEnds);
  if (seams.IsEmpty()) return false;
  for (const int side : seams.GetSides()) shape_.Read(shape_.wished.faces[side].tag);
  Net joined = shape_.wished;
  Attempt across = attempt;
  across.taken = seams.Join(joined, attempt.taken);
  return CloseGaps(joined, across, &seams);
}

// Faces that a closing has made one part again where something tells them apart. False when nothing had to.
bool Rebuild::PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const {
  bool isAny = false;
  const SidesOfEdges sidesBefore = SidesOf(shape_.wished);
  SidesOfEdges sides = SidesOf(closed);
  for (std::size_t i = 0; i < open.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (!IsGone(closed.faces[i]) || IsGone(open.faces[i]) || taken.contains(face)) continue;
    const int other = FindJoined(closed, sides, shape_.wished, sidesBefore, face);
    const bool mustPart = other >= 0 && (!options_.mergesFaces || apart_.contains(face) || apart_.contains(other) ||
                                         !StandAlike(shape_.wished.faces[face].tag, shape_.wished.faces[other].tag));
    if (mustPart && PartFaces(closed, shape_.wished, {face, other})) isAny = true, sides = SidesOf(closed);
  }
  return isAny;
}

bool Rebuild::CloseGaps(const Net& net, const Attempt& attempt, const Seams* seams) {
  const Gaps gaps(net, attempt.taken, [&](int a, int b) { return shape_.IsOneSurface(a, b); });
  // Very many are mostly alike. Where nothing closes one of them they need not be tried together.
  const auto mayClose = [&](int gap) { return MayClose(gaps, gap, net, attempt); };
  if (!seams && removed_.empty() && gaps.Count() > kVeryMany && !std::ranges::all_of(gaps.OneOfEachKind(), mayClose))
    return false;
  for (int way = 0; way < gaps.Ways(); ++way) {
    if (way > 0 && !MayTryAgain()) break;
    if (CloseWith(gaps, gaps.ChoiceOf(way), net, attempt, seams)) return true;
    if (way == 0 && gaps.HaveMoreWays() && CloseEach(gaps, net, attempt, seams)) return true;
  }
  return false;
}

// Whether a gap has a way in which all that ends there finds its place. It is seen alone, as if the others had not
// been.
bool Rebuild::MayClose(const Gaps& gaps, int gap, const Net& net, const Attempt& attempt) const {
  const std::set<int>& lost = gaps.EdgesAt(gap);
  std::set<int> ends, endsElsewhere;
  for (const int edge : lost) ends.insert({net.edges[edge].start, net.edges[edge].end});
  for (int other = 0; other < static_cast<int>(gaps.Count()); ++other)
    for (const int edge : gaps.EdgesAt(other))
      if (other != gap) endsElsewhere.insert({net.edges[edge].start, net.edges[edge].end});
  Gaps::Taken taken = attempt.taken;
  std::erase_if(taken.faces, [&](int face) {
    const auto isThere = [&](const Net::Fin& fin) { return lost.contains(fin.edge); };
    return std::ranges::none_of(net.faces[face].loops,
                                [&](const Net::Loop& loop) { return std::ranges::any_of(loop.fins, isThere); });
  });
  std::erase_if(taken.edges, [&](int edge) { return !lost.contains(edge); });
  std::erase_if(taken.vertices, [&](int vertex) { return !ends.contains(vertex); });
  const Net before = LeaveRound(shape_.before, lost), open = LeaveRound(net, lost);
  const Gaps alone(open, taken, [&](int a, int b) { return shape_.IsOneSurface(a, b); });
  if (alone.Count() != 1) return true;
  Meetings meetings;
  for (int way = 0; way < alone.Ways(); ++way) {
    Net closed = open;
    const auto vertices = alone.Close({way}, closed);
    if (!vertices) continue;
    if (Net parted = closed; PartAgain(parted, open, taken.faces)) return true;
    const std::set<int> atNewEdges = EndsOfNewEdges(closed, net.edges.size());
    for (const bool isNew : {true, false}) JoinClosed(closed, *vertices, atNewEdges, isNew);
    Placement placement(before, closed, shape_.motions, guide_, &meetings);
    placement.Run();
    const auto isThere = [&](int vertex) { return std::ranges::count((*vertices)[0], vertex) > 0; };
    const auto endsThere = [&](int edge) {
      const Net::Edge& e = closed.edges[edge];
      return (isThere(e.start) || isThere(e.end)) && !endsElsewhere.contains(e.start) && !endsElsewhere.contains(e.end);
    };
    const auto isTurned = [&](int edge) { return endsThere(edge) && !shape_.IsBetween(attempt.turned, edge); };
    if (std::ranges::none_of(placement.missedVertices, isThere) &&
        std::ranges::none_of(placement.lostEdges, endsThere) && std::ranges::none_of(placement.turnedEdges, isTurned))
      return true;
  }
  return false;
}

bool Rebuild::CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Attempt& attempt,
                        const Seams* seams) {
  Net closed = net;
  const auto vertices = gaps.Close(choice, closed);
  if (!vertices || (seams && !seams->Part(closed, shape_.wished))) return false;
  // What two faces bound that are to part must not have become one edge.
  const std::set<int> atNewEdges = EndsOfNewEdges(closed, net.edges.size());
  JoinClosed(closed, *vertices, atNewEdges, true);
  if (Net parted = closed; PartAgain(parted, net, attempt.taken.faces)) {
    JoinClosed(parted, *vertices, atNewEdges, false);
    if (Try(std::move(parted), attempt)) return true;
  }
  JoinClosed(closed, *vertices, atNewEdges, false);
  return Try(closed, attempt) || (!removed_.empty() && TurnBared(closed, attempt));
}

// Many gaps have more ways together than can be tried. Each goes on to its next one until all is well there. Where
// there are very many the first goes ahead alone: they are mostly alike, and when it has no way the others need not be
// tried.
bool Rebuild::CloseEach(const Gaps& gaps, const Net& net, const Attempt& attempt, const Seams* seams) {
  Gaps::Choice choice = gaps.ChoiceOf(0);
  bool isFirstAhead = choice.size() > kVeryMany;
  while (MayTryAgain()) {
    Net closed = net;
    const auto vertices = gaps.Close(choice, closed);
    if (!vertices) return false;
    ++tries_;
    Placement placement(shape_.before, closed, shape_.motions, guide_, &meetings_);
    placement.Run();
    const Around around(closed);
    std::set<int> amiss(placement.missedVertices.begin(), placement.missedVertices.end());
    const auto addEnds = [&](const std::vector<int>& edges, bool areNew) {
      for (const int edge : edges)
        if ((edge >= static_cast<int>(net.edges.size())) == areNew)
          amiss.insert({closed.edges[edge].start, closed.edges[edge].end});
    };
    addEnds(placement.lostEdges, true);
    addEnds(placement.turnedEdges, true);
    for (const std::vector<int>& ofGap : *vertices)
      std::ranges::copy_if(ofGap, std::inserter(amiss, amiss.end()),
                           [&](int at) { return IsLoose(closed, around, at); });
    if (amiss.empty()) addEnds(placement.turnedEdges, false), addEnds(placement.shrunkEdges, false);

    const auto gapsAmiss = [&] {
      std::vector<int> found;
      for (std::size_t gap = 0; gap < choice.size(); ++gap)
        if (std::ranges::any_of((*vertices)[gap], [&](int vertex) { return amiss.contains(vertex); }))
          found.push_back(static_cast<int>(gap));
      return found;
    };
    std::vector<int> next = gapsAmiss();
    isFirstAhead = isFirstAhead && !next.empty() && next.front() == 0;
    if (isFirstAhead) next = {0};
    if (amiss.empty()) {
      if (CloseWith(gaps, choice, net, attempt, seams)) return true;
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
bool Rebuild::TurnBared(const Net& closed, Attempt attempt) {
  for (std::size_t i = 0; i < closed.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const Net::Face& f = closed.faces[i];
    if (IsGone(f) && !removed_.contains(face) && !IsLid(shape_, face)) return false;
    if (IsGone(f) || !f.whole || f.loops.empty() || shape_.before.faces[i].loops.size() <= f.loops.size()) continue;
    const Patch patch = PatchOf(closed, face);
    const auto isHole = [&](const std::vector<Arc>& loop) { return SweepOf(patch, loop).IsHole(); };
    if (std::ranges::all_of(patch.loops, isHole)) attempt.turned.insert(face);
  }
  return !attempt.turned.empty() && Try(closed, attempt);
}

}  // namespace toolkit

#include "toolkit/change/Rebuild.h"

#include <array>
#include <numeric>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/Bystanders.h"
#include "toolkit/change/Collapse.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Parting.h"
#include "toolkit/change/Rooms.h"
#include "toolkit/change/Rounding.h"
#include "toolkit/change/Seams.h"
#include "toolkit/change/Sharpening.h"
#include "toolkit/change/Swept.h"
#include "toolkit/change/Targets.h"
#include "toolkit/change/Untangling.h"
#include "toolkit/frame.h"
#include "toolkit/report.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kLeastSine = 0.1;  // of edges flat enough to count as smooth where surfaces have to go on

// What a reflection moves as a whole runs the other way round.
void TurnMirrored(Shape& shape) {
  const auto isMirrored = [&](int face) { return face >= 0 && shape.motions[face] && shape.motions[face]->Reflects(); };
  if (std::ranges::none_of(shape.motions, [](const auto& motion) { return motion && motion->Reflects(); })) return;
  const Around around(shape.wished);
  std::vector<Net::Loop*> loops;
  std::map<int, int> turns;  // by edge
  for (Net::Face& face : shape.wished.faces)
    for (Net::Loop& loop : face.loops) {
      const bool isWhole = std::all_of(loop.fins.begin(), loop.fins.end(), [&](const Net::Fin& fin) {
        return isMirrored(around.sides[fin.edge].left) || isMirrored(around.sides[fin.edge].right);
      });
      if (!isWhole || loop.fins.empty()) continue;
      loops.push_back(&loop);
      for (const Net::Fin& fin : loop.fins) ++turns[fin.edge];
    }
  for (const auto& [edge, count] : turns) {
    const auto [left, right] = around.sides[edge];
    if (count != (left >= 0) + (right >= 0)) return;
  }
  for (Net::Loop* loop : loops) {
    std::reverse(loop->fins.begin(), loop->fins.end());
    for (Net::Fin& fin : loop->fins) fin.forward = !fin.forward;
  }
}

// Faces that came to lie on one surface become one, unless something tells them apart.
bool MergeFaces(const Shape& shape, Net& net) {
  const std::vector<Around::Sides> sides = SidesOf(net);
  std::vector<int> edges, ends;
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto [left, right] = sides[i];
    if (left < 0 || right < 0 || left == right || net.edges[i].fixed) continue;
    const auto isChanged = [&](int face) { return shape.IsChanged(face); };
    if (!isChanged(left) && !isChanged(right)) continue;
    if (!net.faces[left].whole && !net.faces[right].whole) continue;
    if (!shape.IsOneSurface(left, right) || !StandAlike(net.faces[left].tag, net.faces[right].tag)) continue;
    if (Coincident(*shape.before.faces[left].surface, *shape.before.faces[right].surface) != Facing::No) continue;
    edges.push_back(static_cast<int>(i));
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (vertex >= 0) ends.push_back(vertex);
  }
  for (const int edge : edges) JoinFaces(net, edge);
  JoinEdges(net, ends);
  return !edges.empty();
}

// A blend that got another size, or lost its place, did not fit. Where a vertex has none, it is chance whether the
// edges that end there have turned.
int CodeOf(const Shape& shape, const Blends& blends, const Placement& faults) {
  const Around& around = shape.Neighbours();
  const std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  const auto isAtBlend = [&](int edge) {
    return blends.Has(around.sides[edge].left) || blends.Has(around.sides[edge].right);
  };
  const auto isTurnedAtBlend = [&](int edge) {
    return isAtBlend(edge) && !missed.contains(shape.before.edges[edge].start) &&
           !missed.contains(shape.before.edges[edge].end);
  };
  const bool isAtAny =
      std::ranges::any_of(faults.lostEdges, isAtBlend) || std::ranges::any_of(faults.turnedEdges, isTurnedAtBlend);
  if (blends.AreResized() || isAtAny) return KYM::Error::BlendDoesNotFit;
  return faults.lostEdges.empty() ? KYM::Error::Clash : KYM::Error::CannotRebuild;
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
      const bool isHole = SweepOf(patch, patch.loops.back()).area < 0;
      loops.back().fins[0].forward = isHole;
      closed.faces[i].loops.push_back({.fins = {{edge, !isHole}}});
    }
  }
  return true;
}

// Whether faces that moved out of the body have left all of it behind them, and those that moved into it, as the cut
// corner of a cavity, before them. Else they would still cut it. What closes the gap of one does not ask the others.
bool LieBehind(const Shape& shape, const Net& closed, const std::set<int>& spent) {
  if (spent.empty()) return true;
  const Around around(closed);
  const Around& aroundBefore = shape.Neighbours();
  std::set<int> sunk;
  for (const int face : spent) {
    const auto isBefore = [&](const Vec3& p) { return HeightOver(shape.wished.faces[face], p) > kLinear; };
    const std::vector<Net::Fin>& fins = shape.before.faces[face].loops[0].fins;
    // A plane that turned about an edge or a corner has not moved into it there. The rims of a fillet tell nothing.
    const bool isSunk =
        As<Plane>(shape.before.faces[face].surface)
            ? std::ranges::all_of(fins, [&](const Net::Fin& fin) { return isBefore(ArcOf(shape.before, fin).Start()); })
            : isBefore(InteriorPoint(PatchOf(shape.before, face)).value_or(ArcOf(shape.before, fins[0]).Start()));
    if (isSunk) sunk.insert(face);
  }
  const auto isClear = [&](int face, const Vec3& p) {
    return (sunk.contains(face) ? -1 : 1) * HeightOver(shape.wished.faces[face], p) < kLinear;
  };
  // The edges that led to it end where the others meet now.
  const auto areEndsClear = [&](int face, int vertex) {
    return std::ranges::all_of(aroundBefore.edges[vertex], [&](int index) {
      const Net::Edge& edge = closed.edges[index];
      const int end = shape.before.edges[index].start == vertex ? edge.start : edge.end;
      return end < 0 || around.edges[end].empty() || isClear(face, closed.vertices[end].point);
    });
  };
  std::map<int, std::set<int>> neighbours;
  for (const int face : spent)
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        neighbours[face].insert(aroundBefore.sides[fin.edge].Other(face));
        const int vertex = shape.before.edges[fin.edge].start;
        if (vertex >= 0 && !areEndsClear(face, vertex)) return false;
      }
  for (std::size_t i = shape.before.edges.size(); i < closed.edges.size(); ++i) {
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

// Whether a round face beside what has turned its outside in still reaches back to where it came from, as the tip of a
// drill that has only half left a hole across.
bool ReachesBack(const Shape& shape, const Net& closed, const std::set<int>& turned) {
  const std::vector<Around::Sides> sides = SidesOf(closed);
  const auto staysOnSide = [&](int face, int base) {
    return std::ranges::any_of(shape.before.faces[face].loops, [&](const Net::Loop& loop) {
      return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) {
        if (sides[fin.edge].left != face && sides[fin.edge].right != face) return false;
        const Net::Edge &was = shape.before.edges[fin.edge], &is = closed.edges[fin.edge];
        const double before = HeightOver(shape.before.faces[base], was.curve->Point(Interval{was.t0, was.t1}.Middle())),
                     now = HeightOver(shape.wished.faces[base], is.curve->Point(Interval{is.t0, is.t1}.Middle()));
        return std::min(std::abs(before), std::abs(now)) > kLinear && (before > 0) == (now > 0);
      });
    });
  };
  for (const std::set<int>& part : shape.PartsOf(turned)) {
    const std::set<int> round = shape.FacesRound(part);
    for (const int face : round)
      for (const int base : round)
        if (shape.IsChanged(face) && !shape.IsChanged(base) && !As<Plane>(shape.before.faces[face].surface) &&
            !As<Plane>(shape.before.faces[base].surface) && staysOnSide(face, base))
          return true;
  }
  return false;
}

// Whether a plane that has turned by a right angle or more, and has left all that it bounded, now bounds something
// else.
bool LeavesItsPlace(const Shape& shape, const Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Net::Face &was = shape.before.faces[i], &is = shape.wished.faces[i];
    if (!shape.IsChanged(i) || !As<Plane>(was.surface) || !As<Plane>(is.surface) || IsGone(closed.faces[i])) continue;
    if (Dot(OutwardAt(was, {}), OutwardAt(is, {})) > kSmooth) continue;
    const std::vector<int> beside = shape.FacesBeside(static_cast<int>(i), nullptr);
    if (std::ranges::all_of(beside, [&](int face) { return IsGone(closed.faces[face]); })) return true;
  }
  return false;
}

// Whether half of a wall that has moved alone is gone, or the other one: each would close all round without it.
bool LosesAHalf(const Shape& shape, const Net& closed) {
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const SurfacePtr& surface = shape.before.faces[i].surface;
    if (!shape.IsChanged(i) || As<Plane>(surface)) continue;
    for (const int other : shape.FacesBeside(static_cast<int>(i), nullptr)) {
      const bool isLost = IsGone(closed.faces[i]) || IsGone(closed.faces[other]);
      if (isLost && !shape.IsChanged(other) && Coincident(*shape.before.faces[other].surface, *surface) != Facing::No)
        return true;
    }
  }
  return false;
}

// Whether a face that has sunk runs on past a sharp end that it still has, and cuts what lies beside it, as one bend
// would the next. One that has risen would fill the corner between them.
bool CutsBeyondItsEnd(const Shape& shape, const Net& closed) {
  const Around& around = shape.Neighbours();
  const std::vector<Around::Sides> sides = SidesOf(closed);
  const auto hasCorner = [](const Net& net, int face, const auto& test) {
    return std::ranges::any_of(net.faces[face].loops, [&](const Net::Loop& loop) {
      return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return test(ArcOf(net, fin).Start()); });
    });
  };
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i) || IsGone(closed.faces[i])) continue;
    const int face = static_cast<int>(i);
    for (const Net::Loop& loop : shape.before.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int end = around.sides[fin.edge].Other(face);
        const bool isEnd = end >= 0 && !shape.IsChanged(end) && As<Plane>(shape.before.faces[end].surface) &&
                           sides[fin.edge].Other(face) == end && !IsSmooth(shape.before, around, fin.edge);
        if (!isEnd) continue;
        const auto isBeyond = [&](const Vec3& p) { return HeightOver(shape.before.faces[end], p) > kLinear; };
        const auto isCut = [&](const Vec3& p) {
          const double height = HeightOver(shape.before.faces[i], p);
          return isBeyond(p) && (height < -kLinear || (height > kLinear && !As<Plane>(shape.before.faces[i].surface)));
        };
        if (!hasCorner(shape.before, face, isBeyond) && hasCorner(closed, face, isCut)) return true;
      }
  }
  return false;
}

// How far a surface has to go on to meet its neighbours again when both move by one: the sharper an edge, the farther.
double GrowthOf(const Shape& shape, int face) {
  double growth = 1;
  for (const Net::Loop& loop : shape.before.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = shape.Sides()[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      const Net::Edge& edge = shape.before.edges[fin.edge];
      const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.Middle());
      const Vec3 normal = OutwardAt(shape.before.faces[face], p), beside = OutwardAt(shape.before.faces[other], p);
      const double sine = Length(Cross(normal, beside));
      if (sine > kLeastSine) growth = std::max(growth, (1 + std::abs(Dot(normal, beside))) / sine);
    }
  return growth;
}

// How far a face has moved, or an edge is to go.
double LongestWay(const Shape& shape, const Guide& guide) {
  double way = 0;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i)) continue;
    const Surface& surface = *shape.wished.faces[i].surface;
    for (const Net::Loop& loop : shape.before.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = shape.before.edges[fin.edge].curve->Point(shape.before.edges[fin.edge].t0);
        way = std::max(way,
                       Distance(p, shape.motions[i] ? shape.motions[i]->Point(p) : surface.Point(surface.Nearest(p))));
      }
  }
  for (const Net::Edge& edge : shape.before.edges) {
    const auto found = guide.edges.find(edge.tag);
    if (found == guide.edges.end()) continue;
    const Guide::EdgeWish& wish = found->second;
    for (const double share : {0.0, 0.5, 1.0}) {
      const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share));
      if (wish.boundary) way = std::max(way, wish.boundary->DistanceTo(p));
      if (wish.curve) way = std::max(way, Distance(p, wish.curve->Point(wish.curve->Nearest(p))));
    }
  }
  return way;
}

// Only surfaces that were too small for their faces, or for what rolls over them, stay larger, and stand in the report.
void TellExtensions(const std::map<int, SurfacePtr>& ended, Net& placed) {
  for (const auto& [face, old] : ended) {
    const Domain domain = old->Parameters();
    const SurfacePtr& larger = placed.faces[face].surface;
    const bool isRolledOver = std::ranges::any_of(placed.faces, [&](const Net::Face& other) {
      const auto* blend = As<BlendSurface>(other.surface);
      return blend && (blend->surfaces[0] == larger || blend->surfaces[1] == larger);
    });
    const Domain whole = larger->Parameters();
    const UvBox needed = isRolledOver ? UvBox{whole.u, whole.v} : UvBoxOf(PatchOf(placed, face));
    const auto reaches = [](const Range& range, const Interval& wanted) {
      return range.periodic || (range.Contains(wanted.low, 1e-9) && range.Contains(wanted.high, 1e-9));
    };
    if (reaches(domain.u, needed.u) && reaches(domain.v, needed.v))
      placed.faces[face].surface = old;
    else
      ReportExtension(placed.faces[face].tag, {domain.u, domain.v}, needed);
  }
}

}  // namespace

void Rebuild::Vanish(int face) {
  removed_.insert(face);
  const Patch patch = PatchOf(shape_.wished, face);
  const auto winds = [&](const std::vector<Arc>& loop) { return !loop.empty() && SweepOf(patch, loop).Winds(); };
  mayGrow_ = mayGrow_ && std::none_of(patch.loops.begin(), patch.loops.end(), winds);
}

int Rebuild::Run(std::vector<Event>& events) {
  start_ = workDone;
  if (!Change()) {
    return clashes_.Code() == KYM::Error::Ok ? KYM::Error::Clash : clashes_.Code();  // no way closed the gap
  }
  std::ranges::move(events_, std::back_inserter(events));
  return KYM::Error::Ok;
}

// Most drags end with the first try. The others cost a search.
bool Rebuild::Change() {
  if (blends_.NeedNewCorners()) {
    if (!options_.mayPass) return false;
    clashes_.SetCode(KYM::Error::BlendDoesNotFit);
    return TakeBlendsOff(blends_.RecipesLargestFirst());
  }
  if (options_.repairsDistantClashes) blends_.TakeAlong();
  try {
    blends_.Roll();
  } catch (const Refusal& refusal) {
    if (removed_.empty() && ExtendSurfaces()) return true;
    clashes_.SetCode(refusal.code);
    return false;
  }
  TurnMirrored(shape_);
  if (AddSteps()) return true;
  Net placed = shape_.wished;
  if (options_.mergesFaces && removed_.empty() && MergeFaces(shape_, placed)) {
    if (Try(std::move(placed), {})) return true;
    placed = shape_.wished;
  }
  Placement placement(shape_.before, placed, shape_.motions, guide_, &meetings_);
  const std::size_t readCount = shape_.wished.read.size();
  bool isPlaced = placement.Run() && !PassesRound(shape_, placed);
  if (isPlaced && shape_.wished.read.size() != readCount) {  // what was read for that question takes part
    placed = shape_.wished;
    isPlaced = Placement(shape_.before, placed, shape_.motions, guide_, &meetings_).Run();
  }
  if (!isPlaced) clashes_.SetCode(CodeOf(shape_, blends_, placement));
  if (removed_.empty() && ((isPlaced && Commit(placed, {})) || ExtendSurfaces())) return true;
  if (!options_.mayPass) return false;

  const Passings passings =
      removed_.empty() ? FindPassed(shape_, blends_, options_.repairsDistantClashes, placed) : Passings();
  const auto closeWithoutBlends = [this] {
    const std::vector<std::vector<BlendRecipe>> groups = LargestFirst(blends_.Recipes());
    return TakeBlendsOff({blends_.Recipes()}) || (groups.size() > 1 && TakeBlendsOff(groups));
  };
  if (removed_.empty() ? FindWay(placement, passings)
                       : Close({.taken = {removed_}}) || closeWithoutBlends() || CloseRoom())
    return true;
  // What lies far from where it was, as the corner of fillets that got very small ones, is not found from there.
  if (removed_.empty() && blends_.StandAlone() && TakeBlendsOff(blends_.RecipesLargestFirst())) return true;
  clashes_.Tell(passings.All());
  return false;
}

// What becomes of the faces that stood in the way, or had been in the way before. The first answer that gives a sound
// body counts; what comes earlier lets fewer of them go.
//   Reverse: they turn their outside in, as the walls of a boss that has sunk into its plate.
//   CloseUndersides, CloseRounds: they return, as what a side had cut open does once it lies within it again.
//   TakeOut: they go, and the others close over them.
//   GoOnward: they go as far as a face that has sunk runs under them.
//   CrossAnew: bores that cross are cut as if each had been alone.
//   ReturnSharp: as it would be without fillets, which then go on again, but at last for those that find no place.
//   CutClashes: all are cut where they meet, if that is wanted.
//   EndAtNothing: they have just shrunk to nothing.
// What closes edge by edge has to hold before Commit: material came and went only where a face has passed.
bool Rebuild::FindWay(const Placement& faults, const Passings& passings) {
  // What would become one face with what it comes to lie beside keeps an edge there.
  if (!options_.mergesFaces && EndAtNothing(faults, passings)) return true;
  const auto returnSharp = [&](bool mayLoseAny) {
    return OnSolid([&] { return ReturnSharp(passings.All(), mayLoseAny); });
  };
  // A floor that has left its pocket, or a base that has risen past its bosses, does so at once without their fillets,
  // and only after a long search with them.
  const bool haveCrossed = std::ranges::any_of(passings.by, [this](const auto& passing) {
    return OpposedTo(shape_, passing.first, passing.second.mutual) != passing.second.mutual;
  });
  const bool mayLoseFillets = options_.repairsDistantClashes;
  return Reverse(faults, passings) || (mayLoseFillets && haveCrossed && returnSharp(true)) || CloseUndersides(faults) ||
         CloseRounds(faults) || TakeOut(faults, passings, {}) || OnSolid([&] { return GoOnward(); }) ||
         OnSolid([&] { return CrossAnew(); }) || returnSharp(false) || OnSolid([&] { return CutClashes(); }) ||
         EndAtNothing(faults, passings) || (mayLoseFillets && !haveCrossed && returnSharp(true));
}

// Some ways read all of the solid. What comes after them starts from what had been read before.
bool Rebuild::OnSolid(const std::function<bool()>& way) {
  Shape before = shape_;
  if (way()) return true;
  shape_ = std::move(before);
  return false;
}

// A single face may sink on past the ends of those beside it. What stood on its way goes.
bool Rebuild::GoOnward() {
  int moved = -1;
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i) {
    if (!shape_.IsChanged(i)) continue;
    if (moved >= 0) return false;
    moved = static_cast<int>(i);
  }
  const int growing = options_.growingFaces;
  const bool mayGrow = growing != KYM::GrowingFaces::None && growing != KYM::GrowingFaces::Fail;
  if (!mayGrow || !blends_.IsEmpty() || moved < 0 || !shape_.ReadSolid()) return false;
  std::optional<Net> cut = CutOnward(shape_, moved);
  if (!cut) return false;
  const std::set<int> gone = shape_.GoneFrom(*cut);
  return MayJoinOthers(gone) && clashes_.MayTakeOut(gone) && Write(*cut);
}

// What was removed stood between plane faces that meet again in more than one place, as those round a slot within
// another one.
bool Rebuild::CloseRoom() {
  for (std::size_t i = 0; i < shape_.before.faces.size(); ++i)
    if (shape_.IsChanged(i)) return false;
  if (!shape_.ReadSolid()) return false;
  std::optional<Net> closed = CloseBetween(shape_, removed_);
  return closed && MayJoinOthers(shape_.GoneFrom(*closed)) && Write(*closed);
}

// Of faces that went, some may have become one with others in their planes.
bool Rebuild::MayJoinOthers(const std::set<int>& gone) const {
  return std::ranges::all_of(gone, [&](int face) {
    for (std::size_t i = 0; i < shape_.before.faces.size(); ++i) {
      const int other = static_cast<int>(i);
      if (removed_.contains(face) || gone.contains(other) || !shape_.IsOneSurface(face, other)) continue;
      const bool isApart = apart_.contains(face) || apart_.contains(other);
      if (!options_.mergesFaces || isApart || !StandAlike(shape_.before.faces[face].tag, shape_.before.faces[i].tag))
        return false;
    }
    return true;
  });
}

// A change that ends just as something has shrunk to nothing. A sheet may only lose what reaches from rim to rim.
bool Rebuild::EndAtNothing(const Placement& faults, const Passings& passings) {
  if (TheModel().Get<Body>(shape_.before.body).type != BX::BodyType::Solid) {
    const auto isOpen = [this](int edge) {
      const auto [left, right] = shape_.Sides()[edge];
      return left < 0 || right < 0;
    };
    if (options_.growingFaces == KYM::GrowingFaces::Fail || !std::ranges::all_of(faults.shrunkEdges, isOpen)) {
      return false;
    }
    shape_.ReadAround(faults.EdgesAmiss());
  }
  Net placed = shape_.wished;
  Placement placement(shape_.before, placed, shape_.motions, guide_, &meetings_);
  placement.Run();
  return Collapse(placement, placed) && Commit(placed, {.overrun = passings.Overrun()});
}

NetResult Rebuild::Write(Net& packed) {
  if (outcome_) {
    std::vector<int> faces(packed.faces.size());
    std::iota(faces.begin(), faces.end(), 0);
    const NetResult result = CheckFaces(packed, faces);
    if (result) *outcome_ = packed;
    return result;
  }
  const std::set<int> items = ItemsOf(packed.read);
  // What closes up where faces were removed may lie anywhere.
  std::optional<Bystanders> bystanders;
  if (removed_.empty()) bystanders.emplace(shape_, blends_, packed);
  ChangeScope scope;
  NetResult result = CommitNet(packed);
  if (result && bystanders && !bystanders->AreSafe()) result.fault = NetFault::InsideOut;
  if (!result) return result;
  scope.Keep();
  DropSpent(items);
  events_ = std::move(result.events);
  return result;
}

bool Rebuild::Commit(Net net, const Attempt& attempt) {
  if (!removed_.empty() && !OpenHolesAgain(shape_, removed_, net)) return false;
  if (LeavesItsPlace(shape_, net) || LosesAHalf(shape_, net)) return false;
  if (!blends_.KeepTheirSides(net, attempt.turned)) return false;
  for (const std::vector<BlendRecipe>& group : recipes_)
    if (!PutOn(net, group)) return false;
  for (const int face : attempt.turned) {
    net.faces[face].forward = !net.faces[face].forward;
    if (!removed_.empty()) PartLoops(net, face);  // what stood on one face stands alone
  }
  Net packed = Packed(std::move(net));
  const auto isClash = [&] {
    if (clashes_.Code() == KYM::Error::Ok) clashes_.SetCode(KYM::Error::Clash);
    return false;
  };
  if (packed.faces.empty()) return isClash();  // edges alone would stay as wires
  // What closes up where faces were removed may lie anywhere.
  std::optional<Swept> swept;
  if (!attempt.isReturning && (removed_.empty() || !mayGrow_))
    swept.emplace(shape_.before, shape_.wished, packed, removed_, attempt.overrun);
  if (swept && !swept->HoldsNewEdges()) return isClash();
  ChangeScope scope;
  const NetResult result = Write(packed);
  if (result) {
    if (swept && !outcome_ && !swept->HoldsOldEdges()) return isClash();
    scope.Keep();
    return true;
  }
  clashes_.Note(result, packed);
  return false;
}

bool Rebuild::Try(Net net, const Attempt& attempt) {
  Placement placement(shape_.before, net, shape_.motions, guide_, &meetings_);
  const bool isPlaced = placement.Try();
  // Edges between faces that turn over run the other way in space.
  std::erase_if(placement.turnedEdges, [&](int edge) { return shape_.IsBetween(attempt.turned, edge); });
  // More than three faces may go on meeting in one place, while another one leaves it. What led up to a face that was
  // removed may go with it.
  const auto maySpend = [this](int edge) {
    if (edge >= static_cast<int>(shape_.before.edges.size())) return true;
    const std::vector<std::vector<int>>& faces = shape_.Neighbours().faces;
    return std::ranges::any_of(
        std::array{shape_.before.edges[edge].start, shape_.before.edges[edge].end}, [&](int vertex) {
          return std::ranges::any_of(faces[vertex], [this](int face) { return removed_.contains(face); });
        });
  };
  const bool isFound = isPlaced || placement.IsSound() ||
                       (std::ranges::all_of(placement.shrunkEdges, maySpend) && Collapse(placement, net));
  if (!isFound) return false;
  if (!LieBehind(shape_, net, attempt.spent) || ReachesBack(shape_, net, attempt.turned)) return false;
  if (attempt.taken.faces.empty() && CutsBeyondItsEnd(shape_, net)) return false;
  return attempt.opened.empty() ? Commit(std::move(net), attempt) : TryWithRounds(std::move(net), attempt);
}

// A surface that ends before its face goes on straight, as far as the faces have moved. What rolls over it goes on,
// too.
bool Rebuild::ExtendSurfaces() {
  const double way = LongestWay(shape_, guide_);
  Net placed = shape_.wished;
  std::map<int, SurfacePtr> ended;  // with the surface that each had
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    SurfacePtr& surface = placed.faces[i].surface;
    const Domain domain = surface->Parameters();
    const auto ends = [](const Range& range) { return std::isfinite(range.Length()) && !range.periodic; };
    const bool isEndless = surface->Class() < BX_CLASS_bsurf || (!ends(domain.u) && !ends(domain.v));
    if (isEndless || blends_.Has(static_cast<int>(i))) continue;
    const double growth = GrowthOf(shape_, static_cast<int>(i));
    Jet jet;
    surface->Evaluate({domain.u.Finite().Middle(), domain.v.Finite().Middle()}, 1, jet);
    const auto grown = [&](const Range& range, const Vec3& rate) {
      const double more = ends(range) ? 1.5 * growth * way / std::max(Length(rate), kLinear) : 0;
      return Interval{range.low - more, range.high + more};
    };
    const SurfacePtr larger = MakeExtended(surface, {grown(domain.u, jet.u), grown(domain.v, jet.v)});
    if (!larger) {
      clashes_.SetCode(KYM::Error::CannotExtend);
      continue;
    }
    ended[static_cast<int>(i)] = std::exchange(surface, larger);
  }
  if (ended.empty()) return false;
  Motions motions = shape_.motions;
  Blends blends(shape_.before, placed, motions);
  blends.AddAll(blends_);
  try {
    blends.Roll();
  } catch (const Refusal&) {
    return false;
  }
  if (!Placement(shape_.before, placed, motions, guide_).Run()) return false;
  TellExtensions(ended, placed);
  return Commit(placed, {});
}

bool Rebuild::AddSteps() {
  if (steps_.empty()) return false;
  const Around around(shape_.before);
  Rounding rounding(shape_.before);
  bool isAny = false;
  for (const auto& [face, rule] : steps_) {
    if (!shape_.motions[face]) continue;
    const Transform& motion = *shape_.motions[face];
    for (const Net::Loop& loop : shape_.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = shape_.before.edges[fin.edge];
        const int other = around.sides[fin.edge].Other(face);
        if (other < 0 || other == face || rule.second.contains(edge.tag)) continue;
        const Interval within{edge.t0, edge.t1};
        const Vec3 p = edge.curve->Point(within.Middle()), q = edge.curve->Point(within.low);
        const Vec3 way = motion.Point(p) - p, out = OutwardAt(shape_.before.faces[face], p);
        const bool isShift = SamePoint(motion.Point(q) - q, way) && Length(way) > kLinear;
        if (!isShift || (rule.first == Steps::OnSmoothEdges && !IsSmooth(shape_.before, around, fin.edge))) continue;
        if (LiesOn(*edge.curve->Transformed(motion), within, *shape_.wished.faces[other].surface)) continue;
        const SurfacePtr surface = MakeSwept(edge.curve, way);
        if (!surface) continue;
        // It looks away from the face when that has risen, else over it.
        const Vec3 along = (edge.forward == fin.forward ? 1 : -1) * edge.curve->Tangent(within.Middle());
        const Vec3 inwards = Cross(out, along), normal = surface->Normal(surface->Nearest(p));
        rounding.AddStep(fin.edge, surface, (Dot(inwards, normal) < 0) == (Dot(way, out) > 0), face, way);
        isAny = true;
      }
  }
  Net stepped;
  return isAny && rounding.Run(stepped, shape_.wished, shape_.motions) && Commit(stepped, {});
}

}  // namespace toolkit

#include "toolkit/change/Rebuild.h"

#include <array>
#include <numeric>
#include <utility>

#include "kernel/geometry/Intersect.h"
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
#include "toolkit/change/Sheets.h"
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

// Whether a round face does so into another one, as a fillet and a bend do.
bool RunsOnSmoothly(int tag) {
  return std::ranges::any_of(FacesAcross(tag), [&](const FaceAcross& beside) {
    const Arc arc = ArcOf(TheModel(), beside.edge);
    const Vec3 p = arc.curve->Point(arc.within.Middle());
    const Target own = AsItIs(tag), other = AsItIs(beside.face);
    return AreSmooth(OutwardAt(own, p), OutwardAt(other, p)) && Coincident(*own.surface, *other.surface) == Facing::No;
  });
}

// A fillet that had ended at a side in its lowest line does not rise again beyond that, though its surface does: a
// level face goes on from there.
std::vector<int> EdgesPastTheirFoot(const Shape& shape) {
  std::vector<int> edges;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const Net::Edge& edge = shape.before.edges[i];
    auto [side, fillet] = shape.Sides()[i];
    if (side < 0 || fillet < 0) continue;
    if (shape.IsChanged(fillet)) std::swap(side, fillet);
    if (!shape.IsChanged(side) || shape.IsChanged(fillet) || !As<Plane>(shape.wished.faces[side].surface)) continue;
    const Net::Face& round = shape.before.faces[fillet];
    if (As<Plane>(round.surface)) continue;
    const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle()), out = OutwardAt(shape.before.faces[side], p),
               up = OutwardAt(round, p);
    const double way = -HeightOver(shape.wished.faces[side], p);
    if (way < kLinear || std::abs(Dot(out, up)) > kSmooth) continue;
    const Vec3 beyond = round.surface->Point(round.surface->Nearest(p + way * out));
    if (Dot(beyond - p, up) > 0 && RunsOnSmoothly(round.tag)) edges.push_back(static_cast<int>(i));
  }
  return edges;
}

// What a plane has cut off a bend does not meet that on its other side once all of it lies behind the plane.
std::vector<int> EdgesPastTheirBend(const Shape& shape, const Placement& faults) {
  const auto liesBehind = [&](int face, const Net::Face& side) {
    const Patch patch = PatchOf(shape.before, face);
    return std::ranges::all_of(patch.loops, [&](const std::vector<Arc>& loop) {
      return std::ranges::all_of(loop, [&](const Arc& arc) {
        const auto isBehind = [&](double share) {
          return HeightOver(side, arc.curve->Point(arc.within.At(share))) < -kLinear;
        };
        return isBehind(0) && isBehind(0.5) && isBehind(1);
      });
    });
  };
  std::vector<int> edges;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    auto [side, bend] = shape.Sides()[i];
    if (side < 0 || bend < 0 || std::ranges::count(faults.lostEdges, static_cast<int>(i))) continue;
    if (shape.IsChanged(bend)) std::swap(side, bend);
    const auto* plane = As<Plane>(shape.wished.faces[side].surface);
    const auto* cylinder = As<Cylinder>(shape.before.faces[bend].surface);
    if (!shape.IsChanged(side) || shape.IsChanged(bend) || !plane || !cylinder) continue;
    if (std::abs(Dot(plane->frame.z, cylinder->frame.z)) > kSmooth) continue;
    if (liesBehind(bend, shape.wished.faces[side]) && RunsOnSmoothly(shape.before.faces[bend].tag))
      edges.push_back(static_cast<int>(i));
  }
  return edges;
}

// Edges that have found a place which is none: neither have their ends, nor what ran from one of these to another.
void Lose(const Shape& shape, const std::vector<int>& edges, Placement& faults) {
  std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : edges) {
    faults.lostEdges.push_back(edge);
    for (const int end : {shape.before.edges[edge].start, shape.before.edges[edge].end})
      if (end >= 0 && missed.insert(end).second) faults.missedVertices.push_back(end);
  }
  if (edges.empty()) return;
  std::erase_if(faults.turnedEdges, [&](int edge) {
    return missed.contains(shape.before.edges[edge].start) && missed.contains(shape.before.edges[edge].end);
  });
}

// Where two planes that met at a place do now, straight across from it.
std::optional<Vec3> MeetingOf(const Shape& shape, int face, int other, const Vec3& p) {
  const Net::Face &first = shape.wished.faces[face], &second = shape.wished.faces[other];
  if (!As<Plane>(first.surface) || !As<Plane>(second.surface)) return std::nullopt;
  const Vec3 a = OutwardAt(first, p), b = OutwardAt(second, p);
  const double cosine = Dot(a, b), square = 1 - cosine * cosine;
  if (square < kLinear) return std::nullopt;
  const double toFirst = HeightOver(first, p), toSecond = HeightOver(second, p);
  return p - ((toFirst - cosine * toSecond) / square) * a - ((toSecond - cosine * toFirst) / square) * b;
}

// How far a surface has to go on to meet its neighbours again when both move by one: the sharper an edge, the farther.
double GrowthOf(const Shape& shape, int face) {
  double growth = 1;
  for (const Net::Loop& loop : shape.before.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = shape.Sides()[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      const Net::Edge& edge = shape.before.edges[fin.edge];
      const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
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
      const Vec3 p = edge.curve->Point(IntervalOf(edge).At(share));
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
  if (!Change()) {
    return clashes_.Code() == KYM::Error::Ok ? KYM::Error::Clash : clashes_.Code();  // no way closed the gap
  }
  std::ranges::move(events_, std::back_inserter(events));
  return KYM::Error::Ok;
}

std::optional<Net> Rebuild::Foresee() {
  isTrial_ = true;
  std::vector<Event> events;
  return Run(events) == KYM::Error::Ok ? std::optional(std::move(outcome_)) : std::nullopt;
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
    if (Try(std::move(placed), {.waived = Names})) return true;
    placed = shape_.wished;
  }
  Placement placement(shape_.before, placed, shape_.motions, guide_, &meetings_);
  const std::size_t readCount = shape_.wished.read.size();
  bool isPlaced = placement.Run() && !PassesRound(shape_, placed);
  if (isPlaced && shape_.wished.read.size() != readCount) {  // what was read for that question takes part
    placed = shape_.wished;
    isPlaced = Placement(shape_.before, placed, shape_.motions, guide_, &meetings_).Run();
  }
  const std::vector<int> feet = EdgesPastTheirFoot(shape_);
  if (isPlaced && !feet.empty() && AddStepsAt(feet)) return true;
  if (!isPlaced) clashes_.SetCode(CodeOf(shape_, blends_, placement));
  if (removed_.empty() && ((isPlaced && Accept(placed, {})) || ExtendSurfaces())) return true;
  if (!options_.mayPass) return false;
  std::ranges::copy_if(feet, std::back_inserter(placement.lostEdges),
                       [&](int edge) { return std::ranges::count(placement.lostEdges, edge) == 0; });
  const std::vector<int> pastBends = EdgesPastTheirBend(shape_, placement);
  Lose(shape_, pastBends, placement);

  Passings passings =
      removed_.empty() ? FindPassed(shape_, blends_, options_.repairsDistantClashes, placed) : Passings();
  for (const int edge : pastBends)
    for (const int face : {shape_.Sides()[edge].left, shape_.Sides()[edge].right}) passings.left.erase(face);
  const auto closeWithoutBlends = [this] {
    const std::vector<std::vector<BlendRecipe>> groups = LargestFirst(blends_.Recipes());
    return TakeBlendsOff({blends_.Recipes()}) || (groups.size() > 1 && TakeBlendsOff(groups));
  };
  if (removed_.empty() ? FindWay(placement, passings) : Close(Removal()) || closeWithoutBlends() || CloseBetween())
    return true;
  if (!feet.empty() && AddStepsAt(feet)) return true;
  // What lies far from where it was, as the corner of fillets that got very small ones, is not found from there.
  if (removed_.empty() && blends_.StandAlone() && TakeBlendsOff(blends_.RecipesLargestFirst())) return true;
  clashes_.Tell(passings);
  return false;
}

// The others close the gap, and that may lie anywhere. It parts again what is to stay apart.
Rebuild::Attempt Rebuild::Removal() const {
  if (removed_.empty()) return {.waived = Names};
  return {.taken = {removed_}, .recipes = recipes_, .waived = Names | Remains | (mayGrow_ ? Material : 0u)};
}

// What only led from one of the removed faces to another goes with them, as the end of a rib whose top is one with that
// of the rib at which it stood. No other face may.
bool Rebuild::CloseBetween() {
  Attempt attempt = Removal();
  const Around& around = shape_.Neighbours();
  const auto isAtRemoved = [&](int vertex) {
    return vertex >= 0 && std::ranges::any_of(around.faces[vertex], [&](int face) { return removed_.contains(face); });
  };
  for (int edge = 0; edge < std::ssize(shape_.before.edges); ++edge) {
    const auto [left, right] = around.sides[edge];
    const Net::Edge& e = shape_.before.edges[edge];
    if (!removed_.contains(left) && !removed_.contains(right) && isAtRemoved(e.start) && isAtRemoved(e.end))
      attempt.taken.edges.insert(edge);
  }
  for (int face = 0; face < std::ssize(shape_.before.faces); ++face) attempt.taken.kept.insert(face);
  return !attempt.taken.edges.empty() && Close(attempt);
}

// What becomes of the faces that stood in the way, or had been in the way before. The first answer that gives a sound
// body counts; what comes earlier lets fewer of them go.
// docs/architecture.md says what each makes of them.
bool Rebuild::FindWay(const Placement& faults, const Passings& passings) {
  if (UseUpAPlate(shape_, passings)) return false;
  const std::set<int> passed = passings.All();
  const bool mayLoseFillets = options_.repairsDistantClashes;
  const std::function<bool()> ways[] = {
      // What would become one face with what it comes to lie beside keeps an edge there.
      [&] { return !options_.mergesFaces && EndAtNothing(faults, passings); },
      [&] { return CutHolesAnew(passed); },
      [&] { return Reverse(faults, passings); },
      // That fillets have lost their place, as those round a floor that has left its pocket, shows at once without
      // them. With them it takes a long search, at whose end they may run out to nothing on what they have come to
      // touch.
      [&] { return mayLoseFillets && ReturnSharp(passed, Losing::Own); },
      [&] { return CloseUndersides(faults); },
      [&] { return CloseRounds(faults); },
      [&] { return TakeOut(faults, passings, {}); },
      [&] { return GoOnward(); },
      [&] { return CrossAnew(); },
      [&] { return ReturnSharp(passed, Losing::None); },
      [&] { return CutClashes(); },
      [&] { return EndAtNothing(faults, passings); },
      [&] { return CloseOverEdges(faults); },
      [&] { return mayLoseFillets && ReturnSharp(passed, Losing::Any); },
  };
  return std::ranges::any_of(ways, [this](const auto& way) { return TryWay(way); });
}

// A way may read more, up to all of the solid. What comes after it starts from what had been read before.
bool Rebuild::TryWay(const std::function<bool()>& way) {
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
  return clashes_.MayTakeOut(gone) && Accept(std::move(*cut), {.waived = kCut});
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
  return Collapse(placement, placed) && Accept(placed, {.overrun = passings.Overrun(), .waived = Names});
}

// Where a corner of a hole comes to the foot of a boss, its edge runs along a face across from it. When all are offset
// into the material, that face comes to lie before the edge, and closes over it.
bool Rebuild::CloseOverEdges(const Placement& faults) {
  const Around& around = shape_.Neighbours();
  const auto isChanged = [this](int face) { return face >= 0 && shape_.IsChanged(face); };
  Attempt attempt{.waived = Names};
  for (const int vertex : faults.missedVertices)
    for (const int edge : around.edges[vertex]) {
      const auto [left, right] = around.sides[edge];
      if (!isChanged(left) || !isChanged(right) || IsConvex(shape_.before, around, edge)) continue;
      const Net::Edge& e = shape_.before.edges[edge];
      const Vec3 p = e.curve->Point(IntervalOf(e).Middle());
      const std::optional<Vec3> now = MeetingOf(shape_, left, right, p);
      const auto closesOver = [&](int face) {
        return face != left && face != right && isChanged(face) &&
               LiesOn(*e.curve, IntervalOf(e), *shape_.before.faces[face].surface) &&
               HeightOver(shape_.wished.faces[face], *now) < -kLinear;
      };
      if (now && std::ranges::any_of(around.faces[vertex], closesOver)) attempt.taken.edges.insert(edge);
    }
  if (attempt.taken.edges.empty()) return false;
  attempt.TakePlaceless(shape_, faults);
  return Close(attempt);
}

// A surface that ends before its face goes on straight, as far as the faces have moved. What rolls over it goes on,
// too; only where that is not enough, blends do that stay.
bool Rebuild::ExtendSurfaces() { return ExtendSurfaces(false) || ExtendSurfaces(true); }

bool Rebuild::ExtendSurfaces(bool withBlends) {
  constexpr double kMargin = 1.5;
  const double way = LongestWay(shape_, guide_);
  Net placed = shape_.wished;
  std::map<int, SurfacePtr> ended;  // with the surface that each had
  std::vector<int> rolledOn;
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    SurfacePtr& surface = placed.faces[i].surface;
    const Domain domain = surface->Parameters();
    const auto ends = [](const Range& range) { return std::isfinite(range.Length()) && !range.periodic; };
    const bool isEndless = surface->Class() < BX_CLASS_bsurf || (!ends(domain.u) && !ends(domain.v));
    if (isEndless || blends_.Has(static_cast<int>(i))) continue;
    if (withBlends && As<BlendSurface>(surface)) {
      rolledOn.push_back(static_cast<int>(i));
      continue;
    }
    const double growth = GrowthOf(shape_, static_cast<int>(i));
    Jet jet;
    surface->Evaluate({domain.u.Finite().Middle(), domain.v.Finite().Middle()}, 1, jet);
    const auto grown = [&](const Range& range, const Vec3& rate) {
      const double more = ends(range) ? kMargin * growth * way / std::max(Length(rate), kLinear) : 0;
      return Interval{range.low - more, range.high + more};
    };
    const SurfacePtr larger = MakeExtended(surface, {grown(domain.u, jet.u), grown(domain.v, jet.v)});
    if (!larger) {
      clashes_.SetCode(KYM::Error::CannotExtend);
      continue;
    }
    ended[static_cast<int>(i)] = std::exchange(surface, larger);
  }
  if (ended.empty() || (withBlends && rolledOn.empty())) return false;
  Motions motions = shape_.motions;
  Blends blends(shape_.before, placed, motions);
  blends.AddAll(blends_);
  for (const int blend : rolledOn) blends.Add(blend, {});
  try {
    blends.Roll();
  } catch (const Refusal&) {
    return false;
  }
  if (!Placement(shape_.before, placed, motions, guide_).Run()) return false;
  TellExtensions(ended, placed);
  return Accept(placed, {});
}

// There alone, whatever else the faces beside them are to do.
bool Rebuild::AddStepsAt(const std::vector<int>& edges) {
  steps_.clear();
  for (const int edge : edges) {
    auto [face, other] = shape_.Sides()[edge];
    if (!shape_.IsChanged(face)) std::swap(face, other);
    std::set<int> exceptEdges;
    for (const Net::Loop& loop : shape_.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        if (std::ranges::count(edges, fin.edge) == 0) exceptEdges.insert(shape_.before.edges[fin.edge].tag);
    SetSteps(face, Steps::OnAllEdges, std::move(exceptEdges));
  }
  return AddSteps();
}

bool Rebuild::AddSteps() {
  if (steps_.empty()) return false;
  const Around around(shape_.before);
  Rounding rounding(shape_.before);
  bool isAny = false;
  // The rims of a hole in a sheet go on over its bends.
  std::optional<std::vector<SheetHole>> holes;
  const auto isRim = [&](int face, int other) {
    if (Shape whole = shape_; !holes) holes = FindChangedHoles(whole);
    return std::ranges::any_of(*holes, [&](const SheetHole& hole) {
      return !hole.partsPlates && hole.walls.contains(face) && !hole.walls.contains(other);
    });
  };
  for (const auto& [face, rule] : steps_) {
    if (!shape_.motions[face]) continue;
    const Transform& motion = *shape_.motions[face];
    for (const Net::Loop& loop : shape_.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = shape_.before.edges[fin.edge];
        const int other = around.sides[fin.edge].Other(face);
        if (other < 0 || other == face || blends_.Has(other) || rule.second.contains(edge.tag)) continue;
        const Interval within{edge.t0, edge.t1};
        const Vec3 p = edge.curve->Point(within.Middle()), q = edge.curve->Point(within.low);
        const Vec3 way = motion.Point(p) - p, out = OutwardAt(shape_.before.faces[face], p);
        const bool isShift = SamePoint(motion.Point(q) - q, way) && Length(way) > kLinear;
        if (!isShift || (rule.first == Steps::OnSmoothEdges && !IsSmooth(shape_.before, around, fin.edge))) continue;
        if (LiesOn(*edge.curve->Transformed(motion), within, *shape_.wished.faces[other].surface)) continue;
        const SurfacePtr surface = MakeSwept(edge.curve, way);
        if (!surface || isRim(face, other)) continue;
        // It looks away from the face when that has risen, else over it.
        const Vec3 along = (edge.forward == fin.forward ? 1 : -1) * edge.curve->Tangent(within.Middle());
        const Vec3 inwards = Cross(out, along), normal = surface->Normal(surface->Nearest(p));
        rounding.AddStep(fin.edge, surface, (Dot(inwards, normal) < 0) == (Dot(way, out) > 0), face, way);
        isAny = true;
      }
  }
  Net stepped;
  return isAny && rounding.Run(stepped, shape_.wished, shape_.motions) && Accept(stepped, Removal());
}

}  // namespace toolkit

#include "toolkit/change/Rebuild.h"

#include <array>
#include <numeric>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/Collapse.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Parting.h"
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

int CodeOfFault(NetFault fault) {
  switch (fault) {
    case NetFault::None:
      return KYM::Error::Ok;
    case NetFault::Crossing:
    case NetFault::Piercing:
    case NetFault::InsideOut:
      return KYM::Error::Clash;
    default:
      return KYM::Error::BadResult;
  }
}

constexpr double kLeastSine = 0.1;  // of edges flat enough to count as smooth where surfaces have to go on

std::set<int> EndsOfNewEdges(const Net& net, std::size_t oldCount) {
  std::set<int> ends;
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins)
        if (fin.edge >= static_cast<int>(oldCount)) ends.insert({net.edges[fin.edge].start, net.edges[fin.edge].end});
  return ends;
}

// Gives each area that the loops of a face enclose a face of its own.
void PartLoops(Net& net, int face) {
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  Reloop(net, face, fins);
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

}  // namespace

// A surface that comes to lie where it was stays, so that nothing counts as changed.
void Rebuild::SetSurface(int face, const SurfacePtr& surface, bool forward) {
  Net::Face& target = net_.faces[face];
  const Facing facing = Coincident(*surface, *target.surface);
  const bool isSame = facing != Facing::No && (facing == Facing::Same) == (forward == target.forward);
  if (!isSame) target.surface = surface, target.forward = forward;
}

void Rebuild::Vanish(int face) {
  removed_.insert(face);
  const Patch patch = PatchOf(net_, face);
  const auto winds = [&](const std::vector<Arc>& loop) { return !loop.empty() && SweepOf(patch, loop).Winds(); };
  mayGrow_ = mayGrow_ && std::none_of(patch.loops.begin(), patch.loops.end(), winds);
}

// What a reflection moves as a whole runs the other way round.
void Rebuild::TurnMirrored() {
  const auto isMirrored = [&](int face) { return face >= 0 && motions_[face] && motions_[face]->Reflects(); };
  if (std::ranges::none_of(motions_, [](const auto& motion) { return motion && motion->Reflects(); })) return;
  const Around around(net_);
  std::vector<Net::Loop*> loops;
  std::map<int, int> turns;  // by edge
  for (Net::Face& face : net_.faces)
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

bool Rebuild::IsOneSurface(int a, int b) const {
  const Net::Face &f = net_.faces[a], &g = net_.faces[b];
  const Facing facing = Coincident(*f.surface, *g.surface);
  return a == b || (facing != Facing::No && (facing == Facing::Same) == (f.forward == g.forward));
}

// Faces that came to lie on one surface become one, unless something tells them apart.
bool Rebuild::MergeFaces(Net& net) const {
  const Around around(net);
  std::vector<int> edges, ends;
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto [left, right] = around.sides[i];
    if (left < 0 || right < 0 || left == right || net.edges[i].fixed) continue;
    const auto isChanged = [&](int face) { return before_.faces[face].surface != net_.faces[face].surface; };
    if (!isChanged(left) && !isChanged(right)) continue;
    if (!net.faces[left].whole && !net.faces[right].whole) continue;
    if (!IsOneSurface(left, right) || !StandAlike(net.faces[left].tag, net.faces[right].tag)) continue;
    if (Coincident(*before_.faces[left].surface, *before_.faces[right].surface) != Facing::No) continue;
    edges.push_back(static_cast<int>(i));
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (vertex >= 0) ends.push_back(vertex);
  }
  for (const int edge : edges) JoinFaces(net, edge);
  JoinEdges(net, ends);
  return !edges.empty();
}

int Rebuild::Run(std::vector<Event>& events) {
  start_ = workDone;
  if (!Change()) {
    if (first_.code == KYM::Error::Ok) first_.code = KYM::Error::Clash;  // no way closed the gap
    return first_.code;
  }
  events.insert(events.end(), events_.begin(), events_.end());
  return KYM::Error::Ok;
}

// Most drags end with the first try. The others cost a search.
bool Rebuild::Change() {
  if (blends_.NeedNewCorners()) {
    first_.code = KYM::Error::BlendDoesNotFit;
    return TakeBlendsOff(blends_.RecipesLargestFirst());
  }
  if (!blends_.IsEmpty() && HangsOnRims(before_, motions_) && ReturnSharp()) return true;
  if (options_.repairsDistantClashes) blends_.TakeAlong();
  try {
    blends_.Roll();
  } catch (const Refusal&) {
    if (removed_.empty() && ExtendSurfaces()) return true;
    throw;
  }
  TurnMirrored();
  if (AddSteps()) return true;
  Net placed = net_;
  if (options_.mergesFaces && removed_.empty() && MergeFaces(placed)) {
    if (Try(std::move(placed), {})) return true;
    placed = net_;
  }
  Placement placement(before_, placed, motions_, guide_, &meetings_);
  const std::size_t readCount = net_.read.size();
  bool isPlaced = placement.Run() && !PassesRound(placed);
  if (isPlaced && net_.read.size() != readCount) {  // what was read for that question takes part
    placed = net_;
    isPlaced = Placement(before_, placed, motions_, guide_, &meetings_).Run();
  }
  if (!isPlaced) first_.code = CodeOf(placement);
  if (removed_.empty() && ((isPlaced && Commit(placed, {})) || ExtendSurfaces())) return true;

  const Passings passings = removed_.empty() ? FindPassed(placed) : Passings();
  if (removed_.empty() ? FindWay(placement, passings)
                       : Close({.taken = {removed_}}) || TakeBlendsOff({blends_.Recipes()}))
    return true;
  TellClash(passings);
  return false;
}

// What comes back into its place is tried first: the others would let faces go for it. What can turn its outside in
// does so before it is taken out, and what can keep its fillets on keeps them. Else the order does not matter.
bool Rebuild::FindWay(const Placement& faults, const Passings& passings) {
  // What would become one face with what it comes to lie beside keeps an edge there.
  if (!options_.mergesFaces && EndAtNothing(faults, passings)) return true;
  return CloseUndersides(faults) || CloseRounds(faults) || Reverse(faults, passings) || TakeOut(faults, passings, {}) ||
         CutClashes() || EndAtNothing(faults, passings) || ReturnSharp();
}

// A change that ends just as something has shrunk to nothing. A sheet may only lose what reaches from rim to rim.
bool Rebuild::EndAtNothing(const Placement& faults, const Passings& passings) {
  if (TheModel().Get<Body>(before_.body).type != BX::BodyType::Solid) {
    const auto isOpen = [this](int edge) {
      const auto [left, right] = LookAround().sides[edge];
      return left < 0 || right < 0;
    };
    if (options_.growingFaces == KYM::GrowingFaces::Fail || !std::ranges::all_of(faults.shrunkEdges, isOpen)) {
      return false;
    }
    ReadAround(faults);
  }
  Net placed = net_;
  Placement placement(before_, placed, motions_, guide_, &meetings_);
  placement.Run();
  return Collapse(placement, placed) && !OutgrowsItsEnd(placed) && Commit(placed, {.overrun = passings.Overrun()});
}

// A blend that got another size, or lost its place, did not fit. Where a vertex has none, it is chance whether the
// edges that end there have turned.
int Rebuild::CodeOf(const Placement& faults) const {
  const Around around(before_);
  const std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  const auto isAtBlend = [&](int edge) {
    return blends_.Has(around.sides[edge].left) || blends_.Has(around.sides[edge].right);
  };
  const auto isTurnedAtBlend = [&](int edge) {
    return isAtBlend(edge) && !missed.contains(before_.edges[edge].start) && !missed.contains(before_.edges[edge].end);
  };
  const bool isAtAny =
      std::ranges::any_of(faults.lostEdges, isAtBlend) || std::ranges::any_of(faults.turnedEdges, isTurnedAtBlend);
  if (blends_.AreResized() || isAtAny) return KYM::Error::BlendDoesNotFit;
  return faults.lostEdges.empty() ? KYM::Error::Clash : KYM::Error::CannotRebuild;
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
  const NetResult result = CommitNet(packed);
  if (!result) return result;
  DropSpent(items);
  events_ = result.events;
  return result;
}

// A hole that led from one removed face to another cuts through what has closed there: it has not lost its boundary,
// and ends in that. False when it would not end all round in one face.
bool Rebuild::OpenHolesAgain(Net& closed) const {
  for (std::size_t i = 0; i < before_.faces.size(); ++i) {
    const int hole = static_cast<int>(i);
    const Net::Face& old = before_.faces[i];
    if (removed_.contains(hole) || !IsGone(closed.faces[i]) || As<Plane>(old.surface)) continue;
    const std::vector<int> beside = FacesBeside(hole, nullptr);
    if (!std::ranges::all_of(beside, [this](int face) { return removed_.contains(face); })) continue;
    const Box box = BoxOf(PatchOf(before_, hole)), room = box.Grown(box.Diagonal());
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
    closed.faces[i] = net_.faces[i];
    closed.faces[i].loops.clear();
    for (const Net::Loop& loop : old.loops) {
      const int edge = loop.fins.front().edge;  // the rim next to it goes on in its place
      const Vec3 p = before_.edges[edge].curve->Point(before_.edges[edge].t0);
      const auto rim = std::ranges::min_element(rims, {}, [&](const auto& known) {
        return Distance(p, known.second.curve->Point(known.second.curve->Nearest(p)));
      });
      const auto [face, piece] = *rim;
      rims.erase(rim);
      closed.edges[edge] = {.tag = before_.edges[edge].tag, .curve = piece.curve};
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

bool Rebuild::Commit(Net net, const Attempt& attempt) {
  if (!removed_.empty() && !OpenHolesAgain(net)) return false;
  for (const std::vector<BlendRecipe>& group : recipes_)
    if (!PutOn(net, group)) return false;
  for (const int face : attempt.turned) {
    net.faces[face].forward = !net.faces[face].forward;
    if (!removed_.empty()) PartLoops(net, face);  // what stood on one face stands alone
  }
  Net packed = Packed(std::move(net));
  const auto isClash = [&] {
    if (first_.code == KYM::Error::Ok) first_.code = KYM::Error::Clash;
    return false;
  };
  if (packed.faces.empty()) return isClash();  // edges alone would stay as wires
  // What closes up where faces were removed may lie anywhere.
  std::optional<Swept> swept;
  if (!attempt.isReturning && (removed_.empty() || !mayGrow_))
    swept.emplace(before_, net_, packed, removed_, attempt.overrun);
  if (swept && !swept->HoldsNewEdges()) return isClash();
  ChangeScope scope;
  const NetResult result = Write(packed);
  if (result) {
    if (swept && !outcome_ && !swept->HoldsOldEdges()) return isClash();
    scope.Keep();
    return true;
  }
  if (first_.code != KYM::Error::Ok) return false;
  first_.code = CodeOfFault(result.fault);
  if (result.fault == NetFault::Crossing || result.fault == NetFault::Piercing) {
    first_.edge = packed.edges[result.at], first_.met = result.met;
    const auto [left, right] = Around(packed).sides[result.at];
    for (const int face : {left, right})
      if (face >= 0) first_.beside.insert(packed.faces[face].tag);
  }
  return false;
}

bool Rebuild::Try(Net net, const Attempt& attempt) {
  Placement placement(before_, net, motions_, guide_, &meetings_);
  const bool isPlaced = placement.Try();
  // Edges between faces that turn over run the other way in space.
  std::erase_if(placement.turnedEdges, [&](int edge) { return IsBetween(attempt.turned, edge); });
  // More than three faces may go on meeting in one place, while another one leaves it. What led up to a face that was
  // removed may go with it.
  const auto maySpend = [this](int edge) {
    if (edge >= static_cast<int>(before_.edges.size())) return true;
    const std::vector<std::vector<int>>& faces = Around(before_).faces;
    return std::ranges::any_of(std::array{before_.edges[edge].start, before_.edges[edge].end}, [&](int vertex) {
      return std::ranges::any_of(faces[vertex], [this](int face) { return removed_.contains(face); });
    });
  };
  const bool isFound = isPlaced || placement.IsSound() ||
                       (std::ranges::all_of(placement.shrunkEdges, maySpend) && Collapse(placement, net));
  if (!isFound || OutgrowsItsEnd(net)) return false;
  if (!LieBehind(net, attempt.spent)) return false;
  if (!attempt.opened.empty())
    return AddRounds(net, attempt.opened) && (Commit(net, attempt) || CutTouching(net, attempt));
  return Commit(std::move(net), attempt);
}

// How far a surface has to go on to meet its neighbours again when both move by one: the sharper an edge, the farther.
double Rebuild::GrowthOf(int face) const {
  double growth = 1;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = LookAround().sides[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      const Net::Edge& edge = before_.edges[fin.edge];
      const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.Middle());
      const Vec3 normal = OutwardAt(before_.faces[face], p), beside = OutwardAt(before_.faces[other], p);
      const double sine = Length(Cross(normal, beside));
      if (sine > kLeastSine) growth = std::max(growth, (1 + std::abs(Dot(normal, beside))) / sine);
    }
  return growth;
}

// How far a face has moved, or an edge is to go.
double Rebuild::LongestWay() const {
  double way = 0;
  for (std::size_t i = 0; i < before_.faces.size(); ++i) {
    if (before_.faces[i].surface == net_.faces[i].surface) continue;
    const Surface& surface = *net_.faces[i].surface;
    for (const Net::Loop& loop : before_.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = before_.edges[fin.edge].curve->Point(before_.edges[fin.edge].t0);
        way = std::max(way, Distance(p, motions_[i] ? motions_[i]->Point(p) : surface.Point(surface.Nearest(p))));
      }
  }
  for (const Net::Edge& edge : before_.edges) {
    const auto found = guide_.edges.find(edge.tag);
    if (found == guide_.edges.end()) continue;
    const Guide::EdgeWish& wish = found->second;
    for (const double share : {0.0, 0.5, 1.0}) {
      const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share));
      if (wish.boundary) way = std::max(way, wish.boundary->DistanceTo(p));
      if (wish.curve) way = std::max(way, Distance(p, wish.curve->Point(wish.curve->Nearest(p))));
    }
  }
  return way;
}

// A surface that ends before its face goes on straight, as far as the faces have moved. What rolls over it goes on,
// too.
bool Rebuild::ExtendSurfaces() {
  const double way = LongestWay();
  Net placed = net_;
  std::map<int, SurfacePtr> ended;  // with the surface that each had
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    SurfacePtr& surface = placed.faces[i].surface;
    const Domain domain = surface->Parameters();
    const auto ends = [](const Range& range) { return std::isfinite(range.Length()) && !range.periodic; };
    const bool isEndless = surface->Class() < BX_CLASS_bsurf || (!ends(domain.u) && !ends(domain.v));
    if (isEndless || blends_.Has(static_cast<int>(i))) continue;
    const double growth = GrowthOf(static_cast<int>(i));
    Jet jet;
    surface->Evaluate({domain.u.Finite().Middle(), domain.v.Finite().Middle()}, 1, jet);
    const auto grown = [&](const Range& range, const Vec3& rate) {
      const double more = ends(range) ? 1.5 * growth * way / std::max(Length(rate), kLinear) : 0;
      return Interval{range.low - more, range.high + more};
    };
    const SurfacePtr larger = MakeExtended(surface, {grown(domain.u, jet.u), grown(domain.v, jet.v)});
    if (!larger) {
      first_.code = KYM::Error::CannotExtend;
      continue;
    }
    ended[static_cast<int>(i)] = std::exchange(surface, larger);
  }
  if (ended.empty()) return false;
  Motions motions = motions_;
  Blends blends(before_, placed, motions);
  blends.AddAll(blends_);
  try {
    blends.Roll();
  } catch (const Refusal&) {
    return false;
  }
  if (!Placement(before_, placed, motions, guide_).Run()) return false;
  TellExtensions(ended, placed);
  return Commit(placed, {});
}

// Only surfaces that were too small for their faces, or for what rolls over them, stay larger, and stand in the report.
void Rebuild::TellExtensions(const std::map<int, SurfacePtr>& ended, Net& placed) const {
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

bool Rebuild::AddSteps() {
  if (steps_.empty()) return false;
  const Around around(before_);
  Rounding rounding(before_);
  bool isAny = false;
  for (const auto& [face, rule] : steps_) {
    if (!motions_[face]) continue;
    const Transform& motion = *motions_[face];
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = before_.edges[fin.edge];
        const int other = around.sides[fin.edge].Other(face);
        if (other < 0 || other == face || rule.second.contains(edge.tag)) continue;
        const Interval within{edge.t0, edge.t1};
        const Vec3 p = edge.curve->Point(within.Middle()), q = edge.curve->Point(within.low);
        const Vec3 way = motion.Point(p) - p, out = OutwardAt(before_.faces[face], p);
        const bool isShift = SamePoint(motion.Point(q) - q, way) && Length(way) > kLinear;
        if (!isShift || (rule.first == Steps::OnSmoothEdges && !IsSmooth(before_, around, fin.edge))) continue;
        if (LiesOn(*edge.curve->Transformed(motion), within, *net_.faces[other].surface)) continue;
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
  return isAny && rounding.Run(stepped, net_, motions_) && Commit(stepped, {});
}

// Blends that cannot just follow go, and come back on the edges that are there then.
bool Rebuild::TakeBlendsOff(const std::vector<std::vector<BlendRecipe>>& recipes) {
  if (blends_.HoldDistances()) return false;
  recipes_ = recipes;
  if (recipes_.empty() || recipes_.back().empty()) return false;
  Attempt attempt{.taken = {removed_}};  // what is removed does not come back with them
  for (std::size_t i = 0; i < before_.faces.size(); ++i)
    if (blends_.Has(static_cast<int>(i))) attempt.taken.faces.insert(static_cast<int>(i));
  return Close(attempt);
}

// What it costs to move each of the same faces a little.
long long Rebuild::CostOfAMove() const {
  const long long start = workDone;
  Rebuild move(before_);
  for (std::size_t i = 0; i < before_.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const Net::Face& old = before_.faces[i];
    const bool isMoved = old.surface != net_.faces[i].surface && !blends_.Has(face);
    if ((!isMoved && !removed_.contains(face)) || old.loops.empty() || old.loops[0].fins.empty()) continue;
    const Net::Edge& edge = before_.edges[old.loops[0].fins[0].edge];
    const Vec3 normal = old.surface->Normal(old.surface->Nearest(edge.curve->Point(edge.t0)));
    const double size = edge.curve->Bounds({edge.t0, edge.t1}).Diagonal();
    move.SetMotion(face, Transform::Translation(size / 100 * normal));
    move.SetSurface(face, old.surface->Transformed(*move.motions_[i]), old.forward);
  }
  move.blends_.AddAll(blends_);
  try {
    move.blends_.Roll();
    Placement(move.before_, move.net_, move.motions_, move.guide_).Run();
    const Net placed = Packed(move.net_);
    std::vector<int> faces(placed.faces.size());
    std::iota(faces.begin(), faces.end(), 0);
    CheckFaces(placed, faces);
  } catch (const Refusal&) {
    return start - start_;  // what was done so far is the only measure
  }
  return workDone - start;
}

// No change may cost far more than a plain one of the same faces, whether it ends well or not.
long long& Rebuild::MostWork() {
  constexpr int kMostMoves = 35;
  if (!mostWork_) mostWork_ = start_ + kMostMoves * CostOfAMove();
  return *mostWork_;
}

bool Rebuild::HasSearchedEnough() { return workDone > MostWork(); }

bool Rebuild::Close(Attempt attempt) {
  Gaps::Taken& taken = attempt.taken;
  if (taken.faces.empty() && taken.edges.empty() && taken.vertices.empty()) return false;
  // Whether a round face that loses a loop still closes is seen on all of it, and so is what a plane bounds without its
  // outer loop.
  const Around around(net_);
  std::vector<int> halves;
  for (std::size_t i = 0; i < net_.faces.size(); ++i) {
    const Net::Face& face = net_.faces[i];
    const int index = static_cast<int>(i);
    const auto isLost = [&](const Net::Fin& fin) {
      return taken.faces.contains(around.sides[fin.edge].Other(index)) || taken.edges.contains(fin.edge);
    };
    const bool isPlane = As<Plane>(face.surface);
    if (face.whole) continue;
    const Patch patch = PatchOf(net_, index);
    for (std::size_t k = 0; k < face.loops.size(); ++k) {
      const std::vector<Net::Fin>& fins = face.loops[k].fins;
      if (!std::all_of(fins.begin(), fins.end(), isLost)) continue;
      if (!isPlane || (!fins.empty() && SweepOf(patch, patch.loops[k]).area > 0)) halves.push_back(face.tag);
    }
  }
  for (const int face : halves) Read(face);
  for (std::size_t i = 0; i < before_.faces.size(); ++i)
    if (before_.faces[i].surface != net_.faces[i].surface) taken.kept.insert(static_cast<int>(i));
  if (Net sharp = net_; taken.edges.empty() && taken.vertices.empty() && Sharpen(before_, taken.faces, sharp))
    if (Try(std::move(sharp), attempt)) return true;
  return CloseSeams(attempt, false) || CloseGaps(net_, attempt, nullptr) || CloseSeams(attempt, true);
}

bool Rebuild::CloseSeams(const Attempt& attempt, bool withEnds) {
  const Seams seams(
      net_, attempt.taken.faces, [&](int a, int b) { return IsOneSurface(a, b); }, withEnds);
  if (seams.IsEmpty()) return false;
  for (const int side : seams.GetSides()) Read(net_.faces[side].tag);
  Net joined = net_;
  Attempt across = attempt;
  across.taken = seams.Join(joined, attempt.taken);
  return CloseGaps(joined, across, &seams);
}

// Faces that a closing has made one part again where something tells them apart. False when nothing had to.
bool Rebuild::PartAgain(Net& closed, const Net& open, const std::set<int>& taken) const {
  bool isAny = false;
  for (std::size_t i = 0; i < open.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (!IsGone(closed.faces[i]) || IsGone(open.faces[i]) || taken.contains(face)) continue;
    const int other = FindJoined(closed, net_, face);
    const bool mustPart = other >= 0 && (!options_.mergesFaces || apart_.contains(face) || apart_.contains(other) ||
                                         !StandAlike(net_.faces[face].tag, net_.faces[other].tag));
    if (mustPart && PartFaces(closed, net_, {face, other})) isAny = true;
  }
  return isAny;
}

bool Rebuild::CloseGaps(const Net& net, const Attempt& attempt, const Seams* seams) {
  const Gaps gaps(net, attempt.taken, [&](int a, int b) { return IsOneSurface(a, b); });
  for (int way = 0; way < gaps.Ways(); ++way) {
    if (way > 0 && HasSearchedEnough()) break;
    if (CloseWith(gaps, gaps.ChoiceOf(way), net, attempt, seams)) return true;
    if (way > 0 || !gaps.HaveMoreWays()) continue;
    // This leaves as much of the search as there was.
    long long& mostWork = MostWork();
    const long long before = workDone;
    if (CloseEach(gaps, net, attempt, seams)) return true;
    mostWork += workDone - before;
  }
  return false;
}

// Whether a face only closed the end of a round one.
bool Rebuild::IsLid(int face) const {
  const std::vector<Net::Loop>& loops = before_.faces[face].loops;
  return loops.size() == 1 && loops[0].fins.size() == 1 && before_.edges[loops[0].fins[0].edge].start < 0;
}

bool Rebuild::CloseWith(const Gaps& gaps, const Gaps::Choice& choice, const Net& net, const Attempt& attempt,
                        const Seams* seams) {
  Net closed = net;
  const auto vertices = gaps.Close(choice, closed);
  if (!vertices || (seams && !seams->Part(closed, net_))) return false;
  // What two faces bound that are to part must not have become one edge.
  const std::set<int> atNewEdges = EndsOfNewEdges(closed, net.edges.size());
  const auto joinEdges = [&](Net& at, bool isNew) {
    std::vector<int> meant;
    for (const std::vector<int>& ofGap : *vertices)
      std::ranges::copy_if(ofGap, std::back_inserter(meant),
                           [&](int vertex) { return atNewEdges.contains(vertex) == isNew; });
    JoinEdges(at, meant);
  };
  joinEdges(closed, true);
  if (Net parted = closed; PartAgain(parted, net, attempt.taken.faces)) {
    joinEdges(parted, false);
    if (Try(std::move(parted), attempt)) return true;
  }
  joinEdges(closed, false);
  return Try(closed, attempt) || (!removed_.empty() && TurnBared(closed, attempt));
}

// Many gaps have more ways together than can be tried. Each goes on to its next one until all is well there.
bool Rebuild::CloseEach(const Gaps& gaps, const Net& net, const Attempt& attempt, const Seams* seams) {
  Gaps::Choice choice = gaps.ChoiceOf(0);
  while (!HasSearchedEnough()) {
    Net closed = net;
    const auto vertices = gaps.Close(choice, closed);
    if (!vertices) return false;
    Placement placement(before_, closed, motions_, guide_, &meetings_);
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

    const auto advance = [&] {
      int count = 0;
      for (std::size_t gap = 0; gap < choice.size(); ++gap) {
        if (std::ranges::none_of((*vertices)[gap], [&](int vertex) { return amiss.contains(vertex); })) continue;
        if (!gaps.Advance(static_cast<int>(gap), choice)) return false;
        ++count;
      }
      return count > 0;
    };
    if (amiss.empty()) {
      if (CloseWith(gaps, choice, net, attempt, seams)) return true;
      addEnds(placement.shrunkEdges, true);  // what met in one place may have to part
    }
    if (!advance()) return false;
  }
  return false;
}

// A face that has lost its outer loop may bound what stood on it, as the shoulder of a shaft without its head. Nothing
// else may go for that but the end of the head.
bool Rebuild::TurnBared(const Net& closed, Attempt attempt) {
  for (std::size_t i = 0; i < closed.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const Net::Face& f = closed.faces[i];
    if (IsGone(f) && !removed_.contains(face) && !IsLid(face)) return false;
    if (IsGone(f) || !f.whole || f.loops.empty() || before_.faces[i].loops.size() <= f.loops.size()) continue;
    const Patch patch = PatchOf(closed, face);
    const auto isHole = [&](const std::vector<Arc>& loop) {
      const Sweep sweep = SweepOf(patch, loop);
      return !sweep.Winds() && sweep.area < 0;
    };
    if (std::ranges::all_of(patch.loops, isHole)) attempt.turned.insert(face);
  }
  return !attempt.turned.empty() && Try(closed, attempt);
}

}  // namespace toolkit

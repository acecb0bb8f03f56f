#include "toolkit/change/judging/Swept.h"

#include <algorithm>

#include "kernel/model/Call.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/passing/Passers.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

bool LiesOnAny(const Net& net, const std::vector<char>& isUsed, const Vec3& p) {
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const Net::Edge& edge = net.edges[i];
    if (isUsed[i] && edge.curve && Distance(p, edge.curve->Point(edge.curve->Nearest(p, {edge.t0, edge.t1}))) < kNear)
      return true;
  }
  return false;
}

// Whether a face lies all above a surface, or all below it.
bool LiesBeside(const Net& net, int face, const Surface& base, bool isAbove) {
  bool isOff = false;
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Arc arc = ArcOf(net, fin);
      for (const double share : {0.0, 0.5}) {
        const double height = (isAbove ? 1 : -1) * base.Height(arc.curve->Point(arc.within.At(share)));
        if (height < -kNear) return false;
        isOff = isOff || height > kNear;
      }
    }
  return isOff;
}

// Of a cylinder or cone, at the height of a point.
struct Girth {
  Vec3 axis, middle;
  double radius;
};
std::optional<Girth> GirthAt(const Surface& surface, const Vec3& p) {
  const auto* cylinder = As<Cylinder>(surface);
  const auto* cone = As<Cone>(surface);
  if (!cylinder && !cone) return std::nullopt;
  const Frame& frame = cylinder ? cylinder->frame : cone->frame;
  const double height = Dot(p - frame.origin, frame.z);
  return Girth{frame.z, frame.origin + height * frame.z,
               cylinder ? cylinder->radius : std::abs(cone->radius + height * cone->tan)};
}

// How far a point was from a round face when that came by it sideways, growing or not: 0 where it was only touched, as
// what lies flush with a bend is, and less than 0 within it. None when the face was nearest at one of its ends.
std::optional<double> HeightAsItPassed(const Surface& from, const Surface& to, const Vec3& p) {
  const std::optional<Girth> a = GirthAt(from, p), b = GirthAt(to, p);
  if (!a || !b || Length(Cross(a->axis, b->axis)) > kLinear) return std::nullopt;
  const Vec3 way = b->middle - a->middle, there = p - a->middle;
  const double growth = b->radius - a->radius, reach = Dot(way, way) - growth * growth;
  const double share = reach > kNear * kNear ? (Dot(there, way) + a->radius * growth) / reach : 0;
  if (share <= 0 || share >= 1) return std::nullopt;
  return Length(there - share * way) - a->radius - share * growth;
}

}  // namespace

Swept::Reaches::Reaches(const std::vector<std::optional<Box>>& boxes)
    : grid_([&] {
        std::vector<double> sizes;
        for (const std::optional<Box>& box : boxes)
          if (box) sizes.push_back(box->Diagonal());
        return BoxGrid::CellSizeFor(std::move(sizes));
      }()) {
  for (int i = 0; i < std::ssize(boxes); ++i) {
    if (boxes[i])
      grid_.Put(i, *boxes[i]);
    else
      anywhere_.push_back(i);
  }
}

Swept::Swept(const Task& task, const Shape& shape, const Proposal& proposal, const Survivors& now, bool isCut)
    : blends_(task.blends),
      now_(now),
      isCut_(isCut),
      shape_(shape),
      before_(shape.before),
      after_(now.after),
      isSolid_(shape.IsSolid()) {
  const Net &before = shape.before, &wished = shape.wished;
  const std::set<int>& removed = task.removed;
  const bool areBlends = proposal.TakesBlendsAlone(task.blends, shape);
  if (!removed.empty() && task.mayGrow)
    for (const int face : shape.FacesRound(proposal.taken.faces)) free_.insert(before.faces[face].tag);
  std::vector<char> isChanged(before.faces.size()), isChangedNow(after_.faces.size(), true);
  for (std::size_t i = 0; i < before.faces.size(); ++i) {
    const int face = static_cast<int>(i), place = now.FaceOf(face);
    Way way{before.faces[i].surface, wished.faces[i].surface, before.faces[i].forward, wished.faces[i].forward};
    way.before = face;
    if (place >= 0) {
      way.to = after_.faces[place].surface;
      way.isTurnedOver = way.from != way.to && way.isForward != after_.faces[place].forward;
    }
    if ((removed.contains(face) && !task.GoesOnLevel(face)) ||
        (place < 0 && (task.blends.Has(face) || (areBlends && proposal.taken.faces.contains(face)))))
      way.to = nullptr;
    isChanged[i] = way.from != way.to;
    if (place >= 0) isChangedNow[place] = isChanged[i];
    if (isChanged[i]) ways_.push_back(way);
  }
  overrun_ = FindOverrun(isChanged);
  was_ = StateOf(before, isChanged);
  is_ = StateOf(after_, isChangedNow);
}

// Faces that went though nothing was asked of them or of those beside them: something else has covered them.
std::set<int> Swept::FindOverrun(const std::vector<char>& isChanged) const {
  std::set<int> left, overrun;
  for (int face = 0; face < std::ssize(before_.faces); ++face)
    if (now_.IsGone(face)) left.insert(face);
  while (!left.empty()) {
    std::set<int> connected;
    std::vector<int> next{*left.begin()};
    bool isOverrun = true;
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      isOverrun = isOverrun && !isChanged[face];
      if (!left.erase(face)) continue;
      connected.insert(face);
      for (const Net::Loop& loop : before_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (const int other = shape_.Sides()[fin.edge].Other(face); other >= 0) next.push_back(other);
    }
    if (isOverrun) overrun.merge(connected);
  }
  return overrun;
}

Swept::State Swept::StateOf(const Net& net, const std::vector<char>& isChanged) const {
  State state{&net, std::vector<char>(net.edges.size()), std::vector<char>(net.edges.size()),
              std::vector<char>(net.vertices.size())};
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        ++state.isUsed[fin.edge];
        if (isChanged[i]) state.isLed[fin.edge] = true;
      }
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const Net::Edge& edge = net.edges[i];
    // Open edges go where they like, and take the ends of others along.
    if (state.isUsed[i] == 1 && !edge.fixed) state.isLed[i] = true;
    if (state.isLed[i] && edge.start >= 0) state.isEndLed[edge.start] = state.isEndLed[edge.end] = true;
  }
  return state;
}

bool Swept::HasShrunk(const Way& way) const {
  if (!way.to) return true;
  if (way.hasShrunk) return *way.hasShrunk;
  way.hasShrunk = true;
  for (const Net::Loop& loop : before_.faces[way.before].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      for (const double share : {0.0, 0.3, 0.7}) {
        const Vec3 p = edge.curve->Point(IntervalOf(edge).At(share));
        const Vec3 q = way.to->Point(way.to->Nearest(p));
        if (way.to->Height(p) < -kNear || way.from->Height(q) > kNear) way.hasShrunk = false;
      }
    }
  return *way.hasShrunk;
}

// Whether a round face was at a place only on its way. Where faces were cut, the end of a slot or a rib, which runs on
// smoothly into two sides along each other, has taken in all that it went over. A round corner has not.
bool Swept::HasComeBy(const Way& way, const Vec3& p) const {
  const std::optional<double> height = way.to ? HeightAsItPassed(*way.from, *way.to, p) : std::nullopt;
  if (!height || *height > kNear) return false;
  if (*height > -kNear) return true;
  const auto runsOnAt = [&](const Net::Fin& fin) {
    return before_.edges[fin.edge].curve->Class() == BX_CLASS_line && IsSmooth(before_, shape_.Neighbours(), fin.edge);
  };
  if (isCut_ && !way.isEnd) {
    std::vector<Vec3> sides;
    for (const Net::Fin& fin : FinsRound(before_.faces[way.before]))
      if (runsOnAt(fin)) sides.push_back(OutwardAt(before_.faces[way.before], ArcOf(before_, fin).Start()));
    way.isEnd = sides.size() == 2 && Parallel(sides[0], sides[1]);
  }
  return isCut_ && *way.isEnd;
}

// What may have bound a face all the way, also behind a fillet that goes along with it. Where nothing is left of the
// face that is all that stays beside it.
std::vector<Swept::Bound> Swept::FindBounds(const Way& way) const {
  const int place = now_.FaceOf(way.before);
  const auto besideOf = [](const Net& net, const std::vector<Around::Sides>& around, int face, const auto& isBlend) {
    std::set<int> beside;
    const auto add = [&](int from, const auto& next) -> void {
      for (const Net::Loop& loop : net.faces[from].loops)
        for (const Net::Fin& fin : loop.fins) {
          const int other = around[fin.edge].Other(from);
          if (other >= 0 && other != face && beside.insert(other).second && from == face && isBlend(other))
            next(other, next);
        }
    };
    add(face, add);
    return beside;
  };
  const auto isBlendNow = [&](int face) { return blends_.Has(shape_.Find(after_.faces[face].tag)); };
  const std::set<int> left = place < 0 ? std::set<int>() : besideOf(after_, now_.sides, place, isBlendNow);
  std::vector<Bound> bounds;
  for (const int other : besideOf(before_, shape_.Sides(), way.before, [&](int face) { return blends_.Has(face); }))
    if (!std::ranges::binary_search(ways_, other, {}, &Way::before) && !now_.IsGone(other) &&
        (place < 0 || left.contains(now_.FaceOf(other))))
      bounds.push_back({other});
  return bounds;
}

// Whether a face that bounds another one ends on its way, before a place. One that ended with it would go along.
bool Swept::EndsOnWay(const Way& way, int bound, const Vec3& p) const {
  const double reached = way.from->Height(p);
  double ahead = 0;
  for (const Net::Loop& loop : before_.faces[bound].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Arc arc = ArcOf(before_, fin);
      for (const double share : {0.0, 0.5}) {
        const double height = way.from->Height(arc.curve->Point(arc.within.At(share)));
        ahead = std::max(ahead, reached > 0 ? height : -height);
      }
    }
  return ahead > kNear && std::abs(reached) > ahead - kNear;
}

bool Swept::LiesAcross(const Way& way, const Surface& bound, bool isAbove) const {
  return LiesBeside(before_, way.before, bound, isAbove) &&
         (now_.IsGone(way.before) || LiesBeside(after_, now_.FaceOf(way.before), bound, isAbove));
}

Box Swept::FindRoom() const {
  Box room;
  for (const Net* net : {&before_, &after_})
    for (const Net::Edge& edge : net->edges)
      if (edge.curve) room.Add(edge.curve->Bounds(IntervalOf(edge)));
  return room.Grown(kBeside);
}

// What lies outside of a round face, as it was and as it is, has not been passed by it.
Swept::Reaches Swept::FindReaches() const {
  std::vector<std::optional<Box>> boxes;
  for (const Way& way : ways_) {
    const Box was = EnclosedBy(*way.from, room_), is = way.to ? EnclosedBy(*way.to, room_) : was;
    const bool isRound = !was.IsEmpty() && !is.IsEmpty() && way.wasForward == way.isForward;
    boxes.push_back(isRound ? std::optional(Box(was).Add(is).Grown(kBeside).Common(room_)) : std::nullopt);
  }
  return Reaches(boxes);
}

// A hole that a face goes round matters only to what lies in that.
Swept::Reaches Swept::FindReachesOf(const Way& way) const {
  std::vector<std::optional<Box>> boxes;
  for (Bound& bound : way.bounds) {
    const Surface& surface = *before_.faces[bound.face].surface;
    const Box inside = EnclosedBy(surface, room_);
    if (!inside.IsEmpty()) bound.isBelow = LiesAcross(way, surface, false);
    boxes.push_back(bound.isBelow == false ? std::optional(inside.Common(room_)) : std::nullopt);
  }
  return Reaches(boxes);
}

// Whether a face has gone by a place only beyond what bounds it: a boss that grows over a pocket does not fill it, and
// one that sinks takes away what stands on it, but not what lies beneath its foot.
bool Swept::EndsBefore(const Way& way, const Vec3& p, bool hasSunk) const {
  const bool isGone = now_.IsGone(way.before);
  if (isGone && hasSunk) return false;
  if (!way.boundsAt) way.bounds = FindBounds(way), way.boundsAt = FindReachesOf(way);
  return way.boundsAt->HoldsAny(p, [&](int i) {
    Bound& bound = way.bounds[i];
    const Surface& base = *before_.faces[bound.face].surface;
    const double height = base.Height(p);
    if (std::abs(height) <= kNear || (hasSunk && (height > 0) == before_.faces[bound.face].forward)) return false;
    std::optional<bool>& isAcross = height > 0 ? bound.isBelow : bound.isAbove;
    if (!isAcross) isAcross = LiesAcross(way, base, height < 0);
    return *isAcross && !(isGone && EndsOnWay(way, bound.face, p));
  });
}

// A round face has gone past what it went round only when it shrank. Moved aside, it has left that behind.
Swept::Past Swept::PastAt(const Vec3& p) const {
  Past past;
  if (!reaches_) room_ = FindRoom(), reaches_ = FindReaches();
  const auto isPassedBothWays = [&](int i) {
    const Way& way = ways_[i];
    const double was = way.from->Height(p), is = way.to ? way.to->Height(p) : kEndless;
    const bool isOn = std::abs(was) < kNear || std::abs(is) < kNear || HasComeBy(way, p);
    const bool wasBehind = (was < 0) == way.wasForward, isBehind = (is < 0) == way.isForward;
    if (!isOn && wasBehind == isBehind) return false;
    if (!isOn && !isCut_ && !As<Plane>(way.from) && was < 0 && is > 0 && !HasShrunk(way)) return false;
    if (!isOn && !isCut_ && EndsBefore(way, p, wasBehind)) return false;
    past.outwards = past.outwards || isOn || way.isTurnedOver || isBehind;
    past.inwards = past.inwards || isOn || way.isTurnedOver || wasBehind;
    return past.outwards && past.inwards;
  };
  if (reaches_->HoldsAny(p, isPassedBothWays)) return past;
  if (beneath_.empty())
    for (const int blend : blends_.Faces()) beneath_.emplace_back(blend, blends_.BoxBeneath(blend, now_));
  for (const auto& [blend, box] : beneath_) {
    if (!box.Contains(p)) continue;
    const Blends::Beneath beneath = blends_.BeneathOf(blend, p, now_);
    if (beneath.was == beneath.is) continue;
    (beneath.is == beneath.isFilled ? past.outwards : past.inwards) = true;
  }
  return past;
}

// Whether something is left there of a face that what was overrun stood in.
bool Swept::IsLeftOpen(const Around::Sides& sides, const Vec3& p) const {
  if (overrun_.contains(sides.left) == overrun_.contains(sides.right)) return false;
  const int face = now_.FaceOf(overrun_.contains(sides.left) ? sides.right : sides.left);
  return face >= 0 && now_.HoldingOf(face, p).place == Holding::In;
}

// Whether a face that kept its surface lies wholly elsewhere in it. What stood on it is not cut off by those that took
// it along.
bool Swept::HasMovedAway(int face) const {
  const auto known = hasMovedAway_.find(face);
  if (known != hasMovedAway_.end()) return known->second;
  return hasMovedAway_[face] = FindMovedAway(face);
}

bool Swept::FindMovedAway(int face) const {
  const Net::Face& was = before_.faces[face];
  const int there = now_.FaceOf(face);
  if (there < 0) return false;
  for (const Net::Loop& loop : was.loops)
    for (const Net::Fin& fin : loop.fins) {
      const int place = now_.EdgeOf(fin.edge);
      if (place < 0) continue;
      const Net::Edge &old = before_.edges[fin.edge], &edge = after_.edges[place];
      if (old.curve == edge.curve && old.t0 < edge.t1 && edge.t0 < old.t1) return false;
    }
  // What went beside it did not take it along, but for what stood on it. Of one that was not read whole the rest stays.
  const auto hasDied = [&](const Net::Fin& fin) {
    const int other = shape_.Sides()[fin.edge].Other(face);
    return other >= 0 && now_.IsGone(other) && !was_.isLed[fin.edge] && !shape_.CommonLoopsOf({other}, face).haveHole;
  };
  if (!was.whole || std::ranges::any_of(FinsRound(was), hasDied)) return false;
  const auto reaches = [](const Net& net, const Net::Face& f, const Net& other, int there) {
    const Boundary boundary = BoundaryOf(other, there, ReadTags(other));
    for (const Net::Loop& loop : f.loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = net.edges[fin.edge];
        const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
        if (HoldingOf(*f.surface, other.faces[there].forward, boundary, p).place == Holding::In) return true;
      }
    return false;
  };
  return !reaches(after_, after_.faces[there], before_, face) && !reaches(before_, was, after_, there);
}

// Where a changed face has gone past, the faces beside the edge tell with one place how the other state must be: what
// was cut off was material, what was grown over is. Elsewhere nothing may differ.
bool Swept::HoldsAt(const State& from, const State& to, const Around::Sides& sides, int index, const Interval& piece,
                    double share) const {
  const Net::Edge& edge = from.net->edges[index];
  const double t = piece.At(share);
  const Vec3 p = edge.curve->Point(t);
  const Past past = PastAt(p);
  if (!isSolid_) return past.outwards || past.inwards || LiesOnAny(*to.net, to.isUsed, p);
  const bool isOld = &from == &was_;
  if (isOld && !isCut_ && IsLeftOpen(sides, p)) return false;
  const bool isCutOff = isOld && past.inwards && !HasMovedAway(sides.left) && !HasMovedAway(sides.right);
  if (!isOld && past.inwards && past.outwards) return true;
  const std::vector<Net::Face>& faces = from.net->faces;
  const Vec3 left = OutwardAt(faces[sides.left], p), right = OutwardAt(faces[sides.right], p);
  const Vec3 along = (edge.forward ? 1 : -1) * edge.curve->Tangent(t);
  const bool isConvex = Dot(Cross(left, right), along) > 0;
  // Below both faces or one, and above them.
  const auto isSame = [&](int a, int b) {
    const Vec3 way = a * left + b * right;
    const bool isMaterial = isConvex ? a < 0 && b < 0 : a < 0 || b < 0;
    return Length(way) < 1e-3 || IsInMaterial(TheModel(), before_.body, p + kBeside * Unit(way)) == isMaterial;
  };
  if (isCutOff) return share != 0.5 || past.outwards || isSame(1, 1);
  // Asking the body is dear: the middle stands for all that was passed, and nobody doubts what ended on changed faces.
  const auto isLed = [&](int vertex) { return vertex >= 0 && from.isEndLed[vertex]; };
  if ((past.outwards || past.inwards) && (share != 0.5 || isLed(edge.start) || isLed(edge.end))) return true;
  if (past.outwards && !isOld) return isSame(1, 1);
  if (past.outwards || past.inwards) return isSame(-1, -1);
  return isSame(-1, -1) && isSame(-1, 1) && isSame(1, -1) && isSame(1, 1);
}

// Where an edge of one net is missing in the other, but for stretches along which a changed face led its ends.
std::vector<Interval> Swept::MissingOf(const State& from, int index, const State& to, int place) {
  const Net::Edge &edge = from.net->edges[index], *other = place < 0 ? nullptr : &to.net->edges[place];
  const Interval whole{edge.t0, edge.t1};
  if (!other || !to.isUsed[place]) return {whole};
  if (other->curve == edge.curve && other->t0 == edge.t0 && other->t1 == edge.t1) return {};
  const bool isRing = edge.start < 0 || other->start < 0;
  const bool isStartLed = !isRing && (from.isEndLed[edge.start] || to.isEndLed[other->start]);
  const bool isEndLed = !isRing && (from.isEndLed[edge.end] || to.isEndLed[other->end]);
  if (isStartLed && isEndLed) return {};
  const Range range = edge.curve->Parameters();
  const auto placeOf = [&](double t) -> std::optional<double> {
    const Vec3 p = other->curve->Point(t);
    const double at = edge.curve->Nearest(p);
    if (Distance(p, edge.curve->Point(at)) > kNear) return std::nullopt;
    return range.periodic ? range.WrapNear(at, whole.Middle()) : at;
  };
  const std::optional<double> a = placeOf(other->t0), b = placeOf(other->t1),
                              middle = placeOf((other->t0 + other->t1) / 2);
  if (!a || !b || !middle) return {whole};
  if (isRing) return {};
  const Interval now{std::min(*a, *b), std::max(*a, *b)};
  const bool isLowLed = edge.forward ? isStartLed : isEndLed, isHighLed = edge.forward ? isEndLed : isStartLed;
  std::vector<Interval> missing;
  if (!isLowLed && whole.low < now.low) missing.push_back({whole.low, std::min(now.low, whole.high)});
  if (!isHighLed && now.high < whole.high) missing.push_back({std::max(now.high, whole.low), whole.high});
  return missing;
}

// An edge between parts of one surface bounds no material. And where faces were to go for good, those round the gap
// close it wherever they meet.
bool Swept::MayBeAnywhere(const Net& net, const Around::Sides& sides) const {
  if (sides.left < 0 || sides.right < 0) return false;
  const Net::Face &left = net.faces[sides.left], &right = net.faces[sides.right];
  return (free_.contains(left.tag) && free_.contains(right.tag)) || FacingOf(left, right) == Facing::Same;
}

bool Swept::Holds(const State& from, const State& to) const {
  const bool isOld = &from == &was_;
  std::optional<Around> around;
  for (std::size_t i = 0; i < from.net->edges.size(); ++i) {
    const Net::Edge& edge = from.net->edges[i];
    if (!from.isUsed[i] || from.isLed[i] || edge.fixed || !edge.curve) continue;
    if (isOld && edge.tag == 0) continue;  // of a body that was only foreseen: nothing tells it from others
    const int index = static_cast<int>(i);
    for (const Interval& piece : MissingOf(from, index, to, isOld ? now_.EdgeOf(index) : now_.OldEdge(index))) {
      if (!edge.curve->IsLonger(piece, kBeside)) continue;
      if (!around) around.emplace(*from.net);
      if (MayBeAnywhere(*from.net, around->sides[i])) break;
      for (const double share : {0.02, 0.28, 0.5, 0.76, 0.98})
        if (!HoldsAt(from, to, around->sides[i], index, piece, share)) return false;
    }
  }
  return true;
}

bool Swept::HoldsNewEdges() const { return Holds(is_, was_); }
bool Swept::HoldsOldEdges() const { return Holds(was_, is_); }

}  // namespace toolkit

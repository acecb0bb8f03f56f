// What an answer for the edges of a drawing costs, and whether it is one.

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "solver/dimsys/DimSys.h"
#include "update/drawings/DrawnCurves.h"
#include "update/drawings/WireCorners.h"

namespace VOVERAD019 {
namespace {

// Whether a relation only wants another direction of an edge, or of those beside it. That takes no length.
bool TurnsBeside(Relation& relation, int edge) {
  const QOR::RelationType type = relation.GetRelationType();
  const bool isOfDirections =
      type == QOR::RelationTypeParallel || type == QOR::RelationTypePerpendicular || type == QOR::RelationTypeAngle;
  const std::vector<int> beside = BXUtils().EdgeGetAdjacentEdges(edge);
  const auto isThere = [&](const ReferenceBase* end) {
    return end->GetEntityTag() == edge || std::ranges::count(beside, end->GetEntityTag()) > 0;
  };
  bool isSatisfied = true;
  return isOfDirections && std::ranges::any_of(relation.GetReferences(), isThere) &&
         relation.IsSatisfied(isSatisfied) && !isSatisfied;
}

}  // namespace

void WireCorners::Judge(Answer& answer) const {
  Cost& cost = answer.cost;
  const auto refuse = [&answer](const char* why, int edge) {
    if (!answer.cost.lost++) answer.fault = {"drawing", why, {edge}};
  };
  for (const auto& [edge, side] : sides_) {
    if (const char* const loss = FindLoss(edge)) refuse(loss, edge);
    if (IsGoneBevel(edge)) {
      ++cost.gone;
      if (!cost.lost) answer.fault = {"drawing", "nothing would be left of an edge", {edge}};
    }
    if (SwingsAway(edge)) refuse("an edge would lean, as its round corner cannot go along", edge);
    cost.bent += side->canGiveWay && IsBent(*side);
    cost.askew += CountLostRightAngles(edge);
    for (const int vertex : GetCorners(edge)) {
      if (!vertex || !HasKink(edge, vertex)) continue;
      if (HasToStaySmooth(edge, vertex) || HasToStaySmooth(FindSmoothNeighbour(edge, vertex), vertex)) {
        refuse("a smooth joint would open", edge);
      } else {
        ++cost.opened;
      }
    }
  }
  cost.isFar = Strays();
}

// With the lines beside it. Who draws a frame means its right angles; a brace in it leans.
int WireCorners::CountLostRightAngles(int edge) const {
  const auto isLine = [this](int each) { return kernel_.EntityGetGeometryClass(each) == EntityClass::Line; };
  const auto areSquare = [](const Vec& a, const Vec& b) {
    return !a.IsZero() && !b.IsZero() && AreDirsPerpendicular(Dir(a), Dir(b));
  };
  int lost = 0;
  for (const int vertex : isLine(edge) ? GetCorners(edge) : std::array<int, 2>()) {
    for (const int other : vertex ? kernel_.VertexGetOtherEdges(edge, vertex) : Edges()) {
      if (!isLine(other) || (other < edge && sides_.contains(other))) continue;
      lost += areSquare(GetWayBefore(edge, vertex), GetWayBefore(other, vertex)) &&
              !areSquare(GetWay(edge, vertex), GetWay(other, vertex));
    }
  }
  return lost;
}

// Whether a line leans, as the joint of its round corner is dragged where that cannot go along. It may turn on the
// spot, about its other end or a round corner there.
bool WireCorners::SwingsAway(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.IsFreeCurve() || !IsLine(side.before) ||
      AreDirsParallel(side.after.GetDirection(), side.before.GetDirection())) {
    return false;
  }
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  const auto stays = [&](int end) {
    if (kernel_.VertexGetSingleOpenEdge(GetCorners(edge)[end])) return true;  // nothing goes with it
    const auto next = sides_.find(FindSmoothNeighbour(edge, GetCorners(edge)[end]));
    if (next == sides_.end() || next->second->IsFreeCurve()) return ArePositionsCoincident(from[end], to[end]);
    return ArePositionsCoincident(next->second->before.GetPosition(), next->second->after.GetPosition());
  };
  const auto swingsAbout = [&](int end) {
    const int joint = GetCorners(edge)[end];
    return IsDragged(joint) && FindRoundCorner(FindSmoothNeighbour(edge, joint)) && !stays(1 - end);
  };
  return swingsAbout(0) || swingsAbout(1);
}

// Whether a corner goes much farther than what was told does at its old or its new place, or leaves the drawing.
bool WireCorners::Strays() const {
  double told = LinearTolerance, there = 0, longest = 0, farthest = 0;
  for (const auto& [edge, side] : sides_) {
    double length = 0;
    if (kernel_.EdgeGetLength(edge, length)) longest = std::max(longest, length);
    if (side->change.GetChange() & kNewRadii) told = std::max(told, std::abs(side->change.GetRadius()));
    // Its corners take an arc along that has only been told its radius.
    const bool isTold = side->isChanged && !(side->role == Role::Follower && side->IsResized());
    for (const int vertex : isTold ? GetCorners(edge) : std::array<int, 2>()) {
      if (!places_.contains(vertex)) continue;
      const Vec old = kernel_.VertexGetPosition(vertex), now = places_.at(vertex);
      told = std::max(told, (Move(side->change, old) - old).Length());
      there = std::max(there, (now - Xform(side->change.GetTransform()).Inverse() * now).Length());
    }
  }
  for (const auto& [vertex, place] : places_) {
    const double way = (place - kernel_.VertexGetPosition(vertex)).Length();
    farthest = std::max(farthest, way);
    if (IsDragged(vertex)) told = std::max(told, way);
  }
  return farthest > std::min(DimSys::kStrays * std::max(told, there), told + longest);
}

// Though nobody has asked for that. A round end is as wide as its sides are apart.
bool WireCorners::IsBent(const Side& side) const {
  if (side.IsFreeCurve()) return side.change.GetChange() & kNewCurve;
  if (IsLine(side.before)) {
    const Dir way = side.after.GetDirection();
    return !AreDirsParallel(way, side.before.GetDirection()) && !AreDirsParallel(way, side.solved.GetDirection());
  }
  const auto hasRadiusOf = [&](const GeometryData& other) {
    return IsZeroLinear(other.GetRadius() - side.after.GetRadius());
  };
  if (hasRadiusOf(side.before) || side.kind == Kind::RoundEnd) return false;
  return !hasRadiusOf(side.solved) || (side.kind == Kind::RoundCorner && !side.keepsRadius);
}

// Why an edge counts as lost; null for one that is still there. One question follows the other: each may count on the
// answers before it.
const char* WireCorners::FindLoss(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.IsFreeCurve()) return nullptr;
  if (HasLeftCorner(edge)) return "an edge would leave its corner";
  if (!IsLine(side.before)) return IsGoneArc(edge) ? "nothing would be left of an arc" : nullptr;
  if (HasFolded(edge)) return "a line would turn over where it lies";
  if (HasTurnedRound(edge)) {
    return GetWayAlong(edge) < LinearTolerance ? "a line would not point where it is turned" : nullptr;
  }
  if (IsTakenByDirections(edge)) return "a line would lose its length to a direction that is told";
  return HasPassedItself(edge) ? "the ends of a line would pass each other" : nullptr;
}

bool WireCorners::HaveEndsMet(int edge) const {
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  return ArePositionsCoincident(to[0], to[1]);
}

// How far a line leads from its first end to the other one, in the direction in which it has been taken.
double WireCorners::GetWayAlong(int edge) const {
  const Side& side = *sides_.at(edge);
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  const Vec way = Move(side.change, from[1]) - Move(side.change, from[0]);
  return way.IsZero() ? 0 : DotProduct(to[1] - to[0], way) / way.Length();
}

bool WireCorners::HasLeftCorner(int edge) const {
  const Side& side = *sides_.at(edge);
  return std::ranges::any_of(GetCorners(edge), [&](int vertex) {
    return places_.contains(vertex) && !LiesOn(side.after, places_.at(vertex));
  });
}

// Also one of which the rest of its circle is left, as its ends have passed each other.
bool WireCorners::IsGoneArc(int edge) const {
  const Side& side = *sides_.at(edge);
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  if (std::ranges::count(GetCorners(edge), 0) > 0 || ArePositionsCoincident(from[0], from[1])) return false;
  if (HaveEndsMet(edge)) return true;
  const auto turn = [](const GeometryData& circle, const Vec(&ends)[2]) {
    const Vec centre = circle.GetPosition();
    return GetAngleAboutAxis(Dir(ends[0] - centre), Dir(ends[1] - centre), circle.GetDirection());
  };
  if (!IsCircle(side.before)) return false;
  const double now = turn(side.after, to);
  const double own = IsMirror(side.change.GetTransform()) ? 2 * std::numbers::pi - now : now;
  // A line that turns over takes its round corner just so far.
  return std::abs(own - turn(side.before, from)) > std::numbers::pi + SmoothTolerance;
}

// Whether a line has turned over where it was, as one that stays parallel to a dragged one, and those beside it have
// not.
bool WireCorners::HasFolded(int edge) const {
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  if (IsDragged(edge) || !ArePositionsCoincident(from[0], to[1]) || !ArePositionsCoincident(from[1], to[0])) {
    return false;
  }
  return std::ranges::any_of(kernel_.EdgeGetAdjacentEdges(edge), [&](int beside) {
    GetEnds(beside, from, to);
    return DotProduct(from[1] - from[0], to[1] - to[0]) > 0;
  });
}

// Whether a dragged line is to look the other way.
bool WireCorners::HasTurnedRound(int edge) const {
  const Side& side = *sides_.at(edge);
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  return IsDragged(edge) && DotProduct(Move(side.change, from[1]) - Move(side.change, from[0]), from[1] - from[0]) < 0;
}

// Whether a line has no length any more, or lies on the next one, though the edit only wants other directions there.
bool WireCorners::IsTakenByDirections(int edge) const {
  const auto liesOnNext = [&](int vertex) {
    const auto others = vertex ? kernel_.VertexGetOtherEdges(edge, vertex) : Edges();
    return std::ranges::any_of(others, [&](int other) {
      const auto next = sides_.find(other);
      if (next == sides_.end() || next->second->IsFreeCurve() || !IsLine(next->second->before)) return false;
      const Vec own = GetWayOut(edge, vertex), beside = GetWayOut(other, vertex);
      return DotProduct(own, beside) > 0 && AreDirsParallel(Dir(own), Dir(beside));
    });
  };
  return (HaveEndsMet(edge) || std::ranges::any_of(GetCorners(edge), liesOnNext)) &&
         std::ranges::any_of(operations_.GetRelationsMeant(),
                             [edge](Relation* relation) { return TurnsBeside(*relation, edge); });
}

// Whether a line runs back on the arc that it ran smoothly into, or a relation has taken its open end past the other
// one: who drags it there by hand, or lays it on something, means it. Only what is dragged itself may not lose its
// length.
bool WireCorners::HasPassedItself(int edge) const {
  if (HaveEndsMet(edge) ? !IsDragged(edge) : GetWayAlong(edge) >= 0) return false;
  const bool isRelationDriven = !operations_.GetRelationsToChange().empty();
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int vertex) {
    if (vertex && FindSmoothNeighbour(edge, vertex)) return true;
    return places_.contains(vertex) && !ArePositionsCoincident(places_.at(vertex), kernel_.VertexGetPosition(vertex)) &&
           kernel_.VertexGetSingleOpenEdge(vertex) && IsPlacedByRelations(vertex, {edge}) &&
           (isRelationDriven || !IsDragged(vertex));
  });
}

// Whether the ends of a line have met, and those beside it do not run on into each other there, but leave a corner or
// lie on each other as the sides of a wall. Who drags it, or an end of it, means that.
bool WireCorners::IsGoneBevel(int edge) const {
  const Side& side = *sides_.at(edge);
  if (side.IsFreeCurve() || !IsLine(side.before) || IsDragged(edge) || !HaveEndsMet(edge)) return false;
  std::vector<Vec> ways;
  for (const int vertex : GetCorners(edge)) {
    const Edges others = vertex && !IsDragged(vertex) ? kernel_.VertexGetOtherEdges(edge, vertex) : Edges();
    if (others.size() == 1) ways.push_back(GetWayOut(others.front(), vertex));
  }
  return ways.size() == 2 && !ways[0].IsZero() && !ways[1].IsZero() && !AreDirsEqual(Dir(ways[0]), -Dir(ways[1]));
}

// Unless the host has asked for its joint. Who reshapes a curve that closes no way may open its joints, too.
bool WireCorners::HasToStaySmooth(int edge, int vertex) const {
  const auto known = sides_.find(edge);
  const bool isLine = kernel_.EntityGetGeometryClass(edge) == EntityClass::Line;
  if (isLine || !FindRelations(vertex).empty()) return false;
  if (known == sides_.end() || known->second->IsSmooth()) return true;
  const auto isDragged = [this](int end) { return IsDragged(end); };
  return known->second->canGiveWay && std::ranges::none_of(GetCorners(edge), isDragged);
}

// Whether an edge does not run on any more into the one that it ran smoothly into, or now runs back on it.
bool WireCorners::HasKink(int edge, int vertex) const {
  const int next = FindSmoothNeighbour(edge, vertex);
  const Vec own = GetWay(edge, vertex), other = next ? GetWay(next, vertex) : Vec();
  if (own.IsZero() || other.IsZero()) return false;
  const bool ranAlong = DotProduct(GetWayBefore(edge, vertex), GetWayBefore(next, vertex)) > 0;
  if ((DotProduct(own, other) > 0) != ranAlong) return true;
  const double sine = CrossProduct(Vec(Dir(own)), Vec(Dir(other))).Length();
  const auto getRadius = [&](int each) {
    const auto known = sides_.find(each);
    const bool isArc = known != sides_.end() && !known->second->IsFreeCurve() && !IsLine(known->second->after);
    return isArc ? known->second->after.GetRadius() : std::numeric_limits<double>::infinity();
  };
  return sine > kernel::SmoothOver(std::min(getRadius(edge), getRadius(next)));
}

}  // namespace VOVERAD019

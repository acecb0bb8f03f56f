// What becomes of the edges of drawings whose corners go elsewhere.

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "update/drawings/DrawnCurves.h"
#include "update/drawings/WireCorners.h"

namespace VOVERAD019 {
namespace {

// A corner that stays although it should go farther leaves its edges: they may be off by nearly the tolerance, too.
constexpr double kRounding = LinearTolerance / 1000;

// Turns the old chord onto the direction of the new one, then shifts it so that from[0] lands on
// to[0]. The length is not part of the transform: (0,0)-(10,0) going to (0,5)-(0,25) gets a
// quarter turn and the shift (0,5), which takes (10,0) to (0,15), on the new line but short of its
// end. Neither chord may be without length, as it would have no direction.
GeometryChangeForUpdate TurnLine(const Vec (&from)[2], const Vec (&to)[2]) {
  GeometryChangeForUpdate change;
  Rot turn;
  turn.SetRotationBetween(Dir(from[1] - from[0]), Dir(to[1] - to[0]));
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(Xform(turn, to[0] - turn * from[0]));
  return change;
}

}  // namespace

// By its corners. A free curve that has got a new shape ends where they are.
bool WireCorners::IsLeft(int edge, const Side& side) const {
  const bool isMoved = side.IsFreeCurve() && side.isChanged && !(side.change.GetChange() & kNewCurve);
  if (side.role != Role::Follower && !isMoved) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  // A line or arc is still there if the new end lies anywhere on its old geometry, so a corner
  // that slides along a line from 10 to 12 leaves it unchanged. A free curve has no such data in
  // its side, so its own end has to match, after the solve's move if there was one.
  const auto isThere = [&](int end) {
    if (!side.IsFreeCurve()) return LiesOn(side.before, to[end]);
    return ArePositionsCoincident(Move(isMoved ? side.change : GeometryChangeForUpdate(), from[end]), to[end]);
  };
  return !isThere(0) || !isThere(1);
}

// A free curve keeps its height over the line between its ends.
bool WireCorners::Follow(int edge) {
  const Edges corners = kernel_.EdgeGetVertices(edge);
  if (corners.size() != 2 || !corners[0] || !corners[1]) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  // Without length a chord has no direction to turn, and the scales below divide by the old
  // length.
  if (ArePositionsCoincident(from[0], from[1]) || ArePositionsCoincident(to[0], to[1])) return false;
  Side& side = *sides_[edge];
  // All that follows is worked out from the old ends, so an earlier change must not remain mixed
  // in.
  side.change = {};
  if (const ConicDef conic(edge, &kernel_); conic.IsValid()) {
    Rot turn;
    // The normal of the conic's plane. Where the chord is reversed, its two directions alone do
    // not tell about which axis to turn.
    const Dir axis(CrossProduct(conic.GetPoints()[1] - from[0], from[1] - from[0]));
    turn.SetRotationBetween(Dir(from[1] - from[0]), Dir(to[1] - to[0]), &axis);
    const double scale = (to[1] - to[0]).Length() / (from[1] - from[0]).Length();
    std::vector<Vec> points = conic.GetPoints();
    // Turned and scaled about the first end: with a chord that grows from 10 to 20, a tip 5 above
    // it comes to lie 10 above it.
    for (Vec& point : points) point = to[0] + scale * (turn * (point - from[0]));
    // Only after the scaling, as the length from end to scaled tip is kept where a single end is
    // smooth.
    KeepSmooth(edge, conic.GetPoints()[1], points[1]);
    side.change.SetChange(GeometryChangeForUpdate::ConicChanged);
    side.change.SetSolvedConicData(points, conic.GetRho());
    return true;
  }
  if (side.IsFreeCurve()) {
    side.change.SetChange(GeometryChangeForUpdate::BcurveChanged);
    for (int i = 0; i < 2; ++i) {
      side.change.SetBcurveEndEntityTransform(corners[i], to[i] - from[i]);
      if (const auto way = GetHeldWay(edge, corners[i])) {
        side.change.SetBcurveEndEntityTangentDir(corners[i], *way);
      }
    }
    return true;
  }
  if (IsLine(side.before)) {
    side.change = TurnLine(from, to);
    return true;
  }
  return FollowAsArc(side, from, to);
}

// Where a free curve sets out from its end, to run on from the edge beside it as it did. None where it has a corner.
std::optional<Dir> WireCorners::GetHeldWay(int curve, int corner) {
  const std::vector<Relation*> relations = FindRelations(curve);
  for (const int edge : kernel_.VertexGetOtherEdges(curve, corner)) {
    const bool isHeld = std::ranges::any_of(relations, [&](const Relation* relation) {
      return std::ranges::count(relation->GetReferences(), edge, &ReferenceBase::GetEntityTag) > 0 &&
             IsAboutSmoothCorner(*relation, curve);
    });
    // Smooth either by a relation that names this edge or by the way the two already meet. The
    // first such neighbour decides.
    if (!isHeld && FindSmoothNeighbour(curve, corner) != edge) continue;
    const Vec way = GetWay(edge, corner), along = GetWayBefore(curve, corner);
    // Turned to lead from the corner into the curve, which at its second corner is against its own
    // direction.
    const Vec into = GetCorners(curve)[0] == corner ? along : -along;
    if (way.IsZero()) return Dir(into);  // another free curve, which does the same
    // The neighbour may run either way. If the curve set out along (1,0) and the neighbour ran
    // along (-1,0) and now runs along (0,-1), the curve has to set out along (0,1).
    return DotProduct(into, GetWayBefore(edge, corner)) > 0 ? Dir(way) : -Dir(way);
  }
  return std::nullopt;
}

// What runs into a conic smoothly leads to the new tip, too.
void WireCorners::KeepSmooth(int conic, const Vec& oldTip, Vec& tip) {
  Vec from[2], to[2];
  GetEnds(conic, from, to);
  const auto corners = GetCorners(conic);
  std::optional<Dir> ways[2];
  for (int i = 0; i < 2; ++i) {
    for (const int edge : kernel_.VertexGetOtherEdges(conic, corners[i])) {
      const Side* const side = GetSide(edge);
      if (!side || side->IsFreeCurve()) continue;
      const Vec out = oldTip - from[i], before = GetTangent(side->before, from[i]);
      // A conic leaves its end towards its tip, so only an edge that was parallel to that way ran
      // into it smoothly.
      if (!AreDirsParallel(Dir(before), Dir(out))) continue;
      const Dir way(GetWay(edge, corners[i]));
      ways[i] = DotProduct(before, out) > 0 ? way : -way;
    }
  }
  Vec meeting, unused;
  // With one smooth end the tip goes onto its new direction, as far from that end as the scaling
  // has put it. With none it stays as scaled. With two, both directions fix it: from (0,0) along
  // (1,1) and from (10,0) along (-1,1) they meet at (5,5). A meeting behind either end would
  // reverse the curve there, so the scaled tip is kept then.
  if (!ways[0] || !ways[1]) {
    for (int i = 0; i < 2; ++i) {
      if (ways[i]) tip = to[i] + (tip - to[i]).Length() * *ways[i];
    }
  } else if (GetClosestPointsOfLines(to[0], *ways[0], to[1], *ways[1], &meeting, &unused) &&
             DotProduct(meeting - to[0], *ways[0]) > 0 && DotProduct(meeting - to[1], *ways[1]) > 0) {
    tip = meeting;
  }
}

Vec WireCorners::GetWayBefore(int edge, int vertex) const {
  const auto known = sides_.find(edge);
  const bool isKnown = known != sides_.end() && !known->second->IsFreeCurve();
  // The direction of the geometry, which may run against that of the edge.
  if (isKnown) return GetTangent(known->second->before, kernel_.VertexGetPosition(vertex));
  Dir way;
  return kernel_.EdgeGetTangentAtVertex(edge, vertex, way) ? Vec(way) : Vec();
}

// Where an edge leads at its end now. Nowhere, when that is not known.
Vec WireCorners::GetWay(int edge, int vertex) const {
  const auto known = sides_.find(edge);
  const GeometryChangeForUpdate change = known == sides_.end() ? GeometryChangeForUpdate() : known->second->change;
  if (known != sides_.end() && !known->second->IsFreeCurve()) {
    const auto place = places_.find(vertex);
    const Vec way =
        GetTangent(known->second->after, place == places_.end() ? kernel_.VertexGetPosition(vertex) : place->second);
    // About its axis a mirrored arc runs the other way.
    return change.GetChange() && !IsLine(known->second->before) && IsMirror(change.GetTransform()) ? -way : way;
  }
  Dir way;
  // The tangent of a curve that gets a new shape cannot be had by moving the old one. Callers take
  // the zero vector as unknown.
  if ((change.GetChange() & kNewCurve) || !kernel_.EdgeGetTangentAtVertex(edge, vertex, way)) return {};
  return change.GetChange() ? Xform(change.GetTransform()).rotation * Vec(way) : Vec(way);
}

// Likewise, as seen from there: a line leads to its other end.
Vec WireCorners::GetWayOut(int edge, int vertex) const {
  const bool isFirst = GetCorners(edge)[0] == vertex;
  const auto known = sides_.find(edge);
  if (known != sides_.end() && !known->second->IsFreeCurve() && IsLine(known->second->before)) {
    Vec from[2], to[2];
    GetEnds(edge, from, to);
    // From the places of the corners, so that it also holds for a line whose ends have passed each
    // other.
    return isFirst ? to[1] - to[0] : to[0] - to[1];
  }
  const Vec way = GetWay(edge, vertex);
  Dir along;
  if (!kernel_.EdgeGetTangentAtVertex(edge, vertex, along)) return {};
  // Where geometry and edge run alike, the way leads out at the first corner and back at the
  // second. Where they run against each other, it is the reverse.
  return isFirst == (DotProduct(Vec(along), GetWayBefore(edge, vertex)) > 0) ? way : -way;
}

// It keeps its angle, or its radius where that is held. An ellipse also keeps its axes.
bool WireCorners::FollowAsArc(Side& side, const Vec (&from)[2], const Vec (&to)[2]) const {
  if (IsEllipse(side.before)) {
    const Stretched plane(side.before);
    Side circle = side;
    // The ellipse is solved as a circle in a stretched plane, on a copy, so that its own data
    // stays as it is. Only the shift of the centre is taken back from there, without the turn,
    // which would tilt the axes.
    circle.before = circle.solved = plane.GetCircle();
    if (!FollowAsArc(circle, {plane.To(from[0]), plane.To(from[1])}, {plane.To(to[0]), plane.To(to[1])})) return false;
    const Vec centre = side.before.GetPosition();
    side.change.SetChange(circle.change.GetChange());
    side.change.SetTransform(Xform(Rot(), plane.From(Move(circle.change, centre)) - centre));
    if (circle.change.GetChange() & GeometryChangeForUpdate::RadiusChanged) {
      side.change.SetChange(GeometryChangeForUpdate::Moved | kNewRadii);
      side.change.SetRadius(circle.change.GetRadius());
      // Both values are growths, not new radii. Their ratio is kept: with radii 10 and 5, a growth
      // of 3 goes with one of 1.5.
      side.change.SetRadiusMinor(circle.change.GetRadius() * side.before.GetMinorRadius() / side.before.GetRadius());
    }
    return true;
  }
  const double kept = (side.IsResized() ? side.solved : side.before).GetRadius();
  // No arc spans more than its diameter: a radius of 5 cannot reach over a chord of 11.
  if (side.keepsRadius && (to[1] - to[0]).Length() > 2 * kept + LinearTolerance) return false;
  side.change.SetChange(GeometryChangeForUpdate::Moved);
  const Vec before = from[1] - from[0], after = to[1] - to[0], oldCentre = side.before.GetPosition();
  const Dir axis = side.before.GetDirection();
  Rot turn;
  turn.SetRotationBetween(Dir(before), Dir(after), &axis);
  const double scale = after.Length() / before.Length();
  // With a radius of 10 the centre is 8 from a chord of 12. If that becomes 18, the scale is 1.5,
  // the radius grows by 5 and the height becomes 12. If the radius is kept and the chord becomes
  // 16, the height is the root of 100 - 64, which is 6.
  const double grown = side.keepsRadius ? kept - side.before.GetRadius() : side.before.GetRadius() * (scale - 1);
  const Vec over = oldCentre - (from[0] + from[1]) / 2;  // from the middle of the chord
  double height = over.Length() * scale;
  if (side.keepsRadius) {
    height = std::sqrt(std::max(kept * kept - after.SquaredLength() / 4, 0.0));  // none over a half circle
  }
  if (!IsZeroLinear(grown)) {
    side.change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged);
    side.change.SetRadius(grown);
  }
  // The centre of a half circle lies on its chord and shows no side, so the side comes from the
  // axis and the chord.
  const Vec aside = IsZeroLengthVec(over) ? CrossProduct(Vec(axis), before) : over;
  const Vec centre = (to[0] + to[1]) / 2 + turn * Vec(Dir(aside)) * height;
  // The turn is about the origin, so the shift has to make up for where it takes the old centre.
  side.change.SetTransform(Xform(turn, centre - turn * oldCentre));
  return true;
}

std::array<int, 2> WireCorners::GetCorners(int edge) const {
  // Starts with zeros, which remain for corners that the kernel does not give.
  std::array<int, 2> corners{};
  const Edges known = kernel_.EdgeGetVertices(edge);
  std::copy_n(known.begin(), std::min(known.size(), corners.size()), corners.begin());
  return corners;
}

void WireCorners::GetEnds(int edge, Vec (&from)[2], Vec (&to)[2]) const {
  const auto corners = GetCorners(edge);
  for (int i = 0; i < 2; ++i) {
    const auto place = places_.find(corners[i]);
    from[i] = kernel_.VertexGetPosition(corners[i]);
    // A corner without an entry in places_ stays where it is.
    to[i] = place == places_.end() ? from[i] : place->second;
  }
}

void WireCorners::AddChanges() {
  for (const auto& [edge, side] : sides_) {
    const QORBody body = interaction_->EntityGetParentBody(edge);
    // An edge that already has a change recorded is written even if its own is empty, so that the
    // record agrees with its side.
    if (!side->isChanged && !side->change.GetChange() && !changes_.entities.EntityHasAChange(body, edge)) continue;
    changes_.entities.AddOrUpdateEntityChange(body, edge, side->change);
    changes_.changedEdges.insert(edge);  // also the copies that a pattern has changed
  }
  for (const auto& [corner, place] : places_) {
    const Vec way = place - kernel_.VertexGetPosition(corner);
    // Shorter shifts are recorded as no change.
    GeometryChangeForUpdate change = way.Length() > kRounding ? ShiftBy(way) : GeometryChangeForUpdate();
    changes_.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(corner), corner, change);
    if (!change.GetChange()) continue;
    // An edge without length goes with its corner: it takes the same shift, marked as collapsed
    // too.
    change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::Collapsed);
    for (const int edge : kernel_.VertexGetOrientedEdges(corner)) {
      if (!points_.contains(edge)) continue;
      changes_.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(edge), edge, change);
      changes_.changedEdges.insert(edge);
    }
  }
}

}  // namespace VOVERAD019

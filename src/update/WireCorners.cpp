#include "update/WireCorners.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/ReblendChainArray.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "geometry/ConicDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "update/StepOutcome.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

constexpr int kNewRadii = GeometryChangeForUpdate::RadiusChanged | GeometryChangeForUpdate::MinorRadiusChanged;
constexpr int kNewCurve = GeometryChangeForUpdate::BcurveChanged | GeometryChangeForUpdate::ConicChanged;

GeometryChangeForUpdate TurnLine(const Vec (&from)[2], const Vec (&to)[2]) {
  GeometryChangeForUpdate change;
  Rot turn;
  turn.SetRotationBetween(Dir(from[1] - from[0]), Dir(to[1] - to[0]));
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(Xform(turn, to[0] - turn * from[0]));
  return change;
}

// Lines, circles and ellipses in one plane.

bool IsLine(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeLine; }
bool IsCircle(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeCircle; }
bool IsEllipse(const GeometryData& curve) { return curve.GetEffectiveKind() == DimSysGTypeEllipse; }
bool IsRound(const GeometryData& curve) { return IsCircle(curve) || IsEllipse(curve); }

// An ellipse is a circle where its plane is stretched across its reference direction. What meets, touches or follows
// there does so here.
class Stretched {
 public:
  explicit Stretched(const GeometryData& ellipse)
      : centre_(ellipse.GetPosition()),
        across_(CrossProduct(Vec(ellipse.GetDirection()), Vec(*ellipse.GetReferenceDirection()))),
        factor_(ellipse.GetRadius() / ellipse.GetMinorRadius()) {}

  Vec To(const Vec& place) const { return place + (factor_ - 1) * DotProduct(place - centre_, across_) * across_; }
  Vec From(const Vec& place) const {
    return place + (1 / factor_ - 1) * DotProduct(place - centre_, across_) * across_;
  }

  // None for another circle or ellipse, which becomes no circle.
  std::optional<GeometryData> To(const GeometryData& curve) const {
    const Vec place = To(curve.GetPosition());
    if (IsLine(curve))
      return GeometryData::CreateLine(place, Dir(To(curve.GetPosition() + Vec(curve.GetDirection())) - place));
    const bool isAlike = IsEllipse(curve) && IsZeroAngular(DotProduct(across_, Vec(*curve.GetReferenceDirection()))) &&
                         IsEqualLinear(curve.GetMinorRadius() * factor_, curve.GetRadius());
    if (!isAlike) return std::nullopt;
    return GeometryData::CreateCircle(place, curve.GetDirection(), curve.GetRadius());
  }

 private:
  Vec centre_, across_;
  double factor_;
};

Vec Project(const GeometryData& curve, const Vec& position) {
  if (IsEllipse(curve)) {
    const Stretched plane(curve);
    return plane.From(Project(*plane.To(curve), plane.To(position)));
  }
  if (IsLine(curve)) return ProjectPointOnLine(position, curve.GetPosition(), curve.GetDirection());
  return curve.GetPosition() + curve.GetRadius() * Vec(Dir(position - curve.GetPosition()));
}

bool LiesOn(const GeometryData& curve, const Vec& position) {
  return ArePositionsCoincident(Project(curve, position), position);
}

Vec GetTangent(const GeometryData& curve, const Vec& position) {
  if (IsLine(curve)) return Vec(curve.GetDirection());
  if (IsEllipse(curve)) {
    const Stretched plane(curve);
    const Vec place = plane.To(position);
    return Vec(Dir(plane.From(place + GetTangent(*plane.To(curve), place)) - position));
  }
  return CrossProduct(curve.GetDirection(), position - curve.GetPosition()) / curve.GetRadius();
}

Vec GetCrossing(const GeometryData& a, const GeometryData& b, const Vec& position) {
  return CrossProduct(GetTangent(a, position), GetTangent(b, position));
}

bool IsSmooth(const Vec& crossing) { return crossing.Length() < SmoothTolerance; }

std::vector<Vec> IntersectCircles(const GeometryData& a, const GeometryData& b) {
  const Vec way = b.GetPosition() - a.GetPosition();
  const double distance = way.Length(), radius = a.GetRadius(), other = b.GetRadius();
  if (IsZeroLinear(distance)) return {};
  const double along = (distance * distance + radius * radius - other * other) / 2 / distance;
  if (along * along > radius * radius) return {};
  const Vec foot = a.GetPosition() + way * (along / distance);
  const Vec aside = CrossProduct(a.GetDirection(), way) * (std::sqrt(radius * radius - along * along) / distance);
  return {foot + aside, foot - aside};
}

std::vector<Vec> Intersect(const GeometryData& a, const GeometryData& b) {
  if (IsCircle(a) && IsCircle(b)) return IntersectCircles(a, b);
  std::vector<Vec> points;
  Vec point, onOther;
  if (!IsLine(a) || !IsLine(b)) {
    const GeometryData &circle = IsCircle(a) ? a : b, &line = IsCircle(a) ? b : a;
    IntersectCircleWithLine(circle.GetPosition(), circle.GetDirection(), circle.GetRadius(), line.GetPosition(),
                            line.GetDirection(), points);
  } else if (GetClosestPointsOfLines(a.GetPosition(), a.GetDirection(), b.GetPosition(), b.GetDirection(), &point,
                                     &onOther)) {
    points = {point};
  }
  return points;
}

// The place of an ellipse that lies nearest, by its angle. There it touches a circle about the position.
Vec FindNearest(const GeometryData& ellipse, const Vec& position) {
  constexpr int kSteps = 12;  // each doubles the digits
  const double a = ellipse.GetRadius(), b = ellipse.GetMinorRadius();
  const Vec x = Vec(*ellipse.GetReferenceDirection()), y = CrossProduct(Vec(ellipse.GetDirection()), x);
  const Vec from = position - ellipse.GetPosition();
  const double u = DotProduct(from, x), v = DotProduct(from, y);
  double angle = std::atan2(v / b, u / a);
  for (int i = 0; i < kSteps; ++i) {
    const double p = a * std::cos(angle), q = b * std::sin(angle), dp = -a * std::sin(angle), dq = b * std::cos(angle);
    angle -= ((p - u) * dp + (q - v) * dq) / (dp * dp + dq * dq - (p - u) * p - (q - v) * q);
  }
  return ellipse.GetPosition() + a * std::cos(angle) * x + b * std::sin(angle) * y;
}

// Where two touch that run smoothly into each other. On one line that is anywhere.
std::vector<Vec> Touch(const GeometryData& a, const GeometryData& b, const Vec& hint) {
  if (IsLine(a)) return {Project(a, IsLine(b) ? hint : b.GetPosition())};
  if (IsLine(b)) return {Project(b, a.GetPosition())};
  if (IsEllipse(a) || IsEllipse(b))
    return {IsEllipse(a) ? FindNearest(a, b.GetPosition()) : FindNearest(b, a.GetPosition())};
  const Vec to = Project(a, b.GetPosition());
  return {to, 2 * a.GetPosition() - to};
}

// They cross there in the same sense as before, so that a corner never jumps to the other side of a circle.
std::optional<Vec> FindMeeting(const GeometryData& a, const GeometryData& b, const Vec& before, const Vec& hint) {
  const bool isSmooth = IsSmooth(before), touchesCircle = isSmooth && (IsCircle(a) || IsCircle(b));
  if ((IsEllipse(a) || IsEllipse(b)) && !touchesCircle) {
    const Stretched plane(IsEllipse(a) ? a : b);
    const std::optional<GeometryData> first = plane.To(a), second = plane.To(b);
    std::optional<Vec> place;
    if (first && second) place = FindMeeting(*first, *second, before, plane.To(hint));
    if (place) place = plane.From(*place);
    return place;
  }
  for (const Vec& place : isSmooth ? Touch(a, b, hint) : Intersect(a, b)) {
    if (isSmooth ? LiesOn(a, place) && LiesOn(b, place) : DotProduct(GetCrossing(a, b, place), before) > 0) {
      return place;
    }
  }
  return std::nullopt;
}

// Of the way along a circle, in its sense.
double GetAngle(const GeometryData& circle, const Vec& from, const Vec& to) {
  if (IsEllipse(circle)) {
    const Stretched plane(circle);
    return GetAngle(*plane.To(circle), plane.To(from), plane.To(to));
  }
  const Vec a = from - circle.GetPosition(), b = to - circle.GetPosition();
  return std::atan2(DotProduct(CrossProduct(a, b), Vec(circle.GetDirection())), DotProduct(a, b));
}

// Edges that run nearly alike take their corner farther than this many times their own way: rather one of them turns.
constexpr double kFarthest = 5;

// A corner that stays although it should go farther leaves its edges: they may be off by nearly the tolerance, too.
constexpr double kRounding = LinearTolerance / 1000;

Vec Move(const GeometryChangeForUpdate& change, Vec position) {
  if (change.GetChange()) TransformPositionByKernelMatrix(change.GetTransform(), position);
  return position;
}

}  // namespace

WireCorners::WireCorners(UpdateManager& update, RunningEdit& edit, const OperationsManager& operations,
                         SolvedChanges& changes)
    : UpdatePart(update, edit), kernel_(interaction_->GetBXUtils()), operations_(operations), changes_(changes) {}

std::optional<StepOutcome> WireCorners::Place() {
  std::set<int> following;
  const auto canChange = [this](int edge) {
    const bool isPoint = kernel_.EdgeGetZeroLengthPoint(edge) && !IsDragged(edge);
    return isPoint || !interaction_->EntityIsProfileEdge(edge) || GetSide(edge);
  };
  do {
    sides_.clear();
    places_.clear();
    points_.clear();
    following.clear();
    if (!std::ranges::all_of(changes_.changedEdges, canChange)) return std::nullopt;  // also those without corners
    if (!PlaceCorners(following)) return std::nullopt;
  } while (ChangeRoundCorners(following));
  const auto isLost = [this](const auto& side) {
    return LeavesSpike(side.first) || JoinsArcs(side.first) || IsTurnedByItsEnd(side.first);
  };
  const auto lost = std::ranges::find_if(sides_, isLost);
  if (lost != sides_.end()) return Refusal{"drawing", "an edge would pass its corner, or lose it", {lost->first}};
  if (!std::ranges::all_of(following, [this](int edge) { return Follow(edge); })) return std::nullopt;
  for (const auto& [edge, side] : sides_) {
    const bool takesOwnWay = side->roundsCorner || side->goesAlong || side->isTurnedOver || turned_.contains(edge);
    if (side->isChanged && takesOwnWay) following.insert(edge);
  }
  AddChanges(following);
  return StepOutcome();
}

// Also finds the edges that have to follow them.
bool WireCorners::PlaceCorners(std::set<int>& following) {
  std::set<int> known = CollectCorners();
  std::vector<int> corners(known.begin(), known.end());
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const int corner = corners[i];
    if (places_.contains(corner)) continue;
    std::set<int> joined;
    const Edges edges = GetCornerEdges(corner, joined);
    if (!std::ranges::all_of(edges, [this](int edge) { return GetSide(edge); })) return false;
    const std::optional<Vec> place = PlaceCorner(corner, edges);
    if (!place) return false;
    for (const int vertex : joined) places_[vertex] = *place;
    for (const int edge : edges) {
      const Side& side = *GetSide(edge);
      const bool takesEnds = side.isChanged && (side.roundsCorner || side.goesAlong);
      for (const int end : takesEnds ? kernel_.EdgeGetVertices(edge) : Edges()) {
        if (known.insert(end).second) corners.push_back(end);
      }
      const bool isThere =
          side.isFreeForm ? (side.change.GetChange() & kNewCurve) ||
                                ArePositionsCoincident(Move(side.change, kernel_.VertexGetPosition(corner)), *place)
                          : LiesOn(side.after, *place);
      if (isThere) continue;
      if (!side.canGiveWay && !side.roundsCorner) return false;
      following.insert(edge);
    }
  }
  for (const auto& [edge, side] : sides_) {
    const bool hasGone = side->roundsCorner && side->isChanged && HasNoLength(edge);
    if (hasGone || ((side->canGiveWay || side->roundsCorner) && RunsRound(edge))) following.insert(edge);
  }
  return true;
}

// Arcs that cannot round their corners any more become plain ones, and lines that follow turn so that the arcs at their
// ends can go with them. False when there is nothing to change.
bool WireCorners::ChangeRoundCorners(const std::set<int>& following) {
  bool isAny = false;
  for (const int edge : following) {
    if (GetSide(edge)->isFreeForm) continue;  // it bends
    const bool isRound = GetSide(edge)->roundsCorner;
    const int arc = isRound ? edge : FindArcBeside(edge);
    if (!arc) continue;
    isAny = true;
    if (isRound || turned_.contains(edge) || !TurnTowardsRoundCorners(edge)) plainArcs_.insert(arc);
  }
  return isAny;
}

std::set<int> WireCorners::CollectCorners() const {
  std::set<int> corners;
  for (const QORBody& body : changes_.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes_.entities.GetBodyChanges(body)) {
      if (!change.GetChange() || !interaction_->IsProfileEntity(entity)) continue;
      if (kernel_.EntityIsVertex(entity)) corners.insert(entity);
      if (!kernel_.EntityIsEdge(entity)) continue;
      const Edges ends = kernel_.EdgeGetVertices(entity);
      corners.insert(ends.begin(), ends.end());
    }
  }
  for (const auto& [edge, change] : turned_) {
    const Edges ends = kernel_.EdgeGetVertices(edge);
    corners.insert(ends.begin(), ends.end());
  }
  corners.erase(0);
  return corners;
}

// Edges without length join vertices to one corner.
WireCorners::Edges WireCorners::GetCornerEdges(int corner, std::set<int>& joined) {
  Edges edges;
  if (!corner || !joined.insert(corner).second) return edges;
  for (const int edge : kernel_.VertexGetOrientedEdges(corner)) {
    if (!kernel_.EdgeGetZeroLengthPoint(edge)) {
      edges.push_back(edge);
      continue;
    }
    points_.insert(edge);
    for (const int end : kernel_.EdgeGetVertices(edge)) {
      const Edges others = GetCornerEdges(end, joined);
      edges.insert(edges.end(), others.begin(), others.end());
    }
  }
  return edges;
}

// Edges.

const WireCorners::Side* WireCorners::GetSide(int edge) {
  const auto [known, isNew] = sides_.try_emplace(edge);
  if (!isNew) return &*known->second;
  Side side;
  side.before = side.after = GeometryData({edge, nullptr});
  const EntityClass shape = kernel_.EntityGetGeometryClass(edge);
  side.isFreeForm = shape == EntityClass::Bcurve || shape == EntityClass::Conic;
  side.isChanged = changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &side.change) &&
                   side.change.GetChange();
  if (side.change.GetChange() & GeometryChangeForUpdate::ArcFlipped) TurnOver(edge, side);
  const int ownKind = side.isFreeForm          ? kNewCurve
                      : IsEllipse(side.before) ? kNewRadii
                                               : GeometryChangeForUpdate::RadiusChanged;
  const bool isKnown = side.isFreeForm || IsLine(side.before) || IsRound(side.before);
  if (!isKnown || (side.change.GetChange() & ~(GeometryChangeForUpdate::Moved | ownKind)) ||
      kernel_.EdgeGetZeroLengthPoint(edge) || IsTiedToOthers(edge, side.roundsCorner)) {
    sides_.erase(known);
    return nullptr;
  }
  if (const auto turned = turned_.find(edge); turned != turned_.end()) {
    side.change = turned->second;
    side.isChanged = true;
  }
  if (side.isChanged && !side.isFreeForm) {
    side.after = side.before.ApplyGeometryChange(side.change.GetChange(), side.change.GetTransform(),
                                                 side.change.GetRadius(), side.change.GetRadiusMinor());
  }
  FindWhatHolds(edge, side);
  const bool isResized = side.change.GetChange() & GeometryChangeForUpdate::RadiusChanged;
  if (isResized && (side.keepsRadius || !side.canGiveWay)) side.roundsCorner = false;  // by its relation, or a drag
  if (!side.canGiveWay && (!side.isChanged || IsDragged(edge))) side.roundsCorner = false;  // something holds it there
  known->second = side;
  if (side.Follows() && !side.isFreeForm && IsLine(side.before)) TurnBetweenArcs(edge, *known->second);
  if (side.roundsCorner && !RoundCorner(edge, *known->second)) known->second->roundsCorner = false;
  if (side.canGiveWay && !isResized && !known->second->roundsCorner && IsRound(side.before)) {
    GoAlong(edge, *known->second);
    if (known->second->Follows() && !side.keepsRadius && IsCircle(side.before)) FitIn(edge, *known->second);
  }
  const bool isSolved = side.isChanged && known->second->canGiveWay && !known->second->goesAlong;
  if (isSolved && !known->second->roundsCorner && !side.keepsRadius && IsCircle(side.before)) {
    TouchAgain(edge, *known->second);
  }
  return &*known->second;
}

// By half a turn about a line through its centre, along that between its ends.
void WireCorners::TurnOver(int edge, Side& side) const {
  const auto corners = GetCorners(edge);
  const Vec along = kernel_.VertexGetPosition(corners[1]) - kernel_.VertexGetPosition(corners[0]);
  const Vec centre = side.before.GetPosition();
  Rot half;
  half.SetFromAxisSinCos(Dir(along), 0, -1);
  side.change.SetTransform(Xform(Xform(side.change.GetTransform()), Xform(half, centre - half * centre)));
  side.change.SetChange(side.change.GetChange() & ~GeometryChangeForUpdate::ArcFlipped);
  side.isTurnedOver = true;
}

// A line between two arcs that it runs smoothly into touches both again where they have gone, on the same side as
// before when one looks from arc to arc.
void WireCorners::TurnBetweenArcs(int edge, Side& side) {
  Vec from[2], before[2], after[2];  // its ends, and the centres
  bool isAnyMoved = false;
  const auto corners = GetCorners(edge);
  for (int i = 0; i < 2; ++i) {
    const Edges others = corners[i] ? kernel_.VertexGetOtherEdges(edge, corners[i]) : Edges();
    const Side* const arc = others.size() == 1 ? GetSide(others[0]) : nullptr;
    from[i] = kernel_.VertexGetPosition(corners[i]);
    if (!arc || arc->isFreeForm || !IsCircle(arc->before) || arc->roundsCorner ||
        (arc->change.GetChange() & GeometryChangeForUpdate::RadiusChanged) ||
        !IsSmooth(GetCrossing(side.before, arc->before, from[i]))) {
      return;
    }
    before[i] = arc->before.GetPosition();
    after[i] = arc->after.GetPosition();
    isAnyMoved |= arc->isChanged;
  }
  if (!isAnyMoved) return;
  const Vec out = Vec(Dir(from[0] - before[0])), oldWay = before[1] - before[0], way = after[1] - after[0];
  const double radii[] = {DotProduct(from[0] - before[0], out), DotProduct(from[1] - before[1], out)};
  const double sine = (radii[0] - radii[1]) / way.Length();
  const Vec across = CrossProduct(CrossProduct(oldWay, out), way);
  if (!(std::abs(sine) < 1) || IsZeroLengthVec(across)) return;
  const Vec newOut = sine * Vec(Dir(way)) + std::sqrt(1 - sine * sine) * Vec(Dir(across));
  const Vec to[] = {after[0] + radii[0] * newOut, after[1] + radii[1] * newOut};
  if (ArePositionsCoincident(to[0], from[0]) && ArePositionsCoincident(to[1], from[1])) return;
  side.change = TurnLine(from, to);
  side.isChanged = side.goesAlong = true;
  side.canGiveWay = false;
  side.after = side.before.Transform(Xform(side.change.GetTransform()));
}

// The lines between which an arc runs, as long as both keep their directions; else none.
std::vector<WireCorners::LineBeside> WireCorners::GetLinesBeside(int edge) {
  std::vector<LineBeside> lines;
  for (const int corner : kernel_.EdgeGetVertices(edge)) {
    const Edges others = corner ? kernel_.VertexGetOtherEdges(edge, corner) : Edges();
    const Side* const line = others.size() == 1 ? GetSide(others[0]) : nullptr;
    if (!line || line->isFreeForm || !IsLine(line->before) ||
        !AreDirsParallel(line->before.GetDirection(), line->after.GetDirection())) {
      return {};
    }
    lines.push_back({line, others[0], corner, kernel_.VertexGetPosition(corner)});
  }
  return lines.size() == 2 ? lines : std::vector<LineBeside>();
}

// As it is, with another radius where one is given.
void WireCorners::Shift(Side& side, const Vec& way, double radius) const {
  const double change = radius > 0 ? radius - side.before.GetRadius() : 0;
  side.isChanged = true;
  side.canGiveWay = false;
  side.change = {};
  side.change.SetChange(GeometryChangeForUpdate::Moved);
  side.change.SetTransform(Xform(Rot(), way));
  side.after = side.before.Transform(Xform(Rot(), way));
  if (IsZeroLinear(change)) return;
  side.change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged);
  side.change.SetRadius(change);
  side.after.SetRadius(radius);
}

// An arc between two lines that shift alike goes with them, or with the end that is dragged. Its corners would slip
// along it, and not come back. Lines that taper have moved apart, unless their other ends went one way.
void WireCorners::GoAlong(int edge, Side& side) {
  const std::vector<LineBeside> lines = GetLinesBeside(edge);
  if (lines.empty() || lines[0].edge == lines[1].edge) return;  // one chord cuts the arc elsewhere
  std::vector<Vec> across, behind;                              // the ways of the lines, and of their other ends
  std::optional<Vec> dragged;
  for (const auto& [line, beside, corner, joint] : lines) {
    if (!line->isChanged || IsPlacedByRelations(corner, {edge, beside})) return;
    const auto way = [&](int end) {
      const Vec old = kernel_.VertexGetPosition(end);
      return AskSolver(end).value_or(Move(line->change, old)) - old;
    };
    across.push_back(Project(line->after, joint) - joint);
    const auto ends = GetCorners(beside);
    behind.push_back(way(ends[ends[0] == corner ? 1 : 0]));
    if (IsDragged(corner)) dragged = way(corner);
  }
  const bool shiftAlike = ArePositionsCoincident(across[0], across[1]);
  if (!shiftAlike && (dragged || !ArePositionsCoincident(behind[0], behind[1]))) return;
  const Vec shift = !shiftAlike ? behind[0] : dragged.value_or(across[0]);
  if (IsZeroLengthVec(shift)) return;
  Shift(side, shift);
  side.goesAlong = true;
}

// An arc that runs smoothly between two lines touches them again where they have shifted, its centre as near as can be.
// Where the solver has moved an end, it has seen to that.
void WireCorners::FitIn(int edge, Side& side) {
  const std::vector<LineBeside> lines = GetLinesBeside(edge);
  const Vec centre = side.before.GetPosition();
  Vec towards[2];  // from the lines to the centre
  double away[2];
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const auto& [line, beside, corner, joint] = lines[i];
    if (!ArePositionsCoincident(AskSolver(corner).value_or(joint), joint) ||
        !IsSmooth(GetCrossing(line->before, side.before, joint))) {
      return;
    }
    towards[i] = Vec(Dir(centre - joint));
    away[i] = DotProduct(centre - line->after.GetPosition(), towards[i]);
  }
  const Vec across = towards[0] - towards[1];
  if (lines.empty() || IsZeroLengthVec(across)) return;
  const Vec shift = across * ((away[1] - away[0]) / across.SquaredLength());
  const double radius = away[0] + DotProduct(shift, towards[0]);
  if (radius < LinearTolerance || (IsZeroLengthVec(shift) && IsEqualLinear(radius, side.before.GetRadius()))) return;
  Shift(side, shift, radius);
  side.goesAlong = true;
}

// The solver has kept the arc smooth only with the line that is dragged, or where its joint is. It touches the other
// one again, which stays, and goes on from where the end of the first has come to.
void WireCorners::TouchAgain(int edge, Side& side) {
  const std::vector<LineBeside> lines = GetLinesBeside(edge);
  const bool isJointDragged = !lines.empty() && IsDragged(lines[0].corner) != IsDragged(lines[1].corner);
  const Vec centre = side.before.GetPosition();
  std::optional<Vec> end, other;  // on the one line, and on the other
  Vec towards, otherWay;          // from them to the centre
  for (const auto& [line, beside, corner, joint] : lines) {
    if ((line->isChanged && isJointDragged) || IsPlacedByRelations(corner, {edge, beside}) ||
        !IsSmooth(GetCrossing(line->before, side.before, joint))) {
      return;
    }
    const bool isLed = line->isChanged || IsDragged(corner);
    (isLed ? towards : otherWay) = Vec(Dir(centre - joint));
    if (isLed) {
      end = AskSolver(corner);
    } else if (line->canGiveWay) {
      other = joint;
    }
  }
  if (!end || !other) return;
  const double radius = DotProduct(*end - *other, otherWay) / (1 - DotProduct(towards, otherWay));
  if (radius < LinearTolerance) return;
  Shift(side, *end + radius * towards - centre, radius);
  side.goesAlong = true;
}

// By more than its corners, or the round corner that it makes.
bool WireCorners::IsTiedToOthers(int edge, bool& roundsCorner) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const auto keepsDistance = [this](const Reference* head) {
    const int entity = head ? head->GetEntityTag() : 0;
    return !edit_.connections.GetDependentObjectsOfType(entity, ConfigureConnectionTypeOffsetRelation).empty();
  };
  const auto hasOthers = [&](const EquivalenceClass* alike) {
    return alike->GetAllReferences().size() > 1 || keepsDistance(alike->GetHeadReference());
  };
  if (!kernel_.EntityGetOffsetEntities(edge).empty() ||
      (reference && std::ranges::any_of(reference->GetEquivalenceClasses(), hasOthers))) {
    return true;
  }
  const ReblendChainArray& blends = edit_.connections.GetReblendChainArray();
  const ReblendChain* const own = blends.ContainsTagAsBlend(edge);
  const bool keepsRadius = own ? IsEqualLinear(own->GetRadius(), GeometryData({edge, nullptr}).GetRadius())
                               : FindRoundCorner(edge).has_value();
  roundsCorner = keepsRadius && !interaction_->BlendIsSharp(edge) && !plainArcs_.contains(edge);
  return std::ranges::any_of(edit_.connections.GetDependentObjects(edge), [&](const ConfigureConnection* connection) {
    const ConfigureConnectionType type = connection->GetConfigureConnectionType();
    return type != ConfigureConnectionTypeDependentBlend && type != ConfigureConnectionTypeIdenticalEC &&
           type != ConfigureConnectionTypeScaledEdge && type != ConfigureConnectionTypeFacePatternMasterDependency &&
           !(keepsRadius && type == ConfigureConnectionTypeBlendChain);
  });
}

// The arc keeps its radius, and lies as far beside both neighbours as before. Of two such arcs that run into each other
// the one beside the change moves.
bool WireCorners::RoundCorner(int edge, Side& side) {
  const Vec centre = side.before.GetPosition();
  const auto corners = GetCorners(edge);
  int others[2] = {};
  for (int i = 0; i < 2; ++i) {
    const Edges beside = corners[i] ? kernel_.VertexGetOtherEdges(edge, corners[i]) : Edges();
    if (beside.size() != 1) return false;
    others[i] = beside[0];
  }
  // Beside another one that only follows it stays where the solver has it.
  if (side.isChanged && (FindBeyondArc(edge, others[0]) || FindBeyondArc(edge, others[1]))) return false;
  const Side* neighbours[2] = {};
  Side still;
  for (int i = 0; i < 2; ++i) {
    const int beyond = FindBeyondArc(edge, others[i]);
    if (!beyond || FindBeyondArc(edge, others[1 - i])) continue;
    if (!IsSolved(beyond)) {
      still.before = still.after = GeometryData({others[i], nullptr});
      neighbours[i] = &still;
    } else if (!IsSolved(others[1 - i])) {
      side.canGiveWay = false;
      return true;
    }
  }
  for (int i = 0; i < 2; ++i) {
    if (neighbours[i]) continue;
    neighbours[i] = GetSide(others[i]);
    if (!neighbours[i] || neighbours[i]->roundsCorner || (neighbours[i]->isFreeForm && !neighbours[i]->Follows())) {
      return false;
    }
  }
  const std::optional<Vec> place = FindCentre(side, neighbours, corners);
  if (!place) return false;
  Shift(side, *place - centre);
  side.isChanged = !ArePositionsCoincident(*place, centre);
  if (!side.isChanged) side.change = {};
  return true;
}

// Of an arc that keeps its radius between two edges. A free curve goes along with the other one.
std::optional<Vec> WireCorners::FindCentre(const Side& arc, const Side* const (&neighbours)[2],
                                           const std::array<int, 2>& corners) const {
  const Vec centre = arc.before.GetPosition();
  if (neighbours[0]->isFreeForm || neighbours[1]->isFreeForm) {
    const int led = neighbours[0]->isFreeForm ? 1 : 0;
    if (neighbours[led]->isFreeForm) return std::nullopt;
    const Vec joint = kernel_.VertexGetPosition(corners[led]);
    return centre + Project(neighbours[led]->after, joint) - joint;
  }
  // The curve on which the centre lies then; for an ellipse the line that touches that near the place.
  const auto beside = [&](int i, const GeometryData& curve, const Vec& place) {
    if (IsLine(curve)) return GeometryData::CreateLine(place, curve.GetDirection());
    if (IsEllipse(curve)) {
      const Vec touch = FindNearest(curve, place);
      return GeometryData::CreateLine(touch + arc.before.GetRadius() * Vec(Dir(place - touch)),
                                      Dir(GetTangent(curve, touch)));
    }
    const GeometryData& old = neighbours[i]->before;
    const double far = (centre - old.GetPosition()).Length() - old.GetRadius();
    return GeometryData::CreateCircle(curve.GetPosition(), curve.GetDirection(), curve.GetRadius() + far);
  };
  const Vec crossing =
      GetCrossing(beside(0, neighbours[0]->before, centre), beside(1, neighbours[1]->before, centre), centre);
  Vec near[] = {Move(neighbours[0]->change, centre), Move(neighbours[1]->change, centre)};
  std::optional<Vec> place;
  constexpr int kSteps = 12;  // each doubles the digits beside an ellipse; else the first one is there
  for (int step = 0; step < kSteps; ++step) {
    const std::optional<Vec> next = FindMeeting(beside(0, neighbours[0]->after, near[0]),
                                                beside(1, neighbours[1]->after, near[1]), crossing, centre);
    if (!next || (place && ArePositionsCoincident(*next, *place))) return next;
    place = next;
    near[0] = near[1] = *next;
  }
  return std::nullopt;
}

// The edge behind an arc that follows as well; 0 beside any other one.
int WireCorners::FindBeyondArc(int edge, int arc) const {
  const std::optional<SmoothArc> round = FindRoundCorner(arc);
  if (!round || plainArcs_.contains(arc) || IsSolved(arc)) return 0;
  return round->sides[round->sides[0] == edge ? 1 : 0];
}

bool WireCorners::IsSolved(int edge) const {
  GeometryChangeForUpdate change;
  return turned_.contains(edge) ||
         (changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &change) &&
          change.GetChange());
}

int WireCorners::FindArcBeside(int edge) {
  for (const int other : kernel_.EdgeGetAdjacentEdges(edge)) {
    const Side* const side = GetSide(other);
    if (side && side->roundsCorner) return other;
  }
  return 0;
}

// Not where the arc begins, but to where the line would meet the edge behind it: the arc comes after it. False when it
// is no line, or would meet nothing.
bool WireCorners::TurnTowardsRoundCorners(int edge) {
  const Side& side = *GetSide(edge);
  if (!IsLine(side.before)) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  const auto corners = GetCorners(edge);
  for (int i = 0; i < 2; ++i) {
    for (const int arc : kernel_.VertexGetOtherEdges(edge, corners[i])) {
      if (!GetSide(arc) || !GetSide(arc)->roundsCorner) continue;
      const auto joints = GetCorners(arc);
      const Edges others = kernel_.VertexGetOtherEdges(arc, joints[joints[0] == corners[i] ? 1 : 0]);
      if (others.empty()) return false;
      const Side& behind = *GetSide(others.front());
      const std::vector<Vec> meetings =
          IsLine(behind.before) ? Intersect(side.before, behind.before) : std::vector<Vec>();
      if (meetings.empty()) return false;
      from[i] = meetings.front();
      to[i] = Move(behind.change, from[i]);
    }
  }
  if (ArePositionsCoincident(from[0], from[1]) || ArePositionsCoincident(to[0], to[1])) return false;
  turned_[edge] = TurnLine(from, to);
  return true;
}

// In the drawing itself or where an instance shows it.
bool WireCorners::IsDragged(int entity) const {
  std::vector<RefDefPair> seeds;
  operations_.GetSeedData(seeds);
  return std::ranges::count(seeds, entity, &RefDefPair::entity) > 0;
}

// All copies of it change alike then, unless a corner of one of them is dragged.
bool WireCorners::IsCopiedWithNeighbours(const Pattern& pattern, int edge) const {
  const int copy = pattern.GetOwnOccurrence(edge);
  const auto isInCopy = [&](int other) { return pattern.GetOwnOccurrence(other) == copy; };
  if (copy < 0 || !std::ranges::all_of(kernel_.EdgeGetAdjacentEdges(edge), isInCopy)) return false;
  std::vector<RefDefPair> seeds;
  operations_.GetSeedData(seeds);
  return std::ranges::none_of(seeds, [this](const RefDefPair& seed) { return kernel_.EntityIsVertex(seed.entity); });
}

// What is dragged goes just where it is taken. Rules that only the configure has made give way, and what is found about
// a conic, which the solver does not know.
void WireCorners::FindWhatHolds(int edge, Side& side) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  const bool isConic = kernel_.EntityGetGeometryClass(edge) == EntityClass::Conic;
  side.canGiveWay = !IsDragged(edge);
  const ConfigureOptions& options = *interaction_->GetConfigureOptions();
  side.keepsRadius = IsEllipse(side.before) ? options.GetLockEllipseRadius() || options.GetLockEllipseMinorRadius()
                                            : options.GetLockCircleRadius();
  if (!reference) return;
  for (const Object* const user : reference->GetUsingObjects()) {
    const auto* const relation = dynamic_cast<const Relation*>(user);
    const auto* const rule = dynamic_cast<const Rule*>(user);
    const auto* const rounded = dynamic_cast<const VirtualVertex*>(user);
    const auto* const pattern = dynamic_cast<const Pattern*>(user);
    const bool isRadius = relation && (relation->GetRelationType() == QOR::RelationTypeRadius ||
                                       relation->GetRelationType() == QOR::RelationTypeMinorRadius);
    if (isRadius) side.keepsRadius = true;
    const bool isFree =
        isRadius || (isConic && interaction_->GetNonPersistentObjectManager().IsFound(user)) ||
        (relation && side.isFreeForm && !isConic && IsAboutSmoothCorner(*relation, edge)) ||
        (rule && !rule->IsApplicationDefined()) ||
        (pattern && !side.isChanged && IsCopiedWithNeighbours(*pattern, edge)) ||
        (rounded && rounded->GetPointReference() && rounded->GetPointReference()->GetRelations().empty());
    if (!isFree) side.canGiveWay = false;
  }
}

// Whether a relation only has an edge run on smoothly into one beside it: a free curve can bend and do so.
bool WireCorners::IsAboutSmoothCorner(const Relation& relation, int edge) const {
  const QOR::RelationType type = relation.GetRelationType();
  if (type != QOR::RelationTypeTangent && type != QOR::RelationTypeEqualDirection) return false;
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int corner) {
    return corner && std::ranges::any_of(kernel_.VertexGetOtherEdges(edge, corner), [&](int other) {
             Dir own, beside;
             return std::ranges::count(relation.GetReferences(), other, &ReferenceBase::GetEntityTag) > 0 &&
                    kernel_.EdgeGetTangentAtVertex(edge, corner, own) &&
                    kernel_.EdgeGetTangentAtVertex(other, corner, beside) && AreDirsParallel(own, beside);
           });
  });
}

// Corners.

std::optional<Vec> WireCorners::PlaceCorner(int corner, const Edges& edges) {
  const Vec old = kernel_.VertexGetPosition(corner);
  const std::optional<Vec> known = AskSolver(corner);
  if (known && IsReached(corner, edges, *known) && !RunsAway(corner, edges, *known)) return known;
  int leading = 0;  // a free curve where there is one, as its end is the corner; else one that cannot give way
  for (const int edge : edges) {
    const Side& side = *GetSide(edge);
    if (!side.Follows() && (!leading || side.isFreeForm || (!side.canGiveWay && !GetSide(leading)->isFreeForm))) {
      leading = edge;
    }
  }
  if (!leading) return old;
  const Side& first = *GetSide(leading);
  const Vec moved = Move(first.change, old);
  if (first.isFreeForm) return moved;
  const Vec taken = Project(first.after, moved);  // an arc may have got another radius
  for (const int edge : edges) {
    const Side& second = *GetSide(edge);
    const bool isTurnedThere = turned_.contains(edge) && !first.roundsCorner;  // to just where the corner goes
    if (edge == leading || second.isFreeForm || isTurnedThere) continue;
    const Vec crossing = GetCrossing(first.before, second.before, old);
    const std::optional<Vec> meeting = FindMeeting(first.after, second.after, crossing, second.Follows() ? taken : old);
    const bool isNear = meeting && (IsSmooth(crossing) || Reaches(edge, leading, old, taken, *meeting));
    if (!second.canGiveWay || isNear) return meeting;
  }
  return taken;
}

// The solver may have kept a corner on one of its edges alone, or left it where a round corner was.
bool WireCorners::IsReached(int corner, const Edges& edges, const Vec& place) {
  const bool isHeld = IsDragged(corner) || IsPlacedByRelations(corner, edges);
  return std::ranges::all_of(edges, [&](int edge) {
    const Side& side = *GetSide(edge);
    return side.canGiveWay || (side.roundsCorner && isHeld) || side.isFreeForm || LiesOn(side.after, place);
  });
}

// Whether a relation asks for the corner itself, or for how long one of its edges is.
bool WireCorners::IsPlacedByRelations(int corner, const Edges& edges) const {
  const auto findRelations = [this](int entity) {
    const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
    return reference ? reference->GetRelations() : std::vector<Relation*>();
  };
  return !findRelations(corner).empty() || std::ranges::any_of(edges, [&](int edge) {
    return std::ranges::any_of(findRelations(edge), [](const Relation* relation) {
      const QOR::RelationType type = relation->GetRelationType();
      return Relation::IsLengthType(type) || type == QOR::RelationTypeMidPoint;
    });
  });
}

// The solver lets a corner slide along its edges however far that takes it. Where one of them can follow and nothing
// asks for the corner itself, it need not.
bool WireCorners::RunsAway(int corner, const Edges& edges, const Vec& place) {
  if (IsPlacedByRelations(corner, edges) || IsDragged(corner) ||
      std::ranges::none_of(edges, [this](int edge) { return GetSide(edge)->Follows(); })) {
    return false;
  }
  return (place - kernel_.VertexGetPosition(corner)).Length() > GetLength(edges);
}

double WireCorners::GetLength(const Edges& edges) const {
  double sum = 0;
  for (const int edge : edges) {
    double length = 0;
    if (kernel_.EdgeGetLength(edge, length)) sum += length;
  }
  return sum;
}

std::optional<Vec> WireCorners::AskSolver(int corner) const {
  GeometryChangeForUpdate change;
  if (changes_.entities.EntityHasAChange(interaction_->EntityGetParentBody(corner), corner, &change)) {
    return Move(change, kernel_.VertexGetPosition(corner));
  }
  Geometry* const node = solver_->FindGeometry({corner, nullptr}, false);
  if (!node) return std::nullopt;
  update_.GetGeometryTransformFromSolver(node, &change);
  return Move(change, kernel_.VertexGetPosition(corner));
}

// Neither edge must turn round for that, nor the one that follows run far out of the drawing.
bool WireCorners::Reaches(int edge, int leading, const Vec& corner, const Vec& taken, const Vec& place) {
  if (!KeepsItsWay(edge, corner, place) || (IsRound(GetSide(leading)->before) && !KeepsItsWay(leading, corner, place)))
    return false;
  const Side& side = *GetSide(edge);
  const Vec along = Project(side.after, Move(side.change, corner));
  const double way = std::max((taken - corner).Length(), (along - corner).Length());
  if ((place - corner).Length() > kFarthest * way) return false;
  return IsRound(GetSide(edge)->before) || (place - taken).Length() <= GetLength({leading, edge});
}

bool WireCorners::KeepsItsWay(int edge, const Vec& corner, const Vec& place) {
  const Side& side = *GetSide(edge);
  Vec start, middle, end;
  if (!kernel_.EdgeGetStartMidEndPoints(edge, start, middle, end) || ArePositionsCoincident(start, end)) return true;
  const Vec& other = ArePositionsCoincident(start, corner) ? end : start;
  const Vec from = Move(side.change, corner), to = Move(side.change, other);
  if (IsLine(side.before)) return DotProduct(place - to, from - to) > -LinearTolerance;
  const double half = GetAngle(side.before, other, middle), way = GetAngle(side.after, from, place);
  const double grown = 2 * std::abs(half) + (half < 0 ? -way : way);
  return grown > 0 && grown < 2 * std::numbers::pi;
}

// The ends of a line.
bool WireCorners::HavePassedEachOther(int edge) {
  const Side& side = *GetSide(edge);
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  return DotProduct(to[1] - to[0], Move(side.change, from[1]) - Move(side.change, from[0])) < 0;
}

// By an open end that a relation has taken past its other end. Who drags it there by hand, or lays it on something,
// means it.
bool WireCorners::IsTurnedByItsEnd(int edge) {
  if (GetSide(edge)->isFreeForm || !IsLine(GetSide(edge)->before) || !HavePassedEachOther(edge)) return false;
  const bool isRelationDriven = !operations_.GetRelationsToChange().empty();
  return std::ranges::any_of(kernel_.EdgeGetVertices(edge), [&](int corner) {
    const auto place = places_.find(corner);
    return place != places_.end() && !ArePositionsCoincident(place->second, kernel_.VertexGetPosition(corner)) &&
           kernel_.VertexGetSingleOpenEdge(corner) && IsPlacedByRelations(corner, {edge}) &&
           (isRelationDriven || !IsDragged(corner));
  });
}

// A line whose ends have passed each other runs back on the arc that it ran smoothly into, and so does an arc on the
// line when it has come to the other side of it.
bool WireCorners::LeavesSpike(int edge) {
  const Side& side = *GetSide(edge);
  if (side.isFreeForm || !IsLine(side.before)) return false;
  const bool isTurned = HavePassedEachOther(edge);
  const auto getWayTo = [&](const Vec& centre) { return centre - Project(side.after, centre); };
  const Edges corners = kernel_.EdgeGetVertices(edge);
  return std::ranges::any_of(corners, [&](int corner) {
    return std::ranges::any_of(kernel_.VertexGetOtherEdges(edge, corner), [&](int other) {
      const Side* const arc = GetSide(other);
      const Vec joint = kernel_.VertexGetPosition(corner);
      if (!arc || arc->isFreeForm || !IsRound(arc->before)) return false;
      if (!IsSmooth(GetCrossing(side.before, arc->before, joint))) return false;
      const Vec before = getWayTo(Move(side.change, arc->before.GetPosition()));
      return isTurned || DotProduct(before, getWayTo(arc->after.GetPosition())) < 0;
    });
  });
}

// Nothing is left of a line, since the arcs at its ends have become one circle.
bool WireCorners::JoinsArcs(int edge) {
  if (GetSide(edge)->isFreeForm || !IsLine(GetSide(edge)->before) || !HasNoLength(edge)) return false;
  std::vector<GeometryData> arcs;
  for (const int other : kernel_.EdgeGetAdjacentEdges(edge)) {
    const Side* const side = GetSide(other);
    if (side && !side->isFreeForm && IsCircle(side->before)) arcs.push_back(side->after);
  }
  return arcs.size() == 2 && ArePositionsCoincident(arcs[0].GetPosition(), arcs[1].GetPosition()) &&
         IsEqualLinear(arcs[0].GetRadius(), arcs[1].GetRadius());
}

bool WireCorners::RunsRound(int edge) {
  const Side& side = *GetSide(edge);
  Vec from[2], to[2], start, middle, end;
  if (side.isFreeForm || !IsRound(side.before) || !kernel_.EdgeGetStartMidEndPoints(edge, start, middle, end) ||
      ArePositionsCoincident(start, end)) {
    return false;
  }
  GetEnds(edge, from, to);
  if (!ArePositionsCoincident(from[0], start)) std::swap(to[0], to[1]);
  const double before = 2 * GetAngle(side.before, start, middle);
  double after = GetAngle(side.after, to[0], to[1]);
  if (after < 0) after += 2 * std::numbers::pi;
  const double otherWay = 2 * std::numbers::pi - after;
  return std::abs(after - before) > std::abs(otherWay - before) + std::numbers::pi / 2;
}

// What follows.

bool WireCorners::HasNoLength(int edge) const {
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  return ArePositionsCoincident(from[0], from[1]) || ArePositionsCoincident(to[0], to[1]);
}

std::array<int, 2> WireCorners::GetCorners(int edge) const {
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
    to[i] = place == places_.end() ? from[i] : place->second;
  }
}

// A free curve keeps its height over the line between its ends.
bool WireCorners::Follow(int edge) {
  const Edges corners = kernel_.EdgeGetVertices(edge);
  if (corners.size() != 2 || !corners[0] || !corners[1]) return false;
  if (HasNoLength(edge)) return false;
  Vec from[2], to[2];
  GetEnds(edge, from, to);
  Side& side = *sides_[edge];
  side.change = {};
  if (const ConicDef conic(edge, &kernel_); conic.IsValid()) {
    Rot turn;
    const Dir axis(CrossProduct(conic.GetPoints()[1] - from[0], from[1] - from[0]));
    turn.SetRotationBetween(Dir(from[1] - from[0]), Dir(to[1] - to[0]), &axis);
    const double scale = (to[1] - to[0]).Length() / (from[1] - from[0]).Length();
    std::vector<Vec> points = conic.GetPoints();
    for (Vec& point : points) point = to[0] + scale * (turn * (point - from[0]));
    KeepSmooth(edge, conic.GetPoints()[1], points[1]);
    side.change.SetChange(GeometryChangeForUpdate::ConicChanged);
    side.change.SetSolvedConicData(points, conic.GetRho());
    return true;
  }
  if (side.isFreeForm) {
    side.change.SetChange(GeometryChangeForUpdate::BcurveChanged);
    for (int i = 0; i < 2; ++i) {
      side.change.SetBcurveEndEntityTransform(corners[i], to[i] - from[i]);
      if (const auto way = GetHeldWay(edge, corners[i], from[i], to[i])) {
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

// Where a free curve is to run on into the edge beside it, by a relation or as the host has that looked for. None when
// nothing asks for that.
std::optional<Dir> WireCorners::GetHeldWay(int curve, int corner, const Vec& from, const Vec& to) {
  const Reference* const reference = interaction_->FindInReferenceMap(curve, nullptr);
  const std::vector<Relation*> relations = reference ? reference->GetRelations() : std::vector<Relation*>();
  const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  const bool isFound = options.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased &&
                       options.IsRelationshipTypeDesired(QOR::GeometricFindRelationshipTypeTangentAtEdge);
  for (const int edge : kernel_.VertexGetOtherEdges(curve, corner)) {
    const bool isHeld = std::ranges::any_of(relations, [&](const Relation* relation) {
      return std::ranges::count(relation->GetReferences(), edge, &ReferenceBase::GetEntityTag) > 0 &&
             IsAboutSmoothCorner(*relation, curve);
    });
    const Side* const side = GetSide(edge);
    const bool isRounded = side && side->roundsCorner;
    if (!isHeld && !((isFound || isRounded) && FindSmoothNeighbour(curve, corner) == edge)) continue;
    const Vec way = side ? GetWays(edge, *side, from, to).second : Vec();
    Dir present;
    if (!way.IsZero()) return Dir(way);
    if (kernel_.EdgeGetTangentAtVertex(curve, corner, present)) return present;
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
      if (!side) continue;
      const std::pair<Vec, Vec> way = GetWays(edge, *side, from[i], to[i]);
      const Vec out = oldTip - from[i];
      if (way.first.IsZero() || way.second.IsZero() || !AreDirsParallel(Dir(way.first), Dir(out))) continue;
      ways[i] = DotProduct(way.first, out) > 0 ? Dir(way.second) : -Dir(way.second);
    }
  }
  Vec meeting, unused;
  if (!ways[0] || !ways[1]) {
    for (int i = 0; i < 2; ++i) {
      if (ways[i]) tip = to[i] + (tip - to[i]).Length() * *ways[i];
    }
  } else if (GetClosestPointsOfLines(to[0], *ways[0], to[1], *ways[1], &meeting, &unused) &&
             DotProduct(meeting - to[0], *ways[0]) > 0 && DotProduct(meeting - to[1], *ways[1]) > 0) {
    tip = meeting;
  }
}

// Where an edge leads at its end, before and after. Nowhere, when that is not known yet.
std::pair<Vec, Vec> WireCorners::GetWays(int edge, const Side& side, const Vec& from, const Vec& to) const {
  if (side.isFreeForm) return {};
  if (IsLine(side.before)) {
    Vec before[2], after[2];
    GetEnds(edge, before, after);
    return {before[1] - before[0], after[1] - after[0]};
  }
  if (side.Follows()) return {};
  return {GetTangent(side.before, from), GetTangent(side.after, to)};
}

// It keeps its angle, or its radius where that is held. An ellipse also keeps its axes.
bool WireCorners::FollowAsArc(Side& side, const Vec (&from)[2], const Vec (&to)[2]) const {
  if (IsEllipse(side.before)) {
    const Stretched plane(side.before);
    Side circle = side;
    circle.before = *plane.To(side.before);
    if (!FollowAsArc(circle, {plane.To(from[0]), plane.To(from[1])}, {plane.To(to[0]), plane.To(to[1])})) return false;
    const Vec centre = side.before.GetPosition();
    side.change.SetChange(circle.change.GetChange());
    side.change.SetTransform(Xform(Rot(), plane.From(Move(circle.change, centre)) - centre));
    if (circle.change.GetChange() & GeometryChangeForUpdate::RadiusChanged) {
      side.change.SetChange(GeometryChangeForUpdate::Moved | kNewRadii);
      side.change.SetRadius(circle.change.GetRadius());
      side.change.SetRadiusMinor(circle.change.GetRadius() * side.before.GetMinorRadius() / side.before.GetRadius());
    }
    return true;
  }
  if (side.keepsRadius && (to[1] - to[0]).Length() > 2 * side.before.GetRadius() + LinearTolerance) return false;
  side.change.SetChange(GeometryChangeForUpdate::Moved);
  const Vec before = from[1] - from[0], after = to[1] - to[0], oldCentre = side.before.GetPosition();
  const Dir axis = side.before.GetDirection();
  Rot turn;
  turn.SetRotationBetween(Dir(before), Dir(after), &axis);
  const double radius = side.before.GetRadius(), scale = after.Length() / before.Length();
  const Vec over = oldCentre - (from[0] + from[1]) / 2;  // from the middle of the chord
  double height = over.Length() * scale;
  if (side.keepsRadius) {
    height = std::sqrt(std::max(radius * radius - after.SquaredLength() / 4, 0.0));  // none over a half circle
  } else if (!IsZeroLinear(radius * (scale - 1))) {
    side.change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged);
    side.change.SetRadius(radius * (scale - 1));
  }
  const Vec aside = IsZeroLengthVec(over) ? CrossProduct(Vec(axis), before) : over;
  const Vec centre = (to[0] + to[1]) / 2 + turn * Vec(Dir(aside)) * height;
  side.change.SetTransform(Xform(turn, centre - turn * oldCentre));
  return true;
}

void WireCorners::AddChanges(const std::set<int>& following) {
  for (const int edge : following) {
    changes_.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(edge), edge, sides_[edge]->change);
    changes_.changedEdges.insert(edge);
  }
  for (const auto& [edge, side] : sides_) {
    if (side->isChanged) changes_.changedEdges.insert(edge);  // also the copies that a pattern has changed
  }
  for (const auto& [corner, place] : places_) {
    GeometryChangeForUpdate change;
    const Vec way = place - kernel_.VertexGetPosition(corner);
    if (way.Length() > kRounding) {
      change.SetChange(GeometryChangeForUpdate::Moved);
      change.SetTransform(Xform(Rot(), way));
    }
    changes_.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(corner), corner, change);
    if (!change.GetChange()) continue;
    change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::Collapsed);
    for (const int edge : kernel_.VertexGetOrientedEdges(corner)) {
      if (!points_.contains(edge)) continue;
      changes_.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(edge), edge, change);
      changes_.changedEdges.insert(edge);
    }
  }
}

}  // namespace VOVERAD019

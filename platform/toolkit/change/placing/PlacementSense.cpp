// Which way an edge runs on its new curve: along that or against it.
#include <algorithm>

#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Placement.h"

namespace toolkit {

using namespace kernel;

// A place of an edge, and the one on its new curve to which that has come; each with the way on from there.
struct Placement::Passage {
  struct {
    Vec3 place, way;
  } before, now;
};

// An edge goes on running as it did. What tells that on its new curve is asked in turn, the surest first. The last, the
// way that it ran, always answers: by chance where the curve crosses that, and between two parts of one plane.
Placement::Sense Placement::SenseOf(int index, const Curve& curve) const {
  constexpr double kSquare = 1e-3;  // cosine
  if (!edgesBefore_[index].curve) return {};
  if (const auto runsAlong = RunsAlongRing(index, curve)) return {*runsAlong};
  const std::vector<Passage> passages = PassagesOf(index, curve);
  if (const auto runsAlong = RunsWithPlanes(index, passages)) return {*runsAlong};
  if (const auto runsAlong = RunsWithFold(index, passages)) return {*runsAlong};
  const double cosine = CosineOfWays(index, passages);
  return {cosine > 0, IsWithinPlane(index) || std::abs(cosine) < kSquare};
}

// Where a fillet ends on a plane in an arc, it goes on round its ring the same way. Places that have followed say less:
// as a large plane tips, those of the small arcs at its far corners come to lie beside their rings.
std::optional<bool> Placement::RunsAlongRing(int index, const Curve& curve) const {
  const Net::Edge& old = edgesBefore_[index];
  if (IsNew(index) || IsLone(index) || old.start == old.end || !WasSmooth(index)) return std::nullopt;
  if (around_.sides[index] != aroundBefore_.sides[index]) return std::nullopt;  // it may have ended elsewhere
  if (!old.curve->Parameters().periodic || !curve.Parameters().periodic) return std::nullopt;
  const auto runsRound = [](const Curve& ring, const Net::Face& face) {  // by the area within, seen from outside
    constexpr int kCount = 8;
    const Range range = ring.Parameters();
    const Vec3 first = ring.Point(range.low);
    const auto from = [&](int i) { return ring.Point(range.low + range.Length() * i / kCount) - first; };
    Vec3 area;
    for (int i = 1; i + 1 < kCount; ++i) area = area + Cross(from(i), from(i + 1));
    return Dot(area, OutwardAt(face, first)) > 0;
  };
  const auto [left, right] = around_.sides[index];
  for (const int face : {left, right}) {
    const Net::Face &was = before_.faces[face], &is = net_.faces[face];
    if (!As<Plane>(was.surface) || !As<Plane>(is.surface) || (motions_[face] && motions_[face]->Reflects())) continue;
    return (runsRound(*old.curve, was) == old.forward) == runsRound(curve, is);
  }
  return std::nullopt;
}

// Planes that turn about their edge take its way along, also where a ridge becomes a valley. Both must say the same.
std::optional<bool> Placement::RunsWithPlanes(int index, const std::vector<Passage>& passages) const {
  if (IsNew(index) || IsLone(index)) return std::nullopt;
  const auto [left, right] = around_.sides[index];
  if (!As<Plane>(net_.faces[left].surface) || !As<Plane>(net_.faces[right].surface)) return std::nullopt;
  for (const auto& [before, now] : passages) {
    const double byLeft = Dot(TurnedWith(left, before.way), now.way),
                 byRight = Dot(TurnedWith(right, before.way), now.way);
    if (byLeft * byRight > 0 && std::min(std::abs(byLeft), std::abs(byRight)) > 1 - kSmooth) return byLeft > 0;
  }
  return std::nullopt;
}

// Other faces keep their fold: an edge that ran along it still does, on closed curves too. Where it is steepest it is
// surest.
std::optional<bool> Placement::RunsWithFold(int index, const std::vector<Passage>& passages) const {
  constexpr double kSharp = 0.3;  // sine
  if (IsNew(index) || IsLone(index)) return std::nullopt;
  // Where an edge is told its curve, faces that are nearly smooth may fold the other way than before.
  const auto wish = guide_.edges.find(edgesBefore_[index].tag);
  double steepest = wish != guide_.edges.end() && wish->second.isMust ? kSharp : kSmooth;
  std::optional<bool> runsAlong;
  for (const auto& [before, now] : passages) {
    const Vec3 was = FoldAt(before_, aroundBefore_.sides[index], before.place),
               is = FoldAt(net_, around_.sides[index], now.place);
    const double sine = std::min(Length(was), Length(is));
    if (sine > steepest) steepest = sine, runsAlong = Dot(before.way, was) * Dot(now.way, is) > 0;
  }
  return runsAlong;
}

// Between the way that an edge ran, as its leading face took it along, and its new one.
double Placement::CosineOfWays(int index, const std::vector<Passage>& passages) const {
  constexpr double kClear = 0.1;  // nearer to a right angle another place may tell more
  const int leader = LeaderOf(around_.sides[index]);
  double clearest = 0;
  for (const Passage& passage : passages) {
    const double cosine = Dot(TurnedWith(leader, passage.before.way), passage.now.way);
    if (std::abs(cosine) > std::abs(clearest)) clearest = HasComeRound(index, passage) ? -cosine : cosine;
    if (std::abs(clearest) >= kClear) break;
  }
  return clearest;
}

// On a round that shrank much the nearest place lies across: there the outside looks back. A face that stands square to
// the old one tells nothing.
bool Placement::HasComeRound(int index, const Passage& passage) const {
  const int leader = LeaderOf(around_.sides[index]);
  const auto looksBack = [](const Vec3& was, const Vec3& is) { return Dot(was, is) < -kSmooth; };
  if (!IsNew(index) && IsLone(index) && leader < std::ssize(before_.faces))
    return looksBack(OutwardAt(before_.faces[leader], passage.before.place),
                     OutwardAt(net_.faces[leader], passage.now.place));
  const int left = around_.sides[index].left;
  if (left < 0 || !WasSmooth(index)) return false;
  // Where faces go over into each other they have one normal, which turns with what the round one rests on.
  const int beneath = around_.sides[index].Other(leader);
  const Vec3 was = OutwardAt(before_.faces[aroundBefore_.sides[index].left], passage.before.place);
  return looksBack(TurnedWith(beneath, was), OutwardAt(net_.faces[left], passage.now.place));
}

// A direction as a face took it along.
Vec3 Placement::TurnedWith(int face, const Vec3& direction) const {
  return IsChanged(face) && motions_[face] ? motions_[face]->Direction(direction) : direction;
}

// Of an edge that has come anew, or bounds a single face, the middle alone is asked.
std::vector<Placement::Passage> Placement::PassagesOf(int index, const Curve& curve) const {
  const Net::Edge& old = edgesBefore_[index];
  const Course course = CourseOf(around_.sides[index]);
  const bool wasSmooth = WasSmooth(index);
  std::vector<Passage> passages;
  for (const double share : {0.5, 0.2, 0.8}) {
    const double t = IntervalOf(old).At(share);
    const Vec3 p = old.curve->Point(t), followed = OntoStill(index, course.Follow(p));
    const double at = wasSmooth ? NearestOn(curve, followed, LeaderOf(around_.sides[index])) : curve.Nearest(followed);
    passages.push_back({{p, (old.forward ? 1 : -1) * old.curve->Tangent(t)}, {curve.Point(at), curve.Tangent(at)}});
    if (IsNew(index) || IsLone(index)) break;
  }
  return passages;
}

// A curve may pass a place equally near on both sides of it: then where the face was.
double Placement::NearestOn(const Curve& curve, const Vec3& p, int face) const {
  constexpr double kOnIt = 100 * kLinear;  // no other place is as near
  constexpr double kGrowth = 1.4;          // of a step, which begins as half the distance
  constexpr double kEqual = 1e-4;          // of the distance
  const double at = curve.Nearest(p);
  Vec3 d[2];
  curve.Evaluate(at, 1, d);
  const Range range = curve.Parameters();
  const double distance = Distance(p, d[0]);
  if (As<Line>(curve) || distance < kOnIt) return at;
  for (const double side : {-1.0, 1.0}) {
    // The curve goes away from there, comes nearer again, and leaves for good.
    const double end = range.periodic ? range.Length() / 2 : side > 0 ? range.high - at : at - range.low;
    double step = distance / 2 / Length(d[1]), farthest = 0, here = 0, last = distance;
    bool comesNearer = false;
    for (bool leaves = false; here < end && !leaves; step *= kGrowth) {
      const double next = std::min(end, here + step), now = Distance(p, curve.Point(at + side * next));
      leaves = comesNearer && now > last;
      if (!comesNearer && now < last) comesNearer = true, farthest = here;
      here = next, last = now;
    }
    if (!comesNearer) continue;
    const double low = at + side * farthest, high = at + side * here;
    const Vec3 there = curve.Point(curve.Nearest(p, {std::min(low, high), std::max(low, high)}));
    if (Distance(p, there) > distance * (1 + kEqual)) continue;
    if (AwayFrom(face, there) < AwayFrom(face, d[0]) - kLinear) return curve.Nearest(there);
  }
  return at;
}

}  // namespace toolkit

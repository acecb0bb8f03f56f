/*
 * Decides whether two geometries touch tangentially, and where. CheckTangent passes pairs that are
 * not curves to the relation query and looks for curve contacts itself: in closed form for lines
 * and circles, through kernel intersections and a further tangent search for the rest. Each curve
 * contact then goes through IsTangentContactValid, because a curve reaches further than the edge
 * that lies on it. So two answers come out, one for the geometries alone and one for the entities
 * that carry them.
 */
#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/RelationQuery.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

bool IsCurve(const GeometryData& data) { return IsCurveGeometryType(data.GetType()); }
bool IsLine(const GeometryData& data) { return data.GetType() == QOR::GeometricFindGeometryTypeLine; }
bool IsCircle(const GeometryData& data) { return data.GetType() == QOR::GeometricFindGeometryTypeCircle; }
bool IsOffsetCurve(const GeometryData& data) { return data.GetType() == QOR::GeometricFindGeometryTypeOffsetCurve; }

// The line touches where the foot of the centre is one radius away, within the linear tolerance. A
// circle of radius 5 about the origin and the line y = 5 give the foot (0, 5). The plane is tested
// first, since a line out of the circle's plane can have its foot at that distance without
// touching.
std::optional<Vec> FindContactOfLineAndCircle(const GeometryData& line, const GeometryData& circle) {
  const Vec& centre = circle.GetPosition();
  if (!IsLineInPlane(line.GetPosition(), line.GetDirection(), centre, circle.GetDirection())) return {};
  const Vec foot = ProjectPointOnLine(centre, line.GetPosition(), line.GetDirection());
  if (!IsEqualLinear(DistanceBetweenPoints(foot, centre), circle.GetRadius())) return {};
  return foot;
}

// Centres as far apart as the sum of the radii mean contact from outside, as far as their
// difference contact from inside. Radii 3 and 2 at distance 5 put it 3/5 of the way from a to b;
// radii 5 and 2 at distance 3 put it 5/3 of the way, 2 beyond the centre of b.
std::optional<Vec> FindContactOfCircles(const GeometryData& a, const GeometryData& b) {
  const double distance = DistanceBetweenPoints(a.GetPosition(), b.GetPosition());
  // Concentric circles leave here, which also keeps the division by the distance from meeting a
  // zero.
  if (!AreGeometriesCoplanar(a, b) || IsZeroLinear(distance)) return {};
  const bool isOutside = IsEqualLinear(distance, a.GetRadius() + b.GetRadius());
  if (!isOutside && !IsEqualLinear(distance, std::abs(a.GetRadius() - b.GetRadius()))) return {};
  // From inside they touch where the line of centres leaves the larger one.
  const bool isSecondLarger = !isOutside && a.GetRadius() <= b.GetRadius();
  const GeometryData& from = isSecondLarger ? b : a;
  const GeometryData& to = isSecondLarger ? a : b;
  return from.GetPosition() + (to.GetPosition() - from.GetPosition()) * (from.GetRadius() / distance);
}

// A curve where another part has it: the kernel's own, or a moved copy for as long as this lives.
class CurveInPart {
 public:
  // A curve already in part is used as it is. Otherwise a copy is moved by its own placement
  // combined with the inverse of part's, or by its own alone when part is null. Get returns 0 if
  // there is no curve or if copying or moving it fails.
  CurveInPart(const GeometryData& data, const Instance* part)
      : curve_(kernel_.EntityGetGeometry(data.GetRefDefPair().entity)) {
    const Instance* const own = data.GetRefDefPair().instance;
    if (own == part || !curve_) return;
    const Xform place = own ? own->GetXform() : Xform();
    const KernelTag move = kernel_.TransfCreate(part ? Xform(part->GetXform().Inverse(), place) : place);
    curve_ = copy_ = kernel_.GeometryCopy(curve_);
    // A copy that could not be moved stays in copy_, so the destructor still deletes it.
    if (copy_ && !kernel_.GeometryTransform(copy_, move)) curve_ = 0;
    kernel_.EntityDelete(move);
  }
  ~CurveInPart() {
    if (copy_) AnswerScope::TidyUp([this] { kernel_.EntityDelete(copy_); });
  }
  // Two objects with the same copy_ would delete it twice.
  CurveInPart(const CurveInPart&) = delete;
  CurveInPart& operator=(const CurveInPart&) = delete;

  KernelTag Get() const { return curve_; }

 private:
  // Must stay declared before curve_, whose initializer already calls it.
  BXUtils kernel_;
  KernelTag curve_ = 0;
  KernelTag copy_ = 0;
};

// Contacts that the kernel is sure of, and places where there may be one.
struct KernelContacts {
  std::vector<Vec> found;
  std::vector<Vec> firstCandidates;
  std::vector<Vec> secondCandidates;
};

// A line has no ends, but it is only searched within an interval: as far as it runs beside the other curve.
std::optional<Interval> FindStretchBeside(KernelTag line, KernelTag curve) {
  BXUtils kernel;
  NonAlignedBox box;
  double middle = 0;
  if (!kernel.EntityIsClass(line, EntityClass::Line) || !kernel.CurveFindNonAlignedBox(curve, nullptr, box) ||
      !kernel.CurveGetClosestPosition(line, box.location, &middle)) {
    return {};
  }
  // The sum of the extents is never less than the box's diagonal: 4, 3 and 0 have a diagonal of 5
  // and reach 7 to either side. Adding it to a parameter needs a line whose parameter runs in
  // units of length.
  const double reach = box.extents[0] + box.extents[1] + box.extents[2];
  return Interval{middle - reach, middle + reach};
}

KernelContacts FindContactsOfCurves(KernelTag a, KernelTag b, bool withOffsetCurve) {
  BXUtils kernel;
  KernelContacts contacts;
  // Offset curves are not intersected; they yield candidates only, and found stays empty.
  if (withOffsetCurve) {
    std::vector<double> distances;
    kernel.GeometriesRangeLocal(a, b, &distances, &contacts.firstCandidates, &contacts.secondCandidates);
    return contacts;
  }
  std::vector<Vec> points;
  std::vector<double> parametersOfA, parametersOfB;
  const std::optional<Interval> ofA = FindStretchBeside(a, b), ofB = FindStretchBeside(b, a);
  kernel.CurvesIntersect(a, b, ofA ? &*ofA : nullptr, ofB ? &*ofB : nullptr, &points, &parametersOfA, &parametersOfB);
  for (std::size_t i = 0; i < points.size(); ++i) {
    const std::pair parameters(parametersOfA[i], parametersOfB[i]);
    if (kernel.CurvesAreTangentAtPosition({a, b}, points[i], &parameters)) {
      contacts.found.push_back(points[i]);
    } else {
      // A plain crossing is a starting guess on both curves, so it enters both lists at the same
      // index.
      contacts.firstCandidates.push_back(points[i]);
      contacts.secondCandidates.push_back(points[i]);
    }
  }
  return contacts;
}

}  // namespace

std::vector<Vec> GeometricFinder::FindTangentPointBetweenCurveGeometries(const GeometryData& a, const GeometryData& b) {
  const auto toList = [](const std::optional<Vec>& contact) {
    return contact ? std::vector<Vec>{*contact} : std::vector<Vec>();
  };
  if (IsLine(a) && IsLine(b)) return {};
  if (IsLine(a) && IsCircle(b)) return toList(FindContactOfLineAndCircle(a, b));
  if (IsCircle(a) && IsLine(b)) return toList(FindContactOfLineAndCircle(b, a));
  if (IsCircle(a) && IsCircle(b)) return toList(FindContactOfCircles(a, b));

  const Instance* const part = a.GetRefDefPair().instance;
  // The first curve is never a copy, as part is its own instance; the second is copied only if it
  // is placed otherwise.
  const CurveInPart first(a, part), second(b, part);
  if (!first.Get() || !second.Get()) return {};
  KernelContacts contacts = FindContactsOfCurves(first.Get(), second.Get(), IsOffsetCurve(a) || IsOffsetCurve(b));
  for (const Vec& refined : RelationQuery::FindTangentPositions(first.Get(), second.Get(), contacts.firstCandidates,
                                                                contacts.secondCandidates)) {
    // Several starts can lead to one contact, so positions already known are not listed again.
    const auto isSame = [&](const Vec& known) { return ArePositionsCoincident(known, refined); };
    if (std::ranges::none_of(contacts.found, isSame)) contacts.found.push_back(refined);
  }
  if (part)
    for (Vec& contact : contacts.found) contact = part->GetXform() * contact;
  return contacts.found;
}

// Shapes of two instances, or of two bodies, may touch anywhere; edges only where they are.
bool GeometricFinder::IsTangentContactValid(const GeometryData& a, const GeometryData& b, const Vec* contact,
                                            Vec* found) {
  const RefDefPair& first = a.GetRefDefPair();
  const RefDefPair& second = b.GetRefDefPair();
  // This and the next early return leave found unwritten; it is set only when an edge has been
  // checked.
  if (first.instance != second.instance) return true;
  BXUtils kernel;
  const bool isFirstEdge = kernel.EntityIsEdge(first.entity);
  const bool isSecondEdge = kernel.EntityIsEdge(second.entity);
  if (!isFirstEdge && !isSecondEdge) {
    const bool areTopology =
        kernel.EntityIsFaceEdgeOrVertex(first.entity) && kernel.EntityIsFaceEdgeOrVertex(second.entity);
    return !areTopology || !(GetBodyOfEntity(first.entity) == GetBodyOfEntity(second.entity));
  }

  // Declared outside the condition because contact may point into it until the end.
  std::vector<Vec> contacts;
  if (!contact) {
    contacts = FindTangentPointBetweenCurveGeometries(a, b);
    if (contacts.empty()) return false;
    contact = &contacts.front();
  }
  const GeometryData point = GeometryData::CreatePoint(*contact);
  const auto lies = [&](const GeometryData& edge) {
    const LiesOnFinder::LiesOnEdge place = GetLiesOnFinder().CheckLiesOnEdge(point, edge);
    // Two edges must both hold the point within their ends. When just one of the pair is an edge,
    // a place that names an entity is enough.
    return place.isWithinEdge || (isFirstEdge != isSecondEdge && place.entity);
  };
  if ((isFirstEdge && !lies(a)) || (isSecondEdge && !lies(b))) return false;
  if (found) *found = *contact;
  return true;
}

bool GeometricFinder::CheckTangent(const GeometryData& a, const GeometryData& b, bool& areGeometriesTangent,
                                   std::vector<Vec>* contacts) {
  areGeometriesTangent = false;
  if (a.GetRefDefPair() == b.GetRefDefPair() || IsCurve(a) != IsCurve(b)) return false;
  if (!IsCurve(a)) {
    if (!GetRelationQuery() || !IsTangentContactValid(a, b)) return false;
    return areGeometriesTangent = GetRelationQuery()->DoTangentIsSatisfiedQuery(a, b) == true;
  }

  const std::vector<Vec> found = FindTangentPointBetweenCurveGeometries(a, b);
  areGeometriesTangent = !found.empty();
  bool isAnyValid = false;
  for (const Vec& contact : found) {
    if (!IsTangentContactValid(a, b, &contact)) continue;
    isAnyValid = true;
    if (contacts) contacts->push_back(contact);
  }
  // The curves touch, but on no valid place: the first contact is still reported, while the result
  // stays false.
  if (!isAnyValid && contacts && !found.empty()) contacts->push_back(found.front());
  return isAnyValid;
}

}  // namespace VOVERAD019

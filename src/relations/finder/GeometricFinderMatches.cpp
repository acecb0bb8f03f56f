/*
 * Tells all that holds between two geometries, in one pass of Matcher. Identity is compared first,
 * and what that comparison learns is kept in same_ and spares later tests; the class tests add to
 * it, so they must run before the relations and projections that read it. Class types end as flags
 * in the matches, the others as infos with a code, direction, plane or contact and, where already
 * proven, the entities that satisfy them. Some findings are noted untested on purpose, to be
 * judged when the finder processes them. The remaining methods are tests for projection, symmetry
 * and offset.
 */
#include <algorithm>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/CoplaxisFinder.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/OffsetFinder.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/SymmetryFinder.h"

namespace VOVERAD019 {
namespace {

using Info = FoundRelationshipAuxInfo;
using Type = QOR::GeometricFindRelationshipType;

// All that holds between two geometries, in the order of the tests.
class Matcher {
 public:
  // Only references are kept, so the geometries and the requested types must outlive the run.
  Matcher(GeometricFinder& finder, const GeometryData& a, const GeometryData& b, const FindRelationshipTypes& requested)
      : finder_(finder), a_(a), b_(b), requested_(requested) {}

  GeometricFinder::Matches Run() {
    if (Wants(QOR::GeometricFindRelationshipTypeIdentical)) same_ = CompareGeometryData(a_, b_);
    MatchClasses();
    if (Wants(QOR::GeometricFindRelationshipTypeCoplaxis)) {
      for (Info& info : finder_.GetCoplaxisFinder().FindCoplaxisBetween(a_, b_))
        matches_.others.push_back(std::move(info));
    }
    // An entity compared with itself can have a class, a projection or an offset, but it is not
    // perpendicular to itself nor does it lie on itself.
    if (a_.GetRefDefPair() != b_.GetRefDefPair()) MatchRelations();
    MatchProjections();
    if (Wants(QOR::GeometricFindRelationshipTypeOffset) &&
        GeometricFinder::OffsetFinder::CheckGeometricOffset(a_, b_)) {
      Add(QOR::GeometricFindRelationshipTypeOffset);
    }
    // The matches are moved out, so a matcher serves for one run.
    return std::move(matches_);
  }

 private:
  bool Wants(Type type) const { return requested_[type]; }
  Info& Add(Type type, int index = 0) {
    Info& info = matches_.others.emplace_back();
    info.type = type;
    info.index = index;
    return info;
  }

  // Identical geometries agree in all that the comparison has told, whether it was asked for or not.
  void MatchClasses() {
    const bool isIdentical = same_.isIdentical;
    matches_.classes[QOR::GeometricFindRelationshipTypeIdentical] = isIdentical;
    // A fact known from identity is set even if its type was not asked for; in all other cases the
    // type must be wanted, and the test runs only if the fact is not known yet. Two identical
    // cylinders asked only for identity are thus also flagged as having the same axis.
    const auto match = [&](Type type, bool isKnown, const auto& test) {
      return matches_.classes[type] = (isIdentical && isKnown) || (Wants(type) && (isKnown || test()));
    };
    bool& isParallel = same_.isParallel;
    // The tests for axis and plane learn on the way whether the directions are parallel. That is
    // kept even if the test itself fails, and saves the direction test below.
    const auto compare = [&](const auto& test) {
      bool areParallel = false;
      const bool holds = test(a_, b_, &areParallel);
      isParallel = isParallel || areParallel;
      return holds;
    };
    const bool onAxis = match(QOR::GeometricFindRelationshipTypeSameAxis, same_.hasSameAxis,
                              [&] { return compare(AreAxesCoincident); });
    const bool inPlane = match(QOR::GeometricFindRelationshipTypeSamePlane, same_.hasSamePlane,
                               [&] { return compare(AreGeometriesCoplanar); });
    match(QOR::GeometricFindRelationshipTypeSameCentre, same_.hasSameCentre, [&] {
      const bool isSame = AreLocationsCoincident(a_, b_);
      const bool areCentres = IsPointLikeGeometryType(a_.GetType()) && IsPointLikeGeometryType(b_.GetType());
      // Kept for MatchProjections. Equal locations are not enough: both must be points or have one
      // as their centre, as the position of a plane, for instance, is just some point on it.
      same_.hasSamePoint = same_.hasSamePoint || (isSame && areCentres);
      return isSame;
    });

    constexpr Type kDirection = QOR::GeometricFindRelationshipTypeSameDirection;
    // Sharing a plane does not make a direction, since two crossing lines are coplanar too, so
    // parallelism is required as well. Under that condition the class is flagged even when
    // directions were not asked for.
    const bool isDirected = ((isIdentical || onAxis || inPlane) && isParallel) ||
                            (Wants(kDirection) && (isParallel || AreDirectionsParallel(a_, b_)));
    matches_.classes[kDirection] = isDirected;
    match(QOR::GeometricFindRelationshipTypeSameShape, same_.hasSameSize, [&] {
      // Directions are compared only if the option asks for it and nothing has shown yet that they
      // agree.
      const bool checksDirections =
          finder_.GetGeometricFindOptions()->GetSimilarMatchAxes() && !isDirected && !isParallel;
      return HaveSameShape(a_, b_, checksDirections);
    });
  }

  void MatchRelations() {
    if (Wants(QOR::GeometricFindRelationshipTypePerpendicular) && AreDirectionsPerpendicular(a_, b_)) {
      Add(QOR::GeometricFindRelationshipTypePerpendicular);
    }
    if (Wants(QOR::GeometricFindRelationshipTypeLiesOnPlane)) {
      // Two geometries can lie on each other in more than one way, and each code becomes a finding
      // of its own with the code as its index.
      for (const int code : GetLiesOnPlaneCodes(a_, b_)) Add(QOR::GeometricFindRelationshipTypeLiesOnPlane, code);
    }
    if (Wants(QOR::GeometricFindRelationshipTypeLiesOnAxis)) {
      for (const int code : GetLiesOnAxisCodes(a_, b_)) Add(QOR::GeometricFindRelationshipTypeLiesOnAxis, code);
    }
    if (Wants(QOR::GeometricFindRelationshipTypeSymmetric)) {
      for (const auto& [plane, isExact] : finder_.GetSymmetryFinder().FindSymmetryInSameSpace(a_, b_)) {
        Info& info = Add(QOR::GeometricFindRelationshipTypeSymmetric);
        info.refDefPair = plane;
        // Only an exact symmetry names b as satisfying it. For another one just the plane is
        // noted.
        if (isExact) info.refDefPairSet.insert(b_.GetRefDefPair());
      }
    }
    if (Wants(QOR::GeometricFindRelationshipTypeTangent) && !same_.isIdentical) MatchTangents();
    // Who is tangent at an edge is found among the neighbours later.
    if (Wants(QOR::GeometricFindRelationshipTypeTangentAtEdge)) Add(QOR::GeometricFindRelationshipTypeTangentAtEdge);
    if (Wants(QOR::GeometricFindRelationshipTypeLiesOnEdge)) {
      // Either of the two may be the point, so both orders are tried. The flag is true when a, the
      // seed, is the one that lies on the other.
      MatchLiesOnEdge(a_, b_, true);
      MatchLiesOnEdge(b_, a_, false);
    }
    if (Wants(QOR::GeometricFindRelationshipTypeLiesOnCurve)) {
      MatchLiesOnCurve(a_, b_, true);
      MatchLiesOnCurve(b_, a_, false);
    }
  }

  // Surfaces are judged later, with all that is identical to them.
  void MatchTangents() {
    // With no curve involved the finding is only a candidate, without contact or proof.
    // ProcessTangentFoundData tests it.
    if (!IsCurveGeometryType(a_.GetType()) && !IsCurveGeometryType(b_.GetType())) {
      Add(QOR::GeometricFindRelationshipTypeTangent);
      return;
    }
    bool areTangent = false;
    std::vector<Vec> contacts;
    // Two answers come back: the out value says that the geometries touch, the returned one that
    // this also holds for the entities. With only the first, a finding with its contact is added
    // but b is not named, so it is tested again later. Each contact makes its own finding: two
    // contacts give two, and none gives none.
    const bool isValid = finder_.CheckTangent(a_, b_, areTangent, &contacts);
    if (!areTangent) return;
    for (const Vec& contact : contacts) {
      Info& info = Add(QOR::GeometricFindRelationshipTypeTangent);
      info.geometry = std::make_shared<GeometryData>(GeometryData::CreatePoint(contact));
      if (!isValid) continue;
      info.refDefPairSet.insert(b_.GetRefDefPair());
      info.touchPositionMap[b_.GetRefDefPair()] = contact;
    }
  }

  void MatchLiesOnEdge(const GeometryData& point, const GeometryData& curve, bool isSeedOnTarget) {
    GeometricFinder::LiesOnFinder& tests = finder_.GetLiesOnFinder();
    if (!IsPointLikeGeometryType(point.GetType()) || !tests.IsLiesOnEdgeGeometryType(point.GetType())) return;
    const GeometricFinder::LiesOnFinder::LiesOnEdge answer = tests.CheckLiesOnEdge(point, curve);
    // Being on the curve beyond the ends of the edge is still a finding, because another edge of
    // the identical class may reach the point.
    if (!answer.isOnCurve) return;
    Info& info = Add(QOR::GeometricFindRelationshipTypeLiesOnEdge);
    info.flag = isSeedOnTarget;
    // For the seed the parameter is kept even beyond the ends. For a target it is kept only within
    // the edge, as AddPointsOnEdges supplies it when another edge holds the point.
    if (answer.parameter && (isSeedOnTarget || answer.isWithinEdge)) {
      info.parameterMap[point.GetRefDefPair()] = *answer.parameter;
    }
    if (!answer.isWithinEdge) return;
    info.refDefPairSet = {a_.GetRefDefPair(), b_.GetRefDefPair()};
    // The pair is written only for a seed that is the point. In the other order AddPointsOnEdges
    // finds the point in the set and writes its pairs, so writing here too would double one.
    if (isSeedOnTarget) info.satisfyingPairs.emplace_back(a_.GetRefDefPair(), b_.GetRefDefPair());
  }

  void MatchLiesOnCurve(const GeometryData& point, const GeometryData& curve, bool isSeedOnTarget) {
    GeometricFinder::LiesOnFinder& tests = finder_.GetLiesOnFinder();
    // The curve is taken as a whole, so there are no ends to respect, but the other geometry must
    // be a curve.
    if (!IsPointLikeGeometryType(point.GetType()) || !tests.IsLiesOnCurveGeometryType(point.GetType()) ||
        !IsCurveGeometryType(curve.GetType())) {
      return;
    }
    const GeometricFinder::LiesOnFinder::LiesOnCurve answer = tests.CheckLiesOnCurve(point, curve);
    if (!answer.isOnCurve) return;
    Info& info = Add(QOR::GeometricFindRelationshipTypeLiesOnCurve);
    info.flag = isSeedOnTarget;
    if (answer.parameter) info.parameterMap[point.GetRefDefPair()] = *answer.parameter;
  }

  void MatchProjections() {
    std::vector<Dir> directions;
    if (Wants(QOR::GeometricFindRelationshipTypeSameProjection)) {
      directions = finder_.CheckSameProjection(a_, b_);
    } else if (same_.hasSamePoint) {
      directions = finder_.GetFoundData().GetProfileDirections();
    }
    for (const Dir& direction : directions) {
      Info& info = Add(QOR::GeometricFindRelationshipTypeSameProjection);
      info.direction = direction;
      info.refDefPairSet = {a_.GetRefDefPair(), b_.GetRefDefPair()};
    }
  }

  GeometricFinder& finder_;
  const GeometryData& a_;
  const GeometryData& b_;
  const FindRelationshipTypes& requested_;
  GeometryComparison same_;
  GeometricFinder::Matches matches_;
};

}  // namespace

GeometricFinder::Matches GeometricFinder::FindBestMatchingRelationshipsBetween(const GeometryData& a,
                                                                               const GeometryData& b,
                                                                               const FindRelationshipTypes& requested) {
  return Matcher(*this, a, b, requested).Run();
}

std::vector<Dir> GeometricFinder::CheckSameProjection(const GeometryData& a, const GeometryData& b) {
  std::vector<Dir> directions = cache_->GetProfileDirections();
  // A direction in which either entity has been searched is dropped first, so that its class is
  // not made twice.
  std::erase_if(directions, [&](const Dir& direction) {
    return cache_->IsRefDefPairCompletedForSameProjectionDir(a.GetRefDefPair(), direction) ||
           cache_->IsRefDefPairCompletedForSameProjectionDir(b.GetRefDefPair(), direction);
  });
  Vec between = b.GetPosition() - a.GetPosition();
  // With no distance between them the remaining directions all hold. This also has to come before
  // the test below, because a zero vector has no direction.
  if (a.GetRefDefPair() == b.GetRefDefPair() || IsZeroLengthVec(between)) return directions;
  const Instance* const placed = a.GetRefDefPair().instance;
  // If both are seen in the same instance, the vector is turned back into the part. The shift of
  // the instance cancels out in the difference, so the rotation is enough.
  if (placed && placed == b.GetRefDefPair().instance) between = placed->GetXform().rotation.GetInverse() * between;
  // A direction stays if the two have the same position along it. With (0, 0, 5) between them, (1,
  // 0, 0) stays and (0, 0, 1) is dropped.
  std::erase_if(directions, [&](const Dir& direction) { return !AreDirsPerpendicular(Dir(between), direction); });
  return directions;
}

bool GeometricFinder::CheckSymmetric(const GeometryData& from, const GeometryData& to, const GeometryData& plane,
                                     bool* areGeometriesSymmetric) {
  RelationQuery* const query = GetRelationQuery();
  // Without a query, or with a query that gives no answer, the result is false, and without a
  // query the out value is left untouched.
  return query && query->DoSymmetricIsSatisfiedQuery(from, to, plane, false, areGeometriesSymmetric).value_or(false);
}

// Tells whether one geometry could be an offset of the other, which needs the same type and a
// condition that depends on it.
bool GeometricFinder::OffsetFinder::CheckGeometricOffset(const GeometryData& a, const GeometryData& b) {
  if (a.GetType() != b.GetType()) return false;
  const GeometryComparison same = CompareGeometryData(a, b);
  switch (a.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
    case QOR::GeometricFindGeometryTypeLine:
      return same.isParallel;
    case QOR::GeometricFindGeometryTypeCylinder:
    case QOR::GeometricFindGeometryTypeCircle:
      // The radius may differ: cylinders of radius 3 and 5 on one axis are 2 apart.
      return same.hasSameAxis;
    case QOR::GeometricFindGeometryTypeCone:
      // Cones must also agree in size and point the same way; a shared axis alone would accept one
      // that opens in the opposite direction.
      return same.hasSameAxis && same.hasSameSize && AreDirsEqual(a.GetDirection(), b.GetDirection());
    case QOR::GeometricFindGeometryTypeTorus:
      return same.hasSameAxis && IsEqualLinear(a.GetRadius(), b.GetRadius());
    case QOR::GeometricFindGeometryTypeSphere:
      return same.hasSameCentre;
    default:
      return false;
  }
}

}  // namespace VOVERAD019

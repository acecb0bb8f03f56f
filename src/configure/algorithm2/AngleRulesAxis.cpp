// The axis of an angle, and whether something else in the model turns about it.

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/algorithm2/AngleRules.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "relations/offsets/NormalisedFaceBoundary.h"
#include "sheetmetal/Profile.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Two planes give the line in which they meet, or, when they are parallel, the line of the third
// reference. Two profile edges give their crossing point with a direction taken from the profile.
// Other combinations have no axis, and then no rotation rules follow.
std::optional<AngleRules::Axis> AngleRules::GetIntersectionAxisForAngleRelation(Relation& relation) {
  if (relation.GetNumReferences() < 2) return std::nullopt;
  const auto read = [this](const ReferenceBase& reference, GeometryDefinition& shape) {
    const Xform placement = reference.GetInstance() ? reference.GetInstance()->GetXform() : Xform();
    return kernel_.EntityGetGeometryDefinition(reference.GetEntityTag(), shape, &placement);
  };
  GeometryDefinition first, second;
  const ReferenceBase* const ends[] = {relation.GetReference(0), relation.GetReference(1)};
  // The second end is not read when the first is no plane, which is why the edge branch below
  // reads it again.
  const bool arePlanes = read(*ends[0], first) == EntityClass::Plane && read(*ends[1], second) == EntityClass::Plane;
  Axis axis;
  if (arePlanes) {
    // The intersection lies in both planes, so isCommon may keep its default of true. Planes x = 0
    // and y = 0 give the z axis.
    if (IntersectPlanes(first.position, first.axis, second.position, second.axis, &axis.position, &axis.direction)) {
      return axis;
    }
    GeometryDefinition seenAlong;
    if (relation.GetNumReferences() < 3 || read(*relation.GetReference(2), seenAlong) == EntityClass::None) {
      return std::nullopt;
    }
    // Ends that both lie in z = 0, seen along a line placed at the origin, have it in common. With
    // ends in z = 0 and z = 4 no point is on both, so isCommon is false and the caller goes on to
    // separate rotation points.
    const bool isCommon = IsPointOnPlane(seenAlong.position, first.position, first.axis) &&
                          IsPointOnPlane(seenAlong.position, second.position, second.axis);
    return Axis{seenAlong.position, seenAlong.axis, isCommon};
  }

  const auto isOfProfile = [this](const ReferenceBase* end) {
    return BaseOf(interaction_).EntityIsProfileEdge(end->GetEntityTag());
  };
  if (!std::ranges::all_of(ends, isOfProfile)) return std::nullopt;
  read(*ends[1], second);
  Vec onSecond;
  // Lines in space may pass without meeting. One along x through the origin and one along y
  // through (3, 0, 0) meet at (3, 0, 0); lift the second by 2 and the closest points are 2 apart,
  // so there is no axis.
  if (!GetClosestPointsOfLines(first.position, first.axis, second.position, second.axis, &axis.position, &onSecond) ||
      !ArePositionsCoincident(axis.position, onSecond)) {
    return std::nullopt;
  }
  // Edges have no line of intersection, only a point, so the plane of the profile supplies the
  // direction. Its origin and x direction are read but not used.
  const Profile* const profile =
      BaseOf(interaction_).GetProfile(BaseOf(interaction_).EntityGetParentBody(ends[0]->GetEntityTag()), true);
  if (!profile) return std::nullopt;
  Vec origin;
  Dir xDirection;
  profile->GetPlaneDefinition(origin, axis.direction, xDirection);
  return axis;
}

// For profile edges there is one more way to matter: an edge identical to one of the ends contains
// the crossing point itself.
bool AngleRules::IsIntersectionSignificantForGlobalAxis(const Relation& relation, const Axis& axis) {
  const bool isOfProfile = BaseOf(interaction_).EntityIsProfileEdge(relation.GetReference(0)->GetEntityTag());
  if (IsGlobalAxis(axis, isOfProfile) || IsAxisOfRoundGeometry(relation, axis, isOfProfile)) return true;
  return isOfProfile && std::ranges::any_of(GetIdenticalToEnds(relation), [&](int edge) {
           return kernel_.EntityIsEdge(edge) && kernel_.EdgeContainsPosition(edge, axis.position, nullptr, true);
         });
}

// One through the origin of the model.
bool AngleRules::IsGlobalAxis(const Axis& axis, bool isOfProfile) const {
  // In a profile the axis is seen as a point, so its position alone decides.
  if (isOfProfile) return ArePositionsCoincident(axis.position, Vec());
  const Dir axes[] = {GetXAxisDir(), GetYAxisDir(), GetZAxisDir()};
  // A line along z through (0, 0, 5) passes the origin and counts, while one along z through (1,
  // 0, 0) does not.
  return IsPointOnLine(Vec(), axis.position, axis.direction) &&
         std::ranges::any_of(axes, [&](const Dir& global) { return AreDirsParallel(axis.direction, global); });
}

// One face that goes more than half around the axis, or two that go around it at all. A single arc counts when it
// joins the ends of the angle.
bool AngleRules::IsAxisOfRoundGeometry(const Relation& relation, const Axis& axis, bool isOfProfile) {
  // The search covers the bodies of the part that owns the first end, by edges for a profile and
  // by faces otherwise.
  std::set<int> entities;
  const QORPart part = QORPart::EntityGetQORPart(&interaction_, relation.GetReference(0)->GetEntityTag());
  for (const QORBody& body : part.GetParentBodies()) {
    entities.merge(isOfProfile ? body.GetEdgeSet(manager_.GetVersion()) : body.GetFaceSet(manager_.GetVersion()));
  }
  int count = 0;
  bool joinsEnds = false;
  for (const int entity : entities) {
    const std::optional<double> span = GetFaceSpanAboutAxis(entity, axis);
    if (!span) continue;
    // Exactly half, within tolerance, is not more than half: a half cylinder is merely counted,
    // while a span of 270 degrees settles it at once.
    const bool isMoreThanHalf = *span > std::numbers::pi && !IsEqualAngular(*span, std::numbers::pi);
    // Two quarter rounds about the axis bring the count to 2 and are enough together.
    if (isMoreThanHalf || ++count == 2) return true;
    if (!isOfProfile) continue;
    const std::set<int> identical = GetIdenticalToEnds(relation);
    // Both vertices of the arc must touch another edge that is identical to an end. A second arc
    // would have returned above, so the value kept is that of the single one.
    joinsEnds = std::ranges::all_of(kernel_.EdgeGetVertices(entity), [&](int vertex) {
      return std::ranges::any_of(kernel_.VertexGetOtherEdges(entity, vertex),
                                 [&](int edge) { return identical.contains(edge); });
    });
  }
  return joinsEnds;
}

// Members for both ends go into one set, so a caller can't tell from it which end an entity
// belongs to.
std::set<int> AngleRules::GetIdenticalToEnds(const Relation& relation) {
  std::set<int> identical;
  for (int i = 0; i < 2; ++i) {
    for (const RefDefPair& pair :
         manager_.Relations().RefDefPairGetIdenticalMembers(relation.GetReference(i)->GetRefDefPair())) {
      identical.insert(pair.entity);
    }
  }
  return identical;
}

// None for what does not go around the axis, and for blends, which follow what they rest on.
std::optional<double> AngleRules::GetFaceSpanAboutAxis(int entity, const Axis& axis) {
  GeometryDefinition shape;
  const EntityClass kind = kernel_.EntityGetGeometryDefinition(entity, shape);
  // Arcs of a profile are matched by their centre alone. Their span is the length of the parameter
  // interval, so 0 to pi/2 gives a quarter turn.
  if (kind == EntityClass::Circle) {
    Interval interval;
    if (!ArePositionsCoincident(shape.position, axis.position) || !kernel_.EdgeGetInterval(entity, interval)) {
      return std::nullopt;
    }
    return interval.high - interval.low;
  }
  const bool isSpun = kind == EntityClass::SpunSurface;
  const bool isRound = isSpun || kind == EntityClass::Cylinder || kind == EntityClass::Cone ||
                       kind == EntityClass::Sphere || kind == EntityClass::Torus;
  if (!isRound || BaseOf(interaction_).Model()->EntityIsBlend(entity)) return std::nullopt;
  Vec position = shape.position;
  Dir direction = shape.axis;
  // For a spun surface, position and direction are replaced by those of its axis of revolution
  // before the comparison.
  if (isSpun && !kernel_.SpunSurfaceGetAxis(kernel_.EntityGetGeometry(entity), position, direction)) {
    return std::nullopt;
  }
  if (AreLinesCoincident(position, direction, axis.position, axis.direction)) {
    double uSpan = 0, vSpan = 0;
    kernel_.FaceGetUVSpans(entity, uSpan, vSpan);
    // The parameter that runs around the axis is v on a spun surface and u on the other kinds.
    return isSpun ? vSpan : uSpan;
  }
  // A sphere centred on the axis goes around it however its own axis is turned, but then u does
  // not measure the span. The boundary is taken on a unit sphere set along the wanted axis
  // instead, and its overlap with itself is the span.
  if (kind != EntityClass::Sphere || !IsPointOnLine(position, axis.position, axis.direction)) return std::nullopt;
  const GeometryData sphere = GeometryData::CreateSphere(position, axis.direction, 1);
  const auto boundary = NormalisedFaceBoundary::Create(entity, sphere);
  if (!boundary) return std::nullopt;
  const NormalisedEntityBoundary* const own[] = {boundary.get()};
  return boundary->ComputeOverlap(own, sphere);
}

}  // namespace VOVERAD019

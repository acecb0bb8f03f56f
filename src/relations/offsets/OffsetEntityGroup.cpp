/*
 * Measures faces or edges of one kind against a common base geometry and answers questions about
 * the offset pairs among them. The constructor derives the base, mostly from the first member,
 * stores the distance and orientation of each member relative to it, and then starts the pair
 * search. Without a base there are no members, and the queries find no pairs. After construction
 * the queries only read the member map, and they rely on what the search guarantees: a pair is
 * held by both its members, and all pairs of one member share one offset.
 */
#include "relations/offsets/OffsetEntityGroup.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/offsets/NormalisedEntityBoundary.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

GeometryData GetGeometry(int entity) { return GeometryData({entity, nullptr}); }

Vec GetApex(const GeometryData& cone) {
  Vec apex;
  cone.GetConeApex(apex);
  return apex;
}

}  // namespace

OffsetEntityGroup::OffsetEntityGroup(Interaction* interaction, const std::vector<RefDefPair>& members)
    : interaction_(interaction), entities_(members) {
  // The base computation reads the front of the member list, so the size test also keeps an empty
  // list away from it.
  const std::optional<GeometryData> base = members.size() < 2 ? std::nullopt : ComputeBaseGeometry();
  if (!base) return;
  base_ = *base;
  // The base has to be in place by now, since distance and alignment are both measured against it.
  // An entity listed twice ends up as one member, because the map is keyed by entity.
  for (const RefDefPair& pair : members) {
    const GeometryData geometry = GetGeometry(pair.entity);
    members_[pair.entity] = {
        pair.entity, ComputeDistanceFromBase(geometry), IsEntityDirectionAlignedWithBase(geometry), nullptr, {}};
  }
  IdentifyOffsetPairs();
}

// Defined here because the header only declares NormalisedEntityBoundary, and the unique_ptr in
// Member needs the complete type to delete it.
OffsetEntityGroup::~OffsetEntityGroup() = default;

bool OffsetEntityGroup::IsEdgeGroup() const {
  return base_.GetType() == QOR::GeometricFindGeometryTypeLine ||
         base_.GetType() == QOR::GeometricFindGeometryTypeCircle;
}

// Null for an entity outside the group, which the public queries turn into an empty or neutral
// answer.
const OffsetEntityGroup::Member* OffsetEntityGroup::FindMember(int entity) const {
  const auto found = members_.find(entity);
  return found == members_.end() ? nullptr : &found->second;
}

// The base.

std::optional<GeometryData> OffsetEntityGroup::ComputeBaseGeometry() const {
  // The first member decides the kind of the base. Edges and cones are handed on with the
  // direction of that member as it is; the other surfaces take the direction after it has been
  // oriented to an axis.
  const GeometryData first = GetGeometry(entities_.front().entity);
  const Vec& position = first.GetPosition();
  Dir direction = first.GetDirection();
  OrientDirTowardsNearestAxis(direction);
  GeometryData base;
  switch (first.GetType()) {
    case QOR::GeometricFindGeometryTypeLine:
    case QOR::GeometricFindGeometryTypeCircle:
      return ComputeBaseCurve(first);
    case QOR::GeometricFindGeometryTypePlane:
      base = GeometryData::CreatePlane(position, direction);
      break;
    case QOR::GeometricFindGeometryTypeCylinder:
      base = GeometryData::CreateCylinder(position, direction, first.GetRadius());
      break;
    case QOR::GeometricFindGeometryTypeSphere:
      base = GeometryData::CreateSphere(position, direction, first.GetRadius());
      break;
    case QOR::GeometricFindGeometryTypeTorus:
      base = GeometryData::CreateTorus(position, direction, first.GetRadius(), first.GetMinorRadius());
      break;
    case QOR::GeometricFindGeometryTypeCone:
      base = ComputeBaseCone(first);
      break;
    default:
      // A kind without a case here gives no base, and so a group without members or pairs.
      return std::nullopt;
  }
  base.SetReferenceDirection(GetPerpendicularDir(base.GetDirection()));
  return base;
}

// Edges are offset in the plane of their profile.
std::optional<GeometryData> OffsetEntityGroup::ComputeBaseCurve(const GeometryData& first) const {
  Profile* profile = nullptr;
  // The search stops at the first entity that belongs to a profile, and that call fills in the
  // profile whose plane is used for the whole group.
  const bool isDrawn = std::ranges::any_of(
      entities_, [&](const RefDefPair& pair) { return BaseOf(interaction_)->IsProfileEntity(pair.entity, &profile); });
  if (!isDrawn || !profile) return std::nullopt;
  Vec position;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(position, normal, xDirection);
  if (first.GetType() == QOR::GeometricFindGeometryTypeLine) {
    // The line runs through the global origin dropped onto the profile plane, so distances do not
    // count from the first edge. The normal is kept as reference direction because
    // ComputeDistanceFromBase needs it for the sideways axis.
    const Vec origin = ProjectPointOnPlane(Vec::Origin(), position, normal);
    GeometryData line = GeometryData::CreateLine(origin, first.GetDirection());
    line.SetReferenceDirection(normal);
    return line;
  }
  const Vec centre = ProjectPointOnPlane(first.GetPosition(), position, normal);
  // The axis is the normal of the profile and not that of the first edge, so the alignment of each
  // circle is judged against the plane they share.
  GeometryData circle = GeometryData::CreateCircle(centre, normal, first.GetRadius());
  circle.SetReferenceDirection(xDirection);
  return circle;
}

// The cone whose apex lies furthest back, where its radius is 1.
GeometryData OffsetEntityGroup::ComputeBaseCone(const GeometryData& first) const {
  const Dir& direction = first.GetDirection();
  Vec apex = GetApex(first);
  for (const RefDefPair& pair : entities_) {
    const Vec other = GetApex(GetGeometry(pair.entity));
    // Keeps the lowest apex along the direction of the first cone: of apexes at 0, 4 and -3 the
    // one at -3 wins. As no other lies behind it, one sign suits all distances measured from it.
    if (DotProduct(other - apex, direction) < 0) apex = other;
  }
  const double angle = first.GetHalfAngle();
  // At a height of 1 / tan(angle) above the apex the radius is exactly 1; with a half angle of 45
  // degrees that is one unit along the axis.
  return GeometryData::CreateCone(apex + direction / std::tan(angle), direction, 1, angle);
}

// The value is only a coordinate for ordering and subtracting members, so it need not be zero for
// the base itself: round kinds simply use their radius.
double OffsetEntityGroup::ComputeDistanceFromBase(const GeometryData& geometry) const {
  const Vec fromBase = geometry.GetPosition() - base_.GetPosition();
  switch (base_.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return DotProduct(fromBase, base_.GetDirection());
    case QOR::GeometricFindGeometryTypeLine: {
      const Dir* const normal = base_.GetReferenceDirection();
      // The axis lies in the profile plane, square to the line. With direction x and normal z it
      // is -y, so an edge at y = 5 has the distance -5.
      return DotProduct(fromBase, Dir(CrossProduct(base_.GetDirection(), normal ? *normal : GetZAxisDir())));
    }
    case QOR::GeometricFindGeometryTypeTorus:
      return geometry.GetMinorRadius();
    case QOR::GeometricFindGeometryTypeCone:
      // Moving a cone along its axis moves its surface by that length times the sine of the half
      // angle. At 30 degrees an apex 4 ahead of the base gives -2, negative because that cone lies
      // inside the base.
      return -(GetApex(geometry) - GetApex(base_)).Length() * std::sin(base_.GetHalfAngle());
    default:
      return geometry.GetRadius();
  }
}

// The base as it runs through members at a distance.
GeometryData OffsetEntityGroup::ComputeReferenceGeometryForOverlap(double distance) const {
  GeometryData geometry = base_;
  switch (base_.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
    case QOR::GeometricFindGeometryTypeLine:
      break;
    case QOR::GeometricFindGeometryTypeTorus:
      return GeometryData::CreateTorus(base_.GetPosition(), base_.GetDirection(), base_.GetRadius(), distance);
    case QOR::GeometricFindGeometryTypeCone:
      // Across the axis the radius changes by more than the distance, which is measured square to
      // the surface. With a half angle of 60 degrees and a distance of -0.25 it becomes 1 - 0.25 /
      // 0.5 = 0.5.
      geometry.SetRadius(1 + distance / std::cos(base_.GetHalfAngle()));
      break;
    default:
      geometry.SetRadius(distance);
  }
  return geometry;
}

// Planes and lines are compared by the direction the kernel reports for the entity, and a failed
// query counts as not aligned. A circle has its axis turned round when its sense is false. For the
// other surfaces the sense alone decides.
bool OffsetEntityGroup::IsEntityDirectionAlignedWithBase(const GeometryData& geometry) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const int entity = geometry.GetRefDefPair().entity;
  Dir direction;
  switch (geometry.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return kernel.FaceGetPlaneData(entity, direction) && AreDirsEqual(base_.GetDirection(), direction);
    case QOR::GeometricFindGeometryTypeLine:
      return kernel.EdgeEvaluateAtMidParameter(entity, direction) && AreDirsEqual(base_.GetDirection(), direction);
    case QOR::GeometricFindGeometryTypeCircle:
      direction = geometry.GetDirection();
      return AreDirsEqual(base_.GetDirection(), kernel.TopolGetGeometrySense(entity) ? direction : -direction);
    default:
      return kernel.TopolGetGeometrySense(entity);
  }
}

// What was found.

const std::vector<OffsetEntityPair>& OffsetEntityGroup::GetOffsetPairsOfEntity(int entity) const {
  // Static, so that the reference returned for an unknown entity stays valid.
  static const std::vector<OffsetEntityPair> none;
  const Member* const member = FindMember(entity);
  return member ? member->pairs : none;
}

bool OffsetEntityGroup::IsFoundOffsetEntityPair(int a, int b, OffsetEntityPair* pair) const {
  const std::vector<OffsetEntityPair>& ofA = GetOffsetPairsOfEntity(a);
  const std::vector<OffsetEntityPair>& ofB = GetOffsetPairsOfEntity(b);
  // Both members hold a found pair, so searching the shorter list is enough. If a has five
  // partners and b two, a is looked up among those of b, and the pair comes out with b first.
  const bool searchesA = ofA.size() < ofB.size();
  const auto found = std::ranges::find(searchesA ? ofA : ofB, searchesA ? b : a, &OffsetEntityPair::second);
  if (found == (searchesA ? ofA : ofB).end()) return false;
  if (pair) *pair = *found;
  return true;
}

std::vector<OffsetEntityPair> OffsetEntityGroup::GetOffsetPairsAtDistance(int entity, double distance) const {
  const std::vector<OffsetEntityPair>& pairs = GetOffsetPairsOfEntity(entity);
  if (pairs.empty()) return {};
  // The first pair can speak for all, since they share one offset. An edge whose partners lie 3
  // away on side -1 answers to -3 and not to 3; for a face the stored sign is compared as it is.
  const double own = FindSideOfOffsetPartner(entity, pairs.front().second) * pairs.front().offset;
  return IsEqualLinear(own, distance) ? pairs : std::vector<OffsetEntityPair>();
}

std::vector<OffsetEntityPair> OffsetEntityGroup::GetOffsetPairsBetweenIdenticalClasses(
    const FoundRelationship& a, const FoundRelationship& b) const {
  std::set<int> partners;
  for (const RefDefPair& pair : b.GetMemberRefDefPairs()) partners.insert(pair.entity);
  std::vector<OffsetEntityPair> between;
  for (const RefDefPair& member : a.GetMemberRefDefPairs()) {
    // Each result has its member of a first. Pairs named by the model carry an overlap of 0 and
    // are therefore left out.
    std::ranges::copy_if(
        GetOffsetPairsOfEntity(member.entity), std::back_inserter(between),
        [&partners](const OffsetEntityPair& pair) { return pair.overlap > 0 && partners.contains(pair.second); });
  }
  return between;
}

int OffsetEntityGroup::FindSideOfOffsetPartner(int entity, int partner) const {
  const Member* const own = FindMember(entity);
  const Member* const other = FindMember(partner);
  if (!IsEdgeGroup() || !own || !other) return 1;
  // With distances 2 for the edge and 5 for its partner the answer is 1 if the edge runs as the
  // base does, and -1 if it runs against it.
  return (other->distance > own->distance) == own->isAligned ? 1 : -1;
}

// Spreads out level by level from the entity, and partners of one side stand on the other, so the
// side flips with each level. If 1 is paired with 2 and 3, and 2 also with 4, the first level
// gives (1, 2) and (1, 3), and the second gives (2, 4), stored as (4, 2).
OffsetEntityGroup::ConnectedPairs OffsetEntityGroup::GetConnectedSameValueOffsetPairs(int entity) const {
  ConnectedPairs connected;
  std::set<OffsetEntityPair, OffsetEntityPairLessThan> known;
  std::set<int> visited = {entity};
  bool isFirstSide = true;
  for (std::vector<int> side = {entity}, next; !side.empty(); side = std::move(next), isFirstSide = !isFirstSide) {
    // The loop step has moved from this vector, so it is emptied before it is filled again.
    next.clear();
    for (const int own : side) {
      const Member* const member = FindMember(own);
      if (!member) continue;
      connected.overlap = std::max(connected.overlap, ComputeEffectiveOverlapOnEntity(*member));
      for (OffsetEntityPair pair : member->pairs) {
        // An entity is queued only when first seen, which ends the walk even where pairs form a
        // ring.
        if (visited.insert(pair.second).second) next.push_back(pair.second);
        // The set ignores the order of the two entities, so a pair met again from its other end is
        // dropped.
        if (!known.insert(pair).second) continue;
        if (!isFirstSide) pair.SwapSides();
        connected.pairs.push_back(pair);
      }
    }
  }
  return connected;
}

// Partners may cover the same part of it.
double OffsetEntityGroup::ComputeEffectiveOverlapOnEntity(const Member& member) const {
  if (member.pairs.empty() || !member.boundary) return 0;
  if (member.pairs.size() == 1) return member.pairs.front().overlap;
  // Adding the stored overlaps would count shared parts twice: two partners with 6 each that have
  // 2 in common cover 10, not 12.
  std::vector<const NormalisedEntityBoundary*> partners;
  for (const OffsetEntityPair& pair : member.pairs) {
    const Member* const partner = FindMember(pair.second);
    // The partner is a member for certain, but one that only the model has paired may lack a
    // boundary.
    if (partner->boundary) partners.push_back(partner->boundary.get());
  }
  // Arcs are measured halfway between the two.
  const auto [near, far] = std::minmax({member.distance, FindMember(member.pairs.front().second)->distance});
  // Faces are compared at the smaller distance, as during the search. For distances 10 and 14 that
  // means 10 for faces and 12 for edges.
  return member.boundary->ComputeOverlap(partners,
                                         ComputeReferenceGeometryForOverlap(IsEdgeGroup() ? (near + far) / 2 : near));
}

}  // namespace VOVERAD019

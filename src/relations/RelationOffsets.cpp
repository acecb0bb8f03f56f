/*
 * Works out how two faces or two profile edges lie to each other and turns that into an alignment
 * and a signed distance. ReadSide reads each entity, GetLie picks a formula by geometry or falls
 * back to sampling, and the resulting Lie says which side is in front of which.
 * ComputeKYMAlignmentAndValueForGivenEntities derives alignment and sign from it. The other
 * relation methods build on that sign convention to carry an offset over to other faces, to
 * complete a stored value, or to check offsets of freeform surfaces.
 */
#include <algorithm>
#include <cmath>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"

// Offsets between faces, as the toolkit tells them: whether the two look the same way, and at what signed distance.

namespace VOVERAD019 {
namespace {

// One side of an offset. It looks along the normal of its geometry when the sense is true.
struct Side {
  int entity = 0;
  bool isFace = false;
  bool sense = true;
  EntityClass geometryClass{};
  GeometryDefinition definition;
};

// How two sides lie to each other.
struct Lie {
  bool isSecondInFront = false;  // on the side to which the first one looks
  bool isFirstInFront = false;
  // Round sides leave a sign here, such as 10 - 12 = -2, but only the size is used later: the sign
  // of the offset comes from how the sides look.
  double distance = 0;
  std::optional<bool> lookTheSameWay;  // when sampling has told
};

using SensedEntity = std::pair<int, bool>;

// A face has a sense of its own, whatever is said of it.
std::optional<Side> ReadSide(const SensedEntity& entity) {
  BXUtils bx;
  Side side = {.entity = entity.first, .isFace = bx.EntityIsFace(entity.first), .sense = entity.second};
  side.geometryClass = bx.EntityGetGeometryDefinition(side.entity, side.definition);
  if (!side.definition.geometry) return std::nullopt;
  // For a face the call overwrites the sense that was passed in, so the caller's sense counts for
  // edges and bare geometry only.
  if (side.isFace && !bx.TopolGetOrientedGeometry(side.entity, side.sense)) return std::nullopt;
  return side;
}

// Round surfaces about one axis or centre, and circles: the larger one surrounds the other.
Lie GetLieOfRound(const Side& first, const Side& second, double firstRadius, double secondRadius) {
  // The normal of the smaller one leads to the larger one. With radii 10 and 12 and both senses
  // true, the second is in front of the first but not the reverse, which reads as aligned at +2.
  // With equal radii the flags still differ for equal senses and agree for unequal ones, so the
  // alignment holds at distance 0 too.
  const bool isSurrounded = secondRadius > firstRadius;
  return {isSurrounded == first.sense, isSurrounded != second.sense, firstRadius - secondRadius, {}};
}

std::optional<Lie> GetLieOfAxialFaces(const Side& first, const Side& second) {
  switch (first.geometryClass) {
    case EntityClass::Torus:
      // The tubes are compared, so the minor radii count and not those of the rings.
      return GetLieOfRound(first, second, first.definition.minorRadius, second.definition.minorRadius);
    case EntityClass::Cone: {
      double radius = 0;
      // The radius of a cone changes along its axis, so both are taken at the same place, the
      // position of the first.
      if (!BXUtils().ConeGetRadiusAtPosition(second.entity, first.definition.position, radius)) return std::nullopt;
      Lie lie = GetLieOfRound(first, second, first.definition.radius, radius);
      // The difference of the radii is measured square to the axis, the offset square to the
      // surface. At a half angle of 60 degrees a difference of 2 is a distance of 1.
      lie.distance *= std::cos(first.definition.halfAngle);
      return lie;
    }
    default:
      return GetLieOfRound(first, second, first.definition.radius, second.definition.radius);
  }
}

std::optional<Lie> GetLieOfProfileEdges(Interaction& interaction, const Side& first, const Side& second) {
  Profile* profiles[2] = {};
  // Without a profile there is no plane normal to tell the two sides of an edge apart. GetLie
  // returns this empty result as it is and does not go on to sampling.
  if (!BaseOf(interaction).IsProfileEntity(first.entity, &profiles[0]) ||
      !BaseOf(interaction).IsProfileEntity(second.entity, &profiles[1])) {
    return std::nullopt;
  }
  const GeometryDefinition& a = first.definition;
  const GeometryDefinition& b = second.definition;
  if (first.geometryClass == EntityClass::Circle) return GetLieOfRound(first, second, a.radius, b.radius);

  // A line looks to its right in the plane of its profile.
  const auto lookOf = [](const Side& side, const Profile& profile) {
    Vec position;
    Dir normal, xDirection;
    profile.GetPlaneDefinition(position, normal, xDirection);
    // Seen from the tip of the normal this is the right-hand side: an axis along x and a normal
    // along z give -y.
    const Vec right = CrossProduct(side.definition.axis, normal);
    return side.sense ? right : -right;
  };
  const Vec across = b.position - a.position;
  const Vec firstLook = lookOf(first, *profiles[0]), secondLook = lookOf(second, *profiles[1]);
  const double distance = DistanceBetweenLines(a.position, a.axis, b.position, b.axis);
  // Of two that lie on each other neither is in front when they look apart.
  if (IsZeroLinear(distance)) return Lie{DotProduct(firstLook, secondLook) > 0, false, distance, {}};
  return Lie{DotProduct(across, firstLook) > 0, DotProduct(-across, secondLook) > 0, distance, {}};
}

// The second one is an offset surface of the first.
Lie GetLieOfOffsetFace(const Side& first, const Side& second, double offset) {
  // A positive offset lies along the normal of the first surface. With 3 and both senses true the
  // second is in front and the first is not, so the result is aligned at +3; with -3 both flags
  // turn and it becomes -3.
  const bool isOutside = IsPositiveLinear(offset);
  return {isOutside == first.sense, isOutside != second.sense, offset, {}};
}

// From the middle of the first surface along its normal to the nearest point of the second.
std::optional<Lie> SampleLie(const Side& first, const Side& second) {
  BXUtils bx;
  UVBox box;
  Vec from;
  Dir normal;
  const int surface = first.definition.geometry;
  if (!bx.SurfaceGetUVBox(surface, box) ||
      !bx.SurfaceEvaluateAtUV(surface, {(box.uLow + box.uHigh) / 2, (box.vLow + box.vHigh) / 2}, from, &normal)) {
    return std::nullopt;
  }
  double distance = 0;
  if (!bx.GeometryGetDistanceToVector(second.definition.geometry, from, distance)) return std::nullopt;
  const int line = bx.LineCreate(from, normal);
  if (!line) return std::nullopt;
  // The line is cut on both sides of the starting point, since the second surface may lie either
  // way. Twice the shortest distance leaves room for a hit that is further off along the normal.
  const double reach = std::max(500.0, 2 * distance);
  std::vector<Vec> points;
  std::vector<UV> parameters;
  bx.SurfaceIntersectCurve(line, second.definition.geometry, {-reach, reach}, points, parameters);
  // The line is a helper in the kernel and has to go before the returns below, or it would stay
  // behind in the model.
  bx.EntityDelete(line);
  const auto nearest =
      std::ranges::min_element(points, {}, [&from](const Vec& point) { return (point - from).SquaredLength(); });
  Vec to;
  Dir otherNormal;
  // Points and parameters run in parallel, so the place of the nearest point also picks its
  // parameters.
  if (nearest == points.end() ||
      !bx.SurfaceEvaluateAtUV(second.definition.geometry, parameters[nearest - points.begin()], to, &otherNormal)) {
    return std::nullopt;
  }
  const Vec firstLook = first.sense ? Vec(normal) : -Vec(normal);
  const Vec secondLook = second.sense ? Vec(otherNormal) : -Vec(otherNormal);
  // The looks are compared directly, because for points that coincide both flags come out false
  // and could not tell aligned from opposed.
  return Lie{DotProduct(to - from, firstLook) > 0, DotProduct(from - to, secondLook) > 0,
             DistanceBetweenPoints(from, to), DotProduct(firstLook, secondLook) > 0};
}

// Turns a result worked out from the second side back into the order that the caller asked for.
Lie Exchange(const Lie& lie) { return {lie.isFirstInFront, lie.isSecondInFront, lie.distance, lie.lookTheSameWay}; }

std::optional<Lie> GetLie(Interaction& interaction, const Side& first, const Side& second) {
  if (first.geometryClass == second.geometryClass) {
    switch (first.geometryClass) {
      case EntityClass::Cylinder:
      case EntityClass::Cone:
      case EntityClass::Sphere:
      case EntityClass::Torus:
        return GetLieOfAxialFaces(first, second);
      case EntityClass::Line:
      case EntityClass::Circle:
        return GetLieOfProfileEdges(interaction, first, second);
      default:
        break;
    }
  }
  // Pairs of planes and pairs of different classes come here. A recorded offset surface gives the
  // exact distance, so it goes before sampling, which looks at a single point.
  double offset = 0;
  if (Relation::IsOffsetFaceOf(first.entity, second.entity, offset)) return GetLieOfOffsetFace(first, second, offset);
  if (Relation::IsOffsetFaceOf(second.entity, first.entity, offset)) {
    return Exchange(GetLieOfOffsetFace(second, first, offset));
  }
  if (const std::optional<Lie> lie = SampleLie(first, second)) return lie;
  // The normal from the middle of the first may miss the second although the reverse hits, so the
  // other direction gets a try.
  const std::optional<Lie> lie = SampleLie(second, first);
  return lie ? std::optional(Exchange(*lie)) : std::nullopt;
}

// Whether the surface at the distance from one face is the other's, as far as that one reaches.
bool IsTheoreticalOffset(int face, int other, double distance) {
  BXUtils bx;
  int base = bx.EntityGetGeometry(face);
  double baseOffset = 0;
  // An offset surface is not offset again; its own distance is added to that from the underlying
  // surface. With 2 recorded and 3 asked for, the surface is made at 5 from the underlying one.
  if (int underlying = 0; bx.OffsetSurfaceGetData(base, underlying, &baseOffset)) base = underlying;
  const int surface = bx.OffsetSurfaceCreate(base, baseOffset + distance);
  if (!surface) return false;
  const int geometry = bx.EntityGetGeometry(other);
  std::vector<Vec> made, there;
  // Being coincident is not enough, as the extent counts too: each sample point of the made
  // surface must have its match among those of the other. The distance follows the normal of the
  // surface, not the look of the face.
  const bool isSame = bx.GeometryIsCoincident(surface, geometry) && bx.SurfaceGetSamplePoints(surface, made) &&
                      bx.SurfaceGetSamplePoints(geometry, there) &&
                      std::ranges::all_of(made, [&there](const Vec& point) {
                        return std::ranges::any_of(
                            there, [&point](const Vec& candidate) { return CompareVecs(point, candidate) == 0; });
                      });
  bx.EntityDelete(surface);
  return isSame;
}

bool IsOpposed(const Relation::KYMOffset& offset) {
  return KYMUtils::GetAlignmentType(offset.alignment) == QOR::AlignmentTypeOpposed;
}

}  // namespace

bool Relation::ComputeKYMAlignmentAndValueForGivenEntities(Interaction* interaction, SensedEntity first,
                                                           SensedEntity second, KYMOffset& offset, OffsetSides& sides) {
  const std::optional<Side> a = ReadSide(first);
  const std::optional<Side> b = ReadSide(second);
  const std::optional<Lie> lie = a && b ? GetLie(*interaction, *a, *b) : std::nullopt;
  if (!lie) return false;
  sides = {lie->isFirstInFront, lie->isSecondInFront, lie->lookTheSameWay.has_value()};
  // Two that are both in front of each other, or both behind, look in opposite ways; one flag
  // alone means that they look the same way.
  const bool areOpposed = lie->lookTheSameWay ? !*lie->lookTheSameWay : lie->isFirstInFront == lie->isSecondInFront;
  const double distance = std::abs(lie->distance);
  offset.alignment = KYMUtils::GetKYMAlignment(areOpposed ? QOR::AlignmentTypeOpposed : QOR::AlignmentTypeAligned);
  // When the flags decide the alignment, the value is negative exactly when the first lies in
  // front of the second. Faces 5 apart that look at each other give opposed and -5, back to back
  // they give opposed and +5, and a second one ahead of an aligned first gives +5.
  offset.value = areOpposed == lie->isSecondInFront ? -distance : distance;
  return true;
}

bool Relation::ComputeKYMAlignmentAndValue(KYMOffset& offset) const {
  offset = {};
  if (fields_.type != QOR::RelationTypeOffset || GetNumReferences() < 2) return false;
  const ReferenceBase* entities[] = {GetReference(0), GetReference(1)};
  // Loops have no face or edge of their own to measure, so the pair of their edges that tells the
  // distance best stands in for them.
  if (!entities[0]->IsFEVGReference() || !entities[1]->IsFEVGReference()) {
    const EdgePair edges = GetBestOffsetLoopEdgePairForDistanceBond();
    if (!edges.first || !edges.second) return false;
    entities[0] = edges.first;
    entities[1] = edges.second;
  }
  OffsetSides sides;
  return ComputeKYMAlignmentAndValueForGivenEntities(
      GetInteraction(), {entities[0]->GetEntityTag(), GetReferenceSense(GetReference(0))},
      {entities[1]->GetEntityTag(), GetReferenceSense(GetReference(1))}, offset, sides);
}

bool Relation::IsOffsetFaceOf(int face, int other, double& offset) {
  BXUtils bx;
  const int surface = bx.EntityGetGeometry(face);
  const int otherSurface = bx.EntityGetGeometry(other);
  int base = 0;
  double distance = 0;
  // Equal classes are turned down first, so an offset surface made from another offset surface is
  // not recognised here. The offset is written only on success and runs along the normal of the
  // base.
  if (bx.EntityGetClass(surface) == bx.EntityGetClass(otherSurface) ||
      bx.EntityGetClass(otherSurface) != EntityClass::OffsetSurface ||
      !bx.OffsetSurfaceGetData(otherSurface, base, &distance) ||
      (base != surface && !bx.GeometryIsCoincident(base, surface))) {
    return false;
  }
  offset = distance;
  return true;
}

bool Relation::ConvertOffsetToOtherPairOfCoiFaces(Interaction* interaction,
                                                  const std::pair<SensedEntity, SensedEntity>& stated,
                                                  const std::pair<SensedEntity, SensedEntity>& wanted,
                                                  QOR::AlignmentType& alignment, double& value) {
  KYMOffset atFirst, atSecond;
  OffsetSides ignored;
  if (!ComputeKYMAlignmentAndValueForGivenEntities(interaction, stated.first, wanted.first, atFirst, ignored) ||
      !ComputeKYMAlignmentAndValueForGivenEntities(interaction, stated.second, wanted.second, atSecond, ignored)) {
    return false;
  }
  // If both faces turn, or neither does, the two still look to each other as before; only a single
  // turn swaps aligned and opposed.
  if (atFirst.alignment != atSecond.alignment) {
    if (alignment == QOR::AlignmentTypeCurrent) return true;
    alignment = alignment == QOR::AlignmentTypeOpposed ? QOR::AlignmentTypeAligned : QOR::AlignmentTypeOpposed;
  }
  // The sign depends on which side of the second face the first one lies, so turning the second
  // changes it and turning the first does not. Opposed at -5 with only the first turned becomes
  // aligned at -5.
  if (IsOpposed(atSecond)) value = -value;
  return true;
}

// The signed value is that of two faces that look the same way.
bool Relation::GetOrCalculateKYMAlignmentAndOffsetValues(KYMOffset& offset, double& signedValue, int first,
                                                         int second) const {
  if (fields_.type != QOR::RelationTypeOffset) return false;
  KYMOffset found = {KYMUtils::GetKYMAlignment(fields_.alignment), fields_.value};
  if (fields_.alignment == QOR::AlignmentTypeCurrent || !IsBetweenEquivalenceClasses().empty()) {
    KYMOffset now;
    OffsetSides ignored;
    const bool isFound = first || second ? ComputeKYMAlignmentAndValueForGivenEntities(GetInteraction(), {first, true},
                                                                                       {second, true}, now, ignored)
                                         : ComputeKYMAlignmentAndValue(now);
    if (!isFound) return false;
    found.alignment = now.alignment;
    // Only what the update is to bring about changes sides.
    const auto isMeant = [this] {
      return std::ranges::count(BaseOf(GetInteraction())->GetOperationsManager()->GetRelationsMeant(), this) > 0;
    };
    // Otherwise the stored value gives the size and the model gives the side: a stored -5 with +3
    // measured yields 5. If the relation is meant, the -5 stays and leads to the other side.
    if (found.value < 0 && !isMeant()) found.value = -found.value;
    if (now.value < 0) found.value = -found.value;
  }
  offset = found;
  // This sign depends on the look of the first face alone: it is negative when the second lies in
  // front of it, whether the two are aligned or opposed.
  signedValue = IsOpposed(found) ? found.value : -found.value;
  return true;
}

bool Relation::ValidateNonAnalyticOffsetRelation() const {
  KYMOffset now;
  if (!ComputeKYMAlignmentAndValue(now)) return false;
  const bool isCurrent = fields_.alignment == QOR::AlignmentTypeCurrent;
  // With the current alignment the stored value names no side, so only the sizes are compared.
  const bool isAsSaid = isCurrent ? IsEqualLinear(std::abs(fields_.value), std::abs(now.value))
                                  : now.alignment == KYMUtils::GetKYMAlignment(fields_.alignment) &&
                                        IsEqualLinear(fields_.value, now.value);
  if (!isAsSaid) return false;

  const int first = GetReference(0)->GetEntityTag(), second = GetReference(1)->GetEntityTag();
  double offset = 0;
  // The value above may stem from a single sampled point. A recorded offset surface vouches for
  // the whole face; without one the surface has to be built and compared.
  if (IsOffsetFaceOf(first, second, offset) || IsOffsetFaceOf(second, first, offset)) return true;
  if (isCurrent) {
    return IsTheoreticalOffset(first, second, fields_.value) || IsTheoreticalOffset(first, second, -fields_.value);
  }
  bool sense = true;
  BXUtils().TopolGetOrientedGeometry(first, sense);
  // Undoes the sign rule of the computation: opposed at -4 means that the second is in front. If
  // the first face looks against its surface normal, the surface to build then lies at -4 along
  // that normal.
  const bool isSecondInFront = IsOpposed(now) == (now.value < 0);
  const double distance = std::abs(fields_.value);
  return IsTheoreticalOffset(first, second, isSecondInFront == sense ? distance : -distance);
}

}  // namespace VOVERAD019

/*
 * Describes a hole as a row of components from its origin to its open end, compares such holes,
 * and turns a through hole round so that it is told from its other end. ShouldThroughHoleBeFlipped
 * says whether the other end is the better origin, MayThroughHoleBeFlipped whether the ends are
 * alike, and Flip does the turning. The radii at the ends, on which both answers rest, may be
 * measured at origin and openEndOrigin, so these have to be set before.
 */
#include "features/holes/HoleFeatureDataUnit.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {
namespace {

bool IsKnown(const HoleSignatureComponentUnit& component) {
  return component.type >= QOR::HoleSignatureComponentTypeStraight &&
         component.type <= QOR::HoleSignatureComponentTypeEndFlip;
}

// All but the straight one come in pairs: what the one is from here, the other is from the far end.
QOR::HoleSignatureComponentType Flipped(QOR::HoleSignatureComponentType type) {
  if (type == QOR::HoleSignatureComponentTypeStraight) return type;
  // An odd value goes with the even one after it: 3 becomes 4 and 4 becomes 3, so flipping twice
  // gives the first type again. New types have to keep to this pairing.
  return QOR::HoleSignatureComponentType(type % 2 ? type + 1 : type - 1);
}

bool IsTapered(const HoleSignatureComponentUnit& component) {
  return component.type == QOR::HoleSignatureComponentTypeTapered ||
         component.type == QOR::HoleSignatureComponentTypeTaperedFlip;
}

bool IsPlanar(int face) { return BXUtils().EntityGetGeometryDefinition(face) == EntityClass::Plane; }

}  // namespace

bool HoleSignatureComponentUnit::IsBlendType(QOR::HoleSignatureComponentType type) {
  return type >= QOR::HoleSignatureComponentTypeBlend && type <= QOR::HoleSignatureComponentTypeSecondBlendFlip;
}

double HoleSignatureComponentUnit::GetData() const { return IsTapered(*this) ? angle : IsKnown(*this) ? radius : 0; }

// Takes single faces as they are and unpacks groups, in which the surface comes last: members 7,
// 8, 9 give the faces 7 and 8 and the surface 9. Groups are deleted once read, even those too
// small to use, so the caller must not use them afterwards. True only if a group gave a surface.
bool HoleSignatureComponentUnit::SetSurfaceAndFaces(const std::vector<int>& entities) {
  BXUtils kernel;
  bool isRead = false;
  for (const int entity : entities) {
    if (!kernel.EntityIsValid(entity)) continue;
    const EntityClass kind = kernel.EntityGetClass(entity);
    if (kind == EntityClass::Face) faces.push_back(entity);
    if (kind != EntityClass::Group) continue;
    const std::vector<int> members = kernel.GroupGetEntities(entity);
    if (members.size() > 1) {
      surface = members.back();
      faces.insert(faces.end(), members.begin(), members.end() - 1);
      isRead = true;
    }
    kernel.EntityDelete(entity);
  }
  return isRead;
}

bool HoleSignatureUnit::Flip() {
  if (!std::ranges::all_of(components, IsKnown)) return false;
  if (components.empty()) return true;
  const double whole = components.back().depth;
  std::ranges::reverse(components);
  for (std::size_t i = 0; i < components.size(); ++i) {
    // A depth is that of the component's far end. Depths 2, 5, 9 are 9, 5, 2 after the reversal
    // and become 9 - 5 = 4, 9 - 2 = 7 and 9. Going upwards, each step reads the next depth before
    // it is overwritten.
    components[i].depth = i + 1 < components.size() ? whole - components[i + 1].depth : whole;
    components[i].type = Flipped(components[i].type);
  }
  return true;
}

// Compares shape alone, without depths, surfaces or faces. The length of an ending component is
// left out, so holes that differ only in how far they go on are equivalent.
bool HoleSignatureUnit::IsEquivalentTo(const HoleSignatureUnit& other) const {
  return std::ranges::equal(components, other.components, [](const auto& a, const auto& b) {
    return a.type == b.type && IsEqualAngular(a.angle, b.angle) && IsEqualLinear(a.radius, b.radius) &&
           (a.isEnding || IsEqualLinear(a.length, b.length));
  });
}

HoleFeatureDataUnit::~HoleFeatureDataUnit() = default;

bool HoleFeatureDataUnit::ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other,
                                             double angularTolerance) const {
  // The axes are compared like points. For unit axes and small angles the distance between the
  // tips is about the angle in radians; opposite axes are 2 apart.
  return ArePositionsWithinTolerance(transform * zAxis, other.zAxis, angularTolerance);
}

bool HoleFeatureDataUnit::operator==(const HoleFeatureDataUnit& other) const {
  const auto isEqual = [](const HoleSignatureComponentUnit& a, const HoleSignatureComponentUnit& b) {
    return a.type == b.type && a.surface == b.surface && a.faces == b.faces && IsEqualLinear(a.angle, b.angle) &&
           IsEqualLinear(a.depth, b.depth) && IsEqualLinear(a.radius, b.radius);
  };
  return FeatureDataUnit::operator==(other) && profile == other.profile && holeType == other.holeType &&
         updateType == other.updateType && openEndUnder == other.openEndUnder && identifier == other.identifier &&
         ArePositionsCoincident(openEndOrigin, other.openEndOrigin) &&
         IsEqualLinear(originBlendRadius, other.originBlendRadius) &&
         IsEqualLinear(openEndBlendRadius, other.openEndBlendRadius) &&
         std::ranges::equal(signature.components, other.signature.components, isEqual);
}

void HoleFeatureDataUnit::CalculateOpenEndOrigin(double depth) { openEndOrigin = origin + depth * zAxis; }

// Zero stands for no radius to be told: no components, the open end of a blind hole, no surface,
// or one that is neither cylinder nor cone. A cone is measured at the end itself, as its radius
// changes along the axis.
double HoleFeatureDataUnit::CalculateRadiusAtHoleEnd(bool atOpenEnd) const {
  if (signature.components.empty() || (atOpenEnd && holeType == QOR::HoleFeatureTypeBlind)) return 0;
  const HoleSignatureComponentUnit& end = atOpenEnd ? signature.components.back() : signature.components.front();
  if (!end.surface) return 0;
  BXUtils kernel;
  const EntityClass surface = kernel.EntityGetClass(end.surface);
  double radius = 0;
  if (surface == EntityClass::Cylinder) radius = end.radius;
  if (surface == EntityClass::Cone) {
    kernel.ConeGetRadiusAtPosition(end.surface, atOpenEnd ? openEndOrigin : origin, radius);
  }
  return std::max(radius, 0.0);
}

bool HoleFeatureDataUnit::Flip() {
  if (holeType != QOR::HoleFeatureTypeThrough) return true;
  // The signature is flipped last among the tests, and changes nothing when it fails, so a hole
  // that can't be flipped stays whole.
  if (unders.size() != 1 || !signature.Flip()) return false;
  std::ranges::reverse(faces);
  std::swap(originBlendRadius, openEndBlendRadius);
  std::swap(origin, openEndOrigin);
  // The two ends change places, with openEndFace standing in where there is no openEndUnder. From
  // unders {11}, openEndUnder 0 and openEndFace 14 come unders {14} and 11 for both others.
  openEndUnder = std::exchange(unders.front(), openEndUnder ? openEndUnder : openEndFace);
  openEndFace = openEndUnder;
  zAxis = -zAxis;
  // With both axes turned, the frame stays right-handed and its y axis stays where it was.
  xAxis = -xAxis;
  // A single cone reaches both ends; it tells its radius at the origin.
  std::vector<HoleSignatureComponentUnit>& components = signature.components;
  // Has to come after the swap of the origins, so that the radius is measured at the new one. If
  // it can't be measured, the old radius stays.
  const double radius = components.size() == 1 && IsTapered(components[0]) ? CalculateRadiusAtHoleEnd(false) : 0;
  if (radius > 0) components[0].radius = radius;
  return true;
}

// True when the ends are alike in all that ShouldThroughHoleBeFlipped looks at, which then answers
// false: neither direction is better, and either can be taken.
bool HoleFeatureDataUnit::MayThroughHoleBeFlipped(const std::set<int>& seedUnders) const {
  const int under = GetUnder();
  return holeType == QOR::HoleFeatureTypeThrough && under &&
         seedUnders.contains(under) == seedUnders.contains(openEndUnder) &&
         IsEqualLinear(CalculateRadiusAtHoleEnd(false), CalculateRadiusAtHoleEnd(true)) &&
         IsPlanar(under) == IsPlanar(openEndUnder);
}

bool HoleFeatureDataUnit::ShouldThroughHoleBeFlipped(const std::set<int>& seedUnders) const {
  if (holeType != QOR::HoleFeatureTypeThrough) return false;
  const int under = GetUnder();
  const bool endsOnSeed = seedUnders.contains(openEndUnder);
  // The first difference decides: an end on the seed, then the wider end, then a planar face. With
  // radii of 0.003 at the origin and 0.005 at the open end the hole should be flipped, unless only
  // the origin is on the seed.
  if (endsOnSeed != seedUnders.contains(under)) return endsOnSeed;
  const double atOrigin = CalculateRadiusAtHoleEnd(false), atOpenEnd = CalculateRadiusAtHoleEnd(true);
  if (!IsEqualLinear(atOrigin, atOpenEnd)) return atOpenEnd > atOrigin;
  return under && !IsPlanar(under) && IsPlanar(openEndUnder);
}

}  // namespace VOVERAD019

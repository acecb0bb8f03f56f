/*
 * Brings the copies in a group into line with its first member, judged by the face that goes with
 * each. The constructor takes from that member a mode, a sense and an offset against its face.
 * CreateGroupRecords then measures each copy in the same way, reverses it if its sense differs,
 * shifts it along its own direction to the same offset, and makes its record. Without a mode the
 * copies keep the transforms they were found with.
 */
#include "features/clones/CloneGroupNormalisation.h"

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

CloneGroupNormalisation::CloneGroupNormalisation(const CloneSampleFeature& sample, const CloneCandidateGroup& group,
                                                 const std::vector<CloneMatch>& matches)
    : sample_(sample), group_(group), matches_(matches) {
  // The group must have an entry. A negative index stands for the sample itself, which hasn't
  // moved, hence the identity.
  const auto& [first, entity] = *group.begin();
  if (entity.first) ComputeGroupReference(Place(first < 0 ? Xform() : matches[first].transform), entity);
}

std::vector<CloneFeatureDataUnit> CloneGroupNormalisation::CreateGroupRecords(int search) const {
  std::vector<CloneFeatureDataUnit> records;
  for (const auto& [index, face] : group_) {
    if (index < 0) continue;
    // Worked on as a copy, so the match in the list stays as it was found.
    CloneMatch match = matches_[index];
    if (face.first && DecideCandidateReversal(match, face)) sample_.ReverseFoundClone(match);
    // Comes after the reversal, because the shift is worked out from the match's transform, which
    // must be the final one.
    if (face.first && sample_.GetOriginCouldBeNormalised()) AdjustCloneTransform(match.transform, face);
    records.push_back(sample_.CreateCloneFeatureDataUnit(match, search));
  }
  return records;
}

void CloneGroupNormalisation::ComputeGroupReference(const Member& member, const PlacedEntity& entity) {
  GeometryDefinition face;
  referenceClass_ = sample_.GetBodies().EntityGetGlobalGeometryDefinition(entity, face);
  referenceRadius_ = face.radius;
  const bool isPlane = referenceClass_ == EntityClass::Plane;
  const bool isSphere = referenceClass_ == EntityClass::Sphere;
  if (isSphere || (!isPlane && AreDirsParallel(member.direction, face.axis))) FollowRoundFace(member, face);
  // Nothing is left to do if a mode was found. A direction square to the axis points to neither
  // side, so it gives no sense to compare.
  if (mode_ != Mode::None || isSphere || AreDirsPerpendicular(member.direction, face.axis)) return;
  mode_ = Mode::Axial;
  referenceSense_ = DotProduct(member.direction, face.axis) >= 0;
  Vec foot;
  if (isPlane && IntersectLineWithPlane(member.origin, member.direction, face.position, face.axis, &foot)) {
    // An origin 3 above the plane, with a direction straight up, gives 3; with a direction
    // straight down, -3.
    referenceOffset_ = DotProduct(member.origin - foot, member.direction);
  }
}

CloneGroupNormalisation::Member CloneGroupNormalisation::Place(const Xform& transform) const {
  // A match's transform leads from the copy to the sample, so its inverse puts the sample's frame
  // where the copy is.
  return {sample_.GetFramePointInverseTransformed(transform), sample_.GetFrameDirectionInverseTransformed(transform)};
}

void CloneGroupNormalisation::FollowRoundFace(const Member& member, const GeometryDefinition& face) {
  Vec point;
  if (!GetFaceReferencePoint(member.origin, face, face.radius, point)) return;
  const Vec outwards = member.origin - point;
  // An origin right on the reference point has no way outwards, and a zero vector can't be made a
  // direction.
  if (outwards.IsZero()) return;
  const Dir radial(outwards);
  const double alongRadius = DotProduct(radial, member.direction);
  const Vec tangent = CrossProduct(radial, face.axis);
  // The tangent vanishes where the radius runs along the axis, so it is tested before it is made a
  // direction.
  const double alongTangent = tangent.IsZero() ? 0 : DotProduct(Dir(tangent), member.direction);
  if (IsZeroLinear(alongRadius) && IsZeroLinear(alongTangent)) return;  // it runs past, as a keyway on a shaft
  // The stronger part decides: 0.8 along the tangent and 0.6 along the radius is tangential.
  const bool isTangential = std::abs(alongTangent) > std::abs(alongRadius);
  mode_ = isTangential ? Mode::Tangential : Mode::Radial;
  referenceSense_ = (isTangential ? alongTangent : alongRadius) > 0;
  referenceOffset_ = DotProduct(member.direction, outwards);
}

// False when the origin lies on the axis of a torus.
bool CloneGroupNormalisation::GetFaceReferencePoint(const Vec& origin, const GeometryDefinition& face, double radius,
                                                    Vec& point) const {
  point = face.position;
  if (referenceClass_ == EntityClass::Cylinder || referenceClass_ == EntityClass::Cone) {
    point = ProjectPointOnLine(origin, face.position, face.axis);
  } else if (referenceClass_ == EntityClass::Torus) {
    const Vec outwards = origin - ProjectPointOnLine(origin, face.position, face.axis);
    if (outwards.IsZero()) return false;
    // Gives the nearest point on the circle in the middle of the tube. For radius 5 around z and
    // an origin at (8, 0, 2), that is (5, 0, 0).
    point += Vec(Dir(outwards)) * radius;
  }
  return true;
}

bool CloneGroupNormalisation::DecideCandidateReversal(const CloneMatch& match, const PlacedEntity& entity) const {
  if (mode_ == Mode::None || !sample_.GetIsReversible()) return false;
  const Member member = Place(match.transform);
  GeometryDefinition face;
  sample_.GetBodies().EntityGetGlobalGeometryDefinition(entity, face);
  // If the first member points against its axis, the sense is false; a copy with 0.9 along its
  // axis then differs and is reversed.
  if (mode_ == Mode::Axial) return (DotProduct(member.direction, face.axis) >= 0) != referenceSense_;
  Vec point;
  if (!GetFaceReferencePoint(member.origin, face, face.radius, point)) return false;
  const Vec outwards = member.origin - point;
  // The factors stand in the same order as in FollowRoundFace, since swapping them would turn the
  // sign. The length doesn't matter, as only the sign is used.
  const Vec along = mode_ == Mode::Radial ? outwards : CrossProduct(outwards, face.axis);
  return (DotProduct(along, member.direction) >= 0) != referenceSense_;
}

void CloneGroupNormalisation::AdjustCloneTransform(Xform& transform, const PlacedEntity& entity) const {
  // Along the axis of anything but a plane no offset was taken, so there is nothing to shift to.
  if (mode_ == Mode::None || (mode_ == Mode::Axial && referenceClass_ != EntityClass::Plane)) return;
  const Member member = Place(transform);
  GeometryDefinition face;
  sample_.GetBodies().EntityGetGlobalGeometryDefinition(entity, face);
  Vec point = member.origin;
  if (mode_ == Mode::Axial) {
    IntersectLineWithPlane(member.origin, member.direction, face.position, face.axis, &point);
  } else if (!GetFaceReferencePoint(member.origin, face, referenceRadius_, point)) {
    point = member.origin;
  }
  const double offset = DotProduct(member.origin - point, member.direction);
  // The origin must move along the copy's direction by what its offset lacks: 2 if the first
  // member has 3 and the copy 1. The transform leads the other way, from copy to sample, so the
  // step is turned by the rotation and subtracted.
  transform.translation -= transform.rotation * (Vec(member.direction) * (referenceOffset_ - offset));
}

}  // namespace VOVERAD019

/*
 * Keeps the relationships of one entity sorted by type, so that a binary search finds those of a
 * type, and records how far each search has got. A bit for the whole type overrides the finer
 * records by subtype, partner, direction or plane, which matter only until it is set. Those
 * records sit in the copy-on-write part: reading goes through the arrow, and only changes call
 * Edit.
 */
#include "relations/finder/FoundRelationshipData.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019 {
namespace {

// The subtypes that are searched one by one; none where the whole geometry is searched at once.
std::span<const GeometrySubtype> GetSearchedSubtypes(const GeometryData& geometry,
                                                     QOR::GeometricFindRelationshipType type) {
  // The order matters, as the cases below take slices: the first two are centre and axis, the last
  // two axis and plane.
  static constexpr GeometrySubtype subtypes[] = {GeometrySubtype::Centre, GeometrySubtype::Axis,
                                                 GeometrySubtype::Plane};
  const std::span<const GeometrySubtype> all = subtypes;
  if (geometry.GetType() != QOR::GeometricFindGeometryTypeTorus &&
      geometry.GetType() != QOR::GeometricFindGeometryTypeCircle)
    return {};
  switch (type) {
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
      return all;
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
      return all.first(2);
    case QOR::GeometricFindRelationshipTypeSameDirection:
      return all.last(2);
    default:
      return {};
  }
}

}  // namespace

std::vector<FoundRelationship*> FoundRelationshipData::GetFoundRelationships(Type type) const {
  // Relies on the sorting by type that AddFoundRelationship keeps up. The result is a copy, so
  // later additions do not change it.
  const auto found = std::ranges::equal_range(foundRelationships_, type, {}, &FoundRelationship::GetType);
  return {found.begin(), found.end()};
}

const FoundRelationship* FoundRelationshipData::GetCompleteClass(Type type) const {
  if (!completedTypes_.test(type)) return nullptr;
  const auto found = std::ranges::equal_range(foundRelationships_, type, {}, &FoundRelationship::GetType);
  return found.size() == 1 ? found.front() : nullptr;
}

void FoundRelationshipData::AddFoundRelationship(FoundRelationship* relationship) {
  const auto end =
      std::ranges::upper_bound(foundRelationships_, relationship->GetType(), {}, &FoundRelationship::GetType);
  // The new one goes behind the others of its type, which keeps the order of finding. Only the
  // last of them is compared, so a repeat is noticed when it directly follows: A, A gives one
  // entry, but A, B, A gives three.
  if (end == foundRelationships_.begin() || *std::prev(end) != relationship) {
    foundRelationships_.insert(end, relationship);
  }
}

void FoundRelationshipData::SetRelationshipTypeCompleted(Type type, GeometrySubtype subtype) {
  const std::span<const GeometrySubtype> searched = GetSearchedSubtypes(geometry_, type);
  if (!searched.empty()) {
    const bool isWhole = subtype == GeometrySubtype::Whole;
    // For planes and axes a search of the whole geometry does not stand for those of the subtypes,
    // so it records nothing; for directions it completes the type at once.
    if (isWhole && type != QOR::GeometricFindRelationshipTypeSameDirection) return;
    if (!isWhole) {
      std::set<GeometrySubtype>& completed = rare_.Edit().subtypes[type];
      // A subtype outside the list is ignored, such as the plane for an axis search. For
      // directions, the axis alone gives 1 of 2 and returns; the plane then makes 2 and sets the
      // bit.
      if (std::ranges::count(searched, subtype)) completed.insert(subtype);
      if (completed.size() < searched.size()) return;
    }
  }
  completedTypes_.set(type);
}

bool FoundRelationshipData::IsRelationshipTypeCompleted(Type type, GeometrySubtype subtype) const {
  if (completedTypes_.test(type)) return true;
  const auto completed = rare_->subtypes.find(type);
  return completed != rare_->subtypes.end() && completed->second.contains(subtype);
}

bool FoundRelationshipData::IsSymmetryPartnerCompleted(const RefDefPair& partner) const {
  return completedTypes_.test(QOR::GeometricFindRelationshipTypeSymmetric) || rare_->symmetryPartners.contains(partner);
}

bool FoundRelationshipData::IsSameProjectionDirectionCompleted(const Dir& direction) const {
  return completedTypes_.test(QOR::GeometricFindRelationshipTypeSameProjection) ||
         rare_->sameProjectionDirections.contains(direction);
}

// Axes that are not parallel have one plane at most, which the first search has found.
void FoundRelationshipData::AddCoplaxisPlanes(const GeometryData& plane, const std::vector<RefDefPair>& partners) {
  if (completedTypes_.test(QOR::GeometricFindRelationshipTypeCoplaxis)) return;
  const CanonicalPlane searched = MakeCanonicalPlane(plane.GetPosition(), plane.GetDirection());
  for (const RefDefPair& partner : partners) {
    const auto [entry, isNew] = rare_.Edit().coplaxisPlanes.try_emplace(partner);
    CoplaxisPlaneRecord& record = entry->second;
    // Whether the axes are parallel is worked out once, with the first plane for this partner.
    // After three calls with different planes, a parallel partner has three in its record, any
    // other just the first.
    if (isNew) record.areParallel = AreDirsParallel(GeometryData(partner).GetDirection(), geometry_.GetDirection());
    if (isNew || record.areParallel) record.planes.push_back(searched);
  }
}

bool FoundRelationshipData::IsCoplaxisCompletedWith(const RefDefPair& partner,
                                                    const CoplaxisPlaneRecord** record) const {
  const bool isCompleted = completedTypes_.test(QOR::GeometricFindRelationshipTypeCoplaxis);
  const auto searched = rare_->coplaxisPlanes.find(partner);
  // Without a record the caller's pointer stays as it was, so it needs a value beforehand. With
  // one, parallel axes count as complete only once the whole type is.
  if (searched == rare_->coplaxisPlanes.end()) return isCompleted;
  if (record) *record = &searched->second;
  return isCompleted || !searched->second.areParallel;
}

}  // namespace VOVERAD019

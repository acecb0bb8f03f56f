/*
 * Records how entities and objects changed and answers later what their transforms and sizes
 * became. The typed setters for entities build a change and hand it to AddEntityChange, which
 * merges it into the record or replaces that, and notes the old size on first need. Queries add
 * the recorded difference to that old size, so changes must be reported while the model still has
 * its old geometry. Objects carry transforms only and have no old sizes.
 */
#include "solver/SolutionChangeData.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

void SolutionChangeData::EntityChangeData::SetTransform(const KernelMatrix& matrix) {
  isTransformed = true;
  transform = matrix;
}

void SolutionChangeData::EntityChangeData::SetMajorRadius(double change) {
  isMajorRadiusChanged = true;
  majorRadiusChange = change;
}

void SolutionChangeData::EntityChangeData::SetMinorRadius(double change) {
  isMinorRadiusChanged = true;
  minorRadiusChange = change;
}

void SolutionChangeData::EntityChangeData::SetHalfAngle(double change) {
  isHalfAngleChanged = true;
  halfAngleChange = change;
}

void SolutionChangeData::EntityChangeData::SetReblend(double oldRadius, double change) {
  isReblended = true;
  reblendOldRadius = oldRadius;
  reblendRadiusChange = change;
}

void SolutionChangeData::EntityChangeData::Merge(const EntityChangeData& later) {
  // Differences start at 0, so that the first one just adds.
  if (later.isTransformed) {
    // A second transform is composed with the first, not put in its place. Transforms do not
    // commute, so the order of the two matters.
    SetTransform(isTransformed ? Xform(Xform(later.transform), Xform(transform)).ToKernelTransform() : later.transform);
  }
  // Differences add up: a change of 2 followed by one of 3 is kept as 5.
  if (later.isMajorRadiusChanged) SetMajorRadius(majorRadiusChange + later.majorRadiusChange);
  if (later.isMinorRadiusChanged) SetMinorRadius(minorRadiusChange + later.minorRadiusChange);
  if (later.isHalfAngleChanged) SetHalfAngle(halfAngleChange + later.halfAngleChange);
  if (later.isReblended) {
    // The old radius is that of the first reblend. From 4 to 5 and then to 7, the record keeps 4
    // and a change of 1 + 2 = 3.
    SetReblend(isReblended ? reblendOldRadius : later.reblendOldRadius,
               reblendRadiusChange + later.reblendRadiusChange);
  }
  // A merge can raise these flags but does not clear them.
  isChamferEdit |= later.isChamferEdit;
  isDependentOffset |= later.isDependentOffset;
}

void SolutionChangeData::AddEntityChange(int entity, const EntityChangeData& change) {
  // The record is made here even when the change has no flag set, and the entity then counts as
  // changed.
  EntityChangeData& known = entities_[entity];
  if (accumulate_) {
    known.Merge(change);
  } else {
    known = change;
  }

  OldSizes& old = oldSizes_[entity];
  // An old size is read once and stays, even when the record is replaced. For a radius of 10, a
  // change of 2 and then one of 3 give 15 when accumulating and 13 when replacing, both counted
  // from 10. The kernel is asked only when a size is still lacking.
  const bool needsMajorRadius = change.isMajorRadiusChanged && !old.majorRadius;
  const bool needsMinorRadius = change.isMinorRadiusChanged && !old.minorRadius;
  const bool needsHalfAngle = change.isHalfAngleChanged && !old.halfAngle;
  if (needsMajorRadius || needsMinorRadius || needsHalfAngle) {
    GeometryDefinition geometry;
    BXUtils().EntityGetGeometryDefinition(entity, geometry);
    if (needsMajorRadius) old.majorRadius = geometry.radius;
    if (needsMinorRadius) old.minorRadius = geometry.minorRadius;
    if (needsHalfAngle) old.halfAngle = geometry.halfAngle;
  }
  // The old blend radius comes from the caller, not from the model. A reblend that keeps its
  // radius stores none, so that a later one with a real change still can.
  if (change.isReblended && !IsZeroLinear(change.reblendRadiusChange) && !old.reblendRadius) {
    old.reblendRadius = change.reblendOldRadius;
  }
}

// One entity can have changed in several ways, told one after the other.
SolutionChangeData::EntityChangeData SolutionChangeData::GetStart(int entity) const {
  // When accumulating, the start is empty because Merge adds the record afterwards; starting from
  // the record would count its other changes twice, turning a minor radius change of 2 into 4.
  // When replacing, the start is the record itself, so that setting one kind of change keeps the
  // others.
  const auto known = entities_.find(entity);
  return accumulate_ || known == entities_.end() ? EntityChangeData() : known->second;
}

void SolutionChangeData::AddEntityTransform(int entity, const KernelMatrix& transform) {
  EntityChangeData change = GetStart(entity);
  change.SetTransform(transform);
  AddEntityChange(entity, change);
}

void SolutionChangeData::AddEntityMajorRadiusChange(int entity, double difference) {
  EntityChangeData change = GetStart(entity);
  change.SetMajorRadius(difference);
  AddEntityChange(entity, change);
}

void SolutionChangeData::AddEntityMinorRadiusChange(int entity, double difference) {
  EntityChangeData change = GetStart(entity);
  change.SetMinorRadius(difference);
  AddEntityChange(entity, change);
}

void SolutionChangeData::AddEntityHalfAngleChange(int entity, double difference) {
  EntityChangeData change = GetStart(entity);
  change.SetHalfAngle(difference);
  AddEntityChange(entity, change);
}

void SolutionChangeData::AddObjectTransform(Object* object, const KernelMatrix& transform) {
  EntityChangeData change;
  change.SetTransform(transform);
  if (accumulate_) {
    objects_[object].Merge(change);
  } else {
    objects_[object].SetTransform(transform);
  }
}

void SolutionChangeData::RemoveObject(Object* object) { objects_.erase(object); }

void SolutionChangeData::ReplaceEntityTags(const std::map<int, int>& newTags) {
  // Moved records wait in separate maps, so that chained tags do not run into each other. With 1
  // to 2 and 2 to 3, the record of 1 ends at 2 and that of 2 at 3; written back at once, the first
  // would be moved on to 3.
  std::map<int, EntityChangeData> changes;
  std::map<int, OldSizes> sizes;
  for (const auto& [oldTag, newTag] : newTags) {
    const auto found = entities_.find(oldTag);
    if (found == entities_.end()) continue;
    changes[newTag] = found->second;
    // Both maps get their entry in AddEntityChange, so the old sizes have to move along with the
    // record. Without them a query would count from 0.
    sizes[newTag] = oldSizes_[oldTag];
    entities_.erase(found);
    oldSizes_.erase(oldTag);
  }
  entities_.merge(changes);
  oldSizes_.merge(sizes);
}

void SolutionChangeData::GetChangedEntities(std::vector<int>& entities) const {
  // What the caller had in the list is dropped. The tags come out in ascending order, as the map
  // keeps them.
  entities.clear();
  for (const auto& [entity, change] : entities_) entities.push_back(entity);
}

void SolutionChangeData::GetChangedObjects(std::vector<Object*>& objects) const {
  objects.clear();
  for (const auto& [object, change] : objects_) objects.push_back(object);
}

// The flag is a pointer to a member, so one lookup serves all kinds of change. The result points
// into the map and holds until that record is erased.
const SolutionChangeData::EntityChangeData* SolutionChangeData::Find(int entity, bool EntityChangeData::*flag) const {
  const auto found = entities_.find(entity);
  return found != entities_.end() && found->second.*flag ? &found->second : nullptr;
}

// Gives 0 both for an unknown entity and for a size that was not noted.
double SolutionChangeData::OldSize(int entity, std::optional<double> OldSizes::*size) const {
  const auto found = oldSizes_.find(entity);
  return found == oldSizes_.end() ? 0 : (found->second.*size).value_or(0);
}

bool SolutionChangeData::IsEntityTransformed(int entity, KernelMatrix* transform) const {
  const EntityChangeData* const change = Find(entity, &EntityChangeData::isTransformed);
  // The output is written only when there is such a change; otherwise the caller's value stays.
  // The size queries below do the same.
  if (change && transform) *transform = change->transform;
  return change;
}

bool SolutionChangeData::IsObjectTransformed(Object* object, KernelMatrix* transform) const {
  const auto found = objects_.find(object);
  if (found == objects_.end() || !found->second.isTransformed) return false;
  if (transform) *transform = found->second.transform;
  return true;
}

bool SolutionChangeData::IsEntityMajorRadiusChanged(int entity, double* radius) const {
  const EntityChangeData* const change = Find(entity, &EntityChangeData::isMajorRadiusChanged);
  if (change && radius) *radius = OldSize(entity, &OldSizes::majorRadius) + change->majorRadiusChange;
  return change;
}

bool SolutionChangeData::IsEntityMinorRadiusChanged(int entity, double* radius) const {
  const EntityChangeData* const change = Find(entity, &EntityChangeData::isMinorRadiusChanged);
  if (change && radius) *radius = OldSize(entity, &OldSizes::minorRadius) + change->minorRadiusChange;
  return change;
}

bool SolutionChangeData::IsEntityHalfAngleChanged(int entity, double* angle) const {
  const EntityChangeData* const change = Find(entity, &EntityChangeData::isHalfAngleChanged);
  if (change && angle) *angle = OldSize(entity, &OldSizes::halfAngle) + change->halfAngleChange;
  return change;
}

bool SolutionChangeData::IsEntityReblended(int entity, double* radius) const {
  const EntityChangeData* const change = Find(entity, &EntityChangeData::isReblended);
  if (change && radius) {
    *radius = change->reblendRadiusChange;
    // A zero change is reported as 0 and not as the old radius, which tells the caller that the
    // blend keeps its size. Otherwise an old radius of 4 and a change of 3 give 7.
    if (!IsZeroLinear(*radius)) *radius += OldSize(entity, &OldSizes::reblendRadius);
  }
  return change;
}

}  // namespace VOVERAD019

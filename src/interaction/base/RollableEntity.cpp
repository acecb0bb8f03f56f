/*
 * Counts the references on an object, numbers objects as they are made, and leads both ways of
 * putting a state back to RestoreStateFrom unless a class overrides them.
 */
#include "interaction/base/RollableEntity.h"

namespace VOVERAD019 {

Entity::~Entity() = default;

bool Entity::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>&) {
  return invalid.empty();
}

void ReleaseReference::operator()(RollableEntity* object) const { object->Release(); }

RollableEntity::RollableEntity()
    : creationNumber_([] {
        static std::uint64_t last = 0;
        return ++last;
      }()) {}

RollableEntity::~RollableEntity() = default;

void RollableEntity::Release() {
  if (--references_ == 0) delete this;
}

void RollableEntity::AssignFrom(const RollableEntity& copy) { RestoreStateFrom(copy); }

void RollableEntity::ReassignFrom(const RollableEntity& copy) { AssignFrom(copy); }

RollableReference RollableEntity::FillCopy(RollableEntity* detached) const {
  // Takes the object over before copying, so that it is released if copying throws.
  RollableReference copy(detached);
  CopyStateTo(*copy);
  return copy;
}

}  // namespace VOVERAD019

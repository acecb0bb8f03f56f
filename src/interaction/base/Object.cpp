#include "interaction/base/Object.h"

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

Object::Object(Interaction* interaction, QOR::ObjectType type) : TaggedEntity(interaction, type) {}

Object::~Object() = default;

void Object::CopyStateTo(RollableEntity& target) const {
  TaggedEntity::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Object*>(&target)) copy->notes_ = notes_;
}

void Object::RestoreStateFrom(const RollableEntity& source) {
  TaggedEntity::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Object*>(&source)) notes_ = copy->notes_;
}

void Object::RemoveReference(ReferenceBase*) {}

const char* Object::GetApplicationString() const { return notes_.text.empty() ? nullptr : notes_.text.c_str(); }

void Object::SetApplicationString(const char* text) {
  std::string newText = text ? text : "";
  if (newText == notes_.text) return;
  NotifyModified();
  notes_.text = std::move(newText);
}

void Object::SetApplicationData(std::uint64_t data) {
  NotifyModified();
  notes_.data = data;
}

void Object::SetApplicationProperty(int property) {
  if (HasApplicationProperty(property)) return;
  NotifyModified();
  notes_.properties.insert(property);
}

void Object::RemoveApplicationProperty(int property) {
  if (!HasApplicationProperty(property)) return;
  NotifyModified();
  notes_.properties.erase(property);
}

bool Object::CheckValidityOfUsedObject(TaggedEntity* used, std::vector<TaggedEntity*>& invalid,
                                       std::vector<QOR::InvalidityType>& types) {
  const Interaction* const interaction = GetInteraction();
  const bool isKnown = interaction && BaseOf(interaction)->CheckIsValidObject(used);
  if (used && !(isKnown && dynamic_cast<Reference*>(used))) {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeUsedObject);
  }
  return invalid.empty();
}

}  // namespace VOVERAD019

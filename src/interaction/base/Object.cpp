#include "interaction/base/Object.h"

#include <algorithm>
#include <set>

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "relations/FoundData.h"

namespace VOVERAD019 {

Object::Object(Interaction* interaction, QOR::ObjectType type) : TaggedEntity(interaction, type) {}

Object::~Object() = default;

void Object::CopyStateTo(RollableEntity& target) const {
  TaggedEntity::CopyStateTo(target);
  auto* const copy = dynamic_cast<Object*>(&target);
  if (!copy) return;
  copy->notes_ = notes_;
  copy->foundData_ = foundData_;
}

void Object::RestoreStateFrom(const RollableEntity& source) {
  TaggedEntity::RestoreStateFrom(source);
  const auto* const copy = dynamic_cast<const Object*>(&source);
  if (!copy) return;
  notes_ = copy->notes_;
  foundData_ = copy->foundData_;
}

void Object::ReassignFrom(const RollableEntity& copy) {
  FoundData* const data = foundData_;
  const std::vector<Object*> named = GetNamedObjects();
  const std::set<const Object*> living(named.begin(), named.end());
  const TagManager& tags = *BaseOf(GetInteraction())->GetTagManager();
  Change([&] {
    TaggedEntity::ReassignFrom(copy);
    ForgetObjects([&](const Object* object) { return !living.contains(object) && !tags.ContainsTaggedEntity(object); });
  });
  foundData_ = data;
}

void Object::Destroy() {
  Interaction* const interaction = GetInteraction();
  const std::vector<int> own = GetOwnGeometry();
  for (Object* const object : GetNamedObjects()) object->RemoveUsingObject(this);
  if (foundData_) foundData_->ClearQORObject();
  TaggedEntity::Destroy();
  for (const int geometry : own) Reference::DestroyInteractionReferences(interaction, geometry);
}

bool Object::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  TaggedEntity::CheckValidity(invalid, types);
  if (!NamesLiveObjects()) {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeUsedObject);
  }
  return invalid.empty();
}

void Object::RegisterWithInteraction() {
  UseNamedObjects();
  TaggedEntity::RegisterWithInteraction();
}

// What it names.

void Object::ForgetObjects(const IsForgotten&) {}

std::vector<Object*> Object::GetNamedObjects() const {
  std::vector<Object*> named;
  std::set<const Object*> known;
  const_cast<Object*>(this)->ForgetObjects([&](Object* object) {
    if (known.insert(object).second) named.push_back(object);
    return false;
  });
  return named;
}

bool Object::NamesLiveObjects() const {
  const Interaction* const interaction = GetInteraction();
  return !interaction || std::ranges::all_of(GetNamedObjects(), [&](Object* object) {
    if (!BaseOf(interaction)->CheckIsValidObject(object)) return false;
    const auto* const reference = dynamic_cast<const ReferenceBase*>(object);
    return !reference || std::ranges::count(reference->GetUsingObjects(), this) > 0;
  });
}

void Object::UseNamedObjects() {
  for (Object* const object : GetNamedObjects()) object->AddUsingObject(this);
}

void Object::Change(const std::function<void()>& edit) {
  NotifyModified();
  const std::vector<Object*> before = GetNamedObjects();
  edit();
  const std::vector<Object*> after = GetNamedObjects();
  const std::set<const Object*> former(before.begin(), before.end()), present(after.begin(), after.end());
  for (Object* const object : before) {
    if (!present.contains(object)) object->RemoveUsingObject(this);
  }
  for (Object* const object : after) {
    if (!former.contains(object)) object->AddUsingObject(this);
  }
}

void Object::Forget(Object* object) {
  bool isNamed = false;
  const auto isIt = [&](const Object* named) { return named == object; };
  ForgetObjects([&](const Object* named) {
    isNamed = isNamed || isIt(named);
    return false;
  });
  if (isNamed) Change([&] { ForgetObjects(isIt); });
}

void Object::RemoveReference(ReferenceBase* reference) { Forget(reference); }

void Object::SetFoundData(FoundData* data) {
  if (data == foundData_) return;
  NotifyModified();
  if (foundData_ && data) foundData_->ClearQORObject();
  foundData_ = data;
}

// Notes.

const char* Object::GetApplicationString() const { return notes_->text.empty() ? nullptr : notes_->text.c_str(); }

void Object::SetApplicationString(const char* text) {
  std::string newText = text ? text : "";
  if (newText == notes_->text) return;
  NotifyModified();
  notes_.Edit().text = std::move(newText);
}

void Object::SetApplicationData(std::uint64_t data) {
  NotifyModified();
  notes_.Edit().data = data;
}

void Object::SetApplicationProperty(int property) {
  if (HasApplicationProperty(property)) return;
  NotifyModified();
  notes_.Edit().properties.insert(property);
}

void Object::RemoveApplicationProperty(int property) {
  if (!HasApplicationProperty(property)) return;
  NotifyModified();
  notes_.Edit().properties.erase(property);
}

}  // namespace VOVERAD019

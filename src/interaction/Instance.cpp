#include "interaction/Instance.h"

#include <algorithm>

#include "geometry/owned/CoordinateSystem.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClassReference.h"

namespace VOVERAD019 {
namespace {

Xform PlacementOf(const KernelMatrix* transform) { return transform ? Xform(*transform) : Xform(); }

// Destroys what the list holds. Each of them takes itself out of the list, which keeps what it held: an undone
// destruction must find it.
template <class List, class End>
void EndAll(List& list, End end) {
  const List ended = std::exchange(list, {});
  for (auto* const object : ended) end(object);
  list = ended;
}

template <class List, class T>
bool Holds(const List& list, const T* object) {
  return std::find(list.begin(), list.end(), object) != list.end();
}

}  // namespace

Instance::Instance(Interaction* interaction, Part* part, const KernelMatrix* transform)
    : SerializableObject(interaction, QOR::ObjectTypeInstance), part_(part), transform_(PlacementOf(transform)) {
  NotifyCreated();
}

Instance::Instance(Interaction* interaction, const QORBody& body, const KernelMatrix* transform)
    : SerializableObject(interaction, QOR::ObjectTypeInstance), transform_(PlacementOf(transform)) {
  if (!interaction || !body.IsNotNull()) return;
  part_ = QORPart(interaction, body, false);
  NotifyCreated();
}

Instance::~Instance() = default;

Instance* Instance::Create(Interaction* interaction, Part* part, const KernelMatrix* transform) {
  auto* const instance = new Instance(interaction, part, transform);
  instance->RegisterWithInteraction();
  part->AddInstance(instance);
  return instance;
}

Instance* Instance::Create(Interaction* interaction, const QORBody& body, const KernelMatrix* transform) {
  interaction->BodyAdded(body);
  auto* const instance = new Instance(interaction, body, transform);
  instance->RegisterWithInteraction();
  return instance;
}

bool Instance::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (GetType() != QOR::ObjectTypeInstance) report(QOR::InvalidityTypeOwnContent);

  const Interaction* const interaction = GetInteraction();
  const auto isKnown = [&](const Entity* object) { return interaction && interaction->CheckIsValidObject(object); };
  const std::vector<QORBody>& bodies = part_.GetParentBodies();
  if (bodies.empty() || !std::ranges::all_of(bodies, &QORBody::IsBody)) {
    report(QOR::InvalidityTypeDeadEntity);
  } else if (Part* const part = part_.GetPart()) {
    if (!isKnown(part) || part->GetType() != QOR::ObjectTypePart) report(QOR::InvalidityTypeUsedObject);
  } else if (bodies.size() > 1) {
    report(QOR::InvalidityTypeOwnContent);
  }

  for (const Reference* const reference : references_) {
    if (!isKnown(reference) || reference->GetType() != QOR::ObjectTypeReference) {
      report(QOR::InvalidityTypeUsedObject);
    }
  }
  for (const EquivalenceClassReference* const reference : classReferences_) {
    if (!isKnown(reference) || reference->GetType() != QOR::ObjectTypeEquivalenceClassReference) {
      report(QOR::InvalidityTypeUsedObject);
    }
  }
  return invalid.empty();
}

RollableReference Instance::Clone() const { return FillCopy(new Instance(nullptr, QORBody(), nullptr)); }

void Instance::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Instance*>(&target)) copy->TakeFieldsOf(*this);
}

void Instance::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Instance*>(&source)) TakeFieldsOf(*copy);
}

void Instance::TakeFieldsOf(const Instance& other) {
  part_ = other.part_;
  transform_ = other.transform_;
  references_ = other.references_;
  classReferences_ = other.classReferences_;
  coordinateSystems_ = other.coordinateSystems_;
}

void Instance::Destroy() {
  EndAll(references_, [](Reference* reference) { reference->Destroy(); });
  EndAll(classReferences_, [](EquivalenceClassReference* reference) { reference->Destroy(); });
  EndAll(coordinateSystems_, [this](CoordinateSystem* system) { system->RemoveInstance(this); });
  if (part_.GetPart()) part_.GetPart()->RemoveInstance(this);
  SerializableObject::Destroy();
}

void Instance::RemoveReference(ReferenceBase* reference) {
  if (Holds(references_, reference)) {
    NotifyModified();
    references_.remove(static_cast<Reference*>(reference));
  } else if (Holds(classReferences_, reference)) {
    NotifyModified();
    classReferences_.erase(std::ranges::find(classReferences_, reference));
  }
}

void Instance::ReplaceBody(const QORBody& body) {
  NotifyModified();
  GetInteraction()->BodyAdded(body);
  part_ = QORPart(GetInteraction(), body, false);
}

void Instance::SetXform(const Xform& transform) {
  NotifyModified();
  transform_ = transform;
}

void Instance::AddReference(Reference* reference) {
  NotifyModified();
  references_.push_back(reference);
}

void Instance::AddEquivalenceClassReference(EquivalenceClassReference* reference) {
  NotifyModified();
  classReferences_.push_back(reference);
}

void Instance::AddCoordinateSystem(CoordinateSystem* system) {
  NotifyModified();
  coordinateSystems_.push_back(system);
}

void Instance::RemoveCoordinateSystem(CoordinateSystem* system) {
  const auto found = std::ranges::find(coordinateSystems_, system);
  if (found == coordinateSystems_.end()) return;
  NotifyModified();
  coordinateSystems_.erase(found);
}

}  // namespace VOVERAD019

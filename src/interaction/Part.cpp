#include "interaction/Part.h"

#include <algorithm>
#include <set>

#include "geometry/owned/CoordinateSystem.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {

Part::Part(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<Profile*>& profiles,
           const std::vector<ThreeDSketch*>& sketches)
    : SerializableObject(interaction, QOR::ObjectTypePart), bodies_(bodies), profiles_(profiles), sketches_(sketches) {
  if (!interaction || (bodies.empty() && profiles.empty() && sketches.empty())) return;
  for (Profile* const profile : profiles_) profile->SetOwningPart(this);
  for (ThreeDSketch* const sketch : sketches_) sketch->SetOwningPart(this);
  NotifyCreated();
}

Part::~Part() = default;

Part* Part::Create(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<Profile*>& profiles,
                   const std::vector<ThreeDSketch*>& sketches) {
  std::set<QORBody> parents;
  for (const QORBody& body : bodies) parents.insert(interaction->GetParentBody(body));
  parents.erase(QORBody());
  if (parents.empty() && profiles.empty() && sketches.empty()) return nullptr;

  auto* const part = new Part(interaction, {parents.begin(), parents.end()}, profiles, sketches);
  part->RegisterWithInteraction();
  return part;
}

bool Part::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (GetType() != QOR::ObjectTypePart) report(QOR::InvalidityTypeOwnContent);
  if (bodies_.empty() && profiles_.empty() && sketches_.empty()) {
    report(QOR::InvalidityTypeOwnContent);
  } else if (!std::ranges::all_of(bodies_, &QORBody::IsBody)) {
    report(QOR::InvalidityTypeDeadEntity);
  }

  const Interaction* const interaction = GetInteraction();
  const auto check = [&](const TaggedEntity* object, QOR::ObjectType type) {
    const bool isKnown = object && interaction && interaction->CheckIsValidObject(object);
    if (!isKnown || object->GetType() != type) report(QOR::InvalidityTypeUsedObject);
  };
  for (const Instance* const instance : instances_) check(instance, QOR::ObjectTypeInstance);
  for (const Profile* const profile : profiles_) check(profile, QOR::ObjectTypeProfile);
  for (const ThreeDSketch* const sketch : sketches_) check(sketch, QOR::ObjectTypeThreeDSketch);
  return invalid.empty();
}

RollableReference Part::Clone() const { return FillCopy(new Part(nullptr, {}, {}, {})); }

void Part::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Part*>(&target)) copy->TakeFieldsOf(*this);
}

void Part::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Part*>(&source)) TakeFieldsOf(*copy);
}

void Part::TakeFieldsOf(const Part& other) {
  bodies_ = other.bodies_;
  instances_ = other.instances_;
  profiles_ = other.profiles_;
  sketches_ = other.sketches_;
}

void Part::Destroy() {
  // Each instance takes itself out; the part keeps its list, which an undone destruction must find.
  const std::vector<Instance*> instances = std::exchange(instances_, {});
  for (Instance* const instance : instances) instance->Destroy();
  instances_ = instances;

  const std::vector<CoordinateSystem*> systems = GetInteraction()->GetCoordinateSystems();
  for (CoordinateSystem* const system : systems) {
    if (std::ranges::find(bodies_, system->GetBody()) != bodies_.end()) system->SetAuxiliaryBody(0);
  }
  for (Profile* const profile : profiles_) profile->SetOwningPart(nullptr);
  for (ThreeDSketch* const sketch : sketches_) sketch->SetOwningPart(nullptr);
  SerializableObject::Destroy();
}

void Part::AddInstance(Instance* instance) {
  NotifyModified();
  instances_.push_back(instance);
}

template <class T>
void Part::Remove(std::vector<T*>& objects, T* object) {
  const auto found = std::ranges::find(objects, object);
  if (found == objects.end()) return;
  NotifyModified();
  objects.erase(found);
}

void Part::RemoveInstance(Instance* instance) { Remove(instances_, instance); }
void Part::RemoveProfile(Profile* profile) { Remove(profiles_, profile); }
void Part::RemoveSketch(ThreeDSketch* sketch) { Remove(sketches_, sketch); }

void Part::SwapToAlternate(const std::map<QORBody, QORBody>& alternates) {
  std::set<QORBody> bodies;
  bool hasChanged = false;
  for (const QORBody& body : bodies_) {
    const auto alternate = alternates.find(body);
    const QORBody now = alternate == alternates.end() ? body : GetInteraction()->GetParentBody(alternate->second);
    if (!now.IsNotNull()) continue;
    bodies.insert(now);
    hasChanged |= alternate != alternates.end();
  }
  if (!hasChanged) return;
  NotifyModified();
  bodies_.assign(bodies.begin(), bodies.end());
  for (const QORBody& body : bodies_) GetInteraction()->BodyAdded(body);
}

void Part::TestSetBody(int index, const QORBody& body) { bodies_[index] = body; }
void Part::TestSetInstance(int index, Instance* instance) { instances_[index] = instance; }
void Part::TestSetProfile(int index, Profile* profile) { profiles_[index] = profile; }
void Part::TestSetSketch(int index, ThreeDSketch* sketch) { sketches_[index] = sketch; }

}  // namespace VOVERAD019

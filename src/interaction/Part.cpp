#include "interaction/Part.h"

#include <algorithm>
#include <set>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {
namespace {

void LeavePart(WireDrawing* drawing) {
  if (Part* const former = drawing->GetPart()) former->Forget(drawing);
}

// A drawing belongs to one part, which it tells when it goes: the latest that takes it, and only once.
template <class T>
std::vector<T*> TakeOver(const std::vector<T*>& drawings) {
  std::vector<T*> taken;
  for (T* const drawing : drawings) {
    if (std::ranges::find(taken, drawing) != taken.end()) continue;
    LeavePart(drawing);
    taken.push_back(drawing);
  }
  return taken;
}

}  // namespace

Part::Part(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<Profile*>& profiles,
           const std::vector<ThreeDSketch*>& sketches)
    : SerializableObject(interaction, QOR::ObjectTypePart), bodies_(bodies), profiles_(profiles), sketches_(sketches) {
  if (!interaction || (bodies.empty() && profiles.empty() && sketches.empty())) return;
  NotifyCreated();
}

Part::~Part() = default;

Part* Part::Create(Interaction* interaction, const std::vector<QORBody>& bodies, const std::vector<Profile*>& profiles,
                   const std::vector<ThreeDSketch*>& sketches) {
  std::set<QORBody> parents;
  for (const QORBody& body : bodies) parents.insert(BaseOf(interaction)->GetParentBody(body));
  parents.erase(QORBody());
  if (parents.empty() && profiles.empty() && sketches.empty()) return nullptr;

  auto* const part = new Part(interaction, {parents.begin(), parents.end()}, TakeOver(profiles), TakeOver(sketches));
  part->RegisterWithInteraction();
  // Whoever came first, an instance places the part of its body.
  const SharedList<Instance*> instances = BaseOf(interaction)->GetInstances();
  for (Instance* const instance : instances) {
    const std::vector<QORBody> placed = instance->GetQORPart().GetParentBodies();
    const bool isOfPart = !instance->GetQORPart().GetPart() && !placed.empty() &&
                          QORPart(interaction, placed.front(), false).GetPart() == part;
    if (isOfPart) instance->ReplaceBody(placed.front());
  }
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
    const bool isKnown = object && interaction && BaseOf(interaction)->CheckIsValidObject(object);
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
  NotifyModified();  // undo brings the lists back as they are now
  const std::vector<Instance*> instances = instances_;
  BaseOf(GetInteraction())->DestroyObjects(instances_);
  instances_ = instances;

  const SharedList<CoordinateSystem*> systems = BaseOf(GetInteraction())->GetCoordinateSystems();
  for (CoordinateSystem* const system : systems) {
    if (std::ranges::find(bodies_, system->GetBody()) != bodies_.end()) system->SetAuxiliaryBody(0);
  }
  SerializableObject::Destroy();
}

void Part::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, profiles_, sketches_); }

void Part::AddInstance(Instance* instance) {
  NotifyModified();
  instances_.push_back(instance);
}

void Part::RemoveInstance(Instance* instance) {
  const auto found = std::ranges::find(instances_, instance);
  if (found == instances_.end()) return;
  NotifyModified();
  instances_.erase(found);
}

void Part::SwapToAlternate(const std::map<QORBody, QORBody>& alternates) {
  std::set<QORBody> bodies;
  bool hasChanged = false;
  for (const QORBody& body : bodies_) {
    const auto alternate = alternates.find(body);
    const QORBody now =
        alternate == alternates.end() ? body : BaseOf(GetInteraction())->GetParentBody(alternate->second);
    if (!now.IsNotNull()) continue;
    bodies.insert(now);
    hasChanged |= alternate != alternates.end();
  }
  if (!hasChanged) return;
  NotifyModified();
  bodies_.assign(bodies.begin(), bodies.end());
  for (const QORBody& body : bodies_) BaseOf(GetInteraction())->BodyAdded(body);
}

void Part::TestSetBody(int index, const QORBody& body) { bodies_[index] = body; }

int Part::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int result = SerializableObject::Compare(other, mode)) return result;
  const auto* const that = dynamic_cast<const Part*>(other);
  if (!that) return 1;

  const auto countsOf = [](const Part& part) {
    const auto bodies = std::ranges::count_if(part.bodies_, &QORBody::IsBody);  // a file holds no dead ones
    return std::vector{static_cast<int>(part.instances_.size()), static_cast<int>(bodies),
                       static_cast<int>(part.profiles_.size()), static_cast<int>(part.sketches_.size())};
  };
  if (const int result = CompareIntArray(countsOf(*this), countsOf(*that), true)) return result;
  const bool isEqual =
      CompareBodyArrays(GetInteraction(), bodies_, that->GetInteraction(), that->bodies_, true, mode) == 0 &&
      CompareObjectsAndReport(profiles_, that->profiles_, mode) &&
      CompareObjectsAndReport(sketches_, that->sketches_, mode);
  return isEqual ? 0 : GetTag() - that->GetTag();
}

bool Part::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "InteractionPart");
  return element && SerializableObject::DoIO(io) && (io.IsReading() ? ReadBodies(io) : WriteBodies(io)) &&
         DoIOOwned(io, "Profile", profiles_) && DoIOOwned(io, "ThreeDSketch", sketches_);
}

bool Part::WriteBodies(SnapshotXMLIO& io) const {
  for (const QORBody& body : bodies_) {
    int bodyId = 0, bodyIndex = 0;
    if (!io.GetBodyIdFromBody(body, bodyId, bodyIndex)) continue;
    const SnapshotXMLElementScope element(io, "InteractionPartBody");
    if (!element || !io.DoIOIDReference("partRef", bodyId) || !io.DoIO("bodyIndex", bodyIndex)) return false;
  }
  return true;
}

bool Part::ReadBodies(SnapshotXMLIO& io) {
  while (io.BeginElement("InteractionPartBody")) {
    int bodyId = 0, bodyIndex = 0;
    io.DoIOIDReference("partRef", bodyId);
    io.DoIO("bodyIndex", bodyIndex);
    io.EndElement();

    QORBody body;
    io.GetBodyFromBodyId(body, bodyId, bodyIndex);
    if (!body.IsBody() || body.IsConstructionBody(GetVersion())) {
      io.SetError(GetId(), SnapshotXMLErrorCode::MissingBody);
      return false;
    }
    bodies_.push_back(body);
    BaseOf(GetInteraction())->BodyAdded(body);
  }
  return true;
}

template <class T>
bool Part::DoIOOwned(SnapshotXMLIO& io, const char* name, std::vector<T*>& objects) {
  std::vector<T*> listed = objects;
  if (io.IsReading()) listed.assign(io.GetChildElementCount(name), nullptr);
  for (T* object : listed) {
    const SnapshotXMLElementScope element(io, name);
    if (!element || !io.DoIOReferencePointer(GetInteraction(), "id", object)) return false;
    if (!io.IsReading() || !object || std::ranges::count(objects, object)) continue;
    LeavePart(object);
    objects.push_back(object);
  }
  return true;
}

Part* Part::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Part(interaction, {}, {}, {}), io) : nullptr;
}

}  // namespace VOVERAD019

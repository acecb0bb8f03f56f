/*
 * Places a part or a body in an interaction with a transform, and keeps the links between the
 * instance and what uses it. Create registers the new object and enters it in its part's list of
 * instances; Destroy takes those links apart again before the base class finishes. Edit methods
 * call NotifyModified before they touch a field, so that undo can bring back the earlier state.
 * Copying for undo moves the fields alone, while the snapshot code rebuilds the part link from an
 * id or a body.
 */
#include "interaction/Instance.h"
#include "sheetmetal/Section.h"

#include <algorithm>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

Xform PlacementOf(const KernelMatrix* transform) { return transform ? Xform(*transform) : Xform(); }

}  // namespace

Instance::Instance(Interaction* interaction, Part* part, const KernelMatrix* transform)
    : SerializableObject(interaction, QOR::ObjectTypeInstance), part_(part), transform_(PlacementOf(transform)) {
  NotifyCreated();
}

Instance::Instance(Interaction* interaction, const QORBody& body, const KernelMatrix* transform)
    : SerializableObject(interaction, QOR::ObjectTypeInstance), transform_(PlacementOf(transform)) {
  // Without an interaction or a body the instance stays empty and no creation is notified. Clone
  // and CreateFromXML rely on this to get a blank object that they fill afterwards.
  if (!interaction || !body.IsNotNull()) return;
  part_ = QORPart(interaction, body, false);
  NotifyCreated();
}

Instance::~Instance() = default;

Instance* Instance::Create(Interaction* interaction, Part* part, const KernelMatrix* transform) {
  auto* const instance = new Instance(interaction, part, transform);
  instance->RegisterWithInteraction();
  // The part is dereferenced without a test, so this overload needs one. The overload for a body
  // links only when its QORPart yields a part.
  part->AddInstance(instance);
  return instance;
}

Instance* Instance::Create(Interaction* interaction, const QORBody& body, const KernelMatrix* transform) {
  // The interaction hears of the body before the constructor builds a QORPart from it; ReplaceBody
  // keeps the same order.
  BaseOf(interaction)->BodyAdded(body);
  auto* const instance = new Instance(interaction, body, transform);
  instance->RegisterWithInteraction();
  if (instance->part_.GetPart()) instance->part_.GetPart()->AddInstance(instance);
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
  const auto isKnown = [&](const Entity* object) {
    return interaction && BaseOf(interaction)->CheckIsValidObject(object);
  };
  const std::vector<QORBody>& bodies = part_.GetParentBodies();
  // The branches exclude each other, so at most one of these problems is reported. Without a part
  // object exactly one body is accepted; several bodies are valid only through a part.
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
  // The caller's list is not cleared here, so entries it held before the call also make the answer
  // false.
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

// Assigns part_ directly and not through SetPart, so copying or restoring changes no part's list
// of instances. The lists are copied as pointers; the objects they name are not duplicated.
void Instance::TakeFieldsOf(const Instance& other) {
  part_ = other.part_;
  transform_ = other.transform_;
  references_ = other.references_;
  classReferences_ = other.classReferences_;
  coordinateSystems_ = other.coordinateSystems_;
}

void Instance::Destroy() {
  NotifyModified();  // what goes below may take more out of the lists, and undo brings them back as they are now
  const auto destroyAll = [this](auto& list) {
    if (list.empty()) return;
    // The list is put back after its objects are destroyed, so the instance still names them as it
    // did when NotifyModified was called.
    const auto known = list;
    BaseOf(GetInteraction())->DestroyObjects(list);
    list = known;
  };
  destroyAll(references_);
  destroyAll(classReferences_);
  // Walks a copy, because erasing an entry of coordinateSystems_ during the walk, as
  // RemoveUsingObject does, would invalidate the iterator.
  const std::list<CoordinateSystem*> systems = coordinateSystems_;
  for (CoordinateSystem* const system : systems) system->RemoveInstance(this);
  for (Section* const section : BaseOf(GetInteraction())->GetSections()) section->RemoveInstance(this);
  for (Relation* const relation : BaseOf(GetInteraction())->GetRelations()) relation->Forget(this);
  if (part_.GetPart()) part_.GetPart()->RemoveInstance(this);
  SerializableObject::Destroy();
}

// Finds the object by address and notifies only when it is there, so removing something unknown
// leaves no trace in undo. The notification has to come before the erase, while the list is still
// whole.
template <class List, class T>
bool Instance::Remove(List& list, const T* object) {
  const auto found = std::find(list.begin(), list.end(), object);
  if (found == list.end()) return false;
  NotifyModified();
  list.erase(found);
  return true;
}

void Instance::RemoveReference(ReferenceBase* reference) {
  // The kind of reference is not known here: the second list is searched only when the first did
  // not hold it.
  if (!Remove(references_, reference)) Remove(classReferences_, reference);
}

void Instance::ReplaceBody(const QORBody& body) {
  NotifyModified();
  BaseOf(GetInteraction())->BodyAdded(body);
  SetPart(QORPart(GetInteraction(), body, false));
}

// A persistent part knows its instances, since it takes them along.
void Instance::SetPart(const QORPart& part) {
  // The old part has to be told before part_ is overwritten, since the link to it is gone
  // afterwards. Setting the same part again removes the instance and adds it back.
  if (part_.GetPart()) part_.GetPart()->RemoveInstance(this);
  part_ = part;
  if (part_.GetPart()) part_.GetPart()->AddInstance(this);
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

void Instance::AddUsingObject(Object* object) {
  // Users other than coordinate systems are ignored, without a notification.
  auto* const system = dynamic_cast<CoordinateSystem*>(object);
  if (!system) return;
  NotifyModified();
  coordinateSystems_.push_back(system);
}

void Instance::RemoveUsingObject(Object* object) { Remove(coordinateSystems_, object); }

int Instance::Compare(const TaggedEntity* other, CompareMode mode) {
  int result = SerializableObject::Compare(other, mode);
  if (result != 0 || CompareGetObjectDifference(other, result)) return result;
  const auto* const that = dynamic_cast<const Instance*>(other);
  if (!that) return 1;

  // Transforms equal within the tolerance count as the same and leave the decision to the later
  // criteria. Only for unequal ones does the exact order of the matrices supply the sign.
  if (!transform_.IsEqualTo(that->transform_)) {
    result = transform_.ToKernelTransform() < that->transform_.ToKernelTransform() ? -1 : 1;
  }
  // Each further criterion runs only while the result is still 0. Reference counts of 3 and 5 give
  // -2, so callers can rely on the sign but not on a magnitude of 1.
  if (result == 0) result = GetReferenceCount() - that->GetReferenceCount();
  if (result == 0 && mode == CompareTypeOnly) result = CompareInstances(this, that);
  if (result == 0) result = CompareObjectPointers(part_.GetPart(), that->part_.GetPart(), mode);
  const auto countBodies = [](const QORPart& part) {  // a file holds no dead ones
    return static_cast<int>(std::ranges::count_if(part.GetParentBodies(), &QORBody::IsBody));
  };
  if (result == 0) result = countBodies(part_) - countBodies(that->part_);
  CompareSetObjectDifference(other, result);
  return result;
}

bool Instance::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Instance");
  // Reading and writing share this order of base data, part and transform, and the first step that
  // fails stops the rest.
  return element && SerializableObject::DoIO(io) && (io.IsReading() ? ReadPart(io) : WritePart(io)) &&
         io.DoIO(transform_);
}

namespace {

// Must differ from 0, with which ReadPart starts its fields and which it takes to mean that no
// body is named.
constexpr int kNoBody = -1;  // as files say it

}  // namespace

bool Instance::WritePart(SnapshotXMLIO& io) const {
  // A part object is written by its id alone, without body fields; that absence is how ReadPart
  // recognises this form.
  if (const Part* const part = part_.GetPart()) {
    int id = part->GetId();
    return io.DoIOIDReference("interactionPartRef", id);
  }
  const std::vector<QORBody>& bodies = part_.GetParentBodies();
  int bodyId = kNoBody, bodyIndex = kNoBody;
  const auto first = std::ranges::find_if(bodies, &QORBody::IsValid);  // of a drawing any one tells
  // With no valid body the search is skipped and both fields go out as -1, which is no error. A
  // valid body that has no id in the file makes the write fail.
  if (first != bodies.end() && !io.GetBodyIdFromBody(*first, bodyId, bodyIndex)) return false;
  return io.DoIOIDReference("partRef", bodyId) && io.DoIO("bodyIndex", bodyIndex);
}

bool Instance::ReadPart(SnapshotXMLIO& io) {
  int bodyId = 0, bodyIndex = 0, partId = 0;
  // The answers of these reads are not tested, because a file holds one form or the other. A part
  // reference of 7 alone leaves both body fields at 0 and takes the part branch; a body index of
  // -1 gives an empty part; other values lead to the body lookup.
  io.DoIOIDReference("partRef", bodyId);
  io.DoIO("bodyIndex", bodyIndex);
  io.DoIOIDReference("interactionPartRef", partId);

  Interaction* const interaction = GetInteraction();
  const bool namesBody = bodyId != 0 || bodyIndex != 0;
  Part* const part = io.Find<Part>(interaction, partId);
  if (part && !namesBody) {
    SetPart(QORPart(part));
    for (const QORBody& body : part_.GetParentBodies()) BaseOf(interaction)->BodyAdded(body);
    return true;
  }
  if (bodyIndex == kNoBody) {
    part_ = QORPart(interaction, QORBody(), false);
    return true;
  }
  QORBody body;
  // When a part was found although a body is named too, the lookup is skipped, the body stays null
  // and the read ends with MissingBody.
  if (!part) io.GetBodyFromBodyId(body, bodyId, bodyIndex);
  if (!body.IsBody()) {  // free geometry has no instances
    io.SetError(GetId(), SnapshotXMLErrorCode::MissingBody);
    return false;
  }
  SetPart(QORPart(interaction, body, false));
  BaseOf(interaction)->BodyAdded(body);
  return true;
}

Instance* Instance::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // The blank instance already has its interaction, which ReadPart needs to find parts and
  // announce bodies. In writing mode nothing is created and the answer is null.
  return io.IsReading() ? ReadNewObject(new Instance(interaction, QORBody(), nullptr), io) : nullptr;
}

QORBody Instance::TestGetFirstBody() const {
  const std::vector<QORBody>& bodies = part_.GetParentBodies();
  return bodies.empty() ? QORBody() : bodies.front();
}

}  // namespace VOVERAD019

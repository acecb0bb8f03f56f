/*
 * Ties an equivalence class to an instance, so that another class can hold the first one as seen
 * in that instance's place. Create hands out the known object for a class and instance if there is
 * one, and otherwise makes and registers it. Questions about entities and geometry go to the
 * class, and the answer is then given this object's instance or moved by its transform. The rest
 * copies, compares and stores the two pointers; when read from XML, they are filled in after
 * construction.
 */
#include "relations/EquivalenceClassReference.h"

#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/CurveDescriptor.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"

namespace VOVERAD019 {

// The class and instance may be null here: copies and objects read from XML start that way and
// must be filled before their geometry is asked for. Registration is left to the caller.
EquivalenceClassReference::EquivalenceClassReference(Interaction* interaction, EquivalenceClass* equivalenceClass,
                                                     Instance* instance)
    : ReferenceBase(interaction, QOR::ObjectTypeEquivalenceClassReference, instance), class_(equivalenceClass) {
  NotifyCreated();
}

EquivalenceClassReference::~EquivalenceClassReference() = default;

// Gives null when the class or instance is missing, or the instance belongs to another
// interaction. The flag is written only when a known object is returned, so callers must set it to
// false first.
EquivalenceClassReference* EquivalenceClassReference::Create(Interaction* interaction,
                                                             EquivalenceClass* equivalenceClass, Instance* instance,
                                                             QOR::ResultType*, bool* alreadyExisted) {
  if (!equivalenceClass || !instance || instance->GetInteraction() != interaction) return nullptr;
  // The instance places one part, so a class whose entities lie in a different part cannot be seen
  // through it.
  if (!(equivalenceClass->GetPart() == instance->GetQORPart())) return nullptr;
  const auto known = BaseOf(interaction)->FindInEquivalenceClassReferenceMap(equivalenceClass, instance);
  if (!known.empty()) {
    if (alreadyExisted) *alreadyExisted = true;
    return known.front();
  }
  auto* const made = new EquivalenceClassReference(interaction, equivalenceClass, instance);
  // The constructor does neither of these steps, and a known object has returned above, so each
  // object goes through them once.
  made->RegisterWithInteraction();
  instance->AddEquivalenceClassReference(made);
  return made;
}

RollableReference EquivalenceClassReference::Clone() const {
  return FillCopy(new EquivalenceClassReference(nullptr, nullptr, nullptr));
}

// The copy points to the same class; the class itself is not duplicated. A new field must be added
// here and in RestoreStateFrom, or it is lost on restoring.
void EquivalenceClassReference::CopyStateTo(RollableEntity& target) const {
  ReferenceBase::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<EquivalenceClassReference*>(&target)) copy->class_ = class_;
}

void EquivalenceClassReference::RestoreStateFrom(const RollableEntity& source) {
  ReferenceBase::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const EquivalenceClassReference*>(&source)) class_ = copy->class_;
}

// The first difference decides: base data, then kind of object, then instance, then class.
int EquivalenceClassReference::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = TaggedEntity::Compare(other, mode)) return difference;
  const auto* const that = ObjectCast<EquivalenceClassReference>(other);
  if (!that) return 1;
  if (const int difference = CompareObjectPointers(GetInstance(), that->GetInstance(), mode)) return difference;
  return CompareObjectPointers(class_, that->class_, mode);
}

QOR::ReferenceBehaviour EquivalenceClassReference::GetBehaviour() const { return QOR::ReferenceBehaviourModelling; }
// It stands for a whole class and no single entity, so the pair is empty.
RefDefBehaviourPair EquivalenceClassReference::GetRefDefBehaviourPair() const { return {}; }
Object* EquivalenceClassReference::GetReferencedObject() const { return class_; }

// Answers only when the holder is unambiguous: none, or two and more, give null.
// EquivalenceClass::GetParents relies on this.
EquivalenceClass* EquivalenceClassReference::GetParentEquivalenceClass() const {
  const std::vector<EquivalenceClass*> holders = GetEquivalenceClasses();
  return holders.size() == 1 ? holders.front() : nullptr;
}

std::vector<RefDefPair> EquivalenceClassReference::GetAllReferences(bool includeHeads) const {
  std::vector<RefDefPair> pairs = class_->GetAllReferences(includeHeads);
  // Whatever instance the class gave is overwritten, so entity 11 comes back paired with this
  // object's instance. The list is a copy and the class stays as it is.
  for (RefDefPair& pair : pairs) pair.instance = GetInstance();
  return pairs;
}

EntityClass EquivalenceClassReference::GetGeometryDefinition(GeometryDefinition& definition,
                                                             CurveDescriptor* curve) const {
  const EntityClass kind = class_->GetGeometryDefinition(definition, curve);
  // The class is measured in the coordinates of its part, then position and both directions are
  // moved to where the instance sits. The kind is unaffected. Class and instance must both be set.
  const Xform placing = GetInstance()->GetXform();
  definition.position = placing * definition.position;
  definition.axis = placing * definition.axis;
  definition.refDirection = placing * definition.refDirection;
  if (curve) curve->Transform(placing);
  return kind;
}

// The classes that wait for it in the file get it as a member.
bool EquivalenceClassReference::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "EquivalenceClassReference");
  // A local copy serves both ways: writing stores its value, reading replaces it, and the member
  // is set only once both pointers have been read.
  Instance* instance = GetInstance();
  if (!element || !SerializableObject::DoIO(io)) return false;
  if (!io.DoIOReferencePointer(GetInteraction(), "instance", instance)) {
    io.SetError(GetId(), SnapshotXMLErrorCode::MissingInstance);
    return false;
  }
  if (!io.DoIOReferencePointer(GetInteraction(), "equivalenceClass", class_) || !class_) return false;
  // Writing is done at this point; what follows links up a newly read object.
  if (!io.IsReading()) return true;
  SetInstance(instance);
  if (instance) instance->AddEquivalenceClassReference(this);
  // Waiting classes are matched by the ids of class and instance, with 0 for no instance, so both
  // pointers must be known by now.
  return EquivalenceClass::JoinWaitingClasses(io, this, class_->GetId(), instance ? instance->GetId() : 0);
}

// Reads the same two pointers as DoIO but neither tells the instance nor joins waiting classes.
// The interaction is passed in because the copy was made without one.
bool EquivalenceClassReference::DoIOPreFindCopy(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "EquivalenceClassReference");
  Instance* instance = GetInstance();
  const bool isDone = element && SerializableObject::DoIO(io) &&
                      io.DoIOReferencePointer(interaction, "instance", instance) &&
                      io.DoIOReferencePointer(interaction, "equivalenceClass", class_) && class_;
  SetInstance(instance);
  return isDone && DoIOUsingObjects(interaction, io);
}

RollableReference EquivalenceClassReference::CreatePreFindCopyFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  RollableReference copy(new EquivalenceClassReference(nullptr, nullptr, nullptr));
  // On failure the half-filled copy is dropped and the caller gets an empty reference.
  if (!static_cast<EquivalenceClassReference&>(*copy).DoIOPreFindCopy(interaction, io)) copy.reset();
  return copy;
}

EquivalenceClassReference* EquivalenceClassReference::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // The new object has its interaction from the start, while class and instance come from the
  // file. When writing, nothing is made.
  return io.IsReading() ? ReadNewObject(new EquivalenceClassReference(interaction, nullptr, nullptr), io) : nullptr;
}

}  // namespace VOVERAD019

/*
 * This code keeps a reference whose own state is a single loop pointer beside the instance that
 * its base holds. Create answers with the reference already known for the loop, or makes one,
 * announces it and registers it. Reading a snapshot starts from an object without a loop, which
 * DoIO then fills. Copying, restoring, forgetting and comparing let the base do its share and add
 * the loop.
 */
#include "sheetmetal/LoopReference.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

LoopReference::LoopReference(Interaction* interaction, Loop* loop)
    : ReferenceBase(interaction, QOR::ObjectTypeLoopReference, nullptr), loop_(loop) {}

LoopReference::~LoopReference() = default;

LoopReference* LoopReference::Create(Interaction* interaction, Loop* loop, Instance* instance, QOR::ResultType* result,
                                     bool* alreadyExisted) {
  // The loop is tested first, so a null loop gives ResultTypeFailed even when an instance is
  // passed too. A valid loop with an instance gives ResultTypeNotAllowed.
  const QOR::ResultType code = !loop      ? QOR::ResultTypeFailed
                               : instance ? QOR::ResultTypeNotAllowed
                                          : QOR::ResultTypeSuccess;
  if (result) *result = code;
  if (code) return nullptr;
  // The flag is written only on this path. A caller that passes it has to set it to false
  // beforehand to tell a new reference from a known one.
  if (LoopReference* const known = BaseOf(interaction)->FindInLoopReferenceMap(loop, nullptr)) {
    if (alreadyExisted) *alreadyExisted = true;
    return known;
  }
  auto* const made = new LoopReference(interaction, loop);
  made->NotifyCreated();
  made->RegisterWithInteraction();
  return made;
}

RollableReference LoopReference::Clone() const { return FillCopy(new LoopReference(nullptr, nullptr)); }

void LoopReference::CopyStateTo(RollableEntity& target) const {
  ReferenceBase::CopyStateTo(target);
  // A target of another type keeps just what the base copied. The pointer is shared, so both
  // references then name the same loop.
  if (auto* const copy = dynamic_cast<LoopReference*>(&target)) copy->loop_ = loop_;
}

void LoopReference::RestoreStateFrom(const RollableEntity& source) {
  ReferenceBase::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const LoopReference*>(&source)) loop_ = copy->loop_;
}

void LoopReference::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, loop_); }

int LoopReference::Compare(const TaggedEntity* other, CompareMode mode) {
  // The base decides first, then the instances, then the loops. Zero means equal, and an object
  // that is no LoopReference gives 1.
  if (const int difference = TaggedEntity::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const LoopReference*>(other);
  if (!that) return 1;
  if (const int difference = CompareObjectPointers(GetInstance(), that->GetInstance(), mode)) return difference;
  return CompareObjectPointers(loop_, that->loop_, mode);
}

QOR::ReferenceBehaviour LoopReference::GetBehaviour() const { return QOR::ReferenceBehaviourModelling; }
RefDefBehaviourPair LoopReference::GetRefDefBehaviourPair() const { return {}; }
bool LoopReference::GetIsDangling() const { return !loop_ || loop_->HasDanglingEdgeReference(); }
Object* LoopReference::GetReferencedObject() const { return loop_; }

bool LoopReference::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "LoopReference");
  Instance* instance = GetInstance();
  if (!element || !SerializableObject::DoIO(io)) return false;
  // When writing, a missing instance is simply left out. When reading, the lookup is always tried,
  // because only the snapshot can tell, and its failure is recorded as an error.
  if ((io.IsReading() || instance) && !io.DoIOReferencePointer(GetInteraction(), "instance", instance)) {
    io.SetError(GetId(), SnapshotXMLErrorCode::MissingReference);
    return false;
  }
  if (!io.DoIOReferencePointer(GetInteraction(), "loop", loop_)) return false;
  // Writing ends here, so that saving a snapshot never sets the instance of the object being
  // saved.
  if (!io.IsReading()) return true;
  SetInstance(instance);
  return true;
}

LoopReference* LoopReference::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new LoopReference(interaction, nullptr), io) : nullptr;
}

}  // namespace VOVERAD019

/*
 * Keeps for one member the set of found data in which its membership is relaxed; a parent missing
 * from the set means applied. The links run both ways and must agree: the member points to its
 * record through LinkObject, and relaxedIn_ is mirrored by the member list of each parent through
 * AddMember and RemoveMember. Changes enter through SetState, while reading fills the set through
 * RelaxIn. The methods that change a live record call NotifyModified before they touch a field.
 */
#include "relations/FoundDataMember.h"

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundData.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

FoundDataMember::FoundDataMember(Interaction* interaction, Object* object)
    : SerializableObject(interaction, QOR::ObjectTypeFoundDataMember), object_(object) {
  NotifyCreated();
}

FoundDataMember::~FoundDataMember() = default;

FoundDataMember* FoundDataMember::Create(Interaction* interaction, FoundData* parent, Object* member,
                                         QOR::FoundDataState state, QOR::ResultType& result) {
  // Set first, so that the early return below reports a failure without further code.
  result = QOR::ResultTypeFailed;
  Object* const object = parent ? parent->GetQORObject() : nullptr;
  const bool hasMembers = ObjectCast<EquivalenceClass>(object) || ObjectCast<Relation>(object);
  if (!interaction || !member || !hasMembers) return nullptr;
  // Checked before anything is created, so a refused member is left without a record or a link.
  // SetState checks again, as it is also called by itself.
  if (!EquivalenceClassMemberAnalyser::IsExistingMembership(object, member, false)) {
    result = QOR::ResultTypeNotAMember;
    return nullptr;
  }
  auto* const record = new FoundDataMember(interaction, member);
  // Registering and linking come before SetState, because that hands this record to the parent,
  // and Find should already lead to it by then. With the state Apply the record is still created,
  // with no parents in it.
  record->RegisterWithInteraction();
  record->LinkObject(record);
  result = record->SetState(parent, state);
  return record;
}

FoundDataMember* FoundDataMember::Find(const Object* member) {
  // References and classes are the two kinds that carry a link to their record; any other object
  // gives null.
  if (const auto* const reference = ObjectCast<ReferenceBase>(member)) return reference->GetFoundDataMember();
  const auto* const members = ObjectCast<EquivalenceClass>(member);
  return members ? members->GetFoundDataMember() : nullptr;
}

void FoundDataMember::LinkObject(FoundDataMember* record) {
  // Also called with null, by Destroy, to cut the link.
  if (auto* const reference = ObjectCast<ReferenceBase>(object_)) reference->SetFoundDataMember(record);
  if (auto* const members = ObjectCast<EquivalenceClass>(object_)) members->SetFoundDataMember(record);
}

// The life of an object.

RollableReference FoundDataMember::Clone() const { return FillCopy(new FoundDataMember(nullptr, nullptr)); }

void FoundDataMember::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  auto* const copy = dynamic_cast<FoundDataMember*>(&target);
  if (!copy) return;
  // Plain pointers are copied. Neither the link in the member nor the lists of the parents are
  // touched, here or when restoring.
  copy->object_ = object_;
  copy->relaxedIn_ = relaxedIn_;
}

void FoundDataMember::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  const auto* const copy = dynamic_cast<const FoundDataMember*>(&source);
  if (!copy) return;
  object_ = copy->object_;
  relaxedIn_ = copy->relaxedIn_;
}

void FoundDataMember::Destroy() {
  // The member lets go first, so that Find no longer leads to a record that is being destroyed.
  LinkObject(nullptr);
  // RemoveMember must not call back into NotifyObjectDestroyed: that erases from relaxedIn_ while
  // this loop runs over it.
  for (FoundData* const parent : relaxedIn_) parent->RemoveMember(this);
  SerializableObject::Destroy();
}

int FoundDataMember::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const FoundDataMember*>(other);
  if (!that) return 1;
  if (const int difference = CompareObjectPointers(object_, that->object_, mode)) return difference;
  // The sets are sorted by their comparator, so two records with the same parents give the same
  // sequence, whatever the order in which these were added.
  std::vector<TaggedEntity*> mine(relaxedIn_.begin(), relaxedIn_.end());
  std::vector<TaggedEntity*> theirs(that->relaxedIn_.begin(), that->relaxedIn_.end());
  return CompareObjectArrays(mine, theirs, mode);
}

void FoundDataMember::ClearQORObject() {
  if (!object_) return;
  NotifyModified();
  object_ = nullptr;
}

void FoundDataMember::NotifyObjectDestroyed(FoundData* parent) {
  // Called for a parent that is going away, so it just forgets the parent and does not call
  // RemoveMember on it. An unknown parent changes nothing and causes no notification.
  if (!relaxedIn_.contains(parent)) return;
  NotifyModified();
  relaxedIn_.erase(parent);
}

// States.

QOR::ResultType FoundDataMember::SetState(FoundData* parent, QOR::FoundDataState state) {
  Object* const object = parent ? parent->GetQORObject() : nullptr;
  const bool isRelation = ObjectCast<Relation>(object);
  if (!isRelation && !ObjectCast<EquivalenceClass>(object)) return QOR::ResultTypeFailed;
  if (!EquivalenceClassMemberAnalyser::IsExistingMembership(object, object_, false)) return QOR::ResultTypeNotAMember;
  const bool isRelaxed = state == QOR::FoundDataStateRelax;
  // Relaxing what is in the set, or applying what is not, is a success without any change: nothing
  // is notified, and the vertices below are left alone.
  if (isRelaxed == relaxedIn_.contains(parent)) return QOR::ResultTypeSuccess;
  NotifyModified();
  if (isRelaxed) {
    RelaxIn(parent);
  } else {
    // Both sides are undone together; the record itself stays, even with an empty set.
    relaxedIn_.erase(parent);
    parent->RemoveMember(this);
  }
  // Virtual vertices that depend on the relation follow in both directions, relaxed or applied. A
  // class has no such step.
  if (isRelation) parent->SetStateOfDependentVirtualVertices(state);
  return QOR::ResultTypeSuccess;
}

void FoundDataMember::RelaxIn(FoundData* parent) {
  // The parent is told just when the insertion was new. A file can name the same parent in its
  // present and its older form, and the parent still gets the member once.
  if (relaxedIn_.insert(parent).second) parent->AddMember(this);
}

QOR::FoundDataState FoundDataMember::GetState(const FoundData* parent) const {
  return GetStateForParent(parent->GetQORObject());
}

QOR::FoundDataState FoundDataMember::GetStateForParent(const Object* parent) const {
  // The set holds records, not the objects themselves, so the object is first turned into its
  // record. A relation or class without one counts as applied.
  FoundData* data = nullptr;
  if (const auto* const relation = ObjectCast<Relation>(parent)) data = relation->GetFoundData();
  if (const auto* const members = ObjectCast<EquivalenceClass>(parent)) data = members->GetFoundData();
  return data && relaxedIn_.contains(data) ? QOR::FoundDataStateRelax : QOR::FoundDataStateApply;
}

// Files.

FoundDataMember* FoundDataMember::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // The record is built without a member; DoIO fills that in. When writing there is nothing to
  // create.
  return io.IsReading() ? ReadNewObject(new FoundDataMember(interaction, nullptr), io) : nullptr;
}

// An unknown parent ends the list, and the reader is told; the member itself is read.
bool FoundDataMember::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "FoundDataMember");
  if (!element || !SerializableObject::DoIO(io)) return false;
  // A record whose object has been cleared is written without the reference. When reading, the
  // reference is always tried.
  const bool hasObject = io.IsReading() || object_;
  if (hasObject && !io.DoIOReferencePointer(GetInteraction(), "objectRef", object_)) return false;

  // A copy, since reading needs a list to fill. The parents read go through RelaxIn further down,
  // so that each of them learns of the member too.
  std::vector<FoundData*> parents(relaxedIn_.begin(), relaxedIn_.end());
  io.DoIOObjects(GetInteraction(), "ParentFoundData", "id", parents);
  if (!io.IsReading()) return true;
  // LinkObject can serve these two kinds alone; with another one the member would not know its
  // record.
  if (object_ && !IsAnyOf<ReferenceBase, EquivalenceClass>(object_)) return false;
  LinkObject(this);
  for (FoundData* const parent : parents) RelaxIn(parent);
  return ReadOlderForms(io);
}

// They name the class above by its type, and relations themselves.
bool FoundDataMember::ReadOlderForms(SnapshotXMLIO& io) {
  std::vector<QOR::EquivalenceClassType> types;
  const auto readType = [&io](QOR::EquivalenceClassType& type) { return io.DoIOEnum("parentType", type); };
  if (!io.DoIOList("EquivalenceClassMemberState", types, readType)) return false;
  for (const QOR::EquivalenceClassType type : types) {
    // Searches upwards from object_, so the member must have been read before. A type without a
    // matching parent, or a parent without found data, is skipped and does not fail the reading.
    const EquivalenceClass* const parent = EquivalenceClassMemberAnalyser::FindParentOfType(object_, type);
    if (parent && parent->GetFoundData()) RelaxIn(parent->GetFoundData());
  }
  std::vector<Relation*> relations;
  io.DoIOObjects(GetInteraction(), "RelaxedRelation", "rel", relations);
  for (const Relation* const relation : relations) {
    if (relation->GetFoundData()) RelaxIn(relation->GetFoundData());
  }
  return true;
}

}  // namespace VOVERAD019

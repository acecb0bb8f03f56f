/*
 * Keeps the record of one thing that a configure found and works out whether it holds or is
 * relaxed. CreateFromConfigureFoundData turns a find into a record, and Create registers it and
 * links the found object back to it. Relations and classes draw their state from their members as
 * well, whose own states lie in FoundDataMember records, so GetState computes an answer where
 * GetStoredState just reads a field. A change of state, once stored, goes on to the virtual
 * vertices that depend on it. The setters call NotifyModified before they write.
 */
#include "relations/FoundData.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundDataManager.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// These two types are relaxed reference by reference, where other relations go by the classes
// behind their head references. GetState, CheckMember and SetStateOfDependentVirtualVertices all
// branch on this.
bool IsRigidOrFixed(const Relation& relation) {
  return relation.GetRelationType() == QOR::RelationTypeFixed || relation.GetRelationType() == QOR::RelationTypeRigid;
}

// The item comparison is used only if both tags are the toolkit's own items. A mixed pair is
// compared as two entity arrays of one tag each.
int CompareEntityOrItemTags(QOR::Version version, int a, int b) {
  const bool areItems = KYMUtils::IsKYMOwnItem(version, a) && KYMUtils::IsKYMOwnItem(version, b);
  return areItems ? CompareKYMItems(version, a, b) : CompareEntityTagArrays({a}, {b}, true);
}

// True for an empty list as well, since no face speaks against it.
bool ArePlanar(const std::vector<RefDefPair>& pairs) {
  return std::ranges::all_of(pairs, [](const RefDefPair& pair) { return BXUtils().FaceIsPlanar(pair.entity); });
}

}  // namespace

// Making.

FoundData::FoundData(Interaction* interaction, const Fields& fields)
    : SerializableObject(interaction, QOR::ObjectTypeFoundData), fields_(fields) {
  NotifyCreated();
}

FoundData::~FoundData() = default;

// The found object, if there is one, points to the new record from here on, and Destroy undoes
// that link. Offsets, blends, chamfer chains and features come without an object.
FoundData* FoundData::Create(Interaction* interaction, QOR::FoundDataType type, QOR::FoundDataState state,
                             const Content& content, int foundLevel, bool wasFound) {
  auto* const data =
      new FoundData(interaction, {.type = type, .state = state, .content = content, .foundLevel = foundLevel});
  data->wasFound_ = wasFound;
  data->RegisterWithInteraction();
  if (content.object) content.object->SetFoundData(data);
  return data;
}

// Gives null for a find that gets no record. Every record made here starts as applied and as found
// in the last configure, whatever its type.
FoundData* FoundData::CreateFromConfigureFoundData(Interaction* interaction, const ConfigureFoundData& found) {
  const bool createsAll = interaction->GetCreateFoundDataOption() == QOR::CreateFoundDataTypeAll;
  // What a callback feature told of is recorded only if the interaction asks for all found data.
  if (found.callbackFeature && !createsAll) return nullptr;
  // A callback of the configure may have ended it.
  if (found.object && !interaction->GetTagManager()->FindTaggedEntityFromTag(found.object->GetTag())) return nullptr;
  // The content is taken by value so that the callback feature can be added in one place for all
  // the types below.
  const auto create = [&](QOR::FoundDataType type, Content content) {
    content.callbackFeature = found.callbackFeature;
    return Create(interaction, type, QOR::FoundDataStateApply, content, found.foundLevel, true);
  };
  switch (found.type) {
    case ConfigureFoundDataType::Relation:
      return create(QOR::FoundDataTypeRelation, {.object = found.object});
    case ConfigureFoundDataType::Shell:
    case ConfigureFoundDataType::Offset:
      // Shell and offset finds both end as offset records, and Compare likewise treats the two
      // types as one.
      return create(QOR::FoundDataTypeOffset, {.offset = found.offset});
    case ConfigureFoundDataType::VirtualVertex:
      return create(QOR::FoundDataTypeVirtualVertex, {.object = found.object});
    case ConfigureFoundDataType::Reblend:
      return create(QOR::FoundDataTypeBlend, {.entity = found.reblend.blendFace});
    case ConfigureFoundDataType::EquivalenceClass: {
      const auto* const members = ObjectCast<EquivalenceClass>(found.object);
      // A class needs two references or more to be worth a record: with one, there is no second
      // member that it could be held to.
      if (found.isHeadReferenceOnly || !members || members->GetAllReferences().size() < 2) return nullptr;
      return create(QOR::FoundDataTypeEquivalenceClass, {.object = found.object});
    }
    case ConfigureFoundDataType::CoplaxisPlane:
      return create(QOR::FoundDataTypeCoplaxisPlane, {.object = found.object});
    case ConfigureFoundDataType::ChamferChain:
      return create(QOR::FoundDataTypeChamferChain, {.chamferChain = found.chamferChain});
    case ConfigureFoundDataType::Dimension:
      return create(QOR::FoundDataTypeDimension, {.object = found.object});
    case ConfigureFoundDataType::ProceduralFeature:
    case ConfigureFoundDataType::RPFUnder:
      return createsAll ? create(QOR::FoundDataTypeFeature, {.entity = found.entity}) : nullptr;
    default:
      return nullptr;
  }
}

// The life of an object.

RollableReference FoundData::Clone() const { return FillCopy(new FoundData(nullptr, {})); }

// wasFound_ is left out here and in RestoreStateFrom because it lies outside Fields, so a copy
// keeps its own value.
void FoundData::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<FoundData*>(&target)) copy->fields_ = fields_;
}

void FoundData::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const FoundData*>(&source)) fields_ = copy->fields_;
}

// Cuts the links from both sides before the base class ends the object, so that neither the found
// object nor a member record is left pointing to it.
void FoundData::Destroy() {
  if (fields_.content.object) fields_.content.object->SetFoundData(nullptr);
  // A copy is walked because a member that answers with RemoveMember would erase from the very
  // vector under the loop.
  const std::vector<FoundDataMember*> members = fields_.members;
  for (FoundDataMember* const member : members) member->NotifyObjectDestroyed(this);
  SerializableObject::Destroy();
}

// The first difference decides, from the base class through the states and the type to the
// content. Found level, impurity, offset thickness and chamfer chain take no part, so records that
// differ in these alone compare as equal.
int FoundData::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const FoundData*>(other);
  if (!that) return 1;
  const Fields& mine = fields_;
  const Fields& theirs = that->fields_;
  // A shell and an offset record with the same faces must match, so shell stands for both.
  const auto typeOf = [](const Fields& fields) {
    return fields.type == QOR::FoundDataTypeOffset ? QOR::FoundDataTypeShell : fields.type;
  };
  if (mine.state != theirs.state) return mine.state - theirs.state;
  if (mine.valueState != theirs.valueState) return mine.valueState - theirs.valueState;
  if (mine.isValueStateSetByApplication != theirs.isValueStateSetByApplication) return 1;
  if (typeOf(mine) != typeOf(theirs)) return typeOf(mine) - typeOf(theirs);
  if (const int difference = CompareBools(wasFound_, that->wasFound_)) return difference;

  const Content& a = mine.content;
  const Content& b = theirs.content;
  if (const int difference = CompareObjectPointers(a.object, b.object, mode)) return difference;
  if (const int difference = CompareEntityTagArrays(a.offset.side1Faces, b.offset.side1Faces, true)) return difference;
  if (const int difference = CompareEntityTagArrays(a.offset.side2Faces, b.offset.side2Faces, true)) return difference;
  if (a.offset.alignmentType != b.offset.alignmentType) return a.offset.alignmentType - b.offset.alignmentType;
  if (const int difference = CompareEntityOrItemTags(GetVersion(), a.entity, b.entity)) return difference;
  return CompareEntityOrItemTags(GetVersion(), a.callbackFeature, b.callbackFeature);
}

// Reading only: null when the XML is being written.
FoundData* FoundData::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new FoundData(interaction, {}), io) : nullptr;
}

namespace {

// Reads or writes the sides under the element OffsetData, together with the alignment. If that
// element can't be opened, ShellClusterData is tried, which has no alignment and leaves the field
// as it was.
bool DoIOOffset(SnapshotXMLIO& io, QOROffsetData& offset) {
  const auto doSides = [&] {
    return io.DoIO("thickness", offset.thickness) && io.DoIOEntityTagArray("side1Face", offset.side1Faces) &&
           io.DoIOEntityTagArray("side2Face", offset.side2Faces);
  };
  if (const SnapshotXMLElementScope element(io, "OffsetData"); element) {
    // The alignment goes through the file as the toolkit's number and is turned back into the
    // host's type after the call, which serves both directions.
    int alignment = KYMUtils::GetKYMAlignment(offset.alignmentType);
    if (!doSides() || !io.DoIO("alignment", alignment)) return false;
    offset.alignmentType = KYMUtils::GetAlignmentType(alignment);
    return true;
  }
  const SnapshotXMLElementScope older(io, "ShellClusterData");
  return older && doSides();
}

}  // namespace

bool FoundData::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "FoundData");
  if (!element || !SerializableObject::DoIO(io)) return false;
  Content& content = fields_.content;
  // The chain stops at the first failure, and its order is the order of the elements in the file.
  // A record without an object writes no objectRef, but reading always tries for one.
  const bool isDone = io.DoIOEnum("type", fields_.type) && io.DoIOEnum("state", fields_.state) &&
                      io.DoIOEnum("valueState", fields_.valueState) &&
                      io.DoIO("valueStateSetByApp", fields_.isValueStateSetByApplication) &&
                      ((!io.IsReading() && !content.object) ||
                       io.DoIOReferencePointer(GetInteraction(), "objectRef", content.object)) &&
                      io.DoIO("foundLevel", fields_.foundLevel) && io.DoIO("wasFound", wasFound_) &&
                      io.DoIO("isImpure", fields_.isImpure);
  // An object of another kind makes the read fail, since the methods below know only these five.
  const bool hasUnfitObject =
      content.object && !IsAnyOf<Relation, EquivalenceClass, VirtualVertex, Dimension, CoplaxisPlane>(content.object);
  if (!isDone || (io.IsReading() && hasUnfitObject)) return false;
  const bool isOffset = fields_.type == QOR::FoundDataTypeShell || fields_.type == QOR::FoundDataTypeOffset;
  if (isOffset && !DoIOOffset(io, content.offset)) return false;

  // What the toolkit has forgotten is written as nothing.
  if (io.IsReading() || KYMUtils::IsItem(GetVersion(), content.entity)) {
    io.DoIONamedEntityTag(content.entity, "foundEntity");
  }
  if (io.IsReading() || KYMUtils::IsKYMOwnItem(GetVersion(), content.callbackFeature)) {
    io.DoIONamedEntityTag(content.callbackFeature, "callbackFeature");
  }
  // The back link is set last, so that a read that failed above leaves the object without a
  // pointer to this record.
  if (io.IsReading() && content.object) content.object->SetFoundData(this);
  return true;
}

// What was found.

bool FoundData::CompareFoundDataTypeToConfigureFoundDataType(QOR::FoundDataType type, ConfigureFoundDataType found) {
  switch (type) {
    case QOR::FoundDataTypeRelation:
      return found == ConfigureFoundDataType::Relation;
    case QOR::FoundDataTypeShell:
      return found == ConfigureFoundDataType::Shell;
    case QOR::FoundDataTypeFeature:
      return found == ConfigureFoundDataType::ProceduralFeature;
    case QOR::FoundDataTypeEquivalenceClass:
      return found == ConfigureFoundDataType::EquivalenceClass;
    case QOR::FoundDataTypeCoplaxisPlane:
      return found == ConfigureFoundDataType::CoplaxisPlane;
    case QOR::FoundDataTypeOffset:
      return found == ConfigureFoundDataType::Offset;
    case QOR::FoundDataTypeChamferChain:
      return found == ConfigureFoundDataType::ChamferChain;
    default:
      return false;
  }
}

template <class Value>
void FoundData::Set(Value& field, const Value& value) {
  // An equal value returns before NotifyModified, so repeated calls mark nothing as changed.
  // Otherwise the notice comes before the write, while the old value is still in place.
  if (field == value) return;
  NotifyModified();
  field = value;
}

void FoundData::ClearQORObject() { Set(fields_.content.object, static_cast<Object*>(nullptr)); }
void FoundData::SetFoundLevel(int level) { Set(fields_.foundLevel, level); }
void FoundData::SetFoundInLastConfigure(bool wasFound) { Set(wasFound_, wasFound); }
void FoundData::SetIsImpure(bool isImpure) { Set(fields_.isImpure, isImpure); }

// States.

QOR::FoundDataState FoundData::GetState() const {
  // A member that CheckMember refuses counts as applied, so it can't help to relax the whole.
  const auto isRelaxed = [this](Object* member) { return GetMemberState(member) == QOR::FoundDataStateRelax; };
  const auto stateOf = [](bool relaxed) { return relaxed ? QOR::FoundDataStateRelax : QOR::FoundDataStateApply; };
  // A class ignores its stored state: it is relaxed only when no member is left applied. Of three
  // members with two relaxed, the class still holds.
  if (fields_.type == QOR::FoundDataTypeEquivalenceClass) return stateOf(std::ranges::all_of(GetMembers(), isRelaxed));
  // A stored Relax settles it for a relation. A stored Apply only means that the members decide
  // below.
  if (fields_.type != QOR::FoundDataTypeRelation || fields_.state == QOR::FoundDataStateRelax) return fields_.state;

  const auto* const relation = ObjectCast<Relation>(fields_.content.object);
  if (!relation) return QOR::FoundDataStateApply;
  // Fixed and rigid relations hold while any one of their references does: with two of three
  // references relaxed the answer is still Apply.
  if (IsRigidOrFixed(*relation)) return stateOf(std::ranges::all_of(relation->GetReferences(), isRelaxed));
  const FoundDataManager& manager = GetInteraction()->GetFoundDataManager();
  // For the other relations one class whose membership is relaxed is enough to relax the whole,
  // the reverse of the rule above. With no class among the ends the relation stays applied.
  return stateOf(std::ranges::any_of(
      GetMembers(), [&](const Object* member) { return manager.IsMembershipRelaxed(member, relation); }));
}

// Stores the state, or for a class hands it to each member, as a class has none of its own. The
// first refusal ends the loop and is returned, and the members before it keep their new state.
QOR::ResultType FoundData::SetState(QOR::FoundDataState state) {
  if (fields_.type != QOR::FoundDataTypeEquivalenceClass) {
    // The test is against the stored state, not GetState, which may differ where members are
    // relaxed.
    if (state == fields_.state) return QOR::ResultTypeSuccess;
    Set(fields_.state, state);
    SetStateOfDependentVirtualVertices(state);
    return QOR::ResultTypeSuccess;
  }
  for (Object* const member : GetMembers()) {
    if (const QOR::ResultType refusal = SetMemberState(member, state)) return refusal;
  }
  return QOR::ResultTypeSuccess;
}

bool FoundData::IsStateChangeable() const {
  const auto* const relation = ObjectCast<Relation>(fields_.content.object);
  // Only a relation that the configure itself made is closed to change.
  return fields_.type != QOR::FoundDataTypeRelation || !relation || !relation->GetMadeByConfigure();
}

// A value can be relaxed on its own for blends and offset relations, and then only if the
// interaction defines that value as a rule. For an offset relation the question is asked for that
// very relation.
bool FoundData::CanRelaxValue() const {
  if (fields_.type == QOR::FoundDataTypeBlend) return GetInteraction()->DefineInternalDimensionsAsRules();
  auto* const relation = ObjectCast<Relation>(fields_.content.object);
  return fields_.type == QOR::FoundDataTypeRelation && relation &&
         relation->GetRelationType() == QOR::RelationTypeOffset &&
         GetInteraction()->DefineOffsetRelationDistanceAsRules(relation);
}

// Notifies even when nothing changes, unlike the setters that go through Set.
void FoundData::SetValueState(QOR::FoundDataState state, bool isSetByApplication) {
  NotifyModified();
  fields_.valueState = state;
  fields_.isValueStateSetByApplication = isSetByApplication;
}

// Members.

std::vector<Object*> FoundData::GetMembers() const {
  if (const auto* const members = ObjectCast<EquivalenceClass>(fields_.content.object)) return members->GetMembers();
  std::vector<Object*> classes;
  // For a relation the members are the classes behind its head references, not the references
  // themselves. Other records have none.
  if (const auto* const relation = ObjectCast<Relation>(fields_.content.object)) {
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      EquivalenceClass* members = nullptr;
      if (reference->IsEquivalenceClassHeadReference(&members)) classes.push_back(members);
    }
  }
  return classes;
}

// Success, which is tested as zero by the callers, means that the member can have a state of its
// own here. NotAMember tells that it doesn't belong, MemberRefused that this record gives it no
// separate state.
QOR::ResultType FoundData::CheckMember(const Object* member) const {
  using Analyser = EquivalenceClassMemberAnalyser;
  Object* const object = fields_.content.object;
  const auto* const relation = ObjectCast<Relation>(object);
  const auto isMember = [&] {
    return Analyser::IsExistingMembership(object, member, false) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAMember;
  };
  // A find of a callback feature can only be relaxed whole.
  if (GetCallbackFeature()) return QOR::ResultTypeMemberRefused;
  if (ObjectCast<EquivalenceClass>(object)) return isMember();
  if (!relation) return QOR::ResultTypeMemberRefused;

  // Such a relation has members through a class, so one of its first two references must be a
  // class head.
  if (TraitsOf(relation->GetRelationType()).CanHoldForSomeMembers()) {
    const auto isHead = [relation](int index) {
      const ReferenceBase* const reference = relation->GetReference(index);
      return reference && reference->IsEquivalenceClassHeadReference();
    };
    return isHead(0) || isHead(1) ? isMember() : QOR::ResultTypeMemberRefused;
  }
  if (!IsRigidOrFixed(*relation) && relation->GetRelationType() != QOR::RelationTypeScalable) {
    return QOR::ResultTypeMemberRefused;
  }
  const auto* const reference = ObjectCast<Reference>(member);
  // The relation's own references are the members here. Anything else gets NotAMember, unless the
  // analyser knows it as a membership, and then it is refused.
  if (!reference || !std::ranges::count(relation->GetReferences(), reference)) {
    return isMember() ? QOR::ResultTypeNotAMember : QOR::ResultTypeMemberRefused;
  }
  // In an instance, the reference in the part itself tells.
  const Reference* const inPart = GetInteraction()->FindInReferenceMap(reference->GetEntityTag(), nullptr);
  // If the part has no such reference, the one in the instance counts as no head and is accepted.
  const bool isHead = (reference->GetInstance() ? inPart : reference) &&
                      (reference->GetInstance() ? inPart : reference)->IsEquivalenceClassHeadReference();
  return isHead ? QOR::ResultTypeMemberRefused : QOR::ResultTypeSuccess;
}

// In a class, what shares the geometry of a member goes by that one's record.
Object* FoundData::GetRecordedMember(Object* member) const {
  const auto* const reference = ObjectCast<Reference>(member);
  if (!reference || fields_.type != QOR::FoundDataTypeEquivalenceClass) return member;
  // Reading and writing a member's state both pass through here, so two references to the same
  // geometry find the same record.
  Reference* const standing = GetInteraction()->TrueMemberForRedundantRefDefPair(reference->GetRefDefPair());
  return standing ? standing : member;
}

// Apply is the default: a refused member and one without a record both hold.
QOR::FoundDataState FoundData::GetMemberState(Object* member) const {
  if (CheckMember(member)) return QOR::FoundDataStateApply;
  const FoundDataMember* const record = FoundDataMember::Find(GetRecordedMember(member));
  return record ? record->GetState(this) : QOR::FoundDataStateApply;
}

// Writes into the member's record, making one if it has none yet. Only references and classes can
// have such a record.
QOR::ResultType FoundData::SetMemberState(Object* member, QOR::FoundDataState state) {
  if (!ObjectCast<ReferenceBase>(member) && !ObjectCast<EquivalenceClass>(member)) return QOR::ResultTypeFailed;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  member = GetRecordedMember(member);
  if (FoundDataMember* const record = FoundDataMember::Find(member)) {
    result = record->SetState(this, state);
  } else {
    FoundDataMember::Create(GetInteraction(), this, member, state, result);
  }
  // Comes after the record is written, since the state of the vertices is worked out from the
  // stored states.
  if (result == QOR::ResultTypeSuccess) SetStateOfDependentVirtualVertices(state);
  return result;
}

void FoundData::AddMember(FoundDataMember* member) {
  NotifyModified();
  fields_.members.push_back(member);
}

void FoundData::RemoveMember(FoundDataMember* member) {
  const auto found = std::ranges::find(fields_.members, member);
  if (found == fields_.members.end()) return;
  // The place is kept as a number and turned into a new iterator after NotifyModified, so the
  // erase doesn't depend on an iterator taken before that call.
  const auto place = found - fields_.members.begin();
  NotifyModified();
  fields_.members.erase(fields_.members.begin() + place);
}

// A virtual vertex holds as long as anything that its point lies on does.
void FoundData::SetStateOfDependentVirtualVertices(QOR::FoundDataState state) {
  Interaction* const interaction = GetInteraction();
  // Clone builds its copy with a null interaction, and then there is nothing to carry the state
  // to.
  if (!interaction) return;
  const auto* const relation = ObjectCast<Relation>(fields_.content.object);
  UpdateManager* const updateManager = interaction->GetUpdateManager();
  // After a configure has been attempted, a changed fixed or rigid relation makes the finder drop
  // its geometric cache before the next one.
  if (updateManager && updateManager->ConfigureHasBeenAttempted() && relation && IsRigidOrFixed(*relation)) {
    updateManager->SetClearGeometricFinderCacheBeforeConfigure(true);
  }

  // Gathers each reference that the change may touch: those of the relation, and those in the
  // classes behind its heads. For a record without a relation, its own object takes the place of
  // the member list.
  std::vector<ReferenceBase*> references;
  if (relation) references = relation->GetReferences();
  std::vector<Object*> classes = GetMembers();
  if (!relation) classes = {fields_.content.object};
  for (const Object* const object : classes) {
    const auto* const members = ObjectCast<EquivalenceClass>(object);
    if (!members) continue;
    for (const RefDefPair& pair : members->GetAllReferences()) {
      if (Reference* const reference = interaction->FindInReferenceMap(pair, false)) references.push_back(reference);
    }
  }

  // A reference is held if a relation on it has a record that applies, or if it is in a class and
  // not relaxed there. Relations without a record don't count.
  const auto isHeld = [interaction](const ReferenceBase* reference) {
    const bool hasRelation = std::ranges::any_of(reference->GetRelations(), [](const Relation* user) {
      return user->GetFoundData() && user->GetFoundData()->GetState() == QOR::FoundDataStateApply;
    });
    return hasRelation || (!reference->GetEquivalenceClasses().empty() &&
                           !interaction->GetFoundDataManager().IsEquivalenceClassMemberRelaxed(reference));
  };
  for (const ReferenceBase* const reference : references) {
    std::vector<VirtualVertex*> vertices;
    if (!reference->IsVirtualVertexPointReference(vertices)) continue;
    FoundData* const vertex = vertices.front()->GetFoundData();
    // A vertex already in the new state needs no work.
    if (!vertex || vertex->GetState() == state) continue;
    // The state is worked out anew instead of copied. If a point lies on two lines by two
    // relations and one is relaxed, the other still holds it and the vertex stays applied; once
    // both are relaxed, the vertex is too. SetState comes back into this method for the vertex,
    // but ends there, as a vertex is neither relation nor class.
    vertex->SetState(isHeld(reference) ? QOR::FoundDataStateApply : QOR::FoundDataStateRelax);
  }
}

// The type settles offsets, features and coplaxis planes. The rest go by their object, and what is
// neither class nor relation gets None.
FoundCategory FoundData::GetCategoryCode() const {
  using enum FoundCategory;
  switch (fields_.type) {
    case QOR::FoundDataTypeShell:
    case QOR::FoundDataTypeOffset:
      return Offset;
    case QOR::FoundDataTypeFeature:
      return Feature;
    case QOR::FoundDataTypeCoplaxisPlane:
      return CoplaxisPlane;
    default:
      break;
  }
  if (const auto* const members = ObjectCast<EquivalenceClass>(fields_.content.object)) {
    if (members->GetClassType() == QOR::EquivalenceClassTypeSameAxis) return Axis;
    const bool isIdentical = members->GetClassType() == QOR::EquivalenceClassTypeIdentical;
    // An identical class counts only if all its faces are planar.
    return isIdentical && ArePlanar(members->GetAllReferences()) ? Plane : None;
  }
  const auto* const relation = ObjectCast<Relation>(fields_.content.object);
  if (!relation) return None;
  // A coincidence has no fixed category, as its geometry decides between axis and plane. All other
  // relation types take theirs from the traits.
  if (relation->GetRelationType() != QOR::RelationTypeCoincident) return TraitsOf(relation->GetRelationType()).category;
  const Relation::References& references = relation->GetReferences();
  // Tested before the planes: one reference with a coplaxis plane is enough to make it an axis.
  if (std::ranges::any_of(references, &ReferenceBase::GetCoplaxisPlaneCount)) return Axis;
  const bool arePlanar = std::ranges::all_of(
      references, [](const ReferenceBase* reference) { return BXUtils().FaceIsPlanar(reference->GetEntityTag()); });
  return arePlanar ? Plane : None;
}

// Adds to the vector without clearing it, and the result tells whether the vector holds anything
// at the end, so it should be passed in empty.
bool FoundData::DebugGetReferencesForSharedCPFCheck(std::vector<Reference*>& references) const {
  const auto* const relation = ObjectCast<Relation>(fields_.content.object);
  if (fields_.type != QOR::FoundDataTypeRelation || !relation) return false;
  for (ReferenceBase* const reference : relation->GetReferences()) {
    auto* const named = ObjectCast<Reference>(reference);
    // A reference to a class is no Reference and drops out here, as does geometry that isn't
    // supported.
    if (named && BXUtils().GeometryIsSupported(named->GetEntityTag(), true)) references.push_back(named);
  }
  return !references.empty();
}

}  // namespace VOVERAD019

/*
 * Indexes the records of found data by tag, so that a configure can match what it finds to what it
 * already knows, and answers whether a thing or a membership counts as relaxed. ReInitialise has
 * to run before a configure: it resets the found flags and rebuilds records_, on which
 * FindExistingFoundData and both ways of adding rely. The questions about classes, relations and
 * memberships call AutoRelax before they read a state. They can therefore create or change records
 * although they are const, and asking in another order can matter.
 */
#include "relations/FoundDataManager.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/base/ReferenceBase.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Whether it measures from one side of a wall to the other.
bool TellsThickness(const Relation& relation, const QOROffsetData& wall) {
  const std::vector<int> ends = GetMeasuredEnds(relation);
  // The comparison below reads ends[0] and ends[1], so a relation with fewer than two measured
  // ends has to leave here.
  if (!MeasuresDistance(relation) || ends.size() < 2) return false;
  const auto isOn = [&relation](const std::vector<int>& side, int end) {
    return std::ranges::any_of(GetFacesAt(*relation.GetInteraction(), end),
                               [&side](int face) { return std::ranges::count(side, face) > 0; });
  };
  // The relation may name the sides in either order. With side 1 on face 11 and side 2 on face 12,
  // ends on 12 and 11 pass by the second half, while two ends on face 11 pass by neither.
  return (isOn(wall.side1Faces, ends[0]) && isOn(wall.side2Faces, ends[1])) ||
         (isOn(wall.side2Faces, ends[0]) && isOn(wall.side1Faces, ends[1]));
}

// Without a record nothing has been relaxed, so null gives false.
bool IsRelaxedByState(const FoundData* data) { return data && data->GetState() == QOR::FoundDataStateRelax; }

// Nor does it hold for this edit.
bool IsLeftOpen(const Interaction& interaction, const Object* object) {
  const UpdateManager* const update = BaseOf(interaction).GetUpdateManager();
  return update && update->IsLeftOpen(object);
}

bool IsValueRelaxedByHost(const FoundData* data) {
  // The second condition matters because AddOrUpdateFoundData also sets value states during a
  // configure, and those must not pass for an explicit wish of the host.
  return data && data->GetValueState() == QOR::FoundDataStateRelax && data->GetValueStateSetByApplication();
}

// Where a configure's record is looked for; 0 for those that the host has no record of.
int KeyOf(const ConfigureFoundData& found) {
  switch (found.type) {
    case ConfigureFoundDataType::ProceduralFeature:
    case ConfigureFoundDataType::RPFUnder:
      return found.entity;
    case ConfigureFoundDataType::Relation:
    case ConfigureFoundDataType::VirtualVertex:
    case ConfigureFoundDataType::EquivalenceClass:
    case ConfigureFoundDataType::CoplaxisPlane:
    case ConfigureFoundDataType::Dimension:
      return found.object ? found.object->GetTag() : 0;
    case ConfigureFoundDataType::Shell:
    case ConfigureFoundDataType::Offset:
      // One face is enough for the lookup because KeysOf files an offset under the faces of both
      // sides. A record with sides {5, 6} and {9} stands under 5, 6 and 9, so a finding that has 9
      // as its side 1 still reaches it.
      return found.offset.side1Faces.empty() ? 0 : found.offset.side1Faces.front();
    case ConfigureFoundDataType::Reblend:
      return found.reblend.blendFace;
    case ConfigureFoundDataType::ChamferChain:
      return found.chamferChain.empty() ? 0 : found.chamferChain.front().chamferEntity;
    default:
      // FindExistingFoundData gives no record for key 0, so AddOrUpdateFoundData tries to create a
      // new one for these types.
      return 0;
  }
}

bool IsOffset(const FoundData& data) {
  return data.GetFoundDataType() == QOR::FoundDataTypeShell || data.GetFoundDataType() == QOR::FoundDataTypeOffset;
}

// Where a record stands: an offset and a chain of chamfers under each of their faces.
std::vector<int> KeysOf(const FoundData& data) {
  std::vector<int> keys;
  // The object goes first: a record that has one is filed under its tag alone, which is the key
  // that KeyOf and AddFoundData use for it.
  if (data.GetQORObject()) {
    keys.push_back(data.GetQORObject()->GetTag());
  } else if (IsOffset(data)) {
    keys = data.GetOffsetData().side1Faces;
    keys.insert(keys.end(), data.GetOffsetData().side2Faces.begin(), data.GetOffsetData().side2Faces.end());
  } else if (data.GetFoundDataType() == QOR::FoundDataTypeChamferChain) {
    for (const ChamferDataUnit& chamfer : data.GetChamferChainData()) keys.push_back(chamfer.chamferEntity);
  } else {
    keys.push_back(data.GetFoundEntity());
  }
  // 0 means "no key" in KeyOf. Filed under it, unrelated records would end up in one set.
  std::erase(keys, 0);
  return keys;
}

}  // namespace

FoundDataRelaxedQueryDisabler::FoundDataRelaxedQueryDisabler(Interaction& interaction) : interaction_(interaction) {
  // The flag sits in the manager of the interaction, so it affects all who ask that manager, not
  // just the code that created this object.
  interaction_.GetFoundDataManager().areQueriesDisabled_ = true;
}

FoundDataRelaxedQueryDisabler::~FoundDataRelaxedQueryDisabler() {
  interaction_.GetFoundDataManager().areQueriesDisabled_ = false;
}

FoundDataManager::FoundDataManager() = default;
FoundDataManager::~FoundDataManager() = default;

// The records of a configure.

void FoundDataManager::ReInitialise() {
  const OperationsManager& operations = *interaction_->GetOperationsManager();
  // The ids of what the running operation adds. IsRelaxableObject refuses them, so that a
  // configure does not relax the relations and classes it was started for.
  operationObjects_.clear();
  // Emptying this lets RelaxUnsupported judge each object anew, once in the coming configure.
  analysedObjects_.clear();
  for (const Relation* const relation : operations.GetRelationsAdded()) operationObjects_.insert(relation->GetId());
  for (const EquivalenceClass* const members : operations.GetEquivalenceClasses()) {
    operationObjects_.insert(members->GetId());
  }

  records_.clear();
  for (FoundData* const data : interaction_->GetFoundData()) {
    // AddOrUpdateFoundData takes a cleared flag as the sign of a first finding and then overwrites
    // the level. What is still cleared afterwards was not found again.
    data->SetFoundInLastConfigure(false);
    for (const int key : KeysOf(*data)) records_[key].insert(data->GetTag());
  }
}

std::vector<FoundData*> FoundDataManager::FindRecords(int key) const {
  std::vector<FoundData*> present;
  const auto found = records_.find(key);
  if (found == records_.end()) return present;
  for (const int tag : found->second) {
    // The index holds tags and not pointers because records can be destroyed after it was built. A
    // tag that leads to nothing, or to something other than found data, is passed over here. The
    // set is sorted, so the result comes in ascending order of tags.
    auto* const data = dynamic_cast<FoundData*>(interaction_->GetTagManager()->FindTaggedEntityFromTag(tag));
    if (data) present.push_back(data);
  }
  return present;
}

// Of several under one face, the one between the same faces. A face can have an opposed and an aligned offset, and be a
// blend besides.
FoundData* FoundDataManager::FindExistingFoundData(const ConfigureFoundData& found) const {
  const int key = KeyOf(found);
  std::vector<FoundData*> records = FindRecords(key);
  const bool isOffset = found.type == ConfigureFoundDataType::Shell || found.type == ConfigureFoundDataType::Offset;
  // What shares a face need not be the same kind of thing. An offset is compared with offsets and
  // shells alone, and an opposed one is not taken for an aligned one.
  std::erase_if(records, [&](const FoundData* data) {
    return IsOffset(*data) != isOffset || data->GetOffsetData().alignmentType != found.offset.alignmentType;
  });
  if (key == 0 || records.empty()) return nullptr;
  // A sole candidate is taken without comparing its faces, so a wall whose set of faces has
  // changed keeps its record and the state stored there.
  if (records.size() == 1) return records.front();
  // The search runs from the highest tag down. If the records 40, 52 and 61 remain and 40 and 52
  // lie between the same faces, 52 is returned.
  const auto match = std::find_if(records.rbegin(), records.rend(), [&found](const FoundData* data) {
    return data->GetOffsetData().IsEquivalent(found.offset);
  });
  return match == records.rend() ? nullptr : *match;
}

FoundData* FoundDataManager::AddFoundData(Object* object, FoundData* present, QOR::FoundDataType type) const {
  // A present record keeps its state; it is merely marked as found and put on level 0.
  if (present) {
    present->SetFoundInLastConfigure(true);
    present->SetFoundLevel(0);
    return present;
  }
  // A new record starts as applied. RelaxUnsupported relies on getting a record here in either
  // case and sets the relaxed state afterwards.
  FoundData* const data = FoundData::Create(interaction_, type, QOR::FoundDataStateApply, {.object = object}, 0, true);
  records_[object->GetTag()].insert(data->GetTag());
  return data;
}

FoundData* FoundDataManager::AddFoundData(EquivalenceClass* equivalenceClass) const {
  return AddFoundData(equivalenceClass, equivalenceClass->GetFoundData(), QOR::FoundDataTypeEquivalenceClass);
}

FoundData* FoundDataManager::AddFoundData(Relation* relation) const {
  return AddFoundData(relation, relation->GetFoundData(), QOR::FoundDataTypeRelation);
}

bool FoundDataManager::AddOrUpdateFoundData(const ConfigureFoundData& found, bool isImpure, bool appliesValue) {
  FoundData* data = FindExistingFoundData(found);
  if (!data) {
    data = FoundData::CreateFromConfigureFoundData(interaction_, found);
    if (!data) return false;
    // Filed at once, so that a second finding of the same thing in this configure meets this
    // record instead of creating another.
    for (const int key : KeysOf(*data)) records_[key].insert(data->GetTag());
  } else if (!data->WasFoundInLastConfigure()) {
    // The first finding in a configure replaces the level left from the last one, even by a higher
    // number.
    data->SetFoundInLastConfigure(true);
    data->SetFoundLevel(found.foundLevel);
  } else if (found.type == ConfigureFoundDataType::EquivalenceClass && !found.isHeadReferenceOnly) {
    // Later findings of a class can lower its level but not raise it: levels 3, 1 and 2 in turn
    // leave 1. A finding of the head reference alone does not count.
    data->SetFoundLevel(std::min(found.foundLevel, data->GetFoundLevel()));
  }
  data->SetIsImpure(isImpure);
  // A value state is written just for records that can have one. The false marks it as not coming
  // from the host, which IsValueRelaxedByHost depends on.
  if (data->CanRelaxValue()) {
    data->SetValueState(appliesValue ? QOR::FoundDataStateApply : QOR::FoundDataStateRelax, false);
  }
  return true;
}

// Questions.

// A wall keeps its thickness, but not against an edit of a relation that tells it.
bool FoundDataManager::IsRelaxed(const ConfigureFoundData& found) const {
  const auto tellsThickness = [&](const Relation* relation) { return TellsThickness(*relation, found.offset); };
  // This comes before the check for disabled queries: an edit that sets the thickness overrides
  // the wall in any case.
  if (found.type == ConfigureFoundDataType::Offset &&
      std::ranges::any_of(interaction_->GetOperationsManager()->GetRelationsMeant(), tellsThickness)) {
    return true;
  }
  // A class that was found for its head reference alone is not reported as relaxed, whatever its
  // record says.
  const bool isHeadOnly = found.type == ConfigureFoundDataType::EquivalenceClass && found.isHeadReferenceOnly;
  return !areQueriesDisabled_ && !isHeadOnly &&
         (IsLeftOpen(*interaction_, found.object) || IsRelaxedByState(FindExistingFoundData(found)));
}

bool FoundDataManager::IsRelaxed(const QOROffsetData& offset) const {
  if (areQueriesDisabled_) return false;
  const std::vector<FoundData*>& all = interaction_->GetFoundData();
  // Compares faces over all found data instead of going through records_. Shells are left out, and
  // an offset without an equivalent record is not relaxed.
  const auto found = std::ranges::find_if(all, [&offset](const FoundData* data) {
    return data->GetFoundDataType() == QOR::FoundDataTypeOffset && data->GetOffsetData().IsEquivalent(offset);
  });
  return found != all.end() && IsRelaxedByState(*found);
}

bool FoundDataManager::IsRelaxed(const EquivalenceClass* equivalenceClass) const {
  if (areQueriesDisabled_) return false;
  // Has to come before GetFoundData below, since it may create the record or relax it.
  AutoRelax(equivalenceClass);
  return IsLeftOpen(*interaction_, equivalenceClass) || IsRelaxedByState(equivalenceClass->GetFoundData());
}

bool FoundDataManager::IsRelaxed(const Relation* relation) const {
  if (areQueriesDisabled_) return false;
  AutoRelax(relation);
  return IsLeftOpen(*interaction_, relation) || IsRelaxedByState(relation->GetFoundData());
}

bool FoundDataManager::IsRelaxed(const VirtualVertex* vertex) const {
  // Its record alone decides here; AutoRelax acts on relations and classes, not on vertices.
  return !areQueriesDisabled_ && IsRelaxedByState(vertex->GetFoundData());
}

bool FoundDataManager::IsBlendRadiusRelaxedExplicitly(int blendFace) const {
  // Several records can stand under one face, so each is tried, and those that are not blends are
  // passed over.
  return !areQueriesDisabled_ && std::ranges::any_of(FindRecords(blendFace), [](const FoundData* data) {
    return data->GetFoundDataType() == QOR::FoundDataTypeBlend && IsValueRelaxedByHost(data);
  });
}

bool FoundDataManager::IsRelationValueRelaxedExplicitly(const Relation* relation) const {
  return !areQueriesDisabled_ && IsValueRelaxedByHost(relation->GetFoundData());
}

bool FoundDataManager::IsEquivalenceClassMemberRelaxed(const Object* member) const {
  // The check for parents is needed because IsHeldByClassAtTop is false for a member without any,
  // which would otherwise read as relaxed everywhere.
  return CanAnyBeRelaxed() && !EquivalenceClassMemberAnalyser::GetParents(member).empty() &&
         !IsHeldByClassAtTop(member, member);
}

// Only what has a record, or what the host lets go by itself.
bool FoundDataManager::CanAnyBeRelaxed() const {
  // The modes count as well as the records, because AutoRelax can create the first record while
  // the question is being answered.
  return !areQueriesDisabled_ &&
         (!interaction_->GetFoundData().empty() || interaction_->GetConfigureOptions()->HasRelaxableObjectModes());
}

// The object is the member, or a class between the two.
bool FoundDataManager::IsHeldByClassAtTop(const Object* member, const Object* object) const {
  // Climbs from object while member stays the one first asked about. For a member in class A, and
  // A in the top class B, the call for A finds B at the top and asks whether the member has left
  // B; A itself is not asked about. One top class that still holds the member is enough for true.
  return std::ranges::any_of(EquivalenceClassMemberAnalyser::GetParents(object), [&](const EquivalenceClass* parent) {
    const bool isAtTop = EquivalenceClassMemberAnalyser::GetParents(parent).empty();
    return isAtTop ? !IsMembershipRelaxed(member, parent) : IsHeldByClassAtTop(member, parent);
  });
}

void FoundDataManager::AutoRelax(const Object* object) const {
  const bool isAsked = interaction_->GetConfigureOptions()->HasRelaxableObjectModes();
  // Outside a configure or a propagation the states stay as they are, so a plain question does not
  // change the model.
  if (isAsked && interaction_->IsC2ConfigureOrPropagateInProgress()) RelaxUnsupported(object);
}

bool FoundDataManager::IsMembershipRelaxed(const Object* member, const Object* parent) const {
  return CanAnyBeRelaxed() && IsMembershipRelaxed(member, parent, true);
}

bool FoundDataManager::IsMembershipRelaxed(const Object* member, const Object* parent, bool isDeep) const {
  // May relax the parent or some of its members, so the records must be read after it.
  AutoRelax(parent);
  const auto* const relation = ObjectCast<Relation>(parent);
  const auto* const members = ObjectCast<EquivalenceClass>(parent);
  if (!relation && !members) return false;
  const FoundData* const data = relation ? relation->GetFoundData() : members->GetFoundData();
  if (data && data->GetStoredState() == QOR::FoundDataStateRelax) return true;
  // A relation without a record lets no member go. A class goes on, because the member may have
  // left a class above or between.
  if (relation && !data) return false;

  const auto* const reference = ObjectCast<ReferenceBase>(member);
  const auto* const memberClass = ObjectCast<EquivalenceClass>(member);
  if (!reference && !memberClass) return false;
  const FoundDataMember* const record = FoundDataMember::Find(member);
  if (record && record->GetStateForParent(parent) == QOR::FoundDataStateRelax) return true;
  // A member that the relation does not hold for is out.
  const bool canFail = relation && reference && reference->IsFEVGReference();
  // Asked for references alone, and just for relations between classes, as the check looks for the
  // class that the member has left.
  if (canFail && !relation->IsBetweenEquivalenceClasses().empty() && !VerifyMemberSatisfiesRelation(relation, member)) {
    return true;
  }
  const bool isDirect =
      relation && std::ranges::find(relation->GetReferences(), member) != relation->GetReferences().end();
  // The record is a precondition of the called method, which dereferences it unchecked. A direct
  // reference of a relation has no class between that could be relaxed.
  if (record && !isDirect && IsMembershipRelaxedInClassesBetween(member, parent, isDeep)) return true;
  // A class is out when all its members are: with two of three out it stays in. The check for
  // emptiness is needed because all_of is true for an empty list. The children are asked with
  // isDeep false, which spares the walk up through the classes for each of them.
  return memberClass && !memberClass->GetMembers().empty() &&
         std::ranges::all_of(memberClass->GetMembers(),
                             [&](const Object* child) { return IsMembershipRelaxed(child, parent, false); });
}

}  // namespace VOVERAD019

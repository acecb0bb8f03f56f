// What a configure has found, and whether the host lets it hold.

#include "relations/FoundData.h"

#include <functional>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "host/Features.h"
#include "host/Operations.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"

namespace VOVERAD019::Implementation {
namespace {

using Record = VOVERAD019::FoundData;

// One answer of a record; the fallback, with a code, when there is none.
template <class Answer, class Ask>
Answer AskRecord(EntryHandle& handle, int foundData, ResultType& result, Answer fallback, const Ask& ask) {
  const EntryScope entry(handle, result);
  const Record* const record = entry.Find<Record>(foundData);
  return record ? std::invoke(ask, *record) : fallback;
}

bool HasSides(const Record& record) {
  return record.GetFoundDataType() == FoundDataTypeShell || record.GetFoundDataType() == FoundDataTypeOffset;
}

bool CanChangeState(const Record& record) {
  if (record.GetCallbackFeature()) return false;
  switch (record.GetFoundDataType()) {
    case FoundDataTypeShell:
    case FoundDataTypeEquivalenceClass:
    case FoundDataTypeOffset:
    case FoundDataTypeChamferChain:
    case FoundDataTypeVirtualVertex:
      return true;
    case FoundDataTypeRelation:
      return record.IsStateChangeable();
    default:
      return false;
  }
}

// The class of the type that the object is in, without an instance between them; a new one if there is none. Null for
// what cannot be in a class.
EquivalenceClass* FindOrMakeClassAround(const EntryScope& entry, Object* object, EquivalenceClassType type) {
  const auto* const member = dynamic_cast<EquivalenceClass*>(object);
  if (!member) return nullptr;
  for (const auto& [parent, instance] : member->GetParents()) {
    if (!instance && parent->GetClassType() == type) return parent;
  }
  ResultType refused{};
  EquivalenceClassMemberAnalyser(type).AddMember(object, nullptr, refused);
  if (refused == ResultTypeMemberTypeUnfit) return nullptr;
  EquivalenceClass* const made = EquivalenceClass::Create(entry, type, {object}, refused);
  // What a find has made goes with the find, and would leave the class empty.
  NonPersistentObjectManager& ofFind = BaseOf(entry)->GetNonPersistentObjectManager();
  if (made && ofFind.IsCreated(object)) ofFind.AddCreatedObject(made);
  return made;
}

}  // namespace

FoundDataType FoundDataGetType(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, FoundDataTypeRelation, &Record::GetFoundDataType);
}

FoundDataState FoundDataGetState(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, FoundDataStateApply, &Record::GetState);
}

void FoundDataSetState(EntryHandle& handle, int foundData, FoundDataState state, ResultType& result) {
  const EntryScope entry(handle, result);
  Record* const record = entry.Find<Record>(foundData);
  if (record) result = CanChangeState(*record) ? record->SetState(state) : ResultTypeNotAllowed;
}

FoundDataState FoundDataGetValueState(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, FoundDataStateApply, &Record::GetValueState);
}

// A value that is let go stays so.
void FoundDataSetValueState(EntryHandle& handle, int foundData, FoundDataState state, ResultType& result) {
  const EntryScope entry(handle, result);
  Record* const record = entry.Find<Record>(foundData);
  if (!record) return;
  if (state == FoundDataStateApply && record->GetValueState() == FoundDataStateRelax) {
    entry.Refuse(ResultTypeNotAllowed);
  } else {
    record->SetValueState(state, true);
  }
}

FoundDataState FoundDataGetMemberState(EntryHandle& handle, int foundData, int member, int instance,
                                       ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  const Record* const record = entry.Find<Record>(foundData);
  if (!record) return FoundDataStateApply;
  Object* const object = EquivalenceClassMemberAnalyser::FindMemberFromTags(*entry, member, instance);
  if (object) return record->GetMemberState(object);
  entry.Refuse(ResultTypeNotFound);
  return FoundDataStateApply;
}

void FoundDataSetMemberState(EntryHandle& handle, int foundData, int member, int instance, FoundDataState state,
                             ResultType& result) {
  const EntryScope entry(handle, result);
  Record* const record = entry.Find<Record>(foundData);
  if (!record) return;
  Object* const object = EquivalenceClassMemberAnalyser::FindMemberFromTags(*entry, member, instance);
  result = object ? record->SetMemberState(object, state) : ResultTypeNotFound;
}

bool FoundDataGetWasFound(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, false, &Record::WasFoundInLastConfigure);
}

bool FoundDataGetIsImpure(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, false, &Record::GetIsImpure);
}

int FoundDataGetLevel(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, 0, &Record::GetFoundLevel);
}

int FoundDataGetCallbackFeature(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, 0, [&result](const Record& record) {
    if (!record.GetCallbackFeature()) result = ResultTypeNotFound;
    return record.GetCallbackFeature();
  });
}

// What the record is about: an object, or an entity of the model.
int FoundDataGetObject(EntryHandle& handle, int foundData, ResultType& result) {
  return AskRecord(handle, foundData, result, 0, [&result](const Record& record) {
    const int tag = record.GetQORObject() ? TagOf(record.GetQORObject()) : record.GetFoundEntity();
    if (!tag) result = ResultTypeNotAllowed;
    return tag;
  });
}

void FoundDataGetShell(EntryHandle& handle, int foundData, Array<int>& side1, Array<int>& side2, double& thickness,
                       ResultType& result) {
  const EntryScope entry(handle, result);
  const Record* const record = entry.Find<Record>(foundData);
  if (!record) return;
  const QOROffsetData sides = HasSides(*record) ? record->GetOffsetData() : QOROffsetData();
  if (!HasSides(*record)) entry.Refuse(ResultTypeNotFound);
  ToHost(sides.side1Faces, &side1);
  ToHost(sides.side2Faces, &side2);
  thickness = sides.thickness;
}

void FoundDataGetOffset(EntryHandle& handle, int foundData, OffsetClusterData& offset, ResultType& result) {
  const EntryScope entry(handle, result);
  const Record* const record = entry.Find<Record>(foundData);
  if (!record) return;
  if (record->GetFoundDataType() != FoundDataTypeOffset) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  const QOROffsetData& sides = record->GetOffsetData();
  offset.side1Faces = ToHost(sides.side1Faces);
  offset.side2Faces = ToHost(sides.side2Faces);
  offset.thickness = sides.thickness;
  offset.dominanceType = OffsetDominanceTypeNone;
  offset.alignmentType = sides.alignmentType;
}

void FoundDataGetChamferChain(EntryHandle& handle, int foundData, Array<ChamferData>& chain, ResultType& result) {
  const EntryScope entry(handle, result);
  const Record* const record = entry.Find<Record>(foundData);
  if (!record) return;
  if (record->GetFoundDataType() != FoundDataTypeChamferChain) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  chain.RemoveAll();
  for (const ChamferDataUnit& chamfer : record->GetChamferChainData()) {
    ChamferData data;
    chamfer.PopulateChamferData(data);
    chain.Add(data);
  }
}

// So that the host can let go single members of what a class holds together.
int FoundDataCreateEquivalenceClass(EntryHandle& handle, int foundData, EquivalenceClassType type, long long,
                                    ResultType& result) {
  const EntryScope entry(handle, result);
  const Record* const record = entry.Find<Record>(foundData);
  if (!record) return 0;
  EquivalenceClass* const around = FindOrMakeClassAround(entry, record->GetQORObject(), type);
  Record* own = around ? around->GetFoundData() : nullptr;
  if (around && !own) {
    Record::Content content;
    content.object = around;
    own = Record::Create(entry, FoundDataTypeEquivalenceClass, FoundDataStateApply, content, record->GetFoundLevel(),
                         false);
  }
  if (!own) entry.Refuse(ResultTypeFailed);
  return TagOf(own);
}

}  // namespace VOVERAD019::Implementation

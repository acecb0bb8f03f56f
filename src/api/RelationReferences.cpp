// What a relation keeps about its references, and the entities between which it holds.

#include <algorithm>
#include <cmath>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/InputChecks.h"
#include "api/RelationReference.h"
#include "common/Lists.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019::Implementation {

using VOVERAD019::Relation;

namespace {

using Groups = Array<Array<int>>;

// Without the tags that name no such object.
template <class T>
std::vector<T*> GetKnown(const EntryScope& entry, const Array<int>& tags) {
  // The list from Get has a null for each tag that names no T. Once these are erased, positions no
  // longer match those in tags, so this must not be used for a list that runs in step with
  // another.
  std::vector<T*> objects = entry.Get<T>(tags);
  std::erase(objects, nullptr);
  return objects;
}

// A position has three coordinates, a parameter one or two values.
bool IsWhole(const ReferenceHelpData& data) {
  const int count = data.value.GetSize();
  // NaN and infinity are refused for every type, before the count is looked at. An empty list
  // passes this test and is left to the counts below.
  if (!std::ranges::all_of(data.value, [](double value) { return std::isfinite(value); })) return false;
  switch (data.referenceHelpDataType) {
    case ReferenceHelpDataTypePosition:
      return count == 3;
    case ReferenceHelpDataTypeParameter:
    case ReferenceHelpDataTypeFixedParameter:
      return count == 1 || count == 2;
    // Other types put no bound on the number of values, so the caller has to check separately that
    // the type is a known one.
    default:
      return true;
  }
}

// Whether it is one of the objects, or bound to one, also through relations between.
bool HangsOnAny(const Relation& relation, const std::vector<RelationBindableObject*>& objects) {
  // Follows GetBoundRelations to any depth and keeps no record of those visited, so it ends only
  // while no relation leads back to itself. RelationSetEndData refuses bindings that would close
  // such a ring.
  return Contains(objects, &relation) || std::ranges::any_of(relation.GetBoundRelations(), [&](const Relation* holder) {
           return HangsOnAny(*holder, objects);
         });
}

void AddPairs(const Relation::RefDefPairs& pairs, Groups& output) {
  // Each pair becomes a group of two, the entity before its instance: entity 41 in the instance
  // with tag 7 is written as {41, 7}.
  for (const RefDefPair& pair : pairs) output.Add({pair.entity, TagOf(pair.instance)});
}

int AddPairs(const Relation::RefDefPairs& first, const Relation::RefDefPairs& second, Groups& firstOutput,
             Groups& secondOutput) {
  // The two lists are matched by position, so unequal lengths cannot be paired. With 3 and 2 pairs
  // nothing is written and the answer is 0; with 3 and 3 each output gets 3 groups.
  if (first.size() != second.size()) return 0;
  AddPairs(first, firstOutput);
  AddPairs(second, secondOutput);
  // This is the length of the whole output, and equals the number of pairs only because the
  // callers empty both outputs first.
  return firstOutput.GetSize();
}

// Null also when the host hands in a failure.
const Relation* FindForPairs(const EntryScope& entry, int relation, ResultType handedIn) {
  // The parameter handedIn is a copy, taken before this lookup, so the test below sees the result
  // as it stood then and not what the lookup may write to it.
  const auto* const found = entry.Find<Relation>(relation, ResultTypeFailed, ResultTypeFailed);
  if (found && handedIn == ResultTypeSuccess) return found;
  entry.Refuse(ResultTypeFailed);
  return nullptr;
}

// The shared body of the pair calls that ask for one relation type. It empties the outputs, finds
// the relation, compares the type, and then lets the relation collect its pairs.
int GetPairsOf(RelationType type, EntryHandle& handle, int relation, Groups& first, Groups& second, ResultType& result,
               bool plainTangency = false) {
  // Emptied before anything can fail, so that no early return leaves the host with pairs from an
  // earlier call.
  first.RemoveAll();
  second.RemoveAll();
  const EntryScope entry(handle, result);
  const Relation* const found = FindForPairs(entry, relation, result);
  if (!found) return 0;
  // Asking a tangent relation for its symmetric pairs ends here with "not found", while a relation
  // that cannot give its pairs ends below with "failed".
  if (found->GetRelationType() != type) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  // A named object, so that it lives until the function returns and covers the call that collects
  // the pairs. An unnamed temporary would be gone by the next statement.
  const RelationshipFinder::QuestionOfNow question(entry->GetRelationshipFinder());
  // Needed only for the call below; the number returned to the host comes from AddPairs.
  int count = 0;
  Relation::RefDefPairs firstPairs, secondPairs;
  if (found->GetPairsThatSatisfyRelation(count, firstPairs, secondPairs, plainTangency)) {
    return AddPairs(firstPairs, secondPairs, first, second);
  }
  entry.Refuse(ResultTypeFailed);
  return 0;
}

}  // namespace

int RelationGetReferenceCount(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Relation>(relation);
  // Zero stands both for a relation without references and for one that was not found.
  return found ? found->GetNumReferences() : 0;
}

int RelationGetReference(EntryHandle& handle, int relation, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Relation>(relation);
  return found ? entry.TagAt(found->GetReferences(), index) : 0;
}

int RelationGetReferenceBoundaryReferences(EntryHandle& handle, int relation, int reference, Array<int>* tags) {
  const EntryScope entry(handle);
  const RelationReference found(entry, relation, reference);
  if (!found) return 0;
  // The count covers only this reference's boundary. If tags already holds 2 entries and 3 are
  // found, it ends with 5 and the answer is 3.
  const std::vector<int> boundary = TagsOf(found->GetReferenceBoundaryReferences(found.reference));
  AppendToHost(boundary, tags);
  return static_cast<int>(boundary.size());
}

void RelationSetReferenceBoundaryReferences(EntryHandle& handle, int relation, int reference,
                                            const Array<int>& references) {
  const EntryScope entry(handle);
  const RelationReference found(entry, relation, reference);
  // Tags that name no reference are dropped without refusing the call, so a list of unknown tags
  // sets an empty boundary.
  if (found) found->SetReferenceBoundaryReferences(found.reference, GetKnown<VOVERAD019::Reference>(entry, references));
}

void RelationGetReferenceHelpData(EntryHandle& handle, int relation, int reference, ReferenceHelpData& data,
                                  ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (!found) return;
  const HelpData* const kept = found->GetReferenceHelpData(found.reference);
  // A reference without help data is answered with a default HelpData, so all three fields are
  // overwritten and the host does not read its own old values as an answer.
  const HelpData help = kept ? *kept : HelpData();
  data.referenceHelpDataType = help.type;
  data.value = ToHost(help.values);
  data.pointReferenceTag = TagOf(help.helpPoint);
}

void RelationSetReferenceHelpData(EntryHandle& handle, int relation, int reference, const ReferenceHelpData& data,
                                  ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  // The type is checked before the values because IsWhole accepts any type it does not list; an
  // unknown number would otherwise pass its default branch.
  if (!found || !IsNamed(entry, data.referenceHelpDataType)) return;
  // A position with 2 values or a parameter with 3 is refused here, before anything is stored.
  if (!IsWhole(data)) {
    entry.Refuse(ResultTypeNotAllowed);
    return;
  }
  // Built from scratch and not from what the reference keeps, so each call replaces type, values
  // and help point together.
  HelpData help;
  help.type = data.referenceHelpDataType;
  help.values = FromHost(data.value);
  help.helpPoint = entry.Get<ReferenceBase>(data.pointReferenceTag);
  found->SetReferenceHelpData(found.reference, help);
}

void RelationGetEndData(EntryHandle& handle, int relation, int reference, Array<int>& boundObjects,
                        Array<int>& endEntities, Array<RelationEndBehaviourType>& behaviours, ResultType& result) {
  boundObjects.RemoveAll();
  endEntities.RemoveAll();
  behaviours.RemoveAll();
  const EntryScope entry(handle, result);
  // A reference of another relation is reported here as repeated, where the other calls use the
  // default "not allowed".
  const RelationReference found(entry, relation, reference, ResultTypeReferenceRepeated);
  // The end data is read only if the result is still a success, so a failure handed in by the host
  // also leaves the three lists empty.
  const Relation::EndData* const data =
      found && result == ResultTypeSuccess ? found->GetEndData(found.reference) : nullptr;
  if (!data) return;
  ToHost(TagsOf(data->bindingObjects), &boundObjects);
  // One loop fills both lists, which keeps endEntities[i] and behaviours[i] about the same
  // support.
  for (const auto& [support, behaviour] : data->supports) {
    endEntities.Add(TagOf(support));
    behaviours.Add(behaviour);
  }
}

// Each end entity has its behaviour. A file could not say what is bound to itself.
void RelationSetEndData(EntryHandle& handle, int relation, int reference, const Array<int>& boundObjects,
                        const Array<int>& endEntities, const Array<RelationEndBehaviourType>& behaviours,
                        ResultType& result) {
  const EntryScope entry(handle, result);
  const RelationReference found(entry, relation, reference);
  if (!found) return;
  // Must come before the loop below, which runs over the end entities and uses the same index to
  // read behaviours.
  if (endEntities.GetSize() != behaviours.GetSize()) {
    entry.Refuse(ResultTypeNotAllowed);
    return;
  }
  // All behaviours are checked before any is used, so one unknown value rejects the call and the
  // end data kept so far stays.
  if (!std::ranges::all_of(behaviours, [&](auto behaviour) { return IsNamed(entry, behaviour); })) return;
  Relation::EndData data;
  data.bindingObjects = GetKnown<RelationBindableObject>(entry, boundObjects);
  // If GetBoundRelations of relation 5 gives 8, and that of 8 gives 9, then 5 cannot take 9 as a
  // bound object, nor 8, nor itself. HangsOnAny relies on this to come to an end.
  if (HangsOnAny(*found.relation, data.bindingObjects)) return entry.Refuse(ResultTypeNotAllowed);
  // Looked up one at a time and not with GetKnown, so that an unknown tag drops its behaviour too.
  // Entities {11, 99, 12} with behaviours {a, b, c}, where 99 is unknown, keep (11, a) and (12,
  // c).
  for (int i = 0; i < endEntities.GetSize(); ++i) {
    if (auto* const support = entry.Get<ReferenceBase>(endEntities[i])) {
      data.supports.emplace_back(support, behaviours[i]);
    }
  }
  found->SetEndData(found.reference, data);
}

int RelationGetOffsetLoopEdgeMapping(EntryHandle& handle, int relation, Groups& groups) {
  const EntryScope entry(handle);
  const auto* const found = entry.Find<Relation>(relation);
  if (!found) return 0;
  // Emptied only once the relation is found; with an unknown relation the host's groups stay as
  // they were and the answer is 0.
  groups.RemoveAll();
  for (const auto& edges : found->GetOffsetLoopEdgeMapping()) groups.Add(ToHost(TagsOf(edges)));
  return groups.GetSize();
}

void RelationSetOffsetLoopEdgeMapping(EntryHandle& handle, int relation, const Groups& groups) {
  const EntryScope entry(handle);
  auto* const found = entry.Find<Relation>(relation);
  if (!found) return;
  std::vector<std::vector<VOVERAD019::Reference*>> mapping;
  for (const Array<int>& group : groups) {
    mapping.push_back(GetKnown<VOVERAD019::Reference>(entry, group));
    // A group in which no tag is known is taken out again, so {{1, 2}, {99}} with 99 unknown is
    // stored as one group.
    if (mapping.back().empty()) mapping.pop_back();
  }
  found->SetOffsetLoopEdgeMapping(mapping);
  // Runs after the mapping is stored, so that whatever it reads of the loops is already the new
  // state. Keep this order when changing either call.
  found->FindSideOfLoops();
}

int RelationGetLiesOnEdgePairs(EntryHandle& handle, int relation, Groups& first, Groups& second, ResultType& result) {
  first.RemoveAll();
  second.RemoveAll();
  const EntryScope entry(handle, result);
  const Relation* const found = FindForPairs(entry, relation, result);
  if (!found) return 0;
  const RelationshipFinder::QuestionOfNow question(entry->GetRelationshipFinder());
  Relation::RefDefPairs firstPairs, secondPairs;
  // One call both decides whether the relation is of this kind and fills the pairs, so there is no
  // type to compare as in GetPairsOf, and a "no" is reported as "not found".
  if (found->IsLiesOnEdgeRelation(firstPairs, secondPairs)) return AddPairs(firstPairs, secondPairs, first, second);
  entry.Refuse(ResultTypeNotFound);
  return 0;
}

int RelationGetOffsetPairs(EntryHandle& handle, int relation, Groups& first, Groups& second, ResultType& result) {
  return GetPairsOf(RelationTypeOffset, handle, relation, first, second, result);
}

int RelationGetPerpendicularPairs(EntryHandle& handle, int relation, Groups& first, Groups& second,
                                  ResultType& result) {
  return GetPairsOf(RelationTypePerpendicular, handle, relation, first, second, result);
}

int RelationGetSymmetricPairs(EntryHandle& handle, int relation, Groups& first, Groups& second, ResultType& result) {
  return GetPairsOf(RelationTypeSymmetric, handle, relation, first, second, result);
}

int RelationGetTangentAtEdgePairs(EntryHandle& handle, int relation, Groups& first, Groups& second,
                                  ResultType& result) {
  return GetPairsOf(RelationTypeTangent, handle, relation, first, second, result);
}

int RelationGetTangentPairs(EntryHandle& handle, int relation, Groups& first, Groups& second, ResultType& result) {
  // The final true asks for plain tangency; it is the sole difference from
  // RelationGetTangentAtEdgePairs.
  return GetPairsOf(RelationTypeTangent, handle, relation, first, second, result, true);
}

}  // namespace VOVERAD019::Implementation

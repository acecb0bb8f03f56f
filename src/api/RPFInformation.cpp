/*
 * Lets a host fill and read an RPFInformation, which pairs labels of a target with shells or
 * labels of a tool body. A call opens an EntryScope on the handle, finds the feature by its tag
 * and then works on it. Shells and relationships are refused while no tool body is set. Both list
 * setters work in the same way: old data is cleared, pairs go in one at a time, and a refusal
 * midway clears them again.
 */
#include "features/RPFInformation.h"

#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "host/Enums.h"

namespace VOVERAD019::Implementation {
namespace {

// Appends without clearing, so the getters empty their arrays first. Keys come out ascending
// because a std::map is walked: pairs {3: 7, 1: 9} give keys 1, 3 and values 9, 7.
void PairsToHost(const std::map<int, int>& pairs, Array<int>& keys, Array<int>& values) {
  for (const auto& [key, value] : pairs) {
    keys.Add(key);
    values.Add(value);
  }
}

bool HasToolBody(const EntryScope& entry, const RPFInformation& information) {
  if (!information.GetToolBody().IsNotNull()) entry.Refuse(ResultTypeNoToolBody);
  return information.GetToolBody().IsNotNull();
}

// Stops at the first refusal and leaves the pairs set so far, which the caller must clear.
ResultType SetShells(InteractionBase& interaction, RPFInformation& information, const Array<int>& labels,
                     const Array<int>& shells) {
  // Guards the access to shells[i] below. Surplus shells are ignored.
  if (shells.GetSize() < labels.GetSize()) return ResultTypeNotReached;
  for (int i = 0; i < labels.GetSize(); ++i) {
    if (interaction.EntityGetParentBody(shells[i]) != information.GetToolBody()) return ResultTypeSeveralBodies;
    if (const ResultType refusal = information.SetTargetLabelToolShell(labels[i], shells[i])) return refusal;
  }
  // The feature must be covered in full: 2 labels for a feature that counts 3 give
  // ResultTypeNotReached even though both pairs were accepted.
  const bool isEachSet = labels.GetSize() == information.GetTargetLabelCount();
  return isEachSet ? ResultTypeSuccess : ResultTypeNotReached;
}

ResultType SetRelationships(RPFInformation& information, const Array<int>& targetLabels, const Array<int>& toolLabels,
                            const Array<RPFLabelRelationshipType>& types) {
  // The shorter of the two lists must reach as far as the target labels: 3 targets with 3 tool
  // labels and 2 types are refused before a pair is stored.
  if (std::min(toolLabels.GetSize(), types.GetSize()) < targetLabels.GetSize()) return ResultTypeLabelUnknown;
  for (int i = 0; i < targetLabels.GetSize(); ++i) {
    const ResultType refusal = information.SetTargetToToolLabelRelationship(targetLabels[i], toolLabels[i], types[i]);
    if (refusal) return refusal;
  }
  return ResultTypeSuccess;
}

}  // namespace

void RPFInformationSetToolBody(EntryHandle& handle, int rpfInformation, int body, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  if (auto* const found = entry.Find<RPFInformation>(rpfInformation)) {
    result = found->SetToolBody(QORBody::FromTag(body));
  }
}

int RPFInformationGetToolBody(EntryHandle& handle, int rpfInformation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<RPFInformation>(rpfInformation);
  return found ? found->GetToolBody().tag() : 0;
}

// All labels of the feature or none.
void RPFInformationSetTargetLabelToolShells(EntryHandle& handle, int rpfInformation, const Array<int>& targetLabels,
                                            const Array<int>& shells, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(shells);
  auto* const found = entry.Find<RPFInformation>(rpfInformation);
  // A code already in result stops the call here too, before the old shells are cleared.
  if (!found || !HasToolBody(entry, *found) || result) return;
  found->ClearShellData();
  result = SetShells(*BaseOf(entry), *found, targetLabels, shells);
  if (result) found->ClearShellData();
}

void RPFInformationGetTargetLabelToolShells(EntryHandle& handle, int rpfInformation, Array<int>& targetLabels,
                                            Array<int>& shells, ResultType& result) {
  // Emptied before the lookup, so a feature that is not found leaves empty arrays and not the
  // caller's old contents.
  targetLabels.RemoveAll();
  shells.RemoveAll();
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<RPFInformation>(rpfInformation);
  if (found) PairsToHost(found->GetTargetLabelToolShells(), targetLabels, shells);
}

// Takes the place of what was said before, also when it is refused.
void RPFInformationSetTargetToToolLabelRelationships(EntryHandle& handle, int rpfInformation,
                                                     const Array<int>& targetLabels, const Array<int>& toolLabels,
                                                     const Array<RPFLabelRelationshipType>& types, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<RPFInformation>(rpfInformation);
  if (!found) return;
  // Cleared ahead of the tool body check, unlike the shells above, where a missing tool body
  // leaves the old data in place.
  found->ClearRelationshipData();
  if (!HasToolBody(entry, *found) || result) return;
  result = SetRelationships(*found, targetLabels, toolLabels, types);
  if (result) found->ClearRelationshipData();
}

void RPFInformationGetTargetToToolLabelRelationships(EntryHandle& handle, int rpfInformation, Array<int>& targetLabels,
                                                     Array<int>& toolLabels, Array<RPFLabelRelationshipType>& types,
                                                     ResultType& result) {
  targetLabels.RemoveAll();
  toolLabels.RemoveAll();
  types.RemoveAll();
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<RPFInformation>(rpfInformation);
  if (!found) return;
  PairsToHost(found->GetTargetToToolLabels(), targetLabels, toolLabels);
  // One type for each pair keeps the three arrays equally long.
  for (int i = 0; i < targetLabels.GetSize(); ++i) types.Add(RPFLabelRelationshipTypeSame);
}

void RPFInformationSetForceRemoveRecreate(EntryHandle& handle, int rpfInformation, bool value, ResultType& result) {
  const EntryScope entry(handle, result);
  if (auto* const found = entry.Find<RPFInformation>(rpfInformation)) found->SetForceRemoveRecreate(value);
}

bool RPFInformationGetForceRemoveRecreate(EntryHandle& handle, int rpfInformation, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<RPFInformation>(rpfInformation);
  // False also stands for a feature that was not found.
  return found && found->GetForceRemoveRecreate();
}

}  // namespace VOVERAD019::Implementation

/*
 * Stores the host's callbacks in the interaction or in its geometric find options and reads them
 * back. Single callbacks are covered by the macro table, while callbacks that are set as a group
 * or carry extra data have functions written out below. Those open an EntryScope and pass the
 * values on only if it holds.
 */
#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "interaction/Interaction.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019::Implementation {
namespace {

// Profiles are extended by other means.
ResultType HasNoProfiles(const Interaction& interaction) {
  // An interaction with even one profile gives ResultTypeNotAllowed.
  return interaction.GetProfiles().empty() ? ResultTypeSuccess : ResultTypeNotAllowed;
}

// Skips an output that is null, so a caller of the getters can ask for only some of the callbacks
// in a group.
template <class T>
void Hand(T value, T* output) {
  if (output) *output = value;
}

}  // namespace

// Each line names the class that holds the callback, its type and the name used in the function
// names, so AcceptRelationCallback is reached through SetFindAcceptRelationCallback. Names after
// the nullptr are conditions such as HasNoProfiles. QOR_SET stands for a setter without a getter.
QOR_OPTION(Interaction, FeatureProcedureCallback, FeatureProcedureCallback, nullptr)
QOR_OPTION(Interaction, FeatureTransformCallback, FeatureTransformCallback, nullptr)
QOR_OPTION(Interaction, FeaturePostApplyCallback, FeaturePostApplyCallback, nullptr)
QOR_OPTION(Interaction, ReplaceToolBodyCallback, ReplaceToolBodyCallback, nullptr)
QOR_OPTION(Interaction, SurfaceExtensionCallback, SurfaceExtensionCallback, nullptr, HasNoProfiles)
QOR_SET(Interaction, FeatureRemakeCallback, FeatureRemakeCallback)
QOR_OPTION(GeometricFindOptions, AcceptRelationCallback, FindAcceptRelationCallback, nullptr)
QOR_OPTION(GeometricFindOptions, FoundRelationshipCallback, FoundRelationshipCallback, nullptr, SolvesProfilesIn3D,
           NotConfiguredWithClasses)

void SetComplexProceduralFeatureCallbacks(EntryHandle& handle, ComplexFeatureRemoveCallback remove,
                                          ComplexFeatureRecreateCallback recreate,
                                          ComplexFeaturePriorityCallback priority,
                                          ComplexFeatureConstructionCallback construction, ResultType& result) {
  // The four callbacks are replaced together, so a caller who wants to change one has to pass the
  // other three again.
  const EntryScope entry(handle, result);
  if (entry) entry->SetComplexProceduralFeatureCallbacks(remove, recreate, priority, construction);
}

void GetComplexFeatureProcedureCallbacks(EntryHandle& handle, ComplexFeatureRemoveCallback* remove,
                                         ComplexFeatureRecreateCallback* recreate,
                                         ComplexFeaturePriorityCallback* priority,
                                         ComplexFeatureConstructionCallback* construction, ResultType& result) {
  const EntryScope entry(handle, result);
  // After a failed entry none of the outputs is written, so they keep what the caller had in them.
  if (!entry) return;
  Hand(entry->GetComplexFeatureProcedureRemoveCallback(), remove);
  Hand(entry->GetComplexFeatureProcedureRecreateCallback(), recreate);
  Hand(entry->GetComplexFeaturePriorityCallback(), priority);
  Hand(entry->GetComplexFeatureConstructionCallback(), construction);
}

void SetRigidProceduralFeatureRemoveRecreateCallbacks(EntryHandle& handle, RigidFeatureRemoveCallback remove,
                                                      RigidFeatureRecreateCallback recreate, ResultType& result) {
  const EntryScope entry(handle, result);
  // Both callbacks are replaced in one call, as with the complex ones.
  if (entry) entry->SetRigidProceduralFeatureRemoveRecreateCallbacks(remove, recreate);
}

void GetRigidFeatureProcedureCallbacks(EntryHandle& handle, RigidFeatureRemoveCallback* remove,
                                       RigidFeatureRecreateCallback* recreate, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  Hand(entry->GetRigidFeatureProcedureRemoveCallback(), remove);
  Hand(entry->GetRigidFeatureProcedureRecreateCallback(), recreate);
}

void SetClashCallback(EntryHandle& handle, ClashCallback callback, void* userData, const char* text,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry) entry->SetClashCallback(callback, userData, text);
}

ClashCallback GetClashCallback(EntryHandle& handle, void*& userData, const char*& text, ResultType& result) {
  const EntryScope entry(handle, result);
  // The user data and the text come back through the references. If the entry fails they stay as
  // they were and the answer is nullptr.
  return entry ? entry->GetClashCallback(&userData, &text) : nullptr;
}

}  // namespace VOVERAD019::Implementation

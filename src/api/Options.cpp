#include <cmath>

#include "api/Entries.h"
#include "api/OptionEntries.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationDetachDataUnit.h"

namespace VOVERAD019::Implementation {
namespace {

// Objects depend on how profiles are solved.
ResultType HasNoObjects(const Interaction& interaction) {
  return interaction.GetTagManager()->GetNumTaggedEnts() ? ResultTypeNotAllowed : ResultTypeSuccess;
}

}  // namespace

QOR_OPTION(Interaction, bool, ExactDragging, false)
QOR_OPTION(Interaction, StepFaceType, StepFaceTypeDragging, StepFaceOff)
QOR_OPTION(Interaction, GrowFaceType, GrowFaceType, GrowFaceTypeAuto)
QOR_OPTION(Interaction, bool, AdaptiveLiftMode, false)
QOR_OPTION(Interaction, bool, IncludeMutuallyDependentBlends, false)
QOR_OPTION(Interaction, PreviewMode, PreviewMode, PreviewModeOff)
QOR_OPTION(Interaction, SolutionDataMode, SolutionDataMode, SolutionDataModeOff)
QOR_OPTION(Interaction, bool, BetweenStatusChecking, false)
QOR_OPTION(Interaction, CreateFoundDataType, CreateFoundDataOption, CreateFoundDataTypeRelaxable)
QOR_OPTION(Interaction, RepairDistantClashMode, RepairDistantClashMode, RepairDistantClashModeOff)
QOR_OPTION(Interaction, DiscoveredCPFUpdateBehaviourType, DiscoveredCPFUpdateBehaviour,
           DiscoveredCPFUpdateBehaviourTypeFail)
QOR_OPTION(Interaction, bool, MergeFaces, true)
QOR_OPTION(Interaction, bool, ConfigureSolveChecking, false)
QOR_OPTION(Interaction, bool, RPFFeaturesMultibodySupportFlag, false)
QOR_OPTION(Interaction, bool, AllowCallbackBendConstructions, true, Unstaged)
QOR_OPTION(Interaction, bool, AllowSelfIntersectingProfileBodies, true, FindsClasses, NotStarted)
QOR_OPTION(Interaction, bool, SmallChangeReportingFlag, false, NotStarted)

QOR_GET(Interaction, StepFaceType, StepFaceType, StepFaceOff)
QOR_SET_CLEARED(Interaction, StepFaceType, StepFaceType)
QOR_GET(Interaction, bool, UseBlendRadiusChangeBehaviourControl, false)
QOR_SET_CLEARED(Interaction, bool, UseBlendRadiusChangeBehaviourControl, Unstaged)
QOR_GET(Interaction, BlendRadiusChangeBehaviourAutomaticType, BlendRadiusChangeBehaviourAutomaticType,
        BlendRadiusChangeBehaviourAutomaticTypeOff)
QOR_SET_CLEARED(Interaction, BlendRadiusChangeBehaviourAutomaticType, BlendRadiusChangeBehaviourAutomaticType, Unstaged)
QOR_GET_CLEARED(Interaction, bool, PositionContourFlangeBends, false)
QOR_SET_CLEARED(Interaction, bool, PositionContourFlangeBends)
QOR_GET_CLEARED(Interaction, ProfileSolverType, ProfileSolverType, ProfileSolverType3D)
QOR_SET_CLEARED(Interaction, ProfileSolverType, ProfileSolverType, HasNoObjects)
QOR_GET_CLEARED(Interaction, OperationDetachMode, OperationDetachMode, OperationDetachModeOff)
QOR_SET(Interaction, OperationDetachMode, OperationDetachMode, NotConfigured)

QOR_GET(Interaction, double, ModellingTolerance, 0)
void SetModellingTolerance(EntryHandle& handle, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged()) return;
  if (value >= 0 && std::isfinite(value)) {
    result = entry->SetModellingTolerance(value);
  } else {
    entry.Refuse(ResultTypeNotFound);
  }
}

QOR_GET(Interaction, double, BlendRadiusChangeBehaviourAutomaticRadiusRatio, 0)
void SetBlendRadiusChangeBehaviourAutomaticRadiusRatio(EntryHandle& handle, double value, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry || entry.IsStaged()) return;
  if (value > 0 && std::isfinite(value)) {
    entry->SetBlendRadiusChangeBehaviourAutomaticRadiusRatio(value);
  } else {
    entry.Refuse(ResultTypeNotFound);
  }
}

QOR_GET(Interaction, UpdateMethod, UpdateMethod, UpdateMethodFaceChange)
void SetUpdateMethod(EntryHandle& handle, UpdateMethod value, ResultType& result) {
  if (value == UpdateMethodMultiple) {
    result = ResultTypeMethodNotSupported;
  } else {
    SetOption(handle, result, &Interaction::SetUpdateMethod, value);
  }
}

QOR_GET_CLEARED(Interaction, UpdateSteppingMode, UpdateSteppingMode, UpdateSteppingModeFromStart)
void SetUpdateSteppingMode(EntryHandle& handle, UpdateSteppingMode value, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry || !Allows(entry, NotStarted)) return;
  if (value == UpdateSteppingModeFromStart) {
    entry->SetUpdateSteppingMode(value);
  } else {
    entry.Refuse(ResultTypeNotAllowed);
  }
}

// A word of the host's own, which its callback for found relationships can ask for.
void SetFoundRelationshipCallbackData(EntryHandle& handle, long long value, ResultType& result) {
  SetOption(handle, result, &Interaction::SetClientData, static_cast<std::uint64_t>(value));
}

long long GetFoundRelationshipCallbackData(EntryHandle& handle, ResultType& result) {
  return static_cast<long long>(GetOption(handle, result, &Interaction::GetClientData, 0));
}

void SetOperationDetachData(EntryHandle& handle, const OperationDetachData& data, ResultType& result) {
  SetOption(handle, result, &Interaction::SetOperationDetachData, OperationDetachDataUnit(data), NotConfigured);
}

void GetOperationDetachData(EntryHandle& handle, OperationDetachData& data, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (entry) entry->GetOperationDetachData().CopyToHost(data);
}

}  // namespace VOVERAD019::Implementation

#include "api/Operation.h"

#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/OptionEntries.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019::Implementation {
namespace {

// Calls that the host's tests want to hear of, also when the interaction is missing.
class ReportedScope : public EntryScope {
 public:
  ReportedScope(const EntryHandle& handle, ResultType& result, const std::string& name) : EntryScope(handle, result) {
    StaticData::ReportOperationCalledInTest(("VOVERAD019::Implementation::" + name).c_str());
  }
};

void Run(EntryHandle& handle, ResultType& result, const char* name, ResultType (Interaction::*step)()) {
  const ReportedScope entry(handle, result, name);
  if (entry) result = (entry->*step)();
}

}  // namespace

bool OperationConfigure(EntryHandle& handle, ResultType& result) {
  const ReportedScope entry(handle, result, "OperationConfigure");
  if (!entry) return false;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::Configure);
  return entry->OperationConfigure(result);
}

void OperationStart(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationStart", &Interaction::OperationStart);
}

UpdateStatus OperationUpdate(EntryHandle& handle, ResultType& result) {
  const ReportedScope entry(handle, result, "OperationUpdate");
  if (!entry) return UpdateStatusFailed;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::Update);
  return entry->OperationUpdate(result);
}

void OperationEnd(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationEnd", &Interaction::OperationEnd);
}

void OperationAbort(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationAbort", &Interaction::OperationAbort);
}

void OperationClear(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationClear", &Interaction::OperationClear);
}

void OperationResetConfigure(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationResetConfigure", &Interaction::OperationResetConfigure);
}

bool OperationPreviewConfigure(EntryHandle& handle, const OperationPreviewConfigureInputData& input, int,
                               ResultType& result) {
  const ReportedScope entry(handle, result, "OperationPreviewConfigure");
  return entry && entry->OperationPreviewConfigure(FromHost(input.previewSeeds), result);
}

bool OperationProcessLateRules(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && entry->OperationProcessLateRules(&result);
}

bool OperationGetConfigured(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::OperationConfigured, false);
}

bool OperationGetStarted(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::OperationStarted, false);
}

// New relations and classes are evaluations to the host.
OperationType OperationGetType(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return OperationTypeNone;
  const OperationType type = entry->GetOperationType();
  if (type == OperationTypeNone) entry.Refuse(ResultTypeNoOperation);
  return type == OperationTypeRelation || type == OperationTypeEquivalenceClass ? OperationTypeEvaluate : type;
}

// Each group stands for the relation that it begins with.
UpdateStatus OperationSnapUpdate(EntryHandle& handle, const Array<Array<int>>& groups, int,
                                 Array<SnappingConditionStatus>* status, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return UpdateStatusFailed;
  std::vector<Object*> relations;
  for (const Array<int>& group : groups) {
    relations.push_back(group.GetSize() ? entry.Get<Relation>(group[0]) : nullptr);
  }
  const bool areRelations = std::ranges::find(relations, nullptr) == relations.end();
  if (entry->GetPreviewMode() != PreviewModeOff || !areRelations) {
    entry.Refuse(ResultTypeNotAllowed);
    return UpdateStatusFailed;
  }
  std::vector<SnappingConditionStatus> statuses;
  const UpdateStatus update = entry->OperationSnapUpdate(relations, statuses, result);
  ToHost(statuses, status);
  return update;
}

void OperationPropagate(EntryHandle& handle, const Array<int>* references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || !Allows(entry, SolvesProfilesIn3D)) return;
  const auto from = references ? entry.Get<Reference>(*references) : std::vector<Reference*>();
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::Propagate);
  entry->OperationPropagate(from, result);
}

void OperationGetOriginalFoundRelationships(EntryHandle& handle, int, Array<GeometricRelationshipData>& relationships,
                                            ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || !Allows(entry, FindsClasses)) return;
  relationships.RemoveAll();
  result = entry->OperationGetOriginalFoundRelationships(relationships);
}

}  // namespace VOVERAD019::Implementation

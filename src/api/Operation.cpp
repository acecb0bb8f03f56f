#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/OptionEntries.h"
#include "api/OptionsObjects.h"
#include "host/Operations.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/options/MissedRelationshipsOptions.h"
#include "relations/GeometricFindOptions.h"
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
  if (entry && !entry.IsCalledBack()) result = (entry->*step)();
}

ResultType FindsAnything(const Interaction& interaction) {
  const auto algorithm = interaction.GetGeometricFindOptions()->GetGeometricFindAlgorithm();
  return algorithm == GeometricFindAlgorithmNone ? ResultTypeFailed : ResultTypeSuccess;
}

using MissedOptions = MissedRelationshipsOptions;

int GetPlanes(EntryHandle& handle, int options, MissedOptions::References (MissedOptions::*get)() const,
              Array<int>* tags, ResultType& result) {
  return ReadOptions<MissedOptions>(handle, result, options, ResultTypeNotFound, 0, [&](const MissedOptions& found) {
    const MissedOptions::References planes = (found.*get)();
    ToHost(TagsOf(planes), tags);
    return static_cast<int>(planes.size());
  });
}

void SetPlanes(EntryHandle& handle, int options, void (MissedOptions::*set)(const MissedOptions::References&),
               const Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<MissedOptions>(options, ResultTypeFailed, ResultTypeFailed);
  MissedOptions::References planes;
  for (const int tag : tags) {
    if (found) planes.push_back(entry.Find<Reference>(tag, ResultTypeNotFound, ResultTypeNotFound));
    if (!found || !planes.back()) return;
  }
  if (found) (found->*set)(planes);
}

}  // namespace

bool OperationConfigure(EntryHandle& handle, ResultType& result) {
  const ReportedScope entry(handle, result, "OperationConfigure");
  if (!entry || entry.IsCalledBack()) return false;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::Configure);
  return entry->OperationConfigure(result);
}

void OperationStart(EntryHandle& handle, ResultType& result) {
  Run(handle, result, "OperationStart", &Interaction::OperationStart);
}

UpdateStatus OperationUpdate(EntryHandle& handle, ResultType& result) {
  const ReportedScope entry(handle, result, "OperationUpdate");
  if (!entry || entry.IsCalledBack()) return UpdateStatusFailed;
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
  return entry && !entry.IsCalledBack() && entry->OperationProcessLateRules(&result);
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
  if (!entry || entry.IsCalledBack()) return UpdateStatusFailed;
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
  if (!entry || entry.IsCalledBack() || !Allows(entry, SolvesProfilesIn3D)) return;
  std::vector<Reference*> from;
  if (references && !entry.Find(*references, from)) return;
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

// What a wider search finds, and the interaction's own did not.
void OperationGetMissedRelationships(EntryHandle& handle, int options, Array<MissedRelationshipData>& relationships,
                                     ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || !Allows(entry, SolvesProfilesIn3D, FindsAnything, FindsClasses)) return;
  relationships.RemoveAll();
  if (!entry.Find<MissedOptions>(options, ResultTypeNotFound, ResultTypeNotFound)) return;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::GetMissedRelationships);
  ModelDataCache* const cache = entry->MakeModelDataCache(true);
  entry->OperationGetMissedRelationships(relationships, options, result);
  entry->DeleteModelDataCache(cache);
}

int CreateOperationGetMissedRelationshipsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<MissedOptions>(handle, result);
}

void OperationGetMissedRelationshipsOptionsSetFindLevels(EntryHandle& handle, int options,
                                                         const GeometricFindData& levels, ResultType& result) {
  ChangeOptions<MissedOptions>(handle, result, options, ResultTypeFailed, [&](MissedOptions& found) {
    for (int r = 0; r < GeometricFindRelationshipTypeMax; ++r) {
      for (int g = 0; g < GeometricFindGeometryTypeMax && !result; ++g) {
        const auto relationship = GeometricFindRelationshipType(r);
        const auto geometry = GeometricFindGeometryType(g);
        const bool isDone = found.SetFindLevel(relationship, geometry, levels.GetFindLevel(relationship, geometry));
        if (!isDone) result = ResultTypeNotFound;
      }
    }
  });
}

void OperationGetMissedRelationshipsOptionsGetFindLevels(EntryHandle& handle, int options, GeometricFindData& levels,
                                                         ResultType& result) {
  ChangeOptions<MissedOptions>(handle, result, options, ResultTypeFailed, [&](const MissedOptions& found) {
    for (int r = 0; r < GeometricFindRelationshipTypeMax; ++r) {
      std::ranges::copy(found.GetSettings().levels[r], levels.levels[r]);
    }
  });
}

void OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs(EntryHandle& handle, int options,
                                                                const Array<int>& references, ResultType& result) {
  SetPlanes(handle, options, &MissedOptions::SetCoPlaxisPlaneRefs, references, result);
}

void OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs(EntryHandle& handle, int options,
                                                                const Array<int>& references, ResultType& result) {
  SetPlanes(handle, options, &MissedOptions::SetSymmetryPlaneRefs, references, result);
}

int OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs(EntryHandle& handle, int options, Array<int>* references,
                                                               ResultType& result) {
  return GetPlanes(handle, options, &MissedOptions::GetSymmetryPlaneRefs, references, result);
}

int OperationGetMissedRelationshipsOptionsGetCoPlaxisPlaneRefs(EntryHandle& handle, int options, Array<int>* references,
                                                               ResultType& result) {
  return GetPlanes(handle, options, &MissedOptions::GetCoPlaxisPlaneRefs, references, result);
}

}  // namespace VOVERAD019::Implementation

#include <cstring>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/OptionEntries.h"
#include "diagnostics/InfoCollector.h"
#include "host/ApiDebugInformation.h"
#include "host/Operations.h"
#include "interaction/Interaction.h"
#include "modelling/ShellFaces.h"
#include "relations/FoundData.h"
#include "relations/OverdefinedRegion.h"
#include "relations/Relation.h"
#include "sheetmetal/Corner.h"
#include "solver/SolutionChangeData.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019::Implementation {
namespace {

constexpr char kUnitName[] = "VOVERAD019";
constexpr int kUnitNameKind = 1;

// What the host learns of each stage, under its own name for it: seconds or a count, of one stage or of two.
constexpr int kNone = -1;
enum Quantity { Seconds, Count };
constexpr struct {
  void (ApiDebugInformation::*set)(double, double);
  Quantity quantity;
  int first, second;
} kStages[] = {
    {&ApiDebugInformation::SetConfigurePreVRMTime, Seconds, 1, kNone},
    {&ApiDebugInformation::SetConfigureModelTime, Seconds, 9, kNone},
    {&ApiDebugInformation::SetAddSupportsTime, Seconds, 95, kNone},
    {&ApiDebugInformation::SetBehaviourGraphTime, Seconds, 178, kNone},
    {&ApiDebugInformation::SetRuleOrderingTime, Seconds, 181, kNone},
    {&ApiDebugInformation::SetNextRules, Count, 179, kNone},
    {&ApiDebugInformation::SetNextRuleBFSearchTime, Seconds, 180, kNone},
    {&ApiDebugInformation::SetNextRuleBFSearches, Count, 180, kNone},
    {&ApiDebugInformation::SetCreateRelationTime, Seconds, 194, kNone},
    {&ApiDebugInformation::SetC2GeometricFindTime, Seconds, 206, kNone},
    {&ApiDebugInformation::SetFindGeometricRelationshipsFromEntityTime, Seconds, 269, kNone},
    {&ApiDebugInformation::SetSolveTime, Seconds, 205, kNone},
    {&ApiDebugInformation::SetFoundRelationshipsCallbacksTime, Seconds, 192, kNone},
    {&ApiDebugInformation::SetFoundRelationshipsCallbacks, Count, 192, kNone},
    {&ApiDebugInformation::SetAddDirectConditionsTime, Seconds, 201, kNone},
    {&ApiDebugInformation::SetGenerateRibbonBreakersTime, Seconds, 3, kNone},
    {&ApiDebugInformation::SetGenerateRibbonsTime, Seconds, 202, kNone},
    {&ApiDebugInformation::SetNumRibbonsGenerated, Count, 202, kNone},
    {&ApiDebugInformation::SetPreProcessSelectionGroupTime, Seconds, 4, kNone},
    {&ApiDebugInformation::SetBuildBlendRadiusChangeDataTime, Seconds, 5, kNone},
    {&ApiDebugInformation::SetPostConfigureModelTime, Seconds, 188, kNone},
    {&ApiDebugInformation::SetPostVRMConfigureTime, Seconds, 189, kNone},
    {&ApiDebugInformation::SetEvaluateIncompleteRPFsTime, Seconds, 225, kNone},
    {&ApiDebugInformation::SetBuildOrthoFaceExcluderTime, Seconds, 85, 86},
    {&ApiDebugInformation::SetNumOrthoFaceExcluderBuilds, Count, 85, kNone},
    {&ApiDebugInformation::SetExpandDataCalls, Count, 11, 96},
    {&ApiDebugInformation::SetExpandDataTime, Seconds, 11, 96},
    {&ApiDebugInformation::SetExpandFindGeomFeaturesTime, Seconds, 13, 98},
    {&ApiDebugInformation::SetExpandRigidTime, Seconds, 14, 99},
    {&ApiDebugInformation::SetExpandRigidForPureTime, Seconds, 34, 119},
    {&ApiDebugInformation::SetExpandRigidRelationTime, Seconds, 15, 100},
    {&ApiDebugInformation::SetExpandAddConnectedRelationDataCPFTime, Seconds, 17, 102},
    {&ApiDebugInformation::SetExpandRigidSheetMetalTime, Seconds, 23, 108},
    {&ApiDebugInformation::SetExpandRigidRPFTime, Seconds, 24, 109},
    {&ApiDebugInformation::SetExpandRigidCoiUnderTime, Seconds, 30, 115},
    {&ApiDebugInformation::SetExpandRigidPatternTime, Seconds, 31, 116},
    {&ApiDebugInformation::SetExpandRigidSectionClusterTime, Seconds, 32, 117},
    {&ApiDebugInformation::SetExpandRigidBodyCSysTime, Seconds, 33, 118},
    {&ApiDebugInformation::SetExpandFindECsTime, Seconds, 36, 121},
    {&ApiDebugInformation::SetExpandPureTime, Seconds, 37, 122},
    {&ApiDebugInformation::SetExpandPurePropagationTime, Seconds, 38, 123},
    {&ApiDebugInformation::SetExpandPureOffsetTime, Seconds, 40, 125},
    {&ApiDebugInformation::SetExpandPureBlendTime, Seconds, 41, 126},
    {&ApiDebugInformation::SetExpandPureDependentBlendTime, Seconds, 42, 127},
    {&ApiDebugInformation::SetExpandPureDependentChamferTime, Seconds, 43, 128},
    {&ApiDebugInformation::SetExpandPureDependentLaminarEdgeTime, Seconds, 44, 129},
    {&ApiDebugInformation::SetExpandPureConnectionSearchTime, Seconds, 52, 136},
    {&ApiDebugInformation::SetExpandAddCPFTime, Seconds, 60, 145},
    {&ApiDebugInformation::SetExpandAddRelationTime, Seconds, 62, 147},
    {&ApiDebugInformation::SetExpandRelationEndDataTime, Seconds, 63, 148},
    {&ApiDebugInformation::SetExpandAddRuleTime, Seconds, 65, 150},
    {&ApiDebugInformation::SetExpandAddOffsetTime, Seconds, 66, 151},
    {&ApiDebugInformation::SetExpandAddBlendTime, Seconds, 58, 143},
    {&ApiDebugInformation::SetExpandAddTopologicalTime, Seconds, 67, 152},
    {&ApiDebugInformation::SetExpandAddVirtualVertexTime, Seconds, 68, 153},
    {&ApiDebugInformation::SetExpandAddRPFTime, Seconds, 73, 158},
    {&ApiDebugInformation::SetExpandAddCoiUndersTime, Seconds, 74, 159},
    {&ApiDebugInformation::SetExpandAddECTime, Seconds, 75, 160},
    {&ApiDebugInformation::SetExpandAddPatternTime, Seconds, 76, 161},
    {&ApiDebugInformation::SetExpandAddSectionTime, Seconds, 77, 162},
    {&ApiDebugInformation::SetExpandAddSheetMetalTime, Seconds, 79, 166},
    {&ApiDebugInformation::SetExpandGenerateRulesTime, Seconds, 82, 167},
    {&ApiDebugInformation::SetExpandInternalFreedomRulesTime, Seconds, 83, 168},
    {&ApiDebugInformation::SetExpandCantedRulesTime, Seconds, 84, 169},
    {&ApiDebugInformation::SetExpandTippingRulesTime, Seconds, 87, 170},
    {&ApiDebugInformation::SetExpandBlendRadiusChangeRulesTime, Seconds, 89, 172},
    {&ApiDebugInformation::SetExpandSlidePreventionRulesTime, Seconds, 90, 173},
    {&ApiDebugInformation::SetExpandCoplaxisMemberRulesTime, Seconds, 91, 174},
    {&ApiDebugInformation::SetExpandLatentRulesTime, Seconds, 88, 171},
    {&ApiDebugInformation::SetExpandOwnedGeometryRulesTime, Seconds, 94, 177},
    {&ApiDebugInformation::SetExpandAddSlotdogTime, Seconds, 78, 163},
    {&ApiDebugInformation::SetExpandAddCentrePointTime, Seconds, 70, 155},
    {&ApiDebugInformation::SetExpandAddCoincidentPointTime, Seconds, 71, 156},
};

double ReadStage(const InfoCollector& collector, int stage, Quantity quantity) {
  if (stage == kNone) return 0;
  double seconds = 0;
  int count = 0;
  collector.GetGenericTimer(InfoCollectorType(stage), seconds, count);
  return quantity == Seconds ? seconds : count;
}

// What the last solve changed, of one entity or of all.
class SolutionEntry {
 public:
  SolutionEntry(EntryHandle& handle, ResultType& result, int entity = 0) : entry_(handle, result) {
    entry_.See(entity);
    isKnown_ = entry_ && entry_->GetCopyOfCachedSolutionChangeData(changes_);
    if (entry_ && !isKnown_) entry_.Refuse(ResultTypeNotFound);
  }
  explicit operator bool() const { return isKnown_; }
  const SolutionChangeData* operator->() const { return &changes_; }
  const EntryScope& Scope() const { return entry_; }

 private:
  const EntryScope entry_;
  SolutionChangeData changes_;
  bool isKnown_;
};

void AddToHost(const std::vector<OverdefinedRegionUnit>& regions, Array<OverdefinedRegion>& output) {
  for (const OverdefinedRegionUnit& region : regions) {
    OverdefinedRegion copy;
    for (const OverdefinedGroupUnit& group : region.groups) {
      copy.groups.Add({ToHost(TagsOf(group.foundData)), group.iteration});
    }
    output.Add(copy);
  }
}

}  // namespace

// Takes the tag of an object, of the interaction itself, or of a body.
bool DebugCheckValidity(EntryHandle& handle, int objectOrBody, Array<int>* tags, Array<InvalidityType>* types,
                        ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(objectOrBody);
  if (!entry) return false;
  std::vector<int> invalid;
  std::vector<InvalidityType> reasons;
  bool isValid = false;
  TaggedEntity* const object = objectOrBody == entry->GetTag() ? entry : entry.Get<TaggedEntity>(objectOrBody);
  if (object) {
    std::vector<TaggedEntity*> objects;
    isValid = object->CheckValidity(objects, reasons);
    invalid = TagsOf(objects);
  } else {
    const QORBody body = QORBody::FromTag(objectOrBody);
    isValid = entry->CheckForBXBodyAndPlateAndBendInvalidities(body, &invalid, &reasons) == 0;
  }
  if (invalid.size() != reasons.size()) {
    entry.Refuse(ResultTypeFailed);
    return isValid;
  }
  AppendToHost(invalid, tags);
  AppendToHost(reasons, types);
  return isValid;
}

bool DebugAreRelationsSatisfied(EntryHandle& handle, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && entry->AreRelationsSatisfied();
}

bool DebugCheckShellFace(EntryHandle& handle, int face, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(face);
  return entry && IsShellFace(entry, face);
}

bool DebugCheckShellBody(EntryHandle& handle, int body, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(body);
  return entry && IsShellBody(entry, QORBody::FromTag(body));
}

bool DebugGetChangedEntities(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  const SolutionEntry changes(handle, result);
  if (!changes || changes->IsEmpty()) return false;
  std::vector<int> entities;
  std::vector<Object*> objects;
  changes->GetChangedEntities(entities);
  changes->GetChangedObjects(objects);
  AppendToHost(entities, tags);
  AppendToHost(TagsOf(objects), tags);
  return true;
}

bool DebugIsEntityTransformed(EntryHandle& handle, int entityOrRelation, double (*transform)[4], ResultType& result) {
  const SolutionEntry changes(handle, result, entityOrRelation);
  KernelMatrix matrix = Xform::Identity().ToKernelTransform();
  bool isTransformed = changes && changes->IsEntityTransformed(entityOrRelation, &matrix);
  if (changes && !isTransformed) {
    auto* const relation = changes.Scope().Get<Relation>(entityOrRelation);
    isTransformed =
        relation && relation->GetRelationType() == RelationTypeRigid && changes->IsObjectTransformed(relation, &matrix);
  }
  if (transform) std::copy(matrix.begin(), matrix.end(), &transform[0][0]);
  return isTransformed;
}

bool DebugIsEntityRadiusChanged(EntryHandle& handle, int entity, bool& majorChanged, double& majorRadius,
                                bool& minorChanged, double& minorRadius, ResultType& result) {
  const SolutionEntry changes(handle, result, entity);
  if (changes) {
    majorChanged = changes->IsEntityMajorRadiusChanged(entity, &majorRadius);
    minorChanged = changes->IsEntityMinorRadiusChanged(entity, &minorRadius);
  }
  return changes && (majorChanged || minorChanged);
}

bool DebugIsEntityReblended(EntryHandle& handle, int entity, double& radius, ResultType& result) {
  const SolutionEntry changes(handle, result, entity);
  return changes && changes->IsEntityReblended(entity, &radius);
}

bool DebugIsEntityHalfAngleChanged(EntryHandle& handle, int entity, double& halfAngle, ResultType& result) {
  const SolutionEntry changes(handle, result, entity);
  return changes && changes->IsEntityHalfAngleChanged(entity, &halfAngle);
}

bool DebugIsObjectSatisfied(EntryHandle& handle, int object, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return false;
  if (auto* const relation = entry.Get<Relation>(object)) {
    bool isSatisfied = false;
    if (!relation->IsSatisfied(isSatisfied)) entry.Refuse(ResultTypeNotAllowed);
    return isSatisfied;
  }
  if (auto* const corner = entry.Get<Corner>(object)) return corner->IsSatisfied(result);
  const Array<CheckItemType> kinds = {CheckItemTypeComplexFeature, CheckItemTypeEquivalenceClass, CheckItemTypeLoop,
                                      CheckItemTypePlate, CheckItemTypeWrapCut};
  CheckResult issues;
  CheckItems(handle, {object}, kinds, 0, &issues, result);
  return result == ResultTypeSuccess && issues.issueDataArray.GetSize() == 0;
}

void DebugSetAutoRelaxOverdefined(EntryHandle& handle, bool on, ResultType& result) {
  SetOption(handle, result, &Interaction::SetAutoRelaxOverdefined, on);
}

bool DebugGetAutoRelaxOverdefined(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::GetAutoRelaxOverdefined, true);
}

void DebugGetOverdefinedRegions(EntryHandle& handle, Array<OverdefinedRegion>& output, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return;
  // A propagation builds no constraints that could contradict each other, and what it has found may be gone.
  Solver* const solver = entry->GetSolver();
  if (!solver || entry->GetUpdateManager()->IsPropagated()) {
    entry.Refuse(ResultTypeFailed);
    return;
  }
  std::vector<OverdefinedRegionUnit> regions;
  solver->GetOverdefinedRegions(regions, &result);
  if (result == ResultTypeSuccess) AddToHost(regions, output);
}

void DebugGetAutoRelaxedOverdefinedRegions(EntryHandle& handle, Array<OverdefinedRegion>& output, ResultType& result) {
  const EntryScope entry(handle, result);
  const UpdateManager* const update = entry ? entry->GetUpdateManager() : nullptr;
  if (update && result == ResultTypeSuccess) AddToHost(update->GetOverdefinedRegions(), output);
}

// References that several complex features build on, or that something else uses besides.
int DebugGetSharedCPFReferences(EntryHandle& handle, Array<Array<int>>& references, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  constexpr int noFeature = 0;
  std::map<Reference*, std::set<int>, TaggedEntityPtrLessThan> features;
  for (const FoundData* const data : entry->GetFoundData()) {
    std::vector<Reference*> used;
    if (!data->DebugGetReferencesForSharedCPFCheck(used)) continue;
    for (Reference* const reference : used) features[reference].insert(std::max(data->GetCallbackFeature(), noFeature));
  }
  for (auto& [reference, users] : features) {
    if (users.size() < 2) continue;
    users.erase(noFeature);
    Array<int> report = {TagOf(reference)};
    for (const int feature : users) report.Add(feature);
    references.Add(report);
  }
  return references.GetSize();
}

int DebugGetInformationString(int, int kind, char* buffer) {
  if (kind != kUnitNameKind) return -1;
  if (buffer) std::memcpy(buffer, kUnitName, sizeof kUnitName);
  return sizeof kUnitName;
}

void DebugFillApiDebugInformation(EntryHandle& handle, ApiDebugInformation& information) {
  const EntryScope entry(handle);
  if (!entry) return;
  InfoCollector& collector = entry->GetInfoCollector();
  std::string text;
  if (collector.GenerateQORDiagnosticsXML(entry)) collector.GetQORDiagnosticsXML(text);
  information.SetAPIFunctionName(collector.GetFunctionName());
  information.SetDiagnosticsXML(text);
  information.SetTotalTime(collector.GetTotalTime());
  for (const auto& stage : kStages) {
    (information.*stage.set)(ReadStage(collector, stage.first, stage.quantity),
                             ReadStage(collector, stage.second, stage.quantity));
  }
}

}  // namespace VOVERAD019::Implementation

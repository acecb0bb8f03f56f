#include "api/Debug.h"

#include <cstring>

#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/Interaction.h"
#include "api/OptionEntries.h"
#include "host/Operations.h"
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

// What the last solve changed.
class SolutionEntry {
 public:
  SolutionEntry(EntryHandle& handle, ResultType& result) : entry_(handle, result) {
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
  const SolutionEntry changes(handle, result);
  KernelMatrix matrix = Xform::Identity().ToKernelTransform();
  bool isTransformed = changes && changes->IsEntityTransformed(entityOrRelation, &matrix);
  if (changes && !isTransformed) {
    auto* const relation = changes.Scope().Get<Relation>(entityOrRelation);
    isTransformed =
        relation && relation->GetRelationType() == RelationTypeRigid && changes->IsObjectTransformed(relation, &matrix);
  }
  std::copy(matrix.begin(), matrix.end(), &transform[0][0]);
  return isTransformed;
}

bool DebugIsEntityRadiusChanged(EntryHandle& handle, int entity, bool& majorChanged, double& majorRadius,
                                bool& minorChanged, double& minorRadius, ResultType& result) {
  const SolutionEntry changes(handle, result);
  if (changes) {
    majorChanged = changes->IsEntityMajorRadiusChanged(entity, &majorRadius);
    minorChanged = changes->IsEntityMinorRadiusChanged(entity, &minorRadius);
  }
  return changes && (majorChanged || minorChanged);
}

bool DebugIsEntityReblended(EntryHandle& handle, int entity, double& radius, ResultType& result) {
  const SolutionEntry changes(handle, result);
  return changes && changes->IsEntityReblended(entity, &radius);
}

bool DebugIsEntityHalfAngleChanged(EntryHandle& handle, int entity, double& halfAngle, ResultType& result) {
  const SolutionEntry changes(handle, result);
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
  Solver* const solver = entry->GetSolver();
  if (!solver) {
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

}  // namespace VOVERAD019::Implementation

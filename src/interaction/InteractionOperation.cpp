/*
 * Takes a staged edit through its steps and tells how far it has come. Operations must be staged
 * before a configure, a start needs a finished configure, an update needs a start, and a snap
 * needs an earlier update; an abort needs a configure too. An entry point first checks this order
 * and gives the caller a code that names the refused state, then hands the work to the update
 * manager. The operations manager holds what is staged, while the finders and the found objects
 * are dropped on reset and clear. The later part reads the solver's result for one tag, for an
 * untagged entity or for the whole selection.
 */
#include <algorithm>
#include <map>
#include <optional>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/UnitAccessData.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/options/MissedRelationshipsOptions.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/intent/OpenIntent.h"

namespace VOVERAD019 {

namespace {

// Such a tie is kept by the configure itself: the solver does not know the object.
bool IsKeptByConnection(const ConfigureConnection* connection) {
  // A null connection gives false, so GetSolveStatus can pass on a lookup that found nothing and
  // then ask the solver.
  return connection && connection->IsPure() && connection->IsConnectedToAConfiguredEntity();
}

// Keep this list in step with the casts in GetSolveStatus. A tagged object of a type that is not
// listed is turned down by CheckEntityForSolveInformation, so its branch there would not be
// reached.
bool HasSolveStatus(QOR::ObjectType type) {
  switch (type) {
    case QOR::ObjectTypeRelation:
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
    case QOR::ObjectTypeRule:
    case QOR::ObjectTypeEquivalenceClass:
    case QOR::ObjectTypeDimension:
      return true;
    default:
      return false;
  }
}

// Identical entities go where one of them goes, and the solver may know no other. A host may ask for each of thousands:
// where the solver knows fewer than there are members, those are looked through.
std::optional<RefDefPair> FindConfigured(Interaction& interaction, Solver& solver, int entity) {
  // Both answers must be yes: the return value and the flag. The flag starts as false, so it
  // counts only where the solver has set it.
  const auto isConfigured = [&solver](const RefDefPair& pair) {
    bool isReached = false;
    return solver.IsConfigured(pair, isReached) && isReached;
  };
  // The entity itself comes first; the identical classes are searched only when the solver does
  // not know it directly.
  if (isConfigured({entity, nullptr})) return RefDefPair{entity, nullptr};
  const Reference* const own = interaction.FindInReferenceMap(entity, nullptr);
  if (!own) return std::nullopt;
  for (const EquivalenceClass* const members : own->GetEquivalenceClasses()) {
    // A relaxed membership no longer ties its member to the class. It is therefore tested for the
    // entity asked about and again for the member that would answer for it.
    const auto isHeld = [&](const Reference* member) {
      return !BaseOf(interaction).GetFoundDataManager().IsMembershipRelaxed(member, members);
    };
    // Position carries over only within an identical class that still holds this entity and was
    // not left open by the update. Other classes are passed over, and the next one may still give
    // an answer.
    if (!members->IsIdenticalClass() || !isHeld(own) || interaction.GetUpdateManager()->IsLeftOpen(members)) continue;
    std::optional<RefDefPair> found;
    // Stores the pair as a side effect, so that any_of both stops at the first usable member and
    // leaves it in found.
    const auto take = [&](const Object* member) {
      const auto* const reference = ObjectCast<Reference>(member);
      if (!reference || !isConfigured(reference->GetRefDefPair()) || !isHeld(reference)) return false;
      found = reference->GetRefDefPair();
      return true;
    };
    // Goes the other way round: it starts from an entry of the solver, looks up its reference and
    // accepts it only if that reference belongs to the class at hand.
    const auto takeKnown = [&](const auto& entry) {
      const Reference* const known = interaction.FindInReferenceMap(entry.first.entity, entry.first.instance);
      return known && std::ranges::count(known->GetEquivalenceClasses(), members) && take(known);
    };
    const auto& geometries = solver.GetGeometries();
    const auto& groups = solver.GetEntityGroups();
    // Walks the shorter side. With 3 geometries and 2 groups against 4000 members, 5 < 4000 holds
    // and the solver's entries are looked up; against 5 members, 5 < 5 fails and the members are
    // walked. The two ways may settle on different members, which is fine because identical
    // entities go together.
    if (geometries.size() + groups.size() < members->GetMembers().size()) {
      if (std::ranges::any_of(geometries, takeKnown) || std::ranges::any_of(groups, takeKnown)) return found;
    } else if (std::ranges::any_of(members->GetMembers(), take)) {
      return found;
    }
  }
  return std::nullopt;
}

}  // namespace

// The way of an edit.

bool Interaction::OperationConfigure(QOR::ResultType& result) {
  if (!IsOperationSet()) {
    result = QOR::ResultTypeNoOperation;
    return false;
  }
  if (OperationStarted()) {
    result = QOR::ResultTypeAlreadyStarted;
    return false;
  }
  // The update manager is made or cleared here too, although no configure follows on this path.
  if (operationsManager_->IsAnyOperationReset()) {
    EnsureUpdateManager();
    return false;
  }
  // Has to come before EnsureUpdateManager, because that clears the manager whose state both tests
  // read.
  if (OperationConfigured() || (updateManager_ && updateManager_->IsPropagated())) operationsManager_->ResetConfigure();
  EnsureUpdateManager();
  DestroyCallbackCreatedObjects();
  // A copy, so that the walk in DestroyObjects does not depend on the interaction's own list while
  // the rules go.
  std::vector<Rule*> lateRules = GetLateRules();
  DestroyObjects(lateRules);
  const bool isConfigured = updateManager_->Initialise(operationsManager_.get(), result);
  if (isConfigured) return true;
  // A failed start leaves the operations unconfigured again. The caller also gets a real error
  // code: if Initialise returned false but left success in result, it becomes ResultTypeFailed.
  operationsManager_->ResetConfigure();
  if (!result) result = QOR::ResultTypeFailed;
  return false;
}

// Propagates from the staged operations or from the given references, whichever of the two is
// there. The checks are gathered in one lambda so that the first refusal wins, and only success
// goes on to the update manager.
void Interaction::OperationPropagate(const std::vector<Reference*>& references, QOR::ResultType& result) {
  result = [&] {
    // True for the two bad combinations. Staged operations with references give true != false, a
    // conflict; no operation and no references give false != true, nothing to work on. In the two
    // good cases both sides are equal.
    if (IsOperationSet() != references.empty()) {
      return IsOperationSet() ? QOR::ResultTypeConflict : QOR::ResultTypeNoOperation;
    }
    if (configureOptions_->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1) return QOR::ResultTypeNotAllowed;
    if (OperationStarted()) return QOR::ResultTypeAlreadyStarted;
    if (ConfigureHasBeenAttempted()) return QOR::ResultTypeConfigureAttempted;
    if (updateManager_ && updateManager_->IsPropagated()) return QOR::ResultTypePropagated;
    // Objects left from an earlier find block a propagate; OperationResetConfigure or
    // OperationClear removes them.
    return GetAllFoundObjects().empty() ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAllowed;
  }();
  if (result) return;
  EnsureUpdateManager();
  updateManager_->Propagate(Reference::GetRefDefPairs(references), result);
  if (!QOR::StaticData::GetCollectTestAttributeData2DMode()) InsertTestAttribute("PropagateCalled", 1);
}

// Takes back a configure that has not been started. With operations staged, an existing manager
// that has not started is enough; without them there must be a propagate, a preview configure or a
// configure mark to undo.
QOR::ResultType Interaction::OperationResetConfigure() {
  if (IsOperationSet()) {
    if (!updateManager_) return QOR::ResultTypeNotConfigured;
    if (updateManager_->IsStarted()) return QOR::ResultTypeAlreadyStarted;
  } else if (!updateManager_ || !(updateManager_->IsPropagated() || updateManager_->IsInPreviewConfigure() ||
                                  updateManager_->IsConfigureMarkWithoutOperation())) {
    return QOR::ResultTypeNoOperation;
  }
  // The manager goes first: if it refuses, the operations, the found objects and the finders stay
  // as they are.
  if (const QOR::ResultType result = updateManager_->ResetConfigure()) return result;
  operationsManager_->EndConfigure();
  DestroyCallbackCreatedObjects();
  std::vector<TaggedEntity*> found = GetAllFoundObjects();  // of earlier configures
  DestroyObjects(found);
  ClearFinders();
  return QOR::ResultTypeSuccess;
}

void Interaction::ClearFinders() {
  relationFinder_->Clear(true);
  nonPersistentObjects_->Clear(true);
  relationshipFinder_->ClearFoundRelationships();
}

// The result pointer may be null. A refusal is written only if there is somewhere to put it;
// otherwise the pointer goes on to the update manager together with the work.
bool Interaction::OperationProcessLateRules(QOR::ResultType* result) {
  QOR::ResultType refusal = QOR::ResultTypeSuccess;
  if (!IsOperationSet()) {
    refusal = QOR::ResultTypeNoOperation;
  } else if (!OperationConfigured()) {
    refusal = QOR::ResultTypeNotConfigured;
  } else if (OperationStarted()) {
    refusal = QOR::ResultTypeAlreadyStarted;
  }
  if (!refusal) return updateManager_->AddAndConfigureLateRules(result);
  if (result) *result = refusal;
  return false;
}

// Not offered.
bool Interaction::OperationPreviewConfigure(const std::vector<int>&, QOR::ResultType& result) {
  result = QOR::ResultTypeNotAllowed;
  return false;
}

QOR::ResultType Interaction::OperationStart() {
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  // This test also covers the pointer: OperationConfigured is false without an update manager, so
  // the calls after it may use the manager directly.
  if (!OperationConfigured()) return QOR::ResultTypeNotConfigured;
  return OperationStarted() ? QOR::ResultTypeAlreadyStarted : updateManager_->Start();
}

QOR::UpdateStatus Interaction::OperationUpdate(QOR::ResultType& result) {
  // Refused calls return this status, with the reason in result.
  QOR::UpdateStatus status = QOR::UpdateStatusFailed;
  result = QOR::ResultTypeSuccess;
  if (!IsOperationSet()) {
    result = QOR::ResultTypeNoOperation;
  } else if (!OperationConfigured()) {
    result = QOR::ResultTypeNotConfigured;
  } else if (!OperationStarted()) {
    result = QOR::ResultTypeNotStarted;
  } else {
    status = updateManager_->DoSolverOperationAndUpdateModel(operationsManager_.get(), true, nullptr, result);
    if (status == QOR::UpdateStatusModelChanged) updateManager_->ReportSmallChangesInTest();
  }
  // Runs on refused calls as well, since the branches above do not return early.
  RecordSiblingFeatureTime();
  return status;
}

// Needs a model that has been updated before. Otherwise statuses stays untouched and the call
// returns failed with ResultTypeNotUpdated.
QOR::UpdateStatus Interaction::OperationSnapUpdate(const std::vector<Object*>& objects,
                                                   std::vector<QOR::SnappingConditionStatus>& statuses,
                                                   QOR::ResultType& result) {
  const bool isUpdated = updateManager_ && updateManager_->IsUpdated();
  result = isUpdated ? QOR::ResultTypeSuccess : QOR::ResultTypeNotUpdated;
  const QOR::UpdateStatus status = isUpdated
                                       ? updateManager_->Snapdate(operationsManager_.get(), objects, statuses, result)
                                       : QOR::UpdateStatusFailed;
  RecordSiblingFeatureTime();
  return status;
}

void Interaction::RecordSiblingFeatureTime() {
  infoCollector_->SetGenericTimer(InfoCollectorType::FindRPFSiblingFeatures, KYMUtils::GetFindRPFSiblingFeaturesTime());
}

// The operation stays staged. What it has changed can no longer be taken back by a reset of the configure.
QOR::ResultType Interaction::OperationEnd() {
  // First what can run out of memory: until the edit has ended, the host can abort it.
  operationsManager_->Reset();
  // Having no update manager counts as success, so ending works without a configure. If End
  // refuses, the configured data are kept and the swap is not made, and the host can still abort.
  if (const QOR::ResultType result = updateManager_ ? updateManager_->End() : QOR::ResultTypeSuccess) return result;
  unitAccessData_->ClearConfigured();
  SwapToAlternate();
  return QOR::ResultTypeSuccess;
}

// Ends the configure on the operations only after the manager has aborted. It does not itself
// destroy found objects or clear the finders, as OperationResetConfigure and OperationClear do.
QOR::ResultType Interaction::OperationAbort() {
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  if (!OperationConfigured()) return QOR::ResultTypeNotConfigured;
  if (const QOR::ResultType result = updateManager_->Abort()) return result;
  operationsManager_->EndConfigure();
  DestroyCallbackCreatedObjects();
  return QOR::ResultTypeSuccess;
}

// Drops the staged operations and what was found for them. The order matters: the edit is ended,
// the kernel side is released, the driven values are saved, and only then are the operations, the
// found objects and the finders cleared.
QOR::ResultType Interaction::OperationClear() {
  // Opened ahead of the calls below, because AreAllAnswered is asked of it once they are done.
  const AnswerScope answers;
  if (OperationStarted()) return QOR::ResultTypeAlreadyStarted;
  if (const QOR::ResultType result = updateManager_ ? updateManager_->End() : QOR::ResultTypeSuccess) return result;
  // What the operations have in the kernel goes now, or when the host clears again.
  operationsManager_->EndConfigure();
  // Leaves before the operations are cleared, so they are still staged when the host tries again.
  if (!answers.AreAllAnswered()) return QOR::ResultTypeFailed;
  // The finders put relations back as they were before the find. What the edit has made of their values stays.
  std::map<int, double> values;  // by tag: found relations go
  // Read while the operations still exist, since GetRelationsToChange depends on them. If an edit
  // took the relation with tag 42 from 10 to 12, the map holds 42 and 12, and 12 is set again
  // after ClearFinders has put back 10.
  for (const Relation* const driven : operationsManager_->GetRelationsToChange()) {
    values[driven->GetTag()] = driven->GetValue();
  }
  operationsManager_->Clear();
  DeleteModelDataCache();
  DestroyCallbackCreatedObjects();
  // Collected into a list of its own before anything is destroyed, because the call reads the
  // interaction's live lists.
  std::vector<TaggedEntity*> found = GetAllFoundObjects();
  DestroyObjects(found);
  ClearFinders();
  for (const auto& [tag, value] : values) {
    auto* const driven = dynamic_cast<Relation*>(tagManager_->FindTaggedEntityFromTag(tag));
    // A relation that went with the found objects has no entity under its tag, the cast gives null
    // and it is skipped. Values that are already right are not set again.
    if (driven && driven->GetValue() != value) driven->SetValue(value);
  }
  selectionManager_->ClearFilteredSelectedReferences();
  // Kept in a local value, so that the loop does not run over the interaction's own list while
  // proxies are destroyed.
  const SharedList<CoincidentPoint*> points = GetCoincidentPoints();
  for (const CoincidentPoint* const point : points) {
    if (Reference* const proxy = point->GetProxyReference()) proxy->Destroy();
  }
  return QOR::ResultTypeSuccess;
}

// Where it stands.

bool InteractionBase::IsOperationSet() const { return operationsManager_ && operationsManager_->Count() > 0; }

// This and the state queries after it treat a missing update manager as "not reached yet". A true
// answer therefore also means that updateManager_ may be used.
bool Interaction::OperationConfigured() const { return updateManager_ && updateManager_->IsConfigured(); }

bool Interaction::ConfigureHasBeenAttempted() const {
  return updateManager_ && updateManager_->ConfigureHasBeenAttempted();
}

bool Interaction::OperationStarted() const { return updateManager_ && updateManager_->IsStarted(); }

bool Interaction::OperationSolveInformationAvailable() const {
  return IsOperationSet() && updateManager_ && updateManager_->HasSolveInformation();
}

bool Interaction::IsC2ConfigureOrPropagateInProgress() {
  if (configureOptions_->GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2) return false;
  return updateManager_ && updateManager_->IsC2ConfigureOrPropagateInProgress();
}

// Without an update manager nothing stands in the way of a change; the answer is false and result
// is not written.
bool Interaction::OptionsCannotBeChanged(QOR::ResultType& result) const {
  return updateManager_ && !updateManager_->OptionsCanBeChanged(result);
}

// Rolling or a preview configure can need the manager even with no operation staged.
bool Interaction::ShouldKeepUpdateManager() const {
  return IsOperationSet() ||
         (updateManager_ && (updateManager_->IsInPreviewConfigure() || updateManager_->IsRolling()));
}

// Needs an update manager and a solver; OperationGetSolveInformation makes sure of both. status
// and result are written only when something is known, so the caller's defaults stand for an
// object that no branch can answer for.
void Interaction::GetSolveStatus(TaggedEntity* object, Solver* solver, QOR::SolveStatus& status,
                                 QOR::ResultType& result) {
  const ConfigureConnectionArray& connections = updateManager_->GetConfigureConnections();
  auto* const said = dynamic_cast<Object*>(object);
  bool isKnown = said && updateManager_->IsLeftOpen(said);
  // An object left open is known either way. If it happens to hold, it is reported as solved; if
  // not, the call still succeeds and the caller's "not solved" stays.
  if (isKnown) {  // it may have come about by chance
    if (Holds(*said)) status = QOR::SolveStatusSolved;
  } else if (auto* const relation = dynamic_cast<Relation*>(object)) {
    // The connection is asked first. Where it keeps the relation, the status is "unset" and the
    // solver is not asked, as it has nothing to tell about it. Identical classes are treated alike
    // below.
    isKnown = IsKeptByConnection(connections.GetConfigureConnectionRepresentingOffsetRelation(relation));
    if (isKnown) {
      status = QOR::SolveStatusUnset;
    } else {
      isKnown = solver->ComputeSolveStatus(relation, status);
    }
  } else if (auto* const members = dynamic_cast<EquivalenceClass*>(object)) {
    isKnown = IsKeptByConnection(connections.GetConfigureConnectionRepresentingIdenticalEquivalentClass(members));
    if (isKnown) {
      status = QOR::SolveStatusUnset;
    } else {
      isKnown = solver->ComputeSolveStatus(members, status);
    }
  } else if (auto* const rule = dynamic_cast<Rule*>(object)) {
    isKnown = solver->ComputeSolveStatus(rule, status);
  } else if (auto* const pattern = dynamic_cast<Pattern*>(object)) {
    isKnown = solver->ComputeSolveStatus(pattern, status);
  } else if (auto* const dimension = dynamic_cast<Dimension*>(object)) {
    isKnown = solver->ComputeSolveStatus(dimension, status);
  }
  if (isKnown) result = QOR::ResultTypeSuccess;
}

// Tells whether a solved state exists that can answer for this tag, and may bring the solver's
// solution up to date for it.
bool Interaction::CheckEntityForSolveInformation(int tag, Solver* solver, QOR::ResultType* result) {
  const TaggedEntity* const object = tagManager_->FindTaggedEntityFromTag(tag);
  // Three kinds of tag pass: 0 for the selection as a whole, a tagged object whose type has a
  // solve status, and an untagged number that the kernel knows as a face, edge, vertex or
  // supported geometry.
  const bool canBeAsked =
      !tag || (object ? HasSolveStatus(object->GetType())
                      : kernel_->EntityIsFaceEdgeOrVertex(tag) || kernel_->GeometryIsSupported(tag, false));
  bool isSolved = false;
  if (canBeAsked && updateManager_) {
    if (updateManager_->IsConfigureFinished()) {
      // Nothing has been solved yet; the model stays as it is.
      isSolved = solver->BringSolutionUpToDate() != SolvedStatus::NotSolved;
    } else {
      isSolved = updateManager_->IsSolvedOrUpdated();
    }
  }
  // Asked last, so that a stop wins over a solved state and its code replaces the caller's
  // default.
  const bool isAborted = QOR::StaticData::IsStoppedAt(QOR::CodePositionSolveInformation);
  if (isAborted && result) *result = QOR::ResultTypeAborted;
  return isSolved && !isAborted;
}

QOR::ResultType Interaction::OperationGetSolveInformation(int tag, QOR::SolveStatus& status,
                                                          QOR::GeometryMobilityStatus& mobility) {
  status = QOR::SolveStatusNotSolved;
  mobility = QOR::GeometryMobilityStatusUnknown;
  QOR::ResultType result = QOR::ResultTypeNoSolveInformation;
  Solver* const solver = GetSolver();
  // The order protects the pointers: the first test fails without an update manager, so a null
  // solver does not get to the second.
  if (!OperationSolveInformationAvailable() || !CheckEntityForSolveInformation(tag, solver, &result)) return result;
  if (tag == 0) {
    return operationsManager_->ComputeSelectionSolveStatus(status) ? QOR::ResultTypeSuccess : result;
  }
  // Tagged objects get a status but no mobility, which stays unknown for them.
  if (TaggedEntity* const object = tagManager_->FindTaggedEntityFromTag(tag)) {
    GetSolveStatus(object, solver, status, result);
    return result;
  }

  // An untagged entity is answered through itself or through an identical one that the solver
  // knows. If there is none, the call succeeds with the defaults "not solved" and "unknown".
  const std::optional<RefDefPair> pair = FindConfigured(*this, *solver, tag);
  bool canMove = false;
  if (!pair) return QOR::ResultTypeSuccess;
  status = QOR::SolveStatusUnset;
  if (!solver->IsAbleToMove(*pair, canMove)) return QOR::ResultTypeFailed;
  mobility = canMove ? QOR::GeometryMobilityStatusCanMove : QOR::GeometryMobilityStatusCannotMove;
  return QOR::ResultTypeSuccess;
}

void Interaction::OperationGetMissedRelationships(QOR::Array<QOR::MissedRelationshipData>& relationships, int options,
                                                  QOR::ResultType& result) {
  // Null for an unknown tag and for one of another type. This is looked at only in the last
  // branch, so a wrong state is reported before wrong options.
  const auto* const search = dynamic_cast<MissedRelationshipsOptions*>(tagManager_->FindTaggedEntityFromTag(options));
  if (!IsOperationSet()) {
    result = QOR::ResultTypeNoOperation;
  } else if (!ConfigureHasBeenAttempted()) {
    result = QOR::ResultTypeNoConfigureAttempted;
  } else if (updateManager_->IsJustStarted()) {
    result = QOR::ResultTypeAlreadyStarted;
  } else {
    result = search ? relationshipFinder_->FindMissedRelationships(*search, relationships) : QOR::ResultTypeNotFound;
  }
}

QOR::ResultType Interaction::OperationGetOriginalFoundRelationships(
    QOR::Array<QOR::GeometricRelationshipData>& relationships) {
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  if (!updateManager_) return QOR::ResultTypeNoConfigureAttempted;
  if (updateManager_->IsStarted()) return QOR::ResultTypeAlreadyStarted;
  const bool hasFound = updateManager_->IsPropagated() || updateManager_->ConfigureHasBeenAttempted() ||
                        updateManager_->IsConfigureMarkWithoutOperation();
  // Before a configure or propagate there is nothing to report; this is a success and the array is
  // left alone.
  return hasFound ? relationshipFinder_->GetOriginalFoundRelationships(relationships) : QOR::ResultTypeSuccess;
}

// An object must stay while it is staged itself, was found for this edit or is used by an
// operation.
bool Interaction::CanDestroyObject(Object* object) {
  const bool isStaged = operationsManager_->GetIndex(object->GetTag()) != OperationsManager::kNone;
  return !isStaged && !nonPersistentObjects_->IsFound(object) && !ObjectIsInOperation(object, false);
}

// Returns a new list, so callers can destroy its contents. From the general rules it takes only
// those the application did not define. OperationPropagate also uses it to see whether something
// is left from an earlier find.
std::vector<TaggedEntity*> Interaction::GetAllFoundObjects() const {
  std::vector<TaggedEntity*> objects;
  objects.assign(GetFoundData().begin(), GetFoundData().end());
  objects.insert(objects.end(), GetLateRules().begin(), GetLateRules().end());
  objects.insert(objects.end(), GetFoundDataMembers().begin(), GetFoundDataMembers().end());
  std::ranges::copy_if(GetRules(), std::back_inserter(objects),
                       [](const Rule* rule) { return !rule->IsApplicationDefined(); });
  return objects;
}

Operation* Interaction::GetOperation() const { return operationsManager_->GetFirstOperation(); }

Solver* Interaction::GetSolver() const { return updateManager_ ? updateManager_->GetSolver() : nullptr; }

bool Interaction::CreateUpdateManager() {
  if (!updateManager_) updateManager_ = std::make_unique<UpdateManager>(this);
  return true;
}

// An existing manager is cleared and kept, not replaced, so pointers to it stay good while its
// state is lost. Read what you need from it before calling this.
void Interaction::EnsureUpdateManager() {
  if (updateManager_) {
    updateManager_->Clear();
  } else {
    CreateUpdateManager();
  }
}

}  // namespace VOVERAD019

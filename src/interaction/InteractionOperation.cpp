#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "features/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/options/MissedRelationshipsOptions.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "relations/RelationshipFinder.h"
#include "relations/Rule.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

namespace {

// Such a tie is kept by the configure itself: the solver does not know the object.
bool IsKeptByConnection(const ConfigureConnection* connection) {
  return connection && connection->GetPurity() == ConfigureConnection::Purity::Pure &&
         connection->IsConnectedToAConfiguredEntity();
}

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

}  // namespace

bool InteractionBase::IsOperationSet() const { return operationsManager_ && operationsManager_->Count() > 0; }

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

bool Interaction::OptionsCannotBeChanged(QOR::ResultType& result) const {
  return updateManager_ && !updateManager_->OptionsCanBeChanged(result);
}

bool Interaction::ShouldKeepUpdateManager() const {
  return IsOperationSet() || (updateManager_ && updateManager_->IsInPreviewConfigure());
}

void Interaction::GetSolveStatus(TaggedEntity* object, Solver* solver, QOR::SolveStatus& status,
                                 QOR::ResultType& result) {
  const ConfigureConnectionArray& connections = updateManager_->GetConfigureConnections();
  bool isKnown = false;
  if (auto* const relation = dynamic_cast<Relation*>(object)) {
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

bool Interaction::CheckEntityForSolveInformation(int tag, Solver* solver, QOR::ResultType* result) {
  const TaggedEntity* const object = tagManager_->FindTaggedEntityFromTag(tag);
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
  bool isAborted = false;
  QOR::StaticData::SetAbortableCodePositionReached(QOR::CodePositionSolveInformation, isAborted);
  if (isAborted && result) *result = QOR::ResultTypeAborted;
  return isSolved && !isAborted;
}

QOR::ResultType Interaction::OperationGetSolveInformation(int tag, QOR::SolveStatus& status,
                                                          QOR::GeometryMobilityStatus& mobility) {
  status = QOR::SolveStatusNotSolved;
  mobility = QOR::GeometryMobilityStatusUnknown;
  QOR::ResultType result = QOR::ResultTypeNoSolveInformation;
  Solver* const solver = GetSolver();
  if (!OperationSolveInformationAvailable() || !CheckEntityForSolveInformation(tag, solver, &result)) return result;
  if (tag == 0) {
    return operationsManager_->ComputeSelectionSolveStatus(status) ? QOR::ResultTypeSuccess : result;
  }
  if (TaggedEntity* const object = tagManager_->FindTaggedEntityFromTag(tag)) {
    GetSolveStatus(object, solver, status, result);
    return result;
  }

  const RefDefPair pair = {tag, nullptr};
  bool isConfigured = false;
  bool canMove = false;
  if (!solver->IsConfigured(pair, isConfigured) || !isConfigured) return QOR::ResultTypeSuccess;
  status = QOR::SolveStatusUnset;
  if (!solver->IsAbleToMove(pair, canMove)) return QOR::ResultTypeFailed;
  mobility = canMove ? QOR::GeometryMobilityStatusCanMove : QOR::GeometryMobilityStatusCannotMove;
  return QOR::ResultTypeSuccess;
}

void Interaction::OperationGetMissedRelationships(QOR::Array<QOR::MissedRelationshipData>& relationships, int options,
                                                  QOR::ResultType& result) {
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
  return hasFound ? relationshipFinder_->GetOriginalFoundRelationships(relationships) : QOR::ResultTypeSuccess;
}

bool Interaction::CanDestroyObject(Object* object) {
  return !nonPersistentObjects_->IsFound(object) && !ObjectIsInOperation(object, false);
}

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

void Interaction::EnsureUpdateManager() {
  if (updateManager_) {
    updateManager_->Clear();
  } else {
    CreateUpdateManager();
  }
}

}  // namespace VOVERAD019

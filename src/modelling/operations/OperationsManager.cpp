/*
 * Runs the staged operations through a solve and passes new values on to them. For a solve they
 * first hand their data to the solver, then each is set up and the first one solves the system for
 * all; afterwards the relation values can be written back. Most steps go to the first operation,
 * while those for patterns and relations find theirs by the object's tag. The Drag methods join
 * such a step with an update. What a configure leaves here, the variable relations and two cached
 * sets, is forgotten on reset, at its end and on clearing.
 */
#include "modelling/operations/OperationsManager.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "diagnostics/UnitAccessData.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/TurnedRings.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

using SpacingOf = EditPatternSpacingOperation::Spacing;

OperationsManager::OperationsManager(Interaction* interaction) : interaction_(interaction) {}
OperationsManager::~OperationsManager() {
  // The base class clears too, but only when the members of this class have already been
  // destroyed.
  AnswerScope::TidyUp([this] { Clear(); });  // while operations can still ask it
}

QOR::OperationType OperationsManager::GetFirstOperationType() const {
  const Operation* const first = GetFirstOperation();
  return first ? first->GetType() : QOR::OperationTypeNone;
}

// Running.

void OperationsManager::AddSolverData(Solver& solver) {
  UnitAccessData& records = BaseOf(interaction_)->GetUnitAccessData();
  // Entries of an earlier call must not survive into this one.
  records.adaptiveLiftNeighbourEntities.clear();
  records.adaptiveLiftTippingPoints.clear();
  // Settled before the loop, because every operation is told the same answer: a single unsuitable
  // one makes it false for all. The groups are filled only to be asked and are then thrown away.
  const bool allSuitMultipleRigidGroups = std::ranges::all_of(GetOperations(), [](const auto& operation) {
    std::vector<std::vector<ReferenceBase*>> groups;
    return operation->IsSuitableForMultipleRigidGroups(groups);
  });
  for (const auto& operation : GetOperations()) operation->AddSolverData(solver, allSuitMultipleRigidGroups);
  HoldTurnedRings(*interaction_, *this, solver);
}

bool OperationsManager::AddLateSolverData(Solver& solver) {
  // Stops at the first operation that answers false; those after it are not called. Without
  // operations the answer is true.
  return std::ranges::all_of(GetOperations(),
                             [&](const auto& operation) { return operation->AddLateSolverData(solver); });
}

// One solve moves them all.
QOR::ResultType OperationsManager::DoOperations(Solver& solver) {
  // All are set up before the one solve, so that it takes account of each. With nothing staged no
  // solve takes place and the answer is still success.
  for (const auto& operation : GetOperations()) operation->SetupForSolve(solver);
  if (Operation* const first = GetFirstOperation()) first->SolveSystem(solver);
  return QOR::ResultTypeSuccess;
}

// A system says what contradicts a drag only where something is to move.
void OperationsManager::SolveTrialStep(Solver& solver) {
  constexpr double kLittle = 1e-3;
  // At least one operation must be staged when this is called.
  Operation& first = *GetFirstOperation();
  Vec place;
  KernelMatrix transform;
  double value = 0;
  Vec direction;
  // The getters answer zero on success, so the exclamation mark reads as "has one". The branches
  // are tried in turn, and the first kind of value the operation has is the one that is varied.
  if (!first.GetNewDragPosition(place) && !first.GetDirection(direction)) {
    const bool isPlanar = first.GetType() == QOR::OperationTypeDragPlanar;
    // A planar drag steps perpendicular to its direction, others along it. A linear drag at (0, 0,
    // 5) with direction (0, 0, 1) is tried at (0, 0, 5.001).
    first.StepDragLinear(place + kLittle * (isPlanar ? Vec(GetPerpendicularDir(Dir(direction))) : direction));
    DoOperations(solver);
    // Puts back the position that the operation holds. No DoOperations follows, so the solve that
    // was made last is the one of the trial step; the other branches do the same.
    first.StepDragLinear(place);
  } else if (!first.GetNewDragTransform(transform)) {
    Xform moved(transform);
    // Only the translation is shifted, by the same amount along each axis; the rotation stays.
    moved.translation = moved.translation + Vec(kLittle, kLittle, kLittle);
    first.StepDragByTransform(moved.ToKernelTransform());
    DoOperations(solver);
    first.StepDragByTransform(transform);
  } else if (!first.GetNewValue(value)) {
    first.SetNewValue(value + kLittle);
    DoOperations(solver);
    first.SetNewValue(value);
  } else if (auto* const change = dynamic_cast<RelationOperation*>(&first);
             change && !change->GetRelationsAndValues().empty()) {
    // A copy, not a reference: start must keep the old value while the operation's own is changed,
    // or there would be nothing to go back to.
    const auto [relation, start] = *change->GetRelationsAndValues().begin();
    change->SetRelationValue(relation, start + kLittle);  // and with it the others
    DoOperations(solver);
    change->SetRelationValue(relation, start);
  } else {
    // No value to vary was found, so the system is solved as it stands.
    DoOperations(solver);
  }
}

void OperationsManager::SetNodesForBetweenStatusCheck(Solver& solver) {
  for (const auto& operation : GetOperations()) operation->SetNodesForBetweenStatusCheck(solver);
}

bool OperationsManager::ComputeSelectionSolveStatus(QOR::SolveStatus& status) {
  return std::ranges::any_of(GetOperations(),
                             [&](const auto& operation) { return operation->ComputeSelectionSolveStatus(status); });
}

bool OperationsManager::IsAnyOperationDrivenByBonds() const {
  return std::ranges::any_of(GetOperations(), [](const auto& operation) { return operation->IsDrivenByBonds(); });
}

bool OperationsManager::HaveValidRigidGroups() const {
  return std::ranges::all_of(GetOperations(), [](const auto& operation) { return operation->HasValidRigidGroups(); });
}

void OperationsManager::AddVariableRelation(Relation* relation) { variableRelations_.insert(relation); }

void OperationsManager::UpdateRelationValuesFromSolver(Solver& solver) {
  // Relations under edit take the value their operation holds; the variable ones take what the
  // solver found, and keep their own where it has none.
  for (RelationOperation* const operation : GetOperationsOf<RelationOperation>()) operation->ApplyRelationValues();
  for (Relation* const relation : variableRelations_) {
    double value = 0;
    if (solver.GetVariableRelationValue(relation, value)) relation->SetValue(value);
  }
}

double OperationsManager::GetSolvedValue(Relation& relation, Solver& solver) const {
  // Changes no relation, so it can be asked before the values are written. A value from an
  // operation comes first, then the solver's for a variable relation, then the one the relation
  // has now.
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    if (operation->HasRelation(&relation)) return operation->GetAppliedValue(relation);
  }
  double value = 0;
  const bool isVariable = variableRelations_.contains(&relation) && solver.GetVariableRelationValue(&relation, value);
  return isVariable ? value : relation.GetValue();
}

bool OperationsManager::AreDrivenEndsKept() const {
  return std::ranges::all_of(GetOperations(), [](const auto& operation) { return operation->AreEndsKept(); });
}

void OperationsManager::ResetConfigure() {
  for (const auto& operation : GetOperations()) operation->ResetConfigure();
  ForgetConfigured();
}

void OperationsManager::EndConfigure() {
  for (const auto& operation : GetOperations()) operation->EndConfigure();
  ForgetConfigured();
}

bool OperationsManager::Reset() {
  bool isStillStaged = true;
  // The &= does not stop at a false as && would: each operation has to be reset, even after one
  // has answered that it is no longer staged.
  for (const auto& operation : GetOperations()) isStillStaged &= operation->Reset();
  ForgetConfigured();
  return isStillStaged;
}

void OperationsManager::Clear() {
  // Hides the method of the base class, which is not virtual. Clear through the manager, or the
  // variable relations and cached sets outlive the operations they came from.
  OperationsData::Clear();
  ForgetConfigured();
}

void OperationsManager::DropLostOperations() {
  const TagManager& objects = *BaseOf(interaction_)->GetTagManager();
  // An object counts as lost when its tag no longer leads to an entity.
  DropOperationsOfLost([&objects](int tag) { return !objects.FindTaggedEntityFromTag(tag); });
}

void OperationsManager::ForgetConfigured() {
  variableRelations_.clear();
  // Left without a value rather than with an empty set, which would pass for an answer already
  // worked out.
  tippingFaces_.reset();
  dragScaleSeeds_.reset();
}

// Steps.

QOR::ResultType OperationsManager::StepDragLinear(const Vec& position) {
  Operation* const first = GetFirstOperation();
  return first ? first->StepDragLinear(position) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::StepDragByTransform(const KernelMatrix& transform) {
  Operation* const first = GetFirstOperation();
  return first ? first->StepDragByTransform(transform) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::StepDragConicRho(const std::vector<double>& rhos) {
  Operation* const first = GetFirstOperation();
  return first ? first->StepDragConicRho(rhos) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::StepDragValue(double value) {
  Operation* const first = GetFirstOperation();
  return first ? first->SetNewValue(value) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::SetNewValueOfLastOperation(double value) {
  // The index is kNone until something has been staged, and GetOperation answers null for that as
  // for any index out of range.
  Operation* const last = GetOperation(lastMade_);
  return last ? last->SetNewValue(value) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::StepDragScaleValue(double scale) {
  auto* const first = As<DragScaleValueOperation>(GetFirstOperation());
  return first ? first->SetNewValue(scale) : QOR::ResultTypeFailed;
}

// One value for all faces, or the same one for each.
QOR::ResultType OperationsManager::StepDragOffsetValues(const std::vector<double>& offsets) {
  auto* const first = As<OffsetFacesOperation>(GetFirstOperation());
  if (!first || first->GetOffsetType() != OffsetFacesOperation::OffsetType::Values) return QOR::ResultTypeNoOperation;
  // With three faces, one offset or three are accepted, two are not. Of three, 2, 2, 2 steps to 2,
  // while 2, 3, 2 is refused, as the operation takes a single value.
  const bool isComplete = offsets.size() == 1 || offsets.size() == first->GetEntities().size();
  if (offsets.empty() || !isComplete) return QOR::ResultTypeNotFound;
  if (!std::ranges::all_of(offsets, [&](double offset) { return IsEqualLinear(offset, offsets.front()); })) {
    return QOR::ResultTypeNotFound;
  }
  return first->SetNewValue(offsets.front());
}

QOR::ResultType OperationsManager::StepDragRadiateValues(const std::vector<double>& first,
                                                         const std::vector<double>& second) {
  auto* const radiate = As<RadiateFacesOperation>(GetFirstOperation());
  if (!radiate) return QOR::ResultTypeNoOperation;
  const std::size_t count = radiate->GetFaceGroups().size();
  // Both lists need one value for each face group: three groups take three and three.
  if (first.size() != count || second.size() != count) return QOR::ResultTypeFailed;
  radiate->SetRadiateValues(first, second);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType OperationsManager::StepSpacing(Pattern& pattern, int direction, double spacing) {
  auto* const edit = As<EditPatternSpacingOperation>(GetOperationByQORObjectTag(pattern.GetTag()));
  if (!edit) return QOR::ResultTypeFailed;
  // The tag finds the operation by pattern alone, so the direction has to be compared too. A step
  // in Y while the X spacing is staged ends as NoOperation; a pattern with no spacing edit ends as
  // Failed.
  const bool isStaged = edit->GetPattern() == &pattern && edit->GetSpacing() == SpacingOf(direction);
  return isStaged ? edit->SetNewValue(spacing) : QOR::ResultTypeNoOperation;
}

QOR::ResultType OperationsManager::StepDragCircularFacePatternSpacing(CircularPattern& pattern, double spacing) {
  return StepSpacing(pattern, static_cast<int>(SpacingOf::Circular), spacing);
}

QOR::ResultType OperationsManager::StepDragRectangularFacePatternXSpacing(RectangularPattern& pattern, double spacing) {
  return StepSpacing(pattern, static_cast<int>(SpacingOf::RectangularX), spacing);
}

QOR::ResultType OperationsManager::StepDragRectangularFacePatternYSpacing(RectangularPattern& pattern, double spacing) {
  return StepSpacing(pattern, static_cast<int>(SpacingOf::RectangularY), spacing);
}

QOR::ResultType OperationsManager::StepDragRelationValue(Relation* relation, double value) {
  // Any relation of an operation that edits several leads to it, since each was entered under its
  // own tag.
  auto* const edit = relation ? As<RelationOperation>(GetOperationByQORObjectTag(relation->GetTag())) : nullptr;
  if (!edit) return QOR::ResultTypeFailed;
  return edit->SetRelationValue(relation, value) ? QOR::ResultTypeSuccess : QOR::ResultTypeNoOperation;
}

// A step and its update in one.

QOR::UpdateStatus OperationsManager::DragLinear(const Vec& position, UpdateManager& update, QOR::ResultType& result) {
  // A step reaches only the first operation, so with two or more it is refused instead of moving
  // one of them. A nonzero result ends the drag before any update.
  result = Count() == 1 ? StepDragLinear(position) : QOR::ResultTypeFailed;
  return result ? QOR::UpdateStatusFailed : update.Update(this, result);
}

QOR::UpdateStatus OperationsManager::DragByTransform(const KernelMatrix& transform, UpdateManager& update,
                                                     QOR::ResultType& result) {
  result = Count() == 1 ? StepDragByTransform(transform) : QOR::ResultTypeFailed;
  return result ? QOR::UpdateStatusFailed : update.Update(this, result);
}

QOR::UpdateStatus OperationsManager::DragRelationValue(double value, UpdateManager& update, QOR::ResultType& result) {
  // Set ahead of the early returns, which would otherwise leave the caller's old result standing.
  result = QOR::ResultTypeFailed;
  auto* const edit = As<RelationOperation>(GetFirstOperation());
  // One value can be meant for one relation only; an operation with none or several is turned
  // down.
  if (!edit || edit->GetRelationsAndValues().size() != 1) return QOR::UpdateStatusFailed;
  Relation* const relation = edit->GetRelationsAndValues().begin()->first;
  if (!edit->SetRelationValue(relation, value)) return QOR::UpdateStatusFailed;
  const QOR::UpdateStatus status = update.Update(this, result);
  // The relation itself gets the new value only when the model has followed. After any other
  // status it keeps its old one, though the operation holds the value that was tried.
  if (status == QOR::UpdateStatusModelChanged) edit->ApplyRelationValues();
  return status;
}

QOR::UpdateStatus OperationsManager::DragPatternSpacing(UpdateManager& update, QOR::ResultType& result) {
  auto* const edit = As<EditPatternSpacingOperation>(GetFirstOperation());
  if (!edit) return QOR::UpdateStatusFailed;
  // Comes before the update, which runs the operation with what is decided here.
  edit->DecideBehaviour();
  result = QOR::ResultTypeFailed;
  return update.UpdateOnce(*this, result);
}

}  // namespace VOVERAD019

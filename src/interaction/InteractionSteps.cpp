// Steps of the staged edit, and what it answers.

#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/TagManager.h"
#include "modelling/EntityChangeDataUnit.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Whether the first operation is of the class and takes steps now.
template <class Kind>
QOR::ResultType Interaction::CheckStepOperation() const {
  // The checks run from kind to state, and the first that fails gives the code. An operation of
  // another class is answered with ResultTypeNoOperation too, so that code does not prove that
  // nothing is set.
  if (!As<Kind>(GetOperation())) return QOR::ResultTypeNoOperation;
  if (!OperationConfigured()) return QOR::ResultTypeNotConfigured;
  return OperationStarted() ? QOR::ResultTypeSuccess : QOR::ResultTypeNotStarted;
}

// Kind is the gate and step the work: the manager's function runs only when the first operation
// passed the check, and gets the values by reference in the order given. Success has to stay the
// zero value of the enum, since both tests below read a nonzero result as a refusal.
template <class Kind, class StepFunction, class... Values>
QOR::ResultType Interaction::Step(StepFunction step, Values&... values) {
  QOR::ResultType result = CheckStepOperation<Kind>();
  if (!result) result = std::invoke(step, *operationsManager_, values...);
  // Asked for only after a step that was taken, so a refused one causes no new update.
  if (!result) updateManager_->SetNeedsUpdate();
  return result;
}

QOR::ResultType Interaction::OperationStepDragLinear(const Vec& point) {
  return Step<DragLinearOperation>(&OperationsManager::StepDragLinear, point);
}

// Shares StepDragLinear with the linear drag. Only the class that is let through differs, so a
// change to that step reaches both drags.
QOR::ResultType Interaction::OperationStepDragPlanar(const Vec& point) {
  return Step<DragPlanarOperation>(&OperationsManager::StepDragLinear, point);
}

// StepDragValue serves each drag that is led by one number: this angle, the blend radius and the
// shell thickness. The class in the template argument keeps them apart.
QOR::ResultType Interaction::OperationStepDragRotate(double angle) {
  return Step<DragRotateOperation>(&OperationsManager::StepDragValue, angle);
}

QOR::ResultType Interaction::OperationStepDragByTransform(const KernelMatrix& transform) {
  return Step<DragByTransformOperation>(&OperationsManager::StepDragByTransform, transform);
}

QOR::ResultType Interaction::OperationStepDragScaleValue(double scale) {
  return Step<DragScaleValueOperation>(&OperationsManager::StepDragScaleValue, scale);
}

QOR::ResultType Interaction::OperationStepDragConicRho(const std::vector<double>& rhos) {
  return Step<ConicRhoOperation>(&OperationsManager::StepDragConicRho, rhos);
}

// The two lists reach the manager in this order and are not compared in length here.
QOR::ResultType Interaction::OperationStepDragRadiateValues(const std::vector<double>& first,
                                                            const std::vector<double>& second) {
  return Step<RadiateFacesOperation>(&OperationsManager::StepDragRadiateValues, first, second);
}

QOR::ResultType Interaction::OperationStepDragBlendRadius(double radius) {
  return Step<BlendRadiusOperation>(&OperationsManager::StepDragValue, radius);
}

// Takes a list of offsets, while the shell thickness below steps the same class of operation with
// a single number through StepDragValue.
QOR::ResultType Interaction::OperationStepDragOffsetValues(const std::vector<double>& offsets) {
  return Step<OffsetFacesOperation>(&OperationsManager::StepDragOffsetValues, offsets);
}

QOR::ResultType Interaction::OperationStepDragShellThickness(double thickness) {
  return Step<OffsetFacesOperation>(&OperationsManager::StepDragValue, thickness);
}

// The circular spacing and both rectangular ones pass the same gate, EditPatternSpacingOperation.
// The gate does not look at the pattern, so whether it belongs to the running edit is a question
// for the manager's step.
QOR::ResultType Interaction::OperationStepDragCircularFacePatternSpacing(CircularPattern& pattern, double spacing) {
  return Step<EditPatternSpacingOperation>(&OperationsManager::StepDragCircularFacePatternSpacing, pattern, spacing);
}

QOR::ResultType Interaction::OperationStepDragRectangularFacePatternXSpacing(RectangularPattern& pattern,
                                                                             double spacing) {
  return Step<EditPatternSpacingOperation>(&OperationsManager::StepDragRectangularFacePatternXSpacing, pattern,
                                           spacing);
}

QOR::ResultType Interaction::OperationStepDragRectangularFacePatternYSpacing(RectangularPattern& pattern,
                                                                             double spacing) {
  return Step<EditPatternSpacingOperation>(&OperationsManager::StepDragRectangularFacePatternYSpacing, pattern,
                                           spacing);
}

// The base class as Kind lets an operation of any kind through, as long as it is configured and
// started.
QOR::ResultType Interaction::OperationStepDragRelationValue(Relation* relation, double value) {
  return Step<Operation>(&OperationsManager::StepDragRelationValue, relation, value);
}

// Answers. Each asks the first operation; 29 when there is none.

template <class Question, class... Values>
QOR::ResultType Interaction::AskOperation(Question question, Values&... values) const {
  // Unlike a step, an answer needs only that an operation is set, not that it is configured or
  // started. Without one the manager is not called and the values stay as the caller passed them.
  return IsOperationSet() ? std::invoke(question, *operationsManager_, values...) : QOR::ResultTypeNoOperation;
}

// Preset, so that the caller reads false and not an old value when no operation is set.
QOR::ResultType Interaction::OperationGetShellOffsetTypeFlag(bool& isOffsetOnBothSides) {
  isOffsetOnBothSides = false;
  return AskOperation(&OperationsManager::IsSymmetricShellThicknessDrag, isOffsetOnBothSides);
}

QOR::ResultType Interaction::OperationGetDragPlanarDirections(Vec& direction1, Vec& direction2) {
  return AskOperation(&OperationsManager::GetPlanarDragPlaneNormals, direction1, direction2);
}

QOR::ResultType Interaction::OperationGetDirection(Vec& direction) {
  return AskOperation(&OperationsManager::GetDirection, direction);
}

// The position that the drag has reached, where OperationGetInitialDragPoint gives the one it
// began from.
QOR::ResultType Interaction::OperationGetDragCurrentPoint(Vec& point) {
  return AskOperation(&OperationsManager::GetNewDragPosition, point);
}

QOR::ResultType Interaction::OperationGetInitialDragPoint(Vec& point) {
  return AskOperation(&OperationsManager::GetStartPosition, point);
}

QOR::ResultType Interaction::OperationGetPosition(Vec& position) {
  return AskOperation(&OperationsManager::GetOperationPosition, position);
}

QOR::ResultType Interaction::OperationGetDragTransform(KernelMatrix& transform) {
  return AskOperation(&OperationsManager::GetNewDragTransform, transform);
}

QOR::ResultType Interaction::OperationGetDragScaleValue(double& scale) {
  return AskOperation(&OperationsManager::GetDragScaleValue, scale);
}

// A large radius may have used up what the blend rests on: then it is known by the last step.
QOR::ResultType Interaction::OperationGetDragBlendRadius(double& radius) {
  // Stricter than the other answers: the operation must be a blend radius drag that is configured
  // and started. This also makes GetOperation() usable below without a further test.
  if (const QOR::ResultType refusal = CheckStepOperation<BlendRadiusOperation>()) return refusal;
  std::vector<RefDefPair> seeds;
  GetOperation()->GetSeedData(seeds);
  // Only the first seed is measured in the model. The test for empty comes first because front()
  // of an empty vector is undefined.
  const bool isKnown = !seeds.empty() && Model()->EntityGetBlendRadius(seeds.front().entity, radius);
  // With no seeds, or a first seed that no longer has a blend radius, the value comes from the
  // operation itself, and so does the result code.
  return isKnown ? QOR::ResultTypeSuccess : GetOperation()->GetNewValue(radius);
}

// The result is set first and handed on by reference. With no operation the answer is 0 together
// with ResultTypeNoOperation, so a caller has to read the code before it uses the number.
double Interaction::OperationGetDragValue(Object* object, QOR::ResultType& result) {
  result = QOR::ResultTypeNoOperation;
  return IsOperationSet() ? operationsManager_->GetNewValueOfObject(object, result) : 0;
}

double Interaction::OperationGetFaceDragValue(int face, QOR::ResultType& result) {
  result = QOR::ResultTypeNoOperation;
  return IsOperationSet() ? operationsManager_->GetNewValueOfFace(face, result) : 0;
}

QOR::ResultType Interaction::OperationGetSeedData(std::vector<RefDefPair>& seeds) {
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  operationsManager_->GetSeedData(seeds);
  return QOR::ResultTypeSuccess;
}

// Cleared before the checks, so a refusal leaves an empty list. An operation of another class
// gives ResultTypeNotAllowed, which the caller can tell from having no operation at all.
QOR::ResultType Interaction::OperationGetEntityChanges(std::vector<EntityChangeDataUnit>& changes) {
  changes.clear();
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  const auto* const edit = As<ChangeAndEvaluateOperation>(GetOperation());
  if (!edit) return QOR::ResultTypeNotAllowed;
  changes = edit->GetEntityChanges();
  return QOR::ResultTypeSuccess;
}

// The operation's own entities come first, then those of the update manager, if there is one.
// Nothing is merged: an entity that both name is in the list twice.
QOR::ResultType Interaction::OperationGetChangingEntities(std::vector<int>& entities) {
  entities.clear();
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  operationsManager_->GetOperationEntities(entities);
  if (updateManager_) {
    const std::vector<int> features = updateManager_->GetOperationEntities();
    entities.insert(entities.end(), features.begin(), features.end());
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationGetObjects(std::vector<TaggedEntity*>& objects) {
  objects.clear();
  if (!IsOperationSet()) return QOR::ResultTypeNoOperation;
  operationsManager_->GetOperationObjects(objects);
  return QOR::ResultTypeSuccess;
}

// 0 for an operation without options, or with options that the host cannot ask for.
int Interaction::OperationGetOptions(int index, QOR::ResultType* result) {
  QOR::ResultType code = QOR::ResultTypeSuccess;
  const TaggedEntity* options = nullptr;
  // An index without an operation gives ResultTypeNotFound while a first operation is set, and
  // ResultTypeNoOperation otherwise. An operation that has no options is no error: it gives 0 with
  // success.
  if (Operation* const operation = operationsManager_->GetOperation(index)) {
    // The type decides the first two casts, whose results are used untested, so operations of
    // these types must be of these classes. The other two go by the class itself.
    if (operation->GetType() == QOR::OperationTypeDragOffsetFaces) {
      options = As<OffsetFacesOperation>(operation)->GetOptions();
    } else if (operation->GetType() == QOR::OperationTypeReplace) {
      options = As<ReplaceOperation>(operation)->GetOptions();
    } else if (const auto* const offset = As<CreateOffsetOperation>(operation)) {
      options = offset->GetOptions();
    } else if (const auto* const taper = As<TaperOperation>(operation)) {
      options = taper->GetOptions();
    }
  } else {
    code = IsOperationSet() ? QOR::ResultTypeNotFound : QOR::ResultTypeNoOperation;
  }
  if (result) *result = code;
  // The tag is given out only if looking it up leads back to this very object. If the options have
  // tag 57 but 57 finds nothing or something else, the answer is 0, still with success.
  const bool isKnown = options && tagManager_->FindTaggedEntityFromTag(options->GetTag()) == options;
  return isKnown ? options->GetTag() : 0;
}

QOR::ResultType Interaction::OperationGetUpdatedEntities(std::set<int>& first, std::set<int>& second) {
  // Before an update has been done both sets keep what the caller had in them.
  if (!updateManager_ || !updateManager_->IsUpdated()) return QOR::ResultTypeNotUpdated;
  std::vector<int> moving, notFixed;
  updateManager_->GetUpdatedEntities(moving, notFixed);
  // The sets sort the tags and drop repeats: moving of 7, 3, 7 becomes 3, 7. An entity in both
  // lists is in both sets.
  first = {moving.begin(), moving.end()};
  second = {notFixed.begin(), notFixed.end()};
  return QOR::ResultTypeSuccess;
}

// How dimensions and offsets enter the solver.

bool InteractionBase::DefineInternalDimensionsAsRules() const {
  // Compares with the zero value of the enum, so giving that value to another solver type would
  // change the answer.
  return GetProfileSolverType() == QOR::ProfileSolverType{};
}

bool InteractionBase::DefineOffsetRelationDistanceAsRules(Relation* relation) const {
  // Relations that the non-persistent object manager did not create stay out of this, whatever the
  // solver type.
  return DefineInternalDimensionsAsRules() && nonPersistentObjects_->IsCreatedRelation(relation);
}

}  // namespace VOVERAD019

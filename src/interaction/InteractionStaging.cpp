// Staging an edit. The operations manager makes the operation; here it is decided whether one may be staged.

#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "modelling/DirectEdits.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/SelectionChecks.h"
#include "relations/MeasuredEnds.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

using OffsetType = OffsetFacesOperation::OffsetType;

// Without an update manager there is no preview that could be in the way.
QOR::ResultType CheckPreview(const Interaction& interaction) {
  const UpdateManager* const update = interaction.GetUpdateManager();
  return update && update->IsInPreviewConfigure() ? QOR::ResultTypeConfigureInProgress : QOR::ResultTypeSuccess;
}

// An operation already staged is reported ahead of a running preview when both apply.
QOR::ResultType CheckFree(const Interaction& interaction) {
  return interaction.IsOperationSet() ? QOR::ResultTypeAlreadyStaged : CheckPreview(interaction);
}

// Checks and creates in one step. create is a pointer to a member of the operations manager,
// called with the arguments in their order. What it returns is dropped, so the result tells only
// whether staging was allowed.
template <class Create, class... Arguments>
QOR::ResultType Stage(const Interaction& interaction, Create create, const Arguments&... arguments) {
  const QOR::ResultType refusal = CheckFree(interaction);
  // Success is zero throughout, so a refusal that tests false means that the way is free.
  if (!refusal) std::invoke(create, interaction.GetOperationsManager(), arguments...);
  return refusal;
}

// The first refusal.
QOR::ResultType Refuse(QOR::ResultType common, bool isFit) { return common || isFit ? common : QOR::ResultTypeFailed; }

// Only whether the axis can be had matters here, so its values are thrown away. A null pattern
// counts as one without an axis, which lets callers pass their pointer on unchecked. The two
// helpers for directions work alike.
bool HasAxis(const CircularPattern* pattern) {
  Vec position;
  Dir direction;
  return pattern && pattern->GetAxis(position, direction);
}

bool HasXDirection(const RectangularPattern* pattern) {
  Dir direction;
  return pattern && pattern->GetXDir(direction);
}

bool HasYDirection(const RectangularPattern* pattern) {
  Dir direction;
  return pattern && pattern->GetYDir(direction);
}

// The test for null comes first, so a missing relation is refused like a dangling one instead of
// being dereferenced.
bool IsUsable(const Relation* relation) {
  return relation && !relation->GetIsDangling() && relation->IsReferenceCombinationValid();
}

// IsUsable must stay in front, as HasValue is given the relation by reference.
bool CanBeDriven(const Relation* relation) { return IsUsable(relation) && HasValue(*relation); }

}  // namespace

// Relations and classes may be staged together, and beside an edit that is configured: it is configured again. Not by a
// callback of that edit, which goes on with what it has.
template <class Create, class Argument>
QOR::ResultType Interaction::StageWithOthers(bool isFit, Create create, const Argument& argument) {
  // The order settles which reason is reported: an operation that has started, then a callback,
  // then a preview, and last an argument that does not fit. An operation that is merely staged is
  // no obstacle here, unlike in CheckFree.
  if (OperationStarted()) return QOR::ResultTypeAlreadyStarted;
  if (IsOperationSet() && trackingManager_->IsCalledBack()) return QOR::ResultTypeNotAllowed;
  if (const QOR::ResultType refusal = Refuse(CheckPreview(*this), isFit)) return refusal;
  // Here the creator's return value counts: kNone says that nothing was staged, and then an
  // existing configuration is left as it is.
  const int index = std::invoke(create, operationsManager_.get(), argument);
  if (index == OperationsManager::kNone) return QOR::ResultTypeNotFound;
  // A configuration made before this addition does not include it. The operations and the update
  // data are reset together, so that neither keeps results of the smaller edit.
  if (OperationConfigured()) {
    operationsManager_->ResetConfigure();
    updateManager_->Clear();
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetDragEqualRelationsValue(const std::vector<Relation*>& relations) {
  // Null entries pass this check and reach the creator, and so does an empty list, since all_of
  // holds for no elements. One relation that cannot be driven refuses the whole list.
  const bool areUsable = std::ranges::all_of(relations, [](const auto* one) { return !one || CanBeDriven(one); });
  return StageWithOthers(areUsable, &OperationsManager::CreateDragEqualRelationsValueOperation, relations);
}

// A single null relation is refused as failed, unlike a null entry in the list above.
QOR::ResultType Interaction::OperationSetDragRelationValue(Relation* relation) {
  return StageWithOthers(CanBeDriven(relation), &OperationsManager::CreateDragRelationOperation, relation);
}

QOR::ResultType Interaction::OperationSetNewEquivalenceClass(EquivalenceClass* equivalenceClass) {
  // There is no condition on the class itself, so the fit is given as true and only the common
  // checks can refuse before the creator is called.
  return StageWithOthers(true, &OperationsManager::CreateEquivalenceClassOperation, equivalenceClass);
}

// A new relation need not have a value, which only dragging one requires. It must still have valid
// references and not dangle.
QOR::ResultType Interaction::OperationSetNewRelation(Relation* relation) {
  return StageWithOthers(IsUsable(relation), &OperationsManager::CreateNewRelationOperation, relation);
}

// Drags of the selection.

QOR::ResultType Interaction::OperationSetDragLinear(const Vec& point, const Vec& direction, const Vec& start) {
  // Only CheckFree can refuse this drag; the selection is not looked at here.
  return Stage(*this, &OperationsManager::CreateDragLinearOperation, point, direction, start);
}

QOR::ResultType Interaction::OperationSetDragRotate(const Vec& axisPoint, const Vec& axisDirection) {
  return Stage(*this, &OperationsManager::CreateDragRotateOperation, axisPoint, axisDirection);
}

QOR::ResultType Interaction::OperationSetDragByTransform() {
  // Default arguments do not work through a pointer to member, so both arguments are spelt out.
  // The 0 arrives as an int and could not stand for a null pointer here, while nullptr keeps its
  // type and can.
  return Stage(*this, &OperationsManager::CreateDragByTransformOperation, 0, nullptr);
}

// Selected points of circles get proxies: these are dragged, and the circles go through them.
QOR::ResultType Interaction::OperationSetDragPlanar(const Vec& point, const Vec& normal, const Vec& start) {
  if (IsOperationSet()) return QOR::ResultTypeAlreadyStaged;
  // The operation exists before any proxy is made. Nothing after this line refuses, so the loop
  // only adds proxies to a drag that is already staged.
  operationsManager_->CreateDragPlanarOperation(point, normal, start);
  const SharedList<Reference*> selected = selectionManager_->GetSelectedReferences();
  for (const Reference* const reference : selected) {
    for (CoincidentPoint* const onCurve : OwnedPointsOf<CoincidentPoint>(*reference)) {
      const Reference* const curve = onCurve->GetOwnerEntityReference();
      // A point owned by the selected reference itself is passed over; only points that lie on
      // another curve come into question.
      if (curve == reference) continue;
      const int edge = curve->GetEntityTag();
      // The end of a slot is not reshaped: it goes where its middle is taken.
      const std::optional<SmoothArc> end = FindRoundEnd(edge);
      // Two things must hold: the edge is a circle, and it is not a round end between parallel
      // sides. An arc for which FindRoundEnd gives nothing, or whose sides are not parallel,
      // therefore still gets its proxy.
      if (kernel_->EntityGetGeometryDefinition(edge) == EntityClass::Circle && !(end && end->areParallel)) {
        onCurve->GetOrMakeProxyReference();
      }
    }
  }
  return QOR::ResultTypeSuccess;
}

// Edits of the entities given.

QOR::ResultType Interaction::OperationSetDragScaleValue(const std::vector<int>& entities, const Vec& centre) {
  // Asked before the entities are looked at, so that an operation already staged is reported as
  // such even if shapes are missing too. With the check in Stage alone, the missing shapes would
  // be reported instead.
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  if (!HaveShapes(*this, entities)) return QOR::ResultTypeNotFound;
  return Stage(*this, &OperationsManager::CreateDragScaleValueOperation, entities, centre);
}

QOR::ResultType Interaction::OperationSetChangeConnectorNeutralFactor(const std::vector<int>& connectors,
                                                                      const std::vector<double>& factors) {
  // The lists go on as they came. Here, as for the thicknesses below, only CheckFree can refuse.
  return Stage(*this, &OperationsManager::CreateChangeConnectorNeutralFactorOperation, connectors, factors);
}

QOR::ResultType Interaction::OperationSetChangeSheetMetalThicknessValues(const std::vector<int>& entities,
                                                                         const std::vector<double>& thicknesses) {
  return Stage(*this, &OperationsManager::CreateChangeSheetMetalThicknessOperation, entities, thicknesses);
}

QOR::ResultType Interaction::OperationSetCreateOffset(const TagGroups& faces, const TagGroups& otherFaces,
                                                      const std::vector<double>& offsets,
                                                      CreateOffsetOptions* options) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  // The check gets the same arguments as the creator, so it can judge the groups and offsets
  // together. options is handed on without being read here.
  const QOR::ResultType refusal = CheckCreateOffsetFaces(this, faces, otherFaces, offsets, options);
  if (refusal) return refusal;
  return Stage(*this, &OperationsManager::CreateCreateOffsetOperation, faces, otherFaces, offsets, options);
}

QOR::ResultType Interaction::OperationSetDragBlendRadius(const std::vector<int>& blends) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  if (const QOR::ResultType refusal = CheckBlendRadiusFaces(*this, blends)) return refusal;
  // CheckFree has been passed above, so the creator is called directly and not through Stage.
  operationsManager_->CreateBlendRadiusOperation(blends, nullptr);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetDragConicRho(const std::vector<int>& faces) {
  return Stage(*this, &OperationsManager::CreateDragConicRhoOperation, faces);
}

QOR::ResultType Interaction::OperationSetDragOffsetValues(const std::vector<int>& faces, OffsetFacesOptions* options) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  if (const QOR::ResultType refusal = ValidateOffsetFaces(*this, faces)) return refusal;
  // The faces go in as given, with a fixed type and the caller's options. The edit of shell
  // thickness below uses the same creator, but with only the walls, a calculated type and no
  // options.
  operationsManager_->CreateOffsetFacesOperation(faces, options, static_cast<int>(OffsetType::Values), true);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetDragShellThickness(const std::vector<int>& faces, bool onBothSides) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  if (const QOR::ResultType refusal = ValidateOffsetFaces(*this, faces)) return refusal;
  // The validation covers all the faces given, but from here on only the walls among them are
  // used.
  const std::vector<int> walls = GetWallsAmong(*this, faces);
  // Starts as zero, which is success.
  QOR::ResultType result{};
  // A failure arrives through the last argument and not through the type, so the type may be used
  // only while result is still zero.
  const OffsetType type = CalculateShellThicknessOffsetType(*this, walls, onBothSides, 0, nullptr, result);
  if (!result) operationsManager_->CreateOffsetFacesOperation(walls, nullptr, static_cast<int>(type), false);
  return result;
}

QOR::ResultType Interaction::OperationSetDragRadiateValues(const TagGroups& faces, const Vec& centre,
                                                           const Dir& direction) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  // Each group is checked by itself, and one that fails refuses the whole edit. An empty list of
  // groups passes, since there is none to fail.
  const auto hasShapes = [this](const std::vector<int>& group) { return HaveShapes(*this, group); };
  if (!std::ranges::all_of(faces, hasShapes)) return QOR::ResultTypeNotFound;
  return Stage(*this, &OperationsManager::CreateRadiateFacesOperation, faces, centre, direction);
}

QOR::ResultType Interaction::OperationSetEditChamfers(const std::vector<std::vector<ChamferDataUnit>>& chains) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  // The chains are flattened for the check only. The creator gets the chains themselves and so
  // keeps their grouping.
  const std::vector<int> chamfers = ChamferDataUnit::GetChamferEntitiesOfChains(chains);
  if (!AreFacesOrEdges(*this, chamfers)) return QOR::ResultTypeNotFound;
  return Stage(*this, &OperationsManager::CreateEditChamfersOperations, chains);
}

// This edit and the two that follow can be refused only by CheckFree; what their lists hold is
// left to the operations manager.
QOR::ResultType Interaction::OperationSetEditCorners(const std::vector<Corner*>& corners) {
  return Stage(*this, &OperationsManager::CreateEditCornersOperation, corners);
}

QOR::ResultType Interaction::OperationSetEditFeatures(const std::vector<int>& features) {
  return Stage(*this, &OperationsManager::CreateEditFeaturesOperation, features);
}

QOR::ResultType Interaction::OperationSetEntityChanges(const std::vector<EntityChangeDataUnit>& changes) {
  return Stage(*this, &OperationsManager::CreateChangeAndEvaluateOperation, changes);
}

// A tool is a surface or a whole sheet body.
QOR::ResultType Interaction::OperationSetReplace(const std::vector<int>& faces, const std::vector<int>& tools,
                                                 const std::vector<int>& features, ReplaceOptions* options) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  // Tools belong to faces by index, so 3 faces with 2 tools are not allowed. As the sizes are
  // compared before the test for emptiness, one tool without a face is not allowed either, while
  // two empty lists give not found.
  if (tools.size() != faces.size()) return QOR::ResultTypeNotAllowed;
  if (faces.empty()) return QOR::ResultTypeNotFound;
  if (const QOR::ResultType refusal = CheckFacesOnce(*this, faces)) return refusal;
  std::vector<std::pair<int, QORBody>> replacements;
  for (const int tool : tools) {
    const QORBody body = QORBody::FromTag(tool);
    // One invalid tool refuses the whole edit. Nothing has been created by then, since the
    // operation is made only after the loop.
    if (!kernel_->EntityIsValid(tool)) return QOR::ResultTypeNotFound;
    // One half of each pair is filled: a body leaves the tag at 0, anything else leaves the body
    // empty. Tools 50, a body, and 60, a surface, become (0, body 50) and (60, empty body), in the
    // order of the faces.
    replacements.push_back(body.IsBody() ? std::pair(0, body) : std::pair(tool, QORBody()));
  }
  operationsManager_->CreateReplaceOperation(faces, replacements, features, options);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetTaper(const std::vector<int>& faces, const TagGroups& groups,
                                               const std::vector<double>& angles, const Vec& direction,
                                               TaperOptions* options) {
  if (const QOR::ResultType refusal = CheckFree(*this)) return refusal;
  // Groups and angles belong to the faces by index, so both lists must be as long as that of the
  // faces: 2 faces with 2 groups and 1 angle are not allowed.
  if (groups.size() != faces.size() || angles.size() != faces.size()) return QOR::ResultTypeNotAllowed;
  if (const QOR::ResultType refusal = CheckFacesOnce(*this, faces)) return refusal;
  operationsManager_->CreateTaperOperation(faces, groups, angles, direction, options);
  return QOR::ResultTypeSuccess;
}

// Edits of patterns, which must have the axis or direction that is asked for.

QOR::ResultType Interaction::OperationSetDragCircularFacePatternSpacing(CircularPattern* pattern) {
  // Both arguments are worked out before Refuse is entered, but the common refusal wins. With an
  // operation staged and a null pattern the answer is already staged, not failed.
  if (const QOR::ResultType refusal = Refuse(CheckFree(*this), HasAxis(pattern))) return refusal;
  operationsManager_->CreateEditCircularPatternSpacingOperation(pattern, nullptr);
  return QOR::ResultTypeSuccess;
}

// Only the X direction counts here. A pattern that has just a Y direction fails in this method and
// can still be dragged by the next one.
QOR::ResultType Interaction::OperationSetDragRectangularFacePatternXSpacing(RectangularPattern* pattern) {
  if (const QOR::ResultType refusal = Refuse(CheckFree(*this), HasXDirection(pattern))) return refusal;
  operationsManager_->CreateEditRectangularPatternXSpacingOperation(pattern, nullptr);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetDragRectangularFacePatternYSpacing(RectangularPattern* pattern) {
  if (const QOR::ResultType refusal = Refuse(CheckFree(*this), HasYDirection(pattern))) return refusal;
  operationsManager_->CreateEditRectangularPatternYSpacingOperation(pattern, nullptr);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetEditCircularFacePattern(
    CircularPattern* pattern, const std::vector<QOR::EditFacePatternActionType>& actions, const double* spacing) {
  // HasAxis must come first, because it also rules out a null pattern before IsClosed is called.
  // Six members on a closed circle are 60 degrees apart already, so a spacing given as well is
  // refused; the same pattern with a null spacing can still have its actions edited.
  const bool isFit = HasAxis(pattern) && !(spacing && pattern->IsClosed());  // the count gives that of a closed one
  if (const QOR::ResultType refusal = Refuse(CheckFree(*this), isFit)) return refusal;
  operationsManager_->CreateEditCircularFacePatternOperation(pattern, actions, spacing);
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::OperationSetEditRectangularFacePattern(
    RectangularPattern& pattern, const std::vector<QOR::EditFacePatternActionType>& xActions,
    const std::vector<QOR::EditFacePatternActionType>& yActions, const double* xSpacing, const double* ySpacing) {
  // A direction is needed only if something is asked for along it. A pattern with just an X
  // direction passes while yActions is empty and ySpacing is null, and fails as soon as either is
  // given.
  const bool isXFit = (xActions.empty() && !xSpacing) || HasXDirection(&pattern);
  const bool isYFit = (yActions.empty() && !ySpacing) || HasYDirection(&pattern);
  // Both directions go into one operation, so a misfit in one refuses the edit of the other as
  // well.
  if (const QOR::ResultType refusal = Refuse(CheckFree(*this), isXFit && isYFit)) return refusal;
  operationsManager_->CreateEditRectangularFacePatternOperation(pattern, xActions, yActions, xSpacing, ySpacing);
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019

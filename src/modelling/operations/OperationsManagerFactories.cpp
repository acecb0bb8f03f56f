// One factory for each kind of operation.

#include <algorithm>

#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/options/CreateOffsetOptions.h"
#include "modelling/options/OffsetFacesOptions.h"
#include "modelling/options/ReplaceOptions.h"
#include "modelling/options/TaperOptions.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Corner.h"

namespace VOVERAD019 {
namespace {

using SpacingOf = EditPatternSpacingOperation::Spacing;
using OffsetType = OffsetFacesOperation::OffsetType;

// Null gives 0, the tag that AddObject passes over and GetIndex therefore never finds. So options,
// references and objects that may be missing can be handed on without a check.
template <class Pointer>
int TagOf(const Pointer* object) {
  return object ? object->GetTag() : 0;
}

}  // namespace

int OperationsManager::Stage(std::unique_ptr<Operation> operation, int objectTag) {
  // Also remembers the index, by which SetNewValueOfLastOperation finds the operation.
  return lastMade_ = Add(std::move(operation), objectTag);
}

// Looks for the object's tag first and makes an operation only if there is none. If tag 7 is
// staged at index 2, a second call answers 2, builds nothing and ignores the new arguments; index
// 2 then counts as the last made. The tag alone decides, so the one found may be of another class
// than Kind. Without an object the tag is 0, and a new operation is made each time.
template <class Kind, class... Arguments>
int OperationsManager::StageFor(const TaggedEntity* object, const Arguments&... arguments) {
  const int tag = TagOf(object);
  const int known = GetIndex(tag);
  return known == kNone ? Stage(std::make_unique<Kind>(interaction_, arguments...), tag) : lastMade_ = known;
}

void OperationsManager::AllowAdaptiveLift(int index, bool isAllowed) {
  // An index of kNone does nothing here, so callers need not check it first.
  if (Operation* const operation = GetOperation(index)) {
    operation->SetAdaptiveLiftAllowed(isAllowed && BaseOf(interaction_)->GetProfiles().empty());
  }
}

int OperationsManager::CreateBlendRadiusOperation(const std::vector<int>& blends, const double* radius) {
  // Staged without a tag: a second call adds a second operation, and neither can be found by an
  // object.
  return Stage(std::make_unique<BlendRadiusOperation>(interaction_, blends, radius));
}

int OperationsManager::CreateChangeAndEvaluateOperation(const std::vector<EntityChangeDataUnit>& changes) {
  return Stage(std::make_unique<ChangeAndEvaluateOperation>(interaction_, changes));
}

int OperationsManager::CreateChangeConnectorNeutralFactorOperation(const std::vector<int>& connectors,
                                                                   const std::vector<double>& factors) {
  return Stage(std::make_unique<ChangeConnectorNeutralFactorOperation>(interaction_, connectors, factors));
}

// One for each thickness. Bodies without one of their own get the first.
int OperationsManager::CreateChangeSheetMetalThicknessOperation(const std::vector<int>& bodies,
                                                                const std::vector<double>& thicknesses) {
  const double common = thicknesses.empty() ? 0 : thicknesses.front();
  // The group of the common thickness is there from the start, so one operation is staged even
  // when there are no bodies. With bodies 10, 11, 12 and thicknesses 2, 3 the groups become 2 with
  // 10 and 12, and 3 with 11.
  std::vector<std::pair<double, std::vector<int>>> groups = {{common, {}}};
  for (std::size_t i = 0; i < bodies.size(); ++i) {
    const double thickness = i < thicknesses.size() ? thicknesses[i] : common;
    // Compares exactly, without a tolerance: thicknesses that differ in the last digit get
    // operations of their own.
    auto group = std::ranges::find(groups, thickness, &std::pair<double, std::vector<int>>::first);
    // The insertion may move the whole vector, so the iterator has to be taken anew from its
    // result. Inserting at the end keeps the groups in the order in which their thicknesses first
    // appear.
    if (group == groups.end()) group = groups.insert(group, {thickness, {}});
    group->second.push_back(bodies[i]);
  }
  int index = kNone;
  for (const auto& [thickness, ofThickness] : groups) {
    auto operation =
        std::make_unique<OffsetFacesOperation>(interaction_, ofThickness, nullptr, OffsetType::SheetMetalThickness);
    // The value is set before staging, so no operation of this kind enters the stage without its
    // thickness.
    operation->SetNewValue(thickness);
    operation->SetAdaptiveLiftAllowed(false);
    index = Stage(std::move(operation));
  }
  // Of several operations this is the index of the last; the others lie directly before it.
  return index;
}

int OperationsManager::CreateCreateOffsetOperation(const TagGroups& replacedFaces, const TagGroups& baseFaces,
                                                   const std::vector<double>& offsets, CreateOffsetOptions* options) {
  // Unlike StageFor this makes an operation even if the options have one already. Their tag then
  // goes on leading to the earlier one, and the new one is reached by its index.
  return Stage(std::make_unique<CreateOffsetOperation>(interaction_, replacedFaces, baseFaces, offsets, options),
               TagOf(options));
}

int OperationsManager::CreateDragByTransformOperation(int transformType, Reference* reference) {
  // The number is cast as it comes, so the caller has to pass a value of the enumeration.
  const auto type = DragByTransformOperation::TransformType(transformType);
  return Stage(std::make_unique<DragByTransformOperation>(interaction_, type, reference), TagOf(reference));
}

int OperationsManager::CreateDragConicRhoOperation(const std::vector<int>& faces) {
  return Stage(std::make_unique<ConicRhoOperation>(interaction_, faces));
}

// One operation, found by each of its relations.
int OperationsManager::CreateDragEqualRelationsValueOperation(const std::vector<Relation*>& relations) {
  if (relations.empty()) return kNone;
  const int index = Stage(std::make_unique<RelationOperation>(interaction_, relations));
  // The operation was staged without a tag and is now entered under each relation. A relation that
  // already belongs to another operation stays with that one, and a null is passed over.
  for (const Relation* const relation : relations) AddObject(index, TagOf(relation));
  AllowAdaptiveLift(index, true);
  return index;
}

int OperationsManager::CreateDragLinearOperation(const Vec& point, const Vec& direction, const Vec& start) {
  return Stage(std::make_unique<DragLinearOperation>(interaction_, point, direction, start));
}

int OperationsManager::CreateDragPlanarOperation(const Vec& point, const Vec& normal, const Vec& start) {
  return Stage(std::make_unique<DragPlanarOperation>(interaction_, point, normal, start));
}

int OperationsManager::CreateDragRelationOperation(Relation* relation) {
  // The first argument gives the tag, the others go to the constructor. A drag starts from the
  // value the relation has now. Without a relation an operation is still made, with 0 and no tag.
  const int index = StageFor<RelationOperation>(relation, relation, relation ? relation->GetValue() : 0.0);
  // Also reached when the relation was staged before, so this changes the setting of the operation
  // that was kept.
  if (relation) AllowAdaptiveLift(index, true);
  return index;
}

int OperationsManager::CreateDragRotateOperation(const Vec& axisPoint, const Vec& axisDirection) {
  return Stage(std::make_unique<DragRotateOperation>(interaction_, axisPoint, axisDirection));
}

int OperationsManager::CreateDragScaleValueOperation(const std::vector<int>& entities, const Vec& centre) {
  return Stage(std::make_unique<DragScaleValueOperation>(interaction_, entities, centre));
}

int OperationsManager::CreateEditChamfersOperations(const std::vector<std::vector<ChamferDataUnit>>& chains) {
  return Stage(std::make_unique<EditChamfersOperation>(interaction_, chains));
}

int OperationsManager::CreateEditCircularFacePatternOperation(
    CircularPattern* pattern, const std::vector<QOR::EditFacePatternActionType>& actions, Spacing spacing) {
  // The arguments choose the constructor: one list of actions and one spacing for a circular
  // pattern, two of each for a rectangular one.
  return pattern ? StageFor<EditPatternOperation>(pattern, pattern, actions, spacing) : kNone;
}

int OperationsManager::CreateEditRectangularFacePatternOperation(
    RectangularPattern& pattern, const std::vector<QOR::EditFacePatternActionType>& xActions,
    const std::vector<QOR::EditFacePatternActionType>& yActions, Spacing xSpacing, Spacing ySpacing) {
  return StageFor<EditPatternOperation>(&pattern, &pattern, xActions, yActions, xSpacing, ySpacing);
}

int OperationsManager::CreateEditCircularPatternSpacingOperation(CircularPattern* pattern, Spacing spacing) {
  return StageSpacing(pattern, static_cast<int>(SpacingOf::Circular), spacing);
}

int OperationsManager::CreateEditRectangularPatternXSpacingOperation(RectangularPattern* pattern, Spacing spacing) {
  return StageSpacing(pattern, static_cast<int>(SpacingOf::RectangularX), spacing);
}

int OperationsManager::CreateEditRectangularPatternYSpacingOperation(RectangularPattern* pattern, Spacing spacing) {
  return StageSpacing(pattern, static_cast<int>(SpacingOf::RectangularY), spacing);
}

int OperationsManager::StageSpacing(Pattern* pattern, int direction, Spacing spacing) {
  // All directions share the tag of the pattern. If X is staged and Y is asked for, the index of
  // the X operation comes back with its spacing untouched, and a later step in Y is answered with
  // NoOperation. The staged one has to go before the other direction can be edited.
  return pattern ? StageFor<EditPatternSpacingOperation>(pattern, pattern, SpacingOf(direction), spacing) : kNone;
}

int OperationsManager::CreateEditCornersOperation(const std::vector<Corner*>& corners) {
  const int index = Stage(std::make_unique<EditCornersOperation>(interaction_, corners));
  // Each corner leads to the one operation, as with equal relations. An empty list still stages an
  // operation, which no tag finds.
  for (const Corner* const corner : corners) AddObject(index, TagOf(corner));
  return index;
}

int OperationsManager::CreateEditFeaturesOperation(const std::vector<int>& faces) {
  // Shares its class with CreateReplaceOperation, but passes faces alone, without replacements,
  // features or options.
  return Stage(std::make_unique<ReplaceOperation>(interaction_, faces));
}

int OperationsManager::CreateEquivalenceClassOperation(EquivalenceClass* equivalenceClass) {
  return StageFor<EquivalenceClassOperation>(equivalenceClass, equivalenceClass);
}

int OperationsManager::CreateNewRelationOperation(Relation* relation) {
  // Passes no value, unlike the drag of a relation. If that relation is already being dragged, the
  // drag operation is kept and its index answered.
  const int index = StageFor<RelationOperation>(relation, relation);
  if (relation) AllowAdaptiveLift(index, true);
  return index;
}

int OperationsManager::CreateOffsetFacesOperation(const std::vector<int>& faces, OffsetFacesOptions* options,
                                                  int offsetType, bool allowAdaptiveLift) {
  const int index = Stage(std::make_unique<OffsetFacesOperation>(interaction_, faces, options, OffsetType(offsetType)),
                          TagOf(options));
  // Needs the index, so it follows the staging. The caller's wish is only half of the condition:
  // with profiles in the interaction it stays off.
  AllowAdaptiveLift(index, allowAdaptiveLift);
  return index;
}

int OperationsManager::CreatePreviewConfigureOperation(const RefDefPair& seed) {
  return Stage(std::make_unique<PreviewConfigureOperation>(interaction_, seed));
}

int OperationsManager::CreateRadiateFacesOperation(const TagGroups& faces, const Vec& centre, const Dir& direction) {
  return Stage(std::make_unique<RadiateFacesOperation>(interaction_, faces, centre, direction));
}

// Names no relation and enters no tag, so it is found by index, type or class.
int OperationsManager::CreateRelationOperation() { return Stage(std::make_unique<RelationOperation>(interaction_)); }

int OperationsManager::CreateReplaceOperation(const std::vector<int>& faces,
                                              const std::vector<std::pair<int, QORBody>>& replacements,
                                              const std::vector<int>& features, ReplaceOptions* options) {
  return Stage(std::make_unique<ReplaceOperation>(interaction_, faces, replacements, features, options),
               TagOf(options));
}

int OperationsManager::CreateTaperOperation(const std::vector<int>& faces, const TagGroups& edges,
                                            const std::vector<double>& angles, const Vec& direction,
                                            TaperOptions* options) {
  // The options serve twice: the operation receives them, and their tag, if there are any, is what
  // it is found by later.
  return Stage(std::make_unique<TaperOperation>(interaction_, faces, edges, angles, direction, options),
               TagOf(options));
}

}  // namespace VOVERAD019

// What others ask about the staged operations.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "solver/EntityGroup.h"

namespace VOVERAD019 {
namespace {

// Answers questions about the staged operations by putting them to the operations themselves and
// merging the replies. A query walks the whole list, only the operations of one class or type, or
// looks just at the first operation, and then appends the results, takes the first useful one, or
// stops as soon as a yes or no is settled. Output containers are passed from operation to
// operation, and several queries leave what the caller already had in them. The drag scale seeds
// and the tipping faces are worked out on first request and kept in the manager, so the methods
// that read them are not const.
bool HasEntity(const std::vector<RefDefPair>& pairs, int entity) {
  return std::ranges::find(pairs, entity, &RefDefPair::entity) != pairs.end();
}

// A loop names all its edges.
bool Names(const ReferenceBase& reference, int entity) {
  // A reference that claims to be a loop but whose object is not a Loop ends up null here and is
  // compared by its own tag like a plain reference.
  const auto* const loop = reference.IsLoopReference() ? dynamic_cast<Loop*>(reference.GetReferencedObject()) : nullptr;
  if (!loop) return reference.GetEntityTag() == entity;
  return std::ranges::any_of(loop->GetReferences(),
                             [&](const Reference* edge) { return edge->GetEntityTag() == entity; });
}

}  // namespace

// What all operations touch together.

void OperationsManager::GetSeedData(RefDefPairs& seeds) const {
  for (const auto& operation : GetOperations()) operation->GetSeedData(seeds);
}

void OperationsManager::GetSeedCPFs(std::vector<int>& features) const {
  for (const auto& operation : GetOperations()) operation->GetSeedCPFs(features);
}

// Stops at the first operation that returns false, so after a false result the set may hold the
// bodies of the earlier operations only. With nothing staged the answer is true and the set is
// untouched.
bool OperationsManager::GetBodies(std::set<QORBody>& bodies) const {
  return std::ranges::all_of(GetOperations(),
                             [&bodies](const auto& operation) { return operation->GetBodies(bodies); });
}

void OperationsManager::GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) const {
  for (const auto& operation : GetOperations()) operation->GetBlendData(blends, nonBlends);
}

void OperationsManager::GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) const {
  for (const auto& operation : GetOperations()) operation->GetBlendsForRadiusChangeBehaviourControl(blends);
}

void OperationsManager::GetPlatesChangingRadius(std::set<int>& plates) const {
  for (const auto& operation : GetOperations()) operation->GetPlatesChangingRadius(plates);
}

void OperationsManager::GetNonBlendFaces(std::vector<int>& faces) const {
  for (const auto& operation : GetOperations()) operation->GetNonBlendFaces(faces);
}

// Empties the set first, unlike the collectors above, so earlier contents are lost even when
// nothing is staged.
void OperationsManager::GetImpureOperationSeeds(std::set<int>& entities) const {
  entities.clear();
  for (const auto& operation : GetOperations()) operation->GetImpureOperationSeeds(entities);
}

OperationsManager::RefDefPairSet OperationsManager::GetRDPsWithOperationRigidity() const {
  RefDefPairSet pairs;
  for (const auto& operation : GetOperations()) operation->GetRDPsWithOperationRigidity(pairs);
  return pairs;
}

void OperationsManager::GetFixedRDPs(RefDefPairs& pairs) const {
  for (const auto& operation : GetOperations()) operation->GetFixedRDPs(pairs);
}

// Joins the groups in operation order without merging them: one operation with two groups and
// another with one give three entries.
std::vector<OperationsManager::RefDefPairs> OperationsManager::GetAnchors() const {
  std::vector<RefDefPairs> anchors;
  for (const auto& operation : GetOperations()) {
    // Kept in a local so that begin and end below belong to the same list.
    const std::vector<RefDefPairs> own = operation->GetAnchors();
    anchors.insert(anchors.end(), own.begin(), own.end());
  }
  return anchors;
}

// Narrows the fixed pairs to bare entity tags. Pairs with an instance are dropped, because a tag
// alone could not tell which instance is fixed.
void OperationsManager::GetFixedEntities(std::vector<int>& entities) const {
  RefDefPairs pairs;
  GetFixedRDPs(pairs);
  for (const RefDefPair& pair : pairs) {
    if (!pair.instance) entities.push_back(pair.entity);
  }
}

// Each operation adds to the same three lists, and the walk ends at the first one that returns
// false. The lists can then be partly filled.
bool OperationsManager::GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                                           std::vector<std::pair<int, QORBody>>& surfaces) const {
  return std::ranges::all_of(GetOperations(), [&](const auto& operation) {
    return operation->GetReplacementData(rigidFeatures, faces, surfaces);
  });
}

// Tells whether one of the given faces is to be replaced by something flat. It uses whatever
// replacement data was gathered, without looking at the result of the gathering.
bool OperationsManager::FlattensAnyOf(const std::vector<int>& faces) const {
  std::vector<int> features, replaced;
  std::vector<std::pair<int, QORBody>> surfaces;
  GetReplacementData(features, replaced, surfaces);
  for (std::size_t i = 0; i < surfaces.size(); ++i) {
    // The lists run in parallel: surfaces[i] replaces the face replaced[i]. Operations must
    // therefore add to both in step, or the wrong face is tested below.
    const auto& [surface, sheet] = surfaces[i];
    // A sheet body counts as flat by itself, and the geometry class of the surface is then not
    // asked for. Without a sheet, the surface must be a plane.
    const bool isFlat = sheet.IsNotNull() || BXUtils().EntityGetGeometryClass(surface) == EntityClass::Plane;
    if (isFlat && Contains(faces, replaced[i])) return true;
  }
  return false;
}

// The first operation to return a nonzero tag wins and later ones are not asked, so no further
// surfaces are generated. Zero means that no operation supplied one.
int OperationsManager::GenerateReplacementSurfaceForFace(int face) const {
  for (const auto& operation : GetOperations()) {
    if (const int surface = operation->GenerateReplacementSurfaceForFace(face)) return surface;
  }
  return 0;
}

// Ends at the first operation that returns true; those staged after it do not get the call.
bool OperationsManager::Repeat(const RepeatedFace& repeated) const {
  return std::ranges::any_of(GetOperations(), [&](const auto& operation) { return operation->Repeat(repeated); });
}

// The result is the sum of the operations' own counts and not the size of the set, so the two need
// not agree when operations report the same conic.
int OperationsManager::GetChangeableRhoConics(RefDefPairSet& conics) const {
  conics.clear();
  int count = 0;
  for (const auto& operation : GetOperations()) count += operation->GetChangeableRhoConics(conics);
  return count;
}

// The first operation with a nonzero type decides, so the staging order matters when several have
// one.
QOR::StepFaceType OperationsManager::GetStepFaceType() const {
  for (const auto& operation : GetOperations()) {
    if (const QOR::StepFaceType type = operation->GetStepFaceType()) return type;
  }
  return QOR::StepFaceOff;
}

// Returns whether some operation knew the relation; the verdict itself is in status. If the first
// operation does not know it, the second knows it with status 0 and the third with status 5, the
// result is true with status 5.
bool OperationsManager::CheckRelation(Solver& solver, int& status, Relation* relation) const {
  status = 0;
  bool isKnown = false;
  for (const auto& operation : GetOperations()) {
    if (!operation->CheckRelation(solver, status, relation)) continue;
    isKnown = true;
    // A nonzero status ends the search so that a later operation cannot overwrite it. A zero
    // status does not, as another operation may still object.
    if (status) break;
  }
  return isKnown;
}

bool OperationsManager::IsAnyOperationReset() const {
  return std::ranges::any_of(GetOperations(), [](const auto& operation) { return operation->IsReset(); });
}

bool OperationsManager::IsAnyOperationBlendRadiusFlagged() const {
  return std::ranges::any_of(GetOperations(), [](const auto& operation) { return operation->IsBlendRadiusFlagged(); });
}

// Rigid groups.

int OperationsManager::GetRigidGroupRefDefPairs(RefDefPairs& pairs) const {
  // The caller's pairs are kept and only the new ones counted: with 2 pairs on entry and 5 on
  // return, the result is 3.
  const std::size_t before = pairs.size();
  for (const auto& operation : GetOperations()) {
    if (!operation->GetRigidGroup()) continue;
    const RefDefPairs members = operation->GetRigidGroup()->GetRefDefPairList();
    pairs.insert(pairs.end(), members.begin(), members.end());
  }
  return static_cast<int>(pairs.size() - before);
}

// Going through a set merges pairs that belong to the rigid groups of more than one operation.
OperationsManager::RefDefPairSet OperationsManager::GetRigidGroupRDPSet() const {
  RefDefPairs pairs;
  GetRigidGroupRefDefPairs(pairs);
  return {pairs.begin(), pairs.end()};
}

// An entity shares a set with itself exactly when it has one, so the pair test doubles as a
// membership test.
bool OperationsManager::IsInBodyLevelSet(int entity) const { return AreInSameBodyLevelSet(entity, entity); }

// Both entities must be in the same set of the same operation's group; sets of different
// operations are not compared. An entity without a set matches nothing, so two such entities do
// not count as being together.
bool OperationsManager::AreInSameBodyLevelSet(int a, int b) const {
  return std::ranges::any_of(GetOperations(), [&](const auto& operation) {
    const EntityGroup* const group = operation->GetRigidGroup();
    const Set* const set = group ? group->GetBodyLevelSetForEnt(a) : nullptr;
    return set && set == group->GetBodyLevelSetForEnt(b);
  });
}

// Unlike the single rigid groups above, each group stays a list of its own. The result is the
// number of lists added, not of pairs.
int OperationsManager::GetRelationOperationMultipleRigidGroupRDPArray(std::vector<RefDefPairs>& groups) const {
  const std::size_t before = groups.size();
  for (const auto& operation : GetOperations()) {
    for (const EntityGroup* const group : operation->GetMultipleRigidGroups()) {
      groups.push_back(group->GetRefDefPairList());
    }
  }
  return static_cast<int>(groups.size() - before);
}

// Seeds of one kind.

int OperationsManager::AppendSeeds(QOR::OperationType type, RefDefPairs& seeds) const {
  // The size on entry is taken off at the end, so the result counts only the seeds added by
  // operations of this type.
  const std::size_t before = seeds.size();
  for (Operation* const operation : GetOperations(type)) operation->GetSeedData(seeds);
  return static_cast<int>(seeds.size() - before);
}

// Collects the seeds afresh on each call and compares the entity alone, whatever instance the pair
// carries.
bool OperationsManager::IsSeed(QOR::OperationType type, int entity) const {
  RefDefPairs seeds;
  AppendSeeds(type, seeds);
  return HasEntity(seeds, entity);
}

// Clearing first makes the returned count equal to the size of the list. The next two methods work
// the same way.
int OperationsManager::GetOffsetFacesSeedData(RefDefPairs& seeds) const {
  seeds.clear();
  return AppendSeeds(QOR::OperationTypeDragOffsetFaces, seeds);
}

int OperationsManager::GetShellThicknessSeedData(RefDefPairs& seeds) const {
  seeds.clear();
  return AppendSeeds(QOR::OperationTypeDragShellThickness, seeds);
}

int OperationsManager::GetDragConicRhoSeedData(RefDefPairs& seeds) const {
  seeds.clear();
  return AppendSeeds(QOR::OperationTypeDragConicRho, seeds);
}

// Each face group becomes one list of pairs without an instance, so {1, 2} and {3} add two lists.
// An empty face group still adds an empty list, which keeps the count in line with the groups.
int OperationsManager::GetRadiateSeedData(std::vector<RefDefPairs>& groups) const {
  const std::size_t before = groups.size();
  for (const RadiateFacesOperation* const operation : GetOperationsOf<RadiateFacesOperation>()) {
    for (const std::vector<int>& faces : operation->GetFaceGroups()) {
      RefDefPairs& group = groups.emplace_back();
      for (const int face : faces) group.push_back({face, nullptr});
    }
  }
  return static_cast<int>(groups.size() - before);
}

// Replaces the caller's set and returns its size, so duplicates count once. The seeds are gathered
// on the first call only; afterwards the kept set is returned as it is, until dragScaleSeeds_ is
// emptied.
int OperationsManager::GetDragScaleValueSeedData(RefDefPairSet& seeds) {
  if (!dragScaleSeeds_) {
    RefDefPairs scaled;
    AppendSeeds(QOR::OperationTypeDragScaleValue, scaled);
    dragScaleSeeds_.emplace(scaled.begin(), scaled.end());
  }
  seeds = *dragScaleSeeds_;
  return static_cast<int>(seeds.size());
}

bool OperationsManager::IsOffsetFacesSeed(int entity) const {
  return IsSeed(QOR::OperationTypeDragOffsetFaces, entity);
}
bool OperationsManager::IsShellThicknessSeed(int entity) const {
  return IsSeed(QOR::OperationTypeDragShellThickness, entity);
}
bool OperationsManager::IsRadiateSeed(int entity) const { return IsSeed(QOR::OperationTypeDragRadiateValues, entity); }
bool OperationsManager::IsDragScaleValueSeed(int entity) {
  RefDefPairSet seeds;
  GetDragScaleValueSeedData(seeds);
  // The set is searched from end to end because its key is the whole pair, while the question is
  // about the entity under whatever instance.
  return std::ranges::find(seeds, entity, &RefDefPair::entity) != seeds.end();
}

// Objects being made or changed.

OperationsManager::Relations OperationsManager::GetRelationsAdded() const {
  // Starts from the relations being changed, so the result holds both these and the newly made
  // ones, each once.
  Relations relations = GetRelationsToChange();
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    if (operation->GetNewRelation()) relations.insert(operation->GetNewRelation());
  }
  return relations;
}

// A relation operation that lists no relations stands for all of them. One such operation is
// enough, and without relation operations the answer is false.
bool OperationsManager::IsUpdateOfAll() const {
  return std::ranges::any_of(GetOperationsOf<RelationOperation>(),
                             [](const auto* operation) { return operation->GetRelations().empty(); });
}

// Resolves the empty list that stands for everything: in that case the interaction's full set of
// relations is returned instead of those named by the operations.
OperationsManager::Relations OperationsManager::GetRelationsMeant() const {
  if (!IsUpdateOfAll()) return GetRelationsAdded();
  const std::vector<Relation*> all = BaseOf(interaction_)->GetRelations();
  return {all.begin(), all.end()};
}

OperationsManager::Relations OperationsManager::GetRelationsToChange() const {
  Relations relations;
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    for (const auto& [relation, value] : operation->GetRelationsAndValues()) relations.insert(relation);
  }
  return relations;
}

std::set<EquivalenceClass*, TaggedEntityPtrLessThan> OperationsManager::GetEquivalenceClasses() const {
  std::set<EquivalenceClass*, TaggedEntityPtrLessThan> classes;
  for (const EquivalenceClassOperation* const operation : GetOperationsOf<EquivalenceClassOperation>()) {
    if (operation->GetEquivalenceClass()) classes.insert(operation->GetEquivalenceClass());
  }
  return classes;
}

// Takes only new relations, leaving out those whose value is merely changed. Both lists are
// overwritten, and the result is their combined size.
int OperationsManager::GetObjectsBeingAdded(std::vector<Relation*>& relations,
                                            std::vector<EquivalenceClass*>& classes) const {
  Relations added;
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    if (operation->GetNewRelation()) added.insert(operation->GetNewRelation());
  }
  const auto addedClasses = GetEquivalenceClasses();
  relations.assign(added.begin(), added.end());
  classes.assign(addedClasses.begin(), addedClasses.end());
  return static_cast<int>(relations.size() + classes.size());
}

// Appends relations first, then equivalence classes, then at most one pattern. Relations are not
// merged, so one that two operations share appears twice.
void OperationsManager::GetOperationObjects(std::vector<TaggedEntity*>& objects) const {
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    const std::vector<Relation*> relations = operation->GetRelations();
    objects.insert(objects.end(), relations.begin(), relations.end());
  }
  const auto classes = GetEquivalenceClasses();
  objects.insert(objects.end(), classes.begin(), classes.end());
  // Only the first operation is looked at for a pattern. With nothing staged the cast yields null
  // and no pattern is added.
  const auto* const spacing = dynamic_cast<EditPatternSpacingOperation*>(GetFirstOperation());  // or of places
  if (spacing) objects.push_back(spacing->GetPattern());
}

// Adds to the seeds without clearing them: first what the relation operations give, then all
// references of each equivalence class. A class shared by several operations contributes once,
// since the classes come as a set.
void OperationsManager::GetRelationAndEquivalenceClassSeeds(RefDefPairs& seeds) const {
  for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
    operation->GetRelationSeeds(seeds);
  }
  for (const EquivalenceClass* const members : GetEquivalenceClasses()) {
    const RefDefPairs references = members->GetAllReferences();
    seeds.insert(seeds.end(), references.begin(), references.end());
  }
}

bool OperationsManager::IsRelationBeingChanged(const Relation* relation) const {
  return std::ranges::any_of(GetOperationsOf<RelationOperation>(),
                             [&](const auto* operation) { return operation->HasRelation(relation); });
}

bool OperationsManager::IsRelationOrEquivalenceClassBeingAdded(const TaggedEntity* object) const {
  // Needed because an operation that makes no new relation or class reports null, which would
  // otherwise compare equal to a null object.
  if (!object) return false;
  return std::ranges::any_of(GetOperationsOf<RelationOperation>(),
                             [&](const auto* operation) { return operation->GetNewRelation() == object; }) ||
         std::ranges::any_of(GetOperationsOf<EquivalenceClassOperation>(),
                             [&](const auto* operation) { return operation->GetEquivalenceClass() == object; });
}

bool OperationsManager::IsObjectOfOperation(int entity) const {
  RefDefPairs seeds;
  GetRelationAndEquivalenceClassSeeds(seeds);
  return HasEntity(seeds, entity);
}

// Looks for the object first among the relations and their values, then as the pattern of a first
// operation that edits spacing. A null object asks for the value of the first operation itself.
// The result must be checked, since 0 is also returned on failure.
double OperationsManager::GetNewValueOfObject(const TaggedEntity* object, QOR::ResultType& result) const {
  result = QOR::ResultTypeSuccess;
  if (object) {
    for (const RelationOperation* const operation : GetOperationsOf<RelationOperation>()) {
      for (const auto& [relation, value] : operation->GetRelationsAndValues()) {
        if (relation == object) return value;
      }
    }
  }
  const auto* const spacing = dynamic_cast<EditPatternSpacingOperation*>(GetFirstOperation());
  double value = 0;
  // Only an object that was given and is not the edited pattern ends up as not found; a null
  // object and the pattern itself both read the first operation's value.
  if (object && !(spacing && spacing->GetPattern() == object)) {
    result = QOR::ResultTypeNotFound;
  } else {
    result = GetFirstOperation() ? GetFirstOperation()->GetNewValue(value) : QOR::ResultTypeFailed;
  }
  return value;
}

// Single kinds.

const OperationsManager::RefDefPairSet& OperationsManager::GetAdaptiveLiftPotentialTippingFaces() {
  // Filled once and then reused. The empty set is put in place before the loop, so finding no
  // faces is remembered too. Callers get a reference to the kept set, which must not be used after
  // tippingFaces_ is emptied.
  if (!tippingFaces_) {
    tippingFaces_.emplace();
    for (const auto& operation : GetOperations()) {
      const RefDefPairSet& faces = operation->GetAdaptiveLiftPotentialTippingFaces();
      tippingFaces_->insert(faces.begin(), faces.end());
    }
  }
  return *tippingFaces_;
}

void OperationsManager::GetConnectorNeutralFactors(std::vector<std::pair<int, double>>& factors) const {
  for (const auto* const operation : GetOperationsOf<ChangeConnectorNeutralFactorOperation>()) {
    // Both iterators must come from the same list, so this relies on GetNeutralFactors returning a
    // reference and not a copy.
    factors.insert(factors.end(), operation->GetNeutralFactors().begin(), operation->GetNeutralFactors().end());
  }
}

void OperationsManager::GetEditedCorners(std::set<Corner*, TaggedEntityPtrLessThan>& corners) const {
  for (const EditCornersOperation* const operation : GetOperationsOf<EditCornersOperation>()) {
    corners.insert(operation->GetCorners().begin(), operation->GetCorners().end());
  }
}

bool OperationsManager::IsEntityBeingChanged(int entity) const {
  return std::ranges::any_of(GetOperationsOf<ChangeAndEvaluateOperation>(),
                             [&](const auto* operation) { return operation->IsEntityBeingChanged(entity); });
}

// The first thickness change whose bodies include the entity's parent body decides. Later ones are
// not tried, even if that operation cannot give its value.
bool OperationsManager::IsEntityBeingChangedInThickness(int entity, double& thickness) const {
  for (Operation* const operation : GetOperations(QOR::OperationTypeChangeSheetMetalThickness)) {
    std::set<QORBody> bodies;
    operation->GetBodies(bodies);
    // GetNewValue returns a result code, so the negation turns zero into true.
    if (bodies.contains(BaseOf(interaction_)->EntityGetParentBody(entity))) return !operation->GetNewValue(thickness);
  }
  return false;
}

bool OperationsManager::IsEntityBeingEditedAsBlend(int entity) const {
  return std::ranges::any_of(GetOperationsOf<BlendRadiusOperation>(), [entity](const BlendRadiusOperation* operation) {
    return operation->IsEntityBeingEditedAsBlend(entity);
  });
}

// Being a chamfer seed is not enough: chamfer editing must also be the first operation.
bool OperationsManager::IsEntityBeingEditedAsChamfer(int entity) const {
  return GetFirstOperationType() == QOR::OperationTypeEditChamfers && IsSeed(QOR::OperationTypeEditChamfers, entity);
}

// Offsets count only when the list starts with one, and then all of them are returned. An offset,
// a radius change and another offset give two; a radius change followed by an offset gives none.
std::vector<OffsetFacesOperation*> OperationsManager::GetStagedOffsets() const {
  const bool isFirst = As<OffsetFacesOperation>(GetFirstOperation()) != nullptr;
  return isFirst ? GetOperationsOf<OffsetFacesOperation>() : std::vector<OffsetFacesOperation*>();
}

bool OperationsManager::HasOffsetData(int face) const {
  return std::ranges::any_of(GetStagedOffsets(), [face](const auto* offset) { return offset->HasOffsetData(face); });
}

bool OperationsManager::MovesLayer(int face) const {
  return std::ranges::any_of(GetStagedOffsets(), [face](const auto* offset) { return offset->MovesLayer(face); });
}

bool OperationsManager::EditsListedFaces() const {
  Operation* const first = GetFirstOperation();
  return As<OffsetFacesOperation>(first) || As<EditPatternSpacingOperation>(first) || As<EditPatternOperation>(first);
}

// hasActions may be null. It is written only for a pattern edit and keeps its value for a spacing
// edit or when no pattern is edited, so callers should initialise it.
Pattern* OperationsManager::GetEditedPattern(bool* hasActions) const {
  if (const auto* const edit = As<EditPatternOperation>(GetFirstOperation())) {
    if (hasActions) *hasActions = edit->HasActions();
    return edit->GetPattern();
  }
  const auto* const spacing = As<EditPatternSpacingOperation>(GetFirstOperation());
  return spacing ? spacing->GetPattern() : nullptr;
}

// Also through the pattern of patterns that it is linked by.
bool OperationsManager::IsFacePatternSpacingBeingEdited(Pattern* pattern) const {
  // Finds the operation by the object's tag; if there is none, or it is of another class, the cast
  // gives null and the object is not being edited.
  const auto isEdited = [&](const TaggedEntity* object) {
    return dynamic_cast<EditPatternSpacingOperation*>(GetOperationByQORObjectTag(object->GetTag())) != nullptr;
  };
  if (isEdited(pattern)) return true;
  // Climbs to each parent structure and checks all its members, so an edit of a sibling pattern
  // under the same parent counts as well.
  for (const StructureObject* const parent : pattern->GetStructureObjectParents()) {
    for (const std::vector<Object*>& members : parent->GetStructureMembers()) {
      for (const Object* const member : members) {
        // Member lists can have empty places, which are skipped.
        if (member && isEdited(member)) return true;
      }
    }
  }
  return false;
}

// The blend test comes first, so the relations are searched only for faces that are blends.
bool OperationsManager::IsBlendInChangedOffsetRelation(int face) const {
  return BaseOf(interaction_)->Model()->EntityIsBlend(face) && IsEntityInRelationBeingChanged(face);
}

// Despite the general name, only offset relations are considered. Relations come from those being
// changed, and a loop reference matches through each of its edges.
bool OperationsManager::IsEntityInRelationBeingChanged(int entity) const {
  return std::ranges::any_of(GetRelationsToChange(), [&](const Relation* relation) {
    if (!relation || relation->GetRelationType() != QOR::RelationTypeOffset) return false;
    return std::ranges::any_of(relation->GetReferences(),
                               [&](const ReferenceBase* reference) { return Names(*reference, entity); });
  });
}

// The type is written only when the first operation is a linear, planar or rotating drag;
// otherwise the caller's value stays.
bool OperationsManager::GetPositionalDragType(QOR::OperationType& type) const {
  const QOR::OperationType first = GetFirstOperationType();
  const bool isPositional = first == QOR::OperationTypeDragLinear || first == QOR::OperationTypeDragPlanar ||
                            first == QOR::OperationTypeDragRotate;
  if (isPositional) type = first;
  return isPositional;
}

void OperationsManager::CalculateDominantPlateSides(ConfigureManagerBase& manager) const {
  for (OffsetFacesOperation* const operation : GetOperationsOf<OffsetFacesOperation>()) {
    // Offset operations also carry sheet metal thickness changes, so the class alone does not tell
    // them apart and the type is checked too.
    if (operation->GetType() == QOR::OperationTypeChangeSheetMetalThickness) {
      operation->CalculateDominantPlateSides(manager);
    }
  }
}

// Without a replace operation neither set is touched, so the caller cannot tell that case from a
// replacement without surface parameters.
void OperationsManager::GetReplaceSurfaceParameters(std::set<int>& allSurfaces, std::set<int>& surfaces) const {
  auto* const replace = As<ReplaceOperation>(GetOperation(QOR::OperationTypeReplace));
  if (!replace) return;
  replace->GetSurfacesOfAllInputParameters(allSurfaces);
  replace->GetSurfaceInputParameters(surfaces);
}

void OperationsManager::SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface) const {
  auto* const replace = As<ReplaceOperation>(GetOperation(QOR::OperationTypeReplace));
  if (replace) replace->SetExtendedReplacementSurfaceData(oldSurface, extendingSurface);
}

QOR::ResultType OperationsManager::IsSymmetricShellThicknessDrag(bool& isSymmetric) const {
  if (GetFirstOperationType() != QOR::OperationTypeDragShellThickness) return QOR::ResultTypeFailed;
  // The cast is used unchecked, which rests on shell thickness drags being OffsetFacesOperation
  // objects. The type test above must stay ahead of it.
  isSymmetric = As<OffsetFacesOperation>(GetFirstOperation())->GetOffsetType() ==
                OffsetFacesOperation::OffsetType::SymmetricShellThickness;
  return QOR::ResultTypeSuccess;
}

// Tells an empty stage apart from a wrong kind of operation by its result. If GetOperation finds
// no planar drag, the first operation is tried, and fails unless it is one.
QOR::ResultType OperationsManager::GetPlanarDragPlaneNormals(Vec& normal1, Vec& normal2) const {
  if (Count() == 0) return QOR::ResultTypeNoOperation;
  Operation* const only = GetOperation(QOR::OperationTypeDragPlanar);
  const auto* const planar = As<DragPlanarOperation>(only ? only : GetFirstOperation());
  return planar ? planar->GetConstructionPlaneNormals(normal1, normal2) : QOR::ResultTypeFailed;
}

// The first staged offset that lists the face gives the value; if none does, a first operation on
// conic rhos is tried. Not found is reported together with 0, so the result has to be read before
// the value.
double OperationsManager::GetNewValueOfFace(int face, QOR::ResultType& result) const {
  using OffsetType = OffsetFacesOperation::OffsetType;
  result = QOR::ResultTypeSuccess;
  for (const OffsetFacesOperation* const offset : GetStagedOffsets()) {
    if (!Contains(offset->GetEntities(), face)) continue;
    double value = 0;
    // The operation's result code is passed on as it is, while the value below is still computed
    // and returned.
    result = offset->GetNewValue(value);
    // The host reads thicknesses, the operation keeps their change.
    if (offset->GetOffsetType() == OffsetType::ShellThickness) return value + offset->GetFaceOffsetThickness(face);
    // The change counts twice here, once for each side: a thickness of 2 with a change of 0.5
    // gives 3, where the plain shell thickness above gives 2.5.
    if (offset->GetOffsetType() == OffsetType::SymmetricShellThickness) {
      return 2 * value + offset->GetFaceOffsetThickness(face);
    }
    return value;
  }
  if (const auto* const conic = As<ConicRhoOperation>(GetFirstOperation())) {
    const auto found = std::ranges::find(conic->GetConics(), face);
    const std::size_t index = found - conic->GetConics().begin();
    // Conics and rhos run in parallel. With conics {11, 12} and rhos {0.4, 0.6}, face 12 gives
    // 0.6, while face 13 gets index 2 and is turned away by this check.
    if (index < conic->GetRhos().size()) return conic->GetRhos()[index];
  }
  result = QOR::ResultTypeNotFound;
  return 0;
}

// Entities of offsets are added to the caller's list, but blends and conics replace its contents.
// These cases exclude each other in practice only through the class of the first operation.
void OperationsManager::GetOperationEntities(std::vector<int>& entities) const {
  Operation* const first = GetFirstOperation();
  for (const OffsetFacesOperation* const offset : GetStagedOffsets()) Append(entities, offset->GetEntities());
  if (const auto* const blend = As<BlendRadiusOperation>(first)) entities = blend->GetBlends();
  if (const auto* const conic = As<ConicRhoOperation>(first)) entities = conic->GetConics();
}

// Values of the first operation.

QOR::ResultType OperationsManager::GetDirection(Vec& direction) const {
  // With nothing staged, this and the next three queries fail and leave the output argument as it
  // was.
  return GetFirstOperation() ? GetFirstOperation()->GetDirection(direction) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::GetNewDragPosition(Vec& position) const {
  return GetFirstOperation() ? GetFirstOperation()->GetNewDragPosition(position) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::GetOperationPosition(Vec& position) const {
  return GetFirstOperation() ? GetFirstOperation()->GetPosition(position) : QOR::ResultTypeFailed;
}

QOR::ResultType OperationsManager::GetStartPosition(Vec& position) const {
  return GetFirstOperation() ? GetFirstOperation()->GetStartPosition(position) : QOR::ResultTypeFailed;
}

// Only the first operation is considered, and it must be a scale drag; one staged further down is
// not found.
QOR::ResultType OperationsManager::GetDragScaleValue(double& scale) const {
  const auto* const first = As<DragScaleValueOperation>(GetFirstOperation());
  return first ? first->GetNewValue(scale) : QOR::ResultTypeFailed;
}

// Looks the operation up by type, unlike the queries above, so the transform drag is not required
// to be first by this method.
QOR::ResultType OperationsManager::GetNewDragTransform(KernelMatrix& transform) const {
  const Operation* const only = GetOperation(QOR::OperationTypeDragByTransform);
  return only ? only->GetNewDragTransform(transform) : QOR::ResultTypeFailed;
}

}  // namespace VOVERAD019

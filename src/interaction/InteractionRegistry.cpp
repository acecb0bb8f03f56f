#include <algorithm>
#include <limits>
#include <ranges>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureOptions.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/InteractionState.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/CoplaxisPlane.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/ThreeDSketch.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {
namespace {

// As a rule objects are entered in the order in which they are made.
template <class T>
auto Find(const SharedList<T*>& objects, const TaggedEntity* object) {
  const auto found = objects.PartitionPoint([object](const T* other) { return CreatedBefore()(other, object); });
  return found != objects.end() && *found == object ? found : std::ranges::find(objects, object);
}

// Calls with the list that holds objects of this kind; some kinds have none.
template <class Visit>
void WithListOf(const TaggedEntity& object, InteractionState& state, Visit visit) {
  switch (object.GetType()) {
    case QOR::ObjectTypeInstance:
      return visit(state.instances);
    case QOR::ObjectTypeRelation:
      return visit(state.relations);
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
      return visit(state.patterns);
    case QOR::ObjectTypeSection:
      return visit(state.sections);
    case QOR::ObjectTypeVirtualVertex:
      return visit(state.virtualVertices);
    case QOR::ObjectTypeRule:
      return visit(static_cast<const Rule&>(object).IsLate() ? state.lateRules : state.rules);
    case QOR::ObjectTypeFoundData:
      return visit(state.foundData);
    case QOR::ObjectTypeFoundDataMember:
      return visit(state.foundDataMembers);
    case QOR::ObjectTypeCoordinateSystem:
      return visit(state.coordinateSystems);
    case QOR::ObjectTypeEquivalenceClass:
      return visit(state.equivalenceClasses);
    case QOR::ObjectTypeCoplaxisPlane:
      return visit(state.coplaxisPlanes);
    case QOR::ObjectTypePart:
      return visit(state.parts);
    case QOR::ObjectTypeBendConstruction:
      return visit(state.bendConstructions);
    case QOR::ObjectTypePlateConstruction:
      return visit(state.plateConstructions);
    case QOR::ObjectTypeProfile:
      return visit(state.profiles);
    case QOR::ObjectTypeThreeDSketch:
      return visit(state.threeDSketches);
    case QOR::ObjectTypeContourFlange:
      return visit(state.contourFlanges);
    case QOR::ObjectTypeCorner:
      return visit(state.corners);
    case QOR::ObjectTypeWrapCut:
      return visit(state.wrapCuts);
    case QOR::ObjectTypeMirror:
      return visit(state.mirrors);
    case QOR::ObjectTypeControlPoint:
      return visit(state.controlPoints);
    case QOR::ObjectTypeInterpolationPoint:
      return visit(state.interpolationPoints);
    case QOR::ObjectTypeCentrePoint:
      return visit(state.centrePoints);
    case QOR::ObjectTypeCoincidentPoint:
      return visit(state.coincidentPoints);
    case QOR::ObjectTypeDimension:
      return visit(state.dimensions);
    case QOR::ObjectTypeLoop:
      return visit(state.loops);
    default:
      return;
  }
}

// The test attribute that tells of a kind; null for most.
const char* PresenceAttribute(QOR::ObjectType type) {
  switch (type) {
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
      return "ModelHasPatterns";
    case QOR::ObjectTypeProfile:
      return "ModelHasProfiles";
    case QOR::ObjectTypeMirror:
      return "ModelHasMirrors";
    case QOR::ObjectTypeThreeDSketch:
      return "ModelHas3DSketch";
    default:
      return nullptr;
  }
}

template <class Key>
Key KeyOf(const ReferenceBase& reference) {
  return {static_cast<typename Key::first_type>(reference.GetReferencedObject()), reference.GetInstance()};
}

template <class T>
int CountOf(const SharedList<Pattern*>& patterns) {
  return static_cast<int>(std::count_if(patterns.begin(), patterns.end(),
                                        [](const Pattern* pattern) { return dynamic_cast<const T*>(pattern); }));
}

}  // namespace

SharedList<Instance*> InteractionBase::GetInstances() const { return state_->instances; }
SharedList<Relation*> InteractionBase::GetRelations() const { return state_->relations; }
SharedList<Pattern*> InteractionBase::GetPatterns() const { return state_->patterns; }
SharedList<Section*> InteractionBase::GetSections() const { return state_->sections; }
SharedList<VirtualVertex*> InteractionBase::GetVirtualVertices() const { return state_->virtualVertices; }
SharedList<Rule*> InteractionBase::GetRules() const { return state_->rules; }
SharedList<Rule*> InteractionBase::GetLateRules() const { return state_->lateRules; }
SharedList<FoundData*> InteractionBase::GetFoundData() const { return state_->foundData; }
SharedList<FoundDataMember*> InteractionBase::GetFoundDataMembers() const { return state_->foundDataMembers; }
SharedList<CoordinateSystem*> InteractionBase::GetCoordinateSystems() const { return state_->coordinateSystems; }
SharedList<Object*> InteractionBase::GetCallbackCreatedObjects() const { return state_->callbackCreated; }
SharedList<EquivalenceClass*> InteractionBase::GetEquivalenceClasses() const { return state_->equivalenceClasses; }
SharedList<CoplaxisPlane*> InteractionBase::GetCoplaxisPlanes() const { return state_->coplaxisPlanes; }
SharedList<Part*> InteractionBase::GetParts() const { return state_->parts; }
SharedList<BendConstruction*> InteractionBase::GetBendConstructions() const { return state_->bendConstructions; }
SharedList<PlateConstruction*> InteractionBase::GetPlateConstructions() const { return state_->plateConstructions; }
SharedList<Profile*> InteractionBase::GetProfiles() const { return state_->profiles; }
SharedList<ThreeDSketch*> InteractionBase::GetThreeDSketches() const { return state_->threeDSketches; }
SharedList<ContourFlange*> InteractionBase::GetContourFlanges() const { return state_->contourFlanges; }
SharedList<Corner*> InteractionBase::GetCorners() const { return state_->corners; }
SharedList<WrapCut*> InteractionBase::GetWrapCuts() const { return state_->wrapCuts; }
SharedList<Mirror*> InteractionBase::GetMirrors() const { return state_->mirrors; }
SharedList<ControlPoint*> InteractionBase::GetControlPoints() const { return state_->controlPoints; }
SharedList<CentrePoint*> InteractionBase::GetCentrePoints() const { return state_->centrePoints; }
SharedList<CoincidentPoint*> InteractionBase::GetCoincidentPoints() const { return state_->coincidentPoints; }
SharedList<Loop*> InteractionBase::GetLoops() const { return state_->loops; }

void Interaction::AddObject(TaggedEntity* object) {
  WithListOf(*object, *state_,
             [&]<class T>(InteractionState::List<T>& list) { Change(list).push_back(static_cast<T*>(object)); });

  if (object->GetType() == QOR::ObjectTypeReference) {
    auto* const reference = static_cast<Reference*>(object);
    AddToReferenceMap(reference->GetEntityTag(), reference->GetInstance(), reference);
  } else if (object->GetType() == QOR::ObjectTypeEquivalenceClassReference) {
    auto* const reference = static_cast<EquivalenceClassReference*>(object);
    const std::pair entry(KeyOf<std::pair<EquivalenceClass*, Instance*>>(*reference), reference);
    if (std::ranges::count(state_->equivalenceClassReferences.EqualRange(entry.first), entry) == 0) {
      Change(state_->equivalenceClassReferences).Add(entry);
    }
  } else if (object->GetType() == QOR::ObjectTypeLoopReference) {
    auto* const reference = static_cast<LoopReference*>(object);
    Change(state_->loopReferences).AddOnce({KeyOf<std::pair<Loop*, Instance*>>(*reference), reference});
  }

  const char* const attribute = PresenceAttribute(object->GetType());
  if (attribute && GetTag() && !QOR::StaticData::GetCollectTestAttributeData2DMode()) {
    InsertTestAttribute(attribute, true);
  }
}

void Interaction::RemoveObject(TaggedEntity* object) {
  const auto removeFrom = [&]<class T>(InteractionState::List<T>& list) {
    if (const auto found = Find(list, object); found != list.end()) Change(list).erase(found);
  };
  WithListOf(*object, *state_, removeFrom);

  switch (object->GetType()) {
    case QOR::ObjectTypeReference: {
      auto* const reference = static_cast<Reference*>(object);
      selectionManager_->ForgetReference(reference);
      RemoveFromReferenceMap(reference->GetEntityTag(), reference->GetInstance(), reference);
      geometricFindOptions_->RemoveReference(reference);
      configureOptions_->RemovePrinciplePlane(reference);
      break;
    }
    case QOR::ObjectTypeEquivalenceClassReference: {
      const auto key = KeyOf<std::pair<EquivalenceClass*, Instance*>>(*static_cast<ReferenceBase*>(object));
      const auto present = state_->equivalenceClassReferences.EqualRange(key);
      const auto found = std::ranges::find_if(present, [&](const auto& entry) { return entry.second == object; });
      if (found != present.end()) Change(state_->equivalenceClassReferences).erase(found);
      break;
    }
    case QOR::ObjectTypeLoopReference:
      Change(state_->loopReferences).Remove(KeyOf<std::pair<Loop*, Instance*>>(*static_cast<ReferenceBase*>(object)));
      break;
    case QOR::ObjectTypeRelation:
      relationFinder_->ForgetRelation(static_cast<Relation*>(object));
      break;
    case QOR::ObjectTypeVirtualVertex:
      relationFinder_->ForgetVirtualVertex(static_cast<VirtualVertex*>(object));
      break;
    case QOR::ObjectTypeFoundRelationshipInformation:
      Change(state_->foundRelationshipInformation) = nullptr;
      break;
    default:
      break;
  }

  RemoveRigidObjectGroupsOfObject(object);  // the host groups objects of any kind
  while (Find(state_->callbackCreated, object) != state_->callbackCreated.end()) removeFrom(state_->callbackCreated);
  nonPersistentObjects_->RemoveObject(object);
  removeFrom(state_->optionsObjects);
}

void InteractionBase::DestroyAll(const std::vector<TaggedEntity*>& objects) {
  if (objects.empty()) return;
  // Objects destroy others: only the outermost batch deletes the application items.
  const bool isOutermost = !isDeferringDeletions_;
  isDeferringDeletions_ = true;
  std::vector<int> tags;
  for (const TaggedEntity* const object : objects) tags.push_back(object->GetTag());
  for (std::size_t i = 0; i < objects.size(); ++i) {
    // One before may have taken it along.
    if (!tags[i] || tagManager_->FindTaggedEntityFromTag(tags[i]) == objects[i]) objects[i]->Destroy();
  }
  if (!isOutermost) return;
  isDeferringDeletions_ = false;
  if (!pendingAppitems_.empty()) kernel_->AppitemDestroy(pendingAppitems_);
  pendingAppitems_.clear();
}

void Interaction::DestroyOwnObjects() {
  DestroyFoundRelationshipInformation();  // finders that end later ask for it
  // The newest first, which stand at the ends of all lists.
  const auto destroyAll = [this](auto& list) {
    const std::vector<TaggedEntity*> doomed(list.rbegin(), list.rend());
    list.clear();
    DestroyAll(doomed);
  };
  destroyAll(state_->instances);
  destroyAll(state_->virtualVertices);
  destroyAll(state_->dimensions);
  destroyAll(state_->coordinateSystems);
  destroyAll(state_->equivalenceClasses);
  destroyAll(state_->coplaxisPlanes);
  destroyAll(state_->parts);
  destroyAll(state_->bendConstructions);
  destroyAll(state_->plateConstructions);
  destroyAll(state_->profiles);
  destroyAll(state_->threeDSketches);
  destroyAll(state_->contourFlanges);
  destroyAll(state_->corners);
  destroyAll(state_->wrapCuts);
  destroyAll(state_->mirrors);
  destroyAll(state_->loops);
  // What is left: all that no list above holds, such as references without an instance. Later ones may use earlier
  // ones.
  std::vector<TaggedEntity*> others;
  for (const auto& [tag, object] : std::views::reverse(tagManager_->GetTaggedEntities())) others.push_back(object);
  DestroyAll(others);
}

void Interaction::AddCallbackCreatedObject(Object* object) { Change(state_->callbackCreated).push_back(object); }

void Interaction::DestroyCallbackCreatedObjects() {
  if (state_->callbackCreated.empty()) return;
  const SharedList<Object*> objects = std::exchange(Change(state_->callbackCreated), {});

  const std::set<TaggedEntity*, TaggedEntityPtrLessThan> created(objects.begin(), objects.end());
  std::vector<TaggedEntity*> doomed;  // in one batch, as the records of relations may take some of these along
  for (TaggedEntity* const object : created) {
    if (object->GetType() != QOR::ObjectTypeRelation) continue;
    if (FoundData* const found = static_cast<Relation*>(object)->GetFoundData()) doomed.push_back(found);
  }
  doomed.insert(doomed.end(), created.begin(), created.end());
  DestroyObjects(doomed);
}

void InteractionBase::RegisterOptionsObject(Object* options) { Change(state_->optionsObjects).push_back(options); }

void InteractionBase::RunAfterSolverOperation() {
  const SharedList<Object*> options = state_->optionsObjects;
  for (Object* const object : options) object->AfterSolverOperation();
}

FoundRelationshipInformation* InteractionBase::GetFoundRelationshipInformation() const {
  return state_->foundRelationshipInformation;
}

FoundRelationshipInformation* Interaction::CreateFoundRelationshipInformation() {
  if (!state_->foundRelationshipInformation) {
    ObjectModified(this);
    state_->foundRelationshipInformation = FoundRelationshipInformation::Create(this);
  }
  return state_->foundRelationshipInformation;
}

void Interaction::DestroyFoundRelationshipInformation() {
  if (!state_->foundRelationshipInformation) return;
  std::exchange(Change(state_->foundRelationshipInformation), nullptr)->Destroy();
}

void Interaction::ClearAndDestroyFoundRelationships(bool destroyCreatedObjects) {
  // Classes that the find has merged into others are empty, and were there for its records only.
  std::vector<EquivalenceClass*> merged;
  if (!destroyCreatedObjects) {
    std::ranges::copy_if(GetEquivalenceClasses(), std::back_inserter(merged), [this](EquivalenceClass* shared) {
      const bool isOfFind = nonPersistentObjects_->IsCreated(shared) || nonPersistentObjects_->GetPreFindObject(shared);
      return isOfFind && shared->GetMembers().empty() && !shared->GetHeadReference();
    });
  }
  nonPersistentObjects_->Clear(destroyCreatedObjects);
  DestroyObjects(merged);
  relationshipFinder_->ClearFoundRelationships();
}

void InteractionBase::ClearSelections(QOR::ResultType* result) { selectionManager_->ClearSelections(result); }

TaggedEntity* InteractionBase::FindTaggedEntityById(int id) const { return tagManager_->FindTaggedEntityById(id); }

int InteractionBase::GetNextEntityId() {
  if (lastEntityId_ < std::numeric_limits<int>::max()) return ++lastEntityId_;
  return tagManager_->FindFreeEntityId();
}

void InteractionBase::UpdateNextEntityId(int id, bool makeIdsUnique) {
  if (makeIdsUnique) lastEntityId_ = tagManager_->MakeEntityIdsUnique();
  lastEntityId_ = std::max(lastEntityId_, id);
}

bool Interaction::ObjectIsInOperation(TaggedEntity* object, bool recurse) {
  if (!IsOperationSet()) return false;
  std::vector<TaggedEntity*> edited;
  operationsManager_->GetOperationObjects(edited);
  if (std::ranges::find(edited, object) != edited.end()) return true;
  if (!recurse) return false;

  std::vector<EquivalenceClass*> related;
  if (object->GetType() == QOR::ObjectTypeRelation) {
    related = static_cast<Relation*>(object)->IsBetweenEquivalenceClasses();
  } else if (object->GetType() == QOR::ObjectTypeEquivalenceClass) {
    for (Object* const member : static_cast<EquivalenceClass*>(object)->GetMembers()) {
      if (auto* const inner = dynamic_cast<EquivalenceClass*>(member)) related.push_back(inner);
    }
  }
  return std::ranges::any_of(related, [&](EquivalenceClass* other) { return ObjectIsInOperation(other, true); });
}

void Interaction::DestroyStaleSheetMetalObjects(const std::vector<int>* deletedEntities) {
  const auto isGone = [this](int item) { return !KYMUtils::IsItem(GetInterfaceVersion(), item); };
  std::vector<CoordinateSystem*> systems;
  std::vector<TaggedEntity*> constructions;
  if (deletedEntities) {
    for (const int entity : *deletedEntities) {
      systems.push_back(FindCoordinateSystem(entity));
      if (!isGone(entity)) continue;
      if (BendConstruction* const bend = FindBendConstruction(entity)) {
        constructions.push_back(bend);
      } else if (PlateConstruction* const plate = FindPlateConstruction(entity)) {
        constructions.push_back(plate);
      }
    }
  } else {
    systems = GetCoordinateSystems();
    std::ranges::copy_if(GetBendConstructions(), std::back_inserter(constructions), isGone,
                         &BendConstruction::GetConnector);
    std::ranges::copy_if(GetPlateConstructions(), std::back_inserter(constructions), isGone,
                         &PlateConstruction::GetPlate);
  }
  std::erase_if(systems, [](const CoordinateSystem* system) { return !system || !system->IsStale(); });
  for (CoordinateSystem* const system : systems) system->Unset();
  DestroyObjects(systems);
  DestroyObjects(constructions);
  for (PlateConstruction* const plate : GetPlateConstructions()) plate->DestroyHealPlanesForStaleConnectors();
}

int Interaction::CountCircularPatterns() const { return CountOf<CircularPattern>(GetPatterns()); }
int Interaction::CountRectangularPatterns() const { return CountOf<RectangularPattern>(GetPatterns()); }
int Interaction::CountUserDefinedPatterns() const { return CountOf<UserDefinedPattern>(GetPatterns()); }

}  // namespace VOVERAD019

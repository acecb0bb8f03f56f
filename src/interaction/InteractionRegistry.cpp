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
void WithListOf(const TaggedEntity& object, Visit visit) {
  switch (object.GetType()) {
    case QOR::ObjectTypeInstance:
      return visit(&ObjectLists::instances);
    case QOR::ObjectTypeRelation:
      return visit(&ObjectLists::relations);
    case QOR::ObjectTypeUserDefinedPattern:
    case QOR::ObjectTypeRectangularPattern:
    case QOR::ObjectTypeCircularPattern:
      return visit(&ObjectLists::patterns);
    case QOR::ObjectTypeSection:
      return visit(&ObjectLists::sections);
    case QOR::ObjectTypeVirtualVertex:
      return visit(&ObjectLists::virtualVertices);
    case QOR::ObjectTypeRule:
      return visit(static_cast<const Rule&>(object).IsLate() ? &ObjectLists::lateRules : &ObjectLists::rules);
    case QOR::ObjectTypeFoundData:
      return visit(&ObjectLists::foundData);
    case QOR::ObjectTypeFoundDataMember:
      return visit(&ObjectLists::foundDataMembers);
    case QOR::ObjectTypeCoordinateSystem:
      return visit(&ObjectLists::coordinateSystems);
    case QOR::ObjectTypeEquivalenceClass:
      return visit(&ObjectLists::equivalenceClasses);
    case QOR::ObjectTypeCoplaxisPlane:
      return visit(&ObjectLists::coplaxisPlanes);
    case QOR::ObjectTypePart:
      return visit(&ObjectLists::parts);
    case QOR::ObjectTypeBendConstruction:
      return visit(&ObjectLists::bendConstructions);
    case QOR::ObjectTypePlateConstruction:
      return visit(&ObjectLists::plateConstructions);
    case QOR::ObjectTypeProfile:
      return visit(&ObjectLists::profiles);
    case QOR::ObjectTypeThreeDSketch:
      return visit(&ObjectLists::threeDSketches);
    case QOR::ObjectTypeContourFlange:
      return visit(&ObjectLists::contourFlanges);
    case QOR::ObjectTypeCorner:
      return visit(&ObjectLists::corners);
    case QOR::ObjectTypeWrapCut:
      return visit(&ObjectLists::wrapCuts);
    case QOR::ObjectTypeMirror:
      return visit(&ObjectLists::mirrors);
    case QOR::ObjectTypeControlPoint:
      return visit(&ObjectLists::controlPoints);
    case QOR::ObjectTypeInterpolationPoint:
      return visit(&ObjectLists::interpolationPoints);
    case QOR::ObjectTypeCentrePoint:
      return visit(&ObjectLists::centrePoints);
    case QOR::ObjectTypeCoincidentPoint:
      return visit(&ObjectLists::coincidentPoints);
    case QOR::ObjectTypeDimension:
      return visit(&ObjectLists::dimensions);
    case QOR::ObjectTypeLoop:
      return visit(&ObjectLists::loops);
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

SharedList<Instance*> InteractionBase::GetInstances() const { return state_->objects->instances; }
SharedList<Relation*> InteractionBase::GetRelations() const { return state_->objects->relations; }
SharedList<Pattern*> InteractionBase::GetPatterns() const { return state_->objects->patterns; }
SharedList<Section*> InteractionBase::GetSections() const { return state_->objects->sections; }
SharedList<VirtualVertex*> InteractionBase::GetVirtualVertices() const { return state_->objects->virtualVertices; }
SharedList<Rule*> InteractionBase::GetRules() const { return state_->objects->rules; }
SharedList<Rule*> InteractionBase::GetLateRules() const { return state_->objects->lateRules; }
SharedList<FoundData*> InteractionBase::GetFoundData() const { return state_->objects->foundData; }
SharedList<FoundDataMember*> InteractionBase::GetFoundDataMembers() const { return state_->objects->foundDataMembers; }
SharedList<CoordinateSystem*> InteractionBase::GetCoordinateSystems() const {
  return state_->objects->coordinateSystems;
}
SharedList<Object*> InteractionBase::GetCallbackCreatedObjects() const { return state_->objects->callbackCreated; }
SharedList<EquivalenceClass*> InteractionBase::GetEquivalenceClasses() const {
  return state_->objects->equivalenceClasses;
}
SharedList<CoplaxisPlane*> InteractionBase::GetCoplaxisPlanes() const { return state_->objects->coplaxisPlanes; }
SharedList<Part*> InteractionBase::GetParts() const { return state_->objects->parts; }
SharedList<BendConstruction*> InteractionBase::GetBendConstructions() const {
  return state_->objects->bendConstructions;
}
SharedList<PlateConstruction*> InteractionBase::GetPlateConstructions() const {
  return state_->objects->plateConstructions;
}
SharedList<Profile*> InteractionBase::GetProfiles() const { return state_->objects->profiles; }
SharedList<ThreeDSketch*> InteractionBase::GetThreeDSketches() const { return state_->objects->threeDSketches; }
SharedList<ContourFlange*> InteractionBase::GetContourFlanges() const { return state_->objects->contourFlanges; }
SharedList<Corner*> InteractionBase::GetCorners() const { return state_->objects->corners; }
SharedList<WrapCut*> InteractionBase::GetWrapCuts() const { return state_->objects->wrapCuts; }
SharedList<Mirror*> InteractionBase::GetMirrors() const { return state_->objects->mirrors; }
SharedList<ControlPoint*> InteractionBase::GetControlPoints() const { return state_->objects->controlPoints; }
SharedList<InterpolationPoint*> InteractionBase::GetInterpolationPoints() const {
  return state_->objects->interpolationPoints;
}
SharedList<CentrePoint*> InteractionBase::GetCentrePoints() const { return state_->objects->centrePoints; }
SharedList<CoincidentPoint*> InteractionBase::GetCoincidentPoints() const { return state_->objects->coincidentPoints; }
SharedList<Loop*> InteractionBase::GetLoops() const { return state_->objects->loops; }

void Interaction::AddObject(TaggedEntity* object) {
  WithListOf(*object, [&]<class T>(SharedList<T*> ObjectLists::*list) {
    (Change(state_->objects).*list).push_back(static_cast<T*>(object));
  });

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
  const auto removeFrom = [&]<class T>(SharedList<T*> ObjectLists::*list) {
    const SharedList<T*>& objects = (*state_->objects).*list;
    const auto found = Find(objects, object);
    const bool isThere = found != objects.end();
    if (isThere) (Change(state_->objects).*list).erase(found);
    return isThere;
  };
  WithListOf(*object, [&](auto list) { removeFrom(list); });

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
  while (removeFrom(&ObjectLists::callbackCreated)) continue;
  nonPersistentObjects_->RemoveObject(object);
  removeFrom(&ObjectLists::optionsObjects);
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
  const auto destroyAll = [this](auto list) {
    if (((*state_->objects).*list).empty()) return;
    auto& objects = state_->objects.Edit().*list;
    const std::vector<TaggedEntity*> doomed(objects.rbegin(), objects.rend());
    objects.clear();
    DestroyAll(doomed);
  };
  destroyAll(&ObjectLists::instances);
  destroyAll(&ObjectLists::virtualVertices);
  destroyAll(&ObjectLists::dimensions);
  destroyAll(&ObjectLists::coordinateSystems);
  destroyAll(&ObjectLists::equivalenceClasses);
  destroyAll(&ObjectLists::coplaxisPlanes);
  destroyAll(&ObjectLists::parts);
  destroyAll(&ObjectLists::bendConstructions);
  destroyAll(&ObjectLists::plateConstructions);
  destroyAll(&ObjectLists::profiles);
  destroyAll(&ObjectLists::threeDSketches);
  destroyAll(&ObjectLists::contourFlanges);
  destroyAll(&ObjectLists::corners);
  destroyAll(&ObjectLists::wrapCuts);
  destroyAll(&ObjectLists::mirrors);
  destroyAll(&ObjectLists::loops);
  // What is left: all that no list above holds, such as references without an instance. Later ones may use earlier
  // ones.
  const TagManager::Objects others = tagManager_->GetTaggedEntities();
  for (const auto& [tag, object] : std::views::reverse(others)) {
    if (tagManager_->FindTaggedEntityFromTag(tag) == object) object->Destroy();
  }
}

void Interaction::AddCallbackCreatedObject(Object* object) {
  Change(state_->objects).callbackCreated.push_back(object);
}

void Interaction::DestroyCallbackCreatedObjects() {
  if (state_->objects->callbackCreated.empty()) return;
  const SharedList<Object*> objects = std::exchange(Change(state_->objects).callbackCreated, {});

  const std::set<TaggedEntity*, TaggedEntityPtrLessThan> created(objects.begin(), objects.end());
  std::vector<TaggedEntity*> doomed;  // in one batch, as the records of relations may take some of these along
  for (TaggedEntity* const object : created) {
    if (object->GetType() != QOR::ObjectTypeRelation) continue;
    if (FoundData* const found = static_cast<Relation*>(object)->GetFoundData()) doomed.push_back(found);
  }
  doomed.insert(doomed.end(), created.begin(), created.end());
  DestroyObjects(doomed);
}

void InteractionBase::RegisterOptionsObject(Object* options) {
  Change(state_->objects).optionsObjects.push_back(options);
}

void InteractionBase::RunAfterSolverOperation() {
  const SharedList<Object*> options = state_->objects->optionsObjects;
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

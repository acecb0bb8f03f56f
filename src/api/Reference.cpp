/*
 * Serves a host's calls on references, which tie a kernel entity or a loop, perhaps within an
 * instance, to the interaction. A typical call opens an EntryScope, turns tags into objects, does
 * its work and hands back tags, with 0 where there is nothing to name. The largest step is the
 * swap to another entity: it makes its checks first, then changes the tag, tells a configure
 * manager if there is one, takes over relations of other references on that entity and may delete
 * the old entity last.
 */
#include "interaction/Reference.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/InputChecks.h"
#include "configure/ConfigureManagerBase.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/SelectionManager.h"
#include "relations/MovedRelation.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "update/UpdateManager.h"

namespace VOVERAD019::Implementation {
namespace {

// Whether one entity can stand for the other: the same line or plane, or the same cylinder.
bool HaveSameGeometry(BXUtils& kernel, int entity, int other) {
  GeometryDefinition a, b;
  const EntityClass geometry = kernel.EntityGetGeometryDefinition(entity, a);
  if (kernel.EntityGetGeometryDefinition(other, b) != geometry) return false;
  switch (geometry) {
    case EntityClass::Line:
      // Either test alone is too weak: crossing lines share a point and parallel lines share a
      // direction, but lines with both coincide.
      return DoLinesIntersect(a.position, a.axis, b.position, b.axis) && AreDirsEqual(a.axis, b.axis);
    case EntityClass::Plane:
      return IsPointOnPlane(b.position, a.position, a.axis) && AreDirsEqual(a.axis, b.axis);
    case EntityClass::Cylinder:
      // The axis tests are those for lines. Coaxial cylinders of radius 5 and 6 pass them and fail
      // on the radius.
      return DoLinesIntersect(a.position, a.axis, b.position, b.axis) && AreDirsEqual(a.axis, b.axis) &&
             IsEqualLinear(a.radius, b.radius);
    default:
      return true;
  }
}

// ReferenceSwapEntity asks this before it moves relations: one that already joins reference to one
// of others would end up with reference at both ends.
bool IsRelatedToAny(const Reference& reference, const std::vector<Reference*>& others) {
  return std::ranges::any_of(reference.GetRelations(), [&](const Relation* relation) {
    const auto isAtEnd = [&](const Reference* other) {
      return std::ranges::count(relation->GetReferences(), other) > 0;
    };
    return std::ranges::any_of(others, isAtEnd);
  });
}

// An entity has one reference in each place where it is seen: those that only relations used end, and these go on about
// the new one.
void TakeOverRelations(InteractionBase& interaction, Reference& reference, std::vector<Reference*> others) {
  // Works on a copy of the list, so the caller's vector keeps its entries. What stays is to be
  // destroyed: references that serve nothing but relations, behave like the new one and are not
  // selected.
  std::erase_if(others, [&](Reference* other) {
    return !other->GetUsersBesideRelations().empty() || !other->GetUsingFeatures().empty() ||
           other->GetBehaviour() != reference.GetBehaviour() ||
           interaction.GetSelectionManager().IsReferenceSelected(other);
  });
  for (Reference* const other : others) {
    for (Relation* const relation : other->GetRelations()) MoveRelation(*relation, other, &reference);
  }
  // Comes after the moves, since a relation left on a destroyed reference would lose its end.
  interaction.DestroyObjects(others);
}

}  // namespace

int CreateReference(EntryHandle& handle, int entity, int instance, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const ConfigureCallbackTimer timer(*entry, InfoCollectorType::CreateReference);
  auto* const placement = entry.Get<Instance>(instance);
  BXUtils& kernel = BaseOf(entry)->GetBXUtils();
  const bool isObject = kernel.AppitemIs(entity);
  // An application item or an invalid tag falls through to the lookup of a Loop with that tag.
  if (!isObject && kernel.EntityIsValid(entity)) {
    Reference* const reference = Reference::Create(entry, entity, placement, &result);
    // One that an edit has made for itself would end with it. From now on it is the host's.
    NonPersistentObjectManager& ofEdit = BaseOf(entry)->GetNonPersistentObjectManager();
    if (reference && ofEdit.IsCreated(reference)) ofEdit.RemoveObject(reference);
    return TagOf(reference);
  }
  auto* const loop = entry.Find<Loop>(entity, ResultTypeFailed, ResultTypeFailed);
  return loop ? TagOf(LoopReference::Create(entry, loop, placement, &result)) : 0;
}

int GetReferences(EntryHandle& handle, Array<int>* tags) {
  const EntryScope entry(handle);
  std::set<Reference*, TaggedEntityPtrLessThan> references;
  if (entry) references = BaseOf(entry)->GetAllReferences();
  ToHost(TagsOf(references), tags);
  return static_cast<int>(references.size());
}

int GetReference(EntryHandle& handle, int entity, int instance, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return 0;
  const std::vector<Reference*> references =
      BaseOf(entry)->FindAllInReferenceMap(entity, entry.Get<Instance>(instance));
  // The answer must be unambiguous. One match gives its tag, two or more are refused, and none
  // gives 0 without a code from here.
  if (references.size() > 1) entry.Refuse(ResultTypeFailed);
  return references.size() == 1 ? TagOf(references.front()) : 0;
}

int ReferenceGetInstance(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ReferenceBase>(reference, ResultTypeFailed);
  return found ? TagOf(found->GetInstance()) : 0;
}

// For a loop reference it answers the loop.
int ReferenceGetEntity(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ReferenceBase>(reference, ResultTypeFailed);
  if (!found) return 0;
  if (found->IsFEVGReference()) {
    const int entity = found->GetEntityTag();
    if (BaseOf(entry)->GetBXUtils().EntityIsValid(entity)) return entity;
    entry.Refuse(ResultTypeFailed);  // the host has deleted it with the kernel
    return 0;
  }
  if (!found->IsLoopReference()) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  const int loop = TagOf(found->GetReferencedObject());
  if (!loop) entry.Refuse(ResultTypeFailed);
  return loop;
}

void ReferenceSetBehaviour(EntryHandle& handle, int reference, ReferenceBehaviour behaviour, ResultType& result) {
  const EntryScope entry(handle, result);
  // Asks for Reference where the getter below takes a ReferenceBase, so a behaviour can be read
  // from loop references too, though it is not set on them here.
  auto* const found = entry.Find<Reference>(reference, ResultTypeFailed);
  if (found && IsNamed(entry, behaviour)) found->SetBehaviour(behaviour);
}

ReferenceBehaviour ReferenceGetBehaviour(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ReferenceBase>(reference, ResultTypeFailed);
  return found ? found->GetBehaviour() : ReferenceBehaviourModelling;
}

void ReferenceGetRules(EntryHandle& handle, int reference, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ReferenceBase>(reference);
  if (!found) return;
  const std::vector<Rule*> rules = found->GetRules();
  ToHost(TagsOf(rules), &tags);
}

int ReferenceListObjects(EntryHandle& handle, int object, Array<int>* tags, ResultType& result) {
  return ObjectGetUsers(handle, object, tags, result);
}

int ReferenceListFeatures(EntryHandle& handle, int reference, Array<int>& tags, ResultType& result) {
  tags.RemoveAll();
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Reference>(reference);
  if (!found) return 0;
  // Features are stored as identifiers, so they are looked up anew in the body that now holds the
  // entity.
  const QORBody body = QORBody::QORBodyOfEntity(found->GetEntityTag());
  for (const int identifier : found->GetUsingFeatures()) {
    std::vector<int> features;
    body.FindFeatures(identifier, *BaseOf(entry)->GetFeatureMultipleBodyParameters(body), features);
    // An identifier must lead to exactly one feature. Of three identifiers where one finds two
    // features, two tags are listed, the answer is 2 and the call is refused with
    // ResultTypeFailed.
    if (features.size() == 1) {
      tags.Add(features.front());
    } else {
      entry.Refuse(ResultTypeFailed);
    }
  }
  return tags.GetSize();
}

void ReferenceSetFeatures(EntryHandle& handle, int reference, const Array<int>& features, ResultType& result) {
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(features);
  auto* const found = entry.Find<Reference>(reference);
  if (!found) return;
  std::vector<int> identifiers;
  for (const int feature : features) {
    // Tags that are not features are skipped without a code: of three tags with one such, two
    // identifiers are stored.
    if (KYMUtils::IsFeature(BaseOf(entry)->GetInterfaceVersion(), feature)) {
      identifiers.push_back(KYMUtils::AskFeatureIdentifier(feature));
    }
  }
  found->SetUsingFeatures(identifiers);
}

void ReferenceSwapEntity(EntryHandle& handle, int reference, int newEntity, bool deleteOld, bool checkGeometry,
                         ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  auto* const found = entry.Find<Reference>(reference);
  if (!found) return;
  BXUtils& kernel = BaseOf(entry)->GetBXUtils();
  const int oldEntity = found->GetEntityTag();
  // Nothing to swap, and deleteOld is not looked at: the entity is still in use.
  if (oldEntity == newEntity) return;
  if (!Reference::CanNameInFile(newEntity) || (checkGeometry && !HaveSameGeometry(kernel, oldEntity, newEntity))) {
    entry.Refuse(ResultTypeFailed);
    return;
  }

  Instance* const instance = found->GetInstance();
  // The new entity must belong to the part that the instance places, or the reference would name
  // an entity outside its own instance.
  if (instance && !(instance->GetQORPart() == QORPart::EntityGetQORPart(entry, newEntity))) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }

  const UpdateManager* const update = BaseOf(entry)->GetUpdateManager();
  ConfigureManagerBase* const configure = update ? update->GetConfigureManager() : nullptr;
  std::vector<Reference*> others;
  // Collected before the tag changes, or found itself could turn up among the references to give
  // way. With a configure manager the list stays empty, and no relation is taken over.
  if (!configure) others = BaseOf(entry)->FindAllInReferenceMap(newEntity, instance);
  if (IsRelatedToAny(*found, others)) {
    entry.Refuse(ResultTypeFailed);
    return;
  }
  // From here on the swap is no longer refused. The tag changes before the notice, so the manager
  // gets found with its new entity and the old tag beside it.
  found->ReplaceEntityTag(newEntity);
  if (configure) configure->NotifyReferenceEntitySwapped(oldEntity, *found);
  TakeOverRelations(*BaseOf(entry), *found, others);
  // Last, because the geometry test reads the old entity and found names it until the tag is
  // replaced.
  if (deleteOld) kernel.EntityDelete(oldEntity);
}

}  // namespace VOVERAD019::Implementation

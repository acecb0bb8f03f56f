// References go on with what became of their entities.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "modelling/ModelChange.h"
#include "relations/EquivalenceClass.h"
#include "relations/MovedRelation.h"
#include "relations/Relation.h"
#include "sheetmetal/Section.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Relations and classes that used the one reference use the other from now on.
void SwapReferenceUsers(Reference& old, Reference* replacement) {
  for (Object* const user : old.GetObjects()) {
    if (user->GetType() == QOR::ObjectTypeRelation) {
      auto* const relation = static_cast<Relation*>(user);
      UpdateManager* const updateManager = BaseOf(relation->GetInteraction())->GetUpdateManager();
      // Asked before the move, after which the relation names the replacement in any case. If a
      // relation joins A and B and A gives way to B, both its ends become B, and the update
      // manager has to hear of that.
      const bool namesBoth = std::ranges::count(relation->GetReferences(), replacement) > 0;
      if (updateManager && namesBoth) updateManager->TellOfMergedEnds(*relation);
      MoveRelation(*relation, &old, replacement);
    } else if (user->GetType() == QOR::ObjectTypeEquivalenceClass) {
      static_cast<EquivalenceClass*>(user)->SwapReference(&old, replacement);
    }
  }
}

}  // namespace

// An anchor reads as empty also when the kernel has not answered, so where that ends a reference it is asked again.
bool ModelChange::CanStand() const {
  // Where the kernel left a question unanswered, the gathered events may be incomplete, so the
  // change is refused.
  if (!answers_.AreAllAnswered()) return false;
  BXUtils& kernel = interaction_.GetBXUtils();
  return std::ranges::all_of(events_, [&](const TrackedEntityMapping& event) {
    // ApplyMerge takes the front of newTags, so a merge into none or into two is refused here,
    // while the references are still untouched.
    if (event.kind == QOR::TrackingDataTypeMerged) return event.newTags.size() == 1;
    if (event.kind != QOR::TrackingDataTypeDeleted || event.references.empty()) return true;
    // This event would destroy its references, so the group that anchors the first of them must
    // really hold nothing.
    return kernel.GroupGetEntities(kernel.AttribGetOwner(event.references.front()->GetAttTag())).empty();
  });
}

void ModelChange::UpdateReferences() {
  for (const TrackedEntityMapping& event : events_) ApplyToReferences(event);
  // Doomed references are collected while the events are applied and destroyed together
  // afterwards, since a later event may point to the same one.
  interaction_.DestroyObjects(doomed_);
  const UpdateManager* const updateManager = interaction_.GetUpdateManager();
  if (!updateManager || !updateManager->IsStarted()) interaction_.DestroyStaleSheetMetalObjects();
}

// What hangs on the faces of an edit in one call. The others do that themselves, once for each step.
void ModelChange::BringObjectsAlong() {
  const UpdateManager* const updateManager = interaction_.GetUpdateManager();
  const bool isStep = interaction_.IsOperationSet() || (updateManager && updateManager->IsStarted());
  if (!IsOutermost() || isStep) return;
  interaction_.BringGeometryToItsMembers();
  CutSectionsAnew();
}

void ModelChange::CutSectionsAnew() {
  if (interaction_.GetSections().empty()) return;
  std::set<QORBody> bodies;
  // Deleted entities are left out, as they no longer lie in a body that could be cut.
  for (const auto& entities : {changes_.created, changes_.modified}) {
    for (const int entity : entities) bodies.insert(QORBody::QORBodyOfEntity(entity));
  }
  std::vector<QORPart> parts;
  for (const QORBody& body : bodies) parts.emplace_back(&interaction_, body, false);
  for (Section* const section : interaction_.GetSections()) {
    for (Instance* const instance : section->GetCutInstances()) {
      if (std::ranges::count(parts, instance->GetQORPart())) section->GenerateSectionGeometry(instance);
    }
  }
}

void ModelChange::ApplyToReferences(const TrackedEntityMapping& event) {
  switch (event.kind) {
    case QOR::TrackingDataTypeDeleted:
      doomed_.insert(event.references.begin(), event.references.end());
      break;
    case QOR::TrackingDataTypeMerged:
      ApplyMerge(event);
      break;
    case QOR::TrackingDataTypeCreated:
      DeleteCopiedReferenceGroups(event.newTags);
      break;
    case QOR::TrackingDataTypeSplit:
      // The old entity lives on beside the piece, so the reference stays and only its group is
      // brought up to date.
      for (Reference* const reference : event.references) reference->UpdateGroupEntity();
      break;
    case QOR::TrackingDataTypeReplaced:
      ApplyReplace(event);
      break;
    default:
      break;
  }
}

void ModelChange::ApplyMerge(const TrackedEntityMapping& event) {
  const int survivor = event.newTags.front();
  for (Reference* const reference : event.references) {
    // With {15, 12} merged to {12}, a reference on 15 moves and one on 12 is left alone. Moved as
    // well, it could find itself as the known reference and be doomed.
    if (reference->GetEntityTag() != survivor) MoveReference(*reference, survivor);
  }
}

void ModelChange::ApplyReplace(const TrackedEntityMapping& event) {
  for (Reference* const reference : event.references) {
    // Take a reference on 30. While 30 is valid, the reference stays there, and copies of its
    // group on the new entities are removed. If 30 is gone, a single new entity 41 takes the
    // reference over, but with 41 and 42, or with none, there is no clear successor and it is
    // doomed.
    if (interaction_.GetBXUtils().EntityIsValid(reference->GetEntityTag())) {
      reference->UpdateGroupEntity();
      DeleteCopiedReferenceGroups(event.newTags);
    } else if (event.newTags.size() == 1) {
      MoveReference(*reference, event.newTags.front());
    } else {
      doomed_.insert(reference);
    }
  }
}

// An entity has one reference in each place where it is seen. That takes over who used the others.
void ModelChange::MoveReference(Reference& reference, int entity) {
  std::vector<Reference*> known = interaction_.FindAllInReferenceMap(entity, reference.GetInstance());
  // Doomed references can still be in the map until UpdateReferences destroys them. Users handed
  // to one of them would be left with a reference about to go.
  std::erase_if(known, [this](Reference* other) { return doomed_.contains(other); });
  if (known.empty()) {
    reference.ReplaceEntityTag(entity);
  } else {
    // The place is taken: if A on 15 moves to 12, where B already stands in the same instance, the
    // users of A go to B and A is doomed.
    SwapReferenceUsers(reference, known.front());
    doomed_.insert(&reference);
  }
}

// A copied entity brings copies of the groups that anchor references. The references have their own.
void ModelChange::DeleteCopiedReferenceGroups(const std::vector<int>& entities) {
  BXUtils& kernel = interaction_.GetBXUtils();
  for (const int entity : entities) {
    for (const int group : kernel.EntityGetGroupsWithAttdef(entity, interaction_.GetReferenceAttDefTag())) {
      const Reference* const reference = Reference::GetReferenceFromGroup(&interaction_, group);
      // A group is the reference's own only if the attribute of the reference sits on that very
      // group. A copy leads to no reference or to one anchored elsewhere, and is deleted. Deleting
      // the own group would take the anchor from a living reference.
      if (!reference || kernel.AttribGetOwner(reference->GetAttTag()) != group) kernel.EntityDelete(group);
    }
  }
}

}  // namespace VOVERAD019

/*
 * Turns groups of mirrored entities into relations that keep them mirrored. CreateMirrorRelations
 * first looks for rigid relations that already hold the groups, and if there are some it only
 * gathers them and the symmetric relations between them. Otherwise it computes two lines for each
 * group, makes a rigid relation of lines and entities, and ties the lines of linked groups about
 * their plane. The lines must be the first two references of a rigid relation, because they are
 * reached by number.
 */
#include "relations/finder/MirrorRelations.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

MirrorRelations::Made MirrorRelations::CreateMirrorRelations() {
  Made made;
  bool isAllFound = false;
  std::vector<Relation*> rigid = FindRigidRelations(isAllFound);
  made.objects.assign(rigid.begin(), rigid.end());
  // Groups without links were met before.
  if (isAllFound || (rigid.empty() && groups_.links.empty())) return made;

  std::vector<Object*> created;
  std::vector<Lines> lines;
  if (!rigid.empty()) {
    const std::vector<Object*> symmetric = FindSymmetricRelations(rigid);
    made.objects.insert(made.objects.end(), symmetric.begin(), symmetric.end());
  } else if (!ComputeMirrorConstructionLines(lines)) {
    made.result = QOR::ResultTypeFailed;
  } else {
    for (std::size_t i = 0; i < groups_.groups.size(); ++i) {
      // A failed group stays in rigid as null, so the sizes differ below: three groups with one
      // failure give 2 against 3. No symmetric relations are then made, as they would reach
      // through the null, but the two rigid ones are still returned and recorded.
      rigid.push_back(CreateMirrorRigidRelation(groups_.groups[i], lines[i]));
      if (rigid.back()) created.push_back(rigid.back());
    }
    made.objects = created;
    if (created.size() != rigid.size()) {
      made.result = QOR::ResultTypeFailed;
    } else {
      CreateSymmetricRelations(rigid, made, created);
    }
  }
  NonPersistentObjectManager& objects = BaseOf(finder_.GetInteraction())->GetNonPersistentObjectManager();
  for (Object* const object : created) objects.AddCreatedObject(object);
  for (Object* const object : made.objects) objects.SetFoundLevel(object, 0);
  return made;
}

// Those from before the find, up to the first group that has none. What this find has made itself is complete.
std::vector<Relation*> MirrorRelations::FindRigidRelations(bool& isAllFound) const {
  Interaction* const interaction = finder_.GetInteraction();
  const NonPersistentObjectManager& objects = BaseOf(interaction)->GetNonPersistentObjectManager();
  std::vector<Relation*> rigid;
  for (const GeometricFinder::Pairs& group : groups_.groups) {
    const Relation* const first = Relation::FindRigidRelationForGeometricMirror(interaction, {group.front()});
    // The first entity alone tells whether this find made the relation. If so, whole stays null
    // and the loop ends with isAllFound still true.
    isAllFound = first && objects.IsFoundRelation(first);
    Relation* const whole =
        first && !isAllFound ? Relation::FindRigidRelationForGeometricMirror(interaction, group) : nullptr;
    if (!whole) break;
    rigid.push_back(whole);
  }
  return rigid;
}

std::vector<Object*> MirrorRelations::FindSymmetricRelations(const std::vector<Relation*>& rigid) const {
  std::vector<Object*> symmetric;
  for (std::size_t i = 0; i < rigid.size(); ++i) {
    // Three relations give three pairs and, with two lines each, six lookups. Lines are matched by
    // number, as CreateSymmetricRelations ties them.
    for (std::size_t j = i + 1; j < rigid.size(); ++j) {
      for (int line = 0; line < 2; ++line) {
        const auto found = Relation::FindCommonRelations(
            finder_.GetInteraction(),
            {rigid[i]->GetReference(line)->GetRefDefPair(), rigid[j]->GetReference(line)->GetRefDefPair()},
            QOR::RelationTypeSymmetric);
        symmetric.insert(symmetric.end(), found.begin(), found.end());
      }
    }
  }
  return symmetric;
}

// Null when the group cannot be held so. The lines are its first references.
Relation* MirrorRelations::CreateMirrorRigidRelation(const GeometricFinder::Pairs& group, const Lines& lines) {
  Interaction* const interaction = finder_.GetInteraction();
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const QORBody body = QORBody::QORBodyOfEntity(group.front().entity);
  Relation::References references;
  for (const GeometryData& line : lines) {
    const KernelTag entity = kernel.LineCreate(line.GetPosition(), line.GetDirection(), &body);
    if (entity) references.push_back(Reference::Create(interaction, entity, nullptr));
  }
  for (const auto& [entity, instance] : group) {
    references.push_back(Reference::Create(interaction, entity, instance));
  }
  // One reference that could not be made rules out the relation, which would otherwise hold less
  // than the group.
  return std::ranges::count(references, nullptr)
             ? nullptr
             : Relation::Create(interaction, QOR::RelationTypeRigid, references, nullptr);
}

void MirrorRelations::CreateSymmetricRelations(const std::vector<Relation*>& rigid, Made& made,
                                               std::vector<Object*>& created) {
  Interaction* const interaction = finder_.GetInteraction();
  for (const auto& [planePair, links] : groups_.links) {
    Reference* const plane = BaseOf(interaction)->FindInReferenceMap(planePair, false);
    if (!plane) continue;
    // Links name groups by index, so rigid needs a relation for each group, in the same order.
    for (const auto& [first, second] : links) {
      for (int line = 0; line < 2; ++line) {
        const Relation::ReferencesAndSubtypes references = {
            {rigid[first]->GetReference(line), QOR::RelationSubtypeBoundary},
            {rigid[second]->GetReference(line), QOR::RelationSubtypeBoundary},
            {plane, QOR::RelationSubtypeBoundary}};
        const auto [relations, isCreated] =
            Relation::FindOrCreateRelation(interaction, references, QOR::RelationTypeSymmetric, 0);
        // A relation that was there already is returned in made.objects but kept out of created,
        // so it is not recorded as new.
        if (isCreated && !relations.empty()) created.push_back(relations.front());
        made.objects.insert(made.objects.end(), relations.begin(), relations.end());
      }
    }
  }
}

}  // namespace VOVERAD019

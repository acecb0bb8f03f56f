/*
 * Stores the changes of an update by body and entity, and deals them out in portions that one
 * change of the model can take. The map holds the changes and the set holds its keys, so both are
 * written together: an addition enters both, and taking away a body's last change clears both. The
 * two splits only read this store and build their results elsewhere.
 */
#include "update/solved/EntityChangesForUpdate.h"

#include <array>

#include "adaptors/kernel/KernelNumbers.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// What one change of the model cannot handle together, in the order of handling.
enum BodyKind : int { ProfileBody, SketchBody, MeshBody, OtherBody, BodyKindCount };

// The first match decides, so a mesh that has a sketch counts as a sketch body.
BodyKind GetKind(Interaction& interaction, const QORBody& body) {
  if (BaseOf(interaction).GetProfile(body, false)) return ProfileBody;
  if (BaseOf(interaction).GetSketch(body, false)) return SketchBody;
  return body.GetGeometryCategory() == BX::GeomCategory::Mesh ? MeshBody : OtherBody;
}

}  // namespace

void EntityChangesForUpdate::AddOrUpdateEntityChange(const QORBody& body, int entity,
                                                     const GeometryChangeForUpdate& change) {
  changes_[body].insert_or_assign(entity, change);
  bodies_.insert(body);
}

bool EntityChangesForUpdate::RemoveEntityChange(const QORBody& body, int entity) {
  const auto found = changes_.find(body);
  if (found == changes_.end() || !found->second.erase(entity)) return false;
  // An empty list left behind would keep IsEmpty() false and GetBodies() naming a body without
  // changes.
  if (found->second.empty()) {
    changes_.erase(found);
    bodies_.erase(body);
  }
  return true;
}

void EntityChangesForUpdate::ReplaceAllChangesForBody(const EntityChangesForUpdate& other, const QORBody& body) {
  const Changes* const changes = other.GetBodyChanges(body);
  if (!changes) return;
  // This replaces and does not merge: a change held here for an entity that the other store lacks
  // is dropped.
  changes_[body] = *changes;
  bodies_.insert(body);
}

const EntityChangesForUpdate::Changes* EntityChangesForUpdate::GetBodyChanges(const QORBody& body) const {
  const auto found = changes_.find(body);
  return found == changes_.end() ? nullptr : &found->second;
}

int EntityChangesForUpdate::BodyNumChanges(const QORBody& body) const {
  const Changes* const changes = GetBodyChanges(body);
  return changes ? static_cast<int>(changes->size()) : 0;
}

bool EntityChangesForUpdate::EntityHasAChange(const QORBody& body, int entity, GeometryChangeForUpdate* change) const {
  const Changes* const changes = GetBodyChanges(body);
  // Without a list the iterator belongs to no map, so the pointer has to be tested before the
  // iterator is compared.
  const auto found = changes ? changes->find(entity) : Changes::const_iterator();
  if (!changes || found == changes->end()) return false;
  if (change) *change = found->second;
  return true;
}

std::vector<EntityChangesForUpdate::Group> EntityChangesForUpdate::SplitBodyEntityChangesInCompatibleGroups(
    Interaction& interaction, const std::set<QORBody>& editedBodies) const {
  std::set<QORBody> bodies = bodies_;
  bodies.insert(editedBodies.begin(), editedBodies.end());
  std::map<int, std::array<Group, BodyKindCount>> byPartition;
  for (const QORBody& body : bodies) {
    // With a sketch and two plain bodies in partition 3 and a mesh in partition 5, three groups
    // result: the sketch, the two plain bodies, the mesh.
    Group& group = byPartition[body.GetPartition()][GetKind(interaction, body)];
    group.bodies.insert(body);
    if (const Changes* const changes = GetBodyChanges(body)) group.changes.insert(changes->begin(), changes->end());
  }
  std::vector<Group> groups;
  for (auto& [partition, kinds] : byPartition) {
    for (Group& group : kinds) {
      // The array has a slot for each kind, used or not. A body that is only edited still makes a
      // group, with no changes in it.
      if (!group.bodies.empty()) groups.push_back(std::move(group));
    }
  }
  return groups;
}

// A body goes over whole, to one side or the other. What the targets already hold for other bodies
// stays.
void EntityChangesForUpdate::SplitWirebodyEntityChangesAndFaceChanges(Interaction& interaction,
                                                                      EntityChangesForUpdate& wires,
                                                                      EntityChangesForUpdate& faces) const {
  for (const auto& [body, changes] : changes_) {
    (BaseOf(interaction).GetSketch(body, false) ? wires : faces).ReplaceAllChangesForBody(*this, body);
  }
}

}  // namespace VOVERAD019

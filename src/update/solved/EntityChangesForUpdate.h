#pragma once

#include <map>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

class Interaction;

// The changes of one update, by the body that owns each entity. An entity has at most one.
class EntityChangesForUpdate {
 public:
  using Changes = std::map<int, GeometryChangeForUpdate>;

  void AddOrUpdateEntityChange(const QORBody& body, int entity, const GeometryChangeForUpdate& change);
  bool RemoveEntityChange(const QORBody& body, int entity);                                 // false when there is none
  void ReplaceAllChangesForBody(const EntityChangesForUpdate& other, const QORBody& body);  // unless it has none there

  const Changes* GetBodyChanges(const QORBody& body) const;  // null without
  int BodyNumChanges(const QORBody& body) const;
  bool BodyHasChanges(const QORBody& body) const { return BodyNumChanges(body) > 0; }
  bool EntityHasAChange(const QORBody& body, int entity, GeometryChangeForUpdate* change = nullptr) const;
  const std::set<QORBody>& GetBodies() const { return bodies_; }
  bool IsEmpty() const { return changes_.empty(); }

  // Bodies that one change of the model can handle, with all their changes. Those that the operations edit count too.
  struct Group {
    std::set<QORBody> bodies;
    Changes changes;
  };
  std::vector<Group> SplitBodyEntityChangesInCompatibleGroups(Interaction& interaction,
                                                              const std::set<QORBody>& editedBodies) const;
  void SplitWirebodyEntityChangesAndFaceChanges(Interaction& interaction, EntityChangesForUpdate& wires,
                                                EntityChangesForUpdate& faces) const;

 private:
  std::map<QORBody, Changes> changes_;
  std::set<QORBody> bodies_;
};

}  // namespace VOVERAD019

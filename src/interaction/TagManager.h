#pragma once

#include <set>
#include <utility>
#include <vector>

#include "interaction/base/SharedList.h"
#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class Rule;
class VirtualVertex;

// Finds the objects of one interaction by their tags, and among all interactions of the process the one that the host
// names. It rolls with the objects: an undone deletion is found again under the same tag.
class TagManager : public RollableEntity {
 public:
  using Objects = SharedOrder<std::pair<int, TaggedEntity*>, std::less<>, KeyOfEntry>;  // by tag

  explicit TagManager(Interaction* interaction);
  ~TagManager() override;

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  void AddTaggedEntity(TaggedEntity* object);
  bool RemoveTaggedEntity(int tag);
  void ChangeId(const TaggedEntity& object, int id);  // before the object has it

  // Look-ups answer null for an unknown tag and for an object of another kind.
  TaggedEntity* FindTaggedEntityFromTag(int tag) const;
  Instance* FindInstanceFromTag(int tag) const;
  Reference* FindReferenceFromTag(int tag) const;
  Relation* FindRelationFromTag(int tag) const;
  MappingData* FindMappingDataFromTag(int tag) const;
  VirtualVertex* FindVirtualVertexFromTag(int tag) const;

  TaggedEntity* FindTaggedEntityById(int id) const;  // of several the one with the lowest tag

  // These walk all objects.
  bool ContainsTaggedEntity(const Entity* object) const;
  // Gives objects that repeat an id a new one; answers the highest id.
  int MakeEntityIdsUnique();
  int FindFreeEntityId() const;  // the lowest, for when the highest number is taken

  Objects GetTaggedEntities() const { return objects_; }
  int GetNumTaggedEnts() const { return static_cast<int>(objects_.size()); }

  // Tells the searches for copies apart. Their numbers start at 0, and an undo gives none out again.
  int UseNextCloneSearchNumber() { return cloneSearches_++; }

  // All interactions that a host has made.
  static void AddThisUnitInteraction(Interaction* interaction);
  static bool RemoveThisUnitInteraction(Interaction* interaction);
  // Trusts nothing: null for any number that is not the tag of a living interaction.
  static Interaction* FindInteractionFromTag(int tag);
  static Interaction* FindThisUnitInteraction(int tag);  // without the kernel, also when that does not answer
  static int GetThisUnitInteractionCount();
  static void DeleteThisUnitInteractions();
  static void ClearThisUnitInteractions();  // forgets them, alive as they are

 private:
  template <class T>
  T* Find(int tag, QOR::ObjectType type) const;

  Interaction* interaction_;  // null in an undo copy
  Objects objects_;
  mutable std::set<std::pair<int, int>> ids_;  // each with a tag; empty until somebody asks for one
  int cloneSearches_ = 0;
};

}  // namespace VOVERAD019

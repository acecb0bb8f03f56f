#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "interaction/base/Orderings.h"
#include "interaction/base/RollableEntity.h"
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

class CoplaxisPlane;
class EquivalenceClass;
class Interaction;
class Object;
class ReferenceBase;
class Relation;
class RollbackState;
class SnapshotXMLIO;
class TaggedEntity;
class VirtualVertex;

// What a find has made and changed, as long as nobody has decided to keep it: the objects it created, the level at
// which it found them, and copies of those it may have changed.
class NonPersistentObjectManager {
 public:
  using Objects = SharedOrder<TaggedEntity*, TaggedEntityPtrLessThan>;
  using FoundLevels = SharedOrder<std::pair<TaggedEntity*, int>, TaggedEntityPtrLessThan, KeyOfEntry>;
  // Undo shares the copies: they are replaced, and never changed.
  using Copies = SharedOrder<std::pair<RollableEntity*, std::shared_ptr<RollableEntity>>, CreatedBefore, KeyOfEntry>;

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }

  void AddCreatedObject(TaggedEntity* object);
  void AddFoundObject(TaggedEntity* object, int foundLevel);
  void SetFoundLevel(TaggedEntity* object, int foundLevel);
  void ClearFoundLevels();
  FoundLevels GetFoundLevels() const { return foundLevels_; }
  bool IsFound(const TaggedEntity* object) const;
  bool IsCreated(const TaggedEntity* object) const;
  bool IsFoundRelation(const Relation* relation) const;
  bool IsFoundEquivalenceClass(const EquivalenceClass* equivalenceClass) const;
  bool IsFoundCoplaxisPlane(const CoplaxisPlane* plane) const;
  bool IsFoundVirtualVertex(const VirtualVertex* vertex) const;
  bool IsCreatedRelation(const Relation* relation) const;
  bool IsCreatedEquivalenceClass(const EquivalenceClass* equivalenceClass) const;
  bool IsCreatedCoplaxisPlane(const CoplaxisPlane* plane) const;
  bool IsCreatedVirtualVertex(const VirtualVertex* vertex) const;
  Objects GetCreatedObjects() const { return created_; }
  std::vector<TaggedEntity*> GetCreatedMirrors() const;

  // The state of objects from before the find. [PreFindObjects.cpp, NonPersistentObjectManager.cpp]
  void AddPreFindObject(TaggedEntity* object);
  void AddPreFindObjects();
  bool HasPreFindObjects() const { return !copies_.empty(); }
  RollableEntity* GetPreFindObject(TaggedEntity* object) const;
  void RestorePreFindObjects();
  void ClearPreFindObjects();
  void FollowHost(const RollbackState& changes);  // which are no part of the find: they stay when it is taken back
  EquivalenceClass* FindFoundEquivalenceClassOfType(TaggedEntity* object, EquivalenceClass* equivalenceClass) const;
  const Copies& TestGetPreFindObjectMap() const { return copies_; }

  // Ends the find: what it made is destroyed and what it changed put back, or everything stays.
  void Clear(bool destroyCreatedObjects);
  void RemoveObject(TaggedEntity* object);  // it is being destroyed
  // The reference is being destroyed and may have no copy, although its user has one.
  void RemoveReference(ReferenceBase* reference, Object* user);

  bool Compare(const NonPersistentObjectManager& other, int mode) const;
  bool DoIO(SnapshotXMLIO& io);
  bool DoIOContents(SnapshotXMLIO& io);  // without the element around it

 private:
  bool DoIOFoundObjects(SnapshotXMLIO& io);
  bool DoIOPreFindObjects(SnapshotXMLIO& io);
  // The copy of an object, null until it is read; each class has its own form.
  bool DoIOPreFindCopy(SnapshotXMLIO& io, TaggedEntity* object, RollableReference& copy);
  void NotifyModified();
  void TakeBackHeads();
  void StorePreFindCopy(TaggedEntity* object, RollableReference copy);
  void DropPreFindCopy(TaggedEntity* object);
  template <class T>
  const T* FindCopy(TaggedEntity* object) const;
  template <class T>
  T* ReplaceCopy(TaggedEntity* object);  // by an equal one, which may be changed
  void RemoveFromPreFindObjects(TaggedEntity* object);
  void RemovePreFindObjectUse(TaggedEntity* user, TaggedEntity* used);
  void RemoveCopiedUse(TaggedEntity* user, TaggedEntity* reference);

  Interaction* interaction_ = nullptr;
  FoundLevels foundLevels_;
  Objects created_;  // also what was found and has no copy
  Copies copies_;    // of objects from before the find
  // Each user that the copy of a reference names, with that reference.
  SharedOrder<std::pair<TaggedEntity*, ReferenceBase*>, TaggedEntityPtrLessThan, KeyOfEntry> copiedUses_;
};

}  // namespace VOVERAD019

#pragma once

#include <map>
#include <utility>
#include <vector>

#include "common/CopyOnWrite.h"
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
  using Copies = std::map<RollableEntity*, RollableReference, CreatedBefore>;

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

  // The state of objects from before the find. [PreFindObjects.cpp]
  void AddPreFindObject(TaggedEntity* object);
  void AddPreFindObjects();
  bool HasPreFindObjects() const { return !preFind_->copies.empty(); }
  RollableEntity* GetPreFindObject(TaggedEntity* object) const;
  void RestorePreFindObjects();
  void ClearPreFindObjects();
  void FollowHost(const RollbackState& changes);  // which are no part of the find: they stay when it is taken back
  EquivalenceClass* FindFoundEquivalenceClassOfType(TaggedEntity* object, EquivalenceClass* equivalenceClass) const;
  const Copies& TestGetPreFindObjectMap() const { return preFind_->copies; }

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
  void StorePreFindCopy(TaggedEntity* object, RollableReference copy);
  void DropPreFindCopy(TaggedEntity* object);
  template <class T>
  T* FindCopy(TaggedEntity* object) const;
  void RemoveFromPreFindObjects(TaggedEntity* object);
  void RemovePreFindObjectUse(TaggedEntity* user, TaggedEntity* used);

  struct PreFindObjects {
    PreFindObjects() = default;
    PreFindObjects(const PreFindObjects& other);

    Copies copies;
    std::map<TaggedEntity*, std::vector<ReferenceBase*>, TaggedEntityPtrLessThan> users;  // of copied references
  };

  Interaction* interaction_ = nullptr;
  FoundLevels foundLevels_;
  Objects created_;  // also what was found and has no copy
  CopyOnWrite<PreFindObjects> preFind_;
};

}  // namespace VOVERAD019

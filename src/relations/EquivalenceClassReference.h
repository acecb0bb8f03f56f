#pragma once

#include <vector>

#include "geometry/EntityClass.h"
#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

class CurveDescriptor;
class EquivalenceClass;
struct GeometryDefinition;

// An equivalence class as seen in an instance. It names no entity of its own.
class EquivalenceClassReference : public ReferenceBase {
 public:
  EquivalenceClassReference(Interaction* interaction, EquivalenceClass* equivalenceClass, Instance* instance);
  ~EquivalenceClassReference() override;

  // The one reference of the class in the instance, new or existing. Null for an instance of another part.
  static EquivalenceClassReference* Create(Interaction* interaction, EquivalenceClass* equivalenceClass,
                                           Instance* instance, QOR::ResultType* result, bool* alreadyExisted = nullptr);
  static EquivalenceClassReference* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static RollableReference CreatePreFindCopyFromXML(Interaction* interaction, SnapshotXMLIO& io);  // null: unreadable
  bool DoIOPreFindCopy(Interaction* interaction, SnapshotXMLIO& io);

  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  bool DoIO(SnapshotXMLIO& io) override;

  int GetEntityTag() const override { return 0; }
  QOR::ReferenceBehaviour GetBehaviour() const override;
  RefDefBehaviourPair GetRefDefBehaviourPair() const override;
  RefDefPair GetRefDefPair() const override { return {}; }
  bool GetIsDangling() const override { return false; }
  Object* GetReferencedObject() const override;
  bool IsFEVGReference() const override { return false; }
  bool IsLoopReference() const override { return false; }
  bool IsEquivalenceClassReference() const override { return true; }

  EquivalenceClass* GetEquivalenceClass() const { return class_; }
  EquivalenceClass* GetParentEquivalenceClass() const;                // that has it as a member
  std::vector<RefDefPair> GetAllReferences(bool includeHeads) const;  // of the class, in this instance
  // Where the instance has it.
  EntityClass GetGeometryDefinition(GeometryDefinition& definition, CurveDescriptor* curve = nullptr) const;

 private:
  EquivalenceClass* class_;
};

}  // namespace VOVERAD019

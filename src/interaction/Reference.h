#pragma once

#include <set>

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

class Loop;
class QORBody;
struct AttributeDefinition;
struct TrackedEntityMapping;

// The lasting handle on one face, edge, vertex or free geometry, as seen in an instance. An entity of a body is held by
// a kernel group with an attribute that names this object: the kernel keeps the group right through splits and merges.
class Reference : public ReferenceBase {
 public:
  ~Reference() override;

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void ReassignFrom(const RollableEntity& copy) override;  // keeps entity and attribute
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  void SwapToAlternate() override;
  bool DoIO(SnapshotXMLIO& io) override;

  int GetEntityTag() const override { return entity_; }
  QOR::ReferenceBehaviour GetBehaviour() const override { return behaviour_; }
  RefDefBehaviourPair GetRefDefBehaviourPair() const override;
  RefDefPair GetRefDefPair() const override;
  bool GetIsDangling() const override;
  Object* GetReferencedObject() const override { return nullptr; }
  bool IsFEVGReference() const override { return true; }
  bool IsLoopReference() const override { return false; }
  bool IsEquivalenceClassReference() const override { return false; }

  // Making. [Reference.cpp, ReferenceValidity.cpp]
  // The one reference of the entity in the instance, new or existing; null with a code when refused.
  static Reference* Create(Interaction* interaction, int entity, Instance* instance, QOR::ResultType* result = nullptr,
                           bool* alreadyExisted = nullptr);
  // For thousands, which mostly have none yet. Each step is done for all of them before the next one begins.
  static void CreateAll(Interaction* interaction, const std::vector<RefDefPair>& pairs);
  static bool CanCreateReference(Interaction* interaction, int entity, QOR::ResultType* result = nullptr);
  static bool CanNameInFile(int entity);
  static void DestroyInteractionReferences(Interaction* interaction, int entity);  // and the entity
  static Reference* TestCreateInvalid(int kind, Interaction* interaction, int entity, int otherEntity,
                                      Instance* instance);
  void TestDestroyInvalid(int kind);
  static void InitialiseAttDef(AttributeDefinition& definition);
  void WriteBrentaData();
  void RemoveBrentaData();
  int GetAttTag() const { return attribute_; }
  static constexpr const char* kPointerField = "QORObject";  // of the attribute: this object, the host's interface
  // Null unless a reference of an interaction is there. Bodies can carry the addresses of those that are long gone, or
  // that the undo log alone still holds.
  static Reference* FindByAddress(void* address);
  bool ReadQORPointers(std::vector<void*>& pointers) const;
  bool SetQORPointers(void* hostInterface);

  // Look-ups. [ReferenceLookups.cpp]
  static std::vector<Reference*> FindInteractionReferences(Interaction* interaction, int entity,
                                                           bool onlyFirst = false);
  static bool HasReferenceAttribute(Interaction* interaction, int entity);
  static std::vector<Reference*> FindInteractionReferencesForBody(Interaction* interaction, const QORBody& body);
  static std::vector<Reference*> FindInteractionReferencesForConstructionBodiesOnly(Interaction* interaction,
                                                                                    const QORBody& body);
  static std::vector<int> FindInteractionReferencesGroupsForBody(Interaction* interaction, const QORBody& body);
  static std::vector<int> FindInteractionReferencesGroupsForParentBodyOnly(Interaction* interaction,
                                                                           const QORBody& body);
  static Reference* GetReferenceFromAttribute(Interaction* interaction, int attribute);
  static Reference* GetReferenceFromGroup(Interaction* interaction, int group);
  static bool FindBehaviourForEntity(Interaction* interaction, int entity, QOR::ReferenceBehaviour& behaviour);
  static bool IsOwnedPointEntity(Interaction* interaction, int entity);
  static std::vector<RefDefPair> GetRefDefPairs(const std::vector<Reference*>& references);
  static std::vector<RefDefBehaviourPair> GetRefDefBehaviourPairs(const std::vector<Reference*>& references);
  void SetBehaviour(QOR::ReferenceBehaviour behaviour);  // of all references to the entity
  std::vector<Reference*> FindSameEntityReferences(bool alsoWithoutInstance) const;
  Loop* GetOwningLoop() const;
  bool HasEndData() const;
  std::vector<Relation*> GetEndDataRelations() const;
  Section* DoesReferToSections() const;
  bool IsSectionPlaneReference() const;
  bool IsOwnedGeometryProxy() const;

  // Following the model. [ReferenceTracking.cpp]
  void ReplaceEntityTag(int entity);
  void UpdateGroupEntity();
  bool GetEntityMapping(TrackedEntityMapping& mapping) const;

  // Files. [ReferenceIO.cpp]
  bool DoIODetached(Interaction* interaction, SnapshotXMLIO& io);
  static Reference* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static Reference* CreateDetachedFromXML(Interaction* interaction, SnapshotXMLIO& io);

 private:
  friend class ObjectTester;

  Reference(Interaction* interaction, int entity, Instance* instance, QOR::ReferenceBehaviour behaviour);

  // The two steps of making one: the object, and after it the anchor in the kernel.
  static Reference* GetOrMake(Interaction* interaction, int entity, Instance* instance, QOR::ResultType& result,
                              bool& isNew);
  void Anchor();

  struct EntityInFile;

  bool WriteEntity(SnapshotXMLIO& io) const;
  bool ReadEntity(SnapshotXMLIO& io, QORBody& body, bool& isFreeGeometry);
  bool ReadAndAnchor(SnapshotXMLIO& io);
  bool DoIOInstanceAndBehaviour(Interaction* interaction, SnapshotXMLIO& io);

  void TakeFieldsOf(const Reference& other);
  void MoveAnchor();  // to the body of the entity
  std::vector<int> FindSharingReferenceGroups(int group, int entity, std::set<int>& entities) const;
  bool GetMergeMapping(TrackedEntityMapping& mapping, int survivor, const std::vector<int>& groups,
                       const std::set<int>& named) const;
  bool HasValidAttribute() const;
  bool HasValidGroup() const;

  int entity_;
  QOR::ReferenceBehaviour behaviour_;
  int attribute_ = 0;  // on the group; 0 for geometry that lies on no body
};

}  // namespace VOVERAD019

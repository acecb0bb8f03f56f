#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "common/FlatMap.h"
#include "geometry/Dir.h"
#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/QORPart.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

enum DimSysGType : int;
class CurveDescriptor;
class EquivalenceClassReference;
class FoundDataMember;
class SnapshotXMLIO;
class WrapCut;
struct GeometryDefinition;

// Says that its members share one geometric property: one surface or curve, one plane, one axis. Only identical classes
// hold references; the others hold classes, also as seen in an instance. Members and the classes above know each other.
class EquivalenceClass : public SerializableObject {
 public:
  EquivalenceClass(Interaction* interaction, QOR::EquivalenceClassType type, const std::vector<Object*>& members);
  ~EquivalenceClass() override;

  // Null with a code without members. Whether they belong together is the caller's to see.
  static EquivalenceClass* Create(Interaction* interaction, QOR::EquivalenceClassType type,
                                  const std::vector<Object*>& members, QOR::ResultType& result);
  static EquivalenceClass* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  static RollableReference CreatePreFindCopyFromXML(Interaction* interaction, SnapshotXMLIO& io);  // null: unreadable
  bool DoIOPreFindCopy(Interaction* interaction, SnapshotXMLIO& io);

  bool CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) override;
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void ReassignFrom(const RollableEntity& copy) override;
  // For a copy from before a find: takes on what is different between two later states, and nothing that was found.
  void ChangeAlike(const EquivalenceClass& before, const EquivalenceClass& now);
  void TakeHeadOf(const EquivalenceClass& now) { fields_.head = now.fields_.head; }
  void Destroy() override;  // with the geometry of its head
  int Compare(const TaggedEntity* other, CompareMode mode) override;
  // What uses two classes: by their own comparison, or by their shape, which does not come back to the classes.
  static int CompareUsingObjectArrays(const std::vector<Object*>& a, const std::vector<Object*>& b, CompareMode mode,
                                      bool isStructural);
  static std::string GetDebugLabel(const Object* object);  // for example "IC(id:7)"
  void ForgetObjects(const IsForgotten& isForgotten) override;
  void UseNamedObjects() override;  // the head: members know the class from when they join
  void RemoveReference(ReferenceBase* reference) override;
  bool DoIO(SnapshotXMLIO& io) override;

  QOR::EquivalenceClassType GetClassType() const { return fields_.type; }
  bool IsSameAxisClass() const { return fields_.type == QOR::EquivalenceClassTypeSameAxis; }
  bool IsIdenticalClass() const { return fields_.type == QOR::EquivalenceClassTypeIdentical; }
  Dir GetSameProjectionDirection() const { return fields_.projectionDirection; }
  void SetSameProjectionDirection(const Dir& direction);

  // The record of the find that made it; null for none.
  FoundDataMember* GetFoundDataMember() const { return fields_.foundDataMember; }
  void SetFoundDataMember(FoundDataMember* member);

  // Members, in order. A class that loses its last one leaves the classes above.
  const std::vector<Object*>& GetMembers() const { return fields_.members; }
  int GetMemberCount() const { return static_cast<int>(fields_.members.size()); }
  bool IsEmpty() const { return fields_.members.empty(); }
  Object* GetMember(int index) const;  // null outside the list
  bool HasMember(const Object* object) const;
  bool AddMember(Object* member);     // false for what cannot be one
  bool RemoveMember(Object* member);  // false when it is none
  bool ReplaceMember(Object* old, Object* replacement);
  bool RemoveAllMembers();
  void SetMember(int index, Object* member);  // for readers of files

  // Classes that this one is a member of, with the instance in which they see it; and the objects that use it, which
  // are those classes and references to this one.
  std::vector<std::pair<EquivalenceClass*, Instance*>> GetParents() const;
  const std::vector<Object*>& GetUsingObjects() const { return fields_.users; }
  int GetUsingObjectCount() const { return static_cast<int>(fields_.users.size()); }
  int GetParentCount() const { return GetUsingObjectCount(); }
  int FindParent(const Object* object) const;  // its place among them, or -1
  bool HasParent(const Object* object) const { return FindParent(object) >= 0; }
  std::vector<EquivalenceClassReference*> GetUsingEquivalenceClassReferences() const;
  int GetUsingReferenceCount() const { return static_cast<int>(GetUsingEquivalenceClassReferences().size()); }
  void AddUsingObject(Object* object) override;
  void RemoveUsingObject(Object* object) override;

  // Everything below, each class once, depth first.
  std::vector<Object*> GetAllMembers() const;
  std::vector<Reference*> GetAllMemberReferences(bool includeHeads = false) const;
  std::vector<RefDefPair> GetAllReferences(bool includeHeads = false) const;
  std::vector<EquivalenceClass*> GetAllUsingClasses() const;  // this one and all above

  // What has the property of a member but was not made one.
  void AddRedundantGroup(Object* member, const std::vector<RefDefPair>& pairs);
  void ClearRedundantGroups();
  std::vector<RefDefPair> GetRedundantMembers() const;
  std::vector<RefDefPair> GetRedundantMembersOfReference(Reference* reference) const;  // and itself
  // Of an identical class: the entities with the member that each is, or shares its geometry with.
  std::vector<std::pair<RefDefPair, Reference*>> GetMembersWithReferences() const;
  std::vector<RefDefPair> GetMembersIncludingRedundantForIdenticalECOnly() const;
  std::vector<RefDefPair> GetMembersIncludingRedundantForSameCentreEC() const;
  // The member that stands for a pair: its own reference, or the one that made it redundant. Null when there is none.
  Object* GetTrueMemberForRefDefPair(const RefDefPair& pair) const;

  // The head names the common geometry, which belongs to the class; null until it is made.
  Reference* GetHeadReference() const { return fields_.head; }
  Reference* GetOrMakeHeadReference();
  void DeleteHeadReference();  // with its geometry
  // A curve without a simple shape takes no part in a solve. Afterwards the common one is made anew at the members.
  void UpdateCommonCurve();
  // Brings any common geometry to the members, which an edit has changed without the class.
  void FollowMembers();
  static bool IsBcurveEntityClass(EntityClass kind);  // also conics and offset curves
  // The descriptor tells of what the definition has no place for.
  DimSysGType GetQSNGType() const;  // of the common geometry, to the constraint library
  EntityClass GetGeometryDefinition(GeometryDefinition& definition, CurveDescriptor* curve = nullptr) const;
  RefDefPair GetRepresentativeRefDef() const;  // the first that is not relaxed; null pair for none
  bool GetRepresentativeMember(RefDefPair& pair) const;
  bool HasCircleOrEllipseMember() const;
  QORPart GetPart() const;  // null for a class that lies across instances
  bool IsDangling() const;
  bool IsWrapCutClass(WrapCut** cut = nullptr) const;
  std::vector<WrapCut*> GetWrapCuts() const;  // its own and those of the classes below
  std::vector<Relation*> GetHeadReferenceRelations(std::optional<QOR::RelationType> type = {}) const;

  // Finding classes.
  static EquivalenceClass* RefDefPairGetUsingIdenticalClass(Interaction* interaction, const RefDefPair& pair,
                                                            bool* isHead = nullptr,
                                                            std::vector<RefDefPair>* members = nullptr);
  // The first class of each, once.
  static std::vector<EquivalenceClass*> FindEquivalenceClassesOfRefDefPairs(Interaction* interaction,
                                                                            const std::vector<RefDefPair>& pairs);
  static std::vector<EquivalenceClass*> FindExistingEquivalenceClasses(const std::vector<Object*>& members,
                                                                       QOR::EquivalenceClassType type);

  // Changing shape. What fails may have changed something: the caller rolls back.
  bool Merge(EquivalenceClass* other, QOR::ResultType& result);  // the other one is empty then
  EquivalenceClass* Split(const std::vector<Object*>& members, QOR::ResultType& result);
  bool SwapReference(ReferenceBase* old, ReferenceBase* replacement);

  // What one reference of a relation stands for: a class, when it is the head of one, and the geometry it has in
  // common.
  struct RelationEnd {
    std::optional<QOR::EquivalenceClassType> type;
    EntityClass geometry{};
  };
  static bool IsRelationTypeValidBetweenClasses(QOR::RelationType type, const std::vector<RelationEnd>& ends);

  // For readers of files: classes that were read before one of their members wait for it. False for one that cannot
  // take it.
  static bool JoinWaitingClasses(SnapshotXMLIO& io, Object* member, int classId, int instanceId);

  // Appends what is not.
  bool IsValidAndSatisfied(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types);

 private:
  using Groups = FlatMap<TaggedEntity*, std::vector<RefDefPair>, TaggedEntityPtrLessThan>;
  struct Fields {
    QOR::EquivalenceClassType type{};
    bool isRedundancyKnown = true;
    std::vector<Object*> members;
    std::vector<Object*> users;
    Reference* head = nullptr;
    FoundDataMember* foundDataMember = nullptr;
    Groups redundant;  // by the member that stands for them
    Dir projectionDirection = GetXAxisDir();
  };

  const Reference* GetPlacedReference() const;  // the one that says in which part the class lies; null for none
  bool Link(Object* member);
  void Unlink(Object* member);
  void LeaveUsingObjects();
  void DropGroupsOfOthers();  // redundant ones that stand for no member
  EntityClass Measure(const Reference* head, GeometryDefinition& definition, CurveDescriptor* curve) const;
  void ReplaceCommonGeometry(int geometry);

  // Steps of a merge.
  bool TakeOverParents(EquivalenceClass& other);
  bool TakeOverRelations(EquivalenceClass& other, QOR::ResultType& result);

  // Files.
  class Stored;

  Fields fields_;
};

}  // namespace VOVERAD019

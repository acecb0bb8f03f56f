#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "geometry/Dir.h"
#include "geometry/EntityClass.h"
#include "interaction/base/QORPart.h"
#include "interaction/base/RefDefPair.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

class FoundData;
class FoundDataMember;
class WrapCut;
struct GeometryDefinition;

// Says that its members share one geometric property.
class EquivalenceClass : public SerializableObject {
 public:
  ~EquivalenceClass() override = default;

  static EquivalenceClass* Create(Interaction* interaction, QOR::EquivalenceClassType type,
                                  const std::vector<Object*>& members, QOR::ResultType& result);

  FoundData* GetFoundData() const;  // when a configure found it
  void SetFoundData(FoundData* data);
  FoundDataMember* GetFoundDataMember() const;
  void SetFoundDataMember(FoundDataMember* member);
  QOR::EquivalenceClassType GetClassType() const;
  const std::vector<Object*>& GetMembers() const { return members_; }
  std::vector<Object*> GetAllMembers() const;                                 // with those of member classes
  std::vector<RefDefPair> GetAllReferences(bool includeHeads = false) const;  // likewise
  bool IsIdenticalClass() const;
  bool IsWrapCutClass(WrapCut** cut = nullptr) const;
  // The entities of an identical class, each with the member that it is, or shares its geometry with.
  std::vector<std::pair<RefDefPair, Reference*>> GetMembersWithReferences() const;
  // The identical ones among the centres, likewise.
  std::vector<RefDefPair> GetMembersIncludingRedundantForSameCentreEC() const;
  bool HasCircleOrEllipseMember() const;
  // Also what shares the geometry of a member and was not made one; of an identical class only.
  std::vector<RefDefPair> GetMembersIncludingRedundantForIdenticalECOnly() const;
  bool SwapReference(ReferenceBase* old, ReferenceBase* replacement);
  bool RemoveMember(Object* member);
  // Classes that this one is a member of, with the instance in which they see it.
  std::vector<std::pair<EquivalenceClass*, Instance*>> GetParents() const;
  QORPart GetPart() const;  // null for a class that lies across instances
  bool IsDangling() const;  // it has no part
  // Those classes, and references to it.
  const std::vector<Object*>& GetUsingObjects() const;
  void RemoveUsingObject(Object* object);
  // The geometry that the members share, and the member that shows it.
  EntityClass GetGeometryDefinition(GeometryDefinition& definition) const;
  RefDefPair GetRepresentativeRefDef() const;
  Dir GetSameProjectionDirection() const;
  Reference* GetHeadReference() const;  // names the common geometry; may be null
  // The member that stands for a pair: its own reference, or the one that made it redundant. Null when there is none.
  Object* GetTrueMemberForRefDefPair(const RefDefPair& pair) const;

  // What one reference of a relation stands for: a class, when it is the head of one, and the geometry it has in
  // common.
  struct RelationEnd {
    std::optional<QOR::EquivalenceClassType> type;
    EntityClass geometry{};
  };
  static bool IsRelationTypeValidBetweenClasses(QOR::RelationType type, const std::vector<RelationEnd>& ends);

  // Appends what is not.
  bool IsValidAndSatisfied(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types);

 protected:
  using SerializableObject::SerializableObject;

 private:
  std::vector<Object*> members_;
};

}  // namespace VOVERAD019

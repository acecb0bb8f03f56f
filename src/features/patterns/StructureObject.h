#pragma once

#include <cstddef>
#include <deque>
#include <set>
#include <utility>

#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct EditedBehaviour;

// Whose spacing changes in an edit: the level of a behaviour.
inline constexpr int kNoSpacing = -1, kSpacingOfMembers = 1, kOwnSpacing = 2;

// A structure of the design: a pattern or a mirror. Its members stand in occurrences and are references or, where
// structures nest, structures. Each member knows the structure: a reference as its user, a structure as its parent.
class StructureObject : public SerializableObject {
 public:
  // An object that is missing is null, an occurrence that is missing is empty.
  using Occurrences = std::vector<std::vector<Object*>>;
  enum class MemberObjectType : int { References, Structures, Mixed };  // mixed in mirrors
  // How it may change while the model is edited, and at which level.
  using Behaviour = std::pair<QOR::StructureObjectBehaviourType, int>;

  ~StructureObject() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  void ForgetObjects(const IsForgotten& isForgotten) override;

  // Appends the references below it, level by level down each member, and with the planes of mirrors when asked.
  virtual void AppendLeafReferences(std::vector<Reference*>& references, bool withPlanes) const;
  virtual void GetAllDirectMembers(std::vector<Object*>& members, bool withPlanes) const = 0;  // replaces
  virtual bool IsPersistent() const = 0;                                                       // not made by a find

  const Occurrences& GetStructureMembers() const { return fields_.occurrences; }
  MemberObjectType GetMemberObjectType() const { return fields_.memberType; }
  void SetMemberObjectType(MemberObjectType type) { fields_.memberType = type; }  // for makers: not undone
  // As the host has said, unless a running edit lets it change in another way.
  Behaviour GetStructureObjectBehaviour() const;
  void SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourType type, int level);
  void SetBehaviourInEdit(QOR::StructureObjectBehaviourType type, int level);  // until the edit ends

  // The structures that hold this one, once for each time they were added.
  const std::vector<StructureObject*>& GetStructureObjectParents() const { return fields_.parents; }
  void AddUsingObject(Object* parent) override;
  void RemoveUsingObject(Object* parent) override;
  // Appends the mirrors above it that nothing holds.
  void GetTopLevelMirrors(std::vector<StructureObject*>& mirrors) const;

  bool IsMember(const Object* object) const;
  bool HasMissingMembers() const;
  // Whether the set holds this structure or all its direct members.
  bool IsCoveredBy(const std::set<TaggedEntity*, TaggedEntityPtrLessThan>& objects) const;
  // Whether one occurrence holds all direct members of the other.
  bool HasOccurrenceContaining(const StructureObject& other) const;
  void AddAllDirectMembers(std::set<Object*, TaggedEntityPtrLessThan>& members, bool withPlanes) const;

  // What stands below it, in the order of the members.
  void GetAllLeafReferences(std::vector<Reference*>& references, bool withPlanes) const;  // replaces
  void GetAllLeafMembers(std::vector<Object*>& leaves, bool withMissing) const;           // appends
  void CollectLeafReferencesAndStructureObjects(std::deque<Reference*>& references,       // appends
                                                std::set<Object*, TaggedEntityPtrLessThan>& structures) const;
  int GetLeafMemberCount() const;  // missing ones too
  Reference* GetFirstLeafReference() const;

  // In each occurrence one new structure takes the place of the members at these indices, which are references and
  // mirrors. False, and nothing changes, when that cannot be.
  bool ReplaceMembersWithStructureObjects(const std::set<std::size_t>& indices,
                                          const std::vector<StructureObject*>& newMembers);

  // For occurrences of references: the pairs of each. With a seed its pairs come first, and then each other pair alone.
  static void GetOccurrenceRefDefPairs(std::vector<std::vector<RefDefPair>>& pairs, const Occurrences& occurrences,
                                       int seed = -1);
  static bool IsCircularOrRectangularPattern(const Object& object);

 protected:
  StructureObject(Interaction* interaction, QOR::ObjectType type);

  // For makers and readers: neither reported nor linked.
  Occurrences& ChangeOccurrences() { return fields_.occurrences; }
  const Behaviour& GetStoredBehaviour() const { return fields_.behaviour; }
  EditedBehaviour* FindEditedBehaviour() const;  // null unless an edit has decided one

 private:
  struct Fields {
    Occurrences occurrences;
    std::vector<StructureObject*> parents;
    MemberObjectType memberType = MemberObjectType::References;
    Behaviour behaviour = {QOR::StructureObjectBehaviourTypeChangeLeafShape, kNoSpacing};
  };

  Fields fields_;
};

}  // namespace VOVERAD019

#pragma once

#include "interaction/base/RelationBindableObject.h"

namespace VOVERAD019 {

class EquivalenceClass;
class FoundData;
struct RefDefPair;

// A geometric relation between references that an edit keeps.
class Relation : public RelationBindableObject {
 public:
  ~Relation() override = default;

  // Null with a code when the references make no such relation.
  static Relation* Create(Interaction* interaction, QOR::RelationType type,
                          const std::vector<ReferenceBase*>& references, QOR::ResultType& result);

  FoundData* GetFoundData() const { return foundData_; }
  // Appends the classes that it lies between.
  bool IsBetweenEquivalenceClasses(std::vector<EquivalenceClass*>& classes) const;
  QOR::RelationType GetRelationType() const;
  // In the order of the host. The third one, where there is one, is a plane or axis that the others relate to.
  const std::vector<ReferenceBase*>& GetReferences() const;
  // Which part of a reference's geometry is meant; the boundary when nothing is said.
  QOR::RelationSubtype GetRelationSubtype(const ReferenceBase* reference) const;
  QOR::RelationSubtype GetRelationSubtype(int entity) const;  // of its reference outside instances
  // Whether the model fulfils it. False when that cannot be told.
  bool IsSatisfied(bool& isSatisfied);
  bool IsGeometricallySatisfied() const;  // also when that cannot be measured
  bool HasEndData() const;
  std::vector<Object*> GetEndDataObjects(const ReferenceBase* reference) const;
  // Between three, of which the third mirrors the two others rigidly.
  bool IsRigidRelationForGeometricMirror() const;
  // The entities between which it holds, side by side. False when that cannot be told.
  bool GetPairsThatSatisfyRelation(int& count, std::vector<RefDefPair>& first, std::vector<RefDefPair>& second,
                                   bool plainTangency) const;
  // Takes the object out of all end data; false when none held it.
  bool RemoveBindingObject(RelationBindableObject* object);

  // Appends what is not.
  bool IsValidAndSatisfied(std::vector<int>& entities, std::vector<QOR::InvalidityType>& types);

 protected:
  using RelationBindableObject::RelationBindableObject;

 private:
  FoundData* foundData_ = nullptr;  // when a configure found it
};

}  // namespace VOVERAD019

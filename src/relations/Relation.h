#pragma once

#include "interaction/base/RelationBindableObject.h"

namespace VOVERAD019 {

class EquivalenceClass;
class FoundData;

// A geometric relation between references that an edit keeps.
class Relation : public RelationBindableObject {
 public:
  ~Relation() override = default;

  FoundData* GetFoundData() const { return foundData_; }
  // Appends the classes that it lies between.
  bool IsBetweenEquivalenceClasses(std::vector<EquivalenceClass*>& classes) const;
  QOR::RelationType GetRelationType() const;
  // Whether the model fulfils it. False when that cannot be told.
  bool IsSatisfied(bool& isSatisfied);
  // Takes the object out of all end data; false when none held it.
  bool RemoveBindingObject(RelationBindableObject* object);

 protected:
  using RelationBindableObject::RelationBindableObject;

 private:
  FoundData* foundData_ = nullptr;  // when a configure found it
};

}  // namespace VOVERAD019

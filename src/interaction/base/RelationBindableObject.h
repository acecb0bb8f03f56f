#pragma once

#include <vector>

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// An object that the ends of relations can be bound to. Either side knows the other, so that none is left behind.
class RelationBindableObject : public SerializableObject {
 public:
  ~RelationBindableObject() override;

  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;
  void Destroy() override;
  int Compare(const TaggedEntity* other, CompareMode mode) override;

  // The references that make it what it is; replaces the list.
  virtual void GetDefiningReferenceArray(std::vector<ReferenceBase*>& references) const = 0;

  // Each relation is there once.
  const std::vector<Relation*>& GetBoundRelations() const { return relations_; }
  bool IsBoundToRelation(const Relation* relation) const;
  void AddUsingObject(Object* relation) override;
  void RemoveUsingObject(Object* relation) override;

 protected:
  using SerializableObject::SerializableObject;

 private:
  std::vector<Relation*> relations_;
};

}  // namespace VOVERAD019

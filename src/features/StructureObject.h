#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A structure of the design: a pattern or a mirror.
class StructureObject : public SerializableObject {
 public:
  ~StructureObject() override = default;

  // The structures that hold this one.
  const std::vector<StructureObject*>& GetStructureObjectParents() const;
  // The occurrences, each with its members; a member that is missing is null.
  const std::vector<std::vector<Object*>>& GetStructureMembers() const;
  void GetAllLeafReferences(std::vector<Reference*>& references, bool flag) const;  // replaces

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

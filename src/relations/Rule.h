#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// How references may move in an edit.
class Rule : public SerializableObject {
 public:
  ~Rule() override = default;

  const std::vector<ReferenceBase*>& GetReferences() const;
  bool IsApplicationDefined() const;  // not found by a configure

  // Added after a configure, and gone before the next.
  bool IsLate() const { return isLate_; }

 protected:
  using SerializableObject::SerializableObject;

 private:
  bool isLate_ = false;
};

}  // namespace VOVERAD019

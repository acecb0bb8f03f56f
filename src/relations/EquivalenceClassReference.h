#pragma once

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

// An equivalence class as seen in an instance.
class EquivalenceClassReference : public ReferenceBase {
 public:
  ~EquivalenceClassReference() override = default;

 protected:
  using ReferenceBase::ReferenceBase;
};

}  // namespace VOVERAD019

#pragma once

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

// An equivalence class as seen in an instance.
class EquivalenceClassReference : public ReferenceBase {
 public:
  ~EquivalenceClassReference() override = default;

  EquivalenceClass* GetEquivalenceClass() const;
  EquivalenceClass* GetParentEquivalenceClass() const;  // that has it as a member

 protected:
  using ReferenceBase::ReferenceBase;
};

}  // namespace VOVERAD019

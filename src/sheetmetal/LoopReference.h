#pragma once

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

// A loop as seen in an instance.
class LoopReference : public ReferenceBase {
 public:
  ~LoopReference() override = default;

 protected:
  using ReferenceBase::ReferenceBase;
};

}  // namespace VOVERAD019

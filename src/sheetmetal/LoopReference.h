#pragma once

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

class Loop;

// A loop as seen in an instance.
class LoopReference : public ReferenceBase {
 public:
  ~LoopReference() override = default;

  // The one reference of the loop, new or existing. Loops are seen in no instance.
  static LoopReference* Create(Interaction* interaction, Loop* loop, Instance* instance, QOR::ResultType* result,
                               bool* alreadyExisted = nullptr);

 protected:
  using ReferenceBase::ReferenceBase;
};

}  // namespace VOVERAD019

#pragma once

#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019 {

class EquivalenceClass;

// An equivalence class as seen in an instance.
class EquivalenceClassReference : public ReferenceBase {
 public:
  ~EquivalenceClassReference() override = default;

  // The one reference of the class in the instance, new or existing.
  static EquivalenceClassReference* Create(Interaction* interaction, EquivalenceClass* equivalenceClass,
                                           Instance* instance, QOR::ResultType* result, bool* alreadyExisted = nullptr);

 protected:
  using ReferenceBase::ReferenceBase;
};

}  // namespace VOVERAD019

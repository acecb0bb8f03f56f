#pragma once

#include "interaction/base/RollableEntity.h"

namespace VOVERAD019 {

class Interaction;

// Options that an interaction keeps. Setters report to its undo log before they change a value.
class RollableOptions : public RollableEntity {
 public:
  ~RollableOptions() override;

  // For who made them for a while: reports their end, without which an undo would end them once more, and gives them
  // up.
  void Destroy();

 protected:
  explicit RollableOptions(Interaction* interaction);  // none in undo copies, which report nothing

  void NotifyCreated();  // once the object is whole
  void NotifyModified();
  template <class Value>
  void Always(Value& value, const Value& newValue) {
    NotifyModified();
    value = newValue;
  }
  template <class Value>
  void IfNew(Value& value, const Value& newValue) {
    if (value != newValue) Always(value, newValue);
  }

  Interaction* const interaction_;
};

}  // namespace VOVERAD019

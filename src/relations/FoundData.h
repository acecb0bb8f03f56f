#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// One thing that a configure found and that the host may relax.
class FoundData : public SerializableObject {
 public:
  ~FoundData() override = default;

  // The complex feature whose callback told of it; 0 for none.
  int GetCallbackFeature() const;
  // References that a relation gives to the construction of features; false for none.
  bool DebugGetReferencesForSharedCPFCheck(std::vector<Reference*>& references) const;
  void ClearQORObject();  // the object that it records is being destroyed, or has another record

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

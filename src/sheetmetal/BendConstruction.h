#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// How the bend at a connector is made.
class BendConstruction : public SerializableObject {
 public:
  ~BendConstruction() override = default;

  int GetConnector() const;
  // The axes of its inside and outside. The first two answer null before they are made.
  Reference* GetInnerGeometry() const;
  Reference* GetOuterGeometry() const;
  Reference* GetOrCreateInnerGeometry();
  Reference* GetOrCreateOuterGeometry();
  bool IsStale() const;  // the toolkit no longer knows its plate

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

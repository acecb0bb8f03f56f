#pragma once

#include "interaction/base/SerializableObject.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

// How the bend at a connector is made.
class BendConstruction : public SerializableObject {
 public:
  ~BendConstruction() override = default;

  int GetConnector() const;
  int DetermineCPF() const;  // the feature that is the bend; 0 for none
  // The axes of its inside and outside. The first two answer null before they are made.
  Reference* GetInnerGeometry() const;
  Reference* GetOuterGeometry() const;
  Reference* GetOrCreateInnerGeometry();
  Reference* GetOrCreateOuterGeometry();
  // Whether the faces of a bend still make one. Adds to count and lists, which may be null.
  static void CheckBendFeatureInvalidities(Interaction* interaction, int feature,
                                           FeatureMultipleBodyParameters& parameters, int* count,
                                           std::vector<int>* entities, std::vector<QOR::InvalidityType>* types);

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

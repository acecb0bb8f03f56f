#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct RefDefPair;

// How a plate is made.
class PlateConstruction : public SerializableObject {
 public:
  ~PlateConstruction() override = default;

  int GetPlate() const;
  std::vector<int> DetermineCPFs() const;  // complex features that it helps to make, each once, by tag
  const std::vector<Reference*>& GetHealPlanes() const;
  Reference* GetHealPlane(int connector) const;  // null when it has none there
  int GetConnectorForHealPlaneRDP(const RefDefPair& plane) const;
  void DestroyHealPlanesForStaleConnectors();

 protected:
  using SerializableObject::SerializableObject;
};

// Whether the faces of a plate still make one. Adds to count and lists, which may be null.
bool CheckPlateForInvalidities(Interaction* interaction, int plate, int* count, std::vector<int>* entities,
                               std::vector<QOR::InvalidityType>* types);

}  // namespace VOVERAD019

#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// A cut that runs over bends as if the sheet were flat.
class WrapCut : public SerializableObject {
 public:
  ~WrapCut() override = default;

  // Each appends and answers the new size.
  int GetPlates(std::vector<int>& plates) const;
  int GetConnectors(std::vector<int>& connectors) const;
  int GetCutFaces(std::vector<int>& faces) const;
  QOR::ResultType CheckNeutralFactorSetOnAllConnectors() const;
  // Counts and lists may be null.
  bool IsSatisfied(Interaction* interaction, int* count, std::vector<int>* entities,
                   std::vector<QOR::InvalidityType>* types) const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

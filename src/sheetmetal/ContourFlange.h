#pragma once

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

// Flanges that follow a contour, in rows and columns.
class ContourFlange : public SerializableObject {
 public:
  ~ContourFlange() override = default;

  int GetColumnForRowConnector(int connector) const;  // -1 for none
  std::vector<int> GetAllConnectorsInSameRowAs(int connector) const;
  int GetColumnCount() const;
  std::vector<int> GetTopRowThicknessFaceTagsForColumn(int column) const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019

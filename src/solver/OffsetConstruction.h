#pragma once

#include <set>

#include "host/Names.h"

namespace VOVERAD019 {

// Faces at a fixed distance from each other.
class OffsetConstruction {
 public:
  virtual ~OffsetConstruction() = default;

  // With the faces that go with it. The result tells of geometry that cannot be offset.
  void AddOffsetConstructionForFace(int face, QOR::ResultType& result);
  const std::set<int>& GetAddedFaces() const;
};

}  // namespace VOVERAD019

#pragma once

#include <optional>
#include <vector>

#include "relations/finder/MirrorImages.h"

namespace VOVERAD019 {

// Faces sorted along a line. Where the image of another face lies there, only few of them are, so thousands on one side
// of a plane need not be compared with thousands on the other.
class MirrorNeighbours {
 public:
  MirrorNeighbours(const GeometryData& plane, const std::vector<RefDefPair>& pairs);

  // Positions in the list, in order, of those that can be the image of the entity. What is no face counts always.
  std::vector<int> Find(const RefDefPair& pair) const;

 private:
  struct Place {
    double position;
    double tolerance;  // within which the boxes of images can lie apart
  };
  std::optional<Place> GetPlace(const RefDefPair& pair, bool isMirrored) const;

  const MirrorImages images_;
  std::vector<std::pair<double, int>> faces_;  // by position, each with its place in the list
  std::vector<int> others_;
};

}  // namespace VOVERAD019

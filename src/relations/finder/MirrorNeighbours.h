#pragma once

#include <optional>
#include <vector>

#include "relations/finder/MirrorImages.h"

namespace VOVERAD019 {

// Faces sorted along a line. Where the image of another face lies there, only few of them are, so thousands on one side
// of a plane need not be compared with thousands on the other.
class MirrorNeighbours {
 public:
  using Pairs = std::vector<RefDefPair>;

  // The pairs must outlive it.
  MirrorNeighbours(const GeometryData& plane, const Pairs& pairs);

  // Those that can be the image of the entity, in the order of the list. What is no face counts always.
  Pairs Get(const RefDefPair& pair) const;

 private:
  struct Place {
    double position;
    double tolerance;  // within which the boxes of images can lie apart
  };
  std::optional<Place> GetPlace(const RefDefPair& pair, bool isMirrored) const;

  const MirrorImages images_;
  const Pairs& pairs_;
  std::vector<std::pair<double, int>> faces_;  // by position, each with its place in the list
  std::vector<int> others_;
};

}  // namespace VOVERAD019

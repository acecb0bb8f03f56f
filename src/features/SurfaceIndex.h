#pragma once

#include <map>
#include <vector>

#include "geometry/EntityClass.h"

namespace VOVERAD019 {

class BXUtils;

// Faces by where their planes and cones lie, so that those on one surface are found among thousands.
class SurfaceIndex {
 public:
  explicit SurfaceIndex(BXUtils& kernel) : kernel_(kernel) {}

  void Add(int face);
  // Ascending, with the face itself: all on its surface, and some others.
  std::vector<int> FindNear(int face) const;

 private:
  struct Key {
    EntityClass surface;
    double place;
    auto operator<=>(const Key&) const = default;
  };
  Key KeyOf(int face) const;

  BXUtils& kernel_;
  std::multimap<Key, int> faces_;
};

}  // namespace VOVERAD019

#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "geometry/Dir.h"
#include "relations/finder/SortedPlaces.h"

namespace VOVERAD019 {

class GeometryData;

// The planes of a list in stacks of parallel ones, and what has an axis or a centre sorted along each stack: what lies
// on a plane is found without comparing all with all.
class PlaneStacks {
 public:
  using Geometries = std::vector<std::reference_wrapper<const GeometryData>>;  // they must outlive it

  explicit PlaneStacks(Geometries geometries);

  // Positions in the list, in order, of what the geometry may lie on, and of what may lie on it.
  std::vector<int> Find(const GeometryData& geometry);

 private:
  struct Stack {
    Dir normal;
    SortedPlaces planes;
    std::optional<SortedPlaces> lying;  // none until a plane asks
  };
  SortedPlaces SortAlong(const Dir& normal, const std::function<bool(const GeometryData&)>& isWanted) const;

  const Geometries geometries_;
  std::vector<Stack> stacks_;
};

}  // namespace VOVERAD019

#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "geometry/Dir.h"
#include "relations/finder/SortedPlaces.h"

namespace VOVERAD019 {

class GeometryData;

// The planes of a list, or its axes, in stacks of parallel ones, and what may lie on them sorted by its place across
// each stack: what lies on a plane or an axis is found without comparing all with all.
class ParallelStacks {
 public:
  enum class Of { Planes, Axes };
  using Geometries = std::vector<std::reference_wrapper<const GeometryData>>;  // they must outlive it

  ParallelStacks(Of kind, Geometries geometries);

  // Positions in the list, in order, of what the geometry may lie on, and of what may lie on it when that is asked.
  std::vector<int> Find(const GeometryData& geometry, bool withLying, const LeftOut& leftOut);

 private:
  struct Stack {
    Dir direction;
    SortedPlaces carriers;
    std::optional<SortedPlaces> lying;  // none until it is worth it
  };

  bool IsCarrier(const GeometryData& geometry) const;
  bool CanLieOn(const Dir& direction, const GeometryData& geometry) const;
  double GetPlace(const Dir& direction, const GeometryData& geometry) const;
  std::vector<int> FindLying(Stack& stack, double place, const LeftOut& leftOut) const;

  const Of kind_;
  const Geometries geometries_;
  std::vector<Stack> stacks_;
};

}  // namespace VOVERAD019

#pragma once

#include <optional>
#include <vector>

#include "relations/finder/PossiblePartners.h"

namespace VOVERAD019 {

// The entities of one body, each list asked for once.
struct GeometricFinder::BodyEntities {
  using Tags = std::vector<int>;

  std::optional<Tags> faces;
  std::optional<Tags> edges;
  std::optional<Tags> vertices;
  std::optional<Tags> virtualGeometries;
  std::optional<Tags> candidates;  // without those that the present find ignores
};

// What the seeds of one part can be compared with, or all that is placed.
struct GeometricFinder::Reachable {
  Reachable(GeometricFinder& finder, Pairs reached) : pairs(std::move(reached)), partners(finder, pairs) {}
  Reachable(const Reachable&) = delete;
  Reachable& operator=(const Reachable&) = delete;

  const Pairs pairs;
  PossiblePartners partners;
};

}  // namespace VOVERAD019

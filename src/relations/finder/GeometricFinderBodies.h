#pragma once

#include <optional>
#include <vector>

#include "relations/finder/GeometricFinder.h"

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

}  // namespace VOVERAD019

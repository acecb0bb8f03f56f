#pragma once

#include <map>
#include <optional>
#include <vector>

#include "relations/RelationFinderInputData.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {

// What round faces are related to, while one level is judged. To ask about one reads the whole body, so those that may
// be asked about are searched together, some of one size at a time.
struct BlendSearch {
  struct Answer {
    std::vector<RefDefPair> from;  // the face, wherever it was not yet visited
    std::vector<JXMFoundRelationship> found;
  };

  std::vector<int> faces;                      // each once, in the order of asking
  std::map<int, Answer> known;                 // of those not yet asked about
  std::map<int, std::optional<double>> radii;  // of faces that were looked at; nothing for one that is no blend
  struct Surroundings {
    double leftOut = 0;  // blends of this radius; 0 for none
    RelationFinderInputData entities;
  };
  std::optional<Surroundings> surroundings;
};

// As the solver's finds take them.
std::vector<DimSysEntityPointerPair> PointersOf(const RelationFinderInputData& input);

}  // namespace VOVERAD019

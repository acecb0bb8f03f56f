#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "relations/RelationFinderInputData.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {

// What faces are related to that others lead to, while one level is judged. To ask about one reads all that is around,
// so those that may be asked about are searched together.
struct BlendSearch {
  static constexpr std::size_t kMostTogether = 1024;  // bounds what is found at a time

  // Round faces, some of one size at a time.
  struct Answer {
    std::vector<RefDefPair> from;  // the face, wherever it was not yet visited
    std::vector<JXMFoundRelationship> found;
    bool isForgotten = false;
  };

  // At another level, or with other surroundings. Blends keep their radii.
  void StartAnew() { *this = {.radii = std::move(radii)}; }
  void Announce(int face) {
    if (announced.insert(face).second) faces.push_back(face);
  }

  std::vector<int> faces;  // that may be asked about, in the order of asking
  std::set<int> announced;
  std::map<int, Answer> known;
  std::map<int, std::optional<double>> radii;  // of faces that were looked at; nothing for one that is no blend
  struct Surroundings {
    double leftOut = 0;  // blends of this radius; 0 for none
    RelationFinderInputData entities;
  };
  std::optional<Surroundings> surroundings;

  // Of faces that something runs into smoothly: those that they run into.
  std::map<int, std::vector<JXMFoundRelationship>> beyond;
};

// As the solver's finds take them.
std::vector<DimSysEntityPointerPair> PointersOf(const RelationFinderInputData& input);

}  // namespace VOVERAD019

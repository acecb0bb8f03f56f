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

// What faces are related to that others lead to. To ask about one reads all that is around, so those that may be asked
// about are searched together, and answers hold for all finds of a level with the same surroundings.
struct BlendSearch {
  static constexpr std::size_t kMostTogether = 1024;  // bounds what is found at a time

  // Round faces, some of one size at a time.
  struct Answer {
    std::vector<RefDefPair> from;  // the face, wherever it was not yet visited
    std::vector<JXMFoundRelationship> found;
    bool isForgotten = false;
  };

  // Blends keep their radii.
  void StartAnew() { *this = {.radii = std::move(radii)}; }
  void StartAt(int newLevel, const std::vector<RefDefPair>& newAround) {
    if (level == newLevel && around == newAround) return;
    StartAnew();
    level = newLevel;
    around = newAround;
  }
  void Announce(int face) {
    if (announced.insert(face).second) faces.push_back(face);
  }

  int level = 0;  // 0 for none
  std::vector<RefDefPair> around;
  std::vector<int> faces;  // that may be asked about, in the order of asking
  std::set<int> announced;
  std::map<int, Answer> known;
  std::map<int, std::optional<double>> radii;  // of faces that were looked at; nothing for one that is no blend
  std::map<double, RelationFinderInputData> surroundings;  // by the radius of the blends that are left out; 0 for none

  // Of faces that something runs into smoothly: those that they run into. By the level to which the options had to
  // reach for that.
  std::map<int, std::map<int, std::vector<JXMFoundRelationship>>> beyond;
};

// As the solver's finds take them.
std::vector<DimSysEntityPointerPair> PointersOf(const RelationFinderInputData& input);

}  // namespace VOVERAD019

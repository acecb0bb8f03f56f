#pragma once

#include <set>
#include <vector>

#include "geometry/Vec.h"

namespace VOVERAD019 {

// A candidate for a point about which faces may tip: a vertex, or a place where edges or faces would meet.
struct PivotVertexData {
  bool isVirtual = false;  // there is no vertex at the position
  Vec position;
  std::vector<int> definingEntities;  // the faces or edges that meet there
  double distance = -1;               // from what the search is about
  int vertex = 0;                     // from which the candidate started
  int entity = 0;                     // whose vertices were searched
  std::set<int> replacedFaces;        // blends and chamfers that gave way to the faces they rest on
  std::vector<int> furtherEntities;
};

}  // namespace VOVERAD019

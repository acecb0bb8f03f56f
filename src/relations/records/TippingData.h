#pragma once

#include <vector>

namespace VOVERAD019 {

class VirtualVertex;

// A place about which an edit may tip faces instead of moving them, and the rule that holds the place.
struct TippingData {
  enum class Kind : int { None, Face, Vertex, VirtualVertex, AnalyticSurface };

  bool IsStillToTip() const { return isAbleToTip && !wasRuleSolved; }

  Kind kind = Kind::None;
  int entity = 0;
  VOVERAD019::VirtualVertex* virtualVertex = nullptr;
  bool canMove = false;
  std::vector<int> foundDataIndices;  // of its tipping points
  int rulePosition = -1;
  bool isAbleToTip = false;
  bool wasRuleSolved = false;
};

}  // namespace VOVERAD019

// Vertices of wires repeat with the edges that meet there.

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Takes the patterns from the edges at the vertex, and keeps those for which a satisfied vertex
// pattern is found.
std::vector<PatternPosition> ConnectedStructures::GetVertexPatternPositions(int vertex) {
  std::vector<PatternPosition> positions;
  if (BaseOf(interaction_).GetPatterns().empty()) return positions;
  std::set<const Pattern*> seen;
  for (const int edge : kernel_.VertexGetOrientedEdges(vertex)) {
    for (const PatternPosition& ofEdge : GetPatternPositionsOfEntity(edge).positions) {
      // Marked before the test, so a pattern that fails it is not tried again through the next
      // edge.
      if (!seen.insert(ofEdge.pattern).second) continue;
      if (!vertexPatterns_.FindSatisfiedVertexPattern(*ofEdge.pattern, vertex)) continue;
      const PatternPosition position(ofEdge.pattern, vertex);
      if (position.pattern) positions.push_back(position);
    }
  }
  return positions;
}

}  // namespace VOVERAD019

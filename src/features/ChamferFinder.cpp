/*
 * Gathers the faces around seed faces and the edges beside seed edges; seeds of other kinds add
 * nothing.
 */
#include "features/ChamferFinder.h"

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

std::vector<int> ChamferFinder::GetWithinSeedsForDependentSeeds(Interaction& interaction,
                                                                const std::vector<int>& seeds) {
  BXUtils& kernel = interaction.GetBXUtils();
  // A set, so that a neighbour of two seeds is returned once. Seeds found beside other seeds
  // aren't taken out.
  KernelTagSet near;
  for (const int seed : seeds) {
    if (kernel.EntityIsFace(seed)) {
      near.merge(kernel.FaceGetVertexNeighbourFaces(seed));
      near.merge(kernel.FaceCollectAdjacentFaces(seed));
    } else if (kernel.EntityIsEdge(seed)) {
      const std::vector<int> edges = kernel.EdgeGetAdjacentEdges(seed);
      near.insert(edges.begin(), edges.end());
    }
  }
  return {near.begin(), near.end()};
}

}  // namespace VOVERAD019

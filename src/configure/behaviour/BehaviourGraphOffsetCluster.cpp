/*
 * Describes the cluster by asking the model for the offset faces of its first face and listing
 * both sides in brackets. Without faces the model isn't asked, and the text ends in "[],[]".
 */
#include "configure/behaviour/BehaviourGraphOffsetCluster.h"

#include "configure/behaviour/BehaviourGraph.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

std::string BehaviourGraphOffsetCluster::GetDebugString() const {
  ModelDataCache::Tags sides[2];
  const Nodes faces = GetNodes();
  if (!faces.empty()) {
    graph_.GetInteraction().Model()->FaceGetOffsetFaces(faces.front()->GetRefDefPair().entity, sides[0], sides[1]);
  }
  const auto list = [](const ModelDataCache::Tags& side) {
    std::string text = "[";
    for (const int face : side) text += GetIdentifierText({face, nullptr}) + ",";
    return text + "]";
  };
  return "OffsetCluster\n" + list(sides[0]) + "," + list(sides[1]);
}

}  // namespace VOVERAD019

#include "configure/behaviour/BehaviourGraphInstance.h"

#include "adaptors/kernel/QORBody.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {

BehaviourGraphInstance::BehaviourGraphInstance(BehaviourGraph& graph, BehaviourNode& inPart, BehaviourNode& inInstance)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Instance, CompletedBy::All),
      inPart_(inPart),
      inInstance_(inInstance) {
  const int entity = inInstance.GetRefDefPair().entity;
  if (graph.GetInteraction().EntityGetParentBody(entity).IsNotNull()) {
    isTransformFixed_ = graph.GetManager().IsModellingQORPart(QORPart(&graph.GetInteraction(), entity));
  }
  Register(GetNodes());
}

std::string BehaviourGraphInstance::GetDebugString() const {
  return "Inst " + std::to_string(inInstance_.GetRefDefPair().instance->GetTag());
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphInstance::FollowFrom(BehaviourNode& from) {
  return {{&from == &inPart_ ? &inInstance_ : &inPart_, isTransformFixed_ ? 0 : 1}};
}

}  // namespace VOVERAD019

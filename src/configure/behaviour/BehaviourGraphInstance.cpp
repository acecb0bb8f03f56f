/*
 * Links a node in a part with its node in an instance, and settles once, at construction, whether
 * the way between them costs a step.
 */
#include "configure/behaviour/BehaviourGraphInstance.h"

#include "adaptors/kernel/QORBody.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {
namespace {

// Decides the increment of the link: 1 when the entity has a parent body and the manager isn't
// modelling its part, otherwise 0. An entity without a parent body therefore gives 0.
bool IsPlacedOnly(const BehaviourGraph& graph, int entity) {
  Interaction& interaction = graph.GetInteraction();
  return BaseOf(interaction).EntityGetParentBody(entity).IsNotNull() &&
         !graph.GetManager().IsModellingQORPart(QORPart(&interaction, entity));
}

}  // namespace

BehaviourGraphInstance::BehaviourGraphInstance(BehaviourGraph& graph, BehaviourNode& inPart, BehaviourNode& inInstance)
    : BehaviourGraphLink(graph, BehaviourGraphObjectType::Instance, inPart, inInstance,
                         IsPlacedOnly(graph, inInstance.GetRefDefPair().entity) ? 1 : 0) {}

std::string BehaviourGraphInstance::GetDebugString() const {
  return "Inst " + std::to_string(GetSecond().GetRefDefPair().instance->GetId());
}

}  // namespace VOVERAD019

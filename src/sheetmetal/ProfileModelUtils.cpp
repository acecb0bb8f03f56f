#include "sheetmetal/ProfileModelUtils.h"

#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

ProfileModelUtils::ProfileModelUtils() = default;
ProfileModelUtils::~ProfileModelUtils() = default;

bool ProfileModelUtils::EntityIsCapEdgeInLoopOffsetRelation(int entity) {
  if (!interaction_ || interaction_->GetLoops().empty() || !interaction_->EntityIsProfileEdge(entity)) return false;
  const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
  const Loop* const loop = reference ? reference->GetOwningLoop() : nullptr;
  return loop && loop->EdgeIsCapEdgeInOffsetRelation(entity);
}

}  // namespace VOVERAD019

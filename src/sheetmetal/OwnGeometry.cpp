/*
 * The kernel makes the geometry in the partition of the entity's parent body, and the new tag is
 * then wrapped in a reference that belongs to the owner's interaction.
 */
#include "sheetmetal/OwnGeometry.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

Reference* CreateOwnGeometry(const Object& owner, int entity, EntityClass surface, const GeometryDefinition& shape) {
  Interaction* const interaction = owner.GetInteraction();
  const int partition = BaseOf(interaction)->EntityGetParentBody(entity).GetPartition();
  const int made = BXUtils().GeometryCreate(surface, partition, nullptr, &shape.position, &shape.axis, &shape.radius);
  // A zero tag means that nothing was made, so there is nothing to refer to.
  if (!made) return nullptr;
  return Reference::Create(interaction, made, nullptr);
}

}  // namespace VOVERAD019

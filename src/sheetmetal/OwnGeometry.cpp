#include "sheetmetal/OwnGeometry.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

Reference* CreateOwnGeometry(Object& owner, int entity, EntityClass surface, const GeometryDefinition& shape) {
  Interaction* const interaction = owner.GetInteraction();
  const int partition = BaseOf(interaction)->EntityGetParentBody(entity).GetPartition();
  const int made = BXUtils().GeometryCreate(surface, partition, nullptr, &shape.position, &shape.axis, &shape.radius);
  if (!made) return nullptr;
  owner.NotifyModified();
  Reference* const reference = Reference::Create(interaction, made, nullptr);
  reference->AddUsingObject(&owner);
  return reference;
}

void DestroyOwnGeometry(Object& owner, Reference* reference) {
  const int entity = reference->GetEntityTag();
  reference->RemoveUsingObject(&owner);
  BXUtils kernel;
  if (!kernel.EntityIsValid(entity)) return;
  for (Reference* const other : Reference::FindInteractionReferences(owner.GetInteraction(), entity)) other->Destroy();
  kernel.EntityDelete(entity);
}

}  // namespace VOVERAD019

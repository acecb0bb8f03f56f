#pragma once

#include "adaptors/kernel/KernelTag.h"
#include "adaptors/kernel/QORBody.h"

// A host may have bodies changed that stand in the place of those that the edit is about. Other bodies are changed
// themselves. Each function answers what stands there for an entity.
namespace VOVERAD019 {

KernelTag GetFirstAlternate(KernelTag entity);   // 0 for nothing
KernelTag GetOnlyAlternate(KernelTag entity);    // 0 also for several
KernelTag GetAlternateOrSelf(KernelTag entity);  // the only one, or the entity
KernelTags GetEditedEntities(KernelTag entity);  // the entity itself where its body has no alternate
KernelTag GetEditedEntity(KernelTag entity);     // the only one of them, else 0
// The way back, from what is changed to what the edit is about.
KernelTags GetTargetEntities(const KernelTags& entities);

// The null body for nothing. A body that the host names for itself stays as it is.
QORBody GetAlternateBody(const QORBody& body);

}  // namespace VOVERAD019

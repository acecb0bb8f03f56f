#pragma once

#include "adaptors/kernel/KernelTag.h"
#include "adaptors/kernel/QORBody.h"

// A host may have bodies changed that stand in the place of those that the edit is about. Each function answers what
// stands there for an entity.
namespace VOVERAD019 {

KernelTag GetFirstAlternate(KernelTag entity);   // 0 for nothing
KernelTag GetOnlyAlternate(KernelTag entity);    // 0 also for several
KernelTag GetAlternateOrSelf(KernelTag entity);  // the only one, or the entity
// The null body for nothing. A body that the host names for itself stays as it is.
QORBody GetAlternateBody(const QORBody& body);

}  // namespace VOVERAD019

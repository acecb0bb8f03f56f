#pragma once

#include "adaptors/kernel/AlternateEntities.h"
#include "host/StaticData.h"

namespace VOVERAD019 {

// The entity itself, unless the host edits others in its place: then the only one of those, or 0.
inline int GetEditedEntity(int entity) {
  return QOR::StaticData::GetGetAlternateEntitiesCallback() ? GetOnlyAlternate(entity) : entity;
}

}  // namespace VOVERAD019

#pragma once

#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "host/StaticData.h"

namespace VOVERAD019 {

// The entity that the host has put in this one's place, if it is the only one.
inline int GetAlternateOrSame(int entity) {
  if (!QOR::StaticData::GetGetAlternateEntitiesCallback()) return entity;
  std::vector<int> alternates;
  QOR::StaticData::GetAlternateEntities(entity, BXUtils().EntityAskKernelClass(entity), alternates);
  return alternates.size() == 1 ? alternates.front() : entity;
}

}  // namespace VOVERAD019

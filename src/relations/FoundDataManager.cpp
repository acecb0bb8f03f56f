#include "relations/FoundDataManager.h"

namespace VOVERAD019 {

FoundDataManager::FoundDataManager() = default;
FoundDataManager::~FoundDataManager() = default;

}  // namespace VOVERAD019

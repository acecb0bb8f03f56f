#pragma once

#include <memory>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class ConfigureManagerBase;
class Interaction;
class OperationsManager;
class UpdateManager;

// The second configure algorithm without an update in mind: from the entities it goes as far as anything leads.
class ConfigureExhaustivePropagationManager {
 public:
  static std::unique_ptr<ConfigureManagerBase> Create(Interaction* interaction, UpdateManager* updateManager,
                                                      OperationsManager* operationsManager,
                                                      const std::vector<RefDefPair>& entities,
                                                      ConfigureConnectionArray* connections,
                                                      bool forChangeableEntities);
};

}  // namespace VOVERAD019

#pragma once

#include <memory>

namespace VOVERAD019 {

class ConfigureConnectionArray;
class ConfigureManagerBase;
class Interaction;
class OperationsManager;
class UpdateManager;

// The second configure algorithm, which weighs behaviour rules against each other.
class ConfigureManager2 {
 public:
  static std::unique_ptr<ConfigureManagerBase> Create(Interaction* interaction, UpdateManager* updateManager,
                                                      OperationsManager* operationsManager,
                                                      ConfigureConnectionArray* connections);
};

}  // namespace VOVERAD019

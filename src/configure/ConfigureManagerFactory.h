#pragma once

#include <memory>

#include "host/Names.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class ConfigureManagerBase;
class Interaction;
class OperationsManager;
class UpdateManager;

// Null for an algorithm that there is not. The connections are the update manager's, which the configure fills.
std::unique_ptr<ConfigureManagerBase> CreateConfigureManager(Interaction* interaction, UpdateManager* updateManager,
                                                             OperationsManager* operationsManager,
                                                             QOR::ConfigureAlgorithm algorithm,
                                                             ConfigureConnectionArray* connections);

}  // namespace VOVERAD019

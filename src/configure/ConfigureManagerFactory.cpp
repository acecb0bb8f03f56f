#include "configure/ConfigureManagerFactory.h"

#include "configure/algorithm1/ConfigureManager.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "host/Enums.h"

namespace VOVERAD019 {

std::unique_ptr<ConfigureManagerBase> CreateConfigureManager(Interaction* interaction, UpdateManager* updateManager,
                                                             OperationsManager* operationsManager,
                                                             QOR::ConfigureAlgorithm algorithm,
                                                             ConfigureConnectionArray* connections) {
  switch (algorithm) {
    case QOR::ConfigureAlgorithm1:
      return std::make_unique<ConfigureManager>(interaction, updateManager, operationsManager, connections);
    case QOR::ConfigureAlgorithm2:
      return std::make_unique<ConfigureManager2>(interaction, updateManager, operationsManager, connections);
    default:
      return nullptr;
  }
}

}  // namespace VOVERAD019

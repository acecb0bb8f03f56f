#include "configure/algorithm2/DetachMode.h"

#include "configure/algorithm2/ConfigureManager2.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

bool DetachMode::IsOn() const {
  return interaction_.GetOperationDetachMode() == QOR::OperationDetachModeOn &&
         manager_.GetOperationsManager()->GetFirstOperation();
}

}  // namespace VOVERAD019

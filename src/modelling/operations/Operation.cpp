#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

Operation::Operation(Interaction* interaction) : interaction_(interaction) {}
Operation::~Operation() = default;

}  // namespace VOVERAD019

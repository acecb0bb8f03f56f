#include "solver/dimsys/EqualDistanceValue.h"

namespace VOVERAD019 {

EqualDistanceValue::~EqualDistanceValue() = default;

}  // namespace VOVERAD019

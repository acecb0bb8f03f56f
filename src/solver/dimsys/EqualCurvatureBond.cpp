#include "solver/dimsys/EqualCurvatureBond.h"

namespace VOVERAD019 {

EqualCurvatureBond::~EqualCurvatureBond() = default;

}  // namespace VOVERAD019

#include "solver/nodes/PatternSpacing.h"

namespace VOVERAD019 {

PatternSpacing::~PatternSpacing() = default;

}  // namespace VOVERAD019

#include "solver/patterns/SparseEntityPatternStar.h"

namespace VOVERAD019 {

SparseEntityPatternStar::~SparseEntityPatternStar() = default;

}  // namespace VOVERAD019

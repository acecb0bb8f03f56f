#include "features/Mirror.h"

namespace VOVERAD019 {

Mirror::~Mirror() = default;

}  // namespace VOVERAD019

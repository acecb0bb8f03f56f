/*
 * Gives GConic its defaulted destructor here instead of in the header.
 */
#include "geometry/nodes/GConic.h"

namespace VOVERAD019 {

GConic::~GConic() = default;

}  // namespace VOVERAD019

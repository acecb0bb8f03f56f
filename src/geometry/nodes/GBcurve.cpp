/*
 * Defines the GBcurve destructor out of line, with its default behaviour.
 */
#include "geometry/nodes/GBcurve.h"

namespace VOVERAD019 {

GBcurve::~GBcurve() = default;

}  // namespace VOVERAD019

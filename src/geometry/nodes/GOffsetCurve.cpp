/*
 * Holds the out-of-line definition of the defaulted GOffsetCurve destructor.
 */
#include "geometry/nodes/GOffsetCurve.h"

namespace VOVERAD019 {

GOffsetCurve::~GOffsetCurve() = default;

}  // namespace VOVERAD019

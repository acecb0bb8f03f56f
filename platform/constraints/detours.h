#pragma once

#include "constraints/newton.h"

namespace QS3X160000 {

// Each step towards an answer of a drawing goes its own way. Without the detours the way back is the same one.
Component::State GoStraight(Component& component, Newton& newton, Motion motion);

}  // namespace QS3X160000

#pragma once

#include "constraints/newton.h"

// The ways to begin: each only proposes an answer.
namespace QS3X160000 {

// From where the bodies stand now. What they are a part of tells in which directions a model has its levels.
Component::State Move(Component& component, Newton& newton, Motion motion, const Component& whole);

}  // namespace QS3X160000

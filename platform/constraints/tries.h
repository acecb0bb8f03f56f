#pragma once

#include "constraints/newton.h"

// The ways to begin: each only proposes an answer.
namespace QS3X160000 {

// From where the bodies stand now.
Component::State Move(Component& component, Newton& newton, Motion motion);

}  // namespace QS3X160000

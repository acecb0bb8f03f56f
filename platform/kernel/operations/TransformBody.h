#pragma once

#include "kernel/model/Records.h"

namespace kernel {

GeometryValue Moved(const GeometryValue& value, const Transform& transform);

// All tags stay. Under a reflection every loop is turned round, so that its face stays on the left.
void TransformBody(int body, const Transform& transform);

}  // namespace kernel

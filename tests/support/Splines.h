// Bodies as many systems write them: everything is a spline.
#pragma once

#include "kernel/geometry/Surface.h"

// The same stretch of a line, circle or ellipse; a patch of a plane or round surface, and somewhat more.
kernel::CurvePtr AsSpline(const kernel::Curve&, const kernel::Interval&);
// Turned ones look the other way.
kernel::SurfacePtr AsSpline(const kernel::Surface&, const kernel::UvBox&, bool isTurned = false);

// All faces and edges of a body, every second face turned. Puts them into the records as a file of old would.
void WriteAsSplines(int body);

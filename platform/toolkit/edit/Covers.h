// New faces over the rims of gaps.
#pragma once

#include <vector>

#include "toolkit/change/Around.h"

namespace toolkit {

// The face lies on the left of the rim, on a surface that holds all of it, or in its plane. False where there is none.
bool CoverRim(Net& net, const std::vector<Net::Fin>& rim, const kernel::SurfacePtr& surface);
bool CoverRim(Net& net, const std::vector<Net::Fin>& rim);

}  // namespace toolkit

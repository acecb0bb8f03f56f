// New faces over the rims of gaps.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

struct RemovalRules;

// The face lies on the left of the rim, on a surface that holds all of it, or in its plane. False where there is none.
bool CoverRim(Net& net, const std::vector<Net::Fin>& rim, const kernel::SurfacePtr& surface);
bool CoverRim(Net& net, const std::vector<Net::Fin>& rim);

// What is left round some faces without them.
Net Without(std::span<const int> faces);
// The same with a new face over each gap; none where one stays open. What that would cover from behind goes, too.
std::optional<Net> Cap(std::span<const int> faces, const RemovalRules& rules);

}  // namespace toolkit

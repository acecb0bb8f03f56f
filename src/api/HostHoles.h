#pragma once

#include <optional>

#include "features/holes/HoleFeatureDataUnit.h"

namespace VOVERAD019 {

// None when an axis has no length.
std::optional<HoleFeatureDataUnit> HoleFeatureDataToUnit(const QOR::HoleFeatureData& data);
// False when the hole has not exactly one under; the host is then told 0.
bool HoleFeatureUnitToData(const HoleFeatureDataUnit& hole, QOR::HoleFeatureData& data);

}  // namespace VOVERAD019

#pragma once

#include "features/FeatureDataUnit.h"

namespace VOVERAD019 {

class PatternDataUnit;

// A hole or a copy that the host holds; null for other kinds, and where an axis has no length.
std::unique_ptr<FeatureDataUnit> FeatureDataToUnit(const QOR::FeatureData& data);
// The entries of a pattern of patterns come behind the features.
QOR::PatternData PatternDataUnitToData(const PatternDataUnit& pattern, int indexOffset);

}  // namespace VOVERAD019

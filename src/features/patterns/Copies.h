#pragma once

namespace VOVERAD019 {

class Dir;
class GeometryData;

// Whether a copy of some geometry stands where it is expected, roughly: the host may have rounded the way that led
// there. What is shifted may stand off along that direction.
bool IsCopyInPlace(const GeometryData& copy, const GeometryData& expected, double way, const Dir* shifted = nullptr);

}  // namespace VOVERAD019

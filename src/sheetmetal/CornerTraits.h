#pragma once

#include <array>

#include "common/TypeTable.h"
#include "host/Enums.h"

namespace VOVERAD019 {

// What is true of all corners of one type. A new type gets a row here, or nothing compiles.
struct CornerTraits {
  enum class Gap {
    Given,     // the corner says how wide it is
    Measured,  // it stays as wide as the plates leave it
    None,      // flared: each side ends with the plate on which it stands
  };

  QOR::CornerType type;
  Gap gap;
  bool overlaps = false;  // one side reaches over the line in which the plates would meet
};

inline constexpr auto kCornerTraits = std::to_array<CornerTraits>({
    {.type = QOR::CornerTypeFixedGapSize, .gap = CornerTraits::Gap::Given},
    {.type = QOR::CornerTypeDynamicGapSize, .gap = CornerTraits::Gap::Measured},
    {.type = QOR::CornerTypeFixedGapSizeWithOverlap, .gap = CornerTraits::Gap::Given, .overlaps = true},
    {.type = QOR::CornerTypeFlared, .gap = CornerTraits::Gap::None},
});
static_assert(HasRowForEachType(kCornerTraits), "a corner type has no row, or not in its place");

constexpr bool IsCornerType(QOR::CornerType type) { return type >= 0 && type < std::ssize(kCornerTraits); }
// What is no type counts as the first one.
constexpr const CornerTraits& TraitsOf(QOR::CornerType type) { return kCornerTraits[IsCornerType(type) ? type : 0]; }

}  // namespace VOVERAD019

#pragma once

#include <vector>

#include "features/blends/BlendDataUnit.h"

namespace VOVERAD019 {

struct KYMEntityTrackInfo;

// Gives blends the unders that the toolkit has made for them: in the place of a virtual under that was not known, else
// of the side whose faces the new ones cover. False when something new belongs to none of the blends, or nothing is
// new; what was found by then stays with the blends.
bool MatchNotchBlendsToMissingUnders(QOR::Version version, std::vector<BlendDataUnit>& blends,
                                     const KYMEntityTrackInfo& tracking);

}  // namespace VOVERAD019

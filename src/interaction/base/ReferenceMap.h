#pragma once

#include <utility>

#include "interaction/base/RefDefPair.h"
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

class Reference;

// References by what they name.
using ReferenceMap = SharedOrder<std::pair<RefDefPair, Reference*>, RefDefPairLessThan, KeyOfEntry>;

}  // namespace VOVERAD019

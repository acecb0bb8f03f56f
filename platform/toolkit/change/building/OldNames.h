#pragma once

#include "kernel/net.h"

namespace toolkit {

// Edges and corners that were made anew where the same faces had met before, as the ends of a bevel that was off in
// between, get their old names, and with these all that was said of them.
void TakeOldNames(const kernel::Net& before, kernel::Net& now);

}  // namespace toolkit

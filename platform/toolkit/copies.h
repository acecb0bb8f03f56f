// What becomes of items and relations when faces are copied from one body into another.
#pragma once

#include <span>

#include "kernel/net.h"

namespace toolkit {

// They stay with the copies only when all that they stand on came along. Joints follow their plates, and a feature
// joins the body's own one of its identifier and type. The events are those of the copying, the newest tag is from
// before it; the kernel copied all groups, or only those of items. Features may be told to stay with what is left of
// them.
void SettleCopies(int body, std::span<const kernel::Event> events, int newest, bool wereAllCopied,
                  bool keepsLessenedFeatures = false);

}  // namespace toolkit

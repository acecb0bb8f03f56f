// What changes of a body mean to the items and relations that stand on its faces.
#pragma once

#include <set>
#include <span>

#include "kernel/net.h"

namespace toolkit {

// Whether the toolkit's items and relations hold two faces alike, so that the faces may become one.
bool StandAlike(int a, int b);

// The groups of items and relations that some entities are members of.
std::set<int> ItemsOf(std::span<const int> entities);
// After a change: items die with their last topology.
void DropSpent(const std::set<int>& items);

// After faces were copied into a body: items and relations stay there only when all that they stand on came along.
// Joints follow their plates, and a feature joins the body's own one of its identifier and type. The events are those
// of the copying, the newest tag is from before it; the kernel copied all groups, or only those of items.
void SettleCopies(int body, std::span<const kernel::Event> events, int newest, bool wereAllCopied);

}  // namespace toolkit

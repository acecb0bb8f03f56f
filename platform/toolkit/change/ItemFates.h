// What changes of a body mean to the items and relations that stand on its faces.
#pragma once

#include <set>
#include <span>

namespace toolkit {

// Whether the toolkit's items and relations hold two faces alike, so that the faces may become one.
bool StandAlike(int a, int b);

// The groups of items and relations that some entities are members of.
std::set<int> ItemsOf(std::span<const int> entities);
// Whether an item or relation has lost all that it can stand on.
bool IsSpent(int group);
// After a change: items die with their last topology.
void DropSpent(const std::set<int>& items);

}  // namespace toolkit

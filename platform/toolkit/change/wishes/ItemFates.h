// What changes of a body mean to the items and relations that stand on its faces.
#pragma once

#include <set>
#include <span>

namespace toolkit {

// Whether items and relations hold two faces alike, so that the faces may become one.
bool StandAlike(int a, int b);

std::set<int> ItemsOf(std::span<const int> entities);
// After a change: items die with the last topology that they can stand on.
void DropSpent(const std::set<int>& items);

}  // namespace toolkit

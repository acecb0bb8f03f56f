#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

// The kernel's name for one of its entities; 0 is none.
using KernelTag = int;
using KernelTags = std::vector<KernelTag>;
using KernelTagSet = std::set<KernelTag>;

inline void Append(KernelTags& list, const KernelTags& more) { list.insert(list.end(), more.begin(), more.end()); }

}  // namespace VOVERAD019

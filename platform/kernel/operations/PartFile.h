// Bodies with all they hold as the bytes of a file. A body that was read answers like the one that was written: lists,
// identifiers, groups and attributes are the same.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace kernel {

std::string WriteParts(std::span<const int> bodies, bool asText);
// Into a partition, in the order written. Refuses damaged and foreign bytes, and those of later versions.
std::vector<int> ReadParts(const std::string& bytes, int partition);

}  // namespace kernel

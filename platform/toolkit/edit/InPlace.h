// A tool that is pasted where its like lies already.
#pragma once

#include <map>
#include <optional>

#include "kernel/net.h"

namespace toolkit {

// The faces of a body that are those of a tool, by the tags from which these were read. None where one is missing.
std::optional<std::map<int, int>> FindInPlace(const kernel::Net& tool, int body);

}  // namespace toolkit

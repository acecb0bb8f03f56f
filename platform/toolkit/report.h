// What the last change of the model has to tell besides its code, read by callers as a report of the kernel.
#pragma once

#include <vector>

#include "kernel/geometry/Vector.h"

namespace toolkit {

// A surface that had to go on beyond its end: the face on it, and its range before and now.
void ReportExtension(int face, const kernel::UvBox& before, const kernel::UvBox& needed);
// What ran into each other where a change failed.
void ReportClash(int clashType, const std::vector<int>& entities);

// Why a change is refused, in a few words for a host's developer, and what is in the way. Of several the last one
// counts; all are forgotten when a change succeeds, and when the next one begins.
void ReportRefusal(const char* reason, std::vector<int> entities = {});

}  // namespace toolkit

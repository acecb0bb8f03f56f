#pragma once

#include <span>

#include "kernel/topology/CheckedNet.h"

namespace kernel {

// Whether faces that are sound by themselves run through each other, or through what was not read. `faces` are those to
// check; the fault goes into the net's result.
void CheckMeetings(CheckedNet& checked, std::span<const int> faces);

}  // namespace kernel

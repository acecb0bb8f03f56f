#pragma once

#include <vector>

#include "kernel/bx_records.h"

namespace kernel {

// One cause, one fault: what follows from it is not told. At most so many; 0: all.
std::vector<BX_FAULT_s> CheckBody(int body, int most);
std::vector<BX_FAULT_s> CheckEdge(int edge);
// Splines with a cusp, and those that cross themselves.
std::vector<BX_FAULT_s> CheckGeometry(int geometry);

}  // namespace kernel

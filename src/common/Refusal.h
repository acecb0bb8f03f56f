#pragma once

#include <string>
#include <vector>

namespace VOVERAD019 {

// Why an edit is refused, for the developer of a host.
struct Refusal {
  std::string by;             // what refuses: the solver, a relation that must hold, the change of faces
  std::string reason;         // in a few words
  std::vector<int> entities;  // of the kernel: what is in the way, or would be broken
};

}  // namespace VOVERAD019

#pragma once

#include <vector>

namespace VOVERAD019 {

// A list as the toolkit's options records name it: null when empty. The toolkit only reads it, though it could write.
template <class T>
T* ToolkitList(const std::vector<T>& items) {
  return items.empty() ? nullptr : const_cast<T*>(items.data());
}

}  // namespace VOVERAD019

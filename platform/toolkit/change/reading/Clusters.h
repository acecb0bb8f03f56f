// What hangs together.
#pragma once

#include <map>

namespace toolkit {

class Clusters {
 public:
  // The item that stands for all that hang together with this one.
  int Of(int item) {
    const auto known = parents_.find(item);
    return known == parents_.end() || known->second == item ? item : parents_[item] = Of(known->second);
  }
  void Join(int a, int b) { parents_[Of(a)] = Of(b); }

 private:
  std::map<int, int> parents_;
};

}  // namespace toolkit

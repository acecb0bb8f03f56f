#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

class Interaction;

// The distances that a staged edit drives. With each end goes what the host has told the distance to, and what found
// intent ties to that. What the host holds together but looks alike at both ends can go with neither, and stays: what
// the host has said wins over what is found.
class DrivenApart {
 public:
  explicit DrivenApart(Interaction& interaction);

  // Whether an entity parts from some of the others, though it looks tied to them.
  bool Leaves(int entity, const std::set<int>& others) const;

 private:
  struct Parting {
    std::set<int> first, second;  // what goes with each end
    std::set<int> neither;
  };

  std::vector<Parting> partings_;
  std::set<int> ends_;
};

}  // namespace VOVERAD019

#pragma once

#include <set>
#include <utility>
#include <vector>

namespace VOVERAD019 {

class Interaction;
class Relation;

// The distances that a staged edit drives. At each end stands what the host has told the distance to, so that it goes
// with that end. What looks alike on both sides comes apart: what the host has said wins over what is found.
class DrivenApart {
 public:
  explicit DrivenApart(Interaction& interaction);

  // Whether an entity stays with one end when some of the others go with the other end.
  bool Leaves(int entity, const std::set<int>& others) const;

 private:
  using Side = std::set<int>;  // the end, and all that is held to it along the driven way

  std::vector<std::pair<Side, Side>> sides_;
  std::set<int> ends_;
};

}  // namespace VOVERAD019

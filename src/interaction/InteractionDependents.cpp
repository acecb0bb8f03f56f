#include <algorithm>
#include <functional>

#include "interaction/Interaction.h"

namespace VOVERAD019 {

int Interaction::AddMergingGroup(TagGroups& groups, const std::vector<int>& items) {
  const auto holdsAny = [&items](const std::vector<int>& group) {
    return std::ranges::find_first_of(group, items) != group.end();
  };
  const auto addTo = [](std::vector<int>& group, const std::vector<int>& more) {
    for (const int item : more) {
      if (std::ranges::find(group, item) == group.end()) group.push_back(item);
    }
  };
  const auto target = std::ranges::find_if(groups, holdsAny);
  if (target == groups.end()) {
    groups.push_back(items);
    return static_cast<int>(groups.size()) - 1;
  }
  // Later groups that share an item are one with the first.
  const auto rest = std::stable_partition(target + 1, groups.end(), std::not_fn(holdsAny));
  addTo(*target, items);
  for (auto group = rest; group != groups.end(); ++group) addTo(*target, *group);
  groups.erase(rest, groups.end());
  return static_cast<int>(target - groups.begin());
}

}  // namespace VOVERAD019

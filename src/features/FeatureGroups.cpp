/*
 * Sorts features into groups linked by shared faces, after setting aside those in the two lists
 * and those that touch the first list. Statuses are settled first, since only features whose
 * status is still zero are joined by FaceSharers. The groups are then freed of repeats and ordered
 * by the identifiers of their faces, not by input position.
 */
#include "features/FeatureGroups.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <set>

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {
namespace {

using Face = FeatureGroups::Face;
using Key = std::vector<std::array<int, 3>>;  // identifier, occurrence and tag of each face, ascending

// The set sorts the faces and drops repeats, so features with the same faces in another order get
// equal keys.
Key KeyOf(const std::vector<Face>& faces) {
  std::set<std::array<int, 3>> key;
  for (const auto& [face, occurrence] : faces) key.insert({BXUtils().EntityGetIdentifier(face), occurrence, face});
  return {key.begin(), key.end()};
}

// Joins features that share a face; each group is known by its first feature.
class FaceSharers {
 public:
  explicit FaceSharers(std::size_t count) : next_(count) { std::iota(next_.begin(), next_.end(), 0); }

  void Add(int feature, const std::vector<Face>& faces) {
    for (const Face& face : faces) {
      // A face keeps its first owner. With features 0 {a}, 1 {b} and 2 {a, b}, adding 2 links it
      // to 0 through a, then links 1 to 0 through b. Both ends are sought anew for each face, as
      // the link before may have moved them.
      const int other = FirstOf(owner_.emplace(face, feature).first->second), own = FirstOf(feature);
      next_[std::max(own, other)] = std::min(own, other);
    }
  }
  int FirstOf(int feature) {
    while (next_[feature] != feature) feature = next_[feature] = next_[next_[feature]];
    return feature;
  }

 private:
  std::vector<int> next_;
  std::map<Face, int> owner_;
};

}  // namespace

FeatureGroups::FeatureGroups(const std::vector<std::vector<Face>>& features, const std::vector<int>& first,
                             const std::vector<int>& second)
    : statuses(features.size()) {
  const auto mark = [&](const std::vector<int>& positions, QOR::FeatureGroupStatus status) {
    for (const int position : positions) {
      if (position >= 0 && position < static_cast<int>(features.size())) statuses[position] = status;
    }
  };
  mark(second, QOR::FeatureGroupStatusSecond);
  // Comes after the second list, so a position in both ends as First.
  mark(first, QOR::FeatureGroupStatusFirst);
  // Must be complete before the next pass, since a First feature may come after one that shares
  // its face.
  std::set<Face> taken;
  for (std::size_t i = 0; i < features.size(); ++i) {
    if (statuses[i] == QOR::FeatureGroupStatusFirst) taken.insert(features[i].begin(), features[i].end());
  }

  FaceSharers sharers(features.size());
  for (std::size_t i = 0; i < features.size(); ++i) {
    if (statuses[i]) continue;
    if (std::ranges::any_of(features[i], [&](const Face& face) { return taken.contains(face); })) {
      statuses[i] = QOR::FeatureGroupStatusSecond;
    } else {
      sharers.Add(static_cast<int>(i), features[i]);
    }
  }

  std::map<int, std::map<Key, int>> members;  // those of equal faces once
  for (std::size_t i = 0; i < features.size(); ++i) {
    const int feature = static_cast<int>(i);
    if (!statuses[i]) members[sharers.FirstOf(feature)].emplace(KeyOf(features[i]), feature);
  }
  std::multimap<Key, std::vector<int>> ordered;
  for (const auto& [leader, group] : members) {
    std::vector<int>& positions = ordered.emplace(group.begin()->first, std::vector<int>())->second;
    for (const auto& [key, feature] : group) positions.push_back(feature);
  }
  for (auto& [key, group] : ordered) groups.push_back(std::move(group));
}

}  // namespace VOVERAD019

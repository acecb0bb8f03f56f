#pragma once

#include <map>
#include <utility>
#include <vector>

namespace VOVERAD019 {

class ConfigureManager2;
class Pattern;

// What has been found of vertices that repeat, for one configure: each question is worked out once.
class VertexPatternCache {
 public:
  using Vertices = std::vector<int>;

  explicit VertexPatternCache(ConfigureManager2& manager) : manager_(manager) {}

  // The vertices, if asked for, are written only when there are any.
  bool FindSatisfiedVertexPattern(Pattern& pattern, int vertex, Vertices* vertices = nullptr);
  // False when that was never asked. The index is -1 then, and also for a vertex that does not repeat.
  bool GetFoundVertexPatternIndex(const Pattern& pattern, int vertex, int& index) const;
  const Vertices& GetSatisfiedPattern(const Pattern& pattern, int index) const {
    return satisfied_.at(&pattern)[index];
  }
  bool IsMasterInASparseVertexPattern(int vertex);
  bool CanBeSparselyComputed(int vertex);

 private:
  int RecordSatisfiedPattern(Pattern& pattern, int vertex, const Vertices& vertices);

  ConfigureManager2& manager_;
  std::map<int, bool> areSparseMasters_, areSparselyComputed_;
  std::map<std::pair<int, const Pattern*>, int> indices_;  // by vertex, into the patterns that were found
  std::map<const Pattern*, std::vector<Vertices>> satisfied_;
};

}  // namespace VOVERAD019

/*
 * Remembers which vertices repeat together in a pattern, and whether a vertex can be treated
 * sparsely, so that the finder runs only on a miss. A search stores one list of vertices per group
 * and gives its members an index into it. Keys hold the address of the pattern, so a pattern must
 * stay in place while its entries are used.
 */
#include "configure/algorithm2/VertexPatternCache.h"

#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

bool VertexPatternCache::GetFoundVertexPatternIndex(const Pattern& pattern, int vertex, int& index) const {
  const auto found = indices_.find({vertex, &pattern});
  index = found == indices_.end() ? -1 : found->second;
  return found != indices_.end();
}

bool VertexPatternCache::FindSatisfiedVertexPattern(Pattern& pattern, int vertex, Vertices* vertices) {
  int index = -1;
  if (!GetFoundVertexPatternIndex(pattern, vertex, index)) {
    const Vertices found =
        VertexPatternFinder(*manager_.GetInteraction(), vertex).FindVertexPatternForEquivalenceClass(pattern);
    // A search without result is stored as -1, so it is not repeated either.
    index = found.empty() ? -1 : RecordSatisfiedPattern(pattern, vertex, found);
    indices_[{vertex, &pattern}] = index;
  }
  if (index >= 0 && vertices) *vertices = GetSatisfiedPattern(pattern, index);
  return index >= 0;
}

int VertexPatternCache::RecordSatisfiedPattern(Pattern& pattern, int vertex, const Vertices& vertices) {
  if (manager_.GetInteraction()->IsStructureSupportedForSparseSolving(&pattern)) {
    areSparseMasters_[vertices.front()] = true;
  }
  int index = -1;
  // If another member already has a list, its index is reused and no second list is stored.
  for (const int other : vertices) {
    if (other != vertex && GetFoundVertexPatternIndex(pattern, other, index) && index >= 0) break;
    index = -1;
  }
  std::vector<Vertices>& known = satisfied_[&pattern];
  if (index < 0) {
    index = static_cast<int>(known.size());
    known.push_back(vertices);
  }
  // If 5, 8 and 9 form the first list, all three get index 0 and need no further search. Entries
  // already there are kept.
  for (const int other : vertices) indices_.try_emplace({other, &pattern}, index);
  return index;
}

bool VertexPatternCache::IsMasterInASparseVertexPattern(int vertex) {
  const auto [entry, isNew] = areSparseMasters_.try_emplace(vertex);
  // Recording a pattern may have set this answer beforehand, and then the finder is not asked.
  if (isNew) entry->second = VertexPatternFinder(*manager_.GetInteraction(), vertex).IsMasterInASparseVertexPattern();
  return entry->second;
}

bool VertexPatternCache::CanBeSparselyComputed(int vertex) {
  const auto [entry, isNew] = areSparselyComputed_.try_emplace(vertex);
  if (isNew) entry->second = VertexPatternFinder(*manager_.GetInteraction(), vertex).CanBeSparselyComputed();
  return entry->second;
}

}  // namespace VOVERAD019

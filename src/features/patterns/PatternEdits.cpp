/*
 * Reads a list of edit actions as a walk along the old occurrences: keep and remove use up one of
 * them, add uses up none. From that walk come the number of old occurrences, the old place behind
 * each new one, and the old places that go. Apart from this, two patterns are compared occurrence
 * by occurrence.
 */
#include "features/patterns/PatternEdits.h"

#include <algorithm>

#include "diagnostics/ObjectComparison.h"
#include "features/patterns/Pattern.h"

namespace VOVERAD019 {

namespace {

// What a host may send besides says nothing.
bool IsOfExisting(QOR::EditFacePatternActionType action) {
  return action == QOR::EditFacePatternActionTypeKeep || action == QOR::EditFacePatternActionTypeRemove;
}

}  // namespace

int CountExisting(const PatternActionList& actions) {
  return static_cast<int>(std::ranges::count_if(actions, IsOfExisting));
}

// An empty list leaves everything where it is, and count matters in that case alone. Keep, Remove,
// Add, Keep gives 0, -1, 2: the removed one gets no entry but still moves the count on.
std::vector<int> FindPlacesAfter(const PatternActionList& actions, int count) {
  std::vector<int> places;
  for (int i = 0; actions.empty() && i < count; ++i) places.push_back(i);
  int before = 0;
  for (const QOR::EditFacePatternActionType action : actions) {
    if (action == QOR::EditFacePatternActionTypeAdd) places.push_back(-1);
    if (action == QOR::EditFacePatternActionTypeKeep) places.push_back(before);
    if (IsOfExisting(action)) ++before;
  }
  return places;
}

std::vector<int> FindRemoved(const PatternActionList& actions) {
  std::vector<int> removed;
  int before = 0;
  for (const QOR::EditFacePatternActionType action : actions) {
    if (action == QOR::EditFacePatternActionTypeRemove) removed.push_back(before);
    if (IsOfExisting(action)) ++before;
  }
  return removed;
}

int CompareOccurrences(const Pattern& a, const Pattern& b, TaggedEntity::CompareMode mode) {
  for (int i = 0; i < a.GetOccurrenceCount(); ++i) {
    const std::vector<Object*> mine = a.GetOccurrence(i, false), theirs = b.GetOccurrence(i, false);
    std::vector<TaggedEntity*> first(mine.begin(), mine.end()), second(theirs.begin(), theirs.end());
    if (const int difference = CompareObjectArrays(first, second, mode)) return difference;
  }
  return 0;
}

}  // namespace VOVERAD019

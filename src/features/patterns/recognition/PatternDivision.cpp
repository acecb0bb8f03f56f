/*
 * Splits grids along their empty rows and columns, and files patterns together with those similar
 * to them. AddPatternDataUnit sends a grid through DivideFoundPattern when division is switched on
 * and adds the parts one by one; other patterns are added whole. DivideFoundPattern looks for
 * bands of rows and columns that hold something, and takes each crossing of two bands as a
 * possible part, which it trims before deciding whether to keep it.
 */
#include <algorithm>

#include "features/patterns/recognition/FeaturePatternFinder.h"
#include "features/patterns/recognition/PatternDataUnitsInfo.h"

namespace VOVERAD019 {
namespace {

// Rows or columns from one to another, both included.
struct Range {
  int first, last;
  int GetCount() const { return last - first + 1; }
};

// What the empty ones leave between them.
template <class IsEmpty>
std::vector<Range> FindBands(int count, const IsEmpty& isEmpty) {
  std::vector<Range> bands;
  for (int i = 0; i < count; ++i) {
    if (isEmpty(i)) continue;
    // A gap before i opens a new band: with five columns of which column 2 is empty, the bands are
    // 0 to 1 and 3 to 4.
    if (bands.empty() || bands.back().last != i - 1) bands.push_back({i, i});
    bands.back().last = i;
  }
  return bands;
}

// Stops at one row or column even if that is empty too, so the count never falls to 0.
template <class IsEmpty>
void Shrink(Range& range, const IsEmpty& isEmpty) {
  while (range.first < range.last && isEmpty(range.first)) ++range.first;
  while (range.last > range.first && isEmpty(range.last)) --range.last;
}

}  // namespace

std::vector<std::unique_ptr<RectangularPatternDataUnit>> DivideFoundPattern(const RectangularPatternDataUnit& pattern) {
  const RectangularPatternDataUnit::Grid& grid = pattern.grid;
  const auto isEmpty = [&pattern](const Range& columns, const Range& rows) {
    for (int y = rows.first; y <= rows.last; ++y) {
      for (int x = columns.first; x <= columns.last; ++x) {
        if (pattern.GetIndex(x, y) >= 0) return false;
      }
    }
    return true;
  };
  const Range allColumns = {0, grid.xCount - 1}, allRows = {0, grid.yCount - 1};
  const auto columnBands = FindBands(grid.xCount, [&](int x) { return isEmpty({x, x}, allRows); });
  const auto rowBands = FindBands(grid.yCount, [&](int y) { return isEmpty(allColumns, {y, y}); });

  std::vector<std::unique_ptr<RectangularPatternDataUnit>> parts;
  for (const Range& columnBand : columnBands) {
    for (const Range& rowBand : rowBands) {
      Range columns = columnBand, rows = rowBand;
      // A band holds something across the whole grid, but perhaps not within this crossing, so its
      // edges are trimmed again. A crossing without features shrinks to a single place and fails
      // the test for three.
      Shrink(columns, [&](int x) { return isEmpty({x, x}, rows); });
      Shrink(rows, [&](int y) { return isEmpty(columns, {y, y}); });
      if (columns.GetCount() * rows.GetCount() < 3) continue;
      std::vector<int> indices;
      for (int y = rows.first; y <= rows.last; ++y) {
        for (int x = columns.first; x <= columns.last; ++x) indices.push_back(pattern.GetIndex(x, y));
      }
      // A wide band may hold few features, or none.
      if (std::ranges::count_if(indices, [](int index) { return index >= 0; }) < 3) continue;
      RectangularPatternDataUnit::Grid part = grid;
      part.xCount = columns.GetCount();
      part.yCount = rows.GetCount();
      // Spacings and directions are kept, so the origin has to move to the first remaining place
      // for the positions to stay true.
      part.origin = grid.GetPosition(columns.first, rows.first);
      parts.push_back(MakeRectangularPattern(std::move(indices), part));
    }
  }
  return parts;
}

void FeaturePatternFinder::AddPatternDataUnit(std::unique_ptr<PatternDataUnit> pattern, CandidateSets& sets) const {
  const auto add = [&sets](std::unique_ptr<PatternDataUnit> record) {
    const auto isSimilar = [&](const PatternDataUnitsInfo& set) { return record->IsSimilarTo(*set.records.front()); };
    auto set = std::ranges::find_if(sets, isSimilar);
    if (set == sets.end()) set = sets.emplace(set);
    // Several guesses may lead to one pattern.
    std::vector<int> sorted = record->indices;
    std::ranges::sort(sorted);
    // A new set knows nothing yet, so its first record is always added, and records.front() exists
    // for the next comparison.
    if (set->known.insert(std::move(sorted)).second) set->records.push_back(std::move(record));
  };
  const auto* const grid = dynamic_cast<const RectangularPatternDataUnit*>(pattern.get());
  if (!grid || !divideFoundPatterns_) return add(std::move(pattern));
  for (auto& part : DivideFoundPattern(*grid)) add(std::move(part));
}

}  // namespace VOVERAD019

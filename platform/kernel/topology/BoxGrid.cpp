#include "kernel/topology/BoxGrid.h"

namespace kernel {

double BoxGrid::CellSizeFor(std::vector<double> diagonals) {
  if (diagonals.empty()) return 1;
  const auto middle = diagonals.begin() + diagonals.size() / 2;
  std::nth_element(diagonals.begin(), middle, diagonals.end());
  return std::max(*middle, 1e-3);
}

double BoxGrid::Cells::Count() const {
  double count = 1;
  for (int i = 0; i < 3; ++i) count *= static_cast<double>(high[i] - low[i] + 1);
  return count;
}

BoxGrid::Cells BoxGrid::CellsOf(const Box& box) const {
  constexpr double kEnd = 1e15;  // beyond it numbers have no cells of their own
  Cells cells;
  for (int i = 0; i < 3; ++i) {
    cells.low[i] = static_cast<std::int64_t>(std::floor(std::clamp(box.low[i] / size_, -kEnd, kEnd)));
    cells.high[i] = static_cast<std::int64_t>(std::floor(std::clamp(box.high[i] / size_, -kEnd, kEnd)));
  }
  return cells;
}

template <class Visit>
void BoxGrid::ForEach(const Cells& cells, const Visit& visit) {
  for (std::int64_t x = cells.low[0]; x <= cells.high[0]; ++x)
    for (std::int64_t y = cells.low[1]; y <= cells.high[1]; ++y)
      for (std::int64_t z = cells.low[2]; z <= cells.high[2]; ++z)
        // Cells that share a key only cost a comparison of boxes.
        visit(static_cast<std::uint64_t>(x) * 0x9E3779B97F4A7C15u ^
              static_cast<std::uint64_t>(y) * 0xC2B2AE3D27D4EB4Fu ^
              static_cast<std::uint64_t>(z) * 0x165667B19E3779F9u);
}

void BoxGrid::Put(int item, const Box& box) {
  Remove(item);
  if (box.IsEmpty()) return;
  boxes_[item] = box;
  bounds_.Add(box);
  const Cells cells = CellsOf(box);
  if (cells.Count() > kMostCells) {
    large_.push_back(item);
    return;
  }
  ForEach(cells, [&](std::uint64_t key) {
    Cell& cell = cells_[key];
    cell.bounds.Add(box);
    cell.items.push_back(item);
  });
}

void BoxGrid::Remove(int item) {
  const auto found = boxes_.find(item);
  if (found == boxes_.end()) return;
  const Cells cells = CellsOf(found->second);
  if (cells.Count() > kMostCells) {
    std::erase(large_, item);
  } else {
    ForEach(cells, [&](std::uint64_t key) {
      const auto cell = cells_.find(key);
      if (cell == cells_.end()) return;
      std::erase(cell->second.items, item);
      if (cell->second.items.empty()) cells_.erase(cell);
    });
  }
  boxes_.erase(found);
}

std::vector<int> BoxGrid::Meeting(const Box& box) const {
  std::vector<int> items;
  if (box.IsEmpty()) return items;
  const auto offer = [&](int item) {
    if (boxes_.at(item).Meets(box)) items.push_back(item);
  };
  const Cells cells = CellsOf(box);
  if (cells.Count() > static_cast<double>(boxes_.size())) {
    for (const auto& [item, own] : boxes_)
      if (own.Meets(box)) items.push_back(item);
  } else {
    for (const int item : large_) offer(item);
    ForEach(cells, [&](std::uint64_t key) {
      if (const auto cell = cells_.find(key); cell != cells_.end() && cell->second.bounds.Meets(box))
        for (const int item : cell->second.items) offer(item);
    });
  }
  std::sort(items.begin(), items.end());
  items.erase(std::unique(items.begin(), items.end()), items.end());
  return items;
}

const Box* BoxGrid::BoxOf(int item) const {
  const auto found = boxes_.find(item);
  return found == boxes_.end() ? nullptr : &found->second;
}

}  // namespace kernel

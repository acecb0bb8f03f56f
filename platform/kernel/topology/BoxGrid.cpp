/*
 * Sorts items into cubic cells by their boxes, so that a question for what meets a box reads only
 * the cells it covers. A hash of a cell's indices leads through slots_ to its place in cells_; an
 * item over more than 64 cells goes to large_ instead. Put and Remove work out where an item
 * stands from its box in boxes_, so that map and the cells must change together.
 */
#include "kernel/topology/BoxGrid.h"

#include <bit>

namespace kernel {

constexpr std::size_t kFew = 4;  // items in a cell, mostly

double BoxGrid::CellSizeFor(std::vector<double> diagonals) {
  if (diagonals.empty()) return 1;
  // Of an even number it is the upper middle one: 1, 2, 5, 9 gives 5 and cells of 10. The lower
  // limit keeps the size above zero when the boxes are mere points.
  const auto middle = diagonals.begin() + diagonals.size() / 2;
  std::nth_element(diagonals.begin(), middle, diagonals.end());
  return std::max(2 * *middle, 1e-3);
}

double BoxGrid::Cells::Count() const {
  double count = 1;
  for (int i = 0; i < 3; ++i) count *= static_cast<double>(high[i] - low[i] + 1);
  return count;
}

void BoxGrid::Cell::Add(int item, const Box& box) {
  bounds.Add(box);
  if (entries.empty()) entries.reserve(kFew);
  entries.push_back({item, box});
}

void BoxGrid::Cell::Replace(int item, const Box& box) {
  bounds.Add(box);
  for (Entry& entry : entries)
    if (entry.item == item) entry.box = box;
}

void BoxGrid::Cell::Remove(int item) {
  std::erase_if(entries, [&](const Entry& entry) { return entry.item == item; });
}

void BoxGrid::Cell::AddMeeting(const Box& box, std::vector<int>& items) const {
  if (!bounds.Meets(box)) return;
  if (items.empty()) items.reserve(2 * kFew);
  for (const Entry& entry : entries)
    if (entry.box.Meets(box)) items.push_back(entry.item);
}

BoxGrid::Cells BoxGrid::CellsOf(const Box& box) const {
  constexpr double kEnd = 1e15;    // beyond it numbers have no cells of their own
  constexpr double kBeside = 0.4;  // parts have faces at round numbers, where no cell should end
  const auto cellAt = [&](double x) {
    // With cells of 2, x = 2 gives 1.4 and so cell 1, which runs from 1.2 to 3.2. The clamp comes
    // before the cast, as an integer cannot hold an infinite value.
    return static_cast<std::int64_t>(std::floor(std::clamp(x / size_ + kBeside, -kEnd, kEnd)));
  };
  return {{cellAt(box.low.x), cellAt(box.low.y), cellAt(box.low.z)},
          {cellAt(box.high.x), cellAt(box.high.y), cellAt(box.high.z)}};
}

template <class Visit>
void BoxGrid::ForEachKey(const Cells& cells, const Visit& visit) {
  for (std::int64_t x = cells.low[0]; x <= cells.high[0]; ++x)
    for (std::int64_t y = cells.low[1]; y <= cells.high[1]; ++y)
      for (std::int64_t z = cells.low[2]; z <= cells.high[2]; ++z)
        // Cells that share a key only cost a comparison of boxes.
        visit(static_cast<std::uint64_t>(x) * 0x9E3779B97F4A7C15u ^
              static_cast<std::uint64_t>(y) * 0xC2B2AE3D27D4EB4Fu ^
              static_cast<std::uint64_t>(z) * 0x165667B19E3779F9u);
}

template <class Visit>
void BoxGrid::ForEachCell(const Cells& cells, const Visit& visit) {
  if (cells.AreMany()) return visit(large_);
  ForEachKey(cells, [&](std::uint64_t key) { visit(At(key)); });
}

std::size_t BoxGrid::SlotOf(std::uint64_t key) const {
  const std::size_t last = slots_.size() - 1;  // their number is a power of two
  // Folds the high half in, since the mask keeps low bits only. The search below ends because free
  // slots remain.
  std::size_t slot = (key ^ key >> 32) & last;
  while (slots_[slot] && cells_[slots_[slot] - 1].key != key) slot = (slot + 1) & last;
  return slot;
}

BoxGrid::Cell& BoxGrid::At(std::uint64_t key) {
  if (const int known = slots_[SlotOf(key)]) return cells_[known - 1];
  // With 8 slots the fifth cell sets this off: 4 cells still in use ask for 20 slots and get 32.
  // Emptied cells leave only here, as searches for other keys may run across their slots. Cells
  // move, so a reference from At may die with the next call.
  if (2 * (cells_.size() + 1) > slots_.size()) {
    std::erase_if(cells_, [](const Cell& cell) { return cell.entries.empty(); });
    slots_.assign(std::bit_ceil(4 * (cells_.size() + 1)), 0);
    for (std::size_t i = 0; i < cells_.size(); ++i) slots_[SlotOf(cells_[i].key)] = static_cast<int>(i) + 1;
  }
  cells_.push_back({.key = key});
  slots_[SlotOf(key)] = static_cast<int>(cells_.size());
  return cells_.back();
}

void BoxGrid::Put(int item, const Box& box) {
  if (box.IsEmpty()) return Remove(item);
  const Cells cells = CellsOf(box);
  const auto known = boxes_.find(item);
  if (known != boxes_.end() && CellsOf(known->second) == cells) {
    ForEachCell(cells, [&](Cell& cell) { cell.Replace(item, box); });
    known->second = box;
  } else {
    // Comes before the emplace, as it needs the old box to find the old cells.
    Remove(item);
    ForEachCell(cells, [&](Cell& cell) { cell.Add(item, box); });
    boxes_.emplace(item, box);
  }
  bounds_.Add(box);
}

void BoxGrid::Remove(int item) {
  const auto known = boxes_.find(item);
  if (known == boxes_.end()) return;
  ForEachCell(CellsOf(known->second), [&](Cell& cell) { cell.Remove(item); });
  boxes_.erase(known);
}

std::vector<int> BoxGrid::Meeting(const Box& box) const {
  std::vector<int> items;
  const Box within = box.Common(bounds_);  // ways out of a body reach far beyond it
  if (within.IsEmpty()) return items;
  const Cells cells = CellsOf(within);
  if (cells.Count() > static_cast<double>(boxes_.size())) {
    for (const auto& [item, own] : boxes_)
      if (own.Meets(within)) items.push_back(item);
  } else {
    large_.AddMeeting(within, items);
    // Reads slots_ itself, as At would add a cell for a key it does not find.
    ForEachKey(cells, [&](std::uint64_t key) {
      if (const int known = slots_[SlotOf(key)]) cells_[known - 1].AddMeeting(within, items);
    });
  }
  // An item over several cells can come from each of them, and unique drops only neighbours.
  std::sort(items.begin(), items.end());
  items.erase(std::unique(items.begin(), items.end()), items.end());
  return items;
}

const Box* BoxGrid::BoxOf(int item) const {
  // The pointer dies when the item is removed or put into other cells; a Put within the same cells
  // changes the box behind it.
  const auto found = boxes_.find(item);
  return found == boxes_.end() ? nullptr : &found->second;
}

}  // namespace kernel

// Finds boxes that meet a box, at the cost of what lies there.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "kernel/geometry/Box.h"

namespace kernel {

// Items are numbers, each with its box. Cells are cubes.
class BoxGrid {
 public:
  explicit BoxGrid(double cellSize) : size_(cellSize) {}
  // Cells twice as large as the typical one of the boxes, which mostly stands in few of them then.
  static double CellSizeFor(std::vector<double> diagonals);

  void Put(int item, const Box& box);  // an item put in before is moved, cheaply if it stays in its cells
  void Remove(int item);
  std::vector<int> Meeting(const Box& box) const;  // ascending
  const Box* BoxOf(int item) const;
  const Box& Bounds() const { return bounds_; }  // encloses all that ever stood here

 private:
  struct Cells {
    std::int64_t low[3], high[3];
    double Count() const;
    bool AreMany() const { return Count() > 64; }  // what would fill them stands in a list of its own
    bool operator==(const Cells&) const = default;
  };
  // Entries lie side by side: most of what a question looks at does not meet it. The bounds enclose all that ever stood
  // in the cell, and spare most questions even that.
  struct Cell {
    struct Entry {
      int item;
      Box box;
    };
    std::uint64_t key = 0;
    Box bounds;
    std::vector<Entry> entries;

    void Add(int item, const Box& box);
    void Replace(int item, const Box& box);
    void Remove(int item);
    void AddMeeting(const Box& box, std::vector<int>& items) const;
  };
  Cells CellsOf(const Box& box) const;
  template <class Visit>
  static void ForEachKey(const Cells& cells, const Visit& visit);
  template <class Visit>
  void ForEachCell(const Cells& cells, const Visit& visit);  // in which an item stands
  std::size_t SlotOf(std::uint64_t key) const;               // a free one when there is no such cell
  Cell& At(std::uint64_t key);

  double size_;
  Box bounds_;
  std::unordered_map<int, Box> boxes_;
  std::vector<Cell> cells_;
  std::vector<int> slots_ = {0, 0};  // places in that list plus one, by key; at least half of them are free
  Cell large_;
};

}  // namespace kernel

// Finds boxes that meet a box, at the cost of what lies there.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "kernel/geometry/Box.h"

namespace kernel {

// Items are numbers, each with its box. Cells are cubes; what would fill many of them stands in a list of its own.
class BoxGrid {
 public:
  explicit BoxGrid(double cellSize) : size_(cellSize) {}
  // Cells as large as the typical one of the boxes.
  static double CellSizeFor(std::vector<double> diagonals);

  void Put(int item, const Box& box);  // an item put in before is moved
  void Remove(int item);
  std::vector<int> Meeting(const Box& box) const;  // ascending
  const Box* BoxOf(int item) const;
  const Box& Bounds() const { return bounds_; }  // encloses all that ever stood here

 private:
  static constexpr std::int64_t kMostCells = 64;
  struct Cells {
    std::int64_t low[3], high[3];
    double Count() const;
  };
  Cells CellsOf(const Box& box) const;
  template <class Visit>
  static void ForEach(const Cells& cells, const Visit& visit);

  // The bounds enclose all that ever stood in the cell, and spare most questions the look at its items.
  struct Cell {
    Box bounds;
    std::vector<int> items;
  };

  double size_;
  Box bounds_;
  std::unordered_map<int, Box> boxes_;
  std::unordered_map<std::uint64_t, Cell> cells_;
  std::vector<int> large_;
};

}  // namespace kernel

#pragma once

#include <vector>

#include "geometry/AlignedBox.h"

namespace VOVERAD019 {

// Finds the boxes that reach into another one without looking at all of them.
class BoxTree {
 public:
  struct Item {
    AlignedBox box;
    int number = 0;
  };

  explicit BoxTree(std::vector<Item> items);

  std::vector<int> FindOverlapping(const AlignedBox& box) const;  // the numbers, ascending

 private:
  void Arrange(std::size_t first, std::size_t last, int axis);
  void Find(std::size_t first, std::size_t last, const AlignedBox& box, std::vector<int>& found) const;

  std::vector<Item> items_;         // the middle one of a range parts it into halves, and so on
  std::vector<AlignedBox> around_;  // at the middle of a range: the box around all of it
};

}  // namespace VOVERAD019

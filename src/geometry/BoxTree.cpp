/*
 * Keeps boxes in a balanced search tree that needs no links, because the node of a range is its
 * middle item and the halves beside it are the children. Arrange orders the items once, at
 * construction, and records in around_ the box enclosing a whole range. Find walks the same ranges
 * and drops one as soon as that box misses the query. Both must therefore compute the middle
 * alike.
 */
#include "geometry/BoxTree.h"

#include <algorithm>

namespace VOVERAD019 {
namespace {

void Enclose(AlignedBox& box, const AlignedBox& other) {
  for (double Vec::*axis : {&Vec::x, &Vec::y, &Vec::z}) {
    box.low.*axis = std::min(box.low.*axis, other.low.*axis);
    box.high.*axis = std::max(box.high.*axis, other.high.*axis);
  }
}

}  // namespace

// The size is read from items_, not from the moved parameter, so items_ must stay declared before
// around_.
BoxTree::BoxTree(std::vector<Item> items) : items_(std::move(items)), around_(items_.size()) {
  Arrange(0, items_.size(), 0);
}

void BoxTree::Arrange(std::size_t first, std::size_t last, int axis) {
  if (first == last) return;
  constexpr double Vec::*kAxes[] = {&Vec::x, &Vec::y, &Vec::z};
  const std::size_t middle = (first + last) / 2;
  // Low plus high is twice the centre, which orders the items just as well.
  const auto place = [&](const Item& item) { return item.box.low.*kAxes[axis] + item.box.high.*kAxes[axis]; };
  std::ranges::nth_element(items_.begin() + first, items_.begin() + middle, items_.begin() + last, {}, place);
  around_[middle] = items_[middle].box;
  for (const auto& [from, to] : {std::pair(first, middle), std::pair(middle + 1, last)}) {
    Arrange(from, to, (axis + 1) % 3);
    // The child's enclosing box is complete only after its own Arrange, hence the recursion first.
    if (from != to) Enclose(around_[middle], around_[(from + to) / 2]);
  }
}

std::vector<int> BoxTree::FindOverlapping(const AlignedBox& box) const {
  std::vector<int> found;
  Find(0, items_.size(), box, found);
  std::ranges::sort(found);
  return found;
}

void BoxTree::Find(std::size_t first, std::size_t last, const AlignedBox& box, std::vector<int>& found) const {
  const std::size_t middle = (first + last) / 2;
  // The empty range must be tested first, since its middle may lie one past the last element.
  if (first == last || !DoBoxesOverlap(around_[middle], box)) return;
  if (DoBoxesOverlap(items_[middle].box, box)) found.push_back(items_[middle].number);
  Find(first, middle, box, found);
  Find(middle + 1, last, box, found);
}

}  // namespace VOVERAD019

// Where faces of one plane come to meet.
#pragma once

#include <array>
#include <functional>
#include <set>
#include <vector>

#include "toolkit/change/Gaps.h"

namespace toolkit {

// Two faces that are left on either side of taken ones, all in one plane, as the rims of two plates beside that of a
// bend. They become one with what was between them, so that the gap closes as if nothing had parted them, and part again
// from corner to corner.
class Seams {
 public:
  Seams(const Net& net, const std::set<int>& taken, const std::function<bool(int, int)>& isOne);

  bool IsEmpty() const { return seams_.empty(); }
  std::set<int> GetSides() const;
  // Answers what is still taken: that which stood across the plane.
  Gaps::Taken Join(Net& net, const Gaps::Taken& taken);
  // Adds edges without a curve. False where two sides do not meet at two corners.
  bool Part(Net& net) const;

 private:
  struct Seam {
    std::array<int, 2> sides;
    std::set<int> between;
    std::array<Net::Face, 2> faces;  // the sides as they were
    std::array<std::set<int>, 2> edges;
  };
  static bool Part(Net& net, const Seam& seam);

  std::vector<Seam> seams_;
};

}  // namespace toolkit

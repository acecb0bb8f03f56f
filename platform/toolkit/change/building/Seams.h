// Where faces of one plane come to meet.
#pragma once

#include <array>
#include <functional>
#include <set>
#include <vector>

#include "toolkit/change/building/Gaps.h"

namespace toolkit {

// Two faces of one plane that have become one part again, from corner to corner: by what each bounded before. The new
// edge has no curve yet. False where they do not meet at two corners.
bool PartFaces(Net& net, const Net& before, const std::array<int, 2>& sides);
// The face with which another one has become one; -1 for none. Who is asked about many has the sides of the edges
// ready.
using SidesOfEdges = kernel::NetList<Around::Sides>;
int FindJoined(const Net& net, const SidesOfEdges& sides, const Net& before, const SidesOfEdges& sidesBefore, int face);

// Two faces that are left on either side of taken ones, all in one plane, as the rims of two plates beside that of a
// bend. They become one with what was between them, so that the gap closes as if nothing had parted them, and part
// again afterwards.
class Seams {
 public:
  Seams(const Net& net, const std::set<int>& taken, const std::function<bool(int, int)>& isOne, bool withEnds);

  bool IsEmpty() const { return seams_.empty(); }
  std::set<int> GetSides() const;
  // Answers what is still taken: that which stood across the plane.
  Gaps::Taken Join(Net& net, const Gaps::Taken& taken) const;
  bool Part(Net& net, const Net& before) const;

 private:
  struct Seam {
    std::vector<int> sides;
    std::set<int> between;
  };
  std::vector<Seam> seams_;
};

}  // namespace toolkit

// Faces that may have gone by a place: it lay on one side of them, and where it has come to lies on the other.
#pragma once

#include <set>
#include <vector>

#include "kernel/topology/BoxGrid.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// Round all that a round surface encloses as far along it as a room reaches; empty for one that is open.
kernel::Box EnclosedBy(const kernel::Surface& surface, const kernel::Box& room);

// Of thousands it asks few: parallel planes by their order, and what encloses something only about places in there.
class Passers {
 public:
  // All places that are asked for lie in the room.
  Passers(const Shape& shape, const std::set<int>& faces, const kernel::Box& room);
  bool HaveGoneBy(const kernel::Vec3& from, const kernel::Vec3& to) const;

 private:
  // Parallel planes that went as far.
  struct Stack {
    kernel::Vec3 normal;
    double shift;
    std::vector<double> heights;  // as they were, ascending
  };
  bool AddPlane(int face);
  bool AddRound(int face, const kernel::Box& room);
  bool HasGoneBy(int face, const kernel::Vec3& from, const kernel::Vec3& to) const;

  const Shape& shape_;
  std::vector<Stack> stacks_;
  kernel::BoxGrid were_, are_;  // round faces, by what they enclose
  std::vector<int> others_;
};

}  // namespace toolkit

// Where faces went in a change. Whatever it did to the body lies there: the rest has the shape that it had.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "toolkit/change/Around.h"

namespace toolkit {

class Swept {
 public:
  // The net as it was read, with the surfaces that its faces were to get, and as it came out. Where faces were removed
  // the others may have to grow far into the gap.
  Swept(const Net& before, const Net& wished, const Net& after, const std::set<int>& removed, bool mayGrow);

  // Whether every edge that came, went or changed did so where faces went.
  bool HoldsAll() const;

 private:
  struct Way {
    kernel::SurfacePtr from, to;                              // null: the face came or went
    int before = -1, after = -1;                              // its places in the nets
    bool isTurned = false;                                    // the outside of one surface is the inside of the other
    mutable std::optional<std::array<kernel::Box, 2>> rooms;  // where the face went, and where it lies now
  };
  kernel::Box RoomOf(const Way& way) const;
  bool Holds(const Way& way, const kernel::Vec3& p) const;
  bool Holds(const kernel::Vec3& p) const;
  bool HoldsChanges(const Net& from, const std::set<int>& gone, const Net& to) const;

  const Net &before_, &after_;
  const bool mayGrow_;
  std::vector<Way> ways_;
  std::set<int> left_, reached_;  // the faces of these ways in the net before and after
};

}  // namespace toolkit

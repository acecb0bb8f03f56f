// Where faces went in a change. Whatever it did to the body lies there: the rest has the shape that it had.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "toolkit/change/Around.h"

namespace toolkit {

class Swept {
 public:
  // The net as it was read, with the surfaces that its faces were to get, and as it came out. Where faces were removed
  // the others may have to grow far into the gap. A face that others ran over on its way went nowhere: they must have
  // gone wherever it has left the body.
  Swept(const Net& before, const Net& wished, const Net& after, const std::set<int>& removed,
        const std::set<int>& overrun, bool mayGrow);

  // Whether every edge that came, went or changed did so where faces went, and nothing went that still lies open.
  bool HoldsAll() const;

  // Points of what went though no moved face has cut it off: the body must have grown over them.
  std::vector<kernel::Vec3> Buried() const;

 private:
  struct Way {
    kernel::SurfacePtr from, to;  // null: the face came or went
    int before = -1, after = -1;  // its places in the nets
    bool isTurned = false;        // the outside of one surface is the inside of the other
  };
  // How far a face that is not flat reaches: on its way, and where it lies now.
  struct Room {
    kernel::Box way, now;
    bool isNested = false;  // one surface lies within the other
  };
  Room RoomOf(const Way& way) const;
  bool Holds(const Way& way, const kernel::Vec3& p) const;
  bool Holds(const kernel::Vec3& p) const;
  std::vector<std::set<int>> OverrunPlaces() const;
  bool IsCovered(const std::set<int>& place) const;
  bool HoldsChanges(const Net& from, const std::set<int>& gone, const Net& to) const;

  const Net &before_, &after_;
  const bool mayGrow_;
  std::set<int> changed_;  // faces of the net before that were to change, or to go
  std::vector<Way> ways_;
  mutable std::map<const Way*, Room> rooms_;  // those that were asked for
  std::set<int> left_, reached_;              // the faces of these ways in the net before and after
};

}  // namespace toolkit

// Where the changed faces went past. Only there may a change bring material or take it away.
#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Inside.h"
#include "toolkit/change/building/Proposal.h"
#include "toolkit/change/building/Task.h"
#include "toolkit/change/placing/Survivors.h"

namespace toolkit {

class Swept {
 public:
  // Where faces were cut each has gone wherever its surface did.
  Swept(const Task& task, const Shape& shape, const Proposal& proposal, const Survivors& now, bool isCut);

  // Whether faces that kept their surfaces meet anew only where a changed one left them room, or made it.
  bool HoldsNewEdges() const;
  // The same of those that meet no more. It is asked once the change is written.
  bool HoldsOldEdges() const;

 private:
  // Asks about a place those of many things that may matter there.
  class Reaches {
   public:
    explicit Reaches(const std::vector<std::optional<kernel::Box>>& boxes);  // none: it may matter anywhere
    template <class Holds>
    bool HoldsAny(const kernel::Vec3& p, const Holds& holds) const {
      return std::ranges::any_of(anywhere_, holds) || std::ranges::any_of(grid_.Meeting({p, p}), holds);
    }

   private:
    std::vector<int> anywhere_;
    kernel::BoxGrid grid_;
  };
  // A face that kept its surface, and whether the one beside it lay and lies all below it, or all above it: with
  // thousands of edges that is asked when it matters.
  struct Bound {
    int face;
    std::optional<bool> isBelow = {}, isAbove = {};
  };
  struct Way {
    kernel::SurfacePtr from, to;  // null: nothing is left of it
    bool wasForward = true, isForward = true;
    bool isTurnedOver = false;  // looks the other way since others did not give way to it
    int before = -1;
    mutable std::optional<bool> hasShrunk = {};  // a round surface within itself
    mutable std::optional<bool> isEnd = {};      // of a slot or a rib
    mutable std::vector<Bound> bounds = {};
    mutable std::optional<Reaches> boundsAt = {};  // once a place was asked about
  };
  // Whether changed faces have gone past a point: on and off again, as their own material sees it.
  struct Past {
    bool outwards = false, inwards = false;
  };
  // A net with the entities that changed faces bound, which go where those lead them.
  struct State {
    const Net* net;
    std::vector<char> isUsed, isLed, isEndLed;  // edges, edges, vertices
  };
  std::set<int> FindOverrun(const std::vector<char>& isChanged) const;
  bool IsLeftOpen(const Around::Sides& sides, const kernel::Vec3& p) const;
  State StateOf(const Net& net, const std::vector<char>& isChanged) const;
  bool HasShrunk(const Way& way) const;
  bool HasComeBy(const Way& way, const kernel::Vec3& p) const;
  bool EndsOnWay(const Way& way, int bound, const kernel::Vec3& p) const;
  bool EndsBefore(const Way& way, const kernel::Vec3& p, bool hasSunk) const;
  std::vector<Bound> FindBounds(const Way& way) const;
  bool LiesAcross(const Way& way, const kernel::Surface& bound, bool isAbove) const;
  kernel::Box FindRoom() const;
  Reaches FindReaches() const;
  Reaches FindReachesOf(const Way& way) const;
  Past PastAt(const kernel::Vec3& p) const;
  bool HasMovedAway(int face) const;
  bool FindMovedAway(int face) const;
  static std::vector<kernel::Interval> MissingOf(const State& from, int edge, const State& to, int place);
  bool MayBeAnywhere(const Net& net, const Around::Sides& sides) const;
  bool Holds(const State& from, const State& to) const;
  bool HoldsAt(const State& from, const State& to, const Around::Sides& sides, int edge, const kernel::Interval& piece,
               double share) const;

  const Blends& blends_;
  const Survivors& now_;
  const bool isCut_;
  const Shape& shape_;
  const Net &before_, &after_;
  const bool isSolid_;
  std::vector<Way> ways_;
  std::set<int> overrun_;                                     // faces of the net before
  std::set<int> free_;                                        // tags of faces that may meet anywhere
  mutable std::map<int, bool> hasMovedAway_;                  // those that were asked about
  mutable kernel::Box room_;                                  // round all places that are asked about
  mutable std::optional<Reaches> reaches_;                    // of the ways, once a place was asked about
  mutable std::vector<std::pair<int, kernel::Box>> beneath_;  // by blend, once a place was asked about
  State was_, is_;
};

}  // namespace toolkit

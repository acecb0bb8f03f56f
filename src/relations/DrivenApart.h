#pragma once

#include <functional>
#include <memory>
#include <set>
#include <vector>

namespace VOVERAD019 {

class Interaction;
class Relation;

// The distances that a staged edit drives. With each end goes what the host has told the distance to, and what found
// intent ties to that. What the host holds together but looks alike at both ends can go with neither, and stays: what
// the host has said wins over what is found.
class DrivenApart {
 public:
  explicit DrivenApart(Interaction& interaction);

  // Whether an entity parts from some of the others, though it looks tied to them.
  bool Leaves(int entity, const std::set<int>& others) const;

 private:
  struct Parting {
    std::set<int> first, second;  // what goes with each end
    std::set<int> neither;
  };

  std::vector<Parting> partings_;
  std::set<int> ends_;
};

// Whether the host holds a distance that the edit changes in another way, too. Then it has said too much.
bool IsChangedDistanceHeld(Interaction& interaction);

// Of which bevels the host has told the whole shape, by the edges at which they end, and where the faces lie on which
// they rest. Such a one need not be made again as large as it was: that could break what is told. Not of one that a
// pattern or mirror repeats: all of them stay alike. Lives as long as a configure.
class ToldBevels {
 public:
  explicit ToldBevels(Interaction& interaction);
  ~ToldBevels();
  bool IsTold(int face) const;

 private:
  struct Known;

  Interaction& interaction_;
  const std::unique_ptr<Known> known_;
};

// Whether a relation of an edge of a bevel says nothing of that: it goes round and takes the edge along, or the edge is
// told where the face lies on which it is. How far a round one reaches there may be told, too, unless the edit changes
// just that, or has reached the other face on which the bevel rests.
bool LeavesBevelAlone(const Relation& relation, int edge, int bevel, const std::function<bool(int)>& isReached);

}  // namespace VOVERAD019

#pragma once

#include <set>
#include <vector>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class Node;
class Object;
class Solver;

// Relations and classes of the host that do not hold in the model as it is, and that the edit is not about. It brings
// them about where it can, and is done without them where it cannot.
class OpenIntent {
 public:
  using Objects = std::set<const Object*, TaggedEntityPtrLessThan>;

  // Looks through what the solver is to hold, or only through some of it.
  explicit OpenIntent(const Solver& solver, const std::set<int>* among = nullptr);
  // Before the configure: relations that were so when the host last updated. Nothing moves for them.
  static Objects FindRefused(Interaction& interaction);
  const Objects& GetObjects() const { return objects_; }

  // Of what is solved.
  void LeaveOut() const;
  void PutBack() const;

 private:
  template <class Nodes>
  void AddIfOpen(Object& object, const Nodes& nodes);

  Objects objects_;
  std::vector<Node*> nodes_;
};

}  // namespace VOVERAD019

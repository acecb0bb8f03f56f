#pragma once

#include <list>
#include <map>
#include <set>
#include <utility>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ContourFlange;
class Corner;
class EntityChangesForUpdate;
class UpdateManager;

// Moves the thickness faces where the columns of a flange meet.
class ContourFlangeCornerUpdateHelper {
 public:
  using Corners = std::set<Corner*, TaggedEntityPtrLessThan>;
  // By row of the first column: whether the planes that end its plate at the bends before and after it have moved.
  using HealPlaneMoves = std::map<int, std::pair<bool, bool>>;

  // Of the edited corners and their plates. Lists must outlive the helper.
  ContourFlangeCornerUpdateHelper(UpdateManager& update, ContourFlange& flange, const Corners& corners,
                                  const std::set<int>& plates, const HealPlaneMoves& moves);
  ~ContourFlangeCornerUpdateHelper();

  // Faces that have been seen keep their change.
  void DetermineThicknessFaceTransforms(std::set<int>& seen, EntityChangesForUpdate& changes);
  const std::list<std::pair<int, int>>& GetBendPositions() const;  // column and row of bends that must follow
  const std::map<Corner*, double>& GetGapSizes() const;
};

}  // namespace VOVERAD019

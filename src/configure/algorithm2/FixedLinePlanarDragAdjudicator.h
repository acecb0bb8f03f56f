#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class ConfigureManager2;
class EntityCollections;
class Interaction;

// Recognises a drag in the plane that cannot work: the selection moves as one with parallel lines, and one of it is
// fixed.
class FixedLinePlanarDragAdjudicator {
 public:
  using Pairs = std::vector<RefDefPair>;

  explicit FixedLinePlanarDragAdjudicator(ConfigureManager2& manager);

  bool IsAdjudicationRequired(const EntityCollections& collections, const Pairs& selected) const;
  bool IsFixedLineSelectionFailure(const Pairs& selected) const;  // the operation is told, and reports it

 private:
  static bool AreParallelLines(const Pairs& pairs);

  ConfigureManager2& manager_;
  Interaction& interaction_;
};

}  // namespace VOVERAD019

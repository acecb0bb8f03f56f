#pragma once

#include <set>

#include "configure/ExhaustiveSimilarEntitySearcher.h"

namespace VOVERAD019 {

// The conics whose rho an edit changes: those that it drags, and all that must stay like them.
class ConicsWithChangeableRho : public ExhaustiveSimilarEntitySearcher {
 public:
  using ExhaustiveSimilarEntitySearcher::ExhaustiveSimilarEntitySearcher;

  void PopulateFromOperationSeeds();
  bool EntityHasChangeableRho(int entity) const { return conics_.contains(entity); }

 private:
  Tags FindSectionSimilarEntities(int) override { return {}; }
  Tags FindOffsetSimilarEntities(int) override { return {}; }
  Tags FindCoincidentSimilarEntities(int) override { return {}; }

  std::set<int> conics_;
};

}  // namespace VOVERAD019

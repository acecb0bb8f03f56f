#pragma once

#include <set>

#include "configure/ExhaustiveSimilarEntitySearcher.h"

namespace VOVERAD019 {

// The conics whose rho an edit changes: those that it drags, and all that must stay like them.
class ConicsWithChangeableRho : public ExhaustiveSimilarEntitySearcher {
 public:
  explicit ConicsWithChangeableRho(ConfigureManagerBase& owner);  // knows those that are dragged

  void PopulateFromOperationSeeds();  // and now the others
  bool EntityHasChangeableRho(int entity) const { return conics_.contains(entity); }

 private:
  Tags FindSectionSimilarEntities(int) override { return {}; }
  Tags FindOffsetSimilarEntities(int) override { return {}; }
  Tags FindCoincidentSimilarEntities(int) override { return {}; }

  void Add(const Tags& entities);

  std::set<int> seeds_;
  std::set<int> conics_;
};

}  // namespace VOVERAD019

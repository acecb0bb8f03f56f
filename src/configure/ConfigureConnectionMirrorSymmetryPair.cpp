#include "configure/ConfigureConnectionMirrorSymmetryPair.h"

#include "configure/ConfigureConnectionArray.h"
#include "features/Mirror.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

std::pair<int, int> ConfigureConnectionMirrorSymmetryPair::GetPairEntities() const {
  return {pair_.second.first->GetEntityTag(), pair_.second.second->GetEntityTag()};
}

int ConfigureConnectionMirrorSymmetryPair::GetPartner(int entity) const {
  const auto [first, second] = GetPairEntities();
  if (entity == first) return second;
  return entity == second ? first : 0;
}

std::vector<int> ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionGetAllFaces() const {
  const auto [first, second] = GetPairEntities();
  return {first, second};
}

std::vector<int> ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionGetNextSteps(int entity,
                                                                                        Interaction&) const {
  const int partner = GetPartner(entity);
  return partner ? std::vector{partner} : std::vector<int>();
}

bool ConfigureConnectionMirrorSymmetryPair::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(pair_.first, pair_.second, isConfigured);
  return isConfigured;
}

void ConfigureConnectionMirrorSymmetryPair::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionMirrorSymmetryPair(std::make_unique<ConfigureConnectionMirrorSymmetryPair>(*this));
}

}  // namespace VOVERAD019

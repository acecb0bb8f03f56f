// What an edit means for features and plates as a whole.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

bool ConnectedFeatures::SetPlatesChangingRadius() {
  std::set<int> plates;
  manager_.GetOperationsManager()->GetPlatesChangingRadius(plates);
  if (!plates.empty() && !AddPlatesChangingRadiusWith(plates)) return false;
  manager_.GetSolver()->Sheetmetal().SetPlatesChangingRadius(plates);
  return true;
}

std::vector<int> ConnectedFeatures::CalculateRecreateFeatures() {
  std::vector<int> seeds;
  manager_.GetOperationsManager()->GetSeedCPFs(seeds);
  std::set<int> features(seeds.begin(), seeds.end());
  std::ranges::copy_if(processedComplexFeatures_, std::inserter(features, features.end()),
                       [this](int feature) { return IsCPFAbleToMove(feature); });
  if (!features.empty()) CompleteRecreateFeatures(features);
  return {features.begin(), features.end()};
}

}  // namespace VOVERAD019

#pragma once

#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class Dir;

// Moves groups of faces away from an axis, and along it.
class RadiateFacesOperation : public Operation {
 public:
  RadiateFacesOperation(Interaction* interaction, const std::vector<std::vector<int>>& groups, const Vec& centre,
                        const Dir& direction);
  ~RadiateFacesOperation() override;

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  const std::vector<std::vector<int>>& GetFaceGroups() const { return groups_; }
  void SetRadiateValues(const std::vector<double>& radial, const std::vector<double>& axial);  // one for each group

 private:
  std::vector<std::vector<int>> groups_;
};

}  // namespace VOVERAD019

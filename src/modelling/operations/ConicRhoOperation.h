#pragma once

#include <map>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Changes the fullness of conic edges in profiles.
class ConicRhoOperation : public Operation {
 public:
  ConicRhoOperation(Interaction* interaction, const std::vector<int>& conics);

  QOR::OperationType GetType() const override;
  bool AddLateSolverData(Solver& solver) override;
  void ResetConfigure() override;
  bool Reset() override;
  bool CheckRelation(Solver& solver, int& status, Relation* relation) override;
  QOR::ResultType StepDragConicRho(const std::vector<double>& rhos) override;  // one for each conic

  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;  // replaces the list
  std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const override;
  int GetChangeableRhoConics(RefDefPairSet& conics) override;
  const std::vector<int>& GetConics() const { return conics_; }
  const std::vector<double>& GetRhos() const { return rhos_; }

 private:
  void ReadRhos();

  const std::vector<int> conics_;
  std::vector<double> rhos_;            // of each conic
  std::map<int, std::size_t> leaders_;  // by which of them each one goes: itself, or a copy that is as full
};

}  // namespace VOVERAD019

#pragma once

#include <set>
#include <vector>

#include "geometry/Dir.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Moves groups of faces away from an axis, and along it. Each group is rigid and has distances of its own.
class RadiateFacesOperation : public Operation {
 public:
  RadiateFacesOperation(Interaction* interaction, const std::vector<std::vector<int>>& groups, const Vec& centre,
                        const Dir& direction);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  bool Reset() override;
  void SetupForSolve(Solver& solver) override;
  QOR::ResultType GetNewValue(double& radial) const override;  // of the first group

  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  bool AddFaceChanges(FaceChanger& changer) override;

  const std::vector<std::vector<int>>& GetFaceGroups() const { return groups_; }
  const Vec& GetCentre() const { return centre_; }
  const Dir& GetAxisDirection() const { return direction_; }
  void SetRadiateValues(const std::vector<double>& radial, const std::vector<double>& axial);  // one for each group
  const std::vector<double>& GetRadialValues() const { return radial_; }
  const std::vector<double>& GetAxialValues() const { return axial_; }

 private:
  bool HoldsNewRules() const;  // of the host's interface

  const std::vector<std::vector<int>> groups_;
  const Vec centre_;
  const Dir direction_;
  std::vector<double> radial_, axial_;           // none before the first step
  std::vector<Bond*> radialBonds_, axialBonds_;  // the solver's, by group
  std::set<int> facesNotSolved_;                 // the toolkit moves them by itself
};

}  // namespace VOVERAD019

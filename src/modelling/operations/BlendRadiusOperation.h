#pragma once

#include <optional>
#include <set>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class ConfigureManagerBase;

// Gives blends another radius. Blends of one chain go together.
class BlendRadiusOperation : public Operation {
 public:
  // Without a radius it starts with the one that the blends have.
  BlendRadiusOperation(Interaction* interaction, const std::vector<int>& blends, const double* radius);

  QOR::OperationType GetType() const override;
  void ResetConfigure() override;
  bool Reset() override;
  void SetNodesForBetweenStatusCheck(Solver& solver) override;
  QOR::ResultType SetNewValue(double radius) override;
  QOR::ResultType GetNewValue(double& radius) const override;

  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;
  void GetFixedRDPs(RefDefPairs& pairs) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  bool IsEntityBeingEditedAsBlend(int entity) const override;
  void GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) override;
  std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const override;
  bool AddFaceChanges(FaceChanger& changer) override;

  const std::vector<int>& GetBlends() const { return blends_; }

  // Hands the blend to the solver, once: after that it has no unders. What it rests on moves with it, some of that is
  // to be fixed.
  struct Unders {
    std::vector<int> all;
    std::vector<int> fixed;
  };
  Unders AddBlendToSolver(Solver& solver, int blend);
  double GetRadius() const { return radius_.value_or(0); }
  bool ShouldFixUnder(int face) const;
  // What the configure says of blends that move their unders along.
  void CollectFreeUnders(ConfigureManagerBase& manager);

 private:
  std::vector<int> GetUnders(int blend) const;
  void ReadRadius();

  std::vector<int> blends_;
  std::optional<std::vector<int>> roundBlends_;  // of these the cylinders, once they were asked for
  std::set<int> processedBlends_;                // in the solver already
  std::set<int> freeUnders_;                     // follow the blend
  std::optional<double> radius_;
  Bond* radiusBond_ = nullptr;  // the solver's
};

}  // namespace VOVERAD019

#pragma once

#include "geometry/Vec.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Scales entities about a centre.
class DragScaleValueOperation : public Operation {
 public:
  DragScaleValueOperation(Interaction* interaction, const std::vector<int>& entities, const Vec& centre);

  QOR::OperationType GetType() const override;
  void ResetConfigure() override;
  void SetupForSolve(Solver& solver) override;
  void SetNodesForBetweenStatusCheck(Solver& solver) override;

  QOR::ResultType SetNewValue(double scale) override;
  QOR::ResultType GetNewValue(double& scale) const override;
  QOR::ResultType GetPosition(Vec& position) const override;

  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;
  void GetNonBlendFaces(std::vector<int>& faces) override;
  std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const override;
  bool AddFaceChanges(FaceChanger& changer) override;
  const std::vector<int>& GetEntitiesToScale() const { return entities_; }
  const Vec& GetScaleCentre() const { return centre_; }

 private:
  const std::vector<int> entities_;
  const Vec centre_;
  double scale_ = 1;
};

}  // namespace VOVERAD019

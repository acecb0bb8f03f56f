#pragma once

#include "configure/ConfigureConnection.h"
#include "features/chamfers/ChamferDataUnit.h"

namespace VOVERAD019 {

class UpdateManager;

// A chamfer that follows the faces which it was cut from. In another array its state begins anew.
class DependentChamferConnection : public NewConfigureConnection {
 public:
  explicit DependentChamferConnection(const ChamferDataUnit& chamfer)
      : NewConfigureConnection(ConfigureConnectionTypeDependentChamfer), chamfer_(chamfer) {}

  const ChamferDataUnit& GetChamferData() const { return chamfer_; }
  // From the edges of a profile to the faces swept from them. False when not all could be mapped; some may be.
  bool MapSweptDependentChamferConnections(const UpdateManager& updateManager) {
    return chamfer_.MapToSweptFacesIfEntitiesAreProfileEdges(updateManager);
  }

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  std::vector<int> GetAllMasterFaces() const override { return chamfer_.GetFlatUnders(); }
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int, Interaction&) const override {
    return {chamfer_.chamferEntity};
  }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  ChamferDataUnit chamfer_;
};

}  // namespace VOVERAD019

#pragma once

#include <map>
#include <vector>

#include "features/chamfers/ChamferDataUnit.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

// Gives chamfers other sizes.
class EditChamfersOperation : public Operation {
 public:
  EditChamfersOperation(Interaction* interaction, const ChamferDataUnit::Chains& chains);

  QOR::OperationType GetType() const override;
  void GetSeedData(RefDefPairs& seeds) override;
  std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const override;
  bool AddFaceChanges(FaceChanger& changer) override;

  const ChamferDataUnit::Chains& GetChamferChains() const { return chains_; }
  // The chamfer as the model has it now. Null when it cannot be found again between its faces.
  const ChamferDataUnit* GetIdentifiedChamfer(int face) const;

 private:
  void Identify(const ChamferDataUnit& chamfer);
  void AddAlike(const ChamferDataUnit& chamfer);

  ChamferDataUnit::Chains chains_;  // with the new sizes
  std::map<int, ChamferDataUnit> identified_;
};

}  // namespace VOVERAD019

#include "modelling/operations/EditChamfersOperation.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "features/FeatureFinder.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

std::vector<int> Sorted(std::vector<int> faces) {
  std::ranges::sort(faces);
  return faces;
}

// Swept faces have sides of their own.
void Reorient(Interaction* interaction, ChamferDataUnit& chamfer) {
  std::vector<int> senses;
  ChamferDescription swept;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (UpdateManager::CalculateChamferOrientations(interaction, chamfer.chamferEntity, chamfer.unders, senses,
                                                  swept.orientations, result)) {
    chamfer.orientations = ChamferDataUnit(chamfer.chamferEntity, swept).orientations;
  }
}

}  // namespace

EditChamfersOperation::EditChamfersOperation(Interaction* interaction, const ChamferDataUnit::Chains& chains)
    : Operation(interaction), chains_(chains) {
  for (const auto& chain : chains_) {
    for (const ChamferDataUnit& chamfer : chain) Identify(chamfer);
  }
}

QOR::OperationType EditChamfersOperation::GetType() const { return QOR::OperationTypeEditChamfers; }

// Only a chamfer alone between the two faces that the host names is the one that the host means.
void EditChamfersOperation::Identify(const ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  const auto& sides = chamfer.unders;
  if (identified_.contains(face) || sides.size() != 2 || sides[0].size() != 1 || sides[1].size() != 1) return;
  QOR::ResultType result{};
  const ChamferDataUnit::Chains found =
      FeatureFinder(*interaction_).IdentifyChamfers({face}, QOR::ChamferIdentifyType{}, {}, result);
  if (found.size() != 1 || found.front().size() != 1) return;
  const ChamferDataUnit& present = found.front().front();
  if (Sorted(present.GetFlatUnders()) == Sorted(chamfer.GetFlatUnders())) identified_.emplace(face, present);
}

const ChamferDataUnit* EditChamfersOperation::GetIdentifiedChamfer(int face) const {
  const auto found = identified_.find(face);
  return found == identified_.end() ? nullptr : &found->second;
}

void EditChamfersOperation::GetSeedData(RefDefPairs& seeds) {
  GetAdaptiveLiftSeedData(seeds);
  for (const auto& chain : chains_) {
    for (const ChamferDataUnit& chamfer : chain) seeds.push_back({chamfer.chamferEntity, nullptr});
  }
}

// The host gives the new sizes; how they are measured is as in the model.
bool EditChamfersOperation::AddFaceChanges(FaceChanger& changer) {
  const UpdateManager* const updateManager = changer.GetUpdateManager();
  for (const std::vector<ChamferDataUnit>& chain : chains_) {
    for (ChamferDataUnit chamfer : chain) {
      const ChamferDataUnit* const present = GetIdentifiedChamfer(chamfer.chamferEntity);
      if (updateManager && chamfer.MapToSweptFacesIfEntitiesAreProfileEdges(*updateManager)) {
        Reorient(interaction_, chamfer);
      }
      if (!changer.IsInBodies(chamfer.chamferEntity)) continue;
      if (!present) return false;
      chamfer.chamferType = present->chamferType;
      if (chamfer.entityType == ChamferDataUnit::EntityType::Edge ||
          !KYMUtils::IdentifyChamfers(BaseOf(interaction_)->GetInterfaceVersion(), chamfer.chamferEntity)) {
        chamfer.CreateTemporaryChamferLabelData(*interaction_);
      }
      changer.AddOwnChamferEditOperation(chamfer);
    }
  }
  return true;
}

}  // namespace VOVERAD019

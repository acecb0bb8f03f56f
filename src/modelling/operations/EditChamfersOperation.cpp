#include "modelling/operations/EditChamfersOperation.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "features/FeatureFinder.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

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

// Only one alone between two faces is surely the one that is meant.
std::optional<ChamferDataUnit> IdentifyAlone(Interaction& interaction, int face) {
  QOR::ResultType result{};
  const ChamferDataUnit::Chains found =
      FeatureFinder(interaction).IdentifyChamfers({face}, QOR::ChamferIdentifyType{}, {}, result);
  if (found.size() != 1 || found.front().size() != 1) return std::nullopt;
  return found.front().front();
}

// Those that stay like it: in patterns, and on the other side of mirrors, which only the second algorithm heeds.
std::vector<int> GetFacesAlike(Interaction& interaction, int face) {
  std::vector<int> faces = GetRepeatedFaces(interaction, face);
  if (BaseOf(interaction).GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2)
    Append(faces, GetMirroredFaces(interaction, face));
  return faces;
}

// Its sizes from one side to the other, where the first side is one of the faces.
std::vector<double> GetSizesFrom(const std::vector<int>& side, const ChamferDataUnit& chamfer) {
  std::vector<double> sizes = chamfer.params;
  if (chamfer.unders.size() == 2 && Contains(side, chamfer.unders[1].front())) std::ranges::reverse(sizes);
  return sizes;
}

}  // namespace

EditChamfersOperation::EditChamfersOperation(Interaction* interaction, const ChamferDataUnit::Chains& chains)
    : Operation(interaction), chains_(chains) {
  for (const auto& chain : chains_) {
    for (const ChamferDataUnit& chamfer : chain) Identify(chamfer);
  }
  for (const auto& chain : chains) {
    for (const ChamferDataUnit& chamfer : chain) AddAlike(chamfer);
  }
}

QOR::OperationType EditChamfersOperation::GetType() const { return QOR::OperationTypeEditChamfers; }

// It must lie between the two faces that the host names.
void EditChamfersOperation::Identify(const ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  const auto& sides = chamfer.unders;
  if (identified_.contains(face) || sides.size() != 2 || sides[0].size() != 1 || sides[1].size() != 1) return;
  const std::optional<ChamferDataUnit> present = IdentifyAlone(*interaction_, face);
  if (present && Sorted(present->GetFlatUnders()) == Sorted(chamfer.GetFlatUnders())) {
    identified_.emplace(face, *present);
  }
}

// Those that are to stay like it follow, unless they have sizes of their own.
void EditChamfersOperation::AddAlike(const ChamferDataUnit& chamfer) {
  const ChamferDataUnit* const present = GetIdentifiedChamfer(chamfer.chamferEntity);
  if (!present) return;
  const int first = chamfer.unders[0].front();
  std::vector<int> firstSide = GetFacesAlike(*interaction_, first);
  firstSide.push_back(first);
  const std::vector<double> sizes = GetSizesFrom(firstSide, *present);
  for (const int face : GetFacesAlike(*interaction_, chamfer.chamferEntity)) {
    std::optional<ChamferDataUnit> other;
    if (!identified_.contains(face)) other = IdentifyAlone(*interaction_, face);
    const bool isAlike = other && std::ranges::equal(GetSizesFrom(firstSide, *other), sizes, IsEqualLinear);
    if (!isAlike) continue;
    identified_.emplace(face, *other);
    other->chamferType = chamfer.chamferType;
    other->params = chamfer.params;
    if (Contains(firstSide, other->unders[1].front())) {
      std::ranges::reverse(other->unders);
      std::ranges::reverse(other->orientations);
    }
    chains_.push_back({*other});
  }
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

std::optional<GeometryChangeForUpdate> EditChamfersOperation::GetProfileChange(int) const { return std::nullopt; }

// The host gives the new sizes, and says how they are measured.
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

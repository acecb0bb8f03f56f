#include "modelling/operations/EditChamfersOperation.h"

#include <algorithm>

#include "features/FeatureFinder.h"

namespace VOVERAD019 {
namespace {

std::vector<int> Sorted(std::vector<int> faces) {
  std::ranges::sort(faces);
  return faces;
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

}  // namespace VOVERAD019

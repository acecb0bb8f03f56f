#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/DependentChamferConnection.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

// Blends that rest on the face are made again with it. Only what is tied to more than that is looked at.
QOR::ResultType ConfigureManager::AddDependentBlendData(const Walk& walk, const RefDefPair& pair) {
  const int face = pair.entity;
  if (!interaction_->GetBXUtils().EntityIsFace(face) || fixedReferences_.IsFixed({face})) return {};
  if (!processedDependentBlendFaces_.insert(face)) return {};

  std::vector<int> blends;
  QOR::ResultType result{};
  interaction_->Model()->EntityGetDependentBlends(face, blends);
  for (const int blend : blends) {
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionDependentBlends)) {
      result = QOR::ResultTypeAborted;
      break;
    }
    AddDependentBlendLaminarData({blend});
    const PurityTerms terms = {.countFound = walk.countFound, .countBoundary = false};
    if (!IsPureIncludingOffsetAndCoincidentFaces(blend, nullptr, terms) ||
        !GatherOffsetAndCoincidentFaces(blend).empty() || interaction_->Model()->FaceIsChamferUnder(blend)) {
      AddEntityRefDefPairs({blend}, walk.next, true);
    }
  }
  if (blends.empty()) return result;
  // What leans on such a blend, like the patch where fillets meet, goes with it.
  std::set<int> seen(blends.begin(), blends.end());
  seen.insert(face);
  for (std::vector<int> leaning, level = blends; !level.empty(); level.swap(leaning)) {
    leaning.clear();
    interaction_->Model()->EntityGetDependentBlends(level, leaning);
    std::erase_if(leaning, [&seen](int blend) { return !seen.insert(blend).second; });
    blends.insert(blends.end(), leaning.begin(), leaning.end());
  }
  std::vector<bool> areSharp;
  interaction_->BlendsAreSharp(blends, areSharp);
  connections_->AddReblendDependentChain(face, ReblendChain(blends, areSharp, 0));
  return result;
}

void ConfigureManager::AddDependentChamferData(const Walk& walk, const RefDefPair& pair) {
  const int face = pair.entity;
  if (!interaction_->GetBXUtils().EntityIsFace(face) || fixedReferences_.IsFixed({face})) return;
  if (!processedDependentChamferFaces_.insert(face)) return;

  const auto dependentsOf = [this](const std::vector<int>& faces, std::vector<int>* chamfers) {
    ChamferDataUnit::Chains chains;
    interaction_->Model()->EntityIdentifyChamfers(faces, QOR::ChamferIdentifyTypeDependent,
                                                  interaction_->GetDefaultEntityIdentifyChamfersOptions(), chamfers,
                                                  &chains, nullptr);
    return chains;
  };
  std::vector<int> chamfers;
  for (const std::vector<ChamferDataUnit>& chain : dependentsOf({face}, &chamfers))
    for (const ChamferDataUnit& chamfer : chain) FollowDependentChamfer(walk, chamfer);
  if (chamfers.empty()) return;
  // The corner where chamfers meet goes with them.
  for (const std::vector<ChamferDataUnit>& chain : dependentsOf(chamfers, nullptr))
    for (const ChamferDataUnit& chamfer : chain)
      if (chamfer.chamferType == QOR::ChamferTypeVertex) FollowDependentChamfer(walk, chamfer);
}

void ConfigureManager::FollowDependentChamfer(const Walk& walk, const ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  if (interaction_->Model()->TopolHasComplexFeature(face)) return;
  AddDependentBlendLaminarData({face});
  const bool isPure =
      IsPureIncludingOffsetAndCoincidentFaces(face, nullptr, {.countFound = walk.countFound, .countBoundary = false});
  if (isPure && !connections_->GetDependentChamferConnectionOfChamferEntity(face)) {
    // For the change of faces it needs a label, also when it is known by its shape.
    ChamferDataUnit labelled = chamfer;
    labelled.CreateTemporaryChamferLabelData(*interaction_);
    connections_->AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(labelled));
  }
  if (!isPure || !GatherOffsetAndCoincidentFaces(face).empty() || interaction_->Model()->EntityIsBlendUnder(face))
    AddEntityRefDefPairs({face}, walk.next, true);
}

void ConfigureManager::AddDependentBlendLaminarData(const RefDefPair& pair) {
  const int face = pair.entity;
  if (!interaction_->GetBXUtils().EntityIsFace(face) || !processedLaminarFaces_.insert(face)) return;
  std::vector<LaminarEdgeControlDataUnit> controls;
  interaction_->Model()->EntityGetLaminarEdgeControls(face, controls);
  for (const LaminarEdgeControlDataUnit& control : controls) laminarEdgeControls_.Add(control);
}

}  // namespace VOVERAD019

/*
 * Collects the blends and chamfers that depend on a face, so that they can be made again with it.
 * Both walks go outwards level by level, from what rests on the face to what rests on that, and a
 * set of seen faces ends them when nothing new turns up. The results go to the shared connections,
 * as a reblend chain for the face or as connections for pure chamfers. Faces with further ties are
 * also queued for the next wave.
 */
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
  // Tested after the fixed check, so a fixed face is not marked as processed.
  if (!processedDependentBlendFaces_.insert(face)) return {};

  std::vector<int> blends;
  QOR::ResultType result{};
  interaction_->Model()->EntityGetDependentBlends(face, blends);
  for (const int blend : blends) {
    // An abort leaves the loop but not the method: blends found so far are still chained below,
    // and the caller learns of the abort from the result.
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionDependentBlends)) {
      result = QOR::ResultTypeAborted;
      break;
    }
    AddDependentBlendLaminarData({blend});
    const PurityTerms terms = {.countFound = walk.countFound, .countBoundary = false};
    // Any one of these ties sends the blend to the next wave: it is not pure, it has offset or
    // coincident faces, or a chamfer rests on it. A blend with none of them is left to the chain
    // alone.
    if (!IsPureIncludingOffsetAndCoincidentFaces(blend, nullptr, terms) ||
        !GatherOffsetAndCoincidentFaces(blend).empty() || interaction_->Model()->FaceIsChamferUnder(blend)) {
      AddEntityRefDefPairs({blend}, walk.next, true);
    }
  }
  if (blends.empty()) return result;
  // What leans on such a blend, like the patch where fillets meet, goes with it.
  std::set<int> seen(blends.begin(), blends.end());
  seen.insert(face);
  // If blends 7 and 8 lead to 8 and 9, only 9 is added and searched next. The swap leaves the old
  // level in leaning, hence the clear at the top of each round.
  for (std::vector<int> leaning, level = blends; !level.empty(); level.swap(leaning)) {
    leaning.clear();
    interaction_->Model()->EntityGetDependentBlends(level, leaning);
    std::erase_if(leaning, [&seen](int blend) { return !seen.insert(blend).second; });
    blends.insert(blends.end(), leaning.begin(), leaning.end());
  }
  // Asked after the walk, so that the leaning blends are covered as well as the direct ones.
  std::vector<bool> areSharp;
  interaction_->BlendsAreSharp(blends, areSharp);
  connections_->AddReblendDependentChain(face, ReblendChain(blends, areSharp, 0));
  return result;
}

// Chamfers that rest on the face go with it, and so does what rests on them: the corner where they meet, or the bevel
// above a cut corner.
void ConfigureManager::AddDependentChamferData(const Walk& walk, const RefDefPair& pair) {
  const int face = pair.entity;
  if (!interaction_->GetBXUtils().EntityIsFace(face) || fixedReferences_.IsFixed({face})) return;
  if (!processedDependentChamferFaces_.insert(face)) return;

  std::set<int> seen = {face};
  // The options stay those of the first face on every level, while the search itself moves on to
  // the chamfers just found.
  for (std::vector<int> leaning, level = {face}; !level.empty(); level.swap(leaning)) {
    leaning.clear();
    ChamferDataUnit::Chains chains;
    interaction_->Model()->EntityIdentifyChamfers(level, QOR::ChamferIdentifyTypeDependent,
                                                  GetOptionsForChamfersOn(face), nullptr, &chains, nullptr);
    for (const std::vector<ChamferDataUnit>& chain : chains) {
      for (const ChamferDataUnit& chamfer : chain) {
        // A chamfer can turn up in several chains or levels. Only its first appearance is followed
        // and searched further.
        if (!seen.insert(chamfer.chamferEntity).second) continue;
        FollowDependentChamfer(walk, chamfer);
        leaning.push_back(chamfer.chamferEntity);
      }
    }
  }
}

void ConfigureManager::FollowDependentChamfer(const Walk& walk, const ChamferDataUnit& chamfer) {
  const int face = chamfer.chamferEntity;
  // Nothing is recorded for a face with a complex feature, but the caller still searches on from
  // it.
  if (interaction_->Model()->TopolHasComplexFeature(face)) return;
  AddDependentBlendLaminarData({face});
  const bool isPure =
      IsPureIncludingOffsetAndCoincidentFaces(face, nullptr, {.countFound = walk.countFound, .countBoundary = false}) &&
      !IsBevelTold(face);
  // The lookup keeps a chamfer that is reached from two faces from getting a second connection.
  if (isPure && !connections_->GetDependentChamferConnectionOfChamferEntity(face)) {
    // For the change of faces it needs a label, also when it is known by its shape.
    ChamferDataUnit labelled = chamfer;
    labelled.CreateTemporaryChamferLabelData(*interaction_);
    connections_->AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(labelled));
  }
  // A pure chamfer is queued as well when it has offset or coincident faces or when a blend rests
  // on it.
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

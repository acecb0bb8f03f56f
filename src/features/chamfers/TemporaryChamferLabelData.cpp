/*
 * Builds a tree of labels for a chamfer, with the chamfers it depends on as children, then sets
 * the labels and takes them off again. Both walks go through the children first and share one
 * result, so a failure stops whatever comes after it. Each node remembers whether it set its label
 * itself. Faces must be mapped before labels are set, since setting and unsetting both go by the
 * current face_.
 */
#include "features/chamfers/TemporaryChamferLabelData.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

TemporaryChamferLabelData::TemporaryChamferLabelData(Interaction& interaction, int face,
                                                     const ChamferDescription& chamfer, Visited& visited)
    : version_(BaseOf(interaction).GetInterfaceVersion()), face_(face), chamfer_(chamfer) {
  // Orientations are only kept for a chamfer with exactly two sides.
  if (chamfer_.orientations.size() != 2) chamfer_.orientations.clear();
  const bool isAtVertex = chamfer.parameterType == KYM::BlendParameters::None && chamfer.unders.size() == 3;
  // Only a chamfer with three sides and no parameters needs its sides labelled. If the face is
  // already in the set, it is being expanded farther up, and the recursion ends here: when 7 has 9
  // as a side and 9 has 7, the inner 7 gets no children.
  if (!isAtVertex || !visited.insert(face).second) return;
  AddLabelsOfSides(interaction, visited);
  // The set holds only the path from the root to this face, so another branch may expand the same
  // face again.
  visited.erase(face);
}

void TemporaryChamferLabelData::AddLabelsOfSides(Interaction& interaction, Visited& visited) {
  const EntityIdentifyChamfersOptions options = BaseOf(interaction).GetDefaultEntityIdentifyChamfersOptions();
  for (const std::vector<int>& side : chamfer_.unders) {
    ChamferDataUnit::Chains chains;
    QOR::ResultType result = QOR::ResultTypeSuccess;
    BaseOf(interaction)
        .Model()
        ->EntityIdentifyChamfers(side, QOR::ChamferIdentifyTypeOwn, options, nullptr, &chains, &result);
    // A failure here is not passed on; the children found so far are kept and the remaining sides
    // are left out.
    if (result) return;
    for (const std::vector<ChamferDataUnit>& chain : chains) {
      for (const ChamferDataUnit& chamfer : chain) subLabels_.push_back(Create(interaction, chamfer, visited));
    }
  }
}

TemporaryChamferLabelData TemporaryChamferLabelData::Create(Interaction& interaction, const ChamferDataUnit& chamfer,
                                                            Visited& visited) {
  const auto labelOf = [&](const ChamferDataUnit& unit) {
    return TemporaryChamferLabelData(interaction, unit.chamferEntity, unit.GetKYMChamferData(), visited);
  };
  TemporaryChamferLabelData label = labelOf(chamfer);
  // The partners join the children, so they are labelled before this one. They are made with
  // labelOf and not with Create, so the partners of a partner are not followed.
  if (chamfer.offsetConfiguration == ChamferDataUnit::OffsetConfiguration::Second) {
    for (const ChamferDataUnit& partner : chamfer.offsetPartner) label.subLabels_.push_back(labelOf(partner));
  }
  return label;
}

TemporaryChamferLabelData TemporaryChamferLabelData::CreateFromChamferDataUnit(Interaction& interaction,
                                                                               const ChamferDataUnit& chamfer) {
  Visited visited;
  return Create(interaction, chamfer, visited);
}

void TemporaryChamferLabelData::SetChamferLabels(QOR::ResultType& result) {
  for (TemporaryChamferLabelData& label : subLabels_) label.SetChamferLabels(result);
  if (result) return;
  KYMChamferStruct chamfer(chamfer_);
  KYMUtils::SetChamfer(version_, face_, chamfer.GetRecord(), &result);
  // This must come before the next line: a face that was labelled already counts as success for
  // the parents, but isSet_ stays false and UnsetChamferLabels leaves its label alone.
  if (!result) isSet_ = true;
  if (result == QOR::ResultTypeChamferAlreadyLabelled) result = QOR::ResultTypeSuccess;
}

void TemporaryChamferLabelData::UnsetChamferLabels(QOR::ResultType& result) {
  for (TemporaryChamferLabelData& label : subLabels_) label.UnsetChamferLabels(result);
  // After a failed SetChamferLabels the caller has to pass a fresh result, or the labels that were
  // set stay.
  if (result || !isSet_) return;
  KYMUtils::UnsetChamfers(version_, {face_}, &result);
  isSet_ = false;
}

bool TemporaryChamferLabelData::MapToSweptFacesIfEntitiesAreProfileEdges(const UpdateManager& updateManager) {
  bool isMapped = updateManager.MapToSweptFaceIfEntityIsProfileEdge(face_);
  std::vector<std::vector<int>> sweptUnders;
  for (std::vector<int>& side : chamfer_.unders) {
    std::vector<int>& swept = sweptUnders.emplace_back();
    // The entity is taken by reference, so the side itself gets the swept face, and the same face
    // is collected in sweptUnders.
    for (int& under : side) {
      if (updateManager.MapToSweptFaceIfEntityIsProfileEdge(under)) swept.push_back(under);
    }
    isMapped |= !swept.empty();
  }
  // New orientations are worked out only if each of two sides had exactly one entity mapped; with
  // two on one side and one on the other the old ones stay. A chamfer without orientations does
  // not gain any.
  if (sweptUnders.size() == 2 && sweptUnders[0].size() == 1 && sweptUnders[1].size() == 1) {
    std::vector<int> senses, orientations;
    QOR::ResultType result = QOR::ResultTypeSuccess;
    if (UpdateManager::CalculateChamferOrientations(updateManager.GetInteraction(), face_, sweptUnders, senses,
                                                    orientations, result) &&
        !chamfer_.orientations.empty()) {
      chamfer_.orientations = orientations;
    }
  }
  for (TemporaryChamferLabelData& label : subLabels_) {
    // The operator |= does not short-circuit, so every child is mapped even when something was
    // mapped before.
    isMapped |= label.MapToSweptFacesIfEntitiesAreProfileEdges(updateManager);
  }
  return isMapped;
}

}  // namespace VOVERAD019

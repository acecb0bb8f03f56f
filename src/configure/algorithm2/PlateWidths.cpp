/*
 * Finds places where the ends of two bends touch and adds rules that keep a thickness face there
 * at the full width of its plate. Work runs from a feature to its end caps, from a cap to
 * bordering caps of other bends, and from such a pair to a stored configuration of thickness
 * faces, common edge and base plate. DefineKeepFullWidthPlateRules turns a configuration into
 * rules, while IsPlateWidthThicknessFace reads the same configurations to answer a question and
 * adds none. Both paths share the stored bend ends, configurations and answers.
 */
#include "configure/algorithm2/PlateWidths.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/PlateConstruction.h"

namespace VOVERAD019 {

void PlateWidths::ProcessCPFForPlateWidth(int feature) {
  if (!processedFeatures_.insert(feature).second) return;
  const std::set<int> caps = GetBendEndCapsForCPF(feature).caps;
  for (const int cap : caps) ProcessBendEndCapForPlateWidth(feature, cap);
}

// Two caps are seen to once, from the one that comes first.
void PlateWidths::ProcessBendEndCapForPlateWidth(int feature, int endCap) {
  if (!processedEndCaps_.insert(endCap).second) return;
  for (const PlateWidthConfiguration& each : FindPlateWidthConfigurationsForEndCap(feature, endCap)) {
    // The current cap is marked before its pairs are looked at. With caps 7 and 9 side by side,
    // the call for 7 finds 9 unmarked and defines the rules; the later call for 9 finds 7 marked
    // and passes the pair over.
    const auto& [first, second] = each.endCaps;
    if (!processedEndCaps_.contains(first == endCap ? second : first)) DefineKeepFullWidthPlateRules(each);
  }
}

// The ends of bends.

const PlateWidths::BendEnds& PlateWidths::GetBendEndCapsForCPF(int feature) {
  // The empty entry goes in first, so a feature without a connector is remembered as having no
  // caps. A std::map does not move its nodes, so the returned reference outlives the adding of
  // other features.
  const auto [known, isNew] = bendEnds_.try_emplace(feature);
  BendEnds& ends = known->second;
  if (isNew && interaction_.Model()->DetermineConnectorForCPF(feature)) {
    const std::vector<int> caps = KYMUtils::GetBendFeatureFaces(
        manager_.GetVersion(), feature, *interaction_.GetFeatureMultipleBodyParameters(feature), nullptr, &ends.axis);
    ends.caps.insert(caps.begin(), caps.end());
  }
  return ends;
}

std::vector<PlateWidths::PlateWidthConfiguration> PlateWidths::FindPlateWidthConfigurationsForEndCap(int feature,
                                                                                                     int endCap) {
  std::vector<PlateWidthConfiguration> found;
  for (const int face : kernel_.FaceGetAdjacentFaceSet(endCap)) {
    const int other = interaction_.Model()->TopolGetComplexFeature(face);
    // The bordering face has to be an end cap of a different bend; a face without a feature or of
    // the same bend makes no pair.
    if (!other || other == feature || !GetBendEndCapsForCPF(other).caps.contains(face)) continue;
    const PlateWidthConfiguration& configuration = FindPlateWidthConfigurationForAdjacentEndCaps(endCap, face);
    if (configuration.HasAThicknessFace()) found.push_back(configuration);
  }
  return found;
}

const PlateWidths::PlateWidthConfiguration& PlateWidths::FindPlateWidthConfigurationForAdjacentEndCaps(int endCap,
                                                                                                       int otherCap) {
  // The lower tag comes first, so (9, 7) and (7, 9) share one entry, and the first candidate
  // belongs to the cap with the lower tag.
  const std::pair<int, int> caps = std::minmax(endCap, otherCap);
  const auto [known, isNew] = configurations_.try_emplace(caps);
  if (isNew) {
    const auto findCandidate = [this](int cap) {
      return FindThicknessFaceCandidate(interaction_.Model()->TopolGetComplexFeature(cap), cap);
    };
    PlateWidthConfiguration made = {.endCaps = caps,
                                    .thicknessFaceCandidates = {findCandidate(caps.first), findCandidate(caps.second)}};
    DetermineThicknessFaceCandidatesForPlateWidth(made);
    known->second = made;
  }
  return known->second;
}

// The nearest flat face around the end of the bend that goes on in its direction. 0 for none.
int PlateWidths::FindThicknessFaceCandidate(int feature, int endCap) {
  const BendEnds ends = GetBendEndCapsForCPF(feature);
  const auto isThicknessFace = [this](int face) { return interaction_.Model()->FaceIsThicknessFace(face); };
  const std::set<int> first = kernel_.FaceGetAdjacentFaceSet(endCap);
  std::vector<std::pair<int, bool>> reached;  // with whether a thickness face has led there
  for (const int face : first) reached.emplace_back(face, false);
  std::set<int> visited = {endCap};
  // Breadth first, so the match that takes the fewest steps wins. The list grows inside the loop,
  // which is why it is walked by index and the entry is copied out: emplace_back may move the
  // elements.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const auto [face, isFromThicknessFace] = reached[i];
    if (!visited.insert(face).second || manager_.GetFaceCornerLabels().contains(face)) continue;
    const bool isThickness = isThicknessFace(face);
    if (isThickness && LooksLikeEndCap(face, endCap, ends.axis)) return face;
    // The walk passes through caps of this bend and through one thickness face that does not
    // match, but not through a second in a row. From cap 5 over thickness face 8 to thickness face
    // 11, 11 can still be returned; if it does not match, its neighbours are not added.
    if (isThickness ? isFromThicknessFace : !ends.caps.contains(face)) continue;
    for (const int next : kernel_.FaceGetAdjacentFaceSet(face)) {
      if (isThicknessFace(next) || (!isThickness && ends.caps.contains(next))) reached.emplace_back(next, isThickness);
    }
  }
  return 0;
}

// A flat face across the axis of the bend, on the same side as its end.
bool PlateWidths::LooksLikeEndCap(int face, int endCap, const Dir& axis) const {
  Dir normal, normalOfCap;
  Vec inside;
  // Only the face has to be plane; the normal of the cap is taken at a point inside it, which must
  // be found first. Normals (0,0,1) and (0,0,-1) have the product -1, so a face that looks the
  // opposite way is refused.
  return kernel_.FaceGetPlaneData(face, normal) && AreDirsParallel(normal, axis) &&
         kernel_.FaceFindInteriorVector(endCap, inside) &&
         kernel_.FaceEvaluateAtPosition(endCap, inside, &normalOfCap) && DotProduct(normal, normalOfCap) > 0;
}

// What lies between them.

void PlateWidths::DetermineThicknessFaceCandidatesForPlateWidth(PlateWidthConfiguration& configuration) {
  auto& [first, second] = configuration.thicknessFaceCandidates;
  const auto& [cap, otherCap] = configuration.endCaps;
  if (IsCandidateOfOtherBend(first, cap)) first = 0;
  if (IsCandidateOfOtherBend(second, otherCap)) second = 0;

  // The base plate comes from the first vertex of the common edge that yields one, and it has to
  // be known before GetPlateAcross can tell which plate of a joint is the far one.
  configuration.intersectionEdge = kernel_.FacesGetCommonEdge(cap, otherCap);
  if (configuration.intersectionEdge) {
    for (const int vertex : kernel_.EdgeGetVertices(configuration.intersectionEdge)) {
      if (!configuration.basePlate && vertex) {
        configuration.basePlate = KYMUtils::GetVertexPlate(manager_.GetVersion(), vertex);
      }
    }
  }
  // The check is crosswise: a candidate at one cap is dropped when it lies in a layer plane of the
  // plate beyond the other cap's bend.
  if (first && ContinuesPlate(first, GetPlateAcross(otherCap, configuration.basePlate))) first = 0;
  if (second && ContinuesPlate(second, GetPlateAcross(cap, configuration.basePlate))) second = 0;
}

bool PlateWidths::IsCandidateOfOtherBend(int candidate, int endCap) {
  if (!candidate) return false;
  std::set<int> bends;
  for (const int neighbour : kernel_.FaceGetAdjacentFaceSet(candidate)) {
    const int feature = interaction_.Model()->TopolGetComplexFeature(neighbour);
    if (feature && !GetBendEndCapsForCPF(feature).caps.empty()) bends.insert(feature);
  }
  // For a cap of bend 3, bordering bends {3} or none leave the candidate in place, while {4} or
  // {3, 4} rule it out.
  return bends.size() > 1 ||
         (bends.size() == 1 && *bends.begin() != interaction_.Model()->TopolGetComplexFeature(endCap));
}

int PlateWidths::GetPlateAcross(int endCap, int basePlate) const {
  const int joint =
      interaction_.Model()->DetermineConnectorForCPF(interaction_.Model()->TopolGetComplexFeature(endCap));
  int plates[2] = {};
  if (joint) KYMUtils::AskJointPlates(manager_.GetVersion(), joint, &plates[0], &plates[1]);
  // With plates 12 and 15 at the joint and base plate 12 the result is 15. Without a joint both
  // are 0, and ContinuesPlate takes that 0 as nothing to compare with.
  return plates[0] == basePlate ? plates[1] : plates[0];
}

bool PlateWidths::ContinuesPlate(int candidate, int plate) const {
  if (!plate) return false;
  std::vector<int> sides[2];
  KYMUtils::AskPlateLayerFacesBySide(manager_.GetVersion(), plate, &sides[0], &sides[1]);
  Dir normal, normalOfLayer;
  Vec position, positionOfLayer;
  // The result is not tested because candidates come from FindThicknessFaceCandidate, which
  // returns plane faces or 0. Each side of the plate is then represented by its first layer face.
  kernel_.FaceGetPlaneData(candidate, normal, &position);
  return std::ranges::any_of(sides, [&](const std::vector<int>& layers) {
    return !layers.empty() && kernel_.FaceGetPlaneData(layers.front(), normalOfLayer, &positionOfLayer) &&
           ArePlanesCoincident(position, normal, positionOfLayer, normalOfLayer);
  });
}

void PlateWidths::DefineKeepFullWidthPlateRules(const PlateWidthConfiguration& configuration) {
  std::vector<int> faces;
  for (const int face : {configuration.thicknessFaceCandidates.first, configuration.thicknessFaceCandidates.second}) {
    const bool isFree = face && manager_.Purity().IsEntityPureForRule(face, interaction_.Model()->FaceGetPlate(face));
    if (isFree) faces.push_back(face);
  }
  if (faces.empty()) return;
  // Noted before the heal planes are looked for, so these faces count as width faces even when no
  // rule follows. emplace leaves an earlier answer as it is.
  for (const int face : faces) thicknessFaces_.emplace(face, true);

  std::vector<Object*> healPlanes;
  for (const int cap : {configuration.endCaps.first, configuration.endCaps.second}) {
    const int feature = interaction_.Model()->TopolGetComplexFeature(cap);
    // The feature is processed before its construction is asked for a heal plane.
    manager_.Features().ProcessComplexProceduralFeature(feature);
    const PlateConstruction* const construction = interaction_.FindPlateConstruction(configuration.basePlate);
    const int joint = construction ? interaction_.Model()->DetermineConnectorForCPF(feature) : 0;
    if (Reference* const healPlane = joint ? construction->GetHealPlane(joint) : nullptr) {
      healPlanes.push_back(healPlane);
    }
  }
  // The line is built from one heal plane per bend, so a single one is not enough. It goes to the
  // solver ahead of the rules, which refer to the same edge.
  if (healPlanes.size() != 2) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ConstructionLine,
                                 .entity = configuration.intersectionEdge,
                                 .constructionObjects = healPlanes});
  for (const int face : faces) {
    manager_.AddNewRuleWithCluster(ConfigureRule::CreatePlateFullWidthRule(face, configuration.intersectionEdge),
                                   ConfigureRuleCluster::KeepFullWidthPlate);
  }
}

// Whether a face decides on the width of its plate.

bool PlateWidths::IsPlateWidthThicknessFace(int face) {
  const auto known = thicknessFaces_.find(face);
  if (known != thicknessFaces_.end()) return known->second;
  const bool isIt = DetermineWidthOfThicknessFace(face);
  return thicknessFaces_.emplace(face, isIt).first->second;
}

bool PlateWidths::DetermineWidthOfThicknessFace(int face) {
  Dir normal;
  // The conditions on the face itself come first; the walk over the plate's joints may have to
  // build configurations.
  if (!interaction_.GetAllowCallbackBendConstructions() || !kernel_.FaceGetPlaneData(face, normal) ||
      !interaction_.Model()->FaceIsThicknessFace(face) || manager_.GetFaceCornerLabels().contains(face)) {
    return false;
  }
  const int plate = interaction_.Model()->FaceGetPlate(face);
  for (const int joint : KYMUtils::AskPlateJoints(manager_.GetVersion(), plate)) {
    const int feature = interaction_.Model()->DetermineCPFForConnector(joint);
    const BendEnds ends = feature ? GetBendEndCapsForCPF(feature) : BendEnds();
    const bool isBetweenCaps = std::ranges::any_of(ends.caps, [&](int cap) {
      if (!LooksLikeEndCap(face, cap, ends.axis)) return false;
      // Being across the axis is not enough: the face must also have survived as a candidate of a
      // pair at this cap. The pairs found here are stored, but their caps are not marked as
      // processed, so ProcessBendEndCapForPlateWidth can still define rules for them.
      return std::ranges::any_of(FindPlateWidthConfigurationsForEndCap(feature, cap),
                                 [face](const PlateWidthConfiguration& configuration) {
                                   const auto& [first, second] = configuration.thicknessFaceCandidates;
                                   return face == first || face == second;
                                 });
    });
    // An impure face does not end the search; the next joint is tried, and false is returned when
    // none is left.
    if (isBetweenCaps && manager_.Purity().IsEntityPureForRule(face, plate)) return true;
  }
  return false;
}

}  // namespace VOVERAD019

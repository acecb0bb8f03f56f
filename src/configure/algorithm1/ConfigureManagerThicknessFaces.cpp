#include <algorithm>
#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "relations/ResizedBlends.h"

namespace VOVERAD019 {

// Whether a thickness face moves as one with its plate is known when the level after that at which it was found has
// brought nothing against it, or when the host has told of all features on it. Faces that are tied to one another are
// decided together.
void ConfigureManager::ProcessThicknessFaces(int level) {
  std::map<int, ConfigureFoundData> rigidByPlate;
  std::map<int, std::vector<int>> heldByPlate;
  Pairs constructed;
  std::set<int> handled;
  for (const int face : thicknessFaces_.GetFaces()) {
    if (handled.contains(face)) continue;
    std::vector<int> group = KYMUtils::FindOffsetOrCoincidentFaces(GetVersion(), face, true, true);
    if (group.empty()) group = {face};
    handled.insert(group.begin(), group.end());

    bool isDecidable = true;
    for (const int member : group) {
      const bool isConstructed = thicknessFaces_.AreDependentComplexFeaturesIn(member, handledFeatures_);
      const int age = level - thicknessFaces_.GetValue(member);
      if (age == 0 || (age == 1 && !isConstructed)) isDecidable = false;
      if (isConstructed) constructed.push_back({member});
    }
    if (isDecidable)
      DecideThicknessFaces(BaseOf(interaction_)->Model()->FaceGetPlate(face), group, rigidByPlate, heldByPlate);
  }

  for (const auto& [plate, data] : rigidByPlate) {
    foundData_->AddData(data);
    for (const int face : data.plate.rigidThicknessFaces)
      BaseOf(interaction_)->GetUnitAccessData().RecordThicknessFace(face, true);
  }
  AddRulesForThicknessFaces(heldByPlate, level);
  GenerateLockingRules(constructed);
}

void ConfigureManager::DecideThicknessFaces(int plate, const std::vector<int>& faces,
                                            std::map<int, ConfigureFoundData>& rigidByPlate,
                                            std::map<int, std::vector<int>>& heldByPlate) {
  const PurityTerms terms = {.plate = plate, .countBoundary = false};
  const bool canBeRigid = std::ranges::all_of(
      faces, [&](int face) { return IsThicknessFacePureEnoughToBeRigidToPlate(face, plate, false, true, false); });
  const bool isRigid = canBeRigid && std::ranges::all_of(faces, [&](int face) {
                         return IsPureIncludingOffsetAndCoincidentFaces(face, nullptr, terms);
                       });
  if (isRigid) {
    ConfigureFoundData& data = rigidByPlate[plate];
    data.type = ConfigureFoundDataType::Plate;
    data.entity = plate;
    data.foundLevel = thicknessFaces_.GetValue(faces.front());
    std::vector<int>& rigid = data.plate.rigidThicknessFaces;
    rigid.insert(rigid.end(), faces.begin(), faces.end());
  } else {
    const EntityClass geometry = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(faces.front());
    std::vector<int>& held = heldByPlate[plate];
    if (canBeRigid && (geometry == EntityClass::Plane || geometry == EntityClass::Cylinder))
      held.insert(held.end(), faces.begin(), faces.end());
    MarkOffsetAndCoincidentFacesImpure(faces);
  }
  for (const int face : faces) thicknessFaces_.Remove(face);
}

// Whether a side of a slot is to give way: both do, about its middle, when the edit is about its width.
bool ConfigureManager::IsBesideResizedEnd(int face) const {
  const KernelTags neighbours = BaseOf(interaction_)->GetBXUtils().FaceGetSmoothlyAdjacentFaces(face, true);
  return std::ranges::any_of(neighbours, [this](int neighbour) { return IsResized(*this, neighbour); });
}

// The plate stays, and the faces with it, as far as what holds them allows. The plate that was met last comes first.
// A change of thickness fixes one side of each plate, but no more than its plane.
void ConfigureManager::AddRulesForThicknessFaces(const std::map<int, std::vector<int>>& facesByPlate, int level) {
  std::vector<int> plates;
  for (const auto& [plate, faces] : facesByPlate)
    if (!faces.empty()) plates.push_back(plate);
  std::ranges::stable_sort(plates, std::greater(), [this](int plate) { return GetPlateOrder(plate); });

  const auto addRule = [&](QOR::RuleType type, const Pairs& pairs) {
    ConfigureRule rule(type, pairs, {}, level);
    rule.isExternallyVisible = false;
    AddFoundRule(rule);
  };
  const bool isThicknessChange = HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  for (const int plate : plates) {
    if ((isThicknessChange || !PlateHasFixedLayerFace(plate)) && ruledThicknessPlates_.insert(plate).second)
      addRule(QOR::RuleTypeDoNotMove, {{plate}});
    std::vector<int> layer;
    KYMUtils::AskPlateLayerFacesBySide(GetVersion(), plate, &layer, nullptr);
    if (layer.empty()) continue;
    for (const int face : facesByPlate.at(plate))
      if (!IsBesideResizedEnd(face)) addRule(QOR::RuleTypeKeepRigid, {{face}, {layer.front()}});
  }
}

}  // namespace VOVERAD019

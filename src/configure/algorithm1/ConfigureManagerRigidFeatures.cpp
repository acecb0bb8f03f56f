#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "update/ReplacementLookup.h"

namespace VOVERAD019 {

// A feature that is dragged by itself takes what it stands on along, one that is placed does not.
bool ConfigureManager::ShouldMakeRPFUnderPotentiallyFixed(int feature, const std::vector<int>& entities) {
  if (!HasOperationOfType(QOR::OperationTypeDragByTransform)) return true;
  const QORBody body = interaction_->EntityGetParentBody(feature);
  return std::ranges::none_of(entities, [&](int entity) {
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    if (!selectedEntities_.contains(entity) || interaction_->EntityGetParentBody(entity) != body) return false;
    Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
    return behaviour == QOR::ReferenceBehaviourModelling;
  });
}

// What the feature itself remembers of its frame, when it still fits what it stands on.
bool ConfigureManager::ReadFeatureFrame(int feature, int under, CSysAttribData& frame) {
  frame.attribute = CoordinateSystem::FindCSysAttrib(interaction_, feature);
  return frame.attribute && frame.ReadAttributeData() &&
         (interaction_->FindCoordinateSystem(feature) || frame.ValidateData(under));
}

void ConfigureManager::GenerateRPFRules(int feature, int under, int level) {
  std::vector<ConfigureRule> rules;
  const auto add = [&](QOR::RuleType type, RuleData::CSysRuleType part) {
    rules.emplace_back(type, Pairs{{feature}}, Vec{}, level, part).isExternallyVisible = false;
  };

  CSysAttribData frame;
  if (ReadFeatureFrame(feature, under, frame) &&
      frame.constrainingType == QOR::CoordinateSystemConstrainingTypeAxisLocking) {
    const auto& [x, y, z] = frame.axes;
    if (z.isSet) {
      add(QOR::RuleTypeDoNotMove, RuleData::CsysAxisZ);
      add(QOR::RuleTypeDoNotRotate, RuleData::CsysAxisZ);
    }
    if (x.isSet) add(QOR::RuleTypeDoNotRotate, RuleData::CsysAxisX);
  }
  if (IsBeingReplaced(under)) add(QOR::RuleTypeTranslateInDir, RuleData::CsysOrigin);
  AddRPFCsysRules(feature, std::move(rules));
}

bool ConfigureManager::CanDefineRPFUnderRigidity(int under, int feature, bool checkPurity, bool checkCoordinateSystem) {
  const auto known = rpfUnderRigidity_.find({feature, under});
  if (known != rpfUnderRigidity_.end()) return known->second;

  bool isRigid = RigidFeatureHasLayerFace(GetVersion(), under, feature);
  if (isRigid && checkPurity) isRigid = IsPureRPFObjectCheck(feature, true);
  if (isRigid && checkCoordinateSystem) {
    CSysAttribData frame;
    isRigid = ReadFeatureFrame(feature, under, frame) &&
              frame.constrainingType == QOR::CoordinateSystemConstrainingTypeRigidToNCS;
  }
  if (isRigid) {
    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
    isRigid = std::ranges::none_of(unders, [this](int other) { return IsBeingReplaced(other); });
  }
  return rpfUnderRigidity_[{feature, under}] = isRigid;
}

bool ConfigureManager::IsPureRPFObjectCheck(int feature, bool checkTopology) {
  std::vector<int> faces;
  KYMUtils::AskFeatureTopolList(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), faces);
  if (const CoordinateSystem* const system = interaction_->FindCoordinateSystem(feature)) {
    if (!IsPureCoordinateSystemObjectCheck(system)) return false;
    system->AppendAuxiliaryBodyFaces(faces);
  }

  std::set<int> entities(faces.begin(), faces.end());
  for (const int face : checkTopology ? faces : std::vector<int>())
    for (const int part : interaction_->GetBXUtils().FaceGetEdgesAndVertices(face)) entities.insert(part);
  return std::ranges::all_of(entities, [this](int entity) {
    return !IsInitialSeedEntity(entity) && IsPureQOREntityObjectCheck(entity, false, nullptr, false);
  });
}

}  // namespace VOVERAD019

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/blends/BlendDataUnit.h"
#include "features/blends/NotchBlendFinder.h"
#include "features/holes/ToolkitHoles.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "interaction/Part.h"
#include "interaction/base/QORPart.h"
#include "modelling/operations/OperationsManager.h"
#include "sheetmetal/ConnectorProperties.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/WrapCut.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// False when none has the plate or connector.
bool AppendWrapCutsWith(const SharedList<WrapCut*>& all, int item,
                        int (WrapCut::*getItems)(std::vector<int>& items) const, std::vector<WrapCut*>& wrapCuts) {
  const std::size_t before = wrapCuts.size();
  std::ranges::copy_if(all, std::back_inserter(wrapCuts), [=](const WrapCut* wrapCut) {
    std::vector<int> items;
    (wrapCut->*getItems)(items);
    return std::ranges::find(items, item) != items.end();
  });
  return wrapCuts.size() > before;
}

}  // namespace

// Callers keep the parameters of a part for as long as they ask about it, so they stay where they are: what is out of
// date is made anew in place.
struct InteractionBase::FeatureParameters {
  struct OfPart {
    FeatureMultipleBodyParameters parameters;
    int round;
  };
  std::map<std::vector<QORBody>, OfPart> parts;
  int round = 0;  // what was made in an earlier one is out of date
};

FeatureMultipleBodyParameters* InteractionBase::GetFeatureMultipleBodyParameters(const QORBody& body) {
  const QORPart part(GetInteraction(), body, false);
  const bool isMultiBody = GetRPFFeaturesMultibodySupportFlag() && GetPart(body, false);
  const bool isModelFixed = liveCacheCount_ > 0;  // while a cache lives

  if (!featureParameters_) featureParameters_ = std::make_shared<FeatureParameters>();
  auto& [parts, round] = *featureParameters_;
  auto found = parts.find(part.GetParentBodies());
  if (found == parts.end() || !isModelFixed || found->second.round != round) {
    const std::vector<QORBody> bodies = GetInteraction()->GetBodiesWithoutAuxiliaryBodies(part);
    found =
        parts
            .insert_or_assign(part.GetParentBodies(),
                              FeatureParameters::OfPart{{std::move(bodies), GetInterfaceVersion(),
                                                         GetFeaturePropertiesAttDefTag(), isMultiBody, isModelFixed},
                                                        round})
            .first;
  }
  found->second.parameters.SetMode(isMultiBody);
  return &found->second.parameters;
}

FeatureMultipleBodyParameters* InteractionBase::GetFeatureMultipleBodyParameters(int entity) {
  return GetFeatureMultipleBodyParameters(EntityGetParentBody(entity));
}

void InteractionBase::ClearAllFeatureMultipleBodyParameters() {
  if (featureParameters_) ++featureParameters_->round;
}

void InteractionBase::ForgetFeatureMultipleBodyParameters() {
  if (liveCacheCount_ == 0) featureParameters_.reset();
}

bool Interaction::ContainsKYMFeatures() {
  const std::vector<QORBody> bodies = GetSeenBodies(false, true, true);
  return std::ranges::any_of(bodies, [this](const QORBody& body) {
    std::vector<int> features;
    body.FindFeatures(0, *GetFeatureMultipleBodyParameters(body), features);
    return !features.empty();
  });
}

bool Interaction::DeleteOrphanUnderOnlyFeatures() {
  const StageTimer timer(*infoCollector_, InfoCollectorType::MultibodyFeatureCleanup);
  return std::ranges::all_of(GetParts(), [this](const Part* part) {
    FeatureMultipleBodyParameters parameters(part->GetParentBodies(), GetInterfaceVersion(),
                                             GetFeaturePropertiesAttDefTag(), GetRPFFeaturesMultibodySupportFlag(),
                                             true);
    return KYMUtils::DeleteOrphanUnderOnlyFeatures(parameters);
  });
}

bool Interaction::GetRigidFeatureSingleUnder(int feature, int& under, int* masterFeature, std::vector<int>* siblings) {
  under = 0;
  FeatureMultipleBodyParameters& parameters = *GetFeatureMultipleBodyParameters(feature);
  std::vector<int> unders;
  if (!KYMUtils::IsFeatureOfType(GetInterfaceVersion(), feature, KYM::FeatureType::Rigid) ||
      !KYMUtils::AskFeatureUnders(feature, parameters, unders) || unders.empty()) {
    return false;
  }
  // Several are one when all lie on each other.
  if (unders.size() > 1) {
    std::vector<int> coincident;
    if (!KYMUtils::FindCoincidentUnders(feature, unders.front(), parameters, coincident) ||
        unders.size() != coincident.size() + 1) {
      return false;
    }
  }
  if (!IsTopolGeometryClassSupported(static_cast<int>(kernel_->EntityGetGeometryDefinition(unders.front())))) {
    return false;
  }
  under = unders.front();
  if (masterFeature) *masterFeature = parameters.GetMasterFeature(feature);
  if (siblings) parameters.FindRPFSiblingFeatures(feature, *siblings);
  return true;
}

bool Interaction::GetHoleFeatureData(int feature, HoleFeatureDataUnit& hole) {
  return GetHoleFeatureDataFromToolkit(this, feature, hole);
}

void Interaction::IdentifyNotchBlends(const std::vector<int>& faces, std::vector<int>& notchBlends,
                                      std::vector<BlendDataUnit>& blends) {
  notchBlends.clear();
  blends.clear();
  NotchBlendFinder finder(*this);
  for (const int face : faces) {
    BlendDataUnit blend;
    if (!finder.FaceIsNotchBlend(face, &blend)) continue;
    notchBlends.push_back(face);
    blends.push_back(blend);
  }
}

bool Interaction::IsCornerThicknessFace(int face) {
  if (GetCorners().empty()) return false;
  const FilterCornerCPFs showThem(*this, false);
  return KYMUtils::EntityHasAttrib(Model()->TopolGetComplexFeature(face), GetCornerAttDefTag());
}

double Interaction::ConnectorGetNeutralFactor(int connector, QOR::ResultType& result) {
  double factor = 0;
  if (!KYMUtils::IsJoint(GetInterfaceVersion(), connector)) {
    result = QOR::ResultTypeNotFound;
  } else if (!ConnectorProperties(this, connector).GetConnectorNeutralFactor(factor)) {
    result = QOR::ResultTypeNoNeutralFactor;
  }
  return factor;
}

void Interaction::ConnectorSetNeutralFactor(int connector, double factor, QOR::ResultType& result) {
  constexpr double unset = -1;
  const bool liesInSheet = factor >= 0 && factor <= 1;
  if (!KYMUtils::IsJoint(GetInterfaceVersion(), connector)) {
    result = QOR::ResultTypeNotFound;
  } else if ((!liesInSheet && factor != unset) ||
             !ConnectorProperties(this, connector).SetConnectorNeutralFactor(factor)) {
    result = QOR::ResultTypeFailed;
  }
}

double Interaction::ConnectorGetOperationNeutralFactor(int connector, QOR::ResultType& result) {
  if (!KYMUtils::IsJoint(GetInterfaceVersion(), connector)) {
    result = QOR::ResultTypeNotFound;
    return 0;
  }
  std::vector<std::pair<int, double>> factors;
  if (IsOperationSet()) operationsManager_->GetConnectorNeutralFactors(factors);
  const auto found = std::ranges::find(factors, connector, &std::pair<int, double>::first);
  return found == factors.end() ? 0 : found->second;
}

bool Interaction::ConnectorIsInWrapCut(int connector, std::vector<WrapCut*>& wrapCuts) const {
  return AppendWrapCutsWith(GetWrapCuts(), connector, &WrapCut::GetConnectors, wrapCuts);
}

bool Interaction::PlateGetWrapCuts(int plate, std::vector<WrapCut*>& wrapCuts) const {
  return AppendWrapCutsWith(GetWrapCuts(), plate, &WrapCut::GetPlates, wrapCuts);
}

void Interaction::RemoveFacesRigidWithPlate(int face, std::vector<int>& faces) {
  const int plate = GetBXUtils().EntityIsFace(face) ? Model()->FaceGetPlate(face) : 0;
  const bool isThicknessDragged = GetOperationType() == QOR::OperationTypeDragShellThickness;
  if (!plate || (isThicknessDragged && IsFaceInOffsetOperation(face))) return;
  const std::vector<int> borders = KYMUtils::AskPlateBorderFaces(GetInterfaceVersion(), plate);
  std::erase_if(faces, [&](int other) {
    return !other || (Model()->FaceGetPlate(other) == plate && !Contains(borders, other) &&
                      !(isThicknessDragged && IsFaceInOffsetOperation(other)));
  });
}

int Interaction::CheckBodyPlateInvalidities(const QORBody& body, std::vector<int>* entities,
                                            std::vector<QOR::InvalidityType>* types) {
  const std::vector<int> plates = body.FindPlatesById(GetInterfaceVersion(), 0);
  int count = 0;
  for (const int plate : plates) CheckPlateForInvalidities(this, plate, &count, entities, types);
  return count;
}

}  // namespace VOVERAD019

#pragma once

#include <map>
#include <string>
#include <utility>

#include "host/Record.h"

namespace QOR {

// How long the stages of the last call took, and how often some of them ran: one or two numbers for each.
struct ApiDebugInformation {
  QOR_FIELD(std::string, apiFunctionName, APIFunctionName)
  QOR_FIELD(std::string, diagnosticsXML, DiagnosticsXML)
  QOR_FIELD(double, totalTime, TotalTime)
  std::map<std::string, std::pair<double, double>> stages{};

#define QOR_STAGE(Name) \
  void Set##Name(double first, double second = 0) { stages[#Name] = {first, second}; }
  QOR_STAGE(ConfigurePreVRMTime)
  QOR_STAGE(ConfigureModelTime)
  QOR_STAGE(AddSupportsTime)
  QOR_STAGE(BehaviourGraphTime)
  QOR_STAGE(RuleOrderingTime)
  QOR_STAGE(NextRules)
  QOR_STAGE(NextRuleBFSearchTime)
  QOR_STAGE(NextRuleBFSearches)
  QOR_STAGE(CreateRelationTime)
  QOR_STAGE(C2GeometricFindTime)
  QOR_STAGE(FindGeometricRelationshipsFromEntityTime)
  QOR_STAGE(SolveTime)
  QOR_STAGE(FoundRelationshipsCallbacksTime)
  QOR_STAGE(FoundRelationshipsCallbacks)
  QOR_STAGE(AddDirectConditionsTime)
  QOR_STAGE(GenerateRibbonBreakersTime)
  QOR_STAGE(GenerateRibbonsTime)
  QOR_STAGE(NumRibbonsGenerated)
  QOR_STAGE(PreProcessSelectionGroupTime)
  QOR_STAGE(BuildBlendRadiusChangeDataTime)
  QOR_STAGE(PostConfigureModelTime)
  QOR_STAGE(PostVRMConfigureTime)
  QOR_STAGE(EvaluateIncompleteRPFsTime)
  QOR_STAGE(BuildOrthoFaceExcluderTime)
  QOR_STAGE(NumOrthoFaceExcluderBuilds)
  QOR_STAGE(ExpandDataCalls)
  QOR_STAGE(ExpandDataTime)
  QOR_STAGE(ExpandFindGeomFeaturesTime)
  QOR_STAGE(ExpandRigidTime)
  QOR_STAGE(ExpandRigidForPureTime)
  QOR_STAGE(ExpandRigidRelationTime)
  QOR_STAGE(ExpandAddConnectedRelationDataCPFTime)
  QOR_STAGE(ExpandRigidSheetMetalTime)
  QOR_STAGE(ExpandRigidRPFTime)
  QOR_STAGE(ExpandRigidCoiUnderTime)
  QOR_STAGE(ExpandRigidPatternTime)
  QOR_STAGE(ExpandRigidSectionClusterTime)
  QOR_STAGE(ExpandRigidBodyCSysTime)
  QOR_STAGE(ExpandFindECsTime)
  QOR_STAGE(ExpandPureTime)
  QOR_STAGE(ExpandPurePropagationTime)
  QOR_STAGE(ExpandPureOffsetTime)
  QOR_STAGE(ExpandPureBlendTime)
  QOR_STAGE(ExpandPureDependentBlendTime)
  QOR_STAGE(ExpandPureDependentChamferTime)
  QOR_STAGE(ExpandPureDependentLaminarEdgeTime)
  QOR_STAGE(ExpandPureConnectionSearchTime)
  QOR_STAGE(ExpandAddCPFTime)
  QOR_STAGE(ExpandAddRelationTime)
  QOR_STAGE(ExpandRelationEndDataTime)
  QOR_STAGE(ExpandAddRuleTime)
  QOR_STAGE(ExpandAddOffsetTime)
  QOR_STAGE(ExpandAddBlendTime)
  QOR_STAGE(ExpandAddTopologicalTime)
  QOR_STAGE(ExpandAddVirtualVertexTime)
  QOR_STAGE(ExpandAddRPFTime)
  QOR_STAGE(ExpandAddCoiUndersTime)
  QOR_STAGE(ExpandAddECTime)
  QOR_STAGE(ExpandAddPatternTime)
  QOR_STAGE(ExpandAddSectionTime)
  QOR_STAGE(ExpandAddSheetMetalTime)
  QOR_STAGE(ExpandGenerateRulesTime)
  QOR_STAGE(ExpandInternalFreedomRulesTime)
  QOR_STAGE(ExpandCantedRulesTime)
  QOR_STAGE(ExpandTippingRulesTime)
  QOR_STAGE(ExpandBlendRadiusChangeRulesTime)
  QOR_STAGE(ExpandSlidePreventionRulesTime)
  QOR_STAGE(ExpandCoplaxisMemberRulesTime)
  QOR_STAGE(ExpandLatentRulesTime)
  QOR_STAGE(ExpandOwnedGeometryRulesTime)
  QOR_STAGE(ExpandAddSlotdogTime)
  QOR_STAGE(ExpandAddCentrePointTime)
  QOR_STAGE(ExpandAddCoincidentPointTime)
#undef QOR_STAGE
};

}  // namespace QOR

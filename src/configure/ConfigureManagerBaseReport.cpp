// What a configure tells the host's test harness of the ways that it has taken.

#include "common/StringHelpers.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/UnitAccessData.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/ModelDataCache.h"
#include "host/EnumNames.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "solver/SolverDebug.h"

namespace VOVERAD019 {
namespace {

using Info = QOR::TestDataCallbackHandler;
using Texts = std::vector<std::string>;

// Tells a test harness about a configure through two separate channels, test attributes and a
// callback handler, each of which can be absent without silencing the other. Counts, timings,
// found data, rules and a table of facts are turned into texts or single reports. The helpers here
// build plain lists in which the position alone says what a value is, so their order and length
// must stay as they are. The 2D mode of the attribute collection holds back the general
// attributes.
std::string ToText(double value) {
  std::string text;
  return FormatString(text, "%g", value);
}

// All zero until the toolkit was asked. Three counters of older caches are always zero.
Texts GetCacheCounters(const ModelDataCache* cache) {
  // Thirteen matches the full list below: the calls and their time, three fixed zeros and the
  // eight counters of the loop. A counter added there needs a zero more here.
  if (!cache || !cache->GetCounters().kymCalls) return Texts(13, "0");
  const ModelDataCache::Counters& counters = cache->GetCounters();
  Texts texts = {IntToString(counters.kymCalls), ToText(counters.totalKYMTime), "0", "0", "0"};
  for (const int count : {cache->GetCacheSize(), counters.isBlendData, counters.prePopulate, counters.populate,
                          counters.postPopulate, counters.fullyUsed, counters.semiUsed, counters.notUsed}) {
    texts.push_back(IntToString(count));
  }
  return texts;
}

Texts GetStageSeconds(InfoCollector& collector) {
  // Has to come before the timers are read, as derived ones are worked out here.
  collector.ComputeDerivedTimers();
  Texts texts;
  for (const InfoCollectorType stage : {InfoCollectorType::Configure, InfoCollectorType::ConfigureLibrary,
                                        InfoCollectorType::RuleOrdering, InfoCollectorType::GeometricFind}) {
    double seconds = 0;
    int count = 0;
    // Only the seconds are passed on. Both values start at zero for each stage, so nothing carries
    // over from the one before.
    collector.GetGenericTimer(stage, seconds, count);
    texts.push_back(ToText(seconds));
  }
  return texts;
}

}  // namespace

// Empties these six sets and leaves the rest of the access data alone. Another record kept per
// configure has to be cleared here as well.
void ConfigureManagerBase::ClearRecordsOfLastConfigure() {
  UnitAccessData& data = interaction_->GetUnitAccessData();
  data.fixedPlates.clear();
  data.rigidThicknessFaces.clear();
  data.nonRigidThicknessFaces.clear();
  data.rigidIfPossibleThicknessFaces.clear();
  data.rigidIfPossibleWrapCutFaces.clear();
  data.hardOrtholockedFaces.clear();
}

// A call writes either the success or the failure attribute and does not take back the other, so a
// run with both outcomes touches both.
void ConfigureManagerBase::CountInTest(bool isConfigured, double seconds) {
  if (QOR::StaticData::GetCollectTestAttributeData2DMode()) return;
  Interaction::IncrementTestAttribute("ConfigureCount");
  Interaction::IncrementTestAttribute("TotalConfigureTime", seconds);
  Interaction::InsertTestAttribute(isConfigured ? "ConfigureSuccess" : "ConfigureFailure", true);
}

void ConfigureManagerBase::ReportConfigureResultsForTest() {
  const QOR::ConfigureAlgorithm algorithm = interaction_->GetConfigureOptions()->GetConfigureAlgorithm();
  // In 2D mode the name of the algorithm is left out, and solver attributes are added for the
  // second algorithm alone. That path dereferences solver_, so the solver must exist by then.
  if (Interaction::IsTestAttributeCollectorActive()) {
    const bool isOfDrawings = QOR::StaticData::GetCollectTestAttributeData2DMode();
    if (!isOfDrawings) Interaction::InsertTestAttribute("ConfigureAlgorithm", QOR::EnumToName(algorithm));
    if (isOfDrawings && algorithm == QOR::ConfigureAlgorithm2) AddSolverTestAttributes(*solver_);
  }
  // The attributes above are written even without a handler; everything below is for the handler
  // alone.
  if (!QOR::StaticData::GetTestDataCallbackHandler()) return;

  QOR::StaticData::ReportInfoTrueInTest(Info::Configured);
  if (operationsManager_ && operationsManager_->GetFirstOperation()) {
    QOR::StaticData::ReportOperationConfiguredInTest(operationsManager_->GetFirstOperationType());
  }
  for (const ConfigureFoundData& data : foundData_->GetRecords()) {
    const bool isRelation = data.type == ConfigureFoundDataType::Relation;
    // The type is tested first because WasFoundByFind casts the object to a relation unchecked.
    // Other kinds of data are reported with false.
    QOR::StaticData::ReportConfigureFoundDataInTest(static_cast<int>(data.type),
                                                    isRelation && WasFoundByFind(*data.object));
  }
  QOR::StaticData::ReportInfoTrueInTest(Info::CacheCounters, GetCacheCounters(interaction_->GetModelDataCache()));
  QOR::StaticData::ReportInfoTrueInTest(Info::StageSeconds, GetStageSeconds(interaction_->GetInfoCollector()));
  // One report per rule, so the harness gets the number by counting: three user-defined rules give
  // three reports, none gives silence.
  for (int i = TestCountUserDefinedRules(); i > 0; --i) QOR::StaticData::ReportInfoTrueInTest(Info::UserDefinedRule);
  for (int i = TestCountFoundRules(); i > 0; --i) QOR::StaticData::ReportInfoTrueInTest(Info::OtherRule);
  ReportWhatIsThere();
  // Reported for other algorithms too, then with an empty list.
  QOR::StaticData::ReportInfoTrueInTest(Info::RuleStatus,
                                        algorithm == QOR::ConfigureAlgorithm2 ? TestGetRuleTypeStatistics() : Texts());
}

// The object must be a relation, as the cast is static. A relation-based find is asked what it
// found, a class-based one what it created; with any other algorithm the answer is false.
bool ConfigureManagerBase::WasFoundByFind(const Object& relation) const {
  const auto& asked = static_cast<const Relation&>(relation);
  return GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmRelationBased ? IsRelationFound(&asked)
                                                                                 : IsRelationCreated(&asked);
}

void ConfigureManagerBase::ReportWhatIsThere() {
  // All conditions are worked out while the table is built, before the first fact is reported.
  const std::pair<int, bool> facts[] = {
      {Info::Reblends, GetReblendChainData().GetTotalFaceCount() > 0},
      {Info::Offsets, GetOffsetDataArray().GetTotalFaceCount() > 0},
      {Info::DependentChamfers,
       TestGetConfigureConnectionArray()->HasConnectionOfType(ConfigureConnectionTypeDependentChamfer)},
      {Info::LaminarEdgeControls, !GetLaminarEdgeControlData().GetUnits().empty()},
      {Info::PositioningReferences, interaction_->PositioningReferencesExist()},
      {Info::Profiles, !interaction_->GetProfiles().empty()},
      {Info::ThreeDSketches, !interaction_->GetThreeDSketches().empty()},
      {Info::TangentFromTangent, tangentPropagations_[0]},
      {Info::TangentFromTangentSecond, tangentPropagations_[1]},
      {Info::TangentFromTangentThird, tangentPropagations_[2]},
      {Info::ClassBasedFind, GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased},
      {Info::EndData, areEndDataRelationsSeen_},
      {Info::AdaptiveLift, interaction_->GetAdaptiveLiftMode()},
      {Info::BlendRadiusChange, !blendRadiusChangeBehaviours_.empty() || !blendRadiusChangeRuleData_.empty()},
  };
  // A false fact is not reported at all, so the harness has to read silence as false.
  for (const auto& [fact, isTrue] : facts) {
    if (isTrue) QOR::StaticData::ReportInfoTrueInTest(fact);
  }
}

}  // namespace VOVERAD019

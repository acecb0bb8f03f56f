// The library has reached something, and asks what it hangs on.

#include <algorithm>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/DetachMode.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "diagnostics/StageTimer.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/LoopReference.h"

namespace VOVERAD019 {

// Answers the library while it configures: each callback passes the thing reached to the step that
// knows what hangs on it, and returns whether that could be followed. References and instances go
// to the expansion, loops to the relations, connectors and plates to the sheet metal step. Direct
// conditions are worked out here, and what they find fixed goes to the solver as found data. Two
// sets keep work from being repeated, expandedParts_ for parts and directlyHeld_ for entities.
// NextRule and UpdateTippingData pass on to the graph and the prioritiser and add up the time
// spent.
bool ConfigureManager2::AddSupportsFromRefDefPair(const RefDefPair& pair) { return expansion_->ExpandData({pair}); }

// The first instance of a part brings all that is known of it, wherever it stands.
bool ConfigureManager2::AddSupportsFromInstance(Instance& instance) {
  // Of three instances of one part, the first expands it and the other two return true here. The
  // part is entered before the expansion starts, so a question about it in the meantime would end
  // here too.
  if (!expandedParts_.insert(instance.GetQORPart()).second) return true;
  Pairs pairs;
  AddRefDefPairsOfPart(instance.GetQORPart(), 0, pairs);
  return expansion_->ExpandData(pairs);
}

// A position that was processed before is no failure.
bool ConfigureManager2::AddSupportsFromFacePatternOccurrence(Pattern& pattern, int occurrence) {
  // A pattern that sparse solving does not support is passed over, which is no failure either.
  if (interaction_->IsStructureSupportedForSparseSolving(&pattern)) {
    structures_->ProcessFacePatternPosition({&pattern, occurrence, -1});
  }
  return true;
}

bool ConfigureManager2::AddSupportsFromLoop(Loop& loop) {
  const LoopReference* const reference = interaction_->FindInLoopReferenceMap(&loop, nullptr);
  // Nothing refers to this loop, so nothing hangs on it.
  if (!reference) return true;
  const std::vector<Object*> users = reference->GetObjects();  // processing adds more
  return std::ranges::all_of(users, [this](Object* user) {
    // A user that is not a relation gives null and makes the whole answer false. The walk ends at
    // the first failure: when the second of three users fails, the third is not processed.
    auto* const relation = dynamic_cast<Relation*>(user);
    return relation && relations_->ProcessRelationData(relation);
  });
}

bool ConfigureManager2::AddSupportsFromConnector(Connector& connector) {
  return sheetMetalSteps_->AddSupportsFromConnector(connector);
}

bool ConfigureManager2::AddSupportsFromPlateDirectionGeometry(Plate2& plate) {
  return sheetMetalSteps_->AddSupportsFromPlateDirectionGeometry(plate);
}

bool ConfigureManager2::AddSupportsFromPlateConnectorGeometry(Plate2&, int connector) {
  // The connector is enough to find its wrap cuts; the plate is not needed.
  return sheetMetalSteps_->ProcessWrapCutsOfConnector(connector);
}

bool ConfigureManager2::AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange) {
  return sheetMetalSteps_->AddSupportsFromCFConstructionGeometry(plate, flange);
}

void ConfigureManager2::CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data) {
  profiles_->CollectAdditionalCurveData(curve, data);
}

// What holds the entity itself, before any rule is weighed.
bool ConfigureManager2::AddDirectConditionsFromRefDefPair(const RefDefPair& pair) {
  // Nothing is held directly in detach mode, and the answer is still a success.
  if (detachMode_->IsOn()) return true;
  // Kept until the end: even when a feature cannot be followed, the entity's own conditions are
  // still added.
  const bool isFollowed = features_->AddAllCPFsThatShareSeedGeometry(pair.entity);
  Pairs pairs;
  // Covers the places of the entity in one go and notes it in directlyHeld_. Asked again for the
  // same entity, the list stays empty and the loop does nothing.
  AddEntityRefDefPairsOnce(pair, pairs, true, directlyHeld_);
  for (const RefDefPair& each : pairs) {
    Reference* const reference = interaction_->FindInReferenceMap(each, false);
    if (!reference) break;
    // Asked before each reference, so a stop takes effect between two of them. The result set here
    // makes Configure fail whatever the library returns; conditions already added stay.
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionDirectConditions)) {
      configureResult_ = QOR::ResultTypeAborted;
      return false;
    }
    AddDirectConditions(*reference);
  }
  return isFollowed;
}

void ConfigureManager2::AddDirectConditions(Reference& reference) {
  const FoundDataManager& found = interaction_->GetFoundDataManager();
  for (Relation* const relation : reference.GetRelations()) {
    const bool isFixed = relation->GetRelationType() == QOR::RelationTypeFixed;
    // Relaxing is a matter of this reference and this relation together, so the relation is passed
    // over for this reference alone.
    if (isFixed && !found.IsMembershipRelaxed(&reference, relation)) relations_->ProcessRelationData(relation);
  }
  // A reference can also be fixed by its behaviour, without a relation that says so.
  if (DetermineSupportingReferenceBehaviour(&reference) == QOR::RelationEndBehaviourTypeFixed) {
    AddFixedReference(reference);
  }
  EquivalenceClass* headed = nullptr;
  // Only the head stands for its class, so a fixing found among the members is applied when the
  // head comes by.
  if (reference.IsEquivalenceClassHeadReference(&headed)) AddDirectConditionsOfClass(reference, *headed);

  const auto blend = blendRadiusChangeRuleData_.find(reference.GetEntityTag());
  // One blend can come here once for each of its places, hence the test whether its rules exist
  // already. Blends whose rule is not hard get none at this point.
  if (blend != blendRadiusChangeRuleData_.end() && !blend->second.areRulesMade && blend->second.isHardRule) {
    generators_->GenerateBlendRadiusBehaviourRules(blend->first);
  }
}

void ConfigureManager2::AddFixedReference(const ReferenceBase& reference) {
  // The instance is given as well, so the entity is held in this place and not in its others. The
  // answer can be dropped, as a refusal by the solver becomes the result of the configure.
  AddFoundDataToSolver({.type = ConfigureFoundDataType::FixedEntity,
                        .entity = reference.GetEntityTag(),
                        .instance = reference.GetInstance()});
}

namespace {

// Whether a class holds its head as a whole once a member is fixed.
bool IsHeadFixed(QOR::EquivalenceClassType type, QOR::RelationSubtype subtype) {
  // The fixing must concern what the members share. In a same-axis class a member fixed by its
  // axis holds the head; in a same-plane class that subtype does not, and only a fixed boundary
  // counts.
  switch (type) {
    case QOR::EquivalenceClassTypeIdentical:
    case QOR::EquivalenceClassTypeSamePlane:
      return subtype == QOR::RelationSubtypeBoundary;
    case QOR::EquivalenceClassTypeSameAxis:
      return subtype == QOR::RelationSubtypeBoundary || subtype == QOR::RelationSubtypeAxis;
    case QOR::EquivalenceClassTypeSameCentre:
      return subtype == QOR::RelationSubtypeBoundary || subtype == QOR::RelationSubtypeCentre;
    default:
      return false;
  }
}

}  // namespace

void ConfigureManager2::AddDirectConditionsOfClass(Reference& head, EquivalenceClass& members) {
  ConnectedRelations::ClassFixing fixing;
  if (!relations_->IsEquivalenceClassFixed(members, fixing)) return;
  // The fixing is read only after the call above has answered true.
  if (!IsHeadFixed(members.GetClassType(), fixing.subtype)) return;
  AddFixedReference(head);
  // A same-axis class fixed by its axis ends here with just its head held. An identical class
  // fixed by its boundary goes on, and the class and each relation that fixes it are recorded as
  // found too.
  if (!members.IsIdenticalClass() || fixing.subtype != QOR::RelationSubtypeBoundary) return;
  RecordFoundClass(members);
  for (Relation* const relation : fixing.relations) RecordFoundRelation(*relation);
}

// Rules.

RuleNode* ConfigureManager2::NextRule() {
  const Stopwatch stopwatch;
  RuleNode* const next = graph_->NextRule();
  // Added to a running total, since the library asks for a rule again and again in one configure.
  interaction_->GetInfoCollector().IncrementBehaviourGraphTime(stopwatch.TimeElapsedSeconds());
  return next;
}

void ConfigureManager2::UpdateTippingData() {
  const Stopwatch stopwatch;
  prioritiser_->UpdateTippingData();
  // Has a total of its own, apart from the time that the graph takes to choose.
  interaction_->GetInfoCollector().IncrementUpdateTippingDataTime(stopwatch.TimeElapsedSeconds());
}

}  // namespace VOVERAD019

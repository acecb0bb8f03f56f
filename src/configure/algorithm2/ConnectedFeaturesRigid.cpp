// Features that move as a whole, and bodies that carry a frame.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/ExpansionTimer.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// Brings features that move as a whole into the configure, together with what they rest on and
// what rests on them. From an entity, paths through its topology, its frame and its dependents
// meet in ProcessRigidProceduralFeature, which hands a feature to the solver, sets rules on its
// under, and goes on to the feature below and those on top. The member sets let a feature through
// once for processing and once for tying. When the caller passes ties, entities are collected
// there and the entity's own dependents are not followed. Frames of bodies have an entry of their
// own.
void ConnectedFeatures::AddConnectedRigidRPFData(const RefDefPair& pair, RigidTies* ties) {
  TimeExpansion(manager_, InfoCollector::kExpandRigidRPFDataFromTopologyTime,
                [&] { AddConnectedRPFDataFromTopology(pair.entity, ties); });
  TimeExpansion(manager_, InfoCollector::kExpandRigidRPFDataFromConnectedCSysTime,
                [&] { AddConnectedRPFDataFromConnectedCSys(pair, ties); });
  if (!ties) AddConnectedDependentRPFData(pair.entity);
}

void ConnectedFeatures::AddConnectedRPFDataFromTopology(int entity, RigidTies* ties) {
  using Times = InfoCollector;
  const int own = interaction_.Model()->TopolGetRigidFeature(entity);
  if (!own) return;
  // Only an impure entity brings its feature into the solver. The ties below do not hang on this,
  // so a feature can be tied without being processed.
  const bool isInSolver = TimeExpansion(manager_, Times::kExpandRigidRPFDataFromTopologyShouldAddEntToSolverTime,
                                        [&] { return manager_.Purity().QueryEntityImpurity(entity); });
  if (isInSolver) {
    const ExpansionTimer timer(manager_, Times::kExpandRigidRPFDataFromTopologyProcessRPFTime);
    ProcessRigidProceduralFeature(own);
  }
  if (ties) {
    const ExpansionTimer timer(manager_, Times::kExpandRigidRPFDataFromTopologyCollectAllRPFsTime);
    TieEntitiesOfRPF(own, *ties);
  }
}

void ConnectedFeatures::AddConnectedDependentRPFData(int entity) {
  std::vector<int> dependent;
  interaction_.EntityGetDependentRigidFeatures(entity, dependent);
  // SetUpRigidFeatureUnder comes here for the topology of a feature just processed, so this
  // recurses up a stack; the processed set ends it.
  for (const int feature : dependent) ProcessRigidProceduralFeature(feature);
}

// The pair belongs to the frame of a feature, or to the body that comes with one.
void ConnectedFeatures::AddConnectedRPFDataFromConnectedCSys(const RefDefPair& pair, RigidTies* ties) {
  std::vector<CoordinateSystem*> systems = manager_.GetCoordinateSystemsOfRefDefPair(pair);
  // Faces are also looked up through the auxiliary body they lie on. A system found both ways does
  // no harm, because processing and tying each skip a feature they have met.
  if (kernel_.EntityIsFace(pair.entity)) {
    const auto ofBody = manager_.GetCoordinateSystemsOnAuxiliaryBodyOfEntity(pair.entity);
    systems.insert(systems.end(), ofBody.begin(), ofBody.end());
  }
  for (const CoordinateSystem* const system : systems) {
    CoordinateSystem::EntityType type{};
    const int feature = system->GetCoordinateSystemEntity();
    // The number held by the system is used as a feature only when the system reports that type
    // and the toolkit agrees. Unlike the topology path, this one does not ask about impurity.
    if (!system->GetUpdatedCSysEntityType(type) || type != CoordinateSystem::EntityType::RigidFeature ||
        !KYMUtils::IsFeatureOfType(manager_.GetVersion(), feature, KYM::FeatureType::Rigid)) {
      continue;
    }
    ProcessRigidProceduralFeature(feature);
    if (ties) TieEntitiesOfRPF(feature, *ties);
  }
}

void ConnectedFeatures::TieEntitiesOfRPF(int feature, RigidTies& ties) {
  // Set before the guard: a second caller that meets a feature already collected still learns that
  // its entities are one body, though it gets no pairs for it.
  ties.areOneBody = true;
  if (!collectedRigidFeatures_.insert(feature).second) return;
  std::vector<int> entities;
  KYMUtils::AskFeatureTopolList(feature, *interaction_.GetFeatureMultipleBodyParameters(feature), entities);
  // References of the frame and faces of its auxiliary body join the feature's own topology, so
  // that they are tied along with it.
  if (const CoordinateSystem* const system = interaction_.FindCoordinateSystem(feature)) {
    system->AppendReferenceEntities(entities);
    system->AppendAuxiliaryBodyFaces(entities);
  }
  for (const int entity : entities) ties.pairs.push_back({entity, nullptr});
}

// A feature keeps its place on what it stands on, and that stays unless it must move.
void ConnectedFeatures::ProcessRigidProceduralFeature(int feature) {
  // Marked before anything is followed, because the feature below and the dependents can lead back
  // here.
  if (!processedRigidFeatures_.insert(feature).second) return;
  manager_.GetBehaviourGraph().AddRPF(feature);
  // An implied feature goes to the solver without its coordinate system, and the rule that keeps
  // it rigid to its under is left out further down as well.
  const bool isImplied = manager_.TestGetImpliedNCSRPFs().contains(feature);
  const bool isTaken = manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ProceduralFeature,
                                                      .entity = feature,
                                                      .skipRigidFeatureCoordinateSystem = isImplied});
  int under = 0;
  // Without a single under there is nothing to hold it to, so the feature gets no rules and its
  // dependents are not followed from here.
  if (!isTaken || !interaction_.GetRigidFeatureSingleUnder(feature, under)) return;
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {{under, nullptr}});
  // Both flags are set before the rule is handed over, so that the rule and its cluster agree.
  rule.isExternallyVisible = false;
  rule.isForAsymmetricBond = true;
  manager_.AddNewRule(rule);
  manager_.DefineRuleCluster({ConfigureRuleCluster::AsymmetricActivationOfRPF, {rule}});
  SetUpRigidFeatureUnder(under, feature, isImplied);
  manager_.AddRPFCsysRules(feature, manager_.MakeRigidFeatureFrameRules(feature, under, 0));
}

void ConnectedFeatures::SetUpRigidFeatureUnder(int under, int feature, bool skipRigidity) {
  // A refusal ends the whole step: no rule on the under, no rigidity, and no walk to the
  // dependents.
  if (!manager_.CanDefineRPFUnderRigidity(under, feature, false, true)) return;
  if (interaction_.Model()->FaceIsLayerFace(under)) {
    // A layer face is held through its whole plate, so the plate is processed before the rule on
    // it is added.
    const int plate = interaction_.Model()->FaceGetPlate(under);
    manager_.SheetMetal().ProcessPlateData(plate);
    manager_.SheetMetal().AddDNMToPlate(plate);
  } else {
    const int below = interaction_.Model()->TopolGetRigidFeature(under);
    // The feature below goes first. If feature 7 stands on an impure face of feature 5, then 5 is
    // processed with its own under before 7 gets the rule on that face.
    if (below && manager_.Purity().QueryEntityImpurity(under)) ProcessRigidProceduralFeature(below);
    AddDNMToFeatureUnderSet(feature, under);
  }
  if (!skipRigidity) GenerateRPFRigidityRules(under, feature);
  std::vector<int> topologies;
  KYMUtils::CollectFeatureTopols(manager_.GetVersion(), feature,
                                 *interaction_.GetFeatureMultipleBodyParameters(feature), topologies);
  for (const int topology : topologies) AddConnectedDependentRPFData(topology);
}

void ConnectedFeatures::AddDNMToFeatureUnderSet(int feature, int under) {
  // Only a flat under gets this rule; on other surfaces the feature still gets its rigidity rule
  // from the caller.
  if (kernel_.EntityGetGeometryClass(under) != EntityClass::Plane) return;
  const ConfigureRule rule = ConfigureRule::CreateDNMRigidFeatureUnderRule(under, feature);
  int below = 0;
  const bool isStacked = KYMUtils::GetStackedRigidFeatureUnder(
      manager_.GetVersion(), feature, *interaction_.GetFeatureMultipleBodyParameters(feature), below);
  manager_.AddNewRule(rule);
  // Stacked features on one face share its number as their tag: on under 12 the tag is 12 when
  // stacked, and 0 when not.
  manager_.DefineRuleCluster({ConfigureRuleCluster::DoNotMoveRPFUnder, {rule}, {.tag = isStacked ? under : 0}});
}

void ConnectedFeatures::GenerateRPFRigidityRules(int under, int feature) {
  const ConfigureRule rule = ConfigureRule::CreateKeepRigidFeatureUnderRule(under, feature);
  manager_.AddNewRule(rule);
  // Tagged by the feature, with the under listed as its face, so the cluster can be told from
  // those of other features on the same face.
  manager_.DefineRuleCluster({ConfigureRuleCluster::RPFCsys, {rule}, {.tag = feature, .faces = {under}}});
}

bool ConnectedFeatures::AddConnectedBodyCoordinateSystem(const RefDefPair& pair, RigidTies* ties) {
  CoordinateSystem* system = nullptr;
  // True here means that there is nothing to add. Only a refusal by the solver gives false.
  if (!manager_.IsEntityOnBodyWithCoordinateSystem(pair.entity, &system) || !system) return true;
  // Marking comes first, so a stale system is marked as well and is not looked at again.
  if (!manager_.MarkProcessed(*system) || system->IsStale()) return true;
  std::vector<int> entities;
  system->AppendMainBodyRigidTopolsAndGeoms(entities);
  system->AppendReferenceEntities(entities);
  Pairs pairs;
  for (const int entity : entities) pairs.push_back({entity, nullptr});
  const bool isTaken = manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::BodyCoordinateSystem, .object = system, .entities = entities});
  // The graph and the ties get the pairs even when the solver did not take the system; the result
  // is only passed on at the end.
  manager_.GetBehaviourGraph().AddBodyCoordinateSystem(pairs);
  if (ties) ties->pairs.insert(ties->pairs.end(), pairs.begin(), pairs.end());
  return isTaken;
}

// On a part without plates any flat face will do.
bool ConnectedFeatures::RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature) {
  FeatureMultipleBodyParameters& parameters = *interaction_.GetFeatureMultipleBodyParameters(rigidFeature);
  int found = 0;
  // With plates in the body the feature itself must have a layer face, and the given face plays no
  // part. Without plates the given face must be flat and the feature must have a flat under.
  if (!interaction_.EntityGetParentBody(rigidFeature).FindPlatesById(version, 0).empty()) {
    return KYMUtils::GetRigidFeatureLayerFace(version, rigidFeature, parameters, found);
  }
  return kernel_.FaceIsPlanar(face) && KYMUtils::GetRigidFeaturePlanarUnder(version, rigidFeature, parameters, found);
}

void ConnectedFeatures::RemoveFacesOfSameRigidFeature(int face, std::vector<int>& faces) {
  const int feature = kernel_.EntityIsFace(face) ? interaction_.Model()->TopolGetRigidFeature(face) : 0;
  // An entity that is no face, or belongs to no rigid feature, leaves the list as it was.
  if (!feature) return;
  const auto carriesFeature = [&](int under) {
    std::vector<int> dependent;
    interaction_.EntityGetDependentRigidFeatures(under, dependent);
    // Being a dependent is not enough: the manager must also allow rigidity between this under and
    // the feature.
    return Contains(dependent, feature) && manager_.CanDefineRPFUnderRigidity(under, feature, true, true);
  };
  std::erase_if(faces, [&](int other) {
    // Entities other than faces are kept.
    if (!kernel_.EntityIsFace(other)) return false;
    if (interaction_.Model()->TopolGetRigidFeature(other) == feature) return true;
    const bool isOfPlate =
        interaction_.Model()->FaceIsLayerFace(other) && !manager_.GetSolver()->IsOffsetHandledFace(other);
    // The feature may rest on another layer of the same plate than the listed face, so the layers
    // are tested together. A face handled by offset is tested alone.
    const std::vector<int> unders =
        isOfPlate ? KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), interaction_.Model()->FaceGetPlate(other))
                  : std::vector{other};
    return std::ranges::any_of(unders, carriesFeature);
  });
}

}  // namespace VOVERAD019

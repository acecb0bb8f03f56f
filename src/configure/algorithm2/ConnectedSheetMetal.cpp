/*
 * Spreads an edit from one entity or pair to the plates, joints, thickness faces, wrap cuts and
 * construction geometry that must be solved with it. Faces are sorted by kind and other geometry
 * is looked up among joint, bend and plate constructions; both routes lead to the Process methods,
 * which register each structure with the solver and the behaviour graph. Sets of processed tags
 * let several routes reach the same structure without doing it twice. Structures are registered
 * before the rules that name them, since the rule methods look them up in the solver. A false
 * result comes from a wrap cut that failed and is passed up at once.
 */
#include "configure/algorithm2/ConnectedSheetMetal.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFlanges.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/PlateWidths.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "features/BodyInformationCache.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/BendParts.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Slotdog.h"
#include "solver/Solver.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate2.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

ConnectedSheetMetal::ConnectedSheetMetal(ConfigureManager2& manager)
    : ConfigureStep(manager),
      flanges_(std::make_unique<ConnectedFlanges>(manager)),
      widths_(std::make_unique<PlateWidths>(manager)) {}

// Defaulted here and not in the header, because the header only declares ConnectedFlanges and
// PlateWidths, and unique_ptr needs the complete types to delete them.
ConnectedSheetMetal::~ConnectedSheetMetal() = default;

bool ConnectedSheetMetal::AddConnectedSheetMetalData(const RefDefPair& pair) {
  const int entity = pair.entity;
  // True here means that there is nothing to add, not that something was added.
  if (manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return true;
  if (kernel_.EntityIsFace(entity)) {
    if (interaction_.Model()->FaceIsLayerFace(entity)) return AddConnectedSheetMetalLayerFace(entity);
    if (interaction_.Model()->FaceIsThicknessFace(entity)) return AddConnectedSheetMetalThicknessFace(entity);
    // What gets this far is neither a layer face nor a thickness face. On a sheet metal body it
    // only matters if it belongs to the bend of a hem; a hem of 0 ends the search without an
    // error.
    if (!interaction_.Model()->GetBodyInformation().EntityIsSheetMetalBody(entity)) return true;
    const int hem = FindHemOfBend(manager_.GetVersion(), entity);
    if (!hem) return true;
    const bool isAdded = AddConnectedSheetMetalJoint(hem);
    // Only a hem that the edit starts from gets this rule. One that is reached by expansion from
    // elsewhere gets its joint data and nothing more.
    if (isAdded && manager_.IsInitialSeedEntity(entity)) KeepBaseOfHem(hem);
    return isAdded;
  }
  return AddConnectedConstructions(pair);
}

// A layer face moves with its plate, and with all plates of a flange that the edit takes along. While the thickness
// changes, only its own side does.
bool ConnectedSheetMetal::AddConnectedSheetMetalLayerFace(int layerFace, RigidTies* ties) {
  const QOR::Version version = manager_.GetVersion();
  const int plate = interaction_.Model()->FaceGetPlate(layerFace);
  // An empty set means that no flange takes the plate along, so it is processed here by itself and
  // becomes the only member of the set used for the ties below.
  std::set<int> plates = flanges_->AddConnectedRigidContourFlangePlates(plate);
  if (plates.empty()) {
    ProcessPlateData(plate);
    plates = {plate};
  }
  AddConnectedCornerThicknessFaces(layerFace);
  for (const int joint : KYMUtils::AskPlateJoints(version, plate)) {
    if (!flanges_->ShouldProcessConnector(joint)) continue;
    // The connector has to be in the solver before the rule is asked for. The rule method marks
    // the pair of plate and joint as done before it looks for the connector, so a call made too
    // early would lose the rule for good.
    ProcessConnectorData(joint);
    AddPlateConnectorAxisRigidityRule(plate, joint);
  }
  // Callers without ties want only the data above. With ties, the body flag is set even if the
  // plate is changing its radius and no faces are listed.
  if (!ties) return true;
  ties->areOneBody = true;
  if (manager_.GetSolver()->Sheetmetal().GetPlatesChangingRadius().contains(plate)) return true;
  const bool isThicknessChange =
      manager_.GetOperationsManager()->HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  for (const int each : plates) {
    std::vector<int> sides[2];
    KYMUtils::AskPlateLayerFacesBySide(version, each, &sides[0], &sides[1]);
    const bool isOnFirst = Contains(sides[0], layerFace);
    for (int side = 0; side < 2; ++side) {
      // For a face in sides[0] during a thickness change, side 0 is tied and side 1 is skipped. In
      // any other edit the condition is false and the faces of both sides are tied.
      if (isThicknessChange && isOnFirst != (side == 0)) continue;
      for (const int face : sides[side]) ties->pairs.push_back({face, nullptr});
    }
  }
  return true;
}

// A joint with both plates, and the bends of its row in a corner.
bool ConnectedSheetMetal::AddConnectedSheetMetalJoint(int connector) {
  ProcessConnectorData(connector);
  int plates[2] = {};
  KYMUtils::AskJointPlates(manager_.GetVersion(), connector, &plates[0], &plates[1]);
  for (const int plate : plates) {
    // A joint can lack a plate on one side, which shows as tag 0.
    if (!plate) continue;
    ProcessPlateData(plate);
    AddPlateConnectorAxisRigidityRule(plate, connector);
  }
  AddGeneralCornerRows(connector);
  return ProcessWrapCutsOfConnector(connector);
}

bool ConnectedSheetMetal::AddConnectedSheetMetalThicknessFace(int thicknessFace) {
  const int plate = interaction_.Model()->FaceGetPlate(thicknessFace);
  // The plate goes first: rigidity rules for thickness faces are left out when the solver does not
  // know the plate, and the faces are then marked as processed all the same.
  ProcessPlateData(plate);
  AddConnectedThicknessFaceOffsets(thicknessFace, plate);
  flanges_->AddPositionsOfThicknessFace(thicknessFace);
  if (!AddConnectedWrapCutData(thicknessFace)) return false;
  AddConnectedCornerThicknessFaces(thicknessFace);
  if (widths_->IsPlateWidthThicknessFace(thicknessFace)) {
    // The same rule object goes to the manager and into the cluster, so that the cluster refers to
    // the rule just added.
    const ConfigureRule rule(QOR::RuleTypeDoNotMove, {{thicknessFace, nullptr}});
    manager_.AddNewRule(rule);
    manager_.DefineRuleCluster({ConfigureRuleCluster::FullWidthThicknessFaceDoNotMove, {rule}});
  }
  return true;
}

void ConnectedSheetMetal::AddConnectedThicknessFaceOffsets(int thicknessFace, int plate) {
  if (processedThicknessFaces_.contains(thicknessFace)) return;
  // Faces that are offset from this one or coincide with it are judged as one group. Without such
  // faces the group is the face alone.
  std::vector<int> faces = KYMUtils::FindOffsetOrCoincidentFaces(manager_.GetVersion(), thicknessFace, true, false);
  if (faces.empty()) faces = {thicknessFace};
  ProcessThicknessFacesData(faces, plate);
  // The face is inserted apart from its group, so it counts as processed even if the search did
  // not list it. A later call for any face of the group then returns at once.
  processedThicknessFaces_.insert(thicknessFace);
  processedThicknessFaces_.insert(faces.begin(), faces.end());
}

// Across a bend a cut goes on in other faces, which stay in line with it.
bool ConnectedSheetMetal::AddConnectedWrapCutData(int thicknessFace) {
  std::vector<WrapCut*> cuts;
  interaction_.FaceIsWrapCutFace(thicknessFace, cuts);
  // Cuts come before the partner lookup below, because processing a cut is what adds its partners
  // to the manager's map. The first cut that fails stops the rest.
  if (!std::ranges::all_of(cuts, [this](WrapCut* cut) { return ProcessWrapCutData(*cut); })) return false;

  const auto partners = manager_.GetWrapCutBendPartnerData().find(thicknessFace);
  if (partners == manager_.GetWrapCutBendPartnerData().end()) return true;
  // A copy, so the loop does not depend on the map staying unchanged while relations are
  // processed.
  const std::vector<int> others = partners->second;
  for (const int other : others) {
    ReferenceBase* const references[] = {interaction_.FindInReferenceMap(RefDefPair{thicknessFace, nullptr}, true),
                                         interaction_.FindInReferenceMap(RefDefPair{other, nullptr}, true)};
    if (!references[0] || !references[1]) continue;
    const Relation::FoundOrCreated inLine = Relation::FindOrCreateRelation(
        &interaction_, {{references[0], QOR::RelationSubtypeBoundary}, {references[1], QOR::RelationSubtypeBoundary}},
        QOR::RelationTypeCoincident, 0);
    // Only a relation made just now is marked and passed on. One that was there already keeps its
    // own standing.
    if (!inLine.isCreated || inLine.relations.size() != 1) continue;
    Relation* const relation = inLine.relations.front();
    relation->SetMadeByConfigure(true);
    interaction_.GetNonPersistentObjectManager().AddFoundObject(relation, 0);
    manager_.Relations().ProcessRelationData(relation);
  }
  return true;
}

// Geometry by which the host makes a joint, a bend, or the end of a plate.
bool ConnectedSheetMetal::AddConnectedConstructions(const RefDefPair& pair) {
  for (const CoordinateSystem* const system : manager_.GetCoordinateSystemsOfRefDefPair(pair)) {
    CoordinateSystem::EntityType type{};
    // The type is read only if the call succeeded; otherwise it holds just its initial value.
    const bool isOfJoint = system->GetUpdatedCSysEntityType(type) && type == CoordinateSystem::EntityType::Joint;
    if (isOfJoint && !AddConnectedSheetMetalJoint(system->GetCoordinateSystemEntity())) return false;
  }
  for (BendConstruction* const bend : manager_.GetBendConstructionsOfRefDefPair(pair)) {
    // If the flange code declines the links, the two plates are enough. Otherwise the whole joint
    // follows, with its rules, corner rows and wrap cuts, and can fail.
    if (!flanges_->AddContourFlangeBendConstructionLinks(*bend)) {
      ProcessPlatesOfConnector(bend->GetConnector());
    } else if (!AddConnectedSheetMetalJoint(bend->GetConnector())) {
      return false;
    }
  }
  for (const PlateConstruction* const construction : manager_.GetPlateConstructionsOfRefDefPair(pair)) {
    AddConnectedSheetMetalPlateConstruction(pair, *construction);
  }
  return true;
}

void ConnectedSheetMetal::AddConnectedSheetMetalPlateConstruction(const RefDefPair& pair,
                                                                  const PlateConstruction& construction) {
  const int plate = construction.GetPlate();
  ProcessPlateData(plate);
  const int joint = construction.GetConnectorForHealPlaneRDP(pair);
  const bool isJointProcessed = flanges_->AddContourFlangeHealPlaneLinks(pair.entity, plate, joint);
  // Adds the joint to the solver, where FindConnector looks for it further down.
  if (isJointProcessed && joint) ProcessConnectorData(joint);

  Reference* const healPlane = construction.GetHealPlane(joint);
  const SolverSheetmetal& solved = manager_.GetSolver()->Sheetmetal();
  if (!healPlane || !solved.FindPlate(plate)) return;
  // A solver plate of another type gets no constraint here, but its heal plane still goes into the
  // graph.
  if (auto* const known = dynamic_cast<Plate2*>(solved.FindPlate(plate))) known->MakeHealPlaneConstraint(*healPlane);
  manager_.GetBehaviourGraph().AddHealPlaneToPlate(plate, *healPlane);
  Connector* const connector = isJointProcessed ? solved.FindConnector(joint) : nullptr;
  // The check keeps a second heal plane constraint from being made when another pair leads to the
  // same plate and joint.
  if (connector && !connector->GetHealPlaneAxisCoincidentConstraintForPlate(plate)) {
    connector->MakeHealPlaneAxisCoincidentConstraint(plate, *healPlane);
    manager_.GetBehaviourGraph().AddConnector(joint, connector->GetUpdateAxisOffsetRequired(), nullptr, true);
  }
  const bool isWidthKept =
      interaction_.GetConfigureOptions()->GetFindFullWidthFlangesMode() == QOR::FindFullWidthFlangesAll &&
      interaction_.GetAllowCallbackBendConstructions();
  // Full width is followed only if the option asks for all such flanges and callback bend
  // constructions are allowed. In other cases feature stays 0 and nothing is widened.
  const int feature = isWidthKept ? interaction_.Model()->DetermineCPFForConnector(joint) : 0;
  if (feature) widths_->ProcessCPFForPlateWidth(feature);
}

bool ConnectedSheetMetal::IsPlateWidthThicknessFace(int face) { return widths_->IsPlateWidthThicknessFace(face); }

// Before anything is expanded.

void ConnectedSheetMetal::DetermineContourFlangeEdits() {
  if (!interaction_.GetContourFlanges().empty()) flanges_->DetermineEdits();
}

bool ConnectedSheetMetal::ProcessSelectedWrapCuts() {
  // Stops at the first cut that fails, so later cuts are not looked at.
  return std::ranges::all_of(interaction_.GetWrapCuts(), [this](WrapCut* cut) { return ProcessIfSelected(*cut); });
}

}  // namespace VOVERAD019

// Plates and what joins them.

#include "solver/sheetmetal/SolverSheetmetal.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "relations/records/BendRadiusChangeData.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/ContourFlangeStar.h"
#include "solver/sheetmetal/Plate1.h"
#include "solver/sheetmetal/Plate2.h"
#include "solver/sheetmetal/SolverWrapCut.h"

namespace VOVERAD019 {

SolverSheetmetal::SolverSheetmetal(Solver& solver)
    : solver_(solver), interaction_(solver.GetInteraction()), dimSys_(solver.GetDimSys()) {}

SolverSheetmetal::~SolverSheetmetal() = default;

Plate* SolverSheetmetal::FindPlate(int plate) const { return FindOrNull(plates_, plate); }
Connector* SolverSheetmetal::FindConnector(int joint) const { return FindOrNull(connectors_, joint); }

std::set<int> SolverSheetmetal::GetJoints() const {
  std::set<int> joints;
  for (const auto& [joint, connector] : connectors_) joints.insert(joint);
  return joints;
}

GeometryBase* SolverSheetmetal::AddFace(int face) {
  return Added(solver_.GetOrMakeGeometry(RefDefPair{face, nullptr}, true, false));
}

// It has no place of its own, but follows the plates.
GeometryBase* SolverSheetmetal::AddBendGeometry(Reference& made) {
  GeometryBase* const geometry = solver_.GetOrMakeGeometry(&made);
  if (geometry) geometry->SetStandsForOthers();
  return Added(geometry);
}

// Collects the relations that the operation is about, then looks through the references of the
// face. One match is enough, and a face without references gives false.
bool SolverSheetmetal::IsMeant(int face) const {
  const auto meant = BaseOf(interaction_)->GetOperationsManager()->GetRelationsMeant();
  const auto isMeant = [&](Relation* relation) { return meant.contains(relation); };
  return std::ranges::any_of(Reference::FindInteractionReferences(interaction_, face), [&](const Reference* reference) {
    return std::ranges::any_of(reference->GetRelations(), isMeant);
  });
}

// The first algorithm finds more and more of a plate, the second finds it whole.
void SolverSheetmetal::AddPlate(const ConfigureFoundData& data) {
  // Indexing makes an empty slot for a new entity, and the reference lets the code below test and
  // fill it in place. The plate stays in the map even when AddToSolver returns false.
  std::unique_ptr<Plate>& plate = plates_[data.entity];
  const bool isSecondAlgorithm = solver_.GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  const bool isKnown = plate && !isSecondAlgorithm;
  if (isSecondAlgorithm) {
    // The old plate moves out before the slot is assigned again, because the assignment would
    // destroy it while pointers from FindPlate may still be in use.
    if (plate) replacedPlates_.push_back(std::move(plate));
    plate = std::make_unique<Plate2>(data.entity, solver_);
  } else if (!isKnown) {
    plate = std::make_unique<Plate1>(data.entity, solver_);
  }
  // For a plate met before, false does not end the call: its joints are still gone through.
  if (!plate->AddToSolver(data.plate, data.isFixedEntity) && !isKnown) return;
  // It meets the joints that came before it.
  for (const int joint : KYMUtils::AskPlateJoints(BaseOf(interaction_)->GetInterfaceVersion(), data.entity)) {
    // AddConnector does the same from its side, so whichever of the plate and the joint comes last
    // finds the other.
    if (Connector* const connector = FindConnector(joint)) plate->AddConnectorConstruction(*connector);
  }
}

void SolverSheetmetal::AddRigidThicknessFace(int face) {
  // A face whose plate has not been added is passed over, so AddPlate has to come first.
  if (Plate* const plate = FindPlate(BaseOf(interaction_)->Model()->FaceGetPlate(face)))
    plate->MakeThicknessFaceRigid(face);
}

// A frame that comes with the joint turns with it.
void SolverSheetmetal::AddConnector(int joint, const Object* frame) {
  // A joint is made once; a second call returns here, and a frame given with it goes unused.
  if (FindConnector(joint)) return;
  int plates[2] = {};
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskJointPlates(BaseOf(interaction_)->GetInterfaceVersion(), joint, &plates[0], &plates[1], &result);
  if (result != QOR::ResultTypeSuccess) return;
  std::unique_ptr<Connector> made = Connector::CreateConnector(joint, solver_, plates[0], plates[1]);
  if (!made) return;
  // The map takes ownership first. The connector keeps its address as the map grows, so the plates
  // can be given a reference to it.
  Connector& connector = *(connectors_[joint] = std::move(made));
  connector.MakeCylinderBonds();
  for (const int plate : plates) {
    if (Plate* const known = FindPlate(plate)) known->AddConnectorConstruction(connector);
  }
  // The cast gives null for a null frame as well as for an object of another kind, and the joint
  // then goes without this construction.
  if (const auto* const system = dynamic_cast<const CoordinateSystem*>(frame)) {
    connector.MakeCSysConstruction(*system, plates[0], plates[1]);
  }
}

// About the last geometry of the relation that is no layer.
void SolverSheetmetal::AddSymmetricPlates(const std::vector<int>& plates, const Relation& symmetry) {
  Plate* const first = plates.size() < 2 ? nullptr : FindPlate(plates[0]);
  Plate* const second = first ? FindPlate(plates[1]) : nullptr;
  if (!second) return;
  GeometryBase* about = nullptr;
  for (ReferenceBase* const reference : symmetry.GetReferences()) {
    // The loop runs on past a match, so a later supported reference replaces an earlier one.
    if (BXUtils().GeometryIsSupported(reference->GetEntityTag(), true)) about = solver_.FindGeometry(reference, false);
  }
  GeometryBase *const layer = first->GetOrCreateLayerGNode(), *const other = second->GetOrCreateLayerGNode();
  TypedBond::Add(DimSysDTypeSymmetric, {layer, other, about});
}

void SolverSheetmetal::SetBendRadiusChanges(
    const std::set<BendRadiusChangeData, BendRadiusChangeDataLessThan>& changes) {
  // Adds to the changes from earlier calls instead of replacing them; where the ordering finds two
  // equal, the one already kept stays.
  bendRadiusChanges_.insert(changes.begin(), changes.end());
}

bool SolverSheetmetal::BendRadiusIsPartOfOperation(int bend, Relation*& relation, bool& isInner,
                                                   bool& isNewRelation) const {
  // Searches by the connector alone, so of several changes for one bend the first in the order of
  // the set counts. Without a match the outputs keep what the caller put in them.
  const auto found = std::ranges::find(bendRadiusChanges_, bend, &BendRadiusChangeData::connector);
  if (found == bendRadiusChanges_.end()) return false;
  relation = found->relation;
  isInner = found->isInner;
  isNewRelation = found->isNewRelation;
  return true;
}

std::optional<int> SolverSheetmetal::GetDominantPlateSide(int plate) const {
  const auto found = dominantPlateSides_.find(plate);
  return found == dominantPlateSides_.end() ? std::nullopt : std::optional(found->second);
}

// Of a bent plate.
bool SolverSheetmetal::IsPlateLayerFaceOnDominantLayer(int face, int* plate) const {
  // A face that is no layer gets 0, which stands for no plate and gives false below.
  const int found =
      BaseOf(interaction_)->Model()->FaceIsLayerFace(face) ? BaseOf(interaction_)->Model()->FaceGetPlate(face) : 0;
  // Written before the tests, so the caller learns the plate even when the answer is false; null
  // is allowed.
  if (plate) *plate = found;
  if (!found) return false;
  // While the radius changes, each layer face of the plate counts, whatever its side or shape.
  if (platesChangingRadius_.contains(found)) return true;
  const std::optional<int> side = GetDominantPlateSide(found);
  if (!side || BXUtils().EntityGetGeometryClass(face) != EntityClass::Cylinder) return false;
  std::vector<int> first, second;
  KYMUtils::AskPlateLayerFacesBySide(BaseOf(interaction_)->GetInterfaceVersion(), found, &first, &second);
  return std::ranges::count(*side == 2 ? first : second, face) > 0;
}

}  // namespace VOVERAD019

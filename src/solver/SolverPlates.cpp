// Plates and what joins them.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/Relation.h"
#include "sheetmetal/Connector.h"
#include "sheetmetal/Plate1.h"
#include "sheetmetal/Plate2.h"
#include "solver/Solver.h"
#include "solver/dimsys/AddedNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

// The first algorithm finds more and more of a plate, the second finds it whole.
void Solver::AddPlate(const ConfigureFoundData& data) {
  std::unique_ptr<Plate>& plate = plates_[data.entity];
  const bool isSecondAlgorithm =
      interaction_->GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  const bool isKnown = plate && !isSecondAlgorithm;
  if (isSecondAlgorithm) {
    // The old plate is set aside and not destroyed, so pointers to it stay valid while
    // replacedPlates_ holds it.
    if (plate) replacedPlates_.push_back(std::move(plate));
    plate = std::make_unique<Plate2>(data.entity, *this);
  } else if (!isKnown) {
    plate = std::make_unique<Plate1>(data.entity, *this);
  }
  // AddToSolver runs for a known plate too, which is how it grows. Failure ends the work for a new
  // plate, though it stays in plates_; a known one still goes on to its joints.
  if (!plate->AddToSolver(data.plate, data.isFixedEntity) && !isKnown) return;
  // It meets the joints that came before it.
  for (const int joint : KYMUtils::AskPlateJoints(interaction_->GetInterfaceVersion(), data.entity)) {
    if (Connector* const connector = FindConnector(joint)) plate->AddConnectorConstruction(*connector);
  }
}

void Solver::AddRigidThicknessFace(int face) {
  if (Plate* const plate = FindPlate(interaction_->FaceGetPlate(face))) plate->MakeThicknessFaceRigid(face);
}

// A frame that comes with the joint turns with it.
void Solver::AddConnector(int joint, const Object* frame) {
  // The first connector made for a joint stays: a frame that comes with a later call is not used.
  if (FindConnector(joint)) return;
  int plates[2] = {};
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskJointPlates(interaction_->GetInterfaceVersion(), joint, &plates[0], &plates[1], &result);
  if (result != QOR::ResultTypeSuccess) return;
  std::unique_ptr<Connector> made = Connector::CreateConnector(joint, *this, plates[0], plates[1]);
  if (!made) return;
  Connector& connector = *(connectors_[joint] = std::move(made));
  connector.MakeCylinderBonds();
  // A plate that is not known yet is passed over. AddPlate makes the link when the plate comes, by
  // finding the connector stored above, so plates and joints can arrive in either order.
  for (const int plate : plates) {
    if (Plate* const known = FindPlate(plate)) known->AddConnectorConstruction(connector);
  }
  if (const auto* const system = dynamic_cast<const CoordinateSystem*>(frame)) {
    connector.MakeCSysConstruction(*system, plates[0], plates[1]);
  }
}

// About the last geometry of the relation that is no layer.
void Solver::AddSymmetricPlates(const std::vector<int>& plates, const Relation& symmetry) {
  // Fewer than two plates give no bond, and those beyond the second are not looked at.
  Plate* const first = plates.size() < 2 ? nullptr : FindPlate(plates[0]);
  Plate* const second = first ? FindPlate(plates[1]) : nullptr;
  if (!second) return;
  GeometryBase* about = nullptr;
  for (ReferenceBase* const reference : symmetry.GetReferences()) {
    // There is no break: a later supported reference replaces an earlier one, even with null when
    // it has no geometry, and then no bond is made.
    if (BXUtils().GeometryIsSupported(reference->GetEntityTag(), true)) about = FindGeometry(reference, false);
  }
  GeometryBase *const layer = first->GetOrCreateLayerGNode(), *const other = second->GetOrCreateLayerGNode();
  if (!about || !layer || !other) return;
  Added(TypedBond::Create(*dimSys_, DimSysDTypeSymmetric, {layer, other, about}));
}

std::optional<int> Solver::GetDominantPlateSide(int plate) const {
  const auto found = dominantPlateSides_.find(plate);
  return found == dominantPlateSides_.end() ? std::nullopt : std::optional(found->second);
}

// Of a bent plate.
bool Solver::IsPlateLayerFaceOnDominantLayer(int face, int* plate) {
  const int found = interaction_->FaceIsLayerFace(face) ? interaction_->FaceGetPlate(face) : 0;
  // Filled in even when the answer is false. It is 0 for a face that is no layer face.
  if (plate) *plate = found;
  if (!found) return false;
  // While the radius changes, layer faces of both sides count, whatever their shape.
  if (platesChangingRadius_.contains(found)) return true;
  const std::optional<int> side = GetDominantPlateSide(found);
  if (!side || BXUtils().EntityGetGeometryClass(face) != EntityClass::Cylinder) return false;
  std::vector<int> first, second;
  KYMUtils::AskPlateLayerFacesBySide(interaction_->GetInterfaceVersion(), found, &first, &second);
  // Side 2 is looked up in the second list, any other value in the first. With side 1, a cylinder
  // that is just in the second list is therefore not on the dominant layer.
  return std::ranges::count(*side == 2 ? first : second, face) > 0;
}

}  // namespace VOVERAD019

// Plates: two sides of layer faces, with thickness faces around them. Joints connect them.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "diagnostics/UnitAccessData.h"
#include "features/BodyInformationCache.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "sheetmetal/BendParts.h"

namespace VOVERAD019 {

// A layer face takes the whole plate along. A thickness face does so unless the plate stays, or may have to.
QOR::ResultType ConfigureManager::AddPlateData(const Walk& walk, const RefDefPair& pair) {
  // A face answers with the plate it belongs to, any other entity counts only if it is itself a
  // plate. 0 means that no plate is involved, and the entity is then checked for a hem instead.
  const int entity = pair.entity;
  const bool isFace = BaseOf(interaction_)->GetBXUtils().EntityIsFace(entity);
  const int plate = isFace                                    ? BaseOf(interaction_)->Model()->FaceGetPlate(entity)
                    : KYMUtils::IsPlate(GetVersion(), entity) ? entity
                                                              : 0;
  if (!plate) {
    // Only a face of a sheet metal body is asked for a hem. The hem counts as edited when this
    // entity is an initial seed or is resized, and AddHemData then keeps the hem's base in place.
    const bool mayBend = isFace && BaseOf(interaction_)->Model()->GetBodyInformation().EntityIsSheetMetalBody(entity);
    const int hem = mayBend ? FindHemOfBend(GetVersion(), entity) : 0;
    if (hem) AddHemData(walk, hem, IsInitialSeedEntity(entity) || IsResized(*this, entity));
    return {};
  }
  // A fixed entity ends the walk here, unless a thickness change is among the operations: that
  // still has to reach the plate through its fixed faces.
  if (fixedReferences_.IsFixed({entity}) && !HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness)) {
    // The plates on its bends turn about those.
    if (isFace && BaseOf(interaction_)->Model()->FaceIsLayerFace(entity)) FixPotentialFixedPlate(plate, walk.level);
    return {};
  }
  // This must come before any list is touched, so that a refused plate leaves no trace in them. A
  // plate that comes in as the entity itself is not asked for its geometry.
  if (isFace && KYMUtils::AskPlateLayerGeometryClass(GetVersion(), plate) != EntityClass::Plane)
    return QOR::ResultTypeNotAllowed;

  // Listing comes before the lookup of the index below, which would otherwise miss a plate that is
  // met for the first time.
  if (!plateRecords_.contains(plate)) AddToPotentialFixList(plate, walk.level);
  // True for whatever is not a layer face, so the branches below also ask isFace before they treat
  // the entity as a thickness face.
  const bool isThickness = !BaseOf(interaction_)->Model()->FaceIsLayerFace(entity);
  const std::optional<int> index = potentialFixedPlates_.FindPlate(plate);
  QOR::ResultType result{};
  // The plate stays or may stay, so just this one face is recorded, and only once. The plate's
  // layers and its other borders are left alone.
  if (isThickness && (index || fixedPlates_.contains(plate))) {
    if (isFace && !IsPlateThicknessFaceProcessed(plate, entity)) AddThicknessFaces(walk, plate, {entity});
  } else {
    // A plate that is already processed is not taken again, and result then keeps its initial
    // value. The index -1 stands for a plate that has no entry in the list.
    if (!IsPlateLayerProcessed(plate)) result = TakePotentialFixedPlate(walk, index.value_or(-1), pair, plate);
    // Taking the plate has marked its border faces as processed, so a border face that came along
    // with it is not added a second time.
    if (isFace && isThickness && !IsPlateThicknessFaceProcessed(plate, entity))
      AddPlateThicknessData(walk, plate, pair);
  }
  AddUnprocessedPlateNeighboursOntoPotentialFixList(plate, walk.level, isThickness ? entity : 0);
  return result;
}

// The entry has to leave the potential fix list before the plate is recorded as moving, or the
// plate would count as both. The result is that of AddPlateLayerData.
QOR::ResultType ConfigureManager::TakePotentialFixedPlate(const Walk& walk, int index, const RefDefPair& pair,
                                                          int plate) {
  if (potentialFixedPlates_.GetEntry(index)) RemoveFromPotentialFixList(plate);
  return AddPlateLayerData(walk, plate, pair);
}

// The plate moves: both its sides, and its thickness faces.
QOR::ResultType ConfigureManager::AddPlateLayerData(const Walk& walk, int plate, const RefDefPair& pair) {
  QOR::ResultType result{};
  const std::vector<int> borders = KYMUtils::AskPlateBorderFaces(GetVersion(), plate, &result);
  std::vector<int> thicknessFaces = borders;
  // The filter must run before the borders are marked below, or it would leave nothing. With
  // borders 4, 5 and 6, of which 5 is processed, 4 and 6 are recorded and followed, while all
  // three are handed over for marking.
  std::erase_if(thicknessFaces, [&](int face) { return IsPlateThicknessFaceProcessed(plate, face); });
  RecordThicknessFaces(thicknessFaces, walk.level);
  SetPlateThicknessFacesProcessed(plate, borders, walk.level);
  foundData_->AddData({.type = ConfigureFoundDataType::Plate,
                       .foundLevel = walk.level,
                       .entity = plate,
                       .plate = {.otherThicknessFaces = thicknessFaces, .wasFoundViaLayerFace = true}});

  // Follow queues the faces for the next wave and does not descend into them, so the plate can
  // safely be marked as processed after these loops.
  for (const int face : thicknessFaces) Follow(walk, face, pair.instance);
  for (const int face : KYMUtils::AskPlateLayerFaces(GetVersion(), plate)) Follow(walk, face, pair.instance);
  // The plate is passed as the one the walk comes from, so that the joint leads to its other plate
  // and not back here.
  for (const int joint : KYMUtils::AskPlateJoints(GetVersion(), plate)) AddConnectorData(walk, joint, plate, nullptr);
  // From here on AddPlateData no longer takes this plate, and AddPlateThicknessData no longer puts
  // it on the potential fix list.
  SetPlateLayerProcessed(plate, walk.level);
  return result;
}

// Only the thickness faces move. The plate itself may have to stay.
void ConfigureManager::AddPlateThicknessData(const Walk& walk, int plate, const RefDefPair& pair) {
  const std::vector<int> borders = KYMUtils::AskPlateBorderFaces(GetVersion(), plate);
  AddThicknessFaces(walk, plate, borders);
  for (const int face : borders) Follow(walk, face, pair.instance);
  if (!IsPlateLayerProcessed(plate)) AddToPotentialFixList(plate, walk.level);
}

// Records, marks and reports the faces but does not follow them; a caller that wants the walk to
// go on there does that itself. The found data does not set wasFoundViaLayerFace, which tells it
// apart from a plate that moves as a whole.
void ConfigureManager::AddThicknessFaces(const Walk& walk, int plate, const std::vector<int>& faces) {
  RecordThicknessFaces(faces, walk.level);
  SetPlateThicknessFacesProcessed(plate, faces, walk.level);
  foundData_->AddData({.type = ConfigureFoundDataType::Plate,
                       .foundLevel = walk.level,
                       .entity = plate,
                       .plate = {.otherThicknessFaces = faces}});
}

// Whether they are rigid with their plate is decided once their surroundings are known.
void ConfigureManager::RecordThicknessFaces(const std::vector<int>& faces, int level) {
  for (const int face : faces) {
    BaseOf(interaction_)->GetUnitAccessData().RecordThicknessFace(face, false);
    thicknessFaces_.Add(face, level);
  }
}

// Where nothing holds the joint, the plate beyond it may stay, but not beyond a hem.
bool ConfigureManager::AddConnectorData(const Walk& walk, int joint, int fromPlate,
                                        CoordinateSystem* coordinateSystem) {
  // A joint is handled once per configure, whichever of its plates is met first. False tells the
  // caller that nothing was added.
  if (!processedConnectors_.insert(joint).second) return false;
  CoordinateSystem* const frame =
      coordinateSystem ? coordinateSystem : BaseOf(interaction_)->FindCoordinateSystem(joint);
  // The connector is reported even when no coordinate system was found, in which case object is
  // null.
  foundData_->AddData(
      {.type = ConfigureFoundDataType::Connector, .foundLevel = walk.level, .object = frame, .entity = joint});
  if (frame) {
    for (const Reference* const reference : {frame->GetOrigin(), frame->GetXAxis()})
      if (reference) Follow(walk, reference->GetEntityTag(), reference->GetInstance());
  }
  const bool isHem = KYMUtils::IsJointParallel(GetVersion(), joint);
  // Past this line a joint that is not a hem has a frame. The purity check below relies on that,
  // since it dereferences the frame.
  if (!frame && !isHem) return true;

  const bool isPure = !isHem && IsPureCoordinateSystemObjectCheck(frame);
  int plates[2] = {};
  KYMUtils::AskJointPlates(GetVersion(), joint, &plates[0], &plates[1]);
  // An empty slot and the plate the walk comes from are skipped. For a joint between plates 7 and
  // 9 that is reached from 7, only 9 is handled; with fromPlate 0, both are.
  for (const int plate : plates) {
    if (!plate || plate == fromPlate) continue;
    if (isPure)
      AddToPotentialFixList(plate, walk.level);
    else
      for (const int face : KYMUtils::AskPlateLayerFaces(GetVersion(), plate)) Follow(walk, face);
  }
  return true;
}

// Where its bend itself is edited, the plate that is folded back goes aside.
void ConfigureManager::AddHemData(const Walk& walk, int hem, bool isEdited) {
  // No plate is named as the origin, so the layer faces of both plates of the hem are followed.
  // The result is not needed: the base is kept in place even if the joint was processed before.
  AddConnectorData(walk, hem, 0, nullptr);
  if (isEdited) KeepInPlace({FindBaseOfHem(GetVersion(), hem)});
}

// A symmetry between layer faces is one between their plates.
void ConfigureManager::AddSymmetricPlateData(const Walk& walk, Relation* relation) {
  if (relation->GetRelationType() != QOR::RelationTypeSymmetric) return;
  // Collects the plates of the layer faces until a reference has an instance, is a fixed layer
  // face or has unsupported geometry. What was collected before such a break still counts, so the
  // test for two plates decides.
  std::vector<int> plates;
  for (const ReferenceBase* const reference : relation->GetReferences()) {
    const int entity = reference->GetEntityTag();
    const bool isLayerFace = BaseOf(interaction_)->Model()->FaceIsLayerFace(entity);
    if (reference->GetInstance() || (isLayerFace && fixedReferences_.IsFixed(reference->GetRefDefPair()))) break;
    if (!isLayerFace && !BaseOf(interaction_)->GetBXUtils().GeometryIsSupported(entity, true)) break;
    if (isLayerFace) plates.push_back(BaseOf(interaction_)->Model()->FaceGetPlate(entity));
  }
  if (plates.size() != 2 || !processedPlatePairs_.emplace(plates[0], plates[1]).second) return;
  // The plates are added before the symmetry between them is reported. This goes through all
  // references of the relation, including those that are not layer faces.
  for (const ReferenceBase* const reference : relation->GetReferences()) AddPlateData(walk, reference->GetRefDefPair());
  foundData_->AddData({.type = ConfigureFoundDataType::SymmetricPlates,
                       .foundLevel = walk.level,
                       .object = relation,
                       .entities = plates});
}

}  // namespace VOVERAD019

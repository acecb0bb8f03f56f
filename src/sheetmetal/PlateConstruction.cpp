/*
 * A plate's construction maps connectors to the free planes at which the plate ends there.
 * GetOrCreateHealPlane fills the map on demand, and DestroyHealPlanesForStaleConnectors takes out
 * entries whose connector is gone. Entries enter only with a plane that is not null, whether
 * computed or read from a snapshot, so the other methods use the planes without a test. Changes to
 * the map in these two methods go through Change, while SwapToAlternate announces its own.
 */
#include "sheetmetal/PlateConstruction.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/ModelDataCache.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/HealPlane.h"
#include "sheetmetal/OwnGeometry.h"

namespace VOVERAD019 {
namespace {

// Itself when the host names none.
int GetAlternate(int item) {
  std::vector<int> alternates;
  QOR::StaticData::GetAlternateEntities(item, BXUtils().EntityAskKernelClass(item), alternates);
  // Where there are several alternates, the first is taken.
  return alternates.empty() ? item : alternates.front();
}

}  // namespace

PlateConstruction::PlateConstruction(Interaction* interaction)
    : SerializableObject(interaction, QOR::ObjectTypePlateConstruction) {}

PlateConstruction::~PlateConstruction() = default;

PlateConstruction* PlateConstruction::Create(Interaction* interaction, int plate) {
  // A known plate is answered from the interaction without asking again whether it still is a
  // plate.
  if (PlateConstruction* const known = BaseOf(interaction)->FindPlateConstruction(plate)) return known;
  if (!KYMUtils::IsPlate(BaseOf(interaction)->GetInterfaceVersion(), plate)) return nullptr;
  auto* const made = new PlateConstruction(interaction);
  made->NotifyCreated();
  // The tag is set before registration, so the object already carries its plate when the
  // interaction receives it.
  made->plate_ = plate;
  made->RegisterWithInteraction();
  return made;
}

PlateConstruction* PlateConstruction::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new PlateConstruction(interaction), io) : nullptr;
}

bool PlateConstruction::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  const auto check = [&](int item) {
    if (KYMUtils::IsItem(GetVersion(), item)) return;
    // Each dead item adds this object once more, with a matching type, so both lists grow in step.
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeDeadEntity);
  };
  check(plate_);
  for (const auto& [connector, plane] : healPlanes_) {
    check(connector);
    plane->CheckValidity(invalid, types);
  }
  // The answer covers the whole list, so entries that were there before the call make it false as
  // well.
  return invalid.empty();
}

RollableReference PlateConstruction::Clone() const { return FillCopy(new PlateConstruction(nullptr)); }

void PlateConstruction::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  auto* const copy = dynamic_cast<PlateConstruction*>(&target);
  if (!copy) return;
  copy->plate_ = plate_;
  // The map is copied but the planes are not, so the copy points to the same references.
  copy->healPlanes_ = healPlanes_;
}

void PlateConstruction::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  const auto* const copy = dynamic_cast<const PlateConstruction*>(&source);
  if (!copy) return;
  plate_ = copy->plate_;
  healPlanes_ = copy->healPlanes_;
}

int PlateConstruction::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const PlateConstruction*>(other);
  if (!that) return 1;
  BXUtils kernel;
  // Plates and connectors are compared by kernel identifier and not by tag. The order of the map,
  // which goes by tag, therefore cannot be used to pair the entries, and each connector is
  // searched for.
  const int plates = kernel.EntityGetIdentifier(plate_) - kernel.EntityGetIdentifier(that->plate_);
  if (plates) return plates;
  // Once the counts agree, it is enough to look up the entries of this side in the other.
  const int count = static_cast<int>(healPlanes_.size()) - static_cast<int>(that->healPlanes_.size());
  if (count) return count;
  for (const auto& [connector, plane] : healPlanes_) {
    const int identifier = kernel.EntityGetIdentifier(connector);
    const auto same = std::ranges::find_if(
        that->healPlanes_, [&](const auto& entry) { return kernel.EntityGetIdentifier(entry.first) == identifier; });
    if (same == that->healPlanes_.end()) return 1;
    if (const int difference = CompareObjectPointers(plane, same->second, mode)) return difference;
  }
  return 0;
}

void PlateConstruction::SwapToAlternate() {
  // The new map is built aside, so that nothing is announced when neither the plate nor a
  // connector changes. NotifyModified has to come before the members are overwritten.
  std::map<int, Reference*> swapped;
  for (const auto& [connector, plane] : healPlanes_) swapped[GetAlternate(connector)] = plane;
  const int plate = GetAlternate(plate_);
  if (plate == plate_ && swapped == healPlanes_) return;
  NotifyModified();
  plate_ = plate;
  healPlanes_ = std::move(swapped);
}

std::vector<int> PlateConstruction::GetOwnGeometry() const {
  std::vector<int> own;
  for (const auto& [connector, plane] : healPlanes_) own.push_back(plane->GetEntityTag());
  return own;
}

void PlateConstruction::ForgetObjects(const IsForgotten& isForgotten) {
  // The connector goes with its plane, which keeps forgotten references out of the map.
  std::erase_if(healPlanes_, [&](const auto& entry) { return isForgotten(entry.second); });
}

bool PlateConstruction::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "PlateConstruction");
  if (!element || !SerializableObject::DoIO(io) || !io.DoIOEntityTag(plate_, "Plate")) return false;
  // The keys of a map are const and cannot be read into, so the entries pass through a list of
  // pairs.
  std::vector<std::pair<int, Reference*>> entries(healPlanes_.begin(), healPlanes_.end());
  const bool isDone = io.DoIOList("HealPlaneMapEntry", entries, [&](std::pair<int, Reference*>& entry) {
    return io.DoIOEntityTag(entry.first, "Connector") &&
           io.DoIOReferencePointer(GetInteraction(), "HealPlaneRef", entry.second);
  });
  for (const auto& [connector, plane] : entries) {
    // After writing, the entries are already in the map and emplace leaves them alone. After
    // reading, an entry without a plane is dropped.
    if (plane) healPlanes_.emplace(connector, plane);
  }
  return isDone;
}

// Heal planes.

std::vector<Reference*> PlateConstruction::GetHealPlanes() const {
  std::vector<Reference*> planes;
  for (const auto& [connector, plane] : healPlanes_) planes.push_back(plane);
  return planes;
}

Reference* PlateConstruction::GetHealPlane(int connector) const {
  const auto found = healPlanes_.find(connector);
  return found == healPlanes_.end() ? nullptr : found->second;
}

int PlateConstruction::GetConnectorForHealPlaneRDP(const RefDefPair& plane) const {
  for (const auto& [connector, reference] : healPlanes_) {
    if (reference->GetRefDefPair() == plane) return connector;
  }
  // Zero stands for no connector with such a plane.
  return 0;
}

std::vector<int> PlateConstruction::DetermineCPFs() const {
  // The set removes duplicates and sorts the tags. Zero, which is no feature, is taken out before
  // the answer.
  std::set<int> features;
  for (const auto& [connector, plane] : healPlanes_) {
    features.insert(BaseOf(GetInteraction())->Model()->DetermineCPFForConnector(connector));
  }
  features.erase(0);
  return {features.begin(), features.end()};
}

// A plane that is known is returned as it is, without computing it again. Otherwise the connector
// is checked, the plane computed by the kind of connector and plate, and its geometry made and
// stored. A null answer comes with ResultTypeNotFound for an unsuitable connector, or
// ResultTypeFailed when computing or making the plane did not work.
Reference* PlateConstruction::GetOrCreateHealPlane(int connector, QOR::ResultType& result) {
  result = QOR::ResultTypeSuccess;
  if (Reference* const known = GetHealPlane(connector)) return known;

  Interaction& interaction = *GetInteraction();
  const QOR::Version version = GetVersion();
  int inner = 0, outer = 0, plates[2] = {};
  std::vector<int> edges;
  KYMUtils::AskJointBendFaces(version, connector, inner, outer, edges);
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1]);
  const bool isBent = inner && outer;
  // A bend needs both of its faces, and they must belong to the same complex feature. A connector
  // without a bend needs at least one edge and neither face. A single bend face is thus refused,
  // as is a connector that does not join this plate.
  const bool isWhole = isBent ? BaseOf(interaction).Model()->TopolGetComplexFeature(inner) ==
                                    BaseOf(interaction).Model()->TopolGetComplexFeature(outer)
                              : !inner && !outer && !edges.empty();
  if (!isWhole || !std::ranges::count(plates, plate_)) {
    result = QOR::ResultTypeNotFound;
    return nullptr;
  }

  const std::vector<int> layers = KYMUtils::AskPlateLayerFaces(version, plate_);
  const bool isRolled = KYMUtils::AskPlateLayerGeometryClass(version, plate_) == EntityClass::Cylinder;
  // With joined plates 7 and 9 and this one being 7, the other is 9.
  const int otherPlate = plates[0] == plate_ ? plates[1] : plates[0];
  HealPlane plane;
  // A bendless connector is computed from its edges and the other plate. At a bend the outer face
  // is used, and the class of the layers picks the method.
  const bool isComputed = !isBent    ? ComputeHealPlaneForBendlessConnector(version, layers, otherPlate, edges, plane)
                          : isRolled ? ComputeHealPlaneForCylindricalPlate(layers, outer, plane)
                                     : ComputeHealPlaneForPlanarPlate(layers, outer, plane);
  GeometryDefinition shape;
  shape.position = plane.position;
  shape.axis = plane.normal;
  Reference* const made = isComputed ? CreateOwnGeometry(*this, plate_, EntityClass::Plane, shape) : nullptr;
  if (made) {
    Change([&] { healPlanes_[connector] = made; });
  } else {
    result = QOR::ResultTypeFailed;
  }
  return made;
}

void PlateConstruction::DestroyHealPlanesForStaleConnectors() {
  // The loop runs over a copy, because erasing from the map itself would invalidate the entry
  // being visited.
  const std::map<int, Reference*> known = healPlanes_;
  for (const auto& [connector, plane] : known) {
    if (KYMUtils::IsItem(GetVersion(), connector)) continue;
    // The tag is read and the entry erased before the references are destroyed, so the plane is
    // not used afterwards and the map keeps no pointer to it.
    const int geometry = plane->GetEntityTag();
    Change([&] { healPlanes_.erase(connector); });
    Reference::DestroyInteractionReferences(GetInteraction(), geometry);
  }
}

std::vector<int> PlateConstruction::GetHealPlaneConnectors() const {
  std::vector<int> connectors;
  for (const auto& [connector, plane] : healPlanes_) connectors.push_back(connector);
  return connectors;
}

}  // namespace VOVERAD019

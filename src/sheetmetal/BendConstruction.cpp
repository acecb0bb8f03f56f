/*
 * Holds, for one connector, an inner and an outer reference that are made on first request from
 * the shape of the joint's bend faces. Create hands back the object that the interaction already
 * knows for a connector, or else makes and registers one. The connector and the two references are
 * the whole state this class adds; copying, restoring, comparing and XML each go through all
 * three, so a new field has to be added to each of them.
 */
#include "sheetmetal/BendConstruction.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/ModelDataCache.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "sheetmetal/OwnGeometry.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

BendConstruction::BendConstruction(Interaction* interaction)
    : SerializableObject(interaction, QOR::ObjectTypeBendConstruction) {}

BendConstruction::~BendConstruction() = default;

BendConstruction* BendConstruction::Create(Interaction* interaction, int connector) {
  // Looking first keeps a second request for a connector from making a second object.
  if (BendConstruction* const known = BaseOf(interaction)->FindBendConstruction(connector)) return known;
  auto* const made = new BendConstruction(interaction);
  made->NotifyCreated();
  made->connector_ = connector;
  made->RegisterWithInteraction();
  return made;
}

BendConstruction* BendConstruction::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  // An object is made only while reading; a writing io gets null.
  return io.IsReading() ? ReadNewObject(new BendConstruction(interaction), io) : nullptr;
}

bool BendConstruction::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  if (!BXUtils().EntityIsValid(connector_)) {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeDeadEntity);
  }
  for (Reference* const geometry : {inner_, outer_}) {
    if (geometry) geometry->CheckValidity(invalid, types);
  }
  // This speaks of the whole list, so entries that were in it before the call also give false.
  return invalid.empty();
}

RollableReference BendConstruction::Clone() const { return FillCopy(new BendConstruction(nullptr)); }

// The references are copied as pointers, so the copy and this object name the same Reference
// objects. A target of another type gets the base state alone.
void BendConstruction::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  auto* const copy = dynamic_cast<BendConstruction*>(&target);
  if (!copy) return;
  copy->connector_ = connector_;
  copy->inner_ = inner_;
  copy->outer_ = outer_;
}

void BendConstruction::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  const auto* const copy = dynamic_cast<const BendConstruction*>(&source);
  if (!copy) return;
  connector_ = copy->connector_;
  inner_ = copy->inner_;
  outer_ = copy->outer_;
}

int BendConstruction::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = SerializableObject::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const BendConstruction*>(other);
  if (!that) return 1;
  BXUtils kernel;
  // Connectors are ordered by their kernel identifiers, not by their tags: 7 against 5 gives 2.
  // Only when these agree does the inner geometry decide, and after it the outer.
  if (const int d = kernel.EntityGetIdentifier(connector_) - kernel.EntityGetIdentifier(that->connector_)) return d;
  const int difference = CompareObjectPointers(inner_, that->inner_, mode);
  return difference ? difference : CompareObjectPointers(outer_, that->outer_, mode);
}

void BendConstruction::SwapToAlternate() {
  std::vector<int> alternates;
  QOR::StaticData::GetAlternateEntities(connector_, BXUtils().EntityAskKernelClass(connector_), alternates);
  // Of several alternates the first is taken. With none, or with the connector itself, nothing is
  // reported as modified.
  if (alternates.empty() || alternates.front() == connector_) return;
  NotifyModified();
  connector_ = alternates.front();
}

std::vector<int> BendConstruction::GetOwnGeometry() const {
  // Holds none, one or two tags, inner before outer, since each geometry is made on its own.
  std::vector<int> own;
  for (const Reference* const reference : {inner_, outer_}) {
    if (reference) own.push_back(reference->GetEntityTag());
  }
  return own;
}

void BendConstruction::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, inner_, outer_); }

bool BendConstruction::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "BendConstruction");
  // The chain stops at the first step that fails, and its order is the order of the data: base
  // state, connector, inner, outer.
  return element && SerializableObject::DoIO(io) && io.DoIOEntityTag(connector_, "Connector") &&
         io.DoIOReferencePointer(GetInteraction(), "InnerGeometryRef", inner_) &&
         io.DoIOReferencePointer(GetInteraction(), "OuterGeometryRef", outer_);
}

int BendConstruction::DetermineCPF() const {
  return inner_ || outer_ ? BaseOf(GetInteraction())->Model()->DetermineCPFForConnector(connector_) : 0;
}

Reference* BendConstruction::GetOrCreateInnerGeometry() { return GetOrCreate(inner_, true); }

Reference* BendConstruction::GetOrCreateOuterGeometry() { return GetOrCreate(outer_, false); }

// The geometry is the member itself, passed by reference, so filling it here is what makes the
// next call return at once.
Reference* BendConstruction::GetOrCreate(Reference*& geometry, bool isInner) {
  BXUtils kernel;
  // For a connector that is no longer valid this returns null, unless the geometry was made
  // before.
  if (geometry || !kernel.EntityIsValid(connector_)) return geometry;
  int inner = 0, outer = 0;
  std::vector<int> edges;
  KYMUtils::AskJointBendFaces(GetVersion(), connector_, inner, outer, edges);
  // Both faces must be there even though only one is used; a joint with just one counts as having
  // no bend.
  if (!inner || !outer) return nullptr;
  GeometryDefinition shape;
  const EntityClass surface = kernel.EntityGetGeometryDefinition(isInner ? inner : outer, shape);
  Change([&] { geometry = CreateOwnGeometry(*this, connector_, surface, shape); });

  // A configure under way has been waiting for it.
  const UpdateManager* const update = BaseOf(GetInteraction())->GetUpdateManager();
  // There may be no update manager, or none with a configure; then the new geometry is simply
  // returned.
  ConfigureManagerBase* const configure = update ? update->GetConfigureManager() : nullptr;
  // Geometry that was there already has returned above, so a configure hears only of what this
  // call has made.
  if (geometry && configure) {
    configure->NotifyCallbackBendConstructionEntityCreated(geometry->GetEntityTag(), *this);
  }
  return geometry;
}

}  // namespace VOVERAD019

#include "interaction/geometry/VirtualVertex.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/base/QORPart.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/ReferenceAnalyser.h"

namespace VOVERAD019 {

VirtualVertex::VirtualVertex(Interaction* interaction, const std::vector<Reference*>& references, Reference* point)
    : RelationBindableObject(interaction, QOR::ObjectTypeVirtualVertex),
      definingReferences_(references),
      point_(point) {
  NotifyCreated();
}

VirtualVertex::~VirtualVertex() = default;

VirtualVertex* VirtualVertex::Create(Interaction* interaction, const std::vector<Reference*>& references,
                                     const Vec& position, QOR::ResultType& result) {
  if (!ValidateDefiningReferences(interaction, references, result)) return nullptr;
  PivotVertexData pivot;
  if (!VirtualVertexFoundation::s_makeVirtualVertexData(interaction, references, position, pivot, false) ||
      !pivot.isVirtual) {
    return nullptr;
  }
  const int point = VirtualVertexFoundation::s_computeVirtualVertexPosition(interaction, references, pivot.position);
  if (!point) return nullptr;
  VirtualVertex* const vertex = CreateForEntity(interaction, references, point);
  if (!vertex) BaseOf(interaction)->GetBXUtils().EntityDelete(point);
  return vertex;
}

VirtualVertex* VirtualVertex::CreateForEntity(Interaction* interaction, const std::vector<Reference*>& references,
                                              int point) {
  Reference* const pointReference = Reference::Create(interaction, point, nullptr);
  if (!pointReference) return nullptr;
  auto* const vertex = new VirtualVertex(interaction, references, pointReference);
  vertex->RegisterWithInteraction();
  return vertex;
}

bool VirtualVertex::ValidateDefiningReferences(Interaction* interaction, const std::vector<Reference*>& references,
                                               QOR::ResultType& result) {
  const auto isRefused = [](const Reference* reference) { return !reference || reference->GetInstance(); };
  if (references.empty() || std::ranges::any_of(references, isRefused)) {
    result = QOR::ResultTypeNotFound;
    return false;
  }
  const auto isInProfile = [interaction](const Reference* reference) {
    return QORPart(interaction, reference->GetEntityTag()).GetProfile() != nullptr;
  };
  const bool isOneDrawing =
      std::ranges::all_of(references, isInProfile) || std::ranges::none_of(references, isInProfile);
  if (!ReferenceAnalyser(interaction, references).IsSinglePart() || !isOneDrawing) {
    result = QOR::ResultTypeConflict;
    return false;
  }
  return true;
}

bool VirtualVertex::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  RelationBindableObject::CheckValidity(invalid, types);
  if (GetType() != QOR::ObjectTypeVirtualVertex || !point_) {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeOwnContent);
  }
  if (point_) point_->CheckValidity(invalid, types);
  for (Reference* const reference : definingReferences_) reference->CheckValidity(invalid, types);
  return invalid.empty();
}

RollableReference VirtualVertex::Clone() const { return FillCopy(new VirtualVertex(nullptr)); }

void VirtualVertex::CopyStateTo(RollableEntity& target) const {
  RelationBindableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<VirtualVertex*>(&target)) copy->TakeFieldsOf(*this);
}

void VirtualVertex::RestoreStateFrom(const RollableEntity& source) {
  RelationBindableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const VirtualVertex*>(&source)) TakeFieldsOf(*copy);
}

void VirtualVertex::TakeFieldsOf(const VirtualVertex& other) {
  definingReferences_ = other.definingReferences_;
  point_ = other.point_;
}

int VirtualVertex::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int result = RelationBindableObject::Compare(other, mode)) return result;
  const auto* const that = dynamic_cast<const VirtualVertex*>(other);
  if (!that) return 1;
  std::vector<TaggedEntity*> mine(definingReferences_.begin(), definingReferences_.end());
  std::vector<TaggedEntity*> theirs(that->definingReferences_.begin(), that->definingReferences_.end());
  if (const int result = CompareObjectArrays(mine, theirs, mode)) return result;
  return mode == CompareTypeAndId ? CompareObjectPointers(point_, that->point_, mode) : 0;
}

std::vector<int> VirtualVertex::GetOwnGeometry() const {
  return point_ ? std::vector{GetVirtualPointEntityTag()} : std::vector<int>();
}

void VirtualVertex::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, definingReferences_, point_);
}

// A copy from before a find has no interaction and only forgets the link.
void VirtualVertex::RemoveReference(ReferenceBase* reference) {
  const bool isPoint = reference == point_;
  RelationBindableObject::RemoveReference(reference);
  if (isPoint && GetInteraction()) BaseOf(GetInteraction())->GetBXUtils().EntityDelete(reference->GetEntityTag());
}

void VirtualVertex::GetDefiningReferenceArray(std::vector<ReferenceBase*>& references) const {
  references.assign(definingReferences_.begin(), definingReferences_.end());
}

Reference* VirtualVertex::GetDefiningReference(int index) const {
  return index >= 0 && index < GetDefiningRefsCount() ? definingReferences_[index] : nullptr;
}

void VirtualVertex::FillEntitySet(std::set<int>& entities) const {
  entities.clear();
  for (const Reference* const reference : definingReferences_) entities.insert(reference->GetEntityTag());
}

int VirtualVertex::GetVirtualPointEntityTag() const { return point_ ? point_->GetEntityTag() : 0; }

Vec VirtualVertex::GetVirtualPointPosition() const {
  GeometryDefinition point;
  if (point_) BaseOf(GetInteraction())->GetBXUtils().EntityGetGeometryDefinition(point_->GetEntityTag(), point);
  return point.position;
}

void VirtualVertex::FollowReferences() {
  const Vec old = GetVirtualPointPosition();
  PivotVertexData pivot;
  if (!point_ || definingReferences_.empty() ||
      !VirtualVertexFoundation::s_makeVirtualVertexData(GetInteraction(), definingReferences_, old, pivot, false) ||
      ArePositionsCoincident(old, pivot.position)) {
    return;
  }
  const int point = point_->GetEntityTag(), made = VirtualVertexFoundation::s_computeVirtualVertexPosition(
                                                GetInteraction(), definingReferences_, pivot.position);
  if (!made) return;
  for (Reference* const reference : Reference::FindInteractionReferences(GetInteraction(), point)) {
    reference->ReplaceEntityTag(made);
  }
  BaseOf(GetInteraction())->GetBXUtils().EntityDelete(point);
}

bool VirtualVertex::FindVirtualVertexPointReferences(Interaction* interaction, int entity,
                                                     std::vector<VirtualVertex*>* vertices) {
  const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(entity, nullptr);
  if (!reference) return false;
  std::vector<VirtualVertex*> users;
  const bool isPoint = reference->IsVirtualVertexPointReference(users);
  if (vertices) *vertices = users;
  return isPoint;
}

bool VirtualVertex::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "VirtualVertex");
  if (!element || !RelationBindableObject::DoIO(io) ||
      !io.DoIOObjects(GetInteraction(), "VirtualVertexDefiningRef", "referenceRef", definingReferences_)) {
    return false;
  }
  const SnapshotXMLElementScope pointElement(io, "VirtualVertexPointRef");
  return pointElement && io.DoIOReferencePointer(GetInteraction(), "referenceRef", point_);
}

VirtualVertex* VirtualVertex::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  auto* const vertex = new VirtualVertex(interaction);
  if (!vertex->DoIO(io)) {
    vertex->Destroy();
    return nullptr;
  }
  vertex->RegisterWithInteraction();
  return vertex;
}

}  // namespace VOVERAD019

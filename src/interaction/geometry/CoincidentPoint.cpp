#include "interaction/geometry/CoincidentPoint.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/Profile.h"

namespace VOVERAD019 {
namespace {

bool HasPointOfType(BXUtils& kernel, int entity, EntityClass geometryClass, QOR::CoincidentPointType type) {
  const bool isCircle = geometryClass == EntityClass::Circle;
  switch (type) {
    case QOR::CoincidentPointTypeMidPoint:
      if (!kernel.EntityIsEdge(entity)) return false;
      return geometryClass == EntityClass::Line || (isCircle && kernel.EdgeTypeIs3650(entity));
    case QOR::CoincidentPointTypeExtremePositiveX:
      if (!isCircle) return false;
      if (!kernel.EntityIsEdge(entity)) return kernel.GeometryIsSupported(entity, true);
      return kernel.EdgeTypeIs3651(entity) || kernel.EdgeTypeIs3652(entity);
  }
  return false;
}

bool FindPlace(Interaction* interaction, int curve, QOR::CoincidentPointType type, Vec& place) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  if (type == QOR::CoincidentPointTypeMidPoint) return kernel.EdgeGetMidPosition(curve, place);
  GeometryDefinition circle;
  Profile* profile = nullptr;
  if (kernel.EntityGetGeometryDefinition(curve, circle) != EntityClass::Circle ||
      !BaseOf(interaction)->IsProfileEntity(curve, &profile)) {
    return false;
  }
  place = circle.position + circle.radius * profile->GetPlaneXDirection();
  return true;
}

}  // namespace

CoincidentPoint::CoincidentPoint(Interaction* interaction, Reference* owner, Reference* point,
                                 QOR::CoincidentPointType type)
    : OwnedGeometry(interaction, QOR::ObjectTypeCoincidentPoint, owner, point, {type}) {}

CoincidentPoint::~CoincidentPoint() = default;

RollableReference CoincidentPoint::Clone() const { return FillCopy(new CoincidentPoint(nullptr)); }

CoincidentPoint* CoincidentPoint::CreateCoincidentPoint(Interaction* interaction, Reference* curve,
                                                        QOR::CoincidentPointType type, QOR::ResultType& result) {
  result = interaction && curve ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  if (result != QOR::ResultTypeSuccess) return nullptr;
  if (OwnedGeometry* const existing = FindExisting(curve, QOR::ObjectTypeCoincidentPoint, {type})) {
    return static_cast<CoincidentPoint*>(existing);
  }

  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const int entity = curve->GetEntityTag();
  if (!BaseOf(interaction)->IsProfileEntity(entity) ||
      !HasPointOfType(kernel, entity, kernel.EntityGetGeometryClass(entity), type)) {
    result = QOR::ResultTypeNotAllowed;
    return nullptr;
  }
  Vec position;
  FindPlace(interaction, entity, type, position);
  Reference* const point = MakePointReference(interaction, curve, position, result);
  if (!point) return nullptr;
  auto* const made = new CoincidentPoint(interaction, curve, point, type);
  made->RegisterWithInteraction();
  return made;
}

void CoincidentPoint::GetPosition(Vec& position) const {
  GeometryDefinition point;
  BaseOf(GetInteraction())->GetBXUtils().EntityGetGeometryDefinition(GetGeometryTag(), point);
  position = point.position;
}

bool CoincidentPoint::FollowCurve() {
  Vec place;
  return HasCurve() &&
         FindPlace(GetInteraction(), GetOwnerEntityReference()->GetEntityTag(), GetCoincidentPointType(), place) &&
         PlaceAt(place);
}

std::vector<int> CoincidentPoint::GetOwnerEdgeVertices() const {
  std::vector<int> vertices;
  if (GetCoincidentPointType() != QOR::CoincidentPointTypeMidPoint) return vertices;
  if (!GetOwnerEntityReference()) return vertices;
  vertices = BaseOf(GetInteraction())->GetBXUtils().EdgeGetVertices(GetOwnerEntityReference()->GetEntityTag());
  std::erase(vertices, 0);
  if (vertices.size() != 2 || vertices[0] == vertices[1]) vertices.clear();
  return vertices;
}

bool CoincidentPoint::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "CoincidentPoint");
  QOR::CoincidentPointType type = GetCoincidentPointType();
  if (!element || !DoIOReferences(io) || !io.DoIOEnum("type", type)) return false;
  key_ = {type};
  return true;
}

CoincidentPoint* CoincidentPoint::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? Read(new CoincidentPoint(interaction), io) : nullptr;
}

bool IsMiddleRelated(const ReferenceBase& edge) {
  return std::ranges::any_of(OwnedPointsOf<CoincidentPoint>(edge), [](const CoincidentPoint* point) {
    return point->GetCoincidentPointType() == QOR::CoincidentPointTypeMidPoint &&
           !point->GetGeometryReference()->GetRelations().empty();
  });
}

}  // namespace VOVERAD019

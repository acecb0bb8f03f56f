#include "interaction/geometry/CentrePoint.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

CentrePoint::CentrePoint(Interaction* interaction, Reference* owner, Reference* point)
    : OwnedGeometry(interaction, QOR::ObjectTypeCentrePoint, owner, point, {}) {}

CentrePoint::~CentrePoint() = default;

RollableReference CentrePoint::Clone() const { return FillCopy(new CentrePoint(nullptr)); }

CentrePoint* CentrePoint::CreateCentrePoint(Interaction* interaction, Reference* circle, QOR::ResultType& result) {
  result = interaction && circle ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  if (result != QOR::ResultTypeSuccess) return nullptr;
  if (OwnedGeometry* const existing = FindExisting(circle, QOR::ObjectTypeCentrePoint, {})) {
    return static_cast<CentrePoint*>(existing);
  }

  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const int entity = circle->GetEntityTag();
  GeometryDefinition geometry;
  if (kernel.EntityGetGeometryDefinition(entity, geometry) != EntityClass::Circle ||
      !BaseOf(interaction)->IsProfileEntity(entity) ||
      !(kernel.EntityIsEdge(entity) || kernel.GeometryIsSupported(entity, true))) {
    result = QOR::ResultTypeNotAllowed;
    return nullptr;
  }
  Reference* const point = MakePointReference(interaction, circle, geometry.position, result);
  if (!point) return nullptr;
  auto* const made = new CentrePoint(interaction, circle, point);
  made->RegisterWithInteraction();
  return made;
}

bool CentrePoint::FollowCurve() {
  if (!HasCurve()) return false;
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  const int curve = GetOwnerEntityReference()->GetEntityTag();
  GeometryDefinition circle;
  return kernel.EntityGetGeometryDefinition(curve, circle) == EntityClass::Circle && PlaceAt(circle.position);
}

bool CentrePoint::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "CentrePoint");
  return element && DoIOReferences(io);
}

CentrePoint* CentrePoint::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? Read(new CentrePoint(interaction), io) : nullptr;
}

}  // namespace VOVERAD019

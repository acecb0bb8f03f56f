#include "interaction/geometry/InterpolationPoint.h"

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/BcurveDef.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

InterpolationPoint::InterpolationPoint(Interaction* interaction, Reference* owner, Reference* point, int index)
    : OwnedGeometry(interaction, QOR::ObjectTypeInterpolationPoint, owner, point, {index}) {}

InterpolationPoint::~InterpolationPoint() = default;

RollableReference InterpolationPoint::Clone() const { return FillCopy(new InterpolationPoint(nullptr)); }

InterpolationPoint* InterpolationPoint::Create(Interaction* interaction, Reference* curve, int index,
                                               QOR::ResultType* result) {
  QOR::ResultType ignored{};
  QOR::ResultType& code = result ? *result : ignored;
  const auto refuse = [&code](QOR::ResultType reason) -> InterpolationPoint* {
    code = reason;
    return nullptr;
  };
  if (!curve) return refuse(QOR::ResultTypeFailed);
  if (OwnedGeometry* const existing = FindExisting(curve, QOR::ObjectTypeInterpolationPoint, {index})) {
    return static_cast<InterpolationPoint*>(existing);
  }

  if (BaseOf(interaction)->GetBXUtils().EntityGetGeometryClass(curve->GetEntityTag()) != EntityClass::Bcurve) {
    return refuse(QOR::ResultTypeNotAllowed);
  }
  const GeometryData geometry({curve->GetEntityTag(), nullptr});
  const BcurveDef* const bcurve = geometry.GetBcurveDef();
  if (!bcurve || index < 0 || index >= std::ssize(bcurve->interpolationPoints)) return refuse(QOR::ResultTypeFailed);

  Reference* const point = MakePointReference(interaction, curve, bcurve->interpolationPoints[index], code);
  if (!point) return nullptr;
  auto* const made = new InterpolationPoint(interaction, curve, point, index);
  made->RegisterWithInteraction();
  return made;
}

bool InterpolationPoint::IsInterpolationPointEntity(Interaction* interaction, int entity, InterpolationPoint** point) {
  OwnedGeometry* const found = FindByPointEntity(interaction, entity, QOR::ObjectTypeInterpolationPoint);
  if (found && point) *point = static_cast<InterpolationPoint*>(found);
  return found;
}

bool InterpolationPoint::FollowCurve(const GeometryData& curve) {
  const BcurveDef* const bcurve = curve.GetBcurveDef();
  return bcurve && GetIndex() < std::ssize(bcurve->interpolationPoints) &&
         PlaceAt(bcurve->interpolationPoints[GetIndex()]);
}

bool InterpolationPoint::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "InterpolationPoint");
  return element && DoIOReferences(io) && io.DoIO("index", key_[0]) && key_[0] >= 0;
}

InterpolationPoint* InterpolationPoint::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? Read(new InterpolationPoint(interaction), io) : nullptr;
}

}  // namespace VOVERAD019

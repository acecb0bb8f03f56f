/*
 * Ties a point reference to one of the points that shape a B-curve or a conic, keyed by its index
 * on the curve. Create returns the object that the curve already has for the index, or checks
 * curve and index, makes a point there and registers a new object. After a change of the curve,
 * FollowCurve reads its points again and puts the point where they say.
 */
#include "interaction/geometry/ControlPoint.h"

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// None for other curves.
std::vector<Vec> GetPointsOf(const GeometryData& curve) {
  // A curve with neither definition gives an empty list, on which the index tests of Create and
  // FollowCurve fail.
  if (curve.GetConicDef()) return curve.GetConicDef()->GetPoints();
  return curve.GetBcurveDef() ? curve.GetBcurveDef()->controlPoints : std::vector<Vec>();
}

}  // namespace

ControlPoint::ControlPoint(Interaction* interaction, Reference* owner, Reference* point, int uIndex, int vIndex)
    : OwnedGeometry(interaction, QOR::ObjectTypeControlPoint, owner, point, {uIndex, vIndex}) {}

ControlPoint::~ControlPoint() = default;

RollableReference ControlPoint::Clone() const { return FillCopy(new ControlPoint(nullptr)); }

ControlPoint* ControlPoint::Create(Interaction* interaction, Reference* curve, int uIndex, int vIndex,
                                   QOR::ResultType* result) {
  QOR::ResultType ignored{};
  QOR::ResultType& code = result ? *result : ignored;
  const auto refuse = [&code](QOR::ResultType reason) -> ControlPoint* {
    code = reason;
    return nullptr;
  };
  if (!curve) return refuse(QOR::ResultTypeFailed);
  if (OwnedGeometry* const existing = FindExisting(curve, QOR::ObjectTypeControlPoint, {uIndex, vIndex})) {
    return static_cast<ControlPoint*>(existing);
  }

  const EntityClass curveClass = BaseOf(interaction)->GetBXUtils().EntityGetGeometryClass(curve->GetEntityTag());
  if (curveClass != EntityClass::Bcurve && curveClass != EntityClass::Conic) return refuse(QOR::ResultTypeNotAllowed);
  const std::vector<Vec> points = GetPointsOf(GeometryData({curve->GetEntityTag(), nullptr}));
  // vIndex is stored unchecked. With three points, uIndex 0 to 2 passes and 3 is refused.
  if (uIndex < 0 || uIndex >= static_cast<int>(points.size())) return refuse(QOR::ResultTypeFailed);

  Reference* const point = MakePointReference(interaction, curve, points[uIndex], code);
  if (!point) return nullptr;
  auto* const made = new ControlPoint(interaction, curve, point, uIndex, vIndex);
  made->RegisterWithInteraction();
  return made;
}

bool ControlPoint::IsControlPointEntity(Interaction* interaction, int entity, ControlPoint** point) {
  OwnedGeometry* const found = FindByPointEntity(interaction, entity, QOR::ObjectTypeControlPoint);
  if (found && point) *point = static_cast<ControlPoint*>(found);
  return found;
}

bool ControlPoint::FollowCurve(const GeometryData& curve) {
  const std::vector<Vec> points = GetPointsOf(curve);
  // The curve may have fewer points by now: with index 3 and three points left, the size test
  // fails before the list is read, and the point stays.
  return GetUIndex() < std::ssize(points) && PlaceAt(points[GetUIndex()]);
}

bool ControlPoint::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "ControlPoint");
  // A negative uIndex is refused here because FollowCurve tests the upper end alone before it
  // reads the list.
  return element && DoIOReferences(io) && io.DoIO("uIndex", key_[0]) && key_[0] >= 0 && io.DoIO("vIndex", key_[1]);
}

ControlPoint* ControlPoint::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? Read(new ControlPoint(interaction), io) : nullptr;
}

}  // namespace VOVERAD019

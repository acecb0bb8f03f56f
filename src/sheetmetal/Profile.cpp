/*
 * A profile is a drawing of wire or point bodies that lie in one plane, together with that plane
 * and its x direction. Create checks the bodies against the plane before it makes anything, and
 * once the profile is registered it lets instances of those bodies look up their place again. The
 * base handles the state of the drawing in general, and this code adds the plane when copying,
 * comparing and reading or writing snapshots.
 */
#include "sheetmetal/Profile.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"
#include "sheetmetal/PlacedDrawings.h"

namespace VOVERAD019 {

Profile::Profile(Interaction* interaction) : WireDrawing(interaction, QOR::ObjectTypeProfile) {}

Profile::~Profile() = default;

Profile* Profile::Create(Interaction* interaction, const std::vector<QORBody>& bodies, const Vec& position,
                         const Dir& normal, const Dir& xDirection, QOR::ResultType* result) {
  QOR::ResultType check = QOR::ResultTypeSuccess;
  const bool isInPlane = CheckWireBodiesInPlane(bodies, position, normal, check);
  // The result is written on success too, and no object exists yet if the check fails.
  if (result) *result = check;
  if (!isInPlane) return nullptr;
  auto* const profile = new Profile(interaction);
  profile->NotifyCreated();
  profile->wireBodies_ = bodies;
  profile->position_ = position;
  profile->normal_ = normal;
  profile->xDirection_ = xDirection;
  profile->RegisterWithInteraction();
  // Instances may have been made before the drawing. They are searched for only now, since the
  // search goes by the profile's wire bodies.
  PlaceAnew(FindInstancesOf(*profile));
  return profile;
}

// Wires, or single points.
bool Profile::CheckWireBodiesInPlane(const std::vector<QORBody>& bodies, const Vec& position, const Dir& normal,
                                     QOR::ResultType& result) {
  BXUtils kernel;
  const TemporaryKernelEntity plane(EntityClass::Plane, &position, &normal);
  // An empty list fails here, as all_of would accept it. So does a plane that the kernel could not
  // make.
  result = bodies.empty() || !plane.tag() ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess;
  if (result) return false;
  const auto liesInPlane = [&](const QORBody& body) {
    // A minimum body is a single point and has no edge to test, so its vertex is measured against
    // the plane.
    if (body.GetType() == BX::BodyType::Minimum) {
      const std::vector<int> vertices = body.GetOwnVertices();
      return !vertices.empty() && IsPointOnPlane(kernel.VertexGetPosition(vertices.front()), position, normal);
    }
    // Every edge has to coincide with the plane, so one edge that leaves it rejects the whole
    // list.
    return body.IsWireBody() && std::ranges::all_of(body.GetOwnEdges(), [&](int edge) {
             return kernel.EntityGeometryIsCoincidentWith(edge, plane.tag());
           });
  };
  if (!std::ranges::all_of(bodies, liesInPlane)) result = QOR::ResultTypeBodyNotInPlane;
  return !result;
}

RollableReference Profile::Clone() const { return FillCopy(new Profile(nullptr)); }

void Profile::CopyStateTo(RollableEntity& target) const {
  WireDrawing::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Profile*>(&target)) copy->TakePlaneOf(*this);
}

void Profile::RestoreStateFrom(const RollableEntity& source) {
  WireDrawing::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Profile*>(&source)) TakePlaneOf(*copy);
}

void Profile::TakePlaneOf(const Profile& other) {
  position_ = other.position_;
  normal_ = other.normal_;
  xDirection_ = other.xDirection_;
}

void Profile::Destroy() {
  const int markers = BaseOf(GetInteraction())->GetProfileEntityAttDefTag();
  // The marker attributes are deleted while wireBodies_ still names the bodies, before the base
  // destroys the drawing.
  for (const QORBody& body : wireBodies_) BXUtils().EntitiesDelete(body.GetOwnAttribs(markers));
  WireDrawing::Destroy();
}

void Profile::GetPlaneDefinition(Vec& position, Dir& normal, Dir& xDirection) const {
  position = position_;
  normal = normal_;
  xDirection = xDirection_;
}

bool Profile::CombineWireBodies() {
  std::vector<QORBody> wires = wireBodies_;
  // Only wires are combined. With a wire, a point and another wire, the second wire is joined to
  // the first, and the first alone stays in the list. With fewer than two wires the list is left
  // as it is, points included.
  std::erase_if(wires, [](const QORBody& body) { return !body.IsWireBody(); });
  if (wires.size() < 2) return true;
  NotifyModified();
  for (std::size_t i = 1; i < wires.size(); ++i) {
    if (!Model::CombineBodies(GetInteraction(), wires.front(), wires[i])) return false;
  }
  wireBodies_ = {wires.front()};
  return true;
}

int Profile::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int difference = WireDrawing::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const Profile*>(other);
  if (!that) return 1;
  // In CompareTypeAndId mode the origins must coincide as well. In other modes the same plane is
  // enough, so origins (0, 0, 0) and (5, 0, 0) with normal (0, 0, 1) count as equal.
  const bool isSamePlane =
      mode == CompareTypeAndId
          ? ArePositionsCoincident(position_, that->position_) && AreDirsEqual(normal_, that->normal_)
          : ArePlanesCoincident(position_, normal_, that->position_, that->normal_);
  if (isSamePlane && AreDirsEqual(xDirection_, that->xDirection_)) return CompareBodies(*that, mode);
  // Different planes have no natural order, so the tags decide the sign.
  return GetTag() < that->GetTag() ? -1 : 1;
}

bool Profile::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "Profile");
  // The chain stops at the first failure, and the bodies come last, after the plane.
  return element && WireDrawing::DoIO(io) && io.DoIO(position_, "PlanePosition", true) &&
         io.DoIO(normal_, "PlaneNormal", true) && io.DoIO(xDirection_, "PlaneXDirection", true) && DoIOBodies(io);
}

Profile* Profile::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  return io.IsReading() ? ReadNewObject(new Profile(interaction), io) : nullptr;
}

}  // namespace VOVERAD019

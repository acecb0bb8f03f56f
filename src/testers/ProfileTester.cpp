#include "testers/ProfileTester.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Result.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

bool ProfileTester::TestAddWireBodiesToExistingProfile(Profile& profile, const Bodies& bodies, bool& areCombined) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (!Profile::CheckWireBodiesInPlane(bodies, profile.position_, profile.normal_, result)) return false;
  profile.NotifyModified();
  Bodies& own = profile.wireBodies_;
  const auto isWire = [](const QORBody& body) { return body.IsWireBody(); };
  areCombined = std::ranges::count_if(own, isWire) == 1;
  if (!areCombined) {
    own.insert(own.end(), bodies.begin(), bodies.end());
    return true;
  }
  const QORBody wire = *std::ranges::find_if(own, isWire);
  const QOR::Version version = profile.GetInteraction()->GetInterfaceVersion();
  return std::ranges::all_of(bodies, [&](const QORBody& body) {
    return body.ChangePartition(version, wire.GetPartition()) && QORBody::CombineBodiesIntoFirstRegion(wire, body);
  });
}

std::vector<int> ProfileTester::TestGetWireBodyEdges(const Profile& profile, const QORBody& body) {
  if (body.IsWireBody()) return body.GetEdges(profile.GetInteraction()->GetInterfaceVersion());
  std::vector<int> edges;
  for (const int face : body.GetOwnFaces()) {
    if (const int edge = profile.FindWireBodyEdgeForSweptFace(face)) edges.push_back(edge);
  }
  return edges;
}

std::vector<int> ProfileTester::TestGetWireBodyVertices(const Profile& profile, const QORBody& body) {
  if (body.IsWireBody()) return body.GetVertices(profile.GetInteraction()->GetInterfaceVersion());
  const KernelTagSet vertices = BXUtils().EdgesGetVertexSet(TestGetWireBodyEdges(profile, body));
  return {vertices.begin(), vertices.end()};
}

bool ProfileTester::TestSweepToSheetBodies(Profile& profile, double height,
                                           std::vector<std::pair<int, int>>& facesOfEdges) {
  return std::ranges::all_of(profile.GetWireBodies(), [&](const QORBody& body) {
    return body.IsWireBody() &&
           Profile::SweepToSheetBody(profile.GetInteraction(), body, profile.normal_, height, facesOfEdges);
  });
}

bool ProfileTester::TestRevertToWireBodies(Profile& profile) {
  return std::ranges::all_of(profile.GetWireBodies(), [&](const QORBody& body) {
    return Profile::RevertToWireBody(profile.GetInteraction(), body);
  });
}

bool ProfileTester::TestTransformProfile(Profile& profile, const Xform& transform) {
  const int transf = BXUtils().TransfCreate(transform);
  const bool isDone = std::ranges::all_of(profile.GetWireBodies(),
                                          [&](const QORBody& body) { return body.Transform(transf, LinearTolerance); });
  BXUtils().EntityDelete(transf);
  profile.position_ = transform * profile.position_;
  profile.normal_ = transform * profile.normal_;
  profile.xDirection_ = transform * profile.xDirection_;
  return isDone;
}

}  // namespace VOVERAD019

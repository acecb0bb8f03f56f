// Connections of the edges of profiles. In an update each such edge is swept to a face, which follows its connections.

#include <algorithm>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "configure/CurvePointConnections.h"
#include "configure/DependentChamferConnection.h"
#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Whether any was one of a profile.
bool MapToSweptFaces(const UpdateManager& updateManager, std::vector<int>& entities) {
  // Rewrites the list in place: an edge of a profile gives way to its swept face, and the other
  // entries keep their value and their position. With edge 7 swept to face 30, {7, 12} becomes
  // {30, 12} and the answer is true. An empty list answers false.
  bool isAnyMapped = false;
  // The operator |= does not stop at the first hit, as || would, so the entities after it are
  // mapped too.
  for (int& entity : entities) isAnyMapped |= updateManager.MapToSweptFaceIfEntityIsProfileEdge(entity);
  return isAnyMapped;
}

// A chain is not altered in place but built anew from the mapped faces, the sharp flags and the
// old radius. When no blend was an edge of a profile, the chain stays untouched.
bool MapToSweptFaces(const UpdateManager& updateManager, ReblendChain& chain) {
  std::vector<int> blends = chain.GetBlendFaces();
  if (!MapToSweptFaces(updateManager, blends)) return false;
  // The flags go with the faces by position, so GetFaces and GetBlendFaces must list the blends in
  // the same order.
  std::vector<bool> areSharp;
  for (const ReblendFace& blend : chain.GetFaces()) areSharp.push_back(blend.IsSharp());
  chain = ReblendChain(blends, areSharp, chain.GetRadius());
  return true;
}

// Null means that there is nothing to add: the connection is of another kind, has no owner, or its
// owner is no edge of a profile. Otherwise the caller gets a copy that differs from the original
// in its owner.
template <class Point>
std::unique_ptr<Point> CopyForSweptFace(const UpdateManager& updateManager, const ConfigureConnection* connection) {
  const auto* const point = dynamic_cast<const Point*>(connection);
  int owner = point ? point->GetOwnerEntity() : 0;
  // The mapping changes the local number, so the original keeps its edge. An owner of 0 is sorted
  // out before the update manager is asked.
  if (!owner || !updateManager.MapToSweptFaceIfEntityIsProfileEdge(owner)) return nullptr;
  auto copy = std::make_unique<Point>(*point);
  copy->SetOwnerEntity(owner);
  return copy;
}

}  // namespace

void ConfigureConnectionArray::DuplicateSweptBlends(const UpdateManager& updateManager) {
  // The loops read from this copy while the chains are added to the array itself. So no added
  // chain is visited in its turn, and the places below keep fitting the vector that they index.
  const ReblendChainArray known = reblends_;
  for (ReblendChain chain : known.GetReblendChainVector()) {
    if (MapToSweptFaces(updateManager, chain)) AddReblendChain(chain);
  }
  // Here the master face decides. Dependent chains under a master that is no edge of a profile are
  // skipped, whatever their own blends are.
  for (const auto& [master, places] : known.GetDependentChainsByFace()) {
    int face = master;
    if (!updateManager.MapToSweptFaceIfEntityIsProfileEdge(face)) continue;
    for (const std::size_t place : places) {
      ReblendChain chain = known.GetDependentReblendChainVector()[place];
      // The answer is not needed: the chain goes under the swept master even if none of its blends
      // was mapped.
      MapToSweptFaces(updateManager, chain);
      AddReblendDependentChain(face, chain);
    }
  }
}

void ConfigureConnectionArray::DuplicateSweptConfigureConnections(const UpdateManager& updateManager) {
  Interaction& interaction = *updateManager.GetInteraction();
  // Without profiles and sketches there is no edge to sweep. Leaving before the timer is made
  // keeps such configures out of the measured stage.
  if (BaseOf(interaction).GetProfiles().empty() && BaseOf(interaction).GetThreeDSketches().empty()) return;
  const StageTimer timer(BaseOf(interaction).GetInfoCollector(), InfoCollectorType::DuplicateSweptConfigureConnections);

  DuplicateSweptBlends(updateManager);
  // A copy of the map, since the calls below add connections while the loop runs. The pointers in
  // it still lead to the original connections.
  const auto known = connectionsOfObjects_;
  for (const auto& [key, connection] : known) {
    if (const auto* const chamfer = dynamic_cast<DependentChamferConnection*>(connection)) {
      auto copy = std::make_unique<DependentChamferConnection>(*chamfer);
      // This kind maps its own entities. When it reports that nothing was mapped, the copy is
      // dropped at the end of the block.
      if (copy->MapSweptDependentChamferConnections(updateManager)) AddDependentChamferConnection(std::move(copy));
    } else if (const auto* const members = dynamic_cast<ConfigureConnectionIdenticalEC*>(connection)) {
      std::vector<int> entities = members->GetMemberEntities();
      if (!MapToSweptFaces(updateManager, entities)) continue;
      // This must come after the test above, or a class without edges of profiles would lose its
      // place at its head and get no copy for it. The original is only taken off this list here,
      // not destroyed.
      std::erase(connectionsOfFace_[members->GetHeadEntity()], connection);  // the copy leads the head
      auto copy = std::make_unique<ConfigureConnectionIdenticalEC>(*members);
      copy->SetMemberEntities(entities);
      AddConfigureConnectionIdenticalEquivalenceClass(std::move(copy));
    } else if (const auto* const offset = dynamic_cast<ConfigureConnectionOffsetRelation*>(connection)) {
      std::vector<int> entities = offset->GetEntities();
      // One mapped entity is enough for a copy, which then relates swept faces to the entities
      // that stayed as they were.
      if (!MapToSweptFaces(updateManager, entities)) continue;
      auto copy = std::make_unique<ConfigureConnectionOffsetRelation>(*offset);
      copy->SetEntities(entities);
      AddConfigureConnectionOffsetRelation(std::move(copy));
    }
  }
  for (const ConfigureConnection* const connection : Connections(connections_)) {
    auto copy = CopyForSweptFace<ConfigureConnectionControlPoint>(updateManager, connection);
    if (copy) AddConfigureConnection(std::move(copy));
  }
  for (const ConfigureConnection* const connection : Connections(connections_)) {
    auto copy = CopyForSweptFace<ConfigureConnectionInterpolationPoint>(updateManager, connection);
    if (copy) AddConfigureConnection(std::move(copy));
  }
}

}  // namespace VOVERAD019

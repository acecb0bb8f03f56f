// What blends do when the faces around them change.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

bool IsSweptFace(const FaceChangePropagation& propagation, int face) {
  return propagation.GetProfileEdge(face) != face;
}

}  // namespace

// All blends of the chain are made again, with the new radius when the solver has changed that of the face.
void ReblendChain::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int face, const KYMFaceChangeOperationData&, FaceChangePropagation& propagation) const {
  const int sweptFace = propagation.GetSweptFace(face);
  const int profileEdge = propagation.GetProfileEdge(face);
  const ConfigureConnectionArray& connections = propagation.connections;
  if (IsRigid() || !sweptFace || !connections.CanReblendBlendFace(profileEdge)) return;

  double oldRadius = radius_, newRadius = 0;
  const GeometryChangeForUpdate* change = connections.GetGeometryChangeOfEntity(sweptFace);
  if (!change) change = connections.GetGeometryChangeOfEntity(profileEdge);
  using Replacement = GeometryChangeForUpdate::Replacement;
  if (change && change->GetReplacement() && change->GetReplacement()->kind == Replacement::Kind::Blend) {
    newRadius = change->GetRadius();  // of the new blend, not by how much it grows
  } else if (change) {
    const bool isTorus = BXUtils().EntityGetGeometryClass(sweptFace) == EntityClass::Torus;
    const double growth = isTorus ? change->GetRadiusMinor() : change->GetRadius();
    if (!IsZeroLinear(growth)) {
      double radius = 0;
      const int first = faces_.front().GetEntity();
      if (!isTorus && propagation.changer.GetInteraction()->Model()->EntityGetBlendRadius(first, radius))
        oldRadius = radius;
      newRadius = oldRadius + growth;
    }
  }
  const auto reblend = [&](int blend) {
    if (!connections.IsTopologyEntity(blend)) return;
    propagation.Add(blend).GenerateBlendDataOperation(nullptr, oldRadius, newRadius, IsSweptFace(propagation, blend),
                                                      false);
  };
  for (const ReblendFace& blend : faces_) reblend(blend.GetEntity());
  if (newRadius != 0) std::ranges::for_each(additionalFaces_, reblend);
}

// Blends that rest on the face are made again as they are, or move along when all that they rest on does.
void ReblendFace::ConfigureConnectionKYMPropagationWithoutChainOperations(int face,
                                                                          const KYMFaceChangeOperationData& operation,
                                                                          FaceChangePropagation& propagation) const {
  if (IsRigid() && GetPurity() == ConfigureConnectionPurityStatusImpure) return;  // the solver moves it
  const int blend = propagation.GetSweptFace(entity_);
  if (!blend || isSharp_ || !propagation.connections.IsTopologyEntity(blend)) return;

  if (AreUndersInOneCollection() && operation.entityChange.isTransformed) {
    propagation.Add(blend).CopyOperationData(operation);
    return;
  }
  propagation.Add(blend).GenerateBlendDataOperation(nullptr, 0, 0, false, true);
  propagation.dependentFaces.AddFaceGroupMember(face, blend);
}

// The faces and edges around the blend lead to it, and so do those that it rests on.
std::vector<int> ReblendFace::ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const {
  EntityClass geometryClass{};
  if (entity == entity_ || !Geometry::FindConstrainableGeomClassFromEntity(entity_, &geometryClass, nullptr)) return {};

  BXUtils& kernel = interaction.GetBXUtils();
  bool isConnected = false;
  switch (kernel.EntityGetClass(entity)) {
    case EntityClass::Face: {
      std::vector<int> unders;
      isConnected = !kernel.FacesGetCommonEdges(entity, entity_).empty() ||
                    (interaction.Model()->EntityGetBlendUnders(entity_, unders) && std::ranges::count(unders, entity));
      break;
    }
    case EntityClass::Edge:
      isConnected = kernel.EdgesGetCommonVertex(entity, entity_) ||
                    interaction.AreFacesNotchBlendAndConstructionUnder(entity, entity_);
      break;
    default:
      isConnected = interaction.AreFacesNotchBlendAndConstructionUnder(entity, entity_);
  }
  return isConnected ? std::vector{entity_} : std::vector<int>();
}

}  // namespace VOVERAD019

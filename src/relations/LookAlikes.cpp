#include "relations/LookAlikes.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

std::vector<int> GetUnders(Interaction& interaction, int face) {
  std::vector<int> unders;
  const ModelQuestion model = interaction.Model();
  if (!model->EntityGetBlendUnders(face, unders)) model->EntityGetChamferUnders(face, &unders);
  return unders;
}

// Edges of chamfers and blends belong to what these rest on: they are made again with it.
bool IsEdgeOfAny(Interaction& interaction, int entity, const std::set<int>& faces) {
  if (!interaction.GetBXUtils().EntityIsEdge(entity)) return false;
  const auto isThere = [&faces](int face) { return faces.contains(face); };
  const std::vector<int> own = interaction.GetBXUtils().EdgeGetFaces(entity);
  return std::ranges::any_of(own, isThere) ||
         std::ranges::any_of(own, [&](int face) { return std::ranges::any_of(GetUnders(interaction, face), isThere); });
}

// Those that a round face joins; none unless there are two.
std::set<int> GetJoinedPlates(Interaction& interaction, int entity) {
  std::set<int> plates;
  if (!interaction.GetBXUtils().EntityIsFace(entity)) return plates;
  for (const int under : GetUnders(interaction, entity))
    if (interaction.Model()->FaceIsLayerFace(under)) plates.insert(interaction.Model()->FaceGetPlate(under));
  return plates.size() == 2 ? plates : std::set<int>();
}

bool IsOuterSideOfBend(Interaction& interaction, int entity, const std::set<int>& others) {
  const std::set<int> plates = GetJoinedPlates(interaction, entity);
  BXUtils& kernel = interaction.GetBXUtils();
  return !plates.empty() && std::ranges::any_of(others, [&](int other) {
    return plates == GetJoinedPlates(interaction, other) &&
           kernel.EntityGetRadius(other) < kernel.EntityGetRadius(entity);
  });
}

// An edge goes with the blends that it bounds.
bool IsOfBlendLeavingLine(Interaction& interaction, int entity, const std::set<int>& others) {
  std::vector<int> resized;
  interaction.GetOperationsManager()->GetBlendsForRadiusChangeBehaviourControl(resized);
  if (resized.empty()) return false;
  const ModelQuestion model = interaction.Model();
  const auto getFaces = [&](int part) {
    BXUtils& kernel = interaction.GetBXUtils();
    return kernel.EntityIsEdge(part) ? kernel.EdgeGetFaces(part) : std::vector<int>{part};
  };
  return std::ranges::any_of(getFaces(entity), [&](int blend) {
    std::vector<int> chain;
    double radius = 0;
    if (!model->EntityGetBlendIncChain(blend, chain) || !model->EntityGetBlendRadius(blend, radius)) return false;
    const auto isEqual = [&](int face) {
      double own = 0;
      return !Contains(chain, face) && model->EntityGetBlendRadius(face, own) && IsEqualLinear(own, radius);
    };
    return std::ranges::any_of(chain, [&](int part) { return Contains(resized, part); }) &&
           std::ranges::any_of(others, [&](int other) { return std::ranges::any_of(getFaces(other), isEqual); });
  });
}

}  // namespace

bool OnlyLooksTied(Interaction& interaction, int entity, const std::set<int>& others) {
  return IsEdgeOfAny(interaction, entity, others) || IsOuterSideOfBend(interaction, entity, others) ||
         IsOfBlendLeavingLine(interaction, entity, others);
}

}  // namespace VOVERAD019

#include "modelling/BendFaces.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {
namespace {

// None for a face that is not round.
std::optional<double> FindRadius(BXUtils& kernel, int entity) {
  GeometryDefinition shape;
  if (kernel.EntityGetGeometryDefinition(entity, shape) != EntityClass::Cylinder) return std::nullopt;
  return shape.radius;
}

bool GetsOtherRadius(BXUtils& kernel, int face, const KYMFaceChangeOperationData& operation) {
  const std::optional<double> radius = FindRadius(kernel, face);
  if (!radius) return false;
  if (const auto* const offset = operation.Get<FaceOffset>()) {
    return !operation.GetOffsetReference() && !IsZeroLinear(offset->distance);
  }
  if (const auto* const replacement = operation.Get<FaceReplacement>()) {
    const std::optional<double> next = FindRadius(kernel, replacement->surface);
    return next && !IsEqualLinear(*next, *radius);
  }
  const auto* const blend = operation.Get<FaceBlend>();
  return blend && !IsZeroLinear(blend->options.radius) && !IsEqualLinear(blend->options.radius, *radius);
}

// 0 for a face that is on no bend between two plates.
int FindOtherSide(InteractionBase& interaction, int face) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  std::set<int> joints;
  for (const int beside : interaction.GetBXUtils().FaceGetAdjacentFaceSet(face)) {
    if (!interaction.Model()->FaceIsLayerFace(beside)) continue;
    const std::vector<int> own = KYMUtils::AskPlateJoints(version, interaction.Model()->FaceGetPlate(beside));
    joints.insert(own.begin(), own.end());
  }
  for (const int joint : joints) {
    int inner = 0, outer = 0;
    std::vector<int> edges;
    KYMUtils::AskJointBendFaces(version, joint, inner, outer, edges);
    if (inner && outer && (face == inner || face == outer)) return face == inner ? outer : inner;
  }
  return 0;
}

}  // namespace

void KeepThicknessOfBends(InteractionBase& interaction, std::vector<FaceOperation>& operations,
                          KYMOperationDataManager& store) {
  BXUtils& kernel = interaction.GetBXUtils();
  std::vector<int> changed;
  for (const auto& [face, operation] : operations) {
    if (GetsOtherRadius(kernel, face, *operation)) changed.push_back(face);
  }
  if (changed.empty()) return;
  const ModelQuestion model(interaction);  // one for all that is asked here
  for (const int face : changed) {
    const int other = FindOtherSide(interaction, face);
    if (!other) continue;
    auto place = std::ranges::find(operations, other, &FaceOperation::face);
    if (place == operations.end()) place = operations.insert(place, {other, nullptr});
    const bool follows = !place->operation || place->operation->GetToken() == KYM::Change::None ||
                         (place->operation->Get<FaceBlend>() && !GetsOtherRadius(kernel, other, *place->operation));
    if (!follows) continue;
    place->operation = KYMFaceChangeOperationData::Create(store);
    place->operation->GenerateDependentOffsetDataOperation(
        std::abs(*FindRadius(kernel, other) - *FindRadius(kernel, face)), KYM::Alignment::Opposed, face,
        KYMFaceChangeType::Offset);
  }
}

}  // namespace VOVERAD019

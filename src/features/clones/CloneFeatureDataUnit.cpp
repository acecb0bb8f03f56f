/*
 * Compares descriptions of clone features and writes them into the host's records. The X
 * directions, face mappings and transforms are alternative descriptions of one feature, which is
 * why one matching X direction is enough to confirm an orientation. The host records for parts and
 * for assemblies share a common portion, to which the assembly adds the Z directions and the
 * placements of faces.
 */
#include "features/clones/CloneFeatureDataUnit.h"

#include <algorithm>

#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {
namespace {

QOR::Array<QOR::Direction> DirectionsToHost(const std::vector<Dir>& directions) {
  QOR::Array<QOR::Direction> array;
  for (const Dir& direction : directions) array.Add({direction.x(), direction.y(), direction.z()});
  return array;
}

QOR::Double4x4 MatrixToHost(const Xform& transform) {
  const KernelMatrix elements = transform.ToKernelTransform();
  QOR::Double4x4 matrix;
  // The elements are copied in the order the kernel gives them, the first four into the first row.
  std::ranges::copy(elements, &matrix.m[0][0]);
  return matrix;
}

}  // namespace

void CloneFeatureDataUnit::SetFacePairs(std::vector<PlacedEntity> pairs) {
  facePairs_ = std::move(pairs);
  faces.clear();
  // The plain list stays parallel to the pairs, so a face in two placements is listed twice: (5,
  // 0) and (5, 1) give 5, 5.
  for (const auto& [face, placement] : facePairs_) faces.push_back(face);
}

std::size_t CloneFeatureDataUnit::CalculateOrientationIndex(const Dir& direction) const {
  // The index is meant for the transforms as well, so it is only looked up if both lists have the
  // same length. As 0 also stands for a direction not found, it does not prove a match.
  if (transforms.size() != xDirections.size()) return 0;
  const auto found = std::ranges::find_if(xDirections, [&](const Dir& x) { return AreDirsEqual(x, direction); });
  return found == xDirections.end() ? 0 : found - xDirections.begin();
}

bool CloneFeatureDataUnit::ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other,
                                              double angularTolerance) const {
  const auto areEqual = [angularTolerance](const Dir& a, const Dir& b) {
    // Directions are compared as points, so the tolerance applies to the distance between their
    // tips, which for small angles is nearly the angle in radians.
    return ArePositionsWithinTolerance(a, b, angularTolerance);
  };
  const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&other);
  if (!clone || !areEqual(transform * zAxis, clone->zAxis)) return false;
  if (!ArePositionsCoincident(transform * origin, clone->origin)) return false;
  // Without X directions on both sides, axis and origin decide. If only one side has them, the
  // search below finds no pair and the answer is false.
  if (xDirections.empty() && clone->xDirections.empty()) return true;
  return std::ranges::any_of(xDirections, [&](const Dir& x) {
    return std::ranges::any_of(clone->xDirections, [&](const Dir& y) { return areEqual(transform * x, y); });
  });
}

void CloneFeatureDataUnit::PopulateOrientations(QOR::FeatureData& data) const {
  PopulateFeatureData(data);
  data.cloneSignature.cloneSignatureGroupIdentifier = signature.groupIdentifier;
  data.SetXDirections(DirectionsToHost(xDirections));
  // The arrays are emptied before they are filled, so a record that is used again keeps nothing of
  // its former content.
  data.faceMaps.RemoveAll();
  for (const std::vector<int>& mapping : faceMappings) data.faceMaps.Add(ToHost(mapping));
  data.transforms.RemoveAll();
  for (const Xform& transform : transforms) data.transforms.Add(MatrixToHost(transform));
}

void CloneFeatureDataUnit::PopulateCloneFeatureData(QOR::CloneFeatureData& data) const { PopulateOrientations(data); }

void CloneFeatureDataUnit::PopulateCloneFeatureData(QOR::AssemblyCloneFeatureData& data) const {
  PopulateOrientations(data);
  data.SetZDirections(DirectionsToHost(zDirections));
  data.instanceFaces.RemoveAll();
  for (const auto& [face, placement] : facePairs_) data.instanceFaces.Add({face, placement});
}

}  // namespace VOVERAD019

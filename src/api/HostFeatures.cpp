/*
 * Turns hole and clone features that the host holds into the units used inside, and hands patterns
 * back to the host. FeatureDataToUnit picks the conversion by the feature's type and gives null
 * where there is none or an axis is missing. PatternDataUnitToData goes the other way: it shifts
 * the indices on a copy and chooses the host's form by the pattern's class.
 */
#include "api/HostFeatures.h"

#include "api/HostGeometry.h"
#include "api/HostHoles.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "features/patterns/recognition/PatternDataUnit.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "interaction/base/HostArrays.h"

namespace VOVERAD019 {
namespace {

std::unique_ptr<FeatureDataUnit> CloneFeatureDataToUnit(const QOR::CloneFeatureData& data) {
  // Tested before the axes become directions: a Dir made from no length points along z, and the
  // missing axis would no longer show.
  if (IsZeroLengthVec(FromHost(data.xAxis)) || IsZeroLengthVec(FromHost(data.zAxis))) return nullptr;
  auto clone = std::make_unique<CloneFeatureDataUnit>();
  clone->origin = FromHost(data.origin);
  clone->xAxis = DirFromHost(data.xAxis);
  clone->zAxis = DirFromHost(data.zAxis);
  clone->unders = FromHost(data.unders);
  clone->faces = FromHost(data.faces);
  clone->signature.groupIdentifier = data.cloneSignature.cloneSignatureGroupIdentifier;
  for (const QOR::Direction& direction : data.xDirections) clone->xDirections.push_back(DirFromHost(direction));
  for (const auto& mapping : data.faceMaps) clone->faceMappings.push_back(FromHost(mapping));
  for (const QOR::Double4x4& transform : data.transforms) clone->transforms.emplace_back(FromHost(transform));
  return clone;
}

}  // namespace

std::unique_ptr<FeatureDataUnit> FeatureDataToUnit(const QOR::FeatureData& data) {
  if (data.type == QOR::FindGeometricFeatureTypeClone) return CloneFeatureDataToUnit(data.GetCloneFeatureData());
  if (data.type != QOR::FindGeometricFeatureTypeHole) return nullptr;
  auto hole = HoleFeatureDataToUnit(data.GetHoleFeatureData());
  // The hole comes by value, so it is moved into a unit on the heap; an empty optional becomes
  // null.
  return hole ? std::make_unique<HoleFeatureDataUnit>(std::move(*hole)) : nullptr;
}

QOR::PatternData PatternDataUnitToData(const PatternDataUnit& pattern, int indexOffset) {
  std::vector<int> indices = pattern.indices;
  for (int& index : indices) {
    // Negative entries stay as they are: with an offset of 10, 0 and 3 become 10 and 13, while -1
    // remains -1.
    if (index >= 0) index += indexOffset;
  }
  const auto toHost = [](const Dir& direction) { return QOR::Direction{direction.x(), direction.y(), direction.z()}; };
  if (const auto* const circle = dynamic_cast<const CircularPatternDataUnit*>(&pattern)) {
    return QOR::CircularPatternData(
        circle->shape, ToHost(indices), ToHost(circle->orientationIndices), circle->GetCount(), toHost(circle->axis),
        {circle->centre.x, circle->centre.y, circle->centre.z}, circle->spacing, circle->spacingType);
  }
  // What is not circular is taken as rectangular without a test, so a further kind of pattern
  // needs its own branch above.
  const auto& grid = static_cast<const RectangularPatternDataUnit&>(pattern).grid;
  return QOR::RectangularPatternData(pattern.shape, ToHost(indices), ToHost(pattern.orientationIndices), grid.xCount,
                                     grid.yCount, toHost(grid.xDirection), toHost(grid.yDirection), grid.xSpacing,
                                     grid.ySpacing);
}

}  // namespace VOVERAD019

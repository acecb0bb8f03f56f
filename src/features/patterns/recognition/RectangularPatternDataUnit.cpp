/*
 * Implements patterns laid out on a grid, where a line is a grid with a single row. Most of the
 * code re-describes a pattern so that its axes follow given directions: the features stay where
 * they are, while origin, directions, counts, spacings and the order of indices change together.
 * For patterns of patterns, the outer pattern is aligned with its first child, and a child is
 * aligned with the directions of the first child, so that corresponding places get corresponding
 * positions in the index list.
 */
#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/StringHelpers.h"
#include "features/patterns/recognition/PatternDataUnit.h"
#include "geometry/Tolerances.h"
#include "host/EnumNames.h"
#include "host/Enums.h"

namespace VOVERAD019 {

bool RectangularPatternDataUnit::IsSquare() const {
  // Only 2 by 2 qualifies; a 3 by 3 grid with equal spacings does not.
  return grid.xCount == 2 && grid.yCount == 2 && IsEqualLinear(grid.xSpacing, grid.ySpacing);
}

void RectangularPatternDataUnit::AlignPatternWithDirections(const PatternDirections& reference, const FeatureDataUnits&,
                                                            int) {
  if (shape == QOR::PatternShapeLinear) {
    AlignLinearPatternWithDirections(reference);
  } else {
    AlignRectangularPatternWithDirections(reference);
  }
}

void RectangularPatternDataUnit::AlignLinearPatternWithDirections(const PatternDirections& reference) {
  const double alongFirst = DotProduct(grid.xDirection, reference.first);
  const double alongSecond = DotProduct(grid.xDirection, reference.second);
  // The reference direction more nearly parallel to the line decides, the second one on a tie. A
  // line that already runs its way, or is perpendicular to it, stays as it is.
  if ((std::abs(alongFirst) > std::abs(alongSecond) ? alongFirst : alongSecond) >= 0) return;
  // Must come before the direction is reversed, as the last place is found with the old one. Four
  // places at spacing 10 running from x = 30 down to 0 then start at 0, and indices {5, 6, 7, 8}
  // become {8, 7, 6, 5}.
  grid.origin = grid.GetPosition(grid.xCount - 1, 0);
  grid.xDirection = grid.yDirection = -grid.xDirection;
  std::ranges::reverse(indices);
}

void RectangularPatternDataUnit::AlignRectangularPatternWithDirections(const PatternDirections& reference) {
  const double x = DotProduct(grid.xDirection, reference.first);
  const double y = DotProduct(grid.yDirection, reference.first);
  // The grid axis closer to the first reference direction becomes x; on a tie the axes keep their
  // roles.
  const bool areAxesKept = std::abs(y) <= std::abs(x);
  // Each axis is judged against the reference direction it will end up with: if the axes are
  // exchanged, the old x answers to the second and the old y to the first.
  const bool isXReversed = areAxesKept ? x < 0 : DotProduct(grid.xDirection, reference.second) < 0;
  const bool isYReversed = areAxesKept ? DotProduct(grid.yDirection, reference.second) < 0 : y < 0;

  Grid turned = grid;
  // The new origin is the old corner from which both axes run forwards, so it is computed from the
  // unchanged grid.
  turned.origin = grid.GetPosition(isXReversed ? grid.xCount - 1 : 0, isYReversed ? grid.yCount - 1 : 0);
  if (isXReversed) turned.xDirection = -grid.xDirection;
  if (isYReversed) turned.yDirection = -grid.yDirection;
  // Exchanged only after the reversal, because the two flags refer to the old axes.
  if (!areAxesKept) {
    std::swap(turned.xCount, turned.yCount);
    std::swap(turned.xDirection, turned.yDirection);
    std::swap(turned.xSpacing, turned.ySpacing);
  }

  // Refills the list row by row in the new layout, looking up each place in the old one. A 3 by 2
  // grid {0, 1, 2, 3, 4, 5} with exchanged axes and old x reversed becomes 2 by 3 with {2, 5, 1,
  // 4, 0, 3}.
  std::vector<int> ordered;
  for (int row = 0; row < turned.yCount; ++row) {
    for (int column = 0; column < turned.xCount; ++column) {
      const int oldX = areAxesKept ? column : row, oldY = areAxesKept ? row : column;
      ordered.push_back(
          GetIndex(isXReversed ? grid.xCount - 1 - oldX : oldX, isYReversed ? grid.yCount - 1 - oldY : oldY));
    }
  }
  // Replaced only now, since the loop above still needs the old layout.
  indices = std::move(ordered);
  grid = turned;
}

PatternDirections RectangularPatternDataUnit::GetPatternDirections(const FeatureDataUnits& features) const {
  const Vec x = grid.xDirection;
  if (shape != QOR::PatternShapeLinear) {
    return {x, grid.yDirection, Dir(CrossProduct(grid.xDirection, grid.yDirection)), true};
  }
  // A line has just one direction of its own, so the second comes from the first face under its
  // exemplar. Without a face, or on one that is neither cylinder nor readable plane, x alone is
  // returned.
  const std::vector<int>& unders = GetExemplar(features).unders;
  if (unders.empty()) return {x};
  BXUtils kernel;
  GeometryDefinition geometry;
  const EntityClass surface = kernel.EntityGetGeometryDefinition(unders.front(), geometry);
  if (surface == EntityClass::Cylinder) return {x, geometry.axis, {}, true};
  Dir normal;
  if (surface != EntityClass::Plane || !kernel.FaceGetPlaneData(unders.front(), normal)) return {x};
  // The second direction lies in the plane, square to the line: normal (0, 0, 1) and x (1, 0, 0)
  // give (0, 1, 0).
  return {x, Dir(CrossProduct(normal, x)), normal, true};
}

void RectangularPatternDataUnit::UpdatePatternOfPatternOccurrence(int, int, const PatternDataUnit& firstChild,
                                                                  PatternDataUnit& child,
                                                                  const FeatureDataUnits& features) const {
  const PatternDirections directions = firstChild.GetPatternDirections(features);
  child.AlignPatternWithDirections(directions, features);
  // Runs after the alignment, on the child as it has been turned.
  AlignClosedCircularOccurrenceOrder(child, directions, features);
}

void RectangularPatternDataUnit::AlignPatternOfPatternDirections(PatternDataUnit& firstChild,
                                                                 const FeatureDataUnits& patternFeatures,
                                                                 const FeatureDataUnits& features) {
  PatternDirections child = firstChild.GetPatternDirections(features);
  // Replaces whatever was derived from the face below, so that the outer pattern follows only the
  // line itself.
  if (firstChild.shape == QOR::PatternShapeLinear) child.second = child.third = child.first;
  AlignPatternWithDirections(child, patternFeatures, -1);
}

bool RectangularPatternDataUnit::IsSimilarTo(const PatternDataUnit& other) const {
  const auto* const found = dynamic_cast<const RectangularPatternDataUnit*>(&other);
  if (!found || shape != found->shape || indices.size() != found->indices.size()) return false;
  const Grid& theirs = found->grid;
  const bool areAlike = grid.xCount == theirs.xCount && grid.yCount == theirs.yCount;
  const bool areCrosswise = grid.xCount == theirs.yCount && grid.yCount == theirs.xCount;
  // Equal numbers of places in different arrangements, such as 2 by 6 and 3 by 4, count as similar
  // whatever their spacings.
  if (!areAlike && !areCrosswise) return true;
  // With equal counts both ways, as in 3 by 3, either pairing of the spacings may match.
  return (areAlike && IsEqualLinear(grid.xSpacing, theirs.xSpacing) && IsEqualLinear(grid.ySpacing, theirs.ySpacing)) ||
         (areCrosswise && IsEqualLinear(grid.xSpacing, theirs.ySpacing) &&
          IsEqualLinear(grid.ySpacing, theirs.xSpacing));
}

double RectangularPatternDataUnit::CalculateSpacingMeasure() const {
  // For a real grid this is the diagonal of a rectangular cell: 30 and 40 give 50.
  return grid.yCount == 1 ? grid.xSpacing : std::hypot(grid.xSpacing, grid.ySpacing);
}

std::string RectangularPatternDataUnit::ToString() const {
  std::string text;
  // Shown against the number of places: a 3 by 2 grid with one gap reads "3x2 (5/6)".
  const auto present = indices.size() - std::ranges::count(indices, -1);
  const Dir &x = grid.xDirection, &y = grid.yDirection;
  return FormatString(text,
                      "%s %ux%u (%lu/%u) x.sp=%.6g y.sp=%.6g xdir=[%.6g,%.6g,%.6g] ydir=[%.6g,%.6g,%.6g] "
                      "origin=[%.6g,%.6g,%.6g]",
                      QOR::PatternShapeToString(shape), grid.xCount, grid.yCount, present, grid.xCount * grid.yCount,
                      grid.xSpacing, grid.ySpacing, x.x(), x.y(), x.z(), y.x(), y.y(), y.z(), grid.origin.x,
                      grid.origin.y, grid.origin.z);
}

}  // namespace VOVERAD019

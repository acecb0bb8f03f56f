/*
 * Brings circular patterns into a common orientation, so that places with the same number
 * correspond when patterns are themselves repeated by a pattern. The outer circle is first aligned
 * with its first child; then the directions of that child are turned to each further position and
 * the child there is aligned with them. Aligning settles the sense of the axis and, on a full
 * circle, which place comes first. The rest compares circles, measures their spacing and describes
 * them as text.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/StringHelpers.h"
#include "features/patterns/recognition/PatternDataUnit.h"
#include "geometry/Tolerances.h"
#include "host/EnumNames.h"
#include "host/Enums.h"

namespace VOVERAD019 {

void CircularPatternDataUnit::AlignPatternWithDirections(const PatternDirections& reference,
                                                         const FeatureDataUnits& features, int referenceOccurrence) {
  // Turning the axis round reverses the sense of rotation, so the places are reversed with it. The
  // reference moves along: of 6 places, place 1 becomes place 4.
  if (DotProduct(axis, reference.third) < 0) {
    axis = -axis;
    std::ranges::reverse(indices);
    if (referenceOccurrence >= 0) referenceOccurrence = GetCount() - 1 - referenceOccurrence;
  }
  // An arc that is not closed has a definite first end, so its order is settled by the axis alone.
  if (!IsFullCircle()) return;

  // Without a given place, the feature reaching farthest from the centre along the second
  // direction comes first. The first one present is taken whatever its reach, and a later one has
  // to beat it by more than the tolerance.
  if (referenceOccurrence < 0) {
    double farthest = 0;
    for (int place = 0; place < GetCount(); ++place) {
      if (indices[place] < 0) continue;
      const double reach = DotProduct(features[indices[place]]->origin - centre, reference.second);
      // Holes that lie equally far would else take turns by rounding.
      if (referenceOccurrence >= 0 && !IsLessLinear(farthest, reach)) continue;
      referenceOccurrence = place;
      farthest = reach;
    }
  }
  // Starting at place 2, {4, 7, 2, 9} becomes {2, 9, 4, 7}: the cyclic order stays.
  std::ranges::rotate(indices, indices.begin() + referenceOccurrence);
}

PatternDirections CircularPatternDataUnit::GetPatternDirections(const FeatureDataUnits& features) const {
  // The first place may be empty, so the radius of a feature that is present is turned back to it.
  // The directions then do not depend on which ones are missing.
  const Dir radial(GetRotFromFirstNonMissingOccToFirstOcc() * (GetExemplar(features).origin - centre));
  // The tangent comes first: with the radius along X and the axis along Z it is -Y.
  return {Dir(CrossProduct(radial, axis)), radial, axis, true};
}

void CircularPatternDataUnit::UpdatePatternOfPatternOccurrence(int firstPosition, int position,
                                                               const PatternDataUnit& firstChild,
                                                               PatternDataUnit& child,
                                                               const FeatureDataUnits& features) const {
  PatternDirections directions = firstChild.GetPatternDirections(features);
  // With a single direction to go by, it stands in for all three.
  if (!directions.areKnown) directions.second = directions.third = directions.first;
  // What counts is the difference in places: from position 1 to position 3 the directions turn by
  // two steps.
  const Rot turn = GetRotationBySteps(position - firstPosition);
  directions = {turn * directions.first, turn * directions.second, turn * directions.third, true};
  child.AlignPatternWithDirections(directions, features);
  AlignClosedCircularOccurrenceOrder(child, directions, features);
}

void CircularPatternDataUnit::AlignPatternOfPatternDirections(PatternDataUnit& firstChild,
                                                              const FeatureDataUnits& patternFeatures,
                                                              const FeatureDataUnits& features) {
  PatternDirections child = firstChild.GetPatternDirections(features);
  const PatternDirections own = GetPatternDirections(patternFeatures);
  switch (firstChild.shape) {
    case QOR::PatternShapeRectangular:
    case QOR::PatternShapeCircular:
      return AlignPatternWithDirections(child, patternFeatures, -1);
    case QOR::PatternShapeLinear:
      if (shape == QOR::PatternShapeCircularRadial) {
        // The axis of a radial circle follows the direction of the row.
        return AlignPatternWithDirections({own.first, own.second, child.first}, patternFeatures, -1);
      }
      // Here the row's direction picks the place to start from, and its third direction the sense
      // of the axis.
      return AlignPatternWithDirections({own.first, child.first, child.third}, patternFeatures, -1);
    case QOR::PatternShapeCircularRadial: {
      // Tells circles that share the direction of this axis from those that face sideways.
      const double alongAxis = std::abs(DotProduct(own.third, child.third));
      if (alongAxis > std::abs(DotProduct(own.first, child.third)) &&
          alongAxis > std::abs(DotProduct(own.second, child.third))) {
        return AlignPatternWithDirections(child, patternFeatures, -1);
      }
      // The child's axis points outwards.
      const Vec outwards = static_cast<const CircularPatternDataUnit&>(firstChild).centre - centre;
      if (DotProduct(outwards, child.third) < 0) {
        firstChild.AlignPatternWithDirections({child.first, child.second, -child.third}, features);
        // Turning the child round may have changed its order and with it its directions, so they
        // are read again before use.
        child = firstChild.GetPatternDirections(features);
      }
      return AlignPatternWithDirections({own.first, own.second, child.second}, patternFeatures, -1);
    }
    default:
      return;
  }
}

bool CircularPatternDataUnit::IsSimilarTo(const PatternDataUnit& other) const {
  // Centre and axis are left out, so equal circles in different positions are similar. The sizes
  // count missing places too.
  const auto* const circle = dynamic_cast<const CircularPatternDataUnit*>(&other);
  return circle && shape == circle->shape && IsEqualLinear(spacing, circle->spacing) &&
         IsEqualLinear(radius, circle->radius) && indices.size() == circle->indices.size() &&
         spacingType == circle->spacingType;
}

double CircularPatternDataUnit::CalculateSpacingMeasure() const {
  const bool isSquare = IsEqualAngular(spacing, std::numbers::pi / 2);
  // Four on a circle of radius 10 measure 20, the diagonal, instead of the arc of 15.7. At 60
  // degrees the arc of 10.47 is used.
  return isSquare ? 2 * radius : radius * spacing;
}

std::string CircularPatternDataUnit::ToString() const {
  std::string text;
  // Missing places hold -1. One gap among four prints as 3/4.
  const auto present = indices.size() - std::ranges::count(indices, -1);
  return FormatString(text, "%s (%lu/%u) spacing=%.03f center=[%.6g,%.6g,%.6g]", QOR::PatternShapeToString(shape),
                      present, GetCount(), spacing * 180 / std::numbers::pi, centre.x, centre.y, centre.z);
}

}  // namespace VOVERAD019

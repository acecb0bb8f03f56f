/*
 * Tells whether two found patterns are alike, so that patterns can be repeated as patterns
 * themselves. There are two questions: MatchForPatternRecognition compares kind, counts, spacings
 * and exemplars regardless of location, while MatchTransformedPatternGrid checks that a transform
 * lays one pattern onto the other. The base class compares type and shape before anything
 * specific, and the derived classes rely on that when they cast the other signature without a
 * check. HaveSameSignature and MatchForPatternRecognition call each other, which covers patterns
 * nested in patterns.
 */
#include "features/patterns/recognition/PatternSignatureUnit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "features/clones/CloneFeatureDataUnit.h"
#include "features/holes/HoleFeatureDataUnit.h"
#include "features/patterns/recognition/TurnAboutAxis.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// The equal type is what permits the unchecked casts of b below. A feature that is neither hole,
// clone nor pattern matches nothing, not even itself.
bool HaveSameSignature(const FeatureDataUnit& a, const FeatureDataUnit& b) {
  if (a.type != b.type) return false;
  if (const auto* const hole = dynamic_cast<const HoleFeatureDataUnit*>(&a)) {
    return hole->signature.IsEquivalentTo(static_cast<const HoleFeatureDataUnit&>(b).signature);
  }
  if (const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&a)) {
    return clone->signature == static_cast<const CloneFeatureDataUnit&>(b).signature;
  }
  const auto* const pattern = dynamic_cast<const PatternFeatureDataUnit*>(&a);
  // Virtual, so the comparison of the concrete pattern class runs, and through its base part the
  // exemplars are compared by this function again.
  return pattern && pattern->GetPatternSignature().MatchForPatternRecognition(
                        static_cast<const PatternFeatureDataUnit&>(b).GetPatternSignature());
}

PatternSignatureUnit::~PatternSignatureUnit() = default;

bool PatternSignatureUnit::MatchForPatternRecognition(const PatternSignatureUnit& other) const {
  return type == other.type && shape == other.shape && HaveSameSignature(exemplar, other.exemplar);
}

bool PatternSignatureUnit::MatchTransformedPatternGrid(const PatternSignatureUnit& other,
                                                       const Xform& transform) const {
  // The order matters: MatchPositions casts the other signature to its own class, so type and
  // shape have to agree first.
  return type == other.type && shape == other.shape && MatchPositions(other, transform) &&
         MatchCloneExemplarOrientations(other, transform);
}

// The order of the places is free: a line whose ends A and B land on B and A still matches. The
// test runs one way only, from the moved positions to the others, and an empty first list passes.
bool PatternSignatureUnit::MatchAllPositions(const std::vector<Vec>& positions, const std::vector<Vec>& others,
                                             const Xform& transform) {
  return std::ranges::all_of(positions, [&](const Vec& position) {
    const Vec moved = transform * position;
    return std::ranges::any_of(others, [&](const Vec& other) { return ArePositionsCoincident(moved, other); });
  });
}

// Used as it is by linear and rectangular patterns; only circular ones need a further turn.
Rot PatternSignatureUnit::GetExemplarTurn(const PatternSignatureUnit&, const Xform& transform) const {
  return transform.rotation;
}

bool PatternSignatureUnit::MatchCloneExemplarOrientations(const PatternSignatureUnit& other,
                                                          const Xform& transform) const {
  const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&exemplar);
  const auto* const otherClone = dynamic_cast<const CloneFeatureDataUnit*>(&other.exemplar);
  // Only clones carry directions to compare, so other exemplars pass, as does a clone without x
  // directions.
  if (!clone || !otherClone || clone->xDirections.empty()) return true;
  const Dir turned = GetExemplarTurn(other, transform) * clone->xDirections.front();
  // One direction of this clone is enough if it meets any of the other's, which lets a clone list
  // several equivalent directions.
  return std::ranges::any_of(otherClone->xDirections, [&](const Dir& x) { return AreDirsEqual(x, turned); });
}

namespace {

// Gaps inside the arc count, empty ends do not: {-1, 4, -1, 7, -1} runs from place 1 to just
// behind place 3 and gives 3. At least one index must be present, or the difference turns
// negative.
int CountBetweenPresent(const std::vector<int>& indices) {
  const auto isPresent = [](int index) { return index >= 0; };
  const auto first = std::find_if(indices.begin(), indices.end(), isPresent);
  const auto behind = std::find_if(indices.rbegin(), indices.rend(), isPresent).base();
  return static_cast<int>(behind - first);
}

}  // namespace

CircularPatternSignatureUnit::CircularPatternSignatureUnit(const CircularPatternDataUnit& pattern,
                                                           const FeatureDataUnit& exemplar)
    : PatternSignatureUnit(pattern, exemplar),
      isOpen(!pattern.IsFullCircle()),
      centre(pattern.centre),
      radius(pattern.radius),
      spacing(pattern.spacing),
      count(isOpen ? CountBetweenPresent(pattern.indices) : pattern.GetCount()),
      axis(pattern.axis),
      startDirection(exemplar.origin - pattern.centre) {}

std::vector<Vec> CircularPatternSignatureUnit::GetOpenCircularFirstAndLastGridPositions() const {
  const Vec first = radius * startDirection;
  // Four places 30 degrees apart span three gaps, so the last one is turned by 90 degrees.
  return {centre + first, centre + Rot(axis, (count - 1) * spacing) * first};
}

bool CircularPatternSignatureUnit::MatchForPatternRecognition(const PatternSignatureUnit& other) const {
  // Besides comparing the common part, this ensures equal shapes before the cast.
  if (!PatternSignatureUnit::MatchForPatternRecognition(other)) return false;
  const auto& circle = static_cast<const CircularPatternSignatureUnit&>(other);
  return isOpen == circle.isOpen && IsEqualLinear(radius, circle.radius) && IsEqualLinear(spacing, circle.spacing) &&
         count == circle.count;
}

bool CircularPatternSignatureUnit::MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const {
  const auto& circle = static_cast<const CircularPatternSignatureUnit&>(other);
  // An arc has definite ends, so both must land on the ends of another arc, in either order.
  if (isOpen) {
    return circle.isOpen && MatchAllPositions(GetOpenCircularFirstAndLastGridPositions(),
                                              circle.GetOpenCircularFirstAndLastGridPositions(), transform);
  }
  // A full circle may start at any of its places.
  const Vec moved = transform * GetClosedCircularFirstGridPosition();
  const Vec first = circle.GetClosedCircularFirstGridPosition();
  const double turn = GetTurnAboutAxis(moved - circle.centre, first - circle.centre, circle.axis);
  // Angles are multiplied by the radius to become arc lengths, which suits a linear tolerance.
  // With 6 places the pitch is 60 degrees: a start that lands 120 degrees off still falls on a
  // place, one 90 degrees off does not.
  return ArePositionsCoincident(moved, first) ||
         IsMultipleOfLinear(turn * circle.radius, 2 * std::numbers::pi / circle.count * circle.radius);
}

// After the transform the start may lie on another place of the other circle, where a clone is
// turned differently. The additional turn about the other's axis brings the two starts together,
// so that the exemplars' directions can be compared.
Rot CircularPatternSignatureUnit::GetExemplarTurn(const PatternSignatureUnit& other, const Xform& transform) const {
  const auto& circle = static_cast<const CircularPatternSignatureUnit&>(other);
  const double turn = GetTurnAboutAxis(transform.rotation * startDirection, circle.startDirection, circle.axis);
  return Rot(circle.axis, turn) * transform.rotation;
}

std::vector<Vec> LinearPatternSignatureUnit::GetLinearGridPositions() const {
  return {grid.origin, grid.GetPosition(grid.xCount - 1, 0)};
}

bool LinearPatternSignatureUnit::MatchForPatternRecognition(const PatternSignatureUnit& other) const {
  if (!PatternSignatureUnit::MatchForPatternRecognition(other)) return false;
  const auto& theirs = static_cast<const LinearPatternSignatureUnit&>(other).grid;
  // Where the line lies and which way it runs is left to MatchPositions.
  return grid.xCount == theirs.xCount && IsEqualLinear(grid.xSpacing, theirs.xSpacing);
}

bool LinearPatternSignatureUnit::MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const {
  return MatchAllPositions(GetLinearGridPositions(),
                           static_cast<const LinearPatternSignatureUnit&>(other).GetLinearGridPositions(), transform) &&
         AreDirsEqual(transform * exemplar.zAxis, other.exemplar.zAxis);
}

// The corners do not reveal what lies between them: 3 places at 10 and 5 places at 5 both span 20.
// Counts and spacings are compared in MatchForPatternRecognition.
std::vector<Vec> RectangularPatternSignatureUnit::GetRectCornerGridPositions() const {
  const int lastX = grid.xCount - 1, lastY = grid.yCount - 1;
  return {grid.origin, grid.GetPosition(lastX, 0), grid.GetPosition(0, lastY), grid.GetPosition(lastX, lastY)};
}

Vec RectangularPatternSignatureUnit::GetLowestValueGridCornerPosition() const {
  return std::ranges::min(GetRectCornerGridPositions(), [](const Vec& a, const Vec& b) {
    // Coordinates within the linear tolerance count as equal, so that rounding noise in x does not
    // override a real difference in y.
    if (!IsEqualLinear(a.x, b.x)) return a.x < b.x;
    return IsEqualLinear(a.y, b.y) ? a.z < b.z : a.y < b.y;
  });
}

bool RectangularPatternSignatureUnit::MatchForPatternRecognition(const PatternSignatureUnit& other) const {
  if (!PatternSignatureUnit::MatchForPatternRecognition(other)) return false;
  const auto& theirs = static_cast<const RectangularPatternSignatureUnit&>(other).grid;
  if (grid.xCount == theirs.xCount && grid.yCount == theirs.yCount) {
    return IsEqualLinear(grid.xSpacing, theirs.xSpacing) && IsEqualLinear(grid.ySpacing, theirs.ySpacing);
  }
  // The same grid may be described with its axes exchanged: 3 by 4 at 10 and 20 equals 4 by 3 at
  // 20 and 10.
  return grid.xCount == theirs.yCount && grid.yCount == theirs.xCount &&
         IsEqualLinear(grid.xSpacing, theirs.ySpacing) && IsEqualLinear(grid.ySpacing, theirs.xSpacing);
}

bool RectangularPatternSignatureUnit::MatchPositions(const PatternSignatureUnit& other, const Xform& transform) const {
  // Since corners match in any order, a grid turned half round or described from another corner
  // still fits.
  return MatchAllPositions(GetRectCornerGridPositions(),
                           static_cast<const RectangularPatternSignatureUnit&>(other).GetRectCornerGridPositions(),
                           transform);
}

}  // namespace VOVERAD019

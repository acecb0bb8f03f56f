#include "features/patterns/recognition/PatternIndicator.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <typeinfo>

#include "common/StringHelpers.h"
#include "features/patterns/recognition/TurnAboutAxis.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {
namespace {

constexpr int kClaimedTwice = -2;  // a place on which two features lie; it counts as missing

bool IsPresent(int index) { return index >= 0; }
bool AreEnough(const std::vector<int>& indices) { return std::ranges::count_if(indices, IsPresent) > 2; }

void Claim(int& place, int feature) { place = place == -1 ? feature : kClaimedTwice; }

bool AreSpacingsCompatible(double a, double b) {
  return IsEqualLinear(a, b) || IsMultipleOfLinear(a, b) || IsMultipleOfLinear(b, a);
}

}  // namespace

PatternIndicator::~PatternIndicator() = default;

std::vector<PatternIndicator::Occurrence> PatternIndicator::FindOccurrences(const SignatureGroup& group,
                                                                            const FeatureGroup& candidates) const {
  std::vector<Occurrence> occurrences;
  const FeatureDataUnit& first = *group.features[seed];
  for (const int member : candidates.members) {
    if (group.isUsed[member]) continue;
    const FeatureDataUnit& feature = *group.features[member];
    const auto position = GetGridPosition(feature.origin);
    if (position && (member == seed || MayJoin(first, feature, candidates.type))) {
      occurrences.push_back({member, *position});
    }
  }
  return occurrences;
}

CircularPatternIndicator::CircularPatternIndicator(int seed, const Vec& first, const Vec& centre, const Dir& axis,
                                                   double spacing)
    : PatternIndicator(seed),
      first_(first),
      centre_(centre),
      axis_(axis),
      spacing_(spacing),
      radius_((first - centre).Length()) {
  const double turn = 2 * std::numbers::pi;
  // The spacing is that of two neighbours: what it is off adds up on the way round.
  count_ = static_cast<int>(std::lround(turn / spacing));
  isFullCircle_ = count_ > 0 && IsZeroLinear((turn / count_ - spacing) * radius_);
  if (isFullCircle_) {
    spacing_ = turn / count_;
  } else {
    IsWholeNumberOfSteps(turn, &count_);
    ++count_;
  }
}

// By the lengths of the arcs: positions tell an angle the less exactly, the closer they are and the farther away the
// body is.
bool CircularPatternIndicator::IsWholeNumberOfSteps(double turn, int* steps) const {
  return IsMultipleOfLinear(turn * radius_, spacing_ * radius_, steps);
}

std::optional<PatternIndicator::Merge> CircularPatternIndicator::IsMergeableWith(const PatternIndicator& other) const {
  if (typeid(*this) != typeid(other)) return std::nullopt;
  const auto& circle = static_cast<const CircularPatternIndicator&>(other);
  if (isFullCircle_ != circle.isFullCircle_ || !IsEqualLinear(radius_, circle.radius_) ||
      !ArePositionsCoincident(centre_, circle.centre_)) {
    return std::nullopt;
  }
  if (!IsWholeNumberOfSteps(circle.spacing_) && !circle.IsWholeNumberOfSteps(spacing_)) return std::nullopt;
  const bool isOtherFiner = circle.count_ > count_;
  if (!(isOtherFiner ? circle.GetGridPosition(first_) : GetGridPosition(circle.first_))) return std::nullopt;
  return Merge{isOtherFiner};
}

std::optional<GridPosition> CircularPatternIndicator::GetGridPosition(const Vec& point) const {
  if (!IsEqualLinear((point - centre_).Length(), radius_)) return std::nullopt;
  if (ArePositionsCoincident(point, first_)) return GridPosition{};
  // Places behind the first one are counted from the end.
  const double turn = GetTurnAboutAxis(first_ - centre_, point - centre_, axis_);
  int steps = 0;
  if (IsWholeNumberOfSteps(turn, &steps)) return GridPosition{steps % count_};
  if (IsWholeNumberOfSteps(2 * std::numbers::pi - turn, &steps)) return GridPosition{count_ - steps};
  return std::nullopt;
}

bool CircularPatternIndicator::IsOrientationConsistent(const FeatureDataUnit& from, const FeatureDataUnit& to) const {
  double angle = GetTurnAboutAxis(from.origin - centre_, to.origin - centre_, axis_);
  int steps = 0;
  if (isFullCircle_ && IsWholeNumberOfSteps(angle, &steps)) angle = steps * spacing_;  // directions are exact
  const Rot turn(axis_, angle);
  return from.ConfirmOrientation(Xform(turn, to.origin - turn * from.origin), to);
}

// An arc begins behind its gap, the only step between neighbours that does not fit.
int CircularPatternIndicator::FindCircularStartPosition(const SignatureGroup& group,
                                                        const std::vector<int>& features) const {
  if (isFullCircle_) return 0;
  std::vector<int> places;
  for (int place = 0; place < count_; ++place) {
    if (IsPresent(features[place])) places.push_back(place);
  }
  for (std::size_t i = 0; i < places.size(); ++i) {
    const int next = places[(i + 1) % places.size()];
    const Vec from = group.features[features[places[i]]]->origin - centre_;
    const Vec to = group.features[features[next]]->origin - centre_;
    if (!IsWholeNumberOfSteps(GetTurnAboutAxis(from, to, axis_))) return next;
  }
  return places.front();
}

std::unique_ptr<PatternDataUnit> CircularPatternIndicator::CreatePatternDataUnit(const SignatureGroup& group,
                                                                                 const FeatureGroup& candidates) const {
  const std::vector<Occurrence> occurrences = FindOccurrences(group, candidates);
  if (IsTooSparse(count_, occurrences.size())) return nullptr;
  std::vector<int> features(count_, -1);
  for (const auto& [feature, position] : occurrences) Claim(features[position.x], feature);
  std::ranges::replace(features, kClaimedTwice, -1);
  if (!AreEnough(features)) return nullptr;
  const FeatureDataUnit& first = *group.features[*std::ranges::find_if(features, IsPresent)];
  const bool isRadial = AreDirsPerpendicular(first.zAxis, axis_);
  std::ranges::rotate(features, features.begin() + FindCircularStartPosition(group, features));
  return std::make_unique<CircularPatternDataUnit>(
      isRadial ? QOR::PatternShapeCircularRadial : QOR::PatternShapeCircular, std::move(features), axis_, spacing_,
      centre_, radius_, isFullCircle_ ? QOR::CircularPatternSpacingTypeFullCircle : QOR::CircularPatternSpacingTypeArc);
}

CircularThreeOccWithCenterPatternIndicator::CircularThreeOccWithCenterPatternIndicator(int seed, const Vec& first,
                                                                                       const Vec& centre,
                                                                                       const Dir& axis)
    : CircularPatternIndicator(seed, first, centre, axis, 2 * std::numbers::pi / 3) {}

bool CircularThreeOccWithCenterPatternIndicator::MayJoin(const FeatureDataUnit& first, const FeatureDataUnit& feature,
                                                         PatternGroupType type) const {
  return (feature.type == QOR::FindGeometricFeatureTypeHole && type != PatternGroupType::General) ||
         IsOrientationConsistent(first, feature);
}

std::optional<PatternIndicator::Merge> RectangularPatternIndicator::IsMergeableWith(
    const PatternIndicator& other) const {
  const auto* const grid = dynamic_cast<const RectangularPatternIndicator*>(&other);
  if (!grid) return std::nullopt;
  const double spacing = IsLinear() ? xSpacing : std::min(xSpacing, ySpacing);
  const bool areAlike =
      AreSpacingsCompatible(xSpacing, grid->xSpacing) && AreSpacingsCompatible(ySpacing, grid->ySpacing) &&
      RunAlike(xDirection, grid->xDirection, spacing) && RunAlike(yDirection, grid->yDirection, spacing);
  const bool areCrosswise =
      !areAlike && AreSpacingsCompatible(xSpacing, grid->ySpacing) && AreSpacingsCompatible(ySpacing, grid->xSpacing) &&
      RunAlike(yDirection, grid->xDirection, spacing) && RunAlike(xDirection, grid->yDirection, spacing);
  if (!areAlike && !areCrosswise) return std::nullopt;
  const double theirX = areAlike ? grid->xSpacing : grid->ySpacing;
  const double theirY = areAlike ? grid->ySpacing : grid->xSpacing;
  const bool isOtherFiner = IsLessLinear(theirX, xSpacing) || IsLessLinear(theirY, ySpacing);
  if (isOtherFiner && (IsLessLinear(xSpacing, theirX) || IsLessLinear(ySpacing, theirY))) return std::nullopt;
  if (!(isOtherFiner ? grid->GetGridPosition(origin) : GetGridPosition(grid->origin))) return std::nullopt;
  return Merge{isOtherFiner};
}

std::optional<GridPosition> RectangularPatternIndicator::GetGridPosition(const Vec& point) const {
  const Vec offset = point - origin;
  const auto countSteps = [&offset](const Dir& direction, double spacing) -> std::optional<int> {
    const double distance = DotProduct(offset, direction);
    int steps = 0;
    if (!IsMultipleOfLinear(std::abs(distance), spacing, &steps)) return std::nullopt;
    return distance < 0 ? -steps : steps;
  };
  const auto x = countSteps(xDirection, xSpacing);
  if (!x) return std::nullopt;
  const auto y = IsLinear() ? std::optional(0) : countSteps(yDirection, ySpacing);
  if (!y || !ArePositionsCoincident(offset, *x * xSpacing * xDirection + *y * ySpacing * yDirection)) {
    return std::nullopt;
  }
  return GridPosition{*x, *y};
}

bool RectangularPatternIndicator::IsOrientationConsistent(const FeatureDataUnit& from,
                                                          const FeatureDataUnit& to) const {
  return from.ConfirmOrientation(Xform(Rot(), to.origin - from.origin), to);
}

std::unique_ptr<PatternDataUnit> RectangularPatternIndicator::CreatePatternDataUnit(
    const SignatureGroup& group, const FeatureGroup& candidates) const {
  const std::vector<Occurrence> occurrences = FindOccurrences(group, candidates);
  if (occurrences.empty()) return nullptr;
  const auto [minX, maxX] = std::ranges::minmax(occurrences, {}, [](const Occurrence& o) { return o.position.x; });
  const auto [minY, maxY] = std::ranges::minmax(occurrences, {}, [](const Occurrence& o) { return o.position.y; });
  const double columns = 1.0 + maxX.position.x - minX.position.x, rows = 1.0 + maxY.position.y - minY.position.y;
  if (IsTooSparse(columns * rows, occurrences.size())) return nullptr;

  RectangularPatternDataUnit::Grid grid{
      static_cast<int>(columns), static_cast<int>(rows), xDirection, yDirection, xSpacing, ySpacing, origin};
  grid.origin = grid.GetPosition(minX.position.x, minY.position.y);
  std::vector<int> features(grid.xCount * grid.yCount, -1);
  for (const auto& [feature, position] : occurrences) {
    Claim(features[(position.y - minY.position.y) * grid.xCount + position.x - minX.position.x], feature);
  }
  std::ranges::replace(features, kClaimedTwice, -1);
  if (!AreEnough(features)) return nullptr;
  return MakeRectangularPattern(std::move(features), grid);
}

std::unique_ptr<RectangularPatternDataUnit> MakeRectangularPattern(std::vector<int> indices,
                                                                   RectangularPatternDataUnit::Grid grid) {
  if (grid.xCount == 1) {
    std::swap(grid.xCount, grid.yCount);
    grid.xDirection = grid.yDirection;
    grid.xSpacing = grid.ySpacing;
  }
  const bool isRow = grid.yCount == 1;
  if (isRow) {
    grid.yDirection = grid.xDirection;
    grid.ySpacing = 0;
  }
  return std::make_unique<RectangularPatternDataUnit>(isRow ? QOR::PatternShapeLinear : QOR::PatternShapeRectangular,
                                                      std::move(indices), grid);
}

std::string CircularPatternIndicator::Describe(const char* type, const char* origin) const {
  std::string text;
  return FormatString(text,
                      "Indicator Type: %s\n%s: [%g, %g, %g]\nCircle Direction: [%g, %g, %g]\nAngular Spacing: %g\n",
                      type, origin, centre_.x, centre_.y, centre_.z, axis_.x(), axis_.y(), axis_.z(), spacing_);
}

std::string RectangularPatternIndicator::ToString() const {
  std::string text;
  return FormatString(text,
                      "Indicator Type: Rectangular\nOrigin: [%g, %g, %g]\nX Direction: [%g, %g, %g], X Spacing: %g\n"
                      "Y Direction: [%g, %g, %g], Y Spacing: %g\n",
                      origin.x, origin.y, origin.z, xDirection.x(), xDirection.y(), xDirection.z(), xSpacing,
                      yDirection.x(), yDirection.y(), yDirection.z(), ySpacing);
}

}  // namespace VOVERAD019

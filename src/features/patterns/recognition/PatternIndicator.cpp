/*
 * Tests a guessed circle, row or grid against the features of a group, betters it by least squares
 * and turns it into a pattern. Merging, fitting and gathering all rest on GetGridPosition, which
 * names the place of a point, or none. Fit walks outwards from the seed and hands a growing list
 * of places to FitTo, which corrects the directions, spacings or centre used for later points.
 * CreatePatternDataUnit lays the unused features on the grid out as indices, with -1 for a gap,
 * and gives null where they are too few or too thinly spread.
 */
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

// A way of 0 is a multiple as well, and its sign does not matter: 30 and -30 both fit a step of
// 10. Nothing fits a step of 0, such as the y spacing of a row.
bool IsMultipleInPattern(double way, double step) {
  return step > 0 && std::abs(way - std::round(way / step) * step) <= kPatternTolerance;
}

namespace {

constexpr int kClaimedTwice = -2;  // a place on which two features lie; it counts as missing

bool IsPresent(int index) { return index >= 0; }
bool AreEnough(const std::vector<int>& indices) { return std::ranges::count_if(indices, IsPresent) > 2; }

// The mark differs from -1 so that a third feature does not take the place for an empty one:
// claims by 4, 7 and 9 leave 4, then -2, then -2.
void Claim(int& place, int feature) { place = place == -1 ? feature : kClaimedTwice; }

// There are no patterns of more than so many places.
int CountNearest(double way, double step) {
  // The bound comes before the cast, because casting a double beyond the range of int is
  // undefined.
  constexpr double kMost = 1e9;
  return static_cast<int>(std::clamp(std::round(way / step), -kMost, kMost));
}

// The first of two vectors x and y for which i x + j y come as near as can be to some others, told by the sums over i
// i, i j, j j, and i and j times the others. Where all lie in one line, as little as need be.
template <class Value>
Value SolveFirst(double ii, double ij, double jj, const Value& i, const Value& j) {
  // Cramer's rule for the two equations of least squares. The second number comes from the same
  // function with i and j exchanged.
  const double determinant = ii * jj - ij * ij;
  // In one line the determinant is 0 but for rounding, so it is measured against ii * jj. The need
  // is then shared out: ii = ij = jj = 5 with i = j = 10 gives 1 and 1. In a row jj is 0, which
  // leaves i / ii.
  return determinant > 1e-12 * ii * jj ? (i * jj - j * ij) / determinant : i / (ii + jj);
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
    // Orientation is compared with the seed's, not with that of the neighbour before, so that
    // small turns do not add up.
    if (position && (member == seed || MayJoin(first, feature, candidates.type))) {
      occurrences.push_back({member, *position});
    }
  }
  return occurrences;
}

void PatternIndicator::Fit(const SignatureGroup& group, const FeatureGroup& candidates) {
  constexpr double kGrowth = 1.25;  // so far beyond them the known places lead to the next ones
  std::vector<std::pair<double, int>> members;
  for (const int member : candidates.members) {
    const double distance = (group.features[member]->origin - group.features[seed]->origin).Length();
    if (!group.isUsed[member] && !IsZeroLinear(distance)) members.push_back({distance, member});
  }
  std::ranges::sort(members);
  std::vector<Place> places;
  std::size_t known = 1;  // one alone tells less than the guess
  double reach = 0, last = 0;
  for (const auto& [distance, member] : members) {
    // With features at 10, 20, 30 and 40 from the seed, the guess places the first two. At 30 they
    // are fitted and reach becomes 20; 40 is beyond 1.25 * 20, so the first three are fitted
    // before it is placed.
    if (places.size() > known && distance > kGrowth * reach) {
      FitTo(places);
      known = places.size();
      reach = last;
    }
    const Vec& point = group.features[member]->origin;
    const auto position = GetGridPosition(point);
    if (!position) continue;
    // The position stays as counted here. Later fits move the grid under it but do not count
    // again.
    places.push_back({point, *position});
    last = distance;
  }
  if (places.size() > known) FitTo(places);
}

CircularPatternIndicator::CircularPatternIndicator(int seed, const Vec& first, const Vec& centre, const Dir& axis,
                                                   double spacing)
    : PatternIndicator(seed),
      first_(first),
      centre_(centre),
      axis_(axis),
      spacing_(spacing),
      radius_((first - centre).Length()),
      reach_(spacing) {
  const double turn = 2 * std::numbers::pi;
  // A circle is full if a whole number of steps closes it. The spacing then becomes the exact
  // share: 5 steps of nearly 72 degrees are set to 72.
  count_ = CountNearest(turn, spacing);
  isFullCircle_ = std::abs(turn / count_ - spacing) <= GetAngularToleranceOver(spacing * radius_);
  if (isFullCircle_) {
    spacing_ = turn / count_;
  } else {
    // With 50 degrees, 360 / 50 = 7.2 gives 7 whole steps and so 8 places, from 0 to 350 degrees.
    count_ = static_cast<int>(std::min(turn / spacing, 1e9)) + 1;
  }
}

// By the lengths of the arcs: positions tell an angle the less exactly, the closer they are and the farther away the
// body is.
std::optional<int> CircularPatternIndicator::CountSteps(double turn) const {
  const int steps = CountNearest(turn, spacing_);
  const bool isWhole = std::abs(turn - steps * spacing_) * radius_ <= kPatternTolerance;
  return isWhole ? std::optional(steps) : std::nullopt;
}

// Places close together tell the circle badly.
double CircularPatternIndicator::GetCentreTolerance() const {
  // The bulge of an arc is what fixes its centre. Places half way round give half the tolerance, a
  // quarter turn gives all of it, and 10 degrees about 66 times as much.
  return kPatternTolerance / (1 - std::cos(std::min(reach_, std::numbers::pi)));
}

std::optional<PatternIndicator::Merge> CircularPatternIndicator::IsMergeableWith(const PatternIndicator& other) const {
  // The exact type is asked for, so that three features about a round face do not merge with an
  // ordinary circle.
  if (typeid(*this) != typeid(other)) return std::nullopt;
  const auto& circle = static_cast<const CircularPatternIndicator&>(other);
  const double tolerance = GetCentreTolerance() + circle.GetCentreTolerance();
  if (isFullCircle_ != circle.isFullCircle_ || std::abs(radius_ - circle.radius_) > tolerance ||
      (centre_ - circle.centre_).Length() > tolerance) {
    return std::nullopt;
  }
  const auto [fine, coarse] = std::minmax(spacing_, circle.spacing_);
  // The finer circle must hold the places of the coarser: 60 degrees is a multiple of 30, but not
  // of 40.
  const double off = std::abs(coarse - CountNearest(coarse, fine) * fine);
  if (off > GetAngularToleranceOver(fine * radius_)) return std::nullopt;
  const bool isOtherFiner = circle.count_ > count_;
  // Equal spacings are not enough, as one circle may be turned by part of a step. The first place
  // of the coarser has to lie on the finer; at equal counts this one stays.
  if (!(isOtherFiner ? circle.GetGridPosition(first_) : GetGridPosition(circle.first_))) return std::nullopt;
  return Merge{isOtherFiner};
}

std::optional<GridPosition> CircularPatternIndicator::GetGridPosition(const Vec& point) const {
  if (std::abs((point - centre_).Length() - radius_) > kPatternTolerance) return std::nullopt;
  // Asked before any counting, since a point a hair behind the first place of an arc would be 0
  // steps back and get count_ - 0, one past the last place.
  if ((point - first_).Length() <= kPatternTolerance) return GridPosition{};
  // Places behind the first one are counted from the end.
  const double turn = GetTurnAboutAxis(first_ - centre_, point - centre_, axis_);
  // The remainder matters on a full circle: six places and a turn just short of 360 degrees give 6
  // steps, which is place 0 again.
  if (const auto steps = CountSteps(turn)) return GridPosition{*steps % count_};
  if (const auto steps = CountSteps(2 * std::numbers::pi - turn)) return GridPosition{count_ - *steps};
  return std::nullopt;
}

void CircularPatternIndicator::FitTo(const std::vector<Place>& places) {
  // The circle that comes nearest to all, from the present one.
  const Dir out(first_ - centre_), across = GetNormalDir(axis_, out);
  struct {
    double x = 0, y = 0, off = 0, xx = 0, xy = 0, yy = 0, xOff = 0, yOff = 0;
  } sum;
  const auto add = [&](const Vec& point) {
    // Moving the centre by (x, y) changes the distance to a point by its share along both
    // directions. The share along out is taken less 1, so it is 0 for the seed and stays small on
    // a short arc, where the cosines hardly differ.
    const Vec offset = point - centre_;
    const double length = offset.Length(), off = length - radius_;
    const double x = DotProduct(offset, out) / length - 1, y = DotProduct(offset, across) / length;
    sum.x += x, sum.y += y, sum.off += off, sum.xx += x * x, sum.xy += x * y, sum.yy += y * y;
    sum.xOff += x * off, sum.yOff += y * off;
  };
  add(first_);
  for (const Place& place : places) add(place.point);
  // The seed counts as a place here. Taking the means out of the sums frees the two equations from
  // the change in radius, which is found afterwards.
  const double count = 1.0 + places.size();
  const double xx = sum.xx - sum.x * sum.x / count, xy = sum.xy - sum.x * sum.y / count;
  const double yy = sum.yy - sum.y * sum.y / count;
  const double xOff = sum.xOff - sum.x * sum.off / count, yOff = sum.yOff - sum.y * sum.off / count;
  const double x = SolveFirst(xx, xy, yy, xOff, yOff), y = SolveFirst(yy, xy, xx, yOff, xOff);
  centre_ += x * out + y * across;
  // The mean of what remains gives the radius; the last x makes up for the 1 taken from each
  // share. If the seed is 0.01 too far out and its opposite 0.01 too near, the centre moves by
  // 0.01 and the radius stays.
  radius_ += (sum.off - x * sum.x - y * sum.y) / count - x;

  double steps = 0, turns = 0;  // by how many steps each place is away
  for (const Place& place : places) {
    const double turn = GetTurnAboutAxis(first_ - centre_, place.point - centre_, axis_);
    const double back = 2 * std::numbers::pi - turn;
    const int ahead = place.position.x, behind = count_ - ahead;
    // On an arc of 8 places at 50 degrees, place 7 may lie at 350 degrees, 7 steps ahead, or at
    // 310, one step back. The angle decides.
    const bool isAhead = std::abs(turn - ahead * spacing_) <= std::abs(back - behind * spacing_);
    const double own = isAhead ? ahead : behind;
    steps += own * own;
    turns += own * (isAhead ? turn : back);
    reach_ = std::max(reach_, std::min(turn, back));
  }
  // Least squares through the seed, so that far places weigh more: steps 1 and 2 at 30.1 and 60.1
  // degrees give (30.1 + 120.2) / 5 = 30.06. On a full circle the count has already settled the
  // spacing.
  if (!isFullCircle_) spacing_ = turns / steps;
}

bool CircularPatternIndicator::IsOrientationConsistent(const FeatureDataUnit& from, const FeatureDataUnit& to) const {
  double angle = GetTurnAboutAxis(from.origin - centre_, to.origin - centre_, axis_);
  if (const auto steps = CountSteps(angle)) angle = *steps * spacing_;  // directions are exact
  const Rot turn(axis_, angle);
  // The shift brings one origin exactly onto the other, so that only the orientations are left to
  // differ.
  return from.ConfirmOrientation(Xform(turn, to.origin - turn * from.origin), to,
                                 GetAngularToleranceOver((to.origin - from.origin).Length()));
}

// An arc begins behind its gap, the only step between neighbours that does not fit.
int CircularPatternIndicator::FindCircularStartPosition(const SignatureGroup& group,
                                                        const std::vector<int>& features) const {
  if (isFullCircle_) return 0;
  std::vector<int> places;
  for (int place = 0; place < count_; ++place) {
    if (IsPresent(features[place])) places.push_back(place);
  }
  // The last place is followed by the first. With a step of 50 degrees and features at 0, 50, 100
  // and 310, the turn from 100 to 310 is 4.2 steps, so the arc begins at 310. Gaps of whole steps
  // within the arc do not count. There must be at least one feature.
  for (std::size_t i = 0; i < places.size(); ++i) {
    const int next = places[(i + 1) % places.size()];
    const Vec from = group.features[features[places[i]]]->origin - centre_;
    const Vec to = group.features[features[next]]->origin - centre_;
    if (!CountSteps(GetTurnAboutAxis(from, to, axis_))) return next;
  }
  return places.front();
}

std::unique_ptr<PatternDataUnit> CircularPatternIndicator::CreatePatternDataUnit(const SignatureGroup& group,
                                                                                 const FeatureGroup& candidates) const {
  const std::vector<Occurrence> occurrences = FindOccurrences(group, candidates);
  // Checked before the list is made, as a tiny spacing can give up to about 1e9 places.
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

// A third of a turn always makes a full circle of three places, so fitting leaves the spacing
// alone.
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
  const auto areCompatible = [](double a, double b) {
    // Two rows have y spacings of 0, which pass only by being equal. A row and a grid still do not
    // merge, because a row's two directions are equal and a grid's lie crosswise.
    return a == b || IsMultipleInPattern(a, b) || IsMultipleInPattern(b, a);
  };
  const bool areAlike = areCompatible(xSpacing, grid->xSpacing) && areCompatible(ySpacing, grid->ySpacing) &&
                        RunAlike(xDirection, grid->xDirection, spacing) &&
                        RunAlike(yDirection, grid->yDirection, spacing);
  const bool areCrosswise =
      !areAlike && areCompatible(xSpacing, grid->ySpacing) && areCompatible(ySpacing, grid->xSpacing) &&
      RunAlike(yDirection, grid->xDirection, spacing) && RunAlike(xDirection, grid->yDirection, spacing);
  if (!areAlike && !areCrosswise) return std::nullopt;
  const double theirX = areAlike ? grid->xSpacing : grid->ySpacing;
  const double theirY = areAlike ? grid->ySpacing : grid->xSpacing;
  const auto isFiner = [](double a, double b) { return a < b - kPatternTolerance; };
  const bool isOtherFiner = isFiner(theirX, xSpacing) || isFiner(theirY, ySpacing);
  // Each would have places that the other lacks: 20 by 20 against 10 by 40 is finer one way and
  // coarser the other.
  if (isOtherFiner && (isFiner(xSpacing, theirX) || isFiner(ySpacing, theirY))) return std::nullopt;
  if (!(isOtherFiner ? grid->GetGridPosition(origin) : GetGridPosition(grid->origin))) return std::nullopt;
  return Merge{isOtherFiner};
}

std::optional<GridPosition> RectangularPatternIndicator::GetGridPosition(const Vec& point) const {
  const Vec offset = point - origin;
  // Rounding always finds some place, even for a point off the plane; the distance to it, measured
  // in space, then decides. With steps of 10 and 20, an offset of 30 and -20 is place (3, -1).
  const int x = CountNearest(DotProduct(offset, xDirection), xSpacing);
  const int y = IsLinear() ? 0 : CountNearest(DotProduct(offset, yDirection), ySpacing);
  const Vec place = x * xSpacing * xDirection + y * ySpacing * yDirection;
  return (offset - place).Length() <= kPatternTolerance ? std::optional(GridPosition{x, y}) : std::nullopt;
}

void RectangularPatternIndicator::FitTo(const std::vector<Place>& places) {
  double xx = 0, xy = 0, yy = 0;
  Vec xOff = Vec::Origin(), yOff = Vec::Origin();
  for (const auto& [point, position] : places) {
    const double x = position.x, y = position.y;
    // What each place is off, as a vector, corrects the two steps; the origin stays. In a row of
    // step 10 with features at 10.01 and 20.02, this adds (0.01 + 2 * 0.02) / 5 = 0.01.
    const Vec off = point - origin - (x * xSpacing * xDirection + y * ySpacing * yDirection);
    xx += x * x, xy += x * y, yy += y * y;
    xOff += x * off, yOff += y * off;
  }
  const Vec xStep = xSpacing * xDirection + SolveFirst(xx, xy, yy, xOff, yOff);
  xDirection = Dir(xStep);
  xSpacing = xStep.Length();
  if (IsLinear()) {
    yDirection = xDirection;
    return;
  }
  const Vec yStep = ySpacing * yDirection + SolveFirst(yy, xy, xx, yOff, xOff);
  // Made square to x again, since GetGridPosition counts by projecting on each direction by
  // itself.
  yDirection = Dir(yStep - DotProduct(yStep, xDirection) * xDirection);
  ySpacing = yStep.Length();
}

bool RectangularPatternIndicator::IsOrientationConsistent(const FeatureDataUnit& from,
                                                          const FeatureDataUnit& to) const {
  return from.ConfirmOrientation(Xform(Rot(), to.origin - from.origin), to, AngularTolerance);
}

std::unique_ptr<PatternDataUnit> RectangularPatternIndicator::CreatePatternDataUnit(
    const SignatureGroup& group, const FeatureGroup& candidates) const {
  const std::vector<Occurrence> occurrences = FindOccurrences(group, candidates);
  if (occurrences.empty()) return nullptr;
  const auto [minX, maxX] = std::ranges::minmax(occurrences, {}, [](const Occurrence& o) { return o.position.x; });
  const auto [minY, maxY] = std::ranges::minmax(occurrences, {}, [](const Occurrence& o) { return o.position.y; });
  // Counted as double, because positions reach 1e9 on both sides and their difference could
  // overflow an int. The test for sparseness then comes before the casts and the product.
  const double columns = 1.0 + maxX.position.x - minX.position.x, rows = 1.0 + maxY.position.y - minY.position.y;
  if (IsTooSparse(columns * rows, occurrences.size())) return nullptr;

  RectangularPatternDataUnit::Grid grid{
      static_cast<int>(columns), static_cast<int>(rows), xDirection, yDirection, xSpacing, ySpacing, origin};
  grid.origin = grid.GetPosition(minX.position.x, minY.position.y);
  std::vector<int> features(grid.xCount * grid.yCount, -1);
  for (const auto& [feature, position] : occurrences) {
    // Row by row from the lowest corner, as positions may be negative. With x from -1 to 2 and y
    // from 0, a feature at (0, 1) gets index 1 * 4 + 1 = 5.
    Claim(features[(position.y - minY.position.y) * grid.xCount + position.x - minX.position.x], feature);
  }
  std::ranges::replace(features, kClaimedTwice, -1);
  if (!AreEnough(features)) return nullptr;
  return MakeRectangularPattern(std::move(features), grid);
}

std::unique_ptr<RectangularPatternDataUnit> MakeRectangularPattern(std::vector<int> indices,
                                                                   RectangularPatternDataUnit::Grid grid) {
  // A single column is turned into a row. The indices can stay, as with one column or one row they
  // run in the same order.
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

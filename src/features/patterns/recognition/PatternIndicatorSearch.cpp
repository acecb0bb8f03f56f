/*
 * Proposes circles, rows and grids for a group of features from what lies around each of them. For
 * each unused member, Neighbours collects the others by distance, and the Find functions read a
 * shape from two of them and check that their orientations agree with it. IndicatorList then fits
 * what is new and drops or replaces what tells of a known pattern. When only rows are asked for,
 * those found are sorted into parallel sets afterwards, and a set of several may be joined into a
 * grid, which marks its rows as consumed.
 */
#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "features/patterns/recognition/FeaturePatternFinder.h"
#include "features/patterns/recognition/TurnAboutAxis.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

using Indicators = std::vector<std::unique_ptr<PatternIndicator>>;

// The features around one, at its eight smallest distances.
struct IsNearer {
  // Distances within the tolerance are one key, so that features equally far from the seed but for
  // small errors share an entry.
  bool operator()(double a, double b) const { return a < b - kPatternTolerance; }
};
using Neighbourhood = std::map<double, std::vector<int>, IsNearer>;

// The unused members of a group in their order along its longest side, so that neighbours are found near by.
class Neighbours {
 public:
  Neighbours(const SignatureGroup& group, const FeatureGroup& candidates) : group_(group) {
    std::ranges::copy_if(candidates.members, std::back_inserter(members_),
                         [&](int member) { return !group.isUsed[member]; });
    double longest = -1;
    // A length of -1 to begin with lets the first axis win even when all features lie at one
    // point. The sorting below needs an axis.
    for (const Dir& axis : {GetXAxisDir(), GetYAxisDir(), GetZAxisDir()}) {
      const auto along = [&](int member) { return DotProduct(group.features[member]->origin, axis); };
      if (members_.empty()) return;
      const auto [low, high] = std::ranges::minmax_element(members_, {}, along);
      const double length = along(*high) - along(*low);
      if (length <= longest) continue;
      longest = length;
      axis_ = axis;
    }
    for (int i = 0; i < static_cast<int>(members_.size()); ++i) sorted_.push_back({PlaceOf(members_[i]), i});
    std::ranges::sort(sorted_);
    ranks_.resize(members_.size());
    // The inverse of sorted_: members at 30, 10 and 20 along the axis get the ranks 2, 0 and 1.
    // Both hold positions in members_, not in the group.
    for (int rank = 0; rank < static_cast<int>(sorted_.size()); ++rank) ranks_[sorted_[rank].second] = rank;
  }

  const std::vector<int>& GetMembers() const { return members_; }

  Neighbourhood Find(int position) const {
    const Vec& origin = group_.features[members_[position]]->origin;
    Neighbourhood found;
    const auto see = [&](int rank) {
      const auto& [place, other] = sorted_[rank];
      const bool isFull = found.size() == kMost;
      // No feature is nearer than its way along the axis. Once there are eight distances and that
      // way alone exceeds the largest, all further ones on this side do too, and the walk ends.
      if (isFull && std::abs(place - sorted_[ranks_[position]].first) > found.rbegin()->first) return false;
      const double distance = (group_.features[members_[other]]->origin - origin).Length();
      // A feature at the seed's own place gives no direction, and Dir is later made from these
      // offsets.
      if (IsZeroLinear(distance)) return true;
      if (const auto known = found.find(distance); known != found.end()) {
        known->second.push_back(other);
      } else if (!isFull || distance < found.rbegin()->first) {
        if (isFull) found.erase(std::prev(found.end()));
        found[distance] = {other};
      }
      return true;
    };
    int rank = ranks_[position] + 1;
    while (rank < static_cast<int>(sorted_.size()) && see(rank)) ++rank;
    rank = ranks_[position] - 1;
    while (rank >= 0 && see(rank)) --rank;
    // Until here the lists hold positions in members_, in the order of the walk. Sorting makes
    // them independent of it, and only then are they turned into places in the group.
    for (auto& [distance, features] : found) {
      std::ranges::sort(features);
      for (int& feature : features) feature = members_[feature];
    }
    return found;
  }

 private:
  static constexpr std::size_t kMost = 8;

  double PlaceOf(int member) const { return DotProduct(group_.features[member]->origin, axis_); }

  const SignatureGroup& group_;
  Dir axis_;
  std::vector<int> members_;                    // in the group's order
  std::vector<std::pair<double, int>> sorted_;  // each with its position there
  std::vector<int> ranks_;
};

// One feature with its neighbourhood, where a pattern may begin.
struct Seed {
  const SignatureGroup& group;
  const FeatureGroup& candidates;
  int feature;
  // Held by reference, as are the group and the candidates; they have to outlive the seed.
  const Neighbourhood& neighbours;

  const FeatureDataUnit& Get(int other) const { return *group.features[other]; }
  const Vec& GetOrigin() const { return Get(feature).origin; }
  Vec GetOffset(int other) const { return Get(other).origin - GetOrigin(); }
  bool AreCollinear(int a, int b) const {
    const Vec u = GetOffset(a), w = GetOffset(b);
    // The shorter offset sets the tolerance, because errors in position turn it the most.
    return RunAlike(Dir(u), Dir(w), std::min(u.Length(), w.Length()));
  }
  bool IsConsistent(const PatternIndicator& indicator, int a, int b) const {
    return indicator.IsOrientationConsistent(Get(feature), Get(a)) &&
           indicator.IsOrientationConsistent(Get(feature), Get(b));
  }
};

// The indicators of one group. Only what begins another pattern is followed through it.
class IndicatorList {
 public:
  IndicatorList(const SignatureGroup& group, const FeatureGroup& candidates) : group_(group), candidates_(candidates) {}

  bool Add(std::unique_ptr<PatternIndicator> indicator) {
    // A guess already covered by a known indicator that is at least as fine is dropped before the
    // work of fitting. A finer one goes on.
    for (const auto& known : list) {
      const auto merge = known->IsMergeableWith(*indicator);
      if (merge && !merge->isOtherBetter) return false;
      if (merge) break;
    }
    indicator->Fit(group_, candidates_);
    // Asked again because fitting has moved the indicator, and it may now agree with one it did
    // not match before. A finer one takes the place of the known one, and the answer is still
    // false: true means a new entry.
    for (std::unique_ptr<PatternIndicator>& known : list) {
      const auto merge = known->IsMergeableWith(*indicator);
      if (!merge) continue;
      if (merge->isOtherBetter) known = std::move(indicator);
      return false;
    }
    list.push_back(std::move(indicator));
    return true;
  }

  Indicators list;

 private:
  const SignatureGroup& group_;
  const FeatureGroup& candidates_;
};

// The circle through the seed and two others, equally far from it, which see each other under an angle there.
struct Circle {
  Vec centre;
  Dir axis;
  double distance = 0;  // of the others from the seed
  double angle = 0;

  // Compared as a length at the distance of the others, like positions, not as a bare angle.
  bool HasAngle(double other) const { return std::abs(angle - other) * distance <= kPatternTolerance; }
};

// What the features have in common tells the axis better than their positions, which may be close together.
Dir FindAxis(const Seed& seed, int a, const Dir& byPositions) {
  const Dir &own = seed.Get(seed.feature).zAxis, &other = seed.Get(a).zAxis;
  Dir axis = byPositions;
  if (seed.candidates.type == PatternGroupType::Coplanar) axis = own;
  // Axes that point outwards in a ring have its axis as their cross product. Parallel ones have
  // none, so there the positions decide.
  if (seed.candidates.type == PatternGroupType::Ring && !AreDirsParallel(own, other))
    axis = Dir(CrossProduct(own, other));
  // Turned to the side given by the positions, so that the angle from the second offset to the
  // first is less than half a turn.
  return DotProduct(axis, byPositions) < 0 ? -axis : axis;
}

std::optional<Circle> FindCircle(const Seed& seed, int a, int b) {
  const Vec u = seed.GetOffset(a), w = seed.GetOffset(b);
  // Three in one line have no circle: the radius below would be endless and the cross product no
  // direction.
  if (seed.AreCollinear(a, b)) return std::nullopt;
  Circle circle;
  circle.axis = FindAxis(seed, a, Dir(CrossProduct(w, u)));
  circle.distance = u.Length();
  circle.angle = GetTurnAboutAxis(w, u, circle.axis);
  // Both offsets are chords of equal length, so the centre lies on the line that halves their
  // angle, and half a chord is radius * cos(angle / 2). At the corner of a square of side 10 this
  // gives 10 / (2 * 0.7071) = 7.07.
  const double radius = circle.distance / (2 * std::cos(circle.angle / 2));
  circle.centre = seed.GetOrigin() + radius * Dir(u + w);
  return circle;
}

void FindCircularPatternIndicators(const Seed& seed, IndicatorList& indicators) {
  if (seed.neighbours.empty()) return;
  const std::vector<int>& nearest = seed.neighbours.begin()->second;
  // On a circle there are two nearest, one on each side. A third may be a feature in the middle:
  // in a hexagon it is as far away as the neighbours, but forms 60 degrees with each and is passed
  // over below.
  if (nearest.size() != 2 && nearest.size() != 3) return;
  // Holes in the corners of a square are taken for a grid first.
  const bool mayBeSquare = seed.candidates.type != PatternGroupType::Coplanar ||
                           seed.Get(seed.feature).type != QOR::FindGeometricFeatureTypeHole;
  for (std::size_t i = 0; i < nearest.size(); ++i) {
    for (std::size_t j = i + 1; j < nearest.size(); ++j) {
      const auto circle = FindCircle(seed, nearest[i], nearest[j]);
      if (!circle) continue;
      const bool isSquare = circle->HasAngle(std::numbers::pi / 2);
      // The step round the circle is 180 degrees less the angle, so less than 90 would mean fewer
      // than four places. The square is asked about first, as its angle may be a little below 90.
      if (isSquare ? !mayBeSquare : circle->angle < std::numbers::pi / 2) continue;
      auto indicator = std::make_unique<CircularPatternIndicator>(seed.feature, seed.GetOrigin(), circle->centre,
                                                                  circle->axis, std::numbers::pi - circle->angle);
      if (seed.IsConsistent(*indicator, nearest[i], nearest[j])) indicators.Add(std::move(indicator));
    }
  }
}

std::unique_ptr<PatternIndicator> MakeRectangularPatternIndicator(const Seed& seed,
                                                                  const Neighbourhood::value_type& near,
                                                                  const Neighbourhood::value_type& far) {
  const std::vector<int>& close = near.second;
  const std::vector<int>& remote = far.second;
  int a = close.front(), b = remote.front();
  double spacing = far.first;
  // At the corner of a grid of 10 by 20, the one at 10 is the next in x. Two lie at 20: the second
  // in x and the next in y. The one in line with the first is of no use for y.
  if (close.size() == 1 && remote.size() <= 2) {
    if (remote.size() == 2 && seed.AreCollinear(a, b)) b = remote[1];
  } else if (close.size() == 2 && !seed.AreCollinear(close[0], close[1])) {
    b = close[1];
    // What is left below is an edge: two near ones on opposite sides and one far one across.
    spacing = near.first;
  } else if (close.size() != 2 || remote.size() != 1) {
    return nullptr;
  }
  const Dir x(seed.GetOffset(a)), y(seed.GetOffset(b));
  // For small deviations from a right angle, the product of two unit vectors is the deviation
  // itself.
  if (std::abs(DotProduct(x, y)) > GetAngularToleranceOver(near.first)) return nullptr;
  auto indicator =
      std::make_unique<RectangularPatternIndicator>(seed.feature, seed.GetOrigin(), x, y, near.first, spacing);
  return seed.IsConsistent(*indicator, a, b) ? std::move(indicator) : nullptr;
}

void FindRectangularPatternIndicators(const Seed& seed, IndicatorList& indicators) {
  const auto add = [&](const Neighbourhood::value_type& near, const Neighbourhood::value_type& far) {
    if (auto indicator = MakeRectangularPatternIndicator(seed, near, far)) {
      indicators.Add(std::move(indicator));
    }
  };
  const Neighbourhood& neighbours = seed.neighbours;
  // With a single distance it stands for both. Two features at a right angle make a grid; one
  // alone would be both x and y and fails the test for a right angle.
  if (neighbours.size() == 1) return add(*neighbours.begin(), *neighbours.begin());
  for (auto near = neighbours.begin(); near != neighbours.end(); ++near) {
    for (auto far = std::next(near); far != neighbours.end(); ++far) add(*near, *far);
  }
}

// Of two neighbours, one on each side.
void FindLinearPatternIndicators(const Seed& seed, IndicatorList& indicators) {
  for (const auto& [distance, features] : seed.neighbours) {
    // The nearest pair that agrees ends the search, so a seed gives at most one row, and the end
    // of a row gives none of its own.
    if (features.size() != 2 || !seed.AreCollinear(features[0], features[1])) continue;
    const Dir x(seed.GetOffset(features[0]));
    auto indicator = std::make_unique<RectangularPatternIndicator>(seed.feature, seed.GetOrigin(), x, x, distance, 0);
    if (!seed.IsConsistent(*indicator, features[0], features[1])) continue;
    indicators.Add(std::move(indicator));
    return;
  }
}

using Rows = std::vector<RectangularPatternIndicator*>;

Vec GetDistanceBetweenRows(const RectangularPatternIndicator& from, const RectangularPatternIndicator& to) {
  const Vec offset = to.origin - from.origin;
  return offset - DotProduct(offset, from.xDirection) * from.xDirection;
}

// The row with the most others at one spacing, or at its multiples, begins the grid.
void MakeRectangularIndicatorFromRows(const Rows& rows, IndicatorList& indicators) {
  struct Spacing {
    double distance = 0;
    int rows = 0;
  };
  const RectangularPatternIndicator* best = nullptr;
  Spacing most;
  for (const RectangularPatternIndicator* row : rows) {
    std::vector<Spacing> spacings;
    for (const RectangularPatternIndicator* other : rows) {
      if (other == row) continue;
      const double distance = GetDistanceBetweenRows(*row, *other).Length();
      const auto isMultiple = [distance](const Spacing& spacing) {
        // Multiples are counted together under the smallest distance: others at 20, 10 and 40 from
        // a row become one spacing of 10 with three rows.
        return IsMultipleInPattern(distance, spacing.distance) || IsMultipleInPattern(spacing.distance, distance);
      };
      auto known = std::ranges::find_if(spacings, isMultiple);
      if (known == spacings.end()) known = spacings.insert(known, {distance});
      known->distance = std::min(known->distance, distance);
      ++known->rows;
    }
    // There is at least one spacing, because the caller passes two rows or more.
    const Spacing own = *std::ranges::max_element(spacings, {}, &Spacing::rows);
    // At equal numbers the smaller spacing wins, and between equal spacings the row that came
    // first.
    if (own.rows < most.rows || (own.rows == most.rows && !IsLessLinear(own.distance, most.distance))) continue;
    most = own;
    best = row;
  }
  // A spacing that only one other row shares is no sign of a grid, unless there are just two rows.
  if (!best || (most.rows == 1 && rows.size() != 2) || IsZeroLinear(most.distance)) return;

  const Dir across(GetDistanceBetweenRows(*rows.back(), *rows[rows.size() - 2]));
  // The shorter step becomes x, as in grids found from a single seed.
  const bool isRowCloser = !IsLessLinear(most.distance, best->xSpacing);
  auto grid = isRowCloser ? std::make_unique<RectangularPatternIndicator>(best->seed, best->origin, best->xDirection,
                                                                          across, best->xSpacing, most.distance)
                          : std::make_unique<RectangularPatternIndicator>(
                                best->seed, best->origin, across, best->xDirection, most.distance, best->xSpacing);
  // Rows are used up only when the grid has become a new entry of the list.
  if (!indicators.Add(std::move(grid))) return;
  for (RectangularPatternIndicator* row : rows) row->isConsumed = true;
}

}  // namespace

FeaturePatternFinder::Indicators FeaturePatternFinder::FindPatternIndicatorsInGroup(const SignatureGroup& group,
                                                                                    const FeatureGroup& candidates,
                                                                                    IndicatorKinds kinds) {
  IndicatorList indicators(group, candidates);
  const Neighbours neighbours(group, candidates);
  const std::vector<int>& members = neighbours.GetMembers();
  for (int i = 0; i < static_cast<int>(members.size()); ++i) {
    const Neighbourhood around = neighbours.Find(i);
    const Seed seed = {group, candidates, members[i], around};
    if (kinds == IndicatorKinds::Linear) {
      FindLinearPatternIndicators(seed, indicators);
      continue;
    }
    FindCircularPatternIndicators(seed, indicators);
    if (!around.empty() && around.begin()->second.size() == 2) {
      const std::vector<int>& nearest = around.begin()->second;
      const auto circle = FindCircle(seed, nearest[0], nearest[1]);
      // Three features at equal distances see each other under 60 degrees, whatever they belong
      // to, hence the round face. Their orientations are not asked here but in MayJoin, when the
      // pattern is made.
      if (circle && circle->HasAngle(std::numbers::pi / 3) && IsAboutRoundFace(circle->centre, circle->axis)) {
        indicators.Add(std::make_unique<CircularThreeOccWithCenterPatternIndicator>(seed.feature, seed.GetOrigin(),
                                                                                    circle->centre, circle->axis));
      }
    }
    if (kinds == IndicatorKinds::All) FindRectangularPatternIndicators(seed, indicators);
  }
  if (kinds == IndicatorKinds::Linear) {
    // The rows point to indicators that the list owns. Adding a grid may move the owning pointers,
    // but not the indicators themselves.
    for (const Rows& rows : GroupLinearIndicatorsIntoParallelEqualSpacingGroups(indicators.list)) {
      if (rows.size() > 1) MakeRectangularIndicatorFromRows(rows, indicators);
    }
  }
  // A member of a local variable is not moved by itself, and a vector of unique_ptr cannot be
  // copied.
  return std::move(indicators.list);
}

// Rows that run side by side and in step.
std::vector<FeaturePatternFinder::Rows> FeaturePatternFinder::GroupLinearIndicatorsIntoParallelEqualSpacingGroups(
    const Indicators& indicators) {
  std::vector<Rows> groups;
  for (const auto& indicator : indicators) {
    auto* const row = dynamic_cast<RectangularPatternIndicator*>(indicator.get());
    if (!row || !row->IsLinear()) continue;
    const auto isInStep = [row](const Rows& rows) {
      const RectangularPatternIndicator& first = *rows.front();
      // Only the offset along the row has to be whole steps, not the one across: with a spacing of
      // 10, origins 30 apart along it are in step, 25 apart are not.
      return IsEqualLinear(row->xSpacing, first.xSpacing) &&
             RunAlike(row->xDirection, first.xDirection, row->xSpacing) &&
             IsMultipleInPattern(DotProduct(first.origin - row->origin, row->xDirection), row->xSpacing);
    };
    const auto joined = std::ranges::find_if(groups, isInStep);
    if (joined != groups.end()) {
      joined->push_back(row);
    } else {
      groups.push_back({row});
    }
  }
  return groups;
}

bool FeaturePatternFinder::IsAboutRoundFace(const Vec& centre, const Dir& axis) {
  // Collected at the first question and kept for later ones.
  if (!centreAxes_) CollectCandidateCentreAxes();
  return std::ranges::any_of(
      *centreAxes_, [&](const auto& line) { return AreLinesCoincident(centre, axis, line.first, line.second); });
}

void FeaturePatternFinder::CollectCandidateCentreAxes() {
  // Set before the loop, so that bodies without round faces also count as searched and are not
  // gone through again.
  centreAxes_.emplace();
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  for (const QORBody& body : bodies_) {
    for (const int entity : body.GetCylindricalEntities(BaseOf(interaction_).GetInterfaceVersion())) {
      // Blends are left out, so that a rounded edge does not pass for the round face in the middle
      // of three features.
      if (!kernel.EntityIsFace(entity) || BaseOf(interaction_).Model()->EntityIsBlend(entity)) continue;
      GeometryDefinition cylinder;
      kernel.EntityGetGeometryDefinition(entity, cylinder);
      centreAxes_->emplace_back(cylinder.position, cylinder.axis);
    }
  }
}

}  // namespace VOVERAD019

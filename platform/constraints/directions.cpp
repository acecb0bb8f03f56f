#include "constraints/directions.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "constraints/component.h"
#include "constraints/figures.h"

namespace QS3X160000 {
namespace {

constexpr double kApart = 1e-2;  // a sine: what small errors that conditions keep never sum up to
constexpr double kClear = 0.5;   // a sine: what is less apart says too little of what lies across both

enum class Tie { None, Along, Across };

// What a condition wants of the directions of its first two ends, whatever else it wants of them.
Tie TieOf(const Condition& condition) {
  const auto& ends = condition.ends;
  if (!condition.isHeld || !condition.terms.empty() || ends.size() < 2) return Tie::None;
  const G a = ends[0].start.type, b = ends[1].start.type;
  if (!HasDirection(a) || !HasDirection(b)) return Tie::None;
  const bool isOneInPlane = (a == G::Plane && IsLineLike(b)) || (IsLineLike(a) && b == G::Plane);
  switch (condition.relation.form) {
    case Form::Parallel:
    case Form::Unturned:
      return Tie::Along;
    case Form::Perpendicular:
      return Tie::Across;
    case Form::Coincident:
      return a == b ? Tie::Along : isOneInPlane ? Tie::Across : Tie::None;
    case Form::Concentric:
      return HasAxis(a) && HasAxis(b) ? Tie::Along : Tie::None;
    case Form::Distance:
      return a == G::Plane && b == G::Plane ? Tie::Along : isOneInPlane ? Tie::Across : Tie::None;
    case Form::Symmetric:
      return a == b && ends[2].body == End::kStill ? Tie::Along : Tie::None;
    default:
      return Tie::None;
  }
}

// From one direction that is known to the next. The sense never counts.
class KnownDirections {
 public:
  explicit KnownDirections(const Component& component) : component_(component), known_(component.bodies.size()) {
    for (const Condition& condition : component.conditions) {
      if (TieOf(condition) == Tie::None) continue;
      due_.push_back(&condition);
      for (const int i : {0, 1}) {
        if (!IsFirm(condition.ends[i])) Find(condition.ends[i]).tied.push_back(&condition);
      }
    }
  }

  bool Contradict() {
    while (!due_.empty() && !contradict_) {
      const Condition& next = *due_.back();
      due_.pop_back();
      Follow(next);
    }
    return contradict_;
  }

 private:
  // A direction of a body that can turn: its own one, and where the conditions want it.
  struct Direction {
    Vec own;
    std::optional<Vec> now, across;
    std::vector<const Condition*> tied;  // to be followed once it is known
  };

  // Instances see it from elsewhere.
  static Vec Seen(const End& end, const Vec& way) {
    return end.place ? end.place->x * way.x + end.place->y * way.y + end.place->z * way.z : way;
  }
  static Vec Unseen(const End& end, const Vec& way) {
    return end.place ? Vec{Dot(end.place->x, way), Dot(end.place->y, way), Dot(end.place->z, way)} : way;
  }

  bool IsFirm(const End& end) const {
    return end.body == End::kStill || !component_.bodies[end.body].CanMove() || component_.bodies[end.body].onlyShifts;
  }
  Direction& Find(const End& end) {
    const Vec own = Unseen(end, end.start.z);
    auto& ofBody = known_[end.body];
    const auto same =
        std::ranges::find_if(ofBody, [&](const auto& one) { return Length(Cross(one.own, own)) < kAlike; });
    return same == ofBody.end() ? ofBody.emplace_back(Direction{own}) : *same;
  }
  std::optional<Vec> Now(const End& end) {
    if (IsFirm(end)) return component_.Now(end).z;
    const std::optional<Vec>& now = Find(end).now;
    return now ? std::optional(Seen(end, *now)) : std::nullopt;
  }

  void PutAlong(const End& end, const Vec& way) {
    if (const std::optional<Vec> now = Now(end)) {
      contradict_ = contradict_ || Length(Cross(*now, way)) > kApart;
      return;
    }
    Direction& direction = Find(end);
    direction.now = Unseen(end, way);
    contradict_ = contradict_ || (direction.across && std::abs(Dot(*direction.across, *direction.now)) > kApart);
    due_.insert(due_.end(), direction.tied.begin(), direction.tied.end());
  }
  void PutAcross(const End& end, const Vec& way) {
    if (const std::optional<Vec> now = Now(end)) {
      contradict_ = contradict_ || std::abs(Dot(*now, way)) > kApart;
      return;
    }
    std::optional<Vec>& across = Find(end).across;
    const Vec other = Unseen(end, way);
    if (!across) {
      across = other;
      return;
    }
    const Vec both = Cross(*across, other);
    if (Length(both) > kClear) PutAlong(end, Seen(end, Unit(both)));
  }

  void Follow(const Condition& condition) {
    for (const int i : {0, 1}) {
      std::optional<Vec> way = Now(condition.ends[i]);
      if (!way) continue;
      if (condition.relation.form == Form::Symmetric) {
        Shape image;
        image.z = *way;
        way = Mirrored(image, condition.ends[2].start).z;
      }
      const End& other = condition.ends[1 - i];
      TieOf(condition) == Tie::Along ? PutAlong(other, *way) : PutAcross(other, *way);
    }
  }

  const Component& component_;
  std::vector<std::vector<Direction>> known_;  // of each body
  std::vector<const Condition*> due_;          // to be followed
  bool contradict_ = false;
};

}  // namespace

bool DoDirectionsContradict(const Component& component) { return KnownDirections(component).Contradict(); }

}  // namespace QS3X160000

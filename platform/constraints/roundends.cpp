/*
 * Works from the held conditions of a component to find the round ends that get another radius and
 * have to keep their place meanwhile. FindTied reads what a condition of a given form ties to a
 * body, and SidesOf and FindOtherEnds follow such ties from an end to its sides and on to the ends
 * or corners beyond. FindEndsThatStay collects these, and HoldEnds turns them into conditions
 * while CountSlid counts those that have moved. The End pointers passed around point into the
 * conditions of the component, so they last only while that list is unchanged.
 */
#include "constraints/roundends.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>

#include "constraints/figures.h"
#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

// What a relation of this form ties to it.
std::vector<const End*> FindTied(const Component& component, int body, Form form) {
  // Only the first two ends of a condition count, in either order. A condition with both of them
  // on this body yields its second end.
  std::vector<const End*> tied;
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != form || ends.size() < 2) continue;
    const int own = ends[0].body == body ? 0 : 1;
    if (ends[own].body == body) tied.push_back(&ends[1 - own]);
  }
  return tied;
}

bool AreAlongOneWay(const End& one, const End& other) { return Length(Cross(one.start.z, other.start.z)) < kAlike; }

// Where a side of a round end leads: to other ones, or else to corners. A fillet along the side is none.
std::vector<const End*> FindOtherEnds(const Component& component, const End& side, const End& end) {
  if (side.body == End::kStill) return {};
  // Distance goes first, and corners are looked for only when no round end is found that way.
  for (const Form form : {Form::Distance, Form::Coincident}) {
    std::vector<const End*> others = FindTied(component, side.body, form);
    std::erase_if(others, [&](const End* other) {
      const G type = other->start.type;
      const bool isEnd = form == Form::Distance ? HasAxis(type) && AreAlongOneWay(*other, end) : type == G::Point;
      return other->body == end.body || !isEnd;
    });
    if (!others.empty()) return others;
  }
  return {};
}

bool IsToldEnd(const Component& component, int body) {
  // The test for kStill has to come first, since that is no index into the bodies.
  if (body == End::kStill || !component.bodies[body].isRoundEnd || component.bodies[body].rank != Rank::Face)
    return false;
  return std::ranges::any_of(component.conditions, [=](const Condition& condition) {
    return condition.isHeld && condition.relation.form == Form::FirstSize && condition.ends.front().body == body;
  });
}

// Whether it tells a round end another radius for which its sides lean. Parallel ones go apart, unless the other end is
// told its radius, too; and drawn ends get wider together.
bool ResizesEnd(const Component& component, const Condition& condition) {
  if (!condition.isHeld || condition.relation.form != Form::FirstSize) return false;
  const End& end = condition.ends.front();
  // A radius that is told but equals the one at the start resizes nothing.
  if (std::abs(condition.relation.value - end.start.a) < kLinearTolerance || !IsToldEnd(component, end.body))
    return false;
  std::vector<const End*> sides = SidesOf(component, end.body);
  std::erase_if(sides, [](const End* side) { return !HasDirection(side->start.type); });
  return std::ranges::any_of(sides, [&](const End* side) {
    const auto isTold = [&](const End* other) { return IsToldEnd(component, other->body); };
    // Comparing with the first side is enough: if none leans against that one, they are all
    // parallel. Without sides the lambda never runs, so sides[0] exists here.
    return Length(Cross(side->start.z, sides[0]->start.z)) > kAlike ||
           std::ranges::any_of(FindOtherEnds(component, *side, end), isTold);
  });
}

bool Touches(const End& side, const End& end) {
  return side.start.type == G::Plane &&
         std::abs(std::abs(HeightOver(end.start.point, side.start)) - end.start.a) < kLinearTolerance;
}

std::vector<const End*> FindEndsThatStay(const Component& component, bool leadOn) {
  std::vector<const End*> ends;
  for (const Condition& condition : component.conditions) {
    if (!ResizesEnd(component, condition)) continue;
    const End& end = condition.ends.front();
    std::vector<const End*> together = {&end};
    bool stays = true;
    for (const End* const side : SidesOf(component, end.body)) {
      const std::vector<const End*> others = FindOtherEnds(component, *side, end);
      // With leadOn, one touching plane that leads nowhere rules out the whole end, together with
      // what its other sides lead to. An end of an ear is exempt.
      stays = stays && !(leadOn && !end.node->isEndOfEar && others.empty() && Touches(*side, end));
      std::ranges::copy(others, std::back_inserter(together));
    }
    if (stays) std::ranges::copy(together, std::back_inserter(ends));
  }
  // Two resized ends with a common side find each other, so a body can turn up twice. Sorting by
  // body puts its entries side by side, as unique needs.
  std::ranges::sort(ends, {}, &End::body);
  const auto repeated = std::ranges::unique(ends, {}, &End::body);
  ends.erase(repeated.begin(), repeated.end());
  std::erase_if(ends, [](const End* end) { return end->body == End::kStill; });
  return ends;
}

}  // namespace

std::vector<const End*> SidesOf(const Component& component, size_t round) {
  return FindTied(component, static_cast<int>(round), Form::Distance);
}

std::set<int> FindTaperedSides(const Component& component) {
  std::set<int> tapered;
  std::map<int, double> radii;  // of one end of each side
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != Form::Distance || ends.size() < 2) continue;
    for (const int own : {0, 1}) {
      const End &side = ends[own], &round = ends[1 - own];
      if (side.body == End::kStill || side.start.type != G::Plane || side.node->set || !round.node->isRoundEnd)
        continue;
      // The first round end met on a side leaves its radius here, and later ones are compared with
      // it. With radii 5 and 8 the first compares 5 with itself, the second finds a difference of
      // 3 and the side is tapered. A side with a single round end never gets in.
      const double radius = radii.try_emplace(side.body, round.start.a).first->second;
      if (std::abs(round.start.a - radius) > kLinearTolerance) tapered.insert(side.body);
    }
  }
  return tapered;
}

int CountSlid(const Component& component) {
  // Passing false also counts ends that HoldEnds leaves out when it is called with leadOn.
  return static_cast<int>(std::ranges::count_if(FindEndsThatStay(component, false), [&](const End* end) {
    return Length(component.bodies[end->body].shift) > kLinearTolerance;
  }));
}

std::vector<Condition> HoldEnds(const Component& component, bool leadOn) {
  std::vector<Condition> held;
  for (const End* const end : FindEndsThatStay(component, leadOn)) {
    Condition& condition = held.emplace_back();
    condition.ends = {*end, *end};
    // Both ends are copies of the same one. With its body set to still, the second stands for the
    // place at the start, and being concentric with that leaves the radius free to change.
    condition.ends.back().body = End::kStill;
    condition.relation.form = Form::Concentric;
    component.Keep(condition);
  }
  return held;
}

}  // namespace QS3X160000

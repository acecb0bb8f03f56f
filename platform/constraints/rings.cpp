#include <algorithm>
#include <map>
#include <utility>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/starts.h"

// From where copies about an axis set out when their spacing is driven. Steps straight ahead would widen the ring.
namespace QS3X160000 {
namespace {

struct Copy {
  double turn = 0;  // about the axis, from where it stood
  bool isPlaced = false;
  bool hasDirection = false;                 // that the turn changes
  std::vector<std::pair<int, double>> next;  // and how much further that is turned
};
using Ring = std::map<int, Copy>;  // by the body

Ring ReadRing(const std::vector<const Condition*>& links, const Shape& axis, double change) {
  Ring ring;
  for (const auto* link : links) {
    const End &from = link->ends[0], &to = link->ends[1];
    const double turn = change * link->relation.multiplier;
    ring[from.body].next.push_back({to.body, turn});
    ring[to.body].next.push_back({from.body, -turn});
    for (const End* end : {&from, &to}) {
      const Shape& shape = end->start;
      const bool isUpright = !HasDirection(shape.type) || Length(Cross(shape.z, axis.z)) <= kAngularTolerance;
      ring[end->body].hasDirection |= !isUpright;
    }
  }
  return ring;
}

// Turns all that hang together with the first one. That stays, or else the middle of them.
void TurnFrom(int first, bool firstStays, Ring& ring) {
  std::vector<int> placed = {first};
  ring[first].isPlaced = true;
  double sum = 0;
  for (size_t i = 0; i < placed.size(); ++i) {
    const Copy& from = ring[placed[i]];
    sum += from.turn;
    for (const auto& [body, turn] : from.next) {
      Copy& to = ring[body];
      if (std::exchange(to.isPlaced, true)) continue;
      to.turn = from.turn + turn;
      placed.push_back(body);
    }
  }
  if (firstStays) return;
  for (const int body : placed) ring[body].turn -= sum / static_cast<double>(placed.size());
}

void TurnAbout(const Shape& axis, double turn, bool hasDirection, Body& body) {
  const Rotation rotation = Turn(axis.z * turn);
  if (hasDirection) body.rotation = rotation;
  body.shift = axis.point + rotation * (body.centre - axis.point) - body.centre;
}

}  // namespace

// One spacing may rule several rows of copies, which nothing else ties to each other.
void StartRings(Component& component) {
  std::map<int, std::vector<const Condition*>> links;  // by the spacing
  for (const auto& condition : component.conditions) {
    if (!condition.isHeld || condition.relation.form != Form::CircularPattern) continue;
    const int spacing = condition.ends[2].body;
    if (spacing != End::kStill && component.bodies[spacing].size[0] != 0) links[spacing].push_back(&condition);
  }
  for (const auto& [spacing, own] : links) {
    const Shape axis = component.Now(own.front()->ends[3]);
    Ring ring = ReadRing(own, axis, component.bodies[spacing].size[0]);
    auto isStill = [&component](int body) {
      return body == End::kStill || component.bodies[body].isGiven || component.bodies[body].Moves();
    };
    for (const bool firstStays : {true, false})
      for (const auto& [body, copy] : ring)
        if (!copy.isPlaced && isStill(body) == firstStays) TurnFrom(body, firstStays, ring);

    // The transforms that carry one copy to another turn by the difference.
    for (const auto& condition : component.conditions) {
      if (condition.relation.form != Form::Image || isStill(condition.ends[2].body)) continue;
      const auto from = ring.find(condition.ends[0].body), to = ring.find(condition.ends[1].body);
      if (from == ring.end() || to == ring.end()) continue;
      TurnAbout(axis, to->second.turn - from->second.turn, true, component.bodies[condition.ends[2].body]);
    }
    for (const auto& [body, copy] : ring) {
      if (!isStill(body)) TurnAbout(axis, copy.turn, copy.hasDirection, component.bodies[body]);
    }
  }
}

double FindTurnedWay(const Component& component) {
  double longest = 0;
  for (const Condition& driven : component.conditions) {
    if (!driven.isHeld || !driven.isDriving || driven.relation.form != Form::PlanarAngle) continue;
    const End &hand = driven.ends[1], &axis = driven.ends[2];
    const bool isOnAxis = std::ranges::any_of(component.conditions, [&](const Condition& condition) {
      const auto& ends = condition.ends;
      return condition.relation.form == Form::Coincident && ends[0].node == axis.node && ends[1].body == hand.body;
    });
    if (hand.body == End::kStill || !isOnAxis) continue;
    const Body& body = component.bodies[hand.body];
    Body turned = hand.place ? Seen(body, *hand.place) : body;
    TurnAbout(axis.start, -component.Evaluated(driven)[0].error, true, turned);
    longest = std::max(longest, WayOf(component, turned));
  }
  return longest;
}

}  // namespace QS3X160000

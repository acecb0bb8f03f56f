/*
 * Finds from the coincidences of a component where points lie on lines and circles, and compares
 * the shapes at the start with those that `component.Now` gives. FindCorners gathers the edges at
 * each point that can move; FindEnds gathers the points on each line and the circles at each
 * point. From the corners FindSmoothJoints makes further conditions, while the other public
 * functions judge an answer by what has become of corners and lines. Nothing is kept between
 * calls: each gathers anew from the conditions.
 */
#include "constraints/joints.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/nodes.h"

namespace QS3X160000 {
namespace {

using NodePair = std::pair<int, int>;

// The smaller id comes first, so 7 with 4 gives the same key {4, 7} as 4 with 7.
NodePair PairOf(const End& a, const End& b) { return std::minmax(a.node->id, b.node->id); }

// Two that have to touch anyway, or lie on one curve.
std::set<NodePair> FindTied(const std::vector<Condition>& conditions) {
  std::set<NodePair> tied;
  for (const Condition& condition : conditions) {
    const auto& ends = condition.ends;
    const bool isTouch = condition.relation.form == Form::Distance && condition.relation.value == 0;
    // A distance of 0 ties two as a coincidence does, but either counts only while it is held; a
    // distance of 2 ties nothing.
    if (!condition.isHeld || (!isTouch && condition.relation.form != Form::Coincident)) continue;
    if (ends.size() >= 2 && ends[0].node && ends[1].node) tied.insert(PairOf(ends[0], ends[1]));
  }
  return tied;
}

struct Corner {
  End point;
  std::vector<End> edges;
};

// By their nodes.
std::map<int, Corner> FindCorners(const std::vector<Condition>& conditions) {
  std::map<int, Corner> corners;
  for (const Condition& condition : conditions) {
    const auto& ends = condition.ends;
    if (condition.relation.form != Form::Coincident || condition.rule || ends.size() != 2) continue;
    // A coincidence may name the point first or second, so both orders are tried. Two points or
    // two edges make no corner.
    for (const int i : {0, 1}) {
      const End &point = ends[i], &edge = ends[1 - i];
      const bool isEdge = edge.node && (edge.start.type == G::Line || edge.start.type == G::Circle);
      if (!isEdge || point.start.type != G::Point || point.body == End::kStill) continue;
      auto& edges = corners.try_emplace(point.node->id, point).first->second.edges;
      // The length of an edge says once more that its ends lie on it.
      if (!std::ranges::count(edges, edge.node, &End::node)) edges.push_back(edge);
    }
  }
  return corners;
}

// Over its chord an arc keeps its height when one end is dragged. That is no edge of the drawing; nor would one that
// meets an arc at both ends run smoothly into it.
std::set<int> FindChords(const std::map<int, Corner>& corners) {
  std::set<NodePair> met;
  std::set<int> chords;
  for (const auto& [id, corner] : corners) {
    for (const End& line : corner.edges) {
      for (const End& arc : corner.edges) {
        if (line.start.type != G::Line || arc.start.type != G::Circle) continue;
        if (!met.insert(PairOf(line, arc)).second) chords.insert(line.node->id);
      }
    }
  }
  return chords;
}

// Points into the conditions of the component, so these must stay unchanged while it is in use.
struct Line {
  const End* line;
  std::vector<const End*> ends;
};

// By their nodes all lines, and the circles that end at each point.
std::pair<std::map<int, Line>, std::map<int, std::vector<const End*>>> FindEnds(const Component& component) {
  std::map<int, Line> lines;
  std::map<int, std::vector<const End*>> circles;
  for (const Condition& condition : component.conditions) {
    if (condition.relation.form != Form::Coincident || condition.rule || condition.ends.size() != 2) continue;
    for (const int i : {0, 1}) {
      const End &point = condition.ends[i], &edge = condition.ends[1 - i];
      if (!edge.node || !point.node || point.start.type != G::Point) continue;
      if (edge.start.type == G::Circle) circles[point.node->id].push_back(&edge);
      if (edge.start.type != G::Line) continue;
      Line& line = lines.try_emplace(edge.node->id, Line{&edge, {}}).first->second;
      if (!std::ranges::count(line.ends, point.node, &End::node)) line.ends.push_back(&point);
    }
  }
  return {std::move(lines), std::move(circles)};
}

// How far it is along a line from its first end to the second one, before and now.
std::pair<double, double> LengthsOf(const Component& component, const Line& known) {
  // Needs two ends. The signs matter: ends at 0 and 5 give 5, and once the second stands at -2
  // they give -2. A negative product of both lengths means that the ends have passed each other.
  const auto& [line, ends] = known;
  return {Dot(ends[1]->start.point - ends[0]->start.point, line->start.z),
          Dot(component.Now(*ends[1]).point - component.Now(*ends[0]).point, component.Now(*line).z)};
}

}  // namespace

std::vector<Condition> FindSmoothJoints(const Component& component) {
  auto corners = FindCorners(component.conditions);
  std::erase_if(corners, [](const auto& corner) { return RankOf(*corner.second.point.node) != Rank::Corner; });
  std::vector<Condition> joints;
  if (corners.empty()) return joints;
  const std::set<int> chords = FindChords(corners);
  const std::set<NodePair> tied = FindTied(component.conditions);
  const auto add = [&](const End& a, const End& b, const End& point) {
    // Two edges that both stand still need no joint, and for two that are tied already it would
    // say the same again.
    if (tied.contains(PairOf(a, b)) || (a.body == End::kStill && b.body == End::kStill)) return;
    const Shape shapes[] = {a.start, b.start, point.start};
    const EndOptions options[2];
    Condition joint;
    joint.relation = Relate(QS3X_QSN3_d_type::Tangent, 0, true, shapes, 2, options);
    if (!TouchInJoint(joint.relation, shapes)) return;
    joint.ends = {a, b, point};
    component.Keep(joint);
    joints.push_back(std::move(joint));
  };
  for (auto& [id, corner] : corners) {
    auto& [point, edges] = corner;
    std::erase_if(edges, [&](const End& edge) { return chords.contains(edge.node->id); });
    for (auto a = edges.begin(); a != edges.end(); ++a) {
      for (auto b = a + 1; b != edges.end(); ++b) add(*a, *b, point);
    }
  }
  return joints;
}

int CountKinks(const Component& component) {
  const auto isSmooth = [](const Shape& a, const Shape& b, const Vec& at) {
    const auto wayOf = [&at](const Shape& edge) {
      // A circle runs square to its radius: with its centre at the origin, its axis (0, 0, 1) and
      // `at` (5, 0, 0) the way is (0, 1, 0).
      return edge.type == G::Line ? edge.z : Unit(Cross(edge.z, at - edge.point));
    };
    // The length is the sine of the angle between the ways, so 0 and 180 degrees both count as
    // smooth, and a right angle gives 1.
    return Length(Cross(wayOf(a), wayOf(b))) < kAlike;
  };
  return static_cast<int>(std::ranges::count_if(FindCorners(component.conditions), [&](const auto& corner) {
    const auto& [point, edges] = corner.second;
    return edges.size() == 2 && isSmooth(edges[0].start, edges[1].start, point.start.point) &&
           !isSmooth(component.Now(edges[0]), component.Now(edges[1]), component.Now(point).point);
  }));
}

bool HasSpike(const Component& component) {
  const auto [lines, circles] = FindEnds(component);
  const auto hasTurned = [&component](const End& line) {
    return Length(Cross(component.Now(line).z, line.start.z)) > kAlike;
  };
  const auto runsIntoArc = [&](const End& line, const End& end) {
    const auto known = circles.find(end.node->id);
    return known != circles.end() && std::ranges::any_of(known->second, [&](const End* circle) {
             // Where a line runs smoothly into an arc, the radius to their common point is square
             // to it. Scaling by the radius makes the bound one of angle, whatever the size.
             return std::abs(Dot(end.start.point - circle->start.point, line.start.z)) < kAlike * circle->start.a;
           });
  };
  const bool isTurn = std::ranges::any_of(lines, [&](const auto& known) { return hasTurned(*known.second.line); });
  return std::ranges::any_of(lines, [&](const auto& known) {
    const auto& [line, ends] = known.second;
    if (ends.size() != 2) return false;
    const auto [before, now] = LengthsOf(component, known.second);
    const bool hasEndsInOne = std::abs(now) < kLinearTolerance && std::abs(before) > kLinearTolerance;
    // A line that shrank from 5 to 0 counts here only if it kept its direction while another
    // turned; one that has turned itself is let pass.
    if (hasEndsInOne && isTurn && !hasTurned(*line)) return true;
    const bool isTurned = std::abs(now) > kLinearTolerance && before * now < 0;  // else it has only lost its length
    return isTurned && (runsIntoArc(*line, *ends[0]) || runsIntoArc(*line, *ends[1]));
  });
}

bool HasTurnedOver(const Component& component) {
  const auto isHalf = [](const Body& body) { return ChordBetween({}, body.rotation) > 2 - kAlike; };
  // The longest chord of a unit circle is 2, at half a turn. Unless some body has turned about
  // that far, the lines are not looked at.
  if (std::ranges::none_of(component.bodies, isHalf)) return false;
  struct Way {
    Vec before, now;
  };
  std::map<int, std::vector<Way>> corners;  // with the ways of the lines from there
  for (const auto& [id, line] : FindEnds(component).first) {
    const auto& ends = line.ends;
    if (ends.size() != 2) continue;
    const auto [before, now] = LengthsOf(component, line);
    if (before * now < 0) return true;
    const Way way{ends[1]->start.point - ends[0]->start.point,
                  component.Now(*ends[1]).point - component.Now(*ends[0]).point};
    corners[ends[0]->node->id].push_back(way);
    corners[ends[1]->node->id].push_back({way.before * -1, way.now * -1});
  }
  return std::ranges::any_of(corners, [](const auto& corner) {
    const auto& ways = corner.second;
    // Ways (1, 0) and (0, 1) that become (1, 0) and (0, -1) have cross products 1 and -1, so the
    // product is negative: the corner is inside out. A turn within the plane keeps the sign.
    return ways.size() == 2 && Dot(Cross(ways[0].before, ways[1].before), Cross(ways[0].now, ways[1].now)) < 0;
  });
}

bool KnowsAllEnds(const Component& component) {
  // Also true when there are no lines. HasSpike and HasTurnedOver pass over a line without exactly
  // two known ends, so false means that they leave some unjudged.
  return std::ranges::all_of(FindEnds(component).first, [](const auto& line) { return line.second.ends.size() == 2; });
}

bool HasJumped(const Component& component) {
  const auto stays = [&component](const End& edge) {
    return edge.body == End::kStill || WayOf(component, component.bodies[edge.body]) < kLinearTolerance;
  };
  const auto typeOf = [](const End& edge) { return edge.start.type; };
  return std::ranges::any_of(FindCorners(component.conditions), [&](const auto& corner) {
    const auto& [point, edges] = corner.second;
    const auto circle = std::ranges::find(edges, G::Circle, typeOf);
    const bool isOnBoth = circle != edges.end() && std::ranges::count(edges, G::Line, typeOf) > 0;
    if (component.bodies[point.body].rank != Rank::Corner || !isOnBoth || !std::ranges::all_of(edges, stays))
      return false;
    const double way = Length(component.Now(point).point - point.start.point);
    // A chord c of a circle with radius r stands about c * c / (8 * r) off its arc. A way of 4 at
    // radius 10 gives 16 / 80 = 0.2; only when that exceeds the tolerance are these two separate
    // places.
    return way * way / 8 > circle->start.a * kLinearTolerance;  // else it only slides where they touch
  });
}

}  // namespace QS3X160000

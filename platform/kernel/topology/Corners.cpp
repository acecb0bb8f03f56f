/*
 * Looks for two faces that run through each other from a corner on. SectorsOf gathers what the
 * faces have at each corner that a changed face touches, sorted by place; FindCornerCrossing goes
 * through these runs, makes a Fan of each sector and tests them in pairs. FirstsInPlace gives
 * vertices at one place a common number, so faces that merely touch there are compared too.
 */
#include "kernel/topology/Corners.h"

#include <algorithm>
#include <vector>

namespace kernel {
namespace {

// Between the edges with which a face comes to a corner and leaves it.
struct Sector {
  int vertex;  // the first in its place
  int face;
  Net::Fin in, out;
};

// Two passes: the first marks the places where changed faces have corners, the second takes the
// sectors of all faces there, since a changed face may run through an unchanged one.
std::vector<Sector> SectorsOf(const Net& net, const NetChanges& changes) {
  std::vector<Vec3> points;
  for (const Net::Vertex& vertex : net.vertices) points.push_back(vertex.point);
  const std::vector<int> places = FirstsInPlace(points);
  std::vector<char> isAsked(net.vertices.size());
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (changes.faces[i])
      for (const Net::Loop& loop : net.faces[i].loops)
        for (const Net::Fin& fin : loop.fins)
          if (const int vertex = StartOf(net, fin); vertex >= 0) isAsked[places[vertex]] = true;

  std::vector<Sector> sectors;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (std::size_t k = 0; k < loop.fins.size(); ++k) {
        // The fin before the first is the last of the loop; in a loop of one fin both are the
        // same.
        const Net::Fin &out = loop.fins[k], &in = loop.fins[k > 0 ? k - 1 : loop.fins.size() - 1];
        const int vertex = StartOf(net, out);
        if (vertex >= 0 && isAsked[places[vertex]]) sectors.push_back({places[vertex], static_cast<int>(i), in, out});
      }
  // Brings the sectors of one place together, which the walk in FindCornerCrossing relies on.
  std::ranges::stable_sort(sectors, {}, &Sector::vertex);
  return sectors;
}

// What a face holds of the directions round a corner.
struct Fan {
  Vec3 normal, from, to;  // it turns about the normal

  Fan(const Net& net, const Sector& sector) {
    const Net::Face& face = net.faces[sector.face];
    const Arc in = ArcOf(net, sector.in), out = ArcOf(net, sector.out);
    const Vec3& corner = net.vertices[sector.vertex].point;
    normal = Patch{face.surface.get(), face.forward, {}}.NormalAt(corner);
    // A fin that runs backward starts at the high end of its range. The arriving tangent is turned
    // round, so that both directions lead away from the corner.
    from = out.Tangent(out.forward ? out.within.low : out.within.high);
    to = -in.Tangent(in.forward ? in.within.high : in.within.low);
  }

  // Clearly within; never where the edges leave side by side, which may be all or nothing.
  bool Holds(const Vec3& way) const {
    constexpr double kClear = 0.01;
    const auto turn = [this](const Vec3& a, const Vec3& b) { return Dot(normal, Cross(a, b)); };
    const double width = turn(from, to);
    // Edges side by side bound either a sliver or nearly the full turn, and the width cannot tell
    // which.
    if (std::abs(width) < kClear && Dot(from, to) > 0) return false;
    const bool isBehindFrom = turn(from, way) > kClear, isBeforeTo = turn(way, to) > kClear;
    // A sector below half a turn needs both tests, a wider one either. From x to -y about z is
    // three quarters: the width is -1, and -x is held as it lies before the end, though its turn
    // from x is 0.
    return width > 0 ? isBehindFrom && isBeforeTo : isBehindFrom || isBeforeTo;
  }
};

bool RunThroughEachOther(const Fan& a, const Fan& b) {
  constexpr double kLeastSine = 0.01;
  // Near the corner each face is taken as flat, so the two can only cross along the line common to
  // both planes. It leaves the corner in two directions, and one that both fans hold is enough.
  const Vec3 along = Cross(a.normal, b.normal);
  if (Length(along) < kLeastSine) return false;
  const Vec3 way = Unit(along);
  return (a.Holds(way) && b.Holds(way)) || (a.Holds(-way) && b.Holds(-way));
}

// A tip has no normal.
bool IsTip(const Net::Face& face, const Vec3& corner) {
  const auto* cone = As<Cone>(face.surface);
  return cone && SamePoint(corner, cone->Apex());
}

}  // namespace

std::vector<int> FirstsInPlace(std::span<const Vec3> points) {
  constexpr Vec3 kAslant{0.6142, 0.5291, 0.5854};  // few corners of a part are equally far along it
  std::vector<std::pair<double, int>> sorted;
  std::vector<int> firsts;
  for (const Vec3& point : points) {
    firsts.push_back(static_cast<int>(sorted.size()));
    sorted.push_back({Dot(point, kAslant), firsts.back()});
  }
  std::ranges::sort(sorted);
  // The direction has a length of about 1, so points are at least as far apart as their values
  // along it. Only neighbours in this order need comparing, not all pairs.
  for (std::size_t i = 0; i < sorted.size(); ++i)
    for (std::size_t k = i + 1; k < sorted.size() && sorted[k].first - sorted[i].first <= kLinear; ++k) {
      const auto [first, later] = std::minmax(sorted[i].second, sorted[k].second);
      if (SamePoint(points[first], points[later])) firsts[later] = std::min(firsts[later], firsts[first]);
    }
  return firsts;
}

std::optional<CornerCrossing> FindCornerCrossing(const Net& net, const NetChanges& changes) {
  const std::vector<Sector> sectors = SectorsOf(net, changes);
  std::vector<Fan> fans;
  for (auto first = sectors.begin(); first != sectors.end();) {
    const auto end = std::find_if(first, sectors.end(), [&](const Sector& s) { return s.vertex != first->vertex; });
    fans.clear();
    for (auto at = first; at != end; ++at) fans.emplace_back(net, *at);
    for (auto a = first; a != end; ++a)
      for (auto b = a + 1; b != end; ++b) {
        // Two unchanged faces are passed over; a crossing between them would not come from these
        // changes.
        const bool isAsBefore = !changes.faces[a->face] && !changes.faces[b->face];
        if (isAsBefore || NetChanges::AreAlike(changes.faceShifts[a->face], changes.faceShifts[b->face])) continue;
        const Vec3& corner = net.vertices[a->vertex].point;
        if (IsTip(net.faces[a->face], corner) || IsTip(net.faces[b->face], corner)) continue;
        // The fans were made in the order of the sectors, so the offsets agree. What is returned
        // are indices into the net's faces and edges, not tags.
        if (RunThroughEachOther(fans[a - first], fans[b - first])) return CornerCrossing{a->face, b->face, a->out.edge};
      }
    first = end;
  }
  return std::nullopt;
}

}  // namespace kernel

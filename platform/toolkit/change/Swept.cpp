/*
 * Checks that a changed net differs from the old one only where its faces moved, came or went. The
 * constructor pairs faces of both nets by tag and makes a way of each pair whose surface differs,
 * with one end empty for a face that is new or removed. Holds tells whether a point lies on such a
 * way. HoldsAll samples the edges of both nets against the ways and looks at faces that vanished
 * unasked, while Buried gives points amid those faces.
 */
#include "toolkit/change/Swept.h"

#include <algorithm>
#include <map>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kNear = 10 * kLinear;

// Items with tag 0 are left out, so they never find a partner; of items with the same tag the last
// one counts.
std::map<int, int> PlacesOf(const auto& items) {
  std::map<int, int> places;
  for (std::size_t i = 0; i < items.size(); ++i)
    if (items[i].tag) places[items[i].tag] = static_cast<int>(i);
  return places;
}

// How many faces meet in each edge; the net may hold others that none uses any more.
std::vector<int> UsesOf(const Net& net) {
  std::vector<int> uses(net.edges.size());
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins) ++uses[fin.edge];
  return uses;
}

bool LiesOnAny(const Net& net, const std::vector<int>& uses, const Vec3& p) {
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const Net::Edge& edge = net.edges[i];
    if (uses[i] && edge.curve && Distance(p, edge.curve->Point(edge.curve->Nearest(p, {edge.t0, edge.t1}))) < kNear)
      return true;
  }
  return false;
}

}  // namespace

Swept::Swept(const Net& before, const Net& wished, const Net& after, const std::set<int>& removed,
             const std::set<int>& overrun, bool mayGrow)
    : before_(before), after_(after), mayGrow_(mayGrow && !removed.empty()) {
  std::map<int, int> places = PlacesOf(after.faces);
  for (std::size_t i = 0; i < before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const auto place = places.find(before.faces[i].tag);
    Way way{before.faces[i].surface, wished.faces[i].surface, face};
    way.isTurned = before.faces[i].forward != wished.faces[i].forward;
    // Tested against the wish, before the target becomes the surface that really came about.
    // OverrunPlaces relies on this to tell what was asked for.
    if (way.from != way.to || removed.contains(face)) changed_.insert(face);
    if (place != places.end()) {
      way.after = place->second, way.to = after.faces[place->second].surface;
      // What remains in places after the loop are tags that only the new net has.
      places.erase(place);
    } else if (overrun.contains(face)) {
      // An overrun face gets no way of its own, unless it is also removed.
      way.to = way.from;
    }
    if (removed.contains(face)) way.to = nullptr;
    if (way.from != way.to) ways_.push_back(way);
  }
  for (std::size_t i = 0; i < after.faces.size(); ++i)
    if (after.faces[i].tag == 0 || places.contains(after.faces[i].tag))
      ways_.push_back({nullptr, after.faces[i].surface, -1, static_cast<int>(i)});
  for (const Way& way : ways_) {
    if (way.before >= 0) left_.insert(way.before);
    if (way.after >= 0) reached_.insert(way.after);
  }
}

// Parameters go along with a surface that moves.
Swept::Room Swept::RoomOf(const Way& way) const {
  Room room;
  if (way.after >= 0) room.now = BoxOf(PatchOf(after_, way.after)).Grown(kNear);
  if (way.before < 0) return room;
  const Patch patch = PatchOf(before_, way.before);
  const Box old = BoxOf(patch).Grown(kNear);
  room.way = old;
  if (!way.to) return room;
  // On surfaces of the same simple class a point keeps its parameters, so it moves along with the
  // surface; otherwise the nearest point of the new one has to do.
  const bool isAlike = way.to->Class() == way.from->Class() && way.to->Class() < BX_CLASS_bsurf;
  room.isNested = true;
  for (const std::vector<Arc>& loop : patch.loops)
    for (const Arc& arc : loop)
      for (const double share : {0.0, 0.3, 0.7}) {
        const Vec3 p = arc.curve->Point(arc.within.At(share));
        const Vec3 q = way.to->Point(isAlike ? way.from->Nearest(p) : way.to->Nearest(p));
        // The whole old box is shifted by the step of each sample, so that the room takes in the
        // places between the samples, too.
        room.way.Add(Box{old.low + (q - p), old.high + (q - p)});
        // Nested means that each surface has the other's points on opposite sides. For coaxial
        // cylinders of radius 5 and 8 the heights are 3 in size with opposite signs, and the
        // product is -9. A single sample that fails settles it.
        room.isNested = room.isNested && way.to->Height(p) * way.from->Height(q) < 0;
      }
  return room;
}

// Planes reach as far as they like, other surfaces hardly farther than their faces.
bool Swept::Holds(const Way& way, const Vec3& p) const {
  double heights[2] = {0, 0};
  if (way.from) heights[0] = way.from->Height(p);
  if (way.to) heights[1] = way.to->Height(p);
  // Here the surfaces count without bounds, even far beyond their faces.
  if ((way.from && std::abs(heights[0]) < kNear) || (way.to && std::abs(heights[1]) < kNear)) return true;
  // Between means opposite signs, or equal ones if the face is turned. For a plane that goes from
  // z = 0 to 5 with its normal up, z = 3 gives 3 and -2 and lies between, z = 7 gives 7 and 2 and
  // does not.
  const bool isBetween = way.from && way.to && (heights[0] > 0) == ((heights[1] > 0) == way.isTurned);
  if (way.from && way.to && As<Plane>(way.from) && As<Plane>(way.to)) return isBetween;
  // Rooms are worked out on first use and kept by the address of the way, so ways_ must not change
  // once points have been asked for.
  auto known = rooms_.find(&way);
  if (known == rooms_.end()) known = rooms_.emplace(&way, RoomOf(way)).first;
  const Room& room = known->second;
  if (room.way.Contains(p) || room.now.Contains(p)) return true;
  return room.isNested && isBetween && Box(room.way).Add(room.now).Contains(p);
}

bool Swept::Holds(const Vec3& p) const {
  return std::any_of(ways_.begin(), ways_.end(), [&](const Way& way) { return Holds(way, p); });
}

// Edges of the faces that went lie on their ways.
bool Swept::HoldsChanges(const Net& from, const std::set<int>& gone, const Net& to) const {
  const std::map<int, int> places = PlacesOf(to.edges);
  const std::vector<int> usesThere = UsesOf(to);
  std::vector<int> uses = UsesOf(from);
  std::set<int> openVertices;
  // Open ends are gathered before the edges of gone faces are set to 0 below, or those among them
  // would be missed.
  for (std::size_t i = 0; i < from.edges.size(); ++i)
    if (uses[i] == 1 && !from.edges[i].fixed) openVertices.insert({from.edges[i].start, from.edges[i].end});
  openVertices.erase(-1);  // of rings
  for (const int face : gone)
    for (const Net::Loop& loop : from.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) uses[fin.edge] = 0;
  for (std::size_t i = 0; i < from.edges.size(); ++i) {
    const Net::Edge& edge = from.edges[i];
    // Open edges go where they like, and take the ends of others along.
    if (uses[i] < 2 || !edge.curve || edge.fixed) continue;
    std::vector<Interval> pieces{{edge.t0, edge.t1}};
    const auto place = places.find(edge.tag);
    if (place != places.end() && usesThere[place->second]) {
      // Of a curve that stayed only what lies beyond the other ends counts.
      const Net::Edge& other = to.edges[place->second];
      // An edge from 0 to 10 whose partner runs from 2 to 7 leaves 0 to 2 and 7 to 10 to check. If
      // the partner reaches to 12, the second piece has a length of -2 and is skipped below.
      if (other.curve == edge.curve && other.t0 < edge.t1 && edge.t0 < other.t1) {
        const auto [low, high] = edge.forward ? std::pair(edge.start, edge.end) : std::pair(edge.end, edge.start);
        pieces.clear();
        if (!openVertices.contains(low)) pieces.push_back({edge.t0, other.t0});
        if (!openVertices.contains(high)) pieces.push_back({other.t1, edge.t1});
      }
    }
    for (const Interval& piece : pieces) {
      if (!(piece.Length() > 0)) continue;
      for (const double share : {0.02, 0.28, 0.5, 0.76, 0.98}) {
        const Vec3 p = edge.curve->Point(piece.At(share));
        // A point that no way holds is still fine on any edge in use in the other net, as when an
        // edge has only got another tag.
        if (!Holds(p) && !LiesOnAny(to, usesThere, p)) return false;
      }
    }
  }
  return true;
}

// Faces that went though nothing was asked of them or of those beside them, as they hang together.
std::vector<std::set<int>> Swept::OverrunPlaces() const {
  const std::map<int, int> places = PlacesOf(after_.faces);
  const std::vector<Around::Sides> sides = Around(before_).sides;
  std::set<int> left;
  for (std::size_t i = 0; i < before_.faces.size(); ++i)
    if (!places.contains(before_.faces[i].tag)) left.insert(static_cast<int>(i));
  std::vector<std::set<int>> overrun;
  while (!left.empty()) {
    std::set<int> connected;
    std::vector<int> next{*left.begin()};
    bool isOverrun = true;
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      // Comes before the erase on purpose: neighbours that stay are queued as well, and one that
      // was changed explains why the faces beside it went.
      if (changed_.contains(face)) isOverrun = false;
      if (!left.erase(face)) continue;
      connected.insert(face);
      for (const Net::Loop& loop : before_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (const int other = sides[fin.edge].Other(face); other >= 0) next.push_back(other);
    }
    if (isOverrun) overrun.push_back(connected);
  }
  return overrun;
}

// Whether nothing is left there of the faces that they stood in.
bool Swept::IsCovered(const std::set<int>& place) const {
  const std::map<int, int> places = PlacesOf(after_.faces);
  const std::vector<Around::Sides> sides = Around(before_).sides;
  for (const int face : place)
    for (const Net::Loop& loop : before_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = sides[fin.edge].Other(face);
        if (other < 0 || place.contains(other)) continue;
        const Net::Edge& edge = before_.edges[fin.edge];
        // The lookup relies on whole groups from OverrunPlaces: a neighbour outside the group
        // cannot have vanished, so its tag is there.
        const Patch patch = PatchOf(after_, places.at(before_.faces[other].tag));
        for (const double share : {0.02, 0.28, 0.5, 0.76, 0.98})
          if (HoldingOf(patch, edge.curve->Point(Interval{edge.t0, edge.t1}.At(share))).place == Holding::In)
            return false;
      }
  return true;
}

std::vector<Vec3> Swept::Buried() const {
  // Cut off is what lay behind a face before and lies in front of it now. When a forward plane
  // sinks from z = 10 to 6, a point at z = 8 has heights -2 and 2 and is left out.
  const auto isCutOff = [&](const Vec3& p) {
    return std::any_of(ways_.begin(), ways_.end(), [&](const Way& way) {
      if (way.before < 0 || !way.from || !way.to) return false;
      const bool isForward = before_.faces[way.before].forward;
      return (way.from->Height(p) < 0) == isForward && (way.to->Height(p) > 0) == (isForward != way.isTurned);
    });
  };
  std::vector<Vec3> points;
  const std::vector<Around::Sides> sides = Around(before_).sides;
  for (const std::set<int>& place : OverrunPlaces())
    for (const int face : place)
      for (const Net::Loop& loop : before_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          // Only edges with the group on both sides count; its rim and open edges are passed over.
          if (!place.contains(sides[fin.edge].Other(face))) continue;
          const Net::Edge& edge = before_.edges[fin.edge];
          const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.Middle());
          if (!isCutOff(p)) points.push_back(p);
        }
  return points;
}

bool Swept::HoldsAll() const {
  for (const std::set<int>& place : OverrunPlaces())
    if (!IsCovered(place)) return false;
  // The first check goes over old edges that are gone, the second over new ones that have come.
  // The second is dropped only if growth is allowed and some face was removed.
  return HoldsChanges(before_, left_, after_) && (mayGrow_ || HoldsChanges(after_, reached_, before_));
}

}  // namespace toolkit

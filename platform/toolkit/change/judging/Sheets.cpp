/*
 * Finds holes that run through sheet metal and cuts them again where the body has changed.
 * FindHoles collects walls that stand side by side along one way, and Hollow closes them with two
 * flat lids into a body of its own, whose volume tells a hole from a boss. CutAnew sets such a
 * hollow on the wished walls, measures how far the sheet now reaches along the way, stretches the
 * hollow beyond that and cuts it out. Faces are held as indices into shape.before, which grows
 * while more of the model is read. The other functions judge bends: whether one lacks relief, has
 * been run past, or has used up a plate.
 */
#include "toolkit/change/judging/Sheets.h"

#include <algorithm>
#include <array>
#include <map>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// The tangent at one end is enough, since a straight line has the same one everywhere.
bool IsAlong(const Net::Edge& edge, const Vec3& way) {
  return edge.curve->Class() == BX_CLASS_line && Parallel(edge.curve->Tangent(edge.t0), way);
}

// Whether a surface goes on for ever that way, wherever some edges lie on it.
bool RunsAlong(const Surface& surface, const Vec3& way) {
  // A plane runs along each way that lies in it, so its normal must stand across the way. A
  // cylinder does so along its axis alone. Any other kind of surface answers no, and so cannot be
  // the wall of a hole here.
  if (const auto* plane = As<Plane>(&surface)) return std::abs(Dot(plane->frame.z, way)) < kSmooth;
  if (const auto* cylinder = As<Cylinder>(&surface)) return Parallel(cylinder->frame.z, way);
  return false;
}

// The ways in which a hole with this wall might run. A cylinder leaves no choice but its axis,
// while another face offers the direction of each straight edge once: a rectangular one gives two,
// and FindHole has to try both. A face without straight edges gives none.
std::vector<Vec3> WaysAlong(const Net& net, int face) {
  if (const auto* cylinder = As<Cylinder>(net.faces[face].surface)) return {cylinder->frame.z};
  std::vector<Vec3> ways;
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins)
      if (const Net::Edge& edge = net.edges[fin.edge]; edge.curve->Class() == BX_CLASS_line) {
        const Vec3 way = edge.curve->Tangent(edge.t0);
        if (std::ranges::none_of(ways, [&](const Vec3& known) { return Parallel(known, way); })) ways.push_back(way);
      }
  return ways;
}

// With all that stands beside them. Answers whether there was anything new.
bool ReadAll(Shape& shape, const std::set<int>& faces) {
  // Counting what has been read before and after is what lets WallsAlong stop: it goes round again
  // as long as this number grows.
  const std::size_t before = shape.before.read.size();
  std::vector<int> tags;
  for (const int face : faces) tags.push_back(shape.before.faces[face].tag);
  shape.Read(tags);
  return shape.before.read.size() > before;
}

// Whether faces that stand beside each other at lines of one direction can go round a hole: each runs on that way, and
// has one line at most on either side. More faces only bring more lines.
bool CanGoRound(const Shape& shape, const std::set<int>& walls, const Vec3& way) {
  return std::ranges::all_of(walls, [&](int wall) {
    if (!RunsAlong(*shape.before.faces[wall].surface, way)) return false;
    // The first counts the line that runs against the way, the second the one along it, as seen
    // when going round the wall. A flat wall between two others has one of each; a full cylinder
    // has none.
    std::array<int, 2> lines{};
    for (const Net::Loop& loop : shape.before.faces[wall].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = shape.Sides()[fin.edge].Other(wall);
        // An edge with the same wall on both sides is a seam and joins it to nothing. Lines to
        // faces outside the set do not count either.
        if (other == wall || !walls.contains(other) || !IsAlong(shape.before.edges[fin.edge], way)) continue;
        const Arc arc = ArcOf(shape.before, fin);
        if (++lines[Dot(arc.Tangent(arc.within.Middle()), way) > 0] > 1) return false;
      }
    return true;
  });
}

// All that stand beside each other at lines of one direction; none where they cannot go round a hole. A hole that has
// parted a plate ends at the sides of that.
std::set<int> WallsAlong(Shape& shape, int face, const Vec3& way, bool partsPlates) {
  // A sharp convex edge is where a plate ends. A smooth one is left out, since there the wall
  // itself goes on into a rounding.
  const auto endsPlate = [&](int edge) {
    return IsConvex(shape.before, shape.Neighbours(), edge) && !IsSmooth(shape.before, shape.Neighbours(), edge);
  };
  const auto isWall = [&](int edge, int) {
    return edge < 0 || (IsAlong(shape.before.edges[edge], way) && !(partsPlates && endsPlate(edge)));
  };
  std::set<int> walls;
  // What stands beside the walls may not have been read yet, so the set is gathered again after
  // each reading until that brings nothing new. The check comes before the reading, so that a set
  // which has failed already does not draw in still more of the model.
  do {
    walls = ConnectedFaces(shape.before, shape.Sides(), {face}, isWall);
    if (!CanGoRound(shape, walls, way)) return {};
  } while (ReadAll(shape, walls));
  return walls;
}

// How far the walls reach along their way.
Interval ReachOf(const Net& net, const SheetHole& hole) {
  // Starts turned inside out, so that the first point sets both ends. Without any edges it stays
  // so.
  Interval reach{kEndless, -kEndless};
  for (const int wall : hole.walls)
    for (const Net::Loop& loop : net.faces[wall].loops)
      for (const Net::Fin& fin : loop.fins)
        for (const double share : {0.0, 0.25, 0.5, 0.75}) {
          const Arc arc = ArcOf(net, fin);
          const double height = Dot(arc.curve->Point(arc.within.At(share)), hole.way);
          reach.low = std::min(reach.low, height), reach.high = std::max(reach.high, height);
        }
  return reach;
}

// Whether another face is a piece of the same hole, which has cut a plate through.
bool GoesOnElsewhere(Shape& shape, const SheetHole& hole) {
  // The other piece may be far from what has been read so far, so the whole solid is needed here.
  shape.ReadSolid();
  const Net& net = shape.before;
  const Interval reach = ReachOf(net, hole);
  for (int other = 0; other < static_cast<int>(net.faces.size()); ++other) {
    // The pieces lie on the same surface and face the same way, as the two halves of a round hole
    // do when a slit has parted it.
    const auto isOne = [&](int wall) { return FacingOf(net.faces[wall], net.faces[other]) == Facing::Same; };
    if (hole.walls.contains(other) || std::ranges::none_of(hole.walls, isOne)) continue;
    const Interval own = ReachOf(net, {{other}, hole.way});
    // Pieces one above the other belong to different plates and do not count: 0 to 5 and 3 to 8
    // overlap, 0 to 5 and 5 to 8 do not.
    if (own.low < reach.high && own.high > reach.low) return true;
  }
  return false;
}

// The walls of a hole as they were, by their order, from a lid to another one.
class Hollow {
 public:
  Hollow(const Shape& shape, const SheetHole& hole, const Interval& heights)
      : net_(shape.before), sides_(shape.Sides()), hole_(hole) {
    hollow_.body = net_.body;
    // The walls come first, in the order of the set, so that the first face here is the first of
    // hole.walls. They keep their tags, by which the edges of a new cut can be matched with the
    // old ones.
    for (const int wall : hole.walls) {
      const Net::Face& face = net_.faces[wall];
      hollow_.faces.push_back({.tag = face.tag, .surface = face.surface, .forward = face.forward});
    }
    lids_ = hollow_.faces.size();
    // Each lid stands at its height along the way, which must have length one for that. The
    // normals point at each other into the hollow, as those of the walls of a hole do.
    hollow_.faces.push_back({.surface = MakePlane(Frame(heights.low * hole.way, hole.way))});
    hollow_.faces.push_back({.surface = MakePlane(Frame(heights.high * hole.way, -hole.way))});
  }

  // None where they don't go round.
  std::optional<Net> Build() {
    // The rims of each lid are gathered over all walls, since its loop can be closed only when the
    // last one has given its part.
    std::array<std::vector<Net::Fin>, 2> rims;
    int index = 0;
    for (const int wall : hole_.walls) {
      std::vector<Net::Fin> fins;
      std::array<int, 2> lines{-1, -1};  // that lead to each lid
      for (const Net::Loop& loop : net_.faces[wall].loops)
        for (const Net::Fin& fin : loop.fins) {
          if (!IsAlong(net_.edges[fin.edge], hole_.way) || !IsBetweenWalls(fin.edge)) continue;
          const Arc arc = ArcOf(net_, fin);
          int& line = lines[Dot(arc.Tangent(arc.within.Middle()), hole_.way) > 0];
          // A second line on the same side would leave it open which one the rim has to meet.
          if (line >= 0) return std::nullopt;
          line = LineFor(fin.edge);
          fins.push_back({line, fin.forward});
        }
      // A wall has a neighbour on both sides or, as a full cylinder, on neither. With one alone
      // the walls do not close.
      if ((lines[0] < 0) != (lines[1] < 0)) return std::nullopt;
      for (const int lid : {0, 1}) {
        // Going round the wall, one comes to a lid by the line that leads there and goes off by
        // the other, so the two change places from lid to lid.
        const int rim = AddRim(hollow_.faces[index], lid, lines[lid], lines[1 - lid]);
        if (rim < 0) return std::nullopt;
        // The wall and the lid run through their common rim in opposite directions, as two faces
        // at one edge must.
        fins.push_back({rim, true}), rims[lid].push_back({rim, false});
      }
      Reloop(hollow_, index++, fins);
    }
    for (const int lid : {0, 1}) Reloop(hollow_, index + lid, rims[lid]);
    // Since the constructor only Reloop can have changed the number of faces. Another number is
    // refused, because callers find a lid by counting past the walls.
    return hollow_.faces.size() == lids_ + 2 ? std::optional(hollow_) : std::nullopt;
  }

 private:
  bool IsBetweenWalls(int edge) const {
    const auto [left, right] = sides_[edge];
    return left != right && hole_.walls.contains(left) && hole_.walls.contains(right);
  }
  // A line between two walls, from lid to lid.
  int LineFor(int edge) {
    // Both walls at an edge ask for its line, and the second one must get the same. The number is
    // taken before the edge is added, so nothing else may be added to the edges until the end of
    // this method.
    const auto [known, isNew] = lines_.try_emplace(edge, static_cast<int>(hollow_.edges.size()));
    if (!isNew) return known->second;
    Net::Edge line = net_.edges[edge];
    const Vec3 p = line.curve->Point(line.t0);
    std::array<int, 2> ends;
    for (const int lid : {0, 1}) {
      ends[lid] = static_cast<int>(hollow_.vertices.size());
      // Slides the point along the line to the height of the lid: from 4 to a lid at 10 it moves
      // by 6. The line runs along the way, so the point stays on it.
      hollow_.vertices.push_back({.point = p + Dot(LidAt(lid)->Point({}) - p, hole_.way) * hole_.way});
    }
    const bool isUp = Dot(line.curve->Tangent(line.t0), hole_.way) > 0;
    // The curve may run up or down, and the edge with it or against it. If just one of these is
    // reversed, the edge starts at the upper lid; if both are, at the lower one again.
    line.start = ends[isUp != line.forward], line.end = ends[isUp == line.forward];
    // Parameters follow the curve and not the edge, so the first one belongs to the end at which
    // the curve begins, and t0 stays below t1.
    line.t0 = line.curve->Nearest(hollow_.vertices[ends[!isUp]].point);
    line.t1 = line.curve->Nearest(hollow_.vertices[ends[isUp]].point);
    hollow_.edges.push_back(line);
    return known->second;
  }
  int EndOfLine(int line, int lid) const {
    const Net::Edge& edge = hollow_.edges[line];
    const auto heightOf = [&](int vertex) { return Dot(hollow_.vertices[vertex].point, hole_.way); };
    // The lower end belongs to the first lid and the upper one to the second, whichever way the
    // edge runs.
    return (heightOf(edge.start) < heightOf(edge.end)) == (lid == 0) ? edge.start : edge.end;
  }
  // Where a wall meets a lid, from the line that leads there to the one that leads away; a ring without them. The wall
  // lies on its left.
  int AddRim(const Net::Face& wall, int lid, int from, int to) {
    const Vec3 inwards = (lid == 0 ? 1 : -1) * hole_.way;
    // The surfaces may meet in several pieces. The first that passes through both ends and runs
    // the right way round is taken; if there is none, the wall does not reach this lid as it
    // should.
    for (const MeetingPiece& piece : IntersectSurfaces(wall.surface, LidAt(lid)).pieces) {
      if (!piece.curve) continue;
      const Curve& curve = *piece.curve;
      const Range range = curve.Parameters();
      Net::Edge rim{.curve = piece.curve};
      if (from >= 0) rim.start = EndOfLine(from, lid), rim.end = EndOfLine(to, lid);
      const auto at = [&](int vertex) {
        // A ring has no vertices, so it may start anywhere, and the start of the curve will do.
        return vertex < 0 ? range.low : curve.Nearest(hollow_.vertices[vertex].point);
      };
      const auto isOn = [&](int vertex) {
        return vertex < 0 || Distance(curve.Point(at(vertex)), hollow_.vertices[vertex].point) < kNear;
      };
      // Without lines beside it the rim has to close in itself, which only a periodic curve can.
      if (!isOn(rim.start) || !isOn(rim.end) || (from < 0 && !range.periodic)) continue;
      const double start = at(rim.start), end = at(rim.end);
      // The outward normal crossed with the tangent points to the left. If that is into the
      // hollow, the wall lies on the left and the rim follows the curve; otherwise it runs against
      // it.
      rim.forward = Dot(Cross(OutwardAt(wall, curve.Point(start)), curve.Tangent(start)), inwards) > 0;
      rim.t0 = rim.forward ? start : end;
      // A ring takes one whole period. Any other rim ends at the vertex that comes later on the
      // curve, counted on from t0.
      rim.t1 = from < 0 ? rim.t0 + range.Length() : range.Wrap(rim.forward ? end : start, rim.t0);
      if (rim.t1 <= rim.t0) continue;
      hollow_.edges.push_back(rim);
      return static_cast<int>(hollow_.edges.size()) - 1;
    }
    return -1;
  }

  const SurfacePtr& LidAt(int lid) const { return hollow_.faces[lids_ + lid].surface; }

  const Net& net_;
  const std::vector<Around::Sides>& sides_;
  const SheetHole& hole_;
  Net hollow_;
  std::size_t lids_;          // the first of them
  std::map<int, int> lines_;  // by edge of the net
};

std::optional<SheetHole> FindHole(Shape& shape, int face, const std::vector<Vec3>& ways, bool partsPlates) {
  for (const Vec3& way : ways) {
    const SheetHole hole{WallsAlong(shape, face, way, partsPlates), way, partsPlates};
    if (hole.walls.empty()) continue;
    // The heights of the walls themselves do here, since this hollow only has to show whether they
    // close and which way they face.
    const std::optional<Net> hollow = Hollow(shape, hole, ReachOf(shape.before, hole)).Build();
    // The walls of a hole look into the hollow, which makes its volume negative; those of a boss
    // look away from it. The search elsewhere comes last, since it reads the whole solid.
    if (hollow && VolumeOf(*hollow) < 0 && !(partsPlates && GoesOnElsewhere(shape, hole))) return hole;
  }
  return std::nullopt;
}

// First with all walls that stand beside each other. Only if these make no hole are the sides of a
// parted plate left out of them.
std::optional<SheetHole> FindHole(Shape& shape, int face, const std::vector<Vec3>& ways) {
  const std::optional<SheetHole> hole = FindHole(shape, face, ways, false);
  return hole ? hole : FindHole(shape, face, ways, true);
}

// The faces on which a hole's rims lie and all that they go on into, by side of the sheet.
std::vector<std::set<int>> SidesOfSheet(const Net& net, const std::vector<Around::Sides>& sides, std::set<int> rims) {
  const auto goesOn = [&](int edge, int face) {
    if (edge < 0) return true;
    // One point of the edge stands for all of it.
    const Vec3 p = ArcOf(net, {edge, true}).Start();
    const auto [left, right] = sides[edge];
    return face >= 0 && AreSmoothAt(p, net.faces[left], net.faces[right]);
  };
  std::vector<std::set<int>> found;
  // Each round takes away all rims that the found side reaches, so a side with several rims comes
  // once. A hole through a flat plate usually gives two sides.
  while (!rims.empty()) {
    found.push_back(ConnectedFaces(net, sides, {*rims.begin()}, goesOn));
    for (const int face : found.back()) rims.erase(face);
  }
  return found;
}

// The holes to which faces belong. None where no side of one goes on anywhere, or a face belongs to none though all
// must.
std::vector<SheetHole> FindHoles(Shape& shape, const std::set<int>& faces, bool mustAll) {
  std::vector<SheetHole> holes;
  std::set<int> known, rims;
  for (const int face : faces) {
    // The other walls of a hole that has been found need no search of their own, and it is not
    // listed twice.
    if (known.contains(face)) continue;
    const std::optional<SheetHole> hole = FindHole(shape, face, WaysAlong(shape.before, face));
    if (!hole && mustAll) return {};
    if (!hole) continue;
    known.insert(hole->walls.begin(), hole->walls.end());
    const std::set<int> round = shape.FacesRound(hole->walls);
    rims.insert(round.begin(), round.end());
    holes.push_back(*hole);
  }
  // Whether a rim goes on into another face shows only when its neighbours have been read. At
  // least one must do so smoothly, as the side of a plate does into a bend; holes in a plain block
  // are left alone.
  ReadAll(shape, rims);
  const auto goesOn = [&](int rim) { return SidesOfSheet(shape.before, shape.Sides(), {rim}).front().size() > 1; };
  return std::ranges::any_of(rims, goesOn) ? holes : std::vector<SheetHole>();
}

// Places all over a lid, those at its rim first: just within it, where a hole that touches a side takes nothing.
struct LidPlaces {
  std::vector<Vec3> points;
  std::size_t atRim = 0;
};
// The lid must be a plane, as those of a Hollow are.
LidPlaces PlacesOn(const Patch& lid) {
  constexpr int kPlaces = 12;  // on each edge, and across
  LidPlaces places;
  const Frame& frame = As<Plane>(lid.surface)->frame;
  Box box;
  const auto inwardsFrom = [&](const Arc& arc, double t) {
    return Cross(lid.NormalAt(arc.curve->Point(t)), arc.Tangent(t));
  };
  for (const std::vector<Arc>& loop : lid.loops)
    for (std::size_t k = 0; k < loop.size(); ++k)
      for (int i = 0; i < kPlaces; ++i) {
        // In a loop of one arc, such as a circle, the arc before is that arc itself.
        const Arc &arc = loop[k], &before = loop[(k + loop.size() - 1) % loop.size()];
        // An arc that is run backwards has its ends exchanged, so that the first place is always
        // at the corner where it starts.
        const double t = (arc.forward ? arc.within : Interval{arc.within.high, arc.within.low}).At(i / double{kPlaces});
        Vec3 inwards = inwardsFrom(arc, t);
        // At a corner both edges push the place inwards, or it would still lie on one of them.
        // Between edges along x and y the step goes the same way in both.
        if (i == 0) inwards = inwards + inwardsFrom(before, before.forward ? before.within.high : before.within.low);
        places.points.push_back(arc.curve->Point(t) + kBeside * inwards);
        box.Add(frame.Local(places.points.back()));
      }
  places.atRim = places.points.size();
  for (int i = 1; i < kPlaces; ++i)
    for (int k = 1; k < kPlaces; ++k) {
      // An even grid of 11 by 11 over the box of the rim, of which those places count that lie on
      // the lid and not in an opening or outside.
      const Vec3 p = frame.origin + Interval{box.low.x, box.high.x}.At(i / double{kPlaces}) * frame.x +
                     Interval{box.low.y, box.high.y}.At(k / double{kPlaces}) * frame.y;
      if (HoldingOf(lid, p)) places.points.push_back(p);
    }
  return places;
}

// From side to side of the sheet, along a way through some places. Of several plates that nearest to the old one
// counts. None where the rim does not lie in the sheet all round, or the way runs along in it there and comes out on
// the side where it went in.
std::optional<Interval> ReachThrough(const Net& body, const std::vector<std::set<int>>& sides, const LidPlaces& places,
                                     const Vec3& way, const Interval& was) {
  std::vector<std::pair<Patch, std::size_t>> patches;  // each with its side
  for (std::size_t side = 0; side < sides.size(); ++side)
    for (const int face : sides[side]) patches.push_back({PatchOf(body, face), side});
  struct Plate {
    Interval within{-kEndless, kEndless};
    std::size_t in = 0, out = 0;  // the sides
  };
  Interval reach{kEndless, -kEndless};
  for (std::size_t i = 0; i < places.points.size(); ++i) {
    const Vec3& p = places.points[i];
    // The line starts at height zero, so that its parameter is the height along the way and can be
    // compared with the old reach.
    const Line line(p - Dot(p, way) * way, way);
    std::vector<std::pair<double, std::size_t>> in, out;
    for (const auto& [patch, side] : patches)
      for (const CurveHit& hit : IntersectCurve(line, line.Parameters(), *patch.surface))
        if (HoldingOf(patch, hit.point)) (Dot(patch.NormalAt(hit.point), way) > 0 ? out : in).push_back({hit.t, side});
    std::optional<Plate> nearest;
    const auto distanceOf = [&](const Plate& plate) {
      // Zero where a plate overlaps the old reach, otherwise the gap between them: a plate from 10
      // to 12 is 5 away from 0 to 5.
      return std::max({0.0, plate.within.low - was.high, was.low - plate.within.high});
    };
    for (const auto& [high, behind] : out) {
      Plate plate{{-kEndless, high}, 0, behind};
      // Of the places where the line goes in below, the nearest one belongs to this exit. With
      // entries at 0 and 10 and exits at 3 and 13 the plates are 0 to 3 and 10 to 13, and an old
      // reach of 9 to 12 chooses the second.
      for (const auto& [low, side] : in)
        if (low < high && low > plate.within.low) plate.within.low = low, plate.in = side;
      // Where it goes in by the end of a plate it comes out of that alone.
      const auto isBetween = [&](const auto& other) {
        return other.first > plate.within.low && other.first < high - kLinear;
      };
      if (!std::isfinite(plate.within.low) || std::ranges::any_of(out, isBetween)) continue;
      if (!nearest || distanceOf(plate) < distanceOf(*nearest)) nearest = plate;
    }
    // In a sheet whose rims all hang together there is one side only, so the two cannot be told
    // apart and any plate counts.
    const bool leadsThrough = nearest && (sides.size() == 1 || nearest->in != nearest->out);
    // At the rim each line must lead through. Farther in, one that does not is simply passed over,
    // since the sheet may have other openings there.
    if (!leadsThrough && i < places.atRim) return std::nullopt;
    if (leadsThrough)
      reach.low = std::min(reach.low, nearest->within.low), reach.high = std::max(reach.high, nearest->within.high);
  }
  return reach;
}

// The tags of the faces round each edge or vertex.
using FacesRound = std::vector<std::set<int>>;
FacesRound RoundEdges(const Net& net, const Around& around) {
  FacesRound round(net.edges.size());
  // A side without a face is left out, so an edge that bounds nothing gets an empty set and is not
  // named.
  for (std::size_t i = 0; i < round.size(); ++i)
    for (const int face : {around.sides[i].left, around.sides[i].right})
      if (face >= 0) round[i].insert(net.faces[face].tag);
  return round;
}
FacesRound RoundVertices(const Net& net, const Around& around) {
  FacesRound round(net.vertices.size());
  for (std::size_t i = 0; i < round.size(); ++i)
    for (const int face : around.faces[i]) round[i].insert(net.faces[face].tag);
  return round;
}

// What lies between the same faces as before is the same.
template <class Items>
void NameAsBefore(const Items& before, const FacesRound& were, Items& items, const FacesRound& are) {
  // Tags that are still in use must not be given a second time. Items without faces do not hold
  // theirs.
  std::set<int> taken;
  for (std::size_t i = 0; i < items.size(); ++i)
    if (!are[i].empty()) taken.insert(items[i].tag);
  // Several edges can lie between the same two faces, so one set may stand for several tags.
  std::multimap<std::set<int>, int> free;
  for (std::size_t i = 0; i < before.size(); ++i)
    if (!taken.contains(before[i].tag)) free.emplace(were[i], before[i].tag);
  for (std::size_t i = 0; i < items.size(); ++i) {
    // An item that has a tag keeps it; only new ones, whose tag is zero, look for one.
    const auto same = items[i].tag || are[i].empty() ? free.end() : free.find(are[i]);
    if (same == free.end()) continue;
    items[i].tag = same->second;
    // Each old tag goes to one item at most. If a set has more new items than old tags, the rest
    // stay without.
    free.erase(same);
  }
}

// The round faces into which a side goes on.
std::vector<int> BendsBeside(const Shape& shape, int side) {
  // A bend that meets the side at several edges is listed as often.
  std::vector<int> bends;
  for (const Net::Loop& loop : shape.before.faces[side].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = shape.Sides()[fin.edge].Other(side);
      if (IsSmooth(shape.before, shape.Neighbours(), fin.edge) && As<Cylinder>(shape.before.faces[other].surface))
        bends.push_back(other);
    }
  return bends;
}

// What stands on a side where a bend beside it comes to lie, or close before.
std::vector<int> ReachedBy(const Shape& shape, int bend, int side) {
  const auto *was = As<Cylinder>(shape.before.faces[bend].surface),
             *is = As<Cylinder>(shape.wished.faces[bend].surface);
  const auto* plane = As<Plane>(shape.before.faces[side].surface);
  std::vector<int> reached;
  if (!is || !plane) return reached;
  // Lies in the side and square to the axis of the bend, so distances along it tell how near
  // something is to the bend.
  const Vec3 across = Cross(was->frame.z, plane->frame.z);
  const auto beyond = [&](const Vec3& p, const Cylinder& at) { return Dot(p - at.frame.origin, across); };
  const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, side));
  if (!inside) return reached;
  // The inside of the side tells on which hand the bend lies; from here on, greater values are
  // farther towards the bend and past it.
  const double onward = beyond(*inside, *was) < 0 ? 1 : -1;
  for (const Net::Loop& loop : shape.before.faces[side].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Arc arc = ArcOf(shape.before, fin);
      const int wall = shape.Sides()[fin.edge].Other(side);
      const auto isNear = [&](double share) {
        // One radius before the new axis is where the bend begins. With a radius of 2 and the axis
        // at 20, whatever reaches 18 or more counts.
        return onward * beyond(arc.curve->Point(arc.within.At(share)), *is) > -is->radius;
      };
      if (wall != bend && std::ranges::any_of(std::array{0.0, 0.25, 0.5, 0.75}, isNear)) reached.push_back(wall);
    }
  return reached;
}

// Where some points have gone with a plane.
class MovedPoints {
 public:
  MovedPoints(const std::vector<Vec3>& points, const Plane& plane) {
    for (const Vec3& p : points) {
      // The old corners are dropped onto the plane where it is now, which is where they go if the
      // side moves along its normal.
      const Vec3 place = plane.Point(plane.Nearest(p));
      places_.emplace_back(Dot(place, kAslant), place);
    }
    // Hold searches by halves and needs this order.
    std::ranges::sort(places_, {}, &std::pair<double, Vec3>::first);
  }
  bool Hold(const Vec3& p) const {
    const double at = Dot(p, kAslant);
    // Along a direction of about length one, two points differ by hardly more than their distance,
    // so a narrow window holds all that can be the same point. Within it each is compared in full.
    auto place = std::ranges::lower_bound(places_, at - 2 * kLinear, {}, &std::pair<double, Vec3>::first);
    for (; place != places_.end() && place->first < at + 2 * kLinear; ++place)
      if (SamePoint(place->second, p)) return true;
    return false;
  }

 private:
  static constexpr Vec3 kAslant{0.53, 0.61, 0.59};  // few points lie alike along it
  std::vector<std::pair<double, Vec3>> places_;
};

}  // namespace

std::optional<SheetHole> FindHoleThrough(Shape& shape, int wall, const Vec3& normal) {
  std::vector<Vec3> ways = WaysAlong(shape.before, wall);
  // A way that lies in the sheet cannot lead through it, so just those with a part along the
  // normal are tried.
  std::erase_if(ways, [&](const Vec3& way) { return std::abs(Dot(way, normal)) < kSmooth; });
  return FindHole(shape, wall, ways);
}

// The faces are the walls in the order of hole.walls, then the lower lid and the upper one.
std::optional<Net> HollowAsItWas(const Shape& shape, const SheetHole& hole, const Interval& heights) {
  return Hollow(shape, hole, heights).Build();
}

std::optional<Net> HollowAsWished(const Shape& shape, const SheetHole& hole, const Interval& heights) {
  const std::optional<Net> was = HollowAsItWas(shape, hole, heights);
  if (!was) return std::nullopt;
  // The edges and faces hang together as before; only the surfaces are exchanged, and Placement
  // then has to bring the rest to them.
  Net is = *was;
  Motions motions(is.faces.size());
  std::size_t i = 0;
  for (const int wall : hole.walls) {
    is.faces[i].surface = shape.wished.faces[wall].surface, is.faces[i].forward = shape.wished.faces[wall].forward;
    // A wall that has been tilted or turned out of the way no longer fits between lids that stand
    // square to it.
    if (!RunsAlong(*is.faces[i].surface, hole.way)) return std::nullopt;
    motions[i++] = shape.motions[wall];
  }
  return Placement(*was, is, motions, Guide()).Run() ? std::optional(is) : std::nullopt;
}

// A bent sheet has an inner and an outer round face about one axis, with different radii and
// facing opposite ways: 1 and 3 where the sheet is 2 thick. Any partner in the net counts, so the
// answer depends on what has been read.
bool IsBend(const Net& net, int face) {
  const Net::Face& f = net.faces[face];
  const auto* own = As<Cylinder>(f.surface);
  return own && std::ranges::any_of(net.faces, [&](const Net::Face& other) {
           const auto* back = As<Cylinder>(other.surface);
           return back && other.forward != f.forward && own->radius != back->radius &&
                  Parallel(own->frame.z, back->frame.z) &&
                  Length(Cross(back->frame.origin - own->frame.origin, own->frame.z)) < kLinear;
         });
}

std::set<int> FindBendsWithoutRelief(const Shape& shape, const Faults& faults) {
  std::set<int> bends;
  for (const int vertex : faults.missedVertices) {
    const std::vector<int>& faces = shape.Neighbours().faces[vertex];
    const Vec3& p = shape.before.vertices[vertex].point;
    const auto isSideOf = [&](int bend, int side) {
      // The side must face square to the axis and also to the bend's own normal at the vertex. If
      // the axis runs along z and the bend faces x there, the side faces y.
      const Vec3 out = OutwardAt(shape.before.faces[side], p);
      return As<Plane>(shape.before.faces[side].surface) && !shape.IsChanged(side) &&
             std::abs(Dot(out, As<Cylinder>(shape.before.faces[bend].surface)->frame.z)) < kSmooth &&
             std::abs(Dot(out, OutwardAt(shape.before.faces[bend], p))) < kSmooth;
    };
    for (const int bend : faces)
      if (shape.IsChanged(bend) && IsBend(shape.before, bend) &&
          std::ranges::any_of(faces, [&](int side) { return isSideOf(bend, side); }))
        bends.insert(bend);
  }
  return bends;
}

bool UseUpAPlate(const Shape& shape, const Passings& passings) {
  // Round the floor of a tray stand walls that hold together without it. A plate ends somewhere, or has flanges all
  // round that do not touch each other.
  const auto isFloor = [&](int side) {
    const Patch patch = PatchOf(shape.before, side);
    const auto wallAt = [&](const Net::Fin& fin) { return shape.Sides()[fin.edge].Other(side); };
    const auto ends = [&](const Net::Fin& fin) {
      // An edge without a wall is answered first, since the lines below look up that wall.
      if (wallAt(fin) < 0) return true;
      if (!IsSmooth(shape.before, shape.Neighbours(), fin.edge))
        return IsConvex(shape.before, shape.Neighbours(), fin.edge);
      const Net::Face& other = shape.before.faces[wallAt(fin)];
      return As<Cylinder>(other.surface) && other.forward;
    };
    for (std::size_t i = 0; i < patch.loops.size(); ++i) {
      const std::vector<Net::Fin>& fins = shape.before.faces[side].loops[i].fins;
      // Only what stands round the outside matters; the walls of openings in the side tell nothing
      // about a tray.
      if (!SweepOf(patch, patch.loops[i]).IsOuter()) continue;
      for (std::size_t k = 0; k < fins.size(); ++k) {
        // The last edge is compared with the first, so that the ring of walls is checked all the
        // way round.
        const int wall = wallAt(fins[k]), next = wallAt(fins[(k + 1) % fins.size()]);
        if (ends(fins[k]) || (wall != next && std::ranges::count(shape.FacesBeside(wall, nullptr), next) == 0))
          return false;
      }
    }
    return true;
  };
  // Those of a boss and a hole may look as if they were its sides, one above the other.
  const auto liesBefore = [&](int side, int other) {
    const Patch patch = PatchOf(shape.before, other);
    // A single point inside, dropped onto the other face, decides. Where none is found the sides
    // do not count as lying before each other.
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, side));
    return inside && HoldingOf(patch, patch.surface->Point(patch.surface->Nearest(*inside)));
  };
  // Both sides turn about what lies before the inner one. The round edges of a rib do not.
  const auto turnAlike = [&](int side, int other) {
    if (isFloor(side) || (!liesBefore(side, other) && !liesBefore(other, side))) return false;
    for (const int inner : BendsBeside(shape, side))
      for (const int outer : BendsBeside(shape, other)) {
        const Net::Face &bend = shape.before.faces[inner], &back = shape.before.faces[outer];
        const Frame &axis = As<Cylinder>(bend.surface)->frame, &otherAxis = As<Cylinder>(back.surface)->frame;
        // The inner face of one bend is hollow and the outer one of the other is round, and their
        // common direction alone is not enough: the outer axis must also lie in front of the inner
        // side, so that both turn towards the same hand.
        if (!bend.forward && back.forward && Parallel(axis.z, otherAxis.z) &&
            HeightOver(shape.before.faces[side], otherAxis.origin) > kLinear)
          return true;
      }
    return false;
  };
  return std::ranges::any_of(passings.by, [&](const auto& passing) {
    return std::ranges::any_of(OpposedTo(shape, passing.first, passing.second.mutual), [&](int side) {
      // Which of the two is the inner side is not known, so both orders are tried.
      return turnAlike(passing.first, side) || turnAlike(side, passing.first);
    });
  });
}

bool RunPastABend(const Shape& shape, const Net& cut) {
  const Net& before = shape.before;
  // A side may have been cut into several pieces with the same tag, and the corners of all of them
  // count.
  std::multimap<int, const Net::Face*> left;  // by tag
  for (const Net::Face& face : cut.faces)
    if (!IsGone(face)) left.emplace(face.tag, &face);

  // Beside a narrower flange a side may end beyond the plane in which it meets its bend, and stay there when that moves
  // in. It has run past when it gets a corner farther beyond than all had been.
  const auto runsPast = [&](int side, const Net::Fin& fin, const std::vector<Vec3>& old, const std::vector<Vec3>& now) {
    const int bend = shape.Sides()[fin.edge].Other(side);
    const auto* is = bend < 0 ? nullptr : As<Cylinder>(shape.wished.faces[bend].surface);
    const auto* plane = As<Plane>(shape.wished.faces[side].surface);
    if (!is || !left.contains(before.faces[bend].tag)) return false;
    // The side still touches the bend if the axis is one radius away from its plane: with a radius
    // of 3, a height of 3 does and 3.5 does not.
    if (std::abs(std::abs(plane->Height(is->frame.origin)) - is->radius) > kLinear) return false;  // they have parted
    const Arc line = ArcOf(before, fin);
    // Points out of the side across their common line, towards the bend. The direction taken from
    // the new axis is turned to agree with it, since its own sign is arbitrary.
    const Vec3 onward = Cross(line.Tangent(line.within.low), OutwardAt(before.faces[side], line.Start()));
    const Vec3 across = Cross(is->frame.z, plane->frame.z), way = Dot(across, onward) < 0 ? -across : across;
    const auto reachOf = [](const std::vector<Vec3>& corners, const Vec3& from, const Vec3& along) {
      // Starting at zero, corners that lie behind count as no reach at all.
      double reach = 0;
      for (const Vec3& p : corners) reach = std::max(reach, Dot(p - from, along));
      return reach;
    };
    const double reach = reachOf(now, is->frame.origin, way);
    // If the old corners stood 2 beyond the line, new ones at 1.5 beyond the axis are no worse
    // than before, but at 4 the side has run past.
    return reach > kLinear && reach > reachOf(old, line.Start(), onward) + kLinear &&
           IsSmooth(before, shape.Neighbours(), fin.edge) && IsBend(before, bend);
  };
  for (int side = 0; side < static_cast<int>(before.faces.size()); ++side) {
    const auto* plane = As<Plane>(shape.wished.faces[side].surface);
    const auto isRound = [&](const Net::Fin& fin) {
      const int other = shape.Sides()[fin.edge].Other(side);
      return other >= 0 && As<Cylinder>(before.faces[other].surface);
    };
    const std::vector<Net::Loop>& loops = before.faces[side].loops;
    // Most tests below cost more than this one, and runsPast relies on the side being a plane.
    if (!plane ||
        std::ranges::none_of(loops, [&](const auto& loop) { return std::ranges::any_of(loop.fins, isRound); }))
      continue;
    std::vector<Vec3> old, now;  // corners, the second without those that it had
    for (const Net::Loop& loop : loops)
      for (const Net::Fin& fin : loop.fins) old.push_back(ArcOf(before, fin).Start());
    // Corners that have merely moved along with the side are known and do not count as new.
    const MovedPoints known(old, *plane);
    for (auto [face, end] = left.equal_range(before.faces[side].tag); face != end; ++face)
      for (const Net::Loop& loop : face->second->loops)
        for (const Net::Fin& fin : loop.fins)
          if (const Vec3 p = ArcOf(cut, fin).Start(); !known.Hold(p)) now.push_back(p);
    if (now.empty()) continue;
    for (const Net::Loop& loop : loops)
      if (std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return runsPast(side, fin, old, now); }))
        return true;
  }
  return false;
}

std::vector<SheetHole> FindChangedHoles(Shape& shape) {
  std::set<int> changed;
  for (int face = 0; face < static_cast<int>(shape.before.faces.size()); ++face)
    if (shape.IsChanged(face)) changed.insert(face);
  // A single changed face that belongs to no hole makes the answer empty, since cutting holes anew
  // could not account for that change.
  return FindHoles(shape, changed, true);
}

std::vector<SheetHole> FindHolesInTheWay(Shape& shape, const std::set<int>& passed) {
  std::set<int> faces = passed, bends;  // those that have moved
  for (int face = 0; face < static_cast<int>(shape.before.faces.size()); ++face)
    if (shape.IsChanged(face) && IsBend(shape.before, face)) bends.insert(face);
  // Without a moved bend nothing is looked for, even if some faces have been passed.
  if (bends.empty()) return {};
  for (int side = 0; side < static_cast<int>(shape.before.faces.size()); ++side)
    for (const int bend : BendsBeside(shape, side)) {
      if (!bends.contains(bend)) continue;
      // Must come before the two questions below, which can name only what has been read. The loop
      // outside asks for the number of faces anew each time and so also takes in those that come
      // with it.
      ReadAll(shape, {side});
      const std::vector<int> beside = shape.FacesBeside(bend, nullptr), reached = ReachedBy(shape, bend, side);
      faces.insert(beside.begin(), beside.end()), faces.insert(reached.begin(), reached.end());
    }
  // What has changed by itself is not in the way, so it goes out at the end, whichever list it
  // came from.
  std::erase_if(faces, [&](int face) { return shape.IsChanged(face); });
  return FindHoles(shape, faces, false);
}

// The body is handed back whole with all holes cut, or not at all: one hole that cannot be
// measured stops the rest.
std::optional<Made> CutAnew(const Shape& shape, const std::vector<SheetHole>& holes, Net body) {
  const std::vector<Around::Sides> sides = SidesOf(body);
  std::vector<Net> hollows;
  Box way;
  for (const SheetHole& hole : holes) {
    std::set<int> rims;
    for (const int rim : shape.FacesRound(hole.walls))
      for (std::size_t i = 0; i < body.faces.size(); ++i)
        if (body.faces[i].tag == shape.before.faces[rim].tag) rims.insert(static_cast<int>(i));
    const Interval was = ReachOf(shape.before, hole);
    const std::optional<Net> there = HollowAsWished(shape, hole, was);
    if (!there) return std::nullopt;
    // The lower lid follows the walls. At the old heights the hollow serves only for its outline,
    // from which the lines through the sheet start.
    const LidPlaces places = PlacesOn(PatchOf(*there, static_cast<int>(hole.walls.size())));
    const auto reach = ReachThrough(body, SidesOfSheet(body, sides, rims), places, hole.way, was);
    if (!reach) return std::nullopt;
    // A tenth more on both sides keeps the lids out of the faces of the sheet: a reach of 0 to 2
    // is cut from -0.2 to 2.2.
    const double beyond = reach->Length() / 10;
    const std::optional<Net> hollow = HollowAsWished(shape, hole, {reach->low - beyond, reach->high + beyond});
    if (!hollow) return std::nullopt;
    for (std::size_t i = 0; i < hollow->faces.size(); ++i) way.Add(BoxOf(PatchOf(*hollow, static_cast<int>(i))));
    hollows.push_back(*hollow);
  }
  // Only now, after all holes have been measured, since the sides and rims above are indices into
  // the body as it came.
  for (const Net& hollow : hollows) Append(body, hollow);
  std::optional<Made> cut = CutHollowsOut(std::move(body), way);
  if (cut) NameAsBefore(shape, cut->body);
  return cut;
}

// Edges and vertices are matched by the tags of the faces round them, so those of the faces have
// to be right before this is called.
void NameAsBefore(const Shape& shape, Net& now) {
  const Net& before = shape.before;
  const Around was(before), is(now);
  NameAsBefore(before.edges, RoundEdges(before, was), now.edges, RoundEdges(now, is));
  NameAsBefore(before.vertices, RoundVertices(before, was), now.vertices, RoundVertices(now, is));
}

}  // namespace toolkit

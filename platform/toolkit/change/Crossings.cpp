/*
 * Takes cylinders that run through one another apart and closes them again, so that their meeting
 * can be worked out anew. OpenCrossings drops the loops made of shared edges from the net and
 * notes an open end for those that wind round the wall. JoinAcross then pairs the ends that lie on
 * one surface with a shared ring, or closes a single one with a flat face. Both use the same face
 * numbers for the shape and the net, so these must agree.
 */
#include "toolkit/change/Crossings.h"

#include "kernel/model/Call.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether two faces are bores that cross, or bars.
bool DoCross(const Net::Face& a, const Net::Face& b) {
  // Equal senses mean two bores or two bars; a bar in a bore does not count, nor do parallel axes.
  const auto *first = As<Cylinder>(a.surface), *second = As<Cylinder>(b.surface);
  return first && second && a.forward == b.forward && !Parallel(first->frame.z, second->frame.z);
}

bool IsCrossing(const Shape& shape, int edge) {
  const auto [left, right] = shape.Sides()[edge];
  return left >= 0 && right >= 0 && DoCross(shape.before.faces[left], shape.before.faces[right]);
}

// The edges at which such walls end where one of them has changed, or got another end. What else ends there with them
// belongs to that.
std::set<int> FindCrossings(const Shape& shape) {
  const std::vector<Net::Face>& faces = shape.before.faces;
  std::vector<char> hasChanged;  // by face
  for (int face = 0; face < std::ssize(faces); ++face) {
    const auto isEnd = [&](int other) { return shape.IsChanged(other) && !DoCross(faces[face], faces[other]); };
    // A wall also counts as changed when a face beside it has, unless that is a wall it crosses: a
    // bore whose flat bottom moves, for instance.
    hasChanged.push_back(shape.IsChanged(face) || (As<Cylinder>(faces[face].surface) &&
                                                   std::ranges::any_of(shape.FacesBeside(face, nullptr), isEnd)));
  }
  std::set<int> crossings;
  for (int edge = 0; edge < std::ssize(shape.before.edges); ++edge)
    if (IsCrossing(shape, edge) && (hasChanged[shape.Sides()[edge].left] || hasChanged[shape.Sides()[edge].right]))
      crossings.insert(edge);
  const auto isKnown = [&](const Net::Fin& fin) { return crossings.contains(fin.edge); };
  // One known edge brings in the other crossing edges of its loop, and these may lie in loops of
  // further walls. So it goes round until nothing is added.
  for (std::size_t count = 0; count < crossings.size();) {
    count = crossings.size();
    for (const Net::Face& face : faces)
      for (const Net::Loop& loop : face.loops)
        if (As<Cylinder>(face.surface) && std::ranges::any_of(loop.fins, isKnown))
          for (const Net::Fin& fin : loop.fins)
            if (IsCrossing(shape, fin.edge)) crossings.insert(fin.edge);
  }
  return crossings;
}

Vec3 MiddleOf(const std::vector<Arc>& loop) {
  Vec3 sum;
  // The end of an arc is left out, as it is the start of the next one and would count twice.
  for (const Arc& arc : loop)
    for (const double share : {0.0, 0.25, 0.5, 0.75}) sum += arc.curve->Point(arc.within.At(share));
  return sum / (4.0 * static_cast<double>(loop.size()));
}

// About the axis of a wall. Answers the edge.
int AddRing(const Cylinder& wall, const Vec3& middle, Net& net) {
  const Vec3 &axis = wall.frame.z, &origin = wall.frame.origin;
  const CurvePtr ring = MakeCircle(wall.frame.MovedTo(origin + Dot(middle - origin, axis) * axis), wall.radius);
  net.edges.push_back({.curve = ring, .t0 = 0, .t1 = kTurn});
  return static_cast<int>(net.edges.size()) - 1;
}

void JoinRound(const OpenEnd& below, const OpenEnd& above, Net& net) {
  constexpr double kAside = 0.4371;  // of the way: halfway it would touch what it comes to lie flush with
  const Vec3 place = below.middle + kAside * (above.middle - below.middle);
  const int edge = AddRing(*As<Cylinder>(net.faces[below.face].surface), place, net);
  // The two faces use the one edge in opposite senses. On a bar the lower part has it against the
  // ring's direction and the upper part along it; on a bore it is the other way round.
  const bool looksOut = net.faces[below.face].forward;
  net.faces[below.face].loops.push_back({.fins = {{edge, !looksOut}}});
  net.faces[above.face].loops.push_back({.fins = {{edge, looksOut}}});
}

void CloseLevel(const OpenEnd& end, const Patch& before, Net& net) {
  const auto &wall = *As<Cylinder>(net.faces[end.face].surface), &other = *As<Cylinder>(net.faces[end.other].surface);
  // The part of the axis that is square to the other axis. With it the next lines find where this
  // axis comes nearest to the other: for a wall along z through the origin and another along x
  // through (0, 3, 5) that is (0, 0, 5). Parallel walls would divide by zero, but DoCross has
  // excluded them.
  const Vec3 &axis = wall.frame.z, across = Cross(other.frame.z, Cross(axis, other.frame.z));
  const Vec3 between = other.frame.origin - wall.frame.origin;
  const Vec3 place = wall.frame.origin + Dot(between, across) / Dot(axis, across) * axis;
  // A bar that lies above the place gets an end that looks down, a bore above it a bottom that
  // looks up.
  const bool isAbove = Dot(BoxOf(before).Centre() - place, axis) > 0, looksOut = net.faces[end.face].forward;
  const int edge = AddRing(wall, place, net);
  // What is bored looks back from its bottom, a bar on from its end.
  const bool looksUp = isAbove != looksOut;
  net.faces[end.face].loops.push_back({.fins = {{edge, !looksUp}}});
  net.faces.push_back({.surface = MakePlane(wall.frame.MovedTo(place)), .forward = looksUp});
  net.faces.back().loops.push_back({.fins = {{edge, looksUp}}});
}

}  // namespace

bool HasCrossings(const Shape& shape) { return !FindCrossings(shape).empty(); }

std::optional<std::vector<OpenEnd>> OpenCrossings(const Shape& shape, Net& net) {
  const std::set<int> crossings = FindCrossings(shape);
  std::vector<OpenEnd> ends;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (!As<Cylinder>(net.faces[i].surface)) continue;
    const Patch patch = PatchOf(shape.before, face);
    std::vector<Net::Loop> left;
    for (std::size_t k = 0; k < patch.loops.size(); ++k) {
      const Net::Loop& loop = net.faces[i].loops[k];
      const auto isCrossing = [&](const Net::Fin& fin) { return crossings.contains(fin.edge); };
      if (std::ranges::none_of(loop.fins, isCrossing)) {
        left.push_back(loop);
        continue;
      }
      // Faces before this one may have lost loops already, so the net is of no use to the caller
      // after this.
      if (!std::ranges::all_of(loop.fins, isCrossing)) return std::nullopt;
      const int other = shape.Sides()[loop.fins[0].edge].Other(face);
      // A loop that does not wind is a mere window in the wall. It is dropped without an end, and
      // the wall closes over it.
      if (SweepOf(patch, patch.loops[k]).Winds()) ends.push_back({face, other, MiddleOf(patch.loops[k])});
    }
    net.faces[i].loops = std::move(left);
  }
  return ends;
}

void JoinAcross(const Shape& shape, std::vector<OpenEnd> ends, Net& net) {
  while (!ends.empty()) {
    const int first = ends.front().face;
    const auto rest =
        std::ranges::stable_partition(ends, [&](const OpenEnd& end) { return shape.IsOneSurface(first, end.face); });
    std::vector<OpenEnd> own(ends.begin(), rest.begin());
    ends.erase(ends.begin(), rest.begin());
    const Vec3 axis = As<Cylinder>(net.faces[first].surface)->frame.z;
    std::ranges::sort(own, {}, [&](const OpenEnd& end) { return Dot(end.middle, axis); });
    // What runs through it lies between: else two walls end there that only stand in line.
    const auto areOne = [&](const OpenEnd& below, const OpenEnd& above) {
      // Where a bore is crossed by another, with ends at -2 and 2 along its axis, the middle at 0
      // is hollow, as the bore itself is, and the two parts become one. For bars the middle has to
      // be in material.
      const Vec3 middle = (below.middle + above.middle) / 2;
      return below.face != above.face &&
             IsInMaterial(TheModel(), shape.before.body, middle) == shape.before.faces[first].forward;
    };
    for (std::size_t i = 0; i < own.size(); ++i) {
      if (i + 1 < own.size() && areOne(own[i], own[i + 1])) {
        JoinRound(own[i], own[i + 1], net);
        ++i;
      } else {
        CloseLevel(own[i], PatchOf(shape.before, own[i].face), net);
      }
    }
  }
}

}  // namespace toolkit

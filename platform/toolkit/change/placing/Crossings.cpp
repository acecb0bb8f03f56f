/*
 * Parts cylindrical walls that run into each other, bores or bars, where a change touches them, so
 * that each wall has ends of its own again. The constructor marks the edges concerned in `kinds_`.
 * Open takes their loops out of the net, makes cut rims whole, and pairs the ends of each wall;
 * ends that only a crossing had made go to `joints_` or `levels_`. Join then closes those with
 * rings and flat faces, and NameAgain gives the tags of lost pieces and crossing edges to their
 * successors in the body. Open has to come before both, as it fills the lists that they read.
 */
#include "toolkit/change/placing/Crossings.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "kernel/model/Call.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

Vec3 MiddleOf(const std::vector<Arc>& loop) {
  Vec3 sum;
  // The share 1 is left out, as the next arc starts there and the point would count twice. The
  // loop must have an arc, since the sum is divided by their number.
  for (const Arc& arc : loop)
    for (const double share : {0.0, 0.25, 0.5, 0.75}) sum += arc.curve->Point(arc.within.At(share));
  return sum / (4.0 * static_cast<double>(loop.size()));
}

// About the axis of a wall. Answers the edge.
int AddRing(const Cylinder& wall, const Vec3& middle, Net& net) {
  // Of the middle only its height on the axis counts, so a lopsided loop gives a ring square to
  // the wall as well. The ring has no vertices and turns about the axis of this wall's own frame,
  // on which the sense of its fins depends.
  const Vec3 &axis = wall.frame.z, &origin = wall.frame.origin;
  const CurvePtr ring = MakeCircle(wall.frame.MovedTo(origin + Dot(middle - origin, axis) * axis), wall.radius);
  net.edges.push_back({.curve = ring, .t0 = 0, .t1 = kTurn});
  return static_cast<int>(net.edges.size()) - 1;
}

// The edge runs from its end to its start.
void Turn(Net& net, int edge) {
  // The curve stays, and with ends, sense and fins all flipped together each loop still runs round
  // its face as before.
  std::swap(net.edges[edge].start, net.edges[edge].end);
  net.edges[edge].forward = !net.edges[edge].forward;
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops)
      for (Net::Fin& fin : loop.fins)
        if (fin.edge == edge) fin.forward = !fin.forward;
}

// Only its curve does.
void Reverse(Net::Edge& edge) {
  const Vec3 end = edge.curve->Point(edge.t1);
  const bool isClosed = SamePoint(edge.curve->Point(edge.t0), end);
  edge.curve = edge.curve->Reversed(), edge.forward = !edge.forward;
  const Range range = edge.curve->Parameters();
  const double length = edge.t1 - edge.t0;
  // The reversed curve starts where the old one ended. On a ring, or a closed curve that is not
  // periodic, the nearest parameter could be that of either end, so the start of the range is
  // taken. The length of the interval is kept.
  edge.t0 = edge.start < 0 || (isClosed && !range.periodic) ? range.low : edge.curve->Nearest(end);
  edge.t1 = edge.t0 + length;
}

}  // namespace

Crossings::Crossings(const Shape& shape, const std::set<int>& removed)
    : shape_(shape), removed_(removed), kinds_(shape.before.edges.size()) {
  // The order matters: AddToRemoved asks which wall a bottom belongs to, and FindEdges counts what
  // has been added to the removed faces as changed.
  FindBottoms();
  AddToRemoved();
  FindEdges();
}

// A plane ends a drilled wall, or a bar, where it closes that all round. The floor of a pocket has other sides, too.
void Crossings::FindBottoms() {
  const std::vector<Net::Face>& faces = shape_.before.faces;
  bottomOf_.assign(faces.size(), -1);
  for (int face = 0; face < std::ssize(faces); ++face)
    for (const Net::Loop& loop : faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int wall = shape_.Sides()[fin.edge].Other(face);
        const auto* round = wall < 0 ? nullptr : As<Cylinder>(faces[wall].surface);
        const auto* plane = As<Plane>(faces[face].surface);
        // The edge at the end of a bar, whose wall looks forward, is convex, and that at the
        // bottom of a bore is concave, hence the comparison. The mouth of a bore is convex while
        // its wall looks back, so the face round it is no bottom.
        if (plane && round && Parallel(plane->frame.z, round->frame.z) &&
            IsConvex(shape_.before, shape_.Neighbours(), fin.edge) == faces[wall].forward)
          bottomOf_[face] = wall;
      }
  const auto hasSides = [&](int face) {
    return std::ranges::any_of(FinsRound(faces[face]), [&](const Net::Fin& fin) {
      const int beside = shape_.Sides()[fin.edge].Other(face);
      return beside >= 0 && !As<Cylinder>(faces[beside].surface) && bottomOf_[beside] < 0;
    });
  };
  // A face that is struck off no longer counts as a bottom for its neighbours, which may have to
  // go in turn. So it is repeated until a round strikes off nothing.
  for (bool isAny = true; std::exchange(isAny, false);)
    for (int face = 0; face < std::ssize(faces); ++face)
      if (bottomOf_[face] >= 0 && hasSides(face)) bottomOf_[face] = -1, isAny = true;
}

// Whether a piece of a wall has no end of its own: others have cut it off all round.
bool Crossings::IsCutOff(int face) const {
  if (!As<Cylinder>(shape_.before.faces[face].surface)) return false;
  const Patch patch = PatchOf(shape_.before, face);
  // A loop that winds about the axis would be an end. Here there are only loops that do not, and
  // beyond them only other walls or their bottoms.
  return std::ranges::none_of(patch.loops, [&](const auto& loop) { return SweepOf(patch, loop).Winds(); }) &&
         std::ranges::all_of(shape_.FacesBeside(face, nullptr), [&](int beside) { return WallOf(beside) >= 0; });
}

void Crossings::AddToRemoved() {
  std::vector<int> walls, left;
  for (const int face : removed_)
    if (WallOf(face) >= 0) walls.push_back(WallOf(face));
  // Bottoms and cut-off pieces of a removed wall have to go with it. They are gathered first and
  // compared with the walls that were asked for.
  for (int face = 0; face < std::ssize(bottomOf_) && !walls.empty(); ++face)
    if (bottomOf_[face] >= 0 || IsCutOff(face)) left.push_back(face);
  for (const int face : left)
    if (std::ranges::any_of(walls, [&](int wall) { return AreOneWall(wall, WallOf(face)); })) removed_.insert(face);
}

// A cylinder is its own wall, a bottom answers the wall that it ends, and -1 stands for any other
// face.
int Crossings::WallOf(int face) const {
  return As<Cylinder>(shape_.before.faces[face].surface) ? face : bottomOf_[face];
}

// Whether two faces are bores that are open to each other, or bars that stand in each other, or their ends.
bool Crossings::DoCross(int face, int other) const {
  const int a = WallOf(face), b = WallOf(other);
  if (a < 0 || b < 0 || shape_.before.faces[a].forward != shape_.before.faces[b].forward) return false;
  const Frame &own = As<Cylinder>(shape_.before.faces[a].surface)->frame,
              &its = As<Cylinder>(shape_.before.faces[b].surface)->frame;
  // Walls about one axis, such as the steps of a stepped bore, do not cross: one ends at the
  // other. Parallel ones whose axes lie apart do.
  return !Parallel(own.z, its.z) || Length(Cross(its.origin - own.origin, own.z)) > kLinear;
}

bool Crossings::IsCrossing(int edge) const {
  const auto [left, right] = shape_.Sides()[edge];
  // Two bores leave a convex edge where they meet and two bars a concave one, so convexity must
  // differ from the way the wall looks, just opposite to the test for a bottom.
  return left >= 0 && right >= 0 && DoCross(left, right) && !IsSmooth(shape_.before, shape_.Neighbours(), edge) &&
         IsConvex(shape_.before, shape_.Neighbours(), edge) != shape_.before.faces[WallOf(left)].forward;
}

bool Crossings::AreOneWall(int face, int other) const {
  const std::vector<Net::Face>& faces = shape_.before.faces;
  return FacingOf(faces[face], faces[other]) == Facing::Same && shape_.IsOneSurface(face, other);
}

bool Crossings::IsOpen(const Net::Loop& loop) const {
  return std::ranges::any_of(loop.fins, [&](const Net::Fin& fin) { return kinds_[fin.edge] != Kind::Stays; });
}

// The edges at which walls end where one of them has changed, or got another end.
void Crossings::FindEdges() {
  const std::vector<Net::Face>& faces = shape_.before.faces;
  std::vector<char> hasChanged;  // by face
  for (int face = 0; face < std::ssize(faces); ++face) {
    const auto isChanged = [&](int one) { return shape_.IsChanged(one) || removed_.contains(one); };
    // A changed neighbour that merely crosses this wall does not count, as the edge between the
    // two is marked through that neighbour anyway. Otherwise one change would run on along a whole
    // row of crossing walls.
    const auto isEnd = [&](int other) { return isChanged(other) && !DoCross(face, other); };
    hasChanged.push_back(isChanged(face) || (As<Cylinder>(faces[face].surface) &&
                                             std::ranges::any_of(shape_.FacesBeside(face, nullptr), isEnd)));
  }
  for (int edge = 0; edge < std::ssize(kinds_); ++edge)
    if (IsCrossing(edge) && (hasChanged[shape_.Sides()[edge].left] || hasChanged[shape_.Sides()[edge].right]))
      kinds_[edge] = Kind::Crosses, areAny_ = true;
}

// What else ends there with them belongs to that: other crossings, and rims of which something had cut off a part.
// False where there is more.
bool Crossings::FindOthersThere() {
  const Net& before = shape_.before;
  std::vector<char> isWhole(before.faces.size());  // by face: its wall becomes whole, with all its pieces
  const auto becomesWhole = [&](int face) {
    for (int other = 0; other < std::ssize(before.faces); ++other)
      if (face >= 0 && As<Cylinder>(before.faces[face].surface) && AreOneWall(face, other)) isWhole[other] = true;
  };
  // An edge marked late can open a loop of a face already passed, so another round follows. It
  // comes to an end, since an edge leaves Stays once and does not return.
  for (bool isAny = true; std::exchange(isAny, false);)
    for (int face = 0; face < std::ssize(before.faces); ++face)
      for (const Net::Loop& loop : before.faces[face].loops) {
        const auto isCrossing = [&](const Net::Fin& fin) { return IsCrossing(fin.edge); };
        if (!IsOpen(loop) && !(isWhole[face] && std::ranges::any_of(loop.fins, isCrossing))) continue;
        for (const Net::Fin& fin : loop.fins) {
          Kind& kind = kinds_[fin.edge];
          if (kind != Kind::Stays) continue;
          const Net::Edge& edge = before.edges[fin.edge];
          isAny = true;
          if (isCrossing(fin)) {
            kind = Kind::Crosses;
            continue;
          }
          // A rim can be made whole only if it is now a part with ends, on a curve that closes. A
          // straight edge or a full ring in such a loop means that something else ends there.
          if (edge.start < 0 || !edge.curve->Parameters().periodic) return false;
          kind = Kind::OfRim;
          for (const int side : {shape_.Sides()[fin.edge].left, shape_.Sides()[fin.edge].right}) becomesWhole(side);
        }
        if (!isWhole[face] && IsCutOff(face)) becomesWhole(face);
      }
  return true;
}

// Each rim goes all round again. A plane gets it at once, of a round wall it is an end.
bool Crossings::CloseRims(Net& net) {
  std::map<int, int> pieces;  // of planes that others have parted: each with one before it that a rim goes round, too
  for (int index = 0; index < std::ssize(kinds_); ++index) {
    if (kinds_[index] != Kind::OfRim) continue;
    const auto [left, right] = shape_.Sides()[index];
    if (left < 0 || right < 0) return false;
    const auto isSame = [&](int known) {
      // Pieces of one rim may run opposite ways, with left and right exchanged. Then neither side
      // matches, so two mismatches count as much as two matches.
      return Coincident(*net.edges[known].curve, *net.edges[index].curve) &&
             AreOneWall(shape_.Sides()[known].left, left) == AreOneWall(shape_.Sides()[known].right, right);
    };
    // The rim of a wall that goes is not drawn again, which leaves the face round it closed there.
    if (removed_.contains(left) || removed_.contains(right)) continue;
    if (const auto same = std::ranges::find_if(rims_, isSame); same != rims_.end()) {
      const auto [first, second] = shape_.Sides()[*same];
      for (const int face : {left, right})
        for (const int other : {first, second})
          if (face != other && !As<Cylinder>(net.faces[face].surface) && AreOneWall(face, other)) {
            const auto [whole, piece] = std::minmax(face, other);
            // A piece may meet several others of its plane; it is noted with the lowest, so that
            // each entry leads to a smaller index.
            int& known = pieces.try_emplace(piece, whole).first->second;
            known = std::min(known, whole);
          }
      continue;
    }
    rims_.push_back(index);
    Net::Edge& edge = net.edges[index];
    const Range range = edge.curve->Parameters();
    // The first piece found becomes the whole rim, without vertices and over the full range. Later
    // pieces of it add no loop.
    edge.start = edge.end = -1, edge.t0 = range.low, edge.t1 = range.high;
    for (const int face : {left, right})
      if (!As<Cylinder>(net.faces[face].surface)) net.faces[face].loops.push_back({.fins = {{index, face == left}}});
  }
  // From the highest index down, so that loops pass on along a chain. With 5 going to 3 and 3 to
  // 1, those of 5 reach 1; the other way round they would be left in 3.
  for (const auto& [piece, whole] : std::views::reverse(pieces)) {
    std::vector<Net::Loop>& loops = net.faces[piece].loops;
    std::ranges::move(loops, std::back_inserter(net.faces[whole].loops));
    loops.clear();
  }
  return true;
}

// From below.
std::vector<Crossings::End> Crossings::EndsOf(const std::vector<int>& wall) const {
  const Net& before = shape_.before;
  const Vec3 axis = As<Cylinder>(before.faces[wall[0]].surface)->frame.z;
  std::vector<End> ends;
  for (const int face : wall) {
    const Patch patch = PatchOf(before, face);
    const bool runsAlong = Dot(As<Cylinder>(before.faces[face].surface)->frame.z, axis) > 0;
    for (std::size_t k = 0; k < patch.loops.size(); ++k) {
      const std::vector<Net::Fin>& fins = before.faces[face].loops[k].fins;
      const auto isOfRim = [&](const Net::Fin& fin) { return kinds_[fin.edge] == Kind::OfRim; };
      const Sweep sweep = SweepOf(patch, patch.loops[k]);
      if (!sweep.Winds() || std::ranges::any_of(fins, isOfRim)) continue;
      // A loop that turns the positive way bounds the wall from below in the frame of its own
      // face. Where that axis runs against the one of the first face, below and above change
      // places.
      End& end = ends.emplace_back(face, (sweep.uTurns > 0) == runsAlong, runsAlong, MiddleOf(patch.loops[k]));
      for (const Net::Fin& fin : fins)
        if (kinds_[fin.edge] == Kind::Crosses) end.others.push_back(WallOf(shape_.Sides()[fin.edge].Other(face)));
    }
  }
  for (const int rim : rims_) {
    const auto [left, right] = shape_.Sides()[rim];
    for (const int face : {left, right}) {
      if (std::ranges::count(wall, face) == 0) continue;
      const Arc arc = ArcOf(before, {rim, face == left});
      const double middle = arc.within.Middle();
      // Outward normal cross tangent points into the face. If that goes up the axis, the wall lies
      // above the rim, and this is its low end.
      const Vec3 p = arc.curve->Point(middle), inwards = Cross(OutwardAt(before.faces[face], p), arc.Tangent(middle));
      const Range range = arc.curve->Parameters();
      // Two points half a period apart lie opposite each other on a circle, so their mean is its
      // centre, though the edge as read covers only a part.
      const Vec3 centre = (arc.curve->Point(range.low) + arc.curve->Point(range.Middle())) / 2;
      ends.push_back({face, Dot(inwards, axis) > 0, true, centre, {rim, face == left}});
    }
  }
  std::ranges::stable_sort(ends, {}, [&](const End& end) { return Dot(end.middle, axis); });
  return ends;
}

// Gives a wall its ends. False when these do not tell where it lies, or where it gets another form, as by a draft.
bool Crossings::CloseWall(const std::vector<int>& wall, Net& net) {
  if (std::ranges::any_of(wall, [&](int face) { return !As<Cylinder>(net.faces[face].surface); })) return false;
  std::vector<End> ends;
  for (const End& end : EndsOf(wall)) {
    // Of two that follow each other and look the same way it had ended at one only because something runs through it.
    const bool isAgain = !ends.empty() && ends.back().isLow == end.isLow;
    if (!isAgain)
      ends.push_back(end);
    else if (ends.back().GoesOn() && !end.GoesOn())
      ends.back() = end;
    else if (ends.back().GoesOn() == end.GoesOn())
      return false;
  }
  // Neighbours differ by now, so with an even number that starts low they alternate, and each two
  // of them bound one part of the wall.
  if (ends.empty() || ends.size() % 2 || !ends.front().isLow) return false;

  std::set<int> owners;
  for (std::size_t i = 0; i < ends.size(); i += 2) {
    End &low = ends[i], &top = ends[i + 1];
    // A rim may touch several pieces of the wall, so it takes the face of the end across from it.
    // Two ends that still name different faces bound no single part.
    if (low.rim.edge >= 0) low.face = top.face;
    if (top.rim.edge >= 0) top.face = low.face;
    if (low.face != top.face) return false;
    owners.insert(low.face);
    for (const End& end : {low, top})
      if (end.rim.edge >= 0) net.faces[end.face].loops.push_back({.fins = {end.rim}});
  }
  // What runs through it lies between two parts: else two walls end there that only stand in line.
  const auto areOne = [&](const End& below, const End& above) {
    // The point halfway between the two parts was empty if a bore ran through there, and solid if
    // a bar did, which is just how the wall looks. Two blind bores in line have material between
    // them and stay apart.
    const Vec3 middle = (below.middle + above.middle) / 2;
    return below.GoesOn() && above.GoesOn() && below.face != above.face &&
           IsInMaterial(TheModel(), shape_.before.body, middle) == shape_.before.faces[below.face].forward;
  };
  for (std::size_t i = 0; i < ends.size(); ++i) {
    if (!ends[i].GoesOn()) continue;
    if (!ends[i].isLow && i + 1 < ends.size() && areOne(ends[i], ends[i + 1]))
      joints_.emplace_back(ends[i], ends[i + 1]), ++i;
    else
      levels_.push_back(ends[i]);
  }
  // A piece that owns no part must have nothing left; a loop still on it would belong to no part.
  return std::ranges::all_of(wall, [&](int face) { return owners.contains(face) || net.faces[face].loops.empty(); });
}

// False where something else hangs on what is to go.
bool Crossings::FillRemoved(Net& net) const {
  for (const int face : removed_) {
    for (const Net::Loop& loop : net.faces[face].loops) {
      // Open has already taken the crossing loops away, so what is left must be a single closed
      // edge with a face beyond it, in which it can be filled like a hole.
      const int other = loop.fins.size() == 1 ? shape_.Sides()[loop.fins[0].edge].Other(face) : -1;
      if (other < 0) return false;
      if (removed_.contains(other)) continue;
      std::vector<Net::Loop>& loops = net.faces[other].loops;
      const auto rim = std::ranges::find_if(
          loops, [&](const Net::Loop& own) { return !own.fins.empty() && own.fins[0].edge == loop.fins[0].edge; });
      const Patch patch = PatchOf(net, other);
      // Only a hole can be dropped. An outer boundary, or an end that winds round a wall, would
      // leave the other face unbounded there.
      if (rim == loops.end() || !SweepOf(patch, patch.loops[rim - loops.begin()]).IsHole()) return false;
      loops.erase(rim);
    }
    TakeOut(net, face);
  }
  return true;
}

bool Crossings::Open(Net& net) {
  if (!FindOthersThere()) return false;
  const Net& before = shape_.before;
  std::vector<int> opened;
  for (int face = 0; face < std::ssize(before.faces); ++face)
    if (std::erase_if(net.faces[face].loops, [&](const Net::Loop& loop) { return IsOpen(loop); }))
      opened.push_back(face);
  // `way_` takes in the bounds of the edges as they were, before anything is rebuilt.
  for (int edge = 0; edge < std::ssize(kinds_); ++edge)
    if (kinds_[edge] != Kind::Stays) way_.Add(before.edges[edge].curve->Bounds(IntervalOf(before.edges[edge])));
  if (!CloseRims(net)) return false;
  std::set<int> left(opened.begin(), opened.end());
  while (!left.empty()) {
    const int first = *left.begin();
    std::vector<int> wall;
    std::ranges::copy_if(left, std::back_inserter(wall), [&](int face) { return AreOneWall(first, face); });
    for (const int face : wall) left.erase(face);
    const auto goes = std::ranges::count_if(wall, [&](int face) { return removed_.contains(face); });
    // A wall whose opened pieces all go needs no ends, FillRemoved deals with it. One of which
    // only some go is refused.
    if (goes == std::ssize(wall)) continue;
    if (goes || (As<Cylinder>(before.faces[first].surface) && !CloseWall(wall, net))) return false;
  }
  if (!FillRemoved(net)) return false;
  // A surface that closes in itself may do without loops, and one that waits for a ring from Join
  // gets its loop there. Other faces have been merged into another piece, and are noted so that
  // NamePieces can find their successors.
  for (const int face : opened)
    if (!IsGone(net.faces[face]) && net.faces[face].loops.empty() && !Closes(*net.faces[face].surface)) {
      const auto isEnd = [&](const End& end) { return end.face == face; };
      if (std::ranges::any_of(levels_, isEnd) ||
          std::ranges::any_of(joints_, [&](const auto& joint) { return isEnd(joint.first) || isEnd(joint.second); }))
        continue;
      TakeOut(net, face);
      gone_.push_back(face);
    }
  return true;
}

void Crossings::JoinRound(const End& below, const End& above, Net& net) {
  const Vec3 place = below.middle + kAmid * (above.middle - below.middle);
  const int edge = AddRing(*As<Cylinder>(net.faces[below.face].surface), place, net);
  // The ring turns about the axis of the lower part, so its way is used for both. With both faces
  // forward and running along, the lower one takes the ring backward and the upper one forward, as
  // two faces at one edge must.
  AddEnd(below, edge, below.runsAlong, net), AddEnd(above, edge, below.runsAlong, net);
}

void Crossings::CloseLevel(const End& end, Net& net) const {
  const auto& wall = *As<Cylinder>(net.faces[end.face].surface);
  const Vec3& axis = wall.frame.z;
  // Of several it ends at the first.
  std::optional<double> level;
  for (const int face : end.others) {
    const Frame& other = As<Cylinder>(shape_.wished.faces[face].surface)->frame;
    if (Parallel(axis, other.z)) continue;
    // This finds the point of the wall's axis nearest to the other axis. For a wall along z from
    // the origin and another along x through (0, 5, 10), `across` is z and `at` is 10.
    const Vec3 across = Cross(other.z, Cross(axis, other.z));
    const double at = Dot(other.origin - wall.frame.origin, across) / Dot(axis, across);
    // A low end lies at the highest of the crossing axes and a top end at the lowest. Where the
    // frame runs against the order of the ends, greater and smaller are exchanged.
    const bool isFirst = !level || (at > *level) == (end.isLow == end.runsAlong);
    if (isFirst) level = at;
  }
  const Vec3 place = wall.frame.origin + level.value_or(0) * axis;
  const int edge = AddRing(wall, place, net);
  AddEnd(end, edge, end.runsAlong, net);
  // The flat face takes the ring against the wall. For a bar that ends on top, the wall's fin is
  // backward, so the plane is forward and looks up; for a bore with its bottom below, the same
  // signs make it look up into the bore.
  const bool runsAlong = net.faces[end.face].loops.back().fins[0].forward;
  // What is bored looks back from its bottom, a bar on from its end.
  net.faces.push_back({.surface = MakePlane(wall.frame.MovedTo(place)), .forward = !runsAlong});
  net.faces.back().loops.push_back({.fins = {{edge, !runsAlong}}});
}

// A ring about the axis of a wall bounds that from above or below.
void Crossings::AddEnd(const End& end, int ring, bool runsAlong, Net& net) {
  Net::Face& face = net.faces[end.face];
  // A forward face is bounded from below by a ring that turns with its axis and from above by one
  // against it. Either a face that looks back or a ring about the opposite axis reverses this, and
  // both together cancel.
  face.loops.push_back({.fins = {{ring, (end.isLow == runsAlong) == face.forward}}});
}

void Crossings::Join(Net& net) const {
  for (const auto& [below, above] : joints_) JoinRound(below, above, net);
  for (const End& end : levels_) CloseLevel(end, net);
}

void Crossings::NameAgain(Net& body) const {
  // Faces come first, since edges are recognized by the tags of the faces beside them.
  NamePieces(body);
  NameEdges(body);
}

void Crossings::NameEdges(Net& body) const {
  const std::vector<Around::Sides> sides = SidesOf(body);
  const auto tagOf = [](const Net& net, int face) { return face < 0 ? 0 : net.faces[face].tag; };
  for (int old = 0; old < std::ssize(kinds_); ++old) {
    const Net::Edge& was = shape_.before.edges[old];
    if (kinds_[old] != Kind::Crosses || !was.tag) continue;
    const int left = tagOf(shape_.before, shape_.Sides()[old].left),
              right = tagOf(shape_.before, shape_.Sides()[old].right);
    const Vec3 middle = was.curve->Point(IntervalOf(was).Middle());
    int next = -1;
    double least = kEndless;
    for (int edge = 0; edge < std::ssize(body.edges); ++edge) {
      const int a = tagOf(body, sides[edge].left), b = tagOf(body, sides[edge].right);
      // An edge that has a tag is passed over, so two old edges between the same faces cannot end
      // up on one new edge. Of the others the nearest to the old middle is taken.
      if (body.edges[edge].tag || std::minmax(a, b) != std::minmax(left, right)) continue;
      const double distance = Distance(
          middle, body.edges[edge].curve->Point(body.edges[edge].curve->Nearest(middle, IntervalOf(body.edges[edge]))));
      if (distance < least) least = distance, next = edge;
    }
    if (next < 0) continue;
    body.edges[next].tag = was.tag;
    // Turn also flips `forward`, so the sense of the curve can be compared only after it. `sides`
    // is then out of date for this edge, which does no harm, as its new tag keeps it from being
    // looked at again.
    if (tagOf(body, sides[next].left) != left) Turn(body, next);
    if (body.edges[next].forward != was.forward) Reverse(body.edges[next]);
  }
}

void Crossings::NamePieces(Net& body) const {
  for (const int piece : gone_) {
    const Net::Face& wished = shape_.wished.faces[piece];
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape_.before, piece));
    if (!inside || !wished.tag) continue;
    // The point inside the old piece is carried along with its motion. The first untagged face
    // that contains it and looks the same way is taken for its successor.
    const Vec3 p = shape_.motions[piece] ? shape_.motions[piece]->Point(*inside) : *inside;
    for (int face = 0; face < std::ssize(body.faces); ++face)
      if (!body.faces[face].tag && FacingOf(body.faces[face], wished) == Facing::Same && Contains(body, face, p)) {
        body.faces[face].tag = wished.tag, body.faces[face].from.clear();
        break;
      }
  }
}

}  // namespace toolkit

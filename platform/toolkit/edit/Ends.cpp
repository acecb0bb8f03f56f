/*
 * Closes the open boundaries of a net with faces in the planes told by the turn known for each
 * boundary edge: below zero it is a foot, above zero a mouth. End groups the boundary into
 * stretches by plane and cuts them off one by one; each cut adds a face and lengthens the
 * stretches beside it. CloseEnd goes on until nothing is open, CloseSides until only the stretches
 * meant to stay open are left, and ClosesAsItWas tries both on copies and compares them with the
 * body. WayOut, GapBefore and LeadOut serve another task: the direction, distance and move that
 * carry a rim on along its walls.
 */
#include "toolkit/edit/Ends.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/edit/Covers.h"
#include "toolkit/edit/Trace.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

// Stands for a stretch whose plane nothing has told. Such stretches are not united with each
// other, and they have no frame to ask for.
constexpr int kUnknown = -1;

// Turns are looked up by the first origin of an edge. An edge without origin, or with one that has
// no turn, gives nothing, which is not the same as a turn of 0.
std::optional<double> TurnAt(const Net& net, const Turns& turns, const Net::Fin& fin) {
  const std::vector<int>& from = net.edges[fin.edge].from;
  const auto turn = from.empty() ? turns.end() : turns.find(from.front());
  return turn == turns.end() ? std::nullopt : std::optional(turn->second);
}
// Where the tool went on smoothly, as a bend into its plate.
bool IsSmooth(double turn) { return std::abs(std::sin(turn)) < kSmooth; }

bool LieIn(const Surface& surface, const Net& net, const Fins& fins) {
  return std::ranges::all_of(fins, [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(net, fin);
    return LiesOn(*arc.curve, arc.within, surface);
  });
}
// As FacingIn, of a face with that boundary.
Facing FacingOfRim(const Surface& surface, const Net& net, const Fins& boundary, const Vec3& outwards) {
  // Only a plane can answer anything but No. Its normal must run parallel to the given direction
  // and all edges must lie in it; the sign of the dot product then tells Same from Opposed.
  const Plane* const plane = As<Plane>(surface);
  if (!plane || Length(Cross(plane->frame.z, outwards)) > kSmooth || !LieIn(surface, net, boundary)) return Facing::No;
  return Dot(plane->frame.z, outwards) > 0 ? Facing::Same : Facing::Opposed;
}

// Whether a boundary is more than one foot or mouth.
bool LacksFaces(const Net& net, const Turns& turns, const Fins& boundary) {
  // Feet are -1, mouths 1, and smooth or unknown edges 0. Turns of a quarter circle downwards all
  // round give -1 throughout and lack nothing, but one upward turn among them makes the boundary
  // mixed.
  const auto kindOf = [&](const Net::Fin& fin) {
    const auto turn = TurnAt(net, turns, fin);
    return !turn || IsSmooth(*turn) ? 0 : *turn < 0 ? -1 : 1;
  };
  return std::ranges::any_of(boundary, [&](const Net::Fin& fin) { return kindOf(fin) != kindOf(boundary[0]); });
}

// Works directly on the net it is given, so a failed attempt can leave faces, edges and corners
// behind, and callers that may fail hand in a copy. The stretches keep the order of the boundary
// and form a ring; each holds an index into the planes, which stays valid because planes are only
// ever added.
class End {
 public:
  End(Net& net, const Turns& turns, const Fins& boundary) : net_(net) {
    const Around around(net);
    // The longest edge knows best how a plane runs.
    std::vector<std::pair<double, std::size_t>> longest;
    for (std::size_t i = 0; i < boundary.size(); ++i) {
      const Arc arc = ArcOf(net, boundary[i]);
      // The length is negated so that the plain ascending sort puts the longest first. The index
      // goes along because stretches are filled in by length but must stand in the order of the
      // boundary.
      longest.push_back({-arc.curve->Bounds(arc.within).Diagonal(), i});
    }
    std::ranges::sort(longest);
    stretches_.resize(boundary.size());
    for (const auto& [length, i] : longest) stretches_[i] = StretchAt(boundary[i], around, turns);
    // Smooth edges wait for this second pass, since EndOfFillet looks first among the planes that
    // the sharp edges have told.
    for (const auto& [length, i] : longest)
      if (stretches_[i].plane == kUnknown) GoOnSmoothly(i, boundary, around, turns);
    Unite();
  }

  std::optional<std::vector<EndPlane>> Close() {
    const auto isJoined = [](const Stretch& stretch) { return stretch.stays || stretch.plane == kUnknown; };
    if (stretches_.size() < 2) return {};  // it stood in one plane, which is not here
    // This has to be asked before the marks are cleared below: it holds only where each stretch is
    // a mouth with a known plane.
    const bool isOpenAllRound = std::ranges::none_of(stretches_, isJoined);
    // Copied now, because JoinInNewPlane may add planes during the cuts that the body never told.
    const std::vector<EndPlane> ends = planes_;
    const auto tool = static_cast<std::ptrdiff_t>(net_.faces.size());
    for (Stretch& stretch : stretches_) stretch.stays = false;
    // Each cut takes one stretch out of the ring, so this comes to an end; the last one left is
    // the rim of the final face.
    while (stretches_.size() > 1)
      if (!CutOff()) return {};
    if (!AddSide(stretches_[0].fins)) return {};
    // Else it is no hollow, but a side of the body itself.
    const auto looksBack = [this](const Net::Face& side) { return LooksBack(side); };
    if (isOpenAllRound && !std::all_of(net_.faces.begin() + tool, net_.faces.end(), looksBack)) return {};
    return ends;
  }

  // What stands out stays open at its feet, a hollow everywhere else. False where that is the other way round.
  bool CloseSides(bool isOpenAtFeet, int levelWith) {
    // From here on the mark means open, no longer foot. With isOpenAtFeet false a foot becomes
    // false and is closed, while a mouth becomes true and stays; a stretch without a plane stays
    // open either way.
    for (Stretch& side : stretches_) side.stays = side.plane == kUnknown || side.stays == isOpenAtFeet;
    if (std::ranges::none_of(stretches_, &Stretch::stays)) return false;
    // Stretches without a plane are marked already, so IsLevel, which needs the frame of the
    // plane, is not asked about them.
    for (Stretch& side : stretches_) side.stays = side.stays || IsLevel(side, levelWith);
    if (std::ranges::all_of(stretches_, &Stretch::stays)) return false;
    const auto tool = static_cast<std::ptrdiff_t>(net_.faces.size());
    while (!std::ranges::all_of(stretches_, &Stretch::stays))
      if (!CutOff()) return false;
    const auto looksBack = [this](const Net::Face& side) { return LooksBack(side); };
    return std::none_of(net_.faces.begin() + tool, net_.faces.end(), looksBack);
  }

 private:
  // Edges in a row that ended at one face.
  struct Stretch {
    Fins fins;
    int plane = kUnknown;
    bool stays = false;  // open; at first a foot
  };

  // Turns the normal of the wall about the edge to get that of the neighbour it had. A boundary
  // edge has a face on one side and -1 on the other, so the larger index is the wall. A turn of 0
  // keeps the normal, a quarter turn upwards points it away from the wall, and one downwards
  // points it back over the wall.
  Frame BeyondAt(const Net::Fin& fin, const Around& around, double turn) const {
    const auto [left, right] = around.sides[fin.edge];
    const Arc arc = ArcOf(net_, {fin.edge, left >= 0});
    const double t = arc.within.Middle();
    const Vec3 p = arc.curve->Point(t), up = OutwardAt(net_.faces[std::max(left, right)], p);
    return Frame(p, std::cos(turn) * up + std::sin(turn) * Cross(arc.Tangent(t), up));
  }
  // A fillet that rises from a plane stands on it, too.
  bool IsFootAt(const Net::Fin& fin, const Around& around, double turn) const {
    if (!IsSmooth(turn)) return turn < 0;
    const auto [left, right] = around.sides[fin.edge];
    const Net::Face beyond{.surface = MakePlane(BeyondAt(fin, around, turn))};
    return RiseOf(net_.faces[std::max(left, right)], ArcOf(net_, {fin.edge, left >= 0}), beyond) > 0;
  }
  std::set<int> WallAt(const Net::Fin& fin, const Around& around) const {
    const auto [left, right] = around.sides[fin.edge];
    const std::vector<int>& from = net_.faces[std::max(left, right)].from;
    return {from.begin(), from.end()};
  }
  // Without a turn, or with a smooth one, the stretch starts with no plane. Walls are noted for
  // feet only, and an edge that does not lie in the plane told by its middle stays without one,
  // too.
  Stretch StretchAt(const Net::Fin& fin, const Around& around, const Turns& turns) {
    const auto turn = TurnAt(net_, turns, fin);
    if (!turn || IsSmooth(*turn)) return {{fin}};
    const bool isFoot = *turn < 0;
    const int plane =
        Add({fin}, {MakePlane(BeyondAt(fin, around, *turn)), isFoot ? WallAt(fin, around) : std::set<int>()});
    return {{fin}, plane, plane != kUnknown && isFoot};
  }
  // The plane into which a fillet runs: where others have ended, or where it goes on round a corner. None for a bend,
  // which goes on into its plate.
  SurfacePtr EndOfFillet(std::size_t place, const Fins& boundary, const Around& around, const Turns& turns) const {
    const Net::Fin& own = boundary[place];
    const Frame frame = BeyondAt(own, around, 0);
    for (const EndPlane& known : planes_)
      if (FacingOfRim(*known.surface, net_, {own}, frame.z) == Facing::Same) return known.surface;
    const Arc arc = ArcOf(net_, own);
    const Vec3 along = arc.Tangent(arc.within.Middle());
    // Of the plane through another edge that runs into it, the longer the farther that lies aside.
    const auto normalWith = [&](const Net::Fin& other) {
      const auto turn = TurnAt(net_, turns, other);
      if (!turn || !IsSmooth(*turn)) return Vec3();
      const Frame there = BeyondAt(other, around, 0);
      const Vec3 way = there.origin - frame.origin, normal = Cross(along, way);
      const bool isInPlane = Length(there.z - frame.z) < kSmooth && std::abs(Dot(way, frame.z)) < kSmooth * Length(way);
      if (!isInPlane || Length(normal) < kSmooth * Length(way)) return Vec3();
      return Dot(normal, frame.z) > 0 ? normal : -normal;
    };
    const std::size_t count = boundary.size();
    const Net::Fin &before = boundary[(place + count - 1) % count], &after = boundary[(place + 1) % count];
    // Edges farther round are used only if one right beside this edge shares the plane. Otherwise
    // it counts as a bend.
    if (Length(normalWith(before)) == 0 && Length(normalWith(after)) == 0) return nullptr;
    Vec3 normal;  // the fillet itself is too narrow to tell it
    for (const Net::Fin& fin : boundary)
      if (const Vec3 other = normalWith(fin); Length(other) > Length(normal) + kLinear) normal = other;
    return MakePlane(Frame(frame.origin, Unit(normal)));
  }
  void GoOnSmoothly(std::size_t place, const Fins& boundary, const Around& around, const Turns& turns) {
    const Net::Fin& own = boundary[place];
    const SurfacePtr plane = TurnAt(net_, turns, own) ? EndOfFillet(place, boundary, around, turns) : nullptr;
    if (!plane) return;
    const bool isFoot = IsFootAt(own, around, 0);
    // A bend leads into both sides of its plate, and stands on one of them.
    const auto isOtherSide = [&](const Net::Fin& fin) {
      const auto turn = TurnAt(net_, turns, fin);
      return turn && Length(BeyondAt(fin, around, *turn).z + As<Plane>(plane)->frame.z) < kSmooth &&
             IsFootAt(fin, around, *turn);
    };
    // The edge on the far side of the plate keeps no plane, where an opposite edge has already
    // been found to be the foot.
    if (!isFoot && std::ranges::any_of(boundary, isOtherSide)) return;
    stretches_[place].plane = Add({own}, {plane, isFoot ? WallAt(own, around) : std::set<int>()});
    stretches_[place].stays = isFoot;
  }

  // Whether a side looks the other way than the body did there.
  bool LooksBack(const Net::Face& side) const {
    // The planes hold normals as the body had them, so Opposed means that the new face would look
    // into what was the inside there.
    return std::ranges::any_of(
        planes_, [&](const EndPlane& end) { return FacingIn(*end.surface, net_, side) == Facing::Opposed; });
  }

  void Unite() {
    // The index stands still after a union, so a run of equal planes becomes one stretch. Planes
    // 0, 0, 1, 0 become 0, 1, 0 and then, across the end of the ring, 1, 0: the last stretch takes
    // in the first, whose removal moves it down by one. The edges thus stay in the order of the
    // boundary.
    for (std::size_t i = 0; i < stretches_.size() && stretches_.size() > 1;) {
      const std::size_t next = (i + 1) % stretches_.size();
      if (stretches_[i].plane == kUnknown || stretches_[i].plane != stretches_[next].plane) {
        ++i;
        continue;
      }
      Fins& fins = stretches_[i].fins;
      fins.insert(fins.end(), stretches_[next].fins.begin(), stretches_[next].fins.end());
      stretches_[i].stays = stretches_[i].stays || stretches_[next].stays;
      stretches_.erase(stretches_.begin() + static_cast<std::ptrdiff_t>(next));
      if (next < i) --i;
    }
  }

  // With a side of a body.
  bool IsLevel(const Stretch& stretch, int body) const {
    Box room;
    for (const Net::Fin& fin : stretch.fins) {
      const Arc arc = ArcOf(net_, fin);
      room.Add(arc.curve->Bounds(arc.within));
    }
    // No body, given as 0, is level with nothing. A face that is not forward looks against its
    // surface, so there the plane has to be opposed to the surface for both to look the same way.
    return body && std::ranges::any_of(FacesNear(body, room.Grown(kLinear)), [&](int face) {
             const Target side = AsItIs(face);
             return FacingOfRim(*side.surface, net_, stretch.fins, FrameOf(stretch).z) ==
                    (side.forward ? Facing::Same : Facing::Opposed);
           });
  }
  // In which those edges lie.
  int Add(const Fins& fins, const EndPlane& plane) {
    const Vec3& normal = As<Plane>(plane.surface)->frame.z;
    // A known plane is shared even if it looks the other way, and it keeps the normal with which
    // it was first added.
    const auto holds = [&](const EndPlane& other) {
      return FacingOfRim(*other.surface, net_, fins, normal) != Facing::No;
    };
    const auto known = std::ranges::find_if(planes_, holds);
    if (known == planes_.end()) {
      if (!LieIn(*plane.surface, net_, fins)) return kUnknown;
      return planes_.push_back(plane), static_cast<int>(planes_.size()) - 1;
    }
    known->walls.insert(plane.walls.begin(), plane.walls.end());
    return static_cast<int>(known - planes_.begin());
  }

  // How the faces beside the one over a stretch meet: straight between its ends, or at a corner.
  struct Joint {
    std::optional<Vec3> corner = {};
    SurfacePtr plane = nullptr;  // in which those beside it lie, where nothing else has told that
  };
  using Join = std::optional<Joint> (End::*)(const Stretch&, const Stretch&, const Stretch&) const;

  // One stretch gets a face of its own, and those beside it go on along that. Of several the one that adds least.
  bool CutOff() {
    const std::size_t count = stretches_.size();
    // The ways are tried in order, and a later one only where the earlier fits no stretch. Within
    // one, the length of the new edges decides: a straight line over 3 and 4 adds 5, a right
    // corner there adds 7. Differences within kLinear leave the first one found.
    for (const Join join : {&End::JoinInPlane, &End::JoinAtCorner, &End::JoinInNewPlane}) {
      std::optional<Joint> best;
      std::size_t place = 0;
      double least = kEndless;
      for (std::size_t i = 0; i < count; ++i) {
        const Stretch& cut = stretches_[i];
        if (cut.plane == kUnknown || cut.stays) continue;
        const auto joint = (this->*join)(stretches_[(i + count - 1) % count], cut, stretches_[(i + 1) % count]);
        if (!joint) continue;
        const Vec3 from = FromOf(cut), to = ToOf(cut), corner = joint->corner.value_or(from);
        const double length = Distance(from, corner) + Distance(corner, to);
        if (length < least - kLinear) least = length, place = i, best = joint;
      }
      if (best) return Cover(place, *best);
    }
    return false;
  }

  std::optional<Joint> JoinInPlane(const Stretch& before, const Stretch&, const Stretch& after) const {
    // With only two stretches left, both neighbours are the same one, and its plane need not be
    // known.
    const bool isOne = &before == &after || (before.plane != kUnknown && before.plane == after.plane);
    return isOne ? std::optional(Joint()) : std::nullopt;
  }
  std::optional<Joint> JoinAtCorner(const Stretch& before, const Stretch& cut, const Stretch& after) const {
    if (before.plane == kUnknown || after.plane == kUnknown) return {};
    const auto boundOf = [this](const Stretch& stretch) { return Bound{FrameOf(stretch).origin, FrameOf(stretch).z}; };
    const std::optional<Vec3> corner = CornerOf(boundOf(before), boundOf(cut), boundOf(after));
    return corner ? std::optional(Joint{corner}) : std::nullopt;
  }
  // Two edges that no face of the body is level with end in one plane all the same, as those of a bend.
  std::optional<Joint> JoinInNewPlane(const Stretch& before, const Stretch& cut, const Stretch& after) const {
    // CloseSides keeps every stretch without a plane open, so this way can only succeed for Close.
    if (before.plane != kUnknown || after.plane != kUnknown || before.stays || after.stays) return {};
    const Arc beside = ArcOf(net_, before.fins.back());
    const Vec3 normal = Cross(ToOf(cut) - FromOf(cut), beside.Tangent(beside.within.Middle()));
    if (Length(normal) < kLinear) return {};
    const SurfacePtr plane = MakePlane(Frame(FromOf(cut), Unit(normal)));
    // If the edges to be covered lay in this plane as well, the new face would fall into the plane
    // of its neighbours.
    const bool isLacking =
        !LieIn(*plane, net_, cut.fins) && LieIn(*plane, net_, before.fins) && LieIn(*plane, net_, after.fins);
    return isLacking ? std::optional(Joint{{}, plane}) : std::nullopt;
  }

  // Named for the line that closes a stretch: it runs from the end of the last edge back to the
  // start of the first.
  const Vec3& FromOf(const Stretch& stretch) const { return PointAt(EndOf(net_, stretch.fins.back())); }
  const Vec3& ToOf(const Stretch& stretch) const { return PointAt(StartOf(net_, stretch.fins.front())); }
  const Frame& FrameOf(const Stretch& stretch) const { return As<Plane>(planes_[stretch.plane].surface)->frame; }
  const Vec3& PointAt(int vertex) const { return net_.vertices[vertex].point; }
  // Nothing is added where both ends are one point, so Cover can ask for both legs even if the
  // corner falls on an end.
  std::optional<Net::Fin> LineBetween(int from, int to) {
    const Vec3 way = PointAt(to) - PointAt(from);
    if (from == to || Length(way) < kLinear) return {};
    Net::Edge line{.curve = MakeLine(PointAt(from), Unit(way)), .start = from, .end = to};
    line.t1 = Length(way);
    net_.edges.push_back(line);
    return Net::Fin{static_cast<int>(net_.edges.size()) - 1, true};
  }
  bool Cover(std::size_t place, const Joint& joint) {
    const std::size_t count = stretches_.size();
    Stretch &before = stretches_[(place + count - 1) % count], &after = stretches_[(place + 1) % count];
    if (joint.plane) {
      before.plane = after.plane = Add(before.fins, {joint.plane});
    }
    // A copy, since the stretch is erased before its rim is covered.
    Fins rim = stretches_[place].fins;
    const int from = EndOf(net_, rim.back()), to = StartOf(net_, rim.front());
    int corner = from;
    // A corner on either end uses the vertex that is there; otherwise it gets a new one. Without a
    // corner the first leg is empty and the second runs straight across.
    if (joint.corner && !SamePoint(*joint.corner, PointAt(from))) {
      corner = SamePoint(*joint.corner, PointAt(to)) ? to : static_cast<int>(net_.vertices.size());
      if (corner != to) net_.vertices.push_back({.point = *joint.corner});
    }
    if (const auto line = LineBetween(from, corner)) {
      rim.push_back(*line);
      // The neighbours run along the new edges the other way: the next stretch now starts at the
      // corner and the one before ends there, so what is left is again a closed ring.
      after.fins.insert(after.fins.begin(), {line->edge, false});
    }
    if (const auto line = LineBetween(corner, to)) {
      rim.push_back(*line);
      before.fins.push_back({line->edge, false});
    }
    stretches_.erase(stretches_.begin() + static_cast<std::ptrdiff_t>(place));
    // Erasing moves the stretches, so the references to the neighbours must not be used from here
    // on. The two now meet and become one if they share a plane.
    Unite();
    return AddSide(rim);
  }
  // On the surface of another face that lies there, so that they become one. What the body has told of the plane is
  // more exact than the rim.
  bool AddSide(const Fins& rim) {
    if (!CoverRim(net_, rim)) return false;
    Net::Face& side = net_.faces.back();
    const auto putOn = [&](const SurfacePtr& surface) {
      const Facing facing = FacingIn(*surface, net_, side);
      if (facing != Facing::No) side.surface = surface, side.forward = facing == Facing::Same;
      return facing != Facing::No;
    };
    // The last face is the new one itself and is left out. If no surface fits, the face keeps the
    // one CoverRim gave it.
    for (std::size_t i = 0; i + 1 < net_.faces.size(); ++i)
      if (putOn(net_.faces[i].surface)) return true;
    for (const EndPlane& end : planes_)
      if (putOn(end.surface)) return true;
    return true;
  }

  Net& net_;
  std::vector<EndPlane> planes_;
  std::vector<Stretch> stretches_;
};

bool Holds(int face, const Vec3& p) {
  const Target there = AsItIs(face);
  return bool(HoldingOf(*there.surface, there.forward, BoundaryOf(TheModel(), face), p));
}

// What had its mouth in a side, as the eye of a lug, has it in the new one, too.
void KeepMouths(Net& net, std::size_t newSides) {
  for (const Fins& mouth : HolesFor(net))
    for (std::size_t i = newSides; i < net.faces.size(); ++i) {
      // One point of the mouth decides which side gets it, as the edges are already known to lie
      // in that surface. A mouth goes to the first new side that holds it, and one that fits none
      // stays open.
      const Arc arc = ArcOf(net, mouth[0]);
      if (!LieIn(*net.faces[i].surface, net, mouth)) continue;
      if (HoldingOf(PatchOf(net, static_cast<int>(i)), arc.curve->Point(arc.within.Middle())).place != Holding::In)
        continue;
      net.faces[i].loops.push_back({.fins = mouth});
      break;
    }
}

// Whether the edges of the faces that have closed a tool run along the body, and nothing else stands in
// those faces. Edges may cross them, as where the ground ends under a foot.
bool IsAsItWas(const Net& closed, const Net& tool, int body) {
  const Model& model = TheModel();
  // Closing only appends, so whatever lies beyond the counts of the tool is new. Each new edge is
  // tested at its middle, which must lie on some face of the body.
  for (std::size_t i = tool.edges.size(); i < closed.edges.size(); ++i) {
    const Vec3 p = closed.edges[i].curve->Point(IntervalOf(closed.edges[i]).Middle());
    const auto holds = [&](int face) { return SurfaceOf(model, model.Get<Face>(face)) && Holds(face, p); };
    if (std::ranges::none_of(FacesNear(body, Box::Around(p, kLinear)), holds)) return false;
  }
  for (std::size_t i = tool.faces.size(); i < closed.faces.size(); ++i) {
    const Patch side = PatchOf(closed, static_cast<int>(i));
    const Box room = BoxOf(side);
    for (const int face : FacesNear(body, room)) {
      const SurfacePtr& surface = SurfaceOf(model, model.Get<Face>(face));
      if (!surface || FacingIn(*surface, closed, closed.faces[i]) == Facing::No) continue;
      // Only starts of edges strictly inside the new side count against it, which is why an edge
      // that merely crosses it does no harm.
      for (const int edge : EdgesNear(face, room))
        if (HoldingOf(side, ArcOf(model, edge).Start()).place == Holding::In) return false;
    }
  }
  return true;
}

}  // namespace

Facing FacingIn(const Surface& surface, const Net& net, const Net::Face& side) {
  const auto fins = FinsRound(side);
  // The point given does not matter for a flat side, whose normal is the same everywhere.
  return FacingOfRim(surface, net, Fins(fins.begin(), fins.end()), OutwardAt(side, {}));
}

std::optional<std::vector<EndPlane>> CloseEnd(Net& net, const Turns& turns, const Fins& boundary) {
  // The net is changed in place and may be left half closed when there is no answer.
  return End(net, turns, boundary).Close();
}

bool CloseSides(Net& net, const Turns& turns, const Fins& boundary, int levelWith) {
  if (!LacksFaces(net, turns, boundary)) return false;
  // Feet are left open first, mouths only if that fails. Each try has its own copy, so the net
  // changes only on success.
  for (const bool isOpenAtFeet : {true, false}) {
    Net closed = net;
    if (!End(closed, turns, boundary).CloseSides(isOpenAtFeet, levelWith)) continue;
    KeepMouths(closed, net.faces.size());
    net = std::move(closed);
    return true;
  }
  return false;
}

bool ClosesAsItWas(const Net& tool, const Turns& turns, int body) {
  for (const Fins& hole : HolesFor(tool)) {
    if (!LacksFaces(tool, turns, hole)) continue;
    Net sides = tool, whole = tool;
    // A way of closing that does not work out is no objection; only one that works but does not
    // match the body is.
    if (CloseSides(sides, turns, hole) && !IsAsItWas(sides, tool, body)) return false;
    const auto ends = CloseEnd(whole, turns, hole);
    KeepMouths(whole, tool.faces.size());
    // Ends that are all feet add no sides to compare.
    const bool hasSides = ends && !std::ranges::all_of(*ends, &EndPlane::IsFoot);
    if (hasSides && !IsAsItWas(whole, tool, body)) return false;
  }
  return true;
}

std::optional<Vec3> WayOut(const Net& net, const Fins& rim) {
  const Around around(net);
  std::optional<Vec3> way;
  for (const Net::Fin& fin : rim) {
    // The rim runs with its wall on the left, so the cross product below points out of the wall
    // across the edge.
    const Net::Face& wall = net.faces[fin.forward ? around.sides[fin.edge].left : around.sides[fin.edge].right];
    const Arc arc = ArcOf(net, fin);
    const double t = arc.within.Middle();
    const Vec3 out = Unit(Cross(arc.Tangent(t), OutwardAt(wall, arc.curve->Point(t))));
    if (!way) way = out;
    const Cylinder* const round = As<Cylinder>(wall.surface);
    // Only a plane, or a cylinder with its axis along the way, still holds its edge when that is
    // moved outwards, as LeadOut does without touching the surfaces. An empty rim has no way.
    const bool isUpright = round ? Length(Cross(round->frame.z, out)) < kSmooth : As<Plane>(wall.surface) != nullptr;
    if (!isUpright || Length(Cross(*way, out)) > kSmooth) return {};
  }
  return way;
}

std::optional<double> GapBefore(const Net& net, const Fins& rim, const Vec3& way, int body, double most) {
  double gap = 0, atCorners = 0;
  bool isLevel = true, isAllOver = true;
  for (const Net::Fin& fin : rim)
    for (const double share : {0.0, 0.25, 0.5, 0.75}) {
      const Arc arc = ArcOf(net, fin);
      const Line line(arc.curve->Point(arc.within.At(share)), way);
      double nearest = kEndless;
      Vec3 outward;
      for (const int face : FacesNear(body, line.Bounds({0, most}).Grown(kLinear)))
        for (const CurveHit& hit : IntersectCurve(line, {0, most}, *AsItIs(face).surface)) {
          const Vec3 there = OutwardAt(AsItIs(face), hit.point);
          // Faces along the way are passed over, as the line could run within them.
          const bool isAlong = std::abs(Dot(there, way)) < kSmooth;
          if (hit.t < nearest && !isAlong && Holds(face, hit.point)) nearest = hit.t, outward = there;
        }
      isAllOver = isAllOver && std::isfinite(nearest);
      if (!std::isfinite(nearest) || Dot(outward, way) > 0) continue;  // nothing is there, or it stands in the body
      isLevel = isLevel && Length(Cross(outward, way)) <= kSmooth;
      gap = std::max(gap, nearest);
      if (share == 0 && StartOf(net, fin) >= 0) atCorners = std::max(atCorners, nearest);
    }
  // Where the ground is not level, the answer counts only if each line met something and no gap
  // between corners is larger than those at them. Gaps of 2 and 5 at the corners with 3.5 between
  // give 5, but 6 between them gives nothing. If nothing lies ahead, the gap is 0.
  const bool isKnown = isLevel || (isAllOver && gap < atCorners + kLinear);
  return isKnown ? std::optional(gap) : std::nullopt;
}

bool LeadOut(Net& net, const Fins& rim, const Vec3& by) {
  const Around around(net);
  // Sets, so that a corner or edge met twice along the rim is moved only once.
  std::set<int> edges, corners;
  for (const Net::Fin& fin : rim) {
    edges.insert(fin.edge);
    if (StartOf(net, fin) >= 0) corners.insert(StartOf(net, fin));
  }
  const Transform motion = Transform::Translation(by);
  for (const int edge : edges) net.edges[edge].curve = net.edges[edge].curve->Transformed(motion);
  for (const int corner : corners) {
    net.vertices[corner].point = motion.Point(net.vertices[corner].point);
    // Edges that run from the rim into the walls are not moved but fitted anew, once the corner
    // has its new place.
    for (const int edge : around.edges[corner])
      if (!edges.contains(edge)) FitEnds(net, net.edges[edge]);
  }
  Fins cover;
  // Order and direction are both reversed, because the rim has the walls on its left and CoverRim
  // puts the new face there.
  for (auto fin = rim.rbegin(); fin != rim.rend(); ++fin) cover.push_back({fin->edge, !fin->forward});
  return CoverRim(net, cover);
}

}  // namespace toolkit

#include "toolkit/edit/GapRooms.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Rooms.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/frame.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// What crosses in a gap has far fewer. More would part its room into very many pieces.
constexpr std::size_t kMostSurfaces = 50, kMostFaces = 200;

// A round surface counts between planes through its axis, where its face is only a part of it.
struct Round {
  SurfacePtr surface;
  std::vector<Bound> within;
};

// On which side of each plane and each round surface a place lies: all places of one piece have the same.
using Sides = std::vector<signed char>;

// Beside each edge of a face, and amid it.
std::vector<Vec3> PlacesOn(const Patch& patch) {
  std::vector<Vec3> places;
  for (const std::vector<Arc>& loop : patch.loops)
    for (const Arc& arc : loop)
      for (const double share : {0.01, 0.13, 0.29, kAmid, 0.57, 0.71, 0.87, 0.99}) {
        const double t = arc.within.At(share);
        const Vec3 p = arc.curve->Point(t);
        places.push_back(p + kBeside * Cross(patch.NormalAt(p), arc.Tangent(t)));
      }
  if (const auto inside = InteriorPoint(patch)) places.push_back(*inside);
  return places;
}

// So many places serve to look across a face or a gap.
std::vector<Vec3> SomeOf(const std::vector<Vec3>& places) {
  constexpr std::size_t kMostAcross = 24;
  std::vector<Vec3> some;
  for (std::size_t i = 0; i < places.size(); i += places.size() / kMostAcross + 1) some.push_back(places[i]);
  return some;
}

Frame AxisOf(const Surface& surface) {
  if (const auto* cone = As<Cone>(surface)) return cone->frame;
  return As<Cylinder>(surface)->frame;
}

Net TurnedOver(Net room) {
  for (Net::Face& face : room.faces) {
    face.forward = !face.forward;
    for (Net::Loop& loop : face.loops) {
      std::ranges::reverse(loop.fins);
      for (Net::Fin& fin : loop.fins) fin.forward = !fin.forward;
    }
  }
  return room;
}

// What a round surface goes round between two heights.
Net RodWithin(const SurfacePtr& surface, double low, double high) {
  const Frame axis = AxisOf(*surface);
  double radius = 0, tan = 0;
  if (const auto* cone = As<Cone>(surface)) {
    radius = cone->radius, tan = cone->tan;
    low = std::max(low, kNear - radius / tan);
  } else {
    radius = As<Cylinder>(surface)->radius;
  }
  Net rod;
  if (low >= high) return rod;
  const Frame foot = axis.MovedTo(axis.At(0, 0, low)), top = axis.MovedTo(axis.At(0, 0, high));
  rod.edges.push_back({.curve = MakeCircle(foot, radius + low * tan), .t1 = kTurn});
  rod.edges.push_back({.curve = MakeCircle(top, radius + high * tan), .t1 = kTurn});
  rod.faces.push_back({.surface = surface, .loops = {{.fins = {{0, true}}}, {.fins = {{1, false}}}}});
  rod.faces.push_back({.surface = MakePlane(foot), .forward = false, .loops = {{.fins = {{0, false}}}}});
  rod.faces.push_back({.surface = MakePlane(top), .loops = {{.fins = {{1, true}}}}});
  return rod;
}

class GapRooms {
 public:
  GapRooms(int body, std::span<const int> faces) {
    const Model& model = TheModel();
    whole_ = ReadShape(TagsOf(model, kFaces, model.Get<Body>(body)));
    for (int i = 0; i < std::ssize(whole_.faces); ++i)
      if (std::ranges::count(faces, whole_.faces[i].tag) > 0) gone_.insert(i);
    FindRoom();
  }

  std::optional<Net> Close() {
    if (!FindBounds()) return std::nullopt;
    // In front of the faces that stay there is none, and behind them there is.
    for (const bool isFilled : {true, false})
      if (const std::vector<Net> pieces = FindPieces(isFilled); !pieces.empty())
        if (std::optional<Net> closed = With(pieces, isFilled)) return closed;
    return std::nullopt;
  }

 private:
  // As large as the faces that go, and lying as they do.
  void FindRoom() {
    std::vector<Vec3> ways;
    for (const bool isPlane : {true, false})
      for (const int face : gone_) {
        const SurfacePtr& surface = whole_.faces[face].surface;
        if (const auto* plane = As<Plane>(surface); plane && isPlane) ways.push_back(plane->frame.z);
        if ((As<Cylinder>(surface) || As<Cone>(surface)) && !isPlane) ways.push_back(AxisOf(*surface).z);
      }
    if (ways.empty()) return;
    const auto next = std::ranges::find_if(ways, [&](const Vec3& way) { return Length(Cross(way, ways[0])) > 0.1; });
    const Frame frame = next == ways.end() ? Frame({}, ways[0]) : Frame({}, ways[0], *next);
    Box box;
    for (const int face : gone_) box.Add(BoxOf(PatchOf(whole_, face), {.frame = frame}));
    little_ = 1e-3 * box.Diagonal();
    box = box.Grown(little_);
    for (const auto& [place, sign] : {std::pair{box.low, -1.0}, {box.high, 1.0}})
      for (const Vec3& axis : {frame.x, frame.y, frame.z}) limits_.push_back({frame.At(place), sign * axis});
  }

  bool IsInRoom(const Vec3& p) const {
    return std::ranges::all_of(limits_, [&](const Bound& limit) { return limit.HeightOf(p) < 0; });
  }

  // The surfaces of all that comes near. False where one has a shape that bounds no such piece.
  bool FindBounds() {
    if (limits_.empty()) return false;
    const Around around(whole_);
    std::set<int> beside;
    for (const int face : gone_)
      for (const Net::Fin& fin : FinsRound(whole_.faces[face])) {
        beside.insert(around.sides[fin.edge].Other(face));
        for (const int end : {whole_.edges[fin.edge].start, whole_.edges[fin.edge].end})
          if (end >= 0) beside.insert(around.faces[end].begin(), around.faces[end].end());
      }
    Box room;
    for (const int face : gone_) room.Add(BoxOf(PatchOf(whole_, face)));
    for (int face = 0; face < std::ssize(whole_.faces); ++face) {
      if (gone_.contains(face)) continue;
      const Net::Face& own = whole_.faces[face];
      if (!beside.contains(face) && !BoxOf(PatchOf(whole_, face)).Meets(room)) continue;
      if (As<Plane>(own.surface)) {
        AddPlane({own.surface->Point({}), OutwardAt(own, {})});
      } else if (As<Cylinder>(own.surface) || As<Cone>(own.surface)) {
        AddRound(face, around);
      } else if (beside.contains(face)) {
        return false;
      } else {
        continue;
      }
      staying_.push_back(face);
    }
    for (const Round& round : rounds_)
      for (const Bound& end : round.within)
        if (!IsAmong(planes_, end)) ends_.push_back(end);
    for (const Bound& end : ends_) AddPlane(end);
    return planes_.size() + rounds_.size() <= kMostSurfaces;
  }
  static bool IsAmong(const std::vector<Bound>& planes, const Bound& bound) {
    return std::ranges::any_of(planes, [&](const Bound& known) {
      return AreSame(known, bound) || AreSame(known, {bound.place, -bound.outwards});
    });
  }
  void AddPlane(const Bound& bound) {
    if (!IsAmong(planes_, bound)) planes_.push_back(bound);
  }
  // A fillet or the end of a slot has an end where it leads on smoothly.
  void AddRound(int face, const Around& around) {
    const Net::Face& own = whole_.faces[face];
    Round round{own.surface, {}};
    const Frame axis = AxisOf(*own.surface);
    for (const Net::Fin& fin : FinsRound(own)) {
      if (gone_.contains(around.sides[fin.edge].Other(face)) || !IsSmooth(whole_, around, fin.edge)) continue;
      const Arc arc = ArcOf(whole_, fin);
      const Vec3 p = arc.Start(), along = arc.Tangent(arc.within.low);
      if (std::abs(Dot(along, axis.z)) < 0.5) continue;
      const Vec3 out = OutwardAt(own, p), inwards = Cross(out, along);
      round.within.push_back({axis.origin, -Unit(inwards - Dot(inwards, axis.z) * axis.z)});
    }
    const auto isKnown = [&](const Round& known) {
      return known.within.size() == round.within.size() && Coincident(*known.surface, *round.surface) != Facing::No &&
             std::ranges::equal(known.within, round.within, AreSame);
    };
    if (std::ranges::none_of(rounds_, isKnown)) rounds_.push_back(std::move(round));
  }

  bool Counts(const Round& round, const Vec3& p) const {
    return std::ranges::all_of(round.within, [&](const Bound& end) { return end.HeightOf(p) < 0; });
  }
  // None on a surface itself.
  std::optional<Sides> SidesOf(const Vec3& p) const {
    Sides sides;
    for (const Bound& plane : planes_) {
      const double height = plane.HeightOf(p);
      if (std::abs(height) < kLinear) return std::nullopt;
      sides.push_back(height > 0 ? 1 : -1);
    }
    for (const Round& round : rounds_) {
      const int side = Counts(round, p) ? SideOf(*round.surface, p) : 2;
      if (side == 0) return std::nullopt;
      sides.push_back(static_cast<signed char>(side));
    }
    return sides;
  }

  // A place in each piece through which a straight way leads.
  std::vector<Vec3> PlacesBetween(const Vec3& p, const Vec3& q) const {
    const double length = Distance(p, q);
    if (length < kBeside) return {};
    const Line way(p, (q - p) / length);
    std::vector<double> cuts{0, length};
    for (const Bound& plane : planes_) {
      const double from = plane.HeightOf(p), to = plane.HeightOf(q);
      if ((from > 0) != (to > 0)) cuts.push_back(length * from / (from - to));
    }
    for (const Round& round : rounds_)
      for (const CurveHit& hit : IntersectCurve(way, {0, length}, *round.surface)) cuts.push_back(hit.t);
    std::ranges::sort(cuts);
    std::vector<Vec3> places;
    for (std::size_t i = 1; i < cuts.size(); ++i)
      if (cuts[i] - cuts[i - 1] > kBeside) places.push_back(way.Point((cuts[i - 1] + cuts[i]) / 2));
    return places;
  }

  using Pieces = std::map<Sides, Vec3>;  // each with a place in it

  // Those to which a face comes, seen from a little above it. Where others are given, only such.
  void AddPiecesAt(int face, double height, Pieces& pieces, const Pieces* others = nullptr) const {
    const Patch patch = PatchOf(whole_, face);
    const auto add = [&](const Vec3& p, bool isKnown) {
      const Vec3 foot = patch.surface->Point(patch.surface->Nearest(p));
      const Vec3 place = foot + height * patch.NormalAt(foot);
      const auto sides = IsInRoom(place) ? SidesOf(place) : std::nullopt;
      if (!sides || pieces.contains(*sides) || (others && !others->contains(*sides))) return;
      if (isKnown || HoldingOf(patch, foot).place == Holding::In) pieces[*sides] = place;
    };
    const std::vector<Vec3> places = PlacesOn(patch), ends = SomeOf(places);
    for (const Vec3& p : places) add(p, true);
    for (const Vec3& p : ends)
      for (const Vec3& q : ends)
        if (&p < &q)
          for (const Vec3& between : PlacesBetween(p, q)) add(between, false);
  }

  // Whether what is filled or emptied at a face goes on beyond the room: nothing that goes lies out there to end it.
  bool LeadsOut(int face, bool isFilled) const {
    const Patch patch = PatchOf(whole_, face);
    const auto leadsOut = [&](const Vec3& p) {
      const Vec3 out = (isFilled ? 1 : -1) * patch.NormalAt(p);
      const auto sides = IsAmong(limits_, {p + little_ * out, out}) ? SidesOf(p) : std::nullopt;
      return sides && sides == SidesOf(p + 2 * little_ * out);
    };
    return As<Plane>(*patch.surface) && std::ranges::any_of(PlacesOn(patch), leadsOut);
  }
  // Whether a face that stays would lose what it bounds.
  bool IsAnyBuried(const Pieces& pieces, bool isFilled) const {
    return std::ranges::any_of(staying_, [&](int face) {
      Pieces buried;
      AddPiecesAt(face, isFilled ? kBeside : -kBeside, buried, &pieces);
      return !buried.empty();
    });
  }

  // All that become material, or cease to be any. None where they would not end at the faces that stay. Most gaps do
  // not close like that, which is to be seen before any piece is made.
  std::vector<Net> FindPieces(bool isFilled) const {
    if (std::ranges::any_of(gone_, [&](int face) { return LeadsOut(face, isFilled); })) return {};
    Pieces known;
    for (const int face : gone_) AddPiecesAt(face, 0, known);
    if (IsAnyBuried(known, isFilled)) return {};
    const std::size_t first = known.size();
    std::vector<Vec3> places;
    for (const auto& [sides, place] : known) places.push_back(place);
    std::vector<Net> pieces;
    for (std::size_t i = 0; i < places.size(); ++i) {
      std::optional<Net> piece = PieceAt(places[i]);
      if (!piece) return {};
      // Nothing ends there but a round face.
      for (int face = 0; face < std::ssize(piece->faces); ++face) {
        const Patch patch = PatchOf(*piece, face);
        const Vec3 origin = patch.surface->Point({});
        if (!As<Plane>(*patch.surface) || !IsAmong(ends_, {origin, patch.NormalAt(origin)})) continue;
        for (const Vec3& p : PlacesOn(patch)) {
          const Vec3 beyond = p + kBeside * patch.NormalAt(p);
          const auto sides = IsInRoom(beyond) ? SidesOf(beyond) : std::nullopt;
          if (sides && known.try_emplace(*sides, beyond).second) places.push_back(beyond);
        }
      }
      for (Net::Face& face : piece->faces) face.tag = 0, face.from.clear();
      pieces.push_back(std::move(*piece));
    }
    return known.size() > first && IsAnyBuried(known, isFilled) ? std::vector<Net>() : pieces;
  }

  // The piece that holds a place: cut out by the planes, and then by what is round.
  std::optional<Net> PieceAt(const Vec3& p) const {
    std::vector<Bound> bounds = limits_;
    for (const Bound& plane : planes_)
      bounds.push_back({plane.place, plane.HeightOf(p) < 0 ? plane.outwards : -plane.outwards});
    Net piece = TurnedOver(RoomBetween(bounds));
    if (piece.faces.size() < 4) return std::nullopt;
    for (const Round& round : rounds_) {
      if (!Counts(round, p)) continue;
      const Frame axis = AxisOf(*round.surface);
      Interval heights{kEndless, -kEndless};
      Box box;
      for (const Net::Vertex& vertex : piece.vertices) {
        const double height = axis.Local(vertex.point).z;
        heights.low = std::min(heights.low, height), heights.high = std::max(heights.high, height);
        box.Add(vertex.point);
      }
      const Net rod = RodWithin(round.surface, heights.low - little_, heights.high + little_);
      const bool isIn = SideOf(*round.surface, p) < 0;
      if (rod.faces.empty() && !isIn) continue;
      if (rod.faces.empty()) return std::nullopt;
      Box way = box;
      for (int face = 0; face < std::ssize(rod.faces); ++face) way.Add(BoxOf(PatchOf(rod, face)));
      Append(piece, isIn ? rod : TurnedOver(rod));
      if (isIn) {  // in both alone there is more than one beside this
        const Box beyond = way.Grown(way.Diagonal());
        std::vector<Bound> around;
        for (const Vec3& to : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}})
          around.push_back({beyond.low, -to}), around.push_back({beyond.high, to});
        Append(piece, RoomBetween(around));
        way = beyond.Grown(little_);
      }
      std::optional<Made> cut = CutWhereFacesMeet(std::move(piece), way);
      if (!cut) return std::nullopt;
      piece = Packed(std::move(cut->body));
    }
    return piece;
  }

  // The body once these are material, or none.
  std::optional<Net> With(const std::vector<Net>& pieces, bool isFilled) const {
    Net open = whole_;
    Box way;
    for (const Net& piece : pieces) {
      for (int face = 0; face < std::ssize(piece.faces); ++face) way.Add(BoxOf(PatchOf(piece, face)));
      Append(open, isFilled ? piece : TurnedOver(piece));
    }
    const std::optional<Made> made = CutWhereFacesMeet(std::move(open), way, StandAlike);
    if (!made) return std::nullopt;
    Net closed = Packed(made->body);
    return OnlyGoesOn(closed) ? std::optional(std::move(closed)) : std::nullopt;
  }

  // Whether each face that stays is there with all that it was, and no other.
  bool OnlyGoesOn(const Net& closed) const {
    const auto isGone = [&](int tag) {
      return std::ranges::any_of(gone_, [&](int face) { return whole_.faces[face].tag == tag; });
    };
    std::map<int, int> faces;  // by tag
    for (int face = 0; face < std::ssize(closed.faces); ++face) {
      const Net::Face& own = closed.faces[face];
      if (own.tag) faces[own.tag] = face;
      if ((!own.tag && own.from.empty()) || isGone(own.tag) || std::ranges::any_of(own.from, isGone)) return false;
    }
    std::set<int> holding;
    for (int old = 0; old < std::ssize(whole_.faces); ++old) {
      if (gone_.contains(old)) continue;
      const Net::Face& own = whole_.faces[old];
      const auto same = faces.find(own.tag);
      if (same != faces.end() && std::ranges::count(staying_, old) == 0) {  // far away
        holding.insert(same->second);
        continue;
      }
      const auto holds = [&](int face, const Vec3& p) {
        return FacingOf(closed.faces[face], own) == Facing::Same && bool(HoldingOf(PatchOf(closed, face), p));
      };
      for (const Vec3& place : PlacesOn(PatchOf(whole_, old))) {
        int holder = same != faces.end() && holds(same->second, place) ? same->second : -1;
        for (int face = 0; holder < 0 && face < std::ssize(closed.faces); ++face)
          if (holds(face, place)) holder = face;
        if (holder < 0) return false;
        holding.insert(holder);
      }
    }
    return holding.size() == closed.faces.size();
  }

  Net whole_;
  std::set<int> gone_;
  double little_ = 0;
  std::vector<Bound> limits_;  // round the room
  std::vector<Bound> planes_;  // of faces, and then those at which only round faces end
  std::vector<Bound> ends_;    // the latter
  std::vector<Round> rounds_;
  std::vector<int> staying_;  // whose surfaces these are
};

}  // namespace

std::optional<Net> CloseRooms(int body, std::span<const int> faces) {
  const Nearby& nearby = Nearby::Of(body);
  Box room;
  for (const int face : faces) room.Add(nearby.BoxOf(face));
  if (nearby.Faces(room).size() > kMostFaces) return std::nullopt;
  try {
    return GapRooms(body, faces).Close();
  } catch (const Refusal&) {  // a face that lies elsewhere has no surface
    return std::nullopt;
  }
}

}  // namespace toolkit

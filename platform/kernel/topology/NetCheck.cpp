#include <unordered_set>

#include "kernel/geometry/Beside.h"
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"
#include "kernel/topology/Corners.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

class Checker {
 public:
  Checker(const Net& net, const NetChanges& changes) : net_(net), changes_(changes) {
    type_ = net.body ? model_.Get<Body>(net.body).type : net.type;
    read_ = ReadTags(net);
    for (const int tag : net.read)
      if (const Loop* loop = model_.Find<Loop>(tag)) oldLoops_.push_back({loop->face, tag});
    std::ranges::sort(oldLoops_);
    for (const Net::Face& face : net.faces)
      for (const Net::Loop& loop : face.loops) owners_.Add(loop.tag, face.tag);
  }

  NetResult Check(std::span<const int> faces) {
    faces_.assign(faces.begin(), faces.end());
    boxes_.resize(net_.edges.size());
    walls_.resize(net_.faces.size());
    places_.resize(net_.faces.size());
    CheckLoops();
    CheckUse();
    CheckEdges();
    if (!result_) return result_;  // the rest asks geometry that must be sound
    SoundFaces& sound = KnownToBeSound();
    for (const int face : faces_) {
      const int tag = net_.faces[face].tag;
      if (changes_.faceShifts[face] && sound.tags.contains(tag)) continue;
      const Patch patch = PatchOf(net_, face);
      const std::vector<Sweep> sweeps = SweepsOf(patch);
      const bool isEnclosed = net_.faces[face].whole ? IsEnclosed(patch, sweeps) : IsBoundAsBefore(face, sweeps);
      if (!isEnclosed) return Fail(NetFault::InsideOut, face);
      CheckCrossings(face);
      if (result_) CheckHoles(face, patch, sweeps);
      if (result_) CheckPieces(face, patch);
      if (!result_) return result_;
      if (changes_.faceShifts[face]) sound.tags.insert(tag);
    }
    if (net_.faces.empty()) return result_;
    SortFaces();
    CheckFolds();
    if (!result_ || AreLooseSheets()) return result_;
    CheckPiercing();
    if (result_) CheckCorners();
    if (result_) CheckMeetings();
    if (result_) CheckBeyondEdges();
    return result_;
  }

 private:
  // They bound nothing together, and may touch each other and cross.
  bool AreLooseSheets() const {
    return type_ == BX::BodyType::General && std::ranges::none_of(net_.edges, &Net::Edge::wire) &&
           (net_.body == 0 || HoldsLooseSheets(net_.body));
  }

  // Faces that could move as they are, and so were sound before. Good for one version of the body: each step of a drag
  // moves the same ones.
  struct SoundFaces {
    std::uint64_t version = 0;
    std::unordered_set<int> tags;
  };
  SoundFaces& KnownToBeSound() const {
    static SoundFaces sound;
    const std::uint64_t version = net_.body ? model_.VersionOf(net_.body) : 0;
    if (version == 0 || version != sound.version) sound = {version, {}};
    return sound;
  }

  NetResult& Fail(NetFault fault, int at) {
    if (result_) result_.fault = fault, result_.at = at;
    return result_;
  }

  std::span<const std::array<int, 2>> OldLoopsOf(int face) const {
    const auto loops = std::ranges::equal_range(oldLoops_, face, {}, [](const auto& loop) { return loop[0]; });
    return {loops.begin(), loops.end()};
  }

  // The loops that were not read hold the same share of the face as before, so the others must too: an outer loop
  // bounds it all, one that winds round it half.
  bool IsBoundAsBefore(int face, std::span<const Sweep> sweeps) {
    const SurfacePtr& surface = net_.faces[face].surface;
    if (As<Sphere>(surface)) return true;
    double uTurns = 0, vTurns = 0, bounds = 0;
    const auto count = [&](const Sweep& sweep, int turn, int sign) {
      uTurns += turn * sign * sweep.uTurns, vTurns += turn * sign * sweep.vTurns;
      bounds += sign * (sweep.Winds() ? 0.5 : sweep.area > 0);
    };
    for (const Sweep& sweep : sweeps) count(sweep, 1, 1);
    const Face& record = model_.Get<Face>(net_.faces[face].tag);
    const SurfacePtr old = SurfaceOf(model_, record);
    const int turn = record.forward == net_.faces[face].forward ? 1 : -1;
    for (const auto& [owner, tag] : OldLoopsOf(net_.faces[face].tag)) {
      std::vector<Arc> loop;
      for (const int fin : FinsIn(model_, model_.Get<Loop>(tag))) {
        const Fin& f = model_.Get<Fin>(fin);
        loop.push_back(kernel::ArcOf(model_, f.edge, f.forward));
      }
      count(SweepOf({old.get(), record.forward, {}}, loop), turn, -1);
    }
    return std::abs(uTurns) < 0.5 && std::abs(vTurns) < 0.5 && (Closes(*surface) || std::abs(bounds) < 0.25);
  }

  void CheckLoops() {
    for (const int face : faces_) {
      for (const Net::Loop& loop : net_.faces[face].loops) {
        for (std::size_t i = 0; i < loop.fins.size(); ++i) {
          const int end = EndOf(net_, loop.fins[i]), start = StartOf(net_, loop.fins[(i + 1) % loop.fins.size()]);
          if (end != start || (end < 0 && loop.fins.size() > 1)) return void(Fail(NetFault::OpenLoop, face));
        }
        if (loop.fins.empty() && loop.vertex < 0) return void(Fail(NetFault::OpenLoop, face));
      }
    }
  }

  void CheckUse() {
    std::vector<std::array<int, 2>> uses(net_.edges.size());
    for (const Net::Face& face : net_.faces)
      for (const Net::Loop& loop : face.loops)
        for (const Net::Fin& fin : loop.fins) ++uses[fin.edge][fin.forward];
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      const Net::Edge& edge = net_.edges[i];
      const bool isRead = edge.tag && model_.Find<Edge>(edge.tag);
      if (isRead && edge.fixed) {
        if (changes_.edges[i] || !changes_.usedEdges[i]) return void(Fail(NetFault::BadUse, i));
        for (const int fin : FinsOn(model_, model_.Get<Edge>(edge.tag))) {
          const Fin& record = model_.Get<Fin>(fin);
          if (!read_->contains(record.loop)) ++uses[i][record.forward];
        }
      }
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0 && net_.vertices[vertex].fixed && changes_.vertices[vertex])
          return void(Fail(NetFault::BadUse, i));
      if (!changes_.usedEdges[i] || edge.wire) continue;
      const bool isSound = type_ == BX::BodyType::Solid   ? uses[i][0] == 1 && uses[i][1] == 1
                           : type_ == BX::BodyType::Sheet ? uses[i][0] <= 1 && uses[i][1] <= 1
                                                          : true;
      if (!isSound) return void(Fail(NetFault::BadUse, i));
    }
  }

  void CheckEdges() {
    std::vector<char> isAsked(net_.edges.size());
    for (const int face : faces_)
      for (const Net::Loop& loop : net_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) isAsked[fin.edge] = true;

    for (int i = 0; i < static_cast<int>(net_.edges.size()); ++i) {
      if (!isAsked[i] && !(changes_.edges[i] && changes_.usedEdges[i])) continue;
      const Net::Edge& edge = net_.edges[i];
      if (!edge.curve) {
        if (type_ == BX::BodyType::Solid || type_ == BX::BodyType::Sheet) return void(Fail(NetFault::OffGeometry, i));
        continue;
      }
      const Interval within{edge.t0, edge.t1};
      const Range range = edge.curve->Parameters();
      if (!(within.Length() > 0) || !std::isfinite(within.Length())) return void(Fail(NetFault::Degenerate, i));
      if (range.periodic ? within.Length() > range.Length() + kAngular
                         : !range.Contains(within.low, kLinear) || !range.Contains(within.high, kLinear))
        return void(Fail(NetFault::OffGeometry, i));
      const Arc arc = ArcOf(net_, {i, true});
      const auto isAt = [&](int vertex, const Vec3& p) {
        return vertex < 0 || (IsWithinReach(p) && Distance(net_.vertices[vertex].point, p) <= kLinear);
      };
      if (!isAt(edge.start, arc.Start()) || !isAt(edge.end, arc.End())) return void(Fail(NetFault::OffGeometry, i));
      if (edge.start < 0 && Distance(arc.Start(), arc.End()) > kLinear) return void(Fail(NetFault::OffGeometry, i));
      if (!edge.curve->IsLonger(within, kLinear)) return void(Fail(NetFault::Degenerate, i));
    }
    for (const int face : faces_) {
      const Surface* surface = net_.faces[face].surface.get();
      if (!surface) return void(Fail(NetFault::NoArea, face));
      Beside beside(*surface);
      for (const Net::Loop& loop : net_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          for (const double share : {0.0, 0.23, 0.5, 0.81, 1.0}) {
            const Net::Edge& edge = net_.edges[fin.edge];
            const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share));
            if (!beside.IsWithin(p, kLinear)) return void(Fail(NetFault::OffGeometry, fin.edge));
          }
    }
  }

  const Box& BoxOfEdge(int edge) {
    Box& box = boxes_[edge];
    if (box.IsEmpty()) box = BoxOf(*net_.edges[edge].curve, {net_.edges[edge].t0, net_.edges[edge].t1}).Grown(kLinear);
    return box;
  }

  // Also of one that was not read.
  Box BoxOfArc(const Arc& arc) {
    return arc.edge > 0 ? BoxOfEdge(arc.edge - 1) : Nearby::Of(net_.body).BoxOf(-arc.edge);
  }

  bool HasGrown(int edge) const { return changes_.edges[edge] == NetChanges::Grown; }
  // Where a changed edge came to lie: that of one on its old curve is where it grew, and may be empty.
  Box NewPlaceOf(int index) {
    if (!HasGrown(index)) return BoxOfEdge(index);
    const Net::Edge& edge = net_.edges[index];
    const kernel::Edge& old = model_.Get<kernel::Edge>(edge.tag);
    Box grown;
    if (edge.t0 < old.t0) grown.Add(BoxOf(*edge.curve, {edge.t0, old.t0}));
    if (edge.t1 > old.t1) grown.Add(BoxOf(*edge.curve, {old.t1, edge.t1}));
    return grown.Grown(kLinear);
  }

  // Curves that run into one vertex stay close beside it, the longer the smaller their angle.
  static bool IsAt(const Vec3& end, const Vec3& hit, double sine) {
    return Distance(end, hit) <= 4 * kLinear / std::clamp(sine, 1e-6, 1.0);
  }

  // Whether an edge lies in another face than before, as when two become one.
  bool HasChangedFace(int edge, int face) const {
    const int tag = net_.edges[edge].tag, now = net_.faces[face].tag;
    return model_.Find<Edge>(tag) && model_.Find<Face>(now) && !IsOn(tag, now);
  }

  void CheckCrossings(int face) {
    const Boundary& boundary = WallOf(face).boundary;
    for (const Net::Loop& loop : net_.faces[face].loops) {
      for (const Net::Fin& fin : loop.fins) {
        const bool hasCome = HasChangedFace(fin.edge, face);
        if (!hasCome && !changes_.edges[fin.edge]) continue;
        const Arc arc = ArcOf(net_, fin);
        const Box box = hasCome ? BoxOfEdge(fin.edge) : NewPlaceOf(fin.edge);
        if (box.IsEmpty()) continue;
        for (const Arc& other : boundary.near(box)) {
          if (other.edge == arc.edge) continue;
          const bool isSeenFromThere = other.edge > 0 && other.edge < arc.edge && changes_.edges[other.edge - 1];
          if ((isSeenFromThere && !HasGrown(other.edge - 1)) || !BoxOfArc(other).Meets(box)) continue;
          if (Cross(arc, other, HasEnds(arc.edge) && HasEnds(other.edge)))
            return void(Fail(NetFault::Crossing, fin.edge));
        }
      }
    }
  }

  // A ring has no vertex to share.
  bool HasEnds(int arcEdge) const {
    return arcEdge > 0 ? net_.edges[arcEdge - 1].start >= 0 : model_.Get<Edge>(-arcEdge).ends[0].vertex != 0;
  }

  // Unit ways from an end of an arc, between which all of it lies: to the other end, and to where the tangents of both
  // meet. None when it is no line or short piece of a circle.
  static std::optional<std::array<Vec3, 2>> WaysFrom(const Arc& arc, const Vec3& from, const Vec3& to) {
    const Vec3 straight = Unit(to - from);
    if (arc.curve->Class() == BX_CLASS_line) return std::array{straight, straight};
    const auto* circle = As<Circle>(arc.curve);
    if (!circle || arc.within.Length() > 0.9 * kPi) return std::nullopt;
    const Vec3 &centre = circle->frame.origin, out = (from + to) / 2 - centre;
    return std::array{straight, Unit(centre + circle->radius * circle->radius / Dot(out, out) * out - from)};
  }
  // Whether edges that have a corner in common part there at once, a plane through it between them.
  static bool MeetOnlyInCorner(const Arc& a, const Arc& b) {
    workDone += 2 * kWorkOfAQuestion;  // one for each
    const std::array ends{a.Start(), a.End()}, others{b.Start(), b.End()};
    for (const int i : {0, 1})
      for (const int k : {0, 1}) {
        if (Distance(ends[i], others[k]) > 2 * kLinear) continue;
        const auto ways = WaysFrom(a, ends[i], ends[1 - i]), otherWays = WaysFrom(b, others[k], others[1 - k]);
        if (!ways || !otherWays) return false;
        constexpr double kLeastSine = 0.25;
        const Vec3 across = Unit((*ways)[0] - (*otherWays)[0]);
        return std::ranges::all_of(*ways, [&](const Vec3& way) { return Dot(way, across) > kLeastSine; }) &&
               std::ranges::all_of(*otherWays, [&](const Vec3& way) { return Dot(way, across) < -kLeastSine; });
      }
    return false;
  }
  static bool Cross(const Arc& a, const Arc& b, bool haveEnds) {
    if (haveEnds && MeetOnlyInCorner(a, b)) return false;
    const std::vector<CurvesHit> hits = IntersectCurves(*a.curve, a.within, *b.curve, b.within);
    int overlaps = 0;
    for (const CurvesHit& hit : hits) {
      const double sine = Length(kernel::Cross(a.curve->Tangent(hit.ta), b.curve->Tangent(hit.tb)));
      if (!haveEnds) return true;
      bool isShared = false;
      for (const Vec3& end : {a.Start(), a.End()})
        for (const Vec3& other : {b.Start(), b.End()})
          isShared = isShared || (Distance(end, other) <= 2 * kLinear && IsAt(end, hit.point, sine));
      if (!isShared) return true;
      overlaps += hit.overlaps;
    }
    return overlaps > 1 && Distance(hits.front().point, hits.back().point) > kLinear;
  }

  // Over what the changed edges of a face went: each has its own place, and one that only grew or shrank went over
  // nothing but the stretch at its end.
  const std::vector<Box>& PlacesOfChange(int face) {
    if (!places_[face]) places_[face] = FindPlacesOfChange(face);
    return *places_[face];
  }
  std::vector<Box> FindPlacesOfChange(int face) {
    const Net::Face& f = net_.faces[face];
    std::vector<Box> places;
    bool isRedrawn = false;  // edges came or went: only all together tell what lies between them
    TagNumbers left;         // edges
    for (const Net::Loop& loop : f.loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = net_.edges[fin.edge];
        left.Add(edge.tag);
        if (!changes_.edges[fin.edge]) continue;
        const kernel::Edge* old = edge.tag ? model_.Find<kernel::Edge>(edge.tag) : nullptr;
        isRedrawn = isRedrawn || !old;
        if (!HasGrown(fin.edge)) {
          places.push_back(BoxOfEdge(fin.edge));
          if (old) places.back().Add(kernel::BoxOfEdge(model_, edge.tag));
          continue;
        }
        for (const auto& [was, is] : {std::pair{old->t0, edge.t0}, {old->t1, edge.t1}})
          if (was != is) places.push_back(BoxOf(*edge.curve, {std::min(was, is), std::max(was, is)}).Grown(kLinear));
      }
    // What a lost loop enclosed belongs to the face now: on a round one that may be anywhere, as the tip of a cone. So
    // may what a wall gains that comes to go all round.
    for (const auto& [owner, loop] : OldLoopsOf(f.tag)) {
      const int* const now = owners_.Find(loop);
      const bool isThere = now && *now == owner;
      Box lost;
      for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) {
        const int edge = model_.Get<Fin>(fin).edge;
        if (!isThere || !left.contains(edge)) lost.Add(kernel::BoxOfEdge(model_, edge));
      }
      if (isThere && lost.IsEmpty()) continue;
      if (!As<Plane>(*f.surface)) return {BoxOf(PatchOf(net_, face)).Grown(kLinear)};
      places.push_back(lost.Grown(kLinear));
      isRedrawn = isRedrawn || isThere;
    }
    if (!isRedrawn) return places;
    Box all;
    for (const Box& place : places) all.Add(place);
    return {all};
  }

  // Where it bends sharply a surface may reach farthest, though no place is level there.
  static bool HasCorners(const Surface& surface) {
    std::vector<double> u, v;
    surface.Breaks(1, u, v);
    return !IsRuled(surface) && !(u.empty() && v.empty());
  }

  struct Hole {
    const std::vector<Arc>& arcs;
    bool isChanged;
  };
  // The loops of a face: it lies within its rims, the outer loop or rings round the surface, and has holes.
  struct RimsAndHoles {
    std::vector<Arc> rims;
    std::vector<Hole> holes;
    bool haveRimsChanged = false;
    std::unordered_set<int> changedEdges;
  };

  // Whether each loop lies on the face's side of every other. What did not change still does among itself, so that
  // three things are left: changed rims hold all holes, a changed hole lies within the rest, and nothing lies in it.
  void CheckHoles(int face, const Patch& patch, std::span<const Sweep> sweeps) {
    const Net::Face& f = net_.faces[face];
    if (patch.loops.size() < 2 && f.whole) return;
    const RimsAndHoles loops = RimsAndHolesOf(f, patch, sweeps);
    const Boundary rims = Boundary::Of(loops.rims);
    const Boundary rest = HasUnchangedHole(f, loops) ? UnchangedOf(face, loops) : rims;
    if (loops.haveRimsChanged && !AreHolesWithin(rims, face, loops)) return void(Fail(NetFault::InsideOut, face));
    for (const Hole& hole : loops.holes)
      if (hole.isChanged && !(IsWithin(rest, face, hole.arcs.front()) && IsEmpty(hole.arcs, face)))
        return void(Fail(NetFault::InsideOut, face));
  }

  RimsAndHoles RimsAndHolesOf(const Net::Face& f, const Patch& patch, std::span<const Sweep> sweeps) const {
    // What closes by itself has no outer loop. One ring round a sphere bounds it like any hole. Of a torus it takes
    // two: they are asked only where both are known, and neither is left out alone.
    const Domain domain = f.surface->Parameters();
    const bool closes = Closes(*f.surface), isTorus = domain.u.periodic && domain.v.periodic;
    const auto isChangedEdge = [&](const Arc& arc) { return changes_.edges[arc.edge - 1] != NetChanges::Same; };
    RimsAndHoles all;
    for (std::size_t i = 0; i < patch.loops.size(); ++i) {
      const std::vector<Arc>& loop = patch.loops[i];
      if (loop.empty()) continue;
      const bool isRim = sweeps[i].Winds() ? isTorus || !closes : sweeps[i].area > 0 && !closes;
      const bool isChanged = !IsSameLoop(model_, net_, f, f.loops[i]) || std::ranges::any_of(loop, isChangedEdge);
      if (isRim)
        all.rims.insert(all.rims.end(), loop.begin(), loop.end());
      else
        all.holes.push_back({loop, isChanged});
      if (isRim && isChanged && (!isTorus || f.whole)) all.haveRimsChanged = true;
      if (isChanged && !(isRim && isTorus))
        for (const Arc& arc : loop) all.changedEdges.insert(arc.edge);
    }
    // The rim of a plane is one loop, and the first in the model.
    if (As<Plane>(f.surface) && all.rims.empty() && !f.whole) all.rims = OutlineOf(model_, f.tag).loops[0];
    return all;
  }

  // What was not read may hold some.
  bool HasUnchangedHole(const Net::Face& f, const RimsAndHoles& loops) const {
    if (!std::ranges::all_of(loops.holes, &Hole::isChanged)) return true;
    return !f.whole && (!As<Plane>(f.surface) || HasUnreadHole(f.tag));
  }

  // Good as long as the loops are there.
  Boundary UnchangedOf(int face, const RimsAndHoles& loops) {
    const Boundary& all = WallOf(face).boundary;
    Boundary unchanged = all;
    unchanged.near = [&](const Box& box) {
      std::vector<Arc> arcs = all.near(box);
      std::erase_if(arcs, [&](const Arc& arc) { return loops.changedEdges.contains(arc.edge); });
      return arcs;
    };
    return unchanged;
  }

  // Whether an arc lies on the face's side of some of its loops.
  bool IsWithin(const Boundary& loops, int face, const Arc& arc) const {
    const Net::Face& f = net_.faces[face];
    return bool(HoldingOf(*f.surface, f.forward, loops, arc.curve->Point(arc.within.Middle())));
  }

  // Asks those that have changed, and what lies where the face has, also where it was not read.
  bool AreHolesWithin(const Boundary& rims, int face, const RimsAndHoles& loops) {
    const std::vector<Box>& places = PlacesOfChange(face);
    const auto isNear = [&](const Arc& arc) {
      const Box& box = BoxOfEdge(arc.edge - 1);
      return std::ranges::any_of(places, [&](const Box& place) { return place.Meets(box); });
    };
    for (const Hole& hole : loops.holes)
      if ((hole.isChanged || std::ranges::any_of(hole.arcs, isNear)) && !IsWithin(rims, face, hole.arcs.front()))
        return false;
    if (net_.faces[face].whole) return true;
    for (const Box& place : places)
      for (const Arc& arc : WallOf(face).boundary.near(place))
        if (arc.edge < 0 && BoxOfArc(arc).Meets(place) && !IsWithin(rims, face, arc)) return false;
    return true;
  }

  // Whether nothing else of its face lies in a hole.
  bool IsEmpty(const std::vector<Arc>& hole, int face) {
    const Boundary rim = Boundary::Of(hole);
    const Box room = RoomOf(hole, face);
    for (const Arc& arc : WallOf(face).boundary.near(room)) {
      const auto isSame = [&](const Arc& own) { return own.edge == arc.edge; };
      // One that was not read: the hole has grown to the rim, and left nothing between.
      const auto isUnread = [&](const Arc& own) { return net_.edges[own.edge - 1].tag == -arc.edge; };
      if (arc.edge < 0 && std::ranges::any_of(hole, isUnread)) return false;
      if (std::ranges::any_of(hole, isSame) || !BoxOfArc(arc).Meets(room)) continue;
      if (!IsWithin(rim, face, arc)) return false;
    }
    return true;
  }

  // Holds all that a hole cuts out of its face.
  Box RoomOf(const std::vector<Arc>& hole, int face) {
    const Net::Face& f = net_.faces[face];
    Box room;
    for (const Arc& arc : hole) room.Add(BoxOfEdge(arc.edge - 1));
    const Domain domain = f.surface->Parameters();
    if (HasCorners(*f.surface))
      room.Add(f.surface->Bounds({domain.u, domain.v}));
    else if (!IsRuled(*f.surface))
      peaks_.try_emplace(face, *f.surface).first->second.AddTo(room, {f.surface.get(), !f.forward, {hole}});
    return room;
  }

  // A loop that comes to a corner again is made of pieces that touch there. One that runs like a hole lies in the rest.
  void CheckPieces(int face, const Patch& patch) {
    if (!As<Plane>(*patch.surface)) return;
    for (std::size_t i = 0; i < patch.loops.size(); ++i) {
      const std::vector<std::vector<Arc>> pieces = PiecesOf(net_.faces[face].loops[i], patch.loops[i]);
      for (const std::vector<Arc>& piece : pieces) {
        if (!SweepOf(patch, piece).IsHole()) continue;
        std::vector<Arc> rest;
        for (const std::vector<Arc>& other : pieces)
          if (&other != &piece) rest.insert(rest.end(), other.begin(), other.end());
        const Vec3 p = piece.front().curve->Point(piece.front().within.Middle());
        if (!HoldingOf(*patch.surface, patch.forward, Boundary::Of(std::move(rest)), p))
          return void(Fail(NetFault::InsideOut, face));
      }
    }
  }
  // None where all of a loop is one.
  std::vector<std::vector<Arc>> PiecesOf(const Net::Loop& loop, const std::vector<Arc>& arcs) {
    std::vector<Vec3> corners;
    for (const Net::Fin& fin : loop.fins)
      if (const int start = StartOf(net_, fin); start >= 0) corners.push_back(net_.vertices[start].point);
    const std::vector<int> places = FirstsInPlace(corners);
    if (std::ranges::adjacent_find(places, std::ranges::greater_equal()) == places.end()) return {};
    std::vector<std::vector<Arc>> pieces;
    std::vector<std::size_t> open;  // places in the loop
    for (std::size_t k = 0; k < loop.fins.size(); ++k) {
      open.push_back(k);
      const int end = places[(k + 1) % places.size()];
      const auto first = std::ranges::find(open, end, [&](std::size_t at) { return places[at]; });
      if (first == open.end()) continue;
      std::vector<Arc>& piece = pieces.emplace_back();
      for (auto at = first; at != open.end(); ++at) piece.push_back(arcs[*at]);
      open.erase(first, open.end());
    }
    return pieces;
  }

  bool HasUnreadHole(int plane) const {
    const int outline = model_.Get<Face>(plane).loops.first;
    for (const int loop : Items(model_, kLoops, model_.Get<Face>(plane)))
      if (loop != outline && !read_->contains(loop)) return true;
    return false;
  }

  // A face to be pierced: one of the net, or one of the body that was not read.
  struct Wall {
    SurfacePtr surface;
    bool forward;
    Boundary boundary;
  };
  const Wall& WallOf(int face) {
    const Net::Face& f = net_.faces[face];
    if (!walls_[face]) walls_[face] = Wall{f.surface, f.forward, BoundaryOf(net_, face, read_)};
    return *walls_[face];
  }
  const Wall& WallOfRead(int tag) {
    const auto known = wallsRead_.find(tag);
    if (known != wallsRead_.end()) return known->second;
    const Face& f = model_.Get<Face>(tag);
    return wallsRead_.emplace(tag, Wall{SurfaceOf(model_, f), f.forward, Boundary::Of(kernel::PatchOf(model_, tag))})
        .first->second;
  }

  Box RoomOfRead(int tag) const { return Nearby::Of(net_.body).BoxOf(tag).Grown(2 * kLinear); }

  // The side of a rounded slot leaves the round end so slowly that it seems to lie in it for a while.
  static bool StaysOn(const Surface& surface, const Curve& curve, const Interval& stretch) {
    return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
      return std::abs(surface.Height(curve.Point(stretch.At(share)))) <= kLinear;
    });
  }
  // Whether a curve comes to a surface and leaves it on the same side. A ring has no ends, wherever it begins.
  static bool OnlyTouches(const Surface& surface, const Curve& curve, const Interval& within, double t) {
    const double step = within.Length() / 100;
    const Range range = curve.Parameters();
    const bool isRing = range.periodic && within.Length() > range.Length() - kAngular;
    if (!isRing && (t - step < within.low || t + step > within.high)) return false;
    const double before = surface.Height(curve.Point(t - step)), behind = surface.Height(curve.Point(t + step));
    return (before > 0) == (behind > 0) && std::min(std::abs(before), std::abs(behind)) > kLinear;
  }
  // The box holds all of the arc, the room all of the wall.
  static bool Pierces(const Arc& arc, const Box& box, const Wall& wall, const Box& room) {
    // Most edges near a face only come to a corner of it.
    constexpr double kSpot = 16 * kLinear;
    const Box common = box.Common(room);
    if (common.IsEmpty()) return false;
    if (common.Diagonal() < kSpot && box.Diagonal() > 2 * kSpot)
      for (const Vec3& end : {arc.Start(), arc.End()})
        if (common.Contains(end))
          return HoldingOf(*wall.surface, wall.forward, wall.boundary, end).place == Holding::In;
    const std::vector<CurveHit> hits = IntersectCurve(*arc.curve, arc.within, *wall.surface);
    // Two that are as good as one touch, too: in between the curve stays in the surface.
    const auto touches = [&](const CurveHit& hit) {
      return hit.touches || std::ranges::any_of(hits, [&](const CurveHit& other) {
               const double t = arc.curve->Parameters().WrapNear(other.t, hit.t);
               return t != hit.t && StaysOn(*wall.surface, *arc.curve, {hit.t, t});
             });
    };
    for (const CurveHit& hit : hits) {
      if (!room.Contains(hit.point)) continue;
      if (!HoldingOf(*wall.surface, wall.forward, wall.boundary, hit.point)) continue;
      const double sine = std::abs(Dot(arc.curve->Tangent(hit.t), wall.surface->Normal(hit.uv)));
      if (touches(hit) && OnlyTouches(*wall.surface, *arc.curve, arc.within, hit.t)) continue;
      bool isCorner = false;
      for (const double t : {arc.within.low, arc.within.high}) {
        const Vec3 end = arc.curve->Point(t);
        isCorner = isCorner || ((IsAt(end, hit.point, sine) || StaysOn(*wall.surface, *arc.curve, {t, hit.t})) &&
                                HoldingOf(*wall.surface, wall.forward, wall.boundary, end).place > Holding::In);
      }
      if (!isCorner) return true;
    }
    // From corner to corner it may lie within the wall all along: there two pieces would meet in an edge.
    const Vec3 middle = arc.curve->Point(arc.within.Middle());
    return room.Contains(middle) && StaysOn(*wall.surface, *arc.curve, arc.within) &&
           HoldingOf(*wall.surface, wall.forward, wall.boundary, middle).place == Holding::In;
  }

  // A face that goes round between two rings is felt between them too, along a line from rim to rim past its holes.
  struct Generator {
    CurvePtr line;
    Interval within;
    Arc AsArc() const { return {line.get(), within, true, 0}; }
  };
  static bool GoesRound(const Surface& surface) {
    return surface.Class() == BX_CLASS_cyl || surface.Class() == BX_CLASS_cone;
  }
  static void AddRim(const Surface& surface, const Arc& ring, std::vector<Arc>& rims) {
    const auto* circle = As<Circle>(ring.curve);
    const auto* cylinder = As<Cylinder>(surface);
    const bool isLevel = circle && cylinder && Parallel(circle->frame.z, cylinder->frame.z);
    if (isLevel || SweepOf({&surface, true, {}}, {ring}).Winds()) rims.push_back(ring);
  }
  // Of the loops that were not read.
  void AddRims(const Surface& surface, int face, std::vector<Arc>& rims) const {
    for (const int tag : Items(model_, kLoops, model_.Get<Face>(face))) {
      if (rims.size() == 2) return;
      const Loop& loop = model_.Get<Loop>(tag);
      if (read_->contains(tag) || loop.firstFin == 0) continue;
      const Fin& fin = model_.Get<Fin>(loop.firstFin);
      if (model_.Get<Edge>(fin.edge).ends[0].vertex) continue;
      Arc arc = kernel::ArcOf(model_, fin.edge, fin.forward);
      arc.edge = -fin.edge;
      AddRim(surface, arc, rims);
    }
  }
  std::vector<Arc> RimsOf(int face) const {
    const Net::Face& f = net_.faces[face];
    std::vector<Arc> rims;
    if (!GoesRound(*f.surface)) return rims;
    for (const Net::Loop& loop : f.loops)
      if (loop.fins.size() == 1 && net_.edges[loop.fins[0].edge].start < 0)
        AddRim(*f.surface, ArcOf(net_, loop.fins[0]), rims);
    if (!f.whole) AddRims(*f.surface, f.tag, rims);
    return rims;
  }
  std::optional<Generator> GeneratorOfRead(int tag) {
    const SurfacePtr surface = SurfaceOf(model_, model_.Get<Face>(tag));
    if (!surface || !GoesRound(*surface)) return std::nullopt;
    std::vector<Arc> rims;
    AddRims(*surface, tag, rims);
    return GeneratorBetween(rims, WallOfRead(tag));
  }
  // A line that ends in a plane, at a rim of both, meets it nowhere else.
  bool EndsIn(const std::vector<Arc>& rims, int face) const {
    return As<Plane>(net_.faces[face].surface) && std::ranges::any_of(rims, [&](const Arc& rim) {
             return rim.edge > 0 ? IsBeside(face, rim.edge - 1) : IsOn(-rim.edge, net_.faces[face].tag);
           });
  }
  bool EndsInRead(const std::vector<Arc>& rims, int tag) const {
    return As<Plane>(SurfaceOf(model_, model_.Get<Face>(tag))) && std::ranges::any_of(rims, [&](const Arc& rim) {
             const int edge = rim.edge > 0 ? net_.edges[rim.edge - 1].tag : -rim.edge;
             return model_.Find<Edge>(edge) && IsOn(edge, tag);
           });
  }
  static std::optional<Generator> GeneratorBetween(const std::vector<Arc>& rims, const Wall& wall) {
    if (rims.size() != 2) return std::nullopt;
    constexpr int kTries = 8;
    constexpr double kAside = 0.4371;  // a rim often begins where the face touches another one
    for (int i = 0; i < kTries; ++i) {
      const Vec3 start = rims[0].curve->Point(rims[0].within.At((i + kAside) / kTries));
      const Vec3 end = AcrossFrom(*wall.surface, start, rims[1]);
      if (Distance(start, end) < kLinear) return std::nullopt;
      const auto line = std::make_shared<const Line>(start, Unit(end - start));
      const Interval within{0, Distance(start, end)};
      const std::vector<Arc> arcs = wall.boundary.near(BoxOf(*line, within).Grown(kLinear));
      const bool isClear = std::none_of(arcs.begin(), arcs.end(), [&](const Arc& arc) {
        return arc.curve != rims[0].curve && arc.curve != rims[1].curve &&
               !IntersectCurves(*line, within, *arc.curve, arc.within).empty();
      });
      if (isClear) return Generator{line, within};
    }
    return std::nullopt;
  }

  // Where a rim passes the angle of a place, exactly: it may run aslant.
  static Vec3 AcrossFrom(const Surface& surface, const Vec3& place, const Arc& rim) {
    const double u = surface.Nearest(place).u;
    const Vec3 level = surface.Point({u, surface.Nearest(rim.curve->Point(rim.within.low)).v});
    if (const auto* circle = As<Circle>(rim.curve);
        circle && SamePoint(circle->Point(circle->Nearest(level, rim.within)), level))
      return level;
    const auto ahead = [&](double t) { return std::remainder(surface.Nearest(rim.curve->Point(t)).u - u, kTurn); };
    constexpr int kSamples = 64;
    int best = 0;
    for (int i = 1; i < kSamples; ++i)
      if (std::abs(ahead(rim.within.At(1.0 * i / kSamples))) < std::abs(ahead(rim.within.At(1.0 * best / kSamples))))
        best = i;
    Interval near{rim.within.At((best - 1.0) / kSamples), rim.within.At((best + 1.0) / kSamples)};
    const bool rises = ahead(near.high) > 0;
    for (int i = 0; i < 60; ++i) ((ahead(near.Middle()) > 0) == rises ? near.high : near.low) = near.Middle();
    return rim.curve->Point(near.Middle());
  }

  // Faces of the net by place.
  void SortFaces() {
    std::vector<double> sizes;
    facesAt_.resize(net_.edges.size());
    edgeCounts_.resize(net_.faces.size());
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      const Net::Face& f = net_.faces[i];
      const bool stays = !changes_.faces[i];
      Box box;
      for (const Net::Loop& loop : f.loops) {
        edgeCounts_[i] += loop.fins.size();
        for (const Net::Fin& fin : loop.fins) {
          facesAt_[fin.edge].push_back(i);
          if (!stays) box.Add(BoxOfEdge(fin.edge));
        }
      }
      if (!stays && (!IsRuled(*f.surface) || As<Cone>(f.surface))) Peaks(*f.surface).AddTo(box, PatchOf(net_, i));
      if (stays || !f.whole) box.Add(Nearby::Of(net_.body).BoxOf(f.tag).Grown(stays ? kLinear : 0));
      faceBoxes_.push_back(box.Grown(2 * kLinear));
      sizes.push_back(box.Diagonal());
    }
    sorted_ = changed_ = BoxGrid(BoxGrid::CellSizeFor(sizes));
    for (std::size_t i = 0; i < faceBoxes_.size(); ++i) {
      sorted_.Put(static_cast<int>(i), faceBoxes_[i]);
      if (changes_.faces[i]) changed_.Put(static_cast<int>(i), faceBoxes_[i]);
    }
    if (net_.body == 0 || IsAllRead()) return;
    const Nearby& nearby = Nearby::Of(net_.body);
    const auto add = [&](const Box& place) {
      for (const int tag : nearby.Faces(place))
        if (!read_->contains(tag)) unreadFaces_.Put(tag, RoomOfRead(tag));
      for (const int tag : nearby.Edges(place))
        if (!read_->contains(tag)) unreadEdges_.Put(tag, nearby.BoxOf(tag));
    };
    for (std::size_t i = 0; i < net_.faces.size(); ++i)
      if (changes_.faces[i]) std::ranges::for_each(PlacesToCheck(static_cast<int>(i)), add);
    for (std::size_t i = 0; i < net_.edges.size(); ++i)
      if (facesAt_[i].empty() && changes_.usedEdges[i] && changes_.edges[i] && net_.edges[i].curve)
        add(BoxOfEdge(static_cast<int>(i)));
  }

  bool IsAllRead() const {
    const Body& body = model_.Get<Body>(net_.body);
    for (const int face : Items(model_, kFaces, body))
      if (!read_->contains(face)) return false;
    for (const int edge : Items(model_, kEdges, body))
      if (!read_->contains(edge)) return false;
    return true;
  }

  bool IsBeside(int face, int edge) const { return std::ranges::find(facesAt_[edge], face) != facesAt_[edge].end(); }
  bool ShareEdge(int face, int other) const {
    if (edgeCounts_[face] > edgeCounts_[other]) std::swap(face, other);
    const auto isShared = [&](const Net::Fin& fin) { return IsBeside(other, fin.edge); };
    return std::ranges::any_of(net_.faces[face].loops,
                               [&](const Net::Loop& loop) { return std::ranges::any_of(loop.fins, isShared); });
  }

  // Whether faces without a common edge meet in a curve that no edge of theirs ends: a drill's tip through the bottom,
  // two bores that cross. It lies in both all along.
  static bool MeetInside(const Wall& a, const Box& boxA, const Wall& b, const Box& boxB) {
    const Box common = boxA.Common(boxB);
    int wide = 0;
    for (int i = 0; i < 3; ++i) wide += common.high[i] - common.low[i] > 10 * kLinear;
    if (common.IsEmpty() || wide < 2) return false;
    const auto isClear = [](const Wall& wall, const Box& box) {
      const auto* plane = As<Plane>(wall.surface);
      if (!plane) return false;
      const Vec3 &n = plane->frame.z, half = (box.high - box.low) / 2;
      const double reach = std::abs(n.x) * half.x + std::abs(n.y) * half.y + std::abs(n.z) * half.z;
      return std::abs(plane->Height(box.Centre())) > reach - 3 * kLinear;
    };
    if ((As<Plane>(a.surface) && As<Plane>(b.surface)) || isClear(a, boxB) || isClear(b, boxA)) return false;
    const auto isIn = [](const Wall& wall, const Vec3& p) {
      return HoldingOf(*wall.surface, wall.forward, wall.boundary, p).place == Holding::In;
    };
    const Meeting meeting = IntersectSurfaces(a.surface, b.surface, common.Grown(0.01 * common.Diagonal()));
    return std::any_of(meeting.pieces.begin(), meeting.pieces.end(), [&](const MeetingPiece& piece) {
      return piece.curve && !piece.touches &&
             std::ranges::all_of(std::array{0.0, 0.21, 0.43, 0.67, 0.89, 1.0}, [&](double share) {
               const Vec3 p = piece.curve->Point(piece.interval.At(share));
               return isIn(a, p) && isIn(b, p);
             });
    });
  }

  void CheckCorners() {
    if (const auto crossing = FindCornerCrossing(net_, changes_))
      Fail(NetFault::Piercing, crossing->edge).met = net_.faces[crossing->other].tag;
  }

  // Where a face may have run into others: all over, or where its boundary went.
  std::span<const Box> PlacesToCheck(int face) {
    return changes_.surfaces[face] ? std::span<const Box>(&faceBoxes_[face], 1) : PlacesOfChange(face);
  }
  std::vector<int> Near(int face, const BoxGrid& grid) {
    std::vector<int> near;
    const std::span<const Box> places = PlacesToCheck(face);
    for (const Box& place : places) {
      const std::vector<int> here = grid.Meeting(place);
      near.insert(near.end(), here.begin(), here.end());
    }
    if (places.size() > 1) {
      std::ranges::sort(near);
      near.erase(std::unique(near.begin(), near.end()), near.end());
    }
    return near;
  }

  void CheckMeetings() {
    for (const int face : faces_) {
      if (!changes_.faces[face]) continue;
      const auto fail = [&](int tag) {
        int edge = -1;
        for (const Net::Loop& loop : net_.faces[face].loops)
          for (const Net::Fin& fin : loop.fins) edge = edge < 0 ? fin.edge : std::min(edge, fin.edge);
        (edge < 0 ? Fail(NetFault::InsideOut, face) : Fail(NetFault::Piercing, edge)).met = tag;
      };
      for (const int other : Near(face, sorted_)) {
        const bool isAsked = other == face || (other < face && changes_.surfaces[other]);
        if (!isAsked && !NetChanges::AreAlike(changes_.faceShifts[face], changes_.faceShifts[other]) &&
            !ShareEdge(face, other) && MeetInside(WallOf(face), faceBoxes_[face], WallOf(other), faceBoxes_[other]))
          return fail(net_.faces[other].tag);
      }
      for (const int tag : Near(face, unreadFaces_))
        if (MeetInside(WallOf(face), faceBoxes_[face], WallOfRead(tag), RoomOfRead(tag))) return fail(tag);
    }
  }

  bool IsSimple(int face) const { return net_.faces[face].surface->Class() <= BX_CLASS_torus; }

  // Faces on one surface that look opposite ways lie on each other beside their edge, as a film without thickness.
  void CheckFolds() {
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      if (facesAt_[i].size() != 2) continue;
      const int left = facesAt_[i][0], right = facesAt_[i][1];
      const Net::Face &a = net_.faces[left], &b = net_.faces[right];
      if ((!changes_.faces[left] && !changes_.faces[right]) || !IsSimple(left) || !IsSimple(right)) continue;
      const Facing facing = Coincident(*a.surface, *b.surface);
      if (facing != Facing::No && (facing == Facing::Same) != (a.forward == b.forward))
        return void(Fail(NetFault::Piercing, static_cast<int>(i)));
    }
  }

  // Two faces may meet all along a closed curve, of which their edge is only a part: where it goes on from corner to
  // corner no edge pierces either of them.
  void CheckBeyondEdges() {
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      const Net::Edge& edge = net_.edges[i];
      if (facesAt_[i].size() != 2 || edge.start < 0 || !edge.curve) continue;
      const int left = facesAt_[i][0], right = facesAt_[i][1];
      if (!changes_.edges[i] && !changes_.faces[left] && !changes_.faces[right]) continue;
      const Range range = edge.curve->Parameters();
      const bool areAlike = NetChanges::AreAlike(changes_.faceShifts[left], changes_.faceShifts[right]);
      if (!range.periodic || left == right || areAlike || !IsSimple(left) || !IsSimple(right)) continue;
      const Interval beyond{edge.t1, edge.t0 + range.Length()};
      const auto isIn = [&](int face, const Vec3& p) {
        const Wall& wall = WallOf(face);
        return faceBoxes_[face].Contains(p) &&
               HoldingOf(*wall.surface, wall.forward, wall.boundary, p).place == Holding::In;
      };
      for (const double share : {0.05, 0.5, 0.95})
        if (const Vec3 p = edge.curve->Point(beyond.At(share)); isIn(left, p) && isIn(right, p))
          return void(Fail(NetFault::Piercing, static_cast<int>(i)));
    }
  }

  // Whether anything runs through a face. What moved alike lies to each other as before, and so does what stayed.
  void CheckPiercing() {
    CheckEdgesPiercing();
    if (result_) CheckRoundFacesPiercing();
    if (result_) CheckUnreadPiercing();
  }

  void CheckEdgesPiercing() {
    for (int edge = 0; edge < std::ssize(net_.edges); ++edge) {
      if (!changes_.usedEdges[edge] || !net_.edges[edge].curve) continue;
      const Arc arc = ArcOf(net_, {edge, true});
      const Box newPlace = changes_.edges[edge] ? NewPlaceOf(edge) : Box{};
      const auto isPierced = [&](int face) {
        const bool isAsBefore = changes_.faces[face]
                                    ? NetChanges::AreAlike(changes_.edgeShifts[edge], changes_.faceShifts[face])
                                    : !newPlace.Meets(faceBoxes_[face]);
        return !isAsBefore && !IsBeside(face, edge) && Pierces(arc, BoxOfEdge(edge), WallOf(face), faceBoxes_[face]);
      };
      const BoxGrid& others = changes_.edges[edge] ? sorted_ : changed_;
      if (std::ranges::any_of(others.Meeting(BoxOfEdge(edge)), isPierced) ||
          PiercesUnread(arc, BoxOfEdge(edge), unreadFaces_.Meeting(newPlace)))
        return void(Fail(NetFault::Piercing, edge));
    }
  }

  void CheckRoundFacesPiercing() {
    for (int face = 0; face < std::ssize(net_.faces); ++face) {
      const std::vector<Arc> rims = RimsOf(face);
      if (rims.size() != 2) continue;
      std::vector<int> near = (changes_.faces[face] ? sorted_ : changed_).Meeting(faceBoxes_[face]), unread;
      std::erase_if(near, [&](int other) {
        const bool isAsBefore = changes_.faces[other]
                                    ? NetChanges::AreAlike(changes_.faceShifts[face], changes_.faceShifts[other])
                                    : !changes_.faces[face];
        return isAsBefore || other == face || EndsIn(rims, other);
      });
      if (changes_.faces[face]) unread = Near(face, unreadFaces_);
      std::erase_if(unread, [&](int tag) { return EndsInRead(rims, tag); });
      if (near.empty() && unread.empty()) continue;
      const auto generator = GeneratorBetween(rims, WallOf(face));
      if (!generator) continue;
      const Arc arc = generator->AsArc();
      const Box box = BoxOf(*arc.curve, arc.within);
      const auto isPierced = [&](int other) { return Pierces(arc, box, WallOf(other), faceBoxes_[other]); };
      if (std::ranges::any_of(near, isPierced) || PiercesUnread(arc, box, unread))
        return void(Fail(NetFault::Piercing, net_.faces[face].loops[0].fins[0].edge));
    }
  }

  // What was not read has stayed, and may run through changed faces in the same two ways.
  void CheckUnreadPiercing() {
    if (net_.body == 0) return;
    for (const int face : faces_) {
      if (!changes_.faces[face]) continue;
      const Net::Face& f = net_.faces[face];
      const auto isPiercedBy = [&](const Arc& arc, const Box& box) {
        return Pierces(arc, box, WallOf(face), faceBoxes_[face]);
      };
      const auto isPiercedByFace = [&](int tag) {
        const auto generator = GeneratorOfRead(tag);
        return generator && isPiercedBy(generator->AsArc(), BoxOf(*generator->line, generator->within));
      };
      const auto isPiercedByEdge = [&](int tag) {
        const Arc arc = kernel::ArcOf(model_, tag);
        // Edges that bound loops of the face which were not read are its own.
        const bool isOwn = f.tag && IsOn(tag, f.tag);
        return arc.curve && !isOwn && isPiercedBy(arc, *unreadEdges_.BoxOf(tag));
      };
      if (std::ranges::any_of(Near(face, unreadFaces_), isPiercedByFace) ||
          std::ranges::any_of(Near(face, unreadEdges_), isPiercedByEdge)) {
        const bool hasEdges = !f.loops.empty() && !f.loops[0].fins.empty();
        return void(Fail(NetFault::Piercing, hasEdges ? f.loops[0].fins[0].edge : 0));
      }
    }
  }

  bool PiercesUnread(const Arc& arc, const Box& box, const std::vector<int>& faces) {
    return std::ranges::any_of(faces, [&](int tag) { return Pierces(arc, box, WallOfRead(tag), RoomOfRead(tag)); });
  }

  bool IsOn(int edge, int face) const {
    for (const int fin : FinsOn(model_, model_.Get<Edge>(edge)))
      if (FaceOf(model_, model_.Get<Fin>(fin)) == face) return true;
    return false;
  }

  const Model& model_ = TheModel();
  const Net& net_;
  const NetChanges& changes_;
  int type_ = 0;
  TagSet read_;
  std::vector<std::array<int, 2>> oldLoops_;  // those that were read, behind their faces: these may have far more
  TagNumbers owners_;                         // of loops, in the net
  std::vector<int> faces_;                    // those to check
  std::vector<Box> boxes_;                    // of the edges, when asked
  std::vector<std::optional<Wall>> walls_;    // by face, when asked
  std::vector<std::optional<std::vector<Box>>> places_;
  std::unordered_map<int, Wall> wallsRead_;
  std::unordered_map<int, Peaks> peaks_;  // by face, when a hole may bulge
  std::vector<Box> faceBoxes_;
  std::vector<std::vector<int>> facesAt_;    // by edge
  std::vector<std::size_t> edgeCounts_;      // by face
  BoxGrid sorted_{1}, changed_{1};           // the faces of the net, and those that differ
  BoxGrid unreadFaces_{1}, unreadEdges_{1};  // of the body, where the net has changed
  NetResult result_;
};

}  // namespace

NetResult CheckNet(const Net& net, const NetChanges& changes, std::span<const int> faces) {
  return Checker(net, changes).Check(faces);
}

NetResult CheckNet(const Net& net, const NetChanges& changes) {
  std::vector<int> faces;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (changes.faces[i]) faces.push_back(static_cast<int>(i));
  return CheckNet(net, changes, faces);
}

NetResult CheckFaces(const Net& net, std::span<const int> faces) { return CheckNet(net, NetChanges(net), faces); }

}  // namespace kernel

#include <unordered_set>

#include "kernel/geometry/Beside.h"
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"
#include "kernel/topology/CheckedNet.h"
#include "kernel/topology/Corners.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/NetMeetings.h"

namespace kernel {
namespace {

// Whether each face is sound by itself.
class FaceChecker {
 public:
  FaceChecker(CheckedNet& checked, std::span<const int> faces) : checked_(checked), faces_(faces) {}

  void Check() {
    CheckLoops();
    CheckUse();
    CheckEdges();
    if (!checked_.result) return;  // the rest asks geometry that must be sound
    SoundFaces& sound = KnownToBeSound();
    for (const int face : faces_) {
      const int tag = net_.faces[face].tag;
      if (changes_.faceShifts[face] && sound.tags.contains(tag)) continue;
      CheckFace(face);
      if (!checked_.result) return;
      if (changes_.faceShifts[face]) sound.tags.insert(tag);
    }
  }

 private:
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

  void CheckFace(int face) {
    const Patch patch = PatchOf(net_, face);
    const std::vector<Sweep> sweeps = SweepsOf(patch);
    const bool isEnclosed = net_.faces[face].whole ? IsEnclosed(patch, sweeps) : IsBoundAsBefore(face, sweeps);
    if (!isEnclosed) return void(checked_.Fail(NetFault::InsideOut, face));
    CheckCrossings(face);
    if (checked_.result) CheckHoles(face, patch, sweeps);
    if (checked_.result) CheckPieces(face, patch);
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
    for (const auto& [owner, tag] : checked_.OldLoopsOf(net_.faces[face].tag)) {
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
          if (end != start || (end < 0 && loop.fins.size() > 1)) return void(checked_.Fail(NetFault::OpenLoop, face));
        }
        if (loop.fins.empty() && loop.vertex < 0) return void(checked_.Fail(NetFault::OpenLoop, face));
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
        if (changes_.edges[i] || !changes_.usedEdges[i]) return void(checked_.Fail(NetFault::BadUse, i));
        for (const int fin : FinsOn(model_, model_.Get<Edge>(edge.tag))) {
          const Fin& record = model_.Get<Fin>(fin);
          if (!checked_.read->contains(record.loop)) ++uses[i][record.forward];
        }
      }
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0 && net_.vertices[vertex].fixed && changes_.vertices[vertex])
          return void(checked_.Fail(NetFault::BadUse, i));
      if (!changes_.usedEdges[i] || edge.wire) continue;
      const bool isSound = checked_.type == BX::BodyType::Solid   ? uses[i][0] == 1 && uses[i][1] == 1
                           : checked_.type == BX::BodyType::Sheet ? uses[i][0] <= 1 && uses[i][1] <= 1
                                                                  : true;
      if (!isSound) return void(checked_.Fail(NetFault::BadUse, i));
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
        if (checked_.type == BX::BodyType::Solid || checked_.type == BX::BodyType::Sheet)
          return void(checked_.Fail(NetFault::OffGeometry, i));
        continue;
      }
      const Interval within{edge.t0, edge.t1};
      const Range range = edge.curve->Parameters();
      if (!(within.Length() > 0) || !std::isfinite(within.Length()))
        return void(checked_.Fail(NetFault::Degenerate, i));
      if (range.periodic ? within.Length() > range.Length() + kAngular
                         : !range.Contains(within.low, kLinear) || !range.Contains(within.high, kLinear))
        return void(checked_.Fail(NetFault::OffGeometry, i));
      const Arc arc = ArcOf(net_, {i, true});
      const auto isAt = [&](int vertex, const Vec3& p) {
        return vertex < 0 || (IsWithinReach(p) && Distance(net_.vertices[vertex].point, p) <= kLinear);
      };
      if (!isAt(edge.start, arc.Start()) || !isAt(edge.end, arc.End()))
        return void(checked_.Fail(NetFault::OffGeometry, i));
      if (edge.start < 0 && Distance(arc.Start(), arc.End()) > kLinear)
        return void(checked_.Fail(NetFault::OffGeometry, i));
      if (!edge.curve->IsLonger(within, kLinear)) return void(checked_.Fail(NetFault::Degenerate, i));
    }
    for (const int face : faces_) {
      const Surface* surface = net_.faces[face].surface.get();
      if (!surface) return void(checked_.Fail(NetFault::NoArea, face));
      Beside beside(*surface);
      for (const Net::Loop& loop : net_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          for (const double share : {0.0, 0.23, 0.5, 0.81, 1.0}) {
            const Net::Edge& edge = net_.edges[fin.edge];
            const Vec3 p = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share));
            if (!beside.IsWithin(p, kLinear)) return void(checked_.Fail(NetFault::OffGeometry, fin.edge));
          }
    }
  }

  // Whether an edge lies in another face than before, as when two become one.
  bool HasChangedFace(int edge, int face) const {
    const int tag = net_.edges[edge].tag, now = net_.faces[face].tag;
    return model_.Find<Edge>(tag) && model_.Find<Face>(now) && !IsOn(tag, now);
  }

  void CheckCrossings(int face) {
    const Boundary& boundary = checked_.WallOf(face).boundary;
    for (const Net::Loop& loop : net_.faces[face].loops) {
      for (const Net::Fin& fin : loop.fins) {
        const bool hasCome = HasChangedFace(fin.edge, face);
        if (!hasCome && !changes_.edges[fin.edge]) continue;
        const Arc arc = ArcOf(net_, fin);
        const Box box = hasCome ? checked_.BoxOfEdge(fin.edge) : checked_.NewPlaceOf(fin.edge);
        if (box.IsEmpty()) continue;
        for (const Arc& other : boundary.near(box)) {
          if (other.edge == arc.edge) continue;
          const bool isSeenFromThere = other.edge > 0 && other.edge < arc.edge && changes_.edges[other.edge - 1];
          if ((isSeenFromThere && !checked_.HasGrown(other.edge - 1)) || !checked_.BoxOfArc(other).Meets(box)) continue;
          if (Cross(arc, other, HasEnds(arc.edge) && HasEnds(other.edge)))
            return void(checked_.Fail(NetFault::Crossing, fin.edge));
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
    if (loops.haveRimsChanged && !AreHolesWithin(rims, face, loops))
      return void(checked_.Fail(NetFault::InsideOut, face));
    for (const Hole& hole : loops.holes)
      if (hole.isChanged && !(IsWithin(rest, face, hole.arcs.front()) && IsEmpty(hole.arcs, face)))
        return void(checked_.Fail(NetFault::InsideOut, face));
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
    const Boundary& all = checked_.WallOf(face).boundary;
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
    const std::vector<Box>& places = checked_.PlacesOfChange(face);
    const auto isNear = [&](const Arc& arc) {
      const Box& box = checked_.BoxOfEdge(arc.edge - 1);
      return std::ranges::any_of(places, [&](const Box& place) { return place.Meets(box); });
    };
    for (const Hole& hole : loops.holes)
      if ((hole.isChanged || std::ranges::any_of(hole.arcs, isNear)) && !IsWithin(rims, face, hole.arcs.front()))
        return false;
    if (net_.faces[face].whole) return true;
    for (const Box& place : places)
      for (const Arc& arc : checked_.WallOf(face).boundary.near(place))
        if (arc.edge < 0 && checked_.BoxOfArc(arc).Meets(place) && !IsWithin(rims, face, arc)) return false;
    return true;
  }

  // Whether nothing else of its face lies in a hole.
  bool IsEmpty(const std::vector<Arc>& hole, int face) {
    const Boundary rim = Boundary::Of(hole);
    const Box room = RoomOf(hole, face);
    for (const Arc& arc : checked_.WallOf(face).boundary.near(room)) {
      const auto isSame = [&](const Arc& own) { return own.edge == arc.edge; };
      // One that was not read: the hole has grown to the rim, and left nothing between.
      const auto isUnread = [&](const Arc& own) { return net_.edges[own.edge - 1].tag == -arc.edge; };
      if (arc.edge < 0 && std::ranges::any_of(hole, isUnread)) return false;
      if (std::ranges::any_of(hole, isSame) || !checked_.BoxOfArc(arc).Meets(room)) continue;
      if (!IsWithin(rim, face, arc)) return false;
    }
    return true;
  }

  // Holds all that a hole cuts out of its face.
  Box RoomOf(const std::vector<Arc>& hole, int face) {
    const Net::Face& f = net_.faces[face];
    Box room;
    for (const Arc& arc : hole) room.Add(checked_.BoxOfEdge(arc.edge - 1));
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
          return void(checked_.Fail(NetFault::InsideOut, face));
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
      if (loop != outline && !checked_.read->contains(loop)) return true;
    return false;
  }

  const Model& model_ = TheModel();
  CheckedNet& checked_;
  const Net& net_ = checked_.net;
  const NetChanges& changes_ = checked_.changes;
  std::span<const int> faces_;            // those to check
  std::unordered_map<int, Peaks> peaks_;  // by face, when a hole may bulge
};

}  // namespace

NetResult CheckNet(const Net& net, const NetChanges& changes, std::span<const int> faces) {
  CheckedNet checked(net, changes);
  FaceChecker(checked, faces).Check();
  if (checked.result && !net.faces.empty()) CheckMeetings(checked, faces);
  return checked.result;
}

NetResult CheckNet(const Net& net, const NetChanges& changes) {
  std::vector<int> faces;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (changes.faces[i]) faces.push_back(static_cast<int>(i));
  return CheckNet(net, changes, faces);
}

NetResult CheckFaces(const Net& net, std::span<const int> faces) { return CheckNet(net, NetChanges(net), faces); }

}  // namespace kernel

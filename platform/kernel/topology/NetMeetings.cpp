/*
 * Finds where faces and edges of a changed net run through each other, lie on each other or meet
 * without an edge of theirs, and reports the first such fault through checked.Fail. The
 * constructor sorts faces into box grids: those of the net, those that changed, and those of the
 * body near a change that were not read. The checks ask these grids for neighbours and test the
 * pairs by intersecting curves or surfaces. Pairs that moved alike, or that both stayed, are
 * passed over, since they lie to each other as before.
 */
#include "kernel/topology/NetMeetings.h"

#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Corners.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

class Meetings {
 public:
  Meetings(CheckedNet& checked, std::span<const int> faces) : checked_(checked), faces_(faces) { SortFaces(); }

  void Check() {
    // Folds are looked for in loose sheets too; the remaining tests do not apply to these. Each
    // test runs only while no earlier one has failed, so the first fault found is the one
    // reported.
    CheckFolds();
    if (!checked_.result || AreLooseSheets()) return;
    CheckPiercing();
    if (checked_.result) CheckCorners();
    if (checked_.result) CheckInnerMeetings();
    if (checked_.result) CheckBeyondEdges();
  }

 private:
  using Wall = CheckedNet::Wall;

  // They bound nothing together, and may touch each other and cross.
  bool AreLooseSheets() const {
    return checked_.type == BX::BodyType::General && std::ranges::none_of(net_.edges, &Net::Edge::wire) &&
           (net_.body == 0 || HoldsLooseSheets(net_.body));
  }

  // Reads a wall from the model once and keeps it. References into an unordered_map outlast later
  // insertions, so a wall handed out stays valid while others are read.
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
    // Three inner places stand for the whole stretch. It may run backwards, as from the high end
    // of an arc to a hit before it.
    return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
      return std::abs(surface.Height(curve.Point(stretch.At(share)))) <= kLinear;
    });
  }
  // Whether a curve comes to a surface and leaves it on the same side. A ring has no ends, wherever it begins.
  static bool OnlyTouches(const Surface& surface, const Curve& curve, const Interval& within, double t) {
    // Looks a hundredth of the arc to either side: on an arc from 0 to 10 a touch at 5 is judged
    // at 4.9 and 5.1. At 0.05 an open arc has no place before, so the answer is no.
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
    // A common box less than 16 kLinear across, on an arc whose box is more than twice that, is
    // settled by the arc's end inside it: strictly in the wall is piercing, elsewhere is not. This
    // spares the intersection; without an end inside, the full test follows.
    if (common.Diagonal() < kSpot && box.Diagonal() > 2 * kSpot)
      for (const Vec3& end : {arc.Start(), arc.End()})
        if (common.Contains(end))
          return HoldingOf(*wall.surface, wall.forward, wall.boundary, end).place == Holding::In;
    const std::vector<CurveHit> hits = IntersectCurve(*arc.curve, arc.within, *wall.surface);
    // Two that are as good as one touch, too: in between the curve stays in the surface.
    const auto touches = [&](const CurveHit& hit) {
      return hit.touches || std::ranges::any_of(hits, [&](const CurveHit& other) {
               // On a closed curve parameters are compared the short way round: on a circle hits
               // at 0.01 and 6.27 become 0.01 and about -0.013. The hit itself is kept out by t !=
               // hit.t.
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
      // A hit at an end of the arc, or joined to it by a stretch within the surface, is excused if
      // that end has a place ranked after In. An end strictly in the wall excuses nothing.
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
    // AsArc hands out a bare pointer to this line, so the generator has to outlive the arc made
    // from it.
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
    // A level circle on a cylinder goes round it without further proof; other rings must be shown
    // by the sweep to wind, which leaves out the rim of a hole in the side.
    const bool isLevel = circle && cylinder && Parallel(circle->frame.z, cylinder->frame.z);
    if (isLevel || SweepOf({&surface, true, {}}, {ring}).Winds()) rims.push_back(ring);
  }
  // Of the loops that were not read.
  void AddRims(const Surface& surface, int face, std::vector<Arc>& rims) const {
    for (const int tag : Items(model_, kLoops, model_.Get<Face>(face))) {
      if (rims.size() == 2) return;
      const Loop& loop = model_.Get<Loop>(tag);
      if (checked_.read->contains(tag) || loop.firstFin == 0) continue;
      const Fin& fin = model_.Get<Fin>(loop.firstFin);
      if (model_.Get<Edge>(fin.edge).ends[0].vertex) continue;
      Arc arc = kernel::ArcOf(model_, fin.edge, fin.forward);
      // The sign tells where a rim comes from: a net edge counts as its index plus one, a model
      // edge as its negated tag. Edge 4 of the net is 5, tag 31 is -31, and EndsIn and EndsInRead
      // take them apart again.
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
             // Back from the sign to a tag of the model. Find turns away an edge that the model
             // does not know, before IsOn is asked.
             const int edge = rim.edge > 0 ? net_.edges[rim.edge - 1].tag : -rim.edge;
             return model_.Find<Edge>(edge) && IsOn(edge, tag);
           });
  }
  static std::optional<Generator> GeneratorBetween(const std::vector<Arc>& rims, const Wall& wall) {
    if (rims.size() != 2) return std::nullopt;
    constexpr int kTries = 8;
    constexpr double kAside = 0.4371;  // a rim often begins where the face touches another one
    for (int i = 0; i < kTries; ++i) {
      // Starts lie at (i + 0.4371) / 8 of the rim, so at about 0.055, 0.18, 0.305 and on. The
      // first line that crosses no boundary besides the two rims is taken; when all eight are
      // blocked there is no generator.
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
    // First guess: the same angle at the height where the rim begins. For a level circle this is
    // the place itself, and no search is needed.
    const Vec3 level = surface.Point({u, surface.Nearest(rim.curve->Point(rim.within.low)).v});
    if (const auto* circle = As<Circle>(rim.curve);
        circle && SamePoint(circle->Point(circle->Nearest(level, rim.within)), level))
      return level;
    // Angles are compared the short way round: 6.2 against 0.1 gives about -0.18, not 6.1, so the
    // sign changes where the rim passes the angle.
    const auto ahead = [&](double t) { return std::remainder(surface.Nearest(rim.curve->Point(t)).u - u, kTurn); };
    constexpr int kSamples = 64;
    int best = 0;
    for (int i = 1; i < kSamples; ++i)
      if (std::abs(ahead(rim.within.At(1.0 * i / kSamples))) < std::abs(ahead(rim.within.At(1.0 * best / kSamples))))
        best = i;
    // The neighbours of the nearest sample enclose the passage. With the first sample nearest, the
    // range starts before the rim's own start, which a closed rim allows.
    Interval near{rim.within.At((best - 1.0) / kSamples), rim.within.At((best + 1.0) / kSamples)};
    const bool rises = ahead(near.high) > 0;
    // Halving keeps the sign at the high end equal to rises, so the passage stays between both
    // ends. Sixty halvings shrink the range to about what a double can tell apart.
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
          // A face that uses an edge twice, as at a seam, is entered twice, so a count of two does
          // not mean two different faces.
          facesAt_[fin.edge].push_back(i);
          if (!stays) box.Add(checked_.BoxOfEdge(fin.edge));
        }
      }
      // Such faces can reach beyond their edges, as a dome does beyond its rim or a cone with its
      // tip, so the box takes in the peaks as well.
      if (!stays && (!IsRuled(*f.surface) || As<Cone>(f.surface))) Peaks(*f.surface).AddTo(box, PatchOf(net_, i));
      // A face that stays is boxed from what the body already knows, without its edges; one that
      // is only partly read gets the same box added for the loops missing in the net.
      if (stays || !f.whole) box.Add(Nearby::Of(net_.body).BoxOf(f.tag).Grown(stays ? kLinear : 0));
      faceBoxes_.push_back(box.Grown(2 * kLinear));
      sizes.push_back(box.Diagonal());
    }
    sorted_ = changed_ = BoxGrid(BoxGrid::CellSizeFor(sizes));
    for (std::size_t i = 0; i < faceBoxes_.size(); ++i) {
      sorted_.Put(static_cast<int>(i), faceBoxes_[i]);
      if (changes_.faces[i]) changed_.Put(static_cast<int>(i), faceBoxes_[i]);
    }
    // Without a body, or with each of its faces and edges read, the unread grids stay empty and
    // later questions to them find nothing.
    if (net_.body == 0 || IsAllRead()) return;
    const Nearby& nearby = Nearby::Of(net_.body);
    const auto add = [&](const Box& place) {
      for (const int tag : nearby.Faces(place))
        if (!checked_.read->contains(tag)) unreadFaces_.Put(tag, RoomOfRead(tag));
      for (const int tag : nearby.Edges(place))
        if (!checked_.read->contains(tag)) unreadEdges_.Put(tag, nearby.BoxOf(tag));
    };
    for (std::size_t i = 0; i < net_.faces.size(); ++i)
      if (changes_.faces[i]) std::ranges::for_each(PlacesToCheck(static_cast<int>(i)), add);
    // Edges without a face have none to search around, so a changed one gathers its unread
    // neighbours itself.
    for (std::size_t i = 0; i < net_.edges.size(); ++i)
      if (facesAt_[i].empty() && changes_.usedEdges[i] && changes_.edges[i] && net_.edges[i].curve)
        add(checked_.BoxOfEdge(static_cast<int>(i)));
  }

  bool IsAllRead() const {
    const Body& body = model_.Get<Body>(net_.body);
    for (const int face : Items(model_, kFaces, body))
      if (!checked_.read->contains(face)) return false;
    for (const int edge : Items(model_, kEdges, body))
      if (!checked_.read->contains(edge)) return false;
    return true;
  }

  bool IsBeside(int face, int edge) const { return std::ranges::find(facesAt_[edge], face) != facesAt_[edge].end(); }
  bool ShareEdge(int face, int other) const {
    // Walks the face with fewer fins: with 4 against 200 that is at most four look-ups in
    // facesAt_, whichever way the two are given.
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
    // The overlap must be wider than 10 kLinear in at least two directions: a patch of 5 by 5 by 0
    // goes on, a sliver of 5 by 0 by 0 is dropped.
    for (int i = 0; i < 3; ++i) wide += common.high[i] - common.low[i] > 10 * kLinear;
    if (common.IsEmpty() || wide < 2) return false;
    const auto isClear = [](const Wall& wall, const Box& box) {
      const auto* plane = As<Plane>(wall.surface);
      if (!plane) return false;
      const Vec3 &n = plane->frame.z, half = (box.high - box.low) / 2;
      // How far the box extends from its centre along the normal. A box 4 high standing on a level
      // plane has reach 2 and its centre at height 2, which is more than 2 - 3 kLinear: it is
      // clear of the plane.
      const double reach = std::abs(n.x) * half.x + std::abs(n.y) * half.y + std::abs(n.z) * half.z;
      return std::abs(plane->Height(box.Centre())) > reach - 3 * kLinear;
    };
    // Two planes that cross meet in a straight line, which leaves a bounded face through its
    // boundary; CheckPiercing has looked for that already.
    if ((As<Plane>(a.surface) && As<Plane>(b.surface)) || isClear(a, boxB) || isClear(b, boxA)) return false;
    const auto isIn = [](const Wall& wall, const Vec3& p) {
      return HoldingOf(*wall.surface, wall.forward, wall.boundary, p).place == Holding::In;
    };
    const Meeting meeting = IntersectSurfaces(a.surface, b.surface, common.Grown(0.01 * common.Diagonal()));
    return std::any_of(meeting.pieces.begin(), meeting.pieces.end(), [&](const MeetingPiece& piece) {
      // One sample outside either wall rejects the piece, since then it runs out over a boundary.
      // The shares are uneven, and include both ends.
      return piece.curve && !piece.touches &&
             std::ranges::all_of(std::array{0.0, 0.21, 0.43, 0.67, 0.89, 1.0}, [&](double share) {
               const Vec3 p = piece.curve->Point(piece.interval.At(share));
               return isIn(a, p) && isIn(b, p);
             });
    });
  }

  void CheckCorners() {
    if (const auto crossing = FindCornerCrossing(net_, changes_))
      checked_.Fail(NetFault::Piercing, crossing->edge).met = net_.faces[crossing->other].tag;
  }

  // Where a face may have run into others: all over, or where its boundary went.
  std::span<const Box> PlacesToCheck(int face) {
    return changes_.surfaces[face] ? std::span<const Box>(&faceBoxes_[face], 1) : checked_.PlacesOfChange(face);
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

  void CheckInnerMeetings() {
    for (const int face : faces_) {
      if (!changes_.faces[face]) continue;
      const auto fail = [&](int tag) {
        // Reports the lowest edge of the face, which does not depend on the order of its loops. A
        // face without edges, such as a whole sphere, is reported itself, as InsideOut.
        int edge = -1;
        for (const Net::Loop& loop : net_.faces[face].loops)
          for (const Net::Fin& fin : loop.fins) edge = edge < 0 ? fin.edge : std::min(edge, fin.edge);
        (edge < 0 ? checked_.Fail(NetFault::InsideOut, face) : checked_.Fail(NetFault::Piercing, edge)).met = tag;
      };
      for (const int other : Near(face, sorted_)) {
        // A lower face with a changed surface counts as asked: its own search covers its whole
        // box. One whose boundary alone changed searches just the changed places, so the pair is
        // asked again from here.
        const bool isAsked = other == face || (other < face && changes_.surfaces[other]);
        if (!isAsked && !NetChanges::AreAlike(changes_.faceShifts[face], changes_.faceShifts[other]) &&
            !ShareEdge(face, other) &&
            MeetInside(checked_.WallOf(face), faceBoxes_[face], checked_.WallOf(other), faceBoxes_[other]))
          return fail(net_.faces[other].tag);
      }
      for (const int tag : Near(face, unreadFaces_))
        if (MeetInside(checked_.WallOf(face), faceBoxes_[face], WallOfRead(tag), RoomOfRead(tag))) return fail(tag);
    }
  }

  // Goes by the order of the class codes: those after the torus are not simple.
  bool IsSimple(int face) const { return net_.faces[face].surface->Class() <= BX_CLASS_torus; }

  // Faces on one surface that look opposite ways lie on each other beside their edge, as a film without thickness.
  void CheckFolds() {
    for (std::size_t i = 0; i < net_.edges.size(); ++i) {
      if (facesAt_[i].size() != 2) continue;
      const int left = facesAt_[i][0], right = facesAt_[i][1];
      const Net::Face &a = net_.faces[left], &b = net_.faces[right];
      if ((!changes_.faces[left] && !changes_.faces[right]) || !IsSimple(left) || !IsSimple(right)) continue;
      const Facing facing = Coincident(*a.surface, *b.surface);
      // Surfaces facing the same way, with one face forward and the other not, are a fold, and so
      // are opposite surfaces with both faces forward. With the same facing and the same sense one
      // face continues the other, and the pair passes.
      if (facing != Facing::No && (facing == Facing::Same) != (a.forward == b.forward))
        return void(checked_.Fail(NetFault::Piercing, static_cast<int>(i)));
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
      // The rest of the closed curve: for an edge from 0 to 1.57 on a circle it runs from 1.57 to
      // 6.28. The edge itself is left out, as both faces meet there by right.
      const Interval beyond{edge.t1, edge.t0 + range.Length()};
      const auto isIn = [&](int face, const Vec3& p) {
        const Wall& wall = checked_.WallOf(face);
        return faceBoxes_[face].Contains(p) &&
               HoldingOf(*wall.surface, wall.forward, wall.boundary, p).place == Holding::In;
      };
      for (const double share : {0.05, 0.5, 0.95})
        if (const Vec3 p = edge.curve->Point(beyond.At(share)); isIn(left, p) && isIn(right, p))
          return void(checked_.Fail(NetFault::Piercing, static_cast<int>(i)));
    }
  }

  // Whether anything runs through a face. What moved alike lies to each other as before, and so does what stayed.
  void CheckPiercing() {
    CheckEdgesPiercing();
    if (checked_.result) CheckRoundFacesPiercing();
    if (checked_.result) CheckUnreadPiercing();
  }

  void CheckEdgesPiercing() {
    for (int edge = 0; edge < std::ssize(net_.edges); ++edge) {
      if (!changes_.usedEdges[edge] || !net_.edges[edge].curve) continue;
      const Arc arc = ArcOf(net_, {edge, true});
      const Box newPlace = changes_.edges[edge] ? checked_.NewPlaceOf(edge) : Box{};
      const auto isPierced = [&](int face) {
        // A changed face is as before if it moved together with the edge; an unchanged one if the
        // edge's new place keeps clear of its box.
        const bool isAsBefore = changes_.faces[face]
                                    ? NetChanges::AreAlike(changes_.edgeShifts[edge], changes_.faceShifts[face])
                                    : !newPlace.Meets(faceBoxes_[face]);
        return !isAsBefore && !IsBeside(face, edge) &&
               Pierces(arc, checked_.BoxOfEdge(edge), checked_.WallOf(face), faceBoxes_[face]);
      };
      // An edge that stayed can be pierced anew by a changed face alone; a changed edge is asked
      // against the whole net.
      const BoxGrid& others = changes_.edges[edge] ? sorted_ : changed_;
      if (std::ranges::any_of(others.Meeting(checked_.BoxOfEdge(edge)), isPierced) ||
          PiercesUnread(arc, checked_.BoxOfEdge(edge), unreadFaces_.Meeting(newPlace)))
        return void(checked_.Fail(NetFault::Piercing, edge));
    }
  }

  void CheckRoundFacesPiercing() {
    for (int face = 0; face < std::ssize(net_.faces); ++face) {
      const std::vector<Arc> rims = RimsOf(face);
      if (rims.size() != 2) continue;
      std::vector<int> near = (changes_.faces[face] ? sorted_ : changed_).Meeting(faceBoxes_[face]), unread;
      // Cheap questions thin out the neighbours first, so that a generator, which takes
      // intersections, is built just for faces with something left to test.
      std::erase_if(near, [&](int other) {
        const bool isAsBefore = changes_.faces[other]
                                    ? NetChanges::AreAlike(changes_.faceShifts[face], changes_.faceShifts[other])
                                    : !changes_.faces[face];
        return isAsBefore || other == face || EndsIn(rims, other);
      });
      if (changes_.faces[face]) unread = Near(face, unreadFaces_);
      std::erase_if(unread, [&](int tag) { return EndsInRead(rims, tag); });
      if (near.empty() && unread.empty()) continue;
      const auto generator = GeneratorBetween(rims, checked_.WallOf(face));
      if (!generator) continue;
      const Arc arc = generator->AsArc();
      const Box box = BoxOf(*arc.curve, arc.within);
      const auto isPierced = [&](int other) { return Pierces(arc, box, checked_.WallOf(other), faceBoxes_[other]); };
      if (std::ranges::any_of(near, isPierced) || PiercesUnread(arc, box, unread))
        return void(checked_.Fail(NetFault::Piercing, net_.faces[face].loops[0].fins[0].edge));
    }
  }

  // What was not read has stayed, and may run through changed faces in the same two ways.
  void CheckUnreadPiercing() {
    if (net_.body == 0) return;
    for (const int face : faces_) {
      if (!changes_.faces[face]) continue;
      const Net::Face& f = net_.faces[face];
      const auto isPiercedBy = [&](const Arc& arc, const Box& box) {
        return Pierces(arc, box, checked_.WallOf(face), faceBoxes_[face]);
      };
      const auto isPiercedByFace = [&](int tag) {
        const auto generator = GeneratorOfRead(tag);
        return generator && isPiercedBy(generator->AsArc(), BoxOf(*generator->line, generator->within));
      };
      const auto isPiercedByEdge = [&](int tag) {
        const Arc arc = kernel::ArcOf(model_, tag);
        // Edges that bound loops of the face which were not read are its own.
        const bool isOwn = f.tag && IsOn(tag, f.tag);
        // The tag came out of this very grid, so it has a box there.
        return arc.curve && !isOwn && isPiercedBy(arc, *unreadEdges_.BoxOf(tag));
      };
      if (std::ranges::any_of(Near(face, unreadFaces_), isPiercedByFace) ||
          std::ranges::any_of(Near(face, unreadEdges_), isPiercedByEdge)) {
        const bool hasEdges = !f.loops.empty() && !f.loops[0].fins.empty();
        return void(checked_.Fail(NetFault::Piercing, hasEdges ? f.loops[0].fins[0].edge : 0));
      }
    }
  }

  bool PiercesUnread(const Arc& arc, const Box& box, const std::vector<int>& faces) {
    return std::ranges::any_of(faces, [&](int tag) { return Pierces(arc, box, WallOfRead(tag), RoomOfRead(tag)); });
  }

  const Model& model_ = TheModel();
  CheckedNet& checked_;
  // These two refer into checked_, and members are set up in the order of their declaration, so
  // checked_ has to stay above them.
  const Net& net_ = checked_.net;
  const NetChanges& changes_ = checked_.changes;
  const std::span<const int> faces_;  // those to check
  std::unordered_map<int, Wall> wallsRead_;
  std::vector<Box> faceBoxes_;
  std::vector<std::vector<int>> facesAt_;    // by edge
  std::vector<std::size_t> edgeCounts_;      // by face
  BoxGrid sorted_{1}, changed_{1};           // the faces of the net, and those that differ
  BoxGrid unreadFaces_{1}, unreadEdges_{1};  // of the body, where the net has changed
};

}  // namespace

void CheckMeetings(CheckedNet& checked, std::span<const int> faces) { Meetings(checked, faces).Check(); }

}  // namespace kernel

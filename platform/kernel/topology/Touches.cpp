/*
 * Decides whether faces newly put into a solid touch the rest of its boundary without a shared
 * edge or corner. Each face is paired with the faces near it, and a pair touches when an edge of
 * one comes to the other or when the surfaces touch at a place inside both. Corners met on the way
 * are gathered and walked round at the end, as two pieces may share nothing but a vertex. The
 * tests by pairs are bounded by the room, so a touch elsewhere goes unreported.
 */
#include "kernel/topology/Touches.h"

#include <algorithm>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Nearby.h"

namespace kernel {
namespace {

struct Wall {
  Wall(const Model& model, int face)
      : tag(face),
        surface(SurfaceOf(model, model.Get<Face>(face))),
        forward(model.Get<Face>(face).forward),
        boundary(BoundaryOf(model, face)) {}
  // The qualifier is needed: within the struct the bare name finds this member and not the free
  // function.
  Holding HoldingOf(const Vec3& p) const { return kernel::HoldingOf(*surface, forward, boundary, p); }

  int tag;
  SurfacePtr surface;
  bool forward;
  Boundary boundary;
};

std::vector<int> FacesAt(const Model& model, int edge) {
  std::vector<int> faces;
  for (const int fin : FinsOn(model, model.Get<Edge>(edge))) faces.push_back(FaceOf(model, model.Get<Fin>(fin)));
  return faces;
}

// A closed edge without a vertex holds 0 at its ends, so asking one end is enough.
bool HasCorners(const Model& model, int edge) { return model.Get<Edge>(edge).ends[0].vertex != 0; }

// Whether an edge of another face comes to a wall in a room, elsewhere than at a corner of both.
bool ComesTo(const Model& model, const Arc& arc, const Wall& wall, const Box& room) {
  // A hit is owed to a corner when the arc ends at a corner of the wall and lies on the surface
  // all the way from there to the hit.
  const auto isFromCorner = [&](double end, double t) {
    const Holding at = wall.HoldingOf(arc.curve->Point(end));
    return at.place > Holding::OnEdge && HasCorners(model, at.edge) &&
           LiesOn(*arc.curve, {std::min(end, t), std::max(end, t)}, *wall.surface);
  };
  for (const CurveHit& hit : IntersectCurve(*arc.curve, arc.within, *wall.surface)) {
    // The surface may run on beyond the face, so a hit counts only where the face itself holds it.
    if (!room.Contains(hit.point) || !wall.HoldingOf(hit.point)) continue;
    const bool isAtCorner =
        HasCorners(model, arc.edge) && (isFromCorner(arc.within.low, hit.t) || isFromCorner(arc.within.high, hit.t));
    if (!isAtCorner) return true;
  }
  // From corner to corner it may lie on the wall all along.
  const Vec3 middle = arc.curve->Point(arc.within.Middle());
  // The hits of such an arc are all put down to its corners above, so its middle has to decide.
  return room.Contains(middle) && LiesOn(*arc.curve, arc.within, *wall.surface) && wall.HoldingOf(middle);
}

bool HasEdgeOn(const Model& model, const Wall& wall, const Wall& other, const Box& room) {
  return std::ranges::any_of(wall.boundary.near(room), [&](const Arc& arc) {
    return BoxOf(*arc.curve, arc.within).Grown(kLinear).Meets(room) &&
           !std::ranges::count(FacesAt(model, arc.edge), other.tag) && ComesTo(model, arc, other, room);
  });
}

// Off their edges: in a place, or along a curve, be it from corner to corner.
bool TouchInside(const Wall& a, const Wall& b, const Box& room) {
  // Two planes cross, stay apart or are one; they have no single place or curve of touch.
  if (As<Plane>(a.surface) && As<Plane>(b.surface)) return false;
  const auto isInBoth = [&](const Vec3& p) {
    return room.Contains(p) && a.HoldingOf(p).place == Holding::In && b.HoldingOf(p).place == Holding::In;
  };
  const auto isWithin = [&](const MeetingPiece& piece) {
    if (!piece.touches) return false;
    if (!piece.curve) return isInBoth(piece.point);
    // The curve is cut where it meets an arc of either boundary, and one midpoint speaks for each
    // stretch between cuts. An interval from 0 to 10 with hits at 3 and 7 is tried at 1.5, 5 and
    // 8.5.
    std::vector<double> ends{piece.interval.low, piece.interval.high};
    for (const Wall* wall : {&a, &b})
      for (const Arc& arc : wall->boundary.near(room))
        for (const CurvesHit& hit : IntersectCurves(*piece.curve, piece.interval, *arc.curve, arc.within))
          ends.push_back(hit.ta);
    std::ranges::sort(ends);
    for (std::size_t i = 1; i < ends.size(); ++i)
      if (isInBoth(piece.curve->Point((ends[i - 1] + ends[i]) / 2))) return true;
    return false;
  };
  return std::ranges::any_of(IntersectSurfaces(a.surface, b.surface, room).pieces, isWithin);
}

// Whether one goes round a corner from edge to edge and meets them all. Else two pieces of the solid have it in common.
bool IsWhole(const Model& model, int corner) {
  // One fin at one end of an edge. Where an edge has two fins that run opposite ways, each of its
  // ends gives one spoke that leaves and one that arrives.
  struct Spoke {
    EdgeEnd end;
    int face;
    bool leaves;  // the corner, with the face on its left
  };
  std::vector<Spoke> spokes;
  for (const EdgeEnd end : EndsAt(model, model.Get<Vertex>(corner)))
    for (const int fin : FinsOn(model, model.Get<Edge>(EdgeOf(end)))) {
      const Fin& record = model.Get<Fin>(fin);
      spokes.push_back({end, FaceOf(model, record), record.forward == (SideOf(end) == 0)});
    }

  // Edges may leave along each other: equally far away they have parted.
  constexpr double kLittle = 0.01;  // of an edge
  const auto wayAlong = [&](EdgeEnd end, double share) {
    const Arc arc = ArcOf(model, EdgeOf(end));
    const bool isAtLow = arc.forward == (SideOf(end) == 0);
    return arc.curve->Point(arc.within.At(isAtLow ? share : 1 - share)) - PointOf(model, corner);
  };
  // Directions are compared at one common distance, the shortest that a hundredth of an edge
  // reaches. Straight edges of length 10 and 2 give 0.02, so the share for the longer one drops
  // from 0.01 to 0.002.
  double reach = kEndless;
  for (const Spoke& spoke : spokes) reach = std::min(reach, Length(wayAlong(spoke.end, kLittle)));
  const auto angleOf = [&](const Spoke& spoke) {
    double share = kLittle;
    // On a curved edge the distance need not grow evenly with the share, so one correction may not
    // be enough.
    for (int i = 0; i < 3; ++i) share *= reach / Length(wayAlong(spoke.end, share));
    const Face& face = model.Get<Face>(spoke.face);
    const SurfacePtr& surface = SurfaceOf(model, face);
    // The normal is flipped for a reversed face, so that angles grow the same way round relative
    // to the face's own side.
    const Frame frame({}, (face.forward ? 1 : -1) * surface->Normal(surface->Nearest(PointOf(model, corner))));
    const Vec3 way = wayAlong(spoke.end, share);
    return std::atan2(Dot(way, frame.y), Dot(way, frame.x));
  };
  const auto nextOn = [&](const Spoke& from) {
    std::vector<Spoke> coming;
    std::ranges::copy_if(spokes, std::back_inserter(coming),
                         [&](const Spoke& spoke) { return spoke.face == from.face && !spoke.leaves; });
    if (coming.size() == 1) return coming[0].end;
    const auto turnTo = [&](const Spoke& spoke) {
      const double turn = angleOf(spoke) - angleOf(from);
      // No turn at all counts as a full one, which makes the edge just left the last choice.
      return turn > 0 ? turn : turn + kTurn;
    };
    return std::ranges::min_element(coming, {}, turnTo)->end;
  };
  // Three edges with two fins each give 6 spokes and a round of 3 steps, and 2 * 3 = 6. Two such
  // corners on one vertex give 12 spokes, yet the round still closes after 3. The bound on met
  // ends a walk that never returns to its start.
  std::size_t met = 0;
  EdgeEnd end = spokes[0].end;
  do {
    ++met;
    end = nextOn(*std::ranges::find_if(spokes, [&](const Spoke& spoke) { return spoke.end == end && spoke.leaves; }));
  } while (end != spokes[0].end && met < spokes.size());
  return 2 * met == spokes.size();
}

}  // namespace

bool TouchOthers(int body, std::span<const int> faces, const Box& room) {
  const Model& model = TheModel();
  if (model.Get<Body>(body).type != BX::BodyType::Solid) return false;
  const Nearby& nearby = Nearby::Of(body);
  // The others reach out of the room, as they have become one with what was there.
  std::set<int> own;
  const Box inside = room.Grown(kLinear);
  for (const int face : faces)
    if (const Box box = nearby.BoxOf(face); inside.Contains(box.low) && inside.Contains(box.high)) own.insert(face);
  std::set<int> corners;
  for (const int face : faces) {
    const Wall wall(model, face);
    const Box here = nearby.BoxOf(face).Common(room).Grown(kLinear);
    for (const int near : nearby.Faces(here)) {
      // Two faces that both lie wholly in the room are not tried against each other; a pair in
      // which one reaches out is.
      if (near == face || (own.contains(face) && own.contains(near))) continue;
      const Wall other(model, near);
      const Box common = nearby.BoxOf(near).Grown(kLinear).Common(here);
      // The edge test looks one way only, so it is made from both sides.
      if (HasEdgeOn(model, wall, other, common) || HasEdgeOn(model, other, wall, common) ||
          TouchInside(wall, other, common))
        return true;
    }
    for (const Arc& arc : wall.boundary.near(here))
      for (const Edge::End& end : model.Get<Edge>(arc.edge).ends)
        if (end.vertex && here.Contains(PointOf(model, end.vertex))) corners.insert(end.vertex);
  }
  // ComesTo passes over corners that fall on corners, so these are left to the walk round each
  // vertex.
  return !std::ranges::all_of(corners, [&](int corner) { return IsWhole(model, corner); });
}

}  // namespace kernel

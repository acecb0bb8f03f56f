/*
 * Finds round holes in a body and describes them as a row of segments from the opening inwards. A
 * face that turns about a line gives the Axis; Grower collects the walls, steps and floors
 * connected round it; HoleReader groups them into stretches on one surface, bounds these by rims,
 * and walks from rim to rim. FindHoles does this for a whole body and sorts the results into
 * through, blind and other holes, while ReadHole starts from given faces and answers the full
 * description. A HoleReader is built for a single Read, because the walk fills its list of ways
 * and does not empty it.
 */
#include "kernel/operations/Holes.h"

#include <map>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Sets.h"
#include "kernel/topology/Walk.h"

namespace kernel {
namespace {

// What turns about a line of its own. Spheres do about any, so none starts a hole.
std::optional<Frame> AxisOf(const Surface& surface) {
  if (const auto* cylinder = As<Cylinder>(surface)) return cylinder->frame;
  if (const auto* cone = As<Cone>(surface)) return cone->frame;
  if (const auto* torus = As<Torus>(surface)) return torus->frame;
  if (const auto* spun = As<SpunSurface>(surface)) return spun->frame;
  return std::nullopt;
}

class Axis {
 public:
  // Wider tolerances can be asked for, but none below kLinear and kAngular.
  explicit Axis(const Frame& frame, double linear = kLinear, double angular = kAngular)
      : frame(frame), linear_(std::max(linear, kLinear)), angular_(std::max(angular, kAngular)) {}
  double HeightOf(const Vec3& p) const { return Dot(p - frame.origin, frame.z); }
  // From the foot on the axis to the point, not of unit length. Its direction or its length is
  // used.
  Vec3 Outwards(const Vec3& p) const { return p - frame.At(0, 0, HeightOf(p)); }
  double RadiusOf(const Vec3& p) const { return Length(Outwards(p)); }
  bool Holds(const Vec3& p) const { return RadiusOf(p) <= linear_; }
  // The cross product of unit vectors is the sine of their angle, so a direction opposite to the
  // axis counts as along it too.
  bool RunsAlong(const Vec3& unit) const { return Length(Cross(unit, frame.z)) <= angular_; }

  bool IsRound(const Surface& surface) const {
    // A sphere turns about each line through its centre, so the centre alone decides.
    if (const auto* sphere = As<Sphere>(surface)) return Holds(sphere->frame.origin);
    const std::optional<Frame> own = AxisOf(surface);
    return own && RunsAlong(own->z) && Holds(own->origin);
  }
  // A step that leans a little cuts a round wall in an ellipse.
  bool IsRound(const Curve* curve) const {
    const auto* circle = As<Circle>(curve);
    const auto* ellipse = As<Ellipse>(curve);
    const Frame* own = circle ? &circle->frame : ellipse ? &ellipse->frame : nullptr;
    // Both the direction and the centre must fit: a circle beside the axis is not round about it,
    // even in a parallel plane.
    return own && RunsAlong(own->z) && Holds(own->origin);
  }

  const Frame frame;

 private:
  double linear_, angular_;
};

// The faces of one hole, found from one that faces its axis.
class Grower {
 public:
  explicit Grower(const Axis& axis) : axis_(axis) {}

  // Goes outwards from face to face over shared edges, with the list of faces serving as the
  // queue. It is walked by index because it grows meanwhile.
  std::vector<int> Grow(int first) {
    std::vector<int> faces = {first};
    std::set<int> known = {first};
    for (std::size_t i = 0; i < faces.size(); ++i)
      for (const int loop : Items(model_, kLoops, model_.Get<Face>(faces[i])))
        for (const int fin : FinsIn(model_, model_.Get<Loop>(loop)))
          for (const int other : FinsOn(model_, model_.Get<Edge>(model_.Get<Fin>(fin).edge))) {
            const int next = FaceOf(model_, model_.Get<Fin>(other));
            // Refused faces are remembered as well, so each face is judged once, however many
            // edges lead to it.
            if (known.insert(next).second && (FacesAxis(next) || LiesAcross(next))) faces.push_back(next);
          }
    return faces;
  }

  bool FacesAxis(int face) const {
    const Face& record = model_.Get<Face>(face);
    const SurfacePtr surface = SurfaceOf(model_, record);
    if (!surface || !axis_.IsRound(*surface)) return false;
    const Patch patch = PatchOf(model_, face);
    const std::optional<Vec3> inner = InteriorPoint(patch);
    // In a bore the normal points to the axis and the product is negative; on a shaft it points
    // away. The test needs a point inside the face, and without one the face is refused.
    return inner && Dot(patch.NormalAt(*inner), axis_.Outwards(*inner)) < 0;
  }

 private:
  // A step or a floor: its outer rim goes round the axis where a wall of the hole stands. It may be in pieces.
  bool LiesAcross(int face) const {
    // Starts with one face and adds neighbours in the same plane across edges that are not round,
    // so a floor cut into two halves passes as a whole.
    std::vector<int> pieces = {face};
    for (std::size_t i = 0; i < pieces.size(); ++i) {
      const Face& record = model_.Get<Face>(pieces[i]);
      const SurfacePtr surface = SurfaceOf(model_, record);
      const auto* plane = As<Plane>(surface);
      // The first loop is taken as the outer rim. Inner loops are not looked at, since a step may
      // have a narrower bore in its middle.
      if (!plane || !record.loops.first || !axis_.RunsAlong(plane->frame.z)) return false;
      for (const int fin : FinsIn(model_, model_.Get<Loop>(record.loops.first))) {
        const int edge = model_.Get<Fin>(fin).edge;
        const bool isRound = axis_.IsRound(CurveOf(model_, model_.Get<Edge>(edge)).get());
        for (const int other : FinsOn(model_, model_.Get<Edge>(edge))) {
          const int next = FaceOf(model_, model_.Get<Fin>(other));
          if (next == pieces[i] || (isRound && FacesAxis(next))) continue;
          const SurfacePtr beside = SurfaceOf(model_, model_.Get<Face>(next));
          // This stops the growth at the outside of the body. The end face of a round plate has a
          // round outer rim, but the wall there faces away from the axis; on a square plate the
          // rim is not round and the sides lie in other planes.
          if (isRound || !beside || Coincident(*surface, *beside) == Facing::No) return false;
          if (std::ranges::find(pieces, next) == pieces.end()) pieces.push_back(next);
        }
      }
    }
    return true;
  }

  const Model& model_ = TheModel();
  const Axis& axis_;
};

// Faces on one surface, and the closed ways round the axis that bound them.
struct Rim {
  std::vector<int> edges;
  std::set<int> beyond;   // faces on the other side
  int next = -1;          // the segment there; -1: the hole ends
  bool isClosed = false;  // there, by a floor that leans or is not flat
  Vec3 place;
  Vec3 out;  // the way along the axis that leaves the stretch there

  // The rim leads neither to another stretch nor against a floor.
  bool IsOpening() const { return next < 0 && !isClosed; }
};
struct Stretch {
  std::vector<int> faces;
  int surface = 0;
  std::vector<Rim> rims;
};

class HoleReader {
 public:
  // The faces are copied, but the axis is kept by reference and must outlive the reader. Rims come
  // after all stretches, because each rim looks up which stretch lies beyond it.
  HoleReader(std::span<const int> faces, const Axis& axis) : faces_(faces.begin(), faces.end()), axis_(axis) {
    FindStretches();
    for (Stretch& stretch : stretches_) FindRims(stretch);
  }

  // Faces round an axis without an opening enclose a hollow inside the body, which is no hole.
  bool IsHole() const {
    return std::ranges::any_of(
        stretches_, [](const Stretch& stretch) { return std::ranges::any_of(stretch.rims, &Rim::IsOpening); });
  }

  std::optional<Hole> Read(int under = 0) {
    if (!Walk(under)) return std::nullopt;
    const Rim& opening = *ways_.front().in;
    const double top = MouthOf(opening);
    const Rim* const far = ways_.back().out;
    // A last stretch without a second rim ends in a tip, a dome or a flat floor, which BottomOf
    // finds.
    const double end = far ? MouthOf(*far) : BottomOf(ways_.back());
    // Makes depths grow into the hole, whichever way the axis points. With the top at height 10
    // and the end at 4 the sense is -1 and the depth 6; a point at height 7 then lies at depth 3.
    const double sense = end < top ? -1 : 1;

    Hole hole;
    hole.depth = std::abs(end - top);
    hole.frame = Frame(axis_.frame.At(0, 0, top), sense * axis_.frame.z, axis_.frame.x);
    const auto depthOf = [&](const Vec3& p) { return sense * (axis_.HeightOf(p) - top); };
    // The entry for an end of the hole: its radius, the faces beyond and, if it is closed, the
    // surface of the floor.
    const auto mouth = [&](const Way& way, const Rim& rim, double depth) {
      const int type = rim.isClosed ? BX::HoleSegment::ClosedEnd : BX::HoleSegment::OpenEnd;
      const int floor = rim.isClosed ? model_.Get<Face>(*rim.beyond.begin()).surface : 0;
      hole.segments.push_back(
          {type, depth, RadiusAt(way, &rim), std::vector<int>(rim.beyond.begin(), rim.beyond.end()), floor});
    };
    Vec3 corner = hole.frame.At(RadiusAt(ways_.front(), &opening), 0, 0);
    mouth(ways_.front(), opening, 0);
    for (const Way& way : ways_) {
      const bool isLast = &way == &ways_.back();
      const double near = RadiusAt(way, way.in), beyond = RadiusAt(way, way.out);
      // The last stretch ends where the hole does, which may differ from the height of its rim
      // when the face there is slanted.
      const double depth = isLast ? hole.depth : depthOf(way.out->place);
      Hole::Segment segment = SegmentOf(*way.stretch, near, beyond);
      segment.depth = depth;
      const bool isFloor = !way.out && IsFlat(*way.stretch);
      // A flat floor is itself the closed end, with the full radius, so it gets no extra segment.
      if (isFloor) segment.type = BX::HoleSegment::ClosedEnd, segment.value = near;
      hole.segments.push_back(std::move(segment));
      const Vec3 next = hole.frame.At(beyond, 0, depth);
      AddGenerator(*SurfaceAt(way.stretch->faces[0]), hole.frame, corner, next, hole.outline);
      corner = next;
      // A tip or dome gets a closed end of radius 0 behind its own segment. A drilled hole of
      // radius 5 thus reads: open end 5, straight to 20, narrowing to 23, closed end 0 at 23.
      if (!way.out && !isFloor) hole.segments.push_back({BX::HoleSegment::ClosedEnd, depth, 0, {}, 0});
    }
    if (far) mouth(ways_.back(), *far, hole.depth);
    return hole;
  }

 private:
  struct Way {
    const Stretch* stretch;
    const Rim *in, *out;  // no way out at a closed end
  };

  // How wide a stretch is at one of its rims. A cone that opens in a slanted or round face is measured on the axis
  // there.
  double RadiusAt(const Way& way, const Rim* rim) const {
    // Without a rim the stretch runs to the axis.
    if (!rim) return 0;
    const SurfacePtr surface = SurfaceAt(way.stretch->faces[0]);
    const auto* cone = As<Cone>(surface);
    if (!cone || rim->next >= 0) return axis_.RadiusOf(rim->place);
    // With the apex at height 0, the mouth at 10 and a half angle of 45 degrees, this gives 10.
    return std::abs(MouthOf(*rim) - axis_.HeightOf(cone->Apex())) * std::tan(cone->halfAngle);
  }

  // Roundings are less than half of their tube.
  void AddGenerator(const Surface& surface, const Frame& frame, const Vec3& from, const Vec3& to,
                    std::vector<CurvePiece>& outline) const {
    // A line or an arc needs two different points to have a direction.
    if (SamePoint(from, to)) return;
    const auto* torus = As<Torus>(surface);
    const auto* sphere = As<Sphere>(surface);
    if (!torus && !sphere) {
      outline.push_back({MakeLine(from, Unit(to - from)), {0, Distance(from, to)}});
      return;
    }
    const Vec3 middle = torus ? torus->frame.origin : sphere->frame.origin;
    // In the half plane of the outline, the tube of a torus has its centre at the major radius,
    // and a sphere has its centre on the axis.
    const Vec3 centre = frame.At(torus ? torus->major : 0, 0, frame.Local(middle).z);
    const Vec3 a = from - centre, b = to - centre, normal = Cross(a, b);
    // The normal is taken from the two radii, so the arc runs from the first to the second by the
    // shorter way. Radii at right angles give a product of 0 and a quarter turn.
    outline.push_back({MakeCircle(Frame(centre, normal, a), Length(a)), {0, std::atan2(Length(normal), Dot(a, b))}});
  }

  SurfacePtr SurfaceAt(int face) const { return SurfaceOf(model_, model_.Get<Face>(face)); }
  bool IsFlat(const Stretch& stretch) const { return SurfaceAt(stretch.faces[0])->Class() == BX_CLASS_plane; }

  void FindStretches() {
    std::map<int, int> numbers;
    for (std::size_t i = 0; i < faces_.size(); ++i) numbers[faces_[i]] = static_cast<int>(i);
    Sets sets(static_cast<int>(faces_.size()));
    for (const int face : faces_)
      ForEachNeighbour(face, [&](int, int other) {
        const auto known = numbers.find(other);
        // Each pair is compared from the lower number only.
        if (known == numbers.end() || known->second <= numbers[face]) return;
        const SurfacePtr a = SurfaceAt(face), b = SurfaceAt(other);
        // Only neighbours are joined: two walls of equal radius with a groove between them stay
        // two stretches, as the walk needs them in a row.
        if (a == b || Coincident(*a, *b) != Facing::No) sets.Join(numbers[face], known->second);
      });
    std::map<int, int> places;
    for (std::size_t i = 0; i < faces_.size(); ++i) {
      // Stretches are numbered in the order in which their first faces come in the list.
      const auto [place, isNew] = places.emplace(sets.Of(static_cast<int>(i)), static_cast<int>(stretches_.size()));
      if (isNew) stretches_.push_back({{}, model_.Get<Face>(faces_[i]).surface, {}});
      stretches_[place->second].faces.push_back(faces_[i]);
      stretchOf_[faces_[i]] = place->second;
    }
  }

  template <class Visit>
  void ForEachNeighbour(int face, const Visit& visit) const {
    for (const int loop : Items(model_, kLoops, model_.Get<Face>(face)))
      for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) {
        const int edge = model_.Get<Fin>(fin).edge;
        // A seam, with the same face on both sides, is passed over. A neighbour is visited once
        // for each fin pair, so it can come more than once.
        for (const int other : FinsOn(model_, model_.Get<Edge>(edge)))
          if (const int next = FaceOf(model_, model_.Get<Fin>(other)); next != face) visit(edge, next);
      }
  }

  void FindRims(Stretch& stretch) {
    const int own = stretchOf_.at(stretch.faces[0]);
    std::vector<std::pair<int, int>> border;  // edge and the face beyond
    for (const int face : stretch.faces)
      ForEachNeighbour(face, [&](int edge, int other) {
        const auto known = stretchOf_.find(other);
        // Faces outside the hole and faces of other stretches both count as beyond.
        if (known == stretchOf_.end() || known->second != own) border.push_back({edge, other});
      });
    Sets sets(static_cast<int>(border.size()));
    std::map<int, int> atVertex;
    for (std::size_t i = 0; i < border.size(); ++i)
      for (const Edge::End& end : model_.Get<Edge>(border[i].first).ends)
        if (end.vertex) sets.Join(static_cast<int>(i), atVertex.emplace(end.vertex, static_cast<int>(i)).first->second);
    std::map<int, std::vector<std::size_t>> ways;
    for (std::size_t i = 0; i < border.size(); ++i) ways[sets.Of(static_cast<int>(i))].push_back(i);
    for (const auto& [leader, items] : ways) {
      Rim rim;
      double turns = 0;
      std::set<int> next;
      for (const std::size_t i : items) {
        const auto [edge, other] = border[i];
        turns += TurnOf(stretch, edge);
        rim.edges.push_back(edge);
        rim.beyond.insert(other);
        const auto known = stretchOf_.find(other);
        next.insert(known == stretchOf_.end() ? -1 : known->second);
      }
      // A way round the axis turns by a full turn, plus or minus, while a cross bore in the wall
      // comes back to about 0. Half a turn parts the two clearly.
      if (std::abs(turns) < kPi) continue;  // beside the axis: something else meets the hole there
      // One rim that leads to several stretches, or partly out of the hole, cannot be put in a
      // row. Walk gives up on this.
      if (next.size() > 1) isPlain_ = false;
      rim.next = *next.begin();
      if (rim.next < 0) rim.beyond = BehindRoundings(rim.beyond);
      const Arc arc = ArcOf(model_, rim.edges[0]);
      rim.place = As<Ellipse>(arc.curve) ? arc.curve->Point(kPi / 2) : arc.Start();  // as high as its middle
      rim.out = turns > 0 ? axis_.frame.z : -axis_.frame.z;  // the way round a wall's upper rim turns to the left
      // IsClosed reads the edges, the faces beyond and the way out, so all three must be set by
      // now.
      rim.isClosed = rim.next < 0 && IsClosed(rim);
      stretch.rims.push_back(std::move(rim));
    }
  }

  // Whether a face looks back into the hole, next to a place.
  bool LooksBack(int face, const Vec3& p, const Vec3& out) const {
    const SurfacePtr surface = SurfaceAt(face);
    const Vec3 normal = surface->Normal(surface->Nearest(p));
    // At a floor the way out points into the material and the normal comes back against it. At the
    // mouth both point the same way.
    return Dot(model_.Get<Face>(face).forward ? normal : -normal, out) < -kSmooth;
  }
  // Whether all that lies beyond a rim looks back all along it. A bore that the hole runs into at its side does so only
  // where it is past its middle.
  bool IsClosed(const Rim& rim) const {
    return std::ranges::all_of(rim.beyond, [&](int face) {
      return SurfaceAt(face) && std::ranges::all_of(rim.edges, [&](int edge) {
               const Arc arc = ArcOf(model_, edge);
               return LooksBack(face, arc.curve->Point(arc.within.Middle()), rim.out);
             });
    });
  }

  // The faces that a hole opens in, when its rim is rounded and the rounding is not one of the faces asked about.
  std::set<int> BehindRoundings(const std::set<int>& beyond) const {
    std::set<int> behind;
    for (const int face : beyond) {
      const std::size_t before = behind.size();
      const SurfacePtr surface = SurfaceAt(face);
      // The rounding is replaced by its neighbours that are neither in the hole nor round about
      // the axis. If it gives none, the face itself stays.
      if (As<BlendSurface>(surface) || (As<Torus>(surface) && axis_.IsRound(*surface)))
        ForEachNeighbour(face, [&](int, int next) {
          const SurfacePtr other = SurfaceAt(next);
          if (!stretchOf_.contains(next) && other && !axis_.IsRound(*other)) behind.insert(next);
        });
      if (behind.size() == before) behind.insert(face);
    }
    return behind;
  }

  // The angle round the axis, with the stretch on the left.
  double TurnOf(const Stretch& stretch, int edge) const {
    bool forward = true;
    for (const int fin : FinsOn(model_, model_.Get<Edge>(edge))) {
      const Fin& record = model_.Get<Fin>(fin);
      // The fin on the side of the stretch decides the sense, so the sign of the turn tells upper
      // from lower rims.
      if (std::ranges::find(stretch.faces, FaceOf(model_, record)) != stretch.faces.end()) forward = record.forward;
    }
    const Arc arc = ArcOf(model_, edge, forward);
    double turn = 0, last = 0;
    bool isFirst = true;
    for (const double t : arc.curve->Steps(arc.within)) {
      const Vec3 local = axis_.frame.Local(arc.curve->Point(t));
      const double angle = Angle(local.x, local.y);
      // Each step is taken the short way: from 350 to 10 degrees counts as 20, not as -340. Steps
      // must therefore stay below half a turn.
      if (!isFirst) turn += std::remainder(angle - last, kTurn);
      last = angle, isFirst = false;
    }
    return arc.forward ? turn : -turn;
  }

  // From the opening through all stretches; false when they do not stand in one row.
  bool Walk(int under) {
    if (!isPlain_) return false;
    std::vector<std::pair<int, const Rim*>> openings;
    for (std::size_t i = 0; i < stretches_.size(); ++i)
      for (const Rim& rim : stretches_[i].rims) {
        if (rim.next < 0 && IsFlat(stretches_[i])) return false;  // something stands in the hole
        if (rim.IsOpening()) openings.push_back({static_cast<int>(i), &rim});
      }
    // No opening means no place to begin, and more than two cannot belong to a single row.
    if (openings.empty() || openings.size() > 2) return false;
    const auto rankOf = [&](const auto& opening) {
      const std::set<int>& beyond = opening.second->beyond;
      // An opening in the face asked for comes first, since false sorts before true; otherwise the
      // lower ident decides. A through hole so reads from the same end each time.
      return std::pair(!beyond.contains(under), model_.Head(*beyond.begin())->ident);
    };
    if (openings.size() == 2 && rankOf(openings[1]) < rankOf(openings[0])) std::swap(openings[0], openings[1]);

    int at = openings[0].first;
    const Rim* in = openings[0].second;
    // The bound stops the walk if the stretches form a circle.
    while (ways_.size() < stretches_.size()) {
      const Stretch& stretch = stretches_[at];
      if (stretch.rims.size() > 2) return false;
      // If the way in is rim 0, the comparison gives 1, else 0: the other rim in both cases.
      const Rim* const out = stretch.rims.size() < 2 ? nullptr : &stretch.rims[&stretch.rims[0] == in];
      ways_.push_back({&stretch, in, out});
      if (!out || out->next < 0) break;
      const int from = at;
      at = out->next;
      in = nullptr;
      for (const Rim& rim : stretches_[at].rims)
        if (rim.next == from && std::ranges::find(rim.edges, out->edges[0]) != rim.edges.end()) in = &rim;
      if (!in) return false;
    }
    // Stretches that the walk did not reach do not belong to the row, and the hole cannot be
    // described.
    return ways_.size() == stretches_.size();
  }

  // Whether the hole does not open there, but goes on smoothly, as a tube into its elbow.
  bool RunsOn(const Rim& rim, const Surface& beyond) const {
    return std::ranges::all_of(rim.edges, [&](int edge) {
      const Arc arc = ArcOf(model_, edge);
      const Vec3 middle = arc.curve->Point((arc.within.low + arc.within.high) / 2);
      // A normal square to the axis means that the surface runs on along it.
      return std::abs(Dot(beyond.Normal(beyond.Nearest(middle)), axis_.frame.z)) < kSmooth;
    });
  }

  // Where the axis meets the face that the hole ends in, else the height of its rim. Both sides of a bore as wide as
  // the hole are equally near.
  double MouthOf(const Rim& rim) const {
    // With a radius of 5 the search goes 21 to either side of the rim.
    const double height = axis_.HeightOf(rim.place), reach = 4 * axis_.RadiusOf(rim.place) + 1;
    const int face = *rim.beyond.begin();
    const SurfacePtr surface = SurfaceAt(face);
    if (!surface || RunsOn(rim, *surface)) return height;
    const Line line(axis_.frame.origin, axis_.frame.z);
    double best = height;
    std::pair least(true, kEndless);
    for (const CurveHit& hit : IntersectCurve(line, {height - reach, height + reach}, *surface)) {
      // First come hits whose side fits an open or closed end, then the nearest. The line starts
      // at the origin of the axis, so hit.t is a height. Without a hit the height of the rim
      // stands.
      const std::pair rank(LooksBack(face, hit.point, rim.out) != rim.isClosed, std::abs(hit.t - height));
      if (rank < least) least = rank, best = hit.t;
    }
    return best;
  }

  double BottomOf(const Way& last) const {
    const SurfacePtr surface = SurfaceAt(last.stretch->faces[0]);
    if (const auto* cone = As<Cone>(surface)) return axis_.HeightOf(cone->Apex());
    if (const auto* sphere = As<Sphere>(surface)) {
      const double centre = axis_.HeightOf(sphere->frame.origin);
      const Vec3 pole = axis_.frame.At(0, 0, centre + sphere->radius);
      for (const int face : last.stretch->faces)
        if (HoldingOf(PatchOf(model_, face), pole)) return centre + sphere->radius;
      return centre - sphere->radius;
    }
    return axis_.HeightOf(last.in->place);
  }

  Hole::Segment SegmentOf(const Stretch& stretch, double near, double beyond) const {
    // The depth stays 0 here; Read fills it in.
    Hole::Segment segment{0, 0, 0, stretch.faces, stretch.surface};
    const SurfacePtr surface = SurfaceAt(stretch.faces[0]);
    const bool widens = beyond > near;
    // Roundings in the order convex narrowing, convex widening, concave narrowing, concave widening.
    const bool isConvex = model_.Get<Face>(stretch.faces[0]).forward;
    // The offset is 0 or 2, plus 1 when it widens: a concave widening gives BlendFirst + 3.
    const int rounding = BX::HoleSegment::BlendFirst + (isConvex ? 0 : 2) + widens;
    if (const auto* cylinder = As<Cylinder>(surface)) {
      segment.type = BX::HoleSegment::Straight, segment.value = cylinder->radius;
    } else if (const auto* cone = As<Cone>(surface)) {
      segment.type = widens ? BX::HoleSegment::Widening : BX::HoleSegment::Narrowing, segment.value = cone->halfAngle;
    } else if (const auto* torus = As<Torus>(surface)) {
      segment.type = rounding, segment.value = torus->minor;
    } else if (const auto* sphere = As<Sphere>(surface)) {
      segment.type = rounding, segment.value = sphere->radius;
    } else if (surface->Class() == BX_CLASS_plane) {
      segment.type = widens ? BX::HoleSegment::StepOutward : BX::HoleSegment::StepInward;
      // A step from 8 to 5 goes inward and one from 5 to 8 outward; both give 5.
      segment.value = std::min(near, beyond);  // the same from both ends
    } else {
      segment.type = BX::HoleSegment::Straight, segment.value = near;
    }
    return segment;
  }

  const Model& model_ = TheModel();
  const std::vector<int> faces_;
  const Axis& axis_;
  std::vector<Stretch> stretches_;
  std::map<int, int> stretchOf_;
  bool isPlain_ = true;
  // Points into stretches_, which must not change once the walk has begun.
  std::vector<Way> ways_;
};

std::optional<Frame> AxisOfFaces(std::span<const int> faces) {
  const Model& model = TheModel();
  for (const int face : faces) {
    const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(face));
    // The first face with an axis decides. Planes and spheres are passed over.
    if (const std::optional<Frame> frame = surface ? AxisOf(*surface) : std::nullopt) return frame;
  }
  return std::nullopt;
}

}  // namespace

std::vector<HoleDetail> FindHoles(int body, double linear, double angular) {
  const Model& model = TheModel();
  std::vector<HoleDetail> holes;
  std::set<int> seen;
  for (const int face : Items(model, kFaces, model.Get<Body>(body))) {
    if (seen.contains(face)) continue;
    const std::optional<Frame> frame = AxisOfFaces({&face, 1});
    if (!frame) continue;
    const Axis axis(*frame, linear, angular);
    Grower grower(axis);
    if (!grower.FacesAxis(face)) continue;
    const std::vector<int> faces = grower.Grow(face);
    // Marked even if this turns out to be no hole, so that its other walls do not start the same
    // search again.
    seen.insert(faces.begin(), faces.end());
    HoleReader reader(faces, axis);
    if (!reader.IsHole()) continue;
    const std::optional<Hole> hole = reader.Read();
    const bool isThrough = hole && hole->segments.back().type == BX::HoleSegment::OpenEnd;
    // A hole that opens but cannot be read as one row is still reported, as another kind.
    // Otherwise the last segment tells through from blind.
    holes.push_back({faces, !hole       ? BX::DetailType::OtherHole
                            : isThrough ? BX::DetailType::ThroughHole
                                        : BX::DetailType::BlindHole});
  }
  return holes;
}

// Uses the smallest tolerances. The face under picks the opening to start from, if the hole opens
// in it; 0 leaves the choice to the ident.
std::optional<Hole> ReadHole(std::span<const int> faces, int under) {
  const std::optional<Frame> frame = AxisOfFaces(faces);
  if (!frame) return std::nullopt;
  const Axis axis(*frame);
  return HoleReader(faces, axis).Read(under);
}

}  // namespace kernel

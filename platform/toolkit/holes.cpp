// Holes: features that know their axis and their segments.
#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>

#include "kernel/convert.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/model/Contents.h"
#include "kernel/net.h"
#include "kernel/operations/Holes.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/edit/Tool.h"
#include "toolkit/edit/Walls.h"
#include "toolkit/features.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"

namespace toolkit {
namespace {

using namespace kernel;

// What stands in the numbers of a hole: three vectors, then kind, depth and value of each segment.
enum HoleReal { Origin = 0, Axis = 3, RefDirection = 6, FirstSegment = 9 };
constexpr int kSegmentSize = 3;

// Kinds count on as those of the kernel do.
int KindOfSegment(int kernelType) { return kernelType - BX::HoleSegment::Straight + KYM::HoleSegment::Straight; }

std::vector<double> NumbersOf(const KYM_hole_s& record) {
  std::vector<double> reals;
  for (const BX_VECTOR_s* v : {&record.origin, &record.axis, &record.refDirection})
    reals.insert(reals.end(), v->coord, v->coord + 3);
  for (const KYM_hole_segment_s& segment : Given(record.segmentCount, record.segments))
    reals.insert(reals.end(), {double(segment.kind), segment.depth, segment.value});
  return reals;
}

// The hole as it was made.
void ReadRecord(int hole, KYM_hole_s& record, std::vector<KYM_hole_segment_s>& segments) {
  const std::vector<double>& reals = RealsOf(hole);
  const auto vectorAt = [&](int place) { return BX_VECTOR_s{{reals[place], reals[place + 1], reals[place + 2]}}; };
  record.origin = vectorAt(Origin), record.axis = vectorAt(Axis), record.refDirection = vectorAt(RefDirection);
  for (std::size_t i = FirstSegment; i < reals.size(); i += kSegmentSize)
    segments.push_back({static_cast<int>(reals[i]), reals[i + 1], reals[i + 2]});
  record.type = IntsOf(hole)[HoleTypeInt], record.update = IntsOf(hole)[HoleUpdateInt];
}

// The hole as its faces stand now, while they still make the same segments. Of one that goes on in other bodies they
// tell no more than the axis.
void Measure(std::span<const int> faces, bool isPart, KYM_hole_s& record, std::vector<KYM_hole_segment_s>& segments) {
  const std::optional<Hole> hole = ReadHole(faces, record.under);
  if (!hole || (!isPart && hole->segments.size() != segments.size())) return;
  Vec3 origin = hole->frame.origin, axis = hole->frame.z;
  if (isPart) {
    origin = origin + Dot(FromBX(record.origin) - origin, axis) * axis;
    if (Dot(FromBX(record.axis), axis) < 0) axis = -axis;
  }
  record.origin = ToBX(origin), record.axis = ToBX(axis);
  const Vec3 reference = FromBX(record.refDirection);
  if (std::abs(Dot(reference, axis)) > kLinear * Length(reference)) record.refDirection = ToBX(hole->frame.x);
  for (std::size_t i = 0; i < segments.size() && !isPart; ++i) {
    const Hole::Segment& segment = hole->segments[i];
    segments[i] = {KindOfSegment(segment.type), segment.depth, segment.value};
  }
}

struct HoleFace {
  int face = 0, segment = 0;
};
int MakeHoleOn(int body, const std::vector<HoleFace>& faces, int identifier, const KYM_hole_s& record,
               bool isOnSeveralBodies) {
  std::vector<FeatureTopol> topols;
  std::set<int> segments;
  for (const auto& [face, segment] : faces) {
    topols.push_back({face, {1, segment, KYM::Role::NotVariational}});
    segments.insert(segment);
  }
  if (record.under && BodyOf(record.under) == body) topols.push_back({record.under, {.isUnder = 1}});
  std::vector<int> ints(FirstRow);
  ints[Identifier] = identifier, ints[Type] = KYM::FeatureType::Rigid;
  ints[CanonicalTopols] = static_cast<int>(segments.size()), ints[CanonicalUnders] = 1;
  ints[HoleTypeInt] = record.type, ints[HoleUpdateInt] = record.update;
  ints[IsOnSeveralBodies] = isOnSeveralBodies;
  return MakeFeature(Kind::Hole, body, std::move(ints), topols, NumbersOf(record));
}

// One hole on each body.
std::vector<int> MakeHoles(std::span<const int> faces, const int* segments, int identifier, const KYM_hole_s* record) {
  Require(record && !faces.empty() && segments, KYM::Error::WrongEntity);
  std::map<int, std::vector<HoleFace>> bodies;
  std::set<int> seen;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    TheModel().Get<Face>(faces[i]);
    Require(seen.insert(faces[i]).second && faces[i] != record->under, KYM::Error::GivenTwice);
    Require(segments[i] >= 0 && segments[i] < record->segmentCount, KYM::Error::WrongEntity);
    bodies[BodyOf(faces[i])].push_back({faces[i], segments[i]});
  }
  std::vector<int> holes;
  for (const auto& [body, own] : bodies) holes.push_back(MakeHoleOn(body, own, identifier, *record, bodies.size() > 1));
  return holes;
}

// The wall of a hole as a sheet: what its profile sweeps when it turns about the axis, a face for each segment that
// reaches into a stretch of depths.
class HoleWall {
 public:
  HoleWall(const KYM_hole_s& record, int partition, const Interval& depths = {-kEndless, kEndless})
      : frame_(FromBX({record.origin, record.axis, record.refDirection})), record_(record), depths_(depths) {
    net_.type = BX::BodyType::Sheet;
    net_.partition = partition;
  }

  // Answers the sheet; its faces come with their segments. A closed one has lids over its open ends besides.
  int Make(std::map<int, int>& segmentOf, bool isClosed = false) {
    const auto segments = Given(record_.segmentCount, record_.segments);
    Require(segments.size() > 2 && segments[0].kind == KYM::HoleSegment::OpenEnd && segments[0].value > 0,
            KYM::Error::CannotRebuild);
    at_ = {segments[0].value, segments[0].depth};
    std::vector<int> numbers;
    for (std::size_t i = 1; i < segments.size(); ++i)
      if (AddSegment(segments.subspan(i))) numbers.push_back(static_cast<int>(i));
    if (isClosed) AddLids();
    Require(!numbers.empty() && CommitNet(net_), KYM::Error::CannotRebuild);
    for (std::size_t i = 0; i < numbers.size(); ++i) segmentOf[net_.faces[i].tag] = numbers[i];
    return net_.body;
  }

 private:
  // A point of the profile.
  struct Place {
    double radius = 0, depth = 0;
  };

  // Where the first of some segments begins, as those behind it tell.
  static double RadiusBefore(std::span<const KYM_hole_segment_s> segments, double depth) {
    Require(!segments.empty(), KYM::Error::CannotRebuild);
    const KYM_hole_segment_s& segment = segments[0];
    const auto beyond = [&] { return RadiusBefore(segments.subspan(1), segment.depth); };
    switch (segment.kind) {
      case KYM::HoleSegment::Taper1:
        return beyond() + (segment.depth - depth) * std::tan(segment.value);
      case KYM::HoleSegment::Taper2:
        return beyond() - (segment.depth - depth) * std::tan(segment.value);
      case KYM::HoleSegment::Blend1:
      case KYM::HoleSegment::Blend3:
        return beyond() + segment.value;
      case KYM::HoleSegment::Blend2:
      case KYM::HoleSegment::Blend4:
        return beyond() - segment.value;
      default:
        return segment.value;
    }
  }

  // The first of those that are left. False when it has no face here.
  bool AddSegment(std::span<const KYM_hole_segment_s> left) {
    const KYM_hole_segment_s& segment = left[0];
    const double length = segment.depth - at_.depth, radius = at_.radius, value = segment.value;
    const auto rounding = [&](double side, double centreRadius, double centreDepth) {
      const Frame centre(frame_.At(0, 0, centreDepth), frame_.z, frame_.x);
      return AddFace(centreRadius < kLinear ? MakeSphere(centre, value) : MakeTorus(centre, centreRadius, value),
                     {radius + side * value, segment.depth});
    };
    const auto step = [&](double beyond) {
      return AddFace(MakePlane({frame_.At(0, 0, segment.depth), frame_.z, frame_.x}), {beyond, segment.depth});
    };
    switch (segment.kind) {
      case KYM::HoleSegment::Straight:  // clearly wider or narrower only behind a step
        Require(value <= 0 || std::abs(value - radius) < 0.01 * radius, KYM::Error::CannotRebuild);
        return AddFace(MakeCylinder(frame_, radius), {radius, segment.depth});
      case KYM::HoleSegment::Taper1:
      case KYM::HoleSegment::Taper2: {
        const double side = segment.kind == KYM::HoleSegment::Taper1 ? -1 : 1;
        const double beyond = radius + side * length * std::tan(value);
        const Frame near(frame_.At(0, 0, at_.depth), side * frame_.z, frame_.x);
        return AddFace(MakeCone(near, radius, value), {std::abs(beyond) < kFit ? 0 : beyond, segment.depth});
      }
      case KYM::HoleSegment::Blend1:  // of the mouth
        return rounding(-1, radius, segment.depth);
      case KYM::HoleSegment::Blend2:  // of the far mouth
        return rounding(1, radius + value, at_.depth);
      case KYM::HoleSegment::Blend3:  // in a corner
        return rounding(-1, radius - value, at_.depth);
      case KYM::HoleSegment::Blend4:
        return rounding(1, radius, segment.depth);
      case KYM::HoleSegment::Step1:
        return step(value);
      case KYM::HoleSegment::Step2:  // the value is the inner radius here too
        return step(RadiusBefore(left.subspan(1), segment.depth));
      case KYM::HoleSegment::ClosedEnd:
        return radius > 0 && step(0);
      case KYM::HoleSegment::OpenEnd:
        return false;
      default:
        Refuse(KYM::Error::CannotRebuild);
    }
  }

  // From where the profile stands to a place. The face looks to the axis side of the way there.
  bool AddFace(const SurfacePtr& surface, Place to) {
    Require(surface && to.radius >= 0 && to.depth >= at_.depth, KYM::Error::CannotRebuild);
    Place from = std::exchange(at_, to);
    if (to.depth < depths_.low + kFit || from.depth > depths_.high - kFit) return false;
    if (As<Cylinder>(surface) || As<Cone>(surface)) std::tie(from, to) = WithinDepths(from, to);
    const Vec3 near = PointOf(from), way = PointOf(to) - near;
    Net::Face face{.surface = surface};
    face.forward = Dot(surface->Normal(surface->Nearest(near)), Cross(way, frame_.y)) > 0;
    face.loops.push_back({.fins = {{RingAt(from), false}}});
    if (to.radius > 0) face.loops.push_back({.fins = {{RingAt(to), true}}});
    net_.faces.push_back(std::move(face));
    return true;
  }

  void AddLids() {
    std::vector<int> uses(net_.edges.size());
    for (const Net::Face& face : net_.faces)
      for (const Net::Loop& loop : face.loops) ++uses[loop.fins[0].edge];
    for (std::size_t i = 0; i < uses.size(); ++i) {
      if (uses[i] == 2) continue;
      const bool isMouth = i == 0;
      const Frame& ring = As<Circle>(net_.edges[i].curve)->frame;
      net_.faces.push_back({.surface = MakePlane(ring), .forward = isMouth});
      net_.faces.back().loops.push_back({.fins = {{static_cast<int>(i), isMouth}}});
    }
  }

  // The part of a straight piece of the profile that is wanted.
  std::pair<Place, Place> WithinDepths(const Place& from, const Place& to) const {
    const auto at = [&](double depth) {
      const double share = (depth - from.depth) / (to.depth - from.depth);
      return Place{from.radius + share * (to.radius - from.radius), depth};
    };
    return {from.depth < depths_.low ? at(depths_.low) : from, to.depth > depths_.high ? at(depths_.high) : to};
  }

  Vec3 PointOf(const Place& place) const { return frame_.At(place.radius, 0, place.depth); }
  int RingAt(const Place& place) {
    const Place* known = rings_.empty() ? nullptr : &rings_.back();
    if (!known || known->radius != place.radius || known->depth != place.depth) {
      rings_.push_back(place);
      const Frame frame(frame_.At(0, 0, place.depth), frame_.z, frame_.x);
      const CurvePtr ring = MakeCircle(frame, place.radius);
      Require(ring != nullptr, KYM::Error::CannotRebuild);
      net_.edges.push_back({.curve = ring, .t0 = 0, .t1 = kTurn});
    }
    return static_cast<int>(rings_.size()) - 1;
  }

  static constexpr double kFit = 1e-6;
  const Frame frame_;
  const KYM_hole_s& record_;
  const Interval depths_;
  Net net_;
  std::vector<Place> rings_;
  Place at_;
};

Frame FrameOf(const KYM_hole_s& record) { return FromBX({record.origin, record.axis, record.refDirection}); }

// Of lines along the wall of a hole, where each meets a surface nearest to the end of the hole.
std::vector<CurveHit> HitsRound(const Frame& end, double radius, double reach, const Surface& surface) {
  constexpr int kLines = 16;
  std::vector<CurveHit> nearest;
  for (int i = 0; i < kLines; ++i) {
    const double angle = kTurn * i / kLines;
    const Line line(end.At(radius * std::cos(angle), radius * std::sin(angle), 0), end.z);
    const std::vector<CurveHit> hits = IntersectCurve(line, {-reach, reach}, surface);
    const auto hit = std::ranges::min_element(hits, {}, [](const CurveHit& h) { return std::abs(h.t); });
    if (hit != hits.end()) nearest.push_back(*hit);
  }
  return nearest;
}

// The fillets that run into a face near a place.
std::set<int> FilletsInto(int face, const Box& near) {
  const Model& model = TheModel();
  std::set<int> fillets;
  for (const int edge : EdgesNear(face, near))
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
      const int other = FaceOf(model, model.Get<Fin>(fin));
      const Arc arc = ArcOf(model, edge);
      if (other == face || !arc.curve) continue;
      const Vec3 p = arc.curve->Point(arc.within.Middle());
      if (Parallel(OutwardAt(face, p), OutwardAt(other, p))) fillets.insert(other);
    }
  return fillets;
}

// How far a hole must go on to leave the faces in which it ends, with the fillets beside them. Where it would run into
// something else that stands there it starts beneath. The frame stands in that end and looks outwards.
double OvershootAt(int body, const Frame& end, double radius) {
  const Box near = Box::Around(end.origin, radius);
  const auto clearOf = [&](double rise) { return 1.1 * rise + 0.1 * radius; };  // between the lines, too
  double most = 0, least = kEndless;
  for (const int face : FacesNear(body, near)) {
    const SurfacePtr surface = AsItIs(face).surface;
    if (!surface || std::abs(surface->Height(end.origin)) > 0.1 * radius) continue;
    const double lean = std::abs(Dot(surface->Normal(surface->Nearest(end.origin)), end.z));
    if (lean < kLinear) continue;  // it runs along the hole
    double rise = 0;
    for (const CurveHit& hit : HitsRound(end, radius, 2 * radius / lean, *surface)) rise = std::max(rise, hit.t);
    const bool isLevel = As<Plane>(surface) && lean > 1 - kAngular;
    const double own = isLevel ? rise : clearOf(rise);
    most = std::max(most, own), least = std::min(least, own);
    for (const int fillet : FilletsInto(face, near)) {
      const Patch patch = PatchOf(TheModel(), fillet);
      for (const CurveHit& hit : HitsRound(end, radius, 2 * radius / lean, *patch.surface))
        if (hit.t > kLinear && HoldingOf(patch, hit.point)) most = std::max(most, clearOf(hit.t));
    }
  }
  const Frame beyond(end.At(0, 0, most), end.z, end.x);
  return most <= least || IsClearRound(body, beyond, radius) ? most : least;
}

// The segments of a hole that goes on over its open ends until it is clear of the faces there.
std::vector<KYM_hole_segment_s> SegmentsBeyond(int body, const KYM_hole_s& record) {
  const auto given = Given(record.segmentCount, record.segments);
  std::vector<KYM_hole_segment_s> segments(given.begin(), given.end());
  const Frame frame = FrameOf(record);
  const auto lengthen = [&](KYM_hole_segment_s& end, const KYM_hole_segment_s& wall, int way) {
    if (wall.kind > KYM::HoleSegment::Taper2) return;
    const double slope = wall.kind == KYM::HoleSegment::Straight ? 0 : std::tan(wall.value);
    const double growth = wall.kind == KYM::HoleSegment::Taper1 ? -slope : slope;
    const double rise = way * OvershootAt(body, {frame.At(0, 0, end.depth), way * frame.z, frame.x}, end.value);
    end.depth += rise, end.value += growth * rise;
  };
  if (segments.size() < 3) return segments;
  lengthen(segments[0], segments[1], -1);
  if (segments.back().kind != KYM::HoleSegment::OpenEnd) return segments;
  KYM_hole_segment_s& last = segments[segments.size() - 2];
  lengthen(segments.back(), last, 1);
  last.depth = segments.back().depth;
  return segments;
}

// How a hole comes into a body. Where its rims lie within faces, its wall is pasted, which costs little. Else all goes
// that it covers; only large bodies and sheets have it pasted over their edges.
enum class Sinking { WithinFaces, Cutting, OverEdges };

int SinkWall(int body, const KYM_hole_s& record, const Interval& depths, Sinking way, std::map<int, int>& segmentOf,
             Tracker& tracker) {
  const int partition = TheModel().Get<Body>(body).partition;
  if (way != Sinking::Cutting) {
    const int wall = HoleWall(record, partition, depths).Make(segmentOf);
    const Rims most = way == Sinking::WithinFaces ? Rims::WithinFaces : Rims::OverEdges;
    Require(PasteFaces(body, wall, false, tracker) <= most, KYM::Error::Clash);
    return wall;
  }
  std::vector<KYM_hole_segment_s> segments = SegmentsBeyond(body, record);
  KYM_hole_s beyond = record;
  beyond.segments = segments.data();
  const int tool = HoleWall(beyond, partition, depths).Make(segmentOf, true);
  CutOut(body, tool, tracker);
  return tool;
}

// Sinks a hole into one wall of a body. Its faces, each with its segment.
std::vector<HoleFace> SinkInto(int body, const KYM_hole_s& record, const Interval& depths, Tracker& tracker) {
  std::map<int, int> segmentOf;
  Tracker pasted;
  for (const Sinking way : {Sinking::WithinFaces, Sinking::Cutting, Sinking::OverEdges}) {
    try {
      ChangeScope attempt;
      Tracker own;
      EraseEntity(SinkWall(body, record, depths, way, segmentOf, own));
      attempt.Keep();
      pasted = own;
      break;
    } catch (const Refusal&) {
      if (way == Sinking::OverEdges) throw;
    }
  }
  std::vector<HoleFace> faces;
  std::vector<Event> events = pasted.Events();
  for (Event& event : events) {
    if (event.kind != EventKind::Created || event.before.empty()) continue;
    const auto segment = segmentOf.find(event.before[0]);
    if (segment != segmentOf.end()) faces.push_back({event.after[0], segment->second});
    event.before.clear();  // the wall is gone
  }
  tracker.Add(events);
  return faces;
}

// Whether anything of a body stands in the way of the hole. One that begins a hair below its face lies in the midst of
// the material.
bool Meets(int body, const KYM_hole_s& record) {
  double radius = 0, depth = 0;
  for (const KYM_hole_segment_s& segment : Given(record.segmentCount, record.segments)) {
    const bool isAngle = segment.kind == KYM::HoleSegment::Taper1 || segment.kind == KYM::HoleSegment::Taper2;
    if (!isAngle) radius = std::max(radius, segment.value);
    depth = std::max(depth, segment.depth);
  }
  Require(radius > 0 && depth > 0, KYM::Error::CannotRebuild);
  const Frame frame = FrameOf(record);
  return !FacesNear(body, Cylinder(frame, radius).Bounds({{0, kTurn}, {0, depth}})).empty() ||
         IsInMaterial(TheModel(), body, frame.At(0, 0, depth / 2));
}

// Sinks a hole into the walls of a body that lie within some depths.
std::vector<HoleFace> Sink(int body, const KYM_hole_s& record, const Interval& depths, Tracker& tracker) {
  std::set<double> radii;
  double end = 0;
  for (const KYM_hole_segment_s& segment : Given(record.segmentCount, record.segments)) {
    const bool isWall = segment.kind == KYM::HoleSegment::Straight || segment.kind == KYM::HoleSegment::OpenEnd;
    if (isWall && segment.value > 0) radii.insert(segment.value);
    end = std::max(end, segment.depth);
  }
  std::vector<HoleFace> faces;
  for (const Interval& wall : WallsAlong(body, FrameOf(record), end, radii)) {
    const Interval within{std::max(wall.low, depths.low), std::min(wall.high, depths.high)};
    Require(within.high - within.low > kLinear, KYM::Error::Clash);  // a sheet has no room for a wall
    for (const HoleFace& face : SinkInto(body, record, within, tracker)) faces.push_back(face);
  }
  return faces;
}

Interval DepthsOf(int body, const KYM_hole_s& record) {
  const Model& model = TheModel();
  Box box;
  for (const int face : Items(model, kFaces, model.Get<Body>(body)))
    box.Add(BoxOfFace(model, face, {FrameOf(record), {}}));
  return {box.low.z, box.high.z};
}

std::vector<int> SinkHoles(std::span<const int> bodies, int identifier, const KYM_hole_s* record, Tracker& tracker) {
  Require(record != nullptr, KYM::Error::WrongEntity);
  Require(std::ranges::all_of(NumbersOf(*record), [](double number) { return std::isfinite(number); }),
          KYM::Error::CannotRebuild);
  std::set<int> met;
  for (const int body : bodies) {
    TheModel().Get<Body>(body);
    if (Meets(body, *record)) met.insert(body);
  }
  Require(!met.empty(), KYM::Error::Clash);
  const bool areSeveral = met.size() > 1;
  std::vector<int> holes;
  for (const int body : met) {
    const Interval depths = areSeveral ? DepthsOf(body, *record) : Interval{-kEndless, kEndless};
    holes.push_back(MakeHoleOn(body, Sink(body, *record, depths, tracker), identifier, *record, areSeveral));
  }
  return holes;
}

}  // namespace
}  // namespace toolkit

using namespace toolkit;
using kernel::Given;
using kernel::Put;

int KYM_FACE_make_hole(int count, const int* faces, const int* segments, int identifier, const KYM_hole_s* record,
                       const KYM_options_s*, int* hole, int* createdCount, int** created) {
  return ChangeCall(
      "KYM_FACE_make_hole",
      [&] {
        const std::vector<int> holes = MakeHoles(Given(count, faces), segments, identifier, record);
        kernel::HandOut(holes, createdCount, created);
        Put(hole, holes.front());
      },
      count, identifier);
}

int KYM_BODY_make_hole(int count, const int* bodies, int identifier, const KYM_hole_s* record, const KYM_options_s*,
                       int* hole, int* createdCount, int** created, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_BODY_make_hole",
      [&] {
        Tracker tracker;
        const std::vector<int> holes = SinkHoles(Given(count, bodies), identifier, record, tracker);
        kernel::OutList list(holes, createdCount, created);
        tracker.Give(tracking);
        list.Give();
        Put(hole, holes.front());
      },
      count, identifier);
}

int KYM_HOLE_ask(int hole, const KYM_options_s*, KYM_hole_s* record, int* identifier, BX_LOGICAL_t* isOnSeveralBodies) {
  return AskCall(
      "KYM_HOLE_ask",
      [&] {
        Require(KindOf(hole) == Kind::Hole, KYM::Error::WrongEntity);
        const std::vector<int>& ints = IntsOf(hole);
        if (record) {
          KYM_hole_s filled;
          std::vector<KYM_hole_segment_s> segments;
          ReadRecord(hole, filled, segments);
          std::vector<int> faces;
          for (const Member& member : MembersOf(hole)) {
            const FeatureRow row = RowOf(ints, member.label);
            if (row.isTopol) faces.push_back(member.entity);
            if (row.isUnder && filled.under == 0) filled.under = member.entity;
          }
          Measure(faces, ints[IsOnSeveralBodies] != 0, filled, segments);
          filled.segmentCount = static_cast<int>(segments.size());
          // The caller frees it as the C library does.
          const std::size_t bytes = segments.size() * sizeof(KYM_hole_segment_s);
          filled.segments = static_cast<KYM_hole_segment_s*>(bytes ? std::malloc(bytes) : nullptr);
          if (bytes && !filled.segments) throw std::bad_alloc();
          std::ranges::copy(segments, filled.segments);
          *record = filled;
        }
        Put(identifier, ints[Identifier]);
        Put(isOnSeveralBodies, BX_LOGICAL_t(ints[IsOnSeveralBodies] != 0));
      },
      hole);
}

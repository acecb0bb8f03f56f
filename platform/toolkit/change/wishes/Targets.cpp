/*
 * Works out, for each face with a change record, the surface it is to lie on, which way it looks
 * from there and, where one is known, the rigid motion that took it. A Maker walks the records and
 * hands each to the builder for its kind of change. Offsets and tapers may refer to other faces;
 * they ask for the finished target of these first, so results are kept as they come and a ring of
 * references is refused. A target without a surface stands for a face that has vanished. The model
 * is only read here; AlignNewPlanes alters just the net it is given.
 */
#include "toolkit/change/wishes/Targets.h"

#include <array>
#include <set>

#include "kernel/convert.h"
#include "kernel/geometry/Farthest.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Objection.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr const char* const kOutOfReach = "a face would lie out of reach";
constexpr const char* const kTooSteep = "a face cannot lean that far";

// What is left of v without its part along unit, which must have length one: (3, 4, 5) across (0,
// 0, 1) is (3, 4, 0).
Vec3 Across(const Vec3& v, const Vec3& unit) { return v - Dot(v, unit) * unit; }

// Where a face lies and how far it reaches from there, however its body is turned.
struct Extent {
  // The centre of its area, which on a curved face need not lie on the surface.
  Vec3 middle;
  // The greatest distance from the middle to a sampled point of the rim; it stays 0 without a rim.
  double reach = 0;
};
// Each arc is sampled at its start and three places within; its end is left out because the next
// arc of the loop begins there.
Extent ExtentOf(const Model& model, int face) {
  const Patch patch = PatchOf(model, face);
  std::vector<Vec3> rim;
  for (const std::vector<Arc>& loop : patch.loops)
    for (const Arc& arc : loop)
      for (const double share : {0.0, 0.25, 0.5, 0.75}) rim.push_back(arc.curve->Point(arc.within.At(share)));
  // A face without loops has no rim point to measure from, so a point of its surface stands in.
  const Vec3 origin = rim.empty() ? patch.surface->Point(patch.surface->Nearest({})) : rim[0];
  const Moments area = AreaOf(patch, origin);
  // The moments are taken about origin, so their quotient is the way from there to the centre and
  // has to be added to it.
  Extent extent{origin + area.first / area.amount};
  for (const Vec3& p : rim) extent.reach = std::max(extent.reach, Distance(p, extent.middle));
  return extent;
}

// The same plane with its normal reversed. Callers must reverse the sense of the face along with
// it, or the face would look the other way.
SurfacePtr TurnedAround(const Plane& plane) { return MakePlane({plane.frame.origin, -plane.frame.z, plane.frame.x}); }

// Between parallel planes; none for other surfaces.
std::optional<Transform> ShiftBetween(const Surface& from, const Surface& to) {
  const auto *first = As<Plane>(from), *second = As<Plane>(to);
  if (!first || !second || !Parallel(first->frame.z, second->frame.z)) return {};
  // Only the gap along the normal counts, not how the origins lie sideways: from (0, 0, 0) to (7,
  // 2, 5) with normal z gives a shift of (0, 0, 5).
  return Transform::Translation(Dot(second->frame.origin - first->frame.origin, first->frame.z) * first->frame.z);
}

// Both surfaces look away from their middle, or from that of their tube.
bool AreRoundAlike(const Surface& a, const Surface& b) {
  const auto isSpread = [](const Surface& s) { return As<Cylinder>(s) || As<Cone>(s) || As<Sphere>(s); };
  // Cylinders, cones and spheres may be mixed, but a torus matches only another torus, as its
  // normal looks away from the tube and not from the axis.
  return (isSpread(a) && isSpread(b)) || (As<Torus>(a) && As<Torus>(b));
}

// Whether parts of its rim look away from its middle, or it has no rim.
bool LooksAllWays(int face, const Target& old) {
  const Model& model = TheModel();
  const auto normalAt = [&](const Vec3& p) { return old.surface->Normal(old.surface->Nearest(p)); };
  // Rim normals are held against this one, and more than a right angle between them settles it. On
  // three quarters of a cylinder the straight edges lie 135 degrees from the middle, a product of
  // about -0.71, so it counts; on a half they lie at 90 degrees and it does not.
  const Vec3 middle = normalAt(ExtentOf(model, face).middle);
  bool hasRim = false;
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
      hasRim = true;
      const Arc arc = ArcOf(model, model.Get<Fin>(fin).edge);
      for (const double share : {0.0, 0.25, 0.5, 0.75})
        if (Dot(normalAt(arc.curve->Point(arc.within.At(share))), middle) < -kAngular) return true;
    }
  return !hasRim;
}

// Whether some place on it is shifted past the centre about which the surface bends there.
bool FoldsOver(const Patch& patch, double alongNormal) {
  // The shift counts along the surface's own normal, so a caller with an outward distance must
  // first apply the sense of the face.
  std::vector<double> us, vs;
  patch.surface->Steps(UvBoxOf(patch), us, vs);
  for (const double u : us)
    for (const double v : vs) {
      const Curvature bend = patch.surface->CurvatureAt({u, v});
      // A curvature is one over a radius: where that is 5, a shift of 4 towards the centre gives
      // 0.8 and passes, while 5 gives 1 and folds.
      const bool isFolded = std::max(alongNormal * bend.k1, alongNormal * bend.k2) >= 1;
      // The parameter box can cover more than the trimmed face, so a fold counts only where the
      // face really lies.
      if (isFolded && HoldingOf(patch, patch.surface->Point({u, v}))) return true;
    }
  return false;
}

// The axis of a surface that is made by turning; none for others.
const Frame* TurningFrame(const Surface& surface) {
  // The pointer leads into the surface itself and is good only as long as that lives.
  if (const auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame;
  if (const auto* cone = As<Cone>(surface)) return &cone->frame;
  if (const auto* sphere = As<Sphere>(surface)) return &sphere->frame;
  if (const auto* torus = As<Torus>(surface)) return &torus->frame;
  if (const auto* spun = As<SpunSurface>(surface)) return &spun->frame;
  return nullptr;
}

bool GoesRound(const Surface& surface, const Frame& axis) {
  const Frame* const own = TurningFrame(surface);
  // Where the origin lies along the axis does not matter, only how far beside it. A sphere needs
  // no matching direction, since each line through its centre is an axis of it.
  return own && Length(Across(own->origin - axis.origin, axis.z)) < kLinear &&
         (As<Sphere>(surface) || Parallel(own->z, axis.z));
}

// A surface made by turning, with its section farther from the axis; a ball grows. Null when there is no room for it,
// or when a section of another shape ends at the axis.
SurfacePtr Widened(const SurfacePtr& surface, double by) {
  // An offset runs along the normal, which is tilted against the radius. With a cosine of 0.5,
  // widening by 4 takes an offset of 2, and the radius at a given height grows by 2 / 0.5 = 4.
  if (const auto* cone = As<Cone>(surface)) return MakeOffset(surface, by * cone->cos);
  // The tube keeps its thickness and only its centre circle grows; an offset would thicken the
  // tube instead.
  if (const auto* torus = As<Torus>(surface)) return MakeTorus(torus->frame, torus->major + by, torus->minor);
  const auto* spun = As<SpunSurface>(surface);
  if (!spun) return MakeOffset(surface, by);

  const Frame& axis = spun->frame;
  std::vector<Vec3> places;
  for (const double t : spun->profile->Steps(spun->profile->Parameters().Finite()))
    places.push_back(Across(spun->profile->Point(t) - axis.origin, axis.z));
  // The farthest place gives the direction outwards most reliably, as one close to the axis hardly
  // has any.
  const Vec3 out = Unit(std::ranges::max(places, {}, Length));
  // One translation moves the whole section outwards only if all its places lie in the same
  // direction from the axis. None may start or end on the axis either: a place at distance 2 moved
  // by -3 would land at -1, past it.
  const bool isMovable = std::ranges::all_of(places, [&](const Vec3& p) {
    const double distance = Length(p);
    return distance > kLinear && distance + by > kLinear && Distance(p, distance * out) < kLinear;
  });
  if (!isMovable) return nullptr;
  return MakeSpun(spun->profile->Transformed(Transform::Translation(by * out)), axis.origin, axis.z);
}

// The curve in which a tapered face stays.
struct Pivot {
  CurvePtr curve;
  // The span of the edge, or that of the piece in which two surfaces meet.
  Interval within;
};

class Maker {
 public:
  // The wishes are held by reference and have to outlive the Maker.
  explicit Maker(const Wishes& wishes) : changes_(wishes) {}

  // The results are moved out at the end, so a Maker serves for one call.
  std::map<int, Target> Make() {
    for (const auto& [face, change] : changes_)
      if (change->token != KYM::Change::Blend) TargetOf(face);
    return std::move(targets_);
  }

 private:
  // Of any face; one without a change stays.
  Target TargetOf(int face) {
    // A face may be asked for by the loop in Make and by any face that refers to it; it is worked
    // out only once.
    const auto known = targets_.find(face);
    if (known != targets_.end()) return known->second;
    const auto change = changes_.find(face);
    const Target old = AsItIs(face);
    // These are handed back without being stored, so a face that is merely referred to does not
    // show up in the result.
    if (change == changes_.end() || change->second->token == KYM::Change::Blend) return old;
    // A face that was begun but has no stored target yet is being asked for by its own reference:
    // if A keeps to B and B to A, the second request for A fails here instead of recursing without
    // end.
    Require(open_.insert(face).second, KYM::Error::CannotRebuild,
            "faces are to keep distances from each other all round", {face});
    // The right side is evaluated before the map makes the entry. Were it the other way round, a
    // ring of references would find an empty target and take it for a finished one.
    return targets_[face] = RunningAs(old, Changed(face, old, *change->second));
  }

  // Angles to a plane count from the way it runs, so another one in its place runs like it.
  static Target RunningAs(const Target& old, const Target& target) {
    const auto* const plane = As<Plane>(target.surface);
    if (!plane || !As<Plane>(old.surface) || target.forward == old.forward) return target;
    // Normal and sense are both reversed, so the face still looks the same way, and the motion
    // stays valid.
    return {TurnedAround(*plane), old.forward, target.motion};
  }

  Target Changed(int face, const Target& old, const KYM_FACE_change_s& change) {
    switch (change.token) {
      case KYM::Change::None:
        return old;
      case KYM::Change::Offset:
        return Offset(face, old, change);
      case KYM::Change::Taper:
        return Taper(face, old, change);
      case KYM::Change::Transform:
        return Moved(old, *model_.Get<TransformItem>(change.transform).value);
      case KYM::Change::Replace:
        return Replaced(old, change);
      case KYM::Change::Patch:
        return Patched(face, old, change);
      case KYM::Change::Radiate:
        return Radiated(face, old, change);
      default:
        Require(false, KYM::Error::CannotRebuild, "the change of a face is of no known kind", {face});
        return old;
    }
  }

  SurfacePtr SurfaceAt(int tag) const {
    const SurfacePtr* surface = std::get_if<SurfacePtr>(&model_.Get<Geometry>(tag).value);
    Require(surface != nullptr, KYM::Error::WrongEntity);
    return *surface;
  }

  static Target Moved(const Target& old, const Transform& motion) {
    return {old.surface->Transformed(motion), old.forward, motion};
  }

  Target Replaced(const Target& old, const KYM_FACE_change_s& change) const {
    const SurfacePtr surface = SurfaceAt(change.replacement.surface);
    // A replacement has a known motion only between parallel planes; otherwise it is left empty.
    return {surface, change.replacement.sense != 0, ShiftBetween(*old.surface, *surface)};
  }

  // Without a reference the distance counts from the face's own old surface. With one it counts
  // from where the reference ends up: if that plane goes from 10 to 12, a distance of 3 puts this
  // face at 15.
  Target Offset(int face, const Target& old, const KYM_FACE_change_s& change) {
    const auto options = OptionsOf<KYM_FACE_change_offset_o_s>(change);
    Require(IsWithinReach(change.distance), KYM::Error::CannotRebuild, kOutOfReach, {face});
    if (options.reference == 0) {
      const Target target = Shifted(face, old, change.distance);
      // Only a general offset surface needs the look at its curvature. The sign is turned because
      // FoldsOver counts along the surface's normal and the distance along the outward one.
      const bool isFolded = As<OffsetSurface>(target.surface) &&
                            FoldsOver(PatchOf(model_, face), old.forward ? change.distance : -change.distance);
      Require(!isFolded, KYM::Error::CannotRebuild, "a surface would fold over at that distance", {face});
      return target;
    }
    const Target reference = TargetOf(options.reference);
    // What keeps its distance from a vanished face vanishes with it.
    if (!reference.surface) return {};
    Target target = Shifted(face, reference, change.distance);
    // A plain offset may shrink a face to nothing, but here the reference is still there, so
    // having no surface is refused.
    Require(target.surface != nullptr, KYM::Error::Clash, "a face would lie beyond the axis of that to which it keeps",
            {face, options.reference});
    // At the distance that it has, the face goes where the other one goes.
    const bool isFollowing =
        reference.motion && Coincident(*old.surface->Transformed(*reference.motion), *target.surface) != Facing::No;
    // The motion from Shifted leads from the reference's surface to this one. It says nothing of
    // how this face moved, so it is replaced in either case.
    target.motion = isFollowing ? reference.motion : ShiftBetween(*old.surface, *target.surface);
    // Done last, as the distance counts along the reference's outward normal and not along that of
    // this face.
    if (options.alignment == KYM::Alignment::Opposed) target.forward = !target.forward;
    return target;
  }

  // Along the outward normal.
  static Target Shifted(int face, const Target& target, double distance) {
    // The distance is outward; MakeOffset counts along the surface's normal, which points inward
    // when the face is not forward.
    const double way = target.forward ? distance : -distance;
    Target shifted{MakeOffset(target.surface, way), target.forward, {}};
    // Only a curved surface that is shifted against its normal can shrink to nothing, like a
    // cylinder past its axis. Any other failure means that the distance is too great.
    const bool canVanish = way < 0 && !As<Plane>(target.surface);
    Require(shifted.surface || canVanish, KYM::Error::CannotRebuild, kOutOfReach, {face});
    if (const auto* plane = As<Plane>(target.surface)) shifted.motion = Transform::Translation(way * plane->frame.z);
    return shifted;
  }

  // What goes round the axis stays about it.
  Target Radiated(int face, const Target& old, const KYM_FACE_change_s& change) const {
    const auto options = OptionsOf<KYM_FACE_change_radiate_o_s>(change);
    Require(IsWithinReach(change.distance) && IsWithinReach(options.axialDistance), KYM::Error::CannotRebuild,
            kOutOfReach, {face});
    const Frame axis(FromBX(options.point), FromBX(options.direction));
    // A face that is not centred on the axis keeps its shape and moves as a rigid whole.
    if (!GoesRound(*old.surface, axis)) return Moved(old, Radiation(face, change));
    const Target moved = Moved(old, Transform::Translation(options.axialDistance * axis.z));
    // Returned before widening so that the motion along the axis is kept; a widened surface is no
    // rigid image of the old one and has none.
    if (std::abs(change.distance) < kLinear) return moved;
    const SurfacePtr wider = Widened(moved.surface, change.distance);
    Require(wider != nullptr, KYM::Error::CannotRebuild, "a face cannot get wider by that", {face});
    return {wider, old.forward, {}};
  }

  // Faces beside each other with one record move as one: away from the axis, as their middle lies.
  Transform Radiation(int face, const KYM_FACE_change_s& change) const {
    const auto options = OptionsOf<KYM_FACE_change_radiate_o_s>(change);
    Moments area;
    std::set<int> seen;
    std::vector<int> next{face};
    while (!next.empty()) {
      const int at = next.back();
      next.pop_back();
      const auto own = changes_.find(at);
      // Records are compared by address, so two of equal content do not join their faces. The set
      // of seen faces ends the walk, as neighbours lead back to each other.
      if (own == changes_.end() || own->second != &change || !seen.insert(at).second) continue;
      // All moments are taken about the same point of the axis; only so can they be added, and
      // their quotient starts at the axis.
      area += AreaOf(PatchOf(model_, at), FromBX(options.point));
      for (const auto& [other, edge] : FacesAcross(at)) next.push_back(other);
    }
    const Vec3 axis = Unit(FromBX(options.direction));
    const Vec3 out = Across(area.first / area.amount, axis);
    // A centre on the axis has no outward direction, so only the axial part remains. Otherwise,
    // with the centre at (3, 4, 9) from a point on the z axis, a distance of 10 gives (6, 8, 0).
    const Vec3 away = Length(out) > kLinear ? Unit(out) : Vec3{};
    return Transform::Translation(change.distance * away + options.axialDistance * axis);
  }

  // The given sheet face, else that which lies nearest.
  Target Patched(int face, const Target& old, const KYM_FACE_change_s& change) const {
    const auto options = OptionsOf<KYM_FACE_change_patch_o_s>(change);
    const Vec3 middle = ExtentOf(model_, face).middle;
    int chosen = 0;
    if (options.pairing == KYM::PatchPairing::Given)
      for (int i = 0; i < options.pairCount; ++i)
        if (options.modelFaces[i] == face) chosen = options.sheetFaces[i];
    double least = kEndless;
    // Also reached when pairs are given but none of them names this face. The distance is to the
    // candidate's box, and one that is nearer by less than the tolerance does not displace an
    // earlier one.
    if (chosen == 0)
      for (const int candidate : FacesOfSheet(change.sheet)) {
        const double distance = BoxOfFace(model_, candidate).DistanceTo(middle);
        if (distance < least - kLinear) least = distance, chosen = candidate;
      }
    Target target = AsItIs(chosen);
    // The material stays on the side on which it was. Where the face goes all round, its middle does not tell it.
    if (AreRoundAlike(*old.surface, *target.surface) && LooksAllWays(face, old)) {
      // The normals of both surfaces look away from their middle, so the same sense keeps the
      // material on its side.
      return {target.surface, old.forward, {}};
    }
    const auto normalAt = [&](const Target& t) {
      // Both surfaces are compared at their places nearest to the old middle, by the outward
      // normal and not by that of the surface.
      const Vec3 normal = t.surface->Normal(t.surface->Nearest(middle));
      return t.forward ? normal : -normal;
    };
    if (Dot(normalAt(target), normalAt(old)) < 0) target.forward = !target.forward;
    return target;
  }

  Pivot PivotOf(int face, const Target& old, int reference) {
    // The reference may be an edge, which gives its own curve, or a face, whose target surface is
    // cut with the old surface of this one.
    if (const Edge* edge = model_.Find<Edge>(reference)) {
      const CurvePtr curve = CurveOf(model_, *edge);
      Require(curve != nullptr, KYM::Error::CannotRebuild);
      return {curve, {edge->t0, edge->t1}};
    }
    const auto [middle, reach] = ExtentOf(model_, face);
    Pivot best;
    double least = kEndless;
    // The search first stays within five times the face's reach. Only if no curve comes that near
    // does the second round look everywhere.
    const double near = 5 * reach;
    for (const Box& room : {Box::Around(middle, near), kEverywhere}) {
      if (least <= near) break;
      // The reference counts as it will be after its own change, so a taper about a face that is
      // offset turns about the new place of that face.
      for (const MeetingPiece& piece : IntersectSurfaces(old.surface, TargetOf(reference).surface, room).pieces) {
        if (!piece.curve) continue;
        const double distance = Distance(middle, piece.curve->Point(piece.curve->Nearest(middle)));
        if (distance < least - kLinear) least = distance, best = {piece.curve, piece.interval};
      }
    }
    Require(best.curve != nullptr, KYM::Error::CannotRebuild, "a face does not meet that about which it is to taper",
            {face, reference});
    return best;
  }

  // A face leans as a whole, and its open edges go straight across from where they were. About a level pivot all
  // methods come to the same.
  bool IsOffered(const KYM_FACE_change_s& change, int face, const Pivot& pivot, const Vec3& pull) const {
    const auto options = OptionsOf<KYM_FACE_change_taper_o_s>(change);
    if (options.taperEdgeCount || options.normalEdgeCount || options.partingEdgeCount) return false;
    const bool isSolid = model_.Get<Body>(model_.Get<Face>(face).body).type == BX::BodyType::Solid;
    if (!isSolid && options.laminar != KYM::TaperLaminar::First) return false;
    const auto isLevel = [&](double share) {
      return std::abs(Dot(pivot.curve->Tangent(pivot.within.At(share)), pull)) < kSmooth;
    };
    // Any other method is accepted only if the pivot runs square to the pull at its start, at 0.3
    // of its length of parameter and at its end.
    return options.method == KYM::TaperMethod::Curve || std::ranges::all_of(std::array{0.0, 0.3, 1.0}, isLevel);
  }

  // The face turns about its pivot until it leans by the angle against the direction: with a positive one it looks
  // towards the direction.
  Target Taper(int face, const Target& old, const KYM_FACE_change_s& change) {
    const KYM_taper_s& taper = change.taper;
    Require(taper.referenceCount > 0 && taper.references, KYM::Error::CannotRebuild, "a taper has no reference",
            {face});
    Require(std::abs(taper.angle) < kPi / 2, KYM::Error::CannotRebuild, kTooSteep, {face});
    const Vec3 pull = Unit(FromBX(taper.direction));
    const Pivot pivot = PivotOf(face, old, taper.references[0]);
    Require(IsOffered(change, face, pivot, pull), KYM::Error::CannotRebuild, "such a taper is not offered", {face});
    const Surface& surface = *old.surface;
    // The new outward normal at a point of the pivot.
    const auto leaning = [&](double t) {
      const Vec3 p = pivot.curve->Point(t), along = pivot.curve->Tangent(t);
      const Vec3 normal = OutwardAt(old, p);
      // The new normal has to be square to the pivot, so only this part of the pull can help it to
      // lean.
      const Vec3 up = Across(pull, along);
      // Keeps the sine below less than one, so that the root is real. The steeper the pivot runs
      // along the pull, the shorter this part gets and the less the face can lean.
      Require(Length(up) > std::abs(std::sin(taper.angle)) + kAngular, KYM::Error::CannotRebuild, kTooSteep);
      const Vec3 side = Cross(along, Unit(up));
      // Square to the direction it could lean to either side.
      Require(std::abs(Dot(side, normal)) > 1e-9, KYM::Error::CannotRebuild, "a face could lean to either side");
      // Makes the normal's product with the pull the sine of the angle. For 30 degrees and a
      // length of 0.8 it is 0.5 / 0.8 = 0.625, and 0.625 * 0.8 gives 0.5 again.
      const double sine = std::sin(taper.angle) / Length(up);
      // Of the two normals with that lean, the one on the side of the old outward normal is taken.
      return sine * Unit(up) + std::sqrt(1 - sine * sine) * (Dot(side, normal) < 0 ? -side : side);
    };
    const double middle = pivot.within.Middle();
    const Vec3 p = pivot.curve->Point(middle), normal = leaning(middle);
    if (As<Plane>(surface)) {
      const SurfacePtr plane = MakePlane({p, normal});
      Require(plane && LiesOn(*pivot.curve, pivot.within, *plane), KYM::Error::CannotRebuild,
              "a plane cannot taper about an edge that bends", {face});
      // The plane was made from the outward normal, so the face is forward on it.
      return {plane, true, {}};
    }
    const auto* circle = As<Circle>(pivot.curve);
    if (circle && Parallel(circle->frame.z, pull)) {
      const Vec3 out = Unit(p - circle->frame.origin);
      const bool isOutward = Dot(normal, out) > 0;
      // Seen from the axis, the surface's own normal falls where the cone grows.
      const double fall = (isOutward ? 1 : -1) * Dot(normal, pull);
      // The cone has to widen along its frame. An outward normal with a fall of 0.5 leans towards
      // the pull, so the cone narrows that way: its frame runs against the pull, with a half angle
      // of 30 degrees.
      const Frame frame(circle->frame.origin, fall > 0 ? -pull : pull);
      // Without a noticeable angle there is no tip, and the surface is a cylinder.
      const bool isUpright = std::abs(fall) < kAngular;
      return {
          isUpright ? MakeCylinder(frame, circle->radius) : MakeCone(frame, circle->radius, std::abs(std::asin(fall))),
          isOutward,
          {}};
    }
    // No two rim samples lie farther apart than this, so strips of that length to both sides of
    // the pivot have room for the face.
    const double reach = 2 * ExtentOf(model_, face).reach;
    const Range range = pivot.curve->Parameters();
    const bool isClosed = range.periodic && pivot.within.Length() > range.Length() - kAngular;
    std::vector<double> bends = pivot.curve->Breaks(2);
    // On a closed pivot the speed may also jump where its end meets its start.
    if (isClosed) bends.push_back(range.low);
    // Where the face is steepest: along those lines it leans alike all the way.
    const auto line = [&](double t) { return Unit(Across(pull, leaning(t))); };
    const double h = 1e-6 * pivot.within.Length();
    // Until the lines meet, as in the tip of a cone: there the face would turn its other side out.
    const auto room = [&](double way) {
      for (const double t : pivot.curve->Steps(pivot.within)) {
        Vec3 d[2];
        pivot.curve->Evaluate(t, 1, d);
        const Vec3 up = line(t), across = Cross(up, leaning(t)), growth = (line(t + h) - line(t - h)) / (2 * h);
        // Width is how fast the pivot moves across the lines, and left is the same at the far end
        // of the strip. If the sign changes, neighbouring lines have crossed on the way.
        const double width = Dot(d[1], across), left = width + way * Dot(growth, across);
        // Width falls linearly along the line, which gives the place of the crossing; 0.99 stops
        // short of it. With way 10, width 1 and left -1 they cross at 5, and way becomes 4.95. It
        // keeps its sign, and later steps can only shorten it further.
        if (left * width <= 0) way *= 0.99 * width / (width - left);
      }
      return way;
    };
    const auto rail = [&](double way) {
      const auto place = [&](double t) { return pivot.curve->Point(t) + way * line(t); };
      // Where the pivot changes its curvature the way changes its speed: there it is asked on one side alone.
      const auto speedAt = [&](double t) -> Vec3 {
        // The difference is wrapped by the period, so a bend at the start is also noticed from the
        // end of a closed pivot.
        for (const double bend : bends)
          if (const double past = range.WrapNear(t - bend, 0); std::abs(past) < h) {
            // Steps away from the bend, so that no sample comes from its other side.
            const double step = past < 0 ? -h : h;
            // A one-sided difference that is exact for parabolas: for t * t at 1 with a step of 1
            // it is (16 - 3 - 9) / 2 = 2.
            return (4 * place(t + step) - 3 * place(t) - place(t + 2 * step)) / (2 * step);
          }
        return (place(t + h) - place(t - h)) / (2 * h);
      };
      return FitHermite([&](double t, Vec3 d[2]) { d[0] = place(t), d[1] = speedAt(t); },
                        pivot.curve->Steps(pivot.within), kLinear, isClosed);
    };
    // Negative and positive ways give the two sides of the pivot, each shortened on its own.
    const CurvePtr low = rail(room(-reach)), high = rail(room(reach));
    Require(low && high, KYM::Error::CannotRebuild, kTooSteep, {face});
    // Both rails share the parameters of the pivot, so points of equal parameter are joined along
    // the leaning lines.
    const SurfacePtr ruled = MakeRuled(*low, pivot.within, *high, pivot.within);
    Require(ruled != nullptr, KYM::Error::CannotRebuild, kTooSteep, {face});
    // A ruled surface's normal follows from how its rails run, so the sense is found by comparing
    // it with the wanted normal at the middle of the pivot.
    return {ruled, Dot(ruled->Normal(ruled->Nearest(p)), normal) > 0, {}};
  }

  const Model& model_ = TheModel();
  const Wishes& changes_;
  // Finished targets only; a face without a change never gets in.
  std::map<int, Target> targets_;
  // Faces whose work has begun. They are not taken out again, since a finished one is found among
  // the targets first.
  std::set<int> open_;
};

}  // namespace

void AlignNewPlanes(Net& net) {
  for (Net::Face& face : net.faces) {
    // A face of the net with tag 0 is new; faces that exist already keep the way their plane runs.
    const auto* const plane = As<Plane>(face.surface);
    if (face.tag == 0 && plane && !face.forward) face.surface = TurnedAround(*plane), face.forward = true;
  }
}

std::vector<int> FacesOfSheet(int sheet) {
  const Model& model = TheModel();
  // The tag may name a shell or a body. For a shell, the faces of its body are gathered and those
  // that do not belong to it are dropped.
  const Shell* const shell = model.Find<Shell>(sheet);
  std::vector<int> faces = TagsOf(model, kFaces, model.Get<Body>(shell ? shell->body : sheet));
  if (shell) std::erase_if(faces, [&](int face) { return !std::ranges::count(model.Get<Face>(face).shells, sheet); });
  return faces;
}

Target AsItIs(int face) {
  const Model& model = TheModel();
  const Face& record = model.Get<Face>(face);
  Require(record.surface != 0, KYM::Error::CannotRebuild);
  return {SurfaceOf(model, record), record.forward, {}};
}

std::map<int, Target> MakeTargets(const Wishes& wishes) { return Maker(wishes).Make(); }

}  // namespace toolkit

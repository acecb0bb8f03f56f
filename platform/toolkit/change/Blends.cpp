/*
 * Finds the blends that a rolling ball left beside given faces, and rolls them anew once the faces
 * beneath have changed. Both rest on BallAt, which reads the ball's radius, centre and direction
 * from a surface. Roll goes through the wishes. RollOver first does the wished blends beneath a
 * face, then RollEdge or RollCorner makes the surface and Give stores it. The old shape is read
 * from before_ and the new surfaces from net_, so a face beneath must be finished before what
 * rests on it. Whatever does not work out ends in BlendDoesNotFit.
 */
#include "toolkit/change/Blends.h"

#include <set>

#include "kernel/geometry/Intersect.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kSmooth = 1e-6;  // sine of the angle between normals that still join smoothly

Interval IntervalOf(const Net::Edge& edge) { return {edge.t0, edge.t1}; }

}  // namespace

// The ball that touches the surface at p from the side away from its normal. A radius of 0 means
// that no ball made the surface, and callers test for that. A sphere has no direction to roll
// along, which is how RollOver tells a corner from an edge.
Ball BallAt(const Surface& surface, const Vec3& p) {
  const Uv at = surface.Nearest(p);
  const Vec3 normal = surface.Normal(at);
  const auto ball = [&](double radius, const Vec3& along) { return Ball{radius, p - radius * normal, Unit(along)}; };
  if (const auto* s = As<Cylinder>(surface)) return ball(s->radius, s->frame.z);
  if (const auto* s = As<Sphere>(surface)) return ball(s->radius, {});
  if (const auto* s = As<Torus>(surface)) return ball(s->minor, Cross(s->frame.z, p - s->frame.origin));
  if (const auto* s = As<BlendSurface>(surface)) return ball(std::abs(s->radii[0]), s->spine->Tangent(at.v));
  if (As<Plane>(surface) || As<Cone>(surface)) return {};
  // Any other surface that a ball left bends with the ball's radius across its way.
  const Curvature bend = surface.CurvatureAt(at);
  const bool isFirst = std::abs(bend.k1) >= std::abs(bend.k2);
  // The stronger bend is the one across the way: with k = 0.5 the radius is 2 and the centre lies
  // 2 along the bend's normal, or on its other side if k is negative. The ball rolls along the
  // direction of the weaker bend.
  const double k = isFirst ? bend.k1 : bend.k2;
  if (std::abs(k) < kLinear) return {};
  return {1 / std::abs(k), p + bend.normal / k, isFirst ? bend.second : bend.first};
}

// Works in two passes. The first takes the neighbours that join an asked face along a rail; the
// second reads the candidates' own surroundings too, since a blend shows only by its rails on both
// sides.
std::vector<int> BlendsOn(std::span<const int> faces) {
  Net net = ReadNet(faces);
  const int asked = static_cast<int>(faces.size());
  const auto normalAt = [&](int face, const Vec3& p) {
    const Net::Face& f = net.faces[face];
    return (f.forward ? 1 : -1) * f.surface->Normal(f.surface->Nearest(p));
  };
  // Where a face joins another one smoothly along the way that a ball rolled on it: the normal there.
  const auto railOf = [&](const Around& around, int edge, int face) -> std::optional<Vec3> {
    const int other = around.sides[edge].Other(face);
    if (other < 0 || other == face) return std::nullopt;
    const Net::Edge& e = net.edges[edge];
    const double middle = IntervalOf(e).Middle();
    const Vec3 p = e.curve->Point(middle), a = normalAt(face, p), b = normalAt(other, p);
    // A small sine alone would also accept normals that point opposite ways, where the faces fold
    // back on each other.
    if (Length(Cross(a, b)) > kSmooth || Dot(a, b) < 0) return std::nullopt;
    const Ball ball = BallAt(*net.faces[face].surface, p), beneath = BallAt(*net.faces[other].surface, p);
    // The ball must have rolled on something flatter than itself. A ball of radius 2 may rest on a
    // bend of 5, but not on one of 2 or 1, where the other face would be the blend.
    if (ball.radius == 0 || (beneath.radius > 0 && beneath.radius <= ball.radius)) return std::nullopt;
    // An edge more than about 45 degrees off the rolling direction is an end of the blend and not
    // a rail; the cosine 0.7 divides them. A sphere has no direction, so all its smooth edges
    // pass.
    const bool isAcross = Length(ball.along) > 0 && std::abs(Dot(e.curve->Tangent(middle), ball.along)) < 0.7;
    return isAcross ? std::nullopt : std::optional(a);
  };

  std::set<int> candidates;
  const Around around(net);
  for (int face = 0; face < asked; ++face)
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int other = around.sides[fin.edge].Other(face);
        // Indices from asked on are neighbours that were not asked for. The set keeps a face that
        // is met along several edges from being listed twice.
        if (other >= asked && railOf(around, fin.edge, other)) candidates.insert(other);
      }
  std::vector<int> tags;
  for (const int face : candidates) tags.push_back(net.faces[face].tag);
  ExtendNet(net, tags);
  // The net has grown, so the sides are gathered afresh; railOf sees the new faces because it
  // holds the net by reference.
  const Around more(net);
  std::vector<int> blends;
  for (const int face : candidates) {
    std::vector<Vec3> turns;
    for (const Net::Loop& loop : net.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        if (const auto normal = railOf(more, fin.edge, face)) turns.push_back(*normal);
    // What turns by half is an end of its own, not a blend.
    if (turns.size() > 1 && Dot(turns.front(), turns.back()) > -1 + kSmooth) blends.push_back(net.faces[face].tag);
  }
  return blends;
}

void Blends::Roll() {
  // The order of the wishes does not matter: RollOver goes down to what lies beneath, and returns
  // at once for a face that is done.
  for (const auto& [face, wish] : wishes_) RollOver(face);
}

Vec3 Blends::NormalOf(int face, const Vec3& p) const {
  const Net::Face& f = before_.faces[face];
  const Vec3 normal = f.surface->Normal(f.surface->Nearest(p));
  return f.forward ? normal : -normal;
}

bool Blends::IsSmooth(int edge) const {
  const auto [left, right] = around_.sides[edge];
  if (left < 0 || right < 0) return false;
  // Only the middle of the edge is tested, and it stands for the whole length.
  const Vec3 p = before_.edges[edge].curve->Point(IntervalOf(before_.edges[edge]).Middle());
  const Vec3 a = NormalOf(left, p), b = NormalOf(right, p);
  return Length(Cross(a, b)) < kSmooth && Dot(a, b) > 0;
}

// The faces beside the edges that run the length of the blend; of a corner all that it joins smoothly. A chamfer rests
// on the faces beside its two longest edges.
std::vector<Blends::Under> Blends::UndersOf(int face) const {
  std::vector<Under> unders;
  const bool isRound = wishes_.at(face).form != KYM::CrossSection::Chamfer;
  std::vector<std::pair<double, Under>> found;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = around_.sides[fin.edge].Other(face);
      const Net::Edge& edge = before_.edges[fin.edge];
      // A chamfer meets its neighbours at an angle, so only round blends are held to smooth edges.
      if (other < 0 || other == face || (isRound && !IsSmooth(fin.edge))) continue;
      const double middle = IntervalOf(edge).Middle();
      const Vec3 p = edge.curve->Point(middle);
      const Vec3 along = BallAt(*before_.faces[face].surface, p).along;
      if (isRound && Length(along) > 0 && std::abs(Dot(edge.curve->Tangent(middle), along)) < 0.7) continue;
      found.push_back({edge.curve->ArcLength(IntervalOf(edge)), {other, p}});
    }
  // The longest edges come first, because a chamfer takes only the first two faces and a surface
  // that is met twice keeps the contact on its longer edge.
  std::stable_sort(found.begin(), found.end(),
                   [](const auto& a, const auto& b) { return a.first > b.first + kLinear; });
  for (const auto& [length, under] : found) {
    const SurfacePtr& surface = before_.faces[under.face].surface;
    const bool isKnown = std::any_of(unders.begin(), unders.end(), [&](const Under& known) {
      // Faces that lie on one surface are halves of the same support and count once.
      return Coincident(*before_.faces[known.face].surface, *surface) != Facing::No;
    });
    if (!isKnown && (isRound || unders.size() < 2)) unders.push_back(under);
  }
  return unders;
}

// What lies beneath comes first.
void Blends::RollOver(int face) {
  if (state_[face] == 2) return;
  Require(state_[face] == 0, KYM::Error::BlendDoesNotFit);  // blends that rest on each other
  // Under way. Meeting this state again on the way down means a circle, while 2 marks a face that
  // is finished.
  state_[face] = 1;
  const std::vector<Under> unders = UndersOf(face);
  for (const Under& under : unders)
    if (wishes_.contains(under.face)) RollOver(under.face);

  const KYM_FACE_change_blend_o_s& wish = wishes_.at(face);
  if (wish.form == KYM::CrossSection::Chamfer) {
    CutEdge(face, unders);
  } else {
    const Vec3 p = unders.empty() ? Vec3{} : unders[0].contact;
    // Nothing beneath gives a ball of radius 0, which the next line refuses.
    const Ball ball = unders.empty() ? Ball{} : BallAt(*before_.faces[face].surface, p);
    Require(ball.radius > 0, KYM::Error::BlendDoesNotFit);
    // A wish without a positive radius keeps the one that the blend had.
    const double radius = wish.radius > 0 ? wish.radius : ball.radius;
    if (Length(ball.along) == 0) {
      RollCorner(face, radius);
    } else {
      Require(unders.size() == 2, KYM::Error::BlendDoesNotFit);
      RollEdge(face, unders, radius);
    }
  }
  state_[face] = 2;
}

// The sign that a distance from the face's old surface has over its new one, for the same side of the material.
double Blends::SideOf(int under, double height) const {
  const bool isTurned = before_.faces[under].forward != net_.faces[under].forward;
  // With an unturned face, a height of 3 gives 1 and one of -3 gives -1; if the face has been
  // turned since, the two swap.
  return (height > 0) == isTurned ? -1 : 1;
}

// The old centre tells on which side of each face the ball lies, and hence the signs of the radii.
// Carried along by the motions of both faces, it also tells MakeBlend which of the possible blends
// is meant.
void Blends::RollEdge(int face, const std::vector<Under>& unders, double radius) {
  const Ball ball = BallAt(*before_.faces[face].surface, unders[0].contact);
  double radii[2];
  Vec3 near = ball.centre;
  // The blend is needed only near the old face, but must reach past its new ends. So the box takes
  // in the ball, the old edges and the moved centre, and is then grown by its own diagonal.
  Box room = Box::Around(ball.centre, 4 * (ball.radius + radius));
  for (int i = 0; i < 2; ++i) {
    const int under = unders[i].face;
    radii[i] = radius * SideOf(under, before_.faces[under].surface->Height(ball.centre));
    if (motions_[under]) near = motions_[under]->Point(near);
  }
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      room.Add(edge.curve->Bounds(IntervalOf(edge)));
    }
  room.Add(near);
  const SurfacePtr surface = MakeBlend(net_.faces[unders[0].face].surface, net_.faces[unders[1].face].surface, radii[0],
                                       radii[1], near, room.Grown(room.Diagonal()));
  Give(face, surface, {unders[0].face, unders[1].face});
}

// Where three blends meet, the ball rests on all that is beneath them.
void Blends::RollCorner(int face, double radius) {
  const auto* sphere = As<Sphere>(before_.faces[face].surface);
  Require(sphere != nullptr, KYM::Error::BlendDoesNotFit);
  std::vector<int> bases;
  const auto add = [&](int base) {
    for (const int known : bases)
      if (Coincident(*before_.faces[known].surface, *before_.faces[base].surface) != Facing::No) return;
    bases.push_back(base);
  };
  // A blend beneath is replaced by the faces that it rests on itself. At a block's corner with
  // three fillets each gives two walls, and these six come down to three bases.
  for (const Under& under : UndersOf(face)) {
    if (!wishes_.contains(under.face)) {
      add(under.face);
      continue;
    }
    for (const Under& base : UndersOf(under.face))
      if (base.face != face) add(base.face);
  }
  Require(bases.size() >= 3, KYM::Error::BlendDoesNotFit);
  SurfacePtr over[3];
  Vec3 near = sphere->frame.origin;
  for (int i = 0; i < 3; ++i) {
    const int base = bases[i];
    // A ball that touches a face has its centre at the radius from it, so the centre is where
    // three offset surfaces meet, next to the old centre after its move.
    over[i] = MakeOffset(net_.faces[base].surface,
                         radius * SideOf(base, before_.faces[base].surface->Height(sphere->frame.origin)));
    Require(over[i] != nullptr, KYM::Error::BlendDoesNotFit);
    if (motions_[base]) near = motions_[base]->Point(near);
  }
  const auto centre = TriplePoint(*over[0], *over[1], *over[2], near);
  Require(centre.has_value(), KYM::Error::BlendDoesNotFit);
  Give(face, MakeSphere(sphere->frame.MovedTo(*centre), radius), bases);
}

void Blends::Give(int face, const SurfacePtr& surface, const std::vector<int>& unders) {
  Require(surface != nullptr, KYM::Error::BlendDoesNotFit);
  Net::Face& target = net_.faces[face];
  const SurfacePtr old = before_.faces[face].surface;
  // The blend came out as it was, so the face keeps its surface and gets no motion.
  if (Coincident(*old, *surface) == Facing::Same) return;
  for (const int under : unders) {
    if (!motions_[under]) continue;
    // If the motion of a face beneath takes the old surface exactly to the new one, the blend has
    // just gone along. Its motion is noted too, so that blends resting on this one start from the
    // right place.
    const SurfacePtr moved = old->Transformed(*motions_[under]);
    if (Coincident(*moved, *surface) != Facing::Same) continue;
    target.surface = moved;
    motions_[face] = motions_[under];
    return;
  }
  target.surface = surface;
}

// The edges of a chamfer keep their distances from the faces across.
void Blends::CutEdge(int, const std::vector<Under>&) { Refuse(KYM::Error::BlendDoesNotFit); }

}  // namespace toolkit

#include "toolkit/edit/LostWalls.h"

#include <cmath>

#include "kernel/topology/Walk.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// How a round face runs on past a cut: the way on, and how its normal turns with that.
struct Cut {
  Vec3 place, out, onwards;
  const Cylinder& round;

  double Side() const { return Dot(out, place - round.frame.origin) > 0 ? 1 : -1; }
  // How far the face would turn until it runs smoothly into a plane. Endless where it never does, or only past a
  // quarter.
  double TurnInto(const Target& wall) const {
    const auto* plane = As<Plane>(wall.surface);
    if (!plane) return kEndless;
    const Vec3 normal = (wall.forward ? 1 : -1) * plane->Normal({});
    const double off = Dot(round.frame.origin - plane->frame.origin, normal) + Side() * round.radius;
    const double along = Dot(normal, out), across = Side() * Dot(normal, onwards);
    if (std::abs(Dot(normal, round.frame.z)) > kSmooth || std::abs(off) > kLinear) return kEndless;
    return along > -kSmooth && across > -kSmooth ? std::atan2(across, along) : kEndless;
  }
};

Vec3 WayOutOf(int face, const Rail& rail) {
  const Arc arc = ArcRound(face, rail.edge);
  return Cross(arc.Tangent(arc.within.Middle()), OutwardAt(face, rail.point));
}

std::optional<Target> WallBeyond(const Cut& cut, const Rail& rail) {
  const Model& model = TheModel();
  std::optional<Target> nearest;
  for (const int face : Items(model, kFaces, model.Get<Body>(model.Get<Face>(rail.face).body))) {
    const Target wall = AsItIs(face);
    if (cut.TurnInto(wall) < (nearest ? cut.TurnInto(*nearest) : kEndless)) nearest = wall;
  }
  const bool isSquare = Parallel(OutwardAt(rail.face, cut.place), cut.onwards);
  return nearest || !isSquare ? nearest : std::optional(Target{MakePlane(Frame(cut.place, cut.out)), true, {}});
}

}  // namespace

std::optional<Target> FindLostWall(int face) {
  const Target own = AsItIs(face);
  const auto* round = As<Cylinder>(own.surface);
  if (!round) return std::nullopt;
  std::optional<Target> wall;
  bool isFillet = false;  // it still rests on something
  for (const Rail& rail : RailsOf(face)) {
    if (rail.face == 0) continue;
    if (AreSmoothAt(rail.point, own, AsItIs(rail.face))) {
      isFillet = true;
      continue;
    }
    const std::optional<Target> beyond =
        WallBeyond({rail.point, OutwardAt(face, rail.point), WayOutOf(face, rail), *round}, rail);
    if (!beyond || (wall && Coincident(*beyond->surface, *wall->surface) == Facing::No)) return std::nullopt;
    wall = beyond;
  }
  return isFillet ? wall : std::nullopt;
}

}  // namespace toolkit

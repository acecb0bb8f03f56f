/*
 * Finds fillets whose end lines have run over the rims of the faces beneath them, and leads from a
 * place to a surface along the sides of such a toe. FindToes takes the recipes of blends near the
 * change, keeps filled ones for which HasRunOver holds on some face beneath, and widens their
 * boxes with AddCorners. It leaves the sides of a toe empty; until they are filled in, FootOf goes
 * straight along the normal.
 */
#include "toolkit/change/building/tangle/Toes.h"

#include <algorithm>
#include <map>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where a way from a place near a surface meets that.
Vec3 MeetAlong(const Surface& surface, Vec3 p, const Vec3& way) {
  // Newton steps: at height 6 over a plane with slope 0.5 it goes back 12 along the way and is
  // there at once. The way needs no unit length, as the slope shrinks with it. If it runs nearly
  // along the surface, the place reached so far is returned.
  for (int i = 0; i < 10; ++i) {
    Vec3 normal;
    const double height = surface.Height(p, &normal), slope = Dot(way, normal);
    if (std::abs(height) < kLinear / 1000 || std::abs(slope) < kSmooth) break;
    p = p - height / slope * way;
  }
  return p;
}

// Where a fillet ends, the corner that it fills may lie farther back than it reaches itself.
void AddCorners(const Net& net, const std::vector<Around::Sides>& sides, Toe& toe) {
  if (toe.unders.size() != 2) return;
  const Surface &a = *net.faces[toe.unders[0]].surface, &b = *net.faces[toe.unders[1]].surface;
  for (const Net::Loop& loop : net.faces[toe.face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int end = sides[fin.edge].Other(toe.face);
      if (end < 0 || std::ranges::count(toe.unders, end)) continue;
      const auto corner = TriplePoint(a, b, *net.faces[end].surface, ArcOf(net, fin).Start());
      if (corner) toe.box.Add(*corner);
    }
}

// Whether the line in which a fillet ends on a face has come to cross the rims of that, or to lie beyond them.
bool HasRunOver(const Net& net, const Depths& depths, int fillet, int under) {
  const auto isOfFillet = [&](const Net::Fin& fin) {
    return std::ranges::any_of(net.faces[fillet].loops, [&](const Net::Loop& loop) {
      return std::ranges::count(loop.fins, fin.edge, &Net::Fin::edge) > 0;
    });
  };
  std::vector<Arc> own, rims;
  for (const Net::Loop& loop : net.faces[under].loops)
    for (const Net::Fin& fin : loop.fins) (isOfFillet(fin) ? own : rims).push_back(ArcOf(net, fin));
  return std::ranges::any_of(own, [&](const Arc& arc) {
    const double t = arc.within.At(kAmid);
    const Vec3 p = arc.curve->Point(t), inwards = Cross(depths.NormalOf(under, p), arc.Tangent(t));
    // Neighbours in the loop meet the line at its ends anyway, so only hits between these count.
    const auto isAtEnd = [&](const Vec3& hit) { return SamePoint(hit, arc.Start()) || SamePoint(hit, arc.End()); };
    return depths.CoverAt(under, p - kBeside * inwards) < 0 || std::ranges::any_of(rims, [&](const Arc& rim) {
             return std::ranges::any_of(IntersectCurves(*arc.curve, arc.within, *rim.curve, rim.within),
                                        [&](const CurvesHit& hit) { return !isAtEnd(hit.point); });
           });
  });
}

}  // namespace

Vec3 Toe::FootOf(const Vec3& p, const Surface& surface) const {
  constexpr double kLeastSlope = 0.1;
  std::vector<std::pair<double, const Surface*>> nearest;
  for (const SurfacePtr& side : sides) nearest.push_back({std::abs(side->Height(p)), side.get()});
  std::ranges::stable_sort(nearest, {}, &std::pair<double, const Surface*>::first);
  const Vec3 normal = surface.Normal(surface.Nearest(p));
  Vec3 way = normal, foot = MeetAlong(surface, p, way);
  std::vector<Vec3> held;
  for (const auto& [distance, side] : nearest) {
    if ((SideOf(*side, p) > 0) == (SideOf(*side, foot) > 0)) continue;
    Vec3 across = side->Normal(side->Nearest(p));
    // Without its share in the sides already held, the new direction cannot turn the way off
    // those.
    for (const Vec3& known : held) across = across - Dot(across, known) * known;
    if (Length(across) < kSmooth) continue;
    const Vec3 along = way - Dot(way, Unit(across)) * Unit(across);
    // Too flat a way would end far off, so such a side is passed over. With normal (0, 0, 1) and a
    // side whose normal is (0.6, 0, 0.8) the way becomes (-0.48, 0, 0.36): its slope 0.36 will do,
    // and from height 9 the foot lies 12 aside.
    if (Dot(along, normal) < kLeastSlope) continue;
    way = along, foot = MeetAlong(surface, p, way);
    held.push_back(Unit(across));
  }
  return foot;
}

std::vector<Toe> FindToes(const Net& net, const Depths& depths, const Box& way) {
  std::vector<Toe> toes;
  Net numbered = net;  // faces that are new have no tags yet
  std::vector<int> faces;
  std::map<int, int> places;  // by tag
  const std::vector<Around::Sides> sides = SidesOf(net);
  for (int i = 0; i < static_cast<int>(net.faces.size()); ++i) {
    int& tag = numbered.faces[i].tag;
    // Each needs a tag of its own to be found again by: face 3 gets -4.
    if (tag == 0) tag = -1 - i;
    places[tag] = i;
    if (depths.BoxOfFace(i).Grown(kSame).Meets(way)) faces.push_back(i);
  }
  for (const BlendRecipe& recipe : RecipesOf(numbered, faces)) {
    if (!recipe.isFilled || recipe.unders.empty()) continue;
    Toe toe{places.at(recipe.tag)};
    // This sets the box anew, so it must come before AddCorners adds to it.
    toe.box = depths.BoxOfFace(toe.face).Grown(kSame);
    for (const int under : recipe.unders) toe.unders.push_back(places.at(under));
    if (std::ranges::none_of(toe.unders, [&](int under) { return HasRunOver(net, depths, toe.face, under); })) continue;
    AddCorners(net, sides, toe);
    toes.push_back(toe);
  }
  return toes;
}

}  // namespace toolkit

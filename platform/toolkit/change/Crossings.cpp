#include "toolkit/change/Crossings.h"

#include "kernel/model/Call.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether an edge stands between two bores or two bars, one of which has changed.
bool IsCrossing(const Shape& shape, int edge) {
  const auto [left, right] = shape.Sides()[edge];
  if (left < 0 || right < 0 || (!shape.IsChanged(left) && !shape.IsChanged(right))) return false;
  const Net::Face &a = shape.before.faces[left], &b = shape.before.faces[right];
  const auto *first = As<Cylinder>(a.surface), *second = As<Cylinder>(b.surface);
  return first && second && a.forward == b.forward && !Parallel(first->frame.z, second->frame.z);
}

Vec3 MiddleOf(const std::vector<Arc>& loop) {
  Vec3 sum;
  for (const Arc& arc : loop)
    for (const double share : {0.0, 0.25, 0.5, 0.75}) sum += arc.curve->Point(arc.within.At(share));
  return sum / (4.0 * static_cast<double>(loop.size()));
}

void AddRing(const Vec3& middle, int below, int above, Net& net) {
  const auto& wall = *As<Cylinder>(net.faces[below].surface);
  const Vec3 &axis = wall.frame.z, &origin = wall.frame.origin;
  const CurvePtr ring = MakeCircle(wall.frame.MovedTo(origin + Dot(middle - origin, axis) * axis), wall.radius);
  const int edge = static_cast<int>(net.edges.size());
  net.edges.push_back({.curve = ring, .t0 = 0, .t1 = kTurn});
  const bool looksOut = net.faces[below].forward;
  net.faces[below].loops.push_back({.fins = {{edge, !looksOut}}});
  net.faces[above].loops.push_back({.fins = {{edge, looksOut}}});
}

}  // namespace

bool HasCrossings(const Shape& shape) {
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i)
    if (IsCrossing(shape, static_cast<int>(i))) return true;
  return false;
}

std::optional<std::vector<OpenEnd>> OpenCrossings(const Shape& shape, Net& net) {
  std::vector<OpenEnd> ends;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (!As<Cylinder>(net.faces[i].surface)) continue;
    const Patch patch = PatchOf(shape.before, face);
    std::vector<Net::Loop> left;
    for (std::size_t k = 0; k < patch.loops.size(); ++k) {
      const Net::Loop& loop = net.faces[i].loops[k];
      const auto isCrossing = [&](const Net::Fin& fin) { return IsCrossing(shape, fin.edge); };
      if (std::ranges::none_of(loop.fins, isCrossing)) {
        left.push_back(loop);
        continue;
      }
      if (!std::ranges::all_of(loop.fins, isCrossing)) return std::nullopt;
      if (SweepOf(patch, patch.loops[k]).Winds()) ends.push_back({face, MiddleOf(patch.loops[k])});
    }
    net.faces[i].loops = std::move(left);
  }
  return ends;
}

bool JoinAcross(const Shape& shape, std::vector<OpenEnd> ends, Net& net) {
  while (!ends.empty()) {
    const int first = ends.front().face;
    const auto rest =
        std::ranges::stable_partition(ends, [&](const OpenEnd& end) { return shape.IsOneSurface(first, end.face); });
    std::vector<OpenEnd> own(ends.begin(), rest.begin());
    ends.erase(ends.begin(), rest.begin());
    const Vec3& axis = As<Cylinder>(net.faces[first].surface)->frame.z;
    std::ranges::sort(own, {}, [&](const OpenEnd& end) { return Dot(end.middle, axis); });
    if (own.size() % 2 != 0) return false;
    for (std::size_t i = 0; i < own.size(); i += 2) {
      // What runs through it lies between: else two walls end there that only stand in line.
      const Vec3 middle = (own[i].middle + own[i + 1].middle) / 2;
      const bool isSolid = shape.before.faces[first].forward;
      if (own[i].face == own[i + 1].face || IsInMaterial(TheModel(), shape.before.body, middle) != isSolid)
        return false;
      AddRing(middle, own[i].face, own[i + 1].face, net);
    }
  }
  return true;
}

}  // namespace toolkit

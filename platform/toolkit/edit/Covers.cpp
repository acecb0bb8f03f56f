#include "toolkit/edit/Covers.h"

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

bool CoverRim(Net& net, const std::vector<Net::Fin>& rim, const SurfacePtr& surface) {
  for (const Net::Fin& fin : rim) {
    const Net::Edge& edge = net.edges[fin.edge];
    if (!LiesOn(*edge.curve, {edge.t0, edge.t1}, *surface)) return false;
  }
  net.faces.push_back({.surface = surface});
  Reloop(net, static_cast<int>(net.faces.size()) - 1, rim);
  return true;
}

bool CoverRim(Net& net, const std::vector<Net::Fin>& rim) {
  // The rim turns about the normal of its plane.
  Vec3 normal;
  const Net::Edge& first = net.edges[rim[0].edge];
  const Vec3 origin = first.curve->Point(first.t0);
  for (const Net::Fin& fin : rim) {
    const Net::Edge& edge = net.edges[fin.edge];
    Vec3 last = edge.curve->Point(edge.t0);
    for (int i = 1; i <= 8; ++i) {
      const Vec3 p = edge.curve->Point(IntervalOf(edge).At(i / 8.0));
      normal += (edge.forward == fin.forward ? 1 : -1) * Cross(last - origin, p - origin);
      last = p;
    }
  }
  const SurfacePtr plane = Length(normal) > kLinear ? MakePlane({origin, normal}) : nullptr;
  return plane && CoverRim(net, rim, plane);
}

}  // namespace toolkit

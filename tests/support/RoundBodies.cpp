/*
 * Rounds edges of finished bodies and builds two test bodies in this way. RoundEdges reads the
 * faces into a net, looks up the edge at each place, and hands all of them to a single Rounding
 * before the new net is committed. Edges are given by a point on them, so callers need no tags.
 */
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "kernel/bx.h"
#include "support/Kernel.h"
#include "toolkit/change/placing/Rounding.h"

using namespace kernel;

namespace {

std::vector<int> FacesOf(int body) {
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(body, &count, &faces);
  const std::vector<int> list(faces, faces + count);
  BX_MEMORY_free(faces);
  return list;
}

// Asks the kernel only about edges that are near enough: bodies may have thousands.
bool Holds(const Net::Edge& edge, const Vec3& p) {
  const Vec3 middle = edge.curve->Point((edge.t0 + edge.t1) / 2);
  // The way from end to end over the middle. A line of length 10 has reach 10, though its points
  // are at most 5 from the middle, so the filter is generous.
  const double reach = Distance(edge.curve->Point(edge.t0), middle) + Distance(middle, edge.curve->Point(edge.t1));
  if (Distance(p, middle) > reach) return false;
  const BX_VECTOR_s position = {{p.x, p.y, p.z}};
  int holder = 0;
  return BX_EDGE_contains_vector(edge.tag, &position, &holder) == 0 && holder == edge.tag;
}

}  // namespace

bool RoundEdges(int body, const std::vector<Vec3>& places, double radius) {
  const Net net = ReadNet(FacesOf(body));
  toolkit::Rounding rounding(net);
  for (const Vec3& p : places) {
    const auto edge = std::ranges::find_if(net.edges, [&](const Net::Edge& each) { return Holds(each, p); });
    if (edge == net.edges.end()) throw std::runtime_error("no edge to round");
    rounding.Add(static_cast<int>(edge - net.edges.begin()), radius);
  }
  Net round;
  return rounding.Run(round) && CommitNet(round);
}

int MakeRoundBlock(double radius) {
  const double x = 100, y = 60, z = 20;
  const int block = MakeBlock(x, y, z);
  std::vector<Vec3> places;
  // Each pair of a and b picks one edge along x, y and z, which makes all twelve.
  for (const double a : {0.0, 1.0})
    for (const double b : {0.0, 1.0})
      places.insert(places.end(), {{x / 2, a * y, b * z}, {a * x, y / 2, b * z}, {a * x, b * y, z / 2}});
  return RoundEdges(block, places, radius) ? block : 0;
}

RibbedPlate MakeRibbedPlate(int ribs) {
  // Rounding an upright edge with radius 3 moves the middle of the corner inwards by 3 * (1 -
  // 0.7071), about 0.88, in both x and y. The foot is looked for there.
  const double corner = 3, foot = 2, inwards = corner * (1 - std::sqrt(0.5));
  PlateShape shape{.x = 20.0 + 40 * ribs};
  std::vector<Vec3> corners, feet;
  for (int rib = 0; rib < ribs; ++rib) {
    const double x = 30 + 40 * rib;
    shape.bosses.push_back({x, 30, 10, 40, 15});
    for (const int a : {-1, 1}) {
      for (const int b : {-1, 1}) {
        corners.push_back({x + 5 * a, 30.0 + 20 * b, 27});
        feet.push_back({x + (5 - inwards) * a, 30 + (20 - inwards) * b, 20});
      }
      feet.push_back({x + 5 * a, 30, 20});
      feet.push_back({x, 30.0 + 20 * a, 20});
    }
  }
  RibbedPlate plate{MakePlate(shape)};
  // The corners must come first, as the arcs at the foot of the ribs exist only after them.
  if (!RoundEdges(plate.body, corners, corner) || !RoundEdges(plate.body, feet, foot)) return {};
  for (const int face : FacesOf(plate.body)) {
    int surface = 0, cls = 0;
    BX_FACE_ask_surf(face, &surface);
    BX_ENTITY_ask_class(surface, &cls);
    // The plate has only plane faces before rounding, so the others are fillets.
    if (cls != BX_CLASS_plane) plate.fillets.push_back(face);
  }
  return plate;
}

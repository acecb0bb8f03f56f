/*
 * Builds test bodies by describing them as a net of vertices, edges, faces and loops, which
 * CommitNet turns into a body in one go. The shape functions hand corners and rims to a
 * NetBuilder, which finds vertices and edges again by their rounded place, so faces that meet
 * share an edge without knowing of each other. Outer loops run counter-clockwise seen from outside
 * the material and holes clockwise, hence two neighbouring faces use their common edge in opposite
 * ways. Commit comes last and gives the body's tag, or throws if the net is refused.
 */
#include <stdexcept>

#include "kernel/bx.h"
#include "kernel/geometry/Transform.h"
#include "support/Kernel.h"
#include "support/Up.h"

using namespace kernel;

namespace {

using Corners = std::vector<Vec3>;

// Adds up the cross products of a fan of triangles from the first corner. Triangles outside the
// outline count negatively, so the normal is right for outlines with notches too, such as that of
// MakeGroovedBlock. It points to the side from which the corners run counter-clockwise. There must
// be three corners that are not in one line, and the first two must differ.
SurfacePtr PlaneThrough(std::span<const Vec3> corners) {
  Vec3 normal;
  const Vec3& origin = corners[0];  // exact also far from the world's
  for (std::size_t i = 2; i < corners.size(); ++i) normal += Cross(corners[i - 1] - origin, corners[i] - origin);
  return MakePlane(Frame(corners[0], Unit(normal), Unit(corners[1] - corners[0])));
}

// The corners of a level rectangle, counter-clockwise from above.
Corners Rectangle(double x0, double y0, double x1, double y1, double z) {
  return {{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}};
}
// The same outline the other way round, which turns the normal that PlaneThrough finds to the
// other side.
Corners Backwards(Corners corners) { return {corners.rbegin(), corners.rend()}; }
Corners Lifted(Corners corners, double by) {
  for (Vec3& p : corners) p.z += by;
  return corners;
}

// Upright walls between two outlines; from inside when the upper one is given first.
void AddWalls(NetBuilder& builder, const Corners& low, const Corners& high) {
  // The first side of a rectangle runs along x at y0, then up and back, which gives the normal -y,
  // away from the block. If `high` lies below `low`, as for a pocket, the normals point to the
  // middle instead.
  for (std::size_t i = 0; i < low.size(); ++i) {
    const std::size_t next = (i + 1) % low.size();
    builder.Polygon(Corners{low[i], low[next], high[next], high[i]});
  }
}

// A round wall between two rims; its normal points outwards, or to the axis.
void AddRoundWall(NetBuilder& builder, const Vec3& low, double height, double radius, bool outwards) {
  const Vec3 high = low + height * kUp;
  // Each rim is a loop of its own, as no edge joins them. The lower one runs counter-clockwise
  // from above on an outward wall and the upper one against it; the faces next to the wall must
  // use each rim the other way.
  builder.Face(MakeCylinder(Frame(low, kUp), radius), outwards,
               {{builder.Ring(low, radius, outwards)}, {builder.Ring(high, radius, !outwards)}});
}

// From the end of a round wall up, by as much inwards as upwards, or outwards where the wall is that of a hole.
void AddRoundChamfer(NetBuilder& builder, const Vec3& low, double radius, double size, bool outwards) {
  const Vec3 high = low + size * kUp;
  // The axis points to the wide end of the cone: down for a boss, which narrows upwards, and up
  // for a hole. At 45 degrees the radius changes by as much as the height, so radius 5 and size 1
  // end in a ring of 4 on a boss and of 6 at a hole.
  builder.Face(MakeCone(Frame(low, outwards ? -kUp : kUp), radius, kPi / 4), outwards,
               {{builder.Ring(low, radius, outwards)},
                {builder.Ring(high, outwards ? radius - size : radius + size, !outwards)}});
}

// A block whose edge of top and right gives way to what `cut` puts between the two points there.
template <class Cut>
int MakeCutBlock(double width, const Cut& cut) {
  const double x = 100, y = 60, z = 20;
  NetBuilder builder(BX::BodyType::Solid);
  const auto section = [&](double at) {
    return Corners{{0, at, 0}, {x, at, 0}, {x, at, z - width}, {x - width, at, z}, {0, at, z}};
  };
  const Corners front = section(0), back = section(y);
  // Side i runs from corner i to the next of the five: 4 is the left wall, 0 the bottom, 1 the
  // right wall and 3 the top. Side 2 and both ends are left to `cut`, which must add them, or the
  // solid is not closed.
  for (const int i : {4, 0, 1, 3}) {
    const int next = (i + 1) % 5;
    builder.Polygon(Corners{front[i], back[i], back[next], front[next]});
  }
  cut(builder, front, back);
  return builder.Commit();
}

}  // namespace

// Places that are the same to a hundredth of a thousandth.
NetBuilder::Place NetBuilder::PlaceOf(const Vec3& p) {
  // The shift moves the borders between cells away from round values. For 0.000005 the product is
  // 0.5, where noise in the last digit would decide between 0 and 1; with 0.237 added it rounds to
  // 1 either way.
  const auto rounded = [](double x) { return std::llround(x * 1e5 + 0.237); };
  return {rounded(p.x), rounded(p.y), rounded(p.z)};
}

int NetBuilder::VertexAt(const Vec3& p) {
  // The next free index is offered, but it is taken only if the place is new. Otherwise the first
  // vertex there is used and keeps its own point.
  const auto [at, isNew] = vertexAt_.try_emplace(PlaceOf(p), static_cast<int>(net.vertices.size()));
  if (isNew) net.vertices.push_back({.point = p});
  return at->second;
}

// The direction has length one, so the parameters are lengths from 0 to the distance. The two
// points must differ, or there is no direction.
Net::Fin NetBuilder::Straight(const Vec3& from, const Vec3& to) {
  return Along(MakeLine(from, Unit(to - from)), {0, Distance(from, to)});
}

Net::Fin NetBuilder::Ring(const Vec3& centre, double radius, bool forward) {
  return Along(MakeCircle(Frame(centre, kUp), radius), {0, kTurn}, forward);
}

Net::Fin NetBuilder::Along(CurvePtr curve, Interval within, bool forward) {
  const Range range = curve->Parameters();
  // A periodic curve used over its whole range is a ring. It has no vertices, which -1 tells the
  // net.
  const bool isRing = range.periodic && within.Length() >= range.Length() - kAngular;
  const Vec3 middle = curve->Point(within.Middle());
  const int start = isRing ? -1 : VertexAt(curve->Point(within.low));
  const int end = isRing ? -1 : VertexAt(curve->Point(within.high));
  // The middle is the key, not the ends: an arc and a line between the same vertices stay two
  // edges, while a side asked for from either end is found as one.
  const auto [at, isNew] = edgeAt_.try_emplace(PlaceOf(middle), static_cast<int>(net.edges.size()));
  if (isNew) {
    net.edges.push_back({.curve = curve, .t0 = within.low, .t1 = within.high, .start = start, .end = end});
    return {at->second, forward};
  }
  const Net::Edge& edge = net.edges[at->second];
  // The known edge may run against the curve given now, which the tangents in the middle show. A
  // side made from A to B and then asked for from B to A has a negative product, so `forward` true
  // becomes a fin that runs backwards.
  const bool runsAlike = Dot(edge.curve->Tangent((edge.t0 + edge.t1) / 2), curve->Tangent(within.Middle())) > 0;
  return {at->second, runsAlike == forward};
}

Net::Face& NetBuilder::Face(SurfacePtr surface, bool forward, std::vector<Fins> loops) {
  Net::Face face{.surface = std::move(surface), .forward = forward};
  for (Fins& fins : loops) face.loops.push_back({.fins = std::move(fins)});
  return net.faces.emplace_back(std::move(face));
}

// The last corner is joined to the first, so the first must not be given again at the end.
Net::Face& NetBuilder::Polygon(std::span<const Vec3> corners) {
  Fins fins;
  for (std::size_t i = 0; i < corners.size(); ++i)
    fins.push_back(Straight(corners[i], corners[(i + 1) % corners.size()]));
  return Face(PlaneThrough(corners), true, {fins});
}

int NetBuilder::Commit() {
  const NetResult result = CommitNet(net);
  if (!result)
    throw std::runtime_error("the net is refused: fault " + std::to_string(static_cast<int>(result.fault)) + " at " +
                             std::to_string(result.at));
  return net.body;
}

int MakeBlock(double x, double y, double z) { return MakePlate({.x = x, .y = y, .z = z}); }

int MakeCylinder(double radius, double height) {
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 top{0, 0, height};
  // Seen from below, a ring that is clockwise from above runs counter-clockwise, hence false here
  // and true for the top.
  builder.Face(MakePlane(Frame({}, -kUp)), true, {{builder.Ring({}, radius, false)}});
  builder.Face(MakePlane(Frame(top, kUp)), true, {{builder.Ring(top, radius)}});
  AddRoundWall(builder, {}, height, radius, true);
  return builder.Commit();
}

int MakeFilletBlock(double radius) {
  return MakeCutBlock(radius, [&](NetBuilder& builder, const Corners& front, const Corners& back) {
    // About the axis along y, from the right side up to the top.
    const Vec3 centre = front[3] - radius * kUp, along{0, 1, 0};
    // The axis goes against y so that angles count from x towards z. With radius 5 it stands at x
    // 95, z 15, and the quarter turn leads from (100, 15) to (95, 20), that is from corner 2 to
    // corner 3.
    const Frame frame(centre, -along, {1, 0, 0});
    const auto arc = [&](const Vec3& place, bool forward) {
      return builder.Along(MakeCircle(frame.MovedTo(place), radius), {0, kPi / 2}, forward);
    };
    const Vec3 far = centre + (back[0].y - front[0].y) * along;
    builder.Face(MakeCylinder(frame, radius), true,
                 {{builder.Straight(front[2], back[2]), arc(far, true), builder.Straight(back[3], front[3]),
                   arc(centre, false)}});
    const auto end = [&](const Corners& c, const Vec3& place, bool isFront) {
      NetBuilder::Fins fins;
      for (const int i : {0, 1, 2, 3, 4})
        fins.push_back(i == 2 ? arc(place, true) : builder.Straight(c[i], c[(i + 1) % 5]));
      if (!isFront) {
        // Seen from behind, the outline runs clockwise. Both the order and the sense of each fin
        // have to turn; with one of them alone the fins would no longer join end to start.
        std::reverse(fins.begin(), fins.end());
        for (Net::Fin& fin : fins) fin.forward = !fin.forward;
      }
      builder.Face(MakePlane(Frame(c[0], isFront ? -along : along)), true, {fins});
    };
    end(front, centre, true);
    end(back, far, false);
  });
}

int MakeChamferBlock(double width) {
  return MakeCutBlock(width, [](NetBuilder& builder, const Corners& front, const Corners& back) {
    builder.Polygon(Corners{front[2], back[2], back[3], front[3]});
    builder.Polygon(front);
    builder.Polygon(Backwards(back));
  });
}

int MakePlate(const PlateShape& shape) {
  NetBuilder builder(BX::BodyType::Solid);
  const double z = shape.z;
  const Corners low = Rectangle(0, 0, shape.x, shape.y, 0), high = Lifted(low, z);
  // Bottom and top get more loops after other faces have been added. An index stays right while
  // the list grows.
  const std::size_t bottom = builder.net.faces.size();
  builder.Polygon(Backwards(low));
  const std::size_t top = builder.net.faces.size();
  builder.Polygon(high);
  AddWalls(builder, low, high);
  const auto addHole = [&](std::size_t face, const NetBuilder::Fins& fins) {
    builder.net.faces[face].loops.push_back({.fins = fins});
  };

  for (const auto& hole : shape.holes) {
    // With z 20, radius 4 and chamfer 1 the wall ends at 19 and the cone opens to a ring of 5 in
    // the top. Without a chamfer the wall itself ends in the ring of the top.
    const Vec3 at{hole.x, hole.y, 0}, mouth = at + (z - hole.chamfer) * kUp;
    AddRoundWall(builder, at, mouth.z, hole.radius, false);
    if (hole.chamfer > 0) AddRoundChamfer(builder, mouth, hole.radius, hole.chamfer, false);
    addHole(bottom, {builder.Ring(at, hole.radius)});
    addHole(top, {builder.Ring(at + z * kUp, hole.radius + hole.chamfer, false)});
  }
  for (const auto& boss : shape.roundBosses) {
    const Vec3 at{boss.x, boss.y, z}, above = at + boss.height * kUp;
    AddRoundWall(builder, at, boss.height - boss.chamfer, boss.radius, true);
    if (boss.chamfer > 0) AddRoundChamfer(builder, above - boss.chamfer * kUp, boss.radius, boss.chamfer, true);
    builder.Face(MakePlane(Frame(above, kUp)), true, {{builder.Ring(above, boss.radius - boss.chamfer)}});
    addHole(top, {builder.Ring(at, boss.radius, false)});
  }
  // A negative height makes a pocket by the same steps: the end lies below the rim, the walls face
  // the middle, and the end, still counter-clockwise from above, is the floor.
  const auto addStep = [&](const PlateShape::Step& step, double height) {
    const double x = step.width / 2, y = step.depth / 2;
    const Corners rim = Rectangle(step.x - x, step.y - y, step.x + x, step.y + y, z), end = Lifted(rim, height);
    NetBuilder::Fins fins;
    // Goes through the rim backwards, each side from corner i + 1 to corner i, because a hole in
    // the top has to run clockwise.
    for (std::size_t i = rim.size(); i-- > 0;) fins.push_back(builder.Straight(rim[(i + 1) % rim.size()], rim[i]));
    addHole(top, fins);
    AddWalls(builder, rim, end);
    builder.Polygon(end);
  };
  for (const auto& pocket : shape.pockets) addStep(pocket, -pocket.height);
  for (const auto& boss : shape.bosses) addStep(boss, boss.height);
  return builder.Commit();
}

// The outline gives x and z counter-clockwise, with x to the right and z up. The other way round,
// the normals would point into the body.
int MakeProfile(const std::vector<std::array<double, 2>>& outline, double depth) {
  NetBuilder builder(BX::BodyType::Solid);
  std::vector<Vec3> front, back;
  for (const auto& [x, z] : outline) front.push_back({x, 0, z}), back.push_back({x, depth, z});
  for (std::size_t i = 0; i < front.size(); ++i) {
    const std::size_t next = (i + 1) % front.size();
    builder.Polygon(std::array{front[next], front[i], back[i], back[next]});
  }
  builder.Polygon(front);
  std::reverse(back.begin(), back.end());
  builder.Polygon(back);
  return builder.Commit();
}

int MakeGroovedBlock() {
  return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 15}, {40, 15}, {40, 20}, {0, 20}});
}

int MakePerforatedPlate(int holes) {
  PlateShape shape{.x = 1000, .y = 1000, .z = 10};
  // The smallest square grid that holds them all: 10 holes need 4 in a row, 250 apart. Hole 5 is
  // in column 1 of row 1, the integer quotient, and so at (375, 375).
  const int perRow = static_cast<int>(std::ceil(std::sqrt(holes)));
  for (int i = 0; i < holes; ++i)
    shape.holes.push_back({1000 * (i % perRow + 0.5) / perRow, 1000 * (i / perRow + 0.5) / perRow, 2});
  return MakePlate(shape);
}

int MakeSheet(double x, double y) {
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(Rectangle(0, 0, x, y, 0));
  return builder.Commit();
}

int MakeWire(std::span<const Vec3> points, bool closed) {
  NetBuilder builder(BX::BodyType::Wire);
  // An open wire of four points has three edges, a closed one four. The fins that Straight returns
  // are not needed, only the edges and vertices it leaves in the net.
  const std::size_t edges = closed ? points.size() : points.size() - 1;
  for (std::size_t i = 0; i < edges; ++i) builder.Straight(points[i], points[(i + 1) % points.size()]);
  return builder.Commit();
}

void MoveBody(int body, const Transform& by) {
  BX_TRANSF_sf_s definition;
  // Copies sixteen numbers as they lie in memory, so both matrices must have the same order of
  // rows and columns.
  std::copy(&by.m[0][0], &by.m[0][0] + 16, &definition.matrix[0][0]);
  int transf = 0;
  // The second call is made only if the first one succeeded, so it gets a tag that the kernel has
  // filled in.
  if (BX_TRANSF_create(&definition, &transf) || BX_BODY_transform_2(body, transf, 0, nullptr, nullptr, nullptr)) {
    throw std::runtime_error("body not moved");
  }
}

/*
 * Changes random faces of three solids by offsets, turns and shifts, and compares the outcome with
 * a description that does not depend on the kernel's own topology. Each shape has a builder and a
 * formula that tells from the surfaces behind its faces whether a point is in the material. After
 * a change the test puts the expected surfaces into the formula, sends lines through the real
 * body, and compares both answers at points on them. The formulas name faces by number, so they
 * depend on the order in which the builders add them.
 */
#include <random>

#include "Changing.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/model/Contents.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Walk.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

class AnyChange : public KernelTest {};

// A solid as an expression over the half-spaces and cylinders behind its faces, which holds while they move.
struct Shape {
  const char* what;
  std::function<void(NetBuilder&)> build;
  using Behind = std::function<bool(int face)>;
  // Is given the surfaces as they should be after the change. `Behind` tells whether the point
  // lies on the material side of a face.
  std::function<bool(const Behind&, const std::vector<SurfacePtr>&, const Vec3&)> holds;
};

// A shaft of three steps; a slot in its foot, whose floor is 14 off the axis, and a hole across its middle.
void AddSlottedShaft(NetBuilder& builder) {
  AddTurned(builder, {{20, 0}, {20, 40}, {15, 40}, {15, 80}, {10, 80}, {10, 120}});
  // The slot is 8 wide, so its walls leave the cylinder of radius 20 at x = sqrt(400 - 16) = 19.6,
  // which is 0.201 to either side of the x axis.
  const double floor = 14, half = 4, low = 10, high = 30, x = std::sqrt(400 - half * half), a = std::asin(half / 20);
  const auto arc = [&](double z, bool forward) {
    // The angle counts from -y, so that the arc about +x does not run over the start of the
    // circle.
    return builder.Along(MakeCircle(Frame(z * kUp, kUp, {0, -1, 0}), 20), {kPi / 2 - a, kPi / 2 + a}, forward);
  };
  const auto line = [&](const Vec3& from, const Vec3& to) { return builder.Straight(from, to); };
  const Vec3 rim[] = {{x, half, low}, {x, -half, low}, {x, -half, high}, {x, half, high}};
  const Vec3 foot[] = {{floor, half, low}, {floor, -half, low}, {floor, -half, high}, {floor, half, high}};
  // Face 2 is the lowest cylinder. Seen from outside, the mouth of the slot runs clockwise, as a
  // hole must.
  builder.net.faces[2].loops.push_back(
      {.fins = {arc(low, false), line(rim[1], rim[2]), arc(high, true), line(rim[3], rim[0])}});
  // From here on come faces 7 to 11: the floor of the slot, its walls at y = 4 and y = -4, its
  // lower end and its upper end. They all look into the slot.
  builder.Polygon(std::vector<Vec3>{foot[1], foot[0], foot[3], foot[2]});
  builder.Polygon(std::vector<Vec3>{foot[0], rim[0], rim[3], foot[3]});
  builder.Polygon(std::vector<Vec3>{rim[1], foot[1], foot[2], rim[2]});
  builder.Face(MakePlane(Frame(low * kUp, kUp)), true,
               {{line(foot[1], rim[1]), arc(low, true), line(rim[0], foot[0]), line(foot[0], foot[1])}});
  builder.Face(MakePlane(Frame(high * kUp, -kUp)), true,
               {{line(rim[2], foot[2]), line(foot[2], foot[3]), line(foot[3], rim[3]), arc(high, false)}});

  const SurfacePtr hole = MakeCylinder(Frame({0, 0, 60}, {0, 1, 0}), 3);
  std::vector<NetBuilder::Fins> rims;
  // The hole goes through the middle step, face 4. Each piece is taken for a whole closed curve
  // and makes a loop of its own.
  for (const MeetingPiece& piece : IntersectSurfaces(builder.net.faces[4].surface, hole).pieces) {
    const Vec3 p = piece.curve->Point(piece.interval.low), out = Unit({p.x, p.y, 0});
    const Vec3 left = Cross(out, piece.curve->Tangent(piece.interval.low));
    // `left` is the side on which the material has to lie, seen from outside. If it points away
    // from the axis of the hole, the curve already runs the right way; the wall of the hole gets
    // the opposite one.
    const bool forward = Dot(left, {p.x, 0, p.z - 60}) > 0;
    builder.net.faces[4].loops.push_back({.fins = {builder.Along(piece.curve, piece.interval, forward)}});
    rims.push_back({builder.Along(piece.curve, piece.interval, !forward)});
  }
  builder.Face(hole, false, rims);
}

// Slanted all round but for its bottom and back, with a hole through its foot.
void AddBracket(NetBuilder& builder) {
  const std::vector<std::array<double, 2>> outline{{0, 0}, {100, 0}, {90, 20}, {35, 25}, {20, 70}, {0, 65}};
  std::vector<Vec3> front, back;
  for (const auto& [x, z] : outline) front.push_back({x, 0, z}), back.push_back({x, 60, z});
  for (std::size_t i = 0; i < front.size(); ++i) {
    const std::size_t next = (i + 1) % front.size();
    // Face i lies between corners i and i + 1 of the outline; the front is then 6, the back 7 and
    // the hole 8.
    builder.Polygon(std::vector<Vec3>{front[next], front[i], back[i], back[next]});
  }
  builder.Polygon(front);
  builder.Polygon(std::vector<Vec3>(back.rbegin(), back.rend()));
  const Vec3 along{0, 1, 0};
  const auto ring = [&](double y, bool forward) {
    return builder.Along(MakeCircle(Frame({65, y, 10}, along), 4), {0, kTurn}, forward);
  };
  builder.net.faces[6].loops.push_back({.fins = {ring(0, true)}});
  builder.net.faces[7].loops.push_back({.fins = {ring(60, false)}});
  builder.Face(MakeCylinder(Frame({65, 0, 10}, along), 4), false, {{ring(0, false)}, {ring(60, true)}});
}

const Shape kShapes[] = {
    {"shaft", AddSlottedShaft,
     [](const Shape::Behind& in, const std::vector<SurfacePtr>&, const Vec3&) {
       // The shoulders decide which step counts: below face 3 the widest cylinder, below face 5
       // the middle one, above that the thinnest.
       const bool isTurned = in(3) ? in(2) : in(5) ? in(4) : in(6);
       const bool isInSlot = !in(7) && !in(8) && !in(9) && !in(10) && !in(11);
       return in(0) && in(1) && isTurned && !isInSlot && in(12);
     }},
    {"ribbed plate", [](NetBuilder& builder) { AddSlotted(builder, 8); },
     [](const Shape::Behind& in, const std::vector<SurfacePtr>& surfaces, const Vec3& p) {
       // Read from the surfaces as changed, since the ends of the rib may have moved.
       const auto axis = [&](int face) { return As<Cylinder>(surfaces[face])->frame.origin.x; };
       const bool isPlate = in(0) && in(1) && in(2) && in(3) && in(4) && in(5);
       // Each end is a whole cylinder, of which one half lies within the rib. Between the axes the
       // flat sides alone bound it.
       const bool isBetween = (p.x > axis(10) && p.x < axis(8)) || in(8) || in(10);
       return isPlate || (!in(5) && in(6) && in(7) && in(9) && isBetween);
     }},
    {"bracket", AddBracket,
     [](const Shape::Behind& in, const std::vector<SurfacePtr>&, const Vec3&) {
       // Faces 2 and 3 meet in the inner corner at (35, 25), so being behind one of them is
       // enough. Everywhere else a point has to be behind every face.
       return in(0) && in(1) && in(4) && in(5) && in(6) && in(7) && (in(2) || in(3)) && in(8);
     }},
};

// Where a line runs into the body and out of it, by what the test itself sees of the faces. None where it only grazes
// one, or meets an edge.
std::optional<std::vector<double>> CrossingsOf(int body, const Line& line) {
  std::vector<double> crossings;
  for (const int face : TagsOf(TheModel(), kFaces, TheModel().Get<Body>(body))) {
    const Patch patch = PatchOf(TheModel(), face);
    for (const CurveHit& hit : IntersectCurve(line, line.Parameters(), *patch.surface)) {
      const Holding holding = HoldingOf(patch, hit.point);
      const bool isGrazed = hit.touches || std::abs(Dot(patch.surface->Normal(hit.uv), line.direction)) < 1e-4;
      // Hits beside the face do not matter. One that grazes it or falls on its border could count
      // once, twice or not at all, so the whole line is given up.
      if (holding && (isGrazed || holding.place != Holding::In)) return std::nullopt;
      if (holding) crossings.push_back(hit.t);
    }
  }
  std::sort(crossings.begin(), crossings.end());
  return crossings;
}

// Lines all over the solid and beside the face run through material where they should.
void ExpectLines(const Shape& shape, const std::vector<SurfacePtr>& surfaces, const std::vector<Net::Face>& faces,
                 int body, const Box& near, const std::string& what) {
  // The fixed seed sends the same random numbers through every body, so a failure can be repeated.
  std::mt19937 random(1);
  const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  const auto expect = [&](const Vec3& p, bool isMaterial) {
    const auto isBehind = [&](int face) { return (surfaces[face]->Height(p) < 0) == faces[face].forward; };
    // This close to a surface, rounding would decide the side, so the point is left out.
    if (std::any_of(surfaces.begin(), surfaces.end(), [&](const auto& s) { return std::abs(s->Height(p)) < 1e-7; }))
      return;
    EXPECT_EQ(shape.holds(isBehind, surfaces, p), isMaterial) << what << " at " << p.x << " " << p.y << " " << p.z;
  };
  for (int i = 0; i < 16; ++i) {
    // Every second line starts close to the changed face, where errors are likely; the others
    // start anywhere in a box around all three shapes.
    const Box room = i % 2 ? near : Box{{-25, -25, -5}, {105, 65, 125}};
    const Vec3 p{between(room.low.x, room.high.x), between(room.low.y, room.high.y), between(room.low.z, room.high.z)};
    const Line line(p, Unit({between(-1, 1), between(-1, 1), between(-1, 1)}));
    const auto crossings = CrossingsOf(body, line);
    if (!crossings) continue;
    // A line enters a closed body as often as it leaves it.
    EXPECT_EQ(0u, crossings->size() % 2) << what;
    const auto isInside = [&](double t) {
      // Inside means that an odd number of crossings lies before t. With crossings at 2 and 5, t =
      // 3 has one before it and is inside, while t = 6 has two and is outside.
      return (std::lower_bound(crossings->begin(), crossings->end(), t) - crossings->begin()) % 2 == 1;
    };
    // The middle of each stretch is tried, so that even a very thin wall or gap is tested.
    for (std::size_t k = 1; k < crossings->size(); ++k) {
      const double t = ((*crossings)[k - 1] + (*crossings)[k]) / 2;
      expect(line.Point(t), isInside(t));
    }
    for (const double t : {0.0, between(-5, 5), between(-50, 50)}) expect(line.Point(t), isInside(t));
  }
}

// Whatever a face does: the body is sound and the one that it should be, or stays as it was. Where a long way can
// be gone, a short one in its direction can too.
TEST_F(AnyChange, IsRightOrRefused) {
  constexpr int kTries = 12;
  std::mt19937 random(17);
  const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  int done = 0;
  for (const Shape& shape : kShapes) {
    NetBuilder sample(BX::BodyType::Solid);
    shape.build(sample);
    // Fresh bodies of one shape have to give the same dump, as this one stands for the state
    // before every change below.
    const std::string before = Dump(sample.Commit());
    const std::vector<Net::Face>& faces = sample.net.faces;
    for (int i = 0; i < kTries; ++i) {
      const int face = std::uniform_int_distribution(0, static_cast<int>(faces.size()) - 1)(random);
      const Vec3 way = Unit({between(-1, 1), between(-1, 1), between(-1, 1)});
      Box box;
      for (const Net::Loop& loop : faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& edge = sample.net.edges[fin.edge];
          box.Add(edge.curve->Bounds({edge.t0, edge.t1}));
        }
      bool hasWorked = false;
      // From long to short, so that `hasWorked` can tell whether a longer way has been gone
      // before.
      for (const double step : {1.0, 1e-2, 1e-4, 1e-6}) {
        const double distance = way.x > 0 ? step : -step;
        // Divided by the size of the face, the angle moves its points by no more than about the
        // step: with a diagonal of 99, a step of 1 turns by 0.01.
        const Transform motion = i % 3 == 1 ? Transform::Rotation(box.Centre(), way, step / (1 + box.Diagonal()))
                                            : Transform::Translation(step * way);
        std::vector<SurfacePtr> surfaces;
        for (const Net::Face& f : faces) surfaces.push_back(f.surface);
        // `Offset` counts outwards from the body while `MakeOffset` follows the normal of the
        // surface, so the sign changes for a face that looks against its normal.
        surfaces[face] = i % 3 == 0 ? MakeOffset(surfaces[face], faces[face].forward ? distance : -distance)
                                    : surfaces[face]->Transformed(motion);
        std::ostringstream what;
        what << shape.what << ", face " << face
             << (i % 3 == 0   ? " offset"
                 : i % 3 == 1 ? " turned"
                              : " moved")
             << " by " << distance << " along " << way.x << " " << way.y << " " << way.z;

        // Every step gets a new body, so no change builds on the one before.
        NetBuilder builder(BX::BodyType::Solid);
        shape.build(builder);
        const int body = builder.Commit();
        const int code = Change({{builder.net.faces[face].tag, i % 3 == 0 ? Offset(distance) : Transformed(motion)}});
        if (code == 0) {
          int faults = 0;
          EXPECT_EQ(0, BX_BODY_check(body, nullptr, &faults, nullptr));
          EXPECT_EQ(0, faults) << what.str();
          // The box grows with the step, so that it still holds the face after it has moved.
          ExpectLines(shape, surfaces, faces, body, box.Grown(0.1 + 2 * step), what.str());
          ++done;
        } else {
          // A refusal has to leave no trace in the body.
          EXPECT_EQ(before, Dump(body)) << what.str();
          EXPECT_FALSE(hasWorked) << what.str() << " is refused with " << code << ", and a longer way is not";
        }
        hasWorked = hasWorked || code == 0;
        EXPECT_EQ(0, BX_ENTITY_delete(1, &body));
      }
    }
  }
  // Guards against a test that passes because nearly everything is refused: of 3 * 12 * 4 = 144
  // changes more than 108 have to succeed. The leading 3 is the number of shapes and has to follow
  // `kShapes`.
  EXPECT_GT(done, 3 * kTries * 4 * 3 / 4);
}

}  // namespace

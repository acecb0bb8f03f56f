/*
 * Builds solids for tests face by face, from a turned outline or from a plate with a bore, slot or
 * rib, and splits round faces of finished bodies. The builders fill a `NetBuilder` and commit it
 * at the end; each edge is named by the two faces that meet there, once in each direction, and
 * this pairing has to survive any change. Faces are also addressed by the order in which they are
 * added, so that order matters to callers.
 */
#include "support/Turned.h"

#include <functional>
#include <stdexcept>

#include "kernel/bx.h"
#include "support/Up.h"

using namespace kernel;

void AddTurned(NetBuilder& builder, const std::vector<std::array<double, 2>>& outline) {
  const auto disc = [&](const std::array<double, 2>& rim, bool isTop) {
    const Vec3 centre{0, 0, rim[1]};
    builder.Face(MakePlane(Frame(centre, isTop ? kUp : -kUp)), true, {{builder.Ring(centre, rim[0], isTop)}});
  };
  disc(outline.front(), false);
  disc(outline.back(), true);
  // Each stretch of the outline gives one face. Where the outline falls, as inside a cup, the face
  // looks towards the axis, hence `rise >= 0` for its sense.
  for (std::size_t i = 0; i + 1 < outline.size(); ++i) {
    const auto [r0, z0] = outline[i];
    const auto [r1, z1] = outline[i + 1];
    const Vec3 at{0, 0, z0};
    const double rise = z1 - z0, growth = r1 - r0;
    SurfacePtr surface;
    // A level stretch is a shoulder: going from radius 20 in to 15 it looks up, going out it looks
    // down. A cone's axis points to where it widens, which keeps its angle positive.
    if (rise == 0)
      surface = MakePlane(Frame(at, growth < 0 ? kUp : -kUp));
    else if (growth == 0)
      surface = MakeCylinder(Frame(at, kUp), r0);
    else
      surface = MakeCone(Frame(at, growth / rise > 0 ? kUp : -kUp), r0, std::atan(std::abs(growth / rise)));
    builder.Face(surface, rise >= 0, {{builder.Ring(at, r0)}, {builder.Ring({0, 0, z1}, r1, false)}});
  }
}

int MakeTurned(const std::vector<std::array<double, 2>>& outline) {
  NetBuilder builder(BX::BodyType::Solid);
  AddTurned(builder, outline);
  return builder.Commit();
}

int MakeShaft(const std::vector<double>& radii) {
  std::vector<std::array<double, 2>> outline;
  // Neighbouring radii have to differ, or a corner would be repeated. Radii 20 and 15 give (20,
  // 0), (20, 40), (15, 40), (15, 80).
  for (std::size_t i = 0; i < radii.size(); ++i) {
    outline.push_back({radii[i], 40.0 * static_cast<double>(i)});
    outline.push_back({radii[i], 40.0 * static_cast<double>(i + 1)});
  }
  return MakeTurned(outline);
}

namespace {

void Expect(int code) {
  if (code != 0) throw std::runtime_error("the kernel answers " + std::to_string(code));
}
bool Closes(const Interval& around) { return around.Length() > kTurn - 1e-6; }
// Splits round faces at some places round their axes.
int Split(int body, const std::function<std::vector<double>(const Interval& around, int number)>& placesOn) {
  // The faces are listed once, before the first split, so pieces that a split adds are not
  // visited. `number` counts the planes too, although they are skipped.
  int count = 0, *faces = nullptr;
  Expect(BX_BODY_ask_faces(body, &count, &faces));
  for (int i = 0; i < count; ++i) {
    int surface = 0, cls = 0;
    Expect(BX_FACE_ask_surf(faces[i], &surface));
    Expect(BX_ENTITY_ask_class(surface, &cls));
    if (cls == BX_CLASS_plane) continue;
    BX_UVBOX_s box;
    Expect(BX_FACE_find_uvbox(faces[i], &box));
    const bool isSpun = cls == BX_CLASS_spun;  // its v goes round
    const Interval around = isSpun ? Interval{box.vLow, box.vHigh} : Interval{box.uLow, box.uHigh};
    const auto direction = isSpun ? BX::ParamDirection::V : BX::ParamDirection::U;
    // On a face that closes, the first split merely gives it a seam; it takes a second one to part
    // it in two.
    for (const double place : placesOn(around, i))
      Expect(BX_FACE_split_at_param(faces[i], place, direction, nullptr, nullptr, nullptr, nullptr, nullptr));
  }
  BX_MEMORY_free(faces);
  return body;
}

}  // namespace

int InHalves(int body, double turn) {
  return Split(body, [turn](const Interval& around, int i) {
    // The remainder keeps both places below a full turn: with a turn of 1, face 4 is split at
    // 0.858 and 4.0. Faces that do not close are parted in their middle instead.
    const double u = std::fmod(i * turn, kPi);
    return Closes(around) ? std::vector{u, u + kPi} : std::vector{around.Middle()};
  });
}

int WithSeams(int body) {
  return Split(body,
               [](const Interval& around, int) { return Closes(around) ? std::vector{0.7} : std::vector<double>(); });
}

double Frustum(double low, double high, double height) {
  // Equal radii give a cylinder. The cone of `MakeCountersunk` has radii 5 and 7 over a height of
  // 2: 2 pi / 3 * 109 = 228.3.
  return kPi * height / 3 * (low * low + low * high + high * high);
}

// A rectangle and two half discs: length 20 and radius 5 give 200 + 78.5.
double SlotArea(double length, double radius) { return 2 * radius * length + kPi * radius * radius; }

namespace {

// Places in `builder.net.faces`, not tags.
struct PlateFaces {
  std::size_t bottom, top;
};

// 100 x 60 x 20: the bottom, four sides, the top.
PlateFaces AddPlate(NetBuilder& builder) {
  const std::vector<Vec3> low{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
  std::vector<Vec3> high = low;
  for (Vec3& p : high) p.z = 20;
  const std::size_t first = builder.net.faces.size();
  // The corners run counter-clockwise from above, so the bottom takes them in reverse in order to
  // look down.
  builder.Polygon(std::vector<Vec3>(low.rbegin(), low.rend()));
  for (int i = 0; i < 4; ++i) {
    const int next = (i + 1) % 4;
    builder.Polygon(std::vector<Vec3>{low[i], low[next], high[next], high[i]});
  }
  builder.Polygon(high);
  return {first, first + 5};
}

}  // namespace

int MakeCounterbored() {
  NetBuilder builder(BX::BodyType::Solid);
  const PlateFaces plate = AddPlate(builder);
  const Vec3 low{50, 30, 0}, floor{50, 30, 14}, high{50, 30, 20};
  const auto ring = [&](const Vec3& at, double radius, bool forward) {
    return NetBuilder::Fins{builder.Ring(at, radius, forward)};
  };
  // A hole runs clockwise as seen from outside its face. The bottom is seen from below, so its
  // ring goes forward, and the one in the top goes backward.
  builder.net.faces[plate.bottom].loops.push_back({.fins = ring(low, 5, true)});
  builder.net.faces[plate.top].loops.push_back({.fins = ring(high, 8, false)});
  builder.Face(MakeCylinder(Frame(low, kUp), 5), false, {ring(low, 5, false), ring(floor, 5, true)});
  builder.Face(MakePlane(Frame(floor, kUp)), true, {ring(floor, 8, true), ring(floor, 5, false)});
  builder.Face(MakeCylinder(Frame(floor, kUp), 8), false, {ring(floor, 8, false), ring(high, 8, true)});
  return builder.Commit();
}

int MakeCountersunk() {
  NetBuilder builder(BX::BodyType::Solid);
  const PlateFaces plate = AddPlate(builder);
  const Vec3 low{50, 30, 0}, neck{50, 30, 18}, high{50, 30, 20};
  builder.net.faces[plate.bottom].loops.push_back({.fins = {builder.Ring(low, 5, true)}});
  builder.net.faces[plate.top].loops.push_back({.fins = {builder.Ring(high, 7, false)}});
  builder.Face(MakeCylinder(Frame(low, kUp), 5), false, {{builder.Ring(low, 5, false)}, {builder.Ring(neck, 5, true)}});
  // At 45 degrees the radius grows as fast as the height: from 5 at z = 18 to 7 at z = 20.
  builder.Face(MakeCone(Frame(neck, kUp), 5, kPi / 4), false,
               {{builder.Ring(neck, 5, false)}, {builder.Ring(high, 7, true)}});
  return builder.Commit();
}

void AddSlotted(NetBuilder& builder, double height, double end) {
  // The sides touch both end circles, so their normals lean by the difference of the radii over
  // the distance of the centres. An end of 3 gives a slope of (5 - 3) / 20 = 0.1; equal ends give
  // 0.
  const double r = 5, z = 20, x0 = 40, x1 = 60, y = 30, slope = (r - end) / (x1 - x0),
               across = std::sqrt(1 - slope * slope);
  const std::size_t top = AddPlate(builder).top;
  // Counter-clockwise from above; both ends of a side.
  const Vec3 left{x0, y, 0}, right{x1, y, 0}, out[] = {{slope, -across, 0}, {slope, across, 0}};
  const Vec3 corners[] = {left + r * out[0], right + end * out[0], right + end * out[1], left + r * out[1]};
  const auto side = [&](int i, double at, bool forward) {
    const Vec3 up = at * kUp, a = corners[i] + up, b = corners[(i + 1) % 4] + up;
    if (i % 2 == 0) return forward ? builder.Straight(a, b) : builder.Straight(b, a);
    const Frame frame((i == 1 ? right : left) + up, kUp, out[i == 3]);
    // The wider end takes more than half a turn and the narrower one less, a full turn together:
    // for a slope of 0.1 these are 3.342 and 2.941.
    const double turn = kPi + (i == 1 ? -2 : 2) * std::asin(slope);
    return builder.Along(MakeCircle(frame, i == 1 ? end : r), {0, turn}, forward);
  };
  const auto rim = [&](double at, bool forward) {
    NetBuilder::Fins fins;
    // Backwards, both the order of the sides and the direction of each are reversed, so that the
    // loop stays connected.
    for (int i = 0; i < 4; ++i) fins.push_back(side(forward ? i : 3 - i, at, forward));
    return fins;
  };
  builder.net.faces[top].loops.push_back({.fins = rim(z, false)});
  // Looks up in both cases, as the top of a rib and as the floor of a slot.
  builder.Face(MakePlane(Frame((z + height) * kUp, kUp)), true, {rim(z + height, true)});
  const double foot = std::min(z, z + height), head = std::max(z, z + height);
  for (int i = 0; i < 4; ++i) {
    const bool isOut = height > 0;
    const Vec3 a = corners[i], b = corners[(i + 1) % 4];
    const auto upright = [&](const Vec3& p, bool up) {
      const Vec3 from = p + (up ? foot : head) * kUp, to = p + (up ? head : foot) * kUp;
      return builder.Straight(from, to);
    };
    NetBuilder::Fins fins{side(i, foot, true), upright(b, true), side(i, head, false), upright(a, false)};
    // The walls of a slot look inwards, so their loop runs the other way round. That also keeps it
    // opposite to the rims in the plate's top and in the floor.
    if (!isOut) fins = {side(i, foot, false), upright(a, true), side(i, head, true), upright(b, false)};
    const SurfacePtr surface =
        i % 2 ? MakeCylinder(Frame(i == 1 ? right : left, kUp), i == 1 ? end : r) : MakePlane(Frame(a, out[i / 2]));
    builder.Face(surface, isOut, {fins});
  }
}

int MakeSlotted(double height, double end) {
  NetBuilder builder(BX::BodyType::Solid);
  AddSlotted(builder, height, end);
  return builder.Commit();
}

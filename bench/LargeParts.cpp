// Parts of thousands of faces: with found intent, configured by the second algorithm unless it says otherwise, and with
// faces that run into others.

#include <array>
#include <cmath>
#include <cstdlib>
#include <initializer_list>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

namespace {

// Where upright corners and feet are to be round.
struct Rounds {
  // Points on the edges to be rounded: corners lie on upright edges, feet on the edges around the
  // lower end of a boss or the floor of a pocket.
  std::vector<Vec3> corners, feet;

  // The height amid must lie between the two ends of the upright edges, and foot is the height of
  // the edges at the foot. One step gives four corner points and eight foot points.
  void Add(const PlateShape::Step& step, double corner, double amid, double foot) {
    // Rounding a corner moves the middle of its arc inwards by this much along both axes. With a
    // radius of 2 it is about 0.59, so a step 14 wide has its foot point at 6.41 from the centre
    // instead of 7.
    const double x = step.width / 2, y = step.depth / 2, inwards = corner * (1 - std::sqrt(0.5));
    for (const int a : {-1, 1}) {
      for (const int b : {-1, 1}) {
        corners.push_back({step.x + x * a, step.y + y * b, amid});
        feet.push_back({step.x + (x - inwards) * a, step.y + (y - inwards) * b, foot});
      }
      // The straight pieces of the foot between the arcs, each at its middle.
      feet.push_back({step.x + x * a, step.y, foot});
      feet.push_back({step.x, step.y + y * a, foot});
    }
  }
};

// No radius leaves the feet sharp.
int MakeRounded(const PlateShape& shape, const Rounds& rounds, double corner, double foot) {
  // The corners have to be rounded before the feet: some of the foot points lie on arcs that don't
  // exist until then.
  const int plate = MakePlate(shape);
  if (!RoundEdges(plate, rounds.corners, corner)) std::abort();
  if (foot > 0 && !RoundEdges(plate, rounds.feet, foot)) std::abort();
  return plate;
}

// Cells with a boss, a pocket and a rib, all rounded.
int MakeCells(int cells, double foot) {
  PlateShape shape{.x = 40.0 * cells, .y = 40.0 * cells};
  Rounds rounds;
  // Cells are 40 wide and are filled row by row from the origin, so the first cell has the same
  // coordinates in a plate of any size. The top of the plate is at 20, which puts the floor of a
  // pocket at 12, the top of a round boss at 32 and that of a rib at 30.
  for (int i = 0; i < cells * cells; ++i) {
    const double x = 40 * (i % cells), y = 40 * (i / cells);
    shape.roundBosses.push_back({.x = x + 10, .y = y + 10, .radius = 6, .height = 12});
    shape.pockets.push_back({x + 29, y + 10, 14, 13, 8});
    shape.bosses.push_back({x + 20, y + 30, 30, 6, 10});
    // The foot of a round boss is a circle, so one point on it is enough: centre 10 plus radius 6.
    rounds.feet.push_back({x + 16, y + 10, 20});
    rounds.Add(shape.pockets.back(), 2, 16, 12);
    rounds.Add(shape.bosses.back(), 2, 25, 20);
  }
  return MakeRounded(shape, rounds, 2, foot);
}
// These two fix the radius at the foot, since the tables below take makers with the size as their
// one parameter.
int MakeCasting(int cells) { return MakeCells(cells, 1); }
int MakeCastingWithSharpFeet(int cells) { return MakeCells(cells, 0); }

// Fins with round feet, and a row of holes between them.
int MakeHeatSink(int fins) {
  // Fins stand 12 apart and are 3 thick, which leaves gaps of 9. They reach from the base at 10 up
  // to 40.
  PlateShape shape{.x = 12.0 * (fins + 1), .y = 130, .z = 10};
  Rounds rounds;
  for (int fin = 1; fin <= fins; ++fin) {
    shape.bosses.push_back({12.0 * fin, 65, 3, 120, 30});
    rounds.Add(shape.bosses.back(), 1, 30, 10);
    // The holes run along the middle of the gap after each fin, the last fin included; the plate
    // is long enough for that.
    for (int hole = 0; hole < 12; ++hole) shape.holes.push_back({12.0 * fin + 6, 10.0 + 10 * hole, 2});
  }
  return MakeRounded(shape, rounds, 1, 1);
}

// Thousands of openings in one face.
int MakeCover(int cells) {
  PlateShape shape{.x = 30.0 * cells, .y = 20.0 * cells, .z = 5};
  // Five holes to a cell, one of them with a chamfer, so 35 x 35 cells make 6,125 holes.
  for (int i = 0; i < cells * cells; ++i) {
    const double x = 30 * (i % cells), y = 20 * (i / cells);
    shape.holes.push_back({.x = x + 23, .y = y + 14, .radius = 2, .chamfer = 2});
    for (const double at : {6, 14, 20, 26}) shape.holes.push_back({x + at, y + 5, 1.5});
  }
  return MakePlate(shape);
}

// Thousands of holes behind a boss, and one beside it.
int MakeSieve(int cells) {
  PlateShape shape{.x = 10.0 * cells + 60, .y = 10.0 * cells + 40, .z = 5};
  // The boss covers 10 to 20 in x and y. The single hole beside it covers 28 to 32 in x, in the
  // way of a drag along x.
  shape.bosses.push_back({15, 15, 10, 10, 5});
  shape.holes.push_back({30, 15, 2});
  // The rows start at y 30, beyond the boss, so a drag of the boss along x meets none of these
  // holes.
  for (int i = 0; i < cells * cells; ++i) shape.holes.push_back({10.0 * (i % cells) + 10, 10.0 * (i / cells) + 30, 2});
  return MakePlate(shape);
}

// A grid of pockets, or of bosses, on a plate 10 high.
int MakeGrid(int cells, std::vector<PlateShape::Step> PlateShape::*steps) {
  // The member pointer chooses which list of the shape is filled. Steps are 3 high or deep, so
  // bosses end at 13 and pockets at 7.
  PlateShape shape{.x = 10.0 * cells + 10, .y = 10.0 * cells + 10, .z = 10};
  for (int i = 0; i < cells * cells; ++i)
    (shape.*steps).push_back({10.0 * (i % cells) + 10, 10.0 * (i / cells) + 10, 4, 4, 3});
  return MakePlate(shape);
}
int MakeTray(int cells) { return MakeGrid(cells, &PlateShape::pockets); }
int MakeStuds(int cells) { return MakeGrid(cells, &PlateShape::bosses); }

// Slots with round ends in one line.
int MakeGrille(int slots) {
  NetBuilder builder(BX::BodyType::Solid);
  const double x = 30.0 * slots, top = 10, floor = 5, radius = 3;
  const Vec3 up{0, 0, 1};
  const std::array<Vec3, 8> block = {
      {{0, 0, 0}, {x, 0, 0}, {x, 30, 0}, {0, 30, 0}, {0, 0, top}, {x, 0, top}, {x, 30, top}, {0, 30, top}}};
  // Every polygon runs counter-clockwise seen from outside the block. The top has to come first,
  // because the openings of the slots are added to face 0 below.
  for (const auto& [a, b, c, d] : std::initializer_list<std::array<int, 4>>{
           {4, 5, 6, 7}, {3, 2, 1, 0}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}})
    builder.Polygon(std::array{block[a], block[b], block[c], block[d]});
  for (int slot = 0; slot < slots; ++slot) {
    // The right end comes first. In the first slot the centres of the round ends are at x 22 and x
    // 8.
    const Vec3 ends[] = {{30.0 * slot + 22, 15, 0}, {30.0 * slot + 8, 15, 0}};
    // Sides and ends in turn, counter-clockwise from above.
    const auto side = [&](int i, double z, bool forward) {
      // Sides 0 and 1 start at the lower y, sides 2 and 3 at the higher. In the first slot side 0
      // runs along y 12 from x 8 to 22, side 1 turns around x 22 up to y 18, side 2 runs back to x
      // 8, and side 3 turns around that end to the start.
      const double out = i < 2 ? -radius : radius;
      const Vec3 to = ends[i / 2] + Vec3{0, out, z}, from = ends[1 - i / 2] + Vec3{0, out, z};
      if (i % 2 == 0) return forward ? builder.Straight(from, to) : builder.Straight(to, from);
      // The circle's zero direction points to where the arc begins, so half a turn about the
      // upward axis ends at the start of the next side.
      const kernel::Frame frame(ends[i / 2] + z * up, up, Vec3{0, out, 0});
      return builder.Along(kernel::MakeCircle(frame, radius), {0, kernel::kPi}, forward);
    };
    // Going backwards needs both the reverse order of the sides and each side reversed, or the
    // ends wouldn't meet.
    const auto rim = [&](double z, bool forward) {
      NetBuilder::Fins fins;
      for (int i = 0; i < 4; ++i) fins.push_back(side(forward ? i : 3 - i, z, forward));
      return fins;
    };
    // The rim is an inner loop of the top, so it runs clockwise from above. On the floor of the
    // slot it is the outer loop and runs counter-clockwise.
    builder.net.faces[0].loops.push_back({.fins = rim(top, false)});
    builder.Face(kernel::MakePlane(kernel::Frame(floor * up, up)), true, {rim(floor, true)});
    for (int i = 0; i < 4; ++i) {
      const double out = i < 2 ? -radius : radius;
      // Where the side begins and ends, seen from above. Side 0 of the first slot gives first (8,
      // 12) and last (22, 12), and last is also the first of side 1.
      const Vec3 last = ends[i / 2] + Vec3{0, i % 2 ? -out : out, 0},
                 first = ends[i % 2 ? i / 2 : 1 - i / 2] + Vec3{0, out, 0};
      // Both surfaces have normals that point away from the inside of the slot, into the material.
      // The walls face the other way, hence the false below.
      const auto surface = i % 2 ? kernel::MakeCylinder(kernel::Frame(ends[i / 2], up), radius)
                                 : kernel::MakePlane(kernel::Frame(first, Vec3{0, out, 0}));
      // The loop goes back along the floor, up at first, forward along the top and down at last.
      // That is against the direction of both rims, so each edge is used once each way.
      builder.Face(surface, false,
                   {{side(i, floor, false), builder.Straight(first + floor * up, first + top * up), side(i, top, true),
                     builder.Straight(last + top * up, last + floor * up)}});
    }
  }
  return builder.Commit();
}

// Sets the level for each ordered pair of geometry types, for every relation type given. Pairs
// with a linear or circular edge on either side are left as they are.
void FindRelationsOf(QOR::InteractionHandle& part, std::initializer_list<QOR::FindRelationType> types, int level = 1) {
  using namespace QOR;
  for (const auto type : types) {
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        const auto isEdge = [](int kind) {
          return kind == FindGeometryTypeLinearEdge || kind == FindGeometryTypeCircularEdge;
        };
        if (isEdge(from) || isEdge(to)) continue;
        part.Call(slot::SetRelationGeometryOption, type, FindGeometryType(from), FindGeometryType(to), level);
      }
    }
  }
}

// The array behind a list at namespace scope lasts as long as the program, so the functions below
// can pass it on.
constexpr auto kRelations = {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric,
                             QOR::FindRelationTypeTangentAtEdge};
void FindRelations(QOR::InteractionHandle& part) { FindRelationsOf(part, kRelations); }
// Also what is related to those in turn.
void FindFartherRelations(QOR::InteractionHandle& part) { FindRelationsOf(part, kRelations, 2); }

// Thousands of faces are parallel or perpendicular to each other.
void FindDirections(QOR::InteractionHandle& part) {
  FindRelationsOf(part,
                  {QOR::FindRelationTypeParallel, QOR::FindRelationTypePerpendicular, QOR::FindRelationTypeTangent});
}

// Asks for every relationship type on each of the four kinds of surface, one at a time.
void FindClasses(QOR::InteractionHandle& part) {
  using namespace QOR;
  for (const auto surface : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder,
                             GeometricFindGeometryTypeCone, GeometricFindGeometryTypeTorus}) {
    for (int type = 0; type < GeometricFindRelationshipTypeMax; ++type) {
      bench::LookFor(part, surface, {GeometricFindRelationshipType(type)});
    }
  }
}

void FindClassesWithFirstAlgorithm(QOR::InteractionHandle& part) {
  // This replaces the second algorithm, which TimeConfiguring sets before it calls the find
  // function.
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm1);
  FindClasses(part);
  // It takes no offsets.
  QOR::GeometricFindData levels;
  // The levels are read, changed for offsets alone and written back whole, so that the other
  // levels stay as they were.
  part.Call(QOR::slot::GetGeometricFindData, levels);
  for (const auto surface : {QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindGeometryTypeCylinder,
                             QOR::GeometricFindGeometryTypeCone, QOR::GeometricFindGeometryTypeTorus}) {
    levels.SetFindLevel(QOR::GeometricFindRelationshipTypeOffset, surface, QOR::GeometricFindLevelNone);
  }
  part.Call(QOR::slot::SetGeometricFindData, levels);
}

// One drag to be configured. The maker is called with the large and the small size, and the same
// places must lie on the wanted faces at both; find sets what is to be looked for.
struct Edit {
  const char* what;
  int (*make)(int);
  int large, small;
  std::vector<Vec3> places;  // of the faces that are dragged
  double way[3];
  void (*find)(QOR::InteractionHandle&);
  double wantedMilliseconds = 1000;
};

double TimeConfiguring(const Edit& edit, int size) {
  const KernelSession session;
  QOR::Host host;
  const int body = bench::MakeOnce(edit.make, size);
  QOR::InteractionHandle part = host.CreateInteraction();
  // This must come before find, which may choose another algorithm.
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  edit.find(part);
  for (const Vec3& place : edit.places) bench::SelectFace(part, FaceAt(body, place));
  return bench::TimeConfiguringDrag(part, edit.way);
}

// A step that runs into something else.
struct Clash {
  const char* what;
  int (*make)(int);
  int large, small;
  std::vector<Vec3> places;
  Vec3 way;
  double wantedMilliseconds = 1000;
  // Passed on as the mode for repairing distant clashes, so the same drag can be timed with and
  // without it.
  bool isRepaired = true;
};

double TimeClash(const Clash& clash, int size) {
  const KernelSession session;
  QOR::Host host;
  const int body = bench::MakeOnce(clash.make, size);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetRepairDistantClashMode,
            clash.isRepaired ? QOR::RepairDistantClashModeOn : QOR::RepairDistantClashModeOff);
  for (const Vec3& place : clash.places) bench::SelectFace(part, FaceAt(body, place));
  // The drag starts at the origin, so the way is also the point that the single step goes to.
  const double start[] = {0, 0, 0}, way[] = {clash.way.x, clash.way.y, clash.way.z};
  part.Call(QOR::slot::OperationSetDragLinear, start, way, start);
  if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds(
      [&] {
        // The result of the update isn't checked, because some of the clashes are expected to be
        // refused. Configuring has to succeed in every case.
        part.Call(QOR::slot::OperationStepDragLinear, way);
        part.Call(QOR::slot::OperationUpdate);
      },
      2);
}

void Measure() {
  // The third fin, centred at x 36: both long sides, both ends and the top, so that it moves as a
  // whole. The floor belongs to the pocket of the first cell.
  const std::vector<Vec3> fin = {{34.5, 65, 30}, {37.5, 65, 30}, {36, 5, 30}, {36, 125, 30}, {36, 65, 40}},
                          floor = {{29, 10, 12}};  // of a pocket
  // Places such as {1, 1, 10} lie near a corner of the plate, clear of bosses and openings. Where
  // the last number is left out, the wanted time is 1000 milliseconds.
  const Edit edits[] = {
      {"a cover's top: 35 x 35 cells / 7 x 7", MakeCover, 35, 7, {{1, 1, 5}}, {0, 0, 1}, FindRelations, 30},
      {"the base of a heat sink: 200 fins / 20", MakeHeatSink, 200, 20, {{1, 1, 10}}, {0, 0, 1}, FindRelations, 200},
      {"the same by directions: 200 fins / 20", MakeHeatSink, 200, 20, {{1, 1, 10}}, {0, 0, 1}, FindDirections},
      {"the side of a fin, by classes: 200 / 20", MakeHeatSink, 200, 20, {{34.5, 65, 30}}, {-1, 0, 0}, FindClasses},
      {"a fin of a heat sink: 200 / 20", MakeHeatSink, 200, 20, fin, {0, 1, 0}, FindRelations, 600},
      {"the side of a rib: 16 x 16 cells / 4 x 4", MakeCasting, 16, 4, {{20, 33, 25}}, {0, 1, 0}, FindRelations, 300},
      {"the same, two levels far: 12 x 12 / 4 x 4",
       MakeCasting,
       12,
       4,
       {{20, 33, 25}},
       {0, 1, 0},
       FindFartherRelations},
      {"a pocket's floor, by classes: 12 x 12 / 4 x 4", MakeCasting, 12, 4, floor, {0, 0, 1}, FindClasses},
      {"the same with the first algorithm", MakeCasting, 12, 4, floor, {0, 0, 1}, FindClassesWithFirstAlgorithm, 2000},
      {"the side of a slot in a grille: 80 / 20", MakeGrille, 80, 20, {{15, 18, 8}}, {0, 1, 0}, FindRelations},
  };
  for (const Edit& edit : edits) {
    const auto time = [&edit](int size) { return TimeConfiguring(edit, size); };
    bench::ReportTime(edit.what, time, edit.large, edit.small, edit.wantedMilliseconds);
  }
  // The four sides and the top of the rib in the first cell, which covers 5 to 35 in x and 27 to
  // 33 in y.
  const std::vector<Vec3> rib = {{5, 30, 25}, {35, 30, 25}, {20, 27, 25}, {20, 33, 25}, {20, 30, 30}};
  // The distances follow from the makers. A fin touches the next one after 9 and is inside it at
  // 9.5; moved down by 35 its top goes from 40 to 5, below the base at 10. The base raised by 31
  // reaches 41, just past the fins. The rib comes to y 12 to 18, where the round boss reaches up
  // to 16. A pocket's floor goes from 12 to 22, above the plate's top at 20. Studs end at 13 and
  // the top comes to 16; tray floors are at 7, passed from above at 4 and from below at 8.
  const Clash clashes[] = {
      {"the top of a grille, a little higher: 320 slots / 80", MakeGrille, 320, 80, {{1, 1, 10}}, {0, 0, 1}, 60},
      {"a fin half into the next one, refused: 200 fins / 20", MakeHeatSink, 200, 20, fin, {9.5, 0, 0}, 1500},
      {"a fin that comes to touch the next one, not repaired", MakeHeatSink, 200, 20, fin, {9, 0, 0}, 500, false},
      {"a fin below its base, where it is a pocket: 200 / 20", MakeHeatSink, 200, 20, fin, {0, 0, -35}, 400},
      {"a rib into a boss, refused: 16 x 16 cells / 4 x 4", MakeCasting, 16, 4, rib, {0, -15, 0}},
      {"a pocket's floor out of it, where it is a boss: 8 x 8 / 3 x 3", MakeCasting, 8, 3, floor, {0, 0, 10}, 80},
      {"the same without fillets at its foot", MakeCastingWithSharpFeet, 8, 3, floor, {0, 0, 10}, 25},
      {"the base past its fins: 200 / 20", MakeHeatSink, 200, 20, {{1, 1, 10}}, {0, 0, 31}, 1300},
      {"the same, not repaired", MakeHeatSink, 200, 20, {{1, 1, 10}}, {0, 0, 31}, 1200, false},
      {"a boss over one hole of a sieve: 50 x 50 / 10 x 10", MakeSieve, 50, 10, {{20, 15, 8}}, {20, 0, 0}, 2500},
      {"a top past its bosses: 32 x 32 / 10 x 10", MakeStuds, 32, 10, {{1, 1, 10}}, {0, 0, 6}},
      {"a top below its pockets: 32 x 32 / 10 x 10", MakeTray, 32, 10, {{1, 1, 10}}, {0, 0, -6}},
      {"a bottom past the floors of its pockets: 32 x 32 / 10 x 10", MakeTray, 32, 10, {{1, 1, 0}}, {0, 0, 8}, 1500},
  };
  for (const Clash& clash : clashes) {
    const auto time = [&clash](int size) { return TimeClash(clash, size); };
    bench::ReportTime(clash.what, time, clash.large, clash.small, clash.wantedMilliseconds);
  }
}

const bench::Subject subject("large parts", Measure);

}  // namespace

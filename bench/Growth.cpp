// Ten times as much of one thing, in the finds and edits that meet thousands of it.

#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <numbers>
#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "api/LinearDrag.h"
#include "host/Array.h"
#include "host/Features.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/Chamfer.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Offset.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/Shell.h"
#include "host/slots/Staging.h"
#include "kernel/bx.h"
#include "support/Finding.h"
#include "support/Kernel.h"
#include "support/WavyPlates.h"

namespace {

using QOR::Array;

// For work that changes the body or the part: a second run would not meet the same state as the
// first.
double Once(const std::function<void()>& work) { return bench::Seconds(work, 1); }

// Stops the whole run if the part reports anything but success, since a call that failed early
// would otherwise show up as a very good time.
void Check(QOR::InteractionHandle& part) {
  if (part.Result() != QOR::ResultTypeSuccess) std::abort();
}

// Hole i has its middle at (10 * i + 5, 10) and the radius 2. TimeCoplaxis relies on this when it
// looks for the first wall at x = 7.
int MakeRowOfHoles(int holes) {
  PlateShape shape{.x = 10.0 * holes, .y = 20, .z = 10};
  for (int i = 0; i < holes; ++i) shape.holes.push_back({10.0 * i + 5, 10, 2});
  return MakePlate(shape);
}

// Boss i covers 10 * i + 2.5 to 10 * i + 7.5 in x and 7.5 to 12.5 in y, and its top is at 15. The
// benchmarks below find tops and corners by these numbers.
int MakeRowOfBosses(int bosses) {
  PlateShape shape{.x = 10.0 * bosses, .y = 20, .z = 10};
  for (int i = 0; i < bosses; ++i) shape.bosses.push_back({10.0 * i + 5, 10, 5, 5, 5});
  return MakePlate(shape);
}

// Corners of the comb in x and z, counterclockwise: along the bottom to the right, then back over
// the teeth from the last to the first. There are 4 * teeth + 4 of them. One tooth gives (0, 0),
// (10, 0), (10, 10), (7, 10), (7, 20), (3, 20), (3, 10) and (0, 10).
std::vector<std::array<double, 2>> OutlineOfComb(int teeth) {
  std::vector<std::array<double, 2>> outline = {{0, 0}, {10.0 * teeth, 0}};
  for (int i = teeth; i-- > 0;) {
    for (const auto& [x, z] : {std::array{10.0, 10.0}, {7.0, 10.0}, {7.0, 20.0}, {3.0, 20.0}, {3.0, 10.0}}) {
      // The corner at x = 10 is taken for the last tooth only, where it is the end of the comb.
      // Between two teeth it would lie in the middle of a straight edge and split it.
      if (x < 10 || i == teeth - 1) outline.push_back({10.0 * i + x, z});
    }
  }
  outline.push_back({0, 10});
  return outline;
}

// One hole of a plate that stands in many places is dragged.
double TimePlaces(int places) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePlate({.holes = {{20, 20, 5}}}), hole = FaceAt(plate, {25, 20, 10});
  QOR::InteractionHandle part = host.CreateInteraction();
  int instance = 0;
  for (int i = 0; i < places; ++i) {
    QOR::Double4x4 place;
    place.m[0][3] = 200 * i;
    instance = part.Call(QOR::slot::CreateInstance, plate, place);
  }
  // The last place is the one dragged. All places share one body, so the face alone would not tell
  // which of them is meant, and the reference names the instance, too.
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, hole, instance));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// One of many equal screws is lifted, and edges are looked for, too.
double TimeScrews(int screws, bool haveOwnBodies) {
  using namespace QOR;
  const KernelSession session;
  Host host;
  int screw = 0;
  InteractionHandle part = host.CreateInteraction();
  int instance = 0;
  for (int i = 0; i < screws; ++i) {
    // Without bodies of their own, all places share the screw made in the first round. Otherwise
    // each round makes a new one.
    if (!screw || haveOwnBodies) {
      screw = MakePlate({.x = 10, .y = 10, .z = 5, .roundBosses = {{5, 5, 3, 20, 1}}});
    }
    Double4x4 place;
    place.m[0][3] = 20 * i;
    instance = part.Call(slot::CreateInstance, screw, place);
  }
  for (const auto kind : {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder,
                          GeometricFindGeometryTypeLine, GeometricFindGeometryTypeCircle}) {
    for (int type = 0; type < GeometricFindRelationshipTypeOffset; ++type) {  // no drag can keep offsets
      bench::LookFor(part, kind, {GeometricFindRelationshipType(type)});
    }
  }
  // After the loop, screw and instance both belong to the last place, so the face and the instance
  // fit together in either case.
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, TopFace(screw), instance));
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

// The table below takes functions of one int, so the flag is fixed here and in the next one.
double TimePlacedScrews(int screws) { return TimeScrews(screws, false); }
double TimeScrewsOfTheirOwn(int screws) { return TimeScrews(screws, true); }

// A row of holes whose axes lie in one plane.
double TimeCoplaxis(int holes) {
  using namespace QOR;
  const KernelSession session;
  Host host;
  const int plate = MakeRowOfHoles(holes);
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlaxis, FindGeometryTypeCylinderFull,
            FindGeometryTypeCylinderFull, 2);
  // The side at y = 0 is the reference. The axes of the holes lie in the plane y = 10, which is
  // parallel to it, and the drag along y would take the hole out of that plane.
  part.Call(slot::SetCoplaxisReferences, Array<int>{part.Call(slot::CreateReference, FaceAt(plate, {5, 0, 5}), 0)});
  Check(part);
  bench::SelectFace(part, FaceAt(plate, {7, 10, 5}));
  return bench::TimeConfiguringDrag(part, {0, 1, 0});
}

// Neighbours that run on smoothly are looked for, too.
template <bool kIsCut = false>
double TimeTops(int bosses) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakeRowOfBosses(bosses);
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookFor(part, QOR::GeometricFindGeometryTypePlane,
                 {QOR::GeometricFindRelationshipTypeSamePlane, QOR::GeometricFindRelationshipTypeTangentAtEdge});
  if (kIsCut) {
    // Cuts across the row at x = 5, through the middle of the first boss, whose top is the face
    // dragged below. The section geometry is made before the clock starts, so only its effect on
    // the configuring is timed.
    const int plane = part.Call(QOR::slot::CreatePlane, QOR::PlaneData{{5, 0, 0}, {1, 0, 0}});
    const int section = part.Call(QOR::slot::CreateSection, part.Call(QOR::slot::CreateReference, plane, 0));
    const int instance = part.Call(QOR::slot::CreateInstance, plate, QOR::Double4x4());
    int made = 0;
    part.Call(QOR::slot::SectionGenerateGeometry, section, instance, made, nullptr, nullptr);
    Check(part);
  }
  bench::SelectFace(part, FaceAt(plate, {5, 10, 15}));
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

// Perpendicular to all their sides.
double TimeUpright(int bosses) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakeRowOfBosses(bosses);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmRelationBased);
  // The top is perpendicular to the four sides of each boss and of the plate, so 2,000 bosses make
  // 8,004 planes that fit.
  part.Call(QOR::slot::SetRelationGeometryOption, QOR::FindRelationTypePerpendicular, QOR::FindGeometryTypePlane,
            QOR::FindGeometryTypePlane, 1);
  Check(part);
  bench::SelectFace(part, FaceAt(plate, {5, 10, 15}));
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

double TimeClass(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakeRowOfHoles(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  // Each wall first gets a class of its own. These are made outside the clock, which covers only
  // the one class that joins them all.
  Array<int> classes;
  int count = 0, *faces = nullptr;
  BX_BODY_ask_faces(plate, &count, &faces);
  for (int i = 6; i < count; ++i) {  // behind the plate's own sides
    const int wall = part.Call(QOR::slot::CreateReference, faces[i], 0);
    classes.Add(
        part.Call(QOR::slot::CreateEquivalenceClass, QOR::EquivalenceClassTypeIdentical, Array<int>{wall}, nullptr));
  }
  // The list belongs to the caller and is freed only now, as the loop above reads it to its end.
  BX_MEMORY_free(faces);
  return Once([&] {
    part.Call(QOR::slot::CreateEquivalenceClass, QOR::EquivalenceClassTypeSameShape, classes, nullptr);
    Check(part);
  });
}

double TimeTeeth(int teeth) {
  const KernelSession session;
  QOR::Host host;
  const int comb = MakeProfile(OutlineOfComb(teeth));
  QOR::InteractionHandle part = host.CreateInteraction();
  // The two flanks and the top of the first tooth, which stands between x = 3 and 7 and rises from
  // 10 to 20.
  const Array<int> tooth{FaceAt(comb, {3, 30, 15}), FaceAt(comb, {5, 30, 20}), FaceAt(comb, {7, 30, 15})};
  return Once([&] {
    Array<QOR::CloneFeatureData> found;
    part.Call(QOR::slot::FindGeometricCloneFeatures, tooth, Array<int>{comb}, 0, found);
    Check(part);
    // The tooth that was given is counted, too, so a comb of 1,000 must yield 1,000.
    if (found.GetSize() != teeth) std::abort();
  });
}

// The outline must enclose the point (5, 5), by which the front face at y = 0 is found. The body
// of a comb fills 0 to 10 in z and holds it, and so does a polygon with hundreds of sides around
// the origin.
double TimeChamfersOn(const std::vector<std::array<double, 2>>& outline) {
  const KernelSession session;
  QOR::Host host;
  const int body = MakeProfile(outline);
  QOR::InteractionHandle part = host.CreateInteraction();
  const int options = part.Call(QOR::slot::CreateIdentifyChamfersOptions);
  // Makes the call consider faces that carry no label as chamfers. This has to be set before the
  // options are used.
  part.Call(QOR::slot::IdentifyChamfersOptionsSetIdentifyUnlabelledChamfers, options, true);
  return Once([&] {
    Array<int> front{FaceAt(body, {5, 0, 5})};
    Array<Array<QOR::ChamferData>> chains;
    part.Call(QOR::slot::IdentifyChamfers, front, QOR::ChamferIdentifyTypeOwn, options, chains);
  });
}

// The front of a comb, which has an edge for each side of a tooth.
double TimeChamfers(int teeth) { return TimeChamfersOn(OutlineOfComb(teeth)); }

double TimeChamfersOnPolygon(int sides) {
  std::vector<std::array<double, 2>> outline;
  for (int i = 0; i < sides; ++i) {
    // The radius equals the number of sides, so each side stays about 6.28 long however many there
    // are. With an odd number no two sides are parallel: opposite ones would have to be half a
    // turn apart, which is no whole number of steps.
    const double turn = 2 * std::numbers::pi * i / sides;
    outline.push_back({sides * std::cos(turn), sides * std::sin(turn)});
  }
  return TimeChamfersOn(outline);
}

double TimeShell(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  const int options = part.Call(QOR::slot::CreateShellOptions);
  // Hollowing out changes the plate itself, so it can be timed only once for each plate made.
  return Once([&] {
    part.Call(QOR::slot::Shell, 1.0, plate, options);
    Check(part);
  });
}

double TimeSideOverHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  return Once([&] {
    // Takes the side from x = 1000 to x = 500, over the holes in that half. The search for the
    // face by its point is inside the clock as well.
    part.Call(QOR::slot::OffsetFaces, Array<int>{FaceAt(plate, {1000, 500, 5})}, Array<double>{-500}, 0);
    Check(part);
  });
}

double TimeStepsOfSide(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, FaceAt(plate, {1000, 500, 5}), 0));
  // Starting the drag is left out of the time, which covers the steps alone. The side must be
  // selected before, since the drag takes its faces from the part.
  StartLinearDrag(part, {1, 0, 0});
  Check(part);
  return Once([&] {
    // The distance passed grows from 0.1 to 10 instead of being 0.1 each time. The time reported
    // is that of all 100 steps together, and success is checked once behind them.
    for (int step = 1; step <= 100; ++step) StepLinearDrag(part, {0.1 * step, 0, 0});
    Check(part);
  });
}

// Wells in a free-form top.
int MakeSieve(int holes) {
  PlateShape shape;
  // Twenty holes to a row, 5 apart. Hole 25 is the sixth of the second row, at (27.5, 7.5). The
  // whole-number division gives the row, so it must not become one of doubles.
  for (int i = 0; i < holes; ++i) shape.holes.push_back({2.5 + 5 * (i % 20), 2.5 + 5 * (i / 20), 1.5});
  return MakeWavyPlate(shape);
}

double TimeOpeningSieve(int holes) {
  const KernelSession session;
  const int sieve = MakeSieve(holes);
  BX_MEMORY_block_s file;
  if (BX_PART_transmit_b(1, &sieve, nullptr, &file) != 0) std::abort();
  // The sieve is written to memory once, and each run reads it from there. The time is kept in a
  // variable because the block must outlive all runs and be freed before the return.
  const double seconds = bench::Seconds([&] {
    int count = 0, *parts = nullptr;
    if (BX_PART_receive_b(file, nullptr, &count, &parts) != 0) std::abort();
    BX_MEMORY_free(parts);
  });
  BX_MEMORY_block_f(&file);
  return seconds;
}

double TimeDeletingFromSieve(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int sieve = MakeSieve(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  const int options = part.Call(QOR::slot::CreateDeleteFacesOptions);
  return Once([&] {
    // The wall of the first hole, whose middle is at (2.5, 2.5): with the radius 1.5 it passes
    // through x = 4.
    part.Call(QOR::slot::DeleteFaces, Array<int>{FaceAt(sieve, {4, 2.5, 5})}, options);
    Check(part);
  });
}

// All upright corners of a row of bosses get another radius, and relations are looked for.
double TimeFillets(int fillets) {
  const KernelSession session;
  QOR::Host host;
  // Four corners to a boss, so 200 fillets take 50 bosses. A number that is no multiple of 4 would
  // be rounded down.
  const int bosses = fillets / 4, plate = MakeRowOfBosses(bosses);
  std::vector<Vec3> corners;
  for (int i = 0; i < bosses; ++i)
    for (const double x : {2.5, 7.5})
      for (const double y : {7.5, 12.5}) corners.push_back({10 * i + x, y, 12});
  // The edges must be rounded before the faces are looked for, as the fillets do not exist until
  // then. The height 12 lies between the plate at 10 and the tops at 15.
  if (!RoundEdges(plate, corners, 1)) std::abort();
  Array<int> faces;
  // The middle of a fillet of radius 1 lies about 0.293 inwards from the old corner in x and in y.
  // For the first corner that is (2.793, 7.793), while the corner itself is now outside the body.
  const double in = 1 - std::sqrt(0.5);
  for (int i = 0; i < bosses; ++i)
    for (const double x : {2.5 + in, 7.5 - in})
      for (const double y : {7.5 + in, 12.5 - in}) faces.Add(FaceAt(plate, {10 * i + x, y, 12}));
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmRelationBased);
  // Turns five kinds of relation on for every pair of geometry types, in both orders, so that the
  // configuring has as much as possible to look for.
  for (const auto type : {QOR::FindRelationTypeCoPlanar, QOR::FindRelationTypeConcentric, QOR::FindRelationTypeTangent,
                          QOR::FindRelationTypeSymmetric, QOR::FindRelationTypeSimilar})
    for (int from = 0; from < QOR::FindGeometryTypeMax; ++from)
      for (int to = 0; to < QOR::FindGeometryTypeMax; ++to)
        part.Call(QOR::slot::SetRelationGeometryOption, type, QOR::FindGeometryType(from), QOR::FindGeometryType(to),
                  1);
  part.Call(QOR::slot::OperationSetDragBlendRadius, faces);
  Check(part);
  return Once([&] {
    // Only the configuring is timed. The radius is set on all fillets at once, before the clock
    // starts.
    if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  });
}

// A row of pockets, each with relations to the one before.
double TimeUpdate(int pockets) {
  using namespace QOR;
  const KernelSession session;
  Host host;
  PlateShape shape{.x = 10.0 * pockets, .y = 20, .z = 10};
  for (int i = 0; i < pockets; ++i) shape.pockets.push_back({10.0 * i + 5, 10, 4, 4, 3});
  const int plate = MakePlate(shape);
  InteractionHandle part = host.CreateInteraction();
  LookAsTheGuideSays(part);
  std::array<int, 2> last = {};
  for (int i = 0; i < pockets; ++i) {
    // Two walls of pocket i, which reaches 2 from its middle to each side: the one at x = 10 * i +
    // 7 and the one at y = 12. The height 8.5 is within its depth, from 7 to 10.
    const std::array own = {part.Call(slot::CreateReference, FaceAt(plate, {10.0 * i + 7, 10, 8.5}), 0),
                            part.Call(slot::CreateReference, FaceAt(plate, {10.0 * i + 5, 12, 8.5}), 0)};
    // The first pocket has none before it and gets only the perpendicular relation. So 300 pockets
    // make 299 * 2 + 300 = 898 relations. All of them already hold in the plate as it was made.
    if (i) part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{last[0], own[0]});
    if (i) part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{last[1], own[1]});
    part.Call(slot::CreateRelation, RelationTypePerpendicular, Array<int>{own[0], own[1]});
    Check(part);
    // Must come after the relations are made, since they tie the walls of this pocket to those of
    // the one before.
    last = own;
  }
  return Once([&] { part.Call(slot::Update); });
}

// Each row names a function and the two sizes it is run with, the large one first and then the one
// to compare it with. The functions are plain pointers that take one int, so a variant needs a
// wrapper or a template argument, as TimeTops<true> has. The milliseconds are those wanted of the
// large size.
const bench::Subject growth("real parts: growth", [] {
  const struct {
    const char* what;
    double (*time)(int);
    int large, small;
    double wantedMilliseconds;
  } rows[] = {
      {"configure a drag in one of 10,000 places / 1,000", TimePlaces, 10'000, 1'000, 80},
      {"configure a drag of one of 200 placed screws / 20", TimePlacedScrews, 200, 20, 250},
      {"the same of 100 screws with a body each / 10", TimeScrewsOfTheirOwn, 100, 10, 1000},
      {"configure a drag, coplaxis with 2,000 holes / 200", TimeCoplaxis, 2'000, 200, 3},
      {"configure a drag of a top in one plane with 2,000 / 200", TimeTops, 2'000, 200, 200},
      {"the same beside a section / 200", TimeTops<true>, 2'000, 200, 400},
      {"configure a drag of a top, 2,000 bosses upright to it / 200", TimeUpright, 2'000, 200, 500},
      {"make a class of 5,000 holes / 500", TimeClass, 5'000, 500, 20},
      {"find the copies of a tooth: 1,000 / 100", TimeTeeth, 1'000, 100, 200},
      {"look for a chamfer between 2,000 parallel edges / 200", TimeChamfers, 2'000, 200, 150},
      {"look for a chamfer between edges of 2,001 directions / 201", TimeChamfersOnPolygon, 2'001, 201, 60},
      {"hollow a plate out: 6,400 holes / 1,600", TimeShell, 6'400, 1'600, 1500},
      {"offset a plate's side over half of 2,500 holes / 250", TimeSideOverHoles, 2'500, 250, 400},
      {"drag a side of a plate by 100 steps: 10,000 holes / 1,000", TimeStepsOfSide, 10'000, 1'000, 60},
      {"open a part whose free-form top has 240 holes / 60", TimeOpeningSieve, 240, 60, 800},
      {"delete one of them", TimeDeletingFromSieve, 240, 60, 500},
      {"configure another radius for 200 fillets / 20", TimeFillets, 200, 20, 300},
      {"update 300 pockets with three relations each / 60", TimeUpdate, 300, 60, 100},
  };
  for (const auto& row : rows) {
    bench::ReportTime(row.what, row.time, row.large, row.small, row.wantedMilliseconds);
  }
});

}  // namespace

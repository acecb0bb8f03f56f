/*
 * Times searches for copies and related faces, and the configuring of drags that set off such
 * searches. Each benchmark opens a session, builds its bodies and puts what is to be looked for on
 * the part. Then it either times a find slot itself or selects faces and leaves the timing to
 * TimeConfiguringDrag. Settings and selection are kept by the part, so they have to be made before
 * the timed call. The finds abort on a wrong count or a failed result, lest a search that gave up
 * pass for a fast one.
 */
#include <cmath>
#include <cstdlib>

#include "Bench.h"
#include "Configuring.h"
#include "host/Features.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "support/Kernel.h"

namespace {

// Half the distance between holes on a plate 1000 wide, with the rows rounded up to a whole
// number. For 10,000 holes it is 5, and the point (7, 5, 5) is on the wall of the first, whose
// radius is 2. For 1,000 it is 500 / 32 = 15.625.
int FirstHole(int plate, int holes) {
  const double place = 500.0 / std::ceil(std::sqrt(holes));
  return FaceAt(plate, {place + 2, place, 5});
}

double TimeFindingCopies(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  const int wall = FirstHole(plate, holes);
  return bench::Seconds([&] {
    QOR::Array<QOR::CloneFeatureData> found;
    part.Call(QOR::slot::FindGeometricCloneFeatures, QOR::Array<int>{wall}, QOR::Array<int>{plate}, 0, found);
    // The hole that was given counts among the copies, so there must be as many as the plate has
    // holes.
    if (found.GetSize() != holes) std::abort();
  });
}

double TimeFindingSharedAxis(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookFor(part, QOR::GeometricFindGeometryTypeCylinder, {QOR::GeometricFindRelationshipTypeSameAxis});
  const int wall = FirstHole(plate, holes);
  return bench::Seconds([&] {
    using Groups = QOR::Array<QOR::Array<int>>;
    // What is found is not looked at: only the result tells whether the search went through.
    part.Call(QOR::slot::FindGeometricRelations, Groups{{plate, wall}}, Groups());
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

// Rows of equal bosses on both sides of a plane. Their front faces lie in two planes.
double TimeFindingImages(int bosses) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  PlateShape shape{.x = 1000, .y = 10.0 * bosses + 20, .z = 10};
  for (int i = 0; i < bosses; ++i) {
    for (const double x : {200, 800}) shape.bosses.push_back({x, 10.0 * i + 10, 20, 5, 5});
  }
  // This pocket is there for one wall. It is 50 wide around x = 525, so its wall at x = 500 lies
  // midway between the rows at 200 and 800 and can serve as the symmetry plane. It begins 12
  // behind the middle of the last boss and so touches none.
  shape.pockets = {{525, shape.y - 6, 50, 4, 3}};
  const int plate = MakePlate(shape);
  const int middle = part.Call(QOR::slot::CreateReference, FaceAt(plate, {500, shape.y - 6, 9}), 0);
  part.Call(QOR::slot::SetSymmetryPlanes, QOR::Array<int>{middle});
  bench::LookFor(part, QOR::GeometricFindGeometryTypePlane,
                 {QOR::GeometricFindRelationshipTypeIdentical, QOR::GeometricFindRelationshipTypeSymmetric});
  // The front of the first boss in the row at 200. Its image is at x = 810, in one plane with the
  // fronts of all the other bosses of that row.
  const int face = FaceAt(plate, {190, 10, 12});
  return bench::Seconds([&] {
    using Groups = QOR::Array<QOR::Array<int>>;
    part.Call(QOR::slot::FindGeometricRelations, Groups{{plate, face}}, Groups());
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

// Configures a drag of the tops of all bosses of a plate, looking for others in their plane.
double TimeConfiguringTops(int bosses) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  PlateShape shape{.x = 10.0 * bosses, .y = 20, .z = 10};
  for (int i = 0; i < bosses; ++i) shape.bosses.push_back({10.0 * i + 5, 10, 5, 5, 5});
  const int plate = MakePlate(shape);
  bench::LookFor(part, QOR::GeometricFindGeometryTypePlane, {QOR::GeometricFindRelationshipTypeSamePlane});
  for (int i = 0; i < bosses; ++i) bench::SelectFace(part, FaceAt(plate, {10.0 * i + 5, 10, 15}));
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

// Configures a drag of one hole with all relationships of faces looked for. The others follow as one class.
double TimeConfiguringHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData data;
  // The present levels are read first, so that the entries marked as not supported can be left as
  // they are and only the others are raised.
  part.Call(QOR::slot::GetGeometricFindData, data);
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeOffset; ++type) {  // no drag can keep offsets
    for (int surface = 0; surface <= QOR::GeometricFindGeometryTypeSphere; ++surface) {
      QOR::GeometricFindLevel& level = data.levels[type][surface];
      if (level != QOR::GeometricFindLevelNotSupported) level = QOR::GeometricFindLevelAll;
    }
  }
  part.Call(QOR::slot::SetGeometricFindData, data);
  bench::SelectFace(part, FirstHole(plate, holes));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

// The top of a plate, while all relations are looked for. Each edge in it has one with each other: a hundred pockets
// make 80,000 of them.
double TimeConfiguringTopOfPockets(int pockets) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  bench::LookForAllRelationsWithEdges(part);
  PlateShape shape{.x = 10.0 * pockets, .y = 20, .z = 10};
  // Each pocket adds four edges to the top. With the four of the plate, 100 pockets make 404
  // edges, and 404 * 403 / 2 is 81,406 pairs.
  for (int i = 0; i < pockets; ++i) shape.pockets.push_back({10.0 * i + 5, 10, 4, 4, 3});
  bench::SelectFace(part, TopFace(MakePlate(shape)));
  return bench::TimeConfiguringDrag(part, {0, 0, 1}, 1);
}

// The side of the lowest of many blocks on each other, in the same way.
double TimeConfiguringStack(int blocks) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  bench::LookForAllRelationsWithEdges(part);
  for (int i = 0; i < blocks; ++i) {
    const int block = MakePlate({.x = 10, .y = 10, .z = 10});
    QOR::Double4x4 place;
    // Each block is a body of its own, lifted by its instance: block 3 stands at height 30. Their
    // sides at x = 0 thus all lie in one plane.
    place.m[2][3] = 10 * i;
    const int instance = part.Call(QOR::slot::CreateInstance, block, place);
    // Only the lowest block is selected, and its side is referenced through its instance, with the
    // point given in the block's own coordinates.
    if (i) continue;
    const int side = part.Call(QOR::slot::CreateReference, FaceAt(block, {0, 5, 5}), instance);
    part.Call(QOR::slot::AddSelectedReference, side);
  }
  return bench::TimeConfiguringDrag(part, {1, 0, 0}, 1);
}

const bench::Subject finding("finding", [] {
  bench::ReportGrowth("find the copies of a hole: 10,000 holes / 1,000", TimeFindingCopies, 10'000, 1'000, 25);
  bench::ReportGrowth("find what shares the axis of a hole: 10,000 holes / 1,000", TimeFindingSharedAxis, 10'000, 1'000,
                      25);
  bench::ReportGrowth("find the image of a face with many in its plane: 400 / 100", TimeFindingImages, 400, 100, 10);
  bench::ReportGrowth("configure a drag of a hole, looking for all: 800 / 200", TimeConfiguringHoles, 800, 200, 10);
  bench::ReportGrowth("configure a drag of many tops: 400 / 100", TimeConfiguringTops, 400, 100, 10);
  // The last number is a time in milliseconds, unlike a ratio of two sizes, so it depends on the
  // machine.
  bench::ReportTime("a drag of a top with 100 pockets, looking for all relations / 25", TimeConfiguringTopOfPockets,
                    100, 25, 2000);
  bench::ReportTime("the same of one of 100 blocks on each other / 25", TimeConfiguringStack, 100, 25, 1000);
});

}  // namespace

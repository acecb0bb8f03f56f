/*
 * Times the making and reading of dimensions and distance relations on models of two sizes, and
 * judges how much the time grows from the small one to the large one. Each measure first builds
 * its model and references and hands only the repeated work to bench::Seconds, so that preparing
 * is not counted. A value other than the expected one aborts the process, and the row then counts
 * as failed. The static object at the end enters the three rows under one name.
 */
#include <cstdlib>

#include "Bench.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Dimension.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "support/Kernel.h"

namespace {

// Between two corners of a plate.
double TimeMeasuringDimension(int holes) {
  // Locals are destroyed in reverse order, so the session outlives the host and the handle.
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  QOR::DimensionDefinition definition;
  for (const Vec3& corner : {Vec3{0, 0, 0}, Vec3{1000, 1000, 10}}) {
    const int reference = part.Call(QOR::slot::CreateReference, VertexAt(plate, corner), 0);
    definition.dimensionEnds.Add({QOR::DimensionEndTypeSimple, {reference}});
  }
  // The corners lie 1,000 apart along x and along y but about 1,414 in a straight line, so the
  // check for 1,000 holds only for a dimension along one axis.
  definition.dimensionPlane = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int dimension = part.Call(QOR::slot::CreateDimension, definition);
      if (part.Call(QOR::slot::DimensionGetValue, dimension) != 1000) std::abort();
    }
  });
}

// Between two of its sides.
double TimeMeasuringRelation(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  QOR::Array<int> sides;
  for (const Vec3& place : {Vec3{0, 500, 5}, Vec3{1000, 500, 5}}) {
    sides.Add(part.Call(QOR::slot::CreateReference, FaceAt(plate, place), 0));
  }
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int relation = part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, sides);
      if (part.Call(QOR::slot::RelationGetValue, relation) != 1000) std::abort();
      // Destroyed within the timed work, so that each turn starts with as many relations as the
      // one before.
      part.Call(QOR::slot::DestroyObject, relation);
    }
  });
}

// Between two sides of a block that stands in many places.
double TimeRelatingPlaced(int places) {
  const KernelSession session;
  QOR::Host host;
  const int block = MakeBlock();
  QOR::InteractionHandle part = host.CreateInteraction();
  for (int i = 0; i < places; ++i) {
    QOR::Double4x4 place;
    place.m[0][3] = 200 * i;
    part.Call(QOR::slot::CreateInstance, block, place);
  }
  QOR::Array<int> sides;
  // With 0 as the instance these name the sides of the block itself, not of one of its places.
  for (const double x : {0, 100}) sides.Add(part.Call(QOR::slot::CreateReference, FaceAt(block, {x, 30, 10}), 0));
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int relation = part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, sides);
      if (!relation) std::abort();
      part.Call(QOR::slot::DestroyObject, relation);
    }
  });
}

const bench::Subject measuring("measuring", [] {
  bench::ReportGrowth("measure a dimension: 10,000 holes / 10 holes", TimeMeasuringDimension, 10'000, 10, 2);
  bench::ReportGrowth("measure a relation: 10,000 holes / 10 holes", TimeMeasuringRelation, 10'000, 10, 2);
  bench::ReportGrowth("make a relation: 400 places of the part / 4", TimeRelatingPlaced, 400, 4, 3);
});

}  // namespace

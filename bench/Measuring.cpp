#include <cstdlib>

#include "Bench.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Dimension.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"
#include "solver/SolverDebug.h"
#include "support/Interaction.h"
#include "support/Kernel.h"

namespace {

struct Times {
  double dimension, relation;
};

// Between two corners of a plate, and between two of its sides.
Times TimeMeasuring(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  QOR::DimensionDefinition definition;
  for (const Vec3& corner : {Vec3{0, 0, 0}, Vec3{1000, 1000, 10}}) {
    const int reference = part.Call(QOR::slot::CreateReference, VertexAt(plate, corner), 0);
    definition.dimensionEnds.Add({QOR::DimensionEndTypeSimple, {reference}});
  }
  definition.dimensionPlane = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  Times times;
  times.dimension = bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int dimension = part.Call(QOR::slot::CreateDimension, definition);
      if (part.Call(QOR::slot::DimensionGetValue, dimension) != 1000) std::abort();
    }
  });
  QOR::Array<int> sides;
  for (const Vec3& place : {Vec3{0, 500, 5}, Vec3{1000, 500, 5}}) {
    sides.Add(part.Call(QOR::slot::CreateReference, FaceAt(plate, place), 0));
  }
  times.relation = bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int relation = part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, sides);
      if (part.Call(QOR::slot::RelationGetValue, relation) != 1000) std::abort();
      part.Call(QOR::slot::DestroyObject, relation);
    }
  });
  return times;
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
  for (const double x : {0, 100}) sides.Add(part.Call(QOR::slot::CreateReference, FaceAt(block, {x, 30, 10}), 0));
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int relation = part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, sides);
      if (!relation) std::abort();
      part.Call(QOR::slot::DestroyObject, relation);
    }
  });
}

// What the constraint library holds when one side of a plate is dragged.
std::size_t CountNodesOfDrag(int holes) {
  const LiveInteraction interaction;
  const int side = FaceAt(MakePerforatedPlate(holes), {1000, 500, 5});
  interaction->GetSelectionManager().AddSelectedReference(VOVERAD019::Reference::Create(interaction, side, nullptr));
  VOVERAD019::OperationsManager operations(interaction);
  operations.CreateDragLinearOperation({1000, 500, 5}, {1, 0, 0}, {1000, 500, 5});
  VOVERAD019::Solver solver(interaction, nullptr, false, 530002);
  operations.AddSolverData(solver);
  if (!operations.AddLateSolverData(solver)) std::abort();
  return GetGNodesFromQSN(solver).size();
}

void MeasurePlates() {
  const Times large = TimeMeasuring(10'000), small = TimeMeasuring(10);
  bench::Report("measure a dimension: 10,000 holes / 10 holes", large.dimension / small.dimension);
  bench::Report("measure a relation: 10,000 holes / 10 holes", large.relation / small.relation);
  bench::Report("make a relation: 400 places of the part / 4", TimeRelatingPlaced(400) / TimeRelatingPlaced(4));
  bench::Report("nodes of a drag: 10,000 holes / 10 holes", double(CountNodesOfDrag(10'000)) / CountNodesOfDrag(10));
}

const bench::Subject measuring("measuring", MeasurePlates);

}  // namespace

// Relations cost only the edits that they reach.

#include <cmath>
#include <cstdlib>
#include <string>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Finding.h"
#include "support/Kernel.h"

namespace {

using QOR::Array;

// The plate has 32 * 32 = 1,024 holes, which is also the largest number of other relations that
// can be asked for.
constexpr int kPerRow = 32;  // holes

// One side of a plate takes the opposite one along, while holes that stay have relations of their own.
double TimeDragging(int others) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(kPerRow * kPerRow);
  // Answers the reference to the first face, which the caller may select. The list must not be
  // empty.
  const auto relate = [&](QOR::RelationType type, const Array<int>& faces) {
    Array<int> references;
    for (const int face : faces) references.Add(part.Call(QOR::slot::CreateReference, face, 0));
    part.Call(QOR::slot::CreateRelation, type, references);
    return references[0];
  };
  // The plate is the same for both sizes and only the number of relations differs, so the growth
  // is due to them alone. Hole 33, for example, is in column 1 of row 1, with its centre at 46.875
  // both ways.
  for (int i = 0; i < others; ++i) {
    const Vec3 centre{1000 * (i % kPerRow + 0.5) / kPerRow, 1000 * (i / kPerRow + 0.5) / kPerRow, 5};
    relate(QOR::RelationTypeRadius, {FaceAt(plate, centre + Vec3{2, 0, 0})});
  }
  const int side = FaceAt(plate, {1000, 500, 5}), opposite = FaceAt(plate, {0, 500, 5});
  // Selects only the one side. The opposite one is not selected and is tied to it by the distance
  // alone.
  part.Call(QOR::slot::AddSelectedReference, relate(QOR::RelationTypeDistance, {side, opposite}));
  double place[] = {0, 0, 0};
  const double way[] = {1, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  part.Call(QOR::slot::OperationConfigure);
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds([&] {
    // Kept outside the work, so that each run goes 0.01 further and the update has something to
    // change.
    place[0] += 0.01;
    part.Call(QOR::slot::OperationStepDragLinear, place);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

// A block with round edges, of which each face is tied to most others. Two of the edges go apart, and one may be Fixed,
// so that not all that was found can hold.
double TimeParting(bool isFixed) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  LookForAllRelations(part);
  // The middle of a quarter round of radius 3 is 3 / sqrt(2), about 2.1213, from its axis both
  // ways, so about 0.8787 from the two flat sides. It is written as a number because std::sqrt
  // need not be usable in a constant expression.
  constexpr double kNear = 3 - 2.1213203435596424;  // of a round edge's middle to the sharp one
  const int block = MakeRoundBlock(3);
  const int right = part.Call(QOR::slot::CreateReference, FaceAt(block, {100 - kNear, 30, kNear}), 0);
  const int left = part.Call(QOR::slot::CreateReference, FaceAt(block, {kNear, 30, kNear}), 0);
  // Has to be there before the configure, which is where the relations are taken into account.
  if (isFixed) part.Call(QOR::slot::CreateRelation, QOR::RelationTypeFixed, Array<int>{left});
  const int distance = part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, Array<int>{right, left});
  // Starts 1.5 beyond the present distance, so that even the first step, at 1.51, moves the edges
  // clearly apart.
  double value = part.Call(QOR::slot::RelationGetValue, distance) + 1.5;
  // The drag is led by the value of the relation and not by a place, so nothing is selected and
  // the steps pass a distance.
  part.Call(QOR::slot::OperationSetDragRelationValue, distance);
  if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  part.Call(QOR::slot::OperationStart);
  return bench::Seconds([&] {
    value += 0.01;
    part.Call(QOR::slot::OperationStepDragRelationValue, distance, value);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

// Holes in rows, each dimensioned to the one before it. One is dragged: getting ready for that, or each step.
enum class Part { Configure, Step };
// Both measures share the whole preparation, and the one for steps goes on where the other
// returns.
double TimeRows(Part measured, int side, double countersink, QOR::ConfigureAlgorithm algorithm) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, algorithm);
  part.Call(QOR::slot::SetFindGeometricChamfers, true);
  // Holes are 10 apart with a margin of 10 all round: for 30 per side the plate is 310 wide and
  // the centres go from 10 to 300.
  PlateShape shape{.x = 10.0 * side + 10, .y = 10.0 * side + 10, .z = 10};
  for (int i = 0; i < side * side; ++i) {
    shape.holes.push_back({10.0 * (i % side) + 10, 10.0 * (i / side) + 10, 2, countersink});
  }
  const int plate = MakePlate(shape);
  Array<int> holes;
  for (const PlateShape::Hole& hole : shape.holes) {
    holes.Add(part.Call(QOR::slot::CreateReference, FaceAt(plate, {hole.x + 2, hole.y, 4}), 0));
  }
  // Links each hole to the one before, also across the end of a row: with 30 per side, hole 29 at
  // (300, 10) is tied to hole 30 at (10, 20). All 900 thus form one chain of 899 distances, and
  // the dragged hole is at its end.
  for (int i = 1; i < holes.GetSize(); ++i) {
    part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, Array<int>{holes[i - 1], holes[i]});
  }
  part.Call(QOR::slot::AddSelectedReference, holes[0]);
  // For a step it is enough to configure once, and the time of that is dropped. The start below
  // relies on the drag being left configured.
  const double configuring = bench::TimeConfiguringDrag(part, {1, 0, 0}, measured == Part::Configure ? 5 : 1);
  if (measured == Part::Configure) return configuring;
  part.Call(QOR::slot::OperationStart);
  double place[] = {0, 0, 0};
  return bench::Seconds([&] {
    place[0] += 0.05;
    part.Call(QOR::slot::OperationStepDragLinear, place);
    if (part.Call(QOR::slot::OperationUpdate) != QOR::UpdateStatusModelChanged) std::abort();
  });
}

// The top of a plate, on which bosses stand. Each has a distance to the one before it, or its height to the top.
double TimeTopOf(int bosses, bool areHeights) {
  const KernelSession session;
  QOR::Host host;
  // Rounded up, so that the bosses fit: 1,200 need 35 per row and 300 need 18, and the last rows
  // are not full.
  const int side = static_cast<int>(std::ceil(std::sqrt(bosses)));
  PlateShape shape{.x = 10.0 * side + 10, .y = 10.0 * side + 10, .z = 10};
  for (int i = 0; i < bosses; ++i) {
    shape.bosses.push_back({10.0 * (i % side) + 10, 10.0 * (i / side) + 10, 4, 4, 3});
  }
  const int plate = MakePlate(shape);
  QOR::InteractionHandle part = host.CreateInteraction();
  const auto refer = [&](const Vec3& place) { return part.Call(QOR::slot::CreateReference, FaceAt(plate, place), 0); };
  // A corner free of bosses, as the first one begins at x = 8.
  const int top = refer({1, 1, shape.z});
  // The entity that the next distance starts from. For heights it stays the top; for distances it
  // begins with the side at x = 0 and moves on from boss to boss, so that no relation names the
  // top.
  int other = areHeights ? top : refer({0, 5, 5});
  for (const PlateShape::Step& boss : shape.bosses) {
    // A boss is 4 wide and 3 high on a plate of 10: its top is at 13, its side 2 from the centre,
    // and 11.5 is halfway up.
    const int own = refer(areHeights ? Vec3{boss.x, boss.y, 13} : Vec3{boss.x - 2, boss.y, 11.5});
    part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, Array<int>{other, own});
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
    if (!areHeights) other = own;
  }
  part.Call(QOR::slot::AddSelectedReference, top);
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

// The top of a plate of which the thickness is told, and how wide and how deep its countersinks are.
double TimeTopOfCountersinks(int side) {
  const KernelSession session;
  QOR::Host host;
  PlateShape shape{.x = 10.0 * side + 10, .y = 10.0 * side + 10, .z = 10};
  for (int i = 0; i < side * side; ++i) {
    shape.holes.push_back({10.0 * (i % side) + 10, 10.0 * (i / side) + 10, 2, 1});
  }
  const int plate = MakePlate(shape);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetFindGeometricChamfers, true);
  const auto refer = [&](int entity) { return part.Call(QOR::slot::CreateReference, entity, 0); };
  const int bottom = refer(FaceAt(plate, {1, 1, 0})), top = refer(FaceAt(plate, {1, 1, 10}));
  part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, Array<int>{bottom, top});
  for (const PlateShape::Hole& hole : shape.holes) {
    // A hole of radius 2 with a chamfer of 1 has its outer edge at radius 3 on the top and its
    // inner edge at radius 2, at a height of 9.
    const int rim = refer(EdgeAt(plate, {hole.x + 3, hole.y, 10})),
              mouth = refer(EdgeAt(plate, {hole.x + 2, hole.y, 9}));
    part.Call(QOR::slot::CreateRelation, QOR::RelationTypeRadius, Array<int>{rim});
    // The depth is told from the bottom, not from the dragged top. With a radius and a distance
    // for each hole and the thickness, 400 holes have 801 relations.
    part.Call(QOR::slot::CreateRelation, QOR::RelationTypeDistance, Array<int>{bottom, mouth});
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  }
  part.Call(QOR::slot::AddSelectedReference, top);
  return bench::TimeConfiguringDrag(part, {0, 0, 1});
}

void ReportRows(const std::string& what, int side, double countersink, QOR::ConfigureAlgorithm algorithm,
                double wantedToConfigure, double wantedToStep) {
  // Both lambdas capture by value, because the inner one is used after the call that made it has
  // returned.
  const auto time = [=](Part part) { return [=](int size) { return TimeRows(part, size, countersink, algorithm); }; };
  // Half the side means a quarter of the holes: 900 are compared with 225, and 400 with 100.
  bench::ReportTime("configure a drag of one of " + what, time(Part::Configure), side, side / 2, wantedToConfigure);
  bench::ReportTime("a step of one of " + what, time(Part::Step), side, side / 2, wantedToStep);
}

void Run() {
  const auto besideDistances = [](int distances) { return TimeTopOf(distances, false); };
  const auto withHeights = [](int heights) { return TimeTopOf(heights, true); };
  bench::ReportTime("configure a drag of a top beside 1,200 distances / 300", besideDistances, 1'200, 300, 8);
  bench::ReportTime("the same of a top from which 1,200 heights are said / 300", withHeights, 1'200, 300, 60);
  // Unlike the two rows before, this one passes holes along a side: 20 and 10 for 400 and 100.
  bench::ReportTime("the same of a top with 400 dimensioned countersinks / 100", TimeTopOfCountersinks, 20, 10, 190);
  ReportRows("900 dimensioned holes, algorithm 1", 30, 0, QOR::ConfigureAlgorithm1, 50, 50);
  ReportRows("900 dimensioned holes, algorithm 2", 30, 0, QOR::ConfigureAlgorithm2, 60, 4);
  ReportRows("400 dimensioned countersunk holes, algorithm 1", 20, 0.5, QOR::ConfigureAlgorithm1, 150, 40);
  ReportRows("400 dimensioned countersunk holes, algorithm 2", 20, 0.5, QOR::ConfigureAlgorithm2, 100, 20);
  bench::ReportGrowth("a step of a drag beside relations: 1,000 / 10", TimeDragging, 1'000, 10, 3);
  // The sizes here are a yes and a no, passed as 1 and 0. The block without the Fixed edge is
  // timed first, and with it a step may take at most twice as long.
  bench::ReportGrowth("a step of faces tied to most others: one Fixed / none", TimeParting, true, false, 2);
}

const bench::Subject subject("relations", Run);

}  // namespace

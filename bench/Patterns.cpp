// A drag costs what it reaches of a pattern.

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Offset.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "support/Kernel.h"

namespace {

// One of a square of holes, which all follow. Their mouths may have chamfers, which are looked for.
double TimeConfiguringPatterned(int side, double chamfer) {
  const KernelSession session;
  QOR::Host host;
  const double spacing = 1000.0 / side;
  PlateShape shape = {.x = 1000, .y = 1000, .z = 10};
  for (int i = 0; i < side * side; ++i) {
    // The remainder gives the column and the whole quotient the row: with 10 per side the spacing
    // is 100, and hole 23 has its centre at (350, 250).
    shape.holes.push_back({(i % side + 0.5) * spacing, (i / side + 0.5) * spacing, 2, chamfer});
  }
  const int plate = MakePlate(shape);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  part.Call(QOR::slot::SetFindGeometricChamfers, chamfer > 0);
  const auto refer = [&](double x, double y, double z = 5) {
    return part.Call(QOR::slot::CreateReference, FaceAt(plate, {x, y, z}), 0);
  };
  QOR::Array<QOR::Array<int>> walls;
  for (const PlateShape::Hole& hole : shape.holes) {
    QOR::Array<int> faces = {refer(hole.x + 2, hole.y)};
    // The middle of the chamfer's slope: a chamfer of 1 on a hole of radius 2 gives a point 2.5
    // from the axis at a height of 9.5. Each hole then brings two faces into the pattern instead
    // of one.
    if (chamfer > 0) faces.Add(refer(hole.x + 2 + chamfer / 2, hole.y, 10 - chamfer / 2));
    walls.Add(faces);
  }
  part.Call(QOR::slot::CreateRectangularPattern, walls, side, side, spacing, spacing, refer(1000, 500),
            refer(500, 1000));
  // The wall of the first hole, whose centre is half a spacing from both sides.
  bench::SelectFace(part, FaceAt(plate, {spacing / 2 + 2, spacing / 2, 5}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

double TimePlainHoles(int side) { return TimeConfiguringPatterned(side, 0); }
double TimeChamferedHoles(int side) { return TimeConfiguringPatterned(side, 1); }

// All holes of a square of them get wider at once.
double TimeOffsettingPatterned(int side) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(side * side);
  QOR::InteractionHandle part = host.CreateInteraction();
  const double spacing = 1000.0 / side;
  QOR::Array<int> walls;
  QOR::Array<QOR::Array<int>> members;
  for (int i = 0; i < side * side; ++i) {
    walls.Add(FaceAt(plate, {(i % side + 0.5) * spacing + 2, (i / side + 0.5) * spacing, 5}));
    // The pattern takes references, one list for each hole, while the offset below takes the faces
    // themselves. Both are therefore kept, in the same order.
    members.Add({part.Call(QOR::slot::CreateReference, walls[i], 0)});
  }
  const int x = part.Call(QOR::slot::CreateReference, FaceAt(plate, {1000, 500, 5}), 0);
  const int y = part.Call(QOR::slot::CreateReference, FaceAt(plate, {500, 1000, 5}), 0);
  part.Call(QOR::slot::CreateRectangularPattern, members, side, side, spacing, spacing, x, y);
  // The normal of a hole's wall points to its axis, away from the material, so a negative offset
  // makes the hole wider: from a radius of 2 to 2.1.
  const QOR::Array<double> wider{-0.1};
  const int options = part.Call(QOR::slot::CreateOffsetFacesOptions), mark = part.Call(QOR::slot::CreateMark);
  return bench::Seconds([&] {
    if (part.Call(QOR::slot::OffsetFaces, walls, wider, options) != QOR::UpdateStatusModelChanged) std::abort();
    // Without this each run would start from the holes that the last one had widened. Its time is
    // part of what is measured.
    part.Call(QOR::slot::RollToMark, mark);
  });
}

// The sizes are holes along one side, so 50 and 10 stand for 2,500 and 100 holes, and 30 for 900.
// Only the milliseconds of the large size decide; the growth is just printed.
const bench::Subject subject("real parts: patterns", [] {
  bench::ReportTime("configure a drag of a patterned hole with algorithm 2: 2,500 / 100", TimePlainHoles, 50, 10, 100);
  bench::ReportTime("the same with chamfered holes", TimeChamferedHoles, 50, 10, 600);
  bench::ReportTime("offset all patterned holes: 900 / 100", TimeOffsettingPatterned, 30, 10, 110);
});

}  // namespace

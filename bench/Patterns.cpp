// A drag costs what it reaches of a pattern.

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "support/Kernel.h"

namespace {

// One of a square of holes, which all follow.
double TimeConfiguringPatterned(int side) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(side * side);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  const double spacing = 1000.0 / side;
  const auto refer = [&](double x, double y) {
    return part.Call(QOR::slot::CreateReference, FaceAt(plate, {x, y, 5}), 0);
  };
  QOR::Array<QOR::Array<int>> walls;
  for (int i = 0; i < side * side; ++i) {
    walls.Add({refer((i % side + 0.5) * spacing + 2, (i / side + 0.5) * spacing)});
  }
  part.Call(QOR::slot::CreateRectangularPattern, walls, side, side, spacing, spacing, refer(1000, 500),
            refer(500, 1000));
  bench::SelectFace(part, FaceAt(plate, {spacing / 2 + 2, spacing / 2, 5}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

void Configure() {
  bench::ReportGrowth("configure a drag of a patterned hole with algorithm 2: 2,500 / 100",
                      TimeConfiguringPatterned(50), TimeConfiguringPatterned(10), 60);
}

const bench::Subject subject("real parts: patterns", Configure);

}  // namespace

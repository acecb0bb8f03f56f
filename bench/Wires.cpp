#include <vector>

#include "Bench.h"
#include "Configuring.h"
#include "host/Array.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Profile.h"
#include "support/Kernel.h"

namespace {

// The first edge of a closed wire that goes up and down all the way.
double TimeConfiguringWire(int edges) {
  const KernelSession session;
  QOR::Host host;
  std::vector<Vec3> corners = {{0, -50, 0}, {0, 0, 0}};
  for (int i = 1; i < edges - 2; ++i) corners.push_back({10.0 * i, i % 2 ? 10.0 : 0.0, 0});
  corners.push_back({10.0 * (edges - 2), -50, 0});
  const int wire = MakeWire(corners, true);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetConfigureAlgorithm, QOR::ConfigureAlgorithm2);
  const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  part.Call(QOR::slot::CreateProfile, QOR::Array<int>{wire}, origin, normal, x);
  bench::SelectFace(part, EdgeAt(wire, {0, -25, 0}));
  return bench::TimeConfiguringDrag(part, {1, 0, 0});
}

void Drag() {
  bench::ReportGrowth("configure a drag of an edge of a wire: 1,000 edges / 100", TimeConfiguringWire(1'000),
                      TimeConfiguringWire(100));
}

const bench::Subject subject("wires", Drag);

}  // namespace

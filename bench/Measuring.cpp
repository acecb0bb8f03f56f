#include <cstdlib>

#include "Bench.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Dimension.h"
#include "host/slots/Reference.h"
#include "support/Kernel.h"

namespace {

// Between two corners of a plate.
double TimeMeasuring(int holes) {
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
  return bench::Seconds([&] {
    for (int i = 0; i < 20; ++i) {
      const int dimension = part.Call(QOR::slot::CreateDimension, definition);
      if (part.Call(QOR::slot::DimensionGetValue, dimension) != 1000) std::abort();
    }
  });
}

void MeasurePlates() {
  bench::Report("measure a distance: 10,000 holes / 10 holes", TimeMeasuring(10'000) / TimeMeasuring(10));
}

const bench::Subject measuring("measuring", MeasurePlates);

}  // namespace

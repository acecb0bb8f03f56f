// Measures a block: how far two of its corners are apart, across and up.

#include <cstdio>

#include "Bodies.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Dimension.h"
#include "host/slots/Reference.h"

using namespace QOR;

int main() {
  Host host;
  const int block = MakeBlock();
  InteractionHandle part = host.CreateInteraction();
  const int near = part.Call(slot::CreateReference, VertexAt(block, {0, 0, 0}), 0);
  const int far = part.Call(slot::CreateReference, VertexAt(block, {100, 60, 20}), 0);

  // The corners are 100, 60 and 20 apart along x, y and z. In this plane x runs across and z up,
  // so the 60 lies along the line of sight and does not count: 100 across, 20 up.
  DimensionDefinition definition;
  definition.dimensionEnds = {{DimensionEndTypeSimple, {near}}, {DimensionEndTypeSimple, {far}}};
  definition.dimensionPlane = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};  // seen from the front
  for (const DimensionType type : {DimensionTypeHorizontalDistance, DimensionTypeVerticalDistance}) {
    // The rest of the definition serves both dimensions unchanged.
    definition.dimensionType = type;
    const int dimension = part.Call(slot::CreateDimension, definition);
    std::printf("%s: %g\n", type == DimensionTypeHorizontalDistance ? "across" : "up",
                part.Call(slot::DimensionGetValue, dimension));
  }
}

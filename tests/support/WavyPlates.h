// Plates with a free-form top, and a housing that is free-form all about.
#pragma once

#include "kernel/geometry/Surface.h"
#include "support/Kernel.h"

// A wave over the plate of 100 x 60 and beyond, with x and y for parameters.
kernel::SurfacePtr MakeWave();
// The plate with the wave for its top. What stands on it or is sunk into it keeps its other faces.
int MakeWavyPlate(const PlateShape& shape = {});
// The same with the edge between the top and the right side (x = 100) round.
struct RoundedPlate {
  int body, top, fillet;
};
RoundedPlate MakeRoundedWavyPlate(double radius);

// 120 x 80, its sides and its top bulge, and all edges but those of the bottom are round: fillets run over fillets. The
// splines are of so many pieces each way.
int MakeRoundHousing(double height, int pieces = 3);

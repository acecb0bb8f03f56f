// Gives the round edge of a bent plate another radius, without staging an edit.

#include <cmath>
#include <cstdio>

#include "Bodies.h"
#include "host/EnumNames.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Blend.h"

using namespace QOR;

int main() {
  Host host;
  const int plate = MakeBentPlate({{0, 20}, {100, 20, 5}, {100, -20}}, 2);
  InteractionHandle part = host.CreateInteraction();

  // The corner at (100, 20) is rounded with 5, so its axis passes through (95, 15). The cosine and
  // sine of 45 degrees lead from there to the middle of the arc, about (98.54, 18.54).
  const double half = std::sqrt(0.5);
  const Array<int> fillet = {FaceAt(plate, {95 + 5 * half, 30, 15 + 5 * half})};
  Array<Array<BlendData>> chains;
  part.Call(slot::IdentifyBlends, fillet, BlendIdentifyTypeBlends, 0, chains);
  std::printf("radius %g: volume %.3f\n", chains[0][0].GetBlendParameters()[0], Volume(plate));

  // Nothing is undone in between, so 25 is asked of the plate as 8 left it.
  for (const double radius : {8.0, 25.0}) {
    part.Call(slot::EditBlendRadius, fillet, radius);
    std::printf("radius %g: volume %.3f, %s\n", radius, Volume(plate), EnumToName(part.Result()));
  }
}

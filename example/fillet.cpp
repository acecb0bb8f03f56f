// Gives a fillet another radius, without staging an edit.

#include <cmath>
#include <cstdio>

#include "host/EnumNames.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "support/Kernel.h"

using namespace QOR;

int main() {
  Host host;
  const int block = MakeFilletBlock(5);
  InteractionHandle part = host.CreateInteraction();

  const double half = std::sqrt(0.5);
  const int fillet = FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half});
  Array<Array<BlendData>> chains;
  part.Call(slot::IdentifyBlends, Array<int>{fillet}, BlendIdentifyTypeBlends, 0, chains);
  BlendData blend = chains[0][0];
  std::printf("radius %g: volume %.3f\n", blend.GetBlendParameters()[0], Volume(block));

  for (const double radius : {8.0, 25.0}) {
    blend.SetBlendParameters({radius, radius});
    part.Call(slot::CreateBlends, Array<BlendData>{blend});
    std::printf("radius %g: volume %.3f, %s\n", radius, Volume(block), EnumToName(part.Result()));
  }
}

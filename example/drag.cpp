// Drags the top of a drilled block step by step, then one half of a top that a groove divides: the other half follows.

#include <cstdio>

#include "host/Host.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

void Drag(InteractionHandle& part, int body, int face, std::initializer_list<double> heights) {
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
  const double start[] = {0, 0, 20}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragLinear, start, up, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  std::printf("  before     volume %9.2f\n", Volume(body));
  for (const double height : heights) {
    const double position[] = {0, 0, height};
    part.Call(slot::OperationStepDragLinear, position);
    part.Call(slot::OperationUpdate);
    std::printf("  at z = %2g  volume %9.2f\n", height, Volume(body));
  }
}

}  // namespace

int main() {
  Host host;
  {
    std::printf("the top of a block of 100 x 60 x 20 with a hole of radius 5:\n");
    InteractionHandle part = host.CreateInteraction();
    const int block = MakePlate({.holes = {{50, 30, 5}}});
    Drag(part, block, TopFace(block), {25, 27, 32, 25});
    part.Call(slot::OperationAbort);
    std::printf("  aborted    volume %9.2f\n", Volume(block));
  }
  std::printf("one half of a top that a groove divides, with faces in one plane kept together:\n");
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane, 1);
  const int block = MakeGroovedBlock();
  Drag(part, block, FaceAt(block, {20, 30, 20}), {25});
  part.Call(slot::OperationEnd);
}

// Drags the top of a drilled block step by step, then one rim of a channel, which the other one follows.

#include <cstdio>

#include "Bodies.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/Feature.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// A hole of radius 5 through the middle of the block.
void Drill(InteractionHandle& part, int block) {
  // The values describe one hole and must agree: it starts on the top at z = 20, points down,
  // opens at z = 0 and has one straight piece 20 long. A block of another height needs all of them
  // changed.
  HoleFeatureData hole;
  hole.holeType = HoleFeatureTypeThrough;
  hole.unders = {FaceAt(block, {1, 1, 20})};
  hole.origin = {50, 30, 20};
  hole.openEndOrigin = {50, 30, 0};
  hole.zAxis = {0, 0, -1};
  hole.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, 20, 5, 0, 0, {}}};
  part.Call(slot::CreateHoleFeature, hole);
}

// The face must be selected and the direction set before configuring, and configuring comes before
// the start. The operation is still open on return, so the caller has to abort or end it.
void Drag(InteractionHandle& part, int body, int face, double from, std::initializer_list<double> heights) {
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
  const double start[] = {0, 0, from}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragLinear, start, up, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  std::printf("  before     volume %9.2f\n", Volume(body));
  for (const double height : heights) {
    // Heights are positions along z, not distances from the last step: 32 followed by 25 moves the
    // face back down by 7.
    const double position[] = {0, 0, height};
    part.Call(slot::OperationStepDragLinear, position);
    part.Call(slot::OperationUpdate);
    // Printed after the update, so that the volume belongs to the height beside it.
    std::printf("  at z = %2g  volume %9.2f\n", height, Volume(body));
  }
}

}  // namespace

int main() {
  Host host;
  {
    std::printf("the top of a block of 100 x 60 x 20 with a hole of radius 5:\n");
    // This handle goes out of scope at the closing brace, before the interaction for the channel
    // is created.
    InteractionHandle part = host.CreateInteraction();
    const int block = MakeBlock();
    Drill(part, block);
    Drag(part, block, FaceAt(block, {1, 1, 20}), 20, {25, 27, 32, 25});
    part.Call(slot::OperationAbort);
    std::printf("  aborted    volume %9.2f\n", Volume(block));
  }
  std::printf("one rim of a channel, with faces in one plane kept together:\n");
  InteractionHandle part = host.CreateInteraction();
  // Has to be set before Drag configures the operation, as the second rim follows only through
  // this relation.
  part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane, 1);
  // The way goes down, across and up, and the thickness lies to its right, so the left wall fills
  // x = -3 to 0. That is why its rim is picked at x = -1.
  const int channel = MakeBentPlate({{0, 30}, {0, 0, 8}, {100, 0, 8}, {100, 30}}, 3);
  Drag(part, channel, FaceAt(channel, {-1, 30, 30}), 30, {35});
  part.Call(slot::OperationEnd);
}

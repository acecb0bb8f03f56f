// A boss is joined to a block and a slot cut into it; another block is hollowed out, and a third one gets its hole a
// second time. Each number can be checked by hand.

#include <cstdio>

#include "Bodies.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Body.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Shell.h"

using namespace QOR;

namespace {

// The top is pierced, so no wall is left there: walls of 2 leave a hollow of 96 x 56, but 18 deep
// and not 16.
void Hollow(InteractionHandle& part, int body, double thickness) {
  const int options = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{FaceAt(body, {50, 30, 20})});
  part.Call(slot::Shell, thickness, body, options);
}

void CopyHole(InteractionHandle& part, int body, int wall, double along) {
  const int hole = part.Call(slot::Copy, Array<int>{wall}, 0, part.Call(slot::CreateCopyOptions));
  Double4x4 placement;
  // placement is still the identity here, so the plate stays where it is. The shift is set
  // afterwards and concerns the copy alone.
  const int plate = part.Call(slot::CreateInstance, body, placement);
  placement.m[0][3] = along;
  part.Call(slot::InstanceSetTransform, hole, placement);
  part.Call(slot::PasteBody, hole, plate, part.Call(slot::CreatePasteOptions));
  // The body has to be asked for before its instance is destroyed.
  const int tool = part.Call(slot::InstanceGetBody, hole);
  part.Call(slot::DestroyObject, hole);
  part.Call(slot::DeleteBody, tool, 0);
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();

  const int block = MakeBlock();
  // The rod begins at z = 19, 1 below the top, so that the two bodies overlap. Of its 11, 10 stand
  // out and count.
  Paste(part, block, MakeRod({30, 30, 19}, 10, 11), PasteTypeAdd);
  std::printf("a block with a round boss       volume %9.2f = 120000 + 10 x pi x 10 x 10\n", Volume(block));
  // Centred on the top, the box cuts 5 deep. It is 80 long and runs past the block by 10 on both
  // sides, so the slot is open at its ends.
  Paste(part, block, MakeBox({70, 30, 20}, 10, 80, 10), PasteTypeSubtract);
  std::printf("  and a slot across it          volume %9.2f = the same - 10 x 60 x 5\n", Volume(block));

  const int box = MakeBlock();
  std::printf("a block of 100 x 60 x 20        volume %9.2f\n", Volume(box));
  Hollow(part, box, 2);
  std::printf("  walls of 2, open on top       volume %9.2f = 120000 - 96 x 56 x 18\n", Volume(box));

  const int plate = MakeBlock();
  Drill(part, plate, 30, 30, 5);
  std::printf("a block with a hole             volume %9.2f = 120000 - 20 x pi x 5 x 5\n", Volume(plate));
  CopyHole(part, plate, FaceAt(plate, {35, 30, 10}), 30);
  std::printf("  and the same hole 30 further  volume %9.2f = 120000 - 2 x 20 x pi x 5 x 5\n", Volume(plate));
}

// A block is hollowed out and rounded more; then a hole is drilled a second time. Each number can be checked by hand.

#include <cmath>
#include <cstdio>

#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Shell.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

void Hollow(InteractionHandle& part, int body, double thickness) {
  const int options = part.Call(slot::CreateShellOptions);
  part.Call(slot::ShellOptionsSetPierceFaces, options, Array<int>{TopFace(body)});
  part.Call(slot::Shell, thickness, body, options);
}

void CopyHole(InteractionHandle& part, int body, int wall, double along) {
  const int hole = part.Call(slot::Copy, Array<int>{wall}, 0, part.Call(slot::CreateCopyOptions));
  Double4x4 placement;
  const int plate = part.Call(slot::CreateInstance, body, placement);
  placement.m[0][3] = along;
  part.Call(slot::InstanceSetTransform, hole, placement);
  part.Call(slot::PasteBody, hole, plate, part.Call(slot::CreatePasteOptions));
  part.Call(slot::DestroyObject, hole);
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();

  const int box = MakeBlock();
  std::printf("a block of 100 x 60 x 20        volume %9.2f\n", Volume(box));
  Hollow(part, box, 2);
  std::printf("  walls of 2, open on top       volume %9.2f = 120000 - 96 x 56 x 18\n", Volume(box));

  const int rounded = MakeFilletBlock(3);
  const double half = std::sqrt(0.5);
  const int fillet = FaceAt(rounded, {97 + 3 * half, 30, 17 + 3 * half});
  std::printf("a block with one edge rounded   volume %9.2f = 120000 - 60 x (1 - pi / 4) x 3 x 3\n", Volume(rounded));
  part.Call(slot::EditBlendRadius, Array<int>{fillet}, 5.0);
  std::printf("  a radius of 5                 volume %9.2f = 120000 - 60 x (1 - pi / 4) x 5 x 5\n", Volume(rounded));

  const int plate = MakePlate({.holes = {{30, 30, 5}}});
  std::printf("a block with a hole             volume %9.2f = 120000 - 20 x pi x 5 x 5\n", Volume(plate));
  CopyHole(part, plate, FaceAt(plate, {35, 30, 10}), 30);
  std::printf("  and the same hole 30 further  volume %9.2f = 120000 - 2 x 20 x pi x 5 x 5\n", Volume(plate));
}

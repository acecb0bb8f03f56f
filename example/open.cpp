// Opens a body for editing: names one of its faces, places it, and takes a step back.

#include <cstdio>

#include "Bodies.h"
#include "host/EnumNames.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/Mark.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"

using namespace QOR;

int main() {
  Host host;
  const int block = MakeBlock();
  InteractionHandle part = host.CreateInteraction();

  const int top = part.Call(slot::CreateReference, FaceAt(block, {50, 30, 20}), 0);
  std::printf("face %d has the name %d, whatever happens to it\n", part.Call(slot::ReferenceGetEntity, top), top);

  // Taken right before the block is placed: rolling back to it undoes the placing, while the
  // reference made earlier stays.
  const int mark = part.Call(slot::CreateMark);
  part.Call(slot::CreateInstance, block, Double4x4());
  std::printf("placed: %d\n", part.Call(slot::GetInstanceCount));
  part.Call(slot::RollToMark, mark);
  std::printf("placed after undo: %d\n", part.Call(slot::GetInstanceCount));

  // No entity is wanted here, just the result. It belongs to the last call through this handle, so
  // it is read before any other one.
  part.Call(slot::ReferenceGetEntity, 0);
  std::printf("asked for a name that does not exist: %s\n", EnumToName(part.Result()));
}

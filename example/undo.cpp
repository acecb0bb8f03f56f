// Drags the top of a block, and takes the edit back and forth between two marks. Marks lie between edits: one that has
// ended stays staged until it is cleared.

#include <cstdio>

#include "Bodies.h"
#include "host/Host.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int block = MakeBlock();
  const auto tell = [block](const char* what) { std::printf("%-12s volume %.0f\n", what, Volume(block)); };
  const int before = part.Call(slot::CreateMark);
  tell("a block");

  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, FaceAt(block, {50, 30, 20}), 0));
  const double start[] = {0, 0, 20}, up[] = {0, 0, 1};
  part.Call(slot::OperationSetDragLinear, start, up, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  for (const double height : {22.0, 25.0}) {
    const double position[] = {0, 0, height};
    part.Call(slot::OperationStepDragLinear, position);
    part.Call(slot::OperationUpdate);
    tell("dragged");
  }
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);

  const int after = part.Call(slot::CreateMark);
  part.Call(slot::RollToMark, before);
  tell("undone");
  part.Call(slot::RollToMark, after);
  tell("done again");
}

// Says that a boss keeps its height, and drags the top that it stands on.

#include <cstdio>

#include "Bodies.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Host.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  const int plate = MakeBlock();
  Paste(part, plate, MakeBox({30, 30, 25}, 20, 20, 10), PasteTypeAdd);
  const int top = part.Call(slot::CreateReference, FaceAt(plate, {90, 50, 20}), 0);
  const int bossTop = part.Call(slot::CreateReference, FaceAt(plate, {30, 30, 30}), 0);
  part.Call(slot::AddSelectedReference, top);

  // If the top of the boss stays at z = 30, the first round gives 100 x 60 x 25 + 20 x 20 x 5 =
  // 152000. With the distance held it goes up to 35, and the boss keeps its 10: 154000.
  for (const bool isHeld : {false, true}) {
    // Created after the first round, so that the relation has a say in the second one alone.
    if (isHeld) part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bossTop});
    const double start[] = {90, 50, 20}, up[] = {0, 0, 1}, end[] = {90, 50, 25};
    part.Call(slot::OperationSetDragLinear, start, up, start);
    part.Call(slot::OperationConfigure);
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, end);
    part.Call(slot::OperationUpdate);
    std::printf("top +5 %s: volume %.0f\n", isHeld ? "with a distance to the boss" : "alone", Volume(plate));
    // Puts the top back to z = 20, from where the second drag starts as well.
    part.Call(slot::OperationAbort);
    part.Call(slot::OperationClear);
  }
}

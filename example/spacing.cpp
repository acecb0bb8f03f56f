// Drags the first of three holes in a row by 6. The others follow, unless their spacing may change: then the far end
// stays, or what the host fixes.

#include <cstdio>

#include "Bodies.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/Pattern.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// The holes are looked up anew on each call, so the line shows the model as it stands then. The
// label is padded to 32 characters to keep the numbers aligned.
void Print(InteractionHandle& part, int plate, const char* what) {
  Array<HoleFeatureData> holes;
  part.Call(slot::FindGeometricHoleFeatures, part.Call(slot::CreateFindGeometricHoleFeaturesOptions), Array<int>{plate},
            holes);
  std::printf("%-32s", what);
  for (const HoleFeatureData& hole : holes) std::printf(" %g", hole.origin.x);
  std::printf("\n");
}

}  // namespace

int main() {
  Host host;
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plate = MakeBlock();
  for (const double x : {20, 50, 80}) Drill(part, plate, x, 30, 4);
  // The holes are centred at y 30 with a radius of 4, so 24, 54 and 84 are points on the walls of
  // those at 20, 50 and 80.
  const auto refer = [&](double x) { return part.Call(slot::CreateReference, FaceAt(plate, {x, 30, 10}), 0); };
  const int first = refer(24), middle = refer(54), last = refer(84), side = refer(100);
  // One row of three, 30 apart, just as they were drilled: 50 - 20 and 80 - 50.
  const int row =
      part.Call(slot::CreateRectangularPattern, Array<Array<int>>{{first}, {middle}, {last}}, 3, 1, 30.0, 0.0, side, 0);
  Print(part, plate, "the holes stand at");

  part.Call(slot::AddSelectedReference, first);
  const auto drag = [&](const char* what) {
    // Taken before the drag and rolled back to after the print, so the next drag starts from the
    // same holes.
    const int mark = part.Call(slot::CreateMark);
    // From 0 to -6 on x, so the way is 6 against the given direction.
    const double origin[] = {0, 0, 0}, way[] = {1, 0, 0}, end[] = {-6, 0, 0};
    part.Call(slot::OperationSetDragLinear, origin, way, origin);
    part.Call(slot::OperationConfigure);
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, end);
    part.Call(slot::OperationUpdate);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    Print(part, plate, what);
    part.Call(slot::RollToMark, mark);
  };
  drag("the first by -6:");
  // Set between two drags, it lies before the mark of the next one, and rolling back to that mark
  // keeps it.
  part.Call(slot::FacePatternSetSpacingBehaviour, row, FacePatternSpacingBehaviourTypeChange);
  drag("when their spacing may change:");
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{middle});
  drag("and the middle one is fixed:");
}

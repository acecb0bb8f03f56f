// Drags one rim of a channel: the edit finds that the other one lies in the same plane.

#include <cstdio>

#include "Bodies.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

// Nothing is started or moved: the configure alone works out what would go along, so both rounds
// look at the same channel. The left rim is selected once, and that selection has to outlast the
// clear at the end of the first round.
int main() {
  Host host;
  const int channel = MakeBentPlate({{0, 30}, {0, 0, 8}, {100, 0, 8}, {100, 30}}, 3);
  const int left = FaceAt(channel, {-1, 30, 30}), right = FaceAt(channel, {101, 30, 30});
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, left, 0));

  for (const int level : {0, 1}) {
    // Has to be set before the configure, which looks for the relations.
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              level);
    const double start[] = {-1, 30, 30}, up[] = {0, 0, 1};
    part.Call(slot::OperationSetDragLinear, start, up, start);
    part.Call(slot::OperationConfigure);
    SolveInformation other;
    // Asked before the clear, while the operation is still configured.
    part.Call(slot::OperationGetSolveInformation, right, 0, other);
    const bool follows = other.geometryMobilityStatus == GeometryMobilityStatusCanMove;
    std::printf("%s coplanar faces: %d relation, the other rim %s\n", level ? "looking for" : "without",
                part.Call(slot::GetRelationCount), follows ? "follows" : "stays");
    part.Call(slot::OperationClear);
  }
}

// Drags one half of a top that a groove divides: the edit finds that the other half lies in the same plane.

#include <cstdio>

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
#include "support/Kernel.h"

using namespace QOR;

int main() {
  Host host;
  const int block = MakeGroovedBlock();
  const int left = FaceAt(block, {20, 30, 20}), right = FaceAt(block, {80, 30, 20});
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, left, 0));

  for (const int level : {0, 1}) {
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              level);
    const double point[] = {20, 30, 0}, up[] = {0, 0, 1}, start[] = {20, 30, 20};
    part.Call(slot::OperationSetDragLinear, point, up, start);
    part.Call(slot::OperationConfigure);
    SolveInformation other;
    part.Call(slot::OperationGetSolveInformation, right, 0, other);
    const bool follows = other.geometryMobilityStatus == GeometryMobilityStatusCanMove;
    std::printf("%s coplanar faces: %d relation, the other half %s\n", level ? "looking for" : "without",
                part.Call(slot::GetRelationCount), follows ? "follows" : "stays");
    part.Call(slot::OperationClear);
  }
}

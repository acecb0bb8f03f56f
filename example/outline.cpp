// Drags a corner of a rectangle that is drawn in a plane: its edges turn, or keep their directions when the host wants
// that. Then one edge is pulled off.

#include <cstdio>

#include "host/Array.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Profile.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

void PrintCorners(int wire) {
  int count = 0, *vertices = nullptr;
  BX_BODY_ask_vertices(wire, &count, &vertices);
  for (int i = 0; i < count; ++i) {
    int point = 0;
    BX_POINT_sf_s place;
    BX_VERTEX_ask_point(vertices[i], &point);
    BX_POINT_ask(point, &place);
    std::printf("  (%g, %g)", place.position.coord[0], place.position.coord[1]);
  }
  BX_MEMORY_free(vertices);
  std::printf("\n");
}

// A rectangle of 100 x 60, of which one entity is moved.
template <class Choose>
void Drag(Host& host, const char* what, OrthoLockingMode directions, OperationDetachMode detaching, Choose choose) {
  InteractionHandle part = host.CreateInteraction();
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}}, true);
  const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0}, way[] = {10, 5, 0};
  part.Call(slot::CreateProfile, Array<int>{wire}, origin, normal, x);
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  part.Call(slot::SetOrthoLockingMode, directions);
  part.Call(slot::SetOperationDetachMode, detaching);
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, choose(wire), 0));
  part.Call(slot::OperationSetDragLinear, origin, way, origin);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, way);
  part.Call(slot::OperationUpdate);
  part.Call(slot::OperationEnd);
  std::printf("%s\n", what);
  PrintCorners(wire);
}

}  // namespace

int main() {
  Host host;
  const auto corner = [](int wire) { return VertexAt(wire, {100, 60, 0}); };
  const auto edge = [](int wire) { return EdgeAt(wire, {100, 30, 0}); };
  Drag(host, "a corner moved by (10, 5):", OrthoLockingModeOff, OperationDetachModeOff, corner);
  Drag(host, "the same, with edges that keep their directions:", OrthoLockingModeLocalXYZ, OperationDetachModeOff,
       corner);
  Drag(host, "an edge pulled off by (10, 5):", OrthoLockingModeOff, OperationDetachModeOn, edge);
}

// Draws a rectangle in a plane and gives it a width and a height, which are then driven one after the other. In further
// drawings a corner is dragged, whose edges turn, or keep their directions when the host wants that, and an edge is
// pulled off.

#include <cstdio>

#include "Bodies.h"
#include "host/Array.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Profile.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// 100 x 60, from the origin.
struct Drawing {
  // The profile lies in the plane z = 0 with x to the right, as the corners of wire do. The
  // members are initialised before this body runs, so wire is there when the profile is made of
  // it.
  explicit Drawing(Host& host) : part(host.CreateInteraction()) {
    const double origin[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    part.Call(slot::CreateProfile, Array<int>{wire}, origin, normal, x);
  }

  int Refer(int entity) { return part.Call(slot::CreateReference, entity, 0); }

  void PrintCorners(const char* after) {
    std::printf("%s\n", after);
    int count = 0, *vertices = nullptr;
    // Asked anew on each call, as an edit can change the number of corners. The array comes from
    // the library and has to be given back below.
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

  const int wire = MakeOutline({{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}});
  InteractionHandle part;
};

// A dimension is a relation with a value. It holds in all edits until it is driven itself.
void DriveDimensions(Host& host) {
  Drawing drawing(host);
  InteractionHandle& part = drawing.part;
  // Edges are found by their middles in the drawing of 100 x 60, so this has to be done before the
  // first edit moves them.
  const auto refer = [&](const Point& middle) { return drawing.Refer(EdgeAt(drawing.wire, middle)); };
  const int left = refer({0, 30, 0}), right = refer({100, 30, 0});
  const int bottom = refer({50, 0, 0}), top = refer({50, 60, 0});
  // With the left and the bottom edge held, the change of a dimension has to come from the right
  // or the top one.
  for (const int side : {left, bottom}) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{side});
  const struct {
    const char* what;
    int relation;
    double value;
  } dimensions[] = {
      {"the width driven to 120:", part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{left, right}), 120},
      {"the height driven to 45:", part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{bottom, top}), 45},
  };
  // Each edit is ended, so the second one starts from 120 x 60. The width keeps its relation and
  // is not given again: the far corner goes from (100, 60) to (120, 60) and then to (120, 45).
  for (const auto& dimension : dimensions) {
    part.Call(slot::OperationSetDragRelationValue, dimension.relation);
    part.Call(slot::OperationConfigure);
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, dimension.relation, dimension.value);
    part.Call(slot::OperationUpdate);
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    drawing.PrintCorners(dimension.what);
  }
}

// Each call makes a drawing of its own, so no drag sees the result of another. The wire does not
// exist before that, which is why the caller passes a function that picks the entity and not the
// entity itself.
template <class Choose>
void Drag(Host& host, const char* what, OrthoLockingMode directions, OperationDetachMode detaching, Choose choose) {
  Drawing drawing(host);
  InteractionHandle& part = drawing.part;
  const double origin[] = {0, 0, 0}, way[] = {10, 5, 0};
  part.Call(slot::SetOrthoLockingMode, directions);
  part.Call(slot::SetOperationDetachMode, detaching);
  part.Call(slot::AddSelectedReference, drawing.Refer(choose(drawing.wire)));
  part.Call(slot::OperationSetDragLinear, origin, way, origin);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, way);
  part.Call(slot::OperationUpdate);
  part.Call(slot::OperationEnd);
  drawing.PrintCorners(what);
}

}  // namespace

int main() {
  Host host;
  DriveDimensions(host);
  const auto corner = [](int wire) { return VertexAt(wire, {100, 60, 0}); };
  const auto edge = [](int wire) { return EdgeAt(wire, {100, 30, 0}); };
  // The corner goes to (110, 65). Its neighbours stay at (100, 0) and (0, 60) here; with
  // directions kept they come along, to (110, 0) and (0, 65).
  Drag(host, "a corner moved by (10, 5):", OrthoLockingModeOff, OperationDetachModeOff, corner);
  Drag(host, "the same, with edges that keep their directions:", OrthoLockingModeLocalXYZ, OperationDetachModeOff,
       corner);
  Drag(host, "an edge pulled off by (10, 5):", OrthoLockingModeOff, OperationDetachModeOn, edge);
}

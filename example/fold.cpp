// Drags the plates of a folded sheet: the bend between them goes along, and both stay as thick as they are until the
// sheet gets another thickness. A section through it follows.

#include <cmath>
#include <cstdio>

#include "Bodies.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/Geometry.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Plate.h"
#include "host/slots/Reference.h"
#include "host/slots/Section.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// Finishes an operation that has been started: the update works out the new shape, the end keeps
// it. Staging and selection are then emptied, or the next Drag would take the face of this one
// along.
void Run(InteractionHandle& part) {
  part.Call(slot::OperationUpdate);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  part.Call(slot::ClearSelections);
}

// The drag starts at the origin and not on the face, so way serves both as direction and as the
// place where the step ends: (10, 0, 0) moves the face by 10 along x.
void Drag(InteractionHandle& part, int face, double x, double z) {
  const double start[] = {0, 0, 0}, way[] = {x, 0, z};
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
  part.Call(slot::OperationSetDragLinear, start, way, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, way);
  Run(part);
}

// The new thickness is given while staging, so there is no step between the start and the update
// in Run.
void Thicken(InteractionHandle& part, int sheet, double thickness) {
  part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{sheet}, Array<double>{thickness}, 0);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  Run(part);
}

// The length of all edges that a section has left of an instance.
double MeasureOutline(InteractionHandle& part, int section, int instance) {
  int made = 0;
  Array<int> sources, edges;
  part.Call(slot::SectionGetMapping, section, instance, made, &sources, &edges);
  double all = 0;
  for (int i = 0; i < edges.GetSize(); ++i) {
    int curve = 0;
    BX_INTERVAL_s interval;
    double length = 0;
    // The curve may go on past the ends of its edge, so the length is taken over the edge's own
    // interval.
    BX_EDGE_ask_curve(edges[i], &curve);
    BX_EDGE_find_interval(edges[i], &interval);
    BX_CURVE_find_length(curve, interval, &length);
    all += length;
  }
  return all;
}

}  // namespace

int main() {
  Host host;
  // The outline is the inner side of the bend: its faces lie at z = 2 and x = 103, and the 2 of
  // thickness go outwards to z = 0 and x = 105.
  const int sheet = MakeBentPlate({{0, 2}, {103, 2, 3}, {103, 40}}, 2);
  const int level = FaceAt(sheet, {50, 20, 0}), upright = FaceAt(sheet, {105, 20, 30});
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plates[] = {
      part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {50, 20, 2})}, Array<int>{level}, 2.0, Array<int>(), 0),
      part.Call(slot::MakePlate, 2, Array<int>{FaceAt(sheet, {103, 20, 30})}, Array<int>{upright}, 2.0, Array<int>(),
                0)};
  const int options = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
  // The inner radius, 3, inwards from x = 103 and z = 2 puts the axis at x = 100, z = 5.
  part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3.0);
  const int joint = part.Call(slot::MakeConnector, 3, plates[0], plates[1], options);

  const int instance = part.Call(slot::CreateInstance, sheet, Double4x4());
  const int plane = part.Call(slot::CreatePlane, PlaneData{{0, 20, 0}, {0, 1, 0}});
  const int section = part.Call(slot::CreateSection, part.Call(slot::CreateReference, plane, 0));
  int made = 0;
  // Made once, before the first print. Later prints ask the same section for its edges anew.
  part.Call(slot::SectionGenerateGeometry, section, instance, made, nullptr, nullptr);

  const auto print = [&](const char* what) {
    Position axis;
    Direction along;
    part.Call(slot::ConnectorAskAxis, joint, axis, along);
    std::printf("%-28s bend about x = %ld, z = %ld, plates %g and %g thick, volume %.2f, outline %.2f\n", what,
                std::lround(axis.x), std::lround(axis.z), part.Call(slot::PlateGetThickness, plates[0]),
                part.Call(slot::PlateGetThickness, plates[1]), Volume(sheet), MeasureOutline(part, section, instance));
  };
  print("as it is:");
  // Each edit starts from the sheet as the last one left it: with 3 kept to the inner faces, the
  // axis goes from x = 100 to 110, and after that from z = 5 to 0.
  Drag(part, upright, 10, 0);
  print("upright plate 10 further:");
  Drag(part, level, 0, -5);
  print("level plate 5 lower:");
  Thicken(part, sheet, 3);
  print("3 thick:");
}

// Drags the plates of a folded sheet: the bend between them goes along, and both stay as thick as they are.

#include <cstdio>

#include "host/Array.h"
#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/Host.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/Operation.h"
#include "host/slots/Plate.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/FoldedSheets.h"
#include "support/Kernel.h"

using namespace QOR;

namespace {

void Drag(InteractionHandle& part, int face, double x, double z) {
  const double start[] = {0, 0, 0}, way[] = {x, 0, z};
  part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, face, 0));
  part.Call(slot::OperationSetDragLinear, start, way, start);
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragLinear, way);
  part.Call(slot::OperationUpdate);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  part.Call(slot::ClearSelections);
}

}  // namespace

int main() {
  Host host;
  const int sheet = MakeFoldedSheet(100, 40, {{1, 0, 40, 0, 40}});
  const int level = FaceAt(sheet, {50, 20, 0}), upright = FaceAt(sheet, {105, 20, 30});
  InteractionHandle part = host.CreateInteraction();
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int plates[] = {
      part.Call(slot::MakePlate, 1, Array<int>{FaceAt(sheet, {50, 20, 2})}, Array<int>{level}, 2.0, Array<int>(), 0),
      part.Call(slot::MakePlate, 2, Array<int>{FaceAt(sheet, {103, 20, 30})}, Array<int>{upright}, 2.0, Array<int>(),
                0)};
  const int options = part.Call(slot::CreateConnectorOptions);
  part.Call(slot::ConnectorOptionsSetAxisType, options, ConnectorAxisTypeInsidePlusOffset);
  part.Call(slot::ConnectorOptionsSetAxisOffset, options, 3.0);
  const int joint = part.Call(slot::MakeConnector, 3, plates[0], plates[1], options);

  const auto print = [&](const char* what) {
    Position axis;
    Direction along;
    part.Call(slot::ConnectorAskAxis, joint, axis, along);
    std::printf("%-28s bend about x = %.0f, z = %.0f, plates %g and %g thick, volume %.2f\n", what, axis.x, axis.z,
                part.Call(slot::PlateGetThickness, plates[0]), part.Call(slot::PlateGetThickness, plates[1]),
                Volume(sheet));
  };
  print("as it is:");
  Drag(part, upright, 10, 0);
  print("upright plate 10 further:");
  Drag(part, level, 0, -5);
  print("level plate 5 lower:");
}

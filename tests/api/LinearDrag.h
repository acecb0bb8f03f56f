/*
 * Starts and steps a linear drag of the host's current selection; the selection has to be made
 * before the start, and a step belongs after a start that returned true.
 */
#pragma once

#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/Operation.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Kernel.h"

// Drags what the host has selected along a line through the origin.
inline bool StartLinearDrag(QOR::InteractionHandle& part, const Vec3& direction) {
  const double origin[] = {0, 0, 0}, way[] = {direction.x, direction.y, direction.z};
  part.Call(QOR::slot::OperationSetDragLinear, origin, way, origin);
  // Configuring can refuse the drag, and then the operation is not started.
  if (!part.Call(QOR::slot::OperationConfigure)) return false;
  part.Call(QOR::slot::OperationStart);
  return part.Result() == QOR::ResultTypeSuccess;
}

inline QOR::UpdateStatus StepLinearDrag(QOR::InteractionHandle& part, const Vec3& place) {
  const double position[] = {place.x, place.y, place.z};
  part.Call(QOR::slot::OperationStepDragLinear, position);
  return part.Call(QOR::slot::OperationUpdate);
}

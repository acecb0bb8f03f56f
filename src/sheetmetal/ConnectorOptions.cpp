/*
 * Reads, writes, compares and changes the axis offset and axis type for new connectors.
 */
#include "sheetmetal/ConnectorOptions.h"

#include "common/Comparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/ValueOrderings.h"
#include "host/Result.h"

namespace VOVERAD019 {

bool ConnectorSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("axisOffset", axisOffset) && io.DoIOEnum("axisType", axisType);
}

int ConnectorSettings::Compare(const ConnectorSettings& other, int) const {
  // The type counts only when the offsets compare as equal.
  const int difference = CompareLinear(axisOffset, other.axisOffset);
  return difference ? difference : CompareNumbers(axisType, other.axisType);
}

void ConnectorOptions::SetAxisOffset(double offset) {
  if (offset != GetSettings().axisOffset) ChangeSettings().axisOffset = offset;
}

QOR::ResultType ConnectorOptions::SetAxisType(QOR::ConnectorAxisType type) {
  // The bounds are the enum's first and last accepted values, so a type added beyond them is
  // refused until they are moved.
  if (type < QOR::ConnectorAxisTypeDefault || type > QOR::ConnectorAxisTypeOutsidePlusOffset) {
    return QOR::ResultTypeNotFound;
  }
  if (type != GetSettings().axisType) ChangeSettings().axisType = type;
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019

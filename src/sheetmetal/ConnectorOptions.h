#pragma once

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

struct ConnectorSettings {
  static constexpr QOR::ObjectType kType = QOR::ObjectTypeConnectorOptions;
  static constexpr const char* kElement = "ConnectorOptions";

  double axisOffset = 0;
  QOR::ConnectorAxisType axisType = QOR::ConnectorAxisTypeDefault;

  bool DoIO(SnapshotXMLIO& io);
  int Compare(const ConnectorSettings& other, int mode) const;
};

// Where the axis of a new connector lies.
class ConnectorOptions : public OptionsObject<ConnectorOptions, ConnectorSettings> {
 public:
  explicit ConnectorOptions(Interaction* interaction) : OptionsObject(interaction) {}

  // Only new values are reported.
  void SetAxisOffset(double offset);
  QOR::ResultType SetAxisType(QOR::ConnectorAxisType type);  // unknown ones change nothing
};

}  // namespace VOVERAD019

#pragma once

#include "adaptors/kernel/BXUtils.h"
#include "sheetmetal/ConnectorProperties.h"

namespace VOVERAD019 {

class ConnectorPropertiesTester {
 public:
  // The attribute goes from the model; the properties still name it.
  static void TestDelete(const ConnectorProperties& properties) { BXUtils().EntityDelete(properties.TestGetAttrib()); }
};

}  // namespace VOVERAD019

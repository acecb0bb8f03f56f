#include "diagnostics/InfoCollector.h"

namespace VOVERAD019 {

InfoCollector::InfoCollector() = default;
InfoCollector::~InfoCollector() = default;

}  // namespace VOVERAD019

#include "sheetmetal/ThreeDSketch.h"

namespace VOVERAD019 {

void ThreeDSketch::SetOwningPart(Part* part) {
  if (part == part_) return;
  NotifyModified();
  part_ = part;
}

}  // namespace VOVERAD019

#include "sheetmetal/Profile.h"

namespace VOVERAD019 {

void Profile::SetOwningPart(Part* part) {
  if (part == part_) return;
  NotifyModified();
  part_ = part;
}

}  // namespace VOVERAD019

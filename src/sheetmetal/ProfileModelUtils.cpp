#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

ProfileModelUtils::ProfileModelUtils() = default;
ProfileModelUtils::~ProfileModelUtils() = default;

}  // namespace VOVERAD019

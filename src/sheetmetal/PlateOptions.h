#pragma once

#include "host/Enums.h"
#include "interaction/base/OptionsObject.h"

namespace VOVERAD019 {

// How a plate is made of faces.
QOR_OPTIONS_WITHOUT_SETTINGS(PlateOptions)

}  // namespace VOVERAD019

#pragma once

#include "host/EnumNames.h"

namespace VOVERAD019 {

struct KernelVersion;

KernelVersion GetToolkitVersion();

// The names that files use for the classes of the kernel and the toolkit, for example "BX_CLASS_face". Any other name
// reads as the null class.
const QOR::EnumTable& GetBXClassNames();

}  // namespace VOVERAD019

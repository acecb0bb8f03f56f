/*
 * Compiles the pointer version of SharedBlocks that the header declares extern.
 */
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

template class SharedBlocks<void*>;

}  // namespace VOVERAD019

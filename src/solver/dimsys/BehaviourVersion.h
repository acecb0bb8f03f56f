#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

// How the constraint library is to behave, so that a model is solved as it was by the interface version that its
// interaction was made with. A developer can choose for interactions of the host's own version with
// QOR_DEBUG_QS3X_VERSION.
int GetQS3XVersion(QOR::Version interactionVersion, QOR::Version currentVersion);

// Of the library's interface that this is built against.
void GetQS3XLibraryVersion(int& major, int& minor, int& patch);

}  // namespace VOVERAD019

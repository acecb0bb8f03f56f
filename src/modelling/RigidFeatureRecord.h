#pragma once

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "modelling/PatchFaces.h"

namespace VOVERAD019 {

// How the faces of a rigid feature come back into the model: the host has made a tool body of them.
struct RigidFeatureRecord {
  RPFReintegrateData data;
  QORBody toolBody;            // null when the host has made none
  bool forceRecreate = false;  // the host wants it removed and made anew
};

// Asks the host, which makes the body in the interaction's own partition. A replaced feature may get another number of
// faces. Who asks ends the body and the mapping data, whatever the answer.
QOR::ResultType AskHostForToolBody(Interaction& interaction, int feature, bool isReplaced, RigidFeatureRecord& record);
void EndToolBody(Interaction& interaction, RigidFeatureRecord& record);

}  // namespace VOVERAD019

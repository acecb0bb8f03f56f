// Puts a tool where its boundary does not find its way over the body: beyond a rim, over half a hole, into something
// taller.
#pragma once

#include "toolkit/change/Around.h"

namespace toolkit {

// The net holds the tool alone, in its place, and the whole solid afterwards. The tool stands on the faces in whose
// planes its boundary lies, whether it has room there or not; what then runs into each other is cut. False when that
// does not work out, or the tool does not touch the body.
bool LayOnBody(Net& net, int body);

}  // namespace toolkit

// Puts a tool where its boundary does not find its way over the body: beyond a rim, over half a hole, into something
// taller.
#pragma once

#include "toolkit/change/reading/Around.h"
#include "toolkit/edit/Ends.h"

namespace toolkit {

// The net holds the tool alone, in its place, and the whole solid afterwards. The tool stands on the faces in whose
// planes its boundary lies, whether it has room there or not; a closed one just stands in its place. What then runs
// into each other is cut. False when that does not work out, when the tool changes nothing or does not touch the body,
// or does not add or subtract as the KYM::PasteType tells.
bool LayOnBody(Net& net, const Turns& turns, int body, int type);

}  // namespace toolkit

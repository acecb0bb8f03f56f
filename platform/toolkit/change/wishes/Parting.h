// What stands on a face and reaches its rim.
#pragma once

#include "toolkit/change/reading/Motion.h"

namespace toolkit {

// A boss that stands level with the side of its plate goes on into it there. Where such a thing comes away from the
// rim, the face beneath comes between the two: the edge that they have in common becomes a foot and a rim, which still
// lie on each other.
void PartFromRims(kernel::Net& net, const Motions& motions);
// Whether something comes away from a rim and has not parted, since the ends of its fillets are in the way.
bool HangsOnRims(const kernel::Net& net, const Motions& motions);

}  // namespace toolkit

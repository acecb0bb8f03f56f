// Faces that have nothing to do with each other give at once what they give one after the other.
#pragma once

#include "toolkit/change/wishes/Targets.h"
#include "toolkit/tracking.h"

namespace toolkit {

// As `ChangeFaces`, but what is refused at once is tried in turn. Each part is judged as if it were alone, so that what
// is in the way of one of them need not be put right together with all that moves elsewhere.
void ChangeAtOnceOrInTurn(const Wishes& wishes, double tolerance, const KYM_FACE_change_o_s& options, Tracker& tracker);

}  // namespace toolkit

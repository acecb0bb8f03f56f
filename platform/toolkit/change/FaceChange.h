// The face change, for the edits that are made of it.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "toolkit/change/Targets.h"
#include "toolkit/tracking.h"

namespace toolkit {

// Refuses what does not work out; then some of the bodies may have changed already.
void ChangeFaces(const Wishes& wishes, double tolerance, const KYM_FACE_change_o_s& options, Tracker& tracker);

}  // namespace toolkit

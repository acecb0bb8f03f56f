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

// Round faces that were parted in halves stand in the way of what comes to cross the lines between them. Some faces,
// and those beside them, become whole where nothing tells the halves apart. Empty when there are none.
std::vector<kernel::Event> JoinHalves(std::span<const int> faces, const std::function<bool(int, int)>& mayJoin);

}  // namespace toolkit

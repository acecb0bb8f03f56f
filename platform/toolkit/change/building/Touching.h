// Edges of one face that come together in a place without crossing.
#pragma once

#include "toolkit/change/reading/Around.h"

namespace toolkit {

// Gives an edge a corner with each other one of its faces that it touches. False where it touches none, or crosses one.
bool JoinTouches(Net& net, int edge);

}  // namespace toolkit

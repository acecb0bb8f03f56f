// Faces that go along with others though nobody asks for it.
#pragma once

#include "toolkit/change/Targets.h"

namespace toolkit {

// The chamfer of a boss and the tip of a drilled hole go round one axis with the wall. When the wall is moved aside
// they have no place beside it any more: they go along, where nothing else holds them. So does a fillet that runs from
// a face to an open edge.
void AddCompanions(Wishes& wishes);

}  // namespace toolkit

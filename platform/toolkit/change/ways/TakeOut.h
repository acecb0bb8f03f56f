// What ways share that deal with faces that others have passed.
#pragma once

#include "toolkit/change/ways/Ways.h"

namespace toolkit {

// Of what was passed, some have turned their outside in; the others go.
bool TakeOut(Case& change, const Passings& passed, const std::set<int>& turned);
// Where none may go for a neighbour that grows, faces may change places, or look the other way.
bool TurnOver(Case& change, const Passings& passed, const Proposal& proposal);

}  // namespace toolkit

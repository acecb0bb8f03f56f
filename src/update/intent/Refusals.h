#pragma once

#include <string>
#include <vector>

#include "common/Refusal.h"
#include "host/Names.h"

namespace VOVERAD019 {

class Object;
class Solver;

// By relations and classes that would not hold: their names, and the entities between which they are to hold.
Refusal RefusedFor(const std::vector<const Object*>& broken, const std::string& reason);

// Where only a code has come up; none where that says nothing more than its name.
Refusal RefusedWith(QOR::ResultType code);
Refusal RefusedToConfigure(QOR::ResultType code);

// By a solver without a solution. It names what must hold and cannot.
Refusal WhyNotSolved(const Solver& solver);
Refusal WhyNotConfigured(const Solver& solver);

}  // namespace VOVERAD019

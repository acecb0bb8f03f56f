#pragma once

#include <set>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class Object;

// What the host has said and does not hold in the model as it is. An edit that is not about it is done without it:
// nothing moves for it, and it keeps the value that it was told.
std::set<const Object*, TaggedEntityPtrLessThan> FindOpenIntent(Interaction& interaction);

// Of a relation or a class, whether it holds by itself.
bool Holds(Object& object);

}  // namespace VOVERAD019

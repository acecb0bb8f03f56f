#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Mirror;
class Reference;
class Relation;

// The first references that two mirrors repeat at the same place. False, and no pair, when they are not built alike.
bool GetPairedMirrorReferences(const Mirror& first, const Mirror& second, std::vector<Reference*>& pair);

}  // namespace VOVERAD019

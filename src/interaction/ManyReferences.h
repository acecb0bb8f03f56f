#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
struct RefDefPair;

// Makes references to those that have none, as far as they can have one. For thousands this is quicker than one by one:
// each step is done for all of them before the next step begins.
void CreateReferences(Interaction& interaction, const std::vector<RefDefPair>& pairs);

}  // namespace VOVERAD019

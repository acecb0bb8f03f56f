#pragma once

#include <set>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class StructureObject;

// What standardising has done to the structures of an interaction.
struct StandardisedStructures {
  using StructureSet = std::set<StructureObject*, TaggedEntityPtrLessThan>;
  StructureSet changed, created;
};

// Says outright where mirrors nest. One whose members all stand on one side of a larger one takes their place there,
// and its image, which is made, takes that of their partners. False when an image cannot be made: what was done until
// then is for the caller to undo.
bool StandardiseStructure(Interaction& interaction, StandardisedStructures& done);

}  // namespace VOVERAD019

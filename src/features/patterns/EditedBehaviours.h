#pragma once

#include <map>
#include <optional>

#include "features/patterns/StructureObject.h"

namespace VOVERAD019 {

// How an edit lets a structure change, whatever the host has said of it.
struct EditedBehaviour {
  std::optional<StructureObject::Behaviour> behaviour;
  std::optional<QOR::FacePatternSpacingBehaviourType> spacing;
};

// By the id of the structure. The running edit owns them, and they end with it; null between edits.
using EditedBehaviours = std::map<int, EditedBehaviour>;
EditedBehaviours* GetEditedBehaviours(const Interaction& interaction);

}  // namespace VOVERAD019

#pragma once

#include <set>

#include "host/Names.h"

namespace VOVERAD019 {

class Corner;
class EntityChangesForUpdate;
class UpdateManager;

// Moves the thickness faces of a corner, level by level.
class GeneralCornerUpdateHelper {
 public:
  GeneralCornerUpdateHelper(Corner& corner, UpdateManager& update, bool isEdited, int topLevel,
                            const EntityChangesForUpdate& changes);
  ~GeneralCornerUpdateHelper();

  // Faces that have been seen keep their change. False when the corner cannot stay one.
  bool UpdateThicknessFacePositions(EntityChangesForUpdate& changes, std::set<int>& seen, double gap,
                                    QOR::ResultType& result);
};

}  // namespace VOVERAD019

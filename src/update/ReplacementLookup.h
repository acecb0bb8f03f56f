#pragma once

#include <map>

namespace VOVERAD019 {

class Interaction;
class OperationsManager;

// Which faces the staged operation replaces, and by what.
class ReplacementLookup {
 public:
  virtual ~ReplacementLookup() = default;

  // From what the operations say. The map names the tool bodies of rigid features. False when a replacement fails.
  bool BuildReplacementData(Interaction& interaction, OperationsManager& operations,
                            const std::map<int, int>& toolBodies);
  void ProcessFacesForReplacementLimitations(Interaction& interaction);
  bool HasEntitiesBeingReplaced() const;

  int IsBeingReplaced(int entity) const;                         // by this entity; 0 when it is not
  int IsDependentOffsetOfEntityBeingReplaced(int entity) const;  // of this one; 0 when it is not
  bool IsReplacingRPF(int feature) const;
};

}  // namespace VOVERAD019

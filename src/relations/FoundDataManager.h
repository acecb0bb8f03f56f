#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Interaction;
class Object;
class Relation;
class VirtualVertex;

// Knows for everything that was found whether the host, or a configure, has relaxed it.
class FoundDataManager {
 public:
  FoundDataManager();
  ~FoundDataManager();

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }

  bool IsRelaxed(const EquivalenceClass* equivalenceClass) const;
  bool IsRelaxed(const Relation* relation) const;
  bool IsRelaxed(const VirtualVertex* vertex) const;
  bool IsMembershipRelaxed(const Object* member, const Object* parent) const;

 private:
  Interaction* interaction_ = nullptr;
};

// While it lives nothing counts as relaxed.
class FoundDataRelaxedQueryDisabler {
 public:
  explicit FoundDataRelaxedQueryDisabler(Interaction& interaction);
  ~FoundDataRelaxedQueryDisabler();
  FoundDataRelaxedQueryDisabler(const FoundDataRelaxedQueryDisabler&) = delete;
  FoundDataRelaxedQueryDisabler& operator=(const FoundDataRelaxedQueryDisabler&) = delete;

 private:
  Interaction& interaction_;
};

}  // namespace VOVERAD019

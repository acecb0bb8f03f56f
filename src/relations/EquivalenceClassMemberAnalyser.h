#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Object;

// Answers who is a member of what: classes hold references and classes, relations their references.
class EquivalenceClassMemberAnalyser {
 public:
  // Also through classes between the two, unless only direct members count.
  static bool IsExistingMembership(const Object* parent, const Object* member, bool isDirectOnly);
  static std::vector<EquivalenceClass*> GetParents(const Object* member);
  static std::vector<EquivalenceClass*> GetAllParents(const Object* member);                        // and theirs
  static EquivalenceClass* FindParentOfType(const Object* member, QOR::EquivalenceClassType type);  // the nearest
};

}  // namespace VOVERAD019

#include "interaction/base/Orderings.h"

#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

bool TaggedEntityPtrLessThan::operator()(const TaggedEntity* a, const TaggedEntity* b) const {
  if (!a || !b) return !a && b;
  return a->GetTag() < b->GetTag();
}

}  // namespace VOVERAD019

#include "relations/Relation.h"

namespace VOVERAD019 {

Relation::~Relation() = default;

}  // namespace VOVERAD019

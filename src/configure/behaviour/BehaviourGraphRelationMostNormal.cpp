/*
 * Labels the relation with its type name under a heading of its own, without the object text that
 * the base class uses.
 */
#include "configure/behaviour/BehaviourGraphRelationMostNormal.h"

#include "host/EnumNames.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

std::string BehaviourGraphRelationMostNormal::GetDebugString() const {
  return std::string("Most Normal Relation \n") + QOR::EnumToName(GetRelation().GetRelationType());
}

}  // namespace VOVERAD019

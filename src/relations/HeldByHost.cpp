/*
 * Looks up the reference of an entity in the interaction's map and goes through the objects that
 * use it until one of them pins it.
 */
#include "relations/HeldByHost.h"

#include <algorithm>

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019 {

bool IsHeldByHost(Interaction& interaction, int entity) {
  const Reference* const reference = BaseOf(&interaction)->FindInReferenceMap(entity, nullptr);
  // An entity without a reference is not held, nor does a relaxed fixed relation count.
  return reference && std::ranges::any_of(reference->GetUsingObjects(), [](const Object* user) {
           const auto* const relation = dynamic_cast<const Relation*>(user);
           const auto* const rule = dynamic_cast<const Rule*>(user);
           return (relation && relation->GetRelationType() == QOR::RelationTypeFixed && !relation->IsRelaxed()) ||
                  (rule && rule->IsApplicationDefined());
         });
}

}  // namespace VOVERAD019

/*
 * Sorts an entity by a chain of questions to the interaction, each asked only if the earlier
 * answers allow it, so that the expansion knows which connections to look for. The members are
 * initialised in the order of their declaration, and the later ones read the earlier ones, so that
 * order must be kept in the header.
 */
#include "configure/purity/PureEntityKind.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"

namespace VOVERAD019 {

// Each question is asked only where the earlier ones leave it open.
PureEntityKind::PureEntityKind(Interaction& interaction, int entity)
    : isFace(BaseOf(interaction).GetBXUtils().EntityIsFace(entity)),
      isProfileEdge(!isFace && BaseOf(interaction).EntityIsProfileEdge(entity)),
      isSketchEdge(!isFace && !isProfileEdge && BaseOf(interaction).IsSketchEntity(entity) &&
                   BaseOf(interaction).GetBXUtils().EntityIsEdge(entity)),
      isWireVertex(!isFace && !isProfileEdge && !isSketchEdge &&
                   BaseOf(interaction).EntityIsProfileOrSketchVertex(entity)) {
  // A wire vertex goes on from here, as it may also head a class or have points. For faces and
  // edges the remaining members keep their default of false.
  if (isFace || isProfileEdge || isSketchEdge) return;
  isClassHead = BaseOf(interaction).IsEntityReferenceEquivalenceClassHead(entity, nullptr);
  hasControlPoints = !isClassHead && ControlPoint::IsControlPointEntity(&interaction, entity);
  hasInterpolationPoints =
      !isClassHead && !hasControlPoints && InterpolationPoint::IsInterpolationPointEntity(&interaction, entity);
}

bool PureEntityKind::IsPatternMember(Interaction& interaction, int entity) {
  // Without patterns in the interaction, the search through the references is spared.
  return !BaseOf(interaction).GetPatterns().empty() &&
         std::ranges::any_of(Reference::FindInteractionReferences(&interaction, entity),
                             [](const Reference* reference) { return reference->GetPatternCount() > 0; });
}

}  // namespace VOVERAD019

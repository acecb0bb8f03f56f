/*
 * FindInstancesOf picks the instances that share a wire body with a drawing, and PlaceAnew makes
 * such instances choose their body again from what their part now offers.
 */
#include "sheetmetal/PlacedDrawings.h"

#include <algorithm>

#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "sheetmetal/WireDrawing.h"

namespace VOVERAD019 {

std::vector<Instance*> FindInstancesOf(const WireDrawing& drawing) {
  std::vector<Instance*> instances = BaseOf(drawing.GetInteraction())->GetInstances();
  std::erase_if(instances, [&drawing](const Instance* instance) {
    const std::vector<QORBody>& placed = instance->GetQORPart().GetParentBodies();
    // One shared body is enough to keep an instance. An instance that places no bodies is dropped.
    return std::ranges::find_first_of(placed, drawing.GetWireBodies()) == placed.end();
  });
  return instances;
}

void PlaceAnew(const std::vector<Instance*>& instances) {
  for (Instance* const instance : instances) {
    const std::vector<QORBody> placed = instance->GetQORPart().GetParentBodies();
    // It stays with its part, where that is left.
    const Part* const part = instance->GetQORPart().GetPart();
    // Without a part the first candidate is taken. When no candidate belongs to the part, the
    // instance keeps its body.
    const auto body = std::ranges::find_if(placed, [&](const QORBody& candidate) {
      return !part || QORPart(instance->GetInteraction(), candidate, false).GetPart() == part;
    });
    if (body != placed.end()) instance->ReplaceBody(*body);
  }
}

}  // namespace VOVERAD019

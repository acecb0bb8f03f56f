#include "configure/algorithm2/ConnectedSheetMetal.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

bool ConnectedSheetMetal::AddConnectedSheetMetalData(const RefDefPair& pair) {
  const int entity = pair.entity;
  if (manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return true;
  if (kernel_.EntityIsFace(entity)) {
    if (interaction_.Model()->FaceIsLayerFace(entity)) return AddConnectedSheetMetalLayerFace(entity);
    return !interaction_.Model()->FaceIsThicknessFace(entity) || AddConnectedSheetMetalThicknessFace(entity);
  }
  const bool isOfConstruction = !manager_.GetCoordinateSystemsOfRefDefPair(pair).empty() ||
                                !manager_.GetBendConstructionsOfRefDefPair(pair).empty() ||
                                !manager_.GetPlateConstructionsOfRefDefPair(pair).empty();
  return !isOfConstruction || AddConnectedConstructions(pair);
}

void ConnectedSheetMetal::AddConnectedSlotdogData(const RefDefPair& pair) {
  std::vector<Slotdog> slots;
  if (pair.instance || !kernel_.EntityIsFace(pair.entity) || !interaction_.FaceFindSlotdogs(pair.entity, slots)) return;
  for (const Slotdog& slot : slots) ProcessSlotdog(slot);
}

// Cuts over bends whose faces the edit moves as one.
bool ConnectedSheetMetal::ProcessSelectedWrapCuts() {
  return std::ranges::all_of(interaction_.GetWrapCuts(), [this](WrapCut* cut) { return ProcessIfSelected(*cut); });
}

bool ConnectedSheetMetal::ProcessWrapCutsOfConnector(int connector) {
  std::vector<WrapCut*> cuts;
  interaction_.ConnectorIsInWrapCut(connector, cuts);
  return std::ranges::all_of(cuts, [this](WrapCut* cut) { return ProcessWrapCut(*cut); });
}

void ConnectedSheetMetal::DetermineContourFlangeEdits() {
  if (!interaction_.GetContourFlanges().empty()) DetermineEditsOfFlanges();
}

}  // namespace VOVERAD019

#include "api/Constructions.h"

#include <algorithm>

#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

ConfigureManagerBase* GetConstructingConfigure(const Interaction& interaction) {
  if (QOR::APISupport::GetApiLevel() <= 1) return nullptr;
  const UpdateManager* const update = BaseOf(interaction).GetUpdateManager();
  ConfigureManagerBase* const configure = update ? update->GetConfigureManager() : nullptr;
  return configure && configure->IsCPFConstructionCallbackInProgress() ? configure : nullptr;
}

bool CanCreateBendConstruction(Interaction& interaction, int connector) {
  const SharedList<ContourFlange*> flanges = BaseOf(interaction).GetContourFlanges();
  if (flanges.empty()) return true;
  if (const ConfigureManagerBase* const configure = GetConstructingConfigure(interaction)) {
    const int feature = BaseOf(interaction).Model()->DetermineCPFForConnector(connector);
    return feature &&
           (!configure->GetContourFlangeBendPositions(feature) || configure->IsCPFConstructionCallbackAllowed(feature));
  }
  // The first flange that has it in its first column decides.
  bool isInLaterColumn = false;
  for (const ContourFlange* const flange : flanges) {
    const int column = flange->GetColumnForRowConnector(connector);
    if (column == 0) return true;
    isInLaterColumn = isInLaterColumn || column > 0;
  }
  return !isInLaterColumn;
}

}  // namespace VOVERAD019

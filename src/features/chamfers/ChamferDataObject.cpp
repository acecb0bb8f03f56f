#include "features/chamfers/ChamferDataObject.h"

#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/IdentifiedChamfers.h"

namespace VOVERAD019 {

bool ChamferDataObject::Set(BooleanDataType& answer, bool value) {
  if (answer) return false;
  answer = value;
  owner_.GetModelDataCache().CountPopulate();
  return true;
}

bool ChamferDataObject::Populate(BooleanDataType& answer, QOR::ChamferIdentifyType type,
                                 const EntityIdentifyChamfersOptions& options) {
  const IdentifiedChamfers found =
      owner_.GetModelDataCache().CallIdentifyChamfers({owner_.GetEntityTag()}, type, options);
  return found.result == QOR::ResultTypeSuccess && Set(answer, !found.faces.empty());
}

}  // namespace VOVERAD019

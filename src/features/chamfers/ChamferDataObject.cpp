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

}  // namespace VOVERAD019

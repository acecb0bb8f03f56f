/*
 * Returns a stored answer or, while it is unknown, has the model cache work it out and then reads
 * the field again. Set writes an answer once and counts it once.
 */
#include "features/chamfers/ChamferDataObject.h"

#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/IdentifiedChamfers.h"

namespace VOVERAD019 {

bool ChamferDataObject::Set(BooleanDataType& answer, bool value) {
  if (answer) return false;
  answer = value;
  owner_.GetModelDataCache().CountPopulate();
  return true;
}

bool ChamferDataObject::IsChamfer(QOR::ResultType* result) {
  if (!isChamfer_) owner_.GetModelDataCache().EntityIsChamfer(owner_.GetEntityTag());
  // A known no also gives Success; Failed means the field is still unset after the cache was
  // asked.
  if (result) *result = isChamfer_ ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return isChamfer_ == true;
}

bool ChamferDataObject::HasDependentChamfers(QOR::ResultType* result) {
  if (!hasDependentChamfers_) owner_.GetModelDataCache().EntityGetDependentChamfers(owner_.GetEntityTag(), nullptr);
  if (result) *result = hasDependentChamfers_ ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return hasDependentChamfers_ == true;
}

}  // namespace VOVERAD019

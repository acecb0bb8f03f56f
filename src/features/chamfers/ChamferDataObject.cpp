#include "features/chamfers/ChamferDataObject.h"

#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/chamfers/IdentifiedChamfers.h"

namespace VOVERAD019 {

bool ChamferDataObject::IsChamfer(const EntityIdentifyChamfersOptions& options, QOR::ResultType* result) {
  // Chamfers known by their shape are not answered here.
  const bool canAsk = options.identifyLabelledChamfers;
  const bool asksForShape = options.findGeometricChamfers || options.findGeometricEdgeChamfers;
  const bool isAnswered =
      isChamfer_ || (canAsk ? Populate(isChamfer_, QOR::ChamferIdentifyTypeOwn, options) : !asksForShape);
  if (result) *result = isAnswered ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return isChamfer_ == true;
}

bool ChamferDataObject::HasDependentChamfers(const EntityIdentifyChamfersOptions& options, QOR::ResultType* result) {
  const bool isAnswered =
      hasDependentChamfers_ || Populate(hasDependentChamfers_, QOR::ChamferIdentifyTypeDependent, options);
  if (result) *result = isAnswered ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  return hasDependentChamfers_ == true;
}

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

#pragma once

#include "features/BooleanDataType.h"
#include "host/Names.h"

namespace VOVERAD019 {

class DataCacheObject;
struct EntityIdentifyChamfersOptions;

// Whether a face or an edge is a chamfer, and whether chamfers rest on it. A first answer stays.
class ChamferDataObject {
 public:
  explicit ChamferDataObject(DataCacheObject& owner) : owner_(owner) {}

  // What is known already.
  BooleanDataType GetIsChamfer() const { return isChamfer_; }
  BooleanDataType GetHasDependentChamfers() const { return hasDependentChamfers_; }
  bool IsChamferOrHasDependentChamfers() const { return isChamfer_ == true || hasDependentChamfers_ == true; }

  // Asks the cache when it is not known yet. False, with Failed, when that cannot tell.
  bool IsChamfer(QOR::ResultType* result = nullptr);
  bool HasDependentChamfers(QOR::ResultType* result = nullptr);

  // Answers found elsewhere. False, and no change, for one that is known.
  bool SetIsChamfer(bool isChamfer) { return Set(isChamfer_, isChamfer); }
  bool SetHasDependentChamfers(bool hasThem) { return Set(hasDependentChamfers_, hasThem); }

 private:
  friend class ModelDataCacheTester;

  bool Set(BooleanDataType& answer, bool value);

  DataCacheObject& owner_;
  BooleanDataType isChamfer_;
  BooleanDataType hasDependentChamfers_;
};

}  // namespace VOVERAD019

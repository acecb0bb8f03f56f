#include "api/DeleteFaces.h"

#include "api/Feature.h"
#include "api/OptionsObjects.h"
#include "modelling/DirectEdits.h"

namespace VOVERAD019::Implementation {

void DeleteFeature(EntryHandle& handle, int feature, bool deleteFaces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (entry && !DeleteOrDelabelFeature(entry, feature, deleteFaces)) entry.Refuse(ResultTypeFailed);
}

}  // namespace VOVERAD019::Implementation

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostHoles.h"
#include "host/Features.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {

void HoleGetFeatureData(EntryHandle& handle, int feature, HoleFeatureData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  HoleFeatureDataUnit hole;
  if (entry && (!entry->GetHoleFeatureData(feature, hole) || !HoleFeatureUnitToData(hole, data))) {
    entry.Refuse(ResultTypeFailed);
  }
}

}  // namespace VOVERAD019::Implementation

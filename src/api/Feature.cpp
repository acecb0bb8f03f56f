#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostHoles.h"
#include "host/Features.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {

int CreateHoleFeature(EntryHandle& handle, const HoleFeatureData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(data);
  if (!entry) return 0;
  const std::optional<HoleFeatureDataUnit> hole = HoleFeatureDataToUnit(data);
  const int feature = hole ? entry->CreateHoleFeature(*hole) : 0;
  if (!feature) entry.Refuse(ResultTypeFailed);
  return feature;
}

}  // namespace VOVERAD019::Implementation

#include "modelling/TrackedEntityMapping.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"

namespace VOVERAD019 {

void RemoveCommonIntArrayEntries(std::vector<int>& a, std::vector<int>& b) {
  std::sort(a.begin(), a.end());
  std::sort(b.begin(), b.end());
  std::vector<int> common;
  std::set_intersection(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(common));
  std::erase(common, 0);
  const auto isCommon = [&](int tag) { return std::binary_search(common.begin(), common.end(), tag); };
  std::erase_if(a, isCommon);
  std::erase_if(b, isCommon);
}

void PruneTrackedEntityMapping(TrackedEntityMapping& event) {
  BXUtils kernel;
  std::erase_if(event.newTags, [&](int tag) { return !kernel.EntityIsValid(tag); });

  if (event.kind == QOR::TrackingDataTypeMerged && event.oldTags.size() < 2) {
    RemoveCommonIntArrayEntries(event.oldTags, event.newTags);
    if (event.oldTags.size() == 1 && event.newTags.size() == 1) {
      event.kind = QOR::TrackingDataTypeReplaced;
    } else if (event.oldTags.size() == 1 && event.newTags.empty()) {
      event.kind = QOR::TrackingDataTypeDeleted;
    } else {
      event.kind = {};
    }
  }
  const bool isDeletion = event.kind == QOR::TrackingDataTypeDeleted;
  if (event.newTags.empty() && (!isDeletion || event.oldTags.empty())) event.kind = {};
}

}  // namespace VOVERAD019

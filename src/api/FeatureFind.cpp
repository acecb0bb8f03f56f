#include <set>

#include "adaptors/kernel/QORBody.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/HostHoles.h"
#include "features/FeatureFindOptions.h"
#include "features/FeatureFinder.h"
#include "features/FeatureGroups.h"
#include "host/Features.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {

int FindGeometricHoleFeatures(EntryHandle& handle, int options, const Array<int>& bodies, Array<HoleFeatureData>& holes,
                              ResultType& result) {
  holes.RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return 0;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::FindGeometricHoleFeatures);
  InfoCollector& collector = entry->GetInfoCollector();
  const StageTimer stage(collector, InfoCollectorType::FindGeometricHoleFeatures);
  const auto* const chosen = entry.Find<FindGeometricHoleFeaturesOptions>(options, ResultTypeFailed, ResultTypeFailed);
  if (!chosen) return 0;

  std::vector<QORBody> distinct;
  std::set<int> seen;
  for (const int body : bodies) {
    if (seen.insert(body).second) distinct.push_back(QORBody::FromTag(body));
  }
  std::vector<HoleFeatureDataUnit> found;
  {
    const StageTimer finding(collector, InfoCollectorType::FindHoles);
    found = FeatureFinder(*entry).FindHoles(distinct, chosen->GetSettings(), result);
  }
  const StageTimer telling(collector, InfoCollectorType::PopulateHoleFeatureData);
  for (const HoleFeatureDataUnit& hole : found) {
    HoleFeatureData data;
    HoleFeatureUnitToData(hole, data);
    holes.Add(data);
  }
  return holes.GetSize();
}

void HoleGetFeatureData(EntryHandle& handle, int feature, HoleFeatureData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  HoleFeatureDataUnit hole;
  if (entry && (!entry->GetHoleFeatureData(feature, hole) || !HoleFeatureUnitToData(hole, data))) {
    entry.Refuse(ResultTypeFailed);
  }
}

// Needs no interaction.
void GroupFeatures(EntryHandle& handle, const Array<FeatureData>& features, const Array<int>& firstIndices,
                   const Array<int>& secondIndices, int, Array<FeatureGroupStatus>& status, Array<Array<int>>& groups,
                   ResultType& result) {
  const EntryScope entry(handle);
  entry.See(features);
  status.RemoveAll();
  groups.RemoveAll();
  if (features.GetSize() == 0) {
    result = ResultTypeNotFound;
    return;
  }
  std::vector<std::vector<FeatureGroups::Face>> faces;
  for (const FeatureData& feature : features) {
    faces.emplace_back();
    for (const TagIndexPair& face : feature.instanceFaces) faces.back().push_back({face.tag, face.index});
  }
  const FeatureGroups grouped(faces, FromHost(firstIndices), FromHost(secondIndices));
  ToHost(grouped.statuses, &status);
  ToHost(grouped.groups, &groups);
}

}  // namespace VOVERAD019::Implementation

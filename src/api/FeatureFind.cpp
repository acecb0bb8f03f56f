/*
 * Searches models for chamfers, holes, patterns and clones, and hands the finds to the host as its
 * own data types. A search empties the output array first, opens an EntryScope, looks up its
 * options, runs a finder and converts the units it gets, returning how many entries the array then
 * holds. The two clone searches differ in their input and share TellClones for timing and
 * conversion. HoleGetFeatureData reads a single known feature, and GroupFeatures works only on the
 * data it is given.
 */
#include <algorithm>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/EntryTimers.h"
#include "api/HostFeatures.h"
#include "api/HostGeometry.h"
#include "api/HostHoles.h"
#include "features/FeatureFindOptions.h"
#include "features/FeatureFinder.h"
#include "features/FeatureGroups.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/clones/CloneStages.h"
#include "features/patterns/recognition/FeaturePatternFinder.h"
#include "features/patterns/recognition/PatternSignatureUnit.h"
#include "host/Features.h"
#include "interaction/Interaction.h"

namespace VOVERAD019::Implementation {
namespace {

// Keeps the first of each tag and the order in which the host named them: 3, 8, 3 becomes 3, 8.
// Without this a body named twice would be searched twice.
std::vector<QORBody> DistinctBodies(const Array<int>& bodies) {
  std::vector<QORBody> distinct;
  std::set<int> seen;
  for (const int body : bodies) {
    if (seen.insert(body).second) distinct.push_back(QORBody::FromTag(body));
  }
  return distinct;
}

// A tag that names nothing stands for no options. None, with a code, for anything else.
std::optional<BoundaryMatchType> GetMatchType(const EntryScope& entry, int options) {
  // Asked with Get first, because a tag without an entity is allowed here. A tag that names some
  // other kind of entity goes on to Find and ends as nullopt, which the callers take as the sign
  // to stop.
  if (!entry.Get<TaggedEntity>(options)) return BoundaryMatchTypeAuto;
  const auto* const chosen = entry.Find<FindGeometricCloneFeaturesOptions>(options);
  return chosen ? std::optional(chosen->GetSettings().boundaryMatchType) : std::nullopt;
}

// Measures the search, and hands out what it finds.
template <class Data, class Search>
int TellClones(const EntryScope& entry, Array<Data>& found, const Search& search) {
  // The Data type follows from the host's array, so the same steps fill clones for parts and for
  // assemblies.
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::FindGeometricCloneFeatures);
  InfoCollector& collector = entry->GetInfoCollector();
  const StageTimer stage(collector, CloneStages::kWhole);
  std::vector<CloneFeatureDataUnit> clones;
  {
    const StageTimer finding(collector, CloneStages::kFind);
    // The finder is a temporary that is gone after this line, while the clones live on in the
    // vector declared outside the block. The block also ends the timer for finding before the one
    // for telling starts; the timer for the whole runs over both.
    clones = search(FeatureFinder(*entry));
  }
  const StageTimer telling(collector, CloneStages::kTell);
  for (const CloneFeatureDataUnit& clone : clones) {
    Data data;
    clone.PopulateCloneFeatureData(data);
    found.Add(data);
  }
  return found.GetSize();
}

}  // namespace

// The first entity decides what is searched: bodies, the edges of a profile, or faces.
int FindGeometricChamfers(EntryHandle& handle, int options, const Array<int>& entities,
                          Array<Array<ChamferData>>& chains, ResultType& result) {
  chains.RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(entities);
  if (!entry) return 0;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::FindGeometricChamfers);
  auto* const chosen = entry.Find<FindGeometricChamfersOptions>(options);
  if (!chosen) return 0;
  // This changes the host's own options object, which is why chosen is not const, and the setting
  // stays after the call. It has to come before the settings are turned into identify options
  // below.
  chosen->SetFindChamfersOnSheetMetal(true);
  // Has to come before entities[0] is read.
  if (entities.GetSize() == 0) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  ChamferDataUnit::Chains found;
  const FindGeometricChamfersSettings& settings = chosen->GetSettings();
  EntityIdentifyChamfersOptions identify = MakeIdentifyOptions(*entry, settings);
  // The other entities are not tested for their kind here. If the first is neither a body, a
  // profile entity nor a face, nothing is searched and the count is 0.
  if (entry->GetBXUtils().EntityIsBody(entities[0])) {
    found = FeatureFinder(*entry).FindBestChamferChains(settings, DistinctBodies(entities), result);
  } else if (entry->IsProfileEntity(entities[0])) {
    // Set for profiles only, after the common options are made, so the search among faces does not
    // get it.
    identify.findGeometricEdgeChamfers = true;
    entry->Model()->EntityIdentifyChamfers(FromHost(entities), ChamferIdentifyTypeOwn, identify, nullptr, &found,
                                           &result);
  } else if (entry->GetBXUtils().EntityIsFace(entities[0])) {
    found = FeatureFinder(*entry).FindGeometricChamfersWithin(identify, FromHost(entities), result).within;
  }
  // The inner one of two offset chamfers follows the outer one.
  if (settings.offsetChamfersPreferOutside) {
    for (auto& chain : found) {
      std::erase_if(chain, [](const ChamferDataUnit& chamfer) {
        return chamfer.offsetConfiguration == ChamferDataUnit::OffsetConfiguration::First;
      });
    }
    // Second, because the step above can empty a chain. A chain of two chamfers of which one is
    // First keeps the other; a chain of First alone goes altogether, so the host gets no empty
    // chains.
    std::erase_if(found, [](const auto& chain) { return chain.empty(); });
  }
  ChamferDataUnit::PopulateChamferDataArrayArray(found, chains);
  return chains.GetSize();
}

int FindGeometricHoleFeatures(EntryHandle& handle, int options, const Array<int>& bodies, Array<HoleFeatureData>& holes,
                              ResultType& result) {
  holes.RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(bodies);
  if (!entry) return 0;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::FindGeometricHoleFeatures);
  InfoCollector& collector = entry->GetInfoCollector();
  const StageTimer stage(collector, InfoCollectorType::FindGeometricHoleFeatures);
  const auto* const chosen = entry.Find<FindGeometricHoleFeaturesOptions>(options, ResultTypeFailed);
  if (!chosen) return 0;

  std::vector<HoleFeatureDataUnit> found;
  {
    // The block limits this timer to the search; turning the units into host data is timed on its
    // own below.
    const StageTimer finding(collector, InfoCollectorType::FindHoles);
    found = FeatureFinder(*entry).FindHoles(DistinctBodies(bodies), chosen->GetSettings(), result);
  }
  const StageTimer telling(collector, InfoCollectorType::PopulateHoleFeatureData);
  for (const HoleFeatureDataUnit& hole : found) {
    HoleFeatureData data;
    HoleFeatureUnitToData(hole, data);
    holes.Add(data);
  }
  return holes.GetSize();
}

// Without options, for patterns of features alone. Patterns of patterns name those before them, counted on from the
// features.
int FindGeometricFeaturePatterns(EntryHandle& handle, int options, const Array<FeatureData>& features,
                                 Array<PatternData>& patterns, ResultType& result) {
  patterns.RemoveAll();
  const EntryScope entry(handle, result, ResultTypeNotFound);
  entry.See(features);
  if (!entry) return 0;
  const ProfiledCall profile(*entry, InfocollectorMainFunctions::FindGeometricFeaturePatterns);
  // A tag of 0 means no options and is fine. Any other tag has to be found, so the next line tells
  // a failed lookup from options left out.
  const auto* const chosen =
      options ? entry.Find<FindGeometricFeaturePatternsOptions>(options, ResultTypeFailed) : nullptr;
  if (options && !chosen) return 0;
  const bool findPatternsOfPatterns = chosen && chosen->GetSettings().findPatternsOfPatterns;

  FeatureDataUnits units;
  for (const FeatureData& feature : features) {
    units.push_back(FeatureDataToUnit(feature));
    // One feature that cannot be converted ends the whole call. Skipping it would shift the units
    // after it, and patterns refer to features by their place in the list.
    if (units.back()) continue;
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  const PatternDataUnits found = FeaturePatternFinder(*entry, findPatternsOfPatterns).FindPatterns(units);
  FeatureDataUnits patternUnits;
  PatternDataUnits patternsOfPatterns;
  if (findPatternsOfPatterns) {
    patternUnits = PatternFeatureDataUnit::PatternDataUnitToFeatureDataUnit(found, units);
    // This finder is told not to look for patterns of patterns, so the nesting ends at one level.
    patternsOfPatterns = FeaturePatternFinder(*entry, false).FindPatterns(patternUnits);
  }
  PatternDataUnit::AlignPatterns(patternsOfPatterns, found, patternUnits, units);
  for (const auto& pattern : found) patterns.Add(PatternDataUnitToData(*pattern, 0));
  // These follow the plain patterns in the output, and the offset makes their indices count on
  // from the features. With 10 features, the first plain pattern is index 10 and the second 11, so
  // the order of these two loops must stay.
  for (const auto& pattern : patternsOfPatterns) patterns.Add(PatternDataUnitToData(*pattern, features.GetSize()));
  return patterns.GetSize();
}

int FindGeometricCloneFeatures(EntryHandle& handle, const Array<int>& sampleFaces, const Array<int>& bodiesToSearch,
                               int options, Array<CloneFeatureData>& found, ResultType& result) {
  found.RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(sampleFaces, bodiesToSearch);
  // Options are looked up only if the scope holds. Either way an empty value ends the call, so the
  // search can rely on having a match type.
  const auto matchType = entry ? GetMatchType(entry, options) : std::nullopt;
  if (!matchType) return 0;
  return TellClones(entry, found, [&](FeatureFinder&& finder) {
    return finder.FindCloneFeatures(FromHost(sampleFaces), FromHost(bodiesToSearch), *matchType, result);
  });
}

int FindGeometricAssemblyCloneFeatures(EntryHandle& handle, const Array<int>& bodies,
                                       const Array<Double4x4>& transforms, const Array<TagIndexPair>& sampleFaces,
                                       const Array<int>& searchBodies, int options,
                                       Array<AssemblyCloneFeatureData>& found, ResultType& result) {
  found.RemoveAll();
  const EntryScope entry(handle, result);
  entry.See(bodies, sampleFaces);
  const auto matchType = entry ? GetMatchType(entry, options) : std::nullopt;
  if (!matchType) return 0;
  // One matrix that is not a placement refuses the whole call, before any of them is made into an
  // Xform. An empty array passes this test.
  if (!std::ranges::all_of(transforms, IsPlacement)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  std::vector<Xform> placements;
  for (const Double4x4& transform : transforms) placements.emplace_back(VOVERAD019::FromHost(transform));
  std::vector<PlacedEntity> sample;
  for (const TagIndexPair& face : sampleFaces) sample.emplace_back(face.tag, face.index);
  return TellClones(entry, found, [&](FeatureFinder&& finder) {
    return finder.FindCloneFeatures(FromHost(bodies), placements, sample, FromHost(searchBodies), *matchType, result);
  });
}

void HoleGetFeatureData(EntryHandle& handle, int feature, HoleFeatureData& data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  HoleFeatureDataUnit hole;
  // The order matters: hole has to be filled before it can be converted. A failure in either step
  // gives the same code.
  if (entry && (!entry->GetHoleFeatureData(feature, hole) || !HoleFeatureUnitToData(hole, data))) {
    entry.Refuse(ResultTypeFailed);
  }
}

// Needs no interaction.
void GroupFeatures(EntryHandle& handle, const Array<FeatureData>& features, const Array<int>& firstIndices,
                   const Array<int>& secondIndices, int, Array<FeatureGroupStatus>& status, Array<Array<int>>& groups,
                   ResultType& result) {
  // The scope gets no result here, so this entry writes the code itself, and only when it refuses
  // the input.
  const EntryScope entry(handle);
  entry.See(features);
  status.RemoveAll();
  groups.RemoveAll();
  // Indices count from 0, so with three features 2 is the last that passes. One index out of range
  // refuses the call, while empty index arrays are accepted.
  const auto isInside = [&features](int index) { return index >= 0 && index < features.GetSize(); };
  if (features.GetSize() == 0 || !std::ranges::all_of(firstIndices, isInside) ||
      !std::ranges::all_of(secondIndices, isInside)) {
    result = ResultTypeNotFound;
    return;
  }
  std::vector<std::vector<FeatureGroups::Face>> faces;
  for (const FeatureData& feature : features) {
    // A list is added for each feature, even one without faces, so that the indices from the host
    // still fit the position in faces.
    faces.emplace_back();
    for (const TagIndexPair& face : feature.instanceFaces) faces.back().push_back({face.tag, face.index});
  }
  const FeatureGroups grouped(faces, FromHost(firstIndices), FromHost(secondIndices));
  ToHost(grouped.statuses, &status);
  ToHost(grouped.groups, &groups);
}

}  // namespace VOVERAD019::Implementation

#include "features/FeatureFindOptions.h"

#include <array>

#include "api/Entries.h"
#include "api/OptionsObjects.h"

namespace VOVERAD019::Implementation {
namespace {

using Holes = FindGeometricHoleFeaturesOptions;
using HoleSettings = FindGeometricHoleFeaturesSettings;
using Chamfers = FindGeometricChamfersOptions;
using ChamferSettings = FindGeometricChamfersSettings;

const OptionsFields<Holes> kHoles = {kUnknownFeatureOptions};
const OptionsFields<Chamfers> kChamfers = {kUnknownFeatureOptions};
const OptionsFields<FindGeometricFeaturePatternsOptions> kPatterns = {kUnknownFeatureOptions};
const OptionsFields<FindGeometricCloneFeaturesOptions> kClones = {kUnknownFeatureOptions};

int GetSeeds(EntryHandle& handle, int options, std::vector<int> HoleSettings::*seeds, Array<int>* tags,
             ResultType& result) {
  return ReadOptions<Holes>(handle, result, options, kUnknownFeatureOptions, 0, [=](const Holes& found) {
    const std::vector<int>& entities = found.GetSettings().*seeds;
    ToHost(entities, tags);
    return static_cast<int>(entities.size());
  });
}

void SetSeeds(EntryHandle& handle, int options, std::vector<int> HoleSettings::*seeds, const Array<int>& tags,
              ResultType& result) {
  ChangeOptions<Holes>(
      handle, result, options, kUnknownFeatureOptions,
      [&](Holes& found) { found.ChangeSettings().*seeds = FromHost(tags); }, tags);
}

void GetRange(EntryHandle& handle, int options, double ChamferSettings::*low, double ChamferSettings::*high,
              double& minimum, double& maximum, ResultType& result) {
  ChangeOptions<Chamfers>(handle, result, options, kUnknownFeatureOptions, [&](const Chamfers& found) {
    minimum = found.GetSettings().*low;
    maximum = found.GetSettings().*high;
  });
}

void SetRange(EntryHandle& handle, int options, double ChamferSettings::*low, double ChamferSettings::*high,
              double minimum, double maximum, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Chamfers>(options, kUnknownFeatureOptions.missing, kUnknownFeatureOptions.otherKind);
  if (!found || !IsStorable(entry, std::array{minimum, maximum})) return;
  ChamferSettings& settings = found->ChangeSettings();
  settings.*low = minimum;
  settings.*high = maximum;
}

}  // namespace

// Holes.

int CreateFindGeometricHoleFeaturesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<Holes>(handle, result);
}

void FindGeometricHoleFeaturesOptionsSetTolerance(EntryHandle& handle, int options, double value, ResultType& result) {
  kHoles.Set(handle, options, &HoleSettings::tolerance, value, result);
}

double FindGeometricHoleFeaturesOptionsGetTolerance(EntryHandle& handle, int options, ResultType& result) {
  return kHoles.Get(handle, options, &HoleSettings::tolerance, 0, result);
}

void FindGeometricHoleFeaturesOptionsSetAngularTolerance(EntryHandle& handle, int options, double value,
                                                         ResultType& result) {
  kHoles.Set(handle, options, &HoleSettings::angularTolerance, value, result);
}

double FindGeometricHoleFeaturesOptionsGetAngularTolerance(EntryHandle& handle, int options, ResultType& result) {
  return kHoles.Get(handle, options, &HoleSettings::angularTolerance, 0, result);
}

void FindGeometricHoleFeaturesOptionsSetSeedFaces(EntryHandle& handle, int options, const Array<int>& tags,
                                                  ResultType& result) {
  SetSeeds(handle, options, &HoleSettings::seedFaces, tags, result);
}

int FindGeometricHoleFeaturesOptionsGetSeedFaces(EntryHandle& handle, int options, Array<int>* tags,
                                                 ResultType& result) {
  return GetSeeds(handle, options, &HoleSettings::seedFaces, tags, result);
}

void FindGeometricHoleFeaturesOptionsSetSeedUnders(EntryHandle& handle, int options, const Array<int>& tags,
                                                   ResultType& result) {
  SetSeeds(handle, options, &HoleSettings::seedUnders, tags, result);
}

int FindGeometricHoleFeaturesOptionsGetSeedUnders(EntryHandle& handle, int options, Array<int>* tags,
                                                  ResultType& result) {
  return GetSeeds(handle, options, &HoleSettings::seedUnders, tags, result);
}

void FindGeometricHoleFeaturesOptionsSetCreateProfile(EntryHandle& handle, int options, bool value,
                                                      ResultType& result) {
  kHoles.Set(handle, options, &HoleSettings::createProfile, value, result);
}

bool FindGeometricHoleFeaturesOptionsGetCreateProfile(EntryHandle& handle, int options, ResultType& result) {
  return kHoles.Get(handle, options, &HoleSettings::createProfile, false, result);
}

// Chamfers.

int CreateFindGeometricChamfersOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<Chamfers>(handle, result);
}

void FindGeometricChamfersOptionsSetOffsetChamferType(EntryHandle& handle, int options, ChamferType type,
                                                      ResultType& result) {
  kChamfers.Set(handle, options, &ChamferSettings::offsetChamferType, type, result);
}

ChamferType FindGeometricChamfersOptionsGetOffsetChamferType(EntryHandle& handle, int options, ResultType& result) {
  return kChamfers.Get(handle, options, &ChamferSettings::offsetChamferType, ChamferTypeEdgeOffset, result);
}

void FindGeometricChamfersOptionsSetUnderAngleRange(EntryHandle& handle, int options, double minimum, double maximum,
                                                    ResultType& result) {
  SetRange(handle, options, &ChamferSettings::underAngleMin, &ChamferSettings::underAngleMax, minimum, maximum, result);
}

void FindGeometricChamfersOptionsGetUnderAngleRange(EntryHandle& handle, int options, double& minimum, double& maximum,
                                                    ResultType& result) {
  GetRange(handle, options, &ChamferSettings::underAngleMin, &ChamferSettings::underAngleMax, minimum, maximum, result);
}

void FindGeometricChamfersOptionsSetOffsetRange(EntryHandle& handle, int options, double minimum, double maximum,
                                                ResultType& result) {
  SetRange(handle, options, &ChamferSettings::offsetMin, &ChamferSettings::offsetMax, minimum, maximum, result);
}

void FindGeometricChamfersOptionsGetOffsetRange(EntryHandle& handle, int options, double& minimum, double& maximum,
                                                ResultType& result) {
  GetRange(handle, options, &ChamferSettings::offsetMin, &ChamferSettings::offsetMax, minimum, maximum, result);
}

void FindGeometricChamfersOptionsSetMinUnderRatio(EntryHandle& handle, int options, double value, ResultType& result) {
  kChamfers.Set(handle, options, &ChamferSettings::minUnderRatio, value, result);
}

void FindGeometricChamfersOptionsGetMinUnderRatio(EntryHandle& handle, int options, double& value, ResultType& result) {
  value = kChamfers.Get(handle, options, &ChamferSettings::minUnderRatio, value, result);
}

void FindGeometricChamfersOptionsSetOffsetChamfersPreferOutside(EntryHandle& handle, int options, bool value,
                                                                ResultType& result) {
  ChangeOptions<Chamfers>(handle, result, options, kUnknownFeatureOptions,
                          [value](Chamfers& found) { found.SetOffsetChamfersPreferOutside(value); });
}

bool FindGeometricChamfersOptionsGetOffsetChamfersPreferOutside(EntryHandle& handle, int options, ResultType& result) {
  return kChamfers.Get(handle, options, &ChamferSettings::offsetChamfersPreferOutside, false, result);
}

// Patterns and clones.

int CreateFindGeometricFeaturePatternsOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<FindGeometricFeaturePatternsOptions>(handle, result);
}

void FindGeometricFeaturePatternsOptionsSetFindPatternsOfPatterns(EntryHandle& handle, int options, bool value,
                                                                  ResultType& result) {
  kPatterns.Set(handle, options, &FindGeometricFeaturePatternsSettings::findPatternsOfPatterns, value, result);
}

bool FindGeometricFeaturePatternsOptionsGetFindPatternsOfPatterns(EntryHandle& handle, int options,
                                                                  ResultType& result) {
  return kPatterns.Get(handle, options, &FindGeometricFeaturePatternsSettings::findPatternsOfPatterns, false, result);
}

int CreateFindGeometricCloneFeaturesOptions(EntryHandle& handle, ResultType& result) {
  return CreateOptions<FindGeometricCloneFeaturesOptions>(handle, result);
}

void FindGeometricCloneFeaturesOptionsSetBoundaryMatchType(EntryHandle& handle, int options, BoundaryMatchType type,
                                                           ResultType& result) {
  kClones.Set(handle, options, &FindGeometricCloneFeaturesSettings::boundaryMatchType, type, result);
}

BoundaryMatchType FindGeometricCloneFeaturesOptionsGetBoundaryMatchType(EntryHandle& handle, int options,
                                                                        ResultType& result) {
  return kClones.Get(handle, options, &FindGeometricCloneFeaturesSettings::boundaryMatchType, BoundaryMatchTypeAuto,
                     result);
}

}  // namespace VOVERAD019::Implementation

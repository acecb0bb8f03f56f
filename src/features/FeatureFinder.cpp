/*
 * Passes requests for notch blends, chamfers, slotdogs, holes and clones to the finder for each,
 * and prepares what those finders need. The chamfer, notch blend and slotdog finders live as long
 * as this object, while hole and clone finders are made anew for each search. For the two searches
 * for chamfer chains, the host's settings are first turned into identify options. Both clone
 * searches check their input, bring it into one CloneSearch and run that between setting partition
 * marks and going back to them.
 */
#include "features/FeatureFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/PartitionMarks.h"
#include "adaptors/kernel/QORBody.h"
#include "features/CurrentModelDataCache.h"
#include "features/FeatureFindOptions.h"
#include "features/blends/NotchBlendFinder.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/clones/CloneFeatureFinder.h"
#include "features/holes/HoleFeatureFinder.h"
#include "features/holes/SlotdogFinder.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// The limits are copied as they stand, -1 included. The designated initializers must keep the
// order in which the target struct declares its members. A member that is not named keeps its
// default, as includeSheetMetal does until a caller sets it.
EntityIdentifyChamfersOptions MakeIdentifyOptions(const Interaction& interaction,
                                                  const FindGeometricChamfersSettings& settings) {
  return {.version = BaseOf(interaction).GetInterfaceVersion(),
          .tolerance = BaseOf(interaction).GetModellingTolerance(),
          .findGeometricChamfers = true,
          .identifyLabelledChamfers = false,
          .offsetChamferType = settings.offsetChamferType,
          .underAngleLow = settings.underAngleMin,
          .underAngleHigh = settings.underAngleMax,
          .offsetLow = settings.offsetMin,
          .offsetHigh = settings.offsetMax,
          .minimumUnderRatio = settings.minUnderRatio};
}

// One clone search in the form that both overloads share. The sample and searchedBodies refer to
// bodies by position, not by tag, so the order of bodies must not change once they are filled in.
// Both callers fill the fields in the order of their declaration.
struct FeatureFinder::CloneSearch {
  std::vector<int> bodies;
  std::vector<Xform> transforms;
  std::vector<PlacedEntity> sample;
  std::vector<int> searchedBodies;
  QOR::BoundaryMatchType matchType;
  CloneInternalSymmetryType symmetryType;
};

// chamferChainFinder_ is given the object behind chamferFinder_, so the class must declare
// chamferFinder_ first: members are made in the order of their declaration, whatever the order
// here.
FeatureFinder::FeatureFinder(Interaction& interaction)
    : interaction_(interaction),
      chamferFinder_(std::make_unique<ChamferFinder>(interaction)),
      chamferChainFinder_(interaction, *chamferFinder_),
      notchBlendFinder_(std::make_unique<NotchBlendFinder>(interaction)),
      slotdogFinder_(std::make_unique<SlotdogFinder>(interaction)) {}
// Defined here because the unique_ptr members need the complete finder types to delete them, and
// the header only declares those.
FeatureFinder::~FeatureFinder() = default;

FeatureFinder::NotchChains FeatureFinder::IdentifyNotchBlendsAndTheirChains(const std::vector<int>& faces,
                                                                            const std::set<int>& others) {
  notchBlendFinder_->RejectNotches(others);
  return notchBlendFinder_->IdentifyNotchBlendsAndTheirChains(faces);
}

FeatureFinder::NotchChains FeatureFinder::IdentifyDependentNotchBlendsAndTheirChains(const std::vector<int>& unders,
                                                                                     const std::set<int>& others) {
  notchBlendFinder_->RejectNotches(others);
  return notchBlendFinder_->IdentifyDependentNotchBlendsAndTheirChains(unders);
}

std::vector<Slotdog> FeatureFinder::FindSlotdogs(int face) { return slotdogFinder_->FindSlotdogs(face); }

ChamferDataUnit::Chains FeatureFinder::IdentifyChamfers(const std::vector<int>& entities, QOR::ChamferIdentifyType type,
                                                        const std::set<int>& skipped, QOR::ResultType& result) {
  ChamferDataUnit::Chains chains;
  // Each chamfer becomes a chain of one, so three chamfers give three chains.
  for (ChamferDataUnit& chamfer :
       chamferFinder_->IdentifyChamfers(entities, QOR::ChamferTypeEdgeOffset, type, skipped, false, result)) {
    chains.push_back({std::move(chamfer)});
  }
  return chains;
}

FeatureFinder::GeometricChamfers FeatureFinder::FindGeometricChamfersWithin(
    const EntityIdentifyChamfersOptions& options, const std::vector<int>& faces, QOR::ResultType& result) {
  return chamferChainFinder_.FindGeometricChamfersWithin(options, faces, result);
}

ChamferDataUnit::Chains FeatureFinder::FindBestChamferChains(const FindGeometricChamfersSettings& settings,
                                                             const std::vector<QORBody>& bodies,
                                                             QOR::ResultType& result) {
  EntityIdentifyChamfersOptions options = MakeIdentifyOptions(interaction_, settings);
  // Only this search takes over the wish for sheet metal; FindAllChamferChains leaves the option
  // at its default.
  options.includeSheetMetal = settings.findChamfersOnSheetMetal;
  return chamferChainFinder_.FindBestChamferChains(options, bodies, result);
}

ChamferDataUnit::Chains FeatureFinder::FindAllChamferChains(const FindGeometricChamfersSettings& settings,
                                                            const std::vector<QORBody>& bodies,
                                                            QOR::ResultType& result) {
  return chamferChainFinder_.FindAllChamferChains(MakeIdentifyOptions(interaction_, settings), bodies, result);
}

bool FeatureFinder::ChamferIsValid(ChamferDataUnit& chamfer) { return chamferFinder_->ChamferIsValid(chamfer); }

std::vector<HoleFeatureDataUnit> FeatureFinder::FindHoles(const std::vector<QORBody>& bodies,
                                                          const FindGeometricHoleFeaturesSettings& settings,
                                                          QOR::ResultType& result) {
  return HoleFeatureFinder(interaction_, settings).FindHoles(bodies, result);
}

// What identifying blends leaves in the model is taken back. When it cannot be, nothing counts as found.
std::vector<CloneFeatureDataUnit> FeatureFinder::SearchLeavingNoTrace(const CloneSearch& search,
                                                                      QOR::ResultType& result) {
  BXUtils kernel;
  PartitionMarks marks(kernel);
  std::vector<CloneFeatureDataUnit> found;
  const auto isMarked = [&](int body) { return marks.Mark(kernel.EntityGetPartition(body)); };
  // Stops at the first body whose partition cannot be marked; then no search is run and the result
  // is Failed.
  const bool areMarked = std::ranges::all_of(search.bodies, isMarked);
  if (areMarked) {
    // Cache, instances and finder live in this block alone, so they are gone before GoBack changes
    // the model under them. What was found is declared outside to outlive them.
    const CurrentModelDataCache cache(interaction_);
    const BodyInstanceManager instances(search.bodies, search.transforms);
    CloneFeatureFinder finder(interaction_, instances);
    finder.ConfigureDebugDataFromUnitAccess();
    found =
        finder.FindCloneFeatures(search.sample, search.searchedBodies, search.matchType, search.symmetryType, result);
  }
  // If going back fails, even a successful search is dropped and its result overwritten.
  if (areMarked && marks.GoBack()) return found;
  result = QOR::ResultTypeFailed;
  return {};
}

std::vector<CloneFeatureDataUnit> FeatureFinder::FindCloneFeatures(const std::vector<int>& sampleFaces,
                                                                   const std::vector<int>& bodies,
                                                                   QOR::BoundaryMatchType matchType,
                                                                   QOR::ResultType& result) {
  BXUtils kernel;
  const auto isFace = [&](int face) { return kernel.EntityIsFace(face); };
  // Set before the checks, so that both early returns report NotFound.
  result = QOR::ResultTypeNotFound;
  if (sampleFaces.empty() || !std::ranges::all_of(sampleFaces, isFace)) return {};
  if (bodies.empty() || !kernel.EntityIsBody(bodies[0])) return {};

  // The body of the sample takes position 0, and the searched body follows unless it is the same.
  // With the sample in body 7, bodies {7} gives placed {7} and searches position 0, while bodies
  // {9} gives {7, 9} and searches position 1. Only the first entry of bodies is used.
  std::vector<int> placed = {QORBody::QORBodyOfEntity(sampleFaces[0]).tag()};
  if (bodies[0] != placed[0]) placed.push_back(bodies[0]);
  std::vector<PlacedEntity> sample;
  // Each face is tied to position 0, so all of them must lie in the body of the first.
  for (const int face : sampleFaces) sample.emplace_back(face, 0);
  const int last = static_cast<int>(placed.size()) - 1;
  return SearchLeavingNoTrace({placed, {}, sample, {last}, matchType, CloneInternalSymmetryType::AboutAxis}, result);
}

std::vector<CloneFeatureDataUnit> FeatureFinder::FindCloneFeatures(
    const std::vector<int>& bodies, const std::vector<Xform>& transforms, const std::vector<PlacedEntity>& sampleFaces,
    const std::vector<int>& searchedBodies, QOR::BoundaryMatchType matchType, QOR::ResultType& result) {
  BXUtils kernel;
  const auto isBody = [&](int body) { return kernel.EntityIsBody(body); };
  // Checks positions, not tags: with three bodies, 0 to 2 pass, while -1 and 3 do not.
  const auto isPlaced = [&](int index) { return index >= 0 && index < int(bodies.size()); };
  const auto isFace = [&](const PlacedEntity& face) {
    return isPlaced(face.second) && kernel.EntityIsFace(face.first);
  };
  result = QOR::ResultTypeNotFound;
  if (sampleFaces.empty() || !std::ranges::all_of(sampleFaces, isFace)) return {};
  if (!std::ranges::all_of(bodies, isBody) || !std::ranges::all_of(searchedBodies, isPlaced)) return {};
  return SearchLeavingNoTrace(
      {bodies, transforms, sampleFaces, searchedBodies, matchType, CloneInternalSymmetryType::AboutCentre}, result);
}

}  // namespace VOVERAD019

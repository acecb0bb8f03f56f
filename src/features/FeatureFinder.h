#pragma once

#include <memory>
#include <set>
#include <vector>

#include "features/blends/BlendDataUnit.h"
#include "features/chamfers/ChamferChainFinder.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "features/holes/HoleFeatureDataUnit.h"

namespace VOVERAD019 {

class ChamferFinder;
class Interaction;
class NotchBlendFinder;
class QORBody;
class Slotdog;
class SlotdogFinder;
struct EntityIdentifyChamfersOptions;
struct FindGeometricChamfersSettings;
struct FindGeometricHoleFeaturesSettings;

// How the host's search for chamfers asks for each one.
EntityIdentifyChamfersOptions MakeIdentifyOptions(const Interaction& interaction,
                                                  const FindGeometricChamfersSettings& settings);

// The one way to the finders of features that are known by their shape alone. They remember what they have found.
class FeatureFinder {
 public:
  using NotchChains = std::vector<std::vector<BlendDataUnit>>;
  using GeometricChamfers = ChamferChainFinder::GeometricChamfers;

  explicit FeatureFinder(Interaction& interaction);
  ~FeatureFinder();
  FeatureFinder(const FeatureFinder&) = delete;
  FeatureFinder& operator=(const FeatureFinder&) = delete;

  // Blends whose unders are gone. Some faces are known to be none.
  NotchChains IdentifyNotchBlendsAndTheirChains(const std::vector<int>& faces, const std::set<int>& others);
  NotchChains IdentifyDependentNotchBlendsAndTheirChains(const std::vector<int>& unders, const std::set<int>& others);

  // Chamfers, each for itself, and in the chains that they make.
  ChamferDataUnit::Chains IdentifyChamfers(const std::vector<int>& entities, QOR::ChamferIdentifyType type,
                                           const std::set<int>& skipped, QOR::ResultType& result);
  GeometricChamfers FindGeometricChamfersWithin(const EntityIdentifyChamfersOptions& options,
                                                const std::vector<int>& faces, QOR::ResultType& result);

  ChamferDataUnit::Chains FindBestChamferChains(const FindGeometricChamfersSettings& settings,
                                                const std::vector<QORBody>& bodies, QOR::ResultType& result);

  ChamferDataUnit::Chains FindAllChamferChains(const FindGeometricChamfersSettings& settings,
                                               const std::vector<QORBody>& bodies, QOR::ResultType& result);
  bool ChamferIsValid(ChamferDataUnit& chamfer);

  std::vector<HoleFeatureDataUnit> FindHoles(const std::vector<QORBody>& bodies,
                                             const FindGeometricHoleFeaturesSettings& settings,
                                             QOR::ResultType& result);

  // The sample first. In one part, for turns about the main axis only; else in placed bodies, of which some are
  // searched.
  std::vector<CloneFeatureDataUnit> FindCloneFeatures(const std::vector<int>& sampleFaces,
                                                      const std::vector<int>& bodies, QOR::BoundaryMatchType matchType,
                                                      QOR::ResultType& result);
  std::vector<CloneFeatureDataUnit> FindCloneFeatures(const std::vector<int>& bodies,
                                                      const std::vector<Xform>& transforms,
                                                      const std::vector<PlacedEntity>& sampleFaces,
                                                      const std::vector<int>& searchedBodies,
                                                      QOR::BoundaryMatchType matchType, QOR::ResultType& result);

  std::vector<Slotdog> FindSlotdogs(int face);

 private:
  struct CloneSearch;
  std::vector<CloneFeatureDataUnit> SearchLeavingNoTrace(const CloneSearch& search, QOR::ResultType& result);

  Interaction& interaction_;
  std::unique_ptr<ChamferFinder> chamferFinder_;
  ChamferChainFinder chamferChainFinder_;
  std::unique_ptr<NotchBlendFinder> notchBlendFinder_;
  std::unique_ptr<SlotdogFinder> slotdogFinder_;
};

}  // namespace VOVERAD019

#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "features/SurfaceIndex.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "geometry/Dir.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {

class BXUtils;
class ChamferChainFinderThresholdOptions;
class ChamferFinder;
class Interaction;
class Profile;
struct EntityIdentifyChamfersOptions;

// Puts chamfers that are known by their shape into chains: those of one size that run along one another, meet in a
// corner, or are pieces of one chamfer. Where a face is a chamfer in one chain and holds a chamfer in another, and the
// other way round, it chooses one of the two.
class ChamferChainFinder {
 public:
  using Tags = std::vector<int>;
  using TagSet = std::set<int>;
  using TagPair = std::pair<int, int>;
  using Chain = std::vector<ChamferDataUnit>;
  using Chains = std::vector<Chain>;
  using Options = EntityIdentifyChamfersOptions;
  using Thresholds = ChamferChainFinderThresholdOptions;

  ChamferChainFinder(Interaction& interaction, ChamferFinder& chamferFinder);

  // Of whole bodies: also those that contradict each other, or just the best. [ChamferChainFinder.cpp]
  Chains FindAllChamferChains(const Options& options, const std::vector<QORBody>& bodies, QOR::ResultType& result);
  Chains FindBestChamferChains(const Options& options, const std::vector<QORBody>& bodies, QOR::ResultType& result);
  // Of some entities, as far as their chains run.
  struct GeometricChamfers {
    Chains within;   // the asked entities
    Chains outside;  // the rest of their chains
    TagSet rejected;
  };
  GeometricChamfers FindGeometricChamfersWithin(const Options& options, const Tags& entities, QOR::ResultType& result);

 private:
  friend class TestUtilChamferChainFinder;

  Chains FindAllChamferChainsInPart(const Options& options, const std::vector<QORBody>& bodies,
                                    QOR::ResultType& result);
  std::optional<Tags> CollectBodyEntities(const QORBody& body);
  Chains FindAllConnectedChamferChains(const Options& options, const Tags& entities, TagSet& rejected,
                                       QOR::ResultType& result);
  std::optional<ChamferDataUnit> MakeCandidateChamferForFace(int face, const Options& options,
                                                             const Thresholds& thresholds, QOR::ResultType& result);
  KernelTagSet CollectNeighbourEntities(int entity);
  Tags FindGeometricallyIdentical(int face);
  Tags FindGeometricOffsets(const ChamferDataUnit& chamfer);  // of profiles [ChamferChainEdges.cpp]

  // From chamfers to chains. [ChamferChainGrowth.cpp, ChamferChainEdges.cpp]
  struct ChamferChainLink;
  using Links = std::map<int, ChamferChainLink>;
  Chains AssembleChainsFromCandidates(Chain candidates, bool takesTwoSizes);
  void ConfigureOffsetEdgeChamferPairs(Chain& candidates);  // of profiles
  static std::map<int, double> MapEqualDistanceChamferSizes(const Chain& chamfers);
  // The one size of a chamfer, or of the three that meet in a corner.
  static std::optional<double> GetEqualDistanceChamferSize(const std::map<int, double>& sizes,
                                                           const ChamferDataUnit& chamfer);
  Chains GroupCandidatesByChamferSize(const Chain& candidates, bool takesTwoSizes);
  void ProcessChamferGroup(const Chain& group, Chains& chains);
  Chain ProcessChamferChainFromInitialSeed(Links& links, const SurfaceIndex& surfaces, int seed);
  Tags FindCoincidentChamferFaces(const Links& links, const SurfaceIndex& surfaces, const ChamferChainLink& link);
  Tags FindNeighbouringChainLinks(const Links& links, const ChamferChainLink& link);
  bool ChamfersAreCoincident(const ChamferChainLink& a, const ChamferChainLink& b);
  bool ArePiecesOfOneChamfer(const Chain& chain);
  bool UnderGeomsAreCoincident(const ChamferChainLink& a, const ChamferChainLink& b);

  // Chains that contradict each other. [ChamferChainChoice.cpp, ChamferChainEdges.cpp]
  struct Ranking;
  Chains FindBestChamferChainsInInput(const Options& options, const Chains& chains, bool validatesChains,
                                      TagSet& rejected);
  std::vector<std::size_t> SelectPreferredChains(const Thresholds& thresholds, const Chains& chains,
                                                 const std::vector<std::set<TagPair>>& pairs,
                                                 const std::vector<std::size_t>& group, bool validatesChains,
                                                 TagSet& rejected);
  bool ApplyChainValidation(const Chain& chain, const Thresholds& thresholds);
  Ranking RankChain(const Chain& chain);
  Ranking RankEdgeChain(const Chain& chain);  // of profiles

  // Whether a chamfer is good enough. [ChamferThresholds.cpp]
  bool IsBeingEdited(const ChamferDataUnit& chamfer);
  bool ApplyQualityThresholdsToCandidateChamfer(const ChamferDataUnit& chamfer, const Thresholds& thresholds);
  bool ThresholdChamferOffsetsAreValid(const ChamferDataUnit& chamfer, const Thresholds& thresholds);
  bool ThresholdChamferAcceptableAngleBetweenUnders(const ChamferDataUnit& chamfer, const Thresholds& thresholds);
  std::optional<double> ThresholdAngleBetweenTwoPlanarUnders(int first, int second);  // nothing for other faces
  double ThresholdAngleBetweenTwoLinearUnders(int first, int second);
  bool ThresholdChamferEdgeFaceRatio(const ChamferDataUnit& chamfer, const Thresholds& thresholds);
  bool EndsInMitres(const ChamferDataUnit& chamfer);
  bool ThresholdChamferEdgeUnderRatio(const ChamferDataUnit& chamfer, const Thresholds& thresholds);
  double ThresholdChamferGetEdgeParamLength(const Tags& edges, int curve, bool& arePlaced);
  bool ValidateChamferMinimumUnderLengths(const ChamferDataUnit& chamfer, double minimumUnderRatio);
  bool ValidateConicalChamferUnderRadii(int face, TagPair unders, double neededLength);
  bool ValidateChamferUnderExtent(int face, int under, const Dir& direction, double neededLength);

  // Measures; nothing where the geometry does not have them. [ChamferMeasures.cpp]
  std::optional<double> MeasureChamferLength(int face, TagPair unders);
  std::optional<double> MeasureChamferWidth(int face, TagPair unders);
  std::optional<double> MeasureFaceWidth(int face, int neighbour);  // across, from where the neighbour meets it
  std::optional<double> MeasureRatioOfChamferFaceWidthToCombinedFaceWidthForUnders(int face, TagPair unders);
  using Axes = std::array<Dir, 3>;
  const Axes& AxesOfBodyWith(int face);
  int MeasureOfEqualCantednessChamferFaces(int face);
  bool MeasureUndersAt90Degrees(const Tags& unders);
  int CountPrincipallyAlignedUnders(const Tags& unders);

  Interaction& interaction_;
  BXUtils& kernel_;
  ChamferFinder& chamferFinder_;
  // The model stands still while this lives.
  std::map<QORBody, Axes> axesOfBodies_;
  std::map<QORPart, SurfaceIndex> surfacesOfParts_;
  class CutCorners;
  std::map<const Profile*, std::shared_ptr<const CutCorners>> cornersOfProfiles_;
};

}  // namespace VOVERAD019

/*
 * Gives tests access to the stages of the chamfer chain search, from finding candidate faces
 * through quality thresholds to choosing the best chains. Most calls pass straight through to one
 * ChamferChainFinder, which is built on a ChamferFinder that this class also owns. The finders
 * live as long as the tester, so anything they remember carries over between calls; make a new
 * tester for a fresh start. The merits of a chain are the exception to plain forwarding and are
 * worked out in the source file.
 */
#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "features/chamfers/ChamferChainFinder.h"
#include "features/chamfers/ChamferChainFinderThresholdOptions.h"
#include "features/chamfers/ChamferFinder.h"

namespace VOVERAD019 {

// Of the search for chains of chamfers, with finders of its own. Measures are nothing where the geometry has none.
class TestUtilChamferChainFinder {
 public:
  using Finder = ChamferChainFinder;
  using Tags = Finder::Tags;
  using TagSet = Finder::TagSet;
  using TagPair = Finder::TagPair;
  using Chain = Finder::Chain;
  using Chains = Finder::Chains;
  using Options = Finder::Options;
  using Thresholds = Finder::Thresholds;

  // The members are built in the order of their declaration: the chamfer finder exists before the
  // chain finder receives it. The interaction is kept by reference, so it must outlive the tester.
  explicit TestUtilChamferChainFinder(Interaction& interaction)
      : interaction_(interaction), chamferFinder_(interaction), finder_(interaction, chamferFinder_) {}

  // The search.
  Chains TestFindAllChamferChains(const Options& options, const std::vector<QORBody>& bodies, QOR::ResultType& result) {
    return finder_.FindAllChamferChains(options, bodies, result);
  }
  // Starts from given entities, where the search above starts from whole bodies. The rejected set
  // is filled through the reference.
  Chains TestFindAllConnectedChamferChains(const Options& options, const Tags& entities, TagSet& rejected,
                                           QOR::ResultType& result) {
    return finder_.FindAllConnectedChamferChains(options, entities, rejected, result);
  }
  // Takes chains that are already made, such as the result of the connected search, and picks
  // among them.
  Chains TestFindBestChamferChainsInInput(const Options& options, const Chains& chains, bool validatesChains,
                                          TagSet& rejected) {
    return finder_.FindBestChamferChainsInInput(options, chains, validatesChains, rejected);
  }
  // Only turns entities into chamfers and does not join them: the chain it returns is simply the
  // list of those accepted.
  Chain TestGetChamfersWithinInputEntities(const Options& options, const Tags& entities, TagSet& rejected,
                                           QOR::ResultType& result);
  Tags TestFindGeometricallyIdentical(int face);
  Tags TestFindGeometricOffsets(const ChamferDataUnit& chamfer) { return finder_.FindGeometricOffsets(chamfer); }
  // The face must be the entity of one of the candidates, or the call throws.
  Tags TestFindCoincidentChamferFaces(const Chain& candidates, int face);
  bool TestUnderGeomsAreCoincident(const ChamferDataUnit& a, const ChamferDataUnit& b);
  void TestChamferFaceGetExternalLoopEdges(int face, Tags& edges);  // adds to them

  // Thresholds. Nothing is being edited.
  bool TestApplyQualityThresholdsToCandidateChamfer(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
    return finder_.ApplyQualityThresholdsToCandidateChamfer(chamfer, thresholds);
  }
  // One of the separate checks on a chamfer, callable alone to find out which one refuses it. The
  // caller builds the thresholds from an interaction and options.
  bool TestThresholdChamferOffsetsAreValid(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
    return finder_.ThresholdChamferOffsetsAreValid(chamfer, thresholds);
  }
  bool TestThresholdChamferAcceptableAngleBetweenUnders(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
    return finder_.ThresholdChamferAcceptableAngleBetweenUnders(chamfer, thresholds);
  }
  // An empty optional means there is no angle to give, which differs from an angle of 0, so test
  // it before reading the value.
  std::optional<double> TestThresholdAngleBetweenTwoPlanarUnders(int first, int second) {
    return finder_.ThresholdAngleBetweenTwoPlanarUnders(first, second);
  }
  // Returns a plain number, unlike the planar form above, so there is no empty answer to test for.
  double TestThresholdAngleBetweenTwoLinearUnders(int first, int second) {
    return finder_.ThresholdAngleBetweenTwoLinearUnders(first, second);
  }
  // The length comes back through the reference, and false means that it should not be relied on.
  bool TestThresholdChamferGetEdgeParamLength(const Tags& edges, int curve, double& length);
  bool TestValidateChamferMinimumUnderLengths(const ChamferDataUnit& chamfer, double minimumUnderRatio) {
    return finder_.ValidateChamferMinimumUnderLengths(chamfer, minimumUnderRatio);
  }

  // Measures.
  std::optional<double> TestMeasureChamferLength(int face, TagPair unders) {
    return finder_.MeasureChamferLength(face, unders);
  }
  // The unders are a pair of tags in a fixed order, the same for length, width and ratio.
  std::optional<double> TestMeasureChamferWidth(int face, TagPair unders) {
    return finder_.MeasureChamferWidth(face, unders);
  }
  std::optional<double> TestMeasureFaceWidth(int face, int neighbour) {
    return finder_.MeasureFaceWidth(face, neighbour);
  }
  std::optional<double> TestMeasureRatioOfChamferFaceWidthToCombinedFaceWidthForUnders(int face, TagPair unders) {
    return finder_.MeasureRatioOfChamferFaceWidthToCombinedFaceWidthForUnders(face, unders);
  }
  // An int and not a yes or no, so compare it with the value expected.
  int TestMeasureOfEqualCantednessChamferFaces(int face) { return finder_.MeasureOfEqualCantednessChamferFaces(face); }
  bool TestMeasureUndersAt90Degrees(const Tags& unders) { return finder_.MeasureUndersAt90Degrees(unders); }

  // Those that exist only as the merits of a chain: 0 where the geometry has none.
  int TestCountPrincipallyAlignedUnders(const Chain& chain);  // -1 for an empty chain
  // Both forms read the same slot: this one ranks the chain as given, the next wraps one face and
  // its two unders first. An empty chain gives 0.
  double TestMeasureChamferAspectRatio(const Chain& chain);
  double TestMeasureChamferAspectRatio(int face, TagPair unders);
  double TestMeasureFaceArea(int face);
  bool TestIsConeChamfer(int face);
  bool TestMeasureEqualCantednessProfileEdgeChamfer(int edge);
  // No chamfer edge is asked for; the first under takes its place. The 90 degree question below
  // does the same.
  int TestMeasurePrincipallyAlignedProfileEdgeUnders(TagPair unders);
  bool TestMeasureUnderEdgesAt90Degrees(TagPair unders);

 private:
  Interaction& interaction_;
  // Must stay declared above finder_, which takes it in its constructor. The other way round, the
  // chain finder would be handed an object not yet built.
  ChamferFinder chamferFinder_;
  ChamferChainFinder finder_;
};

}  // namespace VOVERAD019

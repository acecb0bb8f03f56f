/*
 * Shows tests what a CloneSampleFeature holds and runs its checks and frame calculations. The
 * first class owns the bodies and faces that a sample is given, so it must live as long as a
 * sample that refers to them. The second is all static: it reads the sample's fields, and where a
 * calculation needs data to write to, it works on local or copied data and leaves the sample as it
 * was.
 */
#pragma once

#include <utility>
#include <vector>

#include "features/clones/CloneSampleFeature.h"

namespace VOVERAD019 {

// What a sample in a test needs to live: one body where it is, and faces of it.
class TestSampleFeatureConstructorArgs {
 public:
  TestSampleFeatureConstructorArgs(int body, const std::vector<int>& faces) : bodies_(body) {
    // Bare face numbers get 0 as the second value of their PlacedEntity; use the other constructor
    // for faces that need another.
    for (const int face : faces) faces_.emplace_back(face, 0);
  }
  TestSampleFeatureConstructorArgs(int body, std::vector<PlacedEntity> faces)
      : bodies_(body), faces_(std::move(faces)) {}

  const BodyInstanceManager& GetBodyInstanceManager() const { return bodies_; }
  const std::vector<PlacedEntity>& GetFaces() const { return faces_; }

 private:
  const BodyInstanceManager bodies_;
  std::vector<PlacedEntity> faces_;
};

// Also of the frame that a sample stands on.
class CloneSampleFeatureTester {
 public:
  using Sample = CloneSampleFeature;
  using CsysManager = CloneSampleFeatureCsysManager;

  static const FaceEdgeGraph* TestGetGraph(const Sample& sample) { return sample.graphs_.GetFirstGraph(); }
  static bool TestIsTooFewFacesCase(const Sample& sample) { return sample.hasTooFewFaces_; }
  static const TopologyAnalyser& TestGetConstTopologyAnalyser(const Sample& sample) { return sample.topology_; }
  static const CsysManager& TestGetCsysManager(const Sample& sample) { return sample.csysManager_; }
  static const CloneInternalSymmetryFeatureData& TestGetFeatureData(const Sample& sample) {
    return sample.featureData_;
  }
  static const std::vector<PlacedEntity>& TestGetFacePairs(const CloneFeatureDataUnit& clone) {
    return clone.GetFacePairs();
  }

  // Of the sample's own faces.
  static QOR::ResultType TestCheckSampleEntitiesAreSupported(const Sample& sample) {
    return sample.CheckSampleEntitiesAreSupported();
  }
  static bool TestSampleFacesSatisfyTooFewCasesCriteria(const Sample& sample) {
    return sample.SampleFacesSatisfyTooFewFacesCriteria();
  }
  // Adds the x direction. False for a sample that has no such frame.
  static bool TestCalculateAndSetCoordSystemForNonRotationalSample(const Sample& sample, std::vector<Dir>& xAxes,
                                                                   Dir& zAxis) {
    // Fresh data for this call takes the result, so the sample's own featureData_ is not
    // overwritten.
    CloneInternalSymmetryFeatureData data;
    CloneNormalisationData normalisation;
    CloneInternalSymmetryManager manager(sample, data, normalisation);
    // On failure both outputs stay as they were; on success zAxis is overwritten while xAxes
    // grows, so earlier directions survive.
    if (!manager.CalculateAndSetCoordSystemForNonRotationalSample()) return false;
    xAxes.push_back(data.xAxis);
    zAxis = data.zAxis;
    return true;
  }

  static const std::vector<PlacedEntity>& TestGetSampleReferenceEntities(const CsysManager& manager) {
    return manager.GetSampleReferenceEntities();
  }
  // As if the sample had that frame.
  static std::vector<Xform> TestCalculateCandidateToSampleTransform(CsysManager manager,
                                                                    const CloneCoordinateSystem& sample,
                                                                    const CloneCoordinateSystem& candidate) {
    // The manager came in by value, so the frame is replaced in a copy and the caller's manager
    // keeps its own.
    manager.sample_ = sample;
    return manager.GetCandidateTransformUsingCandidateCsys(candidate);
  }
};

}  // namespace VOVERAD019

#pragma once

#include <set>

#include "features/clones/CloneFeatureFinderDebugData.h"
#include "features/clones/CloneInternalSymmetryManager.h"
#include "features/clones/CloneSampleEntities.h"
#include "features/clones/CloneSampleProperties.h"
#include "features/clones/FaceEdgeGraphChain.h"
#include "features/clones/TopologyAnalyser.h"
#include "host/Result.h"

namespace VOVERAD019 {

class CloneFeatureFindingEnvironment;
class FaceEdgeGraph;

// Faces whose copies are sought, and the test for one. The border of the feature, where it meets the rest of the model,
// counts only when the match is exact.
class CloneSampleFeature {
 public:
  CloneSampleFeature(Interaction& interaction, const BodyInstanceManager& bodies,
                     const std::vector<PlacedEntity>& faces, QOR::BoundaryMatchType matchType,
                     CloneInternalSymmetryType symmetryType, const CloneFeatureFinderDebugData& debugData,
                     QOR::ResultType& result);

  ~CloneSampleFeature();
  CloneSampleFeature(const CloneSampleFeature&) = delete;
  CloneSampleFeature& operator=(const CloneSampleFeature&) = delete;

  const std::vector<PlacedEntity>& GetFaces() const { return entities_.GetFlattenedFilteredSampleEntities(); }
  bool IsBoundaryFace(const PlacedEntity& face) const { return boundaryFaces_.contains(face); }
  const BodyInstanceManager& GetBodies() const { return bodies_; }
  const CloneSampleProperties& GetProperties() const { return properties_; }
  const CloneSampleFeatureCsysManager& GetCsysManager() const { return csysManager_; }
  CloneInternalSymmetryType GetSymmetryType() const { return symmetryType_; }

  // In how many ways the candidate is a copy. The graph keeps what was read of the model. The result tells when the
  // host stops the search.
  std::vector<CloneMatch> TestCandidate(FaceEdgeGraph& candidateGraph,
                                        const CloneFeatureFindingEnvironment& environment,
                                        const CloneFeatureCandidate& candidate, QOR::ResultType& result) const;
  // Where the sample lies on itself: first as it stands. Without an edge for a single face.
  const std::vector<CloneFeatureCandidate>& GetRootPositions() const { return rootPositions_; }
  // In how many ways it does so from its own root.
  int GetSymmetryCount() const { return symmetryCount_; }

  bool GetIsReversible() const { return normalisation_.isReversible; }
  // An exact match ends where the sample does, so its copies have their place along the sweep too.
  bool GetOriginCouldBeNormalised() const {
    return properties_.isSwept && !properties_.IsExact() && normalisation_.originCouldBeNormalised;
  }
  bool GetCloneCouldBeNormalised() const { return GetIsReversible() || GetOriginCouldBeNormalised(); }
  // Where a copy has its origin and direction when the transform takes it onto the sample.
  Vec GetFramePointInverseTransformed(const Xform& transform) const {
    return transform.Inverse() * featureData_.origin;
  }
  Dir GetFrameDirectionInverseTransformed(const Xform& transform) const {
    return transform.Inverse() * featureData_.zAxis;
  }

  CloneFeatureDataUnit PopulateCloneFeatureDataUnitForSampleFeature(int search) const;
  // The frames of the sample, taken to where the copy is.
  CloneFeatureDataUnit CreateCloneFeatureDataUnit(const CloneMatch& match, int search) const;
  // The same copy, described as if it were turned over.
  void ReverseFoundClone(CloneMatch& match) const;

 private:
  friend class CloneSampleFeatureTester;

  static constexpr std::size_t kMostLoops = 5;  // of a face of a feature

  QOR::ResultType InitProperties(QOR::BoundaryMatchType matchType);
  QOR::ResultType ChooseHowToMatch(QOR::BoundaryMatchType matchType);
  QOR::ResultType CheckSampleEntitiesAreSupported() const;
  bool SampleFacesSatisfyTooFewFacesCriteria() const;
  void MakeFeatureGraph();
  void ArrangeRegions();
  QOR::ResultType IdentifyRotationalSymmetry();
  std::vector<CloneMatch> FindInternalSymmetries(QOR::ResultType& result);
  void SetRootPositions(const std::vector<CloneMatch>& symmetries);

  Interaction& interaction_;
  const BodyInstanceManager& bodies_;
  const CloneInternalSymmetryType symmetryType_;
  const CloneFeatureFinderDebugData& debugData_;
  const CloneSampleEntities entities_;
  TopologyAnalyser topology_;
  std::set<PlacedEntity> boundaryFaces_;
  CloneSampleProperties properties_;
  CloneSampleFeatureCsysManager csysManager_;
  bool hasTooFewFaces_ = false;  // to say where it ends
  FaceEdgeGraphChain graphs_;

  std::vector<CloneFeatureCandidate> rootPositions_;
  int symmetryCount_ = 1;
  CloneInternalSymmetryFeatureData featureData_;
  CloneNormalisationData normalisation_;
};

}  // namespace VOVERAD019

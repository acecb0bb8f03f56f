#pragma once

#include <map>
#include <memory>
#include <set>

#include "features/clones/PlacedEntityIndex.h"
#include "host/Result.h"

namespace VOVERAD019 {

class Interaction;
struct EntityIdentifyChamfersOptions;

// A right-handed frame of a feature: where its copy has the same one, the two frames say how it was moved.
struct CloneFrame {
  Vec origin;
  Dir axis;
  Dir reference;  // perpendicular to the axis

  Xform ToModel() const { return Xform(origin, reference, Dir(CrossProduct(axis, reference)), axis); }
};

// One way in which a feature lies on the sample.
struct CloneMatch {
  std::map<PlacedEntity, PlacedEntity> faces;  // from those of the sample
  std::map<PlacedEntity, PlacedEntity> edges;
  Xform transform;  // onto the sample
};

// What the sample and all of its copies have in common: how each can be described.
struct CloneInternalSymmetryFeatureData {
  Vec origin;
  Dir zAxis;
  Dir xAxis;
  std::vector<Dir> xAxes;
  std::vector<Dir> zAxes;
  std::vector<Xform> transforms;
  std::vector<std::vector<int>> permutations;
};

// What may be chosen freely for a copy, so that neighbouring ones can be told alike.
struct CloneNormalisationData {
  bool originCouldBeNormalised = true;  // along the sweep direction
  bool isReversible = false;
  Xform reversal;
  std::vector<int> reversalPermutation;
};

// Faces whose copies are sought, and the test for one. The border of the feature, where it meets the rest of the model,
// counts only when the match is exact.
class CloneSampleFeature {
 public:
  // Symmetries about other axes than the main one count in assemblies.
  enum class SymmetryType { AboutAxis, AboutCentre };

  CloneSampleFeature(Interaction& interaction, const BodyInstanceManager& bodies,
                     const std::vector<PlacedEntity>& faces, QOR::BoundaryMatchType matchType,
                     SymmetryType symmetryType, QOR::ResultType& result);

  // Only chamfers that are labelled as such stand between a feature and its surroundings.
  static EntityIdentifyChamfersOptions GetChamferOptions(const Interaction& interaction);

  const std::vector<PlacedEntity>& GetFaces() const { return faces_; }
  bool IsSampleFace(const PlacedEntity& face) const { return details_.contains(face); }
  bool IsBoundaryFace(const PlacedEntity& face) const { return !details_.at(face).isInside; }
  bool IsSingleEntityClone() const { return isSingleFace_; }
  const BodyInstanceManager& GetBodies() const { return bodies_; }

  // A cheap test before that of each edge.
  bool MayStartAt(const PlacedEntity& face) const;
  std::vector<CloneMatch> TestCandidate(const PlacedEntity& face, const PlacedEntity& edge) const;
  // Where the sample lies on itself: first as it stands. Without an edge for a single face.
  const std::vector<std::pair<PlacedEntity, PlacedEntity>>& GetRootPositions() const { return rootPositions_; }

  const CloneInternalSymmetryFeatureData& GetFeatureData() const { return featureData_; }
  const CloneNormalisationData& GetNormalisation() const { return normalisation_; }
  bool GetOriginCouldBeNormalised() const { return isSwept_ && normalisation_.originCouldBeNormalised; }
  bool GetCloneCouldBeNormalised() const { return normalisation_.isReversible || GetOriginCouldBeNormalised(); }

 private:
  enum class Method { None, EdgeAndVertex, CircularEdge, EllipseEdge, SingleFace, EdgeAndCentre, ConeAndCentre };
  struct FaceDetails {
    EntityClass entityClass = EntityClass::None;
    std::size_t loops = 0;
    std::size_t edges = 0;
    bool isCompared = false;            // with its whole border, though the others are not
    bool isInside = true;               // all around are faces of the sample
    std::map<PlacedEntity, int> inner;  // edges within the sample, and the faces beyond
    std::vector<PlacedEntity> borderEdges;
  };
  using Edges = std::vector<PlacedEntity>;
  static constexpr std::size_t kMostLoops = 5;  // of a face of a feature

  // The sample itself.
  std::vector<PlacedEntity> FilterFaces(const std::vector<PlacedEntity>& faces) const;
  void AnalyseFaces();
  void AnalyseFace(const PlacedEntity& face);
  void FindRegions();
  bool SampleFacesSatisfyTooFewFacesCriteria() const;
  bool HasSeveralSplitBoundaryLoops(const PlacedEntity& face) const;
  bool FindRegionMarks();
  QOR::ResultType Prepare(bool isExact);
  QOR::ResultType CheckSampleEntitiesAreSupported() const;
  bool IsAxial() const;
  bool FindSweepDirection();
  std::set<PlacedEntity> GetEdgesToMatch() const;

  // Its frame.
  bool CalculateAndSetCoordSystem();
  bool ChooseSingleFace();
  bool ChooseCircularEdge();
  bool ChooseEdgeAndVertex(const std::set<PlacedEntity>& edges, bool avoidsBorder);
  bool ChooseEllipse(const std::set<PlacedEntity>& edges);
  bool ChooseTwoCircles(const std::set<PlacedEntity>& edges);
  bool ChooseEntitiesOfSeveralRegions();
  bool SetRoot(Method method, const PlacedEntity& face, const PlacedEntity& edge);
  Edges SortEdges(const std::set<PlacedEntity>& edges) const;
  PlacedEntity ChooseFace(const PlacedEntity& edge, int vertex) const;
  PlacedEntity FaceBeside(const PlacedEntity& edge) const;  // the one that it bounds, or the one to choose
  std::vector<CloneFrame> GetFrames(const PlacedEntity& face, const PlacedEntity& edge) const;
  bool GetFrameAtVertex(const PlacedEntity& face, const PlacedEntity& edge, CloneFrame& frame) const;
  bool GetFrameOfFace(const PlacedEntity& face, CloneFrame& frame) const;
  bool SetRootWithCentre(Method method, const PlacedEntity& face, const PlacedEntity& edge, const Centre& centre);
  bool GetFrameOfRoot(const PlacedEntity& face, const PlacedEntity& edge, CloneFrame& frame) const;
  std::vector<CloneFrame> GetFramesToCentre(const PlacedEntity& face, const CloneFrame& first) const;

  // What lies on it.
  bool MatchFaces(const PlacedEntity& face, CloneMatch& match) const;
  bool MatchRegion(const PlacedEntity& face, const PlacedEntity& candidate, CloneMatch& match,
                   std::set<PlacedEntity>& taken) const;
  bool MatchEdges(const PlacedEntity& face, CloneMatch& match, std::set<PlacedEntity>& taken) const;
  bool FaceFits(const PlacedEntity& face, const PlacedEntity& candidate, const Xform& transform) const;
  bool EdgeFits(const PlacedEntity& edge, const PlacedEntity& candidate, const Xform& transform) const;
  bool MatchFurtherRegions(CloneMatch& match, std::set<PlacedEntity>& taken) const;
  bool BorderFits(const PlacedEntity& face, CloneMatch& match) const;
  bool VerticesFit(const PlacedEntity& edge, const PlacedEntity& candidate, const Xform& between) const;

  // How it lies on itself.
  std::vector<CloneMatch> FindInternalSymmetries() const;
  void DescribeSingleFace();
  void DescribeFaces(const std::vector<CloneMatch>& symmetries);
  std::vector<int> GetPermutation(const CloneMatch& match) const;
  bool CalculateAndSetCoordSystemForNonRotationalSample(Dir& x, Dir& z) const;

  Interaction& interaction_;
  const BodyInstanceManager& bodies_;
  const SymmetryType symmetryType_;
  std::vector<PlacedEntity> faces_;
  std::map<PlacedEntity, FaceDetails> details_;
  std::set<PlacedEntity> innerEdges_;
  std::map<PlacedEntity, PlacedEntity> borderEdges_;  // each with the face that it bounds
  std::set<PlacedEntity> borderVertices_;
  std::vector<std::vector<PlacedEntity>> regions_;                // connected faces
  std::vector<std::pair<PlacedEntity, EntityMark>> regionMarks_;  // a face of each, and where it is found
  std::unique_ptr<PlacedEntityIndex> index_;                      // for several regions only

  bool isExact_ = false;
  bool isSingleFace_ = false;
  bool isAxial_ = false;
  bool isSwept_ = false;
  Dir sweepDirection_;

  Method method_ = Method::None;
  PlacedEntity rootFace_, rootEdge_;
  bool isAtLoopEnd_ = false;        // the vertex of the frame, as the loop of the root face runs
  double coneRadius_ = 0;           // at the origin
  Centre centre_;                   // off the axis of the frame
  int stepsToCentre_ = 0;           // from the root face
  bool isCentreElsewhere_ = false;  // in another region
  CloneFrame frame_;

  std::vector<std::pair<PlacedEntity, PlacedEntity>> rootPositions_;
  CloneInternalSymmetryFeatureData featureData_;
  CloneNormalisationData normalisation_;
};

}  // namespace VOVERAD019

#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "features/clones/BodyInstanceManager.h"
#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMaps.h"

namespace VOVERAD019 {

// On what the frame of a sample and of its copies stands.
enum class CloneCSysConstructionMethod : int {
  None = 0,
  EdgeAndVertex = 1,
  CircularEdgeOnly = 2,
  EllipseEdgeOnly = 3,
  SingleConeFaceOnly = 4,
  SingleCylinderFaceOnly = 5,
  SingleSphereFaceOnly = 6,
  SingleTorusFaceOnly = 7,
  TwoCircles = 8,
  MultiRegionOrientableSurface = 9,
  MultiRegionOrientableCurve = 10,
};

// Where a feature is. Where a copy has the same frame, the two say how it was moved.
struct CloneCoordinateSystem {
  Vec origin;
  Dir first;   // along an edge, or about an axis
  Dir second;  // perpendicular to the first
};

// Builds the frame of a sample on a few of its faces, edges and vertices, and that of a candidate on those that
// correspond to them. All frames are in the coordinates in which the bodies are placed.
class CloneSampleFeatureCsysManager {
 public:
  using Method = CloneCSysConstructionMethod;

  explicit CloneSampleFeatureCsysManager(const BodyInstanceManager& bodies) : bodies_(bodies) {}

  void SetCSysConstructionMethodEdgeAndVertex(const PlacedEntity& face, const PlacedEntity& edge,
                                              const PlacedEntity& vertex) {
    SetMethod(Method::EdgeAndVertex, {face, edge, vertex});
  }
  void SetCSysConstructionMethodCircularEdgeOnly(const PlacedEntity& face, const PlacedEntity& edge) {
    SetMethod(Method::CircularEdgeOnly, {face, edge});
  }
  void SetCSysConstructionMethodEllipseEdgeOnly(const PlacedEntity& face, const PlacedEntity& edge) {
    SetMethod(Method::EllipseEdgeOnly, {face, edge});
  }
  void SetCsysConstructionMethodSingleConeFaceOnly(const PlacedEntity& face) {
    SetMethod(Method::SingleConeFaceOnly, {face});
  }
  void SetCsysConstructionMethodSingleCylinderFaceOnly(const PlacedEntity& face) {
    SetMethod(Method::SingleCylinderFaceOnly, {face});
  }
  void SetCsysConstructionMethodSingleSphereFaceOnly(const PlacedEntity& face) {
    SetMethod(Method::SingleSphereFaceOnly, {face});
  }
  void SetCsysConstructionMethodSingleTorusFaceOnly(const PlacedEntity& face) {
    SetMethod(Method::SingleTorusFaceOnly, {face});
  }
  void SetCsysConstructionMethodTwoCircles(const PlacedEntity& face, const PlacedEntity& first,
                                           const PlacedEntity& second) {
    SetMethod(Method::TwoCircles, {face, first, second});
  }
  void SetCsysConstructionMethodMultiRegionOrientableSurface(const PlacedEntity& face, const PlacedEntity& rootEdge,
                                                             const PlacedEntity& point) {
    SetMethod(Method::MultiRegionOrientableSurface, {face, rootEdge, point});
  }
  void SetCsysConstructionMethodMultiRegionOrientableCurve(const PlacedEntity& face, const PlacedEntity& edge,
                                                           const PlacedEntity& point) {
    SetMethod(Method::MultiRegionOrientableCurve, {face, edge, point});
  }
  void ClearCSysConstructionMethod() { SetMethod(Method::None, {}); }
  // For the method that is set.
  void SetSampleReferenceEntities(std::vector<PlacedEntity> entities) { SetMethod(method_, std::move(entities)); }

  void SetMaySlide(bool maySlide) { maySlide_ = maySlide; }

  Method GetCSysConstructionMethod() const { return method_; }
  bool MaySlide() const { return maySlide_; }  // the frame says nothing about the place along a sweep
  const std::vector<PlacedEntity>& GetSampleReferenceEntities() const { return references_; }

  // None when the reference entities don't make one.
  const std::optional<CloneCoordinateSystem>& GetSampleCoordinateSystem() const { return sample_; }
  // On the candidate's root face and edge, or on the images of all of the sample's reference entities.
  std::optional<CloneCoordinateSystem> GenerateCandidateCoordinateSystem(
      const std::vector<PlacedEntity>& entities) const;

  // What carries a candidate onto the sample: two transforms where the frame looks the same after half a turn.
  std::vector<Xform> GetCandidateTransformUsingCandidateCsys(const CloneCoordinateSystem& candidate) const;
  std::vector<Xform> GetCandidateTransformUsingCandidate(const CloneFeatureCandidate& candidate) const;

  // The images of the reference faces and edges, when the maps hold them all.
  std::optional<std::vector<PlacedEntity>> MapReferenceEntities(const FaceMap& faces, const EdgeMap& edges) const;

  // Which entities have a point that their surroundings can't change, and which of them an axis too.
  static void EntityGivesPositionAndOrientation(int entity, bool& hasPosition, bool& isOrientable);
  // Of a cone: the point of its axis at which it is as wide as the reference.
  bool EntityGetGlobalPosition(const PlacedEntity& entity, const PlacedEntity& reference, Vec& position) const;
  // Of an edge: as the loop of the reference face runs.
  bool EntityGetGlobalOrientation(const PlacedEntity& entity, const PlacedEntity& reference, Dir& direction) const;

 private:
  friend class CloneSampleFeatureTester;

  using Entities = std::vector<PlacedEntity>;
  using Csys = CloneCoordinateSystem;

  void SetMethod(Method method, Entities references);
  std::optional<Csys> ConstructCoordinateSystem(const Entities& entities) const;
  std::optional<Csys> ConstructAtVertex(const PlacedEntity& face, const PlacedEntity& edge) const;
  std::optional<Csys> ConstructOnEdge(const PlacedEntity& face, const PlacedEntity& edge) const;
  std::optional<Csys> ConstructOnFace(const PlacedEntity& face) const;
  std::optional<Csys> ConstructTowardsPoint(const Entities& entities) const;
  Vec GetMiddle(const PlacedEntity& face) const;  // a point of it

  const BodyInstanceManager& bodies_;
  Method method_ = Method::None;
  Entities references_;
  int endFlag_ = 0;       // which end of the reference edge the reference vertex is
  double coneLevel_ = 0;  // the radius of the reference cone at the origin
  bool maySlide_ = false;
  std::optional<Csys> sample_;
};

}  // namespace VOVERAD019

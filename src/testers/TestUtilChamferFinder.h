/*
 * Gives tests the parts of chamfer recognition one at a time, from whole faces and edges down to
 * unders, angles and offsets. Most calls go to one ChamferFinder owned here. Two values are kept
 * between calls: the type of sizes, which several face tests read, and the number of the condition
 * at which the last edge failed. Set the type before those face tests, and read the number
 * straight after the edge test, since the next entity test overwrites both.
 */
#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "features/chamfers/ChamferFinder.h"

namespace VOVERAD019 {

// Of the recognition of chamfers, with a finder of its own. Sizes are measured as the last set type says.
class TestUtilChamferFinder {
 public:
  using Tags = ChamferFinder::Tags;
  using TagSet = ChamferFinder::TagSet;
  using TagPair = ChamferFinder::TagPair;
  using Found = std::optional<ChamferDataUnit>;

  // The interaction is held by reference and must outlive the tester.
  explicit TestUtilChamferFinder(Interaction& interaction) : interaction_(interaction), finder_(interaction) {}

  // Affects later calls only; a chamfer already returned keeps its values.
  void SetOffsetChamferType(QOR::ChamferType sizes) { sizes_ = sizes; }
  // Refers to the finder's own map, so its contents change as the finder works. Copy it to compare
  // before and after.
  const auto& GetTwoUnderChamferDataUnitPtrMap() const { return finder_.twoUnderChamfers_; }

  // Whole entities.
  Found TestEntityIsChamfer(int entity, ChamferDataUnit::EntityType type, QOR::ChamferType sizes);
  // At which condition the last edge failed, from 1 on; 0 for none.
  int TestGetEdgeIsChamferFailCondition() const { return edgeIsChamferFailCondition_; }
  // Calls a static function of the finder's class, so nothing this finder has gathered plays a
  // part.
  Tags TestGetWithinSeedsForDependentSeeds(const Tags& seeds) {
    return ChamferFinder::GetWithinSeedsForDependentSeeds(interaction_, seeds);
  }
  bool TestChamferValidateFaceData(int face) { return finder_.ChamferValidateFaceData(face); }
  // Reduces the recognised chamfer to whether there is one; its data is dropped.
  bool TestIsVertexChamfer(int face) { return finder_.RecogniseVertexChamferFace(face, sizes_).has_value(); }
  Found TestIsCornerConeChamfer(int face) { return finder_.IsCornerConeChamfer(face, sizes_); }
  Found TestChamferRecognizeConeChamferFace(int face) { return finder_.ChamferRecognizeConeChamferFace(face, sizes_); }
  // Gives a pointer where the two tests above give a value that may be empty. Check it for null,
  // and do not delete it.
  const ChamferDataUnit* TestChamferRecognizePlaneChamferFace(int face) {
    return finder_.TwoUnderChamferFaceAnalysis(face, sizes_);
  }

  // Edges and unders.
  TagSet TestFindChamferNeighborFaces(int face);
  // Returns a new set and leaves the one passed in as it was.
  TagSet TestFindCircularlEdges(const TagSet& edges);
  std::map<int, TagSet> TestFindParallelEdges(const TagSet& edges) { return finder_.FindParallelEdges(edges); }
  // Empty when no pair is found, so test it before handing the pair to TestFindUnderFaces.
  std::optional<TagPair> TestFindFarestCircularEdgePair(int face, const TagSet& edges) {
    return finder_.FindFarestCircularEdgePair(face, edges);
  }
  std::optional<TagPair> TestFindUnderFaces(int face, TagPair edges) { return finder_.FindUnderFaces(face, edges); }
  std::optional<TagPair> TestFindUndersForCornerConeChamfer(int face) {
    return finder_.FindUndersForCornerConeChamfer(face);
  }
  bool TestIsValidConstructFacePairForConeChamfer(int first, int second) {
    return finder_.IsValidConstructFacePairForConeChamfer(first, second);
  }
  bool TestConeChamferUndersAreCoaxial(int first, int second);
  // Asks whether the axes are parallel, although the name says orthogonal: a plane's axis is its
  // normal. A plane with normal (0, 0, 1) and a cone about (0, 0, 1) have parallel axes, and so
  // the plane is square to the cone.
  bool TestConeChamferUndersAreOrthogonal(int plane, int other) { return TestIsEdgesParallel(plane, other); }
  int TestFindFaceConvexity(int face, TagPair unders) { return finder_.FindFaceConvexity(face, unders); }
  int TestGetConvexityBetweenChamferFaceAndUnder(int face, int under) {
    return finder_.GetConvexityBetweenChamferFaceAndUnder(face, under);
  }

  // Measures.
  double TestChamferGetAngleBetweenFaces(int face, TagPair unders, bool* arePerpendicular) {
    // The angle is returned, and the second answer goes through the pointer.
    return finder_.ChamferGetAngleBetweenFaces(face, unders, arePerpendicular);
  }
  bool TestChamferGetOffsets(int face, TagPair unders, std::pair<double, double>& sizes);
  // Takes the same path as TestChamferGetOffsets, so both give equal sizes for equal input.
  bool TestChamferGetCornerConeOffsets(int face, TagPair unders, std::pair<double, double>& sizes);

  // What it asks the kernel.
  Tags TestAskFacesByVertex(int edge);
  TagSet TestFaceAskOuterLoopEdges(int face);
  bool TestIsEdgesParallel(int a, int b);
  double TestGetCenterDistance(int a, int b);  // 0 when either is not round

 private:
  int FindFailedCondition(int edge);

  Interaction& interaction_;
  ChamferFinder finder_;
  // In force until a type is set, either directly or by TestEntityIsChamfer.
  QOR::ChamferType sizes_ = QOR::ChamferTypeFaceOffset;
  // Stays 0 after a recognised edge or a test of a face, so 0 alone does not prove that an edge
  // was tested.
  int edgeIsChamferFailCondition_ = 0;
};

}  // namespace VOVERAD019

#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "features/chamfers/ChamferDataUnit.h"
#include "geometry/Dir.h"

namespace VOVERAD019 {

class BXUtils;
class Interaction;

// Knows chamfers by their shape: a plane or a cone that seems to have been cut off an edge between two others, its
// unders, and the face that closes a corner where three equal chamfers meet. It changes nothing, and remembers what it
// has found out as long as it lives.
class ChamferFinder {
 public:
  using Tags = std::vector<int>;
  using TagSet = std::set<int>;
  using TagPair = std::pair<int, int>;
  using Chamfers = std::vector<ChamferDataUnit>;

  explicit ChamferFinder(Interaction& interaction);

  // Among faces, or among edges of one profile: those that are chamfers, or those that rest on them. Sizes are measured
  // as the type says. Plates can be left out: their faces often look like chamfers. [ChamferFinder.cpp,
  // ChamferFinderEdges.cpp]
  Chamfers IdentifyChamfers(const Tags& entities, QOR::ChamferType sizes, QOR::ChamferIdentifyType type,
                            const TagSet& excluded, bool includesPlates, QOR::ResultType& result);
  std::optional<ChamferDataUnit> FaceIsChamfer(int face, QOR::ChamferType sizes, bool includesPlates = true);
  std::optional<ChamferDataUnit> EdgeIsChamfer(int edge, QOR::ChamferType sizes);  // of a profile
  // Whether a chamfer found before is still there. Its sides shrink to the faces that still give its sizes.
  bool ChamferIsValid(ChamferDataUnit& chamfer);
  // Where chamfers that rest on the seeds can be: the faces that touch them, or for edges the edges beside them.
  static Tags GetWithinSeedsForDependentSeeds(Interaction& interaction, const Tags& seeds);

  // A chamfer, or an under of it, may lie in pieces. One that is cut lengthwise is made of strips, of which each
  // touches one under at most. [ChamferFinderStrips.cpp]
  const Tags& GetPieces(int face);            // those beside it on its surface, itself first
  TagSet GetRim(int face, TagPair unders);    // the edges round the face, or round all strips
  int GetFaceBeyond(int face, int edge);      // of an edge of that rim
  int GetCommonEdge(int chamfer, int under);  // 0: the under touches none of its strips

  // What a chamfer with two unders measures. [ChamferFinderMeasures.cpp]
  bool ChamferGetOffsets(ChamferDataUnit& chamfer);  // its two sizes; false, and no change, when it has none
  double ChamferGetAngleBetweenFaces(int face, TagPair unders, bool* arePerpendicular = nullptr);
  struct Corner {
    Vec point;  // of the sharp edge that is gone
    Dir toFirstUnder, toSecondUnder;
  };
  std::optional<Corner> ChamferGetCornerDirections(int face, TagPair unders);  // nothing when the unders do not meet

 private:
  friend class TestUtilChamferFinder;

  Chamfers IdentifyChamfersWithin(const Tags& entities, QOR::ChamferType sizes, TagSet excluded, bool includesPlates);
  Chamfers IdentifyChamfersDependent(const Tags& seeds, QOR::ChamferType sizes, const TagSet& excluded,
                                     bool includesPlates);
  bool AreOfOneProfile(const Tags& entities, bool& hasProfile);
  bool ChamferValidateFaceData(int face);

  // Corners where three chamfers meet.
  std::optional<ChamferDataUnit> RecogniseVertexChamferFace(int face, QOR::ChamferType sizes);
  Tags GroupEqualNeighbourChamfers(const std::map<int, ChamferDataUnit>& around);
  bool SurroundFace(int face, const Tags& chamfers);

  // Between two unders. [ChamferFinderTwoUnders.cpp, ChamferFinderStrips.cpp, ChamferFinderMeasures.cpp]
  const ChamferDataUnit* TwoUnderChamferFaceAnalysis(int face, QOR::ChamferType sizes);  // null for no chamfer
  std::optional<ChamferDataUnit> ChamferRecognizePlaneChamferFace(int face, QOR::ChamferType sizes);
  std::optional<ChamferDataUnit> ChamferRecognizeConeChamferFace(int face, QOR::ChamferType sizes);
  std::optional<ChamferDataUnit> RecognizePlane(int face, TagSet rim, QOR::ChamferType sizes);
  std::optional<ChamferDataUnit> RecognizeCone(int face, const TagSet& rim, QOR::ChamferType sizes);
  std::optional<ChamferDataUnit> RecognizeStrip(int face, QOR::ChamferType sizes);  // [ChamferFinderStrips.cpp]
  TagSet GetRimOfPieces(int face);
  std::optional<ChamferDataUnit> IsCornerConeChamfer(int face, QOR::ChamferType sizes);
  std::optional<ChamferDataUnit> TryUnders(int face, TagPair unders, QOR::ChamferType sizes);
  void ExcludeUnsuitableChamferEdges(int face, TagSet& edges);
  // Lines that are parallel, and circles about one axis: each group by its first edge.
  std::map<int, TagSet> FindParallelEdges(const TagSet& edges);
  std::optional<TagPair> FindFarestCircularEdgePair(int face, const TagSet& edges);
  TagSet FindOutermostLines(int face, const TagSet& lines);  // of parallel ones: any farthest pair is among them
  int FindUnderFace(int face, int edge);
  std::optional<TagPair> FindUnderFaces(int face, TagPair edges);
  bool AreParallelPlanes(TagPair unders);  // which make no pair
  std::optional<TagPair> FindUndersForCornerConeChamfer(int face);
  bool IsValidConstructFacePairForConeChamfer(int first, int second);
  bool UndersSuitChamferFaceType(int face, TagPair unders);
  bool UndersAreValid(int face, TagPair unders);
  int FindFaceConvexity(int face, TagPair unders);  // the kernel's token; unknown when the sides disagree
  int GetConvexityBetweenChamferFaceAndUnder(int face, int under);
  bool GetVertexOfLinearEdges(int face, Vec& position);
  const Dir& GetNormalBeside(int face, int under);  // of the under, where it is nearest to the middle of the face

  Interaction& interaction_;
  BXUtils& kernel_;
  std::map<int, double> faceAreas_;
  std::map<int, Tags> pieces_;
  std::map<int, Vec> middles_;
  std::map<TagPair, Dir> normalsBeside_;
  std::map<std::pair<int, QOR::ChamferType>, std::optional<ChamferDataUnit>> twoUnderChamfers_;
};

}  // namespace VOVERAD019

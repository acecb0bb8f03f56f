#pragma once

#include <set>
#include <string>
#include <vector>

#include "features/clones/BodyInstanceManager.h"
#include "host/Result.h"

namespace VOVERAD019 {

constexpr double kSamePlace = 1e-6;

// The small questions of a search for copies.
class CloneFeatureFinderUtils {
 public:
  // What carries one frame onto another. False, and out of no use, when their directions make different angles.
  static bool CalculateTransform(Xform& out, const Vec& fromOrigin, const Vec& toOrigin, const Dir& fromPrimary,
                                 const Dir& toPrimary, const Dir& fromSecondary, const Dir& toSecondary);

  // The edge's tangent at one of its vertices, as the loop of the face runs.
  static bool EdgeGetOrientedDirection(int face, int edge, int vertex, Dir& direction);
  // Where the edge starts in the loop of the face.
  static Vec EdgeGetStartingVertexPosition(int face, int edge);
  // The vertex at which a candidate's edge begins or ends as the sample's does. 0 unless the edge has two.
  static int GetCandidateEquivalentVertex(int sampleFace, int sampleEdge, int sampleVertexIndex, int face, int edge);
  // The centre of a round edge, else the middle of its box.
  static bool GetEdgeReferencePoint(const BodyInstanceManager& bodies, const PlacedEntity& edge, Vec& point,
                                    bool& isCentre, EntityClass& entityClass);
  // Whether the candidate of a face or an edge, once moved, has the same surface or curve.
  static bool GeometriesCoincide(int entity, int candidate, const Xform& move);
  // The same surface, with the material on the same side.
  static bool FacesCoincide(int face, int candidate, const Xform& move);
  // Whether each of two faces with one surface is on the same side of its edge, as their loops run. True when that
  // can't be said.
  static bool LieOnSameSide(int face, int edge, int candidateFace, int candidateEdge, const Xform& move);
  // Whether the candidate, once moved, has an end at the place.
  static bool EdgeEndsAt(int candidate, const Vec& place, const Xform& move);
  // Whether a part of the candidate, once moved, lies on a part of the edge. At an end alone they only touch.
  // A straight candidate that may slide along itself needs only to be on the line of the edge.
  static bool EdgesOverlap(int edge, int candidate, const Xform& move, bool maySlide);
  // Adds the edges of the faces, all of one placed body, to those between them and those around them.
  static void IdentifyInternalAndBoundaryEdges(int placement, const std::vector<int>& faces,
                                               std::set<PlacedEntity>& internal, std::set<PlacedEntity>& boundary);

  // Turns the list until it starts with what follows the edge, or with the edge itself.
  static void CycleEdgeArrayToBeginWithEdge(int edge, std::vector<int>& edges, bool keepsEdge);
  static std::vector<int> RemoveMinusOnesFromArray(std::vector<int> values);
  static std::vector<int> RemoveZerosFromArray(std::vector<int> values);
  static std::string GetDebugStringForPair(const PlacedEntity& pair);
  static bool ResultOk(QOR::ResultType result) { return result == QOR::ResultTypeSuccess; }
};

}  // namespace VOVERAD019

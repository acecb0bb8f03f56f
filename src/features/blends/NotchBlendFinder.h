#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "features/blends/BlendDataUnit.h"

namespace VOVERAD019 {

class BXUtils;
class Interaction;
struct GeometryDefinition;

// Finds notches: blends that the toolkit takes for none, because the face that they ran up to is gone. A notch is
// round and runs smoothly into one plane only; its other edges are sharp. Notches that run into each other make a
// chain, with spheres at the corners. What was found out about a face stays for as long as the finder lives.
class NotchBlendFinder {
 public:
  using Tags = std::vector<int>;
  using Chain = std::vector<BlendDataUnit>;
  using Chains = std::vector<Chain>;

  explicit NotchBlendFinder(Interaction& interaction);

  bool FaceIsNotchBlend(int face, BlendDataUnit* blend = nullptr);  // for another face the record is made empty
  Chain FaceGetNotchBlendChain(int face);                           // in its order, which does not depend on the face
  Chain FaceGetDependentNotchBlends(int face);                      // around a face, without those of its own chain
  Chains IdentifyNotchBlendsAndTheirChains(const Tags& faces);
  Chains IdentifyDependentNotchBlendsAndTheirChains(const Tags& faces);
  void RejectNotches(const std::set<int>& faces);  // they are something else, and so are their chains

 private:
  friend class NotchBlendFinderTester;

  const Tags& FindChain(int face);  // nothing for a face that is no notch
  void Reject(const Tags& faces);

  // Chains.
  Tags GrowChain(int face, bool& isClosed);
  Tags FindNotches(int face);  // into which it runs
  bool HasSmoothFreeEdge(const Tags& chain, bool isClosed);
  bool IsNearlySmooth(int edge);
  bool ShareCorner(int first, int second);
  const Tags& GetCorners(int face);
  static void OrderChain(bool isClosed, Tags& chain);

  bool NotchIsSolitary(int face);
  bool IsCutOffSharply(int face, int edge, int under, double radius);
  bool SharesAxisWithOthers(int face);

  // Whether a face can be a notch at all. [NotchBlendCandidates.cpp]
  const BlendDataUnit* GetNotchCandidate(int face);  // null when not
  bool InitialChecks(int face);
  bool HasTooFewEdges(int face, EntityClass surface);
  std::optional<BlendDataUnit> TorusOrCylinder(int face);
  std::optional<BlendDataUnit> Sphere(int face);
  Tags FindValidUnders(int face, const GeometryDefinition& round);
  bool TangencyCheck(int first, int second);
  bool SurfaceRangeCheck(int face, const Tags& unders);

  Interaction& interaction_;
  BXUtils& kernel_;
  std::map<int, std::optional<BlendDataUnit>> candidates_;
  std::map<int, std::shared_ptr<const Tags>> chains_;  // one for all members; empty for a face that is no notch
  std::map<int, bool> nearlySmoothEdges_;
  std::map<int, Tags> cornersOfFaces_;                          // ascending, without redundant vertices
  std::map<QORBody, std::multimap<double, int>> axesOfBodies_;  // round faces by where their axes run
};

}  // namespace VOVERAD019

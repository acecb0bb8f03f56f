#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Interaction;
class KYMBlendStructs;
struct CurveEnd;
struct FaceChangeRequest;
struct FeatureBodyId;
struct KYMEntityTrackInfo;
struct KYMHoleRecord;

// Every change of the model goes through here: it is taken back when it fails, and put on record when it does not.
class Model {
 public:
  // Answers the toolkit's error, 0 on success, or one of the codes below. After an error the model is as it was.
  static constexpr int kTrackingFailed = 18018;
  static constexpr int kCutFailed = 18024;  // the lumps that are still active can be tried again
  static constexpr int kPasteFailed = 18026;
  static int FaceChange(Interaction& interaction, const FaceChangeRequest& request, KYMEntityTrackInfo& tracking);

  // Moves free geometries in place. Answers 0 or an error.
  static int GeomTransform(Interaction* interaction, const std::vector<int>& geometries, int transf, bool rollBack);
  // Pieces of curves, joined at the ends that are said to be connected, become wire bodies, with one edge for each.
  // False, and nothing is left, when they do not.
  static bool MakeWireBodies(Interaction* interaction, const std::vector<int>& curves,
                             const std::vector<std::pair<double, double>>& intervals,
                             const std::map<CurveEnd, std::vector<CurveEnd>>& connectedEnds, bool asSingleBody,
                             std::vector<int>& bodies, std::vector<int>& edges);
  // Makes the faces on which blends should rest and that are missing.
  static int FaceMakeBlendUnders(Interaction* interaction, const KYMBlendStructs& blends, KYMEntityTrackInfo& tracking,
                                 bool rollBack);
  // Sinks a hole into the bodies, as far as it meets them. Answers the feature, 0 when it cannot be made.
  static int CreateHole(Interaction* interaction, const std::vector<int>& bodies, const KYMHoleRecord& hole,
                        bool rollBack);
  // With the faces that its siblings have on other bodies.
  static int DeleteFeatureFaces(Interaction* interaction, int feature, bool rollBack);
  // The host takes its features out, the last first, and makes them anew, the first first. What it did stays.
  static QOR::ResultType RemoveComplexProceduralFeatures(Interaction* interaction, const std::set<int>& keptFeatures,
                                                         const std::vector<FeatureBodyId>& features, bool makeMappings);
  static QOR::ResultType RecreateComplexProceduralFeatures(Interaction* interaction,
                                                           const std::vector<FeatureBodyId>& features);

  // Forgets the changes under way: their interactions are no longer known.
  static void ClearScopeData();

  // The definition of the marks by which faces, edges and vertices are followed through a change.
  static int GetReferenceTrackingAttdef();
};

}  // namespace VOVERAD019

#pragma once

#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "diagnostics/UnitAccessData.h"

namespace QOR {
struct BlendData;
template <class T>
class Array;
}  // namespace QOR

namespace VOVERAD019 {

class Dir;

// How a test harness reads what the last configure, update or face change of an interaction has decided. Each function
// takes the interaction's tag first. For a tag that names none, the answer is 0 or false and the outputs stay as they
// are. Entities in instances come with the instance's tag, 0 for none. Lists answer their length.
class UnitAccess {
 public:
  using Tags = std::vector<int>;
  using EntitiesInInstances = UnitAccessData::EntitiesInInstances;
  using PointsInInstances = UnitAccessData::PointsInInstances;
  using Ends = std::map<int, std::pair<int, int>>;  // by face or edge
  using Values = std::map<int, double>;

  // What a configure has found.
  static void GetConfiguredEntities(int interaction, EntitiesInInstances& outsideSolver, EntitiesInInstances& active,
                                    EntitiesInInstances& inactive);
  static void GetBehaviourGraphEntityDepths(int interaction, std::vector<BehaviourGraphEntityDepthStruct_s>& depths);
  static int GetFoundDataAffectedByAutoRelax(int interaction, Tags& foundData);
  static void EquivalenceClassGetRedundantMembersOfReference(int interaction, int equivalenceClass, int reference,
                                                             Tags& entities);

  // What it holds, and how.
  static int GetFixedPlates(int interaction, Tags& plates);
  static int GetHardOrtholockedFaces(int interaction, Tags& faces);
  static int GetRigidThicknessFaces(int interaction, Tags& faces);
  static int GetNonRigidThicknessFaces(int interaction, Tags& faces);
  // Each with whether it could be kept rigid.
  static int GetRigidIfPossibleThicknessFaces(int interaction, std::map<int, bool>& faces);
  static int GetRigidIfPossibleWrapCutFaces(int interaction, std::map<int, bool>& faces);
  static int GetPlanarAngleRelationRotationPoints(int interaction, PointsInInstances& points);
  static int GetAdaptiveLiftNeighbourEntities(int interaction, EntitiesInInstances& entities);
  static int GetAdaptiveLiftTippingPoints(int interaction, PointsInInstances& points);
  static int GetAdaptiveLiftBoundaryEntities(int interaction, EntitiesInInstances& entities);

  // What the solver was told, from the first configure of an edit to its end; nothing at other times.
  static std::string GetDimSysName(int interaction);
  static void GetCylinderHeightLockingInfo(int interaction, Ends& ends, Values& heights);
  static void GetCylinderScalingInfo(int interaction, Ends& ends, Values& heights);
  static void GetProfileEdgeCurveHeightLockingInfo(int interaction, Ends& ends, Values& heights);

  // What an update and its face change were given.
  static int GetReblendEntities(int interaction, Tags& blends);
  static int GetRechamferEntities(int interaction, Tags& chamfers);
  static int GetSweptProfileEdges(int interaction, Tags& edges);
  static bool GetProfileBcurveChangeData(int interaction, int edge, BcurveDef& curve);  // false: not changed
  static int GetEdgesWithEdgeGeomData(int interaction, std::set<int>& edges);
  // The faces, for each the number of its change, and the token of each change.
  static void GetFaceChangeParameters(int interaction, Tags& faces, Tags& changeOfFace, Tags& tokens);
  // False unless the first staged operation radiates.
  static bool GetRadiateOperationInfo(int interaction, std::vector<Tags>& faceGroups, Vec& position, Dir& direction,
                                      std::vector<double>& radial, std::vector<double>& axial);

  // Selection and comparison.
  static int GetBoundaryBlendEntities(int interaction, EntitiesInInstances& blends);
  static int GetDebugBodyCompareUnmatchedEntityPairs(int interaction, EntitiesInInstances& pairs);

  // Debugging of the search for copies. Of the entities, the first three are the sample's: a face, an edge of it and
  // what else its frame stands on. The next two name the only candidate, a face and an edge of it. How that was matched
  // goes to the list, else the first mismatch to the text; both are the harness's, which keeps them as long as it
  // debugs.
  using CloneMatches = UnitAccessData::CloneSearch::Matches;
  static bool GetFindGeometricCloneFeatureIsDebugging(int interaction);
  static void SetFindGeometricCloneFeatureIsDebugging(int interaction, bool value);
  static void GetFindGeometricCloneFeatureMatchDataArrayPtr(int interaction, CloneMatches*& matches);
  static void SetFindGeometricCloneFeatureMatchDataArrayPtr(int interaction, CloneMatches* matches);
  static void GetFindGeometricCloneFeatureMatchErrorStringPtr(int interaction, std::string*& text);
  static void SetFindGeometricCloneFeatureMatchErrorStringPtr(int interaction, std::string* text);
  static void GetFindGeometricCloneFeaturesDebugEntities(int interaction, EntitiesInInstances& entities);
  static void SetFindGeometricCloneFeaturesDebugEntities(int interaction, const EntitiesInInstances& entities);
  static void GetFindGeometricCloneFeaturesExactMatchEdges(int interaction, EntitiesInInstances& edges);
  static void SetFindGeometricCloneFeaturesExactMatchEdges(int interaction, const EntitiesInInstances& edges);

  // Questions about the model.
  static void IdentifyNotchBlends(int interaction, const Tags& faces, Tags& notchBlends,
                                  QOR::Array<QOR::BlendData>& blends);
  static int IdentifySlotdogs(int interaction, int face, std::vector<Tags>& slots);  // appends the faces of each
};

}  // namespace VOVERAD019

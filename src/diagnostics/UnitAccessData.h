#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "geometry/Vec.h"

namespace VOVERAD019 {

struct BcurveDef;

// How deep an entity lay in the behaviour graph of the last configure.
struct BehaviourGraphEntityDepthStruct_s {
  int entity = 0;
  int instance = 0;
  int greatestDepth = 0;
  int leastDepth = 0;
};

// What the last configure, update and face change decided, for the host's test harness, which reads it through
// UnitAccess. Nothing in the system reads it to decide anything, but for what the harness sets itself. An instance is
// given by its tag, 0 for none.
struct UnitAccessData {
  using Entities = std::vector<int>;
  using EntitiesInInstances = std::vector<std::pair<int, int>>;
  using PointsInInstances = std::vector<std::pair<Vec, int>>;

  // Configure.
  Entities fixedPlates;
  std::set<int> rigidThicknessFaces;
  std::set<int> nonRigidThicknessFaces;
  std::map<int, bool> rigidIfPossibleThicknessFaces;
  std::map<int, bool> rigidIfPossibleWrapCutFaces;
  Entities hardOrtholockedFaces;
  Entities foundDataAffectedByAutoRelax;
  PointsInInstances planarAngleRelationRotationPoints;
  std::vector<BehaviourGraphEntityDepthStruct_s> behaviourGraphEntityDepths;

  // Adaptive lift.
  PointsInInstances adaptiveLiftTippingPoints;
  EntitiesInInstances adaptiveLiftNeighbourEntities;
  EntitiesInInstances adaptiveLiftBoundaryEntities;

  // Selection.
  EntitiesInInstances boundaryBlendEntities;

  // Update and face change.
  Entities sweptProfileEdges;
  Entities rechamferEntities;
  Entities reblendEntities;
  std::map<int, std::shared_ptr<const BcurveDef>> profileBcurveChanges;
  Entities faceChangeParameters[3];  // faces, record of each, token of each record
  std::set<int> edgesWithEdgeGeometryData;

  // Comparison.
  EntitiesInInstances unmatchedEntityPairs;

  // What the harness sets for the search for copies, where an instance is the place of its body among those searched.
  // The list and the text belong to the harness.
  struct CloneSearch {
    using Matches = std::vector<std::pair<std::pair<int, int>, std::pair<int, int>>>;
    bool isDebugging = false;
    EntitiesInInstances debugEntities;
    EntitiesInInstances exactMatchEdges;  // the search writes them, too
    Matches* matches = nullptr;
    std::string* matchError = nullptr;
  };
  CloneSearch cloneSearch;

  // A face stands in one of the two records, the one that it entered last.
  void RecordThicknessFace(int face, bool isRigid) {
    (isRigid ? nonRigidThicknessFaces : rigidThicknessFaces).erase(face);
    (isRigid ? rigidThicknessFaces : nonRigidThicknessFaces).insert(face);
  }

  // When the edit ends.
  void ClearConfigured() {
    fixedPlates.clear();
    rigidThicknessFaces.clear();
    nonRigidThicknessFaces.clear();
    rigidIfPossibleThicknessFaces.clear();
    rigidIfPossibleWrapCutFaces.clear();
    hardOrtholockedFaces.clear();
    foundDataAffectedByAutoRelax.clear();
  }
};

}  // namespace VOVERAD019

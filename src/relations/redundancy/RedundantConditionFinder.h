#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RigidSetFinder.h"

namespace VOVERAD019 {

class FoundRelationship;
class Pattern;
class RedundantDataManager;
class ReferenceBase;
class StructureObject;

// Looks for what ties an entity to others: in the structure of the model, in its relations, in the staged edit and in
// what the find has found so far. What holds for a whole model is looked for once.
class RedundantConditionFinder {
 public:
  using Type = RedundantConditionType;
  using Pairs = std::vector<RefDefPair>;
  using Subsets = std::vector<Pairs>;

  RedundantConditionFinder(RedundantDataManager& manager, Interaction& interaction, GeometricFinder& finder);
  ~RedundantConditionFinder();
  RedundantConditionFinder(const RedundantConditionFinder&) = delete;
  RedundantConditionFinder& operator=(const RedundantConditionFinder&) = delete;

  struct Found {
    // It is valid for all types.
    template <class Members>
    RedundantCondition& Add(Type type, const Members& members, int preferredSubset = RedundantCondition::kNone) {
      made.push_back(std::make_unique<RedundantCondition>(type, members, preferredSubset));
      made.back()->SetValidForAllTypes();
      return *made.back();
    }

    std::vector<std::unique_ptr<RedundantCondition>> made;
    std::vector<RedundantCondition*> changed;  // conditions of the manager that have other pairs now
    bool isFinal = true;                       // having found nothing, nobody needs to look again
  };
  Found Find(const RefDefPair& pair, Type type);
  // False for kinds that rest on objects which the interaction has none of: no entity needs to be searched for them.
  bool CanBeAny(Type type) const;

 private:
  friend class RedundantDataManagerTester;

  ConfigureManagerBase* GetConfigureManager() const;  // null while nothing is configured

  // Structures of the model, and seeds of the staged edit. [RedundantConditionFinder.cpp]
  void FindRedundantConditionsOfOffsetFaces(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfPlate(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfCoincidentControlFaces(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfSlotdogs(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfRigidSet(const RefDefPair& pair, Type type, Found& found);
  void FindRedundantConditionsOfSeeds(const RefDefPair& pair, Type type, Found& found);
  void FindRedundantConditionsOfRadiateFacesGroup(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfMirrorImpliedRigidGroups(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfStructureObjects(const RefDefPair& pair, Found& found);

  // Repetitions. [RedundantPatterns.cpp]
  void FindRedundantConditionsOfPatterns(const RefDefPair& pair, Found& found);
  std::vector<Pattern*> GetPatternsOfAuxiliaryBody(int face);
  std::vector<Pattern*> GetPatternsOfRigidFeature(int feature);
  struct PatternSubsets {
    Subsets subsets;
    int preferred = RedundantCondition::kNone;
  };
  PatternSubsets CreatePatternRefDefPairSubsets(const RefDefPair& pair, const Pattern& pattern, bool isReplaced,
                                                bool changesLeafShape);
  std::vector<int> GetEntitiesOfOccurrence(const Pattern& pattern, int occurrence);
  void FindRedundantConditionsOfContourFlanges(Found& found);

  // Drawings. [RedundantProfiles.cpp]
  void FindRedundantConditionsOfCoplanarProfileCurves(const RefDefPair& pair, Type type, Found& found);
  const std::vector<int>& GetEdgesOfWireBody(const QORBody& body);
  void FindRedundantConditionsOfScalableProfiles(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfLoopOffsetRelations(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfSymmetricProfilePoints(const RefDefPair& pair, Found& found);

  // Relations, and relationships found so far. [RedundantRelations.cpp]
  void FindRedundantConditionsOfFixedEntities(const RefDefPair& pair, Type type, Found& found);
  Pairs GetFixedRefDefPairs(const RefDefPair& pair, QOR::RelationSubtype subtype);
  Pairs GetFixedRefDefPairsFromRelations(const RefDefPair& pair, QOR::RelationSubtype subtype);
  void FindRedundantConditionsOfOffsetRelationships(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfSymmetricRelationships(const RefDefPair& pair, Found& found);
  void FindRedundantConditionsOfRelationsToChange(Found& found);
  void FindOffsetsThatShareReference(const std::vector<Relation*>& relations, Found& found);
  Subsets CollectRelationEndRefDefPairs(const Relation& relation);
  Pairs GetProfileEntitiesAtEnd(const ReferenceBase& end);

  RedundantDataManager& manager_;
  Interaction& interaction_;
  GeometricFinder& finder_;
  RigidSetFinder rigidSets_;

  // Each is made once, and gets what appears later.
  RedundantCondition* fixed_ = nullptr;
  RedundantCondition* fixedAxis_ = nullptr;
  std::set<StructureObject*, TaggedEntityPtrLessThan> reportedStructures_;
  std::set<Relation*, TaggedEntityPtrLessThan> doneLoopOffsets_;
  std::set<std::pair<const FoundRelationship*, int>> reportedSymmetries_;  // each with the preferred side
  bool areFlangesDone_ = false;
  bool areRelationsToChangeDone_ = false;

  // Answers of the model.
  std::map<QORBody, std::vector<Pattern*>> patternsOfAuxiliaryBody_;
  std::map<QORBody, std::vector<int>> edgesOfWireBody_;
};

}  // namespace VOVERAD019

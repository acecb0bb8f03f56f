#pragma once

#include <map>
#include <set>
#include <vector>

#include "relations/BlendSearch.h"
#include "relations/FoundRelationData.h"
#include "relations/RelationFinderClusterData.h"
#include "relations/RelationFinderInputData.h"
#include "solver/dimsys/DimSysRecords.h"

namespace VOVERAD019 {

class ConfigureManagerBase;

// One run of the relation finder, level by level. In a configure, its manager knows what is fixed and what a chamfer
// is; a run of its own keeps account itself.
class RelationFinderInfo {
 public:
  using PairSet = RelationFinderInputData::PairSet;

  RelationFinderInfo(Interaction* interaction, ConfigureManagerBase* configureManager);

  ConfigureManagerBase* GetConfigureManager() const { return configureManager_; }  // null in a run of its own
  int GetLevel() const { return level_; }
  // The level to which the options have to reach for what runs on smoothly: less than the other for what is tied.
  int GetSmoothLevel() const { return smoothLevel_; }
  void SetLevel(int level, int smoothLevel) { level_ = level, smoothLevel_ = smoothLevel; }
  void IncrementLevel() { SetLevel(level_ + 1, level_ + 1); }
  bool FindsWithin() const { return findsWithin_; }  // or only what leads out of where it starts, to another instance
  void SetFindsWithin(bool findsWithin) { findsWithin_ = findsWithin; }

  // What is compared: the entities of this level, with what, those that are done with, and those that it has reached.
  RelationFinderInputData& GetVaryInput() { return varyInput_; }
  RelationFinderInputData& GetEnvironmentInput() { return environmentInput_; }
  RelationFinderInputData& GetVisitedInput() { return visitedInput_; }  // the one that lasts from find to find
  RelationFinderInputData& GetNextVaryInput() { return nextVaryInput_; }
  const JXMFindRelationsOptions& GetFindRelationsOptions() const { return options_; }
  FoundRelationDataArray& GetFoundRelations() { return foundRelations_; }
  RelationFinderClusterData& GetClusterData() { return clusters_; }
  BlendSearch& GetBlendSearch() { return blends_; }  // good for one level and environment

  void AddExcludedEntity(int entity) { excludedEntities_.insert(entity); }
  bool IsExcludedEntity(int entity) const { return excludedEntities_.contains(entity); }
  std::vector<int>& GetDeferredEntities() { return deferredEntities_; }  // to be fixed by the configure
  void AddDeferredEntity(int entity) { deferredEntities_.push_back(entity); }

  void AddFixedEntity(int entity) { fixedEntities_.insert({entity, nullptr}); }
  bool IsFixed(const RefDefPair& pair) const;
  bool IsAxisFixed(const RefDefPair& pair) const;
  PairSet GetFixedRefDefPairs() const;

  // Ends of the relations that were found so far: by the type of the relation, and all of them.
  void AddMember(QOR::RelationType type, const RefDefPair& pair) { members_[type].insert(pair); }
  bool IsMember(QOR::RelationType type, const RefDefPair& pair) const;
  void AddAcceptedEntities(const FoundRelationData& relation);
  bool IsAcceptedEntity(int entity) const { return acceptedEntities_.contains(entity); }

  bool FaceIsChamfer(int face) const;
  bool FaceClusterHasChamfer(int face);
  bool IsEquivalentToRelaxedRelation(const FoundRelationData& relation);
  // The relations that stand for what was found are added to the list.
  QOR::ResultType CreateRelations(std::vector<Relation*>* relations);

 private:
  Interaction* interaction_;
  ConfigureManagerBase* configureManager_;
  int level_ = 0, smoothLevel_ = 0;
  bool findsWithin_ = true;
  RelationFinderInputData varyInput_, environmentInput_, visitedInput_, nextVaryInput_;
  FoundRelationDataArray foundRelations_;
  JXMFindRelationsOptions options_;
  PairSet fixedEntities_;
  std::set<int> excludedEntities_;
  std::vector<int> deferredEntities_;
  std::map<QOR::RelationType, PairSet> members_;
  RelationFinderClusterData clusters_;
  BlendSearch blends_;
  std::set<int> acceptedEntities_;
};

}  // namespace VOVERAD019

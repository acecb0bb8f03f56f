#pragma once

#include <compare>
#include <cstddef>
#include <map>
#include <set>
#include <span>
#include <vector>

#include "host/Names.h"
#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class Interaction;
class Relation;
class RelationFinderClusterData;
class RelationFinderInfo;
struct DimSysEntityPointerPair;
struct JXMFoundRelationship;

RefDefPair PairOf(const DimSysEntityPointerPair& end);

// A relation that a find proposes. It counts once it is wanted, and is done once a relation stands for it.
class FoundRelationData {
 public:
  // By what two proposals are the same, whichever end comes first.
  struct RelationKey {
    int values[7] = {};
    auto operator<=>(const RelationKey&) const = default;
  };

  FoundRelationData(Interaction* interaction, int level, QOR::RelationType type, const RefDefPair& from,
                    const RefDefPair& to = {}, const RefDefPair& other = {});
  FoundRelationData(Interaction* interaction, const JXMFoundRelationship& found, int level);

  QOR::RelationType GetType() const { return type_; }
  int GetNumberOfEnds() const;  // 0 for types that are never found
  const RefDefPair& GetFrom() const { return ends_[0]; }
  const RefDefPair& GetTo() const { return ends_[1]; }
  const RefDefPair& GetOther() const { return ends_[2]; }  // of a symmetry or a common plane
  int GetFromEntity() const { return GetFrom().entity; }
  int GetToEntity() const { return GetTo().entity; }
  int GetOtherEntity() const { return GetOther().entity; }
  std::span<const RefDefPair> GetEnds() const;
  RelationKey GetKey() const;

  int GetLevel() const { return level_; }  // of the find
  void SetLevel(int level) { level_ = level; }
  bool IsWanted() const { return isWanted_; }
  // The host may refuse one that it is asked about. Answers whether it is wanted now.
  bool SetWanted(bool isWanted, bool askCallback);
  bool IsCreated() const { return isCreated_; }
  void SetCreated(bool isCreated) { isCreated_ = isCreated; }

  Relation* CreateRelation();  // null when it cannot be made
  // Those that say the same already, also between other faces of the ends' clusters.
  std::vector<Relation*> FindExistingRelations(RelationFinderClusterData& clusters) const;

  // What decides whether it is wanted.
  bool HasRPFFace() const;
  bool HasExcludedRPFFace() const;
  bool IsBetweenRigidEntities(const RelationFinderInfo& info) const;
  bool IsBetweenCoincidentGeometry() const;
  bool IsTangentBetweenAdjacentFaces() const;
  bool MayBringBlendAlong() const;  // by equal size or a smooth edge
  bool IsWantedForFacePatterns() const;
  bool IsWantedForPlates() const;

 private:
  Interaction* interaction_;
  int level_;
  QOR::RelationType type_;
  RefDefPair ends_[3];
  bool isWanted_ = false;
  bool isCreated_ = false;
};

// Proposals in the order in which they were found.
class FoundRelationDataArray {
 public:
  explicit FoundRelationDataArray(Interaction* interaction) : interaction_(interaction) {}

  int GetSize() const { return static_cast<int>(records_.size()); }
  FoundRelationData& Get(int index) { return records_[static_cast<std::size_t>(index)]; }
  auto begin() { return records_.begin(); }
  auto end() { return records_.end(); }
  void Add(const FoundRelationData& record) { records_.push_back(record); }
  void Append(FoundRelationDataArray& other);                // what is wanted of it and not done; it is done there then
  FoundRelationData* LookUp(const FoundRelationData& like);  // the last with the same key, null without
  int RemoveDuplicates();                                    // keeps the first of a kind; answers how many are left

  // Which ends a symmetry joins, while the index stands.
  void BuildSymmetricRelationIndex();
  void ClearSymmetricRelationIndex() { symmetricPairs_.clear(); }
  bool HasSymmetricRelation(const RefDefPair& a, const RefDefPair& b) const;

  // Adds copies of the tangencies that are known between the face and its neighbours.
  void AddTangentRelationsOfAdjacentFaces(int face, int exceptFace, FoundRelationDataArray& target);

  // Makes relations of what is wanted, or takes those that say the same already. The relations are added to the list.
  QOR::ResultType CreateRelations(RelationFinderClusterData& clusters, std::vector<Relation*>* relations);

 private:
  void IndexRecords();

  Interaction* interaction_;
  std::vector<FoundRelationData> records_;
  std::map<FoundRelationData::RelationKey, int> index_;  // of the records up to the count
  int indexedCount_ = 0;
  std::set<FoundRelationData::RelationKey> symmetricPairs_;
};

}  // namespace VOVERAD019

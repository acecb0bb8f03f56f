#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "host/Enums.h"
#include "interaction/base/Orderings.h"
#include "relations/finder/FindRelationshipTypes.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

struct RCDataForStructureObject;

// What ties the entities of a condition together. Hosts' test channels know the values.
enum class RedundantConditionType : int {
  OffsetFaces,
  RigidFeature,
  Pattern,
  PlateBorderFaces,
  PlateLayerFaces,
  BetweenGroups,  // another found relationship does, one of the same type
  CoincidentControlFaces,
  Fixed,
  FixedAxis,
  RigidSelection,
  RigidInstance,
  RigidRelation,
  CoplanarProfileLines,
  CoplanarProfileCircles,
  OffsetFacesSeeds,
  MirrorRigidRelation,
  MirrorRigidGroups,
  CoordinateSystemBody,
  DragScaleValueSeeds,
  ContourFlange,
  ShellThicknessSeeds,
  OffsetRelationship,
  MirrorImpliedRigidGroup,
  Slotdog,
  StructureObject,
  SymmetricRelationship = 26,
  RelationToChange,
  ScalableProfile,
  LoopOffsetRelation,
  SymmetricProfilePoint,
  RadiateFacesGroup,
};

// Says that entities are tied together already, so that a relationship between them tells nothing new. That holds for
// entities of different subsets, and for some types of relationships only.
class RedundantCondition {
 public:
  using Type = RedundantConditionType;
  using RelationshipType = QOR::GeometricFindRelationshipType;
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Subsets = std::vector<Pairs>;
  static constexpr int kNone = -1;

  // Each pair is a subset of its own, unless subsets are given. At first it is valid for no type.
  RedundantCondition(Type type, const Pairs& pairs, int preferredSubset = kNone);
  RedundantCondition(Type type, const Subsets& subsets, int preferredSubset = kNone);
  RedundantCondition(Type type, RelationshipType validFor, const Subsets& subsets, int preferredSubset = kNone);
  explicit RedundantCondition(const RCDataForStructureObject& data);

  Type GetType() const { return type_; }
  int GetStructureObjectId() const { return structureObjectId_; }  // 0 for what stems from no structure

  // Pairs that it has already are left out, and so are subsets of nothing else. True when there are more subsets then.
  bool AddRefDefPairSubsets(const Subsets& subsets);
  bool AddSingleRefDefPairSubsets(const Pairs& pairs);
  void SetRefDefPairSubsets(const Subsets& subsets);
  const Subsets& GetRefDefPairSubsets() const { return subsets_; }
  Pairs GetAllRefDefPairs() const;
  bool IsRefDefPairInRedundantCondition(const RefDefPair& pair) const { return subsetOfPair_.contains(pair); }
  int GetSubsetOfRefDefPair(const RefDefPair& pair) const;  // kNone for one that it does not have
  // Whether it has any of them, and in which subsets.
  bool AreRefDefPairsInRedundantCondition(const Pairs& pairs, std::set<int>& subsets) const;
  // Whose members represent the others.
  int GetPreferredSubsetID() const { return preferredSubset_; }
  bool IsRefDefPairInPreferredSubset(const RefDefPair& pair) const;

  // What it ties to its pairs without having it in a subset.
  const PairSet& GetExternalRefDefPairs() const { return externalPairs_; }
  void SetExternalRefDefPairs(const PairSet& pairs) { externalPairs_ = pairs; }

  const FindRelationshipTypes& GetValidRelationshipTypes() const { return validTypes_; }
  bool IsValidForRelationshipType(RelationshipType type) const { return validTypes_[type]; }
  void SetValidForType(RelationshipType type) { validTypes_.set(type); }
  void SetUnvalidForType(RelationshipType type) { validTypes_.reset(type); }
  void SetValidForAllTypes() { validTypes_.set(); }
  // Whether what it ties also implies relationships between others of its pairs.
  bool IsSuitableForBetweenGroupCondition(RelationshipType type) const;

  bool IsFromDistanceRelation() const { return isFromDistanceRelation_; }
  void SetFromDistanceRelation() { isFromDistanceRelation_ = true; }
  // The plane that coplanar profiles share; null for any other condition.
  const GeometryData* GetConditionGeometry() const { return geometry_ ? &*geometry_ : nullptr; }
  void SetConditionGeometry(const GeometryData& geometry) { geometry_ = geometry; }

  // The kind of found data that the host can relax it with.
  static std::optional<QOR::FoundDataType> GetFoundDataTypeOfConditionType(Type type);

 private:
  Type type_;
  Subsets subsets_;  // no pair occurs twice
  std::map<RefDefPair, int, RefDefPairLessThan> subsetOfPair_;
  int preferredSubset_;
  PairSet externalPairs_;
  FindRelationshipTypes validTypes_;
  bool isFromDistanceRelation_ = false;
  std::optional<GeometryData> geometry_;
  int structureObjectId_ = 0;
};

}  // namespace VOVERAD019

#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

// Narrows the requested types of relationships to those that can hold between one seed and its targets. That is cheap,
// and saves most tests of geometry.
class GeometricFinder::RelationshipTypeSelector {
 public:
  RelationshipTypeSelector(GeometricFinder& finder, const FindRelationshipTypes& requested)
      : finder_(finder), requested_(requested) {}

  // False when no type applies to the seed.
  bool SetSeed(const RefDefPair& seed);
  const FindRelationshipTypes& GetTargetTypes() const { return targetTypes_; }  // what the seed looks for in others
  // False when no type can hold between the two.
  bool SetTarget(const RefDefPair& target);
  const FindRelationshipTypes& GetPairTypes() const { return pairTypes_; }

  FoundRelationshipData& GetSeedRecord() const { return *seedRecord_; }
  FoundRelationshipData& GetTargetRecord() const { return *targetRecord_; }

 private:
  bool IsPlacedByCoordinateSystem(int entity) const;
  void RemoveTypesThatNeedOtherGeometry();
  void RemoveLiesOnTypesThatAreComplete();

  GeometricFinder& finder_;
  FindRelationshipTypes requested_;
  RefDefPair seed_;
  FindRelationshipTypes seedTypes_;
  FindRelationshipTypes targetTypes_;
  FindRelationshipTypes pairTypes_;
  FoundRelationshipData* seedRecord_ = nullptr;
  FoundRelationshipData* targetRecord_ = nullptr;
};

}  // namespace VOVERAD019

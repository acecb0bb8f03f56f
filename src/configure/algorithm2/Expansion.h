#pragma once

#include <set>

#include "configure/algorithm2/ConfigureStep.h"
#include "interaction/base/Orderings.h"
#include "solver/EntityCollections.h"

namespace VOVERAD019 {

// Brings in all that a pair hangs on, once for each pair of a configure: first for the seeds, then whenever the library
// reaches something new.
class Expansion : public ConfigureStep {
 public:
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  explicit Expansion(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // False when a step failed or the host stops it. The pairs count as expanded all the same. [Expansion.cpp]
  bool ExpandData(const Pairs& seeds);
  bool IsExpanded(const RefDefPair& pair) const { return expanded_.contains(pair); }
  bool ComputeEffectivelySelectedEntities();  // what moves or scales with the selection, before anything is expanded
  bool AreEffectivelySelectedComputed() const { return areEffectivelySelectedComputed_; }
  void SetEffectivelySelectedComputed() { areEffectivelySelectedComputed_ = true; }  // when nothing goes with it

  // What moves with a pair as one body, and what scales with it, each in the order of reaching. Both add to the pairs;
  // what an earlier call has reached is left out. [ExpansionRigid.cpp]
  bool ExhaustiveRigidAndInstancePropagation(const RefDefPair& seed, Pairs& reached);
  void ExhaustiveScalablePropagation(const RefDefPair& seed, Pairs& reached);
  bool IsRigidlyPropagated(const RefDefPair& pair) const { return rigidlyPropagated_.contains(pair); }

  // What was found to move or to scale together.
  EntityCollections& GetRigidCollections() { return rigidCollections_; }
  const EntityCollections& GetScalableCollections() const { return scalableCollections_; }
  bool AreReferencesRigidlyCollected(const std::vector<Reference*>& references) const;  // edges with their ends
  bool AreReferencesScalable(const Pairs& pairs) const;
  bool AreReferencesInOperationRigidGroups(const std::vector<Reference*>& references) const;

 private:
  friend class ConfigureManager2Tester;

  Pairs FilterSeeds(const Pairs& seeds) const;
  bool PropagateRigidlyAndScalably(const Pairs& seeds, Pairs& reached);
  Pairs GetPlacesFound(const Pairs& pairs) const;
  bool ExpandPair(const RefDefPair& pair);
  void ExpandParametricCurve(const RefDefPair& pair);
  void ExpandScaledEdge(const RefDefPair& pair);
  void GenerateRules(const Pairs& pairs);

  struct RigidWalk;
  bool ExpandRigid(const RefDefPair& start, RigidWalk& walk, RigidTies& reached);
  bool ExpandRigidStep(const RefDefPair& pair, RigidTies& ties);
  bool FollowRelationsRigidly(const RefDefPair& pair, RigidTies& ties);
  bool FollowLayerFaceRigidly(int entity, RigidTies& ties);
  bool IsAfterItsBase(const RefDefPair& pair, Pairs& next) const;
  Pairs FindScalableGroup(const RefDefPair& seed);
  void AddOperationRigidGroups(const RefDefPair& pair, RigidWalk& walk, RigidTies& ties);
  void RecordRigidCollections(const RefDefPair& pair, const Pairs& reached);

  PairSet expanded_;
  PairSet rigidlyPropagated_;
  PairSet scalablyPropagated_;
  EntityCollections rigidCollections_;
  EntityCollections scalableCollections_;
  std::set<int> curvesWithGeometry_;
  bool areEffectivelySelectedComputed_ = false;
};

}  // namespace VOVERAD019

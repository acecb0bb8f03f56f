#pragma once

#include <map>
#include <set>
#include <tuple>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureManagerBase;
class CoordinateSystem;
class GeometricFinder;
class Interaction;
class Relation;
enum class RedundantConditionType : int;

// The entities as one instance shows them; without one, as the part has them.
template <class Entities>
std::vector<RefDefPair> SeenIn(const Entities& entities, Instance* instance) {
  std::vector<RefDefPair> pairs;
  for (const int entity : entities) pairs.push_back({entity, instance});
  return pairs;
}

// Finds what moves as one with an entity, for one reason, and what moves as one with that in turn.
class RigidSetFinder {
 public:
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  RigidSetFinder(Interaction& interaction, GeometricFinder& finder) : interaction_(interaction), finder_(finder) {}

  // The entity itself is among them only when something ties it to itself. None when it is tied to nothing.
  Pairs FindRigidRefDefPairs(const RefDefPair& seed, RedundantConditionType reason);
  // The ends of edges that cannot move without the edges.
  PairSet CollectEffectivelyRigidVertices(const Pairs& members);

 private:
  ConfigureManagerBase* GetConfigureManager() const;  // null while nothing is configured

  template <class Expand>
  static Pairs Grow(const RefDefPair& seed, const Expand& expand);
  Pairs GrowFromSelection(const RefDefPair& seed);
  Pairs GrowThroughRelations(const RefDefPair& seed);
  Pairs GrowThroughCoordinateSystems(const RefDefPair& seed);

  // Steps, each from one entity.
  using SelectedEntities = std::map<Instance*, std::set<int>, TaggedEntityPtrLessThan>;
  bool AddRigidRefDefPairsOfSelection(const RefDefPair& pair, SelectedEntities& selected, PairSet& added);
  Pairs GetRigidRefDefPairsOfRigidFeature(const RefDefPair& seed);
  Pairs GetRigidRefDefPairsOfInstancePart(const RefDefPair& seed);
  // A relation, where its reference is seen, and where the entity is.
  using SeenRelation = std::tuple<Relation*, Instance*, Instance*>;
  void AddRigidRefDefPairsOfRigidRelations(const RefDefPair& pair, std::set<SeenRelation>& done, PairSet& added);
  void AddRigidRefDefPairsOfCoordinateSystemBody(const RefDefPair& pair, Instance* instance, bool onlySelected,
                                                 std::set<QORBody>& done, PairSet& added);

  int GetRigidFeature(int topology);
  std::vector<int> GetEntitiesOfRigidFeature(int feature);
  bool IsRigidlySelected(CoordinateSystem& system);
  std::vector<int> GetEntitiesRigidWith(const CoordinateSystem& system);

  Interaction& interaction_;
  GeometricFinder& finder_;
  std::map<CoordinateSystem*, bool, TaggedEntityPtrLessThan> rigidlySelected_;  // each judged once
};

}  // namespace VOVERAD019

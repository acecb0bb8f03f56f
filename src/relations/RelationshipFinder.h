#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureRule;
class CoplaxisPlane;
class EquivalenceClass;
class GeometricFindOptions;
class GeometricFinder;
class Interaction;
class MissedRelationshipsOptions;
class Relation;
class SnapshotXMLIO;

// Turns geometric relationships that it finds into relations, equivalence classes and their kin.
class RelationshipFinder {
 public:
  RelationshipFinder();
  ~RelationshipFinder();
  RelationshipFinder(const RelationshipFinder&) = delete;
  RelationshipFinder& operator=(const RelationshipFinder&) = delete;

  void SetInteraction(Interaction* interaction) { interaction_ = interaction; }
  // What rolls with the interaction.
  struct RollableState {
    std::set<int> currentEntities;  // seeds of the running find
    std::map<int, bool> pureBlends;
    unsigned skippedTypes = 0;  // a bit for each relationship type
  };
  const RollableState& GetRollableState() const { return rollable_; }
  void SetRollableState(const RollableState& state) { rollable_ = state; }
  void Initialise(const GeometricFindOptions& options);  // before a find, or a configure with one
  void ClearFoundRelationships();

  // What a configure finds for one seed; only with the targets, if there are any. The objects stay with the
  // interaction. When they are registered, a later question at the same configure does not answer them again.
  struct Found {
    std::vector<EquivalenceClass*> classes;
    std::vector<Relation*> relations;
    std::vector<CoplaxisPlane*> planes;
    std::vector<ConfigureRule> rules;
    QOR::ResultType result{};
  };
  Found FindRelationships(int level, const RefDefPair& seed, const std::vector<RefDefPair>& targets,
                          bool areRegistered);
  // Of the self-symmetric relationships that it has found for one face, without redundant ones.
  std::vector<RefDefPair> GetSelfSymmetricMembers(const RefDefPair& pair) const;
  // What the last configure found and did not use.
  QOR::ResultType GetOriginalFoundRelationships(QOR::Array<QOR::GeometricRelationshipData>& relationships) const;
  // What it would have found with the options of another search.
  QOR::ResultType FindMissedRelationships(const MissedRelationshipsOptions& options,
                                          QOR::Array<QOR::MissedRelationshipData>& relationships);

  GeometricFinder* GetGeometricFinder() const;  // may be null

  // The class that stands for a pair whose own relationships were redundant; null when there is none.
  EquivalenceClass* RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const;

  // It has nothing of its own to compare or to save. Older files keep what a find has made in its element.
  bool Compare(const RelationshipFinder* other, int) const { return other; }
  bool DoIO(SnapshotXMLIO& io, bool& isPresent);

 private:
  Interaction* interaction_ = nullptr;
  RollableState rollable_;
  std::map<RefDefPair, EquivalenceClass*, RefDefPairLessThan> redundantPairOwners_;
};

}  // namespace VOVERAD019

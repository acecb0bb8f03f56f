#pragma once

#include <map>
#include <memory>

#include "features/patterns/DynamicStructureAnalyser.h"
#include "features/patterns/StaticStructureAnalyser.h"

namespace VOVERAD019 {

// What the mirrors of one configure imply: those that the model has, and those that a find makes on the way. What is
// settled for one entity of a structure holds for all of it until the configure ends.
class MirrorManager {
 public:
  using Symmetry = StructureAnalyser::Symmetry;
  using RigidSymmetry = StructureAnalyser::RigidSymmetry;
  using ReferenceGroup = StructureAnalyser::ReferenceGroup;

  explicit MirrorManager(Interaction& interaction);
  ~MirrorManager();

  // Single references that mirror each other.
  std::vector<Symmetry> FindMirrorSymmetries(const RefDefPair& seed);
  std::vector<Symmetry> FindMirrorSymmetriesForBehaviourGraph(const RefDefPair& seed);  // each mirror by itself
  std::vector<Symmetry> GetSymmetryPairsOfRigidSymmetry(const RigidSymmetry& symmetry);
  std::vector<int> GetStructurePartnerTags(int entity);  // its images
  bool AreOnSameSide(const Reference& plane, int entity1, int entity2);

  // What the staged operations and the mirrors make rigid. Groups that overlap are one.
  std::vector<ReferenceGroup> GetImpliedRigidGroups(const RefDefPair& seed);
  bool RDPIsInRigidGroupImpliedByStructures(const RefDefPair& seed);
  std::vector<RefDefPair> AddMirrorRigidity(const RefDefPair& seed);  // what is rigid with it

  // The same with what the groups are to each other, as far as the seed is in it.
  struct RigidStructure {
    std::vector<RigidSymmetry> symmetries;
    std::vector<Mirror*> mirrors;        // that are rigid as a whole
    std::vector<ReferenceGroup> groups;  // in no symmetry
  };
  RigidStructure FindRigidGroupsAndSymmetriesForSolver(const RefDefPair& seed);
  RigidStructure FindRigidMirrorsAndRigidGroupSymmetriesForBehaviourGraph(const RefDefPair& seed);

  // What mirrors keep together around a pair, so that nothing more is looked for there. Each group is told once.
  std::vector<RCDataForStructureObject> GetNewRCDataToPreventFindingBetweenImpliedRigidGroups(const RefDefPair& pair);
  // The rigid groups of the structures that a pair belongs to: of those that were not reported yet, which are reported
  // then, and of those whose groups have changed.
  using StructureData = DynamicStructureAnalyser::RCData;
  using Structures = StaticStructureAnalyser::StructureSet;
  StructureData GetRCDataFromStructures(const RefDefPair& pair, Structures& reported);

 private:
  enum class Purpose { Solver, BehaviourGraph };
  // Each is settled when it is first asked for.
  struct Settled {
    std::optional<std::vector<ReferenceGroup>> impliedGroups;
    std::map<Purpose, RigidStructure> structures;
  };
  struct StaticStructure : Settled {
    StaticStructure(Reference& reference, Interaction& interaction);

    StaticStructureAnalyser analyser;
  };

  StaticStructure* GetStaticStructure(const RefDefPair& seed);  // null for what no lasting mirror holds
  // What the lasting mirrors around a seed know, nothing without any; and what the mirrors of this configure know.
  template <class Ask>
  auto AskStatic(const RefDefPair& seed, const Ask& ask);
  template <class Ask>
  decltype(auto) AskDynamic(const Ask& ask);
  const std::vector<ReferenceGroup>& GetImpliedRigidGroups(StructureAnalyser& analyser, Settled& settled);
  RigidStructure FindRigidStructure(const RefDefPair& seed, Purpose purpose);
  RigidStructure FindLastingRigidStructure(StaticStructure& structure, Purpose purpose);
  RigidStructure FindRigidSymmetries(StructureAnalyser& analyser, Settled& settled, Purpose purpose);
  static std::vector<Symmetry> FindSymmetriesOfMember(StructureAnalyser& analyser, const Reference& member,
                                                      Purpose purpose);
  static void FilterBySeed(RigidStructure& found, const Reference* seed);
  const Reference* FindReference(const RefDefPair& pair) const;

  Interaction& interaction_;
  std::vector<std::unique_ptr<StaticStructure>> staticStructures_;
  std::map<const Reference*, StaticStructure*> structureOfReference_;
  DynamicStructureAnalyser dynamicAnalyser_;
  Settled dynamicSettled_;
  std::map<RefDefPair, bool, RefDefPairLessThan> isInRigidGroup_;
  std::set<RefDefPair, RefDefPairLessThan> toldPairs_;  // whose groups were told
};

}  // namespace VOVERAD019

#pragma once

#include "features/patterns/StructureAnalyser.h"

namespace VOVERAD019 {

// Which mirrors belong to a structure.
enum class StructureAnalysisType : int { PersistentMirrors, CreatedMirrors, AllMirrors };

// The structure that holds an object, as it is when this is made: all that hangs together through mirrors.
class StaticStructureAnalyser : public StructureAnalyser {
 public:
  StaticStructureAnalyser(Object& object, StructureAnalysisType type, Interaction& interaction);
  ~StaticStructureAnalyser() override;

  // References, mirrors and their planes; an object without a structure is alone.
  const std::vector<Object*>& GetAllMembersOfStructure() const { return allMembers_; }
  const std::vector<StructureObject*>& GetTopLevelParentsOfStructure() const { return topLevelParents_; }
  StructureObject* GetTopLevelParentOfStructureWithLowestID() const;  // null when there is none
  // Those that hold the object and are held by none.
  void GetTopLevelParentsOfObject(Object& object, std::vector<StructureObject*>& parents) const;

  std::vector<Symmetry> FindMirrorSymmetries(const RefDefPair& pair) override;
  std::vector<ReferenceGroup> FindImpliedRigidObjectGroups() override;
  std::vector<Mirror*> GetContainedMirrors(const ReferenceGroup& group) const;  // those that it holds whole
  // What a find needs not look between, for those mirrors of the reference that were not reported before.
  using StructureSet = std::set<StructureObject*, TaggedEntityPtrLessThan>;
  std::vector<RCDataForStructureObject> GetRCDataForStructure(const Reference& reference, StructureSet& reported) const;

 private:
  std::vector<Mirror*> GetAnalysedParentMirrors(const StructureObject& object) const override;
  std::vector<Mirror*> GetMirrorsUsingReference(const Reference& reference) const override;
  void CompleteRigidGroup(RigidGroup& group) const override;
  std::vector<RigidGroup> GetMatchingGroups(const RigidGroup& group) const override;
  std::vector<StructureObject*> GetTopLevelMirrorsOf(const Reference& reference) const;  // each once
  Reference* FindStart(Object& object) const;
  void CollectStructure(Object& object);
  void AddCoordinateSystemGroups(std::vector<RigidGroup>& groups) const;
  static int FindWholeGroup(const std::vector<std::vector<Object*>>& sides, const Reference& reference,
                            const std::vector<ReferenceGroup>& groups);
  void AddCoveredMirrors(const std::vector<ReferenceGroup>& groups, StructureSet& reported) const;

  // Mirrors one after the other that carry one member of a group onto another one. [MirrorChains.cpp]
  struct ChainSearch;
  void AddStraddledMirrors(RigidGroup& group) const;
  void AddMirrorChains(RigidGroup& group) const;
  void SearchMirrorChains(ChainSearch& search, Object* from) const;

  const StructureAnalysisType type_;
};

}  // namespace VOVERAD019

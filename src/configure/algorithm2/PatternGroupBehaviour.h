#pragma once

#include <optional>
#include <set>
#include <vector>

#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class ConfigureManagerBase;
class Interaction;
class Operation;
class OperationsManager;
class Pattern;
class Reference;
class Relation;

// Decides how patterns behave in the coming edit: move as a whole, change their shape, or their spacing. Patterns whose
// faces are tied to each other form a group, which is decided once in a configure.
class PatternGroupBehaviour {
 public:
  PatternGroupBehaviour(ConfigureManagerBase& owner, OperationsManager& operations);  // for as long as those live
  virtual ~PatternGroupBehaviour();

  void ResetForConfigure();
  // Of the patterns that the seed belongs to.
  void DeterminePatternGroupAndBehaviour(const RefDefPair& seed);

 protected:
  // What the configure finds on the way, and the patterns that use what it has found for a face.
  virtual void FindEquivalenceClassesAndRelations(const std::vector<RefDefPair>& seeds) = 0;
  virtual std::vector<Pattern*> GetFoundPatterns(const RefDefPair& face) const = 0;

 private:
  using Patterns = std::set<Pattern*, TaggedEntityPtrLessThan>;
  enum class Selected { None, Partly, Fully };

  // The patterns that were reached, and what speaks for each behaviour.
  struct Group {
    std::vector<Pattern*> patterns;
    Patterns known;
    Patterns seedTied;    // through other objects
    std::set<int> seeds;  // entities
    bool isTied = false;
    bool changesSpacing = false;
    bool changesOwnSpacing = false;  // of a pattern of patterns, not that of its members
    bool isRigid = false;
    bool changesLeafShape = false;
    int partlySelectedChildren = 0;
    int fullySelectedChildren = 0;

    void Add(Pattern* pattern);
  };

  std::vector<Pattern*> CollectPatternsOfEntity(const RefDefPair& seed) const;
  void CollectPatternGroup(Group& group);
  void ClassifySelection(const Pattern& pattern, Group& group) const;
  void ClassifyChildPatternSelection(const Pattern& child, Group& group) const;
  Selected ClassifyOccurrenceSelection(const Pattern& pattern, int occurrence) const;
  bool IsOneFeature(const std::vector<Reference*>& faces, const Pattern& pattern) const;

  int FindSeedOfEntity(int entity) const;  // 0 for none
  bool IsRelationWithinOneOccurrence(const Relation& relation) const;
  bool IsFaceTiedToSeed(const Reference& face, Group& group) const;
  std::vector<const Reference*> GetTiedReferences(const Reference& face, Group& group) const;
  void AddPatternsOfFace(Pattern& pattern, const Reference& face, Group& group) const;
  void AddUnlessProcessed(Pattern* pattern, Group& group) const;

  std::optional<QOR::StructureObjectBehaviourType> DecideGroupBehaviour(Group& group) const;
  bool ChangesValue(Operation& operation) const;
  void ApplyGroupBehaviour(const Group& group, QOR::StructureObjectBehaviourType behaviour) const;

  ConfigureManagerBase& owner_;
  OperationsManager& operations_;
  Interaction& interaction_;
  Patterns processed_;  // in a group of this configure
  std::set<int> selected_;
};

}  // namespace VOVERAD019

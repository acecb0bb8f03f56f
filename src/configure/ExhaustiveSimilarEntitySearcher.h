#pragma once

#include <functional>
#include <set>
#include <vector>

namespace VOVERAD019 {

class ConfigureManagerBase;
class EquivalenceClass;
class Reference;
class Relation;

// Finds all entities that must stay like one, over patterns, relations, equivalence classes and what else a subclass
// knows. Each entity is followed once: a later search that comes by it ends there.
class ExhaustiveSimilarEntitySearcher {
 public:
  explicit ExhaustiveSimilarEntitySearcher(ConfigureManagerBase& owner);  // for as long as that lives
  virtual ~ExhaustiveSimilarEntitySearcher() = default;

 protected:
  using Tags = std::vector<int>;

  Tags FindSimilarEntities(int entity);  // itself first, some perhaps twice
  virtual Tags FindSectionSimilarEntities(int entity) = 0;
  virtual Tags FindOffsetSimilarEntities(int entity) = 0;
  virtual Tags FindCoincidentSimilarEntities(int entity) = 0;
  // Offsets between loops to which the edge belongs.
  std::vector<Relation*> GetLoopOffsetRelations(const Reference& edge) const;

  ConfigureManagerBase& owner_;

 private:
  friend class ConfigureManagerBaseTester;

  // One way to similar entities. Those that it has answered need not be asked again, except by
  // mirrors and sections.
  struct Source {
    std::function<Tags(int entity)> find;
    bool areAnswersDone = true;
    std::set<int> done = {};
  };

  Tags GetPatternEntityTags(int entity) const;
  Tags GetRelationEntityTags(int entity) const;
  void AddLoopOffsetPartners(const Reference& edge, Tags& entities) const;
  // [SimilarEntityClasses.cpp]
  void AddSelfSymmetricEntities(int entity, Tags& entities) const;
  Tags GetEquivalenceClassEntityTags(int entity) const;
  Tags GetClassMemberEntityTags(const EquivalenceClass& shared) const;

  std::vector<Source> sources_;
};

}  // namespace VOVERAD019

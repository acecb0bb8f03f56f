#pragma once

#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class QORPart;

// Entities that a find compares, each once: in an instance, or at body level without one. A body stands for its faces,
// and brings its construction bodies along.
class RelationFinderInputData {
 public:
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  // Where its entities stand. Topological are those in instances and those that no body has.
  enum class Level : int { None = 0, Mixed = 2, Body = 3, Topological = 4 };

  explicit RelationFinderInputData(Interaction* interaction) : interaction_(interaction) {}

  void ClearData();
  bool IsEmpty() const { return entities_.empty(); }
  const std::vector<RefDefPair>& GetEntities() const { return entities_; }  // in the order of adding
  bool Contains(const RefDefPair& pair) const { return known_.contains(pair); }
  bool HasInstances() const { return !instances_.empty(); }

  void AddEntity(const RefDefPair& pair);
  void AddEntityBody(Instance* instance, const QORBody& body);
  // What the host names in an instance, a body or a part; without entities all bodies there.
  void AddEntities(Instance* instance, const std::vector<int>& entities);
  void AddFromBody(const QORBody& body, const std::vector<int>& entities);
  void AddFromPart(const QORPart& part, const std::vector<int>& entities);
  // At body level, and in those instances of its part that the other input knows; but for what is excluded.
  void AddInstancedEntity(int entity, const RelationFinderInputData& instances,
                          const RelationFinderInputData& excluded);
  void MergeEntities(const RelationFinderInputData& other, const PairSet& excluded);
  void MergeBodyLevelEntities(const RelationFinderInputData& other, const PairSet& excluded);

  // What is varied: these, or when it is empty what is selected.
  void GenerateInitialJXMVaryArray(const std::vector<RefDefPair>& pairs);
  void GenerateInitialJXMVaryArray();
  // All bodies beside what is varied, or without that beside what is selected, unless something is there already.
  // Fails when nothing is.
  QOR::ResultType GenerateInitialJXMEnvironmentArray(const RelationFinderInputData* varied);

  bool IsSkippedBlend(int entity) const;  // it only follows the faces beside it

  Level GetEnvironmentType() const;
  Level DetermineSelectionType() const;
  // Of an entity that stands at both levels, the other one goes.
  void KeepOneLevelPerEntity(Level level);

 private:
  bool Insert(const RefDefPair& pair);  // false: it was there
  void AddWanted(Instance* instance, const std::vector<int>& entities);
  void AddBodies(Instance* instance, const QORPart& part);
  bool IsFreeGeometry(const RefDefPair& pair) const;
  Level FindLevelOfVaried(const std::vector<RefDefPair>& varied) const;

  Interaction* interaction_;
  std::vector<RefDefPair> entities_;
  PairSet known_;
  std::set<Instance*, TaggedEntityPtrLessThan> instances_;
};

}  // namespace VOVERAD019

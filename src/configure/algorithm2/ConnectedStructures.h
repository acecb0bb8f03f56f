#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>

#include "configure/algorithm2/ConfigureStep.h"
#include "configure/algorithm2/VertexPatternCache.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/PatternPosition.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Pattern;
class PatternGroupBehaviour;
class Section;

// Mirrors, patterns and sections that an entity takes part in.
class ConnectedStructures : public ConfigureStep {
 public:
  explicit ConnectedStructures(ConfigureManager2& manager);
  ~ConnectedStructures();

  void AddConnectedMirrorData(const RefDefPair& pair);  // [ConnectedStructuresMirrors.cpp]

  // Patterns. A position is processed once; false when it was before. [ConnectedStructuresPatterns.cpp]
  void AddConnectedPatternData(int entity, RigidTies* ties = nullptr);
  bool ProcessFacePatternPosition(const PatternPosition& position);
  void DeterminePatternBehaviour(const Pairs& pairs);
  void PrePopulateModelDataCacheForPatternSpacingEdits();

  // What an edit of a pattern leaves open. [ConnectedStructuresRules.cpp]
  void CreatePatternRuleClusters(Pattern& pattern, Pattern* parent);
  void KeepAnchors();  // where the staged edits want to stay when nothing else holds them

  // Where an entity stands in its patterns, and which of these can only be solved as a whole.
  // [ConnectedStructuresPositions.cpp]
  using PatternPositions = std::set<PatternPosition, PatternPositionLessThan>;
  struct StructurePositions {
    PatternPositions positions;
    std::vector<Pattern*> whole;
  };
  StructurePositions GetPatternPositionsOfEntity(int entity, bool withIgnored = true);
  std::optional<PatternPosition> GetPatternPositionInPattern(Pattern& pattern, int entity);
  bool EntityLiesOutsideMasterPatternOccurrence(int entity);
  static PatternPositions GetDependentPatternPositions(const PatternPosition& position);  // those that it leads
  int GetPatternStarCentreOccurrence(Pattern& pattern) const;

  // Vertices of wires repeat with the edges at them. [ConnectedStructuresVertices.cpp]
  VertexPatternCache& GetVertexPatternCache() { return vertexPatterns_; }
  std::vector<PatternPosition> GetVertexPatternPositions(int vertex);
  bool IsVertexSparselyComputed(int vertex) { return vertexPatterns_.CanBeSparselyComputed(vertex); }
  bool IsMasterOfSparseVertexPattern(int vertex) { return vertexPatterns_.IsMasterInASparseVertexPattern(vertex); }

  // Sections. False when one could not be added. [ConnectedStructuresSections.cpp]
  bool AddConnectedSectionData(const RefDefPair& pair, RigidTies* ties = nullptr);

 private:
  friend class ConfigureManager2Tester;

  // Mirrors. Each is handed over once, to the solver and to the graph.
  void AddConnectedRigidMirrorData(const RefDefPair& pair);
  void AddConnectedMirrorSymmetries(const RefDefPair& pair);
  void AddRigidMirrorGroups(const RefDefPair& pair);

  // Patterns, position by position.
  static bool IsInStructure(const Reference& reference);
  void AddRigidPosition(const PatternPosition& position, RigidTies& ties);
  void AddVertexPositions(const PatternPosition& position);
  void AddPositionInParent(Pattern& child, int entity, bool withIgnored, PatternPositions& positions);

  // Patterns that the solver needs as a whole. [ConnectedStructuresWhole.cpp]
  void AddWholePattern(Pattern& pattern, int entity, Pattern* parent, RigidTies* ties);
  void AddPatternOfRigidOccurrences(Pattern& pattern, int entity, Pattern* parent, RigidTies* ties);
  void AddPatternOfFixedOccurrences(Pattern& pattern, int entity, const Pattern* parent);
  std::vector<std::vector<int>> AddVertexPatternFoundData(Pattern& pattern, const std::vector<Reference*>& members);
  void AddWithVertices(const std::vector<Reference*>& references, Pairs& pairs) const;

  // Sections.
  bool AddSectionClusters(const std::vector<SectionClusterData>& clusters, RigidTies* ties);
  bool AddSectionCluster(const SectionClusterData& cluster, bool& isAdded);

  std::set<Mirror::SymmetryPair> solvedSymmetries_, graphedSymmetries_;
  using ReferenceGroup = std::vector<Reference*>;
  using RigidSymmetry = std::pair<const Mirror*, std::pair<ReferenceGroup, ReferenceGroup>>;
  std::set<RigidSymmetry> solvedRigidSymmetries_, graphedRigidSymmetries_;
  std::set<ReferenceGroup> solvedRigidGroups_;
  std::set<const Mirror*> graphedRigidMirrors_;
  std::set<RefDefPair, RefDefPairLessThan> pairsWithRigidMirrorGroups_;

  std::unique_ptr<PatternGroupBehaviour> groupBehaviour_;  // once a pattern is met
  std::map<const Pattern*, PatternPositions> processedPositions_;
  std::map<const Pattern*, std::set<int>> processedMembers_;      // entities of patterns that are solved as a whole
  std::map<const Pattern*, std::set<int>> processedVertices_;     // vertices of patterns that are solved as a whole
  std::map<const Pattern*, std::set<int>> processedOccurrences_;  // that move as one
  std::set<int> processedFacesOfChildren_;
  VertexPatternCache vertexPatterns_;

  std::map<SectionClusterData, bool, SectionClusterDataLessThan> sectionClusters_;  // whether the solver has it
};

}  // namespace VOVERAD019

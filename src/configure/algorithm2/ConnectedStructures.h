#pragma once

#include <map>
#include <optional>
#include <set>

#include "configure/algorithm2/ConfigureStep.h"
#include "features/patterns/PatternPosition.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Pattern;
class Section;

// Mirrors, patterns and sections that an entity takes part in.
class ConnectedStructures : public ConfigureStep {
 public:
  explicit ConnectedStructures(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void AddConnectedMirrorData(const RefDefPair& pair);  // [ConnectedStructuresMirrors.cpp]

  // Patterns. A position is processed once; false when it was before. [ConnectedStructuresPatterns.cpp]
  void AddConnectedPatternData(int entity, RigidTies* ties = nullptr);
  bool ProcessFacePatternPosition(const PatternPosition& position);
  void DeterminePatternBehaviour(const Pairs& pairs);
  void PrePopulateModelDataCacheForPatternSpacingEdits();
  void CreatePatternRuleClusters(Pattern& pattern, Pattern* parent);

  // Where an entity stands in its patterns, and which of these can only be solved as a whole.
  // [ConnectedStructuresPositions.cpp]
  using PatternPositions = std::set<PatternPosition, PatternPositionLessThan>;
  struct StructurePositions {
    PatternPositions positions;
    std::vector<Pattern*> whole;
  };
  StructurePositions GetPatternPositionsOfEntity(int entity, bool withIgnored = true);
  std::optional<PatternPosition> GetPatternPositionInPattern(Pattern& pattern, int entity);
  static PatternPositions GetDependentPatternPositions(const PatternPosition& position);  // those that it leads
  int GetPatternStarCentreOccurrence(Pattern& pattern) const;

  // Vertices of wires repeat with the edges at them. [ConnectedStructuresVertices.cpp]
  std::vector<PatternPosition> GetVertexPatternPositions(int vertex);
  bool IsVertexSparselyComputed(int vertex);  // another occurrence places it
  bool IsMasterOfSparseVertexPattern(int vertex);

  // Sections. False when one could not be added. [ConnectedStructuresSections.cpp]
  bool AddConnectedSectionData(const RefDefPair& pair, RigidTies* ties = nullptr);

 private:
  void AddConnectedRigidMirrorData(const RefDefPair& pair);
  void AddConnectedMirrorSymmetries(const RefDefPair& pair);
  static bool IsInStructure(const Reference& reference);
  void AddConnectedStructureData(int entity, RigidTies* ties);
  void DeterminePatternGroups(const Pairs& pairs);
  void RecordFacesOfEditedPattern(Pattern& pattern);
  bool AddSectionClusters(const RefDefPair& pair, RigidTies* ties);
  bool AddSectionPlaneClusters(const RefDefPair& plane, const std::vector<Section*>& sections, RigidTies* ties);
  bool AddSectionEntityCluster(const RefDefPair& entity, Section& section, RigidTies* ties);
  bool AddSectionSourceFaceClusters(const RefDefPair& face, const std::vector<Section*>& sections, RigidTies* ties);

  void AddPositionInParent(Pattern& child, int entity, bool withIgnored, PatternPositions& positions);

  std::map<const Pattern*, std::set<PatternPosition, PatternPositionLessThan>> processedPositions_;
};

}  // namespace VOVERAD019

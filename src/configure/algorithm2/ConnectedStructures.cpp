/*
 * Decides which mirror, pattern or section work a configure needs for an entity, and leaves the
 * work itself to other methods of the class. A pair takes either the rigid mirror path or the one
 * for symmetries, while an entity must have a reference that counts at least one pattern to go
 * further. Wire vertices are followed through their edges. The pattern and section lists of
 * interaction_ are the shared gate: when one is empty, the steps that depend on it end early.
 */
#include "configure/algorithm2/ConnectedStructures.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "features/patterns/MirrorManager.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

// The rigid group is tested first, so a pair in one never gets separate symmetries as well. A pair
// with neither adds nothing.
void ConnectedStructures::AddConnectedMirrorData(const RefDefPair& pair) {
  MirrorManager& mirrors = *manager_.GetMirrorManager();
  if (mirrors.RDPIsInRigidGroupImpliedByStructures(pair)) {
    AddConnectedRigidMirrorData(pair);
  } else if (const auto symmetries = mirrors.FindMirrorSymmetriesForBehaviourGraph(pair); !symmetries.empty()) {
    AddConnectedMirrorSymmetries(pair);
  }
}

void ConnectedStructures::AddConnectedPatternData(int entity, RigidTies* ties) {
  if (interaction_.GetPatterns().empty() || manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return;
  if (interaction_.EntityIsProfileOrSketchVertex(entity)) {
    // The edges stand in for the vertex, and ties goes along so that they are treated as the
    // vertex would have been.
    for (const int edge : kernel_.VertexGetOrientedEdges(entity)) AddConnectedPatternData(edge, ties);
  } else if (const Reference* const reference = FindReference({entity, nullptr});
             reference && IsInStructure(*reference)) {
    AddConnectedStructureData(entity, ties);
  }
}

bool ConnectedStructures::IsInStructure(const Reference& reference) { return reference.GetPatternCount() > 0; }

void ConnectedStructures::DeterminePatternBehaviour(const Pairs& pairs) {
  const bool isAutomatic =
      interaction_.GetConfigureOptions()->GetPatternBehaviourType() == QOR::PatternBehaviourTypeAutomatic;
  if (isAutomatic && !interaction_.GetPatterns().empty()) DeterminePatternGroups(pairs);
}

void ConnectedStructures::PrePopulateModelDataCacheForPatternSpacingEdits() {
  for (Pattern* const pattern : interaction_.GetPatterns()) {
    if (manager_.GetOperationsManager()->IsFacePatternSpacingBeingEdited(pattern)) RecordFacesOfEditedPattern(*pattern);
  }
}

bool ConnectedStructures::AddConnectedSectionData(const RefDefPair& pair, RigidTies* ties) {
  // Having no sections is a success, and the clusters are then not even looked for.
  return interaction_.GetSections().empty() || AddSectionClusters(pair, ties);
}

}  // namespace VOVERAD019

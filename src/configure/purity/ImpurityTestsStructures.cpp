// Patterns and mirrors: a member is free when the others can follow it, and it them.

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/LookAlikes.h"

namespace VOVERAD019 {

// Patterns.

// A blend or chamfer that rests on one occurrence is made again there. One that joins it to what lies around it is no
// part of the pattern, and a chamfer that is edited takes along those that repeat it.
bool ImpurityTests::IsPatternPure(Pattern& pattern, int entity) {
  ConfigureManager2& manager = purity_.GetManager();
  const bool isJoint = pattern.FindOccurrenceFromTag(entity, nullptr, true) >= 0 &&
                       pattern.FindOccurrenceFromTag(entity, nullptr, false) < 0;
  if (isJoint || manager.GetOperationsManager()->IsEntityBeingEditedAsChamfer(entity)) return true;
  if (manager.GetInteraction()->IsStructureSupportedForSparseSolving(&pattern)) {
    return IsStructurePatternPure(pattern, entity);
  }
  std::vector<int> unders;
  const bool isMadeAgain = manager.IsReblend(entity, nullptr, &unders) || manager.IsRechamfer(entity, &unders);
  return isMadeAgain && AreBlendUndersInOneOccurrence(pattern, entity, unders);
}

bool ImpurityTests::IsStructurePatternPure(Pattern& pattern, int entity) {
  ConfigureManager2& manager = purity_.GetManager();
  std::set<const Pattern*> patterns;  // it may be seen in several places
  for (const Reference* const reference : Reference::FindInteractionReferences(manager.GetInteraction(), entity)) {
    for (const Pattern* const one : reference->GetFilteredFacePatterns()) patterns.insert(one);
  }
  if (patterns.size() != 1) return patterns.empty();
  // An edge or vertex of a body does not repeat by itself: in each occurrence the faces that meet there have to move.
  Interaction& interaction = *manager.GetInteraction();
  BXUtils& kernel = interaction.GetBXUtils();
  const bool isWhereFacesMeet = kernel.EntityIsEdge(entity) || kernel.EntityIsVertex(entity);
  if (isWhereFacesMeet && !interaction.IsProfileOrSketchEntity(entity)) return false;
  const OperationsManager& operations = *manager.GetOperationsManager();
  if (purity_.IsPureSeed(entity) && !operations.IsFacePatternSpacingBeingEdited(&pattern)) return false;
  const bool areParentsPure = std::ranges::all_of(pattern.GetStructureObjectParents(), [&](StructureObject* parent) {
    auto* const outer = dynamic_cast<Pattern*>(parent);
    return !outer || IsPatternPure(*outer, entity);
  });
  if (!areParentsPure) return false;
  // Blends are made again on what lies under them, unless their own size changes: then the others have to follow.
  std::vector<int> unders, resized;
  operations.GetBlendsForRadiusChangeBehaviourControl(resized);
  const bool isSizeEdited = !resized.empty() || operations.HasOperationOfType(QOR::OperationTypeDragBlendRadius);
  const bool isMadeAgain =
      (!isSizeEdited && manager.IsReblend(entity, nullptr, &unders)) || manager.IsRechamfer(entity, &unders);
  if (isMadeAgain) return AreBlendUndersInOneOccurrence(pattern, entity, unders);
  const auto position = manager.Structures().GetPatternPositionInPattern(pattern, entity);
  return !position || !position->IsBoundaryPosition();
}

bool ImpurityTests::AreBlendUndersInOneOccurrence(const Pattern& pattern, int entity, const std::vector<int>& unders) {
  const int occurrence = pattern.FindOccurrenceFromTag(entity, nullptr, true);
  return occurrence < 0 || std::ranges::all_of(unders, [&](int under) {
           return pattern.FindOccurrenceFromTag(under, nullptr, true) == occurrence;
         });
}

// Its occurrences move as a whole, and nothing positions it by itself.
bool ImpurityTests::IsRigidFeatureOfSparsePattern(int feature) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const auto pattern = manager.TestGetImpliedNCSRPFs().find(feature);
  return pattern != manager.TestGetImpliedNCSRPFs().end() &&
         interaction.IsStructureSupportedForSparseSolving(pattern->second) && pattern->second->GetRigidOccurrences() &&
         !interaction.FindCoordinateSystem(feature) && !CoordinateSystem::FindCSysAttrib(&interaction, feature);
}

// Mirrors.

bool ImpurityTests::IsMirrorPure(Mirror& mirror, Reference& reference) {
  Mirror::SymmetryPair pair;
  const Reference* const plane = mirror.GetMirrorPlaneReference();
  return mirror.GetSymmetryPairForMember(&reference, pair) && plane && IsMirrorSymmetryPairPure(pair) &&
         !purity_.GetManager().GetMirrorManager()->RDPIsInRigidGroupImpliedByStructures(reference.GetRefDefPair());
}

bool ImpurityTests::IsMirrorSymmetryPairPure(const Mirror::SymmetryPair& pair) {
  ConfigureManager2& manager = purity_.GetManager();
  Interaction& interaction = *manager.GetInteraction();
  const auto& [mirror, references] = pair;
  const int faces[] = {references.first->GetEntityTag(), references.second->GetEntityTag()};
  const Reference* const plane = mirror->GetMirrorPlaneReference();
  const auto isFace = [&](int entity) { return interaction.GetBXUtils().EntityIsFace(entity); };
  if (!std::ranges::all_of(faces, isFace) || !plane || manager.IsInitialSeedEntity(plane->GetEntityTag())) return false;

  const auto isSelected = [&](int face) { return manager.IsRefDefPairSelected({face, nullptr}); };
  const bool areBlends[] = {manager.IsReblend(faces[0]), manager.IsReblend(faces[1])};
  if (areBlends[0] != areBlends[1] && std::ranges::none_of(faces, isSelected)) return false;
  const auto isFree = [&](int face) { return manager.GetCoordinateSystemsOnAuxiliaryBodyOfEntity(face).empty(); };
  if (!std::ranges::all_of(faces, isFree)) return false;
  if (!areBlends[0] || !areBlends[1]) return true;
  if (std::ranges::any_of(faces, [&](int face) { return GetsAnotherRadius(interaction, face); })) return false;

  // Both are made again, each on faces that mirror the other's.
  return std::ranges::all_of(faces, [&](int face) {
    std::vector<int> chain;
    interaction.Model()->EntityGetBlendExcChain(face, chain);
    return std::ranges::all_of(chain, [&](int blend) {
      std::vector<int> unders;
      if (!interaction.Model()->EntityGetBlendUnders(blend, unders) || unders.empty()) return true;
      unders.push_back(blend);
      return std::ranges::all_of(unders, [&](int part) { return mirror->ContainsReferenceToEntity(part); });
    });
  });
}

}  // namespace VOVERAD019

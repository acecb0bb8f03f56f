/*
 * Finds conditions that tie one entity to others, one type per call: Find picks a search by type,
 * and the search puts its results into the Found that goes back to the caller. The searches in
 * this part ask the model, the staged edit or the mirror analysis for entities and wrap them into
 * conditions. New conditions are handed over in made, while conditions that the manager owns
 * already come back as plain pointers in changed. The caller has to register both, since nothing
 * here enters a pair into the manager's records. CanBeAny is meant to be asked first, so that
 * types without any objects cost no search per entity.
 */
#include "relations/redundancy/RedundantConditionFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;
using Pairs = RedundantConditionFinder::Pairs;
using Found = RedundantConditionFinder::Found;

}  // namespace

RedundantConditionFinder::RedundantConditionFinder(RedundantDataManager& manager, Interaction& interaction,
                                                   GeometricFinder& finder)
    : manager_(manager), interaction_(interaction), finder_(finder), rigidSets_(interaction, finder) {}

RedundantConditionFinder::~RedundantConditionFinder() = default;

// Null outside a configure, so callers test it before they go on to the mirror manager or the part
// instances.
ConfigureManagerBase* RedundantConditionFinder::GetConfigureManager() const {
  return finder_.GetRelationshipFinder()->GetConfigureManager();
}

// An empty result is normal. Some types share a search and pass their type on, because the search
// branches on it or labels its condition with it.
Found RedundantConditionFinder::Find(const RefDefPair& pair, Type type) {
  Found found;
  switch (type) {
    case Type::OffsetFaces:
      FindRedundantConditionsOfOffsetFaces(pair, found);
      break;
    case Type::RigidFeature:
    case Type::RigidSelection:
    case Type::RigidInstance:
    case Type::RigidRelation:
    case Type::CoordinateSystemBody:
      FindRedundantConditionsOfRigidSet(pair, type, found);
      break;
    case Type::Pattern:
      FindRedundantConditionsOfPatterns(pair, found);
      break;
    case Type::PlateBorderFaces:
      FindRedundantConditionsOfPlate(pair, found);
      break;
    case Type::CoincidentControlFaces:
      FindRedundantConditionsOfCoincidentControlFaces(pair, found);
      break;
    case Type::Fixed:
    case Type::FixedAxis:
      FindRedundantConditionsOfFixedEntities(pair, type, found);
      break;
    case Type::CoplanarProfileLines:
    case Type::CoplanarProfileCircles:
      FindRedundantConditionsOfCoplanarProfileCurves(pair, type, found);
      break;
    case Type::OffsetFacesSeeds:
    case Type::DragScaleValueSeeds:
    case Type::ShellThicknessSeeds:
      FindRedundantConditionsOfSeeds(pair, type, found);
      break;
    case Type::ContourFlange:
      // Takes no pair, like the search for relations to change below: it does not depend on the
      // entity asked about, so the conditions that it returns need not contain that entity.
      FindRedundantConditionsOfContourFlanges(found);
      break;
    case Type::OffsetRelationship:
      FindRedundantConditionsOfOffsetRelationships(pair, found);
      break;
    case Type::MirrorImpliedRigidGroup:
      FindRedundantConditionsOfMirrorImpliedRigidGroups(pair, found);
      break;
    case Type::Slotdog:
      FindRedundantConditionsOfSlotdogs(pair, found);
      break;
    case Type::StructureObject:
      FindRedundantConditionsOfStructureObjects(pair, found);
      break;
    case Type::SymmetricRelationship:
      FindRedundantConditionsOfSymmetricRelationships(pair, found);
      break;
    case Type::RelationToChange:
      FindRedundantConditionsOfRelationsToChange(found);
      break;
    case Type::ScalableProfile:
      FindRedundantConditionsOfScalableProfiles(pair, found);
      break;
    case Type::LoopOffsetRelation:
      FindRedundantConditionsOfLoopOffsetRelations(pair, found);
      break;
    case Type::SymmetricProfilePoint:
      FindRedundantConditionsOfSymmetricProfilePoints(pair, found);
      break;
    case Type::RadiateFacesGroup:
      FindRedundantConditionsOfRadiateFacesGroup(pair, found);
      break;
    // Layer faces never get a search of their own: the search for border faces adds their
    // condition along the way.
    case Type::PlateLayerFaces:
    case Type::BetweenGroups:
    case Type::MirrorRigidRelation:
    case Type::MirrorRigidGroups:
      break;  // made by others
  }
  return found;
}

// Answers from the interaction alone, without an entity, so one answer serves a whole batch of
// pairs. It may say true where a search then finds nothing, but a wrong false would suppress the
// type for every pair.
bool RedundantConditionFinder::CanBeAny(Type type) const {
  switch (type) {
    case Type::RigidRelation:
      return !interaction_.GetRelations().empty();
    case Type::Pattern:
      return !interaction_.GetPatterns().empty();
    case Type::CoordinateSystemBody:
      return !interaction_.GetCoordinateSystems().empty();
    case Type::ContourFlange:
      return !interaction_.GetContourFlanges().empty();
    case Type::LoopOffsetRelation:
      return !interaction_.GetLoops().empty();
    case Type::CoplanarProfileLines:
    case Type::CoplanarProfileCircles:
    case Type::ScalableProfile:
      return !interaction_.GetProfiles().empty();
    case Type::SymmetricProfilePoint:
      return !interaction_.GetProfiles().empty() || !interaction_.GetThreeDSketches().empty();
    case Type::Slotdog:
      return interaction_.GetUseSlotdogs();
    case Type::RigidSelection:
      return GetConfigureManager();
    case Type::RigidInstance:
      // The manager has to be tested first, as there are no part instances to ask for without one.
      return GetConfigureManager() && !GetConfigureManager()->GetQORPartInstancesMap().empty();
    case Type::MirrorImpliedRigidGroup:
    case Type::StructureObject:
      return GetConfigureManager() && GetConfigureManager()->GetMirrorManager();
    case Type::OffsetFacesSeeds:
      return interaction_.GetOperationsManager()->HasOperationOfType(QOR::OperationTypeDragOffsetFaces);
    case Type::DragScaleValueSeeds:
      return interaction_.GetOperationsManager()->HasOperationOfType(QOR::OperationTypeDragScaleValue);
    case Type::ShellThicknessSeeds:
      return interaction_.GetOperationsManager()->HasOperationOfType(QOR::OperationTypeDragShellThickness);
    case Type::RadiateFacesGroup:
      return interaction_.GetOperationsManager()->HasOperationOfType(QOR::OperationTypeDragRadiateValues);
    case Type::RelationToChange:
      return interaction_.GetOperationsManager()->Count() > 0;
    // Types without a cheap test, such as OffsetFaces or Fixed, count as possible and are left to
    // their search.
    default:
      return true;
  }
}

// Structures of the model.

// The layers of a plate tell the same for its faces.
void RedundantConditionFinder::FindRedundantConditionsOfOffsetFaces(const RefDefPair& pair, Found& found) {
  if (!interaction_.GetBXUtils().EntityIsFace(pair.entity) || interaction_.Model()->FaceGetPlate(pair.entity)) return;
  std::vector<int> ownSide, otherSide;
  if (!interaction_.Model()->FaceGetOffsetFaces(pair.entity, ownSide, otherSide)) return;
  // Both sides go into one list, and each face becomes a subset of its own. With 11 and 12 on the
  // own side and 20 on the other, the condition has three subsets, so it ties 11 to 12 just as it
  // ties 11 to 20.
  ownSide.insert(ownSide.end(), otherSide.begin(), otherSide.end());
  found.Add(Type::OffsetFaces, SeenIn(ownSide, pair.instance));
}

void RedundantConditionFinder::FindRedundantConditionsOfPlate(const RefDefPair& pair, Found& found) {
  const bool isFace = interaction_.GetBXUtils().EntityIsFace(pair.entity);
  // Zero stands for no plate, and entities other than faces get it without asking the model.
  const int plate = isFace ? interaction_.Model()->FaceGetPlate(pair.entity) : 0;
  if (!plate) return;
  const QOR::Version version = interaction_.GetInterfaceVersion();
  const Pairs layers = SeenIn(KYMUtils::AskPlateLayerFaces(version, plate), pair.instance);
  const Pairs borders = SeenIn(KYMUtils::AskPlateBorderFaces(version, plate), pair.instance);
  // Two conditions come from one plate. Here each layer face is its own subset, so layers are tied
  // to one another for all types of relationships.
  found.Add(Type::PlateLayerFaces, layers);
  // Here all borders form one subset and all layers the other. With 4 borders and 2 layers, each
  // border is tied to each layer, but nothing is said about two borders, which may well have
  // different directions. It is built without Add because it must hold for the two types below
  // only, and a new condition starts with none.
  found.made.push_back(std::make_unique<RedundantCondition>(Type::PlateBorderFaces, Subsets{borders, layers}));
  found.made.back()->SetValidForType(QOR::GeometricFindRelationshipTypeSameDirection);
  found.made.back()->SetValidForType(QOR::GeometricFindRelationshipTypePerpendicular);
}

void RedundantConditionFinder::FindRedundantConditionsOfCoincidentControlFaces(const RefDefPair& pair, Found& found) {
  if (!interaction_.GetBXUtils().EntityIsFace(pair.entity)) return;
  std::vector<int> faces;
  interaction_.Model()->FaceGetCoiControlFaces(pair.entity, faces);
  if (!faces.empty()) found.Add(Type::CoincidentControlFaces, SeenIn(faces, pair.instance));
}

void RedundantConditionFinder::FindRedundantConditionsOfSlotdogs(const RefDefPair& pair, Found& found) {
  std::vector<Slotdog> slots;
  // A count below one covers both no slot and a negative answer.
  if (interaction_.FaceFindSlotdogs(pair.entity, slots) < 1) return;
  // Faces of all slots that the face belongs to are gathered first, so they end up in one
  // condition instead of one for each slot.
  Pairs all;
  for (const Slotdog& slot : slots) {
    std::vector<int> faces;
    slot.GetAllFaces(faces);
    const Pairs ofSlot = SeenIn(faces, pair.instance);
    all.insert(all.end(), ofSlot.begin(), ofSlot.end());
  }
  // Add makes the condition valid for all types, so the symmetric one has to be taken out
  // afterwards.
  found.Add(Type::Slotdog, all).SetUnvalidForType(QOR::GeometricFindRelationshipTypeSymmetric);
}

void RedundantConditionFinder::FindRedundantConditionsOfRigidSet(const RefDefPair& pair, Type type, Found& found) {
  Pairs members = rigidSets_.FindRigidRefDefPairs(pair, type);
  if (members.empty()) return;
  RedundantCondition::PairSet vertices;
  const bool hasDrawings = !interaction_.GetProfiles().empty() || !interaction_.GetThreeDSketches().empty();
  // Vertices are worked out only for a rigid selection, and only if there are profiles or 3D
  // sketches. For other types the external pairs stay empty.
  if (type == Type::RigidSelection && hasDrawings) vertices = rigidSets_.CollectEffectivelyRigidVertices(members);
  if (type == Type::RigidRelation) {
    // A member has the processed mark for this type once it was registered with such a condition
    // or searched without result. Those members are left out, so the new condition holds just the
    // ones that are still open.
    std::erase_if(members, [this, type](const RefDefPair& member) {
      return manager_.IsRefDefPairProcessedForRedundantConditionsOfType(member, type);
    });
  }
  found.Add(type, members).SetExternalRefDefPairs(vertices);
}

// The staged edit.

void RedundantConditionFinder::FindRedundantConditionsOfSeeds(const RefDefPair& pair, Type type, Found& found) {
  // At most one of the three branches below can apply, since each tests the type. If the entity is
  // no seed of that kind, the list stays empty and the search ends without a condition.
  OperationsManager& operations = *interaction_.GetOperationsManager();
  if (!interaction_.GetBXUtils().EntityIsTopology(pair.entity)) return;
  Pairs seeds;
  if (type == Type::OffsetFacesSeeds && operations.IsOffsetFacesSeed(pair.entity)) {
    operations.GetOffsetFacesSeedData(seeds);
  }
  if (type == Type::ShellThicknessSeeds && operations.IsShellThicknessSeed(pair.entity)) {
    operations.GetShellThicknessSeedData(seeds);
  }
  if (type == Type::DragScaleValueSeeds && operations.IsDragScaleValueSeed(pair.entity)) {
    RedundantCondition::PairSet scaled;
    operations.GetDragScaleValueSeedData(scaled);
    // The scale seeds arrive as a set and are copied into a list, so that each seed becomes a
    // subset of its own as for the other two types.
    seeds.assign(scaled.begin(), scaled.end());
  }
  if (seeds.empty()) return;
  // Seeds that are searched again have not changed, as a rule.
  const RedundantCondition* const known = manager_.GetFirstRedundantConditionOfTypeForRefDefPair(pair, type);
  // One subset per seed makes the two counts comparable: 3 known subsets and 3 seeds add nothing,
  // while a fourth seed leads to a new condition.
  if (!known || known->GetRefDefPairSubsets().size() != seeds.size()) found.Add(type, seeds);
}

void RedundantConditionFinder::FindRedundantConditionsOfRadiateFacesGroup(const RefDefPair& pair, Found& found) {
  if (!interaction_.GetBXUtils().EntityIsTopology(pair.entity)) return;
  std::vector<Pairs> groups;
  interaction_.GetOperationsManager()->GetRadiateSeedData(groups);
  // Only the group with the searched pair is reported. Members of other groups get theirs when
  // they are searched themselves.
  const auto own = std::ranges::find_if(
      groups, [&pair](const Pairs& group) { return std::ranges::find(group, pair) != group.end(); });
  if (own != groups.end()) found.Add(Type::RadiateFacesGroup, *own);
}

// Mirrors and patterns, as a configure has analysed them.

void RedundantConditionFinder::FindRedundantConditionsOfMirrorImpliedRigidGroups(const RefDefPair& pair, Found& found) {
  ConfigureManagerBase* const manager = GetConfigureManager();
  MirrorManager* const mirrors = manager ? manager->GetMirrorManager() : nullptr;
  if (!mirrors) return;
  for (const RCDataForStructureObject& data : mirrors->GetNewRCDataToPreventFindingBetweenImpliedRigidGroups(pair)) {
    // Only data with a single subset of two or more pairs is used. That subset is passed on as a
    // plain list, so its pairs are split up: {a, b} becomes the subsets {a} and {b}, which ties a
    // to b. Kept as one subset it would tie nothing.
    if (data.subsets.size() != 1 || data.subsets.front().size() < 2) continue;
    found.Add(Type::MirrorImpliedRigidGroup, data.subsets.front());
  }
}

void RedundantConditionFinder::FindRedundantConditionsOfStructureObjects(const RefDefPair& pair, Found& found) {
  ConfigureManagerBase* const manager = GetConfigureManager();
  MirrorManager* const mirrors = manager ? manager->GetMirrorManager() : nullptr;
  if (!mirrors) return;
  // The set of reported structures lives as long as this finder, so it is forgotten whenever the
  // manager drops the finder.
  const MirrorManager::StructureData data = mirrors->GetRCDataFromStructures(pair, reportedStructures_);
  for (const RCDataForStructureObject& structure : data.made) {
    // A condition speaks about entities of different subsets, so with fewer than two it would say
    // nothing.
    if (structure.subsets.size() < 2) continue;
    found.made.push_back(std::make_unique<RedundantCondition>(structure));
    found.made.back()->SetValidForAllTypes();
  }
  for (const RCDataForStructureObject& structure : data.changed) {
    if (structure.subsets.size() < 2) continue;
    const auto& all = manager_.GetAllRedundantConditions();
    // The structure's id links the new data to the condition made earlier. The type is compared
    // too, as conditions that stem from no structure have the id 0.
    const auto known = std::ranges::find_if(all, [&structure](const auto& condition) {
      return condition->GetType() == Type::StructureObject &&
             condition->GetStructureObjectId() == structure.structureObjectId;
    });
    if (known == all.end()) continue;
    (*known)->SetRefDefPairSubsets(structure.subsets);
    // The pointer stays owned by the manager, which must register the condition again so that
    // pairs new to it get it into their records.
    found.changed.push_back(known->get());
  }
}

}  // namespace VOVERAD019

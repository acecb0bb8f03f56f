/*
 * Carries the walk of a configure through sections. AddSectionData branches by the class of a
 * pair: a face is looked up as a source in each section, a plane leads to the sections on it, and
 * anything else counts only if a section refers to it. The branches share sectionPairs_ and
 * sectionClusters_, which keep a pair or a cluster from being handled twice. What they find goes
 * on through the walk, queued for its next wave, marked as reached or followed at once.
 */
#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "sheetmetal/Section.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

void ConfigureManager::AddSectionData(const Walk& walk, const RefDefPair& pair) {
  const SharedList<Section*> sections = BaseOf(interaction_)->GetSections();
  // The insert stands last, so a pair turned away because there are no sections or because it is
  // fixed is not marked as done and can still be taken on a later call.
  if (sections.empty() || fixedReferences_.IsFixed(pair) || !sectionPairs_.insert(pair).second) return;
  const EntityClass entityClass = BaseOf(interaction_)->GetBXUtils().EntityGetClass(pair.entity);
  if (entityClass == EntityClass::Face) {
    for (Section* const section : sections) AddSectionDataForSourceFace(walk, pair, section);
    return;
  }
  if (entityClass == EntityClass::Plane) {
    const Reference* const plane = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
    if (!plane || IsLeftOutOfSections(pair.entity, walk.countFound)) return;
    for (Section* const section : plane->GetSections()) AddSectionDataForPlane(walk, *plane, section);
    return;
  }
  Section* section = nullptr;
  const bool isCut = interaction_->FindSectionReferringToRefDefPair(pair, section);
  if (isCut && !IsLeftOutOfSections(pair.entity, walk.countFound)) AddSectionDataForSectionEntity(walk, pair, section);
}

void ConfigureManager::AddSectionDataForSourceFace(const Walk& walk, const RefDefPair& source, Section* section) {
  const Section::Remains remains = section->GetSectionEntitiesFromSource(source);
  bool isAdded = false;
  // The |= makes the call for each entity; a short-circuiting || would stop after the first
  // success and lose the rest.
  for (const int entity : remains.entities)
    isAdded |= AddSectionEntity(walk, section, {entity, remains.sectionInstance}, remains.cutInstance);
  if (!isAdded) return;
  if (const Reference* const plane = section->GetSectionPlane())
    Follow(walk, plane->GetEntityTag(), plane->GetInstance());
  FollowUndersOfFreeForm(walk, source.entity, source.instance);
}

void ConfigureManager::AddSectionDataForPlane(const Walk& walk, const Reference& plane, Section* section) {
  for (Instance* const cutInstance : section->GetCutInstances()) {
    const Section::Remains remains = section->GetSectionEntitiesOfCutInstance(cutInstance);
    bool isAdded = false;
    for (const int entity : remains.entities)
      isAdded |= AddSectionEntity(walk, section, {entity, remains.sectionInstance}, cutInstance);
    if (isAdded) MarkReached(plane.GetEntityTag(), plane.GetInstance(), walk.reached);
  }
}

void ConfigureManager::AddSectionDataForSectionEntity(const Walk& walk, const RefDefPair& pair, Section* section) {
  const auto [entity, instance] = pair;
  Instance* const cutInstance = instance ? section->GetCutInstance(instance) : section->GetCutInstance(entity);
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const int vertex : kernel.EntityIsEdge(entity) ? kernel.EdgeGetVertices(entity) : std::vector<int>())
    if (vertex) AddEntityRefDefPairs({vertex}, walk.next, true);
  AddSectionCluster(walk, section, entity, cutInstance);
  for (const int source : section->GetSourceEntities(cutInstance, entity)) {
    // A pure reblend source is only queued for the next wave, not followed; the free-form step
    // below may still follow it.
    const bool onlyFollows = IsReblendFacePure(source, nullptr, walk.countFound);
    onlyFollows ? AddToWave({source, cutInstance}, walk.next) : Follow(walk, source, cutInstance);
    FollowUndersOfFreeForm(walk, source, cutInstance);
  }
  if (const Reference* const plane = section->GetSectionPlane())
    Follow(walk, plane->GetEntityTag(), plane->GetInstance());
  MarkReached(entity, instance, walk.reached);
}

// False when it is done already, or nothing needs it.
bool ConfigureManager::AddSectionEntity(const Walk& walk, Section* section, const RefDefPair& pair,
                                        Instance* cutInstance) {
  // Done before the tests, so the pairs of the entity are queued even when this one is known
  // already or left out.
  AddEntityRefDefPairs(pair, walk.next, true);
  if (!sectionPairs_.insert(pair).second) return false;
  if (IsLeftOutOfSections(pair.entity, walk.countFound)) return false;
  AddSectionCluster(walk, section, pair.entity, cutInstance);
  MarkReached(pair.entity, pair.instance, walk.reached);
  for (const int source : section->GetSourceEntities(cutInstance, pair.entity)) Follow(walk, source, cutInstance);
  return true;
}

void ConfigureManager::AddSectionCluster(const Walk& walk, Section* section, int entity, Instance* cutInstance) {
  const SectionClusterData cluster(section, cutInstance, entity);
  // A cluster met again at another level is dropped, so its found data keeps the level of the
  // first meeting.
  if (!sectionClusters_.insert(cluster).second) return;
  AddFoundData({.type = ConfigureFoundDataType::SectionCluster, .foundLevel = walk.level, .sectionCluster = cluster});
}

void ConfigureManager::FollowUndersOfFreeForm(const Walk& walk, int face, Instance* instance) {
  std::vector<int> unders;
  // Face and unders are followed together or not at all: a face that is not free-form, or whose
  // unders the model cannot give, brings nothing.
  if (!Geometry::EntityIsFreeForm(face) || !BaseOf(interaction_)->Model()->EntityGetBlendUnders(face, unders)) return;
  Follow(walk, face, instance);
  for (const int under : unders) Follow(walk, under, instance);
}

// Purity alone does not leave an entity out; a seed or an offset of one stays in.
bool ConfigureManager::IsLeftOutOfSections(int entity, bool countFound) {
  return IsPureQOREntity(entity, {.countFound = countFound, .allowEndData = false, .countBoundary = false}) &&
         !IsInitialSeedOrOffsetOfSeed(entity, false, true);
}

}  // namespace VOVERAD019

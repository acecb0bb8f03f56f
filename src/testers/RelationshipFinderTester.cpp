/*
 * Gathers seeds from the last update and has framework objects made for a relationship. The seeds
 * start from the references that the update manager lists as processed but not fixed, and are
 * widened to the instances that show the same body. For the objects, a FrameworkObjects is set up
 * for the one call and its outcome is copied into the answer.
 */
#include "testers/RelationshipFinderTester.h"

#include <algorithm>
#include <map>

#include "interaction/Instance.h"
#include "interaction/base/Object.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

RelationshipFinderTester::Pairs RelationshipFinderTester::TestCollectSeedsForMissedRelationshipsFinding(
    const Finder& finder) {
  InteractionBase& interaction = *BaseOf(finder.interaction_);
  const UpdateManager* const update = interaction.GetUpdateManager();
  if (!update) return {};
  std::map<QORBody, std::vector<Instance*>> instances;
  for (Instance* const instance : interaction.GetInstances()) {
    // Turns the instances round into a lookup by body, so that the loop below finds those that
    // show an entity.
    for (const QORBody& body : instance->GetQORPart().GetParentBodies()) instances[body].push_back(instance);
  }
  const auto& processed = update->GetNotFixedReferencesProcessedByConfigureManager();
  Pairs pairs(processed.begin(), processed.end());
  for (const RefDefPair& pair : processed) {
    if (pair.instance) continue;
    for (Instance* const instance : instances[interaction.EntityGetParentBody(pair.entity)]) {
      // Skips what is in pairs already. If entity e is listed without an instance and also with A,
      // and its body is shown by A and B, just (e, B) is added.
      if (!processed.contains({pair.entity, instance})) pairs.push_back({pair.entity, instance});
    }
  }
  return pairs;
}

RelationshipFinderTester::Objects RelationshipFinderTester::TestCreateOrGetFrameworkObjects(
    Finder& finder, FoundRelationship& relationship) {
  // Must be read before the objects are made, as it is the mark that tells new from old: if it is
  // 40, an object with id 41 counts as created and one with id 40 does not.
  const int lastId = BaseOf(finder.interaction_)->GetLastEntityId();
  FrameworkObjects maker(finder);
  Objects objects;
  // On success the result keeps its initial value; the maker's is taken over on failure alone.
  if (!maker.CreateOrGet(relationship)) objects.result = maker.result_;
  objects.all = relationship.GetFrameworkObjects();
  std::ranges::copy_if(objects.all, std::back_inserter(objects.created),
                       [lastId](const Object* object) { return object->GetId() > lastId; });
  return objects;
}

RelationshipFinderTester::Objects RelationshipFinderTester::TestCreateSelfSymmetryRelationObjects(
    Finder& finder, FoundRelationship& relationship) {
  FrameworkObjects maker(finder);
  FrameworkObjects::Results made;
  const bool isMade = maker.CreateSelfSymmetryRelationObjects(relationship, made);
  // Here success is set outright, and the maker's result is read only when it failed.
  return {made.created, made.objects, isMade ? QOR::ResultTypeSuccess : maker.result_};
}

}  // namespace VOVERAD019

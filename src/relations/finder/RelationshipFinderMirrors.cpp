// Groups of faces that are mirror images of each other, as the selection of an edit ties them together.

#include <algorithm>

#include "configure/ConfigureManagerBase.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/MirrorRelations.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"

namespace VOVERAD019 {
namespace {

using Pairs = RelationshipFinder::Pairs;
using Condition = RedundantConditionType;

// Looks for the mirror images of the rigid group that a seed belongs to, and records the outcome
// in the redundancy data so that later seeds needn't search again. It holds only references into
// the finder, which must outlive it.
class MirroredRigidGroups {
 public:
  explicit MirroredRigidGroups(RelationshipFinder& finder)
      : finder_(finder),
        geometricFinder_(*finder.GetGeometricFinder()),
        redundancy_(finder.GetRedundantDataManager()) {}

  // None where nothing is mirrored. Once for all that hangs together: later seeds get the groups alone.
  GeometricFinder::SymmetricGroups FindMirroredRigidGroups(const RefDefPair& seed) {
    if (geometricFinder_.IsRefDefPairGlobal(seed)) return {};
    // A processed seed is answered from the redundancy data. If a condition is known its subsets
    // are the groups; if the seed was only marked, there is no condition and the groups are empty.
    // Links and relationships stay empty both ways.
    if (redundancy_.IsRefDefPairProcessedForRedundantConditionsOfType(seed, Condition::MirrorRigidGroups)) {
      const RedundantCondition* const known =
          redundancy_.GetFirstRedundantConditionOfTypeForRefDefPair(seed, Condition::MirrorRigidGroups);
      return {known ? known->GetRefDefPairSubsets() : std::vector<Pairs>(), {}, {}};
    }
    ConfigureManagerBase* const manager = finder_.GetConfigureManager();
    // Where a configure manager knows the selection, fewer than two entries end the search.
    // Without a manager the size isn't tested.
    if (manager && manager->GetSelection().size() < 2) return {};
    const Pairs rigid = FindSelectedGroup(seed);
    if (rigid.empty()) return {};

    GeometricFinder::SymmetricGroups found = geometricFinder_.FindConnectedSymmetricGroups(rigid);
    if (found.links.empty()) {
      // The whole rigid group is marked, not just the seed, so any other member asked about later
      // returns at once.
      MarkWithoutMirrors(rigid);
      // Clears groups that came without links, since the caller takes non-empty groups as a sign
      // that something is mirrored.
      found = {};
    } else {
      AddConditions(found);
    }
    // Needed after either branch, so that the redundancy data is brought up to date before the
    // groups are used.
    redundancy_.UpdateRedundantData();
    return found;
  }

 private:
  // That of the seed, or else of one of its images.
  Pairs FindSelectedGroup(const RefDefPair& seed) {
    const Pairs rigid = GetSelectedGroup(seed);
    if (!rigid.empty()) return rigid;
    // The seed itself is in no selected group, so its own images are tried. If its image B lies in
    // such a group, the group of B becomes the start of the search.
    const GeometricFinder::SymmetricGroups images = geometricFinder_.FindConnectedSymmetricGroups({seed});
    if (images.links.empty()) return {};
    for (const Pairs& group : images.groups) {
      const Pairs rigidImages = GetSelectedGroup(group.front());
      if (!rigidImages.empty()) return rigidImages;
    }
    // No image leads to a selected group. All of them are marked, which spares the same search
    // when one of them comes up as a seed.
    for (const Pairs& group : images.groups) MarkWithoutMirrors(group);
    return {};
  }

  // The search has to come before the lookup, which only reads a condition that is already there.
  // An empty result means that the pair is in no rigid selection.
  Pairs GetSelectedGroup(const RefDefPair& pair) {
    redundancy_.SearchRedundantConditionsOfType(pair, Condition::RigidSelection);
    const RedundantCondition* const rigid =
        redundancy_.GetFirstRedundantConditionOfTypeForRefDefPair(pair, Condition::RigidSelection);
    return rigid ? rigid->GetAllRefDefPairs() : Pairs();
  }

  // Sets the mark without adding a condition. This is the state that FindMirroredRigidGroups later
  // reads as processed but without mirrors.
  void MarkWithoutMirrors(const Pairs& pairs) {
    for (const RefDefPair& pair : pairs) {
      redundancy_.SetRefDefPairProcessedForRedundantConditionsOfType(pair, Condition::MirrorRigidGroups);
    }
  }

  // Within a group nothing new is to be found, and between the groups nothing but symmetries.
  void AddConditions(const GeometricFinder::SymmetricGroups& found) {
    // Each group that is still held gets a condition of its own, and one further condition spans
    // them all. With three groups of which one is let go, this makes two rigid conditions and a
    // mirror condition with two subsets.
    std::vector<Pairs> held;
    for (const Pairs& group : found.groups) {
      const Pairs members = GetHeldMembers(group);
      if (members.empty()) continue;
      auto rigid = std::make_unique<RedundantCondition>(Condition::MirrorRigidRelation, members);
      rigid->SetValidForAllTypes();
      redundancy_.AddRedundantCondition(std::move(rigid));
      held.push_back(members);
    }
    auto mirrored = std::make_unique<RedundantCondition>(Condition::MirrorRigidGroups, held);
    mirrored->SetValidForAllTypes();
    // Symmetry is taken out after all types have been set, so that the symmetries linking the
    // groups are not covered by the condition.
    mirrored->SetUnvalidForType(QOR::GeometricFindRelationshipTypeSymmetric);
    redundancy_.AddRedundantCondition(std::move(mirrored));
    for (FoundRelationship* const symmetry : found.relationships) symmetry->SetSymmetryBetweenRigidGroups();
  }

  // Without those that the host has let go from the group's relation. None when the whole relation is let go.
  Pairs GetHeldMembers(const Pairs& group) const {
    Interaction* const interaction = geometricFinder_.GetInteraction();
    const Relation* const rigid = Relation::FindRigidRelationForGeometricMirror(interaction, group);
    // A group without a rigid relation has nothing that could be let go, so it counts in full.
    if (!rigid) return group;
    const FoundDataManager& foundData = BaseOf(interaction)->GetFoundDataManager();
    if (foundData.IsRelaxed(rigid)) return {};
    Pairs members = group;
    // A pair without a reference in the map stays a member. Only a reference whose membership is
    // relaxed takes its pair out, and if that empties the group, AddConditions skips it.
    std::erase_if(members, [&](const RefDefPair& pair) {
      const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(pair, false);
      return reference && foundData.IsMembershipRelaxed(reference, rigid);
    });
    return members;
  }

  RelationshipFinder& finder_;
  GeometricFinder& geometricFinder_;
  RedundantDataManager& redundancy_;
};

}  // namespace

RelationshipFinder::MirrorObjects RelationshipFinder::FindRelationshipBasedGeometricMirrors(const RefDefPair& seed,
                                                                                            bool createsObjects) {
  if (options_->GetFindGeometricMirrorsMode() != QOR::FindGeometricMirrorsModeRelationshipBased) return {};
  // The search runs even when no objects are wanted, because the conditions it adds to the
  // redundancy data matter for later finds.
  const GeometricFinder::SymmetricGroups found = MirroredRigidGroups(*this).FindMirroredRigidGroups(seed);
  if (found.groups.empty() || !createsObjects) return {};
  const MirrorObjects made = MirrorRelations(*geometricFinder_, found).CreateMirrorRelations();
  // Objects are attached to the symmetries only on success, but the result is returned either way
  // so that the caller sees a failure. For a seed answered from known groups there are no
  // relationships to attach them to.
  if (made.result == QOR::ResultTypeSuccess) {
    for (FoundRelationship* const relationship : found.relationships) relationship->AddFrameworkObjects(made.objects);
  }
  return made;
}

}  // namespace VOVERAD019

/*
 * Tells the host which relationships a search with other options finds beyond those of the last
 * configure, and which ones the configure itself rejected. For the first, a separate finder
 * searches from the retained configure seeds and its found data is compared with that of this
 * finder; for the second, the rejected relationships are read from the geometric finder. Both end
 * in the same report, which writes members as tags of entity and instance and auxiliary pairs as
 * tags of references. The seeds must therefore have been gathered before either is asked.
 */
#include <set>

#include "diagnostics/StageTimer.h"
#include "host/Operations.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/HostArrays.h"
#include "modelling/options/MissedRelationshipsOptions.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "update/UpdateManager.h"

// What the last configure could have followed and did not.

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

// That of the instance, if one is there. Null also for several.
Reference* FindReference(Interaction* interaction, const RefDefPair& pair) {
  std::vector<Reference*> references = Reference::FindInteractionReferences(interaction, pair.entity);
  // The instance is compared only to choose among several references. A single one is taken
  // whatever its instance.
  if (references.size() > 1) {
    std::erase_if(references, [&](const Reference* reference) { return reference->GetInstance() != pair.instance; });
  }
  return references.size() == 1 ? references.front() : nullptr;
}

// The host knows the entities beside the members by their references. False when one has none, or several.
template <class Data, class Members>
bool Report(Interaction* interaction, QOR::GeometricFindRelationshipType type, const Members& members,
            const Pairs& auxiliaryPairs, QOR::Array<Data>& relationships) {
  Data data;
  data.relationshipType = type;
  for (const RefDefPair& member : members) {
    // A member without an instance gets 0 in its place: entity 12 alone becomes {12, 0}.
    data.members.Add(ToHost(std::vector{member.entity, member.instance ? member.instance->GetTag() : 0}));
  }
  bool areKnown = true;
  for (const RefDefPair& pair : auxiliaryPairs) {
    const Reference* const reference = FindReference(interaction, pair);
    areKnown = reference;
    // Stops at the first pair without a clear reference, so the auxiliary references may be
    // incomplete.
    if (!areKnown) break;
    data.auxiliaryReferences.Add(reference->GetTag());
  }
  // The entry is added even then. The callers answer false with a failure, and the array keeps
  // what was reported up to that point.
  relationships.Add(data);
  return areKnown;
}

}  // namespace

// Searches anew from the same seeds, apart from what the configure has found.
QOR::ResultType RelationshipFinder::FindMissedRelationships(const MissedRelationshipsOptions& options,
                                                            QOR::Array<QOR::MissedRelationshipData>& relationships) {
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::ECBasedGeometricFind);
  const Counted<GeometricFindOptions> wanted(new GeometricFindOptions(nullptr));
  // The options are applied to a copy, so those of the interaction stay as they are.
  BaseOf(interaction_)->GetGeometricFindOptions()->CopyTo(*wanted);
  QOR::ResultType result = QOR::ResultTypeSuccess;
  options.ApplyTo(*wanted, result);
  if (result != QOR::ResultTypeSuccess) return result;

  RelationshipFinder search;
  search.SetInteraction(interaction_);
  search.Initialise(*wanted);
  // Has to come before any search, so that the new finder works with the rigid groups already
  // known to this one.
  search.redundantDataManager_->TakeOverRigidGroups(*redundantDataManager_);
  const Pairs& seeds = configureSeeds_.inOrder;
  const auto findsMirrors = [](const GeometricFindOptions* asked) {
    return asked && asked->GetFindGeometricMirrorsMode() == QOR::FindGeometricMirrorsModeRelationshipBased;
  };
  // Mirrors are searched only if the configure looked for them too and the new options still ask
  // for it. The search creates no objects; it just fills the redundancy data of the new finder
  // before the relationships are found.
  if (findsMirrors(options_) && findsMirrors(wanted.get())) {
    for (const RefDefPair& seed : seeds) search.FindRelationshipBasedGeometricMirrors(seed, false);
  }
  // The mirror search hands back no result here, so a failure in it is read from the geometric
  // finder before going on.
  result = search.geometricFinder_->GetResult();
  if (result == QOR::ResultTypeSuccess) result = search.FindGeometricRelationships(seeds, nullptr, false, false);
  if (result != QOR::ResultTypeSuccess) return result;

  // The new found data is asked what it has that the old lacks, for these seeds. The order of the
  // two matters: swapped, it would ask for what the new search lost.
  for (const MissedRelationshipDataUnit& missed :
       search.geometricFinder_->GetFoundData().FindMissedRelationships(geometricFinder_->GetFoundData(), seeds)) {
    if (!Report(interaction_, missed.type, missed.members, missed.auxiliaryRefDefPairs, relationships)) {
      return QOR::ResultTypeFailed;
    }
  }
  return QOR::ResultTypeSuccess;
}

// Reports rejected relationships, not accepted ones. It searches nothing and relies on what the
// geometric finder still holds for the configure seeds.
QOR::ResultType RelationshipFinder::GetOriginalFoundRelationships(
    QOR::Array<QOR::GeometricRelationshipData>& relationships) const {
  std::set<const FoundRelationship*> known;
  for (const RefDefPair& seed : configureSeeds_.inOrder) {
    for (const FoundRelationship* const rejected : geometricFinder_->GetRejectedFoundRelationships(seed)) {
      // A relationship can be listed under several seeds, for example under two of its members.
      // The set lets it through once.
      if (!known.insert(rejected).second) continue;
      // Only these two types pass their auxiliary pairs on. For the others the list is empty, so a
      // missing reference can't make the report fail.
      const bool hasPlane = rejected->GetType() == QOR::GeometricFindRelationshipTypeCoplaxis ||
                            rejected->GetType() == QOR::GeometricFindRelationshipTypeSymmetric;
      const Pairs auxiliaryPairs = hasPlane ? rejected->GetAuxiliarRefDefPairArray() : Pairs();
      if (!Report(interaction_, rejected->GetType(), rejected->GetMemberRefDefPairs(), auxiliaryPairs, relationships)) {
        return QOR::ResultTypeFailed;
      }
    }
  }
  return QOR::ResultTypeSuccess;
}

// Takes the references that the configure manager processed without their being fixed, and spreads
// them over the instances. Without an update manager there are no seeds.
RelationshipFinder::Pairs RelationshipFinder::CollectSeedsForMissedRelationshipsFinding() const {
  const UpdateManager* const updates = BaseOf(interaction_)->GetUpdateManager();
  if (!updates) return {};
  const PairSet& processed = updates->GetNotFixedReferencesProcessedByConfigureManager();
  const Pairs seeds(processed.begin(), processed.end());
  return interaction_->ExpandRefDefPairsToInstances(seeds);
}

}  // namespace VOVERAD019

/*
 * Answers a configure's question about one seed with objects of the interaction. FindRelationships
 * completes the seed, adds relationships rebuilt from classes that were there before the find, and
 * has framework objects made or fetched for both. FoundObjects then sorts these into the lists of
 * the result and follows them to further classes. Two walks outlast the single call, one for
 * registered questions and one for the others, and remember which relationships were already told.
 */
#include <algorithm>

#include "common/TagSet.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/StageTimer.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantDataManager.h"

// What a configure asks of one seed: objects of the interaction, found now or kept from before.

namespace VOVERAD019 {
namespace {

using Analyser = EquivalenceClassMemberAnalyser;
using Type = QOR::GeometricFindRelationshipType;

Type RelationshipTypeOf(const EquivalenceClass& shared) {
  // Only the same projection is mapped by name. Other class types keep their number, so both
  // enumerations must agree on the values that get here.
  return shared.GetClassType() == QOR::EquivalenceClassTypeSameProjection
             ? QOR::GeometricFindRelationshipTypeSameProjection
             : static_cast<Type>(shared.GetClassType());
}

// Sorts objects by kind, each once, and brings in the classes that they lead to.
class FoundObjects {
 public:
  FoundObjects(NonPersistentObjectManager& objects, RelationshipFinder::Found& found)
      : objects_(objects), found_(found) {}

  // A level is recorded for what is new to this configure.
  void Add(const std::vector<Object*>& objects, const int* level) {
    // A copy, because classes met on the way are appended to it. The loop goes by index since
    // appending can move the storage: with class A holding class B, the list starts as A, grows to
    // A and B, and B is handled in the next round.
    std::vector<Object*> pending = objects;
    for (std::size_t i = 0; i < pending.size(); ++i) {
      Object* const object = pending[i];
      // The tag is noted first, so an object is looked at once per question. One that already has
      // a level is skipped altogether, and the classes below it are not followed from here.
      if (!seen_.insert(object->GetTag()) || objects_.IsFound(object)) continue;
      if (auto* const shared = ObjectCast<EquivalenceClass>(object)) {
        found_.classes.push_back(shared);
        AddMemberClasses(*shared, pending);
      } else if (auto* const relation = ObjectCast<Relation>(object)) {
        found_.relations.push_back(relation);
      } else if (auto* const plane = dynamic_cast<CoplaxisPlane*>(object)) {
        found_.planes.push_back(plane);
        AddMemberClasses(*plane, pending);
      } else {
        continue;
      }
      // Without a level nothing is recorded, so the question leaves no trace in the object
      // manager.
      if (level) objects_.AddFoundObject(object, *level);
    }
  }

 private:
  static void AddMemberClasses(const EquivalenceClass& shared, std::vector<Object*>& pending) {
    for (Object* const member : shared.GetMembers()) {
      const auto* const seen = ObjectCast<EquivalenceClassReference>(member);
      // A member can refer to a class or be one itself. Repeated entries do no harm, as Add drops
      // them by tag.
      if (seen) pending.push_back(seen->GetEquivalenceClass());
      if (ObjectCast<EquivalenceClass>(member)) pending.push_back(member);
    }
  }
  // Of axes that the part has.
  static void AddMemberClasses(const CoplaxisPlane& plane, std::vector<Object*>& pending) {
    for (const ReferenceBase* const member : plane.GetMemberReferences()) {
      // A member seen through an instance is replaced by the reference to the same entity without
      // one. If the map has none, the member leads to no axis.
      const ReferenceBase* const own =
          member->GetInstance() ? BaseOf(plane.GetInteraction())->FindInReferenceMap(member->GetEntityTag(), nullptr)
                                : member;
      EquivalenceClass* axis = nullptr;
      if (own && own->IsEquivalenceClassHeadReference(&axis)) pending.push_back(axis);
    }
  }

  NonPersistentObjectManager& objects_;
  RelationshipFinder::Found& found_;
  // Spans the Add calls of one question, so relationships that share an object yield it once.
  TagSet seen_;
};

}  // namespace

RelationshipFinder::Found RelationshipFinder::FindRelationships(int level, const RefDefPair& seed, const Pairs& targets,
                                                                bool areRegistered) {
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::ECBasedGeometricFind);
  Found found;
  Relationships relationships;
  // Reset first, so that a result read after a failed completion belongs to this seed and not to
  // an earlier one.
  geometricFinder_->ResetResult();
  SeedWalk& walk = areRegistered ? configureWalks_.registered : configureWalks_.others;
  if (!CompleteSeedAndCollect(seed, IsRefDefPairSeed(seed), targets.empty() ? nullptr : &targets, relationships,
                              Purpose::Find, &walk)) {
    found.result = geometricFinder_->GetResult();
    return found;
  }
  // They live as long as this question.
  const MadeRelationships persistent = MakePersistentRelationships(seed);
  // Taken before the pruning below: this list keeps what was found as well as what was rebuilt,
  // while only the former goes into the walk. The rebuilt ones are destroyed on return.
  Relationships all = relationships;
  for (const auto& relationship : persistent) all.push_back(relationship.get());
  found.result = CreateOrGetAllFrameworkObjects(all);
  // Leaves before the walk is extended, so relationships whose objects could not be made do not
  // count as told.
  if (found.result != QOR::ResultTypeSuccess) return found;
  // What has no objects yet, as nobody needed them, can get some for a relation later, and is told then.
  std::erase_if(relationships, [](const FoundRelationship* relationship) {
    return relationship->GetFrameworkObjects().empty() && relationship->GetConfigureRuleClusters().empty();
  });
  walk.Add(relationships);

  FoundObjects objects(BaseOf(interaction_)->GetNonPersistentObjectManager(), found);
  for (const FoundRelationship* const relationship : all) {
    objects.Add(relationship->GetFrameworkObjects(), areRegistered ? &level : nullptr);
    const std::vector<ConfigureRuleCluster>& clusters = relationship->GetConfigureRuleClusters();
    // Clusters are appended as they come; unlike objects they are not checked for repeats.
    found.ruleClusters.insert(found.ruleClusters.end(), clusters.begin(), clusters.end());
  }
  // A corner of a drawing can lead to a relation between edges.
  const std::vector<Relation*> relations = found.relations;
  // Runs over a copy because Add writes to the lists of the same result.
  for (const Relation* const relation : relations) {
    for (const ReferenceBase* const end : relation->GetReferences()) {
      EquivalenceClass* members = nullptr;
      if (end->IsEquivalenceClassHeadReference(&members)) objects.Add({members}, areRegistered ? &level : nullptr);
    }
  }
  return found;
}

// Classes that earlier finds or the host have left, and that this find says nothing of, count as found.
RelationshipFinder::MadeRelationships RelationshipFinder::MakePersistentRelationships(const RefDefPair& seed) {
  MadeRelationships made;
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  // Seeds seen through an instance get nothing here; the lookup below is for the entity itself.
  if (seed.instance || !objects.HasPreFindObjects()) return made;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(seed.entity, nullptr);
  if (!reference) return made;
  std::vector<EquivalenceClass*> classes = Analyser::GetAllParents(reference);
  // Classes that the object manager lists as created are left out, so only those from before
  // remain.
  std::erase_if(classes, [&](const EquivalenceClass* shared) { return objects.IsCreatedEquivalenceClass(shared); });
  for (const EquivalenceClass* const shared : classes) {
    // A same projection in another direction does not stand for this class: one found along x
    // leaves a class along y to be rebuilt. For other types a single found relationship is enough
    // to suppress the class. If nothing was found, all_of holds and the class is rebuilt.
    const auto isOther = [shared](const FoundRelationship* relationship) {
      return relationship->GetType() == QOR::GeometricFindRelationshipTypeSameProjection &&
             !AreDirsParallel(relationship->GetSameProjectionDirection(), shared->GetSameProjectionDirection());
    };
    // Only classes without parents start a rebuild; lower ones are reached by recursion when a
    // higher one needs them.
    const bool isTop = Analyser::GetParents(shared).empty();
    if (isTop &&
        std::ranges::all_of(geometricFinder_->GetFoundData().GetFoundRelationships(seed, RelationshipTypeOf(*shared)),
                            isOther)) {
      MakePersistentRelationship(seed, classes, *shared, made);
    }
  }
  return made;
}

// Its member is what holds the seed one step below; without that the class gives none.
FoundRelationship* RelationshipFinder::MakePersistentRelationship(const RefDefPair& seed,
                                                                  const std::vector<EquivalenceClass*>& classes,
                                                                  const EquivalenceClass& shared,
                                                                  MadeRelationships& made) {
  // For an identical class the seed itself is the member; for other classes it is replaced by the
  // relationship one step below.
  FoundRelationshipMember member(seed);
  if (!shared.IsIdenticalClass()) {
    // The first member decides the type of the step below for the whole class; if it is no class,
    // the step is taken to be identical.
    const auto* const below =
        shared.GetMembers().empty() ? nullptr : ObjectCast<EquivalenceClass>(shared.GetMembers().front());
    const Type type = below ? RelationshipTypeOf(*below) : QOR::GeometricFindRelationshipTypeIdentical;
    const Relationships found = geometricFinder_->GetFoundData().GetFoundRelationships(seed, type);
    const auto known = std::ranges::find_if(made, [type](const auto& one) { return one->GetType() == type; });
    const auto nested = std::ranges::find_if(classes, [&shared](const EquivalenceClass* candidate) {
      return Analyser::IsExistingMembership(&shared, candidate, true);
    });
    // Tried in order: what this find found, what this call has already rebuilt, then a rebuild of
    // the nested class. For a symmetric class over an identical one with nothing found, the
    // recursion adds the identical relationship first and the symmetric one follows, so holders
    // precede what rests on them. The pointer survives growth of the list, which moves only the
    // owning pointers.
    FoundRelationship* holder = nullptr;
    if (!found.empty()) {
      holder = found.front();
    } else if (known != made.end()) {
      holder = known->get();
    } else if (nested != classes.end()) {
      holder = MakePersistentRelationship(seed, classes, **nested, made);
    }
    // A missing step ends the chain: the callers above get null too and add nothing.
    if (!holder) return nullptr;
    member = {holder, nullptr};
  }
  FoundRelationshipAuxInfo info;
  info.type = RelationshipTypeOf(shared);
  info.direction = shared.GetSameProjectionDirection();
  const bool isProjection = info.type == QOR::GeometricFindRelationshipTypeSameProjection;
  // The direction means something only for a same projection, so other types are created without
  // the extra information.
  made.push_back(FoundRelationship::Create(info.type, {member}, isProjection ? &info : nullptr));
  redundantDataManager_->UpdateRedundantDataForFoundRelationship(*made.back());
  // The list keeps ownership; the returned pointer is valid only as long as the list holds the
  // relationship.
  return made.back().get();
}

RelationshipFinder::Pairs RelationshipFinder::GetSelfSymmetricMembers(const RefDefPair& pair) const {
  Pairs members;
  for (const FoundRelationship* const found :
       geometricFinder_->GetFoundData().GetFoundRelationships(pair, QOR::GeometricFindRelationshipTypeSymmetric)) {
    // Redundant relationships are passed over, as are symmetries between different things.
    if (!found->IsSelfSymmetry() || found->IsRedundant()) continue;
    // The asked pair is left out: members A and B give just B when asked for A. A member of two
    // such relationships appears twice.
    std::ranges::copy_if(found->GetMemberRefDefPairs(), std::back_inserter(members),
                         [&pair](const RefDefPair& member) { return !(member == pair); });
  }
  return members;
}

}  // namespace VOVERAD019

/*
 * Gathers the entities that are alike to a given one, from its equivalence classes and from
 * symmetric relationships found around it. For classes, a walk starts at the entity's own class
 * and lists the related classes, whose member tags are then merged without repeats. Memberships
 * that the found data holds as relaxed are not followed on that path. The symmetry search is
 * separate and appends to a list that the caller owns.
 */
#include <algorithm>
#include <set>

#include "configure/ConfigureManagerBase.h"
#include "configure/ExhaustiveSimilarEntitySearcher.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"

// Entities that are alike because a find or a class says so.

namespace VOVERAD019 {
namespace {

using Classes = std::vector<EquivalenceClass*>;

// Walks from a class to those of its shape, also where instances see it.
class ClassesOfShape {
 public:
  // The whole walk happens in the constructor, level by level, so visited is complete once the
  // object exists. std::exchange hands over the collected classes and leaves next_ empty, which
  // lets Leave fill it while the current level is still being iterated.
  ClassesOfShape(Interaction& interaction, EquivalenceClass* first)
      : interaction_(interaction), hasInstances_(!BaseOf(interaction).GetAllEquivalenceClassReferences().empty()) {
    for (Classes level = {first}; !level.empty(); level = std::exchange(next_, {})) {
      for (EquivalenceClass* const shared : level) {
        // Steps go both up to parents and down to members, so a class can be reached again;
        // without this test the walk could circle for ever.
        if (!known_.insert(shared).second) continue;
        visited.push_back(shared);
        Leave(*shared);
        // Without instances Leave adds at most the one parent of same shape, so each level holds a
        // single class.
        if (!hasInstances_) break;
      }
    }
  }

  Classes visited;  // in the order of the walk

 private:
  bool IsRelaxed(const Object* member, const Object* parent) const {
    return BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(member, parent);
  }
  void Leave(EquivalenceClass& shared) {
    EquivalenceClass* const shape = shared.IsIdenticalClass() ? EquivalenceClassMemberAnalyser::FindParentOfType(
                                                                    &shared, QOR::EquivalenceClassTypeSameShape)
                                                              : nullptr;
    if (shape && !IsRelaxed(&shared, shape)) next_.push_back(shape);
    if (!hasInstances_) return;
    if (!shared.IsDangling()) AddPlacedParents(shared);
    for (Object* const member : shared.GetMembers()) {
      auto* nested = ObjectCast<EquivalenceClass>(member);
      const auto* const seen = ObjectCast<EquivalenceClassReference>(member);
      // A dangling class leads on only through its class references, and any other only to nested
      // classes, provided that it is of same shape itself.
      const bool isWanted =
          shared.IsDangling() ? seen != nullptr : nested && shared.GetClassType() == QOR::EquivalenceClassTypeSameShape;
      if (isWanted && !IsRelaxed(member, &shared)) next_.push_back(seen ? seen->GetEquivalenceClass() : nested);
    }
  }
  void AddPlacedParents(EquivalenceClass& shared) {
    for (const auto& [parent, instance] : shared.GetParents()) {
      const Object* const seen =
          instance ? BaseOf(interaction_).FindEquivalenceClassReference(&shared, instance) : nullptr;
      // Parents without an instance are skipped. Relaxation is looked up on the reference through
      // which the instance shows the class; when there is no such reference, the parent is still
      // followed.
      if (instance && !(seen && IsRelaxed(seen, parent))) next_.push_back(parent);
    }
  }

  Interaction& interaction_;
  const bool hasInstances_;
  std::set<const EquivalenceClass*> known_;
  Classes next_;
};

}  // namespace

ExhaustiveSimilarEntitySearcher::Tags ExhaustiveSimilarEntitySearcher::GetEquivalenceClassEntityTags(int entity) const {
  Interaction& interaction = *owner_.GetInteraction();
  const Reference* const reference = BaseOf(interaction).FindInReferenceMap(entity, nullptr);
  EquivalenceClass* const own = reference ? reference->GetEquivalenceClass(0) : nullptr;
  // The head of a relaxed class gets nothing, but another member of that class goes on to the
  // walk.
  if (!own || (reference == own->GetHeadReference() && owner_.IsEquivalenceClassRelaxed(own))) return {};
  const FoundDataManager& foundData = BaseOf(interaction).GetFoundDataManager();
  Tags entities;
  // Starting with the entity itself keeps it out of the result, and a tag that several classes
  // share is kept where it first turns up.
  std::set<int> known = {entity};
  for (const EquivalenceClass* const shared : ClassesOfShape(interaction, own).visited) {
    // An entity that has left a class takes none of its members, while the other visited classes
    // still count. Relaxation is asked only where the membership exists.
    const bool hasLeft = EquivalenceClassMemberAnalyser::IsExistingMembership(shared, reference, false) &&
                         foundData.IsMembershipRelaxed(reference, shared);
    if (hasLeft) continue;
    for (const int member : GetClassMemberEntityTags(*shared)) {
      if (known.insert(member).second) entities.push_back(member);
    }
  }
  return entities;
}

// Also the heads of nested classes.
ExhaustiveSimilarEntitySearcher::Tags ExhaustiveSimilarEntitySearcher::GetClassMemberEntityTags(
    const EquivalenceClass& shared) const {
  const FoundDataManager& foundData = BaseOf(owner_.GetInteraction())->GetFoundDataManager();
  Tags entities;
  // The class itself is no member of itself, so only nested holders need the membership test. A
  // head is also dropped when its own class is relaxed.
  const auto addHead = [&](const EquivalenceClass& holder) {
    const Reference* const head = holder.GetHeadReference();
    if (!head || owner_.IsEquivalenceClassRelaxed(const_cast<EquivalenceClass*>(&holder))) return;
    if (&holder == &shared || !foundData.IsMembershipRelaxed(&holder, &shared))
      entities.push_back(head->GetEntityTag());
  };
  addHead(shared);
  for (const Object* const member : shared.GetAllMembers()) {
    if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
      addHead(*nested);
    } else if (const auto* const reference = ObjectCast<Reference>(member)) {
      if (!foundData.IsMembershipRelaxed(reference, &shared)) entities.push_back(reference->GetEntityTag());
    }
  }
  // Can hold a tag more than once, for instance when a head is also listed as a member; the caller
  // above filters that.
  return entities;
}

// Members of what is symmetric in itself, when those are of one shape.
void ExhaustiveSimilarEntitySearcher::AddSelfSymmetricEntities(int entity, Tags& entities) const {
  RelationshipFinder::Relationships found;
  BaseOf(owner_.GetInteraction())
      ->GetRelationshipFinder()
      .FindGeometricRelationships({entity, nullptr}, owner_.IsInitialSeedEntity(entity), found);
  for (const FoundRelationship* const relationship : found) {
    if (relationship->GetType() != QOR::GeometricFindRelationshipTypeSymmetric || !relationship->IsSelfSymmetry() ||
        relationship->IsRedundant()) {
      continue;
    }
    // The first member decides for the whole relationship, and front() needs at least one. A first
    // member that is no relationship gives null, and the symmetry is then skipped.
    const FoundRelationship* const first = relationship->GetMembers().front().GetMemberRelationship();
    const bool isShape = first && (first->GetType() == QOR::GeometricFindRelationshipTypeIdentical ||
                                   first->GetType() == QOR::GeometricFindRelationshipTypeSameShape);
    if (!isShape) continue;
    for (const RefDefPair& pair : relationship->GetMemberRefDefPairs()) {
      // Repeats are not checked, neither among the pairs nor against what the list already holds.
      if (pair.entity != entity) entities.push_back(pair.entity);
    }
  }
}

}  // namespace VOVERAD019

#include "relations/finder/FrameworkObjects.h"

#include <algorithm>

#include "configure/behaviour/ConfigureRuleCluster.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/base/RefDefPairHash.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

FoundRelationshipWorkRecord::FoundRelationshipWorkRecord(FoundRelationship& relationship) : origin(relationship) {
  AddRelationship(relationship);
}

void FoundRelationshipWorkRecord::AddRelationship(FoundRelationship& relationship) {
  relationships.push_back(&relationship);
  if (pendingMembers.empty()) pendingMembers.reserve(relationship.GetMembers().size());
  for (const FoundRelationshipMember& member : relationship.GetMembers()) {
    // They mostly come in order.
    const std::size_t known = seenMembers.size();
    seenMembers.insert(seenMembers.end(), member);
    if (seenMembers.size() > known) pendingMembers.push_back(member);
  }
}

void FoundRelationshipWorkRecord::AddMemberObject(Object* object) {
  if (knownMemberObjects.insert(object->GetTag())) memberObjects.push_back(object);
}

std::vector<RefDefPair> FoundRelationshipWorkRecord::CollectUncovered(const std::vector<RefDefPair>& pairs) const {
  std::vector<RefDefPair> uncovered;
  if (pairs.empty()) return uncovered;
  const PairLookUp covered(coveredPairs.begin(), coveredPairs.end());
  std::ranges::copy_if(pairs, std::back_inserter(uncovered),
                       [&covered](const RefDefPair& pair) { return !covered.contains(pair); });
  return uncovered;
}

void FoundRelationshipWorkRecord::DestroyCreatedMemberObjects() {
  for (Object* const object : createdMemberObjects) {
    if (ObjectCast<ReferenceBase>(object)) object->Destroy();
  }
  createdMemberObjects.clear();
}

FrameworkObjects::FrameworkObjects(RelationshipFinder& finder)
    : finder_(finder), interaction_(finder.GetGeometricFinder()->GetInteraction()) {}

bool FrameworkObjects::Fail(QOR::ResultType code) {
  result_ = code;
  return false;
}

bool FrameworkObjects::CreateOrGet(FoundRelationship& relationship) {
  return FoundRelationship::IsECRelationshipType(relationship.GetType()) ? CreateOrGetEquivalenceClass(relationship)
                                                                         : CreateOrGetRelationObjects(relationship);
}

QOR::ResultType FrameworkObjects::CreateOrGetAllFrameworkObjects(const std::vector<FoundRelationship*>& relationships) {
  for (FoundRelationship* const relationship : relationships) {
    if (relationship->IsFrameworkVisited()) continue;
    const bool isDone = !relationship->GetFrameworkObjects().empty() || CreateOrGet(*relationship);
    relationship->SetFrameworkVisited(true);
    if (!isDone) return result_;
  }
  for (FoundRelationship* const relationship : relationships) {
    if (relationship->GetFrameworkObjects().empty()) relationship->SetFrameworkVisited(false);
  }
  return QOR::ResultTypeSuccess;
}

void FrameworkObjects::RecordCreated(const std::vector<Object*>& objects) {
  for (Object* const object : objects) {
    BaseOf(interaction_)->GetNonPersistentObjectManager().AddCreatedObject(object);
  }
}

Reference* FrameworkObjects::GetOrCreateMemberReference(const FoundRelationshipMember& member,
                                                        std::vector<Object*>* created) {
  FoundRelationship* const nested = member.GetMemberRelationship();
  if (!nested) {
    Fail(QOR::ResultTypeFailed);
    return nullptr;
  }
  if (!CreateOrGet(*nested)) return nullptr;
  const std::vector<Object*>& objects = nested->GetFrameworkObjects();
  if (!FoundRelationship::IsECRelationshipType(nested->GetType())) {
    for (Object* const object : objects) {
      if (const auto* const plane = dynamic_cast<CoplaxisPlane*>(object)) return plane->GetPlaneReference();
    }
    return nullptr;
  }
  if (objects.size() != 1) {
    if (!objects.empty()) Fail(QOR::ResultTypeNotAllowed);
    return nullptr;
  }
  auto* const shared = static_cast<EquivalenceClass*>(objects.front());
  const bool hadHead = shared->GetHeadReference();
  Reference* const head = shared->GetOrMakeHeadReference();
  if (!head) {
    Fail(QOR::ResultTypeFailed);
    return nullptr;
  }
  if (created && !hadHead) created->push_back(head);
  if (!member.GetMemberInstance()) return head;
  bool existed = false;
  Reference* const seen =
      Reference::Create(interaction_, head->GetEntityTag(), member.GetMemberInstance(), nullptr, &existed);
  if (created && seen && !existed) created->push_back(seen);
  return seen;
}

bool FrameworkObjects::GetMemberRefDefPairs(const Members& members, Pairs& pairs) {
  result_ = QOR::ResultTypeSuccess;
  for (const FoundRelationshipMember& member : members) {
    const Reference* const reference = GetOrCreateMemberReference(member);
    if (reference && std::ranges::find(pairs, reference->GetRefDefPair()) == pairs.end()) {
      pairs.push_back(reference->GetRefDefPair());
    }
  }
  return result_ == QOR::ResultTypeSuccess;
}

// The finder's door to it.
QOR::ResultType RelationshipFinder::CreateOrGetAllFrameworkObjects(const Relationships& relationships) {
  const QOR::ResultType result = FrameworkObjects(*this).CreateOrGetAllFrameworkObjects(relationships);
  return result == QOR::ResultTypeSuccess ? geometricFinder_->GetResult() : result;
}

std::optional<RelationshipFinder::FrameworkObjectsMade> RelationshipFinder::CreateOrGetFrameworkObjects(
    FoundRelationship& relationship) {
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  const auto before = objects.GetCreatedObjects();
  if (CreateOrGetAllFrameworkObjects({&relationship}) != QOR::ResultTypeSuccess) return std::nullopt;
  FrameworkObjectsMade made{relationship.GetFrameworkObjects(), {}};
  std::ranges::copy_if(made.all, std::back_inserter(made.created), [&](Object* object) {
    return std::ranges::count(before, static_cast<TaggedEntity*>(object)) == 0;
  });
  return made;
}

}  // namespace VOVERAD019

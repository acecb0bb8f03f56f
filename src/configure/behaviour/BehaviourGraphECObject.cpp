/*
 * Spreads a search through the members of an equivalence class. The first member followed offers
 * all the others; later ones offer only members that are identical to them, and each identical
 * class is used once. The marks for this hold for one search, so ResetSearch has to run between
 * searches.
 */
#include "configure/behaviour/BehaviourGraphECObject.h"

#include <algorithm>

#include "configure/behaviour/BehaviourGraph.h"
#include "host/EnumNames.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"

namespace VOVERAD019 {

BehaviourGraphECObject::BehaviourGraphECObject(BehaviourGraph& graph, const EquivalenceClass& equivalenceClass,
                                               const Nodes& members)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::ECObject, CompletedBy::All),
      equivalenceClass_(equivalenceClass),
      members_(members) {
  Register(members_);
}

std::string BehaviourGraphECObject::GetDebugString() const {
  return "EC\n" + GetObjectText(equivalenceClass_, QOR::EnumToName(equivalenceClass_.GetClassType()));
}

void BehaviourGraphECObject::ResetSearch() {
  BehaviourGraphConnectingObject::ResetSearch();
  areAllOffered_ = false;
  offeredIdentical_.clear();
}

// A head that is a member already is left alone, so that it is neither listed nor registered
// twice.
void BehaviourGraphECObject::AddHeadReference(BehaviourNode& head) {
  if (std::ranges::count(members_, &head)) return;
  members_.push_back(&head);
  Register({&head});
}

// The member that is followed first is the nearest: from the others only what is equally deep can be nearer still, and
// of those that are identical to each other the first one has offered all.
std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphECObject::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const NodeSet identical = FindIdenticalNodes(from);
  // Take members A, B and C, where B and C are identical. A offers B and C at 1, then B offers C
  // at 0, and C offers nothing because their class has been used.
  if (areAllOffered_ && identical.empty()) return steps;
  for (BehaviourNode* const member : members_) {
    const bool isIdentical = identical.contains(member);
    if (member != &from && (isIdentical || !areAllOffered_)) steps.push_back({member, isIdentical ? 0 : 1});
  }
  areAllOffered_ = true;
  return steps;
}

namespace {

using Classes = std::vector<const EquivalenceClass*>;

const EquivalenceClass* FindIdenticalClass(const auto& users) {
  for (const Object* const user : users) {
    const auto* const members = dynamic_cast<const EquivalenceClass*>(user);
    if (members && members->IsIdenticalClass()) return members;
  }
  return nullptr;
}

// Seen in an instance, an entity is identical to what a class holds that its own is a member of there.
Classes GetIdenticalClasses(const Reference& reference) {
  // Outside an instance only the first identical class among the users counts.
  if (!reference.GetInstance()) {
    const EquivalenceClass* const members = FindIdenticalClass(reference.GetUsingObjects());
    return members ? Classes{members} : Classes();
  }
  Classes classes;
  for (const Object* const user : reference.GetUsingObjects()) {
    const auto* const own = dynamic_cast<const EquivalenceClass*>(user);
    if (!own || !own->IsIdenticalClass()) continue;
    // The way goes from the class to its placed references, and from each of those to an identical
    // class that uses it. Several can turn up, so all are kept.
    for (const Object* const userOfClass : own->GetUsingObjects()) {
      const auto* const placed = dynamic_cast<const EquivalenceClassReference*>(userOfClass);
      if (const EquivalenceClass* const members = placed ? FindIdenticalClass(placed->GetUsingObjects()) : nullptr) {
        classes.push_back(members);
      }
    }
  }
  return classes;
}

}  // namespace

BehaviourGraphECObject::NodeSet BehaviourGraphECObject::FindIdenticalNodes(const BehaviourNode& node) {
  NodeSet identical;
  const Reference* const reference = graph_.GetInteraction().FindInReferenceMap(node.GetRefDefPair(), false);
  // Without a reference nothing is known to be identical, so the other members can only be offered
  // a step deeper.
  if (!reference) return identical;
  for (const EquivalenceClass* const members : GetIdenticalClasses(*reference)) {
    // The class is marked even when no node comes of it, and a second member then gets nothing
    // from it in this search.
    if (!offeredIdentical_.insert(members).second) continue;
    for (const RefDefPair& pair : members->GetAllReferences(true)) {
      // This looks up without creating, so identical entities that have no node in the graph are
      // passed over.
      const BehaviourNode* const other = graph_.FindBehaviourNode(pair);
      if (other && other != &node) identical.insert(other);
    }
  }
  return identical;
}

}  // namespace VOVERAD019

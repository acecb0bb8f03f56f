// What belongs together: equivalence classes and mirrors.

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphECObject.h"
#include "configure/behaviour/BehaviourGraphMirror.h"
#include "features/patterns/Mirror.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"

namespace VOVERAD019 {

// A class within another one counts with that one, which learns of its head.
void BehaviourGraph::AddEquivalenceClass(EquivalenceClass& equivalenceClass, bool addHeadReference) {
  // The head is handled below even for a class that has parents. Those parents must have been
  // added before, or there is no object that could learn of the head.
  if (EquivalenceClassMemberAnalyser::GetParents(&equivalenceClass).empty()) AddClass(equivalenceClass);
  const Reference* const head = addHeadReference ? equivalenceClass.GetHeadReference() : nullptr;
  if (!head) return;
  BehaviourNode& node = FindOrCreateBehaviourNode(head->GetRefDefPair());
  for (const Object* const top : EquivalenceClassMemberAnalyser::GetTopLevelParents(&equivalenceClass)) {
    BehaviourGraphConnectingObject* const known = FindObject(top->GetTag(), BehaviourGraphObjectType::ECObject);
    // The object can be missing, for instance when the top class had fewer than two nodes; the
    // head's node then stays without this link.
    if (known) static_cast<BehaviourGraphECObject*>(known)->AddHeadReference(node);
  }
}

void BehaviourGraph::AddClass(EquivalenceClass& equivalenceClass) {
  // A class that the automatic relaxing includes must not hold its members together as a whole, so
  // only the groups within it are added.
  if (manager_.Relations().AutoRelaxIncludesEC(&equivalenceClass)) {
    AddSubEquivalenceClasses(equivalenceClass);
  } else {
    AddMembers(equivalenceClass, equivalenceClass.GetAllReferences(true));
  }
}

void BehaviourGraph::AddMembers(EquivalenceClass& equivalenceClass, const Pairs& members) {
  NodeSet taken;
  const Nodes nodes = TakeNewNodes(members, taken);
  // One node has nothing to be linked to. Members that repeat count once, so a class with the same
  // pair twice gets no object, though its node stays in the graph.
  if (nodes.size() < 2) return;
  // The groups of a class that was let go come here with the tag of that class. They are all kept,
  // but FindObject gives the first.
  Add(std::make_unique<BehaviourGraphECObject>(*this, equivalenceClass, nodes), equivalenceClass.GetTag());
}

// A class that is let go falls into the classes that the find has made of its members.
void BehaviourGraph::AddSubEquivalenceClasses(EquivalenceClass& equivalenceClass) {
  const NonPersistentObjectManager& found = GetInteraction().GetNonPersistentObjectManager();
  std::map<EquivalenceClass*, std::vector<Object*>, TaggedEntityPtrLessThan> groups;
  for (Object* const member : equivalenceClass.GetAllMembers()) {
    // Members for which the find has no class gather under the null key.
    groups[found.FindFoundEquivalenceClassOfType(member, &equivalenceClass)].push_back(member);
  }
  // The class is split only when there are several groups. If all members share one found class,
  // or none has one, nothing is added. With members A and B in one found class and C in none, A
  // and B get an object and C gets no link.
  if (groups.size() == 1) return;
  for (const auto& [foundClass, members] : groups) {
    Pairs pairs;
    // A reference counts only in a group with a found class. An inner class counts only in the
    // group without one, where it goes through AddClass and may be split in its turn.
    for (Object* const member : members) {
      if (const auto* const reference = dynamic_cast<const Reference*>(member)) {
        pairs.push_back(reference->GetRefDefPair());
      } else if (auto* const inner = dynamic_cast<EquivalenceClass*>(member); inner && !foundClass) {
        AddClass(*inner);
      }
    }
    if (foundClass) AddMembers(equivalenceClass, pairs);
  }
}

// Mirrors.

BehaviourGraph::Nodes BehaviourGraph::GetNodes(const References& references) {
  // Nothing is dropped here, unlike in TakeNewNodes: the nodes keep the number and order of the
  // references, so the two sides of a symmetry stay matched.
  Nodes nodes;
  for (const Reference* const reference : references) {
    nodes.push_back(&FindOrCreateBehaviourNode(reference->GetRefDefPair()));
  }
  return nodes;
}

void BehaviourGraph::AddSymmetry(const Mirror& mirror, const References& left, const References& right) {
  // The mirror must have a plane reference, which is used here without a check.
  // AddMirrorGroupSymmetries looks first; callers of AddMirrorSymmetries have to see to it.
  BehaviourNode& plane = FindOrCreateBehaviourNode(mirror.GetMirrorPlaneReference()->GetRefDefPair());
  // All symmetries of a mirror gather in the one object with its tag, which the first of them
  // creates.
  auto* object = static_cast<BehaviourGraphMirror*>(FindObject(mirror.GetTag(), BehaviourGraphObjectType::Mirror));
  if (!object) object = &Add(std::make_unique<BehaviourGraphMirror>(*this, mirror, plane), mirror.GetTag());
  object->AddSymmetry(GetNodes(left), GetNodes(right));
}

void BehaviourGraph::AddMirrorSymmetries(const std::vector<SymmetricPair>& pairs) {
  for (const auto& [mirror, sides] : pairs) AddSymmetry(*mirror, {sides.first}, {sides.second});
}

void BehaviourGraph::AddMirrorGroupSymmetries(const std::vector<SymmetricGroups>& symmetries,
                                              const std::vector<Mirror*>& rigidMirrors,
                                              const std::vector<References>& rigidGroups) {
  for (const auto& [mirror, sides] : symmetries) {
    // This leaves the whole method. If the second of three symmetries does not match, the first
    // stays in the graph, but the third, the rigid mirrors and the rigid groups are not added.
    if (!mirror || !mirror->GetMirrorPlaneReference() || sides.first.size() != sides.second.size()) return;
    AddSymmetry(*mirror, sides.first, sides.second);
  }
  for (const Mirror* const mirror : rigidMirrors) {
    // The symmetries must come first: a mirror that has an object from them, or from an earlier
    // call, is not added as rigid too.
    if (FindObject(mirror->GetTag(), BehaviourGraphObjectType::Mirror)) continue;
    References members;
    mirror->GetAllLeafReferences(members, true);
    Add(std::make_unique<BehaviourGraphMirror>(*this, mirror, GetNodes(members)), mirror->GetTag());
  }
  for (const References& group : rigidGroups) {
    // These groups belong to no mirror, so they have no tag and are reached only through the list
    // of objects.
    if (!group.empty()) Add(std::make_unique<BehaviourGraphMirror>(*this, nullptr, GetNodes(group)));
  }
}

}  // namespace VOVERAD019

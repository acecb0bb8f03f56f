/*
 * Decides whether the relations and equivalence classes touched by an edit still hold after it.
 * The methods that add collect tags: from a moved entity to its references, and from these through
 * classes and loops to all that uses them. Check then measures what was collected, lets go what
 * may give way, and refuses for the rest, which it keeps in broken_. WasBrokenBefore measures the
 * broken ones once more and, if all fail again, enters them in known_, so that a further Check
 * passes over them. The set behind known_ belongs to the caller and must outlive the object.
 */
#include "update/intent/HeldIntent.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "solver/Solver.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/BehaviourVersion.h"
#include "solver/geometry/EntityMiddle.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"
#include "update/intent/Refusals.h"
#include "update/solved/SolvedChanges.h"

namespace VOVERAD019 {
namespace {

template <class Kind>
Kind* Find(const Interaction& interaction, int tag) {
  // Null also where the tag belongs to another kind of object. Callers rely on this to tell
  // relations from classes.
  return dynamic_cast<Kind*>(BaseOf(interaction).GetTagManager()->FindTaggedEntityFromTag(tag));
}

// Whether a member of a class, or of a class in it, has not been let go on the way up.
bool IsMember(const FoundDataManager& found, const Object* member, const EquivalenceClass& shared) {
  if (member == &shared) return true;
  // Asked at each level on the way up, so a nested class that has been let go takes its members
  // out with it.
  if (found.IsMembershipRelaxed(member, &shared)) return false;
  const auto* const reference = dynamic_cast<const ReferenceBase*>(member);
  const auto* const nested = dynamic_cast<const EquivalenceClass*>(member);
  std::vector<EquivalenceClass*> parents;
  if (reference) parents = reference->GetEquivalenceClasses();
  if (nested) {
    for (const auto& [parent, instance] : nested->GetParents()) parents.push_back(parent);
  }
  // The climb ends because classes do not contain each other in a circle. A member without parents
  // leads nowhere and is none.
  return std::ranges::any_of(parents, [&](const Object* parent) { return IsMember(found, parent, shared); });
}

// The first one, also in the classes below. Classes hold no one above them.
template <class Test>
Object* FindMember(const EquivalenceClass& shared, const Test& test) {
  // Direct members are tried before any nested class is entered, so a nested one is found only if
  // no direct one passes.
  const auto found = std::ranges::find_if(shared.GetMembers(), test);
  if (found != shared.GetMembers().end()) return *found;
  for (const Object* const member : shared.GetMembers()) {
    const auto* const nested = dynamic_cast<const EquivalenceClass*>(member);
    if (Object* const below = nested ? FindMember(*nested, test) : nullptr) return below;
  }
  return nullptr;
}

// What the host has changed in the place of a body shows in the references only when the edit has ended.
bool IsChangedElsewhere(const ReferenceBase* reference) {
  // The alternate body is asked for only if the host has registered a callback for it.
  return QOR::StaticData::GetGetAlternateBodyCallback() &&
         GetAlternateBody(QORBody::QORBodyOfEntity(reference->GetEntityTag())).IsNotNull();
}

// What was only found, and may give way, does so here where the solver could not keep it after all.
bool LetsGo(bool mayGiveWay, FoundData* found) {
  // Not a mere question: it changes the state of the found data, where zero means success. Callers
  // must ask it last, once it is clear that the object does not hold.
  return mayGiveWay && found && !found->SetState(QOR::FoundDataStateRelax);
}

bool HasLostEnd(const Relation& relation) {
  return relation.GetIsDangling() || !relation.IsReferenceCombinationValid();
}

}  // namespace

HeldIntent::HeldIntent(Interaction& interaction, const OperationsManager& operations, std::set<int>& known)
    : interaction_(interaction), known_(known) {
  // Noted before the edit changes anything, so that Check does not blame it for ends that were
  // lost already.
  for (const Relation* const relation : operations.GetRelationsMeant()) {
    if (HasLostEnd(*relation)) dangling_.insert(relation->GetTag());
  }
}

bool HeldIntent::IsEmpty() const {
  return BaseOf(interaction_).GetRelations().empty() && BaseOf(interaction_).GetEquivalenceClasses().empty();
}

// What changes.

void HeldIntent::AddMoved(const SolvedChanges& changes) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  std::vector<int> bodies;
  for (const auto& [body, move] : changes.wholeBodies) bodies.push_back(body.tag());
  AddBodies(bodies);
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      // Edges and corners of wires also bring in their neighbourhood. Other entities in these
      // changes are passed over here.
      if (kernel.EntityIsEdge(entity)) AddEdgeOfWire(entity);
      if (!kernel.EntityIsVertex(entity)) continue;
      for (const int edge : kernel.VertexGetOrientedEdges(entity)) AddEdgeOfWire(edge);
    }
  }
  for (const auto* const geometries : {&changes.freeGeometries, &changes.bodyGeometries}) {
    for (const auto& [entity, change] : *geometries) AddEntity(entity);
  }
}

void HeldIntent::AddChanged(const std::vector<Reference*>& references) {
  for (const Reference* const reference : references) AddUsersOf(*reference);
}

void HeldIntent::AddEdgeOfWire(int edge) {
  if (IsEmpty()) return;
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  // A neighbour may have changed through a shared corner without being named in the changes, so it
  // is added with its ends as well.
  KernelTags edges = kernel.EdgeGetAdjacentEdges(edge);
  edges.push_back(edge);
  std::set<int> entities(edges.begin(), edges.end());
  for (const int each : edges) {
    const KernelTags ends = kernel.EdgeGetVertices(each);
    entities.insert(ends.begin(), ends.end());
  }
  for (const int entity : entities) AddEntity(entity);
}

void HeldIntent::AddEntity(int entity) {
  // One entity can have several references, for instance one per instance that it is seen in.
  for (const Reference* const reference : BaseOf(interaction_).FindAllInReferenceMap(entity)) AddUsersOf(*reference);
}

void HeldIntent::AddInstances(const std::set<Instance*>& instances) {
  if (instances.empty() || IsEmpty()) return;
  const auto isMoved = [&](const ReferenceBase* reference) { return instances.contains(reference->GetInstance()); };
  for (const Reference* const reference : BaseOf(interaction_).GetAllReferences()) {
    if (isMoved(reference)) AddUsersOf(*reference);
  }
  // Classes may be seen in an instance, too.
  for (const Relation* const relation : BaseOf(interaction_).GetRelations()) {
    // Entered directly, because such an end need not be among the references that were gone
    // through above.
    if (std::ranges::any_of(relation->GetReferences(), isMoved)) relations_.insert(relation->GetTag());
  }
}

void HeldIntent::AddBodies(const std::vector<int>& bodies) {
  if (bodies.empty() || IsEmpty()) return;
  for (const Reference* const reference : BaseOf(interaction_).GetAllReferences()) {
    if (std::ranges::find(bodies, QORBody::BodyTagOfEntity(reference->GetEntityTag())) != bodies.end()) {
      AddUsersOf(*reference);
    }
  }
}

void HeldIntent::AddUsersOf(const ReferenceBase& reference) {
  for (Object* const user : reference.GetUsingObjects()) {
    if (const auto* const relation = dynamic_cast<const Relation*>(user)) {
      relations_.insert(relation->GetTag());
    } else if (auto* const shared = dynamic_cast<EquivalenceClass*>(user)) {
      AddClass(*shared, reference);
    } else if (const auto* const loop = dynamic_cast<const Loop*>(user)) {
      // What is related to a loop hangs on its references, so all of them are followed.
      for (const LoopReference* const named : loop->GetLoopReferences()) AddUsersOf(*named);
    }
  }
}

// With those above, and with what is related to their heads.
void HeldIntent::AddClass(EquivalenceClass& shared, const ReferenceBase& moved) {
  for (EquivalenceClass* const each : shared.GetAllUsingClasses()) {
    // Keeps for each class the references that have moved, which IsKept compares later.
    const auto [known, isNew] = classes_.try_emplace(each->GetTag());
    known->second.insert(moved.GetTag());
    // The moved reference is noted before this test, so a second member of a known class is not
    // lost. Leaving here also ends the recursion, which may come back to the same class by way of
    // its head.
    if (!isNew) continue;
    if (each->GetHeadReference()) AddUsersOf(*each->GetHeadReference());
    for (const Object* const user : each->GetUsingObjects()) {
      if (const auto* const named = dynamic_cast<const ReferenceBase*>(user)) AddUsersOf(*named);
    }
  }
}

// For a relation whose ends have become one. Check does not count its lost end, and IsKept lets it
// pass where it can no longer be measured.
void HeldIntent::AddMerged(const Relation& relation) { merged_.insert(relation.GetTag()); }

// What holds.

// Edges and points that the host detaches come off all that the configure does not take along.
void HeldIntent::LetComeOff(const Solver& solver) {
  // What the solver has not taken in is not to be held either, so it drops out before anything is
  // measured.
  std::erase_if(relations_, [&](int tag) { return !solver.GetSolverRelation(Find<Relation>(interaction_, tag)); });
  std::erase_if(classes_, [&](const auto& entry) {
    return !solver.FindSolverEquivalenceClass(Find<EquivalenceClass>(interaction_, entry.first));
  });
}

StepOutcome HeldIntent::Check(const OperationsManager& operations, Solver& solver) {
  const KnownMiddles middles;
  const bool isDetaching = operations.GetFirstOperation() &&
                           BaseOf(interaction_).GetOperationDetachMode() == QOR::OperationDetachModeOn &&
                           solver.GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2;
  if (isDetaching) LetComeOff(solver);
  std::set<int> broughtAbout;
  // What held badly before is not asked again, unless this edit brings it about. The set is read
  // at the time of the call, so classes entered further down count too.
  const auto isAsked = [&](int tag) { return broughtAbout.contains(tag) || !known_.contains(tag); };
  for (const Relation* const relation : operations.GetRelationsMeant()) {
    broughtAbout.insert(relation->GetTag());
    // What it is to hold between must still be there.
    const bool losesEnd =
        relations_.contains(relation->GetTag()) && !dangling_.contains(relation->GetTag()) && HasLostEnd(*relation);
    if (losesEnd && !merged_.contains(relation->GetTag())) broken_.insert(relation->GetTag());
  }
  // What the edit means to bring about is measured even if none of its ends has moved.
  relations_.insert(broughtAbout.begin(), broughtAbout.end());
  const OverdefiningRelationsAndECs& relaxed =
      BaseOf(interaction_).GetUpdateManager()->GetOverdefiningRelationsAndECs();
  for (const int tag : relations_) {
    auto* const relation = Find<Relation>(interaction_, tag);
    // Measured at the value that the edit solves for, which need not be the one stored in the
    // relation. The order matters: LetsGo relaxes, so it may be reached only by a relation that is
    // not kept.
    if (relation && isAsked(tag) && !IsKept(*relation, operations.GetSolvedValue(*relation, solver)) &&
        !LetsGo(relaxed.IsRelationBeingAutoRelaxed(relation), relation->GetFoundData())) {
      broken_.insert(tag);
    }
  }
  for (const auto& [tag, moved] : classes_) {
    auto* const shared = Find<EquivalenceClass>(interaction_, tag);
    if (!shared) continue;
    // Must come before isAsked, or a class that is being added could be passed over as known.
    if (operations.IsRelationOrEquivalenceClassBeingAdded(shared)) broughtAbout.insert(tag);
    if (isAsked(tag) && !IsKept(*shared, moved) &&
        !LetsGo(relaxed.IsECBeingAutoRelaxed(shared), shared->GetFoundData())) {
      broken_.insert(tag);
    }
  }
  // What the edit itself is to bring about cannot be excused by an earlier state.
  canForgive_ = std::ranges::none_of(broken_, [&](int tag) { return broughtAbout.contains(tag); });
  return broken_.empty() ? StepOutcome() : RefuseForBroken();
}

StepOutcome HeldIntent::RefuseForBroken() const {
  std::vector<const Object*> broken;
  for (const int tag : broken_) broken.push_back(Find<Object>(interaction_, tag));
  return RefusedFor(broken, "it would no longer hold");
}

bool HeldIntent::WasBrokenBefore() {
  // To be asked only after Check, which sets both, and once the model is back in its earlier
  // state; otherwise the same state would just be measured again.
  if (broken_.empty() || !canForgive_) return false;
  for (const int tag : broken_) {
    auto* const relation = Find<Relation>(interaction_, tag);
    auto* const shared = Find<EquivalenceClass>(interaction_, tag);
    // Here the relation's own value counts, not the solved one. A single one that holds now, or
    // whose object is gone, makes the edit answerable for all.
    if (relation ? IsKept(*relation, relation->GetValue()) : !shared || IsKept(*shared, classes_[tag])) return false;
  }
  known_.insert(broken_.begin(), broken_.end());
  return true;
}

bool HeldIntent::IsKept(Relation& relation, double value) const {
  const std::size_t needed = TraitsOf(relation.GetRelationType()).references;
  // Without its full number of references there is nothing to measure, so the relation passes.
  if (relation.GetIsDangling() || relation.GetReferences().size() < needed) return true;
  if (BaseOf(interaction_).GetFoundDataManager().IsRelaxed(&relation)) return true;
  // The references still show the old body then, and measuring would judge the wrong shape.
  if (std::ranges::any_of(relation.GetReferences(), IsChangedElsewhere)) return true;
  bool isSatisfied = false;
  // The return value tells whether it could be measured, and the argument tells the result.
  if (relation.IsSatisfiedAt(value, isSatisfied)) return isSatisfied;
  // Ends may be one face now. Else one has got a surface on which the relation makes no sense.
  return merged_.contains(relation.GetTag()) || relation.IsReferenceCombinationValid();
}

// Each member that has moved with one that has not, if there is one. Where none has, the head stands for them.
bool HeldIntent::IsKept(EquivalenceClass& shared, const std::set<int>& moved) const {
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  if (found.IsRelaxed(&shared)) return true;
  Reference* const head = shared.GetHeadReference();
  std::vector<Object*> compared;
  const auto counts = [&](const Object* member) { return IsMember(found, member, shared); };
  for (const int tag : moved) {
    auto* const member = Find<Reference>(interaction_, tag);
    // One such member lets the whole class pass, as its place is not known yet.
    if (member && IsChangedElsewhere(member)) return true;
    // The head is left out at first. Members that dangle or have been let go do not count.
    if (member && member != head && !member->GetIsDangling() && counts(member)) {
      compared.push_back(member);
    }
  }
  if (compared.empty() && head && moved.contains(head->GetTag())) compared.push_back(head);  // it has gone alone
  if (compared.empty()) return true;
  // With the head 1 and the members 2 to 4 all direct and in this order, moved 2 and 3 are
  // compared with 1. If 1 and 2 have moved, only 2 is compared, with 3. If 1 has moved alone, it
  // is compared with 2.
  Object* const resting = FindMember(shared, [&](const Object* member) {
    if (member->GetType() != QOR::ObjectTypeReference) return false;  // a cast is dear where classes hold thousands
    const auto* const reference = dynamic_cast<const Reference*>(member);
    return reference && !moved.contains(reference->GetTag()) && !reference->GetIsDangling() && counts(reference);
  });
  // The resting member goes first. If all have moved there is none, and the moved ones are
  // compared with each other.
  if (resting) compared.insert(compared.begin(), resting);
  // A single one has nothing to differ from.
  if (compared.size() < 2) return true;
  const QOR::Version version = BaseOf(interaction_).GetInterfaceVersion();
  TemporarySolver solver(&interaction_, GetQS3XVersion(version, QOR::InterfaceManager::GetCurrentVersion()));
  // Where the solver cannot tell, the class counts as kept.
  return solver.AreMembersAlike(shared, compared).value_or(true);
}

}  // namespace VOVERAD019

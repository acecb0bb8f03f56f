/*
 * Spreads a find over equivalence classes: from a reference to the classes that contain it, down
 * to their members and up to the classes above. The downward step gathers what holds a class, as
 * fixed or as fixed in its axis, and the upward step goes on only where that hold does not stop
 * it. These steps call each other recursively, so sets shared on the manager (classes met, classes
 * fixed, classes whose parents are being followed) cut off repeated work and carry results from
 * one visit to another. References met on the way are queued for the next wave and marked as
 * reached.
 */
#include <algorithm>
#include <iterator>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"

namespace VOVERAD019 {

void ConfigureManager::AddEquivalenceClassData(const Walk& walk, const RefDefPair& pair) {
  if (!isPropagating_) return;
  Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  // An entity without a reference in the map gets an empty list here, so the check below also
  // keeps a null reference from being passed on.
  const std::vector<EquivalenceClass*> classes =
      reference ? reference->GetEquivalenceClasses() : std::vector<EquivalenceClass*>();
  if (classes.empty()) return;
  if (BaseOf(interaction_)->GetFoundDataManager().IsEquivalenceClassMemberRelaxed(reference)) return;

  const bool isFoundByClasses = GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  for (EquivalenceClass* const equivalenceClass : classes) {
    // In a class-based find, a class that is not among the found objects is not propagated. Its
    // references are queued directly, and only from its head: for a class with head A and members
    // B and C, the pair of A queues the list, while those of B and C add nothing.
    if (!isFoundByClasses || BaseOf(interaction_)->GetNonPersistentObjectManager().IsFound(equivalenceClass))
      PropagateEquivalenceClass(walk, equivalenceClass);
    else if (equivalenceClass->GetHeadReference() == reference)
      std::ranges::copy(equivalenceClass->GetAllReferences(), std::back_inserter(walk.next));
  }
}

bool ConfigureManager::PropagateEquivalenceClass(const Walk& walk, EquivalenceClass* equivalenceClass,
                                                 const EquivalenceClass* recordedWith) {
  const ClassVisit visit = VisitEquivalenceClass(equivalenceClass, recordedWith);
  // This answers true without recording anything, so a true result does not by itself mean that
  // found data was added.
  if (visit == ClassVisit::NotInSolver) return true;

  bool isAdded = false;
  std::vector<Reference*> references;
  // Starts from what earlier visits stored, because a class that is Done skips the member walk and
  // would otherwise look free to the classes above it.
  ClassHold hold = {fixedEquivalenceClasses_.contains(equivalenceClass),
                    fixedAxisEquivalenceClasses_.contains(equivalenceClass)};
  if (visit != ClassVisit::Done) {
    // With recordedWith set, the short circuit skips AddFoundData, since the class above already
    // brings this one along. The members are walked all the same, so their hold still counts.
    isAdded = !recordedWith && AddFoundData({.type = ConfigureFoundDataType::EquivalenceClass,
                                             .foundLevel = walk.level,
                                             .object = equivalenceClass,
                                             .isHeadReferenceOnly = visit == ClassVisit::ForHead});
    NonPersistentObjectManager& found = BaseOf(interaction_)->GetNonPersistentObjectManager();
    if (found.IsFound(equivalenceClass)) found.SetFoundLevel(equivalenceClass, walk.level);
    // Members may come along with this class only if it was itself added on its first visit. A
    // visit for the head passes false here even when data was added.
    hold = PropagateClassMembers(walk, *equivalenceClass, isAdded && visit == ClassVisit::First, references);
  }

  if (!BaseOf(interaction_)->GetFoundDataManager().IsEquivalenceClassMemberRelaxed(equivalenceClass)) {
    // What the user is just now making equal moves all the same.
    if (operationsManager_ && operationsManager_->GetEquivalenceClasses().contains(equivalenceClass)) hold = {};
    // The hold is stored before going up, so that a class above which looks back at this one finds
    // it in the fixed sets.
    if (HoldEquivalenceClass(equivalenceClass, hold)) PropagateParentClasses(walk, *equivalenceClass);
  }
  for (const Reference* const reference : references) {
    AddReferenceToNextWave(reference, walk.next);
    MarkReached(reference->GetEntityTag(), reference->GetInstance(), walk.reached);
  }
  return isAdded;
}

// Answers what holds the class, and its own references.
ConfigureManager::ClassHold ConfigureManager::PropagateClassMembers(const Walk& walk, const EquivalenceClass& parent,
                                                                    bool isParentRecorded,
                                                                    std::vector<Reference*>& references) {
  ClassHold hold;
  // Holds add up, so one fixed member is enough to hold the class, and no free member after it can
  // undo that.
  const auto addHoldOfReference = [&](const Reference& reference) {
    hold.isFixed |= fixedReferences_.IsFixed(reference);
    hold.isAxisFixed |= fixedAxisReferences_.IsFixed(reference);
  };
  const auto addHoldOfClass = [&](EquivalenceClass* member) {
    hold.isFixed |= fixedEquivalenceClasses_.contains(member);
    hold.isAxisFixed |= fixedAxisEquivalenceClasses_.contains(member);
  };

  // What is related to the head is related to all members.
  if (Reference* const head = parent.GetHeadReference()) {
    addHoldOfReference(*head);
    references.push_back(head);
  }
  for (Object* const member : parent.GetMembers()) {
    // A relaxed member gives neither a reference nor a hold, so even a fixed one cannot keep the
    // class in place.
    if (BaseOf(interaction_)->GetFoundDataManager().IsEquivalenceClassMemberRelaxed(member)) continue;
    if (auto* const reference = ObjectCast<Reference>(member)) {
      references.push_back(reference);
      addHoldOfReference(*reference);
    } else if (auto* const memberClass = ObjectCast<EquivalenceClass>(member)) {
      const bool comesWithParent = isParentRecorded && ComesWithClassAbove(*memberClass, parent);
      PropagateEquivalenceClass(walk, memberClass, comesWithParent ? &parent : nullptr);
      // Read after the recursive call, since that call is what puts the member class into the
      // fixed sets when its own members are held.
      addHoldOfClass(memberClass);
    } else if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      PropagateClassInInstance(walk, seen->GetEquivalenceClass(), seen->GetInstance());
      // A class seen through an instance passes on its hold only if the part of that instance is
      // the modelling part. Otherwise it is propagated, but its hold is left out.
      if (IsModellingQORPart(seen->GetInstance()->GetQORPart())) addHoldOfClass(seen->GetEquivalenceClass());
    }
  }
  return hold;
}

// A class of one entity that this find has made: the solver makes it with the class above, and the host reads nothing
// of it.
bool ConfigureManager::ComesWithClassAbove(const EquivalenceClass& member, const EquivalenceClass& parent) const {
  // Every condition must hold. A second member, a head, found data of its own, an object from
  // before the find or a relaxed membership means that the class has to be recorded by itself.
  return member.IsIdenticalClass() && member.GetMembers().size() == 1 && !member.GetHeadReference() &&
         !member.GetFoundData() &&
         !BaseOf(interaction_)
              ->GetNonPersistentObjectManager()
              .GetPreFindObject(const_cast<EquivalenceClass*>(&member)) &&
         !BaseOf(interaction_)->GetFoundDataManager().IsMembershipRelaxed(&member, &parent);
}

// What the class reaches of the instance's part is looked at in the instance too.
void ConfigureManager::PropagateClassInInstance(const Walk& walk, EquivalenceClass* equivalenceClass,
                                                Instance* instance) {
  // seenIn_ works as a stack of the instances on the current path. An instance already on it is
  // not pushed again, and only the call that pushed it pops it, so the outer entry survives nested
  // visits. A null instance leaves the stack alone.
  const bool isNew = instance && !std::ranges::count(seenIn_, instance);
  if (isNew) seenIn_.push_back(instance);
  PropagateEquivalenceClass(walk, equivalenceClass);
  if (isNew) seenIn_.pop_back();
}

// False when it stays, and the classes above it need not be looked at.
bool ConfigureManager::HoldEquivalenceClass(EquivalenceClass* equivalenceClass, const ClassHold& hold) {
  if (!hold.isFixed && !hold.isAxisFixed) return true;

  const bool isIdentical = equivalenceClass->GetClassType() == QOR::EquivalenceClassTypeIdentical;
  const bool isSameAxis = equivalenceClass->GetClassType() == QOR::EquivalenceClassTypeSameAxis;
  const QORPart part = equivalenceClass->GetPart();
  if (hold.isFixed) fixedEquivalenceClasses_.insert(equivalenceClass);
  if (hold.isAxisFixed) {
    fixedAxisEquivalenceClasses_.insert(equivalenceClass);
    // Identical entities share their axis too, so both class types pass the axis on to the
    // representative pair.
    if (IsModellingQORPart(part) && (isIdentical || isSameAxis))
      fixedAxisReferences_.AddFixedByConfigure(equivalenceClass->GetRepresentativeRefDef());
  }
  // An axis hold settles a same-axis class but leaves other types some freedom. An identical class
  // with only its axis fixed is stored above and still returns true, whereas a same-axis class
  // goes on to the part test.
  if (!hold.isFixed && !isSameAxis) return true;

  if (IsModellingQORPart(part)) {
    if (isIdentical && hold.isFixed) fixedReferences_.AddFixedByConfigure(equivalenceClass->GetRepresentativeRefDef());
    return false;
  }
  // For a class of another part the walk may go up only if some class above it is dangling. With a
  // null part the answer is false.
  return part.IsNotNull() && std::ranges::any_of(EquivalenceClassMemberAnalyser::GetAllParents(equivalenceClass),
                                                 &EquivalenceClass::IsDangling);
}

// Whoever comes back to the class meanwhile leaves the rest to this call: a part that stands in thousands of places
// leads from each to the next.
void ConfigureManager::PropagateParentClasses(const Walk& walk, const EquivalenceClass& equivalenceClass) {
  const std::vector<std::pair<EquivalenceClass*, Instance*>> parents = equivalenceClass.GetParents();
  const auto isMet = [this](const auto& parent) { return metClasses_.contains(parent.first); };
  // leftUpwards_ holds the classes whose parents are being followed at this moment. A nested call
  // for the same class fails the insert and returns, and the entry is erased at the end so that a
  // later call can go up again. When all parents are met, nothing is inserted and nothing needs
  // erasing.
  if (std::ranges::all_of(parents, isMet) || !leftUpwards_.insert(&equivalenceClass).second) return;
  const bool isFoundByClasses = GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  for (const auto& [parent, instance] : parents) {
    if (metClasses_.contains(parent)) continue;
    if (isFoundByClasses && !BaseOf(interaction_)->GetNonPersistentObjectManager().IsFound(parent)) continue;
    PropagateClassInInstance(walk, parent, instance);
  }
  leftUpwards_.erase(&equivalenceClass);
}

}  // namespace VOVERAD019

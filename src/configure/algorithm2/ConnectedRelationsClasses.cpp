// Classes that an entity is in, and what they tie together.

#include <algorithm>

#include "configure/CoincidentControlData.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {

namespace {

// A head is in its class and in those above.
bool IsInClass(const Object* member, const EquivalenceClass& equivalenceClass) {
  // A head is swapped for the class that it heads before the membership is asked for. If the
  // reference heads A and the question is about B, A is what gets looked up in B.
  EquivalenceClass* headed = nullptr;
  const auto* const reference = dynamic_cast<const ReferenceBase*>(member);
  if (reference && reference->IsEquivalenceClassHeadReference(&headed)) {
    if (headed == &equivalenceClass) return true;
    member = headed;
  }
  return member && EquivalenceClassMemberAnalyser::IsExistingMembership(&equivalenceClass, member, false);
}

}  // namespace

// The origin is what led to the class. Only from its own side does the way go on upwards.
bool ConnectedRelations::AddEquivalenceClassData(Object* origin, EquivalenceClass* equivalenceClass) {
  // Members and parents lead back into this method, so the check is repeated at each class and a
  // stop takes hold in the middle of a long expansion.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionClassExpansion)) {
    manager_.SetConfigureResult(QOR::ResultTypeAborted);
    return false;
  }
  WrapCut* cut = nullptr;
  if (equivalenceClass->IsWrapCutClass(&cut) && !manager_.SheetMetal().ProcessWrapCutData(*cut)) return false;
  const bool isFindByClasses = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  // In the class-based find, a class that was created but not yet found is turned away before
  // VisitEquivalenceClass is called, so no visit is spent on it.
  if (isFindByClasses && manager_.IsEquivalenceClassCreated(equivalenceClass) &&
      !manager_.IsEquivalenceClassFound(equivalenceClass)) {
    return false;
  }

  using Visit = ConfigureManagerBase::ClassVisit;
  // The visit is taken before any recursion, since members and parents can lead back to this
  // class. Done skips the recording and the members but still looks upwards, because another
  // origin may be in the class where the first was not. NotInSolver ends here with true, as there
  // is nothing to refuse.
  const Visit visit = manager_.VisitEquivalenceClass(equivalenceClass);
  if (visit == Visit::NotInSolver) return true;
  const bool isInSolver = visit == Visit::Done || RecordEquivalenceClass(*equivalenceClass, visit == Visit::ForHead);
  if (visit != Visit::Done) AddMemberClasses(origin, *equivalenceClass);

  const bool isRelaxed = BaseOf(interaction_).GetFoundDataManager().IsEquivalenceClassMemberRelaxed(equivalenceClass);
  const auto isInClass = [&] {  // the way back is long where there are many classes, and each leads here again
    // Only positive answers are kept, so an origin that is not in the class is looked up again
    // next time. A null origin gets id 0, but it is never a member and so that key is never
    // stored.
    const std::pair membership(origin ? origin->GetId() : 0, equivalenceClass->GetId());
    if (memberships_.contains(membership)) return true;
    const bool isMember = IsInClass(origin, *equivalenceClass);
    if (isMember) memberships_.insert(membership);
    return isMember;
  };
  if (!isRelaxed && isInClass()) AddClassesAbove(origin, *equivalenceClass);
  // Comes last and only for a class in the solver, because the bonds that decide how it falls
  // apart are read from there.
  if (isInSolver) RelaxEquivalenceClass(*equivalenceClass);
  return isInSolver;
}

// Identical entities that nothing else holds are left to the face change. Answers whether the solver has the class.
bool ConnectedRelations::RecordEquivalenceClass(EquivalenceClass& equivalenceClass, bool isForHead) {
  const ConfigureFoundData data = {
      .type = ConfigureFoundDataType::EquivalenceClass, .object = &equivalenceClass, .isHeadReferenceOnly = isForHead};
  const int tag = equivalenceClass.GetTag();
  const bool isKnown = equivalenceClass.IsIdenticalClass() && manager_.GetFoundData().ContainsQORObject(tag);
  // There are three outcomes: no value means no verdict, and the class is added in the ordinary
  // way; true means impure, and the known record goes to the solver; false means pure, and the
  // solver is not given it.
  const std::optional<bool> isImpure = isKnown ? manager_.Purity().IsIdenticalECImpure(equivalenceClass) : std::nullopt;
  bool isInSolver = false;
  if (!isImpure) {
    isInSolver = manager_.AddFoundDataToSolver(data);
  } else {
    if (isForHead) manager_.AddFoundData(data);
    // The pointer can be dereferenced because isImpure has a value only if isKnown found a record
    // under this tag. It is looked up after AddFoundData, so that it reflects what that call left.
    ConfigureFoundData& known = *manager_.GetFoundData().ContainsQORObject(tag);
    known.isPure = !*isImpure;
    // Returns before the class is put into the behaviour graph. The caller still goes through the
    // members and the classes above, but it skips the relaxing and answers false.
    if (known.isPure) return false;
    isInSolver = manager_.AddKnownFoundDataToSolver(known);
  }
  manager_.GetBehaviourGraph().AddEquivalenceClass(equivalenceClass, isForHead);
  return isInSolver;
}

// The origin is handed down unchanged, which keeps the way up closed for sibling classes. If the
// origin is in A, and A and C are members of B, then C is recorded on the way down from B, but the
// origin is not in C, so the relations of C's head are not followed from here.
void ConnectedRelations::AddMemberClasses(Object* origin, const EquivalenceClass& equivalenceClass) {
  const std::vector<Object*> members = equivalenceClass.GetMembers();
  for (Object* const member : members) {
    if (BaseOf(interaction_).GetFoundDataManager().IsEquivalenceClassMemberRelaxed(member)) continue;
    if (auto* const nested = dynamic_cast<EquivalenceClass*>(member)) {
      AddEquivalenceClassData(origin, nested);
    } else if (const auto* const seen = dynamic_cast<const EquivalenceClassReference*>(member)) {
      AddEquivalenceClassData(origin, seen->GetEquivalenceClass());
    }
  }
}

// What is related to the head is related to all members.
void ConnectedRelations::AddClassesAbove(Object* origin, const EquivalenceClass& equivalenceClass) {
  for (const auto& [parent, instance] : equivalenceClass.GetParents()) AddEquivalenceClassData(origin, parent);
  // The answer is dropped, so a relation refused at the head does not change what is answered for
  // the class.
  if (const Reference* const head = equivalenceClass.GetHeadReference())
    AddConnectedRelationData(head->GetRefDefPair());
}

// Faces that the model itself keeps on one surface.
void ConnectedRelations::AddCoincidentFaces(int face) {
  std::vector<int> faces;
  // One face brings in its whole group. Once 5 has recorded the faces 5, 8 and 9, arriving at 8 or
  // 9 ends here.
  if (manager_.GetFoundData().ContainsEntityInCoincidentControl(face)) return;
  if (!BaseOf(interaction_).Model()->FaceGetCoiControlFaces(face, faces) || faces.empty()) return;
  const CoincidentControlData control(faces);
  if (!control.AreFacesValidForConfigure(&interaction_)) {
    manager_.SetConfigureResult(QOR::ResultTypeUndersInvalid);
    return;
  }
  ConfigureConnectionArray& connections = manager_.Purity().GetConnections();
  if (!connections.ContainsCoincidentControlFace(face)) connections.AddCoincidentControlData(control);
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::CoincidentControl, .entities = faces});
  // The solver has been given the full group by now. The graph wants the face apart from its
  // partners, so for 5, 8 and 9 reached from 5 it gets 5 with 8 and 9.
  std::erase(faces, face);
  manager_.GetBehaviourGraph().AddTopological(face, faces, {faces.begin(), faces.end()});
}

// A class that over-defines the model falls apart where it must: what ties a group to the first one is a rule.
void ConnectedRelations::RelaxEquivalenceClass(EquivalenceClass& equivalenceClass) {
  if (!AutoRelaxIncludesEC(&equivalenceClass)) return;
  OverdefiningRelationsAndECs& overdefining = manager_.GetUpdateManager()->GetOverdefiningRelationsAndECs();
  if (!overdefining.ShouldAutoRelaxEC(&equivalenceClass)) return;
  std::vector<Bond*> bonds;
  std::vector<std::vector<Object*>> groups;
  manager_.GetSolver()->GetBondInformationForSoftEC(&equivalenceClass, bonds, groups);
  // Nested classes in a group are reduced to one pair as well. A class that the solver does not
  // know yields the pair of a default representative.
  const auto getRepresentative = [this](const EquivalenceClass* members) {
    const SolverEquivalenceClass* const solved = manager_.GetSolver()->FindSolverEquivalenceClass(members);
    EquivalenceClassRepresentative representative;
    if (solved) solved->GetRepresentative(representative);
    return representative.pair;
  };
  // Group 0 keeps the class, and every later group gets one soft rule that ties it to the
  // representative of the class. Three groups give two rules, numbered 1 and 2; one group or none
  // gives no rule.
  for (std::size_t i = 1; i < groups.size(); ++i) {
    Pairs pairs = {getRepresentative(&equivalenceClass)};
    for (const Object* const object : groups[i]) {
      const auto* const reference = dynamic_cast<const ReferenceBase*>(object);
      pairs.push_back(reference ? reference->GetRefDefPair()
                                : getRepresentative(dynamic_cast<const EquivalenceClass*>(object)));
    }
    manager_.AddNewRuleWithCluster(
        ConfigureRule::CreateSoftEquivalenceClassRule(&equivalenceClass, pairs, groups[i], i),
        ConfigureRuleCluster::SoftRelationsAndECs);
  }
  // Marked even if no rule came out of it, since the class has been dealt with either way.
  overdefining.MarkAutoRelaxHandled(&equivalenceClass);
}

// The find can take the last member of a class away. What holds that member now stands for the class.
EquivalenceClass* ConnectedRelations::EmptyEquivalenceClassGetReplacement(EquivalenceClass* equivalenceClass) const {
  // Null is accepted because the recursion below passes on the result of a cast, which is null
  // when the member is not a class.
  if (!equivalenceClass || !equivalenceClass->GetMembers().empty()) return nullptr;
  const NonPersistentObjectManager& found = BaseOf(interaction_).GetNonPersistentObjectManager();
  const auto* const before = dynamic_cast<const EquivalenceClass*>(found.GetPreFindObject(equivalenceClass));
  if (!before || before->GetMembers().empty()) return nullptr;
  Object* member = before->GetMembers().front();
  // The member may itself be a class that was emptied, so its own replacement is sought first.
  // Then a parent of the same type as the old class is taken: if a class of type T held M, and M
  // is now in another class of type T, that one is the answer. Without such a parent it is null.
  EquivalenceClass* const replacement = EmptyEquivalenceClassGetReplacement(dynamic_cast<EquivalenceClass*>(member));
  if (replacement) member = replacement;
  const std::vector<EquivalenceClass*> parents = EquivalenceClassMemberAnalyser::GetParents(member);
  const auto known = std::ranges::find(parents, before->GetClassType(), &EquivalenceClass::GetClassType);
  return known == parents.end() ? nullptr : *known;
}

// A redundant entity is known by the class that stands for it.
EquivalenceClass* ConnectedRelations::RefDefPairGetUsingIdenticalClass(const RefDefPair& pair, bool* isHead) const {
  // Cleared first, so that every early return leaves a defined false. It becomes true only for a
  // reference that heads its identical class; a redundant pair answered through its owner leaves
  // it false.
  if (isHead) *isHead = false;
  EquivalenceClass* const owner = BaseOf(interaction_).GetRelationshipFinder().RedundantRefDefPairGetOwningEC(pair);
  if (owner) return owner->IsIdenticalClass() ? owner : nullptr;
  const Reference* const reference = FindReference(pair);
  EquivalenceClass* const members = reference ? reference->GetEquivalenceClass(0) : nullptr;
  if (!members || !members->IsIdenticalClass()) return nullptr;
  const bool isOfHead = members->GetHeadReference() == reference;
  // A relaxed membership does not count, but the head is exempt from this test.
  if (!isOfHead && BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(reference, members)) return nullptr;
  if (isHead) *isHead = isOfHead;
  return members;
}

ConnectedRelations::Pairs ConnectedRelations::RefDefPairGetIdenticalMembers(const RefDefPair& pair) const {
  // The find has to run before the lookup, which reads the classes that are there by then. The
  // result is never empty: a pair in no identical class comes back alone, so callers can loop over
  // it without a special case.
  manager_.Find().FindEquivalenceClassesAndRelations({pair});
  const EquivalenceClass* const members = RefDefPairGetUsingIdenticalClass(pair);
  const Pairs pairs = members ? members->GetAllReferences(true) : Pairs();
  return pairs.empty() ? Pairs{pair} : pairs;
}

}  // namespace VOVERAD019

/*
 * Judges during a configure which relations and class members the relationship finder still
 * confirms, and writes the others into their records as relaxed. RelaxUnsupported is the way in:
 * it takes each object once, gets its verdict from IsUnsupported or FindUnsupportedMembers and
 * goes on to the neighbours through AutoRelax. The second part helps IsMembershipRelaxed to decide
 * whether a member is cut off from a parent, and calls it back for other pairs. There isDeep tells
 * whether the classes between may be walked.
 */
#include <algorithm>
#include <optional>

#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureOptions.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/FoundDataMember.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/records/RelationTraits.h"

// Constraints and dimensions of the host that the model no longer supports are relaxed, if the host wants that; and
// memberships end where anything between the member and the class is relaxed.

namespace VOVERAD019 {
namespace {

using Analyser = EquivalenceClassMemberAnalyser;
using Type = QOR::GeometricFindRelationshipType;
using Pairs = std::vector<RefDefPair>;

// What the finder calls a relation between two classes; none when it does not look for such.
std::optional<Type> GetFindTypeOfRelation(const Relation& relation) {
  const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
  if (classes.size() < 2) return std::nullopt;  // also when an end has been removed
  const auto isDirection = [](const EquivalenceClass* shared) {
    return shared->GetClassType() == QOR::EquivalenceClassTypeSameDirection;
  };
  switch (relation.GetRelationType()) {
    case QOR::RelationTypePerpendicular:
      // Perpendicularity is looked for between directions, so one class of another type is enough
      // to give none.
      if (std::ranges::all_of(classes, isDirection)) return QOR::GeometricFindRelationshipTypePerpendicular;
      return std::nullopt;
    case QOR::RelationTypeCoincident:
      if (relation.IsLiesOnEdgeRelation()) return QOR::GeometricFindRelationshipTypeLiesOnAxis;
      return std::nullopt;
    case QOR::RelationTypeTangent:
      // The two tangencies are separate types for the finder, and AreRelated compares types
      // exactly, so the edge has to be asked about first.
      return relation.IsTangentAtEdgeRelation(nullptr, nullptr, true, nullptr)
                 ? QOR::GeometricFindRelationshipTypeTangentAtEdge
                 : QOR::GeometricFindRelationshipTypeTangent;
    case QOR::RelationTypeSymmetric:
      return QOR::GeometricFindRelationshipTypeSymmetric;
    case QOR::RelationTypeOffset:
      return QOR::GeometricFindRelationshipTypeOffset;
    default:
      // IsUnsupported takes none as unsupported, so adding a relation type here also decides
      // whether such relations survive when the host lets them be relaxed.
      return std::nullopt;
  }
}

// Whether one relationship of the type holds both a first and a second one. A symmetry is one about the plane.
bool AreRelated(RelationshipFinder& finder, const Pairs& first, const Pairs& second, Type type,
                const RefDefPair& plane) {
  // True means discard. For a symmetry the type is not enough: one about another plane, or of
  // something with itself, says nothing about this relation.
  const auto isOther = [&](const FoundRelationship* relationship) {
    if (relationship->GetType() != type) return true;
    return type == QOR::GeometricFindRelationshipTypeSymmetric &&
           (relationship->IsSelfSymmetry() || !(relationship->GetAuxiliarRefDefPair(0) == plane));
  };
  return std::ranges::any_of(first, [&](const RefDefPair& pair) {
    RelationshipFinder::Relationships found;
    finder.CompleteSeedWithoutFrameworkCreation(pair, found);
    std::erase_if(found, isOther);
    // Both sides must meet in the very same relationship. If the first pair is in one offset and
    // the second in another, the types agree but the two are not related. With nothing left of the
    // first, the second side is not searched.
    return !found.empty() && std::ranges::any_of(second, [&](const RefDefPair& other) {
      return std::ranges::any_of(finder.GetFoundRelationships(other),
                                 [&](const FoundRelationship* relationship) { return Contains(found, relationship); });
    });
  });
}

bool HasRelationshipOfType(RelationshipFinder& finder, const Object* member, Type type) {
  Pairs pairs;
  if (const auto* const reference = ObjectCast<Reference>(member)) pairs = {reference->GetRefDefPair()};
  if (const auto* const shared = ObjectCast<EquivalenceClass>(member)) pairs = shared->GetAllReferences();
  return std::ranges::any_of(pairs, [&](const RefDefPair& pair) {
    const RelationshipFinder::Relationships found = finder.GetFoundRelationships(pair);
    const auto first = std::ranges::find(found, type, &FoundRelationship::GetType);
    // A relationship with a single member ties it to nothing else, so it does not support a
    // membership.
    return first != found.end() && (*first)->GetMemberCount() > 1;
  });
}

}  // namespace

// What the model no longer supports.

bool FoundDataManager::IsRelaxableObject(const Object* object) const {
  // Comes before the options, so even a mode that relaxes everything spares what the operation
  // itself adds.
  if (operationObjects_.contains(object->GetId())) return false;
  const ConfigureOptions& options = *BaseOf(interaction_)->GetConfigureOptions();
  // Each property has the number of its type.
  return std::ranges::any_of(object->GetApplicationProperties(), [&options](int property) {
    return options.GetRelaxableObjectMode(QOR::RelaxableObjectType(property)) == QOR::RelaxableObjectModeAll;
  });
}

bool FoundDataManager::IsUnsupported(const Relation& relation) const {
  // The cheap question goes first; without the host's consent no search is made.
  if (!IsRelaxableObject(&relation)) return false;
  const std::optional<Type> type = GetFindTypeOfRelation(relation);
  // What the finder does not look for, or is told not to, cannot be confirmed, so it counts as
  // unsupported without looking at the geometry.
  if (!type || !BaseOf(interaction_)->GetGeometricFindOptions()->IsRelationshipTypeDesired(*type)) return true;
  // Already found as a relation, so the search below can be spared.
  if (BaseOf(interaction_)->GetNonPersistentObjectManager().IsFoundRelation(&relation)) return false;
  const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
  // The third reference of a symmetry is its plane. For other types an empty pair is passed, which
  // AreRelated does not read.
  const ReferenceBase* const plane =
      type == QOR::GeometricFindRelationshipTypeSymmetric ? relation.GetReference(2) : nullptr;
  // Both at() calls are in range: with fewer than two classes there was no type, and the method
  // has returned above.
  return !AreRelated(BaseOf(interaction_)->GetRelationshipFinder(), classes.at(0)->GetAllReferences(),
                     classes.at(1)->GetAllReferences(), *type, plane ? plane->GetRefDefPair() : RefDefPair());
}

// All members when the class as a whole has lost its sense.
std::vector<Object*> FoundDataManager::FindUnsupportedMembers(const EquivalenceClass& shared) const {
  // Classes of this type are left out of the judgement altogether.
  if (shared.GetClassType() == QOR::EquivalenceClassTypeSameProjection) return {};
  const std::vector<Object*>& members = shared.GetMembers();
  const auto type = static_cast<Type>(shared.GetClassType());  // classes have the numbers of their relationships
  if (!BaseOf(interaction_)->GetGeometricFindOptions()->IsRelationshipTypeDesired(type) && IsRelaxableObject(&shared)) {
    return members;
  }
  RelationshipFinder& finder = BaseOf(interaction_)->GetRelationshipFinder();
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  // For a class that is neither found nor created, the relationships of its references are
  // searched first, as HasRelationshipOfType below just asks the finder for those found.
  if (!objects.IsFoundEquivalenceClass(&shared) && !objects.IsCreatedEquivalenceClass(&shared)) {
    for (const RefDefPair& pair : shared.GetAllReferences()) finder.FindRelationships(0, pair, {}, false);
  }
  std::vector<Object*> unsupported;
  // A single member has no partner to lose. This stands after the check of the type, so such a
  // class can still be relaxed as a whole.
  if (members.size() < 2) return unsupported;
  // A member counts as unsupported if a found class of this type is known for it, the host lets
  // that class be relaxed, and no relationship of the type joins the member to another.
  std::ranges::copy_if(members, std::back_inserter(unsupported), [&](Object* member) {
    const EquivalenceClass* const before =
        objects.FindFoundEquivalenceClassOfType(member, const_cast<EquivalenceClass*>(&shared));
    return before && IsRelaxableObject(before) && !HasRelationshipOfType(finder, member, type);
  });
  return unsupported;
}

// Once for each object and configure. A class takes along the classes above it and the relations of its head.
void FoundDataManager::RelaxUnsupported(const Object* object) const {
  // Marked before the work starts. Classes and relations lead to each other through AutoRelax, and
  // a second visit ends here instead of going round in circles.
  if (!analysedObjects_.insert(object->GetId()).second) return;
  auto* const analysed = const_cast<Object*>(object);
  if (auto* const relation = ObjectCast<Relation>(analysed)) {
    if (IsUnsupported(*relation)) AddFoundData(relation)->SetState(QOR::FoundDataStateRelax);
    return;
  }
  auto* const shared = ObjectCast<EquivalenceClass>(analysed);
  if (!shared) return;
  const std::vector<Object*> unsupported = FindUnsupportedMembers(*shared);
  if (!unsupported.empty()) {
    FoundData* const data = AddFoundData(shared);
    // If all members are unsupported, the class itself is relaxed; with three of four, those three
    // leave one by one and the class stays applied.
    if (unsupported.size() == shared->GetMembers().size()) {
      data->SetState(QOR::FoundDataStateRelax);
    } else {
      for (Object* const member : unsupported) data->SetMemberState(member, QOR::FoundDataStateRelax);
    }
  }
  // The neighbours are visited even when this class is fully supported, since each has to be
  // judged by itself.
  for (const auto& [parent, instance] : shared->GetParents()) AutoRelax(parent);
  if (const Reference* const head = shared->GetHeadReference()) {
    for (const Relation* const relation : head->GetRelations()) AutoRelax(relation);
  }
}

// Memberships.

// Once a member has left one of the two classes, the relation may not hold for it any longer.
bool FoundDataManager::VerifyMemberSatisfiesRelation(const Relation* relation, const Object* member) const {
  // True stands for "nothing speaks against it". Each case that cannot be decided returns it, so
  // that a member is not dropped for lack of an answer.
  if (!TraitsOf(relation->GetRelationType()).CanHoldForSomeMembers()) return true;
  const std::vector<EquivalenceClass*> classes = relation->IsBetweenEquivalenceClasses();
  if (classes.size() != 2) return true;
  // Looks for the side that the member belongs to and has left, either by itself or because the
  // whole class is relaxed. The call with isDeep false keeps the question from walking the classes
  // between.
  const auto left = std::ranges::find_if(classes, [&](const EquivalenceClass* side) {
    if (!Analyser::IsExistingMembership(side, member, false)) return false;
    const FoundData* const data = side->GetFoundData();
    return IsMembershipRelaxed(member, side, false) || (data && data->GetState() == QOR::FoundDataStateRelax);
  });
  if (left == classes.end()) return true;
  int count = 0;
  Pairs sides[2];
  if (!relation->GetPairsThatSatisfyRelation(count, sides[0], sides[1], false) || count < 1) return true;
  const auto* const reference = ObjectCast<ReferenceBase>(member);
  // The position of the class is also that of its pairs: if the second class was left, sides[1] is
  // searched.
  const Pairs& pairs = sides[left - classes.begin()];
  return reference && std::ranges::find(pairs, reference->GetRefDefPair()) != pairs.end();
}

bool FoundDataManager::IsMembershipRelaxedInClassesBetween(const Object* member, const Object* parent,
                                                           bool isDeep) const {
  // The callers must have made sure that the member has a record.
  const FoundDataMember& record = *FoundDataMember::Find(member);
  const auto isRelaxedIn = [&record](const Object* above) {
    return record.GetStateForParent(above) == QOR::FoundDataStateRelax;
  };
  // Leaving a class above the parent counts as leaving the parent too. This holds for class
  // parents and needs no walk, so it is answered even when isDeep is false.
  if (ObjectCast<EquivalenceClass>(parent) && std::ranges::any_of(Analyser::GetAllParents(parent), isRelaxedIn)) {
    return true;
  }
  // A direct membership has no class between that could break it.
  if (!isDeep || Analyser::IsExistingMembership(parent, member, true)) return false;

  // Every way up from the member must lead through a class that it has left, and that has left the parent.
  const std::vector<EquivalenceClass*> direct = Analyser::GetParents(member);
  // A walk in depth: pending holds what is still to be visited, and way the classes passed on the
  // present path that lead to the parent.
  std::vector<const Object*> pending(direct.begin(), direct.end());
  std::vector<const Object*> way;
  while (!pending.empty()) {
    const Object* const visited = pending.back();
    pending.pop_back();
    if (visited == parent) {
      // The same class must meet both conditions: the member has left it, and it has left the
      // parent. Two classes that meet one each do not break the way.
      const bool isBroken = std::ranges::any_of(
          way, [&](const Object* between) { return isRelaxedIn(between) && IsRelaxedFrom(between, parent); });
      // One unbroken way is enough to hold the member, so the others need no visit.
      if (!isBroken) return false;
      // Steps back to where the next path branches off. With a member in A and B, both in the
      // parent, B is visited first. After the parent, A is next; B is not a member of A, so B
      // leaves the way, and the second path is judged by A alone.
      while (!way.empty() && (pending.empty() || !Analyser::IsExistingMembership(pending.back(), way.back(), true))) {
        way.pop_back();
      }
    } else if (Analyser::IsExistingMembership(parent, visited, false)) {
      // Classes that do not lead to the parent stay off the way, though what lies above them is
      // still visited.
      way.push_back(visited);
    }
    const auto* const shared = ObjectCast<EquivalenceClass>(visited);
    if (!shared) continue;
    for (const EquivalenceClass* const above : Analyser::GetParents(shared)) pending.push_back(above);
    if (!shared->GetHeadReference()) continue;
    // The parent may be a relation, and relations are reached through the head reference of a
    // class, not through its parents.
    for (const Relation* const relation : shared->GetHeadReference()->GetRelations()) pending.push_back(relation);
  }
  return true;
}

// A line of a profile that alone has its axis is as good as out.
bool FoundDataManager::IsRelaxedFrom(const Object* between, const Object* parent) const {
  // A full question of its own, one level higher up, so breaks further above are seen as well.
  if (!areQueriesDisabled_ && IsMembershipRelaxed(between, parent, true)) return true;
  const auto* const axis = ObjectCast<EquivalenceClass>(parent);
  const auto* const shared = ObjectCast<EquivalenceClass>(between);
  GeometryDefinition ignored;
  // This applies while the interaction has profiles: an axis class whose one member is a line
  // counts as left by it, although no state says so. With a second member in the axis class this
  // no longer holds.
  return axis && shared && axis->GetClassType() == QOR::EquivalenceClassTypeSameAxis &&
         axis->GetMembers().size() == 1 && !BaseOf(interaction_)->GetProfiles().empty() &&
         shared->GetGeometryDefinition(ignored) == EntityClass::Line;
}

}  // namespace VOVERAD019

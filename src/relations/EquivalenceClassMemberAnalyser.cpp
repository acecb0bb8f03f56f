/*
 * Decides whether an object may join an equivalence class, and follows memberships upwards from an
 * object. The constructor records what a class has in members_. AddMember judges a candidate
 * against that and against the part and geometry set by the first member, then records it too, so
 * candidates offered one after another are also judged against each other. AddMember changes the
 * analyser, not the class. The static methods keep no state: GetParents gives the direct classes,
 * and the walks upwards build on it.
 */
#include "relations/EquivalenceClassMemberAnalyser.h"

#include <algorithm>
#include <initializer_list>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {
namespace {

// What a class of the type can have in common.
bool IsGeometryFit(QOR::EquivalenceClassType type, EntityClass geometry) {
  using enum EntityClass;
  // A torus fits every case, a plane only the identical and the same plane one. SameDirection and
  // SameProjection would fall to the default but never get here, since IsMemberClassFit settles
  // those by class type.
  switch (type) {
    case QOR::EquivalenceClassTypeIdentical:
      return IsOneOf(geometry,
                     {Plane, Cylinder, Cone, Sphere, Torus, Line, Circle, Ellipse, Bcurve, Point, Conic, OffsetCurve});
    case QOR::EquivalenceClassTypeSamePlane:
      return IsOneOf(geometry, {Plane, Torus, Circle});
    case QOR::EquivalenceClassTypeSameAxis:
      return IsOneOf(geometry, {Cylinder, Cone, Torus, Line, Circle, Ellipse});
    case QOR::EquivalenceClassTypeSameShape:
      return IsOneOf(geometry, {Cylinder, Cone, Sphere, Torus, Circle});
    default:
      return IsOneOf(geometry, {Sphere, Torus, Circle, Ellipse, Point});
  }
}

// Sets the layers for classes that are direct members: an identical class of circles can go into
// one of type SameAxis, and that one into one of type SameDirection. In the default case the
// geometry of the member must fit as well.
bool IsMemberClassFit(QOR::EquivalenceClassType type, const EquivalenceClass& member, EntityClass geometry) {
  const QOR::EquivalenceClassType memberType = member.GetClassType();
  switch (type) {
    case QOR::EquivalenceClassTypeIdentical:
      return false;
    case QOR::EquivalenceClassTypeSameDirection:
      return memberType == QOR::EquivalenceClassTypeSamePlane || memberType == QOR::EquivalenceClassTypeSameAxis;
    case QOR::EquivalenceClassTypeSameProjection:
      return memberType == QOR::EquivalenceClassTypeSameCentre;
    default:
      return member.IsIdenticalClass() && IsGeometryFit(type, geometry);
  }
}

// Those in which a class over instances has something.
std::set<Instance*> GetInstances(const EquivalenceClass& equivalenceClass) {
  std::set<Instance*> instances;
  if (!equivalenceClass.IsDangling()) return instances;
  for (const Object* const member : equivalenceClass.GetAllMembers()) {
    if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) instances.insert(seen->GetInstance());
  }
  return instances;
}

EntityClass GetGeometry(const EquivalenceClass& equivalenceClass) {
  GeometryDefinition ignored;
  return equivalenceClass.GetGeometryDefinition(ignored);
}

}  // namespace

// A head counts as knowledge too: with hasHead_ set IsFirst is false, so a class without members
// still holds newcomers to its own part and geometry.
EquivalenceClassMemberAnalyser::EquivalenceClassMemberAnalyser(const EquivalenceClass& equivalenceClass,
                                                               bool knowsFirstMemberOnly)
    : type_(equivalenceClass.GetClassType()),
      hasHead_(equivalenceClass.GetHeadReference()),
      part_(equivalenceClass.GetPart()),
      geometry_(GetGeometry(equivalenceClass)) {
  for (Object* const member : equivalenceClass.GetMembers()) {
    if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      members_[seen->GetInstance()].insert(seen->GetEquivalenceClass());
    } else {
      members_[nullptr].insert(member);
      if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
        // Makes an empty entry, which marks the instance as taken by the nested class, so another
        // class from it is refused.
        for (Instance* const instance : GetInstances(*nested)) members_[instance];
      }
    }
    if (knowsFirstMemberOnly) break;
  }
}

bool EquivalenceClassMemberAnalyser::AddMember(Object* member, Instance* instance, QOR::ResultType& result) {
  // Judging can set part_ and geometry_ for a first member before a later test refuses it, so both
  // are kept to be put back.
  const QORPart part = part_;
  const EntityClass geometry = geometry_;
  if (auto* const seen = ObjectCast<EquivalenceClassReference>(member); seen && !instance) {
    member = seen->GetEquivalenceClass();
    instance = seen->GetInstance();
  }
  result = Judge(member, instance);
  // A member that is in such a class already is recorded with its part and geometry although false
  // is returned. Offered again as a direct member, it gives ResultTypeAlreadyMember.
  if (result && result != QOR::ResultTypeAlreadyInClassOfType) {
    part_ = part;
    geometry_ = geometry;
    return false;
  }
  members_[instance].insert(member);
  if (const auto* const nested = instance ? nullptr : ObjectCast<EquivalenceClass>(member)) {
    for (Instance* const taken : GetInstances(*nested)) members_[taken];
  }
  return !result;
}

QOR::ResultType EquivalenceClassMemberAnalyser::Judge(Object* member, Instance* instance) {
  if (auto* const reference = ObjectCast<Reference>(member)) return JudgeReference(reference);
  auto* const nested = ObjectCast<EquivalenceClass>(member);
  return nested ? JudgeClass(nested, instance) : QOR::ResultTypeNotFound;
}

// The first member says which part it is.
bool EquivalenceClassMemberAnalyser::IsPartFit(const QORPart& part) {
  if (IsFirst()) part_ = part;
  return part == part_ && !part.GetProfile() == !part_.GetProfile() && !part.GetSketch() == !part_.GetSketch();
}

QOR::ResultType EquivalenceClassMemberAnalyser::JudgeReference(Reference* reference) {
  if (members_.contains(nullptr) && members_.at(nullptr).contains(reference)) return QOR::ResultTypeAlreadyMember;
  if (type_ != QOR::EquivalenceClassTypeIdentical) return QOR::ResultTypeMemberTypeUnfit;
  if (reference->GetInstance()) return QOR::ResultTypeMemberOfOtherPart;
  if (reference->GetIsDangling()) return QOR::ResultTypeNotFound;
  if (!IsPartFit(QORPart(reference->GetInteraction(), reference->GetEntityTag())))
    return QOR::ResultTypeMemberOfOtherPart;

  const EntityClass geometry = BXUtils().EntityGetGeometryClass(reference->GetEntityTag());
  if (IsFirst()) {
    if (!IsGeometryFit(type_, geometry)) return QOR::ResultTypeMemberTypeUnfit;
    geometry_ = geometry;
  }
  if (geometry != geometry_) return QOR::ResultTypeMemberTypeUnfit;
  // Asks members_ and not IsFirst, so a class that has a head but no members can still take one
  // Bcurve.
  if (geometry == EntityClass::Bcurve && !members_.empty()) return QOR::ResultTypeNotAllowed;

  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  // With parents of the same type ignored the demand is turned round: the reference must be in
  // exactly one class, and not as its head. Otherwise it must be in none.
  if (ignoresSameTypeParent_) {
    const bool isMember = classes.size() == 1 && classes.front()->GetHeadReference() != reference;
    return isMember ? QOR::ResultTypeSuccess : QOR::ResultTypeNotInOneClass;
  }
  return classes.empty() ? QOR::ResultTypeSuccess : QOR::ResultTypeAlreadyInClassOfType;
}

QOR::ResultType EquivalenceClassMemberAnalyser::JudgeClass(EquivalenceClass* member, Instance* instance) {
  if (member->GetMembers().empty() && !member->GetHeadReference()) return QOR::ResultTypeClassEmpty;
  if (instance) {
    if (const QOR::ResultType result = JudgePlacedClass(member, instance)) return result;
  } else {
    if (members_.contains(nullptr) && members_.at(nullptr).contains(member)) return QOR::ResultTypeAlreadyMember;
    if (!IsMemberClassFit(type_, *member, GetGeometry(*member))) return QOR::ResultTypeMemberTypeUnfit;
    if (!IsPartFit(member->GetPart())) return QOR::ResultTypeMemberOfOtherPart;
    const auto isTaken = [this](Instance* placement) { return members_.contains(placement); };
    // A nested class that reaches into instances may not share one with what is recorded: if it
    // has something in P and Q and Q is taken, it is refused.
    if (std::ranges::any_of(GetInstances(*member), isTaken)) return QOR::ResultTypeMemberOfOtherPart;
  }
  // The instance is compared too, so a class that is in such a class through one instance may
  // still join another through a second instance.
  const bool isInSuchAClass = std::ranges::any_of(member->GetParents(), [&](const auto& parent) {
    return parent.second == instance && parent.first->GetClassType() == type_;
  });
  return isInSuchAClass && !ignoresSameTypeParent_ ? QOR::ResultTypeAlreadyInClassOfType : QOR::ResultTypeSuccess;
}

// A class over instances has one member of its own type from each.
QOR::ResultType EquivalenceClassMemberAnalyser::JudgePlacedClass(EquivalenceClass* member, Instance* instance) {
  if (member->GetClassType() != type_) return QOR::ResultTypeMemberTypeUnfit;
  if (!(member->GetPart() == instance->GetQORPart())) return QOR::ResultTypeMemberOfOtherPart;
  const EntityClass geometry = GetGeometry(*member);
  if (IsFirst()) geometry_ = geometry;
  // For the other types kinds of geometry may mix, as a plane and a circle do in a class of type
  // SamePlane.
  const bool sharesGeometry =
      type_ == QOR::EquivalenceClassTypeIdentical || type_ == QOR::EquivalenceClassTypeSameShape;
  if (sharesGeometry && geometry != geometry_) return QOR::ResultTypeMemberTypeUnfit;
  // An instance gives one member. A part that is set means direct members or a class of that part,
  // which do not mix with members from instances.
  if (members_.contains(instance) || (!IsFirst() && part_.IsNotNull())) return QOR::ResultTypeMemberOfOtherPart;
  // With the part cleared and this member recorded, a later direct candidate that belongs to a
  // part fails IsPartFit.
  part_ = {};
  return QOR::ResultTypeSuccess;
}

// Who is a member of what.

std::vector<EquivalenceClass*> EquivalenceClassMemberAnalyser::GetParents(const Object* member) {
  // A reference that is the head of its single class is no member of it, so that class is taken
  // out.
  if (const auto* const reference = ObjectCast<ReferenceBase>(member)) {
    std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
    if (classes.size() == 1 && classes.front()->GetHeadReference() == reference) classes.clear();
    return classes;
  }
  std::vector<EquivalenceClass*> parents;
  const auto* const nested = ObjectCast<EquivalenceClass>(member);
  // A user that sees the class in an instance is no EquivalenceClass and is passed over, so these
  // are direct parents.
  for (Object* const user : nested ? nested->GetUsingObjects() : std::vector<Object*>()) {
    if (auto* const parent = ObjectCast<EquivalenceClass>(user)) parents.push_back(parent);
  }
  return parents;
}

std::vector<EquivalenceClass*> EquivalenceClassMemberAnalyser::GetAllParents(const Object* member) {
  std::vector<EquivalenceClass*> all = GetParents(member);
  // The list grows while it is walked, so the size is read anew and an index is used, as push_back
  // can invalidate iterators. Skipping known parents ends the walk and lists a shared one once: a
  // member in A and B, both in C, gets A, B, C.
  for (std::size_t i = 0; i < all.size(); ++i) {
    for (EquivalenceClass* const parent : GetParents(all[i])) {
      if (std::ranges::find(all, parent) == all.end()) all.push_back(parent);
    }
  }
  return all;
}

EquivalenceClass* EquivalenceClassMemberAnalyser::FindParentOfType(const Object* member,
                                                                   QOR::EquivalenceClassType type) {
  const std::vector<EquivalenceClass*> parents = GetParents(member);
  const auto found = std::ranges::find(parents, type, &EquivalenceClass::GetClassType);
  if (found != parents.end()) return *found;
  for (const EquivalenceClass* const parent : parents) {
    if (EquivalenceClass* const above = FindParentOfType(parent, type)) return above;
  }
  return nullptr;
}

std::vector<Object*> EquivalenceClassMemberAnalyser::GetTopLevelParents(Object* member) {
  std::vector<Object*> top;
  for (EquivalenceClass* const parent : GetAllParents(member)) {
    if (GetParents(parent).empty()) top.push_back(parent);
  }
  return top.empty() ? std::vector{member} : top;
}

// A relation has its references as members, and a class also what its head stands in. What was made no member goes by
// the one that stands for it, and what is mirrored by its mirror.
bool EquivalenceClassMemberAnalyser::IsExistingMembership(const Object* parent, const Object* member,
                                                          bool isDirectOnly) {
  // Kept apart because member may be replaced below by the one standing for it, while relations
  // are asked of the reference that was given.
  const auto* const given = ObjectCast<ReferenceBase>(member);
  if (const auto* const reference = ObjectCast<Reference>(member)) {
    const RefDefPair pair = reference->GetRefDefPair();
    const EquivalenceClass* const owner =
        BaseOf(reference->GetInteraction())->GetRelationshipFinder().RedundantRefDefPairGetOwningEC(pair);
    const Object* const standing = owner ? owner->GetTrueMemberForRefDefPair(pair) : nullptr;
    if (standing) member = standing;
  }
  std::vector<const Object*> users;
  const auto addRelations = [&users](const ReferenceBase* reference) {
    if (!reference) return;
    for (const Relation* const relation : reference->GetRelations()) users.push_back(relation);
  };
  for (const EquivalenceClass* const above : GetParents(member)) users.push_back(above);
  if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
    for (const Object* const user : nested->GetUsingObjects()) {
      if (ObjectCast<EquivalenceClassReference>(user)) users.push_back(user);
    }
    addRelations(nested->GetHeadReference());
  }
  addRelations(given);
  if (std::ranges::find(users, parent) != users.end()) return true;
  // A user that is no relation becomes the member of the next call, so the walk climbs until it
  // meets parent or runs out of users. A relation ends its branch, with a last look for parent in
  // what IsRigidRelationForGeometricMirror puts into symmetric.
  return !isDirectOnly && std::ranges::any_of(users, [parent](const Object* user) {
    const auto* const relation = ObjectCast<Relation>(user);
    if (!relation) return IsExistingMembership(parent, user, false);
    std::vector<Relation*> symmetric;
    return relation->IsRigidRelationForGeometricMirror(&symmetric) && std::ranges::count(symmetric, parent) > 0;
  });
}

Object* EquivalenceClassMemberAnalyser::FindMemberFromTags(const Interaction& interaction, int member, int instance) {
  const TagManager& tags = *BaseOf(interaction).GetTagManager();
  TaggedEntity* const named = tags.FindTaggedEntityFromTag(member);
  auto* const shared = ObjectCast<EquivalenceClass>(named);
  if (instance) {
    auto* const placement = dynamic_cast<Instance*>(tags.FindTaggedEntityFromTag(instance));
    return shared && placement ? BaseOf(interaction).FindEquivalenceClassReference(shared, placement) : nullptr;
  }
  auto* const reference = ObjectCast<ReferenceBase>(named);
  // A loop reference is no class either, so shared is null then and is what is returned.
  return reference && !reference->IsLoopReference() ? static_cast<Object*>(reference) : shared;
}

}  // namespace VOVERAD019

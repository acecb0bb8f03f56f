/*
 * Answers questions about an equivalence class without changing it: what lies below it, which
 * classes use it, and which entity or geometry stands for it. Questions about the whole tree hand
 * a collector to an ECWalker, which goes down through the members or up through the users.
 * Questions about one representative take the head first and then turn to the members. A class can
 * hold another one directly, or through an EquivalenceClassReference that adds an instance, so
 * several answers pair an entity or class with an instance. Memberships that the FoundDataManager
 * reports as relaxed are passed over when a representative or the members of an identical class
 * are picked.
 */
#include <algorithm>
#include <set>
#include <string>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/CurveDescriptor.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/ECWalker.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/WrapCut.h"
#include "solver/dimsys/DimSysEnums.h"
#include "solver/geometry/Geometry.h"

// What a class stands for, what lies below it and above.

namespace VOVERAD019 {
namespace {

// What a class has in common when no member tells.
EntityClass GetDefaultGeometry(QOR::EquivalenceClassType type) {
  // Axis and direction classes both answer with a line, centre and projection classes both with a
  // point. Types not listed, identical and same-shape among them, give the zero value of
  // EntityClass, so callers must be ready for a kind that says nothing.
  switch (type) {
    case QOR::EquivalenceClassTypeSamePlane:
      return EntityClass::Plane;
    case QOR::EquivalenceClassTypeSameAxis:
    case QOR::EquivalenceClassTypeSameDirection:
      return EntityClass::Line;
    case QOR::EquivalenceClassTypeSameCentre:
    case QOR::EquivalenceClassTypeSameProjection:
      return EntityClass::Point;
    default:
      return {};
  }
}

// Questions change nothing: the start is one of many that the collector hands out.
void Walk(const EquivalenceClass& start, const ECWalkerNextStep& nextStep, ECWalkerDataCollector& collector) {
  ECWalker(nextStep, collector).Walk(const_cast<EquivalenceClass*>(&start));
}

}  // namespace

// Each entry is a class above this one with the instance it is seen through, which is null for a
// class that holds this one directly. Users of other kinds are left out. A class that holds this
// one both ways is listed once for each way.
std::vector<std::pair<EquivalenceClass*, Instance*>> EquivalenceClass::GetParents() const {
  std::vector<std::pair<EquivalenceClass*, Instance*>> parents;
  for (Object* const user : fields_.users) {
    if (auto* const parent = ObjectCast<EquivalenceClass>(user)) {
      parents.emplace_back(parent, nullptr);
    } else if (auto* const seen = ObjectCast<EquivalenceClassReference>(user)) {
      // Null unless exactly one class holds the reference, so a reference held by none or by two
      // adds no parent.
      EquivalenceClass* const holder = seen->GetParentEquivalenceClass();
      if (holder) parents.emplace_back(holder, seen->GetInstance());
    }
  }
  return parents;
}

std::vector<Object*> EquivalenceClass::GetAllMembers() const {
  ECWalkerMemberCollector collector;
  Walk(*this, ECWalkerDownwards(), collector);
  return collector.GetMembers();
}

// Gives the Reference objects themselves; GetAllReferences makes the same walk but answers with
// entity and instance pairs.
std::vector<Reference*> EquivalenceClass::GetAllMemberReferences(bool includeHeads) const {
  ECWalkerReferencesCollector collector(includeHeads);
  Walk(*this, ECWalkerDownwards(), collector);
  return collector.GetReferences();
}

std::vector<RefDefPair> EquivalenceClass::GetAllReferences(bool includeHeads) const {
  ECWalkerReferencesCollector collector(includeHeads);
  Walk(*this, ECWalkerDownwards(), collector);
  return collector.GetRDPs();
}

std::vector<EquivalenceClass*> EquivalenceClass::GetAllUsingClasses() const {
  ECWalkerECCollector collector;
  Walk(*this, ECWalkerUpwards(), collector);
  return collector.GetUsingECs();
}

// Takes the head, or else goes down through the front members until it meets a reference. Only the
// front member counts at each level: if that is an EquivalenceClassReference the answer is null,
// even when a plain reference comes second. GetPart and IsDangling both build on this choice.
const Reference* EquivalenceClass::GetPlacedReference() const {
  if (fields_.head) return fields_.head;
  const Object* const first = fields_.members.empty() ? nullptr : fields_.members.front();
  const auto* const nested = ObjectCast<EquivalenceClass>(first);
  return nested ? nested->GetPlacedReference() : ObjectCast<Reference>(first);
}

QORPart EquivalenceClass::GetPart() const {
  const Reference* const placed = GetPlacedReference();
  return placed ? QORPart(GetInteraction(), placed->GetEntityTag()) : QORPart();
}

// A class with no placed reference counts as dangling, as does one whose placed entity no longer
// has a parent body.
bool EquivalenceClass::IsDangling() const {
  const Reference* const placed = GetPlacedReference();
  return !placed || !BaseOf(GetInteraction())->EntityGetParentBody(placed->GetEntityTag()).IsNotNull();
}

// The geometry of the head, or that of the first member.
EntityClass EquivalenceClass::GetGeometryDefinition(GeometryDefinition& definition, CurveDescriptor* curve) const {
  return Measure(fields_.head, definition, curve);
}

// The head is a parameter, so the same class can be measured with another head, or with null to go
// by its front member. The definition and the optional curve are outputs; the return value is the
// kind of geometry.
EntityClass EquivalenceClass::Measure(const Reference* head, GeometryDefinition& definition,
                                      CurveDescriptor* curve) const {
  // Cleared before anything else, so paths that measure nothing leave no values from an earlier
  // call.
  definition = {};
  if (curve) curve->Clear();
  const Object* const first = fields_.members.empty() ? nullptr : fields_.members.front();
  const auto* const measured = head ? head : ObjectCast<Reference>(first);
  // The kernel is asked only about a reference without an instance. One with an instance skips the
  // two branches below as well and ends at the last return.
  if (measured && !measured->GetInstance()) {
    if (curve) *curve = CurveDescriptor(measured->GetEntityTag());
    return BXUtils().EntityGetGeometryDefinition(measured->GetEntityTag(), definition);
  }
  if (const auto* const nested = measured ? nullptr : ObjectCast<EquivalenceClass>(first)) {
    const EntityClass shape = nested->GetGeometryDefinition(definition, curve);
    // The definition comes from the class below, but the kind follows this class's own type. If a
    // same-axis class has a front class that reports a circle, the definition describes that
    // circle and the answer is Line. Only a same-shape class passes the kind on unchanged.
    return fields_.type == QOR::EquivalenceClassTypeSameShape ? shape : GetDefaultGeometry(fields_.type);
  }
  if (const auto* const seen = measured ? nullptr : ObjectCast<EquivalenceClassReference>(first)) {
    return seen->GetGeometryDefinition(definition, curve);
  }
  // Here the kind is derived from the type alone and the definition stays empty. A same-plane
  // class whose front reference has an instance answers Plane with nothing filled in. Without
  // members even the kind is empty.
  return first ? GetDefaultGeometry(fields_.type) : EntityClass{};
}

// Only an entity of a body stands for others, not a geometry that was made.
bool EquivalenceClass::GetRepresentativeMember(RefDefPair& pair) const {
  if (!IsIdenticalClass()) return false;
  const FoundDataManager& found = BaseOf(GetInteraction())->GetFoundDataManager();
  for (Object* const member : fields_.members) {
    const auto* const reference = ObjectCast<Reference>(member);
    if (!reference || found.IsMembershipRelaxed(member, this)) continue;
    const int entity = reference->GetEntityTag();
    // Validity is tested first, so the second question is put only for a tag the kernel knows.
    if (!BXUtils().EntityIsValid(entity) || BXUtils().EntityIsGeometry(entity)) continue;
    pair = reference->GetRefDefPair();
    return true;
  }
  return false;
}

// Works for every class type and searches nested classes too, unlike GetRepresentativeMember, but
// does not ask the kernel whether the entity is valid. The head is taken without a look at relaxed
// membership.
RefDefPair EquivalenceClass::GetRepresentativeRefDef() const {
  if (fields_.head) return fields_.head->GetRefDefPair();
  const FoundDataManager& found = BaseOf(GetInteraction())->GetFoundDataManager();
  for (Object* const member : fields_.members) {
    if (found.IsMembershipRelaxed(member, this)) continue;
    RefDefPair pair;
    if (const auto* const reference = ObjectCast<Reference>(member)) {
      pair = reference->GetRefDefPair();
    } else if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
      pair = nested->GetRepresentativeRefDef();
    } else if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      // The entity comes from the class below, while the instance is that of the reference,
      // because that is where this class sees it.
      pair = {seen->GetEquivalenceClass()->GetRepresentativeRefDef().entity, seen->GetInstance()};
    }
    // A member that yields no entity does not end the search: if the first is an empty nested
    // class, the second gets its turn.
    if (pair.entity) return pair;
  }
  return {};
}

bool EquivalenceClass::HasCircleOrEllipseMember() const {
  // The kernel is asked by entity alone, so the instance in a pair plays no part.
  return std::ranges::any_of(GetMembersIncludingRedundantForSameCentreEC(), [](const RefDefPair& pair) {
    const EntityClass kind = BXUtils().EntityGetGeometryClass(pair.entity);
    return kind == EntityClass::Circle || kind == EntityClass::Ellipse;
  });
}

// The cut is written only when one is found, so a caller must set its pointer beforehand.
bool EquivalenceClass::IsWrapCutClass(WrapCut** cut) const {
  const bool cannotBe = fields_.type == QOR::EquivalenceClassTypeSameCentre ||
                        fields_.type == QOR::EquivalenceClassTypeSameShape ||
                        fields_.type == QOR::EquivalenceClassTypeSameProjection;
  // These cheap tests come before the walk through all members below.
  if (cannotBe || BaseOf(GetInteraction())->GetWrapCuts().empty()) return false;
  const std::vector<Reference*> references = GetAllMemberReferences();
  WrapCut* const found = WrapCut::FindWrapCutOfReferences({references.begin(), references.end()});
  if (found && cut) *cut = found;
  return found != nullptr;
}

// Finds the identical class that a pair belongs to, or null. On null neither output is written.
// The members are appended to what the vector already holds.
EquivalenceClass* EquivalenceClass::RefDefPairGetUsingIdenticalClass(Interaction* interaction, const RefDefPair& pair,
                                                                     bool* isHead, std::vector<RefDefPair>* members) {
  // A redundant pair is not itself a member, so its owner is looked up first and the true member
  // stands in for it below. Only when there is no such owner does the reference map decide.
  EquivalenceClass* owner = BaseOf(interaction)->GetRelationshipFinder().RedundantRefDefPairGetOwningEC(pair);
  Object* member = owner ? owner->GetTrueMemberForRefDefPair(pair) : nullptr;
  if (!owner) {
    Reference* const reference = BaseOf(interaction)->FindInReferenceMap(pair.entity, pair.instance);
    owner = reference ? reference->GetEquivalenceClass(0) : nullptr;
    member = reference;
  }
  if (!owner || !owner->IsIdenticalClass()) return nullptr;
  const FoundDataManager& found = BaseOf(interaction)->GetFoundDataManager();
  const bool isOwnHead = member == owner->fields_.head;
  // A relaxed member no longer counts as belonging to the class, but the head is exempt from this
  // test.
  if (!isOwnHead && found.IsMembershipRelaxed(member, owner)) return nullptr;
  if (isHead) *isHead = isOwnHead;
  if (!members) return owner;
  for (Object* const other : owner->fields_.members) {
    if (found.IsMembershipRelaxed(other, owner)) continue;
    if (auto* const reference = ObjectCast<Reference>(other)) {
      // One reference can bring several pairs, since its redundant members are listed along with
      // it.
      const std::vector<RefDefPair> own = owner->GetRedundantMembersOfReference(reference);
      members->insert(members->end(), own.begin(), own.end());
    } else if (const auto* const seen = ObjectCast<EquivalenceClassReference>(other)) {
      // Goes down one level only and replaces the instance. If the class below holds references to
      // entities 11 and 12, neither relaxed, and is seen through instance A, this adds (11, A) and
      // (12, A).
      for (const Object* const inner : seen->GetEquivalenceClass()->GetMembers()) {
        const auto* const reference = ObjectCast<Reference>(inner);
        if (!reference || found.IsMembershipRelaxed(inner, seen->GetEquivalenceClass())) continue;
        members->push_back({reference->GetEntityTag(), seen->GetInstance()});
      }
    }
  }
  return owner;
}

// Collects the classes that already hold at least one of the given objects, each once and in the
// order found.
std::vector<EquivalenceClass*> EquivalenceClass::FindExistingEquivalenceClasses(const std::vector<Object*>& members,
                                                                                QOR::EquivalenceClassType type) {
  std::vector<EquivalenceClass*> classes;
  const auto add = [&classes](EquivalenceClass* found) {
    if (found && std::ranges::find(classes, found) == classes.end()) classes.push_back(found);
  };
  for (Object* const member : members) {
    if (const auto* const reference = ObjectCast<Reference>(member)) {
      // Plain references are grouped by identical classes alone, so any other type ends the search
      // and drops what was found so far.
      if (type != QOR::EquivalenceClassTypeIdentical) return {};
      add(reference->GetEquivalenceClass(0));
    } else if (const auto* const nested = ObjectCast<EquivalenceClass>(member)) {
      for (const auto& [parent, instance] : nested->GetParents()) {
        // A parent reached through an instance holds the class reference and not this class
        // itself, so it is not a match.
        if (!instance && parent->GetClassType() == type) add(parent);
      }
    } else if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      for (EquivalenceClass* const parent : seen->GetEquivalenceClasses()) add(parent);
    } else {
      return {};
    }
  }
  return classes;
}

Object* EquivalenceClass::GetMember(int index) const {
  return index >= 0 && index < GetMemberCount() ? fields_.members[index] : nullptr;
}

// Gives the position among the users, which can be class references as well as classes, or -1.
int EquivalenceClass::FindParent(const Object* object) const {
  const auto found = std::ranges::find(fields_.users, object);
  return found == fields_.users.end() ? -1 : static_cast<int>(found - fields_.users.begin());
}

std::vector<EquivalenceClassReference*> EquivalenceClass::GetUsingEquivalenceClassReferences() const {
  std::vector<EquivalenceClassReference*> references;
  for (Object* const user : fields_.users) {
    if (auto* const reference = ObjectCast<EquivalenceClassReference>(user)) references.push_back(reference);
  }
  return references;
}

// Lists the cut of this class first and then those of the classes below. Two classes with the same
// cut list it twice, and each class tested may walk its own members again.
std::vector<WrapCut*> EquivalenceClass::GetWrapCuts() const {
  std::vector<WrapCut*> cuts;
  const auto add = [&cuts](const EquivalenceClass& equivalenceClass) {
    WrapCut* cut = nullptr;
    if (equivalenceClass.IsWrapCutClass(&cut)) cuts.push_back(cut);
  };
  add(*this);
  for (Object* const member : GetAllMembers()) {
    if (const auto* const below = ObjectCast<EquivalenceClass>(member)) add(*below);
  }
  return cuts;
}

std::vector<Relation*> EquivalenceClass::GetHeadReferenceRelations(std::optional<QOR::RelationType> type) const {
  if (!fields_.head) return {};
  return type ? fields_.head->CollectRelationsOfType(*type) : fields_.head->GetRelations();
}

// Pairs without a reference or class are skipped and repeats are dropped, so positions in the
// result do not match those in the input.
std::vector<EquivalenceClass*> EquivalenceClass::FindEquivalenceClassesOfRefDefPairs(
    Interaction* interaction, const std::vector<RefDefPair>& pairs) {
  std::vector<EquivalenceClass*> classes;
  for (const RefDefPair& pair : pairs) {
    const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(pair.entity, pair.instance);
    EquivalenceClass* const first = reference ? reference->GetEquivalenceClass(0) : nullptr;
    if (first && std::ranges::count(classes, first) == 0) classes.push_back(first);
  }
  return classes;
}

// Capitals or small letters tell how the object is placed: a reference with an instance and id 12
// becomes "R(id:12)". The object must not be null, since its id is read.
std::string EquivalenceClass::GetDebugLabel(const Object* object) {
  std::string label;
  if (const auto* const reference = ObjectCast<Reference>(object)) {
    label = reference->GetInstance() || reference->IsEntityInBody(QORBody()) ? "R" : "r";
  } else if (const auto* const equivalenceClass = ObjectCast<EquivalenceClass>(object)) {
    constexpr const char* kPlaced[] = {"IC", "SP", "SA", "SC", "SD", "SS", "SPROJ"};
    constexpr const char* kOfPart[] = {"ic", "sp", "sa", "sc", "sd", "ss", "sproj"};
    // The class type is used as an index, so both tables must keep the order of the enum and grow
    // with it.
    label = (equivalenceClass->GetPart().IsNull() ? kPlaced : kOfPart)[equivalenceClass->GetClassType()];
  } else {
    label = "ER";
  }
  return label + "(id:" + std::to_string(object->GetId()) + ")";
}

// Only the kind of geometry matters here; the definition is filled on the way and dropped.
DimSysGType EquivalenceClass::GetQSNGType() const {
  GeometryDefinition definition;
  DimSysGType type = DimSysGTypeSet;  // which no common geometry is
  Geometry::ConvertClassToGType(GetGeometryDefinition(definition), &type);
  return type;
}

}  // namespace VOVERAD019

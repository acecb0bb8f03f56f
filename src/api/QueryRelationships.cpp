// Whether classes, relations and what was found can be changed as the host is about to.

#include <algorithm>

#include "adaptors/kernel/KernelRecords.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "common/Lists.h"
#include "geometry/Tolerances.h"
#include "host/Operations.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundData.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019::Implementation {
namespace {

using Analyser = EquivalenceClassMemberAnalyser;

// A tag of 0 names no instance, which is fine; one that names something else is not.
bool FindInstance(const Interaction& interaction, int tag, VOVERAD019::Instance*& instance) {
  // Set in every case, so a null instance after a true return means that none was asked for.
  instance = tag ? Find<VOVERAD019::Instance>(interaction, tag) : nullptr;
  return instance || !tag;
}

// Tries one object on an analyser that the caller owns. A caller with several members passes the
// same analyser each time, so that each is judged along with those before it.
ResultType CheckNewMember(const Interaction& interaction, Analyser& analyser, int member, int instanceTag) {
  auto* const object = Find<VOVERAD019::Object>(interaction, member);
  VOVERAD019::Instance* instance = nullptr;
  if (!object || !FindInstance(interaction, instanceTag, instance)) return ResultTypeNotFound;
  // Zero counts as success wherever results are tested here, so the value is defined even before
  // AddMember writes to it.
  ResultType result{};
  analyser.AddMember(object, instance, result);
  return result;
}

ResultType CheckMember(const Interaction& interaction, const EquivalenceClass& holder, int member, int instanceTag) {
  VOVERAD019::Instance* instance = nullptr;
  if (!FindInstance(interaction, instanceTag, instance)) return ResultTypeNotFound;
  // What the holder is asked about in the end. With an instance it is replaced below.
  const VOVERAD019::Object* object = Find<VOVERAD019::Object>(interaction, member);
  auto* const shared = Find<EquivalenceClass>(interaction, member);
  if (!shared && !Find<Reference>(interaction, member)) return ResultTypeNotFound;
  // An instance makes sense only with a class as the member; a plain reference together with one
  // is refused.
  if (instance && !shared) return ResultTypeMemberOfOtherPart;
  if (instance) {
    // Seen through an instance, a class is held by way of a reference to it, so that reference is
    // looked up and tested in place of the class. Exactly one must exist: with none or with two,
    // object becomes null and the answer is ResultTypeNotAMember.
    const auto seen = interaction.FindInEquivalenceClassReferenceMap(shared, instance);
    object = seen.size() == 1 ? seen.front() : nullptr;
  }
  return object && holder.HasMember(object) ? ResultTypeSuccess : ResultTypeNotAMember;
}

ResultType CheckMerge(const EquivalenceClass& first, const EquivalenceClass& second) {
  if (first.GetClassType() != second.GetClassType()) return ResultTypeClassTypesDiffer;
  // The direction is asked for only in classes of this type. As the types are equal by now,
  // testing the first is enough.
  if (first.GetClassType() == EquivalenceClassTypeSameProjection &&
      !AreDirsEqual(first.GetSameProjectionDirection(), second.GetSameProjectionDirection())) {
    return ResultTypeProjectionDirectionsDiffer;
  }
  // The analyser starts from the first class and takes in the members of the second one by one.
  // The merge is tried out on the analyser, not on the classes.
  Analyser analyser(first);
  // Must be set before the first member is added, since it affects how members are judged.
  analyser.SetIgnoreSameTypeParent(true);
  for (VOVERAD019::Object* const member : second.GetMembers()) {
    ResultType result{};
    // The first member that does not fit ends the check with its own result.
    if (!analyser.AddMember(member, nullptr, result)) return result;
  }
  return ResultTypeSuccess;
}

// What is the same whole has the same parts, if its geometry has them.
bool CanChangeType(const EquivalenceClass& shared, EquivalenceClassType wanted) {
  using enum EntityClass;
  // Only the class of the geometry is needed; the definition itself is required by the call and
  // then dropped.
  GeometryDefinition ignored;
  const EntityClass shape = shared.GetGeometryDefinition(ignored);
  // For the first four types the members must be identical as a whole, and their geometry must
  // have the part that is wanted.
  const auto isIdentical = [&](std::initializer_list<EntityClass> shapes) {
    return shared.IsIdenticalClass() && Contains(shapes, shape);
  };
  // A circle or torus can become any of the first four types, as each has a plane, an axis, a
  // centre and a size. A line has only an axis, and a sphere only a centre and a shape.
  switch (wanted) {
    case EquivalenceClassTypeSamePlane:
      return isIdentical({Plane, Torus, Circle});
    case EquivalenceClassTypeSameAxis:
      return isIdentical({Cylinder, Cone, Torus, Line, Circle, Ellipse});
    case EquivalenceClassTypeSameCentre:
      return isIdentical({Sphere, Torus, Circle, Ellipse, Point});
    case EquivalenceClassTypeSameShape:
      return isIdentical({Cylinder, Cone, Sphere, Torus, Circle});
    case EquivalenceClassTypeSameDirection:
      // A direction comes from a plane or an axis, so here the present type of the class decides
      // and not its geometry.
      return shared.GetClassType() == EquivalenceClassTypeSamePlane ||
             shared.GetClassType() == EquivalenceClassTypeSameAxis;
    case EquivalenceClassTypeSameProjection:
      // Only a class with a common centre can be loosened to a common projection.
      return shared.GetClassType() == EquivalenceClassTypeSameCentre;
    default:
      return false;
  }
}

}  // namespace

// Classes.

void QueryEquivalenceClassMembersAreValid(Interface& iface, EquivalenceClassType type, const Array<int>& members,
                                          const Array<int>* instances, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  // instances may be null, which means no instance for any member. If given, it must have one
  // entry for each member, with 0 for none.
  if (members.GetSize() == 0 || (instances && instances->GetSize() != members.GetSize())) return;
  Analyser analyser(type);
  // Set for this one type here, whereas a merge sets it for all types.
  analyser.SetIgnoreSameTypeParent(type == EquivalenceClassTypeSameProjection);
  for (int i = 0; i < members.GetSize(); ++i) {
    // One analyser serves the whole loop, so members are tested with each other and not just one
    // by one. The first failure is the answer.
    result = CheckNewMember(*interaction, analyser, members[i], instances ? instances->GetAt(i) : 0);
    if (result) return;
  }
}

void QueryEquivalenceClassCanAddMember(Interface& iface, int equivalenceClass, int member, int instance,
                                       ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const holder = Find<EquivalenceClass>(*interaction, equivalenceClass);
  result = ResultTypeNotFound;
  if (!holder) return;
  // Starting from the class makes the new member be judged with those it already has.
  Analyser analyser(*holder);
  result = CheckNewMember(*interaction, analyser, member, instance);
}

void QueryEquivalenceClassHasMember(Interface& iface, int equivalenceClass, int member, int instance,
                                    ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const holder = Find<EquivalenceClass>(*interaction, equivalenceClass);
  result = holder ? CheckMember(*interaction, *holder, member, instance) : ResultTypeNotFound;
}

void QueryEquivalenceClassHasMembers(Interface& iface, int equivalenceClass, const Array<int>& members,
                                     const Array<int>& instances, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const holder = Find<EquivalenceClass>(*interaction, equivalenceClass);
  result = ResultTypeNotFound;
  // instances is required here and must match members in number; an entry of 0 stands for no
  // instance.
  if (!holder || members.GetSize() == 0 || members.GetSize() != instances.GetSize()) return;
  for (int i = 0; i < members.GetSize(); ++i) {
    result = CheckMember(*interaction, *holder, members[i], instances[i]);
    // Stops at the first member that fails, so success means that the class has them all.
    if (result) return;
  }
}

void QueryEquivalenceClassesCanMerge(Interface& iface, int firstClass, int secondClass, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const first = Find<EquivalenceClass>(*interaction, firstClass);
  const auto* const second = Find<EquivalenceClass>(*interaction, secondClass);
  // A class cannot merge with itself, and a flag other than 0 is refused before the classes are
  // compared.
  result = flag || !first || !second || first == second ? ResultTypeNotFound : CheckMerge(*first, *second);
}

void QueryObjectIsRelationEquivalenceClassOrDimension(Interface& iface, int tag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const bool isOne = Find<VOVERAD019::Relation>(*interaction, tag) || Find<EquivalenceClass>(*interaction, tag) ||
                     Find<VOVERAD019::Dimension>(*interaction, tag);
  result = isOne ? ResultTypeSuccess : ResultTypeNotFound;
}

// Offsets that one edit can change together.
void QueryOffsetRelationsAreEditable(Interface& iface, const Array<int>& relations, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // The size of the first offset, empty until one has passed the other tests.
  std::optional<double> shared;
  const bool areEditable =
      relations.GetSize() > 0 && std::ranges::all_of(relations, [&](int tag) {
        auto* const relation = Find<VOVERAD019::Relation>(*interaction, tag);
        if (!relation || relation->GetIsDangling() || relation->GetRelationType() != RelationTypeOffset) return false;
        // An offset that an operation already holds cannot be edited with the others.
        if (!relation->IsReferenceCombinationValid() || interaction->ObjectIsInOperation(relation, false)) return false;
        // The sign is dropped, so offsets of 5 and -5 can be edited together, but 5 and 6 cannot.
        const double value = std::abs(relation->GetValue());
        if (!shared) shared = value;
        // Each value is compared with the first, so the spread stays within one tolerance of it.
        return IsEqualLinear(value, *shared);
      });
  result = areEditable ? ResultTypeSuccess : ResultTypeNotFound;
}

// What was found.

void QueryFoundEquivalenceClassCanChangeType(Interface& iface, int foundData, EquivalenceClassType type, int flag,
                                             ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  const auto* const record = Find<VOVERAD019::FoundData>(*interaction, foundData);
  // The record may hold an object of another kind. The cast then gives null, which is answered
  // like a missing record.
  const auto* const shared = record ? dynamic_cast<EquivalenceClass*>(record->GetQORObject()) : nullptr;
  // This relies on the order of the enum: types from SameDirection onwards cannot be changed
  // further. A new type must be placed with that in mind.
  if (flag || !shared || shared->GetClassType() >= EquivalenceClassTypeSameDirection) return;
  result = CanChangeType(*shared, type) ? ResultTypeSuccess : ResultTypeClassTypeUnfit;
}

void QueryFoundDataCanChangeState(Interface& iface, int foundData, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const record = Find<VOVERAD019::FoundData>(*interaction, foundData);
  // The value can change state only if the record says that it can be relaxed.
  result = !record ? ResultTypeNotFound : record->CanRelaxValue() ? ResultTypeSuccess : ResultTypeNotAllowed;
}

void QueryFoundDataCanAddMember(Interface& iface, int foundData, int entity, int instance, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const record = Find<VOVERAD019::FoundData>(*interaction, foundData);
  const VOVERAD019::Object* const member = Analyser::FindMemberFromTags(*interaction, entity, instance);
  // Both must be found before the record is asked. Its own answer is then passed on.
  result = record && member ? record->CheckMember(member) : ResultTypeNotFound;
}

void QueryGeometricFindLevelsAreSupported(Interface& iface, const GeometricFindData& data, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  const GeometricFindOptions& options = *interaction->GetGeometricFindOptions();
  for (int type = 0; type < GeometricFindRelationshipTypeMax; ++type) {
    for (int geometry = 0; geometry < GeometricFindGeometryTypeMax; ++geometry) {
      const GeometricFindLevel present =
          options.GetFindLevel(GeometricFindRelationshipType(type), GeometricFindGeometryType(geometry));
      // Refuses data that marks a pair of relationship and geometry as not supported while the
      // present options do support it. Any other difference in level passes.
      if (data.levels[type][geometry] == GeometricFindLevelNotSupported && present != GeometricFindLevelNotSupported) {
        result = ResultTypeFindLevelNotSupported;
      }
    }
  }
}

void QueryFoundRelationshipIndexIsValid(Interface& iface, int index, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  // The index is signed, and the comparison with the size below covers only the upper end.
  if (index < 0) return;
  const FoundRelationshipInformation* const information = interaction->GetFoundRelationshipInformation();
  // The stored information comes first if there is any, and the finder of the interaction is asked
  // only without it. An index is therefore valid only for the list that is current.
  const GeometricFinder* const finder =
      information ? information->GetGeometricFinder() : interaction->GetRelationshipFinder().GetGeometricFinder();
  if (!finder) {
    // No finder is told apart from an index out of range, which keeps ResultTypeNotFound. With
    // three relationships found, 0 to 2 are valid.
    result = ResultTypeFailed;
  } else if (index < static_cast<int>(finder->GetFoundRelationships().size())) {
    result = ResultTypeSuccess;
  }
}

namespace {

using Information = FoundRelationshipInformation;

// Every member once, and none left out. Without any grouping all is well.
ResultType CheckMembers(const Information& information, const Information::Groupings& groups) {
  // The set holds distinct units and count holds all that were given. Both are needed, as they
  // differ when a unit repeats in self symmetry.
  Information::MemberDataSet members;
  int count = 0;
  for (const auto& group : groups) {
    // An empty group is refused, while an empty list of groups passes.
    if (group.empty()) return ResultTypeNotFound;
    for (const RelationshipMemberDataUnit& unit : group) {
      if (!members.insert(unit).second && !information.GetIsSelfSymmetry()) return ResultTypeMemberRepeated;
    }
    count += static_cast<int>(group.size());
  }
  if (information.GetIsSelfSymmetry()) {
    // Self symmetry takes no grouping or exactly two units in all, which may be the same unit
    // twice.
    if (count != 0 && count != 2) return ResultTypeNotFound;
  } else if (count > 0 && count != information.GetNumberOfMemberData()) {
    // With four members known, five units are too many and three too few.
    return count > information.GetNumberOfMemberData() ? ResultTypeTooManyMembers : ResultTypeTooFewMembers;
  }
  // The right number could still be made of the wrong units, so the set is compared with what the
  // information holds. It is empty only when nothing was given.
  return members.empty() ? ResultTypeSuccess : information.AreMemberDataIdenticalWith(members);
}

// A group sees each instance through one of its members.
bool HasRepeatedInstance(const Interaction& interaction, const GeometricFinder& finder,
                         const std::vector<RelationshipMemberDataUnit>& group) {
  const std::vector<FoundRelationship*>& relationships = finder.GetFoundRelationships();
  // Filled across the whole group, so an instance repeats if two members of the group reach it, or
  // one member reaches it twice.
  std::set<VOVERAD019::Instance*, TaggedEntityPtrLessThan> seen;
  return std::ranges::any_of(group, [&](const RelationshipMemberDataUnit& unit) {
    // The index comes from the caller, so both ends are tested before it is used to read
    // relationships. Units that are no found relationship cannot repeat an instance here and are
    // passed over.
    const bool isRelationship = unit.type == RelationshipMemberTypeFoundRelationship && unit.index >= 0 &&
                                unit.index < static_cast<int>(relationships.size());
    if (!isRelationship) return false;
    const FoundRelationshipMember member(relationships[unit.index],
                                         Find<VOVERAD019::Instance>(interaction, unit.instance));
    return std::ranges::any_of(member.GetInstances(), [&](VOVERAD019::Instance* instance) {
      // insert does the recording and the test in one step. Members without an instance are
      // ignored.
      return instance && !seen.insert(instance).second;
    });
  });
}

}  // namespace

void QueryFoundRelationshipMemberDataAreValid(Interface& iface, int foundRelationshipInformation,
                                              const Array<Array<RelationshipMemberData>>& groups, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeSuccess;
  // A tag that names no object at all passes, while one that names an object of another kind is
  // refused below.
  if (!Find<VOVERAD019::Object>(*interaction, foundRelationshipInformation)) return;
  const auto* const information = Find<Information>(*interaction, foundRelationshipInformation);
  result = ResultTypeNotFound;
  if (!information) return;
  Information::Groupings groupings;
  // The host arrays are copied into the vectors that the helpers work on.
  for (const Array<RelationshipMemberData>& group : groups) groupings.emplace_back(group.begin(), group.end());
  result = CheckMembers(*information, groupings);
  const GeometricFindRelationshipType type = information->GetFoundRelationshipType();
  const GeometricFinder* const finder = information->GetGeometricFinder();
  // Instances are compared only once the members themselves are in order. Without a finder there
  // are no relationships to look into, and self symmetry, coplaxis and symmetric relationships are
  // exempt.
  if (result || !finder || information->GetIsSelfSymmetry() || type == GeometricFindRelationshipTypeCoplaxis ||
      type == GeometricFindRelationshipTypeSymmetric) {
    return;
  }
  const bool isRepeated = std::ranges::any_of(
      groupings, [&](const auto& group) { return HasRepeatedInstance(*interaction, *finder, group); });
  if (isRepeated) result = ResultTypeMemberOfOtherPart;
}

}  // namespace VOVERAD019::Implementation

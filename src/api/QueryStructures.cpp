// Whether structures can be given a behaviour or rigid groups. Each entry answers with its result alone.

#include <algorithm>
#include <set>

#include "api/Entries.h"
#include "api/InputChecks.h"
#include "features/patterns/StaticStructureAnalyser.h"

namespace VOVERAD019::Implementation {
namespace {

using MemberObjectType = StructureObject::MemberObjectType;

// An occurrence counts when it holds this one object and nothing else, compared by address. With
// occurrences {A} and {B, C}, A passes while B and C fail.
bool IsOnlyMember(const StructureObject& structure, const Object* object) {
  return std::ranges::any_of(structure.GetStructureMembers(), [object](const std::vector<Object*>& occurrence) {
    return occurrence.size() == 1 && occurrence.front() == object;
  });
}

// Gathers the tags of all groups into one set, then analyses the structure around the first tag
// and asks whether it holds the whole set.
bool AreMembersOfOneStructure(Interaction& interaction, const Array<Array<int>>& groups) {
  std::set<int> tags;
  for (const Array<int>& group : groups) {
    for (const int tag : group) {
      const auto* const object = Find<Object>(interaction, tag);
      const bool canBeHeld =
          object && (object->GetType() == ObjectTypeMirror || object->GetType() == ObjectTypeReference);
      // Insertion fails for a tag seen before, in the same group or an earlier one, so {1, 2} and
      // {2} are refused at the second 2.
      if (!canBeHeld || !tags.insert(tag).second) return false;
    }
  }
  // Has to come before groups[0][0] is read below.
  if (groups.GetSize() == 0 || groups[0].GetSize() == 0) return true;
  // The dereference relies on the loop above, which has already returned false for a tag without
  // an object.
  const StaticStructureAnalyser structure(*Find<Object>(interaction, groups[0][0]),
                                          StructureAnalysisType::PersistentMirrors, interaction);
  // std::ranges::includes needs both ranges sorted, which std::set provides for members and tags
  // alike.
  std::set<int> members;
  for (const Object* const member : structure.GetAllMembersOfStructure()) members.insert(member->GetTag());
  return std::ranges::includes(members, tags);
}

}  // namespace

// The other object is the one whose spacing is to change: the structure itself, or a member that stands for all.
void QueryStructureBehaviourIsValid(Interface& iface, int structureObject, int otherObject,
                                    StructureObjectBehaviourType behaviour, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Stands as the answer for whatever no branch below accepts, not just for objects that are
  // missing.
  result = ResultTypeNotFound;
  const auto* const structure = Find<StructureObject>(*interaction, structureObject);
  const auto* const other = Find<StructureObject>(*interaction, otherObject);
  // A zero tag means that no other object is given; a tag that is not zero must lead to a
  // structure.
  if (!structure || (otherObject && !other)) return;
  const MemberObjectType members = structure->GetMemberObjectType();
  // A change of spacing needs the other object: the structure itself or, where the members are
  // structures, one that is alone in its occurrence. Any other behaviour is valid only without
  // one. So a change of spacing with otherObject 0 stays ResultTypeNotFound.
  const bool changesSpacing = behaviour == StructureObjectBehaviourTypeChangeSpacing;
  if (members == MemberObjectType::Mixed) {
    result = ResultTypeNotAllowed;
  } else if (!changesSpacing ? !other
                             : other == structure || (other && members == MemberObjectType::Structures &&
                                                      IsOnlyMember(*structure, other))) {
    result = ResultTypeSuccess;
  }
}

void QueryStructureGroupsAreValid(Interface& iface, const Array<Array<int>>& groups, ResultType& result) {
  Answer(iface, result, [&groups](Interaction& interaction) { return AreMembersOfOneStructure(interaction, groups); });
}

}  // namespace VOVERAD019::Implementation

// What the finder is about to relate, as the host sees and changes it in its callback.

#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "common/Lists.h"
#include "host/Operations.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundRelationshipInformation.h"
#include "relations/finder/FoundRelationship.h"

namespace VOVERAD019::Implementation {
namespace {

using Information = FoundRelationshipInformation;
using Symmetry = GeometricFinder::SymmetricMembersInfo;

// Used for the members of a found relationship and for those of the groupings, so the host gets
// both in the same form.
RelationshipMemberData MemberToHost(const RelationshipMemberDataUnit& unit) {
  RelationshipMemberData data;
  data.index = unit.index;
  data.instance = unit.instance;
  data.type = unit.type;
  return data;
}

// Of the finder that is calling back, or did last. Null, with a code, when there is none at the index.
const FoundRelationship* FindRelationship(const EntryScope& entry, int index) {
  // The entry is tested before BaseOf looks into it. Information and finder can each be null, so
  // every link is tested before the next is followed.
  const Information* const information = entry ? BaseOf(entry)->GetFoundRelationshipInformation() : nullptr;
  const GeometricFinder* const finder = information ? information->GetGeometricFinder() : nullptr;
  // With three relationships the indices 0 to 2 pass, while -1 and 3 are refused. The size is cast
  // so that both sides of the comparison are signed.
  if (finder && index >= 0 && index < static_cast<int>(finder->GetFoundRelationships().size())) {
    return finder->GetFoundRelationships()[index];
  }
  // An entry that does not hold is not refused a second time here.
  if (entry) entry.Refuse(ResultTypeNotFound);
  return nullptr;
}

// Each plane by its one reference. False at the first that has none, or several.
bool GetPlaneReference(const EntryScope& entry, const RefDefPair& plane, int& reference) {
  // The host can be given one tag only, so several references for the same entity and instance are
  // as useless as none. The output is written only on success.
  const std::vector<Reference*> references = BaseOf(entry)->FindAllInReferenceMap(plane.entity, plane.instance);
  if (references.size() != 1) return false;
  reference = TagOf(references.front());
  return true;
}

// The same planes for the same groups; what is its own image may be left out.
bool IsSameInformation(const std::vector<Symmetry>& present, const std::vector<Symmetry>& given) {
  // Contained both ways, so order does not matter. With (0, 1, P) and (2, 2, Q) present, (0, 1, P)
  // alone is accepted because group 2 is its own image. Leaving out (0, 1, P) fails the first
  // half, and adding (0, 3, P) fails the second.
  return std::ranges::all_of(present,
                             [&](const Symmetry& symmetry) {
                               return symmetry.first == symmetry.second || Contains(given, symmetry);
                             }) &&
         std::ranges::all_of(given, [&](const Symmetry& symmetry) { return Contains(present, symmetry); });
}

}  // namespace

// Takes an index into the finder's list, not the number of an information. The Max value stands
// for no answer, and the reason is in the result.
GeometricFindRelationshipType FoundRelationshipGetType(EntryHandle& handle, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  const FoundRelationship* const found = FindRelationship(entry, index);
  return found ? found->GetType() : GeometricFindRelationshipTypeMax;
}

// Appended.
void FoundRelationshipGetMembers(EntryHandle& handle, int index, Array<RelationshipMemberData>& members,
                                 ResultType& result) {
  const EntryScope entry(handle, result);
  const FoundRelationship* const found = FindRelationship(entry, index);
  // The host's array is untouched when there is no such relationship.
  if (!found) return;
  for (const FoundRelationshipMember& member : found->GetMembers()) {
    // A found member is first made into a unit, the one form that MemberToHost takes.
    members.Add(MemberToHost(RelationshipMemberDataUnit(member)));
  }
}

// Here the information itself is named, where FoundRelationshipGetType counts through the finder's
// list. Max again stands for no answer.
GeometricFindRelationshipType FoundRelationshipInformationGetType(EntryHandle& handle, int information,
                                                                  ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const told = entry.Find<Information>(information);
  return told ? told->GetFoundRelationshipType() : GeometricFindRelationshipTypeMax;
}

// There is no result to put a code in, so false means either that the find is not of this kind or
// that the information was not to be had. This is why it uses Get after testing the entry, where
// the other calls use Find.
bool FoundRelationshipInformationGetIsPreConfigureFind(EntryHandle& handle, int information) {
  const EntryScope entry(handle);
  const auto* const told = entry ? entry.Get<Information>(information) : nullptr;
  return told && told->GetIsPreConfigureFind();
}

void FoundRelationshipInformationGetIndices(EntryHandle& handle, int information, Array<int>& indices,
                                            ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const told = entry.Find<Information>(information);
  // The host's array is only touched once the information is found.
  if (told) VOVERAD019::ToHost(told->GetRelationshipIndices(), &indices);
}

void FoundRelationshipInformationGetMemberGroupings(EntryHandle& handle, int information,
                                                    Array<Array<RelationshipMemberData>>& groupings,
                                                    ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const told = entry.Find<Information>(information);
  if (!told) return;
  // Emptied after the lookup, so a refused call leaves the host's groupings as they were.
  groupings.RemoveAll();
  for (const auto& units : told->GetMemberGroupings()) {
    Array<RelationshipMemberData> group;
    // Groups and members keep their order, and a group without members still gets its place, so
    // the position of a group is the same on both sides.
    for (const RelationshipMemberDataUnit& unit : units) group.Add(MemberToHost(unit));
    groupings.Add(group);
  }
}

void FoundRelationshipInformationSetMemberGroupings(EntryHandle& handle, int information,
                                                    const Array<Array<RelationshipMemberData>>& groupings,
                                                    ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const told = entry.Find<Information>(information);
  if (!told) return;
  Information::Groupings groups;
  // Each inner list is built from the range of the host's group, every member being converted to a
  // unit on the way. Order and empty groups are kept.
  for (const Array<RelationshipMemberData>& group : groupings) groups.emplace_back(group.begin(), group.end());
  // Handed over in one piece after all groups are converted, so the information never holds half
  // of the new groupings.
  told->SetMemberGroupings(groups);
}

void FoundRelationshipInformationGetSymmetryInfo(EntryHandle& handle, int information,
                                                 Array<RelationshipSymmetryData>& symmetries, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const told = entry.Find<Information>(information);
  // An information without symmetries ends here without a refusal, before the array is touched.
  if (!told || told->GetSymmetryInfoData().empty()) return;
  symmetries.RemoveAll();
  for (const Symmetry& symmetry : told->GetSymmetryInfoData()) {
    RelationshipSymmetryData data;
    // The plane is stored as entity and instance, and the host knows it by a reference tag. The
    // first plane without exactly one reference ends the call, and the array then holds the
    // symmetries before it.
    if (!GetPlaneReference(entry, symmetry.plane.first, data.planeReference)) {
      entry.Refuse(ResultTypeFailed);
      return;
    }
    data.instance = TagOf(symmetry.plane.second);
    data.sideOneGroup = symmetry.first;
    data.sideTwoGroup = symmetry.second;
    symmetries.Add(data);
  }
}

void FoundRelationshipInformationSetSymmetryInfo(EntryHandle& handle, int information,
                                                 const Array<RelationshipSymmetryData>& symmetries,
                                                 ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  auto* const told = entry.Find<Information>(information);
  if (!told) return;
  std::vector<Symmetry> given;
  for (const RelationshipSymmetryData& data : symmetries) {
    // Every plane has to resolve before anything is stored, so one unknown reference leaves the
    // symmetries as they were.
    const auto* const plane = entry.Find<Reference>(data.planeReference, ResultTypeNotFound, ResultTypeNotFound);
    if (!plane) return;
    // The reverse of the getter: the two groups, then the plane as the reference's pair together
    // with the instance.
    given.push_back({data.sideOneGroup,
                     data.sideTwoGroup,
                     {plane->GetRefDefPair(), entry.Get<VOVERAD019::Instance>(data.instance)}});
  }
  // The host can confirm the symmetries, reorder them or drop groups that are their own image, but
  // cannot bring in a new plane or pair of groups. Anything else is refused and the present data
  // stay.
  if (IsSameInformation(told->GetSymmetryInfoData(), given)) {
    told->SetSymmetryInfoData(given);
  } else {
    entry.Refuse(ResultTypeNotFound);
  }
}

void FoundRelationshipInformationGetAuxiliaryReferences(EntryHandle& handle, int information, Array<int>& references,
                                                        ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const told = entry.Find<Information>(information);
  if (!told) return;
  references.RemoveAll();
  for (const RefDefPair& pair : told->GetAuxiliaryInfo()) {
    int reference = 0;
    // As with the symmetry planes, the first pair without exactly one reference ends the call,
    // here with a different code. References found before it stay in the array.
    if (!GetPlaneReference(entry, pair, reference)) {
      entry.Refuse(ResultTypeNotFound);
      return;
    }
    references.Add(reference);
  }
}

void FoundRelationshipInformationGetCoplaxisPlane(EntryHandle& handle, int information, double* position,
                                                  double* normal, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  // A missing information and one of another type get different codes, so the host can tell a
  // wrong number from a wrong question.
  const auto* const told = entry.Find<Information>(information, ResultTypeFailed);
  if (!told) return;
  // Only a coplaxis relationship has this plane. The check comes before either output is written,
  // so position and normal stay as they were on a refusal.
  if (told->GetFoundRelationshipType() != GeometricFindRelationshipTypeCoplaxis) {
    entry.Refuse(ResultTypeNotFound);
    return;
  }
  VOVERAD019::ToHost(told->GetCoplaxisPlanePosition(), position);
  VOVERAD019::ToHost(told->GetCoplaxisPlaneNormal(), normal);
}

}  // namespace VOVERAD019::Implementation

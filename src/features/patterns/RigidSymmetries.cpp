// Mirrors between whole rigid groups.

#include <algorithm>

#include "features/patterns/StructureAnalyser.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

using ReferenceGroup = StructureAnalyser::ReferenceGroup;

// The result points into the given vector, so it must not outlive or survive a change of it. The
// first group with the member wins; null means that none has it.
const ReferenceGroup* FindGroup(const std::vector<ReferenceGroup>& groups, const Reference* member) {
  const auto found =
      std::ranges::find_if(groups, [member](const ReferenceGroup& group) { return std::ranges::count(group, member); });
  return found == groups.end() ? nullptr : &*found;
}

// By position: whether the group is there, on the first side that has any of it.
std::vector<bool> FindPositions(const std::vector<ReferenceGroup>& sides, const std::set<Reference*>& group) {
  // For sides {a, b} and {c, d}, a group of d alone gives {false, true}: the first side has none
  // of it and is passed over. Empty when no side has any, so a caller that loops over the
  // positions does nothing.
  for (const ReferenceGroup& side : sides) {
    std::vector<bool> isThere;
    for (Reference* const member : side) isThere.push_back(member && group.contains(member));
    if (std::ranges::count(isThere, true)) return isThere;
  }
  return {};
}

}  // namespace

// Null and objects other than references give false. Being used by a mirror is not enough, since
// members are used as well; the mirror must name this reference as its plane.
bool StructureAnalyser::IsMirrorPlaneReference(const Object* object) {
  const auto* const reference = dynamic_cast<const Reference*>(object);
  return reference && std::ranges::any_of(reference->GetUsingObjects(), [reference](const Object* user) {
           const auto* const mirror = dynamic_cast<const Mirror*>(user);
           return mirror && mirror->GetMirrorPlaneReference() == reference;
         });
}

// The pointers lead into tables_ and hold only as long as that is not rebuilt.
std::vector<const StructureAnalyser::Table*> StructureAnalyser::GetTablesOfMirror(const Mirror& mirror) const {
  std::vector<const Table*> tables;
  for (const Table& table : tables_) {
    const auto* const other = dynamic_cast<const Mirror*>(table.object);
    if (other && IsSameMirror(mirror, *other)) tables.push_back(&table);
  }
  return tables;
}

// Widens a symmetry of two references to the groups around them, keeping only positions that both
// groups cover. With table sides {a, b, c} and {d, e, f} and groups {a, b} and {d, e, f}, position
// 2 fails for the first group, which leaves {a, b} and {d, e}. There is no result when either
// reference is in no group.
std::optional<StructureAnalyser::RigidSymmetry> StructureAnalyser::GetRigidGroupSymmetry(
    const Symmetry& symmetry, const std::vector<ReferenceGroup>& groups) const {
  const ReferenceGroup* const first = FindGroup(groups, symmetry.second.first);
  const ReferenceGroup* const second = FindGroup(groups, symmetry.second.second);
  if (!first || !second) return std::nullopt;
  const std::set<Reference*> firstGroup(first->begin(), first->end()), secondGroup(second->begin(), second->end());
  RigidGroup sides[2];
  for (const Table* const table : GetTablesOfMirror(*symmetry.first)) {
    const std::vector<bool> ofFirst = FindPositions(table->referenceGroups, firstGroup);
    const std::vector<bool> ofSecond = FindPositions(table->referenceGroups, secondGroup);
    for (std::size_t i = 0; i < std::min(ofFirst.size(), ofSecond.size()); ++i) {
      if (!ofFirst[i] || !ofSecond[i]) continue;
      // Filled by side of the table, not by group, so the order of the two may differ from that in
      // the given symmetry.
      for (int side = 0; side < 2; ++side) sides[side].insert(table->referenceGroups[side][i]);
    }
  }
  for (RigidGroup& side : sides) side.erase(nullptr);
  RigidSymmetry found{symmetry.first, {KeepReferences(sides[0]), KeepReferences(sides[1])}};
  auto& [a, b] = found.second;
  const auto idsOf = [](const ReferenceGroup& group) {
    std::vector<int> ids;
    for (const Reference* const member : group) ids.push_back(member->GetId());
    return std::pair(ids.size(), ids);
  };
  // Gives a pair one order, whichever side the table lists first: fewer members come first, then
  // the lower ids. Two members go before three, and ids {4, 9} before {5, 6}.
  if (idsOf(b) < idsOf(a)) std::swap(a, b);
  return found;
}

// The way back from GetRigidGroupSymmetry, to symmetries of single references. It is all or
// nothing: one member without an image empties the answer.
std::vector<StructureAnalyser::Symmetry> StructureAnalyser::SplitRigidGroupSymmetry(
    const RigidSymmetry& symmetry) const {
  std::vector<Symmetry> symmetries;
  ReferenceGroup images = symmetry.second.second;
  const std::vector<const Table*> tables = GetTablesOfMirror(*symmetry.first);
  for (Reference* const member : symmetry.second.first) {
    const bool isFound = std::ranges::any_of(tables, [&](const Table* table) {
      Symmetry single;
      const auto image = std::ranges::find(images, GetSymmetryOfReference(*table, member, single));
      if (image == images.end()) return false;
      // An image that is used up cannot serve a second member, so the pairs stay one to one.
      images.erase(image);
      symmetries.push_back(single);
      return true;
    });
    if (!isFound) return {};
  }
  return symmetries;
}

// The cast drops nulls and structures, so callers may rely on references without gaps.
StructureAnalyser::ReferenceGroup StructureAnalyser::KeepReferences(const RigidGroup& group) {
  ReferenceGroup references;
  for (Object* const object : group) {
    if (auto* const reference = dynamic_cast<Reference*>(object)) references.push_back(reference);
  }
  return references;
}

// Entities without a reference belong to no structure. One that is moved in its part, or seen in an instance, may
// belong to it the other way; placed twice it does not move as one.
StructureAnalyser::RigidGroup StructureAnalyser::GetOperationRigidGroup() const {
  std::vector<RefDefPair> pairs;
  BaseOf(interaction_).GetOperationsManager()->GetRigidGroupRefDefPairs(pairs);
  RigidGroup group;
  for (const auto& [entity, instance] : pairs) {
    const std::vector<Reference*> references = Reference::FindInteractionReferences(&interaction_, entity);
    std::set<const Instance*> places = {instance};
    if (!instance) std::ranges::transform(references, std::inserter(places, places.end()), &Reference::GetInstance);
    // A reference outside instances contributes null, which would make a single instance look like
    // two places.
    places.erase(nullptr);
    for (Reference* const reference : references) {
      if (!reference->GetInstance() || places == std::set<const Instance*>{reference->GetInstance()}) {
        group.insert(reference);
      }
    }
  }
  return group;
}

RCDataForStructureObject StructureAnalyser::MakeRCData(const std::vector<ReferenceGroup>& groups, int whole,
                                                       const Reference* plane) {
  // Each group becomes one occurrence in the same order, so that whole still refers to the right
  // one.
  const StructureObject::Occurrences occurrences = [&groups] {
    StructureObject::Occurrences objects;
    for (const ReferenceGroup& group : groups) objects.emplace_back(group.begin(), group.end());
    return objects;
  }();
  RCDataForStructureObject data;
  StructureObject::GetOccurrenceRefDefPairs(data.subsets, occurrences, whole);
  // The id is that of the plane; 0 stands for none.
  data.structureObjectId = plane ? plane->GetId() : 0;
  return data;
}

}  // namespace VOVERAD019

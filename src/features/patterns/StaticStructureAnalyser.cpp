/*
 * Gathers what hangs together with an object through mirrors and works out its symmetries and
 * which of its references move as one. The constructor walks from references to mirrors and on to
 * their references, sorts what it finds into lists and builds tables from them if all structures
 * are mirrors. Later calls rely on those lists, so collecting has to come first. Rigid groups from
 * several sources are merged before the base class derives what they imply, whereas the data for a
 * single reference starts from the sides in the tables. The analysis type decides which mirrors
 * are followed from a reference.
 */
#include "features/patterns/StaticStructureAnalyser.h"

#include <algorithm>
#include <deque>

#include "configure/ConfigureManagerBase.h"
#include "diagnostics/StageTimer.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

void AddOnce(std::vector<StructureObject*>& objects, StructureObject* object) {
  if (!std::ranges::count(objects, object)) objects.push_back(object);
}

}  // namespace

// One structure that is not a mirror is enough to skip the tables for all of them. Mirror planes
// arrive as references and so end up in allReferences_ too.
StaticStructureAnalyser::StaticStructureAnalyser(Object& object, StructureAnalysisType type, Interaction& interaction)
    : StructureAnalyser(interaction), type_(type) {
  CollectStructure(object);
  bool isMirrored = true;
  for (Object* const member : allMembers_) {
    if (auto* const reference = dynamic_cast<Reference*>(member)) {
      allReferences_.push_back(reference);
    } else if (auto* const mirror = dynamic_cast<Mirror*>(member)) {
      structureObjects_.push_back(mirror);
      if (mirror->GetStructureObjectParents().empty()) topLevelParents_.push_back(mirror);
    } else {
      isMirrored = false;  // by patterns too, which have no sides
    }
  }
  if (isMirrored) BuildTables();
}

StaticStructureAnalyser::~StaticStructureAnalyser() = default;

// From reference to reference, through every mirror that holds one.
void StaticStructureAnalyser::CollectStructure(Object& object) {
  // Without a start all lists stay empty.
  Reference* const start = FindStart(object);
  if (!start) return;
  std::set<Object*, TaggedEntityPtrLessThan> references, structures;
  std::deque<Reference*> waiting = {start};
  while (!waiting.empty()) {
    Reference* const reference = waiting.back();
    waiting.pop_back();
    // A reference can be queued by several mirrors. Dropping it on its second visit is what ends
    // the walk when mirrors lead back to each other.
    if (!references.insert(reference).second) continue;
    for (StructureObject* const top : GetTopLevelMirrorsOf(*reference)) {
      // The set is shared with the call, which adds the structures below the top; a top that is
      // already in it is not descended into again.
      if (structures.insert(top).second) top->CollectLeafReferencesAndStructureObjects(waiting, structures);
    }
  }
  // A plane may also be a member, or serve two mirrors, but must be listed once. Planes found here
  // are not walked from, so they draw in no further mirrors at this step.
  std::set<Object*, TaggedEntityPtrLessThan> seen = references;
  allMembers_.assign(references.begin(), references.end());
  for (Object* const structure : structures) {
    allMembers_.push_back(structure);
    const auto* const mirror = dynamic_cast<const Mirror*>(structure);
    Reference* const plane = mirror ? mirror->GetMirrorPlaneReference() : nullptr;
    if (plane && seen.insert(plane).second) allMembers_.push_back(plane);
  }
}

// A structure that has lost its references is reached from those that hold it.
Reference* StaticStructureAnalyser::FindStart(Object& object) const {
  // Tries in turn the object itself, the first leaf of the structure, the first leaf of a
  // top-level mirror above it and, for a mirror, its plane. Null when all of these fail.
  if (auto* const reference = dynamic_cast<Reference*>(&object)) return reference;
  const auto* const structure = dynamic_cast<const StructureObject*>(&object);
  if (!structure) return nullptr;
  std::vector<StructureObject*> parents;
  structure->GetTopLevelMirrors(parents);
  Reference* start = structure->GetFirstLeafReference();
  for (const StructureObject* const parent : parents) {
    if (!start) start = parent->GetFirstLeafReference();
  }
  const auto* const mirror = dynamic_cast<const Mirror*>(structure);
  return start || !mirror ? start : mirror->GetMirrorPlaneReference();
}

// A mirror held by no structure is its own top. Several mirrors of the reference can share a top,
// hence AddOnce.
std::vector<StructureObject*> StaticStructureAnalyser::GetTopLevelMirrorsOf(const Reference& reference) const {
  std::vector<StructureObject*> tops;
  for (Mirror* const mirror : GetMirrorsUsingReference(reference)) {
    std::vector<StructureObject*> parents;
    if (mirror->GetStructureObjectParents().empty()) parents = {mirror};
    mirror->GetTopLevelMirrors(parents);
    for (StructureObject* const parent : parents) AddOnce(tops, parent);
  }
  return tops;
}

std::vector<Mirror*> StaticStructureAnalyser::GetMirrorsUsingReference(const Reference& reference) const {
  std::vector<Mirror*> mirrors;
  for (Object* const user : reference.GetUsingObjects()) {
    auto* const mirror = dynamic_cast<Mirror*>(user);
    if (!mirror) continue;
    const bool isPersistent = mirror->IsPersistent();
    // The comparison covers both remaining types: for PersistentMirrors the right side is true and
    // persistent mirrors pass, for CreatedMirrors it is false and the others pass.
    if (type_ == StructureAnalysisType::AllMirrors ||
        isPersistent == (type_ == StructureAnalysisType::PersistentMirrors)) {
      mirrors.push_back(mirror);
    }
  }
  return mirrors;
}

// Patterns among the parents are left out, and type_ plays no part here.
std::vector<Mirror*> StaticStructureAnalyser::GetAnalysedParentMirrors(const StructureObject& object) const {
  std::vector<Mirror*> mirrors;
  for (StructureObject* const parent : object.GetStructureObjectParents()) {
    auto* const mirror = dynamic_cast<Mirror*>(parent);
    if (mirror && mirror->IsPersistent()) mirrors.push_back(mirror);
  }
  return mirrors;
}

// Going by id makes the choice independent of the order in which the mirrors were collected.
StructureObject* StaticStructureAnalyser::GetTopLevelParentOfStructureWithLowestID() const {
  const auto lowest = std::ranges::min_element(topLevelParents_, {}, &StructureObject::GetId);
  return lowest == topLevelParents_.end() ? nullptr : *lowest;
}

// Whatever the caller had in the list is discarded, even when the object is neither a reference
// nor a structure.
void StaticStructureAnalyser::GetTopLevelParentsOfObject(Object& object, std::vector<StructureObject*>& parents) const {
  parents.clear();
  if (const auto* const reference = dynamic_cast<const Reference*>(&object)) {
    parents = GetTopLevelMirrorsOf(*reference);
  } else if (const auto* const structure = dynamic_cast<const StructureObject*>(&object)) {
    structure->GetTopLevelMirrors(parents);
  }
}

std::vector<StructureAnalyser::Symmetry> StaticStructureAnalyser::FindMirrorSymmetries(const RefDefPair& pair) {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::StaticStructureAnalysis);
  std::vector<Symmetry> symmetries;
  // A pair without a reference gives an empty answer.
  const Reference* const reference = interaction_.FindInReferenceMap(pair, false);
  if (!reference) return symmetries;
  for (const Mirror* const mirror : GetMirrorsUsingReference(*reference)) {
    CollectSymmetriesOfMirror(*mirror, *reference);
  }
  // symmetries_ belongs to the whole analyser and may hold results for other references, so only
  // those that involve this one are copied.
  std::ranges::copy_if(symmetries_, std::back_inserter(symmetries),
                       [&](const Symmetry& symmetry) { return SymmetryInvolves(symmetry, reference, true); });
  return symmetries;
}

// Also of what the host holds rigid, and of bodies that one coordinate system carries.
std::vector<StructureAnalyser::ReferenceGroup> StaticStructureAnalyser::FindImpliedRigidObjectGroups() {
  Interaction::ObjectGroups groups;
  if (StructureObject* const top = GetTopLevelParentOfStructureWithLowestID()) {
    groups = interaction_.GetRigidObjectGroupsOfObject(top);
  }
  std::vector<RigidGroup> given;
  for (const std::vector<Object*>& group : groups) given.emplace_back(group.begin(), group.end());
  RigidGroup moved = GetOperationRigidGroup();
  // The operation may also move things outside this structure, which must not enter its groups.
  std::erase_if(moved, [this](Object* object) { return !std::ranges::count(allReferences_, object); });
  given.push_back(moved);
  AddCoordinateSystemGroups(given);
  // Nulls have to go before the next step, which looks at sizes: a null beside a plane would count
  // as two members and keep the group alive.
  for (RigidGroup& group : given) group.erase(nullptr);
  std::erase_if(given, [](const RigidGroup& group) {
    return group.empty() || (group.size() == 1 && IsMirrorPlaneReference(*group.begin()));
  });
  // The sources are independent, so one reference can be in groups of several of them.
  MergeRigidGroups(given);

  // The list is used again as input for the next call. Without clearing it, the groups from the
  // interaction would be passed a second time beside the merged ones.
  groups.clear();
  for (const RigidGroup& group : given) groups.emplace_back(group.begin(), group.end());
  std::vector<ReferenceGroup> implied;
  for (const RigidGroup& group : GetImpliedRigidObjectGroups(groups, false)) implied.push_back(KeepReferences(group));
  return implied;
}

// Puts references with the same carrier into one group. Adds nothing when there is no update
// manager or no configure manager.
void StaticStructureAnalyser::AddCoordinateSystemGroups(std::vector<RigidGroup>& groups) const {
  const UpdateManager* const updates = interaction_.GetUpdateManager();
  const ConfigureManagerBase* const manager = updates ? updates->GetConfigureManager() : nullptr;
  if (!manager) return;
  std::map<CoordinateSystem*, RigidGroup, TaggedEntityPtrLessThan> carried;
  for (Reference* const reference : allReferences_) {
    const int entity = reference->GetEntityTag();
    CoordinateSystem* carrier = nullptr;
    // A carrier of the entity's own body settles the matter; the auxiliary bodies are consulted
    // only without one.
    if (manager->IsEntityOnBodyWithCoordinateSystem(entity, &carrier) && carrier) {
      carried[carrier].insert(reference);
      continue;
    }
    for (const CoordinateSystem* const frame : manager->GetCoordinateSystemsOnAuxiliaryBodyOfEntity(entity)) {
      CoordinateSystem::EntityType type{};
      if (!frame->GetUpdatedCSysEntityType(type) || type != CoordinateSystem::EntityType::RigidFeature) continue;
      // Reset so that a carrier left from an earlier call cannot be taken for that of this frame.
      carrier = nullptr;
      if (manager->IsEntityOnBodyWithCoordinateSystem(frame->GetCoordinateSystemEntity(), &carrier) && carrier) {
        // With several frames a reference can join several groups, which
        // FindImpliedRigidObjectGroups merges later.
        carried[carrier].insert(reference);
      }
    }
  }
  for (const auto& [frame, group] : carried) groups.push_back(group);
}

std::vector<Mirror*> StaticStructureAnalyser::GetContainedMirrors(const ReferenceGroup& group) const {
  RigidGroup whole(group.begin(), group.end());
  // Replaces members by the structures that they fill, in a local copy, so that mirrors held whole
  // appear in the set.
  ShrinkRigidGroupMembersToContainingStructureObjects(whole);
  std::vector<Mirror*> mirrors;
  for (Object* const object : whole) {
    if (auto* const mirror = dynamic_cast<Mirror*>(object)) mirrors.push_back(mirror);
  }
  return mirrors;
}

// Of each mirror that holds the reference: what its sides make rigid.
std::vector<RCDataForStructureObject> StaticStructureAnalyser::GetRCDataForStructure(const Reference& reference,
                                                                                     StructureSet& reported) const {
  std::vector<RCDataForStructureObject> data;
  for (const Table& table : GetTables()) {
    // The order of the tests matters: a mirror is marked as reported only once it is known to hold
    // the reference. The caller keeps the set between calls, so each mirror is handled once.
    if (!table.Contains(&reference) || !reported.insert(table.object).second) continue;
    std::vector<std::vector<Object*>> sides = table.groups;
    // Planes are removed from the input and again from the implied groups, where they may
    // reappear. Nulls stay in the sides, because FindWholeGroup recognises gaps by them.
    for (std::vector<Object*>& side : sides) std::erase_if(side, &IsMirrorPlaneReference);
    std::vector<ReferenceGroup> groups;
    for (const RigidGroup& group : GetImpliedRigidObjectGroups(sides, false)) {
      groups.push_back(KeepReferences(group));
      std::erase_if(groups.back(), &IsMirrorPlaneReference);
    }
    data.push_back(MakeRCData(groups, FindWholeGroup(sides, reference, groups), nullptr));
    // Marks further mirrors while the loop runs, so that later tables may be skipped.
    AddCoveredMirrors(groups, reported);
  }
  return data;
}

// The group of the reference's side, or of the other one when that one alone is without gaps.
int StaticStructureAnalyser::FindWholeGroup(const std::vector<std::vector<Object*>>& sides, const Reference& reference,
                                            const std::vector<ReferenceGroup>& groups) {
  // With sides {a, null} and {c, d}, reference a and groups {a} and {c, d}, the side of a has a
  // gap, so the other one is chosen and the result is 1. If both have gaps, or no group shares a
  // member with the chosen side, it is kNoGroup.
  const auto isWhole = [](const std::vector<Object*>& side) { return !std::ranges::count(side, nullptr); };
  auto side = std::ranges::find_if(
      sides, [&](const std::vector<Object*>& own) { return isWhole(own) && std::ranges::count(own, &reference); });
  if (side == sides.end()) side = std::ranges::find_if(sides, isWhole);
  if (side == sides.end()) return kNoGroup;
  const auto group = std::ranges::find_if(groups, [side](const ReferenceGroup& candidate) {
    return std::ranges::any_of(candidate, [side](const Object* object) { return std::ranges::count(*side, object); });
  });
  return group == groups.end() ? kNoGroup : static_cast<int>(group - groups.begin());
}

// Mirrors whose members are all in the groups have nothing to add.
void StaticStructureAnalyser::AddCoveredMirrors(const std::vector<ReferenceGroup>& groups,
                                                StructureSet& reported) const {
  // All groups are pooled, so it does not matter which of them holds a member. Groups {a, b} and
  // {c, d} cover a mirror with sides {a} and {c}, but not one with sides {a} and {e}.
  RigidGroup covered;
  for (const ReferenceGroup& group : groups) covered.insert(group.begin(), group.end());
  const auto isCovered = [&covered](Reference* reference) {
    // Gaps and planes count as covered, since the groups never contain them and they would
    // otherwise hold back every mirror that has one.
    return !reference || covered.contains(reference) || IsMirrorPlaneReference(reference);
  };
  for (const Table& table : GetTables()) {
    if (std::ranges::all_of(table.referenceGroups,
                            [&](const ReferenceGroup& side) { return std::ranges::all_of(side, isCovered); })) {
      reported.insert(table.object);
    }
  }
}

}  // namespace VOVERAD019

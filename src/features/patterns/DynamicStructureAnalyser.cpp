/*
 * Answers questions about mirrors from a structure that grows as it is asked. A question about an
 * entity first goes through AnalyseSeed, which searches for mirrors unless the entity is already a
 * member of one. Whenever a search names mirrors, the whole structure is built again from the
 * created ones, and only then are references looked up and tables read. The planes of the named
 * mirrors wait in newPlanes_, which tells GetRCData that the data it keeps for a plane is out of
 * date.
 */
#include "features/patterns/DynamicStructureAnalyser.h"

#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/GeometricFindOptions.h"

namespace VOVERAD019 {
namespace {

using ReferenceGroup = StructureAnalyser::ReferenceGroup;

bool IsWhole(const std::vector<RefDefPair>& subset) { return subset.size() > 1; }

// The set also puts the objects in the order of TaggedEntityPtrLessThan, so the order they came in
// is lost.
template <class Object>
void RemoveRepeats(std::vector<Object*>& objects) {
  const std::set<Object*, TaggedEntityPtrLessThan> once(objects.begin(), objects.end());
  objects.assign(once.begin(), once.end());
}

}  // namespace

DynamicStructureAnalyser::DynamicStructureAnalyser(Interaction& interaction)
    : StructureAnalyser(interaction), mirrorFinder_(interaction) {}

DynamicStructureAnalyser::~DynamicStructureAnalyser() = default;

void DynamicStructureAnalyser::AnalyseSeed(const RefDefPair& pair) {
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  // Only members of mirror sides are in allReferences_. An entity that no mirror holds is
  // therefore handed to the finder again with each question about it.
  if (!reference || !std::ranges::count(allReferences_, reference)) FindMirrors({pair});
}

// True also when the finder names only mirrors that existed before, since their planes are marked
// as new all the same.
bool DynamicStructureAnalyser::FindMirrors(const std::vector<RefDefPair>& seeds) {
  std::vector<StructureObject*> mirrors;
  for (const RefDefPair& seed : seeds) {
    const MirrorFinder::Found found = mirrorFinder_.FindObjectBasedGeometricMirrors(seed);
    mirrors.insert(mirrors.end(), found.existing.begin(), found.existing.end());
    mirrors.insert(mirrors.end(), found.created.begin(), found.created.end());
  }
  for (const StructureObject* const mirror : mirrors) {
    newPlanes_.insert(static_cast<const Mirror*>(mirror)->GetMirrorPlaneReference());
  }
  // One rebuild after all seeds is enough, and it comes before the return so that callers can read
  // the tables at once.
  if (!mirrors.empty()) RebuildDynamicStructure();
  return !mirrors.empty();
}

// Starts from nothing each time, so pointers into the old lists do not outlast a call. The tables
// come last, once all member lists are filled.
void DynamicStructureAnalyser::RebuildDynamicStructure() {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::RebuildDynamicStructure);
  structureObjects_.clear();
  topLevelParents_.clear();
  allReferences_.clear();
  for (TaggedEntity* const created : BaseOf(interaction_).GetNonPersistentObjectManager().GetCreatedMirrors()) {
    auto* const mirror = static_cast<Mirror*>(created);
    structureObjects_.push_back(mirror);
    if (mirror->GetStructureObjectParents().empty()) topLevelParents_.push_back(mirror);
    for (const Mirror::Side& side : mirror->GetStructureMembers()) {
      for (Object* const member : side) {
        // The cast drops both gaps, which are null, and nested mirrors.
        if (auto* const reference = dynamic_cast<Reference*>(member)) allReferences_.push_back(reference);
      }
    }
  }
  // A reference can be a member of several mirrors and is then collected once for each.
  RemoveRepeats(allReferences_);
  allMembers_.assign(structureObjects_.begin(), structureObjects_.end());
  allMembers_.insert(allMembers_.end(), allReferences_.begin(), allReferences_.end());
  BuildTables();
}

std::vector<StructureAnalyser::Symmetry> DynamicStructureAnalyser::FindMirrorSymmetries(const RefDefPair& pair) {
  AnalyseSeed(pair);
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::DynamicMirrorSymmetries);
  std::vector<Symmetry> symmetries;
  // Looked up only after the analysis, so that a reference which the search brings into the map is
  // seen.
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  if (!reference) return symmetries;
  for (const Mirror* const mirror : GetMirrorsUsingReference(*reference)) {
    // A reference can also be the plane of a mirror, and then it has no partner in it.
    if (mirror->GetMirrorPlaneReference() != reference) CollectSymmetriesOfMirror(*mirror, *reference);
  }
  // symmetries_ outlives this call and may hold pairs of other references, so only those that
  // involve this one are handed out.
  std::ranges::copy_if(symmetries_, std::back_inserter(symmetries),
                       [&](const Symmetry& symmetry) { return SymmetryInvolves(symmetry, reference, false); });
  return symmetries;
}

std::vector<StructureAnalyser::Symmetry> DynamicStructureAnalyser::FindMirrorSymmetriesFromSeed(
    const RefDefPair& pair) {
  AnalyseSeed(pair);
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  return reference ? GetAllMirrorSymmetriesFromSeed(*reference) : std::vector<Symmetry>();
}

std::vector<Reference*> DynamicStructureAnalyser::GetMirrorImages(const RefDefPair& pair) {
  AnalyseSeed(pair);
  return StructureAnalyser::GetMirrorImages(pair);
}

std::vector<ReferenceGroup> DynamicStructureAnalyser::FindImpliedRigidObjectGroups() {
  std::vector<RefDefPair> moved;
  BaseOf(interaction_).GetOperationsManager()->GetRigidGroupRefDefPairs(moved);
  // The search stands first in the condition so that it runs even when there are tables already.
  // Tables from earlier finds are enough to go on with.
  if (!FindMirrors(moved) && GetTables().empty()) return {};
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::DynamicImpliedRigidGroups);
  const RigidGroup group = GetOperationRigidGroup();
  std::vector<Object*> mirrored;
  // Members without a mirror cannot imply any image, so the search for implied groups starts from
  // the others alone.
  std::ranges::copy_if(group, std::back_inserter(mirrored), [this](const Object* object) {
    return !GetMirrorsUsingReference(*static_cast<const Reference*>(object)).empty();
  });
  std::vector<ReferenceGroup> implied;
  for (const RigidGroup& found : GetImpliedRigidObjectGroups({mirrored}, false)) {
    implied.push_back(KeepReferences(found));
  }
  return implied;
}

void DynamicStructureAnalyser::AddSymmetryPlanesToRigidGroups(std::vector<ReferenceGroup>& groups) const {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::SymmetryPlanesOfRigidGroups);
  for (ReferenceGroup& group : groups) {
    // The test uses the members as they were at the start. A plane added for one table thus cannot
    // make the group reach across another.
    const RigidGroup members(group.begin(), group.end());
    for (const Table& table : GetTables()) {
      Reference* const plane = static_cast<const Mirror*>(table.object)->GetMirrorPlaneReference();
      if (plane && GroupStraddlesSides(table, members)) group.push_back(plane);
    }
    // Several mirrors may share one plane, which is then added more than once.
    RemoveRepeats(group);
  }
}

std::vector<Mirror*> DynamicStructureAnalyser::GetAnalysedParentMirrors(const StructureObject& object) const {
  std::vector<Mirror*> mirrors;
  for (StructureObject* const parent : object.GetStructureObjectParents()) {
    auto* const mirror = dynamic_cast<Mirror*>(parent);
    // Persistent mirrors are left out because this structure is built from the created ones alone.
    if (mirror && !mirror->IsPersistent()) mirrors.push_back(mirror);
  }
  return mirrors;
}

std::vector<Mirror*> DynamicStructureAnalyser::GetMirrorsUsingReference(const Reference& reference) const {
  return reference.GetNonPersistentMirrors();
}

// A group on both sides of a mirror holds its own images.
void DynamicStructureAnalyser::CompleteRigidGroup(RigidGroup& group) const {
  // Runs over all tables until a pass adds nothing, since an image gained from one mirror can put
  // the group on both sides of another. With the rows (a, b) and (c, d), the group {a, b, c} gains
  // d. It ends because the group only grows, and only by members of the tables.
  for (std::size_t size = 0; size != group.size();) {
    size = group.size();
    for (const Table& table : GetTables()) {
      if (!GroupStraddlesSides(table, group)) continue;
      // Rows are tested against the group as it was before this table added to it; what is added
      // now counts from the next table on.
      const RigidGroup known = group;
      const auto& sides = table.groups;
      for (std::size_t i = 0; i < sides.front().size(); ++i) {
        const auto isKnown = [&](const std::vector<Object*>& side) { return side[i] && known.contains(side[i]); };
        if (!std::ranges::any_of(sides, isKnown)) continue;
        for (const std::vector<Object*>& side : sides) {
          if (side[i]) group.insert(side[i]);
        }
      }
    }
  }
}

// The images in all mirrors of one plane are one group.
std::vector<StructureAnalyser::RigidGroup> DynamicStructureAnalyser::GetMatchingGroups(const RigidGroup& group) const {
  std::vector<RigidGroup> found;
  for (const Reference* const plane : BaseOf(interaction_).GetGeometricFindOptions()->GetSymmetryPlanes()) {
    RigidGroup images;
    for (const Table* const table : GetTablesOfPlane(plane)) {
      const std::vector<RigidGroup> ofTable = GetGroupImages(*table, group);
      // A table that gives no image group, or several, has no single answer and adds nothing.
      if (ofTable.size() == 1) images.insert(ofTable.front().begin(), ofTable.front().end());
    }
    if (!images.empty()) found.push_back(images);
  }
  return found;
}

bool DynamicStructureAnalyser::IsSameMirror(const Mirror& a, const Mirror& b) const {
  // A plane can have many mirrors, one for each find that met it, and here they all count as one.
  return a.GetMirrorPlaneReference() == b.GetMirrorPlaneReference();
}

std::vector<const StructureAnalyser::Table*> DynamicStructureAnalyser::GetTablesOfPlane(const Reference* plane) const {
  std::vector<const Table*> tables;
  for (const Table& table : GetTables()) {
    if (static_cast<const Mirror*>(table.object)->GetMirrorPlaneReference() == plane) tables.push_back(&table);
  }
  return tables;
}

// Returns data only for planes that have none yet or that a find has named since. A second call
// for the same entity, with nothing found in between, therefore leaves out the planes it has
// already reported.
DynamicStructureAnalyser::RCData DynamicStructureAnalyser::GetRCData(const RefDefPair& pair) {
  AnalyseSeed(pair);
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::DynamicRCData);
  RCData data;
  Reference* const reference = BaseOf(interaction_).FindInReferenceMap(pair, false);
  std::set<Reference*, PlaneLessThan> planes;
  for (const Table& table : GetTables()) {
    if (reference && table.Contains(reference)) {
      planes.insert(static_cast<const Mirror*>(table.object)->GetMirrorPlaneReference());
    }
  }
  for (Reference* const plane : planes) {
    const auto known = dataOfPlane_.find(plane);
    if (!plane || (known != dataOfPlane_.end() && !newPlanes_.contains(plane))) continue;
    // No longer new, even if the next check gives up. A plane without stored data is still tried
    // again next time, because it is not in dataOfPlane_.
    newPlanes_.erase(plane);
    const std::vector<const Table*> tables = GetTablesOfPlane(plane);
    const std::vector<ReferenceGroup> groups = GetPlaneSideGroups(tables);
    if (groups.size() < 2) continue;
    const bool isNew = known == dataOfPlane_.end();
    // Kept data with no whole subset shows no side to hold on to, so the side is chosen as for a
    // new plane. The old data has to be read here, before the assignment below replaces it.
    const int index = isNew || std::ranges::none_of(known->second.subsets, IsWhole)
                          ? GetPlaneGroupIndex(reference, tables, groups)
                          : GetKnownGroupIndex(known->second, groups);
    dataOfPlane_[plane] = MakeRCData(groups, index, plane);
    (isNew ? data.made : data.changed).push_back(dataOfPlane_[plane]);
  }
  return data;
}

// All that is behind the plane, and all that is in front of it.
std::vector<ReferenceGroup> DynamicStructureAnalyser::GetPlaneSideGroups(const std::vector<const Table*>& tables) {
  std::vector<ReferenceGroup> groups;
  for (int side = 0; side < 2; ++side) {
    ReferenceGroup group;
    for (const Table* const table : tables) {
      // Gaps are left out, and so are references that serve as mirror planes themselves.
      std::ranges::copy_if(table->referenceGroups[side], std::back_inserter(group),
                           [](const Reference* reference) { return reference && !IsMirrorPlaneReference(reference); });
    }
    // An empty side is dropped, so a lone group at index 0 may be the front one. Callers must
    // check for two groups before they take the index for a side.
    if (!group.empty()) groups.push_back(group);
  }
  return groups;
}

// The side that has more; the reference's own when both have as much. None when each has what the other one lacks.
int DynamicStructureAnalyser::GetPlaneGroupIndex(Reference* reference, const std::vector<const Table*>& tables,
                                                 const std::vector<ReferenceGroup>& groups) const {
  // A side has a gap when some row lacks its member there while the other side has one.
  bool hasGaps[2] = {false, false};
  for (const Table* const table : tables) {
    const auto &behind = table->referenceGroups[0], &front = table->referenceGroups[1];
    for (std::size_t i = 0; i < behind.size(); ++i) {
      hasGaps[0] = hasGaps[0] || (!behind[i] && front[i]);
      hasGaps[1] = hasGaps[1] || (behind[i] && !front[i]);
    }
  }
  if (hasGaps[0] && hasGaps[1]) return kNoGroup;
  // The comparison itself is the index: sizes 3 and 5 give true, so 1, and sizes 5 and 3 give 0.
  if (groups[0].size() != groups[1].size()) return groups[0].size() < groups[1].size();
  // Found in the first group, the reference gives 0, otherwise 1.
  return !std::ranges::count(groups[0], reference);
}

// The group that was whole before stays so.
int DynamicStructureAnalyser::GetKnownGroupIndex(const RCDataForStructureObject& known,
                                                 const std::vector<ReferenceGroup>& groups) const {
  // With two whole subsets no side had been preferred, and that stays so.
  if (std::ranges::count_if(known.subsets, IsWhole) != 1) return kNoGroup;
  const RefDefPair& member = std::ranges::find_if(known.subsets, IsWhole)->front();
  const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(member, false);
  // The side is recognised by a member and not by its old index. If the member is no longer in the
  // map, the search is for null, which the groups never hold, and the result is kNoGroup.
  const auto group = std::ranges::find_if(
      groups, [reference](const ReferenceGroup& candidate) { return std::ranges::count(candidate, reference); });
  return group == groups.end() ? kNoGroup : static_cast<int>(group - groups.begin());
}

}  // namespace VOVERAD019

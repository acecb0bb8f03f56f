/*
 * Keeps the books of the search for relations: which relations and virtual vertices were created,
 * which were found, and at what level each relation was found. The Add, Forget and Clear methods
 * tell the interaction before they alter a record, so SetInteraction has to come first.
 * QORFindRelations fills the found relations from those already attached to the selection. Compare
 * and DoIO work on the same four lists, to check one finder against another and to write or read a
 * snapshot.
 */
#include "relations/RelationFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

RelationFinder::RelationFinder() = default;
RelationFinder::~RelationFinder() = default;
// Copies the lists of pointers and the pointer to the interaction, not the relations and vertices
// themselves.
RelationFinder::RelationFinder(const RelationFinder&) = default;
RelationFinder& RelationFinder::operator=(const RelationFinder&) = default;

// Called ahead of each change, so that the old records are still in place when the interaction
// hears of it.
void RelationFinder::NotifyModified() { BaseOf(interaction_)->ObjectModified(BaseOf(interaction_)); }

void RelationFinder::AddCreatedRelation(Relation* relation) {
  NotifyModified();
  createdRelations_.AddOnce(relation);
}

void RelationFinder::AddFoundRelation(Relation* relation, int level) {
  NotifyModified();
  foundRelations_.Set({relation, level});
}

// Level 0 stands for a relation that was not found, since finds count from 1. The result pointer
// is optional.
int RelationFinder::GetFoundRelationLevel(Relation* relation, QOR::ResultType* result) const {
  const auto found = foundRelations_.Find(relation);
  const bool isFound = found != foundRelations_.end();
  if (result) *result = isFound ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAllowed;
  return isFound ? found->second : 0;
}

bool RelationFinder::IsFoundRelation(const Relation* relation) const {
  // The cast only fits the key type of the list; the relation isn't changed.
  return foundRelations_.contains(const_cast<Relation*>(relation));
}

bool RelationFinder::IsCreatedRelation(const Relation* relation) const {
  return createdRelations_.contains(const_cast<Relation*>(relation));
}

bool RelationFinder::IsCreatedVirtualVertex(const VirtualVertex* vertex) const {
  return createdVertices_.contains(const_cast<VirtualVertex*>(vertex));
}

bool RelationFinder::IsFoundVirtualVertex(const VirtualVertex* vertex) const {
  return foundVertices_.contains(const_cast<VirtualVertex*>(vertex));
}

void RelationFinder::ForgetRelation(Relation* relation) {
  // Without this test, a relation that is in neither list would still be reported as a change of
  // the interaction.
  if (!createdRelations_.contains(relation) && !foundRelations_.contains(relation)) return;
  NotifyModified();
  createdRelations_.Remove(relation);
  foundRelations_.Remove(relation);
}

// Drops only the records of the vertex and destroys nothing.
void RelationFinder::ForgetVirtualVertex(VirtualVertex* vertex) {
  if (!createdVertices_.contains(vertex) && !foundVertices_.contains(vertex)) return;
  NotifyModified();
  createdVertices_.Remove(vertex);
  foundVertices_.Remove(vertex);
}

void RelationFinder::ClearFoundRelations() {
  if (foundRelations_.empty()) return;
  NotifyModified();
  foundRelations_.clear();
}

void RelationFinder::ClearFoundVirtualVertices() {
  if (foundVertices_.empty()) return;
  NotifyModified();
  foundVertices_.clear();
}

void RelationFinder::Clear(bool destroyCreated) {
  // With all four lists empty there is no change to report.
  if (createdRelations_.empty() && createdVertices_.empty() && foundRelations_.empty() && foundVertices_.empty())
    return;
  NotifyModified();
  if (destroyCreated) {
    // Only created objects are destroyed. What was merely found was there without the finder and
    // just loses its record.
    BaseOf(interaction_)->DestroyObjects(createdRelations_);
    BaseOf(interaction_)->DestroyObjects(createdVertices_);  // but for those that went with the relations
  }
  // The lists are emptied after the destruction, which takes its objects from them. Without
  // destroyCreated the objects live on and are no longer known as created.
  createdRelations_.clear();
  createdVertices_.clear();
  ClearFoundRelations();
  ClearFoundVirtualVertices();
}

void RelationFinder::QORFindRelations() {
  const GeometricFindOptions& options = *BaseOf(interaction_)->GetGeometricFindOptions();
  std::set<const ReferenceBase*, TaggedEntityPtrLessThan> selected;
  for (Reference* const reference : BaseOf(interaction_)->GetSelectionManager().GetFilteredSelectedReferences()) {
    // Widens the selection to the references that stand for the same entity, so that relations
    // attached to those are seen too.
    const std::vector<Reference*> same = reference->FindSameEntityReferences(reference->GetInstance());
    selected.insert(same.begin(), same.end());
  }
  for (const ReferenceBase* const reference : selected) {
    // The other end has to be of a geometry class that the options ask for; the reference at hand
    // doesn't count as its own partner.
    const auto isWantedEnd = [&](const ReferenceBase* end) {
      return end != reference && options.ShouldFindQORGeometryType(
                                     BaseOf(interaction_)->GetBXUtils().EntityGetGeometryClass(end->GetEntityTag()));
    };
    for (Relation* const relation : reference->GetRelations()) {
      const Relation::References& ends = relation->GetReferences();
      // A relation with fewer than two references has no other end and passes. With A and B
      // selected, one between A and B is left out, and one from A to C is taken if C is of a
      // wanted class.
      const bool leadsOut =
          ends.size() < 2 || (std::ranges::any_of(ends, isWantedEnd) &&
                              !std::ranges::all_of(ends, [&](auto* end) { return selected.contains(end); }));
      if (leadsOut && options.ShouldFindQORRelationType(relation->GetRelationType())) AddFoundRelation(relation, 1);
    }
  }
}

int RelationFinder::TestQORFindRelations() {
  QORFindRelations();
  // Counts all found relations on record, including those from earlier runs, because the list
  // isn't cleared first.
  return static_cast<int>(foundRelations_.size());
}

bool RelationFinder::Compare(const RelationFinder* other, int mode) const {
  if (!other || !CompareObjectsAndReport(createdRelations_, other->createdRelations_, mode) ||
      !CompareObjectsAndReport(createdVertices_, other->createdVertices_, mode)) {
    return false;
  }
  // Found vertices are compared only if both finders have some, so a finder without any can equal
  // one that has them.
  const bool bothFoundVertices = !foundVertices_.empty() && !other->foundVertices_.empty();
  if (bothFoundVertices && !CompareObjectsAndReport(foundVertices_, other->foundVertices_, mode)) return false;

  const auto compareMode = TaggedEntity::CompareMode(mode);
  // Sorts copies by what the relations contain, so that equal ones from two finders stand at the
  // same place whatever the order of their own lists.
  const auto sorted = [compareMode](const FoundRelations& found) {
    std::vector<std::pair<Relation*, int>> relations(found.begin(), found.end());
    std::ranges::stable_sort(
        relations, [compareMode](const auto& a, const auto& b) { return a.first->Compare(b.first, compareMode) < 0; });
    return relations;
  };
  return std::ranges::equal(sorted(foundRelations_), sorted(other->foundRelations_),
                            [compareMode](const auto& a, const auto& b) {
                              // The same relation found at level 1 in one finder and at level 2 in
                              // the other makes them differ.
                              return a.second == b.second && a.first->Compare(b.first, compareMode) == 0;
                            });
}

bool RelationFinder::DoIO(SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "RelationFinder");
  // A snapshot without this element can still be read, and the finder then stays as it is. When
  // writing, a missing element is a failure.
  if (!element) return io.IsReading();
  if (io.IsReading()) {  // older files keep the options here
    ConfigureOptions& options = *BaseOf(interaction_)->GetConfigureOptions();
    if (!BaseOf(interaction_)->GetGeometricFindOptions()->DoIO(io) || !options.DoIOLocks(io) ||
        !options.DoIOOrthoLockingMode(io)) {
      return false;
    }
  }
  // Serves both directions: writing passes on a copy of the list, reading replaces the list with
  // what came back. If it fails, the list keeps its old content.
  const auto doObjects = [&](const char* name, const char* attribute, auto& objects) {
    std::vector<typename std::remove_reference_t<decltype(objects)>::value_type> list(objects.begin(), objects.end());
    if (!io.DoIOObjects(interaction_, name, attribute, list)) return false;
    if (io.IsReading()) {
      objects = {};
      for (auto* const object : list) objects.AddOnce(object);
    }
    return true;
  };
  // Stops at the first part that fails, so when reading, the parts before it have already been
  // replaced.
  return DoIOFoundRelations(io) && doObjects("CreatedRelationRef", "relationRef", createdRelations_) &&
         doObjects("CreatedVirtualVertexRef", "virtualVertexRef", createdVertices_) &&
         doObjects("FoundVirtualVertexRef", "virtualVertexRef", foundVertices_);
}

bool RelationFinder::DoIOFoundRelations(SnapshotXMLIO& io) {
  std::vector<std::pair<Relation*, int>> found(foundRelations_.begin(), foundRelations_.end());
  // Makes one blank entry for each child element, so that the loop below can fill them when
  // reading as it passes on the existing ones when writing.
  if (io.IsReading()) found.assign(io.GetChildElementCount("FoundRelationRef"), {});
  for (auto& [relation, level] : found) {
    const SnapshotXMLElementScope element(io, "FoundRelationRef");
    // An entry without a relation fails the whole read, since the relation is the key of the
    // record.
    if (!element || !io.DoIOReferencePointer(interaction_, "relationRef", relation) || !relation) return false;
    io.DoIO("level", level);
  }
  // The record is replaced only after all entries have been read, so a failure in the loop leaves
  // it untouched.
  if (io.IsReading()) {
    foundRelations_ = {};
    for (const auto& entry : found) foundRelations_.AddOnce(entry);
  }
  return true;
}

}  // namespace VOVERAD019

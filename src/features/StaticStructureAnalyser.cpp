/*
 * Collects the mirrors and references connected with one object and answers questions about their
 * symmetries. The constructor walks from a starting reference through the mirrors that use it to
 * further references until nothing new turns up, then sorts the members into references, mirrors
 * and top-level mirrors. Tables are built only if no other kind of member was found. The analysis
 * type decides which mirrors the walk may follow from a reference, and the later queries by
 * reference apply the same filter.
 */
#include "features/StaticStructureAnalyser.h"

#include <algorithm>
#include <deque>

#include "diagnostics/StageTimer.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {
namespace {

void AddOnce(std::vector<StructureObject*>& objects, StructureObject* object) {
  // The linear search keeps the objects in the order of their first arrival.
  if (!std::ranges::count(objects, object)) objects.push_back(object);
}

}  // namespace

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
  // If no starting reference was found there are no members, the flag is still true and
  // BuildTables runs on empty lists.
  if (isMirrored) BuildTables();
}

StaticStructureAnalyser::~StaticStructureAnalyser() = default;

// From reference to reference, through every mirror that holds one.
void StaticStructureAnalyser::CollectStructure(Object& object) {
  Reference* const start = FindStart(object);
  if (!start) return;
  std::set<Object*, TaggedEntityPtrLessThan> references, structures;
  std::deque<Reference*> waiting = {start};
  while (!waiting.empty()) {
    Reference* const reference = waiting.back();
    waiting.pop_back();
    // A reference can be queued more than once, for instance when two structures share it. Letting
    // only the first visit through also ends the walk when links form a cycle.
    if (!references.insert(reference).second) continue;
    for (StructureObject* const top : GetTopLevelMirrorsOf(*reference)) {
      // The walk goes on because the call receives the queue itself; the insert before it keeps a
      // structure already known from being expanded again.
      if (structures.insert(top).second) top->CollectLeafReferencesAndStructureObjects(waiting, structures);
    }
  }
  // Starting from the references keeps a plane that is also one of them from being listed twice,
  // and two mirrors on one plane add it once. Planes added here are members but are not walked
  // from.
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
  if (auto* const reference = dynamic_cast<Reference*>(&object)) return reference;
  const auto* const structure = dynamic_cast<const StructureObject*>(&object);
  if (!structure) return nullptr;
  std::vector<StructureObject*> parents;
  structure->GetTopLevelMirrors(parents);
  Reference* start = structure->GetFirstLeafReference();
  for (const StructureObject* const parent : parents) {
    // The first parent that has a leaf wins, and only if the structure has none of its own.
    if (!start) start = parent->GetFirstLeafReference();
  }
  const auto* const mirror = dynamic_cast<const Mirror*>(structure);
  // The plane is the last resort for a mirror. Any other structure without leaves gives null,
  // which leaves the collection empty.
  return start || !mirror ? start : mirror->GetMirrorPlaneReference();
}

std::vector<StructureObject*> StaticStructureAnalyser::GetTopLevelMirrorsOf(const Reference& reference) const {
  std::vector<StructureObject*> tops;
  for (Mirror* const mirror : GetMirrorsUsingReference(reference)) {
    std::vector<StructureObject*> parents;
    // A mirror that nothing holds is its own top.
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
    // AllMirrors lets everything through. Otherwise the two sides must agree: PersistentMirrors
    // takes the persistent ones, and any other type takes those that are not.
    if (type_ == StructureAnalysisType::AllMirrors ||
        isPersistent == (type_ == StructureAnalysisType::PersistentMirrors)) {
      mirrors.push_back(mirror);
    }
  }
  return mirrors;
}

std::vector<Mirror*> StaticStructureAnalyser::GetAnalysedParentMirrors(const StructureObject& object) const {
  std::vector<Mirror*> mirrors;
  for (StructureObject* const parent : object.GetStructureObjectParents()) {
    auto* const mirror = dynamic_cast<Mirror*>(parent);
    // Looks at direct parents only and goes by persistence, whatever type_ is.
    if (mirror && mirror->IsPersistent()) mirrors.push_back(mirror);
  }
  return mirrors;
}

StructureObject* StaticStructureAnalyser::GetTopLevelParentOfStructureWithLowestID() const {
  const auto lowest = std::ranges::min_element(topLevelParents_, {}, &StructureObject::GetId);
  // An empty list makes min_element return end(), which must not be dereferenced.
  return lowest == topLevelParents_.end() ? nullptr : *lowest;
}

void StaticStructureAnalyser::GetTopLevelParentsOfObject(Object& object, std::vector<StructureObject*>& parents) const {
  // An object that is neither a reference nor a structure thus gets an empty list, not the
  // caller's old content.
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
  const Reference* const reference = interaction_.FindInReferenceMap(pair, false);
  if (!reference) return symmetries;
  for (const Mirror* const mirror : GetMirrorsUsingReference(*reference)) {
    CollectSymmetriesOfMirror(*mirror, *reference);
  }
  // symmetries_ is shared by the whole analyser and may hold entries without this reference, so
  // the result is a filtered copy.
  std::ranges::copy_if(symmetries_, std::back_inserter(symmetries),
                       [&](const Symmetry& symmetry) { return SymmetryInvolves(symmetry, reference, true); });
  return symmetries;
}

std::vector<Reference*> StaticStructureAnalyser::GetMirrorImages(const RefDefPair& pair) const {
  const Reference* const reference = interaction_.FindInReferenceMap(pair, false);
  std::vector<Reference*> images;
  for (const Table& table : GetTables()) {
    // A pair unknown to the interaction skips every table and yields an empty list. Images from
    // several tables are appended as they come, with repeats kept.
    if (!reference || !table.Contains(reference)) continue;
    const std::vector<Reference*> found = GetImagesOfReference(table, reference);
    images.insert(images.end(), found.begin(), found.end());
  }
  return images;
}

}  // namespace VOVERAD019

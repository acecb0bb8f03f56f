/*
 * Traverses equivalence classes depth first, with the direction and the harvest left to two
 * objects that the walker refers to. Walk marks a class as visited, hands it to the collector and
 * then recurses into the classes that the next step names, so a class is collected before those
 * reached through it. Collectors append, so the results of several walks pile up in one.
 */
#include "relations/ECWalker.h"

#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"

namespace VOVERAD019 {

void ECWalker::Walk(EquivalenceClass* from) {
  // The insertion both tests and marks. Marking before the recursion is what ends it when steps
  // lead back, as from a class up to its parent and down again.
  if (!from || !visited_.insert(from->GetTag())) return;
  collector_.GatherData(*from);
  for (EquivalenceClass* const next : nextStep_.NextECs(*from)) Walk(next);
}

// Identical classes hold references only.
std::vector<EquivalenceClass*> ECWalkerDownwards::NextECs(const EquivalenceClass& from) const {
  std::vector<EquivalenceClass*> classes;
  if (from.IsIdenticalClass()) return classes;
  for (Object* const member : from.GetMembers()) {
    if (auto* const nested = ObjectCast<EquivalenceClass>(member)) classes.push_back(nested);
  }
  return classes;
}

std::vector<EquivalenceClass*> ECWalkerUpwards::NextECs(const EquivalenceClass& from) const {
  std::vector<EquivalenceClass*> classes;
  for (const auto& [parent, instance] : from.GetParents()) classes.push_back(parent);
  return classes;
}

std::vector<EquivalenceClass*> ECWalkerFilteredNeighbours::NextECs(const EquivalenceClass& from) const {
  std::vector<EquivalenceClass*> classes = ECWalkerUpwards().NextECs(from);
  const std::vector<EquivalenceClass*> below = ECWalkerDownwards().NextECs(from);
  classes.insert(classes.end(), below.begin(), below.end());
  // With no types to keep, the walk ends at its first class, which is collected whatever its type.
  std::erase_if(classes, [this](const EquivalenceClass* next) { return !kept_.contains(next->GetClassType()); });
  return classes;
}

void ECWalkerMemberCollector::GatherData(EquivalenceClass& visited) {
  members_.insert(members_.end(), visited.GetMembers().begin(), visited.GetMembers().end());
}

void ECWalkerReferencesCollector::GatherData(EquivalenceClass& visited) {
  for (Object* const member : visited.GetMembers()) {
    if (!includeMembers_) break;
    if (auto* const reference = ObjectCast<Reference>(member)) {
      Add(*reference);
    } else if (const auto* const seen = ObjectCast<EquivalenceClassReference>(member)) {
      // These go to the pairs alone, so the two lists can differ in length and must not be matched
      // by index.
      const std::vector<RefDefPair> pairs = seen->GetAllReferences(includeHeads_);
      pairs_.insert(pairs_.end(), pairs.begin(), pairs.end());
    }
  }
  if (includeHeads_ && visited.GetHeadReference()) Add(*visited.GetHeadReference());
}

void ECWalkerReferencesCollector::Add(Reference& reference) {
  references_.push_back(&reference);
  pairs_.push_back(reference.GetRefDefPair());
}

}  // namespace VOVERAD019

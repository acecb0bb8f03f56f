// What mirrors hold symmetric, or together.

#include <algorithm>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "features/patterns/MirrorManager.h"
#include "interaction/Reference.h"
#include "solver/patterns/MirrorFoundData.h"

namespace VOVERAD019 {
namespace {

// Those that were not in the set; they are from then on.
template <class Value, class Set>
std::vector<Value> TakeNew(const std::vector<Value>& values, Set& known) {
  std::vector<Value> taken;
  // The insertion is the test, so a value that occurs twice in one call is taken once as well:
  // from a, b, a with b known, only a single a is left. The order stays.
  std::ranges::copy_if(values, std::back_inserter(taken),
                       [&known](const Value& value) { return known.insert(value).second; });
  return taken;
}

}  // namespace

void ConnectedStructures::AddConnectedMirrorData(const RefDefPair& pair) {
  if (manager_.GetMirrorManager()->RDPIsInRigidGroupImpliedByStructures(pair)) {
    AddConnectedRigidMirrorData(pair);
  } else {
    AddConnectedMirrorSymmetries(pair);
  }
}

// The solver and the graph are asked for separately and have a set each, so a symmetry given to
// one can still reach the other.
void ConnectedStructures::AddConnectedMirrorSymmetries(const RefDefPair& pair) {
  MirrorManager& mirrors = *manager_.GetMirrorManager();
  auto found = std::make_shared<MirrorFoundData>();
  // A symmetry enters the set before its purity is known. One that is not impure is therefore left
  // out now and not tested again at a later pair.
  for (const Mirror::SymmetryPair& symmetry : TakeNew(mirrors.FindMirrorSymmetries(pair), solvedSymmetries_)) {
    if (manager_.Purity().IsSymmetryPairConnectionImpure(symmetry)) {
      found->pairs.push_back({symmetry.first, symmetry.second});
    }
  }
  if (!found->pairs.empty()) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Mirror, .mirrors = std::move(found)});
  }
  // Purity matters to the solver only; the graph gets each new symmetry that its own search finds.
  const auto forGraph = TakeNew(mirrors.FindMirrorSymmetriesForBehaviourGraph(pair), graphedSymmetries_);
  if (!forGraph.empty()) manager_.GetBehaviourGraph().AddMirrorSymmetries(forGraph);
}

void ConnectedStructures::AddConnectedRigidMirrorData(const RefDefPair& pair) {
  MirrorManager& mirrors = *manager_.GetMirrorManager();
  const MirrorManager::RigidStructure forSolver = mirrors.FindRigidGroupsAndSymmetriesForSolver(pair);
  auto found = std::make_shared<MirrorFoundData>();
  for (const RigidSymmetry& symmetry : TakeNew(forSolver.symmetries, solvedRigidSymmetries_)) {
    if (!manager_.Purity().IsMirrorImpure(symmetry)) continue;
    found->rigidPairs.push_back({symmetry.first, {symmetry.second.first, symmetry.second.second}});
  }
  // Unlike the symmetries above, the groups go to the solver without a purity test.
  found->rigidGroups = TakeNew(forSolver.groups, solvedRigidGroups_);
  if (!found->rigidPairs.empty() || !found->rigidGroups.empty()) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Mirror, .mirrors = std::move(found)});
  }
  const MirrorManager::RigidStructure forGraph = mirrors.FindRigidMirrorsAndRigidGroupSymmetriesForBehaviourGraph(pair);
  // Symmetries and mirrors are cut down to the new ones, but the groups are passed in full each
  // time, and the call is made even when nothing is new.
  manager_.GetBehaviourGraph().AddMirrorGroupSymmetries(TakeNew(forGraph.symmetries, graphedRigidSymmetries_),
                                                        TakeNew(forGraph.mirrors, graphedRigidMirrors_),
                                                        forGraph.groups);
  AddRigidMirrorGroups(pair);
}

void ConnectedStructures::AddRigidMirrorGroups(const RefDefPair& pair) {
  // A pair is done once its group is: for a group of A, B and C the call for A notes all three
  // further down, and the call for B then ends here.
  if (!pairsWithRigidMirrorGroups_.insert(pair).second) return;
  for (const ReferenceGroup& group : manager_.GetMirrorManager()->GetImpliedRigidGroups(pair)) {
    Pairs pairs;
    for (const Reference* const reference : group) {
      // Groups may have empty places.
      if (reference) pairs.push_back(reference->GetRefDefPair());
    }
    pairsWithRigidMirrorGroups_.insert(pairs.begin(), pairs.end());
    // AddConnectedSlotdogData asks these same collections, so a slot whose faces lie in one of
    // these groups can be found rigid there and gets no rules of its own.
    manager_.GetExpansion().GetRigidCollections().AddCollection(pairs);
  }
}

}  // namespace VOVERAD019

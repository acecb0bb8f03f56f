#pragma once

#include <map>
#include <set>
#include <vector>

#include "update/StepOutcome.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Instance;
class Interaction;
class Object;
class OperationsManager;
class Reference;
class ReferenceBase;
class Relation;
class Solver;
struct SolvedChanges;

// Relations and classes that name what an update changes: they must hold afterwards, also when the configure has left
// them out. Rules may give way, and so may what is relaxed. What was broken before the edit forbids nothing, unless the
// update is there to bring it about.
class HeldIntent {
 public:
  // Before the change. What the edit has found to be broken before it forbids nothing.
  HeldIntent(Interaction& interaction, const OperationsManager& operations, std::set<int>& known);
  HeldIntent(const HeldIntent&) = delete;
  HeldIntent& operator=(const HeldIntent&) = delete;

  // What the update changes, told before it does.

  // What the solver has moved, and what goes along in wires.
  void AddMoved(const SolvedChanges& changes);
  void AddInstances(const std::set<Instance*>& instances);

  // Meanwhile, as the model changes: what references name is another one, or has gone.
  void AddChanged(const std::vector<Reference*>& references);
  // The ends of a relation have come into one surface, and are one face now.
  void AddMerged(const Relation& relation);

  // Afterwards. What does not hold refuses the update.
  StepOutcome Check(const OperationsManager& operations, Solver& solver);
  // With the model as it was: whether all that is broken now was so then. It is not asked again.
  bool WasBrokenBefore();

 private:
  void AddEdgeOfWire(int edge);  // with what meets it
  void AddEntity(int entity);
  void AddBodies(const std::vector<int>& bodies);  // moved as a whole
  bool IsEmpty() const;
  void AddUsersOf(const ReferenceBase& reference);
  void AddClass(EquivalenceClass& shared, const ReferenceBase& moved);

  void LetComeOff(const Solver& solver);
  StepOutcome RefuseForBroken() const;
  bool IsKept(Relation& relation, double value) const;
  bool IsKept(EquivalenceClass& shared, const std::set<int>& moved) const;

  Interaction& interaction_;
  std::set<int>& known_;
  // What is touched. All by tag, as objects may go with what they name.
  std::set<int> relations_;
  std::map<int, std::set<int>> classes_;  // with the members that have moved
  std::set<int> merged_;
  std::set<int> dangling_;  // of what the edit is to bring about, those that had lost an end already
  std::set<int> broken_;
  bool canForgive_ = true;
};

}  // namespace VOVERAD019

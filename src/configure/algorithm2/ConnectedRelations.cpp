/*
 * Spreads a configure from one entity and instance pair to the relations, dimensions, rules and
 * equivalence classes that tie to it, and passes what it finds to the manager for the solver and
 * the behaviour graph. The calls recurse: a relation can lead to another vertex, a class to its
 * members, its parents and the relations of its head. Marks kept here and in the manager, such as
 * relatedVertices_ and MarkProcessed, stop the same thing from being taken up again. A false
 * answer tells the caller that the expansion of the pair should end.
 */
#include "configure/algorithm2/ConnectedRelations.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/ExpansionTimer.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"

namespace VOVERAD019 {

ConnectedRelations::ConnectedRelations(ConfigureManager2& manager) : ConfigureStep(manager) {}
ConnectedRelations::~ConnectedRelations() = default;

// Features go first, and a false from them ends the work before a relation is read. With ties the
// relations go to FollowRigidRelation and the steps for corners and lengths are skipped; without
// ties they go to FollowRelation. A pair that has no reference has nothing to follow, which counts
// as success.
bool ConnectedRelations::AddConnectedRelationData(const RefDefPair& pair, RigidTies* ties) {
  const bool areFeaturesDone = TimeExpansion(manager_, InfoCollector::kExpandAddConnectedRelationDataCPFTime, [&] {
    return manager_.Features().AddConnectedComplexProceduralFeatureData(pair.entity);
  });
  if (!areFeaturesDone) return false;
  const bool isDrawnCorner = !ties && BaseOf(interaction_).EntityIsProfileOrSketchVertex(pair.entity);
  if (isDrawnCorner) AddRelationsOfRelatedVertices(pair);
  const bool followsLengths = isDrawnCorner || (!ties && manager_.IsCornerHeldByLength(pair.entity));
  if (followsLengths && !FollowLengthsOfEdges(pair.entity)) return false;

  Reference* const reference = FindReference(pair);
  if (!reference) return true;
  // This is a copy, so the relations held by the whole loop can be appended without touching the
  // reference's own list. An edge of a loop thereby reaches relations that were put on the loop as
  // a whole.
  std::vector<Relation*> relations = reference->GetRelations();
  if (Loop* const loop = reference->GetOwningLoop()) {
    if (const LoopReference* const whole = BaseOf(interaction_).FindInLoopReferenceMap(loop, nullptr)) {
      const std::vector<Relation*> ofLoop = whole->GetRelations();
      relations.insert(relations.end(), ofLoop.begin(), ofLoop.end());
    }
  }
  // The first refusal stops the walk, and the relations after it are not followed. The soft rule
  // is added before the answer is returned, so a refused relation still gets one if it was marked
  // as processed.
  const bool isFollowed = std::ranges::all_of(relations, [&](Relation* relation) {
    const bool isDone = ties ? FollowRigidRelation(relation, reference, *ties) : FollowRelation(relation, pair.entity);
    if (AutoRelaxIncludesRelation(relation) && manager_.IsProcessed(*relation)) AddSoftRelationRule(*relation);
    return isDone;
  });
  const bool isWireInClass = isFollowed && ties && BaseOf(interaction_).IsProfileOrSketchEntity(pair.entity) &&
                             !reference->GetEquivalenceClasses().empty();
  return isWireInClass ? FollowRigidRelationsOfWireClass(*reference, *ties) : isFollowed;
}

bool ConnectedRelations::FollowRelation(Relation* relation, int entity) {
  WrapCut* cut = nullptr;
  if (relation->IsWrapCutRelation(&cut) && !manager_.SheetMetal().ProcessWrapCutData(*cut)) return false;
  return ProcessRelationData(relation, &entity);
}

// An edge that stays on its line is not reached itself, though its end moves along it.
bool ConnectedRelations::FollowLengthsOfEdges(int vertex) {
  // An edge without a reference, or with relations that are not lengths, counts as followed. Only
  // a length that is refused makes the answer false, and a vertex without edges gives true.
  return std::ranges::all_of(kernel_.VertexGetOrientedEdges(vertex), [&](int edge) {
    const Reference* const reference = BaseOf(interaction_).FindInReferenceMap(edge, nullptr);
    if (!reference) return true;
    return std::ranges::all_of(reference->GetRelations(), [&](Relation* relation) {
      return !Relation::IsLengthType(relation->GetRelationType()) || FollowRelation(relation, edge);
    });
  });
}

// What holds one end of an open edge counts at the other, and so does what holds a vertex that lies there too.
void ConnectedRelations::AddRelationsOfRelatedVertices(const RefDefPair& vertex) {
  ProfileModelUtils& profiles = BaseOf(interaction_).GetProfileModelUtils();
  std::vector<int> related;
  if (const int edge = profiles.ProfileVertexIsOpenEnd(vertex.entity)) related = kernel_.EdgeGetVertices(edge);
  const std::vector<int> coincident = profiles.ProfileVertexGetCoincidentVertices(vertex.entity);
  related.insert(related.end(), coincident.begin(), coincident.end());
  for (const int other : related) {
    // The mark is set before the recursive call, which is what ends the recursion. With an open
    // edge whose ends A and B are both open, A marks B and goes there, B marks A and goes back,
    // and A then finds B marked and stops. The answers of these calls are not used, so a refusal
    // at a related vertex does not end the expansion of this one.
    if (!other || other == vertex.entity || !relatedVertices_.insert(other).second) continue;
    AddConnectedRelationData({other, nullptr});
    const EquivalenceClass* const shared = RefDefPairGetUsingIdenticalClass({other, nullptr});
    const Reference* const head = shared ? shared->GetHeadReference() : nullptr;
    if (head) AddConnectedRelationData(head->GetRefDefPair());
  }
}

bool ConnectedRelations::AutoRelaxIncludesRelation(const Relation* relation) const {
  const UpdateManager* const update = manager_.GetUpdateManager();
  return update &&
         const_cast<UpdateManager*>(update)->GetOverdefiningRelationsAndECs().IsRelationBeingAutoRelaxed(relation);
}

bool ConnectedRelations::AutoRelaxIncludesEC(EquivalenceClass* equivalenceClass) const {
  UpdateManager* const update = manager_.GetUpdateManager();
  return update && update->GetOverdefiningRelationsAndECs().IsECBeingAutoRelaxed(equivalenceClass);
}

bool ConnectedRelations::AddConnectedDimensionData(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return true;
  bool areTaken = true;
  const std::vector<Object*> users = reference->GetUsersBesideRelations();  // processing adds more
  for (Object* const user : users) {
    auto* const dimension = dynamic_cast<Dimension*>(user);
    // MarkProcessed has to stay last in this condition, because it also sets the mark: a dangling
    // dimension must not be marked as done.
    if (!dimension || dimension->GetIsDangling() || !manager_.MarkProcessed(*dimension)) continue;
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::Dimension, .object = dimension});
    // The result belongs to the whole configure, so it may stem from an earlier step. The loop
    // goes on all the same, and the remaining dimensions still reach the solver and the graph.
    if (manager_.GetConfigureResult()) areTaken = false;
    manager_.GetBehaviourGraph().AddDimension(*dimension);
  }
  return areTaken;
}

// Rules that wait for one of their entities to be reached. The solver may make further rules meanwhile.
void ConnectedRelations::AddConnectedRuleData(const RefDefPair& pair) {
  const ConfigureRuleArray& rules = manager_.GetRules();
  for (const int position : rules.GetPositionsOfRulesOn(pair)) {
    // Taken by value, as the array can grow while the solver works and a reference into it could
    // then dangle.
    ConfigureRule rule = rules.GetRules()[position];
    if (IsOnOneCoordinateSystemBody(rule.GetPairs(), pair.entity)) continue;
    // Each kind of rule has its own guard against being added twice: a user-defined one is marked
    // through its persistent Rule, any other is asked for its status in the solver.
    if (rule.isUserDefined) {
      Rule* const own = manager_.FindExistingRule(rule);
      if (!own || !manager_.MarkProcessed(*own)) continue;
    } else if (rule.GetConfigureRuleStatus(manager_.GetSolver()) != ConfigureRule::NotAdded) {
      continue;
    }
    // The stored rule is marked through its position and the copy by hand, since it is the copy
    // that goes to the solver.
    manager_.SetRuleFound(position);
    rule.wasFound = true;
    rule.foundLevel = 0;
    manager_.AddRuleToSolver(rule);
  }
}

void ConnectedRelations::AddConnectedEquivalenceClassData(const RefDefPair& pair) {
  // Comes before the lookup of the reference, so a face without one still brings in its coincident
  // faces.
  if (!pair.instance && kernel_.EntityIsFace(pair.entity)) AddCoincidentFaces(pair.entity);
  Reference* const reference = FindReference(pair);
  if (!reference || BaseOf(interaction_).GetFoundDataManager().IsEquivalenceClassMemberRelaxed(reference)) return;
  for (EquivalenceClass* const members : reference->GetEquivalenceClasses()) {
    if (!members->GetMembers().empty()) {
      AddEquivalenceClassData(reference, members);
    } else if (EquivalenceClass* const replacement = EmptyEquivalenceClassGetReplacement(members)) {
      // The emptied class has no member to start from, so the way goes on from the head of the
      // replacement.
      AddEquivalenceClassData(replacement->GetHeadReference(), replacement);
    }
  }
}

}  // namespace VOVERAD019

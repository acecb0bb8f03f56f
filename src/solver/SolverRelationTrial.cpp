/*
 * Tries a relation on a configured model and can take every recorded change back. Create runs
 * Apply, which lets the first reference move, holds the others, and then adds the relation and its
 * pending bonds. On the way the trial notes which geometries were missing and which it fixed
 * itself. UndoAndDeleteAll works from these notes for a whole list of trials, so a trial has to be
 * kept even if its result is a failure.
 */
#include "solver/SolverRelationTrial.h"

#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/BodyStar.h"
#include "solver/EntityGroup.h"
#include "solver/RelationPart.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// The set that an edge moves with; null when it is in none, or in one that scales.
Set* FindRigidSetOfEdge(Solver& solver, int edge) {
  // An edge with a geometry of its own is answered by that alone, and the groups are not asked.
  if (const Geometry* const geometry = solver.FindGeometry(RefDefPair{edge, nullptr}, false)) return geometry->GetSet();
  const auto groups = solver.GetEntityGroups().find({edge, nullptr});
  if (groups == solver.GetEntityGroups().end()) return nullptr;
  for (const EntityGroup* const group : groups->second) {
    Set* const set = group->GetBodyLevelSetForEnt(edge);
    if (set && set->IsRigid()) return set;
  }
  return nullptr;
}

}  // namespace

std::unique_ptr<SolverRelationTrial> SolverRelationTrial::Create(Solver& solver, Relation& relation,
                                                                 QOR::ResultType& result) {
  std::unique_ptr<SolverRelationTrial> trial(new SolverRelationTrial(solver, relation));
  result = trial->Apply();
  return trial;
}

// What the edit holds anyway needs no more, and stays afterwards.
QOR::ResultType SolverRelationTrial::Apply() {
  // Leaves isAdded_ false and the notes empty, so that undoing this trial changes nothing.
  if (solver_.GetSolverRelation(&relation_)) return QOR::ResultTypeSuccess;
  // Set before anything can fail. Taking back a relation that never got into the solver does no
  // harm, as RemoveSolverRelation accepts an unknown one.
  isAdded_ = true;
  const Relation::References& references = relation_.GetReferences();
  if (!references.empty() && !AcceptMovingReference(references.front())) return QOR::ResultTypeNotFound;
  for (std::size_t i = 1; i < references.size(); ++i) {
    if (!HoldReference(references[i])) return QOR::ResultTypeNotAllowed;
  }
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // AddRelation can return true and still report a failure in the result, which is passed on
  // below.
  if (!solver_.AddRelation(&relation_, false, nullptr, &result)) return result;
  // Relationships are only queued while the relation is added. Their bonds exist after this call,
  // which works off the whole list.
  return solver_.ProcessListsForAddBonds() ? result : QOR::ResultTypeNotAllowed;
}

bool SolverRelationTrial::AcceptMovingReference(ReferenceBase* reference) {
  const RefDefPair pair = reference->GetRefDefPair();
  // Of the references that are not in the solver, only the open end of a profile can still be
  // brought in. That path notes the vertex itself, so NoteMissing is not called.
  if (!solver_.IsEffectivelyInSolver(pair)) return AttachFreeProfileVertex(pair);
  NoteMissing(reference);
  return true;
}

bool SolverRelationTrial::HoldReference(ReferenceBase* reference) {
  // Must come before GetOrMakeGeometry: a geometry made there would be found afterwards, and would
  // not be noted for deletion. The test for isKnown stands before it for a like reason.
  NoteMissing(reference);
  const RefDefPair pair = reference->GetRefDefPair();
  const bool isKnown = solver_.IsEffectivelyInSolver(pair);
  Geometry* const held = solver_.GetOrMakeGeometry(pair, true, true);
  if (!held) return false;
  held->AddToQuaSen();
  if (!isKnown && !pair.instance && !AttachToNeighbours(pair.entity)) return false;
  // What was fixed before is not put on the list, so that undoing the trial does not set it free.
  if (held->IsFixed()) return true;
  held->Fix(true);
  fixed_.push_back(held);
  return true;
}

// An end of a drawn edge lies on it: what the configure has not reached would follow its neighbours unseen.
bool SolverRelationTrial::AttachToNeighbours(int entity) {
  BXUtils kernel;
  const bool isEnd = kernel.EntityIsVertex(entity);
  if (!isEnd && !kernel.EntityIsEdge(entity)) return true;
  QOR::ResultType result{};
  // The vertex goes first in either case, as AddTopological makes the first entity the head. For
  // an edge 7 with ends 3 and 4 the calls are {3, 7} and {4, 7}. Neighbours without a geometry are
  // passed over.
  for (const int other : isEnd ? kernel.VertexCollectEdges(entity) : kernel.EdgeGetVertices(entity)) {
    if (!solver_.FindGeometry(RefDefPair{other, nullptr}, false)) continue;
    if (!solver_.AddTopological({isEnd ? entity : other, isEnd ? other : entity}, result)) return false;
  }
  return true;
}

// What adding the relation will make goes with the trial, in all instances of the part.
void SolverRelationTrial::NoteMissing(ReferenceBase* reference) {
  const RefDefPair pair = reference->GetRefDefPair();
  const GeometrySubtype subtype = GetRelatedPart(relation_.GetRelationSubtype(reference));
  const BodyStar* const star = solver_.GetBodyStar(pair.entity);
  // Without a body star only the instance of the reference itself is looked at. Geometry and
  // construction geometry are noted separately, since one can be there without the other.
  for (Instance* const place : star ? star->GetPlaces() : std::vector{pair.instance}) {
    const RefDefPair each{pair.entity, place};
    if (!solver_.FindGeometry(each, false)) made_.push_back(each);
    if (!solver_.FindConstructionGeometry(each, subtype)) madeConstructions_.emplace_back(each, subtype);
  }
}

// The open end of a profile moves with its edge, or along it where that moves by itself. One that the configure has not
// reached would stay behind.
Geometry* SolverRelationTrial::AttachFreeProfileVertex(const RefDefPair& pair) {
  int edge = 0;
  if (!BaseOf(solver_.GetInteraction())->EntityIsProfileVertex(pair.entity) ||
      !BXUtils().VertexGetSingleOpenEdge(pair.entity, &edge)) {
    return nullptr;
  }
  Set* const set = FindRigidSetOfEdge(solver_, edge);
  Geometry* const line = solver_.FindGeometry(RefDefPair{edge, nullptr}, false);
  // Either a set or a configured line shows that the configure has reached the edge.
  if (!set && (!line || !line->IsConfigured())) return nullptr;
  Geometry* const vertex = solver_.GetOrMakeGeometry(pair, true, false);
  if (!vertex) return nullptr;
  vertex->AddToQuaSen();
  // Noted before the vertex is tied, so that it is deleted again even if AddTopological fails.
  made_.push_back(pair);
  if (set) {
    // In the set the vertex moves rigidly with the edge. Without a set it is bound to the line
    // below and can still slide along it.
    set->AddGeometry(vertex);
    return vertex;
  }
  QOR::ResultType result{};
  return solver_.AddTopological({pair.entity, edge}, result) ? vertex : nullptr;
}

void SolverRelationTrial::UndoAndDeleteAll(Trials& trials) {
  // The relations of all trials go first, so that none still joins a geometry that is deleted in
  // the second loop.
  for (const auto& trial : trials) {
    if (trial->isAdded_) trial->solver_.RemoveSolverRelation(&trial->relation_);
  }
  for (const auto& trial : trials) {
    // A held geometry that the trial made is in both lists, so it has to be released before the
    // deletion makes its pointer invalid.
    for (Geometry* const geometry : trial->fixed_) geometry->Fix(false);
    trial->solver_.DeleteGeometriesAndBonds(trial->made_, trial->madeConstructions_);
  }
  trials.clear();
}

}  // namespace VOVERAD019

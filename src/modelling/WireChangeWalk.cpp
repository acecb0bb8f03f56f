/*
 * Spreads the changes of wire edges to the edges that are tied to them, round by round. Run takes
 * what waits in next_, and Follow looks up how each edge changes and hands that on through
 * relations and through the class of identical geometry. Both ways can end in PassOn, which writes
 * into the caller's changes_ and queues the member, so that what one round finds is the input of
 * the next. visited_ and visitedClasses_ only grow during a walk, which brings it to an end even
 * where relations form a ring.
 */
#include "modelling/WireChangeWalk.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/FoundData.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

bool IsOffsetCurve(int entity) { return BXUtils().EntityGetGeometryClass(entity) == EntityClass::OffsetCurve; }

// A line has no size: where it is scaled, it only moves.
void DropScaleOfLine(UpdateManager& updateManager, int entity, GeometryChangeForUpdate& change) {
  BXUtils kernel;
  int translation = 0;
  KernelMatrix matrix;
  // The conversion stands last, so no translation is made for a change without scale or for an
  // edge that is not straight, and the early return has nothing to delete in these cases.
  if (!BXUtils::MatrixHasScale(change.GetTransform()) || !kernel.EntityIsLinear(entity) ||
      !kernel.TransfScaleToTranslationForEntity(change.GetBXTransformTag(&updateManager), entity, translation)) {
    return;
  }
  // If the matrix cannot be read, the change keeps its scale. The temporary translation is deleted
  // either way.
  if (kernel.TransfGetMatrix(translation, matrix)) {
    change.SetChange(GeometryChangeForUpdate::Moved);
    change.SetTransform(matrix);
  }
  kernel.EntityDelete(translation);
}

}  // namespace

// The reference's own relations come first, then those of its classes. Duplicates are not taken
// out: a relation found in two ways is listed twice, and callers must bear that.
std::vector<Relation*> GetRelationsWithThoseOfClasses(const Interaction& interaction, const Reference& reference) {
  std::vector<Relation*> relations = reference.GetRelations();
  for (EquivalenceClass* const equivalenceClass : reference.GetEquivalenceClasses()) {
    for (const EquivalenceClassReference* const asMember :
         BaseOf(interaction).FindInEquivalenceClassReferenceMap(equivalenceClass, nullptr)) {
      const std::vector<Relation*> further = asMember->GetRelations();
      relations.insert(relations.end(), further.begin(), further.end());
    }
  }
  return relations;
}

// Keeps references to the changer's objects and to the changes, which must therefore outlive the
// walk. Of the operations only matrices are copied, so their list may go away afterwards.
WireChangeWalk::WireChangeWalk(FaceChanger& changer, Changes& changes, const Changes* otherChanges,
                               const std::vector<FaceOperation>& operations)
    : interaction_(*changer.GetInteraction()),
      updateManager_(*changer.GetUpdateManager()),
      connections_(changer.GetConfigureConnections()),
      changes_(changes),
      otherChanges_(otherChanges) {
  CollectOperationTransforms(operations);
  std::vector<TaggedEntity*> edited;
  BaseOf(interaction_).GetOperationsManager()->GetOperationObjects(edited);
  editedObjects_.insert(edited.begin(), edited.end());
}

// From the edges of the edit, and then from each changed edge that was not reached.
void WireChangeWalk::Run() {
  BaseOf(interaction_).GetOperationsManager()->GetSeedData(next_);
  // Collected before the walk starts. Edges that PassOn adds to changes_ later are missing here,
  // but they are queued in next_ anyway.
  const std::set<int> changedEdges = CollectChangedEdges();
  auto changedEdge = changedEdges.begin();
  while (true) {
    while (!next_.empty()) {
      // Following pushes to next_, so the round is moved out first; a loop over next_ itself would
      // run on invalid iterators.
      const Pairs pairs = std::exchange(next_, {});
      // The whole round is marked before any of it is followed. Two seeds that mirror each other
      // thus do not overwrite each other's changes.
      visited_.insert(pairs.begin(), pairs.end());
      for (const RefDefPair& pair : pairs) Follow(pair);
    }
    while (changedEdge != changedEdges.end() && visited_.contains({*changedEdge, nullptr})) ++changedEdge;
    if (changedEdge == changedEdges.end()) return;
    // One start at a time, as its walk may reach others of the set. With changed edges 4, 7 and 9,
    // where 4 leads to 7, the next start is 9.
    next_.push_back({*changedEdge, nullptr});
  }
}

void WireChangeWalk::CollectOperationTransforms(const std::vector<FaceOperation>& operations) {
  for (const auto& [face, operation] : operations) {
    const FaceTransform* const motion = operation->Get<FaceTransform>();
    const bool isOfEdit = operation->type == KYMFaceChangeType::DragScale ||
                          operation->type == KYMFaceChangeType::Own || operation->type == KYMFaceChangeType::Transform;
    KernelMatrix matrix;
    if (motion && isOfEdit && BaseOf(interaction_).GetBXUtils().TransfGetMatrix(motion->transform, matrix)) {
      // The first transform found for a face stays; emplace ignores later ones.
      operationTransforms_.emplace(face, matrix);
    }
  }
}

std::set<int> WireChangeWalk::CollectChangedEdges() const {
  std::set<int> edges;
  for (const auto& [entity, change] : changes_) {
    if (const int edge = FindWireEdge(entity)) edges.insert(edge);
  }
  return edges;
}

int WireChangeWalk::FindWireEdge(int entity) const {
  updateManager_.MapToProfileEdgeIfEntityIsSweptFace(entity);
  return BaseOf(interaction_).EntityIsProfileOrSketchEdge(entity) ? entity : 0;
}

// Curves of a new shape pass nothing on: each is solved by itself.
std::optional<GeometryChangeForUpdate> WireChangeWalk::FindChange(int edge) const {
  // Changes and operations stand under the swept face where there is one, so the edge is mapped
  // before either is searched. A transform from an operation goes before the solver's change.
  int entity = edge;
  updateManager_.MapToSweptFaceIfEntityIsProfileEdge(entity);
  const auto ofOperation = operationTransforms_.find(entity);
  if (ofOperation != operationTransforms_.end()) {
    GeometryChangeForUpdate change;
    change.SetChange(GeometryChangeForUpdate::Moved);
    change.SetTransform(ofOperation->second);
    return change;
  }
  constexpr int kNewShape = GeometryChangeForUpdate::BcurveChanged | GeometryChangeForUpdate::ConicChanged |
                            GeometryChangeForUpdate::OffsetCurveChanged;
  const auto solved = changes_.find(entity);
  // One of the three flags is enough to refuse, whatever else is set: a change that is moved and
  // has a new conic passes nothing on either.
  if (solved == changes_.end() || solved->second.GetChange() & kNewShape) return std::nullopt;
  return solved->second;
}

void WireChangeWalk::Follow(const RefDefPair& pair) {
  const int edge = FindWireEdge(pair.entity);
  const Reference* const reference = edge ? BaseOf(interaction_).FindInReferenceMap(pair, false) : nullptr;
  std::optional<GeometryChangeForUpdate> change = reference ? FindChange(edge) : std::nullopt;
  if (!change) return;
  // Must come before the relations, because an offset refuses a change with scale. Only the copy
  // is altered; the entry in changes_ stays as it is.
  DropScaleOfLine(updateManager_, edge, *change);
  for (const Relation* const relation : GetRelationsWithThoseOfClasses(interaction_, *reference)) {
    if (IsFollowed(relation, *reference)) FollowRelation(*relation, *reference, *change);
  }
  FollowClass(*reference, *change);
}

// What the edit changes, what is relaxed, and what a connection stands for in the solver's place passes nothing on.
bool WireChangeWalk::IsFollowed(const Relation* relation, const Reference& reference) const {
  if (editedObjects_.contains(relation) || !relation->GetIsValueConstrained()) return false;
  const bool isConnection = !updateManager_.GetSolver()->GetSolverRelation(relation) &&
                            connections_.GetConfigureConnectionRepresentingOffsetRelation(relation);
  return !isConnection && !BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(&reference, relation);
}

void WireChangeWalk::FollowRelation(const Relation& relation, const Reference& reference,
                                    const GeometryChangeForUpdate& change) {
  std::optional<GeometryChangeForUpdate> passed;
  if (relation.GetRelationType() == QOR::RelationTypeSymmetric) {
    passed = Mirror(relation, change);
  } else if (relation.GetRelationType() == QOR::RelationTypeOffset) {
    const FoundData* const found = relation.GetFoundData();
    const bool isValueKept = !found || found->GetValueState() == QOR::FoundDataState{};
    // A rigid motion keeps a distance, a scale does not: scaled by 2, a gap of 10 would become 20.
    if (isValueKept && !BXUtils::MatrixHasScale(change.GetTransform())) passed = change;
  }
  int count = 0;
  Pairs sides[2];
  if (!passed || !relation.GetPairsThatSatisfyRelation(count, sides[0], sides[1], false)) return;

  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  for (int i = 0; i < count; ++i) {
    const bool isFirst = sides[0][i].entity == reference.GetEntityTag();
    if (!isFirst && sides[1][i].entity != reference.GetEntityTag()) continue;
    // The bool picks the opposite side: a reference found in sides[0] gives index 1, one found in
    // sides[1] gives index 0.
    const RefDefPair& member = sides[isFirst][i];
    const Reference* const other = BaseOf(interaction_).FindInReferenceMap(member, false);
    if (visited_.contains(member) || !other || found.IsMembershipRelaxed(other, &relation)) continue;
    if (IsOffsetCurve(reference.GetEntityTag()) || IsOffsetCurve(member.entity)) {
      // Only queued, without a change. The next round goes on from it if changes_ or an operation
      // already has something for it, and otherwise stops there.
      next_.push_back(member);
    } else {
      PassOn(member, *passed);
    }
  }
}

// None when the plane moves itself.
std::optional<GeometryChangeForUpdate> WireChangeWalk::Mirror(const Relation& relation,
                                                              const GeometryChangeForUpdate& change) const {
  const ReferenceBase* const plane = relation.GetReference(2);
  if (!plane || plane->GetInstance()) return std::nullopt;
  // Without other changes the plane counts as resting, and so it does when its transform is the
  // identity.
  if (otherChanges_) {
    const auto moved = otherChanges_->find(plane->GetEntityTag());
    if (moved != otherChanges_->end() && !BXUtils::MatrixIsIdentity(moved->second.GetTransform())) return std::nullopt;
  }
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  GeometryDefinition shape;
  KernelMatrix mirrored;
  kernel.EntityGetGeometryDefinition(plane->GetEntityTag(), shape);
  if (!kernel.MatrixMirrorInPlane(change.GetTransform(), shape.position, shape.axis, mirrored)) return std::nullopt;
  // Starts as a copy, so the kind of change is kept and only the transform is mirrored. In the
  // plane x = 0, a shift by (3, 1, 0) becomes one by (-3, 1, 0).
  GeometryChangeForUpdate image = change;
  image.SetTransform(mirrored);
  return image;
}

// What lies in the same place goes where the edge goes.
void WireChangeWalk::FollowClass(const Reference& reference, GeometryChangeForUpdate& change) {
  if (UpdateManager::IsTransformWithinSymmetry(reference.GetEntityTag(), change)) return;
  std::vector<RefDefPair> members;  // without those that are relaxed
  EquivalenceClass* const identical =
      EquivalenceClass::RefDefPairGetUsingIdenticalClass(&interaction_, reference.GetRefDefPair(), nullptr, &members);
  // Each class is served once in a walk, so the first of its members to get here decides for the
  // others.
  if (!identical || !visitedClasses_.insert(identical).second) return;
  for (const RefDefPair& member : members) {
    if (!visited_.contains(member)) PassOn(member, change);
  }
}

void WireChangeWalk::PassOn(const RefDefPair& member, const GeometryChangeForUpdate& change) {
  // The entry must stand where FindChange will search. For edge 12 that was swept to face 40, it
  // is written under 40, and the next round maps 12 to 40 again. A member that is no wire edge
  // gives 0: it is queued without an entry, and Follow drops it.
  int entity = FindWireEdge(member.entity);
  updateManager_.MapToSweptFaceIfEntityIsProfileEdge(entity);
  if (entity) changes_.insert_or_assign(entity, change);
  next_.push_back(member);
}

}  // namespace VOVERAD019

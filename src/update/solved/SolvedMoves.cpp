/*
 * Collects from the solver how entities have moved and files it in a SolvedChanges record.
 * GetTransforms drives the work: it asks the solver for its nodes by kind, lets faces, edges,
 * vertices, other geometry and groups add their changes in turn, and then derives conics and
 * offset curves from what has been recorded. The steps share that record, above all its seen set,
 * wholeBodies and bodyGeometries, so their order decides the result.
 * ProfileHeightLockedBcurveGetTransforms is a separate entry that gives way to changes already
 * there.
 */
#include "update/solved/SolvedMoves.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/WireJoints.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "update/drawings/DrawnCurves.h"

namespace VOVERAD019 {
namespace {

// An entity that shares the geometry of a node in a set, and lies in itself after the move: a round face that turns.
bool StaysInPlace(const Geometry& node, int entity, GeometryChangeForUpdate& change) {
  // The node's own entity is never held back here, only others that share its geometry. If
  // cylinder 7 gives the node its tag and 9 shares it, a turn about their common axis is recorded
  // for 7 and left out for 9.
  return entity != node.GetEntityTag() && node.GetSet() && UpdateManager::IsTransformWithinSymmetry(entity, change);
}

// A vertex has no shape to change: what counts is where it goes. False when it stays.
bool KeepDisplacement(int vertex, GeometryChangeForUpdate& change) {
  // Reduces a full transform to the shift of this one point. A vertex at (10, 0, 0) under a
  // quarter turn about z and a lift of 5 goes to (0, 10, 5), so what is kept is the shift (-10,
  // 10, 5) without any rotation.
  GeometryDefinition point;
  BXUtils().EntityGetGeometryDefinition(vertex, point);
  Vec moved = point.position;
  if (!TransformPositionByKernelMatrix(change.GetTransform(), moved)) return false;
  const Vec displacement = moved - point.position;
  // The reset drops every other flag and value of the change, so the displacement has to be worked
  // out before it. The caller's change is overwritten even when the shift is zero and the answer
  // is false.
  change = {};
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(Xform(Rot(), displacement));
  return !displacement.IsZero();
}

// Relations hang on the head of an equivalence class, not on the edge itself, so the search goes
// from the edge's reference through its classes to their heads. An edge without a reference, or a
// class without a head, counts as not tangent, and so does a relaxed relation.
bool WasFoundTangent(const Interaction& interaction, int edge) {
  const Reference* const reference = interaction.FindInReferenceMap(edge, nullptr);
  const auto isTangent = [](const Relation* relation) {
    return relation->GetRelationType() == QOR::RelationTypeTangent && !relation->IsRelaxed();
  };
  return reference && std::ranges::any_of(reference->GetEquivalenceClasses(), [&](const EquivalenceClass* alike) {
           const Reference* const head = alike->GetHeadReference();
           return head && std::ranges::any_of(head->GetRelations(), isTangent);
         });
}

}  // namespace

// Who asks first decides about an entity: faces, edges, vertices, free geometry, then what moves in a group.
StepOutcome SolvedMoves::GetTransforms(bool onlyDriven, SolvedChanges& changes) {
  std::list<Geometry*> faces, edges, vertices, others;
  std::map<GeometryBase*, int> tippingVertices;
  solver_->GetQSNDrivenGeometries(faces, edges, vertices, others, tippingVertices, onlyDriven);
  // Has to be filled before the first step runs, since the steps leave out the entities of these
  // bodies or reduce their change by the body's move.
  changes.wholeBodies = solver_->GetSingleTransformBodies();
  FaceGetTransforms(faces, changes);
  EdgeGetTransforms(edges, changes);
  VertexGetTransforms(vertices, tippingVertices, changes);
  VirtualGeometryGetTransforms(others, changes);
  // The outcome is held back, not acted on: the two steps below run even after a refusal, with
  // what has been gathered until then.
  const StepOutcome outcome = EntityGroupGetTransforms(changes);
  // Reads the moved control points from bodyGeometries, which the virtual geometry and group steps
  // fill. The offset curves come last so that they can also follow a conic reshaped here.
  ReshapeConics(changes);
  TakeOffsetCurvesAlong(changes);
  return outcome;
}

// Whether anything changes; the identity is no change.
bool SolvedMoves::AskChange(GNode* node, GeometryChangeForUpdate& change) {
  // Cleared first, so that a change object used before brings nothing over. After a false answer
  // the object may still hold an identity transform, which some callers record on purpose.
  change = {};
  return update_.GetGeometryTransformFromSolver(node, &change) && !change.IsBXTransformIdentity(&update_);
}

void SolvedMoves::FaceGetTransforms(const std::list<Geometry*>& faces, SolvedChanges& changes) {
  for (Geometry* const node : faces) {
    if (node->GetInstance()) continue;
    GeometryChangeForUpdate change;
    if (!AskChange(node, change)) continue;
    for (const int face : node->GetEquivalentEntities()) {
      // The face is marked before the tests below, so it counts as met even when it gets no change
      // of its own. Edges look at this mark to learn whether a face beside them was dealt with.
      if (!changes.seen.insert(face).second) continue;
      const QORBody body = interaction_->EntityGetParentBody(face);
      if (changes.IsInWholeBody(body) || StaysInPlace(*node, face, change)) continue;
      changes.entities.AddOrUpdateEntityChange(body, face, change);
    }
  }
}

// Edges of solids go along with their faces. Those of wires move by themselves.
void SolvedMoves::EdgeGetTransforms(const std::list<Geometry*>& edges, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (Geometry* const node : edges) {
    const int own = node->GetEntityTag();
    if (node->GetInstance()) continue;
    GeometryChangeForUpdate change;
    if (!kernel.EntityIsEdgeOfType3701(own) && !interaction_->EntityIsProfileOrSketchEdge(own)) {
      // An ordinary edge of a solid gets no entry of its own. Its solved radius is handed on to
      // the blends beside it, and the cones are looked at whether or not the edge has changed.
      const bool getsRadius = AskChange(node, change) && (change.GetChange() & GeometryChangeForUpdate::RadiusChanged);
      if (getsRadius) ChangeBlendsWithEnd(own, change.GetRadius(), changes);
      KeepOtherCone(own, changes);
      continue;
    }
    // Asked once for the node; the answer serves all entities that share its geometry.
    const bool isChanged = AskChange(node, change);
    for (const int edge : node->GetEquivalentEntities()) {
      const QORBody body = interaction_->EntityGetParentBody(edge);
      if (changes.IsInWholeBody(body) || StaysInPlace(*node, edge, change)) continue;
      if (!interaction_->IsProfileOrSketchBody(body)) {
        // An open edge is also recorded when it has not changed itself but borders on a face
        // already met. Its entry then carries no movement, which still tells that the edge has
        // been decided about.
        const bool isBesideChange =
            std::ranges::any_of(kernel.EdgeGetFaces(edge), [&](int face) { return changes.seen.contains(face); });
        if (isChanged || isBesideChange) changes.entities.AddOrUpdateEntityChange(body, edge, change);
        continue;
      }
      if (isChanged && changes.seen.insert(edge).second) {
        changes.entities.AddOrUpdateEntityChange(body, edge, change);
        changes.changedEdges.insert(edge);
      }
      // Also reached when the edge itself has not changed, because the base of an offset curve may
      // have been solved on its own.
      AddOffsetCurveBaseChange(body, edge, changes);
    }
  }
}

// A cone that moves along its axis takes the next one along. Where the rim between them has been solved, that one is
// told to stay, or the rim would lie elsewhere.
void SolvedMoves::KeepOtherCone(int edge, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const KernelTags faces = kernel.EdgeGetFaces(edge);
  const auto isCone = [&](int face) {
    return kernel.EntityGetClass(kernel.EntityGetGeometry(face)) == EntityClass::Cone;
  };
  // Both neighbours must be cones, so a rim with one face, or one between a cone and a plane, is
  // left alone.
  if (faces.size() != 2 || !std::ranges::all_of(faces, isCone)) return;
  const QORBody body = interaction_->EntityGetParentBody(edge);
  for (const int i : {0, 1}) {
    // Acts only when exactly one of the two has been met. If both were met, neither insertion
    // succeeds; if neither was, the first test stops it. After the first pass has marked the other
    // cone, the second pass finds both marked and adds nothing.
    if (!changes.seen.contains(faces[i]) || !changes.seen.insert(faces[1 - i]).second) continue;
    GeometryChangeForUpdate still;
    still.SetChange(GeometryChangeForUpdate::Moved);
    still.SetTransform(Xform::Identity());
    changes.entities.AddOrUpdateEntityChange(body, faces[1 - i], still);
  }
}

// The arc at the end of a blend shows its radius, which others of the chain may share.
void SolvedMoves::ChangeBlendsWithEnd(int edge, double amount, SolvedChanges& changes) {
  // The radius before the change is the key by which blends are picked. With an edge of radius 5
  // and an amount of 2, blends of radius 5 in the chain are set to 7, while one of radius 3 in the
  // same chain keeps its size.
  const double radius = interaction_->GetBXUtils().EntityGetRadius(edge);
  const auto hasRadius = [&](int face) {
    double own = 0;
    return interaction_->Model()->EntityGetBlendRadius(face, own) && IsEqualLinear(own, radius);
  };
  for (const int face : interaction_->GetBXUtils().EdgeGetFaces(edge)) {
    std::vector<int> chain;
    if (!hasRadius(face)) continue;
    // Where the model tells of no chain, the face is treated as a chain of one.
    if (!interaction_->Model()->EntityGetBlendExcChainWithMutuallyDependent(face, chain)) chain = {face};
    for (const int blend : chain) {
      if (!hasRadius(blend) || !changes.seen.insert(blend).second) continue;
      GeometryChangeForUpdate change;
      change.SetChange(GeometryChangeForUpdate::Moved);
      // The change of a blend takes the new radius itself, not the difference that came from the
      // solver.
      change.SetRadius(radius + amount);
      change.SetReplacement({.kind = GeometryChangeForUpdate::Replacement::Kind::Blend});
      changes.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(blend), blend, change);
    }
  }
}

// What keeps its distance from an edge of a drawing moves with it, unless the solver has moved it.
void SolvedMoves::TakeOffsetCurvesAlong(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  // A list taken beforehand, because the loop adds changes, possibly for bodies that had none.
  const std::set<QORBody> bodies = changes.entities.GetBodies();
  for (const QORBody& body : bodies) {
    if (!interaction_->IsProfileOrSketchBody(body)) continue;
    std::vector<std::pair<int, GeometryChangeForUpdate>> moved;
    for (const auto& each : *changes.entities.GetBodyChanges(body)) moved.push_back(each);
    // The list grows while it is walked, so offsets of offsets are reached too: from edge A alone
    // it becomes A, B and then A, B, C if B keeps its distance from A and C from B. The test for
    // an existing change ends the walk where curves refer to each other in a ring.
    for (std::size_t i = 0; i < moved.size(); ++i) {
      // A copy, not a reference: adding to the list below may move its elements in memory.
      const auto [edge, change] = moved[i];
      if (!kernel.EntityIsEdge(edge)) continue;
      for (const int offset : kernel.EntityGetOffsetEntities(edge)) {
        const QORBody owner = interaction_->EntityGetParentBody(offset);
        if (!kernel.EntityIsEdge(offset) || changes.entities.EntityHasAChange(owner, offset)) continue;
        changes.entities.AddOrUpdateEntityChange(owner, offset, change);
        changes.changedEdges.insert(offset);
        moved.emplace_back(offset, change);
      }
    }
  }
}

void SolvedMoves::AddOffsetCurveBaseChange(const QORBody& body, int edge, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const std::vector<int>& solved = solver_->GetPostSolveEntityTags();
  int base = 0;
  // Only an offset curve that the solver lists among its tags after the solve has its base looked
  // up.
  if (std::ranges::find(solved, edge) == solved.end() || !kernel.EntityIsLabelledOffsetCurve(edge)) return;
  if (!kernel.OffsetCurveGetBaseEntity(edge, base)) return;
  GeometryBase* const geometry = solver_->GetOffsetCurveBaseGeometry(base);
  GeometryChangeForUpdate change;
  // Asks the update manager directly instead of through AskChange, so an identity transform is
  // recorded for the base as well.
  if (geometry && update_.GetGeometryTransformFromSolver(geometry, &change)) {
    changes.entities.AddOrUpdateEntityChange(body, base, change);
  }
}

// Only vertices of wires have changes of their own, also when they stay: their edges must know.
void SolvedMoves::VertexGetTransforms(const std::list<Geometry*>& vertices,
                                      const std::map<GeometryBase*, int>& tippingVertices, SolvedChanges& changes) {
  if (vertices.empty()) return;
  BXUtils& kernel = interaction_->GetBXUtils();
  OperationsManager& operations = *interaction_->GetOperationsManager();
  UpdateManager::RefDefPairSet scaled;
  operations.GetDragScaleValueSeedData(scaled);
  const auto isScaled = [&](int curve) { return scaled.contains({curve, nullptr}); };
  const auto isOffset = [&](int curve) { return operations.IsOffsetFacesSeed(curve); };
  for (Geometry* const node : vertices) {
    // A tipping vertex stands alone: just the vertex named in the map is taken, not those that
    // share the node's geometry, and it is taken even if the node belongs to an instance.
    const auto tipping = tippingVertices.find(node);
    std::set<int> entities;
    if (tipping != tippingVertices.end()) {
      entities = {tipping->second};
    } else if (!node->GetInstance()) {
      entities = node->GetEquivalentEntities();
    }
    for (const int vertex : entities) {
      const QORBody body = interaction_->EntityGetParentBody(vertex);
      if (changes.IsInWholeBody(body) || !interaction_->IsProfileOrSketchBody(body)) continue;
      GeometryChangeForUpdate change;
      const bool isChanged = AskChange(node, change);
      // A curve being offset takes its vertices out of this step in any case. One being scaled
      // does so only for vertices that have not moved, so a vertex that the solver did move still
      // gets its change.
      const std::vector<int> curves = kernel.VertexGetBcurveEdges(vertex);
      const bool isLeftToFaces =
          std::ranges::any_of(curves, isOffset) || (!isChanged && std::ranges::any_of(curves, isScaled));
      if (isLeftToFaces) continue;
      changes.entities.AddOrUpdateEntityChange(body, vertex, change);
      int openEdge = 0;
      // The edge that ends here has to be treated as changed along with its end, even if it has no
      // change of its own.
      if (kernel.VertexGetSingleOpenEdge(vertex, &openEdge)) changes.changedEdges.insert(openEdge);
    }
  }
}

void SolvedMoves::VirtualGeometryGetTransforms(const std::list<Geometry*>& others, SolvedChanges& changes) {
  for (Geometry* const node : others) {
    GeometryChangeForUpdate change;
    if (node->GetInstance() || !AskChange(node, change)) continue;
    const int geometry = node->GetEntityTag();
    const QORBody body = interaction_->EntityGetParentBody(geometry);
    const auto whole = changes.wholeBodies.find(body);
    // The body's move will carry its geometry along, so only the difference may remain. If the
    // solver shifts the geometry by 10 along x and the body goes 8 that way, a shift of 2 is left;
    // without this it would end up at 18.
    if (whole != changes.wholeBodies.end()) {
      // What is left after the move of its body.
      change.SetTransform(Xform(Xform(change.GetTransform()), whole->second.Inverse()));
    } else {
      // One geometry may be bound to several faces. Each that has not been met and is not in a
      // body moved as a whole takes the same change as the geometry.
      const auto [first, last] = edit_.removed.geometryToFaceLateBinding.equal_range(geometry);
      for (auto binding = first; binding != last; ++binding) {
        // The end of a plate lies on no body, the face bound to it does.
        const QORBody owner = body.IsNotNull() ? body : interaction_->EntityGetParentBody(binding->second);
        if (!changes.IsInWholeBody(owner) && changes.seen.insert(binding->second).second) {
          changes.entities.AddOrUpdateEntityChange(owner, binding->second, change);
        }
      }
    }
    (body.IsNotNull() ? changes.bodyGeometries : changes.freeGeometries).insert_or_assign(geometry, change);
  }
}

// The dragged faces, above all: they move as their group's set does. Fails when the kernel does not tell of a member.
StepOutcome SolvedMoves::EntityGroupGetTransforms(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const std::map<EntityGroup*, Relation*> relations = solver_->GetEntityGroupRelations();
  // A group can hold many entities, yet its relation is to be told of one transform, so groups are
  // ticked off here across the whole loop.
  std::set<const EntityGroup*> reported;
  for (const auto& [pair, groups] : solver_->GetEntityGroups()) {
    const int entity = pair.entity;
    const EntityClass kind = kernel.EntityGetClass(entity);
    // An entity that is known to be gone is passed over further down; one that has no class for
    // another reason ends the step with a failure.
    if (kind == EntityClass::None && !IsGone(entity)) {
      return {{"kernel", "it does not tell what moves", {entity}}, QOR::ResultTypeFailed};
    }
    if (groups.empty() || kind == EntityClass::None) continue;
    // Where an entity is in several groups, the first one gives the transform. The others matter
    // only for the relations reported at the end.
    const EntityGroup& group = *groups.front();
    GeometryChangeForUpdate change;
    const QORBody owner = QORBody::QORBodyOfEntity(entity);
    if (!pair.instance && !owner.IsNotNull() && kernel.EntityIsGeometry(entity)) {
      Set* const set = group.GetGlobalSet() ? group.GetGlobalSet() : group.GetDragSet();
      // A geometry that the virtual geometry step has already recorded keeps that change.
      if (changes.freeGeometries.contains(entity) || !set) continue;
      solver_->GetDimSysTransform(set, &change);
      changes.freeGeometries.emplace(entity, change);
      continue;
    }
    const QORBody body = interaction_->EntityGetParentBody(entity);
    Set* const set = changes.IsInWholeBody(body) ? nullptr : group.GetBodyLevelSetForEnt(entity);
    if (!set || !solver_->GetDimSysTransform(set, &change)) continue;
    // An existing entry wins here too, since emplace does not overwrite. That matters for geometry
    // of bodies whose change was recorded earlier.
    if (kernel.GeometryIsSupported(entity, false)) changes.bodyGeometries.emplace(entity, change);

    const bool isWireEdge = interaction_->EntityIsProfileOrSketchEdge(entity);
    const bool isWireVertex = !isWireEdge && interaction_->EntityIsProfileOrSketchVertex(entity);
    // On the rim of an open shell. Where that crosses a fillet, only the group tells how the edge moves.
    const bool isOpenEdge = !isWireEdge && kernel.EntityIsEdgeOfType3701(entity);
    if (isOpenEdge && changes.entities.EntityHasAChange(body, entity)) continue;
    if (kind != EntityClass::Face && !isWireEdge && !isWireVertex && !isOpenEdge) {
      // Nothing would move it. Edges of a section are cut anew.
      const bool isOfUnknownWire = IsOneOf(kind, {EntityClass::Edge, EntityClass::Vertex}) && !pair.instance &&
                                   kernel.EdgeOrVertexGetFaces(entity).empty() &&
                                   !interaction_->IsASectionEntity(entity);
      if (isOfUnknownWire && !change.IsBXTransformIdentity(&update_)) {
        return Refusal{"drawing", "an edge is to move whose body is no profile and no sketch", {entity}};
      }
      changes.movesEdgesOfFaces |= IsOneOf(kind, {EntityClass::Edge, EntityClass::Vertex}) &&
                                   !UpdateManager::IsTransformWithinSymmetry(entity, change);
      continue;
    }
    // Taken before KeepDisplacement can cut the change down to a shift, because the relation is
    // told of the full transform.
    const KernelMatrix whole = change.GetTransform();
    const bool isKept = !isWireVertex || !change.IsCombinedTransform() || KeepDisplacement(entity, change);
    // The vertex is marked as met even when it has nothing to keep, so the insertion comes first
    // in the condition.
    if (changes.seen.insert(entity).second && isKept) {
      changes.entities.AddOrUpdateEntityChange(body, entity, change);
    }
    if (isWireEdge) changes.changedEdges.insert(entity);
    for (EntityGroup* const member : groups) {
      const auto relation = relations.find(member);
      if (reported.insert(member).second && relation != relations.end()) {
        changes.solution.AddObjectTransform(relation->second, whole);
      }
    }
  }
  return {};
}

// The solver does not know them: they follow those of their points that it has moved. An end takes its corner along.
// Where only the ends have gone, a conic follows its corners as one without points, and stays smooth. It bends where
// the host has said something of a point or pulls at one, unless it was found to run on smoothly there.
void SolvedMoves::ReshapeConics(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<RefDefPair> seeds;
  interaction_->GetOperationsManager()->GetSeedData(seeds);
  const auto isPulled = [&seeds](const ControlPoint& point) {
    return std::ranges::count(seeds, point.GetGeometryTag(), &RefDefPair::entity) > 0;
  };
  std::map<int, ConicDef> reshaped;
  std::set<int> bent;
  for (const ControlPoint* const point : interaction_->GetControlPoints()) {
    // Zero stands for a point without a curve, and such a point drops out at the profile test
    // below.
    const int edge = point->HasCurve() ? point->GetOwnerEntityReference()->GetEntityTag() : 0;
    // Noted before the test for movement: a relation on a point that stays still makes the conic
    // bend when another of its points moves.
    if (edge && !point->GetPointReference()->GetRelations().empty()) bent.insert(edge);
    const auto moved = changes.bodyGeometries.find(point->GetGeometryTag());
    if (moved == changes.bodyGeometries.end() || !interaction_->EntityIsProfileEdge(edge)) continue;
    const QORBody body = interaction_->EntityGetParentBody(edge);
    // Read from the kernel for each point, so it shows the conic as it was. The moved points
    // gather in the reshaped map instead.
    ConicDef conic(edge, &kernel);
    if (!conic.IsValid() || changes.entities.EntityHasAChange(body, edge)) continue;
    // Points of a curve that the host has swapped for the conic may be more.
    if (point->GetUIndex() >= std::ssize(conic.GetPoints())) continue;
    const Vec before = conic.GetPoints()[point->GetUIndex()];
    bool runsOn = false;
    for (const int corner : kernel.EdgeGetVertices(edge)) {
      if (!corner || !ArePositionsCoincident(kernel.VertexGetPosition(corner), before)) continue;
      // The corner that coincides with the old position of the point takes over its change, so the
      // end of the curve and the vertex stay together.
      changes.entities.AddOrUpdateEntityChange(body, corner, moved->second);
      runsOn = FindSmoothNeighbour(edge, corner) && WasFoundTangent(*interaction_, edge);
    }
    // Point 1 bends the conic whenever it moves. Another point does so only if it is pulled and
    // the curve does not run on smoothly there.
    if (point->GetUIndex() == 1 || (isPulled(*point) && !runsOn)) bent.insert(edge);
    // The first moved point stores the conic, later ones find it again. If points 0 and 2 both
    // move, the second pass starts from a curve that already has the new point 0, and neither move
    // is lost.
    ConicDef& now = reshaped.emplace(edge, conic).first->second;
    std::vector<Vec> points = now.GetPoints();
    points[point->GetUIndex()] = Move(moved->second, before);
    now.Set(points, conic.GetRho());
  }
  for (const auto& [edge, conic] : reshaped) {
    // A conic that is not bent gets no change of its own; the changes recorded for its corners
    // remain.
    if (!bent.contains(edge)) continue;
    GeometryChangeForUpdate change;
    change.SetChange(GeometryChangeForUpdate::ConicChanged);
    change.SetSolvedConicData(conic.GetPoints(), conic.GetRho());
    changes.entities.AddOrUpdateEntityChange(interaction_->EntityGetParentBody(edge), edge, change);
    changes.changedEdges.insert(edge);
  }
}

void SolvedMoves::ProfileHeightLockedBcurveGetTransforms(SolvedChanges& changes) {
  UpdateManager::RefDefPairSet scaled;
  interaction_->GetOperationsManager()->GetDragScaleValueSeedData(scaled);
  // True only where the result is shown and no solution data is asked for. Curves that are being
  // scaled or offset are then recorded here too; otherwise they are left out.
  const bool isPreviewOnly = interaction_->GetPreviewMode() == QOR::PreviewModeAlways &&
                             interaction_->GetSolutionDataMode() != QOR::SolutionDataModeOn;
  for (SolverHeightLockedBcurve* const curve : solver_->GetConfiguredSolverHeightLockedBcurves()) {
    const int edge = curve->GetEdge();
    const QORBody body = interaction_->EntityGetParentBody(edge);
    // Marked as met even if the body moves as a whole or the curve is passed over below.
    if (!changes.seen.insert(edge).second || changes.IsInWholeBody(body)) continue;
    const bool isReshaped =
        scaled.contains({edge, nullptr}) || interaction_->GetOperationsManager()->IsOffsetFacesSeed(edge);
    if (isReshaped && !isPreviewOnly) continue;
    GeometryChangeForUpdate change;
    // A change recorded for the edge by an earlier step stands, which is why this has to run after
    // those steps.
    if (!curve->SetupGeometryChangeForKYM(change) || changes.entities.EntityHasAChange(body, edge)) continue;
    changes.entities.AddOrUpdateEntityChange(body, edge, change);
    changes.changedEdges.insert(edge);
  }
}

}  // namespace VOVERAD019

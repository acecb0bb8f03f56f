/*
 * Gives the solver what it needs when edges come off at vertices, with the search for relations
 * and ortho locking switched off meanwhile. AddDetachModeData collects the selection and then goes
 * vertex by vertex and edge by edge: the far end of an edge is held first, then the edge is tied
 * to its near vertex, and curved edges get further data. FarEnd carries what was decided at the
 * far end to the later steps. Points on the selected entities and the chosen relations follow, and
 * the graph depths come last. The suspended settings are shared state: the tangency search reads
 * them, and RestoreSettings puts them back.
 */
#include "configure/algorithm2/DetachMode.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/ProfileHeights.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// The mode alone is not enough: without a first operation the answer is false.
bool DetachMode::IsOn() const {
  return BaseOf(interaction_).GetOperationDetachMode() == QOR::OperationDetachModeOn &&
         manager_.GetOperationsManager()->GetFirstOperation();
}

// Both values are saved before they are overwritten. Calls have to alternate with RestoreSettings,
// since a second one in a row would save the switched-off values as if they were the host's.
void DetachMode::SuspendSettings() {
  GeometricFindOptions& find = *BaseOf(interaction_).GetGeometricFindOptions();
  ConfigureOptions& options = *BaseOf(interaction_).GetConfigureOptions();
  suspended_ = {find.GetGeometricFindAlgorithm(), options.GetOrthoLockingMode()};
  find.SetGeometricFindAlgorithm(QOR::GeometricFindAlgorithmNone);
  options.SetOrthoLockingMode(QOR::OrthoLockingModeOff);
}

// Does nothing if no settings are suspended, so it may be called on any way out, and more than
// once.
void DetachMode::RestoreSettings() {
  if (!suspended_) return;
  BaseOf(interaction_).GetGeometricFindOptions()->SetGeometricFindAlgorithm(suspended_->find);
  BaseOf(interaction_).GetConfigureOptions()->SetOrthoLockingMode(suspended_->orthoLocking);
  suspended_.reset();
}

// The settings are still suspended when this returns, with true or with false; RestoreSettings has
// to follow in both cases.
bool DetachMode::AddDetachModeData() {
  SuspendSettings();
  Selection selection;
  if (!CollectAndValidateDetachModeData(selection)) return false;
  Solver& solver = *manager_.GetSolver();
  solver.SetOffsetCurves(selection.offsetBases, selection.offsetCurves);
  if (!selection.freeCurves.empty()) solver.SetHeightLockedBcurveEdges(selection.freeCurves);

  // The first vertex that fails ends the loop and the whole call. What was added up to then stays
  // in the solver.
  const bool areHeld =
      std::ranges::all_of(selection.vertices, [this](int vertex) { return AddDetachModeVertexData(vertex); });
  if (!areHeld) return false;
  for (const int entity : selection.entities) AddDetachModeOwnedGeometryData(entity);
  // Relations come after the topology, and the depths only after both: a breadth-first search
  // gives right depths only once all links are in the graph.
  const bool areTaken = std::ranges::all_of(
      selection.relations, [this](Relation* relation) { return manager_.Relations().ProcessRelationData(relation); });
  return areTaken && manager_.GetBehaviourGraph().CompleteGraphDepthsWithBFS();
}

// A vertex without detached edges counts as done, since there is nothing to hold.
bool DetachMode::AddDetachModeVertexData(int vertex) {
  return std::ranges::all_of(GetDetachedEdges(vertex), [&](int edge) { return AddDetachedEdge(vertex, edge); });
}

// The far end comes first because it decides whether the edge is rigid, and the tie at the near
// vertex depends on that.
bool DetachMode::AddDetachedEdge(int vertex, int edge) {
  FarEnd end;
  end.vertex = vertex;  // a closed edge ends where it begins
  // For an edge between vertices 3 and 8 that comes off at 3, the far end becomes 8. If 3 is its
  // only vertex, the far end stays 3.
  for (const int each : kernel_.EdgeGetVertices(edge)) {
    if (each != vertex) end.vertex = each;
  }
  if (!HoldFarEnd(edge, end)) return false;
  Tie(vertex, edge, end.isRigid);
  // A rigid edge keeps its shape as it moves, so only the others need data for their curves.
  if (!end.isRigid) AddCurvedProfileEdgeDetachData(vertex, edge, end);
  AddDetachModeOwnedGeometryData(edge);
  return true;
}

// Where the edge also comes off at its far end, a point of its own holds that. Elsewhere the vertex stays, or slides
// along the edge that is tangent there.
bool DetachMode::HoldFarEnd(int edge, FarEnd& end) {
  const auto& splitting = manager_.GetSplittingVertexToAssociatedEdgesMap();
  if (const auto split = splitting.find(end.vertex); split != splitting.end()) {
    // The edge is rigid if the far vertex is itself rigidly selected and the edge is among those
    // that come off there. Then it goes along at both ends and needs no point to hold it.
    end.isRigid = manager_.IsEntityRigidlySelected({end.vertex, nullptr}) && split->second.contains(edge);
    return end.isRigid || HoldByVirtualVertex(edge, end);
  }
  Tangency tangency;
  if (!FindDetachModeTangentAtEdgeRelation(edge, end.vertex, tangency)) return false;
  if (tangency.partner && !GetDetachedEdges(tangency.partner).empty()) {
    end.isRigid = true;
    return true;
  }
  Tie(end.vertex, edge, false);
  // Without a tangent partner the far vertex itself is fixed.
  if (!tangency.partner) {
    Fix(end.vertex);
    return true;
  }
  // Here the partner is fixed instead of the vertex. The vertex is tied to both edges, which
  // leaves it free to move along the partner while the relation keeps them tangent.
  Tie(end.vertex, tangency.partner, false);
  Fix(tangency.partner);
  return manager_.Relations().ProcessRelationData(tangency.relation);
}

// The new point lies where the far vertex is, on the same body, but is defined by this edge alone.
// Fixing it holds the end of the edge without binding it to the vertex that it leaves.
bool DetachMode::HoldByVirtualVertex(int edge, FarEnd& end) {
  Reference* const reference = Reference::Create(&interaction_, edge, nullptr);
  const QORBody body = QORBody::QORBodyOfEntity(end.vertex);
  const int point = kernel_.PointCreate(kernel_.VertexGetPosition(end.vertex), &body);
  end.virtualVertex = reference && point ? VirtualVertex::CreateForEntity(&interaction_, {reference}, point) : nullptr;
  // A missing reference, point or virtual vertex all end here, before anything is registered or
  // given to the solver.
  if (!end.virtualVertex) return Refuse(QOR::ResultTypeFailed);
  BaseOf(interaction_).GetNonPersistentObjectManager().AddCreatedObject(end.virtualVertex);
  manager_.Topology().ProcessVirtualVertexData(*end.virtualVertex, true);
  Fix(end.virtualVertex->GetVirtualPointEntityTag());
  return true;
}

// As the host's own settings find it. What the relation lies between need not come in otherwise.
bool DetachMode::FindDetachModeTangentAtEdgeRelation(int edge, int vertex, Tangency& tangency) {
  // The live setting has been None since SuspendSettings, so the saved one is asked; this must not
  // run without it. Returning true with the tangency untouched means that there is no partner,
  // while false is kept for failure.
  if (suspended_->find != QOR::GeometricFindAlgorithmEquivalenceClassBased) return true;
  std::set<QOR::GeometricFindGeometryType> types;
  for (int type = 0; type < QOR::GeometricFindGeometryTypeMax; ++type) {
    const auto geometry = static_cast<QOR::GeometricFindGeometryType>(type);
    const QOR::GeometricFindLevel level = BaseOf(interaction_)
                                              .GetGeometricFindOptions()
                                              ->GetFindLevel(QOR::GeometricFindRelationshipTypeTangentAtEdge, geometry);
    // Each kind of geometry has its own level. Only those set to one or all are searched, and with
    // none of them the search is skipped.
    if (level == QOR::GeometricFindLevelOne || level == QOR::GeometricFindLevelAll) types.insert(geometry);
  }
  if (types.empty()) return true;
  const RelationshipFinder::DetachedTangency found =
      BaseOf(interaction_).GetRelationshipFinder().FindTangentAtEdgeRelationForDetachMode(edge, vertex, types);
  // Relaxing either the tangency or the coincidence that goes with it is enough to let the partner
  // go.
  const bool isLetGo = !found.tangent || manager_.IsRelationRelaxed(found.tangent) ||
                       (found.coincident && manager_.IsRelationRelaxed(found.coincident));
  if (isLetGo) return true;
  tangency = {found.tangent, found.edge};
  for (EquivalenceClass* const members : found.tangent->IsBetweenEquivalenceClasses()) {
    manager_.Purity().AddIdenticalECConnection(*members);
  }
  if (!found.coincident) return true;
  Tie(vertex, edge, false);
  const std::vector<EquivalenceClass*> classes = found.coincident->IsBetweenEquivalenceClasses();
  // The first class stands for the coincidence here, and there may be none.
  if (!classes.empty()) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::EquivalenceClass, .object = classes.front()});
  }
  return manager_.Relations().ProcessRelationData(found.coincident);
}

// Points that the host has put on the entity.
void DetachMode::AddDetachModeOwnedGeometryData(int entity) {
  Solver& solver = *manager_.GetSolver();
  const Reference* const reference = FindReference({entity, nullptr});
  // An entity without a reference has no points, but the step for offset curves at the end still
  // applies to it.
  for (OwnedGeometry* const point : reference ? OwnedPointsOf(*reference) : std::vector<OwnedGeometry*>()) {
    if (auto* const control = dynamic_cast<ControlPoint*>(point)) {
      manager_.Purity().AddControlPointConnection(*control);
    } else if (auto* const interpolated = dynamic_cast<InterpolationPoint*>(point)) {
      manager_.Purity().AddInterpolationPointConnection(*interpolated);
    } else if (const auto* const centre = dynamic_cast<const CentrePoint*>(point)) {
      const bool isDragged = manager_.IsEntityRigidlySelected(centre->GetGeometryReference()->GetRefDefPair());
      const bool isOwnerDragged = manager_.IsEntityRigidlySelected(centre->GetOwnerEntityReference()->GetRefDefPair());
      // The flag is true only if the point is dragged and its owner is not. When both are dragged,
      // or neither, it is false.
      solver.AddCentrePoint(centre, isDragged && !isOwnerDragged);
    } else if (const auto* const coincident = dynamic_cast<const CoincidentPoint*>(point)) {
      solver.AddCoincidentPoint(coincident);
      const int owner = coincident->GetOwnerEntityReference()->GetEntityTag();
      // An end that no other edge keeps goes with an edge that comes off as a whole.
      const auto goesAlong = [&](int vertex) {
        return manager_.IsEntityRigidlySelected({owner, nullptr}) &&
               !manager_.GetSplittingVertexToAssociatedEdgesMap().contains(vertex);
      };
      // Take an edge 4 with ends 7 and 9, rigidly selected, where only 7 is in the splitting map:
      // 9 forms a rigid group with 4, and 7 is left to the steps that detach it.
      for (const int vertex : kernel_.EdgeGetVertices(owner)) {
        if (!goesAlong(vertex)) continue;
        manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::RigidEntityGroup, .entities = {vertex, owner}});
      }
    }
  }
  if (kernel_.EntityIsLabelledOffsetCurve(entity)) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::EntityGeometry, .entity = entity});
  }
}

void DetachMode::AddCurvedProfileEdgeDetachData(int vertex, int edge, const FarEnd& end) {
  ConnectedProfiles& profiles = manager_.Profiles();
  const EntityClass kind = kernel_.EntityGetGeometryClass(edge);
  if (kind == EntityClass::Ellipse) profiles.AddConnectedEllipseKeepShapeConstruction(edge);
  // An ellipse is finished with the construction above, and straight edges need nothing. Circles
  // and B-curves go on to height locking.
  if (kind != EntityClass::Circle && kind != EntityClass::Bcurve) return;
  // The ends are set before the locking is added, since that call names only the edge. Where the
  // far end got a point of its own, that point replaces the vertex.
  profiles.Heights().SetDefiningEnds(
      edge, {vertex, end.virtualVertex ? end.virtualVertex->GetVirtualPointEntityTag() : end.vertex});
  profiles.Heights().AddProfileCurveHeightLocking(edge);
}

// A rigid tie makes one group of both entities, and the graph is told so through the last set.
// Otherwise the link is topological and that set is empty.
void DetachMode::Tie(int entity, int edge, bool isRigid) {
  manager_.AddFoundDataToSolver(
      {.type = isRigid ? ConfigureFoundDataType::RigidEntityGroup : ConfigureFoundDataType::Topological,
       .entities = {entity, edge}});
  manager_.GetBehaviourGraph().AddTopological(entity, {edge}, isRigid ? std::set{entity, edge} : std::set<int>());
}

// This goes to the solver alone; the behaviour graph gets no entry for it.
void DetachMode::Fix(int entity) {
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::FixedEntity, .entity = entity});
}

}  // namespace VOVERAD019

/*
 * Carries the outcome of a solve over to the wires of profiles and sketches.
 * PrepareProfilesForUpdate completes the solver's changes with what the operations do themselves
 * and hands the changed edges to the sweep manager. ApplyProfileEdgeChanges then changes the edges
 * and corners that no swept face stands for, and RevertSweptProfiles, called after the change of
 * faces, turns those faces back and joins corners that have met. The steps share SolvedChanges:
 * the first fills changedEdges for the second, and the second keeps a copy in profileEntities for
 * the third. Sketches go separately through ApplyWirebodyEdgeTransforms, which takes their changes
 * out of the common ones.
 */
#include "update/drawings/WireUpdate.h"

#include <algorithm>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "diagnostics/StageTimer.h"
#include "geometry/BoxTree.h"
#include "geometry/EllipseDefinition.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "modelling/WireframeEdgeChanger.h"
#include "modelling/operations/OffsetFacesOperation.h"
#include "modelling/operations/OperationKinds.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/ThreeDSketch.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopEdgeNode.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/drawings/DrawnCurves.h"
#include "update/drawings/OffsetCurveChangeStores.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/drawings/WireCorners.h"
#include "update/tracking/SmallChangeDetector.h"

namespace VOVERAD019 {
namespace {

// Whether an edge without length runs with its curve, by the order of its ends in its loop. None when the solver knows
// of no loop.
std::optional<bool> ComputeEdgeLineSense(const Solver& solver, int edge) {
  const Geometry* const geometry = solver.FindGeometry({edge, nullptr}, false);
  const LoopEdgeNode* const node = geometry ? geometry->GetLoopEdgeNode() : nullptr;
  if (!node) return std::nullopt;
  const std::vector<int> vertices = BXUtils().EdgeGetVertices(edge);
  // A closed edge has no ends to compare and counts as running with its curve.
  if (vertices.empty()) return true;
  const GeometryBase* const start = solver.FindGeometry({vertices.front(), nullptr}, false);
  const GeometryBase* const end = solver.FindGeometry({vertices.back(), nullptr}, false);
  // The ends are compared as the solver's geometries, not by position, since both ends of an edge
  // without length lie at one point.
  if (start == node->GetStartGeometry() && end == node->GetEndGeometry()) return true;
  if (end == node->GetStartGeometry() && start == node->GetEndGeometry()) return false;
  // The loop names other ends than the kernel does. The caller then passes no sense for this edge.
  return std::nullopt;
}

// The head of a class goes where the first of its edges goes. An offset curve takes its base along.
void AddChangesOfClass(Interaction& interaction, int edge, const GeometryChangeForUpdate& change,
                       SolvedChanges& changes) {
  EquivalenceClass* const identical = EquivalenceClass::RefDefPairGetUsingIdenticalClass(&interaction, {edge, nullptr});
  const int head = identical && identical->GetHeadReference() ? identical->GetHeadReference()->GetEntityTag() : 0;
  // The first edge of a class to arrive settles the change of the head; later ones find the entry
  // and leave it.
  if (!head || changes.bodyGeometries.contains(head)) return;
  GeometryChangeForUpdate& ofHead = changes.bodyGeometries[head] = change;

  BXUtils& kernel = interaction.GetBXUtils();
  if (!kernel.EntityIsLabelledOffsetCurve(edge)) return;
  // Required parameter values stay with the change of the edge. The copy for the head goes without
  // them.
  ofHead.SetRequiredOffsetCurveParameterValues({});
  int base = 0, headBase = 0;
  GeometryChangeForUpdate ofBase;
  // The base of the head follows only where both curves have a base and the base of this edge has
  // a change itself. An entry that the base of the head already has is kept.
  if (kernel.OffsetCurveGetUltimateBase(head, headBase) && kernel.OffsetCurveGetUltimateBase(edge, base) &&
      changes.entities.EntityHasAChange(interaction.EntityGetParentBody(base), base, &ofBase)) {
    changes.bodyGeometries.emplace(headBase, ofBase);
  }
}

// Whether a changed edge still ends where it did. Of a shape that is no longer the same, nothing is known yet.
bool StillRunsThrough(BXUtils& kernel, int edge, const GeometryChangeForUpdate& change, const Vec& corner) {
  // Any kind of change beyond these two makes the answer false, so that the neighbours at the
  // corner are taken along.
  constexpr int kKnown = GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged;
  if (change.GetChange() & ~kKnown) return false;
  // Instead of moving the curve, the corner is taken back by the inverse move and measured against
  // the old curve. A line along x that moves by (0, 5, 0) takes the corner (3, 0, 0) back to (3,
  // -5, 0), which is 5 off the old line: the edge has left its corner.
  const Vec before = Xform(change.GetTransform()).Inverse() * corner;
  double distance = 0;
  if (change.GetChange() & GeometryChangeForUpdate::RadiusChanged) {
    GeometryDefinition circle;
    if (kernel.EntityGetGeometryDefinition(edge, circle) != EntityClass::Circle) return false;
    // GetRadius is the difference to the old radius. With a radius of 10 that grows by 2, a corner
    // 12 from the centre gives 12 - 10 - 2 = 0 and is still on the circle.
    distance = (before - circle.position).Length() - circle.radius - change.GetRadius();
  } else if (!kernel.GeometryGetDistanceToVector(kernel.EdgeGetCurve(edge), before, distance)) {
    return false;
  }
  return IsZeroLinear(distance);
}

// Whether such a change leaves an edge or corner where a relation holds it: a line may slide along itself, and a circle
// that is held by its centre gets another radius.
bool StaysWhereHeld(int entity, const GeometryChangeForUpdate& change, QOR::RelationSubtype part) {
  if (change.GetChange() & GeometryChangeForUpdate::ConicChanged) return false;
  const GeometryData before({entity, nullptr});
  const Vec place = before.GetPosition(), now = Move(change, place);
  // For a line it is enough that its moved position still lies on the old line.
  if (IsLine(before)) return LiesOn(before, now);
  // Anything else must keep its position. A changed radius is let through only if the relation
  // holds the centre.
  return ArePositionsCoincident(place, now) && (part == QOR::RelationSubtypeCentre || IsZeroLinear(change.GetRadius()));
}

// Away from a corner that both share.
bool DoEdgesCross(BXUtils& kernel, int edge, int other) {
  Interval own, interval;
  int curve = 0, otherCurve = 0;
  std::vector<Vec> points;
  // The curves are cut only within the intervals of both edges. An edge without an interval
  // crosses nothing.
  if (!kernel.EdgeGetInterval(edge, own, &curve) || !kernel.EdgeGetInterval(other, interval, &otherCurve) ||
      !kernel.CurvesIntersect(curve, otherCurve, &own, &interval, &points)) {
    return false;
  }
  const std::vector<int> corners = kernel.EdgeGetVertices(edge), others = kernel.EdgeGetVertices(other);
  // A point is forgiven only at a vertex that belongs to both edges. Edges that touch at two
  // different vertices in the same place do cross.
  return std::ranges::any_of(points, [&](const Vec& point) {
    return std::ranges::none_of(corners, [&](int corner) {
      return corner && std::ranges::count(others, corner) &&
             ArePositionsCoincident(kernel.VertexGetPosition(corner), point);
    });
  });
}

// The edges of their bodies that join no other.
std::set<int> FindLoose(BXUtils& kernel, const std::set<int>& edges) {
  std::set<QORBody> bodies;
  // Whole bodies are looked through, so the result may hold edges that were not passed in.
  for (const int edge : edges) bodies.insert(QORBody::QORBodyOfEntity(edge));
  std::set<int> loose;
  for (const QORBody& body : bodies) {
    for (const int edge : body.GetOwnEdges()) {
      const std::vector<int> ends = kernel.EdgeGetVertices(edge);
      const auto isOpen = [&kernel](int end) { return end && kernel.VertexGetSingleOpenEdge(end); };
      // A closed edge has no ends and is not loose, although it joins no other either.
      if (!ends.empty() && std::ranges::all_of(ends, isOpen)) loose.insert(edge);
    }
  }
  return loose;
}

// Those of its body that each edge crosses; of a loose one the first is enough.
std::map<int, std::set<int>> FindCrossings(BXUtils& kernel, const std::set<int>& edges,
                                           const std::set<int>& loose = {}) {
  std::map<int, std::set<int>> crossings;
  // One tree per body, built when its first edge comes up and used again for the others, so that
  // not every pair of edges has to be intersected.
  std::map<QORBody, BoxTree> trees;
  for (const int edge : edges) {
    const QORBody body = QORBody::QORBodyOfEntity(edge);
    auto tree = trees.find(body);
    if (tree == trees.end()) {
      std::vector<BoxTree::Item> items;
      for (const int own : body.GetOwnEdges()) {
        BoxTree::Item item{{}, own};
        if (kernel.TopolGetBox(own, item.box)) items.push_back(item);
      }
      tree = trees.emplace(body, std::move(items)).first;
    }
    AlignedBox box;
    // An edge without a box gets no entry, just like one that crosses nothing. Callers must not
    // expect a key for each edge.
    if (!kernel.TopolGetBox(edge, box)) continue;
    for (const int other : tree->second.FindOverlapping(box)) {
      // Overlapping boxes only make a candidate; the curves decide. The tree also finds the edge
      // itself.
      if (other == edge || !DoEdgesCross(kernel, edge, other)) continue;
      crossings[edge].insert(other);
      if (loose.contains(edge)) break;
    }
  }
  return crossings;
}

}  // namespace

// Profiles.

StepOutcome WireUpdate::PrepareProfilesForUpdate(const OperationsManager& operations, SolvedChanges& changes,
                                                 bool isSnap) {
  if (interaction_->GetProfiles().empty()) return QOR::ResultTypeSuccess;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::PrepareProfilesForUpdate);
  ProfileSweepManager& sweeps = update_.EnsureProfileSweepManager();
  const bool isDetaching = interaction_->GetOperationDetachMode() == QOR::OperationDetachModeOn;
  // Asked before anything is added to the changes, so that a refusal here leaves them as the
  // solver gave them.
  if (const int held = FindHeldFromShape(operations, changes)) {
    return Refusal{"drawing", "what is held cannot get another shape", {held}};
  }
  AddOwnCorners(operations, changes);
  // Kept with the corners just added, but without what follows. AddOwnChanges and WireCorners work
  // on entities as if the edges had moved already.
  const EntityChangesForUpdate solved = changes.entities;
  if (AddOwnChanges(operations, changes) && !isDetaching) {
    // A result from Place ends the step at once, and entities then keeps the additions. Without
    // one they are dropped below, and of AddOwnChanges only the entries in changedEdges remain.
    if (const auto result = WireCorners(update_, edit_, operations, changes).Place()) return *result;
  }
  changes.entities = solved;
  // Needs the restored changes: it judges by them which corners the edges leave, and must be done
  // before the sweep manager gets the set of edges.
  if (!isDetaching) AddEdgesAtLeftCorners(changes);
  const StepOutcome result = sweeps.PrepareProfilesForUpdate(changes.changedEdges, isSnap, *solver_);
  // An outcome is false when nothing has been refused, so this runs on success only.
  if (!result) sweeps.DuplicateChangesOfSweptPairs(changes.entities);
  return result;
}

// What is to be scaled or to get another fullness, an edge or a corner between two, although it is fixed or rigid to
// others and would not stay where that holds it. The solver leaves it there.
int WireUpdate::FindHeldFromShape(const OperationsManager& operations, const SolvedChanges& changes) const {
  const QOR::OperationType type = operations.GetFirstOperationType();
  if (type != QOR::OperationTypeDragScaleValue && type != QOR::OperationTypeDragConicRho) return 0;
  BXUtils& kernel = interaction_->GetBXUtils();
  std::vector<RefDefPair> seeds;
  operations.GetSeedData(seeds);
  std::set<int> scaled;
  for (const RefDefPair& seed : seeds)
    if (interaction_->EntityIsProfileEdge(seed.entity)) scaled.insert(seed.entity);
  // Runs over a copy, since the corners added here would otherwise come up in the loop as if they
  // were edges.
  for (const int edge : std::set<int>(scaled)) {
    for (const int corner : kernel.EdgeGetVertices(edge)) {
      const auto isScaled = [&scaled](int other) { return scaled.contains(other); };
      // A corner is scaled only if all edges at it are. Between the scaled edges 11 and 12 it is
      // added; if an unscaled edge 13 ends there too, it is not.
      if (corner && std::ranges::all_of(kernel.VertexGetOrientedEdges(corner), isScaled)) scaled.insert(corner);
    }
  }
  const auto isHeld = [&](int entity) {
    const Reference* const reference = interaction_->FindInReferenceMap(entity, nullptr);
    GeometryChangeForUpdate solved;
    // What the solver has given a real change is evidently not held. An entry without any change
    // does not count as one.
    if (!reference || (changes.entities.EntityHasAChange(interaction_->EntityGetParentBody(entity), entity, &solved) &&
                       solved.GetChange())) {
      return false;
    }
    const std::optional<GeometryChangeForUpdate> own = operations.GetFirstOperation()->GetProfileChange(entity);
    // One relation that is not relaxed, and that the edit's own change would violate, is enough.
    return own && std::ranges::any_of(reference->GetRelations(), [&](const Relation* relation) {
             const QOR::RelationType type = relation->GetRelationType();
             return (type == QOR::RelationTypeFixed || type == QOR::RelationTypeRigid) && !relation->IsRelaxed() &&
                    !StaysWhereHeld(entity, *own, relation->GetRelationSubtype(entity));
           });
  };
  const auto held = std::ranges::find_if(scaled, isHeld);
  // The set is sorted, so the lowest tag is reported. Zero means that nothing is held.
  return held == scaled.end() ? 0 : *held;
}

// What the edit does itself to corners between edges that it names, however these change.
void WireUpdate::AddOwnCorners(const OperationsManager& operations, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const auto& operation : operations.GetOperations()) {
    std::vector<RefDefPair> seeds;
    operation->GetSeedData(seeds);
    const auto isNamed = [&seeds](int edge) { return std::ranges::count(seeds, edge, &RefDefPair::entity) > 0; };
    std::set<int> corners;
    for (const RefDefPair& seed : seeds) {
      if (!interaction_->EntityIsProfileEdge(seed.entity)) continue;
      const std::vector<int> ends = kernel.EdgeGetVertices(seed.entity);
      corners.insert(ends.begin(), ends.end());
    }
    // Zero stands for an end without a vertex.
    corners.erase(0);
    for (const int corner : corners) {
      const std::optional<GeometryChangeForUpdate> change = operation->GetProfileChange(corner);
      const std::vector<int> edges = kernel.VertexGetOrientedEdges(corner);
      // An edge at the corner that the operation does not name would be pulled along, so such a
      // corner is left out.
      if (!change || !change->GetChange() || !std::ranges::all_of(edges, isNamed)) continue;
      AddUnlessMoved(corner, *change, changes);
      for (const int edge : edges) {
        for (const Image& image : FindImages(edge)) {
          // The corner is mirrored by its way from a point of the mirror. With an axis along x
          // through (0, 1, 0), the corner (3, 2, 0) has the way (3, 1, 0), which turns to (3, -1,
          // 0), and the place is (3, 0, 0).
          const Vec place =
              image.mirror.position + image.Turn(kernel.VertexGetPosition(corner) - image.mirror.position);
          for (const int other : kernel.EdgeGetVertices(image.edge)) {
            // No relation between the corners themselves is needed: the image is known by its
            // place. It must join as many edges as the original, else an edge outside the symmetry
            // would be moved with it.
            const bool isImage = other && ArePositionsCoincident(kernel.VertexGetPosition(other), place) &&
                                 kernel.VertexGetOrientedEdges(other).size() == edges.size();
            if (isImage) AddUnlessMoved(other, image.Turn(*change), changes);
          }
        }
      }
    }
  }
}

// The same for the edges, where the solver does not move them. False for what only a face can do: the edges beside it
// take part then, since their corners move.
bool WireUpdate::AddOwnChanges(const OperationsManager& operations, SolvedChanges& changes) {
  bool areKnown = true;
  for (const auto& operation : operations.GetOperations()) {
    std::vector<RefDefPair> seeds;
    operation->GetSeedData(seeds);
    for (const RefDefPair& seed : seeds) {
      if (!interaction_->EntityIsProfileEdge(seed.entity)) continue;
      // No value means that the edit cannot tell the change of the edge; a value without a change
      // means that the edge stays. Only the first brings in the neighbours.
      const std::optional<GeometryChangeForUpdate> change =
          IsOffsetByFaces(seed.entity) ? std::nullopt : operation->GetProfileChange(seed.entity);
      if (change && !change->GetChange()) continue;
      changes.changedEdges.insert(seed.entity);
      if (change) {
        AddUnlessMoved(seed.entity, *change, changes);
        AddMirrored(seed.entity, *change, changes);
        continue;
      }
      const std::vector<int> beside = interaction_->GetBXUtils().EdgeGetAdjacentEdges(seed.entity);
      changes.changedEdges.insert(beside.begin(), beside.end());
      // One such edge makes the whole answer false, but the remaining seeds are still added.
      areKnown = false;
    }
  }
  return areKnown;
}

// What mirrors such an edge changes with it.
void WireUpdate::AddMirrored(int edge, const GeometryChangeForUpdate& own, SolvedChanges& changes) const {
  for (const Image& image : FindImages(edge)) {
    AddUnlessMoved(image.edge, image.Turn(own), changes);
    // Added even where the solver has moved the image already and AddUnlessMoved has left its
    // change alone.
    changes.changedEdges.insert(image.edge);
  }
}

std::vector<WireUpdate::Image> WireUpdate::FindImages(int edge) const {
  const Reference* const reference = interaction_->FindInReferenceMap(edge, nullptr);
  std::vector<Image> images;
  // An edge without a reference is in no relation and has no images.
  for (const Relation* const relation : reference ? reference->GetRelations() : std::vector<Relation*>()) {
    const Relation::References& ends = relation->GetReferences();
    // The third reference is the mirror. An edge that is the mirror itself has no image in that
    // relation.
    if (relation->GetRelationType() != QOR::RelationTypeSymmetric || ends.size() < 3 || ends[2] == reference) continue;
    if (relation->IsRelaxed() || interaction_->GetFoundDataManager().IsMembershipRelaxed(reference, relation)) continue;
    // The image is whichever of the first two references is not this edge.
    Image image{ends[ends[0] == reference ? 1 : 0]->GetEntityTag()};
    // The definition of the mirror is filled in along with the test. A line is an axis; for
    // anything else Turn takes the axis of the definition as the normal of a plane.
    image.isAxis = interaction_->GetBXUtils().EntityGetGeometryDefinition(ends[2]->GetEntityTag(), image.mirror) ==
                   EntityClass::Line;
    images.push_back(image);
  }
  return images;
}

// Mirrors a direction or displacement, not a position, and needs an axis of length one. For the
// way (3, 2, 0) and the axis (1, 0, 0), along is (6, 0, 0): a line as axis gives (3, -2, 0), a
// plane with that normal gives (-3, 2, 0).
Vec WireUpdate::Image::Turn(const Vec& way) const {
  const Vec along = 2 * DotProduct(way, Vec(mirror.axis)) * Vec(mirror.axis);
  return isAxis ? along - way : way - along;
}

// Only the translation is mirrored, and a rotation is dropped. The other parts of the change, such
// as that of a radius, are the same for the image.
GeometryChangeForUpdate WireUpdate::Image::Turn(GeometryChangeForUpdate change) const {
  change.SetTransform(Xform(Rot(), Turn(Xform(change.GetTransform()).translation)));
  return change;
}

// Whether the edit gives it another offset, which the solver does not know.
bool WireUpdate::IsOffsetByFaces(int edge) const {
  const auto offsets = edit_.connections.GetDependentObjectsOfType(edge, ConfigureConnectionTypeOffsetRelation);
  // Such an edge gets no change of its own in AddOwnChanges, which makes its neighbours take part
  // instead.
  return std::ranges::any_of(offsets, [this](ConfigureConnection* offset) {
    return offset->IsPure() && offset->IsOperationConnection(*interaction_);
  });
}

// The solver goes first, and among the operations the one that comes first. An entry that holds no
// change counts as not moved and is replaced.
void WireUpdate::AddUnlessMoved(int entity, const GeometryChangeForUpdate& own, SolvedChanges& changes) const {
  const QORBody body = interaction_->EntityGetParentBody(entity);
  GeometryChangeForUpdate solved;
  if (changes.entities.EntityHasAChange(body, entity, &solved) && solved.GetChange()) return;
  changes.entities.AddOrUpdateEntityChange(body, entity, own);
}

// An edge that stays keeps its end only if it takes part where a neighbour leaves their corner.
void WireUpdate::AddEdgesAtLeftCorners(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  // A copy again, since the set grows in the loop. Edges added here are not examined in turn, so
  // this reaches one neighbour far and no further.
  for (const int edge : std::set<int>(changes.changedEdges)) {
    GeometryChangeForUpdate change;
    if (!interaction_->EntityIsProfileEdge(edge) ||
        !changes.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &change)) {
      continue;
    }
    for (const int vertex : kernel.EdgeGetVertices(edge)) {
      if (!vertex || StillRunsThrough(kernel, edge, change, kernel.VertexGetPosition(vertex))) continue;
      // The edge itself is among them, which does no harm in a set.
      for (const int other : kernel.VertexGetOrientedEdges(vertex)) changes.changedEdges.insert(other);
    }
  }
}

// What has no face in the meantime: edges whose corners have their places, or that have no length.
StepOutcome WireUpdate::ApplyProfileEdgeChanges(SolvedChanges& changes) {
  if (interaction_->GetProfiles().empty()) return QOR::ResultTypeSuccess;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::ApplyZeroLengthEdgeChanges);
  // Taken here, as MergeCoincidentProfileVertices needs to know later which corners and edges of
  // profiles had changes.
  changes.profileEntities = changes.entities;
  BXUtils& kernel = interaction_->GetBXUtils();
  std::map<int, GeometryChangeForUpdate> edges, vertices;
  std::map<int, bool> senses;
  for (const int edge : changes.changedEdges) {
    // The mapping writes to its argument, so it gets a copy. Edges with a swept face are skipped,
    // because the change of faces covers them.
    int swept = edge;
    GeometryChangeForUpdate change;
    if (!interaction_->EntityIsProfileEdge(edge) || update_.MapToSweptFaceIfEntityIsProfileEdge(swept) ||
        !changes.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &change)) {
      continue;
    }
    // Must come before SetUpCurveChange, which puts a replacement into the change that belongs to
    // this edge alone.
    AddChangesOfClass(*interaction_, edge, change, changes);
    if (!SetUpCurveChange(edge, change, changes)) return Refusal{"drawing", "an edge has no new curve", {edge}};
    // An edge without length has no direction of its own, so its sense is passed on, unless it is
    // collapsing.
    if (kernel.EdgeGetZeroLengthPoint(edge) && !(change.GetChange() & GeometryChangeForUpdate::Collapsed)) {
      if (const std::optional<bool> sense = ComputeEdgeLineSense(*solver_, edge)) senses[edge] = *sense;
    }
    edges.emplace(edge, change);
  }
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      int swept = entity;
      // Corners that their edges leave, or that a swept edge stands for, get no place here.
      if (!change.GetChange() || !kernel.EntityIsVertex(entity) || edit_.profileSweep->IsLeftByEdges(entity)) continue;
      if (!edit_.profileSweep->MapToSweptEdgeIfEntityIsProfileVertex(swept)) vertices.emplace(entity, change);
    }
  }
  // A preview stops here: the solution data are recorded by then, but the model is not touched.
  if (interaction_->GetPreviewMode() == QOR::PreviewModeAlways) return QOR::ResultTypeSuccess;
  std::set<int> changed;
  for (const auto& [edge, change] : edges) changed.insert(edge);
  // The earlier state has to be recorded before the model changes below.
  edit_.RecordBeforeChange(changed);
  std::set<int> concerned;  // none where edges may cross
  if (!interaction_->GetAllowSelfIntersectingProfileBodies()) {
    concerned = changed;
    for (const auto& [vertex, change] : vertices) {
      const std::vector<int> ending = kernel.VertexGetOrientedEdges(vertex);
      // The neighbours at moved corners change their run as well and may come to cross something,
      // even without an entry of their own.
      concerned.insert(ending.begin(), ending.end());
    }
  }
  // A centre line joins no other edge and runs across some from the start. It may cross all.
  std::set<int> centreLines = FindLoose(kernel, concerned), asked = concerned;
  asked.insert(centreLines.begin(), centreLines.end());
  // Has to be found before the change, as only crossings that are new are refused afterwards.
  auto crossings = FindCrossings(kernel, asked, centreLines);
  // A loose edge that crossed nothing before is no centre line and loses its exemption.
  std::erase_if(centreLines, [&crossings](int edge) { return !crossings.contains(edge); });
  const bool isChanged = Model::ApplyProfileEdgeChanges(interaction_, edges, vertices, senses);
  if (edit_.update.pass.smallChanges) {
    // The tracking data are processed even if the change has failed; the refusal comes after.
    edit_.update.pass.smallChanges->ProcessTrackingData(*interaction_->GetTrackingManager());
  }
  if (!isChanged) return Refusal{"drawing", "its edges do not fit together any more", {changed.begin(), changed.end()}};
  for (const auto& [edge, others] : FindCrossings(kernel, concerned)) {
    const std::set<int>& before = crossings[edge];
    // If edge 7 crossed 9 before and now crosses 9 and 12, then 12 is new and the edit is refused,
    // unless 12 is a centre line.
    const auto mayCross = [&](int other) { return before.contains(other) || centreLines.contains(other); };
    if (centreLines.contains(edge) || std::ranges::all_of(others, mayCross)) continue;
    return Refusal{"drawing", "an edge would cross others of its body", {edge}};
  }
  return {};
}

// A transform does for what keeps its shape, a new curve for the rest. False when there is none.
bool WireUpdate::SetUpCurveChange(int edge, GeometryChangeForUpdate& change, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const EntityClass shape = kernel.EntityGetGeometryClass(edge);
  if (change.CanUseCombinedTransform(shape)) {
    const int kind = change.GetChange();
    // The transform is recorded apart only where somebody asks for the solution, in a preview or
    // in solution data mode.
    if (interaction_->GetPreviewMode() != QOR::PreviewModeOff ||
        interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn) {
      if (kind & GeometryChangeForUpdate::Moved) changes.solution.AddEntityTransform(edge, change.GetTransform());
      if (kind & GeometryChangeForUpdate::RadiusChanged) {
        changes.solution.AddEntityMajorRadiusChange(edge, change.GetRadius());
      }
    }
    return change.CombineTransform(update_, edge);
  }

  Profile* profile = nullptr;
  // New curves are made for edges of profiles only.
  if (!interaction_->IsProfileEntity(edge, &profile)) return false;
  int curve = 0;
  // At most one of these applies. For any other shape the curve stays zero and the edit is
  // refused.
  if (shape == EntityClass::Bcurve) curve = update_.CreateNewBcurveForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::Conic) curve = update_.CreateNewConicForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::Ellipse) curve = update_.CreateNewEllipseForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::OffsetCurve) {
    const auto* const others = changes.entities.GetBodyChanges(interaction_->EntityGetParentBody(edge));
    curve = UpdateManager::RegenerateOffsetCurve(edge, change, QSNChangeStoreForVirtualOffsetCurves(*others));
  }
  if (!curve || !kernel.GeometryCheck(curve)) return false;
  // The new curve travels in the field for surfaces, under the kind Surface. The edge keeps the
  // sense that it has to its present curve.
  change.SetReplacement({.kind = GeometryChangeForUpdate::Replacement::Kind::Surface,
                         .position = {},
                         .normal = {},
                         .surface = curve,
                         .isSameSense = kernel.TopolGetGeometrySense(edge)});
  return true;
}

// Whatever has become of the change of faces.
StepOutcome WireUpdate::RevertSweptProfiles(SolvedChanges& changes, StepOutcome soFar) {
  const bool hasProfiles = !interaction_->GetProfiles().empty();
  // Cleaning up is done after a refusal too. The first refusal is kept, and what fails later does
  // not replace it.
  StepOutcome result = std::move(soFar);
  // Goes before the revert, as it finds the edges by the faces that were swept from them.
  if (hasProfiles) TransformProfileEdgeLabelledData(changes);
  if (edit_.profileSweep) {
    const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::RevertSweptProfiles);
    const bool isReverted = edit_.profileSweep->RevertSweptProfiles();
    if (!result && !isReverted) result = Refusal{"drawing", "the changed faces do not become edges again"};
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const int curve : solver_->GetPostSolveEntityTags()) {
    // The labels that the solver lists for after the solve go in any case, also when the edit is
    // refused.
    kernel.EntityClearLabelledData(kernel.EntityGetGeometry(curve));
  }
  if (!result) ReleaseOffsetCurves();
  // Only on success, and only now that the swept faces are edges again and their corners can be
  // joined.
  if (!result && hasProfiles && !MergeCoincidentProfileVertices(changes)) {
    result = Refusal{"drawing", "corners that have met do not become one"};
  }
  return result;
}

// What the kernel does not know of the curves moves with the faces that were swept from them.
void WireUpdate::TransformProfileEdgeLabelledData(const SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      int edge = entity;
      // The mapping turns the tag of the face into that of its edge. Entities that are no swept
      // face are left out.
      if (!(change.GetChange() & GeometryChangeForUpdate::Moved) || !update_.MapToProfileEdgeIfEntityIsSweptFace(edge))
        continue;
      kernel.LabelledDataTransform(edge, update_.GetOrCreateBXTransform(change.GetTransform()));
    }
  }
}

// What no longer runs at its distance from its base is a curve of its own.
void WireUpdate::ReleaseOffsetCurves() {
  BXUtils& kernel = interaction_->GetBXUtils();
  // Without this attribute definition no curve can carry such data, which saves looking through
  // all drawings.
  if (!kernel.GetAttdefCache().FindOffsetCurveDataAttdef()) return;
  const auto release = [&kernel](int edge) {
    Interval along;
    int curve = 0;
    if (!kernel.EntityIsLabelledOffsetCurve(edge) || !kernel.EdgeGetInterval(edge, along, &curve)) return;
    // The distance is tested at both ends of the edge only. One failure is enough for the curve to
    // lose its label.
    const bool holds =
        kernel.OffsetCurveCheckAtParameter(curve, along.low) && kernel.OffsetCurveCheckAtParameter(curve, along.high);
    if (!holds) kernel.EntityClearLabelledData(curve);
  };
  const auto releaseIn = [&release](const WireDrawing& drawing) {
    for (const QORBody& body : drawing.GetWireBodies()) std::ranges::for_each(body.GetOwnEdges(), release);
  };
  for (const Profile* const profile : interaction_->GetProfiles()) releaseIn(*profile);
  for (const ThreeDSketch* const sketch : interaction_->GetThreeDSketches()) releaseIn(*sketch);
}

// Sketches. Their edges are no longer among the changes then.

StepOutcome WireUpdate::ApplyWirebodyEdgeTransforms(OperationsManager& operations, SolvedChanges& changes) {
  if (interaction_->GetThreeDSketches().empty()) return QOR::ResultTypeSuccess;
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::ApplyWirebodyEdgeTransforms);
  EntityChangesForUpdate wires, others;
  changes.entities.SplitWirebodyEntityChangesAndFaceChanges(*interaction_, wires, others);
  // From here on only the changes outside of sketches are left for the steps that follow.
  changes.entities = others;
  if (wires.IsEmpty()) return QOR::ResultTypeSuccess;

  std::map<int, GeometryChangeForUpdate> edgesAndVertices;
  for (const QORBody& body : wires.GetBodies()) {
    const EntityChangesForUpdate::Changes& ofBody = *wires.GetBodyChanges(body);
    // The changer takes the edges and corners of all bodies in one map, as tags are not tied to a
    // body.
    edgesAndVertices.insert(ofBody.begin(), ofBody.end());
  }
  const bool isRecorded = interaction_->GetPreviewMode() != QOR::PreviewModeOff ||
                          interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn;
  WireframeEdgeChanger changer(*interaction_, wires.GetBodies(), isRecorded ? &changes.solution : nullptr,
                               edit_.connections);
  const bool isChanged =
      changer.Setup(edgesAndVertices, operations, update_, &changes.bodyGeometries) && changer.CallEdgeChange();
  if (!isChanged) return Refusal{"drawing", "the edges of a sketch cannot follow"};
  return {};
}

// Where changed vertices of a profile have met, they become one.
bool WireUpdate::MergeCoincidentProfileVertices(SolvedChanges& changes) {
  if (interaction_->GetProfileSolverType() == QOR::ProfileSolverType3D) return true;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto hasLength = [&kernel](int edge) { return !kernel.EdgeGetZeroLengthPoint(edge); };
  const auto merge = [&](const QORBody& body) {
    const EntityChangesForUpdate::Changes* const changed = changes.profileEntities.GetBodyChanges(body);
    // A body without changes has nothing to merge and counts as done.
    if (!changed) return true;
    std::set<int> vertices;
    for (const auto& [entity, change] : *changed) {
      if (kernel.EntityIsVertex(entity)) vertices.insert(entity);
      if (!kernel.EntityIsEdge(entity)) continue;
      // The ends of a changed edge are taken too, since they may have moved without an entry of
      // their own.
      const std::vector<int> ends = kernel.EdgeGetVertices(entity);
      vertices.insert(ends.begin(), ends.end());
    }
    vertices.erase(0);
    // The ends of an edge without length lie at one place anyway and would pass for corners that
    // have met. Merging them would take the edge away, so corners with such an edge are left out.
    std::erase_if(vertices,
                  [&](int vertex) { return !std::ranges::all_of(kernel.VertexGetOrientedEdges(vertex), hasLength); });
    return interaction_->GetProfileModelUtils().ProfileBodyMergeCoiVertices(interaction_->GetInterfaceVersion(), body,
                                                                            &vertices);
  };
  // Stops at the first body that fails; the bodies after it are not merged then.
  return std::ranges::all_of(interaction_->GetProfiles(), [&merge](const Profile* profile) {
    return std::ranges::all_of(profile->GetWireBodies(), merge);
  });
}

}  // namespace VOVERAD019

// Wires of profiles and sketches, which a solve changes edge by edge.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureConnectionArray.h"
#include "geometry/EllipseDefinition.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "modelling/WireframeEdgeChanger.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopEdgeNode.h"
#include "update/OffsetCurveChangeStores.h"
#include "update/ProfileCurves.h"
#include "update/ProfileSweepManager.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Whether an edge without length runs with its curve, by the order of its ends in its loop. None when the solver knows
// of no loop.
std::optional<bool> ComputeEdgeLineSense(const Solver& solver, int edge) {
  const Geometry* const geometry = solver.FindGeometry({edge, nullptr}, false);
  const LoopEdgeNode* const node = geometry ? geometry->GetLoopEdgeNode() : nullptr;
  if (!node) return std::nullopt;
  const std::vector<int> vertices = BXUtils().EdgeGetVertices(edge);
  // An edge without vertices has no order of ends to compare and counts as running with its curve.
  if (vertices.empty()) return true;
  const GeometryBase* const start = solver.FindGeometry({vertices.front(), nullptr}, false);
  const GeometryBase* const end = solver.FindGeometry({vertices.back(), nullptr}, false);
  // The ends are compared as nodes of the solver, not by position, since both lie at one point on
  // an edge without length. Ends that match neither way leave the sense open.
  if (start == node->GetStartGeometry() && end == node->GetEndGeometry()) return true;
  if (end == node->GetStartGeometry() && start == node->GetEndGeometry()) return false;
  return std::nullopt;
}

// The head of a class goes where the first of its edges goes. An offset curve takes its base along.
void AddChangesOfClass(Interaction& interaction, int edge, const GeometryChangeForUpdate& change,
                       SolvedChanges& changes) {
  EquivalenceClass* const identical = EquivalenceClass::RefDefPairGetUsingIdenticalClass(&interaction, {edge, nullptr});
  const int head = identical && identical->GetHeadReference() ? identical->GetHeadReference()->GetEntityTag() : 0;
  // The first edge of a class decides: a head that already has a change keeps it.
  if (!head || changes.bodyGeometries.contains(head)) return;
  GeometryChangeForUpdate& ofHead = changes.bodyGeometries[head] = change;

  BXUtils& kernel = interaction.GetBXUtils();
  if (!kernel.EntityIsLabelledOffsetCurve(edge)) return;
  // The head gets the edge's change but none of its offset parameter values.
  ofHead.SetRequiredOffsetCurveParameterValues({});
  int base = 0, headBase = 0;
  GeometryChangeForUpdate ofBase;
  // The base of the edge's offset curve passes its change on to the base of the head's. An entry
  // that is already there stays, as emplace does not overwrite.
  if (kernel.OffsetCurveGetUltimateBase(head, headBase) && kernel.OffsetCurveGetUltimateBase(edge, base) &&
      changes.entities.EntityHasAChange(interaction.EntityGetParentBody(base), base, &ofBase)) {
    changes.bodyGeometries.emplace(headBase, ofBase);
  }
}

// Whether a changed edge still ends where it did. Of a shape that is no longer the same, nothing is known yet.
bool StillRunsThrough(BXUtils& kernel, int edge, const GeometryChangeForUpdate& change, const Vec& corner) {
  constexpr int kKnown = GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged;
  if (change.GetChange() & ~kKnown) return false;
  // The corner is taken back by the inverse move and measured against the old curve, so no new
  // curve has to be made for the test.
  const Vec before = Xform(change.GetTransform()).Inverse() * corner;
  double distance = 0;
  if (change.GetChange() & GeometryChangeForUpdate::RadiusChanged) {
    GeometryDefinition circle;
    if (kernel.EntityGetGeometryDefinition(edge, circle) != EntityClass::Circle) return false;
    // With radius 5 and a change of 1, a corner 6 from the centre gives 6 - 5 - 1 = 0 and the
    // circle still runs through it, while one at 5 gives -1.
    distance = (before - circle.position).Length() - circle.radius - change.GetRadius();
  } else if (!kernel.GeometryGetDistanceToVector(kernel.EdgeGetCurve(edge), before, distance)) {
    return false;
  }
  return IsZeroLinear(distance);
}

}  // namespace

// Profiles.

ProfileSweepManager& UpdateManager::EnsureProfileSweepManager() {
  // Made on first use and kept from then on.
  if (!profileSweep_) profileSweep_ = std::make_unique<ProfileSweepManager>(*interaction_);
  return *profileSweep_;
}

QOR::ResultType UpdateManager::PrepareProfilesForUpdate(SolvedChanges& changes, bool isSnap) {
  // The neighbours have to be added first, because the sweeps take the set of changed edges as it
  // stands.
  if (interaction_->GetOperationDetachMode() != QOR::OperationDetachModeOn) AddEdgesAtLeftCorners(changes);
  ProfileSweepManager& sweeps = EnsureProfileSweepManager();
  const QOR::ResultType result = sweeps.PrepareProfilesForUpdate(changes.changedEdges, isSnap, *solver_);
  // A zero result is success; the changes of swept pairs are copied only then.
  if (!result) sweeps.DuplicateChangesOfSweptPairs(changes.entities);
  return result;
}

// An edge that stays keeps its end only if it takes part where a neighbour leaves their corner.
void UpdateManager::AddEdgesAtLeftCorners(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  // Goes over a copy, since the loop adds to the set. Edges added on the way are not examined
  // themselves.
  for (const int edge : std::set<int>(changes.changedEdges)) {
    GeometryChangeForUpdate change;
    if (!interaction_->EntityIsProfileEdge(edge) ||
        !changes.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &change)) {
      continue;
    }
    for (const int vertex : kernel.EdgeGetVertices(edge)) {
      if (!vertex || StillRunsThrough(kernel, edge, change, kernel.VertexGetPosition(vertex))) continue;
      for (const int other : kernel.VertexGetOrientedEdges(vertex)) changes.changedEdges.insert(other);
    }
  }
}

// What has no face in the meantime: edges without length, and the vertices at them.
bool UpdateManager::ApplyProfileEdgeChanges(SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  // Changes of edges and of vertices are collected first and go to the model in one call. An edge
  // whose change cannot be set up ends the method before that call.
  std::map<int, GeometryChangeForUpdate> edges, vertices;
  std::map<int, bool> senses;
  for (const int edge : changes.changedEdges) {
    // The mapping may overwrite the tag it is given, so it gets a copy.
    int swept = edge;
    GeometryChangeForUpdate change;
    if (!interaction_->EntityIsProfileEdge(edge) || MapToSweptFaceIfEntityIsProfileEdge(swept) ||
        !changes.entities.EntityHasAChange(interaction_->EntityGetParentBody(edge), edge, &change)) {
      continue;
    }
    // Has to come before SetUpCurveChange, which turns the change into a combined transform or a
    // replacement curve for this edge. The head of the class needs the change as it was solved.
    AddChangesOfClass(*interaction_, edge, change, changes);
    if (!SetUpCurveChange(edge, change, changes)) return false;
    // Without length the edge itself does not show its sense. It is noted here if the order of its
    // ends tells it, unless the change is marked Collapsed.
    if (kernel.EdgeGetZeroLengthPoint(edge) && !(change.GetChange() & GeometryChangeForUpdate::Collapsed)) {
      if (const std::optional<bool> sense = ComputeEdgeLineSense(*solver_, edge)) senses[edge] = *sense;
    }
    edges.emplace(edge, change);
  }
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      int swept = entity;
      if (!change.GetChange() || !kernel.EntityIsVertex(entity)) continue;
      // A vertex that has a swept edge is left to it, and the others are moved directly.
      if (!profileSweep_->MapToSweptEdgeIfEntityIsProfileVertex(swept)) vertices.emplace(entity, change);
    }
  }
  // In this preview mode the model is left alone, and what was recorded in the solution is the
  // outcome.
  return interaction_->GetPreviewMode() == QOR::PreviewModeAlways ||
         Model::ApplyProfileEdgeChanges(interaction_, edges, vertices, senses);
}

// A transform does for what keeps its shape, a new curve for the rest. False when there is none.
bool UpdateManager::SetUpCurveChange(int edge, GeometryChangeForUpdate& change, SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const EntityClass shape = kernel.EntityGetGeometryClass(edge);
  if (change.CanUseCombinedTransform(shape)) {
    const int kind = change.GetChange();
    if (interaction_->GetPreviewMode() != QOR::PreviewModeOff ||
        interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn) {
      // The solver's own move and radius change are recorded before CombineTransform works on the
      // change.
      if (kind & GeometryChangeForUpdate::Moved) changes.solution.AddEntityTransform(edge, change.GetTransform());
      if (kind & GeometryChangeForUpdate::RadiusChanged) {
        changes.solution.AddEntityMajorRadiusChange(edge, change.GetRadius());
      }
    }
    return change.CombineTransform(*this, edge);
  }

  Profile* profile = nullptr;
  if (!interaction_->IsProfileEntity(edge, &profile)) return false;
  int curve = 0;
  if (shape == EntityClass::Bcurve) curve = CreateNewBcurveForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::Conic) curve = CreateNewConicForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::Ellipse) curve = CreateNewEllipseForProfileEdge(edge, *profile, change);
  if (shape == EntityClass::OffsetCurve) {
    const auto* const others = changes.entities.GetBodyChanges(interaction_->EntityGetParentBody(edge));
    curve = RegenerateOffsetCurve(edge, change, QSNChangeStoreForVirtualOffsetCurves(*others));
  }
  // Zero stands for no curve, be it that creation failed or that the shape is none of the four
  // above.
  if (!curve || !kernel.GeometryCheck(curve)) return false;
  // The replacement goes under the kind Surface although it holds a curve. The sense of the old
  // geometry is handed on, so the edge keeps its direction.
  change.SetReplacement({.kind = GeometryChangeForUpdate::Replacement::Kind::Surface,
                         .position = {},
                         .normal = {},
                         .surface = curve,
                         .isSameSense = kernel.TopolGetGeometrySense(edge)});
  return true;
}

int UpdateManager::RegenerateOffsetCurve(int, const GeometryChangeForUpdate&, const QSNChangeStoreForOffsetCurves&) {
  return 0;
}

int UpdateManager::CreateNewBcurveForProfileEdge(int edge, Profile& profile, const GeometryChangeForUpdate& change) {
  Vec position;
  Dir normal, xDirection;
  profile.GetPlaneDefinition(position, normal, xDirection);
  BXUtils& kernel = interaction_->GetBXUtils();
  // Without a definition the result is 0, which SetUpCurveChange takes for failure.
  const std::optional<BcurveDef> curve = GenerateProfileBcurveDef(kernel, edge, normal, change.GetBcurveChangedData());
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  return curve ? kernel.BcurveCreate(*curve, &body) : 0;
}

int UpdateManager::CreateNewConicForProfileEdge(int edge, Profile&, const GeometryChangeForUpdate& change) {
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  return interaction_->GetBXUtils().ConicCreate(change.GetConicChangedData(), &body);
}

int UpdateManager::CreateNewEllipseForProfileEdge(int edge, Profile&, const GeometryChangeForUpdate& change) {
  BXUtils& kernel = interaction_->GetBXUtils();
  EllipseDefinition ellipse;
  kernel.EllipseGetDefinition(kernel.EdgeGetCurve(edge), ellipse);
  const int kind = change.GetChange();
  // The radius changes are differences. An ellipse of 10 and 4 with changes of 2 and -1 becomes 12
  // and 3.
  if (kind & GeometryChangeForUpdate::RadiusChanged) ellipse.firstRadius += change.GetRadius();
  if (kind & GeometryChangeForUpdate::MinorRadiusChanged) ellipse.secondRadius += change.GetRadiusMinor();
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  const int curve = kernel.EllipseCreateFromDefinition(ellipse, &body);
  if (!curve || !(kind & GeometryChangeForUpdate::Moved)) return curve;
  if (kernel.GeometryTransform(curve, GetOrCreateBXTransform(change.GetTransform()))) return curve;
  // The new curve is not used by an edge yet, so it has to be deleted here or it would stay behind
  // in the kernel.
  kernel.EntityDelete(curve);
  return 0;
}

// What the kernel does not know of the curves moves with the faces that were swept from them.
void UpdateManager::TransformProfileEdgeLabelledData(const SolvedChanges& changes) {
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const QORBody& body : changes.entities.GetBodies()) {
    for (const auto& [entity, change] : *changes.entities.GetBodyChanges(body)) {
      int edge = entity;
      // On success the mapping puts the profile edge into the variable in place of the swept face,
      // and the curve of that edge is the one that carries the data.
      if (!(change.GetChange() & GeometryChangeForUpdate::Moved) || !MapToProfileEdgeIfEntityIsSweptFace(edge))
        continue;
      kernel.LabelledDataTransform(kernel.EdgeGetCurve(edge), GetOrCreateBXTransform(change.GetTransform()));
    }
  }
}

// Sketches. Their edges are no longer among the changes then.

bool UpdateManager::ApplyWirebodyEdgeTransforms(OperationsManager& operations, SolvedChanges& changes) {
  EntityChangesForUpdate wires, others;
  changes.entities.SplitWirebodyEntityChangesAndFaceChanges(*interaction_, wires, others);
  // This holds also when a step below fails: the wires are not put back.
  changes.entities = others;
  if (wires.IsEmpty()) return true;

  std::map<int, GeometryChangeForUpdate> edgesAndVertices;
  for (const QORBody& body : wires.GetBodies()) {
    const EntityChangesForUpdate::Changes& ofBody = *wires.GetBodyChanges(body);
    edgesAndVertices.insert(ofBody.begin(), ofBody.end());
  }
  const bool isRecorded = interaction_->GetPreviewMode() != QOR::PreviewModeOff ||
                          interaction_->GetSolutionDataMode() == QOR::SolutionDataModeOn;
  // A null solution tells the changer that nothing is to be recorded.
  WireframeEdgeChanger changer(*interaction_, wires.GetBodies(), isRecorded ? &changes.solution : nullptr,
                               *connections_);
  // The edges are changed only after the setup has succeeded.
  return changer.Setup(edgesAndVertices, operations, *this, &changes.bodyGeometries) && changer.CallEdgeChange();
}

}  // namespace VOVERAD019

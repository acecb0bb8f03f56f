// Faces that were swept from the edges of profiles for an update. The edges change with them, so that the drawing stays
// one with the faces.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/UnitAccessData.h"
#include "geometry/GeometryUtils.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"
#include "update/drawings/OffsetCurveChangeStores.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Carries changes between swept faces and their profile edges in two passes. While the solution is
// taken over, AddProfileOrSizeChange has a new curve made for the edge, sweeps it into a surface
// and stores a replacement for the face, or leaves simpler edges to AddSizeChange. When the
// options are filled, AddProfileEdgeChange reads the finished operation of a face and gives its
// edge the matching motion or curve. The mapping calls overwrite the tag they are given, so a
// variable that starts as a face or vertex holds an edge afterwards.
void ReportEdgeChange(const char* name) {
  if (!QOR::StaticData::GetCollectTestAttributeData2DMode()) Interaction::InsertTestAttribute(name, true);
}

// A new curve for the edge, 0 when there is none.
int MakeProfileCurve(UpdateManager& updateManager, int edge, Profile& profile, const GeometryChangeForUpdate& change,
                     const std::map<int, GeometryChangeForUpdate>& otherChanges) {
  // What the solver has changed is asked before the class of the edge, and a changed spline goes
  // before a changed conic.
  if (change.GetChange() & GeometryChangeForUpdate::BcurveChanged) {
    return updateManager.CreateNewBcurveForProfileEdge(edge, profile, change);
  }
  if (change.GetChange() & GeometryChangeForUpdate::ConicChanged) {
    return updateManager.CreateNewConicForProfileEdge(edge, profile, change);
  }
  const EntityClass edgeClass = BXUtils().EntityGetGeometryClass(edge);
  if (edgeClass == EntityClass::OffsetCurve) {
    const ProfileMappingData& mapping = updateManager.GetProfileSweepManager()->GetProfileMappingData();
    // An offset curve is regenerated with the changes of other entities at hand, which is why the
    // whole map is passed down to here.
    return UpdateManager::RegenerateOffsetCurve(edge, change,
                                                QSNChangeStoreForSweptOffsetCurves(otherChanges, mapping));
  }
  return edgeClass == EntityClass::Ellipse ? updateManager.CreateNewEllipseForProfileEdge(edge, profile, change) : 0;
}

}  // namespace

bool FaceChanger::IsSweptFace(int face) const {
  // The mapping writes to the parameter, which is a copy, so the caller's face is untouched.
  return updateManager_ && updateManager_->MapToProfileEdgeIfEntityIsSweptFace(face);
}

bool FaceChanger::AddProfileOrSizeChange(int face, int profileEdge, GeometryChangeForUpdate& change,
                                         FaceOperations& operations) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const EntityClass edgeClass = kernel.EntityGetGeometryClass(profileEdge);
  const bool isCurveSolved =
      change.GetChange() & (GeometryChangeForUpdate::BcurveChanged | GeometryChangeForUpdate::ConicChanged);
  // Only a solved spline or conic, an ellipse or an offset curve needs a newly swept surface. A
  // line or circle with neither flag set goes on as a change of size.
  if (!isCurveSolved && edgeClass != EntityClass::Ellipse && edgeClass != EntityClass::OffsetCurve) {
    return AddSizeChange(face, change, operations);
  }

  int curve = 0;
  const int surface = MakeSweptSurface(profileEdge, change, curve);
  if (!surface) return false;

  madeSurfaces_.push_back(surface);
  const KYM_FACE_change_replace_o_s options{.edges = KYM::ReplaceEdges::KeepParameterSide};
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
  s_GenerateReplaceSurfaceData(*operation, surface, kernel.TopolGetGeometrySense(face), &options);
  // The new curve travels with the face's operation, so that AddProfileEdgeChange can pass it on
  // later. The last argument is the negated sense of the edge, as in ScaleProfileEdge.
  operation->AddEdgeChange(profileEdge, curve, interaction_->GetModellingTolerance(),
                           !kernel.TopolGetGeometrySense(profileEdge));
  RecordSolution(change, *operation);
  const BcurveDef& solved = change.GetBcurveChangedData().curve;
  if (change.GetChange() & GeometryChangeForUpdate::BcurveChanged && solved.IsValid()) {
    // The solved curve is copied into shared ownership, so the record does not depend on the life
    // of the change.
    interaction_->GetUnitAccessData().profileBcurveChanges[profileEdge] = std::make_shared<const BcurveDef>(solved);
    MoveSweptEdgesAtProfileVertices(profileEdge, curve);
  }
  kernel.EntityTransferLabelledData(curve, profileEdge, false);
  operations.push_back({face, operation});
  return true;
}

// From the edge's new curve, along the normal of the drawing. 0 when there is none.
int FaceChanger::MakeSweptSurface(int profileEdge, const GeometryChangeForUpdate& change, int& curve) {
  BXUtils& kernel = interaction_->GetBXUtils();
  Profile* profile = nullptr;
  if (!interaction_->IsProfileEntity(profileEdge, &profile)) return 0;
  curve = MakeProfileCurve(*updateManager_, profileEdge, *profile, change, *changes_);
  if (!curve) return 0;
  Vec position;
  Dir normal, xDirection;
  profile->GetPlaneDefinition(position, normal, xDirection);
  // The surface is meant for the partition of the profile edge, so the switch has to stand before
  // the sweep.
  const CurrentPartitionSwitch partition(kernel.EntityGetPartition(profileEdge));
  const int surface = kernel.SweptSurfaceCreate(curve, normal);
  // Without a surface nobody would use the curve. The caller turns back on 0 and does not touch
  // the deleted tag left in the variable.
  if (!surface) kernel.EntityDelete(curve);
  return surface;
}

// Ends that the solver does not hold stay where they are on the curve.
void FaceChanger::MoveSweptEdgesAtProfileVertices(int profileEdge, int newCurve) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const int oldCurve = kernel.EdgeGetCurve(profileEdge);
  for (const int vertex : kernel.EdgeGetVertices(profileEdge)) {
    // Only a vertex with exactly two oriented edges is moved, and only if the solver has no
    // geometry for it. Otherwise this step would compete with the solver's own position.
    if (!vertex || kernel.VertexGetOrientedEdges(vertex).size() != 2 ||
        updateManager_->GetSolver()->FindGeometry({vertex, nullptr}, false)) {
      continue;
    }
    const Vec position = kernel.VertexGetPosition(vertex);
    double parameter = 0;
    std::vector<Vec> moved;
    // It starts as the vertex and becomes the swept edge in the last of the three calls below. If
    // one of them fails, the vertex is passed over.
    int edge = vertex;
    // The parameter of the vertex on the old curve is evaluated on the new one, so both must be
    // parametrised alike. A vertex at (1, 0, 0) with parameter 0.5 moves by (0, 2, 0) if the new
    // curve passes (1, 2, 0) at 0.5.
    if (!kernel.CurveParameteriseVector(oldCurve, position, &parameter) ||
        !kernel.CurveEvaluate(newCurve, parameter, 0, moved) ||
        !updateManager_->GetProfileSweepManager()->MapToSweptEdgeIfEntityIsProfileVertex(edge)) {
      continue;
    }
    GeometryChangeForUpdate change;
    change.SetChange(GeometryChangeForUpdate::Moved);
    change.SetTransform(Xform(Rot(), moved.front() - position));
    // This goes straight into the changer's own options, not into the operation of the face.
    options_.AddEdgeChange(edge, change, interaction_->GetModellingTolerance());
  }
}

// What the kernel does not know of its curve goes with the edge.
void FaceChanger::KeepProfileCurveLabels(int face) {
  int edge = face;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // The order counts: only after the mapping is the tag an edge whose curve can be asked for.
  if (!updateManager_ || !updateManager_->MapToProfileEdgeIfEntityIsSweptFace(edge) ||
      !kernel.EntityIsEllipseOrSplineCurve(edge)) {
    return;
  }
  const int curve = kernel.EdgeGetCurve(edge);
  kernel.EntityTransferLabelledData(curve, edge, false);
  int base = 0;
  // An offset curve with a base also joins its edge to the group of that base. Other curves have
  // only their labels handed over.
  if (kernel.OffsetCurveGetBaseEntity(curve, base) && base) kernel.OffsetCurveGroupJoin(base, edge);
}

void FaceChanger::AddProfileEdgeChange(int face, const KYMFaceChangeOperationData& operation,
                                       FaceChangeOptions& options) {
  int edge = face;
  // An edge that already has data in the options is left alone, so a second call for the same edge
  // adds nothing.
  if (!updateManager_ || !updateManager_->MapToProfileEdgeIfEntityIsSweptFace(edge) || options.HasVertexData(edge)) {
    return;
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  if (const auto* const motion = operation.Get<FaceTransform>()) {
    // A motion with scale changes the curve itself, so it needs a new curve. Any other motion is
    // passed on as a transform of the present geometry.
    if (kernel.TransfHasScale(motion->transform)) {
      ScaleProfileEdge(edge, motion->transform, options);
      return;
    }
    options.AddEdgeData(edge, kernel.EntityGetGeometry(edge), false, 0, motion->transform,
                        interaction_->GetModellingTolerance());
    ReportEdgeChange("Edge_geom_data_transform");
  } else if (const auto* const replacement = operation.Get<FaceReplacement>()) {
    const EntityClass edgeClass = kernel.EntityGetGeometryClass(edge);
    // The curve made by AddProfileOrSizeChange is reused here, provided that the operation carries
    // exactly one edge change.
    if (BXUtils::IsEllipseOrSplineCurveClass(edgeClass) && operation.edgeChanges.size() == 1) {
      options.AddEdgeChangeRecord(operation.edgeChanges.front());
      ReportEdgeChange("Edge_geom_data_replace_bcurve");
    } else if (edgeClass == EntityClass::Circle) {
      ReplaceProfileCircle(face, edge, *replacement, options);
    } else if (edgeClass != EntityClass::Line) {
      ReportEdgeChange("Edge_geom_data_replace_other");
    }
  }
}

void FaceChanger::ScaleProfileEdge(int edge, int transform, FaceChangeOptions& options) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const CurrentPartitionSwitch partition(kernel.EntityGetPartition(edge));
  // The work is done on a copy, so the geometry that the edge has now is not altered.
  int curve = kernel.GeometryCopy(kernel.EntityGetGeometry(edge));
  if (!curve) return;
  const bool isCircle = kernel.EntityIsClass(curve, EntityClass::Circle);
  // A circle is built anew from its definition, which must be read before the copy is deleted.
  // With a scale of 2 a radius of 5 becomes 10, and the centre moves with the transform.
  if (isCircle) {
    GeometryDefinition circle;
    kernel.EntityGetGeometryDefinition(curve, circle);
    kernel.EntityDelete(curve);
    double scale = 0;
    kernel.TransfClassify(transform, scale);
    kernel.VectorTransform(transform, circle.position);
    curve = kernel.CircleCreate(circle.position, circle.axis, circle.radius * scale, &circle.refDirection);
  } else if (!kernel.GeometryTransform(curve, transform)) {
    kernel.EntityDelete(curve);
    return;
  }
  // This catches a circle that could not be created. The other failures have already returned.
  if (!curve) return;
  options.AddEdgeData(edge, curve, !kernel.TopolGetGeometrySense(edge), 0, 0, interaction_->GetModellingTolerance());
  ReportEdgeChange(isCircle ? "Edge_geom_data_replace_circle" : "Edge_geom_data_scaling_transform");
}

// The circle stands where the new axis meets the drawing. An arc whose face is turned round runs the other way, and so
// does its partner at the far end of the face.
void FaceChanger::ReplaceProfileCircle(int face, int edge, const FaceReplacement& replacement,
                                       FaceChangeOptions& options) {
  BXUtils& kernel = interaction_->GetBXUtils();
  if (!interaction_->IsProfileEntity(edge)) return;
  GeometryDefinition surface;
  kernel.EntityGetGeometryDefinition(replacement.surface, surface);
  const auto addCircle = [&](int circularEdge, const GeometryDefinition& old, const Dir& axis) {
    Vec centre;
    // The plane is that of the old circle. A new axis through (3, 0, 10) along z meets a circle's
    // plane at z = 0 in the centre (3, 0, 0). Where line and plane do not meet, no circle is made.
    if (!IntersectLineWithPlane(surface.position, surface.axis, old.position, old.axis, &centre)) return false;
    const CurrentPartitionSwitch partition(kernel.EntityGetPartition(circularEdge));
    const int circle = kernel.CircleCreate(centre, axis, surface.radius);
    if (circle) {
      // The reversal flag stays false, since the direction is already expressed by the axis that
      // was passed in.
      options.AddEdgeData(circularEdge, circle, false, 0, 0, interaction_->GetModellingTolerance());
    }
    return circle != 0;
  };

  GeometryDefinition old;
  kernel.EntityGetGeometryDefinition(edge, old);
  const bool isTurnedRound = kernel.EdgeIsCircularArc(edge) && kernel.TopolGetGeometrySense(face) != replacement.sense;
  // Two reversals cancel out. An edge of false sense reverses the axis, but if its face is also
  // turned round the axis stays as it is.
  const bool isAxisReversed = !kernel.TopolGetGeometrySense(edge) != isTurnedRound;
  if (!addCircle(edge, old, isAxisReversed ? -surface.axis : surface.axis)) return;
  ReportEdgeChange("Edge_geom_data_replace_circle");

  const int partner = isTurnedRound ? updateManager_->GetProfileSweepManager()->GetOppositeEdge(edge) : 0;
  if (!partner) return;
  // The old definition may be overwritten now, as the first circle is done. The partner keeps its
  // own plane and axis and takes only the radius and the axis line from the new surface.
  kernel.EntityGetGeometryDefinition(partner, old);
  addCircle(partner, old, kernel.TopolGetGeometrySense(partner) ? -old.axis : old.axis);
}

}  // namespace VOVERAD019

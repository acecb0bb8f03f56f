// What each kind of operation on a face is, and what the toolkit is told when nothing else is asked for.

#include "geometry/Dir.h"
#include "host/Enums.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {
namespace {

// Fills the operation data of a face, one generator for each kind of change. Every generator
// builds a fresh record from its arguments and then sets type and change together, replacing what
// the operation held. The two must agree, because other code chooses by the record held in change.
// Where options are a pointer, null leaves the defaults of the record in place.
int TransformStepOf(QOR::StepFaceType stepFaces) {
  switch (stepFaces) {
    case QOR::StepFaceOnAllEdges:
      return KYM::TransformStep::OnAllEdges;
    case QOR::StepFaceOnSmoothEdges:
      return KYM::TransformStep::OnSmoothEdges;
    case QOR::StepFaceOnIfNotCoincident:
      return KYM::TransformStep::WhereTheEdgeLeaves;
    case QOR::StepFaceOnSmoothNonSiteEdges:
      return KYM::TransformStep::OnSmoothUnnamedEdges;
    default:
      return KYM::TransformStep::None;
  }
}

}  // namespace

void FaceChanger::s_GenerateOffsetData(KYMFaceChangeOperationData& operation, const KYM_FACE_change_offset_o_s* options,
                                       int alignment, double distance, QOR::StepFaceType stepFaces) {
  FaceOffset offset{.distance = distance, .options = {.alignment = alignment}};
  // Given options replace the whole set, so the separate alignment counts only when there are
  // none.
  if (options) offset.options = *options;
  // The step is set after the options are copied and so overrides theirs. Every step type but the
  // one named here gives no step.
  offset.options.step =
      stepFaces == QOR::StepFaceOnSmoothNonSiteEdges ? KYM::OffsetStep::OnSmoothEdges : KYM::OffsetStep::None;
  operation.type = KYMFaceChangeType::Offset;
  operation.change = offset;
}

void FaceChanger::s_GeneratePatchData(KYMFaceChangeOperationData& operation, int sheet,
                                      const KYM_FACE_change_patch_o_s* options) {
  FacePatch patch;
  patch.sheet = sheet;
  if (options) patch.SetOptions(*options);
  operation.type = KYMFaceChangeType::Patch;
  // The patch holds lists of faces, so it is moved rather than copied.
  operation.change = std::move(patch);
}

void FaceChanger::s_GenerateRadiateData(KYMFaceChangeOperationData& operation, const Vec& position,
                                        const Dir& direction, double radial, double axial) {
  FaceRadiation radiation;
  // The radial part is the distance of the record itself, while the axial part goes into the
  // options beside point and direction.
  radiation.distance = radial;
  radiation.options.flag = 1;
  radiation.options.point = {{position.x, position.y, position.z}};
  radiation.options.direction = {{direction.x(), direction.y(), direction.z()}};
  radiation.options.axialDistance = axial;
  operation.type = KYMFaceChangeType::Radiate;
  operation.change = radiation;
}

void FaceChanger::s_GenerateReplaceSurfaceData(KYMFaceChangeOperationData& operation, int surface, bool sense,
                                               const KYM_FACE_change_replace_o_s* options) {
  operation.type = KYMFaceChangeType::Replace;
  // The surface is held by its tag alone. DeleteUnusedReplacementSurfaces finds it again through
  // the operation and deletes it if no remaining operation uses it.
  operation.change = FaceReplacement{
      .surface = surface, .sense = sense, .options = options ? *options : KYM_FACE_change_replace_o_s()};
}

void FaceChanger::s_GenerateTaperData(KYMFaceChangeOperationData& operation, const Vec& direction, double angle,
                                      const std::vector<int>& edges, const KYM_FACE_change_taper_o_s* options) {
  FaceTaper taper;
  taper.direction = direction;
  taper.angle = angle;
  // The list is copied, so the caller may reuse or drop its own.
  taper.references = edges;
  if (options) taper.SetOptions(*options);
  operation.type = KYMFaceChangeType::Taper;
  operation.change = std::move(taper);
}

void FaceChanger::s_GenerateTransformData(KYMFaceChangeOperationData& operation, int transform,
                                          QOR::StepFaceType stepFaces) {
  FaceTransform motion;
  motion.transform = transform;
  // A step type that has no counterpart becomes no step. MergeTransformOperations compares this
  // value, so faces with different steps do not share an operation.
  motion.options.step = TransformStepOf(stepFaces);
  operation.type = KYMFaceChangeType::Transform;
  operation.change = motion;
}

}  // namespace VOVERAD019

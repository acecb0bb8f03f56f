// What a solve does to faces, as the toolkit can do it: a motion, an offset or another surface.

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/SelectionManager.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

using enum GeometryChangeForUpdate::Kind;

// Masking with this drops other bits, such as ArcFlipped, so that the methods below can compare
// for exact combinations of these four.
constexpr int kSizes = Moved | RadiusChanged | MinorRadiusChanged | HalfAngleChanged;
constexpr KYM_FACE_change_replace_o_s kKeepingParameterSide{.edges = KYM::ReplaceEdges::KeepParameterSide};

// Makes the operation for new sizes of one face. False when the face cannot have them; an operation without a change
// when they do nothing to it.
class SizeChange {
 public:
  // Reads all that it needs from the change at once, the transform only for a change that moves.
  // The operation stays as it was given until one of the Change methods has a result for it, so
  // the caller can tell by its token whether anything came of it.
  SizeChange(BXUtils& kernel, UpdateManager* updateManager, QOR::StepFaceType stepFaces, int face,
             GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation)
      : kernel_(kernel),
        updateManager_(updateManager),
        stepFaces_(stepFaces),
        face_(face),
        kind_(change.GetChange()),
        radiusChange_(change.GetRadius()),
        minorRadiusChange_(change.GetRadiusMinor()),
        motion_(kind_ & Moved ? change.GetBXTransformTag(updateManager) : 0),
        operation_(operation) {}

  bool Make() {
    // motion_ is 0 both when nothing moves and when no transform could be had. The Moved bit tells
    // these apart, and only the second is a failure.
    if (kind_ & Moved && !motion_) return false;
    switch (kernel_.EntityGetGeometryClass(face_)) {
      case EntityClass::Plane:
        // A plane has no size that could change, so this is a failure, while the classes under
        // default succeed and leave the operation empty.
        return false;
      case EntityClass::Cylinder:
        // A cylinder face with open edges may be offset, or may have its arc flipped, neither of
        // which happens to one without them.
        return kernel_.FaceGetOpenEdges(face_).empty() ? ChangeCylinder() : ChangePartialCylinder();
      case EntityClass::Cone:
        return ChangeCone();
      case EntityClass::Sphere:
        return ChangeSphere();
      case EntityClass::Torus:
        return ChangeTorus();
      default:
        return true;
    }
  }

 private:
  bool ChangeCylinder() {
    const int sizes = kind_ & kSizes;
    // Other combinations leave the operation empty: Moved alone does, and so does RadiusChanged
    // together with HalfAngleChanged.
    if (sizes != RadiusChanged && sizes != (Moved | RadiusChanged)) return true;
    bool sense = true;
    const int cylinder = MakeCylinderSurface(sense);
    return Replace(cylinder, sense, nullptr);
  }

  // Of a sheet. An arc that comes to lie on the other side of its ends turns the face round.
  bool ChangePartialCylinder() {
    if (kind_ == RadiusChanged) {
      // The normal of the surface points away from the axis, that of a reversed face towards it.
      // So a radius that grows by 2 gives a distance of 2 where the sense is true and -2 where it
      // is false.
      const double distance = kernel_.TopolGetGeometrySense(face_) ? radiusChange_ : -radiusChange_;
      FaceChanger::s_GenerateOffsetData(operation_, nullptr, KYM::Alignment::Opposed, distance, stepFaces_);
      return true;
    }
    // A radius that changes together with ArcFlipped fails the test for equality above and comes
    // here, since an offset would not turn the face round. With ArcFlipped set, the other bits no
    // longer matter.
    if ((kind_ & kSizes) != (Moved | RadiusChanged) && !(kind_ & ArcFlipped)) return true;
    bool sense = true;
    const int cylinder = MakeCylinderSurface(sense);
    // The two flags are combined as an exclusive or: a true sense stays true without a flip and
    // becomes false with one, and a false sense becomes true. The cast to bool is needed because
    // the masked bit is an int that may have a value other than 1.
    return Replace(cylinder, sense != bool(kind_ & ArcFlipped), &kKeepingParameterSide);
  }

  bool ChangeCone() {
    const int sizes = kind_ & kSizes;
    if (sizes != HalfAngleChanged && sizes != (Moved | HalfAngleChanged)) return true;
    // For a cone radiusChange_ holds the change of the half angle, in radians.
    const double halfAngle = kernel_.EntityGetConeHalfAngle(face_) + radiusChange_;
    // With a motion, an angle of 1.2 that grows by 0.4 gives 1.6, which is over pi / 2 (about
    // 1.571) and is refused. Without one, the angle goes straight to ConeCreateFromCone, and a 0
    // from there makes Replace fail.
    if (motion_ && (halfAngle == 0 || halfAngle >= std::numbers::pi / 2)) return false;
    bool sense = true;
    const int cone = kernel_.ConeCreateFromCone(face_, halfAngle, motion_, sense);
    return Replace(cone, sense, nullptr);
  }

  // Scaled about its centre, so that what lies on it keeps its place.
  bool ChangeSphere() {
    const int sizes = kind_ & kSizes;
    if (sizes != RadiusChanged && sizes != (Moved | RadiusChanged)) return true;
    int transform = kernel_.TransfCreateEqualScale(face_, radiusChange_);
    // The composition is an argument of Take and so is made before Take deletes the plain scale.
    // If it gives 0, the scale is gone all the same and the test below returns false.
    if (transform && motion_) transform = Take(transform, kernel_.TransfCompose(transform, motion_));
    KernelMatrix matrix;
    // The matrix has to be read while the transform still exists, because Take deletes it in
    // exchange for the one of the update manager. Without an update manager the transform made
    // here is used directly.
    if (transform && updateManager_ && kernel_.TransfGetMatrix(transform, matrix)) {
      transform = Take(transform, updateManager_->GetOrCreateBXTransform(matrix));  // which cleans up after the edit
    }
    if (!transform) return false;
    FaceChanger::s_GenerateTransformData(operation_, transform, QOR::StepFaceOff);
    return true;
  }

  // Swaps one transform for another and deletes the first, so that intermediate results do not
  // pile up in the kernel. The old one must not be used afterwards.
  int Take(int old, int other) {
    kernel_.EntityDelete(old);
    return other;
  }

  // The inner part of one without a hole has a negative radius, of which the solver knows the size.
  bool ChangeTorus() {
    // Unlike a cylinder or a sphere, a torus that only moves is replaced too, by one made at its
    // new place.
    if (!(kind_ & (Moved | RadiusChanged | MinorRadiusChanged))) return true;
    double radius = kernel_.EntityGetRadius(face_);
    // The change applies to the size of the radius: -1 with a change of 0.5 becomes -1.5, while 3
    // becomes 3.5. A radius of 0 counts with the negative ones. The minor radius has no such case
    // and takes its change as it is.
    if (kind_ & RadiusChanged) radius += radius <= 0 ? -radiusChange_ : radiusChange_;
    double minorRadius = kernel_.EntityGetTorusMinorRadius(face_);
    if (kind_ & MinorRadiusChanged) minorRadius += minorRadiusChange_;
    bool sense = true;
    const int torus = kernel_.TorusCreateFromTorus(face_, radius, minorRadius, motion_, sense);
    return Replace(torus, sense, nullptr);
  }

  // About the same axis, then moved. 0 when there is none of the new radius.
  int MakeCylinderSurface(bool& sense) {
    // The sense is that of the present face. It goes back to the caller, which hands it on to
    // Replace, turned round for a flipped arc.
    sense = kernel_.TopolGetGeometrySense(face_);
    GeometryDefinition old;
    kernel_.EntityGetGeometryDefinition(face_, old);
    // A partial cylinder can come here for ArcFlipped alone, and then keeps its old radius.
    const double radius = old.radius + (kind_ & RadiusChanged ? radiusChange_ : 0);
    // A radius of 3 with a change of -4 would be -1. The 0 returned for it becomes a failure in
    // Replace.
    if (radius < 0) return 0;
    // Has to come before the creation, so that the new surface is made in the partition of the
    // face that is to take it.
    const CurrentPartitionSwitch partition(kernel_.EntityGetPartition(face_));
    const int cylinder = kernel_.CylinderCreate(old.position, old.axis, radius, &old.refDirection);
    // Returns in three cases: nothing was made (0), there is no motion, or the motion succeeded.
    // What is left is a cylinder that could not be moved, which is deleted because nobody else
    // knows of it.
    if (!cylinder || !motion_ || kernel_.GeometryTransform(cylinder, motion_)) return cylinder;
    kernel_.EntityDelete(cylinder);
    return 0;
  }

  // The methods that make surfaces report failure as 0, and this is where it becomes false. The
  // operation is not touched then. Null options stand for a replacement without special wishes.
  bool Replace(int surface, bool sense, const KYM_FACE_change_replace_o_s* options) {
    if (!surface) return false;
    FaceChanger::s_GenerateReplaceSurfaceData(operation_, surface, sense, options);
    return true;
  }

  BXUtils& kernel_;
  UpdateManager* updateManager_;
  QOR::StepFaceType stepFaces_;
  int face_;
  int kind_;
  double radiusChange_;  // or that of a half angle
  double minorRadiusChange_;
  int motion_;  // the kernel's transform, 0 for none
  KYMFaceChangeOperationData& operation_;
};

}  // namespace

// The same for the host.
void FaceChanger::RecordSolution(const GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation) const {
  // Does nothing unless solution changes are being kept. Each bit of the kind is recorded by
  // itself, so a face that moves and grows gets both a transform and a radius.
  if (!solutionChanges_) return;
  const int kind = change.GetChange();
  if (kind & Moved) operation.entityChange.SetTransform(change.GetTransform());
  if (kind & RadiusChanged) operation.entityChange.SetMajorRadius(change.GetRadius());
  if (kind & MinorRadiusChanged) operation.entityChange.SetMinorRadius(change.GetRadiusMinor());
  // The change carries a half angle in the same place as a radius.
  if (kind & HalfAngleChanged) operation.entityChange.SetHalfAngle(change.GetRadius());
}

QOR::StepFaceType FaceChanger::GetStepFacesOf(int face) const {
  int selected = face;  // the host selects the edge of a profile, not what was swept from it
  if (updateManager_) updateManager_->MapToProfileEdgeIfEntityIsSweptFace(selected);
  // Both conditions are needed: when selectedFacesStep_ is off, even a selected face gets the type
  // of the others.
  const bool isOwnType =
      selectedFacesStep_ != QOR::StepFaceOff && BaseOf(interaction_)->GetSelectionManager().IsEntitySelected(selected);
  return isOwnType ? selectedFacesStep_ : otherFacesStep_;
}

// Has three outcomes: false when the face cannot have the sizes, true without an entry when they
// do nothing to it, and true with a new entry in operations. The operation is built locally first,
// so that the store gets only those with a change.
bool FaceChanger::AddSizeChange(int face, GeometryChangeForUpdate& change, FaceOperations& operations) {
  KYMFaceChangeOperationData made;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!SizeChange(kernel, updateManager_, otherFacesStep_, face, change, made).Make()) return false;
  if (made.GetToken() == KYM::Change::None) return true;
  // Gives 0 when the sphere got a transform or the sheet an offset, so this list can hold zeros.
  madeSurfaces_.push_back(made.GetReplacementSurface());
  // Has to come before the operation is moved into the store, as made is empty of its data after
  // that.
  RecordSolution(change, made);
  operations.push_back({face, store_.StoreOperation(std::make_unique<KYMFaceChangeOperationData>(std::move(made)))});
  return true;
}

// Also used for edges, by SetupForWires. The operation is created in the store at once, but is
// added to operations only after it has been filled, so a failure leaves no entry there.
bool FaceChanger::AddTransformChange(int face, GeometryChangeForUpdate& change, FaceOperations& operations) {
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
  if (change.UseReplacementForTransform()) {
    if (!MakeReplacement(face, change, *operation)) return false;
  } else {
    const int transform = change.GetBXTransformTag(updateManager_);
    if (!transform) return false;
    s_GenerateTransformData(*operation, transform, GetStepFacesOf(face));
    if (solutionChanges_) operation->entityChange.SetTransform(change.GetTransform());
    KeepProfileCurveLabels(face);
  }
  operations.push_back({face, operation});
  return true;
}

// An end that stays parallel leaves steps at the bend beside it, which ends elsewhere.
bool FaceChanger::ShiftPlane(int face, const GeometryChangeForUpdate& change, KYMFaceChangeOperationData& operation) {
  const auto& plane = *change.GetReplacement();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // Signed distance from the vertex to the new plane, measured along the normal of that plane.
  const auto heightOf = [&](int vertex) {
    return DotProduct(plane.position - kernel.VertexGetPosition(vertex), plane.normal);
  };
  const std::vector<int> vertices = kernel.FaceGetVertices(face);
  Dir old;
  // Planes that face opposite ways are refused, since a shift alone cannot turn the face round.
  if (!updateManager_ || vertices.empty() || !kernel.FaceGetPlaneData(face, old) || DotProduct(old, plane.normal) < 0) {
    return false;
  }
  const double way = heightOf(vertices.front());
  // Equal heights mean that the face is parallel to the new plane. For a plane at z = 10 facing
  // up, vertices that all lie at z = 7 give 3 and the face shifts by 3. Vertices at 7 and 6 give 3
  // and 4, and the result is false, upon which MakeReplacement replaces the surface instead.
  if (!std::ranges::all_of(vertices, [&](int vertex) { return IsEqualLinear(heightOf(vertex), way); })) return false;
  const int transform = updateManager_->GetOrCreateBXTransform(Xform(Rot(), way * old).ToKernelTransform());
  if (transform) s_GenerateTransformData(operation, transform, QOR::StepFaceOnSmoothEdges);
  return transform != 0;
}

// Tries the ways in order: a new blend, a plain shift for a plane that stays parallel, and last
// another surface. ShiftPlane has to leave the operation alone when it returns false, because the
// same one is then filled as a replacement.
bool FaceChanger::MakeReplacement(int face, const GeometryChangeForUpdate& change,
                                  KYMFaceChangeOperationData& operation) {
  using Replacement = GeometryChangeForUpdate::Replacement;
  const Replacement& replacement = *change.GetReplacement();
  if (replacement.kind == Replacement::Kind::Blend) {
    // The same radius goes in as old and as new, so the change recorded with the reblend is 0.
    operation.GenerateBlendDataOperation(nullptr, change.GetRadius(), change.GetRadius(), IsSweptFace(face), false);
    return true;
  }
  if (replacement.kind == Replacement::Kind::Plane && ShiftPlane(face, change, operation)) return true;
  int surface = replacement.surface;
  bool sense = replacement.isSameSense;
  // A plane comes as a point and a normal and needs a surface made for it. Its sense is true
  // because it is created with the normal that is wanted. Only a surface made here goes into
  // madeSurfaces_, not one that came with the change.
  if (replacement.kind == Replacement::Kind::Plane) {
    BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
    const CurrentPartitionSwitch partition(kernel.EntityGetPartition(face));
    surface = kernel.PlaneCreate(replacement.position, replacement.normal);
    sense = true;
    madeSurfaces_.push_back(surface);
  }
  if (!surface) return false;
  const KYM_FACE_change_replace_o_s options{.merge = replacement.isMergedInto ? KYM::ReplaceMerge::Into
                                                                              : KYM::ReplaceMerge::No};
  s_GenerateReplaceSurfaceData(operation, surface, sense, &options);
  return true;
}

// For faces that change with one that an offset ties to them. One that has an operation keeps it.
bool FaceChanger::AddGeometryChangeOperation(int face, GeometryChangeForUpdate& change) {
  if (working_.processed.IsFaceInProcessed(face)) return true;
  // A pure motion needs no new shape, whatever the class of the surface, and so does not go
  // through SizeChange.
  if (change.GetChange() == Moved) {
    AddTransformOperation(face, change.GetBXTransformTag(updateManager_), GetStepFacesOf(face));
    return true;
  }
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  // SizeChange would report a failure for a plane. Here a plane without a pure motion just stays
  // as it is, and the rest can go on.
  if (kernel.FaceIsPlanar(face)) return true;
  KYMFaceChangeOperationData made;
  if (!SizeChange(kernel, updateManager_, otherFacesStep_, face, change, made).Make()) return false;
  // The operation serves only as a carrier: its parts are handed to the methods that add
  // operations, and it ends with this call. If it holds no change, none of the branches applies
  // and the result is still true.
  if (const auto* const offset = made.Get<FaceOffset>()) {
    AddOffsetOperation(face, offset->distance, offset->options.alignment, nullptr);
  } else if (const auto* const motion = made.Get<FaceTransform>()) {
    AddTransformOperation(face, motion->transform, QOR::StepFaceOff);
  } else if (const auto* const replacement = made.Get<FaceReplacement>()) {
    madeSurfaces_.push_back(replacement->surface);
    AddReplaceSurfaceOperation(face, replacement->surface, replacement->sense, &replacement->options);
  }
  return true;
}

}  // namespace VOVERAD019

/*
 * Holds what is to happen to one face as one of several kinds of change, and turns it into the
 * record that the toolkit takes. The Generate methods and SetTransform set the type, the change
 * and the description of it in entityChange. SetOptions of a kind copies the caller's lists into
 * vectors of its own, and GetKYMRecord later points the options at those vectors. A record is
 * therefore valid only as long as its operation lives and is not changed. ComputeBlendAngle stands
 * apart and works on solver geometry alone.
 */
#include "modelling/KYMFaceChangeOperationData.h"

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/toolkit/ToolkitList.h"
#include "features/blends/BlendDataUnit.h"
#include "features/blends/KYMBlendStructs.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "modelling/KYMOperationDataManager.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// In the order of the kinds of change.
constexpr int kTokens[] = {KYM::Change::None,    KYM::Change::Offset, KYM::Change::Taper, KYM::Change::Transform,
                           KYM::Change::Replace, KYM::Change::Blend,  KYM::Change::Patch, KYM::Change::Radiate};
// Catches a kind without a token, but not two in the wrong order: GetToken uses the position of
// the kind as the index here.
static_assert(std::size(kTokens) == std::variant_size_v<KYMFaceChangeOperationData::Change>);

// A null list or a count of 0 or less gives an empty vector, so options without lists can be
// copied as they are.
template <class T>
std::vector<T> CopyList(const T* items, int count) {
  return items && count > 0 ? std::vector<T>(items, items + count) : std::vector<T>();
}

// Fills in the data, and the lists that the options name.
struct RecordFiller {
  // The operators take the changes by non-const reference because they also write the pointers and
  // counts into the options stored there.
  KYM_FACE_change_s& record;

  void operator()(std::monostate) const {}
  void operator()(FaceOffset& offset) const {
    record.distance = offset.distance;
    record.options = &offset.options;
  }
  void operator()(FaceTaper& taper) const {
    record.taper = {FromVec(taper.direction), taper.angle, int(taper.references.size()), ToolkitList(taper.references)};
    KYM_FACE_change_taper_o_s& options = taper.options;
    options.taperEdges = ToolkitList(taper.taperEdges);
    options.taperEdgeCount = int(taper.taperEdges.size());
    options.normalEdges = ToolkitList(taper.normalEdges);
    options.normalEdgeCount = int(taper.normalEdges.size());
    options.partingEdges = ToolkitList(taper.partingEdges);
    options.partingEdgeCount = int(taper.partingEdges.size());
    record.options = &options;
  }
  void operator()(FaceTransform& transform) const {
    record.transform = transform.transform;
    transform.options.edges = ToolkitList(transform.edges);
    transform.options.edgeCount = int(transform.edges.size());
    record.options = &transform.options;
  }
  void operator()(FaceReplacement& replacement) const {
    record.replacement = {replacement.surface, BX_LOGICAL_t(replacement.sense)};
    record.options = &replacement.options;
  }
  void operator()(FaceBlend& blend) const {
    KYM_FACE_change_blend_o_s& options = blend.options;
    options.unders = ToolkitList(blend.unders);
    // This one count serves for the orientations too, which have to be as many as the unders.
    options.underCount = int(blend.unders.size());
    options.orientations = ToolkitList(blend.orientations);
    options.parameters = ToolkitList(blend.parameters);
    options.parameterCount = int(blend.parameters.size());
    record.options = &options;
  }
  void operator()(FacePatch& patch) const {
    record.sheet = patch.sheet;
    KYM_FACE_change_patch_o_s& options = patch.options;
    options.sheetFaces = ToolkitList(patch.sheetFaces);
    options.modelFaces = ToolkitList(patch.modelFaces);
    // The sheet faces and the model faces are paired by position, so both lists must have this
    // length.
    options.pairCount = int(patch.sheetFaces.size());
    options.further = ToolkitList(patch.further);
    options.furtherCount = int(patch.further.size());
    record.options = &options;
  }
  void operator()(FaceRadiation& radiation) const {
    record.distance = radiation.distance;
    record.options = &radiation.options;
  }
};

// From the blend's axis to the line in which it touches the support; none when it does not.
std::optional<Dir> GetDirToContact(const GeometryData& blend, const GeometryData& support) {
  const double radius = blend.GetRadius();
  const Vec& centre = blend.GetPosition();
  Vec towards;  // the support, or away from it
  if (support.GetEffectiveKind() == DimSysGTypePlane) {
    // The vector from the axis to the foot of the perpendicular on the plane. A blend of radius 2
    // touches when the foot is 2 away and the axis runs parallel to the plane.
    towards = ProjectPointOnPlane(centre, support.GetPosition(), support.GetDirection()) - centre;
    const bool isTangent =
        AreDirsPerpendicular(blend.GetDirection(), support.GetDirection()) && IsEqualLinear(towards.Length(), radius);
    if (!isTangent) return std::nullopt;
  } else if (support.GetEffectiveKind() == DimSysGTypeCylinder) {
    towards = ProjectPointOnLine(centre, support.GetPosition(), support.GetDirection()) - centre;
    const double distance = towards.Length();
    // The blend lies inside the support: radii of 2 and 10 with the axes 8 apart. The contact is
    // then on the side away from the axis of the support, which is why the vector is turned round
    // below.
    const bool isAround = IsEqualLinear(distance, support.GetRadius() - radius);
    // Side by side, radii of 2 and 10 have their axes 12 apart. In the second case the support
    // lies inside the blend, such as 2 within 10 at a distance of 8. In both the contact lies
    // towards the axis of the support.
    const bool isBeside =
        IsEqualLinear(distance, support.GetRadius() + radius) || IsEqualLinear(distance, radius - support.GetRadius());
    if (!AreDirsParallel(blend.GetDirection(), support.GetDirection()) || !(isAround || isBeside)) return std::nullopt;
    if (isAround) towards = -towards;
  }
  // With both axes in one line there is no single line of contact, and a vector without length
  // gives no direction.
  if (IsZeroLinear(towards.Length())) return std::nullopt;
  return Dir(towards);
}

}  // namespace

// The plain copy also brings the caller's list pointers along. They are not used from here on:
// RecordFiller overwrites them with the vectors below.
void FaceTaper::SetOptions(const KYM_FACE_change_taper_o_s& given) {
  options = given;
  taperEdges = CopyList(given.taperEdges, given.taperEdgeCount);
  normalEdges = CopyList(given.normalEdges, given.normalEdgeCount);
  partingEdges = CopyList(given.partingEdges, given.partingEdgeCount);
}

void FaceBlend::SetOptions(const KYM_FACE_change_blend_o_s& given) {
  options = given;
  unders = CopyList(given.unders, given.underCount);
  // Has no count of its own, as there is one orientation for each under.
  orientations = CopyList(given.orientations, given.underCount);
  parameters = CopyList(given.parameters, given.parameterCount);
}

void FacePatch::SetOptions(const KYM_FACE_change_patch_o_s& given) {
  options = given;
  sheetFaces = CopyList(given.sheetFaces, given.pairCount);
  modelFaces = CopyList(given.modelFaces, given.pairCount);
  further = CopyList(given.further, given.furtherCount);
  UseAlternates();
}

// Works in place and keeps the order, on which the pairing with the sheet faces depends. Faces
// without an alternate stay themselves.
void FacePatch::UseAlternates() { std::ranges::transform(modelFaces, modelFaces.begin(), GetAlternateOrSelf); }

int KYMFaceChangeOperationData::GetToken() const { return kTokens[change.index()]; }

// Gives 0 for any change that is not an offset, so callers need not ask for the kind first.
int KYMFaceChangeOperationData::GetOffsetReference() const {
  const FaceOffset* const offset = Get<FaceOffset>();
  return offset ? offset->options.reference : 0;
}

int KYMFaceChangeOperationData::GetOffsetAlignment() const {
  const FaceOffset* const offset = Get<FaceOffset>();
  return offset ? offset->options.alignment : int(KYM::Alignment::Aligned);
}

int KYMFaceChangeOperationData::GetReplacementSurface() const {
  const FaceReplacement* const replacement = Get<FaceReplacement>();
  return replacement ? replacement->surface : 0;
}

// Not const, because filling the record updates the options in the change. An operation without a
// change gives a record with nothing set but its token.
KYM_FACE_change_s KYMFaceChangeOperationData::GetKYMRecord() {
  KYM_FACE_change_s record;
  record.token = GetToken();
  std::visit(RecordFiller{record}, change);
  return record;
}

void KYMFaceChangeOperationData::AddEdgeChange(int edge, int newCurve, double tolerance, bool isReversed) {
  edgeChanges.push_back({.edges = {edge},
                         .direction = {},
                         .entity = newCurve,
                         .isReversed = isReversed,
                         .transform = {},
                         .tolerance = tolerance,
                         .useType = QOR::ReplaceEdgesUseTypeYes});
}

KYMFaceChangeOperationData* KYMFaceChangeOperationData::Create(KYMOperationDataManager& manager) {
  return manager.StoreOperation(std::make_unique<KYMFaceChangeOperationData>());
}

// The copy belongs to the manager and does not count as coming from an operation, whatever the
// source was. A transform in it keeps the same tag, unlike in CopyOperationData.
KYMFaceChangeOperationData* KYMFaceChangeOperationData::DuplicateOperation(
    KYMOperationDataManager& manager, const KYMFaceChangeOperationData* operation) {
  if (!operation) return nullptr;
  KYMFaceChangeOperationData* const copy =
      manager.StoreOperation(std::make_unique<KYMFaceChangeOperationData>(*operation));
  copy->isFromOperation_ = false;
  if (FacePatch* const patch = copy->Get<FacePatch>()) patch->UseAlternates();
  return copy;
}

void KYMFaceChangeOperationData::CopyOperationData(const KYMFaceChangeOperationData& source) {
  // Has to be worked out before the assignment, which overwrites the flag of this object. The flag
  // stays set if either of the two had it.
  const bool isFromOperation = isFromOperation_ || source.isFromOperation_;
  *this = source;
  isFromOperation_ = isFromOperation;
  if (FacePatch* const patch = Get<FacePatch>()) patch->UseAlternates();
  if (FaceTransform* const transform = Get<FaceTransform>()) {
    // Gives this operation a transform of its own, so that deleting the one in the source does not
    // affect it.
    transform->transform = BXUtils().EntityCopy(transform->transform);
  }
}

void KYMFaceChangeOperationData::GenerateBlendDataOperation(const BlendDataUnit* blend, double oldRadius,
                                                            double newRadius, bool isSweptFace, bool isDependent) {
  // Being dependent goes before being swept: a dependent blend on a swept face is a
  // DependentBlend.
  type = isDependent   ? KYMFaceChangeType::DependentBlend
         : isSweptFace ? KYMFaceChangeType::SweptFaceBlend
                       : KYMFaceChangeType::Blend;
  FaceBlend& change = this->change.emplace<FaceBlend>();
  if (blend) {
    // With a blend given, the options come from it, and newRadius counts only for the change
    // recorded below.
    change.SetOptions(KYMBlendChange(*blend).GetOptions());
  } else {
    change.options.radius = newRadius;
  }
  // From 5 to 3 the recorded change is -2. A new radius of zero is recorded as a change of 0, and
  // not as -5.
  entityChange.SetReblend(oldRadius, IsZeroLinear(newRadius) ? 0 : newRadius - oldRadius);
}

// The sign turns only for opposed faces: -3 with Opposed is stored as 3, and 3 with Aligned stays
// 3.
void KYMFaceChangeOperationData::GenerateDependentOffsetDataOperation(double distance, int alignment, int referenceFace,
                                                                      KYMFaceChangeType type) {
  this->type = type;
  change = FaceOffset{.distance = alignment == KYM::Alignment::Opposed ? -distance : distance,
                      .options = {.reference = referenceFace, .alignment = alignment}};
  entityChange.isDependentOffset = true;
}

bool KYMFaceChangeOperationData::SetTransform(int transform, KYMFaceChangeType type) {
  KernelMatrix matrix;
  // The matrix is read before anything is set, so a missing or unreadable transform leaves the
  // operation as it was.
  if (!transform || !BXUtils().TransfGetMatrix(transform, matrix)) return false;
  this->type = type;
  change = FaceTransform{.transform = transform, .options = {}, .edges = {}};
  entityChange.SetTransform(matrix);
  return true;
}

bool KYMFaceChangeOperationData::GenerateDragScaleValueOperation(double factor, const Vec& point) {
  // If the kernel cannot make the scale and gives 0, SetTransform returns false.
  return SetTransform(BXUtils().TransfCreateEqualScaleAbout(factor, point), KYMFaceChangeType::DragScale);
}

bool KYMFaceChangeOperationData::GenerateMirrorSymmetryReplaceOperation(int partnerSurface, bool sense,
                                                                        const Vec& planePoint, const Dir& normal) {
  BXUtils kernel;
  Xform reflection;
  int surface = 0;
  // The steps depend on each other and run in this order: the reflection, the reflected copy, and
  // the check that the copy is geometry. The type and the change are set only after all three have
  // succeeded.
  if (!Xform::CreateReflection(reflection, planePoint, normal) ||
      !kernel.EntityTransformCopy(partnerSurface, reflection, surface) || !kernel.EntityIsGeometry(surface)) {
    return false;
  }
  type = KYMFaceChangeType::Replace;
  change = FaceReplacement{.surface = surface, .sense = sense, .options = {}};
  return true;
}

bool KYMFaceChangeOperationData::GenerateMirrorSymmetryTransformOperation(int partnerTransform, const Vec& planePoint,
                                                                          const Dir& normal) {
  // Starts as 0, so that a mirroring that gives nothing is refused by SetTransform.
  int mirrored = 0;
  BXUtils().TransfMirrorInPlane(partnerTransform, planePoint, normal, mirrored);
  return SetTransform(mirrored, KYMFaceChangeType::Transform);
}

// Measures the angle about the blend's axis from its contact with the first support to that with
// the second, so the order of the supports matters. For two planes at right angles that both touch
// the blend, the two directions are perpendicular. There is no angle if either support is not
// touched, or is neither a plane nor a cylinder.
std::optional<double> ComputeBlendAngle(const GeometryData& blend, const GeometryData& first,
                                        const GeometryData& second) {
  const std::optional<Dir> from = GetDirToContact(blend, first);
  const std::optional<Dir> to = GetDirToContact(blend, second);
  if (!from || !to) return std::nullopt;
  return GetAngleAboutAxis(*from, *to, blend.GetDirection());
}

}  // namespace VOVERAD019

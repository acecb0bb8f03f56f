/*
 * Makes, reads, joins and classifies kernel transforms, and tests whether geometry stays the same
 * under them. A transform appears either as a kernel tag or as a plain KernelMatrix;
 * TransfCreateFromMatrix and TransfGetMatrix lead from one to the other. Tags made only on the way
 * to an answer are handed to ScratchTransforms, which deletes them when the method returns. Tags
 * that are returned or written to an output are not deleted here and pass to the caller.
 */
#include <cmath>
#include <cstring>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

constexpr int kWeight = 15;  // the matrix' last element: one over the scale

// The matrices are copied byte by byte in both directions, so a difference in size would read or
// write past an end.
static_assert(sizeof(KernelMatrix) == sizeof(BX_TRANSF_sf_s::matrix));

// Transforms made on the way to an answer.
class ScratchTransforms {
 public:
  explicit ScratchTransforms(BXUtils& bx) : bx_(bx) {}
  // Deletes whatever was kept, on each way out of the method. A tag meant for the caller must
  // therefore never be given to Keep.
  ~ScratchTransforms() { bx_.EntitiesDelete(transforms_); }

  KernelTag Keep(KernelTag transf) {
    // A failed creation gives 0; it is passed through for the caller to test but not put down for
    // deletion.
    if (transf) transforms_.push_back(transf);
    return transf;
  }

 private:
  BXUtils& bx_;
  KernelTags transforms_;
};

}  // namespace

// Making and reading.

KernelTag BXUtils::TransfCreate(const Xform& xform) { return TransfCreateFromMatrix(xform.ToKernelTransform()); }

KernelTag BXUtils::TransfCreateFromMatrix(const KernelMatrix& matrix) {
  BX_TRANSF_sf_s definition;
  std::memcpy(definition.matrix, matrix.data(), sizeof definition.matrix);
  KernelTag transf = 0;
  BX_TRANSF_create(&definition, &transf);
  return transf;
}

KernelTag BXUtils::TransfCreateTranslation(const Vec& translation) {
  const BX_VECTOR_s by = FromVec(translation);
  KernelTag transf = 0;
  BX_TRANSF_create_translation(&by, &transf);
  return transf;
}

KernelTag BXUtils::TransfCreateReflection(const Vec& planePoint, const Dir& planeNormal) {
  const BX_VECTOR_s point = FromVec(planePoint);
  const BX_VECTOR_s normal = FromVec(planeNormal);
  KernelTag transf = 0;
  BX_TRANSF_create_reflection(&point, &normal, &transf);
  return transf;
}

KernelTag BXUtils::TransfCreateEqualScaleAbout(double factor, const Vec& centre) {
  const BX_VECTOR_s about = FromVec(centre);
  KernelTag transf = 0;
  BX_TRANSF_create_equal_scale(factor, &about, &transf);
  return transf;
}

// Scales about the entity's position so that its radius changes by the given amount: radius 10 and
// change 5 give the factor 15 / 10 = 1.5. The answer is 0 when no such scaling exists.
KernelTag BXUtils::TransfCreateEqualScale(KernelTag entity, double radiusChange) {
  // What has no radius is held with a small one, and shrinks to no less.
  constexpr double kSmallestRadius = 100 * LinearTolerance;
  GeometryDefinition round;
  EntityGetGeometryDefinition(entity, round);
  double radius = round.radius;
  double newRadius = radius + radiusChange;
  if (IsZeroLinear(radius)) {
    // A zero radius is accepted only for a circle held as one without radius; other entities have
    // nothing to scale. The substitute radius also keeps the division below from being one by
    // zero.
    if (!CurveIsZeroRadiusCircle(round.geometry)) return 0;
    radius = kSmallestRadius;
  } else if (IsZeroLinear(newRadius)) {
    newRadius = kSmallestRadius;
  }
  // Radius 2 with change -2 has been raised to the smallest radius and passes, but change -3
  // leaves -1 and is refused here.
  return newRadius < LinearTolerance ? 0 : TransfCreateEqualScaleAbout(newRadius / radius, round.position);
}

bool BXUtils::TransfGetMatrix(KernelTag transf, KernelMatrix& matrix) {
  BX_TRANSF_sf_s definition;
  if (BX_TRANSF_ask(transf, &definition) != BX::Error::Ok) return false;
  std::memcpy(matrix.data(), definition.matrix, sizeof definition.matrix);
  return true;
}

bool BXUtils::TransfClassify(KernelTag transf, double& scale) {
  BX_TRANSF_class_s answer;
  const bool succeeded = BX_TRANSF_classify(transf, nullptr, &answer) == BX::Error::Ok;
  // A failure gives scale 0, which callers comparing the scale with 1 take as not rigid.
  scale = succeeded ? answer.scale : 0;
  return succeeded;
}

bool BXUtils::TransfHasScale(KernelTag transf) {
  KernelMatrix matrix;
  // An unreadable transform also answers false, so false alone does not prove that there is no
  // scale.
  return TransfGetMatrix(transf, matrix) && MatrixHasScale(matrix);
}

// A transform that doubles sizes holds 1 / 2 = 0.5 in this element, and one that keeps them holds
// 1.
bool BXUtils::MatrixHasScale(const KernelMatrix& matrix) { return !IsEqualAngular(matrix[kWeight], 1); }

// Using and joining.

void BXUtils::VectorTransform(KernelTag transf, Vec& position) {
  const BX_VECTOR_s from = FromVec(position);
  BX_VECTOR_s to;
  // On failure the position keeps its old value and the caller is not told.
  if (BX_VECTOR_transform(&from, transf, &to) == BX::Error::Ok) position = ToVec(to);
}

KernelTag BXUtils::TransfCompose(KernelTag first, KernelTag second) {
  KernelTag transf = 0;
  BX_TRANSF_transform(first, second, &transf);
  return transf;
}

void BXUtils::TransfMirrorInPlane(KernelTag transf, const Vec& planePoint, const Dir& planeNormal,
                                  KernelTag& mirrored) {
  // Into the mirror, moved there, and out again: a reflection is its own inverse.
  ScratchTransforms scratch(*this);
  const KernelTag reflection = scratch.Keep(TransfCreateReflection(planePoint, planeNormal));
  if (reflection == 0) return;
  // Take a move by 3 along z and the mirror plane z = 0: a point at z = 1 goes to -1, then to 2,
  // then to -2, so the mirrored move is -3. The inner product is scratch, while the outer one
  // belongs to the caller.
  mirrored = TransfCompose(scratch.Keep(TransfCompose(reflection, transf)), reflection);
}

bool BXUtils::MatrixMirrorInPlane(const KernelMatrix& matrix, const Vec& planePoint, const Dir& planeNormal,
                                  KernelMatrix& mirrored) {
  ScratchTransforms scratch(*this);
  const KernelTag transf = scratch.Keep(TransfCreateFromMatrix(matrix));
  if (transf == 0) return false;
  KernelTag inMirror = 0;
  TransfMirrorInPlane(transf, planePoint, planeNormal, inMirror);
  // Only the matrix leaves this method, so the mirrored transform is kept for deletion too. It is
  // deleted after the matrix has been read, when scratch goes out of scope.
  return scratch.Keep(inMirror) && TransfGetMatrix(inMirror, mirrored);
}

bool BXUtils::TransfScaleToTranslationForEntity(KernelTag transf, KernelTag entity, KernelTag& translation) {
  double scale = 0;
  KernelMatrix m;
  if (!TransfClassify(transf, scale) || !TransfGetMatrix(transf, m)) return false;
  Vec shift;
  if (!IsEqualAngular(scale, 1)) {
    // The plane or line stays parallel to itself: it moves as the foot of the scaling's centre does.
    const Vec centre = Vec{m[3], m[7], m[11]} / (1 / scale - 1);
    GeometryDefinition flat;
    // Whatever is not a line is treated as a plane, with its axis as the normal.
    const bool isLine = EntityGetGeometryDefinition(entity, flat) == EntityClass::Line;
    const Vec foot = isLine ? ProjectPointOnLine(centre, flat.position, flat.axis)
                            : ProjectPointOnPlane(centre, flat.position, flat.axis);
    // The foot's offset from the centre grows by the scale, and the shift is the growth. With the
    // centre at z = 1, the plane z = 4 and scale 2, it is 3 * 2 - 3 = 3, and the plane lands at z
    // = 7.
    shift = (foot - centre) * scale - (foot - centre);
  }
  const KernelTag made = TransfCreateTranslation(shift);
  if (made) translation = made;
  return made != 0;
}

// Invariance.

bool BXUtils::GeometryIsInvariantUnderTransf(KernelTag transf, KernelTag geometry) {
  BX_GEOM_transform_o_s options;
  // The test needs the original unmoved, so the kernel transforms a copy, which is compared with
  // the original and then deleted whatever the outcome.
  options.result = BX::TransformResult::Copies;
  KernelTag copy = 0;
  int kind = 0;
  BX_GEOM_transform_2(1, &geometry, transf, &options, &copy, &kind);
  if (copy == 0) return false;
  const bool isInvariant = GeometryIsCoincident(copy, geometry);
  EntitiesDelete({copy});
  return isInvariant;
}

bool BXUtils::EntityIsInvariantUnderTransf(KernelTag transf, KernelTag entity) {
  double scale = 0;
  TransfClassify(transf, scale);
  KernelMatrix matrix;
  // Scaling transforms, and those that could not be classified and so have scale 0, are tested by
  // transforming a copy. Rigid ones are matched through their matrix, which makes no new geometry.
  if (!IsEqualAngular(scale, 1) || !TransfGetMatrix(transf, matrix)) {
    return GeometryIsInvariantUnderTransf(transf, EntityGetGeometry(entity));
  }
  bool match = false;
  // The return value says whether the comparison worked and match says what it found; both must be
  // true.
  return GeometriesMatch(entity, entity, Xform(matrix), match) && match;
}

bool BXUtils::EntityIsInvariantUnderXform(const KernelMatrix& matrix, KernelTag entity) {
  ScratchTransforms scratch(*this);
  // Only a scaling matrix needs a kernel transform; for the rest the matrix is enough.
  if (MatrixHasScale(matrix)) {
    const KernelTag transf = scratch.Keep(TransfCreateFromMatrix(matrix));
    return transf && GeometryIsInvariantUnderTransf(transf, EntityGetGeometry(entity));
  }
  bool match = false;
  return GeometriesMatch(entity, entity, Xform(matrix), match) && match;
}

bool BXUtils::MatrixIsIdentity(const KernelMatrix& matrix) {
  const KernelMatrix identity = Xform::Identity().ToKernelTransform();
  for (size_t i = 0; i < matrix.size(); ++i) {
    // The same linear tolerance serves for each element, the rotation part and the weight
    // included.
    if (!IsEqualLinear(matrix[i], identity[i])) return false;
  }
  return true;
}

void BXUtils::MatrixSetIdentity(KernelMatrix& matrix) { matrix = Xform::Identity().ToKernelTransform(); }

}  // namespace VOVERAD019

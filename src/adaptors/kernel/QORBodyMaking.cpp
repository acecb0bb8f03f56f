/*
 * Makes bodies from points, geometry, faces or other bodies, and changes existing ones, mostly by
 * a single kernel call. Failure shows as an empty body or as false. Minimum bodies are made while
 * the partition of their geometry is the current one. Copying and changing the partition are
 * refused for bodies tied to others by a construction relation, and deletion goes through the
 * toolkit.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "host/Result.h"

namespace VOVERAD019 {

// New bodies.

QORBody QORBody::CreateMinimumBodyFromPoint(KernelTag point) {
  // The switch holds until the end of the method, so it covers the making of the body in the next
  // line.
  const CurrentPartitionSwitch partition(BXUtils().EntityGetPartition(point));
  return QORBody(AskInt(BX_POINT_make_minimum_body, point));
}

QORBody QORBody::CreateMinimumBodyHolding(const KernelTags& geometries) {
  if (geometries.empty()) return {};
  BXUtils bx;
  // The first geometry stands for all of them, so the caller has to pass geometries of one
  // partition.
  const CurrentPartitionSwitch partition(bx.EntityGetPartition(geometries.front()));
  const KernelTag point = bx.PointCreate(Vec::Origin());
  const QORBody body = CreateMinimumBodyFromPoint(point);
  if (!body.IsNotNull()) {
    // Without a body the helper point belongs to nothing and would be left behind in the
    // partition.
    bx.EntityDelete(point);
    return {};
  }
  if (BX_PART_add_geoms(body.tag_, Count(geometries), geometries.data()) != BX::Error::Ok) {
    bx.EntityDelete(body.tag_);  // the point goes with it
    return {};
  }
  return body;
}

QORBody QORBody::CreateMinimumBodyForGeometry(KernelTag geometry) { return CreateMinimumBodyHolding({geometry}); }

QORBody QORBody::CreateSolidCylinder(const Vec& location, const Dir& axis, const Dir& refDirection, double radius,
                                     double height) {
  const BX_BASIS_s basis = ToBasis(location, axis, refDirection);
  QORBody body;
  BX_BODY_create_solid_cyl(radius, height, &basis, &body.tag_);
  return body;
}

bool QORBody::MakeSheetBodiesFromFaces(const KernelTags& faces, std::vector<QORBody>& bodies,
                                       std::vector<TrackRecord>* track) {
  if (faces.empty()) return false;
  BX_FACE_make_sheet_bodies_o_s options;
  // Tracking is requested only if the caller passed somewhere to put it.
  options.wantTracking = BXUtils::ToKernelLogical(track);
  KernelArray<int> sheets;
  BXTopolTrackResults changes;
  if (BX_FACE_make_sheet_bodies(Count(faces), faces.data(), &options, &sheets.count, &sheets.array, &changes.held) !=
      BX::Error::Ok) {
    return false;
  }
  if (track) *track = changes.GetRecords();
  // The caller's list is replaced only after success; on failure both bodies and track keep what
  // they held.
  bodies.clear();
  for (const KernelTag sheet : sheets) bodies.push_back(QORBody(sheet));
  return true;
}

QORBody QORBody::MakeSheetBodyFromFaces(KernelTag face) {
  QORBody body;
  BX_FACE_make_sheet_body(1, &face, &body.tag_);
  return body;
}

QORBody QORBody::Copy(QOR::Version version) const {
  QORBody copy;
  // Neither a construction body nor a main body that has some is copied; the caller then gets an
  // empty body and has to check for it.
  if (IsBody() && !IsConstructionBody(version) && GetConstructionBodies(version).empty()) {
    BX_ENTITY_copy(tag_, &copy.tag_);
  }
  return copy;
}

// Changing them.

void QORBody::Delete(QOR::Version version, QOR::ResultType* result) {
  // The tag is cleared only once the deletion succeeded, so after a failure this object still
  // refers to the body. Other objects with the same tag are not cleared.
  if (IsNotNull() && KYMUtils::DeleteEntity(version, tag_, result)) Clear();
}

bool QORBody::ChangePartition(QOR::Version version, KernelTag partition) const {
  // A tag that is not a body has nothing to move, and that counts as success.
  if (!IsBody()) return true;
  if (IsConstructionBody(version) || !GetConstructionBodies(version).empty()) return false;
  return BX_BODY_change_partition(tag_, partition) == BX::Error::Ok;
}

bool QORBody::CombineBodiesIntoFirstRegion(const QORBody& body, const QORBody& other) {
  const KernelTag region = body.GetFirstRegion();
  // A region of zero means that the body has none, and the kernel is then not asked.
  return region && BX_REGION_combine_bodies(region, other.tag_) == BX::Error::Ok;
}

bool QORBody::ImprintPlane(KernelTag plane) const {
  // The kernel needs a place for its tracking records; they are dropped at the end of the method.
  BXTopolTrackResults changes;
  return BX_BODY_imprint_plane_2(tag_, plane, nullptr, &changes.held) == BX::Error::Ok;
}

bool QORBody::Sweep(const Vec& direction, double distance,
                    std::vector<std::pair<KernelTag, KernelTag>>& lateralFaces) const {
  // The length of direction counts as well: a unit vector with distance 5 sweeps by 5, a vector of
  // length 2 by 10. Callers who mean distance literally must pass a unit vector.
  const BX_VECTOR_s path = FromVec(direction * distance);
  KernelArray<int> laterals;
  KernelArray<int> bases;
  if (BX_BODY_sweep(tag_, &path, 0, &laterals.count, &laterals.array, &bases.array) != BX::Error::Ok) return false;
  lateralFaces.clear();
  // Both arrays run in step and share the one count that the call fills in. The base comes first
  // in the pair, the lateral face second.
  for (int i = 0; i < laterals.count; ++i) lateralFaces.emplace_back(bases[i], laterals[i]);
  return true;
}

bool QORBody::Thicken(double front, double back, double tolerance, std::vector<TrackRecord>* track,
                      TopolLocalResult* local) const {
  BXTopolTrackResults changes;
  BXTopolLocalResults result;
  const int error = BX_BODY_thicken_3(tag_, front, back, tolerance, nullptr, &changes.held, &result.held);
  // The records and the local result are handed over before the error is looked at, so the caller
  // receives them for a failed attempt too.
  if (track) *track = changes.GetRecords();
  result.CopyTo(local);
  return error == BX::Error::Ok;
}

bool QORBody::Transform(KernelTag transf, double tolerance, std::vector<TrackRecord>* track,
                        TopolLocalResult* local) const {
  return BXUtils().BodyTransform(tag_, transf, tolerance, track, local);
}

}  // namespace VOVERAD019

/*
 * Translates holes between the program's KYMHoleRecord and the toolkit's own record, in both
 * directions. HoleToMake builds the toolkit's form for the two methods that make holes; AskHole
 * goes the other way and takes over the segment array that the toolkit allocated. Errors are
 * reported differently: as a code, as a tag of 0, or as a record left at its defaults.
 */
#include <cstdlib>
#include <memory>

#include "adaptors/toolkit/ToolkitCall.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "adaptors/toolkit/ToolkitResults.h"

// Holes: features that know their shape.
namespace VOVERAD019 {

namespace {

// The toolkit's record, which names the segments.
struct HoleToMake {
  explicit HoleToMake(const KYMHoleRecord& hole) {
    // The vector must be full before the record takes its address and count, as further growth
    // could move the elements.
    for (const KYMHoleRecord::Segment& s : hole.segments) segments.push_back({s.kind, s.depth, s.value});
    record = {.origin = FromVec(hole.origin),
              .axis = FromVec(hole.axis),
              .refDirection = FromVec(hole.refDirection),
              .under = hole.under,
              .segmentCount = Count(segments),
              .segments = segments.data(),
              .type = hole.type,
              .update = hole.update};
  }
  // The record points into this object's own vector, so a copied record would still point into the
  // original's.
  HoleToMake(const HoleToMake&) = delete;
  HoleToMake& operator=(const HoleToMake&) = delete;

  // Owns the memory that record.segments refers to and must live as long as the record is used.
  std::vector<KYM_hole_segment_s> segments;
  KYM_hole_s record;
};

}  // namespace

int KYMUtils::AskHoles(QOR::Version version, const KernelTags& features, KernelTags& holes) {
  constexpr int kFirstThatKeepsTheList = 1901;
  // Sized beforehand, because the toolkit writes one entry per feature into it.
  KernelTags found(features.size());
  const int error = KYM_FEAT_ask_holes(Count(features), features.data(), nullptr, found.data());
  // On an error, version 1900 still replaces the caller's list, while 1901 leaves it alone.
  if (error == 0 || version < kFirstThatKeepsTheList) holes = std::move(found);
  return error;
}

void KYMUtils::AskHole(KernelTag hole, KYMHoleRecord& record) {
  KYM_hole_s answer;
  BX_LOGICAL_t isOnSeveralBodies = 0;
  // Reset first, so no segments of an earlier hole remain when the call fails.
  record = {};
  if (KYM_HOLE_ask(hole, nullptr, &answer, &record.identifier, &isOnSeveralBodies)) return;
  // Taken over only after success, when the answer has been filled in. The array is freed on each
  // way out, also if push_back throws.
  const std::unique_ptr<KYM_hole_segment_s, decltype(&std::free)> owner(answer.segments, std::free);
  record.origin = ToVec(answer.origin);
  record.axis = ToDir(answer.axis);
  record.refDirection = ToDir(answer.refDirection);
  record.under = answer.under;
  for (int i = 0; i < answer.segmentCount; ++i) {
    const KYM_hole_segment_s& s = answer.segments[i];
    record.segments.push_back({s.kind, s.depth, s.value});
  }
  record.type = answer.type;
  record.update = answer.update;
  record.isOnSeveralBodies = isOnSeveralBodies == 1;
}

int KYMUtils::BodyMakeHole(QOR::Version version, const KernelTags& bodies, const KYMHoleRecord& record, KernelTag& hole,
                           KernelTags& created) {
  hole = 0;
  // Must stay alive during the call, which gets a pointer to its record.
  const HoleToMake made(record);
  KernelArray<int> found;
  KYMEntityTrackInfo tracking;
  const int error = Journalled(KYM_NAMED(KYM_BODY_make_hole), Count(bodies), bodies.data(), record.identifier,
                               &made.record, OptionsFor(version), &hole, &found.count, &found.array, &tracking.held);
  // Replaced even when the call fails, so a caller must not expect its old contents.
  created = found.ToVector();
  return error;
}

KernelTag KYMUtils::FaceMakeHole(const KernelTags& faces, const std::vector<int>& segments, const KYMHoleRecord& record,
                                 KernelTags& created) {
  // The toolkit's error is not passed on; a returned 0 is the sign that no hole was made.
  KernelTag hole = 0;
  const HoleToMake made(record);
  KernelArray<int> found;
  // Only the number of faces is passed, so segments needs an entry for each face.
  KYM_FACE_make_hole(Count(faces), faces.data(), segments.data(), record.identifier, &made.record, nullptr, &hole,
                     &found.count, &found.array);
  created = found.ToVector();
  return hole;
}

}  // namespace VOVERAD019

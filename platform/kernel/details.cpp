/*
 * Finds the holes of a body and describes given sets of hole faces in the structures of the
 * interface. Identification runs under Ask, while classification runs under Change, because it
 * creates groups and, on request, profile wires in the model. Both build their nested output in a
 * local Arrays and call Keep only after the result has been filled. The matching release functions
 * take that output apart again, inner arrays before outer ones.
 */
#include <map>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Labels.h"
#include "kernel/operations/Holes.h"
#include "kernel/operations/Wire.h"

using namespace kernel;

namespace {

// The groups of the segments of some holes: their faces, then their surface. Thousands of holes may open in one face;
// they share its group.
class SegmentGroups {
 public:
  // The key keeps the order of the faces, so the same faces in another order get another group.
  // Faces 12 and 15 on surface 40 give the key {12, 15, 40}. A segment without faces gets 0, even
  // if it has a surface.
  int Of(const Hole::Segment& segment) {
    if (segment.faces.empty()) return 0;
    std::vector<int> members = segment.faces;
    if (segment.surface) members.push_back(segment.surface);
    // A new key starts at 0, which means not created yet; the reference lets the next line store
    // the new tag in the map.
    int& group = groups_[members];
    if (group == 0) group = CreateGroup(TheModel().Get<Face>(members[0]).body, BX::GroupType::Standard, members);
    return group;
  }

 private:
  std::map<std::vector<int>, int> groups_;
};

}  // namespace

int BX_BODY_identify_details(int body, int typeCount, const int* detailTypes,
                             const BX_BODY_identify_details_o_s* options, BX_BODY_identify_details_r_s* result) {
  return Ask(__func__, [&] {
    // The record is not used; the lookup checks the tag even when no hole type is asked for.
    TheModel().Get<Body>(body);
    const BX_BODY_identify_details_o_s o = Chosen(options);
    bool wantsHoles = false;
    // This relies on the hole types being consecutive. One of them is enough to start the search.
    for (const int type : Given(typeCount, detailTypes))
      wantsHoles = wantsHoles || (type >= BX::DetailType::BlindHole && type <= BX::DetailType::OtherHole);
    if (!result) return;
    Arrays arrays;
    std::vector<BX_DETAIL_s> details;
    if (wantsHoles)
      for (const HoleDetail& hole : FindHoles(body, o.linearTolerance, o.angularTolerance))
        details.push_back({static_cast<int>(hole.faces.size()), arrays.Copy(hole.faces), hole.type});
    *result = {static_cast<int>(details.size()), arrays.Copy(details)};
    arrays.Keep();
  });
}

int BX_identify_details_r_f(BX_BODY_identify_details_r_s* result) {
  if (!result) return BX::Error::Ok;
  for (int i = 0; i < result->count; ++i) Free(result->details[i].topols);
  Free(result->details);
  *result = {};
  return BX::Error::Ok;
}

// Each given set has its entry at the same index. If the second of three sets is no hole, the
// result is {hole, null, hole} with count 3.
int BX_FACE_classify_details(int count, const BX_FACE_array_s* details, const int*,
                             const BX_FACE_classify_details_o_s* options, BX_FACE_classify_details_r_s* result) {
  return Change(__func__, [&] {
    const auto given = Given(count, details);
    const bool makesProfile = options && options->hole && options->hole->makeProfile;
    if (!result) return;
    Arrays arrays;
    std::vector<BX_HOLE_s*> holes;
    SegmentGroups groups;
    for (const BX_FACE_array_s& faces : given) {
      holes.push_back(nullptr);
      const std::optional<Hole> hole = ReadHole(Given(faces.count, faces.array));
      if (!hole) continue;
      std::vector<BX_HOLE_segment_s> segments;
      for (const Hole::Segment& segment : hole->segments)
        segments.push_back({segment.type, segment.depth, segment.value, groups.Of(segment)});
      BX_HOLE_s record;
      record.origin = ToBX(hole->frame.origin);
      record.axis = ToBX(hole->frame.z);
      record.refDirection = ToBX(hole->frame.x);
      record.depth = hole->depth;
      if (makesProfile)
        record.profile = MakeWire(hole->outline, kLinear, TheModel().Head(faces.array[0])->partition).body;
      record.segmentCount = static_cast<int>(segments.size());
      record.segments = arrays.Copy(segments);
      // Each record is an allocation of its own, since the release function frees them one by one.
      holes.back() = arrays.Copy(std::vector<BX_HOLE_s>{record});
    }
    *result = {count, arrays.Copy(holes)};
    arrays.Keep();
  });
}

// Only memory is freed here; the groups and profile bodies stay in the model.
int BX_FACE_classify_details_r_f(BX_FACE_classify_details_r_s* result) {
  if (!result) return BX::Error::Ok;
  for (int i = 0; i < result->count; ++i) {
    if (BX_HOLE_s* const hole = result->holes[i]) Free(hole->segments), Free(hole);
  }
  Free(result->holes);
  *result = {};
  return BX::Error::Ok;
}

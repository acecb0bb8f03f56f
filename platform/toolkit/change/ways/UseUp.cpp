// What a plane has gone through from end to end goes, with its bevels and fillets.
#include <algorithm>
#include <array>
#include <set>
#include <vector>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// From where a plane was to where it is. What stands there with all that hangs together, broken edges and fillets too,
// is used up: where it stood in the plane, or where that has come level with the face beyond.
class WayOfPlane {
 public:
  WayOfPlane(Shape& shape, const Task& task, int base)
      : shape_(shape),
        task_(task),
        base_(base),
        was_{.surface = shape.before.faces[base].surface, .forward = shape.before.faces[base].forward},
        is_{.surface = shape.wished.faces[base].surface, .forward = shape.wished.faces[base].forward} {
    const std::vector<int> beside = shape.FacesBeside(base, nullptr);
    bounds_.insert(beside.begin(), beside.end());
  }

  std::set<int> FindUsedUp() {
    std::set<int> usedUp;
    for (const int face : bounds_)
      if (!seen_.contains(face)) usedUp.merge(FindUsedUpFrom(face));
    return endsApart_ ? std::set<int>() : usedUp;
  }

 private:
  bool Holds(const Vec3& p) const {
    const double before = HeightOver(was_, p), after = HeightOver(is_, p);
    return std::min(std::abs(before), std::abs(after)) < kLinear || (before > 0) != (after > 0);
  }
  bool HoldsEdgesOf(int face) const {
    return std::ranges::all_of(FinsRound(shape_.before.faces[face]), [&](const Net::Fin& fin) {
      const Arc arc = ArcOf(shape_.before, fin);
      return Holds(arc.Start()) && Holds(arc.curve->Point(arc.within.Middle()));
    });
  }
  bool Bulges(int face) const {  // out of the way between its edges, as a dome or the tip of a drilled hole
    const Vec3 up = As<Plane>(was_.surface)->frame.z;
    return std::ranges::any_of(std::array{up, -up}, [&](const Vec3& way) {
      return !Holds(PeakOf(PatchOf(shape_.before, face), {way, way, way}).point);
    });
  }
  bool Holds(int face) {  // what was read first may not tell all
    return HoldsEdgesOf(face) && shape_.Read(shape_.before.faces[face].tag) >= 0 && HoldsEdgesOf(face) && !Bulges(face);
  }
  // None where that leads on to what does not bound the plane, or has gone along with it, as the end of a boss on it.
  // Nor where another ground lies beside the plane, or as high as that was: that has a room of its own.
  std::set<int> FindUsedUpFrom(int first) {
    std::set<int> part;
    bool endsLevel = false, hasGround = false, hasStayed = false;
    for (std::vector<int> next{first}; !next.empty();) {
      const int face = next.back();
      next.pop_back();
      if (face == base_ || part.contains(face)) continue;
      if (shape_.IsOneSurface(base_, face)) {
        endsLevel = true;
        endsApart_ = endsApart_ || !task_.MayBeOne(shape_.before.faces[base_].tag, shape_.before.faces[face].tag);
        continue;
      }
      if (seen_.contains(face)) return {};  // it leads on, as was seen from elsewhere
      const auto* plane = As<Plane>(shape_.before.faces[face].surface);
      const bool isGround = plane && Parallel(plane->frame.z, As<Plane>(was_.surface)->frame.z);
      if (isGround && std::abs(HeightOver(was_, plane->frame.origin)) < kLinear) return {};
      const bool isBound = bounds_.contains(face);
      if (isGround && !isBound && !shape_.FillHole(part, base_)) return {};  // thousands of things may stand on it
      const bool isOnWay = Holds(face);
      if (isBound && !isOnWay) continue;
      if (!isOnWay || (shape_.motions[face] && !isBound)) return {};
      part.insert(face), seen_.insert(face);
      hasStayed = hasStayed || !shape_.motions[face];
      hasGround = hasGround || isGround;
      std::ranges::copy(shape_.FacesBeside(face, nullptr), std::back_inserter(next));
    }
    const bool isUsedUp = hasStayed && (shape_.FillHole(part, base_) || (endsLevel && !hasGround));
    return isUsedUp ? part : std::set<int>();
  }

  Shape& shape_;
  const Task& task_;
  const int base_;
  const Net::Face was_, is_;
  std::set<int> bounds_;
  std::set<int> seen_;      // on the way
  bool endsApart_ = false;  // level with a face that is to stay one: this way would join the two
};

std::set<int> FindUsedUp(Shape& shape, const Task& task) {
  std::set<int> usedUp;
  for (int face = 0, count = static_cast<int>(shape.before.faces.size()); face < count; ++face)
    if (shape.IsChanged(face) && As<Plane>(shape.before.faces[face].surface))
      usedUp.merge(WayOfPlane(shape, task, face).FindUsedUp());
  return usedUp;
}

}  // namespace

bool UseUp(Case& change) {
  const int growing = change.task.options.growingFaces;  // else what was gone through may have to grow over the plane
  if (growing != KYM::GrowingFaces::Automatic && growing != KYM::GrowingFaces::Moving) return false;
  Proposal proposal;
  proposal.taken.faces = FindUsedUp(change.shape, change.task);
  if (proposal.taken.faces.empty() || !change.clashes.MayTakeOut(change.shape.Tags(proposal.taken.faces))) return false;
  change.shape.ReadAround(change.faults.EdgesAmiss());
  return change.builder.Close(proposal);
}

}  // namespace toolkit

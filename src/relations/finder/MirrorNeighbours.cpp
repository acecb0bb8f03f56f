/*
 * Turns each face into a number, its place along a line, and keeps these sorted so that candidates
 * for an image are found by binary search. The constructor places faces as they are and Find
 * places its entity mirrored, both through GetPlace, so that a face and its image get nearly the
 * same number.
 */
#include "relations/finder/MirrorNeighbours.h"

#include <algorithm>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/ObliquePlace.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

MirrorNeighbours::MirrorNeighbours(const GeometryData& plane, const std::vector<RefDefPair>& pairs) : images_(plane) {
  for (int i = 0; i < static_cast<int>(pairs.size()); ++i) {
    if (const std::optional<Place> place = GetPlace(pairs[i], false)) {
      faces_.emplace_back(place->position, i);
    } else {
      others_.push_back(i);
    }
  }
  std::ranges::sort(faces_);
}

std::vector<int> MirrorNeighbours::Find(const RefDefPair& pair) const {
  std::vector<int> near = others_;
  const std::optional<Place> place = GetPlace(pair, true);
  // Without a place the reach is infinite and takes in every face, so Find returns the whole list.
  const double reach = place ? place->tolerance : std::numeric_limits<double>::infinity();
  const double position = place ? place->position : 0;
  const auto first = std::ranges::lower_bound(faces_, position - reach, {}, &std::pair<double, int>::first);
  const auto last = std::ranges::upper_bound(faces_, position + reach, {}, &std::pair<double, int>::first);
  for (auto face = first; face != last; ++face) near.push_back(face->second);
  std::ranges::sort(near);
  return near;
}

// Corners of the boxes of images differ by a tenth of the diagonal along each axis.
std::optional<MirrorNeighbours::Place> MirrorNeighbours::GetPlace(const RefDefPair& pair, bool isMirrored) const {
  if (!BXUtils().EntityIsFace(pair.entity)) return std::nullopt;
  const std::optional<AlignedBox> box = images_.GetBoxAlongPlane(pair);
  if (!box) return std::nullopt;
  Vec centre = GetBoxCentre(*box);
  if (isMirrored) centre.z = -centre.z;
  // A box with a diagonal of 10 gets 2 plus twice LinearTolerance.
  return Place{GetObliquePlace(centre), 0.2 * (box->high - box->low).Length() + 2 * LinearTolerance};
}

}  // namespace VOVERAD019

/*
 * Fills the feature data and the normalisation data of a sample from its frame and the symmetries
 * handed in, writing through references that the caller owns. PopulateFeatureData copies the frame
 * into both frame_ and data_, then describes either a single face or a set of faces. From there
 * data_ changes step by step: the z axis is chosen first, the origin moves onto the axis of
 * symmetry or to a centre, and the x axis follows from that move. frame_ keeps the starting
 * position, against which the move is measured.
 */
#include "features/clones/CloneInternalSymmetryManager.h"

#include <algorithm>
#include <numbers>
#include <numeric>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneSampleFeature.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

bool CloneInternalSymmetryManager::PopulateFeatureData(const Symmetries& symmetries) {
  const std::optional<CloneCoordinateSystem> frame = sample_.GetCsysManager().GetSampleCoordinateSystem();
  // Without a frame nothing is written, so data_ and the normalisation keep what the caller put
  // there.
  if (!frame) return false;
  frame_ = *frame;
  // The first direction of the frame serves as z and the second as x; the four lists start empty.
  data_ = {frame_.origin, frame_.first, frame_.second, {}, {}, {}, {}};
  if (sample_.GetProperties().isSingleEntity) {
    DescribeSingleFace();
  } else {
    DescribeFaces(symmetries);
  }
  // Done last, since both ways of description fill zAxes. The transforms and permutations remain.
  if (sample_.GetSymmetryType() == CloneInternalSymmetryType::AboutAxis) data_.zAxes.clear();
  return true;
}

// Turned over, it may be described from its middle.
void CloneInternalSymmetryManager::DescribeSingleFace() {
  data_.zAxes = {data_.zAxis};
  data_.transforms = {Xform()};
  data_.permutations = {{0}};
  // A cone narrows towards one end, so a half turn across its axis does not lay it on itself.
  if (BXUtils().EntityGetGeometryClass(sample_.GetFaces()[0].first) == EntityClass::Cone) return;
  const Rot halfTurn(data_.xAxis, std::numbers::pi);
  normalisation_.isReversible = true;
  // Rotating about a line through the origin needs the shift origin - R * origin. For x as the
  // axis and the origin (1, 2, 0) it is (0, 4, 0), which brings the turned point (1, -2, 0) back.
  normalisation_.reversal = Xform(halfTurn, data_.origin - halfTurn * data_.origin);
  normalisation_.reversalPermutation = {0};
  if (sample_.GetSymmetryType() == CloneInternalSymmetryType::AboutAxis) return;
  normalisation_.originCouldBeNormalised = false;
  data_.zAxes.push_back(-data_.zAxis);
  // The lists are kept in step: the second z axis, transform and permutation together describe the
  // reversed face.
  data_.transforms.push_back(normalisation_.reversal);
  data_.permutations.push_back({0});
}

void CloneInternalSymmetryManager::DescribeFaces(const Symmetries& symmetries) {
  const CloneSampleProperties& properties = sample_.GetProperties();
  const Axes axes = GetRotationAxes(symmetries);
  std::vector<std::size_t> used;
  if (properties.isAxial || properties.isSwept) {
    // An axial sample keeps the z axis of its frame even when it is swept as well.
    if (!properties.isAxial) data_.zAxis = properties.sweepDirection;
    FindReversal(axes, symmetries);
    used = FindFrameSymmetries(axes, symmetries);
  } else if (!axes.empty()) {
    const auto count = [](const RotationAxis& each) { return each.symmetries.size(); };
    const RotationAxis& main = *std::ranges::max_element(axes, {}, count);
    // With more than one symmetry the sense found first is kept; a lone one needs a rule of its
    // own, as the direction of a half turn has no preferred sense.
    data_.zAxis = main.symmetries.size() == 1 ? OrientHalfTurn(main.direction) : main.direction;
    used = FindFrameSymmetries(axes, symmetries);
  }
  // The result of the fallback is not needed: it changes data_ only on success, so otherwise the
  // axes of the frame stay in use.
  if (used.empty() && !properties.isAxial && !properties.isSwept) {
    CalculateAndSetCoordSystemForNonRotationalSample();
  } else if (!properties.isAxial) {
    ChooseXAxis();
  }

  // Entry 0 is the sample as it stands, with the identity. The entries after it follow the order
  // of used, so one index reads all the lists.
  data_.xAxes = {data_.xAxis};
  data_.zAxes = {data_.zAxis};
  data_.transforms = {Xform()};
  data_.permutations = {std::vector<int>(sample_.GetFaces().size())};
  std::iota(data_.permutations[0].begin(), data_.permutations[0].end(), 0);
  for (const std::size_t i : used) {
    const Rot back = symmetries[i].transform.rotation.GetInverse();
    data_.xAxes.push_back(back * data_.xAxis);
    data_.zAxes.push_back(back * data_.zAxis);
    data_.transforms.push_back(symmetries[i].transform);
    data_.permutations.push_back(GetPermutation(symmetries[i]));
  }
  // An axial sample looks the same from every side, so no x axis is singled out.
  if (properties.isAxial) data_.xAxes.clear();
}

CloneInternalSymmetryManager::Axes CloneInternalSymmetryManager::GetRotationAxes(const Symmetries& symmetries) {
  Axes axes;
  for (std::size_t i = 0; i < symmetries.size(); ++i) {
    Vec point, along;
    Dir direction;
    double angle = 0;
    if (!symmetries[i].transform.GetScrewParameters(point, direction, angle, along)) continue;
    // Two matches share an axis when the directions are parallel in either sense and the point of
    // one lies on the line of the other.
    const auto known = std::ranges::find_if(axes, [&](const RotationAxis& axis) {
      return AreDirsParallel(axis.direction, direction) && IsPointOnLine(point, axis.point, axis.direction);
    });
    if (known != axes.end()) {
      known->symmetries.push_back(i);
    } else {
      axes.push_back({direction, point, {i}});
    }
  }
  return axes;
}

// Its axis points either way. It is taken out of the first flat face, or else with the frame, so that it turns with the
// sample.
Dir CloneInternalSymmetryManager::OrientHalfTurn(const Dir& axis) const {
  BXUtils kernel;
  std::vector<Dir> senses;
  for (const PlacedEntity& face : sample_.GetFaces()) {
    if (!kernel.FaceIsPlanar(face.first)) continue;
    senses.push_back(sample_.GetBodies().GetInstanceTransform(face) * kernel.FaceGetPlaneNormal(face.first));
  }
  // If the first two directions of the frame are perpendicular, no axis is perpendicular to all
  // three, so the search below finds one even when no flat face helps.
  senses.insert(senses.end(), {frame_.first, frame_.second, Dir(CrossProduct(frame_.first, frame_.second))});
  const auto sense =
      std::ranges::find_if(senses, [&](const Dir& each) { return !IsZeroLinear(DotProduct(axis, each)); });
  // For the axis z and normals x and -z, the first is skipped because its product is zero and the
  // second gives -1, so the result is -z.
  return DotProduct(axis, *sense) > 0 ? axis : -axis;
}

// Reads data_.zAxis, which must already be final. Without a suitable half turn the normalisation
// is left as it was.
void CloneInternalSymmetryManager::FindReversal(const Axes& axes, const Symmetries& symmetries) {
  const auto turnsOver = std::ranges::find_if(axes, [&](const RotationAxis& each) {
    return AreDirsPerpendicular(each.direction, data_.zAxis) && each.symmetries.size() == 1;
  });
  if (turnsOver == axes.end()) return;
  const CloneMatch& match = symmetries[turnsOver->symmetries[0]];
  normalisation_.isReversible = true;
  normalisation_.reversal = match.transform.Inverse();
  normalisation_.reversalPermutation = GetPermutation(match);
}

// Those about the main axis, to which the origin moves, and when all others meet in one point those about them too.
std::vector<std::size_t> CloneInternalSymmetryManager::FindFrameSymmetries(const Axes& axes,
                                                                           const Symmetries& symmetries) {
  std::vector<std::size_t> used;
  const auto found =
      std::ranges::find_if(axes, [&](const auto& each) { return AreDirsParallel(each.direction, data_.zAxis); });
  const RotationAxis* const main = found == axes.end() ? nullptr : &*found;
  if (main) {
    used = main->symmetries;
    // Projecting moves the origin only across the axis; its height along the axis is kept.
    data_.origin = ProjectPointOnLine(data_.origin, main->point, main->direction);
  }
  if (sample_.GetSymmetryType() != CloneInternalSymmetryType::AboutCentre) return used;
  const std::optional<Vec> centre = FindCommonCentre(axes, main, symmetries);
  if (!centre) return used;
  for (const RotationAxis& each : axes) {
    // The symmetries of the main axis come first and the others are appended, none of them twice,
    // since each belongs to one axis.
    if (&each != main) used.insert(used.end(), each.symmetries.begin(), each.symmetries.end());
  }
  data_.origin = *centre;
  normalisation_.originCouldBeNormalised = false;
  return used;
}

// Where all of the axes but the main one meet.
std::optional<Vec> CloneInternalSymmetryManager::FindCommonCentre(const Axes& axes, const RotationAxis* main,
                                                                  const Symmetries& symmetries) const {
  if (!main && axes.size() == 1) {
    // This way is open only without a main axis. It uses the origin before any move and the first
    // match of the axis.
    return (data_.origin + symmetries[axes[0].symmetries[0]].transform * data_.origin) * 0.5;
  }
  const RotationAxis* first = nullptr;
  std::optional<Vec> centre;
  for (const RotationAxis& axis : axes) {
    if (&axis == main) continue;
    if (!first) {
      first = &axis;
      continue;
    }
    Vec a, b;
    if (!GetClosestPointsOfLines(first->point, first->direction, axis.point, axis.direction, &a, &b)) return {};
    // Lines that pass each other at a distance have no common point; a single such pair is enough
    // to give up the centre.
    if (!ArePositionsCoincident(a, b)) return {};
    centre = a;
  }
  return centre;
}

// From where the search stands towards the axis of symmetry.
void CloneInternalSymmetryManager::ChooseXAxis() {
  const Dir& axis = data_.zAxis;
  // FindFrameSymmetries must have moved the origin before. From (3, 0, 0) to an axis z through
  // zero this gives -x. A centre at (0, 0, 4) gives (-3, 0, 4), which is not across z, so the next
  // case decides.
  const Vec towards = data_.origin - frame_.origin;
  if (!towards.IsZero() && AreDirsPerpendicular(Dir(towards), axis)) {
    data_.xAxis = Dir(towards);
  } else if (!AreDirsParallel(axis, data_.xAxis)) {
    data_.xAxis = Dir(CrossProduct(CrossProduct(data_.xAxis, axis), axis));
  } else if (!AreDirsParallel(axis, frame_.first)) {
    // Reached when the old x axis is parallel to the new z axis and so has no part across it.
    data_.xAxis = Dir(CrossProduct(CrossProduct(frame_.first, axis), axis));
  }
}

// Along all of its inner planes or cylinders, out of the face on which it stands.
bool CloneInternalSymmetryManager::CalculateAndSetCoordSystemForNonRotationalSample() {
  BXUtils kernel;
  std::vector<int> tags;
  for (const auto& [face, placement] : sample_.GetFaces()) tags.push_back(face);
  const std::vector<int> outside = kernel.FacesGetOutsideNeighbours(tags);
  if (outside.empty()) return false;
  std::vector<Dir> normals, axes;
  for (const PlacedEntity& face : sample_.GetFaces()) {
    GeometryDefinition data;
    // Faces on the border are left out; only planes and cylinders within the sample vote on the
    // direction.
    if (sample_.IsBoundaryFace(face)) continue;
    const EntityClass entityClass = kernel.EntityGetGeometryDefinition(face.first, data);
    if (entityClass == EntityClass::Plane) normals.push_back(data.axis);
    if (entityClass == EntityClass::Cylinder) axes.push_back(data.axis);
  }
  const bool standsOnPlane = kernel.FaceIsPlanar(outside[0]);
  const auto orient = [&](const Dir& direction) {
    // A flat outside neighbour lends its normal as the outward sense. With any other surface the
    // direction stays as computed.
    const bool pointsOut =
        !standsOnPlane || IsPositiveLinear(DotProduct(kernel.FaceGetPlaneNormal(outside[0]), direction));
    return pointsOut ? direction : -direction;
  };
  const auto setFrame = [&](const Dir& z, const Dir& x) {
    const Xform& placement = sample_.GetBodies().GetInstanceTransform(sample_.GetFaces()[0]);
    data_.zAxis = placement * z;
    data_.xAxis = placement * x;
    return true;
  };
  const auto second =
      std::ranges::find_if(normals, [&](const Dir& each) { return !AreDirsParallel(each, normals[0]); });
  if (second != normals.end()) {
    const Dir along(CrossProduct(normals[0], *second));
    const auto isAcross = [&](const Dir& each) { return AreDirsPerpendicular(each, along); };
    if (std::all_of(second, normals.end(), isAcross)) return setFrame(orient(along), normals[0]);
  }
  const auto isParallel = [&](const Dir& each) { return AreDirsParallel(each, axes[0]); };
  // The test for empty must come first, because the predicate reads axes[0].
  if (axes.empty() || !std::ranges::all_of(axes, isParallel)) return false;
  const Dir along = orient(axes[0]);
  return setFrame(along,
                  Dir(CrossProduct(along, AreDirsParallel(along, GetXAxisDir()) ? GetYAxisDir() : GetXAxisDir())));
}

std::vector<int> CloneInternalSymmetryManager::GetPermutation(const CloneMatch& match) const {
  std::map<PlacedEntity, int> places;
  // The size is taken before the insertion, so the faces are numbered from 0 in their own order.
  for (const PlacedEntity& face : sample_.GetFaces()) places.emplace(face, int(places.size()));
  std::vector<int> permutation;
  for (const PlacedEntity& face : sample_.GetFaces()) permutation.push_back(places.at(match.faces.at(face)));
  return permutation;
}

}  // namespace VOVERAD019

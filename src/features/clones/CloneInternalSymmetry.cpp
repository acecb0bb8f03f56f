/*
 * Collects the matches that carry the sample's faces onto one another and derives from them a
 * frame, its equivalent descriptions and, where there is one, a reversal. FindInternalSymmetries
 * supplies the matches. DescribeFaces groups them by axis, looks for a main one, moves the origin
 * to it and records an entry for each symmetry that it uses. DescribeSingleFace needs no matches,
 * just the frame and the class of the face. Both read frame_ and write featureData_ and
 * normalisation_, so the frame must be set first.
 */
#include <algorithm>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneSampleFeature.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// How a sample lies on itself, and what follows for the description of its copies.
namespace VOVERAD019 {
namespace {

// A line about which the sample may be turned.
struct RotationAxis {
  Dir direction;
  Vec point;
  // Indices into the list of matches, which must stay unchanged while the axes are in use. Matches
  // that turn by 90, 180 and 270 degrees about one line give one axis with three indices.
  std::vector<std::size_t> symmetries;
};

std::vector<RotationAxis> GetRotationAxes(const std::vector<CloneMatch>& symmetries) {
  std::vector<RotationAxis> axes;
  for (std::size_t i = 0; i < symmetries.size(); ++i) {
    Vec point, along;
    Dir direction;
    double angle = 0;
    // A match without screw parameters belongs to no axis, so it can influence neither the main
    // axis nor the reversal.
    if (!symmetries[i].transform.GetScrewParameters(point, direction, angle, along)) continue;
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

// Where all of the axes but the main one meet.
std::optional<Vec> FindCommonCentre(const std::vector<RotationAxis>& axes, const RotationAxis* main, const Vec& point,
                                    const std::vector<CloneMatch>& symmetries) {
  // For a half turn the middle between a point and its image is the foot of the point on the axis:
  // about z, (2, 0, 5) goes to (-2, 0, 5), which gives (0, 0, 5).
  if (!main && axes.size() == 1) return (point + symmetries[axes[0].symmetries[0]].transform * point) * 0.5;
  const RotationAxis* first = nullptr;
  std::optional<Vec> centre;
  for (const RotationAxis& axis : axes) {
    if (&axis == main) continue;
    if (!first) {
      first = &axis;
      continue;
    }
    Vec a, b;
    // Each further axis is compared with the first one alone. One that misses it rules out a
    // centre, and a single axis beside the main one leaves the result empty.
    if (!GetClosestPointsOfLines(first->point, first->direction, axis.point, axis.direction, &a, &b)) return {};
    if (!ArePositionsCoincident(a, b)) return {};
    centre = a;
  }
  return centre;
}

}  // namespace

std::vector<CloneMatch> CloneSampleFeature::FindInternalSymmetries() const {
  BXUtils kernel;
  std::vector<CloneMatch> symmetries;
  for (const PlacedEntity& face : faces_) {
    if (!MayStartAt(face)) continue;
    for (const int edge : kernel.FaceGetEdges(face.first)) {
      for (CloneMatch& match : TestCandidate(face, {edge, face.second})) {
        const auto staysInside = [&](const auto& pair) { return IsSampleFace(pair.second); };
        const auto stays = [](const auto& pair) { return pair.first == pair.second; };
        if (!std::ranges::all_of(match.faces, staysInside)) continue;
        // An identity transform still counts as a symmetry when it exchanges faces; only the match
        // that leaves everything in place is dropped.
        if (match.transform.IsIdentity() && std::ranges::all_of(match.faces, stays)) continue;
        symmetries.push_back(std::move(match));
      }
    }
  }
  return symmetries;
}

// The images must all be faces of the sample, or at() throws; FindInternalSymmetries keeps only
// such matches. With faces A, B, C and a match A to B, B to C, C to A the result is {1, 2, 0}.
std::vector<int> CloneSampleFeature::GetPermutation(const CloneMatch& match) const {
  std::map<PlacedEntity, int> places;
  for (const PlacedEntity& face : faces_) places.emplace(face, int(places.size()));
  std::vector<int> permutation;
  for (const PlacedEntity& face : faces_) permutation.push_back(places.at(match.faces.at(face)));
  return permutation;
}

void CloneSampleFeature::DescribeSingleFace() {
  const EntityClass entityClass = details_.at(rootFace_).entityClass;
  featureData_ = {frame_.origin, frame_.axis, frame_.reference, {}, {}, {Xform()}, {{0}}};
  if (entityClass != EntityClass::Cone) {
    const Rot halfTurn(frame_.reference, std::numbers::pi);
    normalisation_.isReversible = true;
    // The translation keeps the origin fixed under the half turn. With the origin at (0, 0, 5) and
    // the reference along x it is (0, 0, 10), so height 6 goes to 4 and height 5 stays.
    normalisation_.reversal = Xform(halfTurn, frame_.origin - halfTurn * frame_.origin);
    normalisation_.reversalPermutation = {0};
  }
  // About an axis only the identity is listed and zAxes stays empty; the reversal is then found in
  // normalisation_ alone.
  if (symmetryType_ == SymmetryType::AboutAxis) return;
  featureData_.zAxes = {frame_.axis};
  if (!normalisation_.isReversible) return;
  normalisation_.originCouldBeNormalised = false;
  featureData_.zAxes.push_back(-frame_.axis);
  featureData_.transforms.push_back(normalisation_.reversal);
  featureData_.permutations.push_back({0});
}

// The direction of the main axis is settled first, because the reversal, the origin and the x axis
// are all worked out relative to it.
void CloneSampleFeature::DescribeFaces(const std::vector<CloneMatch>& symmetries) {
  const std::vector<RotationAxis> axes = GetRotationAxes(symmetries);
  const bool isRotational = !isAxial_ && !isSwept_ && !axes.empty();
  Vec point = frame_.origin;
  Dir axis = isSwept_ && !isAxial_ ? sweepDirection_ : frame_.axis;
  Dir x = frame_.reference;
  if (isRotational) {
    const auto count = [](const RotationAxis& each) { return each.symmetries.size(); };
    // The axis with the most symmetries wins, and the first one found wins a tie. Its sense is
    // that of the match that created it.
    axis = std::ranges::max_element(axes, {}, count)->direction;
  } else if (isAxial_ || isSwept_) {
    // Only an axis with a single symmetry is taken, as for a half turn; one across the main
    // direction exchanges its two ends.
    const auto turnsOver = std::ranges::find_if(axes, [&](const RotationAxis& each) {
      return AreDirsPerpendicular(each.direction, axis) && each.symmetries.size() == 1;
    });
    if (turnsOver != axes.end()) {
      const CloneMatch& match = symmetries[turnsOver->symmetries[0]];
      normalisation_.isReversible = true;
      normalisation_.reversal = match.transform.Inverse();
      normalisation_.reversalPermutation = GetPermutation(match);
    }
  }

  std::vector<std::size_t> used;
  if (isAxial_ || isSwept_ || isRotational) {
    const auto found =
        std::ranges::find_if(axes, [&](const auto& each) { return AreDirsParallel(each.direction, axis); });
    const RotationAxis* const main = found == axes.end() ? nullptr : &*found;
    if (main) {
      used = main->symmetries;
      point = ProjectPointOnLine(point, main->point, main->direction);
    }
    const std::optional<Vec> centre =
        symmetryType_ == SymmetryType::AboutCentre ? FindCommonCentre(axes, main, point, symmetries) : std::nullopt;
    if (centre) {
      for (const RotationAxis& each : axes) {
        if (&each != main) used.insert(used.end(), each.symmetries.begin(), each.symmetries.end());
      }
      // The centre fixes the origin along the axis too, so it may no longer slide there.
      point = *centre;
      normalisation_.originCouldBeNormalised = false;
    }
  }

  if (!isAxial_) {
    // Without a symmetry or a sweep to go by, the inner faces decide. If they do not either, x and
    // axis keep the values taken from frame_.
    if (used.empty() && !isSwept_) {
      CalculateAndSetCoordSystemForNonRotationalSample(x, axis);
    } else {
      const Vec towards = point - frame_.origin;
      // The double product is the part of x across the axis, reversed: x = (1, 0, 1) and axis =
      // (0, 0, 1) give (-1, 0, 0). It vanishes for parallel directions, so it becomes a Dir only
      // after the parallel test.
      const Vec across = CrossProduct(CrossProduct(x, axis), axis),
                other = CrossProduct(CrossProduct(frame_.axis, axis), axis);
      if (!towards.IsZero() && AreDirsPerpendicular(Dir(towards), axis)) {
        x = Dir(towards);
      } else if (!AreDirsParallel(axis, x)) {
        x = Dir(across);
      } else if (!AreDirsParallel(axis, frame_.axis)) {
        x = Dir(other);
      }
    }
  }

  featureData_ = {point, axis, x, {x}, {axis}, {Xform()}, {{}}};
  for (std::size_t i = 0; i < faces_.size(); ++i) featureData_.permutations[0].push_back(int(i));
  for (const std::size_t i : used) {
    // The transform leads onto the sample, so its inverse rotation shows where the axes lie in the
    // equivalent description. A quarter turn from x to y adds -y to xAxes.
    const Rot back = symmetries[i].transform.rotation.GetInverse();
    featureData_.xAxes.push_back(back * x);
    featureData_.zAxes.push_back(back * axis);
    featureData_.transforms.push_back(symmetries[i].transform);
    featureData_.permutations.push_back(GetPermutation(symmetries[i]));
  }
  if (isAxial_) featureData_.xAxes.clear();
  if (symmetryType_ == SymmetryType::AboutAxis) featureData_.zAxes.clear();
}

// Along all of its inner planes or cylinders, out of the face on which it stands.
bool CloneSampleFeature::CalculateAndSetCoordSystemForNonRotationalSample(Dir& x, Dir& z) const {
  BXUtils kernel;
  std::vector<int> tags;
  for (const auto& [face, placement] : faces_) tags.push_back(face);
  const std::vector<int> outside = kernel.FacesGetOutsideNeighbours(tags);
  if (outside.empty()) return false;
  // Normals and axes are gathered in the coordinates of the body; this placement of the first
  // face's instance is applied only to the result.
  const Xform& placement = bodies_.GetInstanceTransform(faces_[0].second);
  std::vector<Dir> normals, axes;
  for (const PlacedEntity& face : faces_) {
    GeometryDefinition data;
    if (!details_.at(face).isInside) continue;
    const EntityClass entityClass = kernel.EntityGetGeometryDefinition(face.first, data);
    if (entityClass == EntityClass::Plane) normals.push_back(data.axis);
    if (entityClass == EntityClass::Cylinder) axes.push_back(data.axis);
  }
  const auto orient = [&](const Dir& direction) {
    const bool isPlane = kernel.FaceIsPlanar(outside[0]);
    return !isPlane || IsPositiveLinear(DotProduct(kernel.FaceGetPlaneNormal(outside[0]), direction)) ? direction
                                                                                                      : -direction;
  };
  const auto second =
      std::ranges::find_if(normals, [&](const Dir& each) { return !AreDirsParallel(each, normals[0]); });
  if (second != normals.end()) {
    const Dir along(CrossProduct(normals[0], *second));
    // The normals before the second one are parallel to the first and hence already across the
    // product. Normals x, -x and y give z; a further one along z would rule this way out.
    if (std::all_of(second, normals.end(), [&](const Dir& each) { return AreDirsPerpendicular(each, along); })) {
      z = placement * orient(along);
      x = placement * normals[0];
      return true;
    }
  }
  const auto isParallel = [&](const Dir& each) { return AreDirsParallel(each, axes[0]); };
  if (axes.empty() || !std::ranges::all_of(axes, isParallel)) return false;
  const Dir along = orient(axes[0]);
  z = placement * along;
  // The fixed direction must not be parallel to the cylinders, or the product would vanish: z
  // gives z cross x = y, while x falls back to x cross y = z.
  x = placement * Dir(CrossProduct(along, AreDirsParallel(along, GetXAxisDir()) ? GetYAxisDir() : GetXAxisDir()));
  return true;
}

}  // namespace VOVERAD019

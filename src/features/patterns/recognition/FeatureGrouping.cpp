/*
 * Sorts features into the groups in which patterns are looked for. Features are first divided by
 * signature; each such set is then grouped by common plane, by axes that meet in a point, and by
 * planes which faces or world axes suggest. Groups hold indices and may overlap, so one feature
 * can be a candidate in several. The features are not merely read: through holes may be left
 * turned round where that makes them fit.
 */
#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "features/holes/HoleFeatureDataUnit.h"
#include "features/patterns/recognition/FeaturePatternFinder.h"
#include "features/patterns/recognition/PatternSignatureUnit.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"

namespace VOVERAD019 {
namespace {

using Members = std::vector<int>;

// A true result also means that the feature can be cast statically to a hole, which the callers
// below rely on.
bool IsThroughHole(const FeatureDataUnit& feature) {
  const auto* const hole = dynamic_cast<const HoleFeatureDataUnit*>(&feature);
  return hole && hole->holeType == QOR::HoleFeatureTypeThrough;
}

void AddFew(std::vector<FeatureGroup>& groups, PatternGroupType type, std::vector<Members>&& found) {
  for (Members& members : found) {
    // Two features fit a row of any spacing, so a group needs at least three.
    if (members.size() > 2) groups.push_back({type, std::move(members)});
  }
}

// In the order in which they joined.
struct Joined {
  Members members;
  std::set<int> known;

  void Add(int feature) {
    // The set refuses repeats, while the vector keeps the order.
    if (known.insert(feature).second) members.push_back(feature);
  }
};

// Parallel axes share a number.
std::vector<int> NumberAxes(const SignatureGroup& group) {
  std::vector<Dir> axes;
  std::vector<int> numbers;
  for (const FeatureDataUnit* feature : group.features) {
    const auto known =
        std::ranges::find_if(axes, [&](const Dir& axis) { return AreDirsParallel(axis, feature->zAxis); });
    // A new axis gets the position it is about to be stored at, so this has to precede the
    // push_back. Axes along Z, X and Z are numbered 0, 1, 0.
    numbers.push_back(static_cast<int>(known - axes.begin()));
    if (known == axes.end()) axes.push_back(feature->zAxis);
  }
  return numbers;
}

// On one plane, with one axis. Patterns need not point the same way.
std::vector<Members> FindCoplanarGroups(const SignatureGroup& group) {
  std::vector<Members> found;
  for (int i = 0; i < static_cast<int>(group.features.size()); ++i) {
    const FeatureDataUnit& feature = *group.features[i];
    const auto isInPlane = [&](const Members& members) {
      // A feature is compared with the first member alone and joins the first group that takes it,
      // so it ends up in exactly one.
      const FeatureDataUnit& first = *group.features[members.front()];
      if (!IsPointOnPlane(feature.origin, first.origin, first.zAxis)) return false;
      // For patterns the planes are tested from both sides in place of comparing axes: each origin
      // has to lie in the plane of the other.
      return feature.type == QOR::FindGeometricFeatureTypePattern
                 ? IsPointOnPlane(first.origin, feature.origin, feature.zAxis)
                 : AreDirsEqual(feature.zAxis, first.zAxis);
    };
    const auto joined = std::ranges::find_if(found, isInPlane);
    if (joined != found.end()) {
      joined->push_back(i);
    } else {
      found.push_back({i});
    }
  }
  return found;
}

// Those whose axes lie in one plane and meet in a point of it, each at the same distance from there. A through hole may
// be turned round to have it.
std::vector<Members> FindRingGroups(const SignatureGroup& group) {
  const auto at = [&group](int feature) -> FeatureDataUnit& { return *group.features[feature]; };
  const std::vector<int> axes = NumberAxes(group);
  // Built from pairs in two stages, first the planes and then the centres within each. A feature
  // may belong to several of either.
  struct Plane : Joined {
    Vec point;
    Dir normal;
  };
  std::vector<Plane> planes;
  const int count = static_cast<int>(group.features.size());
  for (int a = 0; a < count; ++a) {
    for (int b = a + 1; b < count; ++b) {
      // Parallel axes have no cross product to serve as a normal, and do not meet in one point.
      if (axes[a] == axes[b] || !AreLinesCoplanar(at(a).origin, at(a).zAxis, at(b).origin, at(b).zAxis)) continue;
      const Dir normal(CrossProduct(at(a).zAxis, at(b).zAxis));
      auto plane = std::ranges::find_if(
          planes, [&](const Plane& p) { return ArePlanesCoincident(at(a).origin, normal, p.point, p.normal); });
      // Inserting may move the vector's contents, so the iterator is taken anew from the result.
      if (plane == planes.end()) plane = planes.insert(planes.end(), {{}, at(a).origin, normal});
      plane->Add(a);
      plane->Add(b);
    }
  }

  std::vector<Members> found;
  for (const Plane& plane : planes) {
    struct Centre : Joined {
      Vec point;
    };
    std::vector<Centre> centres;
    for (std::size_t i = 0; i < plane.members.size(); ++i) {
      for (std::size_t j = i + 1; j < plane.members.size(); ++j) {
        const int a = plane.members[i], b = plane.members[j];
        Vec onA, onB;
        // Two members may have joined this plane through different partners, so the pair itself is
        // tested once more for parallel axes and for a real crossing.
        if (axes[a] == axes[b] ||
            !GetClosestPointsOfLines(at(a).origin, at(a).zAxis, at(b).origin, at(b).zAxis, &onA, &onB) ||
            !ArePositionsCoincident(onA, onB)) {
          continue;
        }
        auto centre =
            std::ranges::find_if(centres, [&](const Centre& c) { return ArePositionsCoincident(c.point, onA); });
        if (centre == centres.end()) centre = centres.insert(centres.end(), {{}, onA});
        centre->Add(a);
        centre->Add(b);
      }
    }
    for (const Centre& centre : centres) {
      std::map<double, Members, DoubleLessThan> byDistance;
      const auto getDistance = [&](int feature) { return (at(feature).origin - centre.point).Length(); };
      for (const int feature : centre.members) {
        const double distance = getDistance(feature);
        // A through hole at a distance not seen yet is tried from its other end. If 20 is known
        // and the hole lies at 30 but its other end at 20, it stays turned and joins; otherwise it
        // is turned back.
        if (!byDistance.contains(distance) && IsThroughHole(at(feature))) {
          auto& hole = static_cast<HoleFeatureDataUnit&>(at(feature));
          if (hole.Flip() && !byDistance.contains(getDistance(feature))) hole.Flip();
        }
        // Measured again, since turning the hole may have changed it.
        byDistance[getDistance(feature)].push_back(feature);
      }
      for (auto& [distance, members] : byDistance) found.push_back(std::move(members));
    }
  }
  return found;
}

Vec GetReferencePoint(const FeatureDataUnit& feature) {
  const auto* const pattern = dynamic_cast<const PatternFeatureDataUnit*>(&feature);
  if (!pattern) return feature.origin;
  const PatternSignatureUnit& signature = pattern->GetPatternSignature();
  // The middle of a row or grid is the same from whichever end or corner it is counted, unlike its
  // origin.
  if (const auto* const row = dynamic_cast<const LinearPatternSignatureUnit*>(&signature)) return row->grid.GetMiddle();
  const auto* const grid = dynamic_cast<const RectangularPatternSignatureUnit*>(&signature);
  return grid ? grid->grid.GetMiddle() : feature.origin;
}

// In a plane that the features' faces or the axes of the world suggest, at one angle to it.
std::vector<Members> GenerateGeneralGroups(const SignatureGroup& group) {
  struct Plane {
    Vec point;
    Dir normal;
    double angle;  // between the normal and the features' axis

    bool operator==(const Plane& other) const {
      // Equality is within tolerance and includes the angle, so features that lean differently
      // against one plane are kept apart.
      return IsZeroAngular(angle - other.angle) && ArePlanesCoincident(point, normal, other.point, other.normal);
    }
  };
  std::vector<Plane> planes;
  std::vector<Members> found;  // one for each plane
  BXUtils kernel;
  std::map<int, std::optional<Dir>> axes;  // of the faces that features sit on
  const auto getAxis = [&](int face) {
    // The entry is made before the kernel is asked. A face without a usable axis stays empty and
    // is remembered as such, so each face is looked up once.
    const auto [entry, isNew] = axes.try_emplace(face);
    GeometryDefinition geometry;
    if (isNew) {
      const EntityClass surface = kernel.EntityGetGeometryDefinition(face, geometry);
      if (surface == EntityClass::Plane || surface == EntityClass::Cylinder || surface == EntityClass::Cone ||
          surface == EntityClass::Torus) {
        entry->second = geometry.axis;
      }
    }
    return entry->second;
  };

  for (int i = 0; i < static_cast<int>(group.features.size()); ++i) {
    const FeatureDataUnit& feature = *group.features[i];
    // The world axes are tried for each feature, whatever faces it has around it.
    std::vector<Dir> normals = {GetXAxisDir(), GetYAxisDir(), GetZAxisDir()};
    const auto* const clone = dynamic_cast<const CloneFeatureDataUnit*>(&feature);
    // The neighbours of clones have to be filled in before grouping starts.
    for (const int face : clone ? clone->neighbourFaces : feature.unders) {
      // Face 0 stands for none.
      const std::optional<Dir> axis = face ? getAxis(face) : std::nullopt;
      if (axis) normals.push_back(*axis);
    }
    std::vector<Plane> own;
    const Vec point = GetReferencePoint(feature);
    for (const Dir& normal : normals) {
      // A plane square to the feature's axis is the one that the coplanar groups deal with.
      if (AreDirsParallel(normal, feature.zAxis)) continue;
      const Plane plane = {point, normal, AbsoluteMinRadAngleBetweenDirs(feature.zAxis, normal)};
      // Several faces may suggest the same plane; the feature must join it just once.
      if (std::ranges::find(own, plane) == own.end()) own.push_back(plane);
    }
    std::vector<Plane> opened;
    for (const Plane& plane : own) {
      const auto known = std::ranges::find(planes, plane);
      if (known != planes.end()) {
        found[known - planes.begin()].push_back(i);
      } else {
        // Held back until all planes of this feature are looked up, so that it is compared with
        // those of earlier features and not with its own.
        opened.push_back(plane);
      }
    }
    planes.insert(planes.end(), opened.begin(), opened.end());
    // Keeps both vectors parallel. If feature 7 opens two planes after five are known, entries 5
    // and 6 are added, each holding just 7.
    found.resize(planes.size(), {i});
  }
  return found;
}

}  // namespace

std::vector<std::vector<int>> DivideFeaturesBySignature(const FeatureDataUnits& features) {
  std::vector<std::vector<int>> groups;
  for (int i = 0; i < static_cast<int>(features.size()); ++i) {
    FeatureDataUnit& feature = *features[i];
    const auto belongs = [&](const std::vector<int>& group) {
      const FeatureDataUnit& first = *features[group.front()];
      if (HaveSameSignature(first, feature)) return true;
      // Turning round is tried for two through holes only, after the signatures as they stand have
      // differed.
      if (!IsThroughHole(first) || !IsThroughHole(feature)) return false;
      auto& hole = static_cast<HoleFeatureDataUnit&>(feature);
      if (!hole.Flip()) return false;
      if (HaveSameSignature(first, hole)) return true;
      // Undone at once, so that the next group is tried with the hole as it was. It stays turned
      // just where that made it match.
      hole.Flip();
      return false;
    };
    const auto joined = std::ranges::find_if(groups, belongs);
    if (joined != groups.end()) {
      joined->push_back(i);
    } else {
      groups.push_back({i});
    }
  }
  return groups;
}

std::vector<FeatureGroup> GroupFeatures(const SignatureGroup& group) {
  std::vector<FeatureGroup> groups;
  AddFew(groups, PatternGroupType::Coplanar, FindCoplanarGroups(group));
  AddFew(groups, PatternGroupType::Ring, FindRingGroups(group));
  std::set<Members> seen;
  const auto isNew = [&seen](Members members) {
    // Sorted in a copy made by the call, which leaves the order within the group alone. {3, 1, 2}
    // and {1, 2, 3} count as the same.
    std::ranges::sort(members);
    return seen.insert(std::move(members)).second;
  };
  // Called to record what is there already; the answer does not matter here.
  for (const FeatureGroup& other : groups) isNew(other.members);
  std::vector<Members> general = GenerateGeneralGroups(group);
  // Different planes often collect the same features. A set is kept the first time, unless a
  // coplanar or ring group has it already.
  std::erase_if(general, [&](const Members& members) { return members.size() < 3 || !isNew(members); });
  AddFew(groups, PatternGroupType::General, std::move(general));
  return groups;
}

}  // namespace VOVERAD019

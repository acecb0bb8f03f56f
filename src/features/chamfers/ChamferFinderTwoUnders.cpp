/*
 * Decides whether a face is a chamfer between two unders, and between which ones.
 * TwoUnderChamferFaceAnalysis tries the face as a plane, then as a cone, then as one strip of
 * several, and caches the answer for each face and type of size. Each attempt reduces the rim to
 * candidate edges, pairs the ones farthest apart, takes the faces beyond them as unders, and lets
 * TryUnders check and measure the pair. Corner cones go their own way, as one of their unders may
 * touch them at a vertex only. UndersAreValid is the common test of geometry and convexity for
 * planes and full cones.
 */
#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "features/chamfers/ChamferFinder.h"
#include "geometry/GeometryUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

// Chamfers between two unders. Several pairs of faces can look like the unders of one face: each is tried.
namespace VOVERAD019 {
namespace {

using TagPair = ChamferFinder::TagPair;
using TagSet = ChamferFinder::TagSet;

bool IsPlaneCylinderOrCone(EntityClass entityClass) {
  return entityClass == EntityClass::Plane || entityClass == EntityClass::Cylinder || entityClass == EntityClass::Cone;
}

// Of planes and lines: their normals and directions. Of anything round: its axes.
bool AreParallel(const GeometryDefinition& a, const GeometryDefinition& b) { return AreDirsParallel(a.axis, b.axis); }
bool AreParallel(BXUtils& kernel, int a, int b) {
  GeometryDefinition first, second;
  kernel.EntityGetGeometryDefinition(a, first);
  kernel.EntityGetGeometryDefinition(b, second);
  return AreParallel(first, second);
}
bool AreAxesCoincident(const GeometryDefinition& a, const GeometryDefinition& b) {
  return AreLinesCoincident(a.position, a.axis, b.position, b.axis);
}
bool AreEntityAxesCoincident(BXUtils& kernel, int a, int b) {
  GeometryDefinition first, second;
  kernel.EntityGetGeometryDefinition(a, first);
  kernel.EntityGetGeometryDefinition(b, second);
  return AreAxesCoincident(first, second);
}

// An edge with a number that those which belong together have in common, and hardly any others.
struct Ranked {
  int edge;
  GeometryDefinition shape;
  double rank;
  double length = 0;  // of a line: over a short one places tell its direction less exactly
};
bool RunAlong(const Ranked& a, const Ranked& b) {
  // Each line may be off by its own tolerance, so two lines may differ by the sum of both.
  double off = 0;  // of both together
  for (const double length : {a.length, b.length}) off += BXUtils::AngularToleranceForDistance(length);
  return AreDirsParallelWithinTolerance(a.shape.axis, b.shape.axis, off);
}
bool GoRoundOneAxis(const Ranked& a, const Ranked& b) { return AreAxesCoincident(a.shape, b.shape); }

// Lines that are parallel, or circles about one axis: each group with its first edge, in the order of those.
template <class Test>
void AddGroups(std::vector<Ranked> edges, const Test& belongTogether, std::map<int, TagSet>& groups) {
  constexpr double kSlack = 1e-4;  // far more than the tolerance
  std::set<int> left;
  for (const Ranked& each : edges) left.insert(each.edge);
  // The order before sorting is kept, because it decides which edge a group is named after; the
  // sorted copy only serves the search.
  const std::vector<Ranked> inOrder = edges;
  std::ranges::sort(edges, {}, &Ranked::rank);
  for (const Ranked& first : inOrder) {
    if (!left.contains(first.edge)) continue;
    TagSet& group = groups[first.edge];
    // Only edges of nearly equal rank are compared, which spares a test of every edge against
    // every other. The rank alone proves nothing: different directions can share one, so the exact
    // test still follows.
    auto each = std::ranges::lower_bound(edges, first.rank - kSlack, {}, &Ranked::rank);
    for (; each != edges.end() && each->rank <= first.rank + kSlack; ++each) {
      // Members are compared with the first edge of the group, not with each other, so a group
      // cannot drift from one direction to another through a chain of small differences.
      if (left.contains(each->edge) && (each->edge == first.edge || belongTogether(first, *each))) {
        group.insert(each->edge);
      }
    }
    for (const int edge : group) left.erase(edge);
  }
}

}  // namespace

const ChamferDataUnit* ChamferFinder::TwoUnderChamferFaceAnalysis(int face, QOR::ChamferType sizes) {
  InfoCollector& collector = BaseOf(interaction_).GetInfoCollector();
  // The lookup has a timer of its own, apart from the analysis, and its scope ends before the
  // analysis starts.
  const auto [known, isNew] = [&] {
    const StageTimer timer(collector, InfoCollectorType::RetrieveCachedChamferData);
    return twoUnderChamfers_.try_emplace({face, sizes});
  }();
  std::optional<ChamferDataUnit>& chamfer = known->second;
  // An entry that exists but is empty means that the face was examined and is no chamfer, so
  // failures are not computed again either.
  if (isNew) {
    const StageTimer timer(collector, InfoCollectorType::TwoUnderChamferFaceAnalysis);
    chamfer = ChamferRecognizePlaneChamferFace(face, sizes);
    if (!chamfer) chamfer = ChamferRecognizeConeChamferFace(face, sizes);
    if (!chamfer) chamfer = RecognizeStrip(face, sizes);
  }
  // The pointer leads into the map and is not disturbed by later insertions.
  return chamfer ? &*chamfer : nullptr;
}

std::optional<ChamferDataUnit> ChamferFinder::TryUnders(int face, TagPair unders, QOR::ChamferType sizes) {
  // From here on both sides agree on convex or concave, as an unknown convexity has been refused.
  // What is not convex below is therefore concave.
  if (!UndersAreValid(face, unders)) return {};
  const bool isConvex = FindFaceConvexity(face, unders) == BX::Convexity::Convex;
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = face;
  chamfer.chamferType = sizes;
  chamfer.SetSingleEntityUnders({unders.first, unders.second});
  chamfer.orientations.assign(2, isConvex ? QOR::ChamferOrientationTypeSecond : QOR::ChamferOrientationTypeFirst);
  // Unders that fit but yield no two sizes other than zero make no chamfer.
  return ChamferGetOffsets(chamfer) ? std::optional(chamfer) : std::nullopt;
}

// A plane between two parallel edges. The smallest chamfer counts: on a thin wall the wall itself could be one.
std::optional<ChamferDataUnit> ChamferFinder::ChamferRecognizePlaneChamferFace(int face, QOR::ChamferType sizes) {
  return kernel_.FaceIsPlanar(face) ? RecognizePlane(face, kernel_.FaceGetLoopEdges(face), sizes) : std::nullopt;
}

std::optional<ChamferDataUnit> ChamferFinder::RecognizePlane(int face, TagSet edges, QOR::ChamferType sizes) {
  std::optional<ChamferDataUnit> best;
  // Works on the copy that was passed in, so the caller's rim stays whole.
  ExcludeUnsuitableChamferEdges(face, edges);
  for (const auto& [first, parallel] : FindParallelEdges(edges)) {
    // Two parallel edges are the pair as they are. Of more, the farthest usable two are taken, and
    // a single edge has no partner.
    const std::optional<TagPair> pair = parallel.size() > 2 ? FindFarestCircularEdgePair(face, parallel)
                                        : parallel.size() == 2
                                            ? std::optional(TagPair(*parallel.begin(), *parallel.rbegin()))
                                            : std::nullopt;
    const std::optional<TagPair> unders = pair ? FindUnderFaces(face, *pair) : std::nullopt;
    const std::optional<ChamferDataUnit> chamfer = unders ? TryUnders(face, *unders, sizes) : std::nullopt;
    // With sums of 10 and then 4 the second replaces the first; with 4 and then 10 the first
    // stays. Sums that are equal within tolerance let the later one win.
    if (chamfer && !(best && IsLessLinear(best->GetParamsSum(), chamfer->GetParamsSum()))) best = chamfer;
  }
  return best;
}

// A cone between two circles. One of equal sizes is preferred.
std::optional<ChamferDataUnit> ChamferFinder::ChamferRecognizeConeChamferFace(int face, QOR::ChamferType sizes) {
  const bool isCone = kernel_.EntityGetGeometryClass(face) == EntityClass::Cone;
  return isCone ? RecognizeCone(face, kernel_.FaceGetLoopEdges(face), sizes) : std::nullopt;
}

std::optional<ChamferDataUnit> ChamferFinder::RecognizeCone(int face, const TagSet& rim, QOR::ChamferType sizes) {
  // Neighbours on one surface are one under: the one with the smallest identifier stands for it.
  Tags neighbours;
  for (const int edge : rim) {
    // Only circles can bound a cone here. Straight and other edges are passed over, as are edges
    // with no face beyond.
    const int next = kernel_.EntityIsCircular(edge) ? GetFaceBeyond(face, edge) : 0;
    if (!next) continue;
    const auto same = std::ranges::find_if(neighbours, [&](int known) {
      return kernel_.GeometryIsCoincident(kernel_.EntityGetGeometry(known), kernel_.EntityGetGeometry(next));
    });
    // Were a split under kept as several neighbours, its pieces would be paired with each other or
    // tried repeatedly. Choosing by identifier makes the result independent of the order of the
    // edges.
    if (same == neighbours.end()) {
      neighbours.push_back(next);
    } else if (kernel_.EntityGetIdentifier(next) < kernel_.EntityGetIdentifier(*same)) {
      *same = next;
    }
  }
  TagSet edges;
  for (const int next : neighbours) edges.insert(GetCommonEdge(face, next));

  std::optional<ChamferDataUnit> found;
  // Each round removes at least one edge, so the loop ends. With four circles whose outer pair
  // gives sizes 2 and 3, that chamfer is noted, and the inner pair is tried as well.
  while (edges.size() > 1 && !(found && found->IsEqualDistanceChamfer())) {
    const std::optional<TagPair> pair = FindFarestCircularEdgePair(face, edges);
    const TagPair unders =
        pair ? TagPair(GetFaceBeyond(face, pair->first), GetFaceBeyond(face, pair->second)) : TagPair();
    // When no pair was found the unders are both 0, which fails here too. Dropping one edge then
    // lets the remaining ones form another pair.
    if (!UndersAreValid(face, unders)) {
      edges.erase(edges.begin());
      continue;
    }
    edges.erase(pair->first);
    edges.erase(pair->second);
    // Without a chamfer of equal sizes, the last one that could be measured is the result.
    if (const auto chamfer = TryUnders(face, unders, sizes)) found = chamfer;
  }
  return found;
}

// Where a chamfer along a curved edge runs out at a corner: a cone with two straight edges and a round one.
std::optional<ChamferDataUnit> ChamferFinder::IsCornerConeChamfer(int face, QOR::ChamferType sizes) {
  if (kernel_.EntityGetGeometryClass(face) != EntityClass::Cone) return {};
  const Tags edges = kernel_.FaceGetEdges(face);
  // Exactly two lines and one circle: a further edge would mean that the cone does not run out in
  // a tip between two lines.
  if (edges.size() != 3 || std::ranges::count_if(edges, [this](int e) { return kernel_.EntityIsLinear(e); }) != 2 ||
      std::ranges::count_if(edges, [this](int e) { return kernel_.EntityIsCircular(e); }) != 1) {
    return {};
  }
  const std::optional<TagPair> unders = FindUndersForCornerConeChamfer(face);
  if (!unders) return {};
  ChamferDataUnit chamfer;
  chamfer.chamferEntity = face;
  chamfer.chamferType = sizes;
  chamfer.SetSingleEntityUnders({unders->first, unders->second});
  const int convexity = FindFaceConvexity(face, *unders);
  // Orientations are set only when the sizes and the convexity are both known. The chamfer is
  // returned in either case, so its unders can be used without them.
  if (ChamferGetOffsets(chamfer) && convexity != BX::Convexity::Unknown) {
    const bool isConvex = convexity == BX::Convexity::Convex;
    chamfer.orientations.assign(2, isConvex ? QOR::ChamferOrientationTypeSecond : QOR::ChamferOrientationTypeFirst);
  }
  return chamfer;
}

std::map<int, TagSet> ChamferFinder::FindParallelEdges(const TagSet& edges) {
  const Vec oblique{0.48, 0.6, 0.64};  // along no usual direction
  std::vector<Ranked> lines, circles;
  std::map<int, TagSet> groups;
  for (const int edge : edges) {
    GeometryDefinition shape;
    kernel_.EntityGetGeometryDefinition(edge, shape);
    const Vec axis = shape.axis;
    if (kernel_.EntityIsLinear(edge)) {
      // The absolute value gives a line and its reverse the same rank. Lines along x, y and z get
      // 0.48, 0.6 and 0.64, so the usual directions fall into separate windows.
      lines.push_back({edge, shape, std::abs(DotProduct(axis, oblique))});
      kernel_.LinearEdgeGetLength(edge, lines.back().length);
    } else if (kernel_.EntityIsCircular(edge)) {
      // The foot is the point of the axis nearest to the origin, wherever on the axis the circle
      // lies. Circles about z with centres (3, 0, 0) and (3, 0, 5) both have the foot (3, 0, 0)
      // and the rank 1.44.
      const Vec foot = shape.position - DotProduct(shape.position, axis) * axis;
      circles.push_back({edge, shape, DotProduct(foot, oblique)});
    } else {
      // Any other curve forms a group of its own, which gives no pair.
      groups[edge] = {edge};
    }
  }
  AddGroups(std::move(lines), RunAlong, groups);
  AddGroups(std::move(circles), GoRoundOneAxis, groups);
  return groups;
}

// Smooth edges never bound a chamfer, and upright ones not where enough others do.
void ChamferFinder::ExcludeUnsuitableChamferEdges(int face, TagSet& edges) {
  TagSet upright, smooth;
  int sharp = 0;
  for (const int edge : edges) {
    const int next = GetFaceBeyond(face, edge);
    // An edge with nothing beyond it is neither counted nor removed.
    if (!next) continue;
    // Tested before smoothness, so a perpendicular plane is counted as upright and not as sharp.
    if (kernel_.FaceIsPlanar(next) &&
        AreDirsPerpendicular(kernel_.FaceGetPlaneNormal(face), kernel_.FaceGetPlaneNormal(next))) {
      upright.insert(edge);
    } else if (kernel_.FacesMeetSmoothly(face, next)) {
      smooth.insert(edge);
    } else {
      ++sharp;
    }
  }
  // On a chamfered box the two long edges are sharp and the two end faces upright: sharp is 2, and
  // the ends go. With fewer than two sharp edges the upright ones are still needed to form a pair.
  std::erase_if(edges, [&](int edge) { return smooth.contains(edge) || (sharp > 1 && upright.contains(edge)); });
}

namespace {

// The largest value of all groups but one.
class LargestOfOthers {
 public:
  // The value that is pushed out of first place moves on to second place, unless it is of the same
  // group. Adding 5 for group 0, 3 for group 1 and 7 for group 0 leaves 7 and 3: group 0 is told
  // 3, group 1 is told 7.
  void Add(int group, double value) {
    Entry entry{group, value};
    if (entry.value > first_.value) std::swap(entry, first_);
    if (entry.group != first_.group && entry.value > second_.value) second_ = entry;
  }
  double Get(int group) const { return group == first_.group ? second_.value : first_.value; }

 private:
  struct Entry {
    // Matches no real group, as those count from 0. A group without any others is therefore told
    // minus infinity.
    int group = -1;
    double value = -std::numeric_limits<double>::infinity();
  };
  Entry first_, second_;
};

}  // namespace

// A comb has thousands of parallel edges, beside which lie parallel planes: those make no pair.
ChamferFinder::TagSet ChamferFinder::FindOutermostLines(int face, const TagSet& lines) {
  GeometryDefinition definition;
  kernel_.EntityGetGeometryDefinition(*lines.begin(), definition);
  // Lies in the face at right angles to the lines, so one number along it tells the place of each
  // line.
  const Dir across = GetNormalDir(definition.axis, kernel_.FaceGetPlaneNormal(face));
  struct Side {
    int line;
    int group;  // of parallel planes; any other under is alone
    double place;
  };
  std::vector<Side> sides;
  std::vector<std::pair<Dir, int>> planes;
  LargestOfOthers upper, lower;
  for (const int line : lines) {
    const int under = FindUnderFace(face, line);
    if (!under) continue;
    // The list grows by one with each line that is kept, so its size is a number no earlier line
    // has. A plane parallel to an earlier one takes over that one's group instead.
    int group = static_cast<int>(sides.size());
    if (kernel_.FaceIsPlanar(under)) {
      const Dir normal = kernel_.FaceGetPlaneNormal(under);
      const auto same = std::ranges::find_if(planes, [&](const auto& p) { return AreDirsParallel(p.first, normal); });
      if (same == planes.end()) {
        planes.emplace_back(normal, group);
      } else {
        group = same->second;
      }
    }
    kernel_.EntityGetGeometryDefinition(line, definition);
    const double place = DotProduct(definition.position, across);
    sides.push_back({line, group, place});
    upper.Add(group, place);
    // Negated, so that the largest value stands for the lowest place.
    lower.Add(group, -place);
  }
  // How far a line is from the farthest one of another group. With places 0, 1, 2 and 3 in groups
  // A, B, A and B the reaches are 3, 1, 1 and 3, so only the outer two remain.
  const auto reachOf = [&](const Side& side) {
    return std::max(upper.Get(side.group) - side.place, lower.Get(side.group) + side.place);
  };
  double farthest = 0;
  for (const Side& side : sides) farthest = std::max(farthest, reachOf(side));
  TagSet outermost;
  for (const Side& side : sides) {
    // The margin keeps lines that are practically as far out, as the angle between unders may have
    // to decide among them. If all lines are in one group, each reach is minus infinity and none
    // remains.
    if (reachOf(side) > farthest - 10 * LinearTolerance) outermost.insert(side.line);
  }
  return outermost;
}

// Of pairs equally far apart the one whose unders enclose the larger angle. A gear has tens of thousands of pairs round
// its end, on three circles.
std::optional<TagPair> ChamferFinder::FindFarestCircularEdgePair(int face, const TagSet& all) {
  const bool areLines = std::ranges::all_of(all, [this](int edge) { return kernel_.EntityIsLinear(edge); });
  struct Side {
    int edge, under;
    int curve;  // the first one that lies where its own does
  };
  std::vector<Side> sides;
  std::set<int> curves;
  // Lines are thinned out first, because the loop below compares every side with every other.
  for (const int edge : areLines ? FindOutermostLines(face, all) : all) {
    const int under = FindUnderFace(face, edge), own = kernel_.EdgeGetCurve(edge);
    if (!under) continue;
    const auto same = std::ranges::find_if(curves, [&](int curve) { return kernel_.GeometryIsCoincident(curve, own); });
    // Edges on one curve share its first tag, so that distances can be kept for each pair of
    // curves instead of each pair of edges. On three circles that is nine ordered pairs at most.
    sides.push_back({edge, under, same == curves.end() ? *curves.insert(own).first : *same});
  }
  std::map<TagPair, double> distances;
  const auto distanceBetween = [&](int first, int second) {
    const auto [known, isNew] = distances.try_emplace({first, second});
    if (isNew) known->second = kernel_.GeometriesGetDistance(first, second, true);
    return known->second;
  };
  std::optional<TagPair> best;
  TagPair bestUnders;
  double bestDistance = 0;
  for (auto first = sides.begin(); first != sides.end(); ++first) {
    for (auto second = std::next(first); second != sides.end(); ++second) {
      const double distance = distanceBetween(first->curve, second->curve);
      // Edges on one curve are no distance apart and cannot bound a chamfer. Shorter pairs are
      // dropped before their faces are looked at.
      if (IsZeroLinear(distance) || IsLessLinear(distance, bestDistance)) continue;
      const TagPair unders(first->under, second->under);
      if (AreParallelPlanes(unders)) continue;
      // Angles cost more than all else here, and rarely decide.
      if (best && IsEqualLinear(distance, bestDistance) &&
          ChamferGetAngleBetweenFaces(face, unders) <= ChamferGetAngleBetweenFaces(face, bestUnders)) {
        continue;
      }
      // Reached by a longer distance, or by an equal one with a larger angle. After a pair at
      // distance 5 with 90 degrees, another at 5 with 120 degrees takes over, while one with 90
      // degrees does not.
      best = {first->edge, second->edge};
      bestUnders = unders;
      bestDistance = distance;
    }
  }
  return best;
}

int ChamferFinder::FindUnderFace(int face, int edge) {
  const Tags sides = kernel_.EdgeGetFaces(edge);
  // For an edge of another strip all pieces have to be skipped, or the chamfer could become its
  // own under.
  const bool isOfStrip = !Contains(sides, face);
  int under = 0;
  for (const int next : sides) {
    if (next == face || (isOfStrip && Contains(GetPieces(face), next))) continue;
    if (IsPlaneCylinderOrCone(kernel_.EntityGetGeometryClass(next))) under = next;
  }
  return under;
}

std::optional<TagPair> ChamferFinder::FindUnderFaces(int face, TagPair edges) {
  const TagPair unders(FindUnderFace(face, edges.first), FindUnderFace(face, edges.second));
  // Parallel planes have no edge in common that could have been cut off.
  if (!unders.first || !unders.second || AreParallelPlanes(unders)) return {};
  return unders;
}

bool ChamferFinder::AreParallelPlanes(TagPair unders) {
  return kernel_.FaceIsPlanar(unders.first) && kernel_.FaceIsPlanar(unders.second) &&
         AreParallel(kernel_, unders.first, unders.second);
}

std::optional<TagPair> ChamferFinder::FindUndersForCornerConeChamfer(int face) {
  TagPair unders;
  TagSet near;
  for (const int edge : kernel_.FaceGetLoopEdges(face)) {
    // Faces that meet the cone only at a vertex are gathered too, as the second under may have no
    // edge in common with it.
    const Tags around = kernel_.EdgeGetVertexFaces(edge);
    near.insert(around.begin(), around.end());
    const int next = kernel_.EdgeGetFaceOtherThan(face, edge);
    const EntityClass entityClass = kernel_.EntityGetGeometryClass(next);
    const bool isRound = entityClass == EntityClass::Cylinder || entityClass == EntityClass::Cone ||
                         entityClass == EntityClass::Sphere || entityClass == EntityClass::Torus;
    // The round under lies beyond the circular edge. If several qualify, the largest tag wins,
    // whatever the order of the edges.
    if (isRound && kernel_.EntityIsCircular(edge)) unders.first = std::max(unders.first, next);
  }
  if (!unders.first) return {};
  // The set is in order of tags, so the smallest one that makes a valid pair becomes the second
  // under.
  for (const int next : near) {
    if (next == face || next == unders.first || !IsValidConstructFacePairForConeChamfer(unders.first, next)) continue;
    unders.second = next;
    return unders;
  }
  return {};
}

// A cone can join a plane and something round that stands upright on it, or two round things about one axis.
bool ChamferFinder::IsValidConstructFacePairForConeChamfer(int first, int second) {
  const EntityClass a = kernel_.EntityGetGeometryClass(first), b = kernel_.EntityGetGeometryClass(second);
  const auto hasAxis = [](EntityClass c) {
    return c == EntityClass::Cylinder || c == EntityClass::Cone || c == EntityClass::Torus;
  };
  const bool isPlaneFirst = a == EntityClass::Plane, isPlaneSecond = b == EntityClass::Plane;
  if (isPlaneFirst != isPlaneSecond) {
    const EntityClass other = isPlaneFirst ? b : a;
    // A plane is described by its normal, so being parallel to the axis means that the round face
    // stands upright on it. A sphere has no axis to compare.
    return other == EntityClass::Sphere || (hasAxis(other) && AreParallel(kernel_, first, second));
  }
  // Two cylinders or two tori are refused even about one axis, while two cones are accepted.
  return hasAxis(a) && hasAxis(b) && (a != b || a == EntityClass::Cone) &&
         AreEntityAxesCoincident(kernel_, first, second);
}

bool ChamferFinder::UndersSuitChamferFaceType(int face, TagPair unders) {
  const EntityClass own = kernel_.EntityGetGeometryClass(face);
  const auto isSuitable = [&](int under) {
    const EntityClass entityClass = kernel_.EntityGetGeometryClass(under);
    // A flat chamfer rests on planes only; a cone also accepts cylinders and cones. Unders of 0
    // are refused before their class is asked for.
    return own == EntityClass::Plane  ? entityClass == EntityClass::Plane
           : own == EntityClass::Cone ? IsPlaneCylinderOrCone(entityClass)
                                      : true;
  };
  return unders.first && unders.second && isSuitable(unders.first) && isSuitable(unders.second);
}

// A chamfer of a convex edge looks away from where its unders would meet, one of a concave edge towards it.
bool ChamferFinder::UndersAreValid(int face, TagPair unders) {
  if (!UndersSuitChamferFaceType(face, unders)) return false;
  const EntityClass first = kernel_.EntityGetGeometryClass(unders.first);
  // Parallel planes and cylinders about one axis have no corner to cut, so they are refused before
  // the costlier search for the curve in which the unders meet.
  if (first == kernel_.EntityGetGeometryClass(unders.second)) {
    if (first == EntityClass::Plane && AreParallel(kernel_, unders.first, unders.second)) return false;
    if (first == EntityClass::Cylinder && AreEntityAxesCoincident(kernel_, unders.first, unders.second)) return false;
  }
  const std::optional<Corner> corner = ChamferGetCornerDirections(face, unders);
  Vec nearest;
  Dir normal;
  if (!corner || !kernel_.FaceGetClosestPosition(face, corner->point, &nearest) ||
      !kernel_.FaceEvaluateAtPosition(face, nearest, &normal)) {
    return false;
  }
  // A box corner at (10, 10) with a chamfer edge at (8, 10) gives the direction (-1, 0). The face
  // normal (0.71, 0.71) points the other way, so the result is false, which is what a convex
  // chamfer needs.
  const bool looksInwards = AreDirsSameSense(corner->toFirstUnder, normal);
  const int convexity = FindFaceConvexity(face, unders);
  // An unknown convexity fails on both branches, so unders that disagree are refused here.
  return convexity == BX::Convexity::Convex ? !looksInwards : convexity == BX::Convexity::Concave && looksInwards;
}

int ChamferFinder::FindFaceConvexity(int face, TagPair unders) {
  const int first = GetConvexityBetweenChamferFaceAndUnder(face, unders.first);
  return first == GetConvexityBetweenChamferFaceAndUnder(face, unders.second) ? first : BX::Convexity::Unknown;
}

// Faces that only touch at a vertex are judged by the under's edges there.
int ChamferFinder::GetConvexityBetweenChamferFaceAndUnder(int face, int under) {
  // A common edge settles it, even one that belongs to another strip of the chamfer.
  if (const int edge = GetCommonEdge(face, under)) return kernel_.EdgeGetConvexity(edge);
  const Tags vertices = kernel_.FacesGetCommonVertices(face, under);
  // With several common vertices it would be open which one to judge by, and with none there is
  // nothing to judge.
  if (vertices.size() != 1) return BX::Convexity::Unknown;
  const TagSet ofUnder = kernel_.FaceGetEdgeSet(under);
  std::optional<int> convexity;
  for (const int edge : kernel_.VertexGetOrientedEdges(vertices.front())) {
    if (!ofUnder.contains(edge)) continue;
    const int next = kernel_.EdgeGetConvexity(edge);
    // The under's edges at the vertex have to agree. One convex and one concave edge leave the
    // answer unknown, as does a vertex where none of its edges is found.
    if (convexity && convexity != next) return BX::Convexity::Unknown;
    convexity = next;
  }
  return convexity.value_or(BX::Convexity::Unknown);
}

}  // namespace VOVERAD019

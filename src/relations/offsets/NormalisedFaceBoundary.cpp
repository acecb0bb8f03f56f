/*
 * Reduces a face to boxes in the u and v of a shared surface and estimates how far other faces
 * overlap it. Create has a RegionBuilder find the outline, which is one loop, two joined loops
 * that wind round the surface, or a full band. The outline is cut at the seams and its pieces are
 * boxed; the loops left over become holes. ComputeOverlap pairs the regions of both faces, gathers
 * the u and v spans they share and turns the united spans into a length by the surface's type.
 */
#include "relations/offsets/NormalisedFaceBoundary.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <optional>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/offsets/FaceParameterisation.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

constexpr double kLeastSharedArea = 0.05;  // of the larger of two regions

// Turns a loop that jumps over the seam forwards, and one that jumps backwards, so that they start where they jump at
// the nearest v.
void AlignWindingLoopsAtSeam(UVLoop& forward, UVLoop& backward) {
  // The point after the jump becomes the start, so that a loop runs from one side of the seam to
  // the other. Comparing v matters when a loop crosses the seam more than once.
  const auto seams = forward.InsertSeamValuesInU(), backwardSeams = backward.InsertSeamValuesInU();
  double nearest = std::numeric_limits<double>::infinity();
  int start = 0, backwardStart = 0;
  for (const UVLoop::SeamPosition& a : seams) {
    for (const UVLoop::SeamPosition& b : backwardSeams) {
      const double distance = std::abs(forward.points[a.index].v - backward.points[b.index].v);
      if (!a.isForward || b.isForward || distance >= nearest) continue;
      nearest = distance;
      start = a.index + 1;
      backwardStart = b.index + 1;
    }
  }
  forward.Shift(start);
  backward.Shift(backwardStart);
}

// Makes regions of a face's loops: one loop or two around what it covers, the others around holes.
class RegionBuilder {
 public:
  RegionBuilder(int face, const GeometryData& surface)
      : face_(face),
        type_(surface.GetType()),
        sense_(BXUtils().TopolGetGeometrySense(face)),
        hasPoles_(HasPolesOnAxis(GeometryData({face, nullptr}))),
        loops_(ParameteriseFaceBoundary(face, surface)) {}

  std::vector<NormalisedFaceBoundary::Region> Build() {
    const std::optional<UVLoop> outer = TakeOuterLoop();
    return outer ? MakeRegions(*outer) : std::vector<NormalisedFaceBoundary::Region>();
  }

 private:
  using Loops = std::vector<FaceLoops::Loop>;

  // What is left are holes.
  std::optional<UVLoop> TakeOuterLoop() {
    Loops& loops = loops_.loops;
    const auto rest = std::ranges::stable_partition(loops, std::identity(), &FaceLoops::Loop::isWinding);
    const Loops winding(loops.begin(), rest.begin());
    if (winding.size() == 2) {
      loops.erase(loops.begin(), rest.begin());
      return CombineWindingLoops(winding[0].points, winding[1].points);
    }
    // One winding loop, or more than two, gives no outline, and the face gets no regions.
    if (!winding.empty()) return std::nullopt;

    // Without winding loops, a face over both poles goes all round, unless a loop runs through the
    // poles and is itself the outline.
    if (loops_.coversBothPoles && !loops_.loopThroughPoles) return MakeBand(loops_.poleValues);
    if (IsRingTorus() && BXUtils().FaceGetPeriodicity(face_).first) return MakeBand({0, kTurn});
    const auto outer = FindOuterLoop();
    if (outer == loops.end()) return std::nullopt;
    UVLoop points = std::move(outer->points);
    loops.erase(outer);
    return points;
  }

  bool IsRingTorus() const { return type_ == QOR::GeometricFindGeometryTypeTorus && !hasPoles_; }

  Loops::iterator FindOuterLoop() {
    Loops& loops = loops_.loops;
    // With no loops this equals end(), which the caller tests.
    if (loops.size() < 2) return loops.begin();
    KernelTag tag = loops_.loopThroughPoles;
    if (!tag) BXUtils().FaceFindOuterLoop(face_, tag);
    const auto known = std::ranges::find(loops, tag, &FaceLoops::Loop::tag);
    if (tag && known != loops.end()) return known;
    auto outer = loops.begin();
    // A box that contains all the others replaces whatever is held when its turn comes, so one
    // pass is enough.
    for (auto loop = loops.begin(); loop != loops.end(); ++loop) {
      if (DoesBoxContainBox(loop->points.ComputeBoundingBox(), outer->points.ComputeBoundingBox())) outer = loop;
    }
    return outer;
  }

  // All round, between two values of v.
  UVLoop MakeBand(const std::pair<double, double>& ends) const {
    const auto [a, b] = ends;
    return UVLoop(sense_ ? std::vector<UV>{{kTurn, a}, {0, a}, {0, b}, {kTurn, b}}
                         : std::vector<UV>{{0, a}, {kTurn, a}, {kTurn, b}, {0, b}});
  }

  // What lies between two loops that go round the surface, one each way.
  std::optional<UVLoop> CombineWindingLoops(UVLoop first, UVLoop second) const {
    const bool isTorus = type_ == QOR::GeometricFindGeometryTypeTorus;
    // Loops that go round the tube get u and v swapped, so that the steps below can work in u, and
    // the outline is swapped back at the end.
    const bool windsInV = IsRingTorus() && !BXUtils().FaceGetPeriodicity(face_).first;
    if (windsInV) {
      first.SwapUVs();
      second.SwapUVs();
    }
    bool isFirstForward = true, isSecondForward = true;
    first.IsWindingInU(&isFirstForward);
    second.IsWindingInU(&isSecondForward);
    // Two loops that wind the same way cannot be joined into one outline.
    if (isFirstForward == isSecondForward) return std::nullopt;
    if (!isFirstForward) std::swap(first, second);
    AlignWindingLoopsAtSeam(first, second);

    UVLoop outer;
    const auto append = [&outer](const UVLoop& loop) {
      std::ranges::copy(loop.points, std::back_inserter(outer.points));
    };
    if (!isTorus) {
      // The backward loop runs from u = 2 pi to 0 and the forward one returns to 2 pi, so together
      // they close. On a cylinder, a backward loop at v = 0 and a forward one at v = 3 give the
      // box [0, 2 pi] by [0, 3].
      append(second);
      append(first);
      return outer;
    }
    // v comes round too: the points halfway tell on which side the face lies.
    const bool increasing = windsInV == sense_;
    // Between v = 1 and v = 5 the midpoint is 3 one way and about 6.14 the other way, over the
    // seam. Swapping u and v mirrors the loops, which is why windsInV reverses the choice.
    const double low = UVLoop::FindMidParam(first.points.front().v, second.points.back().v, increasing);
    const double high = UVLoop::FindMidParam(first.points.back().v, second.points.front().v, increasing);
    outer.points.push_back({0, low});
    append(first);
    outer.points.push_back({kTurn, high});
    append(second);
    if (windsInV) outer.SwapUVs();
    return outer;
  }

  // Without the cut, a piece from u = 6.0 over the seam to 0.3 would get a box 5.7 wide instead of
  // two that add up to 0.58.
  std::vector<UVLoop> SplitAtSeams(const UVLoop& loop) const {
    switch (type_) {
      case QOR::GeometricFindGeometryTypePlane:
        return {loop};
      case QOR::GeometricFindGeometryTypeTorus:
        return UVLoop::SplitUVLoopAtUSeamAndVSeam(loop);
      default:
        return UVLoop::SplitUVLoopAtUSeam(loop);
    }
  }

  std::vector<NormalisedFaceBoundary::Region> MakeRegions(const UVLoop& outer) const {
    std::vector<NormalisedFaceBoundary::Region> regions;
    for (const UVLoop& piece : SplitAtSeams(outer)) {
      if (!piece.IsEmpty()) regions.push_back({piece.ComputeBoundingBox(), {}});
    }
    for (const FaceLoops::Loop& loop : loops_.loops) {
      if (loop.points.IsEmpty()) continue;
      for (const UVLoop& piece : SplitAtSeams(loop.points)) {
        const AlignedBox hole = piece.ComputeBoundingBox();
        // A round outline is cut short between its points, so that a hole can reach beyond it.
        const auto around = std::ranges::find_if(
            regions, [&](const auto& region) { return regions.size() == 1 || DoesBoxContainBox(region.box, hole); });
        // With several regions, a hole that none of them contains is dropped.
        if (around != regions.end()) around->holes.push_back(hole);
      }
    }
    return regions;
  }

  const int face_;
  const QOR::GeometricFindGeometryType type_;
  const bool sense_;
  const bool hasPoles_;
  FaceLoops loops_;
};

double GetArea(const AlignedBox& box) { return (box.high.x - box.low.x) * (box.high.y - box.low.y); }

// What the regions of two boundaries share, in u and in v.
struct Spans {
  std::vector<Interval> u;
  std::vector<Interval> v;
};

void AddSharedSpans(const NormalisedFaceBoundary::Region& a, const NormalisedFaceBoundary::Region& b, Spans& spans) {
  AlignedBox shared;
  if (!IntersectBoxes(a.box, b.box, shared)) return;
  const auto liesInHole = [](const AlignedBox& box, const std::vector<AlignedBox>& holes) {
    return std::ranges::any_of(holes, [&box](const AlignedBox& hole) { return DoesBoxContainBox(hole, box); });
  };
  if (liesInHole(b.box, a.holes) || liesInHole(a.box, b.holes)) return;
  // A box of 1 by 4 inside one of 10 by 10 shares 4 percent of the larger and is dropped; one of 2
  // by 3 shares 6 percent and counts. A hole that covers just part of the other box does not
  // shorten the spans.
  if (GetArea(shared) <= kLeastSharedArea * std::max(GetArea(a.box), GetArea(b.box))) return;
  spans.u.push_back({shared.low.x, shared.high.x});
  spans.v.push_back({shared.low.y, shared.high.y});
}

// The middle of what is covered, also where that runs on over the seam.
double GetMiddle(const std::vector<Interval>& covered) {
  // Needs at least one interval, sorted and united. [0, 1] and [5, 2 pi] form one stretch from 5
  // to 7.28 with its middle at 6.14; the plain mean would give pi, on the far side.
  const double low = covered.front().low, high = covered.back().high;
  if (covered.size() < 2 || !IsZeroAngular(low) || !IsEqualAngular(high, kTurn)) return (low + high) / 2;
  const double middle = (covered.front().high + kTurn + covered.back().low) / 2;
  return middle > kTurn ? middle - kTurn : middle;
}

double MeasureOverlapSpans(const Spans& spans, const GeometryData& surface) {
  const std::vector<Interval> u = UnionIntervals(spans.u), v = UnionIntervals(spans.v);
  const double width = GetTotalWidth(u), height = GetTotalWidth(v);
  const double radius = surface.GetRadius();
  switch (surface.GetType()) {
    case QOR::GeometricFindGeometryTypeCylinder:
      return width * radius;
    case QOR::GeometricFindGeometryTypeCone: {
      const double angle = surface.GetHalfAngle();
      const double apex = (1 - radius) / std::tan(angle);  // v counts from the apex of the cone of radius 1
      // A length in v times the cosine is a length along the slope, and times the sine a distance
      // from the axis. The result is thus an arc round the axis at the middle v.
      return width * std::sin(angle) * ((v.front().low + v.back().high) / 2 - apex) * std::cos(angle);
    }
    case QOR::GeometricFindGeometryTypeTorus: {
      const double along = height * surface.GetMinorRadius();
      if (radius > surface.GetMinorRadius()) return along;
      // The first value is the arc round the axis at the middle v, where a cosine of 1 is the
      // outside of the tube; the second is the arc round the tube.
      return std::max(width * (radius + surface.GetMinorRadius() * std::cos(GetMiddle(v))), along);
    }
    case QOR::GeometricFindGeometryTypeSphere:
      // Circles of latitude shrink by the cosine: at latitude pi / 3, a radius of 2 leaves a
      // circle of radius 1.
      return std::max(width * radius * std::cos((v.front().low + v.back().high) / 2), height * radius);
    default:
      return std::max(width, height);
  }
}

}  // namespace

NormalisedFaceBoundary::NormalisedFaceBoundary(std::vector<Region> regions) : regions_(std::move(regions)) {
  // Starting from the first box keeps the origin out of the total when no region reaches it.
  if (!regions_.empty()) box_ = regions_.front().box;
  for (const auto& [box, holes] : regions_) {
    box_.low = {std::min(box_.low.x, box.low.x), std::min(box_.low.y, box.low.y), 0};
    box_.high = {std::max(box_.high.x, box.high.x), std::max(box_.high.y, box.high.y), 0};
  }
}

std::unique_ptr<NormalisedFaceBoundary> NormalisedFaceBoundary::Create(int face, const GeometryData& geometry) {
  // The comparison rests on the order of the enum's values.
  if (geometry.GetType() > QOR::GeometricFindGeometryTypeSphere) return nullptr;
  std::vector<Region> regions = RegionBuilder(face, geometry).Build();
  return regions.empty() ? nullptr : std::make_unique<NormalisedFaceBoundary>(std::move(regions));
}

double NormalisedFaceBoundary::ComputeOverlap(std::span<const NormalisedEntityBoundary* const> others,
                                              const GeometryData& geometry) const {
  Spans spans;
  for (const NormalisedEntityBoundary* const entity : others) {
    const auto& other = static_cast<const NormalisedFaceBoundary&>(*entity);
    AlignedBox shared;
    // A quick test to skip distant faces. The box also spans gaps between regions, so the regions
    // still have to be compared.
    if (!IntersectBoxes(box_, other.box_, shared)) continue;
    for (const Region& own : regions_) {
      for (const Region& theirs : other.regions_) AddSharedSpans(own, theirs, spans);
    }
  }
  // The spans of all others are gathered before they are measured, so what two of them cover
  // counts once. Spans in u and v are added in pairs, so testing u is enough.
  return spans.u.empty() ? 0 : MeasureOverlapSpans(spans, geometry);
}

}  // namespace VOVERAD019

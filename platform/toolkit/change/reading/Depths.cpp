/*
 * Counts how often a place lies within a body, and measures the volume of nets. At sends a
 * straight way out from the place and adds up the faces that it crosses; whether a crossing lies
 * within a face is told in turn by a way along its surface that counts the rims. Both counts carry
 * a flag that turns false where a way grazes something or hits an end, and then another way is
 * tried. Patches, boxes and rims are filled together by the constructor and share the index of the
 * face.
 */
#include "toolkit/change/reading/Depths.h"

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kAlongFace = 1e-6;  // sine below which a way does not tell whether it leaves

// The stretch of a way from a place that lies in a box; ends before it begins where that passes by.
Interval StretchIn(const Box& box, const Vec3& p, const Vec3& way) {
  Interval stretch{0, kEndless};
  for (int i = 0; i < 3; ++i) {
    // Dividing by zero would give no usable bounds here. Such a way stays at one height between
    // the two sides, so it is either out for good or not limited by them.
    if (way[i] == 0) {
      if (p[i] < box.low[i] || p[i] > box.high[i]) return {0, -1};
      continue;
    }
    const double a = (box.low[i] - p[i]) / way[i], b = (box.high[i] - p[i]) / way[i];
    // From x = 3 along -1 a box from 0 to 2 gives 3 and 1, so the stretch is 1 to 3. Along +1 it
    // gives -3 and -1, and as the stretch starts at 0 it ends up empty: the box lies behind.
    stretch = {std::max(stretch.low, std::min(a, b)), std::min(stretch.high, std::max(a, b))};
  }
  return stretch;
}
bool Passes(const Box& box, const Vec3& p, const Vec3& way) {
  const Interval stretch = StretchIn(box, p, way);
  return stretch.low <= stretch.high;
}

// Ways from a place that stay on the surface, beyond all that may bound a face of it.
std::vector<Vec3> StraightWays(const Surface& surface, const Vec3& p) {
  // A plane offers several ways, so that one which runs into a corner can be replaced. On a
  // cylinder only the lines along its axis stay on the surface, on a cone the one away from its
  // apex.
  if (const auto* plane = As<Plane>(surface))
    return {plane->frame.Around(0.3717), plane->frame.Around(1.9173), plane->frame.Around(4.1391)};
  if (const auto* cylinder = As<Cylinder>(surface)) return {cylinder->frame.z, -cylinder->frame.z};
  if (const auto* cone = As<Cone>(surface); cone && !SamePoint(p, cone->Apex())) return {Unit(p - cone->Apex())};
  return {};
}

// Whether the edges of a round face have moved past each other: they enclose it as seen from behind, and there it takes
// off what it would add.
bool IsInsideOut(const Patch& patch) {
  // A face that is enclosed neither way is left as it is.
  if (As<Plane>(patch.surface) || IsEnclosed(patch, SweepsOf(patch))) return false;
  const Patch behind{patch.surface, !patch.forward, patch.loops};
  return IsEnclosed(behind, SweepsOf(behind));
}

}  // namespace

// None runs along an axis, so that the ways do not lie in the faces of a block that stands square
// to the axes.
const std::array<Vec3, 4> Depths::kWaysOut{Unit({0.0131, 0.0273, 1}), Unit({1, 0.0317, -0.0189}),
                                           Unit({-0.0411, -1, 0.0233}), Unit({0.5719, 0.6173, -0.5407})};

double VolumeOf(const Net& net) {
  double volume = 0;
  // The faces must share one origin, or their parts would not add up to a volume.
  const Vec3 origin = net.vertices.empty() ? Vec3{} : net.vertices[0].point;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    volume += VolumeUnder(PatchOf(net, static_cast<int>(i)), origin).amount;
  return volume;
}

// Faces that stayed the same would cancel out, so only the others are measured: with 3 of 100
// faces changed that makes 3 in each net.
double VolumeGained(const Net& before, const Net& now) {
  const auto isSameEdge = [&](const Net::Fin& a, const Net::Fin& b) {
    // A face that is taken for changed although it is not, as when its loop starts at another fin,
    // only costs time: it is added once and taken off once.
    const Net::Edge &old = before.edges[a.edge], &edge = now.edges[b.edge];
    return a.forward == b.forward && old.forward == edge.forward && old.curve == edge.curve && old.t0 == edge.t0 &&
           old.t1 == edge.t1;
  };
  const auto isSameLoop = [&](const Net::Loop& a, const Net::Loop& b) {
    return std::ranges::equal(a.fins, b.fins, isSameEdge);
  };
  const auto isSame = [&](const Net::Face& a, const Net::Face& b) {
    return a.surface == b.surface && a.forward == b.forward && std::ranges::equal(a.loops, b.loops, isSameLoop);
  };
  std::map<int, int> places;  // of the faces before, by their tags
  for (std::size_t i = 0; i < before.faces.size(); ++i)
    if (before.faces[i].tag) places.emplace(before.faces[i].tag, static_cast<int>(i));

  // Used for both nets, since parts measured from different origins could not be set against each
  // other.
  const Vec3 origin = before.vertices.empty() ? Vec3{} : before.vertices[0].point;
  const auto volumeUnder = [&](const Net& net, std::size_t face) {
    return VolumeUnder(PatchOf(net, static_cast<int>(face)), origin).amount;
  };
  double volume = 0;
  std::vector<char> stays(before.faces.size());
  for (std::size_t i = 0; i < now.faces.size(); ++i) {
    const auto old = places.find(now.faces[i].tag);
    // An old face can stay only once. Where a cut left two faces with its tag, at most one matches
    // and the other is measured.
    if (old != places.end() && !stays[old->second] && isSame(before.faces[old->second], now.faces[i]))
      stays[old->second] = true;
    else
      volume += volumeUnder(now, i);
  }
  for (std::size_t i = 0; i < before.faces.size(); ++i)
    if (!stays[i]) volume -= volumeUnder(before, i);
  return volume;
}

Depths::Depths(const Net& net) {
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    patches_.push_back(PatchOf(net, static_cast<int>(i)));
    Patch& patch = patches_.back();
    // Turned before anything is counted, because Along takes the sign of a crossing from the
    // normal of the patch.
    if (IsInsideOut(patch)) patch.forward = !patch.forward;
    boxes_.push_back(BoxOf(patch));
    rims_.emplace_back();
    for (const std::vector<Arc>& loop : patches_.back().loops)
      for (const Arc& arc : loop) {
        rims_.back().push_back({arc.Start(), arc.End(), arc.curve->Class() == BX_CLASS_line,
                                arc.curve->Bounds(arc.within).Grown(kLinear), arc});
        boxes_.back().Add(rims_.back().back().box);
      }
    all_.Add(boxes_.back());
  }
  std::vector<double> sizes;
  for (const Box& box : boxes_) sizes.push_back(box.Diagonal());
  places_ = BoxGrid(BoxGrid::CellSizeFor(sizes));
  // Put under the index of the face, which Along uses again for patches and boxes.
  for (std::size_t i = 0; i < boxes_.size(); ++i) places_.Put(static_cast<int>(i), boxes_[i].Grown(kLinear));
}

int Depths::At(const Vec3& p) const {
  Count depth;
  for (const Vec3& way : kWaysOut) {
    // The first clear way decides. If none is, the count of the last one stands.
    depth = Along(p, way);
    if (depth.isClear) break;
  }
  return depth.number;
}

int Depths::CoverAt(int face, const Vec3& p) const { return Cover(face, p).number; }

bool Depths::IsAtRim(int face, const Vec3& p, double within) const {
  const Box about = Box::Around(p, within);
  return std::ranges::any_of(rims_[face], [&](const Rim& rim) {
    return rim.box.Meets(about) &&
           Distance(p, rim.arc.curve->Point(rim.arc.curve->Nearest(p, rim.arc.within))) < within;
  });
}

Depths::Count Depths::Along(const Vec3& p, const Vec3& way) const {
  const Line line(p, way);
  const double reach = 2 * all_.Diagonal() + 1;
  Count depth;
  const Interval within = StretchIn(all_.Grown(2 * kLinear), p, way);
  if (within.low > within.high) return depth;
  for (const int i : places_.Meeting(Box{}.Add(line.Point(within.low)).Add(line.Point(within.high)).Grown(kLinear))) {
    // The grid was asked with a box round the whole stretch, which for a slanting way holds much
    // that the way itself misses.
    if (!Passes(*places_.BoxOf(i), p, way)) continue;
    for (const CurveHit& hit : IntersectCurve(line, {0, reach}, *patches_[i].surface)) {
      const Count cover = Cover(i, hit.point);
      const double sine = Dot(way, patches_[i].NormalAt(hit.point));
      // Leaving counts 1 and entering -1. From inside a block the way only leaves, which makes 1;
      // from outside it enters and leaves, which makes 0.
      depth.number += (sine > 0 ? 1 : -1) * cover.number;
      // Grazing a surface does no harm where the face does not cover that place.
      depth.isClear &= cover.isClear && (cover.number == 0 || std::abs(sine) > kAlongFace);
    }
  }
  return depth;
}

Depths::Count Depths::Cover(int face, const Vec3& p) const {
  const Patch& patch = patches_[face];
  Count cover;
  for (const Vec3& way : StraightWays(*patch.surface, p)) {
    cover = CoverAlong(face, p, way);
    if (cover.isClear) return cover;
  }
  // On a plane the last count stands, though unclear. Other surfaces, also those without straight
  // ways, are decided by the kernel's HoldingOf.
  if (As<Plane>(patch.surface)) return cover;
  const Holding::Place place = HoldingOf(patch, p).place;
  return {place == Holding::In, place <= Holding::In};
}

Depths::Count Depths::CoverAlong(int face, const Vec3& p, const Vec3& way) const {
  const Vec3 normal = patches_[face].NormalAt(p);
  const Line line(p, way);
  // Reaches past the far side of the box even when the place lies well outside it.
  const double reach = 2 * boxes_[face].Diagonal() + Distance(p, boxes_[face].Centre()) + 1;
  Count cover;
  const bool isFlat = As<Plane>(patches_[face].surface) != nullptr;
  const Vec3 across = Cross(normal, way);
  // Straight edges are most of those that a way meets in a plane. False where it comes too near an end to tell.
  const auto countStraight = [&](const Rim& rim) {
    const Vec3 from = rim.start - p, to = rim.end - p;
    const double before = Dot(from, across), behind = Dot(to, across), rise = behind - before;
    // Returning false hands the edge on to the exact intersection, which also marks the count as
    // unclear if need be.
    if (std::min(std::abs(before), std::abs(behind)) < 2 * kLinear) return false;
    if ((before > 0) == (behind > 0)) return true;
    // Where the edge crosses the line of the way. With the way along x from the origin, an edge
    // from (2, -1) to (4, 1) has before = -1 and rise = 2, so it is met at 2 + 0.5 * 2 = 3 and
    // counts 1.
    const double ahead = Dot(from, way) - before / rise * Dot(to - from, way);
    if (std::abs(ahead) < 2 * kLinear || std::abs(rise) < 2 * kAlongFace * Distance(from, to)) return false;
    if (ahead > 0) cover.number += rise > 0 ? 1 : -1;
    return true;
  };
  const auto count = [&](const Rim& rim) {
    const Arc& arc = rim.arc;
    if ((isFlat && rim.isStraight && countStraight(rim)) || !Passes(rim.box, p, way)) return;
    for (const CurvesHit& hit : IntersectCurves(line, {0, reach}, *arc.curve, arc.within)) {
      // The face lies left of its rim, so this cross product points out of it. From within a hole
      // the way enters at -1 and leaves at 1, which makes 0.
      const double sine = Dot(way, Cross(arc.Tangent(hit.tb), normal));
      cover.number += sine > 0 ? 1 : -1;
      const bool isAtEnd = Distance(hit.point, arc.Start()) < kLinear || Distance(hit.point, arc.End()) < kLinear;
      // At a corner two edges may both count or neither, and a hit at the place itself means that
      // it lies on the rim.
      cover.isClear &= hit.ta > kLinear && !isAtEnd && std::abs(sine) > kAlongFace;
    }
  };
  constexpr std::size_t kMany = 64;
  // Strips are worth making only for many rims, and StripsOf works only on planes.
  if (rims_[face].size() < kMany || !isFlat) {
    for (const Rim& rim : rims_[face]) count(rim);
  } else {
    const Strips& strips = StripsOf(face, way);
    const double at = Dot(p, strips.across);
    if (!strips.all.Contains(at)) return cover;
    const double start = Dot(p, way) - kLinear;
    for (const Strips::Entry& entry : strips.entries[strips.IndexOf(at)]) {
      // Entries with the farthest end come first, so all that follow lie behind the place too.
      if (entry.end < start) break;
      if (entry.within.Contains(at)) count(rims_[face][entry.rim]);
    }
  }
  return cover;
}

const Depths::Strips& Depths::StripsOf(int face, const Vec3& way) const {
  auto& known = strips_[face];
  // The ways come from the plane by the same calculation each time, so comparing them exactly
  // finds them again.
  for (const auto& [along, strips] : known)
    if (along == way) return strips;
  // Taken from the plane without regard to how the face looks; places must therefore be measured
  // along strips.across, not along a normal of the face.
  const Vec3 across = Cross(As<Plane>(patches_[face].surface)->frame.z, way);
  std::vector<Strips::Entry> rims;
  double total = 0;
  Interval all{kEndless, -kEndless};
  for (const Rim& rim : rims_[face]) {
    const auto reachAlong = [&](const Vec3& axis) {
      const Vec3 half = (rim.box.high - rim.box.low) / 2;
      const double middle = Dot(rim.box.Centre(), axis);
      // How far a box reaches along a slanting axis: halves of (2, 1, 0) along (0.6, 0.8, 0) give
      // 1.2 + 0.8 = 2, and the tolerance on top.
      const double reach = std::abs(axis.x) * half.x + std::abs(axis.y) * half.y + std::abs(axis.z) * half.z + kLinear;
      return Interval{middle - reach, middle + reach};
    };
    const Interval within = reachAlong(across);
    rims.push_back({static_cast<int>(rims.size()), within, reachAlong(way).high});
    total += within.Length();
    all = {std::min(all.low, within.low), std::max(all.high, within.high)};
  }
  std::ranges::stable_sort(rims, std::greater(), &Strips::Entry::end);
  // As wide as a rim is on average, but not so narrow that there are many more strips than rims:
  // 100 rims with 50 in total across a breadth of 200 get a width of 2.
  Strips strips{across, all, std::max(total, all.Length()) / rims.size(), {}};
  strips.entries.resize(strips.IndexOf(all.high) + 1);
  // A rim goes into each strip that it touches, so looking into one is enough. Sorting came first,
  // which leaves the strips in order as well.
  for (const Strips::Entry& entry : rims)
    for (int strip = strips.IndexOf(entry.within.low); strip <= strips.IndexOf(entry.within.high); ++strip)
      strips.entries[strip].push_back(entry);
  return known.emplace_back(way, std::move(strips)).second;
}

}  // namespace toolkit

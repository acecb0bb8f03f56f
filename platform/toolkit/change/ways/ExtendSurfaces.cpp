// A surface that ends before its face goes on straight, as far as the faces have moved. What rolls over it goes on,
// too; only where that is not enough, blends do that stay.
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Ways.h"
#include "toolkit/report.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kLeastSine = 0.1;  // of edges flat enough to count as smooth where surfaces have to go on

// How far a surface has to go on to meet its neighbours again when both move by one: the sharper an edge, the farther.
double GrowthOf(const Shape& shape, int face) {
  double growth = 1;
  for (const Net::Loop& loop : shape.before.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const int other = shape.Sides()[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      const Net::Edge& edge = shape.before.edges[fin.edge];
      const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
      const Vec3 normal = OutwardAt(shape.before.faces[face], p), beside = OutwardAt(shape.before.faces[other], p);
      const double sine = Length(Cross(normal, beside));
      if (sine > kLeastSine) growth = std::max(growth, (1 + std::abs(Dot(normal, beside))) / sine);
    }
  return growth;
}

// How far a face has moved, or an edge is to go.
double LongestWay(const Shape& shape, const Guide& guide) {
  double way = 0;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i)) continue;
    const Surface& surface = *shape.wished.faces[i].surface;
    for (const Net::Loop& loop : shape.before.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Vec3 p = shape.before.edges[fin.edge].curve->Point(shape.before.edges[fin.edge].t0);
        way = std::max(way,
                       Distance(p, shape.motions[i] ? shape.motions[i]->Point(p) : surface.Point(surface.Nearest(p))));
      }
  }
  for (const Net::Edge& edge : shape.before.edges) {
    const auto found = guide.edges.find(edge.tag);
    if (found == guide.edges.end()) continue;
    const Guide::EdgeWish& wish = found->second;
    for (const double share : {0.0, 0.5, 1.0}) {
      const Vec3 p = edge.curve->Point(IntervalOf(edge).At(share));
      if (wish.boundary) way = std::max(way, wish.boundary->DistanceTo(p));
      if (wish.curve) way = std::max(way, Distance(p, wish.curve->Point(wish.curve->Nearest(p))));
    }
  }
  return way;
}

// Only surfaces that were too small for their faces, or for what rolls over them, stay larger, and stand in the report.
void TellExtensions(const std::map<int, SurfacePtr>& ended, Net& placed) {
  for (const auto& [face, old] : ended) {
    const Domain domain = old->Parameters();
    const SurfacePtr& larger = placed.faces[face].surface;
    const bool isRolledOver = std::ranges::any_of(placed.faces, [&](const Net::Face& other) {
      const auto* blend = As<BlendSurface>(other.surface);
      return blend && (blend->surfaces[0] == larger || blend->surfaces[1] == larger);
    });
    const Domain whole = larger->Parameters();
    const UvBox needed = isRolledOver ? UvBox{whole.u, whole.v} : UvBoxOf(PatchOf(placed, face));
    const auto reaches = [](const Range& range, const Interval& wanted) {
      return range.periodic || (range.Contains(wanted.low, 1e-9) && range.Contains(wanted.high, 1e-9));
    };
    if (reaches(domain.u, needed.u) && reaches(domain.v, needed.v))
      placed.faces[face].surface = old;
    else
      ReportExtension(placed.faces[face].tag, {domain.u, domain.v}, needed);
  }
}

bool Extend(Case& change, bool withBlends) {
  const Shape& shape = change.shape;
  constexpr double kMargin = 1.5;
  const double way = LongestWay(shape, change.task.guide);
  Net placed = shape.wished;
  std::map<int, SurfacePtr> ended;  // with the surface that each had
  std::vector<int> rolledOn;
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    SurfacePtr& surface = placed.faces[i].surface;
    const Domain domain = surface->Parameters();
    const auto ends = [](const Range& range) { return std::isfinite(range.Length()) && !range.periodic; };
    const bool isEndless = surface->Class() < BX_CLASS_bsurf || (!ends(domain.u) && !ends(domain.v));
    if (isEndless || change.task.blends.Has(static_cast<int>(i))) continue;
    if (withBlends && As<BlendSurface>(surface)) {
      rolledOn.push_back(static_cast<int>(i));
      continue;
    }
    const double growth = GrowthOf(shape, static_cast<int>(i));
    Jet jet;
    surface->Evaluate({domain.u.Finite().Middle(), domain.v.Finite().Middle()}, 1, jet);
    const auto grown = [&](const Range& range, const Vec3& rate) {
      const double more = ends(range) ? kMargin * growth * way / std::max(Length(rate), kLinear) : 0;
      return Interval{range.low - more, range.high + more};
    };
    const SurfacePtr larger = MakeExtended(surface, {grown(domain.u, jet.u), grown(domain.v, jet.v)});
    if (!larger) {
      change.clashes.Know(
          {"a surface cannot go on as far as its face has to", {shape.before.faces[i].tag}, KYM::Error::CannotExtend});
      continue;
    }
    ended[static_cast<int>(i)] = std::exchange(surface, larger);
  }
  if (ended.empty() || (withBlends && rolledOn.empty())) return false;
  Motions motions = shape.motions;
  Blends blends(shape.before, placed, motions);
  blends.AddAll(change.task.blends);
  for (const int blend : rolledOn) blends.Add(blend, {});
  try {
    blends.Roll();
  } catch (const Refusal&) {
    return false;
  }
  if (!Placement(shape.before, placed, motions, change.task.guide).Run()) return false;
  TellExtensions(ended, placed);
  return change.builder.Finish({std::move(placed)}, {});
}

}  // namespace

bool ExtendSurfaces(Case& change) { return Extend(change, false) || Extend(change, true); }

}  // namespace toolkit

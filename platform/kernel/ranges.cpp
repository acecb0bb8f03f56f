#include <optional>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Reach.h"

using namespace kernel;

namespace {

const Vec3* PointIn(const Geometry& geometry) { return std::get_if<Vec3>(&geometry.value); }
const Curve* CurveIn(const Geometry& geometry) {
  const CurvePtr* curve = std::get_if<CurvePtr>(&geometry.value);
  return curve ? curve->get() : nullptr;
}
const Surface* SurfaceIn(const Geometry& geometry) {
  const SurfacePtr* surface = std::get_if<SurfacePtr>(&geometry.value);
  return surface ? surface->get() : nullptr;
}

Target TargetOf(int geom) {
  const Geometry& geometry = TheModel().Get<Geometry>(geom);
  if (const Vec3* point = PointIn(geometry)) return TargetAt(*point, geom);
  if (const Curve* curve = CurveIn(geometry)) return TargetOn(*curve, curve->Parameters(), geom);
  const Surface& surface = *SurfaceIn(geometry);
  const Domain domain = surface.Parameters();
  return TargetOn(surface, {domain.u, domain.v}, geom);
}

BX_RANGE_end_s ToBX(const Gap::End& end) { return {end.entity, kernel::ToBX(end.point), {end.at.u, end.at.v}}; }
BX_RANGE_2_s ToBX(const Gap& gap) { return {gap.distance, {ToBX(gap.ends[0]), ToBX(gap.ends[1])}}; }

template <class Range>
void PutRange(const Gap& gap, const Range& answer, int* found, Range* range) {
  const bool isFound = std::isfinite(gap.distance);
  Put(found, int(isFound ? BX::RangeResult::Found : BX::RangeResult::NotFound));
  if (isFound) Put(range, answer);
}

// No single nearest parameter: the distance stays the same on the way, as from the axis of a circle.
template <class Evaluate>
bool IsAmbiguous(const Vec3& p, double distance, const Evaluate& beside) {
  for (const double step : {-0.5, 0.25, 1.0})
    if (std::abs(Distance(p, beside(step)) - distance) > kLinear) return false;
  return distance > kLinear;
}

std::vector<BX_RANGE_local_s> LocalRanges(int geom, const Vec3& p) {
  const Geometry& geometry = TheModel().Get<Geometry>(geom);
  std::vector<BX_RANGE_local_s> ranges;
  const auto add = [&](const Vec3& q, double u, double v, bool isAmbiguous) {
    ranges.push_back({Distance(p, q), {geom, kernel::ToBX(q), {u, v}}, BX_LOGICAL_t(isAmbiguous)});
  };
  if (const Vec3* point = PointIn(geometry)) add(*point, 0, 0, false);
  if (const Curve* curve = CurveIn(geometry)) {
    const kernel::Range range = curve->Parameters();
    std::vector<double> feet = curve->Feet(p, range);
    if (feet.empty()) feet.push_back(curve->Nearest(p));
    if (!range.periodic)
      for (const double end : {range.low, range.high})
        if (std::isfinite(end) &&
            std::none_of(feet.begin(), feet.end(), [&](double t) { return std::abs(t - end) < kLinear; }))
          feet.push_back(end);
    for (const double t : feet) {
      const Vec3 q = curve->Point(t);
      const double reach = range.periodic ? range.Length() / 4 : 0;
      add(q, t, 0, reach > 0 && IsAmbiguous(p, Distance(p, q), [&](double s) { return curve->Point(t + s * reach); }));
    }
  }
  if (const Surface* surface = SurfaceIn(geometry)) {
    std::vector<Uv> feet = surface->Feet(p);
    if (feet.empty()) feet.push_back(surface->Nearest(p));
    const Domain domain = surface->Parameters();
    for (const Uv at : feet) {
      const Vec3 q = surface->Point(at);
      const auto stays = [&](const kernel::Range& range, bool inU) {
        const double reach = range.periodic ? range.Length() / 4 : 0;
        return reach > 0 && IsAmbiguous(p, Distance(p, q), [&](double s) {
                 return surface->Point(inU ? Uv{at.u + s * reach, at.v} : Uv{at.u, at.v + s * reach});
               });
      };
      add(q, at.u, at.v, stays(domain.u, true) || stays(domain.v, false));
    }
  }
  std::stable_sort(ranges.begin(), ranges.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
  return ranges;
}

bool AreCoincident(const Geometry& a, const Geometry& b) {
  // By kind: point, curve, surface.
  if (a.value.index() > b.value.index()) return AreCoincident(b, a);
  if (const Vec3* p = PointIn(a)) {
    if (const Vec3* q = PointIn(b)) return Distance(*p, *q) <= kLinear;
    if (const Curve* curve = CurveIn(b)) return Distance(*p, curve->Point(curve->Nearest(*p))) <= kLinear;
    return std::abs(SurfaceIn(b)->Height(*p)) <= kLinear;
  }
  if (const Curve* curve = CurveIn(a)) {
    if (const Curve* other = CurveIn(b)) return Coincident(*curve, *other);
    const kernel::Range range = curve->Parameters();
    const Interval within = std::isfinite(range.Length()) ? Interval(range) : Interval{-500, 500};
    return LiesOn(*curve, within, *SurfaceIn(b));
  }
  return Coincident(*SurfaceIn(a), *SurfaceIn(b)) != Facing::No;
}

Box BoxOfTopol(int topol, const View& view) {
  const Model& model = TheModel();
  Box box;
  if (const Body* body = model.Find<Body>(topol)) {
    for (const int edge : Items(model, kEdges, *body)) box.Add(BoxOfEdge(model, edge, view));
    // Planes do not reach beyond their edges.
    for (const int face : Items(model, kFaces, *body)) {
      const SurfacePtr& surface = SurfaceOf(model, model.Get<Face>(face));
      if (surface && surface->Class() != BX_CLASS_plane) box.Add(BoxOfFace(model, face, view));
    }
    for (const int vertex : Items(model, kVertices, *body))
      if (model.Get<Vertex>(vertex).point) box.Add(view.Local(PointOf(model, vertex)));
  } else if (model.Find<Face>(topol)) {
    box = BoxOfFace(model, topol, view);
  } else if (const Loop* loop = model.Find<Loop>(topol)) {
    for (const int fin : FinsIn(model, *loop)) box.Add(BoxOfEdge(model, model.Get<Fin>(fin).edge, view));
    if (loop->vertex) box.Add(view.Local(PointOf(model, loop->vertex)));
  } else if (model.Find<Edge>(topol)) {
    box = BoxOfEdge(model, topol, view);
  } else {
    model.Get<Vertex>(topol);
    box.Add(view.Local(PointOf(model, topol)));
  }
  Require(!box.IsEmpty(), BX::Error::CannotDo);
  return box;
}

struct Mass {
  Vec3 origin;  // of the moments: near what is measured, as far from the world's origin little is left of its size
  Moments moments;
  double periphery = 0;
};

Vec3 PlaceOn(const Patch& patch) {
  for (const std::vector<Arc>& loop : patch.loops)
    if (!loop.empty()) return loop.front().Start();
  return patch.surface ? patch.surface->Point(patch.surface->Nearest({})) : Vec3{};
}

// Faces by their area; solids by their volume, with their area as the periphery. Mostly only the amount is wanted.
Mass MassOf(std::span<const int> topols, bool onlyAmount) {
  const Model& model = TheModel();
  std::optional<Mass> begun;
  const auto add = [&](const Patch& patch, auto measure) -> Mass& {
    if (!begun) begun = Mass{.origin = PlaceOn(patch)};
    begun->moments += measure(patch, begun->origin);
    return *begun;
  };
  for (const int topol : topols) {
    if (const Body* body = model.Find<Body>(topol)) {
      Require(body->faces.first, BX::Error::CannotDo);
      for (const int face : Items(model, kFaces, *body)) {
        const Patch patch = PatchOf(model, face);
        if (body->type != BX::BodyType::Solid)
          add(patch, AreaOf);
        else
          add(patch, VolumeUnder).periphery += AreaOf(patch).amount;
      }
      continue;
    }
    const Patch patch = PatchOf(model, topol);
    Require(patch.surface, BX::Error::CannotDo);
    if (onlyAmount) {
      add(patch, [](const Patch& face, const Vec3&) { return Moments{SizeOf(face)}; });
      continue;
    }
    Mass& mass = add(patch, AreaOf);
    for (const auto& loop : patch.loops)
      for (const Arc& arc : loop) mass.periphery += arc.curve->ArcLength(arc.within);
  }
  return begun.value_or(Mass{});
}

}  // namespace

int BX_GEOM_range(int a, int b, const BX_GEOM_range_o_s* options, int* found, BX_RANGE_2_s* range) {
  return Ask(__func__, [&] {
    Target targets[2] = {TargetOf(a), TargetOf(b)};
    for (int i = 0; options && i < 2; ++i)
      if (options->ends[i].bounded && options->ends[i].boundClass == BX::RangeBound::Uvbox && targets[i].surface)
        targets[i].piece = FromBX(options->ends[i].uvbox);
    const std::vector<Gap> gaps = GapsBetween(targets[0], targets[1]);
    const Gap gap = gaps.empty() ? Gap() : gaps.front();
    PutRange(gap, ToBX(gap), found, range);
  });
}

int BX_GEOM_range_local(int a, int b, const BX_GEOM_range_local_o_s*, int* count, BX_RANGE_2_s** ranges) {
  return Ask(__func__, [&] {
    std::vector<BX_RANGE_2_s> answers;
    for (const Gap& gap : GapsBetween(TargetOf(a), TargetOf(b))) answers.push_back(ToBX(gap));
    HandOut(answers, count, ranges);
  });
}

int BX_GEOM_range_vector(int geom, const BX_VECTOR_s* position, const BX_GEOM_range_vector_o_s*, int* found,
                         BX_RANGE_1_s* range) {
  return Ask(__func__, [&] {
    Require(position);
    const Vec3 p = FromBX(*position);
    const Geometry& geometry = TheModel().Get<Geometry>(geom);
    Gap gap;
    Gap::End& end = gap.ends[0] = {geom, {}, {}};
    if (const Vec3* point = PointIn(geometry)) end.point = *point;
    if (const Curve* curve = CurveIn(geometry)) end.at.u = curve->Nearest(p), end.point = curve->Point(end.at.u);
    if (const Surface* surface = SurfaceIn(geometry)) end.at = surface->Nearest(p), end.point = surface->Point(end.at);
    gap.distance = Distance(p, end.point);
    PutRange(gap, BX_RANGE_1_s{gap.distance, ToBX(end)}, found, range);
  });
}

int BX_GEOM_range_local_vector(int geom, const BX_VECTOR_s* position, const BX_GEOM_range_local_vector_o_s*, int* count,
                               BX_RANGE_local_s** ranges) {
  return Ask(__func__, [&] {
    Require(position);
    HandOut(LocalRanges(geom, FromBX(*position)), count, ranges);
  });
}

int BX_TOPOL_range_vector(int topol, const BX_VECTOR_s* position, const BX_TOPOL_range_vector_o_s*, int* found,
                          BX_RANGE_1_s* range) {
  return Ask(__func__, [&] {
    Require(position);
    const Gap gap = LeastGap(TheModel(), std::span(&topol, 1), TargetAt(FromBX(*position)));
    PutRange(gap, BX_RANGE_1_s{gap.distance, ToBX(gap.ends[0])}, found, range);
  });
}

int BX_TOPOL_range_array(int countA, const int* a, int countB, const int* b, const BX_TOPOL_range_o_s*, int* found,
                         BX_RANGE_2_s* range) {
  return Ask(__func__, [&] {
    const Gap gap = LeastGap(TheModel(), Given(countA, a), Given(countB, b));
    PutRange(gap, ToBX(gap), found, range);
  });
}

int BX_TOPOL_range_geom_array(int count, const int* topols, int geom, const BX_TOPOL_range_geom_o_s*, int* found,
                              BX_RANGE_2_s* range) {
  return Ask(__func__, [&] {
    const Gap gap = LeastGap(TheModel(), Given(count, topols), TargetOf(geom));
    PutRange(gap, ToBX(gap), found, range);
  });
}

int BX_GEOM_is_coincident(int a, int b, BX_LOGICAL_t* isCoincident) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    Put(isCoincident, BX_LOGICAL_t(AreCoincident(model.Get<Geometry>(a), model.Get<Geometry>(b))));
  });
}

int BX_TOPOL_find_box(int topol, BX_BOX_s* box) {
  return Ask(__func__, [&] { Put(box, kernel::ToBX(BoxOfTopol(topol, {}))); });
}

int BX_TOPOL_find_nabox(int count, const int* topols, const int* transfs, const BX_TOPOL_find_nabox_o_s* options,
                        BX_NABOX_s* box) {
  return Ask(__func__, [&] {
    const Frame frame = FromBX(Chosen(options).frame);
    const std::span<const int> given = Given(count, topols);
    Box whole;
    for (std::size_t i = 0; i < given.size(); ++i) {
      View view{frame, {}};
      if (transfs && transfs[i]) view.moved = *TheModel().Get<TransformItem>(transfs[i]).value;
      whole.Add(BoxOfTopol(given[i], view));
    }
    Require(!whole.IsEmpty());
    Put(box, BX_NABOX_s{kernel::ToBX(frame), kernel::ToBX(whole.low), kernel::ToBX(whole.high)});
  });
}

int BX_TOPOL_eval_mass_props(int count, const int* topols, double accuracy, const BX_TOPOL_eval_mass_props_o_s*,
                             double* amount, double* mass, BX_VECTOR_s* centre, double inertia[9], double* periphery) {
  return Ask(__func__, [&] {
    Require(count > 0 && accuracy >= 0 && accuracy <= 1);
    const Mass all = MassOf(Given(count, topols), !centre && !inertia && !periphery);
    const Moments& m = all.moments;
    Require(m.amount > 0, BX::Error::CannotDo);
    const Vec3 c = m.first / m.amount;
    Put(amount, m.amount);
    Put(mass, m.amount);
    Put(centre, kernel::ToBX(all.origin + c));
    Put(periphery, all.periphery);
    if (!inertia) return;
    // About the centre.
    const double xx = m.xx - m.amount * c.x * c.x, yy = m.yy - m.amount * c.y * c.y, zz = m.zz - m.amount * c.z * c.z;
    const double xy = m.xy - m.amount * c.x * c.y, yz = m.yz - m.amount * c.y * c.z, zx = m.zx - m.amount * c.z * c.x;
    const double rows[9] = {yy + zz, -xy, -zx, -xy, xx + zz, -yz, -zx, -yz, xx + yy};
    std::copy(rows, rows + 9, inertia);
  });
}

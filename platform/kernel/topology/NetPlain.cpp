#include <map>

#include "kernel/topology/Net.h"

namespace kernel {
namespace {

bool HasLabels(const Entity& entity) { return entity.attributes.first || entity.memberships.first; }

// Whether an item, or what it comes from, has such a record in the model.
template <class Record, class Item, class Test>
bool HasRecord(const Item& item, const Test& test) {
  const auto isSuch = [&](int tag) {
    const Record* record = tag ? TheModel().Find<Record>(tag) : nullptr;
    return record && test(*record);
  };
  return isSuch(item.tag) || std::ranges::any_of(item.from, isSuch);
}

// The direction that a surface has of its own; null without one.
const Vec3* DirectionOf(const SurfacePtr& surface) {
  if (const auto* plane = As<Plane>(surface)) return &plane->frame.z;
  if (const auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame.z;
  if (const auto* cone = As<Cone>(surface)) return &cone->frame.z;
  const auto* torus = As<Torus>(surface);
  return torus ? &torus->frame.z : nullptr;
}

// The place next to one that lies on all of the surfaces; where they touch each other, amid them.
Vec3 PlaceOn(const std::vector<SurfacePtr>& surfaces, const Vec3& from) {
  constexpr double kSlack = 1e-9;
  Vec3 place = from;
  for (int round = 0; round < 4; ++round) {
    Vec3 rows[3]{{kSlack, 0, 0}, {0, kSlack, 0}, {0, 0, kSlack}}, sums, step;
    double off = 0;
    for (const SurfacePtr& surface : surfaces) {
      Vec3 normal;
      const double height = surface->Height(place, &normal);
      for (int i = 0; i < 3; ++i) rows[i] += normal[i] * normal;
      sums -= height * normal;
      off = std::max(off, std::abs(height));
    }
    if (off < kLinear / 1000 || !Solve(rows, sums, step)) break;
    place += step;
  }
  return Distance(place, from) < kLinear ? place : from;
}

// Places tell directions less exactly than those are compared, the less the closer they lie to each other.
class Directions {
 public:
  void Add(const Vec3& unit) {
    if (std::ranges::none_of(known_, [&](const Vec3& known) { return Length(Cross(known, unit)) < kExact; }))
      known_.push_back(unit);
  }
  // Turned about the middle of the places on it, as long as they stay on it.
  SurfacePtr Settled(const SurfacePtr& surface, const std::vector<Vec3>& places, const Vec3& middle) {
    const Vec3* const own = DirectionOf(surface);
    if (!own) return surface;
    SurfacePtr settled = surface;
    const auto turn = [&](const Vec3& from, const Vec3& to) {
      const Vec3 axis = Cross(from, to);
      if (Length(axis) < kExact) return true;
      const SurfacePtr turned = settled->Transformed(Transform::Rotation(middle, axis, std::asin(Length(axis))));
      if (!std::ranges::all_of(places, [&](const Vec3& p) { return std::abs(turned->Height(p)) < kLinear / 2; }))
        return false;
      settled = turned;
      return true;
    };
    for (const Vec3& known : known_)
      if (Length(Cross(*own, known)) < kSmooth && turn(*own, Dot(*own, known) < 0 ? -known : known)) return settled;
    for (const Vec3& known : known_) {
      const Vec3 unit = *DirectionOf(settled);
      if (const double along = Dot(unit, known); std::abs(along) < kSmooth) turn(unit, Unit(unit - along * known));
    }
    known_.push_back(*DirectionOf(settled));
    return settled;
  }

 private:
  static constexpr double kExact = kAngular / 10;
  std::vector<Vec3> known_;
};

}  // namespace

PlainForms::PlainForms(const Net& net, Whose whose) {
  const Model& model = TheModel();
  const auto isFree = [](const SurfacePtr& surface) { return surface && surface->Class() >= BX_CLASS_bsurf; };
  const auto staysFace = [&](const Face& face) { return whose == New && isFree(SurfaceOf(model, face)); };
  const auto staysEdge = [&](const Edge& edge) {
    if (whose == New) return As<BCurve>(CurveOf(model, edge)) != nullptr;
    return HasLabels(edge) || (edge.curve && HasLabels(model.Get<Geometry>(edge.curve)));
  };
  // In wires and sheets lie the curves that somebody has drawn, and what was swept from them.
  const bool isSolid = (net.body ? model.Get<Body>(net.body).type : net.type) == BX::BodyType::Solid;
  std::map<SurfacePtr, PlainSurface> found;  // faces on one surface stay on one
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const SurfacePtr& surface = net.faces[i].surface;
    if (!isFree(surface) || (!isSolid && !As<BSurface>(surface)) || HasRecord<Face>(net.faces[i], staysFace)) continue;
    const auto [at, isNew] = found.try_emplace(surface);
    if (isNew) at->second = PlainSurfaceOf(*surface);
    if (at->second.surface) faces.push_back({int(i), at->second});
  }
  // Who has written a face of a sheet as a spline has not drawn its edges either.
  std::vector<char> isWritten(net.edges.size(), isSolid);
  for (const auto& [i, plain] : faces)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) isWritten[fin.edge] = true;
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto* spline = As<BCurve>(net.edges[i].curve);
    if (!isWritten[i] || !spline || HasRecord<Edge>(net.edges[i], staysEdge)) continue;
    if (const auto plain = PlainPieceOf(*spline, IntervalOf(net.edges[i]))) edges.push_back({int(i), *plain});
  }
}

PlainForms PlainForms::Settled(const Net& net) const {
  struct Settling {
    SurfacePtr surface;
    std::vector<Vec3> places;
    Box box;
  };
  std::vector<Settling> surfaces;
  std::map<SurfacePtr, int> order;
  std::vector<char> isNew(net.faces.size());
  std::vector<CurvePiece> pieces;
  for (const Net::Edge& edge : net.edges) pieces.push_back({edge.curve, IntervalOf(edge)});
  for (const auto& [i, plain] : edges) pieces[i] = plain;
  for (const auto& [i, plain] : faces) {
    isNew[i] = true;
    const auto [at, isFirst] = order.try_emplace(plain.surface, int(surfaces.size()));
    if (isFirst) surfaces.push_back({plain.surface});
    Settling& own = surfaces[at->second];
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins)
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0})
          own.places.push_back(pieces[fin.edge].curve->Point(pieces[fin.edge].interval.At(share)));
  }
  Directions directions;
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (const Vec3* direction = isNew[i] ? nullptr : DirectionOf(net.faces[i].surface)) directions.Add(*direction);
  // The largest tell theirs best.
  for (Settling& own : surfaces)
    for (const Vec3& place : own.places) own.box.Add(place);
  std::ranges::stable_sort(surfaces, std::greater(), [](const Settling& own) {
    return own.box.IsEmpty() ? 0 : Distance(own.box.low, own.box.high);
  });
  std::map<SurfacePtr, SurfacePtr> settled;
  for (const Settling& own : surfaces)
    settled[own.surface] =
        own.places.empty() ? own.surface : directions.Settled(own.surface, own.places, own.box.Centre());
  PlainForms forms = *this;
  for (auto& [i, plain] : forms.faces) plain.surface = settled[plain.surface];
  forms.SettlePlaces(net);
  return forms;
}

// Corners and edges come to lie where the faces meet: what they were off would be missing in each later change.
void PlainForms::SettlePlaces(const Net& net) {
  std::vector<SurfacePtr> surfaces;
  for (const Net::Face& face : net.faces) surfaces.push_back(face.surface);
  for (const auto& [i, plain] : faces) surfaces[i] = plain.surface;
  std::vector<std::vector<SurfacePtr>> atEdges(net.edges.size()), atVertices(net.vertices.size());
  const auto add = [](std::vector<SurfacePtr>& known, const SurfacePtr& surface) {
    if (std::ranges::find(known, surface) == known.end()) known.push_back(surface);
  };
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        add(atEdges[fin.edge], surfaces[i]);
        for (const int vertex : {net.edges[fin.edge].start, net.edges[fin.edge].end})
          if (vertex >= 0) add(atVertices[vertex], surfaces[i]);
      }
  // Where an edge keeps its curve, its ends stay.
  std::vector<char> isPlain(net.edges.size()), stays(net.vertices.size());
  for (const auto& [i, plain] : edges) isPlain[i] = true;
  for (std::size_t i = 0; i < net.edges.size(); ++i)
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (vertex >= 0 && !isPlain[i]) stays[vertex] = true;
  std::vector<Vec3> points;
  for (std::size_t i = 0; i < net.vertices.size(); ++i) {
    const Vec3& point = net.vertices[i].point;
    points.push_back(stays[i] ? point : PlaceOn(atVertices[i], point));
    if (points.back() != point) vertices.push_back({int(i), points.back()});
  }
  for (auto& [i, plain] : edges) {
    const Net::Edge& edge = net.edges[i];
    const int from = edge.forward ? edge.start : edge.end, to = edge.forward ? edge.end : edge.start;
    constexpr int kPieces = 8;
    std::vector<Vec3> places;
    double off = 0;
    for (int k = 0; k <= kPieces; ++k) {
      const int vertex = k == 0 ? from : k == kPieces ? to : -1;
      const Vec3 place = plain.curve->Point(plain.interval.At(double(k) / kPieces));
      places.push_back(vertex >= 0 ? points[vertex] : PlaceOn(atEdges[i], place));
      off = std::max(off, Distance(place, places.back()));
    }
    if (off < kLinear / 100) continue;
    const auto settled = PlainPieceThrough(places);
    if (settled && settled->curve->Class() == plain.curve->Class()) plain = *settled;
  }
}

void PlainForms::PutInto(Net& net) const {
  for (const auto& [i, point] : vertices) net.vertices[i].point = point;
  for (const auto& [i, plain] : faces) {
    net.faces[i].surface = plain.surface;
    net.faces[i].forward = net.faces[i].forward != plain.isTurned;
  }
  for (const auto& [i, plain] : edges) {
    net.edges[i].curve = plain.curve;
    net.edges[i].t0 = plain.interval.low, net.edges[i].t1 = plain.interval.high;
  }
}

}  // namespace kernel

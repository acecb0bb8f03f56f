#include <array>
#include <map>
#include <numeric>
#include <set>

#include "kernel/topology/Net.h"

// Places tell directions less exactly than those are compared, the less the closer they lie to each other. Here faces
// and axes of read bodies get directions in common, as far as their places leave it open.

namespace kernel {
namespace {

// The direction that a surface has of its own; null without one.
const Vec3* DirectionOf(const SurfacePtr& surface) {
  if (const auto* plane = As<Plane>(surface)) return &plane->frame.z;
  if (const auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame.z;
  if (const auto* cone = As<Cone>(surface)) return &cone->frame.z;
  const auto* torus = As<Torus>(surface);
  return torus ? &torus->frame.z : nullptr;
}

// Neither parallel nor square, but nearly.
bool Leans(const Vec3& a, const Vec3& b) {
  const double lean = std::min(Length(Cross(a, b)), std::abs(Dot(a, b)));
  return lean > kAngular && lean < kSmooth;
}

// By how much a cone opens more or less than a plane leans to its axis; far from 0 where they do not touch.
double DraftOff(const SurfacePtr& one, const SurfacePtr& other) {
  const auto* cone = As<Cone>(one);
  const auto* plane = As<Plane>(other);
  return cone && plane ? std::abs(Dot(cone->frame.z, plane->frame.z)) - cone->sin : 1;
}

// Finds what is nearly parallel among thousands: that lies as far along any one way.
template <class Item>
class ByDirection {
 public:
  void Add(const Vec3& unit, const Item& item) { items_.insert({HeightOf(unit), item}); }
  template <class Test>
  const Item* Find(const Vec3& unit, const Test& test) const {
    const double height = HeightOf(unit);
    for (auto at = items_.lower_bound(height - kSmooth); at != items_.end() && at->first < height + kSmooth; ++at)
      if (test(at->second)) return &at->second;
    return nullptr;
  }

 private:
  static double HeightOf(const Vec3& unit) { return std::abs(Dot(unit, Vec3{0.5377, 0.3219, 0.7793})); }
  std::multimap<double, Item> items_;
};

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

struct Settling {
  SurfacePtr surface;
  std::vector<Vec3> places;  // on its edges
  Box box;
  bool isNamed = false;

  // Turned about the middle of the places on it; null when they do not stay on it.
  SurfacePtr Along(const Vec3& unit) const {
    const Vec3& own = *DirectionOf(surface);
    const Vec3 axis = Cross(own, Dot(own, unit) < 0 ? -unit : unit);
    if (Length(axis) < kAngular / 10) return surface;
    if (Length(axis) > kSmooth) return nullptr;
    const SurfacePtr turned =
        surface->Transformed(Transform::Rotation(box.Centre(), Unit(axis), std::asin(Length(axis))));
    return StaysOn(*turned) ? turned : nullptr;
  }
  bool StaysOn(const Surface& other) const {
    return std::ranges::all_of(places, [&](const Vec3& place) {
      return std::abs(other.Height(place)) < std::max(kLinear / 2, std::abs(surface->Height(place)));
    });
  }
};

// Cones that run smoothly into planes, as round corners between drafted walls do, with each of these.
std::vector<std::pair<int, int>> DraftedCorners(const std::vector<Settling>& surfaces,
                                                const std::vector<std::pair<int, int>>& meeting) {
  std::vector<std::pair<int, int>> corners;
  for (const auto& [i, k] : meeting)
    for (const auto& [corner, wall] : {std::pair(i, k), std::pair(k, i)})
      if (std::abs(DraftOff(surfaces[corner].surface, surfaces[wall].surface)) < kSmooth)
        corners.push_back({corner, wall});
  return corners;
}

// What several surfaces have in common.
struct Direction {
  Vec3 unit;
  std::vector<int> surfaces;
  std::vector<int> square;  // to it, of faces that meet these
  bool isSettled = false;
};

class Directions {
 public:
  Directions(std::vector<Settling>& surfaces, const std::vector<std::pair<int, int>>& meeting)
      : surfaces_(surfaces), directionOf_(surfaces.size(), -1) {
    // The largest tell theirs best.
    std::vector<int> order(surfaces.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](int i) { return surfaces[i].box.Diagonal(); });
    ByDirection<int> known;
    for (const int i : order) {
      const Vec3* const own = surfaces[i].places.empty() ? nullptr : DirectionOf(surfaces[i].surface);
      if (!own) continue;
      const int* const found = known.Find(*own, [&](int d) { return surfaces[i].Along(all_[d].unit) != nullptr; });
      directionOf_[i] = found ? *found : int(all_.size());
      if (!found) known.Add(*own, directionOf_[i]), all_.push_back({*own});
      all_[directionOf_[i]].surfaces.push_back(i);
    }
    for (const auto& [i, k] : meeting) {
      int a = directionOf_[i], b = directionOf_[k];
      if (a < 0 || b < 0 || std::abs(Dot(all_[a].unit, all_[b].unit)) > kSmooth) continue;
      if (all_[a].square.size() > all_[b].square.size()) std::swap(a, b);  // thousands stand on one
      if (std::ranges::find(all_[a].square, b) != all_[a].square.end()) continue;
      all_[a].square.push_back(b), all_[b].square.push_back(a);
    }
  }

  // Those that most others are square to come first.
  void Settle() {
    std::vector<Direction*> order;
    for (Direction& direction : all_) order.push_back(&direction);
    std::ranges::stable_sort(order, std::greater(), [](const Direction* d) { return d->square.size(); });
    for (Direction* const direction : order) {
      for (const Vec3& unit : SquareTo(*direction)) {
        if (!MayTurn(*direction, unit)) continue;
        direction->unit = unit;
        break;
      }
      direction->isSettled = true;
      for (const int i : direction->surfaces) surfaces_[i].surface = surfaces_[i].Along(direction->unit);
    }
  }

  // Walls between round corners have one draft.
  void SettleDrafts(const std::vector<std::pair<int, int>>& meeting) {
    std::set<std::pair<int, int>> leaning;  // directions of walls and axes; those of the largest come first
    for (const auto& [corner, wall] : DraftedCorners(surfaces_, meeting))
      leaning.insert({directionOf_[wall], directionOf_[corner]});
    std::map<int, std::vector<double>> drafts;  // known ones, by the axis
    for (const auto& [wall, axis] : leaning) {
      Direction& direction = all_[wall];
      const Vec3& up = all_[axis].unit;
      const double own = Dot(direction.unit, up);
      const Vec3 across = Unit(direction.unit - own * up);
      const auto takes = [&](double draft) {
        const Vec3 unit = std::sqrt(1 - draft * draft) * across + std::copysign(draft, own) * up;
        if (std::abs(draft - std::abs(own)) > kSmooth || !MayTurn(direction, unit)) return false;
        direction.unit = unit;
        for (const int i : direction.surfaces) surfaces_[i].surface = surfaces_[i].Along(unit);
        return true;
      };
      if (std::ranges::none_of(drafts[axis], takes)) drafts[axis].push_back(std::abs(own));
    }
  }

 private:
  bool MayTurn(const Direction& direction, const Vec3& unit) const {
    return std::ranges::all_of(direction.surfaces, [&](int i) { return surfaces_[i].Along(unit) != nullptr; });
  }
  // To all that is settled, else to the first of it.
  std::vector<Vec3> SquareTo(const Direction& direction) const {
    const Vec3 *first = nullptr, *other = nullptr;
    for (const int i : direction.square) {
      if (!all_[i].isSettled) continue;
      const Vec3& unit = all_[i].unit;
      if (!first)
        first = &unit;
      else if (!other || Length(Cross(*first, unit)) > Length(Cross(*first, *other)))
        other = &unit;
    }
    std::vector<Vec3> units;
    if (other) units.push_back(Unit(Cross(*first, *other)));
    if (first) units.push_back(Unit(direction.unit - Dot(direction.unit, *first) * *first));
    return units;
  }

  std::vector<Settling>& surfaces_;
  std::vector<int> directionOf_;
  std::vector<Direction> all_;
};

// The walls beside a round corner tell its draft better than its own places do.
void TakeDrafts(std::vector<Settling>& surfaces, const std::vector<std::pair<int, int>>& meeting) {
  std::map<int, int> wallOf;  // the largest
  for (const auto& [corner, wall] : DraftedCorners(surfaces, meeting)) {
    const auto [known, isNew] = wallOf.try_emplace(corner, wall);
    if (!isNew && surfaces[known->second].box.Diagonal() < surfaces[wall].box.Diagonal()) known->second = wall;
  }
  for (const auto& [corner, wall] : wallOf) {
    const Cone& cone = *As<Cone>(surfaces[corner].surface);
    const double height = cone.frame.Local(surfaces[corner].box.Centre()).z;
    const double draft = std::asin(std::abs(Dot(cone.frame.z, *DirectionOf(surfaces[wall].surface))));
    if (std::abs(draft - cone.halfAngle) < kAngular / 10) continue;
    const SurfacePtr drafted =
        MakeCone(cone.frame.MovedTo(cone.frame.At(0, 0, height)), cone.radius + height * cone.tan, draft);
    if (surfaces[corner].StaysOn(*drafted)) surfaces[corner].surface = drafted;
  }
}

// Whether a surface runs along another one between its edges, too: the two sides of a lens meet in their whole rims.
bool IsPieceOf(const Settling& piece, const Settling& whole) {
  return piece.StaysOn(*whole.surface) && std::ranges::all_of(piece.places, [&](const Vec3& place) {
           const Vec3 within = 0.5 * (place + piece.box.Centre());
           const auto nextOn = [&](const Surface& surface) { return surface.Point(surface.Nearest(within)); };
           return Distance(nextOn(*piece.surface), nextOn(*whole.surface)) < 10 * kLinear;
         });
}

// Pieces of a round surface that were written each by itself, as its halves, lie on one again.
void Unite(std::vector<Settling>& surfaces, const std::vector<std::pair<int, int>>& meeting) {
  std::vector<int> whole(surfaces.size());
  std::iota(whole.begin(), whole.end(), 0);
  const auto wholeOf = [&](int i) {
    while (whole[i] != i) i = whole[i];
    return i;
  };
  for (const auto& [i, k] : meeting) {
    int own = wholeOf(i), other = wholeOf(k);
    const int kind = surfaces[own].surface->Class();
    if (own == other || kind != surfaces[other].surface->Class() || kind == BX_CLASS_plane || kind > BX_CLASS_torus)
      continue;
    if (surfaces[own].isNamed || surfaces[other].isNamed) continue;  // one would be gone
    if (surfaces[own].box.Diagonal() < surfaces[other].box.Diagonal()) std::swap(own, other);
    if (IsPieceOf(surfaces[other], surfaces[own])) whole[other] = own;
  }
  for (std::size_t i = 0; i < surfaces.size(); ++i) surfaces[i].surface = surfaces[wholeOf(int(i))].surface;
}

// Faces and axes tell a direction better than the ends of an edge do: a straight edge takes it from them, if its places
// leave that open.
class EdgeDirections {
 public:
  explicit EdgeDirections(const std::vector<PlainSurface>& forms) {
    for (const PlainSurface& form : forms) {
      const Vec3* const own = form.surface ? DirectionOf(form.surface) : nullptr;
      if (own && !known_.Find(*own, [own](const Vec3& unit) { return IsOne(unit, *own); })) known_.Add(*own, *own);
    }
  }

  CurvePiece Along(const CurvePiece& piece) const {
    const auto* line = As<Line>(piece.curve);
    if (!line) return piece;
    const Vec3 middle = line->Point(piece.interval.Middle());
    const double half = piece.interval.Length() / 2;
    const Vec3* const unit = known_.Find(
        line->direction, [&](const Vec3& each) { return half * Length(Cross(each, line->direction)) < kLinear / 2; });
    if (!unit || IsOne(*unit, line->direction)) return piece;
    const Vec3 along = Dot(*unit, line->direction) < 0 ? -*unit : *unit;
    return {MakeLine(middle - half * along, along), {0, 2 * half}};
  }

 private:
  static bool IsOne(const Vec3& a, const Vec3& b) { return Length(Cross(a, b)) < kAngular / 10; }

  ByDirection<Vec3> known_;
};

// The surfaces of the faces at an edge or a corner, each once.
void AddOnce(std::vector<SurfacePtr>& known, const SurfacePtr& surface) {
  if (std::ranges::find(known, surface) == known.end()) known.push_back(surface);
}

}  // namespace

bool HasLeaningFaces(const Model& model, std::span<const int> faces, std::span<const int> edges) {
  ByDirection<Vec3> known;
  for (const int face : faces) {
    const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(face));
    const Vec3* const own = surface ? DirectionOf(surface) : nullptr;
    if (!own) continue;
    bool isKnown = false;
    if (known.Find(*own, [&](const Vec3& unit) { return Leans(unit, *own) || (isKnown = Parallel(unit, *own)); })) {
      if (!isKnown) return true;
    } else {
      known.Add(*own, *own);
    }
  }
  const auto isOff = [](double draft) { return std::abs(draft) > kAngular && std::abs(draft) < kSmooth; };
  return std::ranges::any_of(edges, [&](int edge) {
    SurfacePtr last;
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
      const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(FaceOf(model, model.Get<Fin>(fin))));
      if (!surface || !DirectionOf(surface)) continue;
      if (last && Leans(*DirectionOf(last), *DirectionOf(surface))) return true;
      if (last && (isOff(DraftOff(last, surface)) || isOff(DraftOff(surface, last)))) return true;
      last = surface;
    }
    return false;
  });
}

PlainForms PlainForms::Settled(const Net& net) const {
  std::vector<PlainSurface> forms;
  for (const Net::Face& face : net.faces) forms.push_back({face.surface});
  for (const auto& [i, plain] : faces) forms[i] = plain;
  std::vector<CurvePiece> pieces;
  for (const Net::Edge& edge : net.edges) pieces.push_back({edge.curve, IntervalOf(edge)});
  for (const auto& [i, plain] : edges) pieces[i] = plain;

  std::vector<Settling> surfaces;
  std::map<SurfacePtr, int> order;
  std::vector<int> atEdge(net.edges.size(), -1);
  std::vector<std::pair<int, int>> meeting;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const auto [at, isFirst] = order.try_emplace(forms[i].surface, int(surfaces.size()));
    const int own = at->second;
    if (isFirst) surfaces.push_back({forms[i].surface});
    const Face* const face = TheModel().Find<Face>(net.faces[i].tag);
    if (face && face->surface && HasLabels(TheModel().Get<Geometry>(face->surface))) surfaces[own].isNamed = true;
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        if (atEdge[fin.edge] >= 0 && atEdge[fin.edge] != own) meeting.push_back({atEdge[fin.edge], own});
        atEdge[fin.edge] = own;
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
          const CurvePiece& piece = pieces[fin.edge];
          surfaces[own].places.push_back(piece.curve->Point(piece.interval.At(share)));
          surfaces[own].box.Add(surfaces[own].places.back());
        }
      }
  }
  Directions directions(surfaces, meeting);
  directions.Settle();
  directions.SettleDrafts(meeting);
  TakeDrafts(surfaces, meeting);
  Unite(surfaces, meeting);

  PlainForms settled;
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    forms[i].surface = surfaces[order[forms[i].surface]].surface;
    if (forms[i].surface != net.faces[i].surface) settled.faces.push_back({int(i), forms[i]});
  }
  settled.SettlePlaces(net, forms, std::move(pieces));
  return settled;
}

// Corners and edges of changed faces come to lie where these meet others: what they were off would be missing in each
// later change.
void PlainForms::SettlePlaces(const Net& net, const std::vector<PlainSurface>& forms, std::vector<CurvePiece> pieces) {
  std::vector<std::vector<SurfacePtr>> atEdges(net.edges.size()), atVertices(net.vertices.size());
  std::vector<char> movesVertex(net.vertices.size()), movesEdge(net.edges.size());
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) {
        const bool isChanged = forms[i].surface != net.faces[i].surface;
        AddOnce(atEdges[fin.edge], forms[i].surface);
        if (isChanged) movesEdge[fin.edge] = true;
        for (const int vertex : {net.edges[fin.edge].start, net.edges[fin.edge].end}) {
          if (vertex < 0) continue;
          AddOnce(atVertices[vertex], forms[i].surface);
          if (isChanged) movesVertex[vertex] = true;
        }
      }
  // Where an edge keeps its curve, its ends stay.
  const auto isPlain = [&](std::size_t i) { return As<Line>(pieces[i].curve) || As<Circle>(pieces[i].curve); };
  for (std::size_t i = 0; i < net.edges.size(); ++i)
    for (const int vertex : {net.edges[i].start, net.edges[i].end})
      if (vertex >= 0 && !isPlain(i)) movesVertex[vertex] = false;
  std::vector<Vec3> points;
  for (std::size_t i = 0; i < net.vertices.size(); ++i) {
    const Vec3& point = net.vertices[i].point;
    points.push_back(movesVertex[i] ? PlaceOn(atVertices[i], point) : point);
    if (points.back() != point) vertices.push_back({int(i), points.back()});
  }
  const EdgeDirections directions(forms);
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const Net::Edge& edge = net.edges[i];
    CurvePiece& piece = pieces[i];
    const bool endsMove = std::ranges::any_of(std::array{edge.start, edge.end},
                                              [&](int vertex) { return vertex >= 0 && movesVertex[vertex]; });
    if (!isPlain(i) || (!movesEdge[i] && !endsMove)) {
      if (piece.curve != edge.curve) edges.push_back({int(i), piece});
      continue;
    }
    const int from = edge.forward ? edge.start : edge.end, to = edge.forward ? edge.end : edge.start;
    constexpr int kPieces = 8;
    std::vector<Vec3> places;
    double off = 0;
    for (int k = 0; k <= kPieces; ++k) {
      const int vertex = k == 0 ? from : k == kPieces ? to : -1;
      const Vec3 place = piece.curve->Point(piece.interval.At(double(k) / kPieces));
      places.push_back(vertex >= 0 ? points[vertex] : PlaceOn(atEdges[i], place));
      off = std::max(off, Distance(place, places.back()));
    }
    if (off > kLinear / 100) {
      const auto settled = PlainPieceThrough(places);
      if (settled && settled->curve->Class() == piece.curve->Class()) piece = *settled;
    }
    piece = directions.Along(piece);
    if (piece.curve != edge.curve) edges.push_back({int(i), piece});
  }
}

}  // namespace kernel

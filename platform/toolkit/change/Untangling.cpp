#include "toolkit/change/Untangling.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/operations/Redundant.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Blends.h"
#include "toolkit/change/Depths.h"
#include "toolkit/change/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kSame = 4 * kLinear;  // places nearer than this are one
constexpr double kAmid = 0.4371;       // where a piece is asked what it bounds: no usual part has a corner there

class Untangling {
 public:
  Untangling(Net& net, const Box& way, const std::function<bool(int, int)>& mayBeOne)
      : net_(net),
        mayBeOne_(mayBeOne),
        depths_(net),
        near_(std::max(1e-3 * std::min(depths_.All().Diagonal(), 3 * way.Diagonal()), kSame)),
        way_(way.Grown(10 * near_)) {
    for (int i = 0; i < given_; ++i) corners_.Put(i, Box::Around(net.vertices[i].point, 0));
    for (const Net::Face& face : net.faces) tags_.push_back(face.tag);
    const Around around(net);
    for (const std::vector<int>& edges : around.edges) isUsed_.push_back(!edges.empty());
  }

  bool Run() {
    FindToes();
    SortIntoSheets();
    FindReaches();
    AddEdges();
    AddMeetings();
    for (std::size_t i = 0; i < wires_.size(); ++i) FindCuts(static_cast<int>(i));
    CutAtEnds();
    AddTouches();
    for (const Wire& wire : wires_) Part(wire);
    for (Piece& piece : pieces_) FindUses(piece);
    std::erase_if(pieces_, [](const Piece& piece) { return piece.uses.empty(); });
    JoinPieces();
    PlaceCorners();
    pieces_.insert(pieces_.end(), calm_.begin(), calm_.end());
    return Build();
  }

 private:
  // Faces on one surface.
  struct Sheet {
    SurfacePtr surface;
    std::vector<int> faces;
    Box box;
  };
  // What a fillet fills between the faces on which it rests.
  struct Toe {
    int face;
    std::vector<int> unders;
    std::vector<int> sides;  // sheets near it that no fillet rests on
    Box box;
  };
  // A face on a side of its sheet, and the way in which a piece bounds it.
  struct Use {
    int sheet;
    bool isFront;  // the face looks along the normal of the sheet
    bool forward;  // its fin runs along the curve
    auto operator<=>(const Use&) const = default;
  };
  // A whole curve along which faces may end: an edge, or where two sheets meet.
  struct Wire {
    CurvePtr curve;
    Interval within;
    int edge = -1;
    bool isSeam = false;  // it parted faces of one surface before the change, too, and goes on doing so
    std::vector<int> sheets = {};
    std::vector<double> cuts = {};  // the ends of an edge too; those of a meeting lie clear of the faces
    std::vector<Use> before = {};   // of an edge
    std::array<int, 2> met = {};    // of a meeting: the sheets whose it is
  };
  // A wire that runs along another sheet for a while, and how fast it leaves it.
  struct Touch {
    int wire;
    double at;
    const Surface* sheet;
    double parting;
  };
  struct Piece {
    CurvePtr curve;
    Interval within;
    int edge;
    bool isSeam;
    std::vector<int> sheets;
    int start, end;                // -1 twice: a ring
    std::vector<Use> before = {};  // of the edge
    std::vector<Use> uses = {};
    Box box = {};
  };

  // Faces that lie clear of all that moved stay as they are, and take no part.
  void SortIntoSheets() {
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      if (!depths_.BoxOfFace(static_cast<int>(i)).Meets(way_)) continue;
      const SurfacePtr& surface = net_.faces[i].surface;
      auto sheet = std::ranges::find_if(
          sheets_, [&](const Sheet& known) { return Coincident(*known.surface, *surface) != Facing::No; });
      if (sheet == sheets_.end()) sheet = sheets_.insert(sheets_.end(), {surface, {}, {}});
      sheet->faces.push_back(static_cast<int>(i));
      sheet->box.Add(depths_.BoxOfFace(static_cast<int>(i)));
      const bool isFront = FacingOf({.surface = sheet->surface}, net_.faces[i]) == Facing::Same;
      sides_[i] = {static_cast<int>(sheet - sheets_.begin()), isFront};
    }
    // Where two lie on each other that of the body stays.
    for (Sheet& sheet : sheets_)
      std::ranges::stable_partition(sheet.faces, [&](int face) { return net_.faces[face].tag != 0; });
  }

  void FindToes() {
    Net numbered = net_;  // faces that are new have no tags yet
    std::vector<int> faces;
    std::map<int, int> places;  // by tag
    const std::vector<Around::Sides> sides = SidesOf(net_);
    for (int i = 0; i < static_cast<int>(net_.faces.size()); ++i) {
      int& tag = numbered.faces[i].tag;
      if (tag == 0) tag = -1 - i;
      places[tag] = i;
      if (depths_.BoxOfFace(i).Grown(kSame).Meets(way_)) faces.push_back(i);
    }
    for (const BlendRecipe& recipe : RecipesOf(numbered, faces)) {
      if (!recipe.isFilled || recipe.unders.empty()) continue;
      Toe toe{places.at(recipe.tag)};
      toe.box = depths_.BoxOfFace(toe.face).Grown(kSame);
      for (const int under : recipe.unders) toe.unders.push_back(places.at(under));
      if (std::ranges::none_of(toe.unders, [&](int under) { return HasRunOver(toe.face, under); })) continue;
      AddCorners(sides, toe);
      toes_.push_back(toe);
    }
    for (const Toe& toe : toes_) way_.Add(toe.box.Grown(near_));
  }
  // Where a fillet ends, the corner that it fills may lie farther back than it reaches itself.
  void AddCorners(const std::vector<Around::Sides>& sides, Toe& toe) const {
    if (toe.unders.size() != 2) return;
    const Surface &a = *net_.faces[toe.unders[0]].surface, &b = *net_.faces[toe.unders[1]].surface;
    for (const Net::Loop& loop : net_.faces[toe.face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int end = sides[fin.edge].Other(toe.face);
        if (end < 0 || std::ranges::count(toe.unders, end)) continue;
        const auto corner = TriplePoint(a, b, *net_.faces[end].surface, ArcOf(net_, fin).Start());
        if (corner) toe.box.Add(*corner);
      }
  }
  // Whether the line in which a fillet ends on a face has come to cross the rims of that, or to lie beyond them.
  bool HasRunOver(int fillet, int under) const {
    const auto isOfFillet = [&](const Net::Fin& fin) {
      return std::ranges::any_of(net_.faces[fillet].loops, [&](const Net::Loop& loop) {
        return std::ranges::count(loop.fins, fin.edge, &Net::Fin::edge) > 0;
      });
    };
    std::vector<Arc> own, rims;
    for (const Net::Loop& loop : net_.faces[under].loops)
      for (const Net::Fin& fin : loop.fins) (isOfFillet(fin) ? own : rims).push_back(ArcOf(net_, fin));
    return std::ranges::any_of(own, [&](const Arc& arc) {
      const double t = arc.within.At(kAmid);
      const Vec3 p = arc.curve->Point(t), inwards = Cross(depths_.NormalOf(under, p), arc.Tangent(t));
      const auto isAtEnd = [&](const Vec3& hit) { return SamePoint(hit, arc.Start()) || SamePoint(hit, arc.End()); };
      return depths_.CoverAt(under, p - 100 * kLinear * inwards) < 0 || std::ranges::any_of(rims, [&](const Arc& rim) {
               return std::ranges::any_of(IntersectCurves(*arc.curve, arc.within, *rim.curve, rim.within),
                                          [&](const CurvesHit& hit) { return !isAtEnd(hit.point); });
             });
    });
  }
  // Beside a fillet that may hang over a rim the faces reach as far as it does: there they may end it.
  void FindReaches() {
    const auto isPart = [&](int face) {
      return std::ranges::any_of(
          toes_, [&](const Toe& toe) { return toe.face == face || std::ranges::count(toe.unders, face); });
    };
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      const int face = static_cast<int>(i), sheet = sides_[i].first;
      const Box& box = depths_.BoxOfFace(face);
      reaches_.push_back(box);
      if (sheet < 0) continue;
      for (Toe& toe : toes_) {
        if (!toe.box.Meets(box)) continue;
        reaches_.back().Add(toe.box);
        if (!isPart(face)) toe.sides.push_back(sheet);
      }
      sheets_[sheet].box.Add(reaches_.back());
    }
  }

  bool IsNearToe(const Vec3& p) const {
    return std::ranges::any_of(toes_, [&](const Toe& toe) { return toe.box.Meets(Box::Around(p, 0)); });
  }
  // Whether a place in the material is only filled by a fillet that has gone over the rim of what it rests on.
  bool HangsOver(const Vec3& p) const {
    return std::ranges::any_of(toes_, [&](const Toe& toe) {
      if (!toe.box.Meets(Box::Around(p, 0)) || SideOf(net_.faces[toe.face], p) > 0) return false;
      if (depths_.CoverAt(toe.face, FootOf(p, toe, toe.face)) <= 0) return false;
      const auto isBefore = [&](int under) { return SideOf(net_.faces[under], p) > 0; };
      const auto isOver = [&](int under) { return CoverOf(sides_[under], FootOf(p, toe, under)) < 0; };
      return std::ranges::all_of(toe.unders, isBefore) && std::ranges::any_of(toe.unders, isOver);
    });
  }
  // Across to a face of a toe. It leads along the sides that may end the toe there where they are in the way, along the
  // nearest first.
  Vec3 FootOf(const Vec3& p, const Toe& toe, int face) const {
    constexpr double kLeastSlope = 0.1;
    const Surface& surface = *net_.faces[face].surface;
    std::vector<std::pair<double, const Surface*>> sides;
    for (const int side : toe.sides) {
      const Surface* other = sheets_[side].surface.get();
      sides.push_back({std::abs(other->Height(p)), other});
    }
    std::ranges::stable_sort(sides, {}, &std::pair<double, const Surface*>::first);
    const Vec3 normal = surface.Normal(surface.Nearest(p));
    Vec3 way = normal, foot = MeetAlong(surface, p, way);
    std::vector<Vec3> held;
    for (const auto& [distance, side] : sides) {
      if ((SideOf(*side, p) > 0) == (SideOf(*side, foot) > 0)) continue;
      Vec3 across = side->Normal(side->Nearest(p));
      for (const Vec3& known : held) across = across - Dot(across, known) * known;
      if (Length(across) < kSmooth) continue;
      const Vec3 along = way - Dot(way, Unit(across)) * Unit(across);
      if (Dot(along, normal) < kLeastSlope) continue;
      way = along, foot = MeetAlong(surface, p, way);
      held.push_back(Unit(across));
    }
    return foot;
  }
  // Where a way from a place near a surface meets that.
  static Vec3 MeetAlong(const Surface& surface, Vec3 p, const Vec3& way) {
    for (int i = 0; i < 10; ++i) {
      Vec3 normal;
      const double height = surface.Height(p, &normal), slope = Dot(way, normal);
      if (std::abs(height) < kLinear / 1000 || std::abs(slope) < kSmooth) break;
      p = p - height / slope * way;
    }
    return p;
  }
  // How often faces that look the same way cover a place on their sheet.
  int CoverOf(const std::pair<int, bool>& side, const Vec3& p) const {
    int cover = 0;
    for (const int face : sheets_[side.first].faces)
      if (sides_[face] == side) cover += depths_.CoverAt(face, p);
    return cover;
  }

  bool MustPart(int face, int other) const {
    return mayBeOne_ && tags_[face] && tags_[other] && !mayBeOne_(tags_[face], tags_[other]);
  }
  // The face that holds a place on its sheet, -1 for none. Of two on each other that must part the larger one has
  // others.
  int HolderOf(const std::pair<int, bool>& side, const Vec3& p) const {
    const auto sizeOf = [this](int face) { return depths_.BoxOfFace(face).Diagonal(); };
    int holder = -1;
    for (const int face : sheets_[side.first].faces)
      if (sides_[face] == side && depths_.CoverAt(face, p) > 0 &&
          (holder < 0 || (sizeOf(face) < sizeOf(holder) && MustPart(holder, face))))
        holder = face;
    return holder;
  }
  // Whether a sheet goes on from one place to another one, but from one face to one with which that may not be one.
  bool PartsFaces(const std::pair<int, bool>& side, const Vec3& p, const Vec3& q) const {
    if (!mayBeOne_ || sheets_[side.first].faces.size() < 2) return false;
    const int face = HolderOf(side, p), other = HolderOf(side, q);
    return face >= 0 && other >= 0 && face != other && MustPart(face, other);
  }

  std::vector<int> SheetsOf(const Curve& curve, const Interval& within) const {
    const Box bounds = curve.Bounds(within).Grown(kSame);
    std::vector<int> sheets;
    for (std::size_t i = 0; i < sheets_.size(); ++i)
      if (sheets_[i].box.Meets(bounds) && LiesOn(curve, within, *sheets_[i].surface))
        sheets.push_back(static_cast<int>(i));
    return sheets;
  }

  // Those that lie clear of all that moved bound what they did.
  void AddEdges() {
    const Around around(net_);
    std::map<int, std::vector<Use>> uses;
    for (std::size_t i = 0; i < net_.faces.size(); ++i)
      for (const Net::Loop& loop : net_.faces[i].loops)
        for (const Net::Fin& fin : loop.fins)
          if (sides_[i].first >= 0)
            uses[fin.edge].push_back({sides_[i].first, sides_[i].second, fin.forward == net_.edges[fin.edge].forward});
    for (const auto& [index, own] : uses) {
      const Net::Edge& edge = net_.edges[index];
      const Interval within{edge.t0, edge.t1};
      const auto [start, end] = edge.forward ? std::pair(edge.start, edge.end) : std::pair(edge.end, edge.start);
      if (const Box box = edge.curve->Bounds(within); !box.Meets(way_)) {
        calm_.push_back({edge.curve, within, index, false, {}, start, end, {}, own, box});
        continue;
      }
      Wire wire{edge.curve, within, index, edge.tag && IsRedundantEdge(edge.tag)};
      wire.before = own;
      if (!IsRing(wire)) {
        wire.cuts = {within.low, within.high};
        if (IsSmooth(net_, around, index)) wire.within = ThroughToes(*edge.curve, within, around.sides[index]);
      }
      wire.sheets = SheetsOf(*edge.curve, wire.within);
      wires_.push_back(wire);
    }
  }
  // Faces that touch above a toe touch behind it too, which their surfaces alone do not tell well.
  Interval ThroughToes(const Curve& curve, const Interval& within, const Around::Sides& sides) const {
    Interval through = within;
    const Range range = curve.Parameters();
    for (const Toe& toe : toes_) {
      if (toe.face == sides.left || toe.face == sides.right) continue;
      const auto goesOn = [&](double t) { return toe.box.Meets(Box::Around(curve.Point(t), 0)); };
      const double reach = toe.box.Diagonal() / SpeedOf(curve, within.low);
      if (goesOn(within.low)) through.low = std::min(through.low, range.Clamp(within.low - reach));
      if (goesOn(within.high)) through.high = std::max(through.high, range.Clamp(within.high + reach));
    }
    return range.periodic ? within : through;
  }
  static double SpeedOf(const Curve& curve, double t) {
    Vec3 d[2];
    curve.Evaluate(t, 1, d);
    return Length(d[1]);
  }

  void AddMeetings() {
    for (std::size_t a = 0; a < sheets_.size(); ++a)
      for (std::size_t b = a + 1; b < sheets_.size(); ++b) {
        Box room;
        for (const int face : sheets_[a].faces)
          for (const int other : sheets_[b].faces) {
            const Box both = reaches_[face].Grown(kSame).Common(reaches_[other].Grown(kSame));
            if (both.Meets(way_)) room.Add(both);
          }
        if (room.IsEmpty()) continue;
        room = room.Grown(10 * near_);  // their ends lie clear of the faces
        const std::size_t first = wires_.size();
        for (const MeetingPiece& piece : IntersectSurfaces(sheets_[a].surface, sheets_[b].surface, room).pieces)
          if (piece.curve && !piece.touches)
            wires_.push_back({.curve = piece.curve,
                              .within = piece.interval,
                              .sheets = SheetsOf(*piece.curve, piece.interval),
                              .met = {static_cast<int>(a), static_cast<int>(b)}});
        for (std::size_t i = first; i < wires_.size(); ++i)
          for (std::size_t k = first; k < i; ++k) AddBranches(wires_[i], wires_[k]);
      }
  }
  // Where two sheets touch amid their meeting, as round ones of one radius do, its curves cross.
  void AddBranches(Wire& a, Wire& b) {
    for (const CurvesHit& hit : IntersectCurves(*a.curve, a.within, *b.curve, b.within)) {
      if (hit.overlaps) continue;
      a.cuts.push_back(hit.ta), b.cuts.push_back(hit.tb);
      VertexAt(hit.point);
    }
  }

  // Where several have come to lie on each other that of the body stands for all, and one in use for those that went.
  int VertexAt(const Vec3& p) {
    const auto rankOf = [&](int vertex) {
      return vertex < 0 ? 0 : 1 + 2 * (net_.vertices[vertex].tag != 0) + (vertex < given_ && isUsed_[vertex]);
    };
    int known = -1;
    for (const int vertex : corners_.Meeting(Box::Around(p, kSame)))
      if (Distance(net_.vertices[vertex].point, p) < kSame && rankOf(vertex) > rankOf(known)) known = vertex;
    if (known >= 0) return known;
    const int added = static_cast<int>(net_.vertices.size());
    net_.vertices.push_back({.point = p});
    corners_.Put(added, Box::Around(p, 0));
    return added;
  }

  bool IsRing(const Wire& wire) const {
    const Range range = wire.curve->Parameters();
    return range.periodic && wire.within.Length() > range.Length() - kAngular;
  }

  // Where a wire meets the other sheets.
  void FindCuts(int index) {
    constexpr double kTouching = 1e-3;
    Wire& wire = wires_[index];
    const Curve& curve = *wire.curve;
    const Box bounds = curve.Bounds(wire.within).Grown(near_);
    for (std::size_t i = 0; i < sheets_.size(); ++i) {
      const Surface& surface = *sheets_[i].surface;
      if (std::ranges::count(wire.sheets, static_cast<int>(i)) || !sheets_[i].box.Meets(bounds)) continue;
      for (const CurveHit& hit : IntersectCurve(curve, wire.within, surface)) {
        const bool crosses =
            std::abs(Dot(surface.Normal(surface.Nearest(hit.point)), curve.Tangent(hit.t))) > kTouching;
        // What only touches runs beside it for a while, and may do so from before the face on.
        if (!sheets_[i].box.Grown(crosses ? kSame : near_).Contains(hit.point)) continue;
        if (crosses) {
          wire.cuts.push_back(hit.t);
          VertexAt(hit.point);
          continue;
        }
        const Interval about = About(curve, hit.t);
        const double parting =
            std::abs(surface.Height(curve.Point(about.low))) + std::abs(surface.Height(curve.Point(about.high)));
        touches_.push_back({index, hit.t, &surface, parting});
      }
    }
  }
  // An edge may end amid a meeting that meets no other sheet there, where its neighbours lie clear of all that moved; a
  // seam amid any wire.
  void CutAtEnds() {
    for (const Wire& wire : wires_)
      if (wire.edge >= 0)
        for (const double cut : std::vector(wire.cuts)) CutAt(wire.curve->Point(cut), wire.sheets, wire.isSeam);
    for (const Piece& piece : calm_) {
      std::vector<int> sheets;
      for (const Use& use : piece.uses) sheets.push_back(use.sheet);
      std::ranges::sort(sheets);
      if (piece.start < 0 || sheets.size() < 2) continue;
      for (const int end : {piece.start, piece.end}) CutAt(net_.vertices[end].point, sheets, false);
    }
  }
  void CutAt(const Vec3& p, const std::vector<int>& sheets, bool isSeam) {
    for (Wire& wire : wires_) {
      if ((wire.edge >= 0 && !isSeam) || !std::ranges::includes(wire.sheets, sheets)) continue;
      const double at = wire.curve->Nearest(p, wire.within);
      if (Distance(wire.curve->Point(at), p) < kSame) wire.cuts.push_back(at);
    }
  }
  // A little of a curve on both sides of a place.
  Interval About(const Curve& curve, double t) const {
    const Range range = curve.Parameters();
    const double step = near_ / SpeedOf(curve, t);
    return range.periodic ? Interval{t - step, t + step} : Interval{range.Clamp(t - step), range.Clamp(t + step)};
  }

  // Where a wire touches a sheet is vague. What crosses it there tells, else the wire that parts from its sheet
  // fastest.
  void AddTouches() {
    std::ranges::stable_sort(touches_, std::greater(), &Touch::parting);
    for (const Touch& touch : touches_) {
      std::optional<double> cut = CornerNear(touch, touch.at);
      if (!cut) {
        const double middle = NearestTo(*touch.sheet, *wires_[touch.wire].curve, touch.at);
        cut = CornerNear(touch, middle).value_or(middle);
        VertexAt(wires_[touch.wire].curve->Point(*cut));
      }
      wires_[touch.wire].cuts.push_back(*cut);
    }
  }
  // The corner next to a place on a wire in which that meets the sheet.
  std::optional<double> CornerNear(const Touch& touch, double t) const {
    const Wire& wire = wires_[touch.wire];
    const Vec3 p = wire.curve->Point(t);
    std::optional<double> cut;
    double least = near_;
    for (const int vertex : corners_.Meeting(Box::Around(p, near_))) {
      const Vec3& corner = net_.vertices[vertex].point;
      const double distance = Distance(corner, p);
      if (distance >= least || std::abs(touch.sheet->Height(corner)) > kSame) continue;
      const double at = wire.curve->Nearest(corner, wire.within);
      if (Distance(wire.curve->Point(at), corner) < kSame) least = distance, cut = at;
    }
    return cut;
  }
  // The place about another one at which a curve runs along a surface.
  double NearestTo(const Surface& surface, const Curve& curve, double t) const {
    const auto isLeaving = [&](double at) {
      const Vec3 p = curve.Point(at);
      return Dot(surface.Normal(surface.Nearest(p)), curve.Tangent(at)) > 0;
    };
    const auto isBeside = [&](double at) { return std::abs(surface.Height(curve.Point(at))) < kSame; };
    Interval about = About(curve, t);
    // One that also bends away from where they touch leaves it slowly: the place may be any one on a long way.
    const Interval whole =
        curve.Parameters().periodic ? Interval{t - kPi / 4, t + kPi / 4} : Interval(curve.Parameters());
    while (isLeaving(about.low) == isLeaving(about.high)) {
      const double length = about.Length();
      const Interval wider{isBeside(about.low) ? std::max(about.low - length, whole.low) : about.low,
                           isBeside(about.high) ? std::min(about.high + length, whole.high) : about.high};
      if (wider.Length() == length) return t;
      about = wider;
    }
    const bool isLeft = isLeaving(about.high);
    for (int i = 0; i < 60; ++i) (isLeaving(about.Middle()) == isLeft ? about.high : about.low) = about.Middle();
    return about.Middle();
  }

  // Where surfaces touch their meeting may run through one place twice.
  void AddCrossings(const Wire& wire, double cut, std::vector<double>& cuts) const {
    if (wire.edge >= 0 || wire.curve->Class() != BX_CLASS_icurve) return;
    const Vec3 p = wire.curve->Point(cut);
    const double step = near_ / SpeedOf(*wire.curve, cut);
    for (const Interval& rest : {Interval{wire.within.low, cut - step}, Interval{cut + step, wire.within.high}}) {
      if (rest.Length() <= 0) continue;
      const double again = wire.curve->Nearest(p, rest);
      if (Distance(p, wire.curve->Point(again)) < kSame) cuts.push_back(again);
    }
  }

  // Edges that take no part may follow a meeting, as a rim that ribs interrupt. It is cut where each of them ends, so
  // that none of its pieces runs along an edge and on past that.
  void AddCalmEnds(const Wire& wire, std::vector<double>& cuts) const {
    const Box box = wire.curve->Bounds(wire.within).Grown(kSame);
    for (const Piece& calm : calm_)
      for (const int vertex : {calm.start, calm.end}) {
        if (vertex < 0 || !box.Contains(net_.vertices[vertex].point)) continue;
        const Vec3& p = net_.vertices[vertex].point;
        const double t = wire.curve->Nearest(p, wire.within);
        if (Distance(p, wire.curve->Point(t)) < kSame) cuts.push_back(t);
      }
  }

  // Cuts a wire wherever it meets another sheet.
  void Part(const Wire& wire) {
    const Range range = wire.curve->Parameters();
    const bool isRing = IsRing(wire);
    std::vector<double> cuts = wire.cuts;
    for (const double cut : wire.cuts) AddCrossings(wire, cut, cuts);
    if (wire.edge < 0) AddCalmEnds(wire, cuts);
    std::ranges::sort(cuts);
    const auto isNear = [&](double a, double b) {
      return Distance(wire.curve->Point(a), wire.curve->Point(b)) < kSame && b - a < range.Length() / 2;
    };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isNear), cuts.end());
    if (isRing && cuts.size() > 1 && Distance(wire.curve->Point(cuts.front()), wire.curve->Point(cuts.back())) < kSame)
      cuts.pop_back();
    if (isRing) {
      if (cuts.empty()) return AddPiece(wire, wire.within, -1, -1);
      cuts.push_back(cuts.front() + range.Length());
    }
    for (std::size_t i = 0; i + 1 < cuts.size(); ++i) {
      const int start = VertexAt(wire.curve->Point(cuts[i])), end = VertexAt(wire.curve->Point(cuts[i + 1]));
      AddPiece(wire, {cuts[i], cuts[i + 1]}, start, end);
    }
  }

  // Edges come first, and what runs along one already there adds nothing.
  void AddPiece(const Wire& wire, const Interval& within, int start, int end) {
    Piece piece{wire.curve, within, wire.edge, wire.isSeam, wire.sheets, start, end, wire.before};
    piece.box = piece.curve->Bounds(piece.within);
    if (piece.edge < 0 && (!piece.box.Meets(way_) || !IsBetweenFaces(piece, wire.met))) return;
    const auto isSame = [&](const Piece& known) {
      if (std::minmax(known.start, known.end) != std::minmax(piece.start, piece.end)) return false;
      return std::ranges::all_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
        const Vec3 p = piece.curve->Point(piece.within.At(share));
        return Distance(p, known.curve->Point(known.curve->Nearest(p, known.within))) < kSame;
      });
    };
    if (const auto known = std::ranges::find_if(pieces_, isSame); known != pieces_.end()) {
      // What runs on into another sheet as good as lies on that for a while.
      for (const int sheet : piece.sheets)
        if (!std::ranges::count(known->sheets, sheet)) known->sheets.push_back(sheet);
      return;
    }
    if (piece.edge >= 0 || !IsCovered(piece)) pieces_.push_back(piece);
  }

  // Most of what two sheets have in common lies beyond their faces.
  bool IsBetweenFaces(const Piece& piece, const std::array<int, 2>& met) const {
    const Vec3 p = piece.curve->Point(piece.within.At(kAmid));
    const auto hasFace = [&](int sheet) {
      return std::ranges::any_of(sheets_[sheet].faces, [&](int face) { return MayReach(face, p); });
    };
    return std::ranges::all_of(met, hasFace);
  }

  // Whether a face holds a place on its sheet, or may once a toe ends there.
  bool MayReach(int face, const Vec3& p) const {
    if (!reaches_[face].Grown(kSame).Contains(p)) return false;
    return IsNearToe(p) || depths_.CoverAt(face, p) != 0 || depths_.IsAtRim(face, p, kSame);
  }

  // Several edges may follow each other along a meeting, as round the end of a wall in halves. One that is longer shows
  // that the meeting ends loosely there.
  bool IsCovered(const Piece& piece) const {
    const auto isAlong = [](const Piece& one, const Piece& other) {
      return std::ranges::all_of(std::array{0.0, 0.5, 0.8, 1.0}, [&](double share) {
        const Vec3 p = one.curve->Point(one.within.At(share));
        return Distance(p, other.curve->Point(other.curve->Nearest(p, other.within))) < kSame;
      });
    };
    double left = piece.curve->ArcLength(piece.within);
    for (const std::vector<Piece>* pieces : {&pieces_, &calm_})
      for (const Piece& known : *pieces) {
        if (known.edge < 0 || !known.box.Grown(kSame).Meets(piece.box)) continue;
        if (isAlong(piece, known)) return true;
        if (isAlong(known, piece)) left -= known.curve->ArcLength(known.within);
      }
    return left < kSame;
  }

  bool IsMaterial(const Vec3& p) const {
    const int depth = depths_.At(p);
    return depth > 1 || (depth == 1 && !HangsOver(p));
  }
  // 1 or -1 where a face lies on the sheet, looking along its normal or against it.
  int FaceAt(const Vec3& p, const Vec3& normal) const {
    const double little = kSame;
    return IsMaterial(p - little * normal) - IsMaterial(p + little * normal);
  }

  // Whether a face that a sheet seems to have beside a piece is that of another one, into which it runs smoothly there.
  // What looks the other way is new, as where something has come to hang over a rounded mouth.
  bool IsOfNext(const Piece& piece, int sheet, bool isFront, const Vec3& place) const {
    const Vec3 p = piece.curve->Point(piece.within.At(kAmid));
    const auto normalAt = [&](int own, const Vec3& q) {
      return sheets_[own].surface->Normal(sheets_[own].surface->Nearest(q));
    };
    return std::ranges::any_of(piece.sheets, [&](int other) {
      if (other == sheet || Length(Cross(normalAt(sheet, p), normalAt(other, p))) > kSmooth) return false;
      const Vec3 there = sheets_[other].surface->Point(sheets_[other].surface->Nearest(place));
      const bool lookAlike = Dot(normalAt(sheet, place), normalAt(other, there)) > 0;
      return CoverOf({other, isFront == lookAlike}, there) > 0;
    });
  }
  // The faces that end at a piece.
  void FindUses(Piece& piece) const {
    const double t = piece.within.At(kAmid);
    const Vec3 p = piece.curve->Point(t), along = piece.curve->Tangent(t);
    const double aside = RoomBeside(piece, p);
    std::set<std::pair<int, bool>> onBothSides;  // by sheet: whether the face looks along its normal
    std::vector<std::pair<Use, Vec3>> found;     // each with a place on its face
    for (const int sheet : piece.sheets) {
      const Surface& surface = *sheets_[sheet].surface;
      const Vec3 left = Cross(surface.Normal(surface.Nearest(p)), along);
      const auto placeBeside = [&](const Vec3& way) { return surface.Point(surface.Nearest(p + aside * way)); };
      // Of sheets that run into each other smoothly both seem to go on: only the faces tell which does.
      const auto faceAt = [&](const Vec3& place) {
        const int face = FaceAt(place, surface.Normal(surface.Nearest(place)));
        const bool isVague = face && CoverOf({sheet, face > 0}, place) <= 0 && !IsNearToe(p);
        return isVague && IsOfNext(piece, sheet, face > 0, place) ? 0 : face;
      };
      const Vec3 onItsLeft = placeBeside(left), onItsRight = placeBeside(-left);
      const int onLeft = faceAt(onItsLeft), onRight = faceAt(onItsRight);
      if (onLeft == onRight && onLeft) onBothSides.insert({sheet, onLeft > 0});
      const bool isSeam = piece.isSeam || (onLeft && PartsFaces({sheet, onLeft > 0}, onItsLeft, onItsRight));
      if (onLeft == onRight && !isSeam) continue;
      if (onLeft) found.push_back({{sheet, onLeft > 0, onLeft > 0}, onItsLeft});
      if (onRight) found.push_back({{sheet, onRight > 0, onRight < 0}, onItsRight});
    }
    // Where a sheet runs into another one so smoothly that both seem to hold the face, that which held it does.
    const auto holds = [&](const std::pair<Use, Vec3>& face) {
      return CoverOf({face.first.sheet, face.first.isFront}, face.second) > 0;
    };
    const auto givesWay = [&](const std::pair<Use, Vec3>& face) {
      return !holds(face) && std::ranges::any_of(found, [&](const std::pair<Use, Vec3>& other) {
        return other.first.sheet != face.first.sheet && Distance(other.second, face.second) < kSame && holds(other);
      });
    };
    for (const std::pair<Use, Vec3>& face : found)
      if (found.size() < 3 || !givesWay(face)) piece.uses.push_back(face.first);
    // Close beside a smooth edge its faces are as good as one: they stay as they were.
    const auto isThere = [&](const Use& use) { return onBothSides.contains({use.sheet, use.isFront}); };
    if (piece.uses.empty() && onBothSides.size() > 1 && std::ranges::all_of(piece.before, isThere))
      piece.uses = piece.before;
    std::ranges::sort(piece.uses);
  }
  // How far beside a place on a piece its faces can be asked for: short of the next piece.
  double RoomBeside(const Piece& piece, const Vec3& p) const {
    double room = std::min(0.1 * near_, piece.curve->ArcLength(piece.within) / 10);
    for (const Piece& other : pieces_)
      if (&other != &piece && other.box.Meets(Box::Around(p, 3 * room)))
        room = std::min(room, Distance(p, other.curve->Point(other.curve->Nearest(p, other.within))) / 3);
    return std::max(room, kSame);
  }

  // A vertex that has lost all its edges is none of the body any more.
  bool IsCut(int vertex) const { return vertex >= given_ || (vertex >= 0 && !isUsed_[vertex]); }
  // Where nothing else meets it a cut was needless.
  void JoinPieces() {
    std::map<int, std::vector<std::size_t>> at;
    for (std::size_t i = 0; i < pieces_.size(); ++i)
      for (const int vertex : {pieces_[i].start, pieces_[i].end})
        if (IsCut(vertex)) at[vertex].push_back(i);
    std::vector<std::size_t> into(pieces_.size());
    std::iota(into.begin(), into.end(), 0);
    const auto find = [&](std::size_t i) {
      while (into[i] != i) i = into[i];
      return i;
    };
    for (const auto& [vertex, ends] : at) {
      if (ends.size() != 2) continue;
      std::size_t a = find(ends[0]), b = find(ends[1]);
      if (pieces_[a].end != vertex) std::swap(a, b);
      Piece &first = pieces_[a], &second = pieces_[b];
      if (first.curve != second.curve || first.uses != second.uses || first.end != vertex || second.start != vertex)
        continue;
      if (a == b) {
        first.start = first.end = -1;
        continue;
      }
      first.within.high += second.within.Length(), first.end = second.end;
      into[b] = a;
    }
    std::vector<Piece> joined;
    for (std::size_t i = 0; i < pieces_.size(); ++i)
      if (into[i] == i) joined.push_back(pieces_[i]);
    pieces_ = std::move(joined);
  }

  // Cuts nearer than places are told apart have become one, also some that nothing needs now. What ends there says
  // where it lies.
  void PlaceCorners() {
    std::map<int, std::vector<std::pair<Piece*, bool>>> ends;  // by vertex; whether the piece starts there
    for (Piece& piece : pieces_) {
      if (IsCut(piece.start)) ends[piece.start].push_back({&piece, true});
      if (IsCut(piece.end)) ends[piece.end].push_back({&piece, false});
    }
    for (const auto& [vertex, own] : ends) {
      const auto missBy = [&](const Vec3& p) {
        double most = 0;
        for (const auto& [piece, isStart] : own)
          most = std::max(most, Distance(p, piece->curve->Point(NearestEnd(*piece, isStart, p))));
        return most;
      };
      Vec3& place = net_.vertices[vertex].point;
      double least = missBy(place);
      for (const auto& [piece, isStart] : own) {
        const Vec3 p = piece->curve->Point(isStart ? piece->within.low : piece->within.high);
        if (const double miss = SamePoint(p, place) ? least : missBy(p); miss < least) least = miss, place = p;
      }
      for (const auto& [piece, isStart] : own)
        if (double& end = isStart ? piece->within.low : piece->within.high; !SamePoint(piece->curve->Point(end), place))
          end = NearestEnd(*piece, isStart, place);
    }
  }
  static double NearestEnd(const Piece& piece, bool isStart, const Vec3& p) {
    const double end = isStart ? piece.within.low : piece.within.high;
    const double little = 10 * kSame / SpeedOf(*piece.curve, end);
    return piece.curve->Nearest(p, {end - little, end + little});
  }

  // The edge of the net that a piece becomes: its own when it is all of it.
  int EdgeOf(const Piece& piece, std::set<int>& taken) {
    Net::Edge edge{.curve = piece.curve, .t0 = piece.within.low, .t1 = piece.within.high};
    edge.start = piece.start, edge.end = piece.end;
    if (piece.edge >= 0) {
      Net::Edge& old = net_.edges[piece.edge];
      const bool isFirst = taken.insert(piece.edge).second;
      if (isFirst && std::abs(old.t0 - edge.t0) + std::abs(old.t1 - edge.t1) < kLinear) {
        if (piece.start >= 0) {
          (old.forward ? old.start : old.end) = piece.start;
          (old.forward ? old.end : old.start) = piece.end;
        }
        return piece.edge;
      }
      if (isFirst) edge.tag = old.tag;
      edge.from = isFirst || !old.tag ? old.from : std::vector{old.tag};
    }
    net_.edges.push_back(edge);
    return static_cast<int>(net_.edges.size()) - 1;
  }

  bool Build() {
    std::map<std::pair<int, bool>, std::vector<Net::Fin>> sides;  // by sheet
    std::set<int> taken;
    for (const Piece& piece : pieces_) {
      const int edge = EdgeOf(piece, taken);
      for (const Use& use : piece.uses)
        sides[{use.sheet, use.isFront}].push_back({edge, use.forward == net_.edges[edge].forward});
    }
    std::vector<int> wholes;
    for (std::size_t i = 0; i < sheets_.size(); ++i) wholes.push_back(SideOfWhole(static_cast<int>(i), sides));
    const std::vector<Net::Face> old = std::exchange(net_.faces, {});
    std::set<int> kept;
    for (std::size_t i = 0; i < old.size(); ++i)
      if (sides_[i].first < 0) net_.faces.push_back(old[i]);
    for (std::size_t sheet = 0; sheet < sheets_.size(); ++sheet) {
      const std::size_t first = net_.faces.size();
      if (wholes[sheet]) {
        net_.faces.push_back({.surface = sheets_[sheet].surface, .forward = wholes[sheet] > 0});
      } else if (StaysAsItIs(static_cast<int>(sheet), old, sides)) {
        for (const int face : sheets_[sheet].faces) net_.faces.push_back(old[face]), kept.insert(face);
        continue;
      }
      for (const bool isFront : {true, false}) {
        const auto fins = sides.find({static_cast<int>(sheet), isFront});
        if (fins == sides.end()) continue;
        net_.faces.push_back({.surface = sheets_[sheet].surface, .forward = isFront});
        Reloop(net_, static_cast<int>(net_.faces.size()) - 1, fins->second);
      }
      for (const bool hasTurned : {false, true})
        for (std::size_t i = first; i < net_.faces.size(); ++i)
          if (!Name(static_cast<int>(i), hasTurned, sheets_[sheet], old, kept)) return false;
      for (const int face : sheets_[sheet].faces)
        if (old[face].tag && !kept.contains(face)) Merge(face, old[face], first);
    }
    return !net_.faces.empty();
  }

  // A ball or a ring that no edge runs over is a face as a whole, as FaceAt tells, or none.
  int SideOfWhole(int sheet, const std::map<std::pair<int, bool>, std::vector<Net::Fin>>& sides) const {
    const SurfacePtr& surface = sheets_[sheet].surface;
    if (!Closes(*surface) || sides.contains({sheet, true}) || sides.contains({sheet, false})) return 0;
    const Domain domain = surface->Parameters();
    const Uv at{domain.u.At(kAmid), domain.v.At(kAmid)};
    return FaceAt(surface->Point(at), surface->Normal(at));
  }

  bool StaysAsItIs(int sheet, const std::vector<Net::Face>& old,
                   const std::map<std::pair<int, bool>, std::vector<Net::Fin>>& sides) const {
    std::set<std::array<int, 3>> before, now;  // edge, and the ways of fin and face
    for (const int face : sheets_[sheet].faces)
      for (const Net::Loop& loop : old[face].loops)
        for (const Net::Fin& fin : loop.fins) before.insert({fin.edge, fin.forward, sides_[face].second});
    for (const bool isFront : {true, false})
      if (const auto fins = sides.find({sheet, isFront}); fins != sides.end())
        for (const Net::Fin& fin : fins->second) now.insert({fin.edge, fin.forward, isFront});
    return before == now && !before.empty();
  }

  // One amid a face, and one beside each edge; none where nothing is left of it.
  static std::vector<Vec3> PlacesIn(const Patch& patch) {
    const auto inside = InteriorPoint(patch);
    if (!inside) return {};
    std::vector<Vec3> places{*inside};
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop) {
        const Vec3 p = arc.curve->Point(arc.within.Middle());
        places.push_back(p + 10 * kSame * Cross(patch.NormalAt(p), arc.Tangent(arc.within.Middle())));
      }
    return places;
  }

  // A face is that which lay there, or beside an edge of it, or a piece of that; what the body had goes before what has
  // closed it. What looks the other way is new, unless all of an old one has turned inside out.
  bool Name(int index, bool hasTurned, const Sheet& sheet, const std::vector<Net::Face>& old, std::set<int>& kept) {
    Net::Face& face = net_.faces[index];
    if (face.tag || !face.from.empty()) return true;
    const Patch patch = PatchOf(net_, index);
    const std::vector<Vec3> places = PlacesIn(patch);
    if (places.empty()) return false;
    const int cover = hasTurned ? -1 : 1;
    for (const bool hasTag : {true, false})
      for (const Vec3& p : places) {
        const auto looksAlong = [&](const Vec3& way) { return Dot(way, patch.NormalAt(p)) > 0; };
        const auto other = std::ranges::find_if(sheet.faces, [&](int known) {
          return (old[known].tag != 0) == hasTag && !(hasTurned && kept.contains(known)) &&
                 looksAlong(cover * depths_.NormalOf(known, p)) && cover * depths_.CoverAt(known, p) > 0;
        });
        if (other == sheet.faces.end()) continue;
        const int holder = hasTurned ? *other : HolderOf(sides_[*other], p);
        const Net::Face& source = old[holder];
        if (!source.tag && source.from.empty()) continue;  // of a tool: the next place may lie in a face of the body
        const bool isFirst = kept.insert(holder).second;
        if (isFirst) {
          face.tag = source.tag, face.surface = source.surface;
          face.forward = looksAlong(source.surface->Normal(source.surface->Nearest(p)));
        }
        face.from = isFirst || !source.tag ? source.from : std::vector{source.tag};
        return true;
      }
    return true;
  }

  // What has lost its name and lies in another face has become one with that.
  void Merge(int index, const Net::Face& gone, std::size_t first) {
    for (const Vec3& p : PlacesIn(depths_.PatchOfFace(index)))
      for (std::size_t i = first; i < net_.faces.size(); ++i) {
        Net::Face& face = net_.faces[i];
        if (face.tag && FacingOf(face, gone) == Facing::Same && Contains(net_, static_cast<int>(i), p))
          return face.from.push_back(gone.tag);
      }
  }

  Net& net_;
  const std::function<bool(int, int)>& mayBeOne_;
  std::vector<int> tags_;                                     // of the faces
  const int given_ = static_cast<int>(net_.vertices.size());  // vertices; those behind are cuts
  const Depths depths_;
  const double near_;  // little beside what moved
  Box way_;
  BoxGrid corners_{10 * near_};
  std::vector<char> isUsed_;  // by given vertex
  std::vector<Sheet> sheets_;
  std::vector<Toe> toes_;
  std::vector<Box> reaches_;  // by face
  // By face: its sheet, and whether it looks along the normal of that. -1: it takes no part.
  std::vector<std::pair<int, bool>> sides_ = std::vector(net_.faces.size(), std::pair(-1, false));
  std::vector<Wire> wires_;
  std::vector<Touch> touches_;
  std::vector<Piece> pieces_, calm_;
};

}  // namespace

bool Untangle(Net& net, const Box& way, const std::function<bool(int, int)>& mayBeOne) {
  try {
    const Around before(net);
    if (!Untangling(net, way, mayBeOne).Run()) return false;
    DropOldCorners(net, before);
    return true;
  } catch (const Refusal&) {  // edges that close no loop
    return false;
  }
}

}  // namespace toolkit

#include <algorithm>
#include <array>
#include <functional>
#include <map>

#include "kernel/geometry/Intersect.h"
#include "kernel/operations/Redundant.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/tangle/Pieces.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

class Cutting {
 public:
  Cutting(const Tangle& tangle, const Net& net, Corners& corners) : tangle_(tangle), net_(net), corners_(corners) {}

  CutPieces Run() && {
    AddEdges();
    AddMeetings();
    for (std::size_t i = 0; i < wires_.size(); ++i) FindCuts(static_cast<int>(i));
    CutAtEnds();
    AddTouches();
    for (const Wire& wire : wires_) Part(wire);
    return std::move(pieces_);
  }

 private:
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
  // The pieces of edges by place. They come before all others.
  struct Edges {
    explicit Edges(const CutPieces& pieces) : pieces(pieces), count(static_cast<int>(pieces.all.size())) {
      std::vector<double> sizes;
      for (int i = 0; i < count + std::ssize(pieces.calm); ++i) sizes.push_back(Get(i).box.Diagonal());
      places = BoxGrid(BoxGrid::CellSizeFor(sizes));
      for (int i = 0; i < std::ssize(sizes); ++i) places.Put(i, Get(i).box);
    }
    const Piece& Get(int i) const { return i < count ? pieces.all[i] : pieces.calm[i - count]; }

    const CutPieces& pieces;
    const int count;  // of those that take part
    BoxGrid places{1};
  };
  // A wire that runs along another sheet for a while, and how fast it leaves it.
  struct Touch {
    int wire;
    double at;
    const Surface* sheet;
    double parting;
  };

  // Those that lie clear of all that moved bound what they did.
  void AddEdges() {
    const Around around(net_);
    std::map<int, std::vector<Use>> uses;
    for (int i = 0; i < std::ssize(net_.faces); ++i)
      for (const Net::Loop& loop : net_.faces[i].loops)
        for (const Net::Fin& fin : loop.fins)
          if (tangle_.SideOfFace(i).sheet >= 0)
            uses[fin.edge].push_back({tangle_.SideOfFace(i), fin.forward == net_.edges[fin.edge].forward});
    for (const auto& [index, own] : uses) {
      const Net::Edge& edge = net_.edges[index];
      const Interval within{edge.t0, edge.t1};
      const auto [start, end] = edge.forward ? std::pair(edge.start, edge.end) : std::pair(edge.end, edge.start);
      if (const Box box = edge.curve->Bounds(within); !box.Meets(tangle_.Way())) {
        pieces_.calm.push_back({edge.curve, within, index, false, {}, start, end, {}, own, box});
        continue;
      }
      Wire wire{edge.curve, within, index, edge.tag && IsRedundantEdge(edge.tag)};
      wire.before = own;
      if (!IsRing(wire)) {
        wire.cuts = {within.low, within.high};
        if (IsSmooth(net_, around, index)) wire.within = ThroughToes(*edge.curve, within, around.sides[index]);
      }
      wire.sheets = tangle_.SheetsOf(*edge.curve, wire.within);
      wires_.push_back(wire);
    }
  }
  // Faces that touch above a toe touch behind it too, which their surfaces alone do not tell well.
  Interval ThroughToes(const Curve& curve, const Interval& within, const Around::Sides& sides) const {
    Interval through = within;
    const Range range = curve.Parameters();
    for (const Toe& toe : tangle_.Toes()) {
      if (toe.face == sides.left || toe.face == sides.right) continue;
      const auto goesOn = [&](double t) { return toe.box.Meets(Box::Around(curve.Point(t), 0)); };
      const double reach = toe.box.Diagonal() / SpeedOf(curve, within.low);
      if (goesOn(within.low)) through.low = std::min(through.low, range.Clamp(within.low - reach));
      if (goesOn(within.high)) through.high = std::max(through.high, range.Clamp(within.high + reach));
    }
    return range.periodic ? within : through;
  }

  void AddMeetings() {
    const std::vector<Tangle::Sheet>& sheets = tangle_.Sheets();
    for (const auto& [met, both] : RoomsOfMeetings()) {
      const Box room = both.Grown(10 * tangle_.Near());  // their ends lie clear of the faces
      const std::size_t first = wires_.size();
      for (const MeetingPiece& piece : IntersectSurfaces(sheets[met[0]].surface, sheets[met[1]].surface, room).pieces)
        if (piece.curve && !piece.touches)
          wires_.push_back({.curve = piece.curve,
                            .within = piece.interval,
                            .sheets = tangle_.SheetsOf(*piece.curve, piece.interval),
                            .met = met});
      for (std::size_t i = first; i < wires_.size(); ++i)
        for (std::size_t k = first; k < i; ++k) AddBranches(wires_[i], wires_[k]);
    }
  }
  // By the sheets whose faces come to each other there.
  std::map<std::array<int, 2>, Box> RoomsOfMeetings() const {
    std::map<std::array<int, 2>, Box> rooms;
    for (int face = 0; face < std::ssize(net_.faces); ++face) {
      const int sheet = tangle_.SideOfFace(face).sheet;
      if (sheet < 0) continue;
      const Box reach = tangle_.ReachOf(face).Grown(kSame);
      for (const int other : tangle_.FacesReaching(reach.Grown(2 * kSame))) {
        const int otherSheet = tangle_.SideOfFace(other).sheet;
        const Box both = reach.Common(tangle_.ReachOf(other).Grown(kSame));
        if (sheet < otherSheet && both.Meets(tangle_.Way())) rooms[{sheet, otherSheet}].Add(both);
      }
    }
    return rooms;
  }
  // Where two sheets touch amid their meeting, as round ones of one radius do, its curves cross.
  void AddBranches(Wire& a, Wire& b) {
    for (const CurvesHit& hit : IntersectCurves(*a.curve, a.within, *b.curve, b.within)) {
      if (hit.overlaps) continue;
      a.cuts.push_back(hit.ta), b.cuts.push_back(hit.tb);
      corners_.At(hit.point);
    }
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
    const Box bounds = curve.Bounds(wire.within).Grown(tangle_.Near());
    for (int i = 0; i < std::ssize(tangle_.Sheets()); ++i) {
      const Tangle::Sheet& sheet = tangle_.Sheets()[i];
      const Surface& surface = *sheet.surface;
      if (std::ranges::count(wire.sheets, i) || !sheet.box.Meets(bounds)) continue;
      for (const CurveHit& hit : IntersectCurve(curve, wire.within, surface)) {
        const bool crosses =
            std::abs(Dot(surface.Normal(surface.Nearest(hit.point)), curve.Tangent(hit.t))) > kTouching;
        // What only touches runs beside it for a while, and may do so from before the face on.
        if (!sheet.box.Grown(crosses ? kSame : tangle_.Near()).Contains(hit.point)) continue;
        if (crosses) {
          wire.cuts.push_back(hit.t);
          corners_.At(hit.point);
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
    onSheet_.resize(tangle_.Sheets().size() + 1);
    for (std::size_t i = 0; i < wires_.size(); ++i) {
      for (const int sheet : wires_[i].sheets) onSheet_[sheet].push_back(i);
      onSheet_.back().push_back(i);
    }
    for (const Wire& wire : wires_)
      if (wire.edge >= 0)
        for (const double cut : std::vector(wire.cuts)) CutAt(wire.curve->Point(cut), wire.sheets, wire.isSeam);
    for (const Piece& piece : pieces_.calm) {
      std::vector<int> sheets;
      for (const Use& use : piece.uses) sheets.push_back(use.side.sheet);
      std::ranges::sort(sheets);
      if (piece.start < 0 || sheets.size() < 2) continue;
      for (const int end : {piece.start, piece.end}) CutAt(corners_.PlaceOf(end), sheets, false);
    }
  }
  void CutAt(const Vec3& p, const std::vector<int>& sheets, bool isSeam) {
    // Thousands may lie on one of the sheets.
    const std::vector<std::size_t>* fewest = &onSheet_.back();
    for (const int sheet : sheets)
      if (onSheet_[sheet].size() < fewest->size()) fewest = &onSheet_[sheet];
    for (const std::size_t index : *fewest) {
      Wire& wire = wires_[index];
      if ((wire.edge >= 0 && !isSeam) || !std::ranges::includes(wire.sheets, sheets)) continue;
      const double at = wire.curve->Nearest(p, wire.within);
      if (Distance(wire.curve->Point(at), p) < kSame) wire.cuts.push_back(at);
    }
  }
  // A little of a curve on both sides of a place.
  Interval About(const Curve& curve, double t) const {
    const Range range = curve.Parameters();
    const double step = tangle_.Near() / SpeedOf(curve, t);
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
        corners_.At(wires_[touch.wire].curve->Point(*cut));
      }
      wires_[touch.wire].cuts.push_back(*cut);
    }
  }
  // The corner next to a place on a wire in which that meets the sheet.
  std::optional<double> CornerNear(const Touch& touch, double t) const {
    const Wire& wire = wires_[touch.wire];
    const Vec3 p = wire.curve->Point(t);
    std::optional<double> cut;
    double least = tangle_.Near();
    for (const int vertex : corners_.Near(p, tangle_.Near())) {
      const Vec3& corner = corners_.PlaceOf(vertex);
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
    const double step = tangle_.Near() / SpeedOf(*wire.curve, cut);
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
    for (const Piece& calm : pieces_.calm)
      for (const int vertex : {calm.start, calm.end}) {
        if (vertex < 0 || !box.Contains(corners_.PlaceOf(vertex))) continue;
        const Vec3& p = corners_.PlaceOf(vertex);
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
      const int start = corners_.At(wire.curve->Point(cuts[i])), end = corners_.At(wire.curve->Point(cuts[i + 1]));
      AddPiece(wire, {cuts[i], cuts[i + 1]}, start, end);
    }
  }

  // Edges come first, and what runs along one already there adds nothing.
  void AddPiece(const Wire& wire, const Interval& within, int start, int end) {
    Piece piece{wire.curve, within, wire.edge, wire.isSeam, wire.sheets, start, end, wire.before};
    piece.box = piece.curve->Bounds(piece.within);
    if (piece.edge < 0 && (!piece.box.Meets(tangle_.Way()) || !IsBetweenFaces(piece, wire.met))) return;
    const Box near = piece.box.Grown(kSame);
    const auto isSame = [&](std::size_t index) {
      const Piece& known = pieces_.all[index];
      return near.Meets(known.box) && std::ranges::all_of(std::array{0.2, 0.5, 0.8}, [&](double share) {
               const Vec3 p = piece.curve->Point(piece.within.At(share));
               return Distance(p, known.curve->Point(known.curve->Nearest(p, known.within))) < kSame;
             });
    };
    std::vector<std::size_t>& between = between_[std::minmax({piece.start, piece.end})];
    if (const auto known = std::ranges::find_if(between, isSame); known != between.end()) {
      // What runs on into another sheet as good as lies on that for a while.
      std::vector<int>& sheets = pieces_.all[*known].sheets;
      for (const int sheet : piece.sheets)
        if (!std::ranges::count(sheets, sheet)) sheets.push_back(sheet);
      return;
    }
    if (piece.edge < 0 && IsCovered(piece)) return;
    between.push_back(pieces_.all.size());
    pieces_.all.push_back(piece);
  }

  // Most of what two sheets have in common lies beyond their faces.
  bool IsBetweenFaces(const Piece& piece, const std::array<int, 2>& met) const {
    const Vec3 p = piece.curve->Point(piece.within.At(kAmid));
    const std::vector<int> near = tangle_.FacesReaching(Box::Around(p, 2 * kSame));
    const auto hasFace = [&](int sheet) {
      return std::ranges::any_of(
          near, [&](int face) { return tangle_.SideOfFace(face).sheet == sheet && tangle_.MayReach(face, p); });
    };
    return std::ranges::all_of(met, hasFace);
  }

  // Several edges may follow each other along a meeting, as round the end of a wall in halves. One that is longer shows
  // that the meeting ends loosely there.
  bool IsCovered(const Piece& piece) {
    const auto isAlong = [](const Piece& one, const Piece& other) {
      return std::ranges::all_of(std::array{0.0, 0.5, 0.8, 1.0}, [&](double share) {
        const Vec3 p = one.curve->Point(one.within.At(share));
        return Distance(p, other.curve->Point(other.curve->Nearest(p, other.within))) < kSame;
      });
    };
    if (!edges_) edges_.emplace(pieces_);
    double left = piece.curve->ArcLength(piece.within);
    for (const int index : edges_->places.Meeting(piece.box.Grown(kSame))) {
      const Piece& known = edges_->Get(index);
      if (isAlong(piece, known)) return true;
      if (isAlong(known, piece)) left -= known.curve->ArcLength(known.within);
    }
    return left < kSame;
  }

  const Tangle& tangle_;
  const Net& net_;
  Corners& corners_;
  std::vector<Wire> wires_;
  std::vector<std::vector<std::size_t>> onSheet_;  // wires, by sheet; at last all
  std::vector<Touch> touches_;
  CutPieces pieces_;
  std::optional<Edges> edges_;                                       // once a piece of a meeting may follow them
  std::map<std::pair<int, int>, std::vector<std::size_t>> between_;  // of all pieces, those between two vertices
};

}  // namespace

CutPieces CutIntoPieces(const Tangle& tangle, const Net& net, Corners& corners) {
  return Cutting(tangle, net, corners).Run();
}

}  // namespace toolkit

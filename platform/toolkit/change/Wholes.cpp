/*
 * Runs a change on a body as if faces lying in several pieces were whole, then gives the pieces
 * back. The seams between pieces are deleted inside a trial scope, the change runs on the joined
 * body, and the result is read into a net before the trial ends. After the trial that net is cut
 * again where the old seams ran, its faces, edges and vertices get back tags of the original body,
 * and it is committed in a second scope that is kept. The stages share two nets, one of the pieces
 * before and one of the outcome, so they must run in that order.
 */
#include "toolkit/change/Wholes.h"

#include <algorithm>
#include <array>
#include <optional>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/model/Contents.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Redundant.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/Around.h"
#include "toolkit/change/Clusters.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

// The pieces of one face, as they lay, or as they would lie if the face had only moved with them.
class PiecesOfFace {
 public:
  // The net is copied because the motion alters it, but the list of pieces is only referred to, so
  // it must outlive this object.
  PiecesOfFace(const Net& before, const std::vector<int>& pieces, const Transform& motion)
      : net_(before), pieces_(pieces) {
    if (motion.IsIdentity()) return;
    // Neighbouring pieces share the seam between them, so edges are gathered in a set first;
    // moving a curve once per fin would move a seam twice.
    std::set<int> edges;
    for (const int piece : pieces) {
      net_.faces[piece].surface = net_.faces[piece].surface->Transformed(motion);
      for (const Net::Loop& loop : net_.faces[piece].loops)
        for (const Net::Fin& fin : loop.fins) edges.insert(fin.edge);
    }
    for (const int edge : edges) net_.edges[edge].curve = net_.edges[edge].curve->Transformed(motion);
  }

  // That which lay at a place, or nearest to it.
  int At(const Vec3& place) const {
    // The pieces of one face lie alike, so the surface of the first serves to bring the place onto
    // all of them.
    const Surface& surface = *net_.faces[pieces_[0]].surface;
    const Vec3 p = surface.Point(surface.Nearest(place));
    int nearest = -1;
    double least = kEndless;
    for (const int piece : pieces_) {
      const Patch patch = PatchOf(net_, piece);
      if (HoldingOf(patch, p).place == Holding::In) return piece;
      for (const std::vector<Arc>& loop : patch.loops)
        for (const Arc& arc : loop) {
          const double distance = Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within)));
          // A later arc must be nearer by more than kLinear to win, so where two pieces are
          // equally far the earlier one is kept whatever the rounding.
          if (distance < least - kLinear) least = distance, nearest = piece;
        }
    }
    return nearest;
  }

  // Where the line of an edge between them runs on a surface that may be another one now; null if that is not known.
  CurvePtr AlongOn(int index, const SurfacePtr& surface) const {
    const Net::Edge& edge = net_.edges[index];
    const Interval within{edge.t0, edge.t1};
    if (LiesOn(*edge.curve, within, *surface)) return edge.curve;
    // From here the old curve is off the new surface. A surface is stood upright on the old face
    // along the curve, and its meeting with the new surface gives the line.
    const Vec3 p = edge.curve->Point(within.Middle()), along = edge.curve->Tangent(within.Middle());
    const Surface& old = *net_.faces[pieces_[0]].surface;
    const Vec3 normal = old.Normal(old.Nearest(p));
    const auto* circle = As<Circle>(edge.curve);
    SurfacePtr across;
    // Crossing the old normal with the line's direction gives a plane that holds both, so the line
    // stays in it when shifted along that normal.
    if (As<Line>(edge.curve)) across = MakePlane({p, Cross(normal, along)});
    // From a flat face a circle is carried along its axis by a cylinder; on any other surface the
    // circle's own plane does it.
    if (circle) across = As<Plane>(old) ? MakeCylinder(circle->frame, circle->radius) : MakePlane(circle->frame);
    if (!across) return nullptr;
    CurvePtr nearest;
    double least = kEndless;
    for (const MeetingPiece& piece : IntersectSurfaces(surface, across).pieces) {
      if (!piece.curve) continue;
      const double distance = Distance(p, piece.curve->Point(piece.curve->Nearest(p)));
      // The two surfaces may meet more than once, as a plane through the axis of a cylinder does
      // in two lines, so the branch nearest to the old middle is taken.
      if (distance < least) least = distance, nearest = piece.curve;
    }
    return nearest;
  }

 private:
  Net net_;
  const std::vector<int>& pieces_;
};

// Construct it on the untouched body, call Join and ReadOutcome inside the trial, and Write once
// the trial is over. Tags in before_ are live again by then, whereas those that the trial itself
// made are not.
class Wholes {
 public:
  Wholes(std::span<const int> faces, PiecesJoined which, const std::function<bool(int, int)>& mayJoin) {
    const Model& model = TheModel();
    const Net net = ReadShape(faces);
    const std::vector<int> edges = which == PiecesJoined::All ? AllEdgesOf(net) : EdgesOf(net);
    std::set<int> seams, near;
    Clusters clusters;
    for (const int edge : edges) {
      // Deleting such a vertex joins the edges on either side of it, so the faces round them must
      // be read too, even if no seam lies between them.
      if (which == PiecesJoined::All)
        for (const Edge::End& end : model.Get<Edge>(edge).ends)
          if (end.vertex && IsRedundantVertex(end.vertex)) spare_.insert(end.vertex), near.merge(FacesOn(edge));
      // Two different faces are required: an edge with the same face on both sides gives a set of
      // one and is passed over.
      const std::set<int> sides = IsRedundantEdge(edge) ? FacesOn(edge) : std::set<int>();
      if (sides.size() == 2 && StandAlike(*sides.begin(), *sides.rbegin()) && mayJoin(*sides.begin(), *sides.rbegin()))
        seams.insert(edge);
    }
    // Leaving a seam out keeps its edge standing, which can make its neighbours held as well, so
    // the test is repeated until a pass removes nothing.
    if (which == PiecesJoined::Loose)
      while (std::erase_if(seams, [&](int seam) { return IsHeld(seam, seams); })) continue;
    // Joining is transitive: with seams between A and B and between B and C, all three faces end
    // in one cluster.
    for (const int seam : seams) {
      const std::set<int> sides = FacesOn(seam);
      clusters.Join(*sides.begin(), *sides.rbegin());
      near.insert(sides.begin(), sides.end());
    }
    // This empties seams of what it moves, so the loop above has to come first.
    spare_.merge(seams);
    if (spare_.empty()) return;
    near_.assign(near.begin(), near.end());
    // A face's index in near_ is also its index in before_, and the groups below are lists of such
    // indices.
    before_ = ReadShape(near_);
    sides_ = SidesOf(before_);
    std::map<int, std::vector<int>> groups;
    for (std::size_t i = 0; i < near_.size(); ++i) groups[clusters.Of(near_[i])].push_back(static_cast<int>(i));
    // Faces without a partner, such as those beside a spare vertex alone, form groups of one and
    // need no cutting.
    for (auto& [leader, pieces] : groups)
      if (pieces.size() > 1) groups_.push_back(std::move(pieces));
  }

  bool IsEmpty() const { return spare_.empty(); }
  // Records which tags became one, so that an edge of the outcome can later be matched with any of
  // the pieces it was made of.
  std::vector<Event> Join() {
    std::vector<Event> events = DeleteRedundant(std::vector<int>(spare_.begin(), spare_.end()));
    for (const Event& event : events)
      if (event.kind == EventKind::Merged)
        for (const int tag : event.before) joined_.Join(tag, event.after[0]), merged_.insert(tag);
    return events;
  }

  // All that has become of the body.
  void ReadOutcome(const Tracker& told) {
    // Faces near the seams count as reached even if no event names them, because Write has to put
    // their pieces back.
    reached_.insert(near_.begin(), near_.end());
    for (const Event& event : told.Events()) {
      if (event.entityClass == BX_CLASS_face)
        for (const std::vector<int>* faces : {&event.before, &event.after})
          reached_.insert(faces->begin(), faces->end());
      // An event with nothing before it tells of something new, which has no source to record.
      if (event.before.empty()) continue;
      for (const int tag : event.after)
        for (const int source : event.before)
          if (source != tag) sources_[tag].push_back(source);
    }
    // Has to be read while the trial lasts, since the outcome exists only there.
    now_ = ReadShape(LiveOf(reached_));
  }

  // The same on the body as it was, with its pieces.
  std::vector<Event> Write(const WholeChange& change) {
    // Faces go first, since cutting them names seams and their ends. Edges are then parted at
    // vertices whose tags are still free, and NameEdges compares the face and vertex tags that
    // both steps have given.
    for (const std::vector<int>& pieces : groups_) Part(pieces, change);
    PartEdges();
    NameEdges();
    NameOldOnes();
    // The trial is over, so this reads the original faces. The outcome takes over their record of
    // what was read before it is committed in their place.
    const Net old = ReadShape(LiveOf(reached_));
    now_.read = old.read;
    // Collected before the commit, because DropSpent is to look at the items that the old faces
    // had.
    const std::set<int> items = ItemsOf(old.read);
    NetResult result = CommitNet(now_);
    Require(bool(result), KYM::Error::BadResult);
    DropSpent(items);
    return std::move(result.events);
  }

 private:
  static std::vector<int> EdgesOf(const Net& net) {
    std::vector<int> edges;
    for (const Net::Edge& edge : net.edges) edges.push_back(edge.tag);
    return edges;
  }
  // Also those in loops that were not read.
  static std::vector<int> AllEdgesOf(const Net& net) {
    const Model& model = TheModel();
    std::set<int> edges;
    for (const Net::Face& face : net.faces)
      for (const int loop : Items(model, kLoops, model.Get<Face>(face.tag)))
        for (const int fin : FinsIn(model, model.Get<Loop>(loop))) edges.insert(model.Get<Fin>(fin).edge);
    return {edges.begin(), edges.end()};
  }
  static std::set<int> FacesOn(int edge) {
    const Model& model = TheModel();
    std::set<int> faces;
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) faces.insert(FaceOf(model, model.Get<Fin>(fin)));
    return faces;
  }
  // Whether a corner would be left at an end of an edge if all of some were gone.
  static bool IsHeld(int edge, const std::set<int>& gone) {
    const Model& model = TheModel();
    return std::ranges::any_of(model.Get<Edge>(edge).ends, [&](const Edge::End& end) {
      if (!end.vertex) return false;
      std::vector<CurvePtr> left;
      for (const EdgeEnd other : EndsAt(model, model.Get<Vertex>(end.vertex)))
        if (!gone.contains(EdgeOf(other))) left.push_back(CurveOf(model, model.Get<Edge>(EdgeOf(other))));
      // With nothing left the vertex holds nothing. Two edges on the same curve merely pass
      // through, as where a seam meets a straight rim. One edge, three, or two that turn a corner
      // hold the seam, and so does a pair with an unknown curve.
      return !left.empty() && (left.size() != 2 || !left[0] || !left[1] || !Coincident(*left[0], *left[1]));
    });
  }

  static std::vector<int> LiveOf(const std::set<int>& faces) {
    std::vector<int> live;
    std::ranges::copy_if(faces, std::back_inserter(live), [](int face) { return TheModel().IsLive(face); });
    return live;
  }
  bool CameFrom(int tag, int source) const {
    const auto known = sources_.find(tag);
    return tag == source || (known != sources_.end() && std::ranges::count(known->second, source));
  }

  bool IsSeam(int edge, const std::vector<int>& pieces) const {
    const auto [left, right] = sides_[edge];
    return left != right && std::ranges::count(pieces, left) && std::ranges::count(pieces, right);
  }

  // Cuts what the joined face has become back into pieces and shares out the old tags. Parts are
  // kept as indices, not references, because Cut appends faces to now_.
  void Part(const std::vector<int>& pieces, const WholeChange& change) {
    std::vector<int> parts;
    for (std::size_t i = 0; i < now_.faces.size(); ++i)
      if (std::ranges::any_of(pieces, [&](int piece) { return CameFrom(now_.faces[i].tag, before_.faces[piece].tag); }))
        parts.push_back(static_cast<int>(i));
    const PiecesOfFace old(before_, pieces, MotionOf(pieces, parts, change));
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      if (IsSeam(static_cast<int>(i), pieces)) Cut(parts, old, static_cast<int>(i));
    // Each piece goes on in the first part that lies where it did.
    std::set<int> named;
    for (const int part : parts) {
      Net::Face& face = now_.faces[part];
      const int tag = before_.faces[PieceOf(part, pieces, old)].tag;
      // If two parts fall to piece 12, the first is tagged 12 and the second gets tag 0 with 12 as
      // its origin, so that no tag is given twice.
      const bool isFirst = named.insert(tag).second;
      face.tag = isFirst ? tag : 0;
      face.from = isFirst ? std::vector<int>() : std::vector{tag};
    }
    // Nothing is left of the face, so there is no part that could take in the pieces that
    // vanished.
    if (parts.empty()) return;
    for (const int piece : pieces)  // what others have run over is one with the rest
      if (const int tag = before_.faces[piece].tag; !named.contains(tag)) now_.faces[parts[0]].from.push_back(tag);
  }

  // That which had most of the edges round a part, else that which lay there.
  int PieceOf(int part, const std::vector<int>& pieces, const PiecesOfFace& old) {
    // Merged edges are left out because they may have run past several pieces, and so do not tell
    // which one a part was.
    const auto edgesOf = [this](const Net& net, int face) {
      std::set<int> edges;
      for (const Net::Loop& loop : net.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (const int tag = net.edges[fin.edge].tag; tag && !merged_.contains(tag)) edges.insert(tag);
      return edges;
    };
    const std::set<int> own = edgesOf(now_, part);
    int most = 0, best = -1;
    for (const int piece : pieces) {
      const std::set<int> its = edgesOf(before_, piece);
      const auto common = static_cast<int>(std::ranges::count_if(own, [&](int tag) { return its.contains(tag); }));
      // A tie clears the choice: counts of 2 and 2 leave it open, while a later 3 still wins.
      if (common > most)
        most = common, best = piece;
      else if (common == most)
        best = -1;
    }
    if (best >= 0) return best;
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(now_, part));
    return inside ? old.At(*inside) : pieces[0];
  }

  // Of the ways on which the pieces may have gone, that which takes their rim nearest to where it is now: what slides
  // along itself may have left it behind, and what only follows others has no motion of its own.
  Transform MotionOf(const std::vector<int>& pieces, const std::vector<int>& parts, const WholeChange& change) const {
    std::vector<Vec3> was;
    Box old, now;
    std::vector<Arc> rim;
    for (const int piece : pieces)
      for (const std::vector<Arc>& loop : PatchOf(before_, piece).loops)
        for (const Arc& arc : loop) {
          old.Add(arc.curve->Bounds(arc.within));
          // Arcs number edges from one, hence the subtraction. Seams lie within the joined face
          // and have no counterpart on its present rim, so no samples are taken from them.
          if (!IsSeam(arc.edge - 1, pieces))
            was.insert(was.end(), {arc.Start(), arc.curve->Point(arc.within.Middle())});
        }
    for (const int part : parts)
      for (const std::vector<Arc>& loop : PatchOf(now_, part).loops)
        for (const Arc& arc : loop) rim.push_back(arc), now.Add(arc.curve->Bounds(arc.within));
    if (rim.empty() || was.empty()) return {};
    // The candidates are staying put, the shift between the box centres, and what the change
    // reports for each piece. Their order matters, since min_element keeps the first of equals.
    std::vector<Transform> ways{{}, Transform::Translation(now.Centre() - old.Centre())};
    for (const int piece : pieces)
      if (const auto motion = change.motionOf ? change.motionOf(before_.faces[piece].tag) : std::nullopt)
        ways.push_back(*motion);
    // Sums how far the old rim's samples end up from the present rim. Say a flat face 10 long and
    // 4 high is stretched to 14 at its right end. Staying put costs 2, for the middle of the right
    // side. The centre shift of 2 costs 4, as the middles of both short sides miss by 2, so the
    // pieces stay.
    return *std::ranges::min_element(ways, {}, [&](const Transform& way) {
      double away = 0;
      for (const Vec3& place : was) {
        const Vec3 p = way.Point(place);
        double least = kEndless;
        for (const Arc& arc : rim)
          least = std::min(least, Distance(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))));
        away += least;
      }
      return away;
    });
  }

  void Cut(std::vector<int>& parts, const PiecesOfFace& old, int seam) {
    bool isNamed = false;
    // Counted by index, since imprinting adds to parts during the loop and the added ones are to
    // be visited too.
    for (std::size_t i = 0; i < parts.size(); ++i) {
      const auto [curve, places] = SeamOn(parts[i], old, seam);
      for (const Interval& within : places) {
        // Looked up afresh for each span, because an earlier cut may have given the place to
        // another part.
        const auto holds = [&](int part) {
          return HoldingOf(PatchOf(now_, part), curve->Point(within.Middle())).place == Holding::In;
        };
        const auto part = std::ranges::find_if(parts, holds);
        if (part == parts.end()) continue;
        const std::size_t count = now_.faces.size();
        const std::vector<int> added = ImprintCurve(now_, *part, curve, within);
        for (std::size_t k = count; k < now_.faces.size(); ++k) parts.push_back(static_cast<int>(k));
        // A seam can come back as several edges, but only the first may carry its tag and claim
        // the tags of its ends.
        if (added.empty() || isNamed) continue;
        isNamed = true;
        NameSeam(now_.edges[added[0]], before_.edges[seam]);
      }
    }
  }

  struct SeamLine {
    CurvePtr curve;
    std::vector<Interval> places;
  };
  // It leads from corner to corner if it did and they are still there.
  SeamLine SeamOn(int part, const PiecesOfFace& old, int seam) const {
    const SurfacePtr& surface = now_.faces[part].surface;
    const Net::Edge& was = before_.edges[seam];
    const auto corner = [&](int vertex) {
      return std::ranges::find(now_.vertices, before_.vertices[vertex].tag, &Net::Vertex::tag);
    };
    // Redrawn between its corners, the seam follows them even if they moved unevenly, which the
    // old line could not do.
    if (was.start >= 0 && As<Line>(was.curve) && As<Plane>(surface)) {
      const auto start = corner(was.start), end = corner(was.end);
      if (start != now_.vertices.end() && end != now_.vertices.end() && !SamePoint(start->point, end->point)) {
        // Dividing by the length makes the direction a unit vector, so the parameter counts
        // distance: corners at (0,0,0) and (3,4,0) give the direction (0.6,0.8,0) and the span 0
        // to 5.
        const double length = Distance(start->point, end->point);
        return {MakeLine(start->point, (end->point - start->point) / length), {{0, length}}};
      }
    }
    const CurvePtr curve = old.AlongOn(seam, surface);
    return curve ? SeamLine{curve, SeamsIn(part, *curve, old)} : SeamLine();
  }
  // Where a curve parts what had been several pieces, from rim to rim.
  std::vector<Interval> SeamsIn(int part, const Curve& curve, const PiecesOfFace& old) const {
    const Patch patch = PatchOf(now_, part);
    const Box box = BoxOf(patch);
    const Range range = curve.Parameters();
    // An endless curve such as a line needs a finite stretch to search. It reaches a little more
    // than the box's diagonal to each side of the point nearest the centre.
    const double reach = box.Diagonal() + 1, middle = curve.Nearest(box.Centre());
    const Interval all =
        std::isfinite(range.Length()) ? Interval{range.low, range.high} : Interval{middle - reach, middle + reach};
    std::vector<double> cuts;
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop)
        for (const CurvesHit& hit : IntersectCurves(curve, all, *arc.curve, arc.within)) cuts.push_back(hit.ta);
    std::ranges::sort(cuts);
    // A closed curve that meets no rim is one span. Otherwise the first cut is repeated a period
    // later to close the round: cuts 1 and 4 with a period of 6 become 1, 4 and 7, giving the
    // spans 1 to 4 and 4 to 7.
    if (range.periodic && cuts.empty())
      cuts = {range.low, range.high};
    else if (range.periodic)
      cuts.push_back(cuts.front() + range.Length());

    const Surface& surface = *patch.surface;
    std::vector<Interval> seams;
    for (std::size_t i = 1; i < cuts.size(); ++i) {
      const Interval within{cuts[i - 1], cuts[i]};
      const double room = curve.ArcLength(within);
      // A middle on the rim does not count as inside, which also keeps a seam from being cut again
      // where an edge already runs.
      if (room < 10 * kLinear || HoldingOf(patch, curve.Point(within.Middle())).place != Holding::In) continue;
      // Steps off the curve to either side, along the surface, and asks which old piece lay there.
      // The step is scaled by a hundredth of the span's length, so it shrinks with the span.
      const auto isBetween = [&](double share) {
        const double t = within.At(share);
        const Vec3 p = curve.Point(t), normal = surface.Normal(surface.Nearest(p));
        const Vec3 aside = 0.01 * room * Cross(normal, curve.Tangent(t));
        return old.At(p + aside) != old.At(p - aside);
      };
      // One place that lies between two pieces is enough, since the pieces may have met along only
      // some of the span.
      if (std::ranges::none_of(std::array{0.5, 0.05, 0.95, 0.2, 0.8}, isBetween)) continue;
      seams.push_back(within);
    }
    return seams;
  }

  // Guards against giving one tag to two items. Only edges and vertices are looked at, as only
  // these are named through it.
  bool IsFree(int tag) const {
    const auto has = [tag](const auto& items) {
      return std::ranges::any_of(items, [tag](const auto& item) { return item.tag == tag; });
    };
    return !has(now_.edges) && !has(now_.vertices);
  }
  void NameSeam(Net::Edge& edge, const Net::Edge& was) {
    if (IsFree(was.tag)) edge.tag = was.tag;
    // A negative start means a closed edge without vertices, so there are no ends to name.
    if (edge.start < 0 || was.start < 0) return;
    Net::Vertex* ends[] = {&now_.vertices[edge.start], &now_.vertices[edge.end]};
    const Net::Vertex* old[] = {&before_.vertices[was.start], &before_.vertices[was.end]};
    // The new edge may run the other way. If it goes from 10 to 0 where the old one went from 0 to
    // 10, straight is 20 and turned is 0, so the old ends are swapped.
    const double straight = Distance(ends[0]->point, old[0]->point) + Distance(ends[1]->point, old[1]->point);
    const double turned = Distance(ends[0]->point, old[1]->point) + Distance(ends[1]->point, old[0]->point);
    if (turned < straight) std::swap(old[0], old[1]);
    for (int i = 0; i < 2; ++i)
      if (!ends[i]->tag && IsFree(old[i]->tag)) ends[i]->tag = old[i]->tag;
  }

  // Vertices that had parted an edge alone do so again, if they still lie amid it.
  void PartEdges() {
    for (const Net::Vertex& old : before_.vertices) {
      // NameSeam may have used the tag already, and then the vertex is back and must not be put in
      // twice.
      if (!spare_.contains(old.tag) || !IsFree(old.tag)) continue;
      const int edge = EdgeBefore(old.tag);
      std::optional<std::pair<int, double>> place;
      double least = kEndless;
      for (std::size_t i = 0; i < now_.edges.size(); ++i) {
        const Net::Edge& own = now_.edges[i];
        if (own.fixed || !own.curve || !IsOfEdge(own, edge)) continue;
        const double t = own.curve->Nearest(old.point, {own.t0, own.t1});
        const double distance = Distance(old.point, own.curve->Point(t));
        // The vertex has to fall clear of both ends, or the split would leave a sliver; a closed
        // edge has no ends to keep clear of.
        const bool isAmid = own.start < 0 || std::min(t - own.t0, own.t1 - t) > 100 * kLinear;
        if (isAmid && distance < least) least = distance, place = {static_cast<int>(i), t};
      }
      if (!place) continue;
      const std::size_t count = now_.vertices.size();
      const int vertex = SplitEdge(now_, place->first, place->second);
      // An index equal to the old count means that a vertex was appended; any other is a vertex
      // that was there before and keeps its own tag.
      if (vertex == static_cast<int>(count)) now_.vertices[vertex].tag = old.tag;
    }
  }
  // Expects some edge of before_ to end at the vertex. Whichever is found will do, as the edges
  // that the vertex parted share a cluster once they are merged.
  int EdgeBefore(int vertex) const {
    const auto ends = [&](const Net::Edge& edge) {
      return edge.start >= 0 &&
             (before_.vertices[edge.start].tag == vertex || before_.vertices[edge.end].tag == vertex);
    };
    return std::ranges::find_if(before_.edges, ends)->tag;
  }
  // Whether it is that edge, or another piece of what both were while nothing lay in pieces.
  bool IsOfEdge(const Net::Edge& edge, int old) {
    // An edge without a tag is judged by its first source; with neither, it gives 0 and belongs to
    // no old edge.
    const int tag = edge.tag || edge.from.empty() ? edge.tag : edge.from[0];
    return tag && joined_.Of(tag) == joined_.Of(old);
  }

  // The pieces of an edge get their names by what lies around them.
  void NameEdges() {
    const std::vector<Around::Sides> sides = SidesOf(now_);
    const auto around = [](const Net& net, const Around::Sides& beside, const Net::Edge& edge) {
      std::set<int> tags;
      for (const int face : {beside.left, beside.right})
        if (face >= 0) tags.insert(net.faces[face].tag);
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0) tags.insert(net.vertices[vertex].tag);
      // Zero stands for having no name. Left in, it would make nameless neighbours in both nets
      // look like the same one.
      tags.erase(0);
      return tags;
    };
    std::map<int, std::vector<std::size_t>> olds;  // by the edge that they were together
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      if (before_.edges[i].tag) olds[joined_.Of(before_.edges[i].tag)].push_back(i);
    for (const auto& [leader, pieces] : olds) {
      if (pieces.size() < 2) continue;
      std::vector<std::size_t> left = pieces, parts;
      for (std::size_t i = 0; i < now_.edges.size(); ++i)
        if (IsOfEdge(now_.edges[i], leader)) parts.push_back(i);
      // Each round settles the pair with the most neighbours in common and takes both out, so that
      // no old tag is given twice.
      while (!parts.empty()) {
        std::size_t best = 0, its = 0;
        // Starting below zero lets a pair be taken even when nothing round it agrees, so tags are
        // handed out as long as some are left.
        int most = -1;
        for (std::size_t i = 0; i < parts.size(); ++i)
          for (std::size_t k = 0; k < left.size(); ++k) {
            const std::set<int> one = around(now_, sides[parts[i]], now_.edges[parts[i]]);
            const std::set<int> other = around(before_, sides_[left[k]], before_.edges[left[k]]);
            const int common =
                static_cast<int>(std::ranges::count_if(one, [&](int tag) { return other.contains(tag); }));
            if (common > most) most = common, best = i, its = k;
          }
        Net::Edge& edge = now_.edges[parts[best]];
        // With three parts for two old pieces, the two best pairs take the tags and the third part
        // gets tag 0, with the first piece as its origin.
        edge.tag = left.empty() ? 0 : before_.edges[left[its]].tag;
        edge.from = left.empty() ? std::vector{before_.edges[pieces[0]].tag} : std::vector<int>();
        parts.erase(parts.begin() + static_cast<std::ptrdiff_t>(best));
        if (!left.empty()) left.erase(left.begin() + static_cast<std::ptrdiff_t>(its));
      }
    }
  }

  void NameOldOnes() {
    // Liveness is judged on the original body, as the trial is over: a face that the trial made as
    // 90 out of face 12 loses the tag 90 and keeps 12 as its origin.
    const Model& model = TheModel();
    const auto name = [&](auto& items) {
      for (auto& item : items) {
        if (!item.tag) continue;
        const auto sources = sources_.find(item.tag);
        if (sources != sources_.end())
          for (const int source : sources->second)
            if (model.IsLive(source)) item.from.push_back(source);
        if (!model.IsLive(item.tag)) item.tag = 0;
      }
    };
    std::set<int> kept;
    name(now_.faces), name(now_.edges), name(now_.vertices);
    for (Net::Face& face : now_.faces)
      for (Net::Loop& loop : face.loops)
        if (!model.IsLive(loop.tag)) loop.tag = 0;
    // What has a name again is nobody else's.
    const auto collect = [&](const auto& items) {
      for (const auto& item : items)
        if (item.tag) kept.insert(item.tag);
    };
    collect(now_.faces), collect(now_.edges), collect(now_.vertices);
    // Only tagged items give up such sources. One without a tag may still name a kept one, which
    // tells what it split off from.
    const auto release = [&](auto& items) {
      for (auto& item : items)
        if (item.tag) std::erase_if(item.from, [&](int source) { return kept.contains(source); });
    };
    release(now_.faces), release(now_.edges), release(now_.vertices);
  }

  std::set<int> spare_;                      // edges between pieces, and vertices that part an edge
  std::vector<int> near_;                    // the faces beside them
  Net before_;                               // with those first
  std::vector<Around::Sides> sides_;         // there, by edge
  std::vector<std::vector<int>> groups_;     // pieces of one face, by their places there
  Clusters joined_;                          // what was one while nothing lay in pieces
  std::set<int> merged_;                     // all of that
  std::set<int> reached_;                    // faces
  std::map<int, std::vector<int>> sources_;  // what entities came from, or took in
  // The outcome, read at the end of the trial, then cut, named and committed by Write.
  Net now_;
};

// Each step of a drag asks the same.
bool HaveSeams(std::span<const int> faces) {
  // Remembers one answer, which holds while the list of faces and the version of the first face's
  // body are unchanged, so the faces are expected to be of one body. Version 0 means that nothing
  // is remembered.
  static struct {
    std::uint64_t version = 0;
    std::vector<int> faces;
    bool haveSeams = false;
  } last;
  const Model& model = TheModel();
  const std::uint64_t version = faces.empty() ? 0 : model.VersionOf(model.Get<Face>(faces[0]).body);
  if (version != 0 && version == last.version && std::ranges::equal(faces, last.faces)) return last.haveSeams;
  const bool haveSeams =
      std::ranges::any_of(ReadShape(faces).edges, [](const Net::Edge& edge) { return IsRedundantEdge(edge.tag); });
  if (version != 0) last = {version, {faces.begin(), faces.end()}, haveSeams};
  return haveSeams;
}

}  // namespace

// Returns false without running the change if there is nothing to join, which leaves the change to
// the caller; true means that it has been run and written.
bool ChangeAsWhole(std::span<const int> faces, PiecesJoined which, const WholeChange& change, Tracker& tracker) {
  // This shortcut fits Loose only, as All also looks for vertices that part an edge and into loops
  // that were not read.
  if (which == PiecesJoined::Loose && !HaveSeams(faces)) return false;
  Wholes wholes(faces, which, change.mayJoin);
  if (wholes.IsEmpty()) return false;
  {
    ChangeScope trial;  // the pieces are still there when it is over
    Tracker told;
    const std::vector<Event> joined = wholes.Join();
    told.Add(joined);
    change.run(joined, told);
    wholes.ReadOutcome(told);
  }
  // Opened after the trial has closed, so that Write works on the original pieces. Keep comes
  // last, so the scope is kept only once Write has returned.
  ChangeScope scope;
  tracker.Add(wholes.Write(change));
  scope.Keep();
  return true;
}

}  // namespace toolkit

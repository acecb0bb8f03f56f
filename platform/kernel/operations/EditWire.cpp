/*
 * Changes edges and vertices of the model where they stand: splits, merges, turns, knits, takes
 * out and deletes them. All operations work on tags in the model that TheModel() gives, and copy
 * the chains of ends and fins with EndsOf and FinsOf before they relink. Knitting and deleting
 * renew the shells at the end; splitting, merging and turning do not. Deleting with closing goes
 * in two stages: DeleteWires makes the gap, then CloseGap lengthens the neighbours' curves through
 * OpenEnd, merges the two vertices and fits the intervals.
 */
#include "kernel/operations/EditWire.h"

#include <map>
#include <optional>
#include <set>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/operations/Pieces.h"
#include "kernel/topology/Relink.h"
#include "kernel/topology/Sets.h"
#include "kernel/topology/Shells.h"

namespace kernel {
namespace {

// A copy of the chain, since callers move these ends with LinkEnd while they go through them.
std::vector<EdgeEnd> EndsOf(int vertex) {
  std::vector<EdgeEnd> ends;
  for (const EdgeEnd end : EndsAt(TheModel(), TheModel().Get<Vertex>(vertex))) ends.push_back(end);
  return ends;
}
std::vector<int> FinsOf(int edge) {
  std::vector<int> fins;
  for (const int fin : FinsOn(TheModel(), TheModel().Get<Edge>(edge))) fins.push_back(fin);
  return fins;
}

// The fin takes its place in the loop behind another one.
void PutBehind(int fin, int before) {
  // The fins of a loop form a closed ring. With a single fin, before and next are the same, and
  // both its links come to point at the new fin.
  Model& model = TheModel();
  const int next = model.Get<Fin>(before).inLoop.next;
  model.Edit<Fin>(fin).inLoop = {before, next};
  model.Edit<Fin>(before).inLoop.next = fin;
  model.Edit<Fin>(next).inLoop.previous = fin;
}

void EraseFin(int fin) {
  Model& model = TheModel();
  const Fin record = model.Get<Fin>(fin);
  // The last fin of a loop is its own next one. It is refused, since a loop may not become empty.
  Require(record.inLoop.next != fin, BX::Error::CannotDo);
  if (model.Get<Loop>(record.loop).firstFin == fin) model.Edit<Loop>(record.loop).firstFin = record.inLoop.next;
  model.Edit<Fin>(record.inLoop.previous).inLoop.next = record.inLoop.next;
  model.Edit<Fin>(record.inLoop.next).inLoop.previous = record.inLoop.previous;
  model.Touch(record.loop);
  UnhookFin(fin);
  LabelsDeleted(fin);
  model.Erase(fin);
}

// An edge with a fin bounds a face, which would lose part of its loop. Callers ask this before
// their first change.
void RequireWires(std::span<const int> edges) {
  for (const int edge : edges) Require(TheModel().Get<Edge>(edge).firstFin == 0, BX::Error::CannotDo);
}

void RenewAll(const std::set<int>& bodies) {
  for (const int body : bodies) Require(RenewShells(body), BX::Error::CannotDo);
}

// Runs against the edge it is to be knitted to.
bool RunsAgainst(const Model& model, int edge, int other) {
  // Only the middle of the first edge is compared: it must lie within 2 * kLinear of the other
  // curve, and a negative product of the directions there means opposite ways. The ends are left
  // to KnitVertices.
  const Arc a = ArcOf(model, edge), b = ArcOf(model, other);
  Require(a.curve && b.curve, BX::Error::CannotDo);
  const Vec3 middle = a.curve->Point(a.within.Middle());
  const double t = b.curve->Nearest(middle, b.within);
  Require(Distance(b.curve->Point(t), middle) <= 2 * kLinear, BX::Error::CannotDo);
  return Dot(a.Tangent(a.within.Middle()), b.Tangent(t)) < 0;
}

void KnitVertices(int kept, int gone) {
  const Model& model = TheModel();
  // Edges that share an end already have one vertex there, which must not be merged with itself.
  if (kept == gone) return;
  Require(Distance(PointOf(model, kept), PointOf(model, gone)) <= 2 * kLinear, BX::Error::CannotDo);
  MergeVertices(kept, gone);
}

void KnitEdges(int kept, int gone) {
  Model& model = TheModel();
  const bool turned = RunsAgainst(model, kept, gone);
  for (int side = 0; side < 2; ++side) {
    // Read anew for each side, because knitting the first pair may have relinked the second.
    // Turned edges match crosswise, end 0 with end 1. A ring, without vertices, goes only with a
    // ring.
    const int own = model.Get<Edge>(kept).ends[side].vertex;
    const int other = model.Get<Edge>(gone).ends[turned ? 1 - side : side].vertex;
    Require(!own == !other, BX::Error::CannotDo);
    if (own) KnitVertices(own, other);
  }
  for (const int fin : FinsOf(gone)) {
    // Unhooked while the record still names the old edge. If the edges run against each other, the
    // sense of the fin flips, so that its loop keeps its way round.
    UnhookFin(fin);
    Fin& record = model.Modify<Fin>(fin);
    record.edge = kept;
    record.forward = record.forward != turned;
    HookFin(fin);
  }
  // Faces that meet must look to the same side.
  int along = 0, against = 0;
  for (const int fin : FinsOf(kept)) ++(model.Get<Fin>(fin).forward ? along : against);
  // Two fins must run one each way. Other counts pass: one at a border, or three where several
  // faces meet.
  Require(along + against != 2 || along == 1, BX::Error::CannotDo);
  LabelsMerged(kept, gone);
  EraseEdge(gone);
}

}  // namespace

SplitOff SplitEdgeInTwo(int edge, bool keepStart) {
  Model& model = TheModel();
  const Edge old = model.Get<Edge>(edge);
  const CurvePtr curve = CurveOf(model, old);
  const double middle = (old.t0 + old.t1) / 2;
  // A ring gets the new vertex at both ends, and its interval is shifted to begin there: 0 to 6
  // becomes 3 to 9, as long as before.
  if (old.ends[0].vertex == 0) {
    const int vertex = CreateVertex(old.body, curve->Point(middle));
    LinkEnd(edge, 0, vertex), LinkEnd(edge, 1, vertex);
    Edge& ring = model.Modify<Edge>(edge);
    ring.t0 = middle, ring.t1 = middle + (old.t1 - old.t0);
    return {vertex, 0};
  }
  const Vec3 place =
      curve ? curve->Point(middle) : (PointOf(model, old.ends[0].vertex) + PointOf(model, old.ends[1].vertex)) / 2;
  const int vertex = CreateVertex(old.body, place);
  Edge record;
  record.forward = old.forward, record.t0 = old.t0, record.t1 = old.t1;
  record.precision = old.precision, record.shell = old.shell, record.curve = old.curve;
  const int added = CreateIn(old.body, record);
  Append(model, kEdges, old.body, added);
  if (old.curve) Append(model, kEdgesOnCurve, old.curve, added);

  // The side on which the new edge lies, seen along the old one.
  const int side = keepStart;
  // With keepStart the side is 1: the new edge takes over the old end 1 and begins at the new
  // vertex, where the old edge now ends.
  LinkEnd(added, side, old.ends[side].vertex), LinkEnd(added, 1 - side, vertex);
  LinkEnd(edge, side, vertex);
  // Forward over 0 to 10 with keepStart, the old edge becomes 0 to 5 and the new one 5 to 10. Not
  // forward, its start lies at 10, so it keeps 5 to 10 and the new one gets 0 to 5.
  const bool takesHigh = old.forward == keepStart;
  (takesHigh ? model.Modify<Edge>(edge).t1 : model.Modify<Edge>(edge).t0) = middle;
  (takesHigh ? model.Modify<Edge>(added).t0 : model.Modify<Edge>(added).t1) = middle;
  for (const int fin : FinsOf(edge)) {
    const Fin& own = model.Get<Fin>(fin);
    Fin piece;
    piece.loop = own.loop, piece.edge = added, piece.forward = own.forward;
    const int made = CreateIn(old.body, piece);
    // With keepStart, a fin along the edge passes the old part first, so the new piece comes
    // behind it; a fin against the edge meets the new piece first, so that goes in before it.
    PutBehind(made, own.forward == keepStart ? fin : own.inLoop.previous);
    HookFin(made);
    model.Touch(own.loop);
  }
  LabelsSplit(edge, added);
  return {vertex, added};
}

void MergeEdges(int vertex, int kept) {
  Model& model = TheModel();
  const std::vector<EdgeEnd> ends = EndsOf(vertex);
  // Exactly two ends of different edges: a closed edge that has both its ends here cannot be
  // merged with itself.
  Require(ends.size() == 2 && EdgeOf(ends[0]) != EdgeOf(ends[1]), BX::Error::CannotDo);
  Require(EdgeOf(ends[0]) == kept || EdgeOf(ends[1]) == kept);
  const EdgeEnd own = EdgeOf(ends[0]) == kept ? ends[0] : ends[1], other = EdgeOf(ends[0]) == kept ? ends[1] : ends[0];
  // With kept from A to the vertex and gone from there to B, far is B. It must be read before the
  // edge is erased.
  const int gone = EdgeOf(other), far = model.Get<Edge>(gone).ends[1 - SideOf(other)].vertex;
  for (const int fin : FinsOf(gone)) EraseFin(fin);
  LabelsMerged(kept, gone);
  EraseEdge(gone);
  // This frees the vertex of its last edge, so that it can be erased. The interval is fitted last,
  // when the new end is known.
  LinkEnd(kept, SideOf(own), far);
  EraseVertex(vertex);
  FitInterval(model, kept);
}

void ReverseEdge(int edge) {
  Model& model = TheModel();
  const int start = model.Get<Edge>(edge).ends[0].vertex, end = model.Get<Edge>(edge).ends[1].vertex;
  if (start != end) {
    LinkEnd(edge, 0, end);
    LinkEnd(edge, 1, start);
  }
  Edge& record = model.Modify<Edge>(edge);
  // The curve and its bounds stay; the sense along them turns. The fins turn too, so each loop
  // still runs the same way.
  record.forward = !record.forward;
  const std::vector<int> fins = FinsOf(edge);
  for (const int fin : fins) UnhookFin(fin);
  for (const int fin : fins) {
    Fin& own = model.Modify<Fin>(fin);
    own.forward = !own.forward;
    HookFin(fin);
  }
}

// Neither the distance nor the intervals are looked at, and the kept vertex does not move.
// KnitVertices checks beforehand; CloseGap fits the intervals afterwards.
void MergeVertices(int kept, int gone) {
  Model& model = TheModel();
  for (const EdgeEnd end : EndsOf(gone)) LinkEnd(EdgeOf(end), SideOf(end), kept);
  LabelsMerged(kept, gone);
  EraseVertex(gone);
  model.Touch(kept);
}

void Knit(int body, std::span<const int> kept, std::span<const int> gone, bool general) {
  const Model& model = TheModel();
  const int before = model.Get<Body>(body).type;
  // All tags are checked before the first change. The lists run in step, so gone needs an entry
  // for each one in kept.
  for (const auto* list : {&kept, &gone})
    for (const int tag : *list) {
      Require(model.Find<Edge>(tag) || model.Find<Vertex>(tag), BX::Error::WrongEntity);
      Require(model.Head(tag)->body == body, BX::Error::CannotDo);
    }
  for (std::size_t i = 0; i < kept.size(); ++i) {
    if (kept[i] == gone[i] || !model.IsLive(gone[i])) continue;  // knitted already, as an end of an edge
    Require(model.At(kept[i]).index() == model.At(gone[i]).index());
    (model.Find<Edge>(kept[i]) ? KnitEdges : KnitVertices)(kept[i], gone[i]);
  }
  RenewAll({body});
  // Read again once the shells are renewed. Without general, a body may be General afterwards only
  // if it was before.
  const int type = model.Get<Body>(body).type;
  Require(general || type == before || type != BX::BodyType::General, BX::Error::CannotDo);
}

int TakeEdgeOff(int vertex, int edge) {
  Model& model = TheModel();
  RequireWires({&edge, 1});
  const std::vector<EdgeEnd> ends = EndsOf(vertex);
  const auto isOwn = [&](EdgeEnd end) { return EdgeOf(end) == edge; };
  Require(std::ranges::any_of(ends, isOwn));
  // No other edge ends here, so the vertex is the edge's own already and nothing changes.
  if (std::ranges::all_of(ends, isOwn)) return vertex;

  const int body = model.Get<Edge>(edge).body;
  const int own = CreateVertex(body, PointOf(model, vertex));
  LabelsSplit(vertex, own);
  for (const EdgeEnd end : ends)
    if (isOwn(end)) LinkEnd(edge, SideOf(end), own);
  for (const Piece& piece : PiecesOf(body)) {
    if (std::ranges::find(piece.edges, edge) == piece.edges.end()) continue;
    // A triangle opened at one corner still holds the old vertex by its other edges, so the body
    // stays whole. If the piece has lost the vertex, the edge came loose.
    if (std::ranges::find(piece.vertices, vertex) == piece.vertices.end()) {
      TakeOut(body, piece);
    } else {
      RenewAll({body});
    }
    break;
  }
  return own;
}

TakenOut TakeEdgesOut(std::span<const int> edges) {
  Model& model = TheModel();
  RequireWires(edges);
  const std::set<int> taken(edges.begin(), edges.end());
  TakenOut result;
  std::set<int> done;
  for (const int first : edges) {
    const int body = model.Get<Edge>(first).body;
    if (done.contains(first)) continue;
    // Noted before the parting, as it could not be told afterwards which pieces were separate from
    // the start.
    const std::vector<Piece> before = PiecesOf(body);
    for (const int edge : edges) {
      if (model.Get<Edge>(edge).body != body) continue;
      done.insert(edge);
      for (int side = 0; side < 2; ++side) {
        const int vertex = model.Get<Edge>(edge).ends[side].vertex;
        if (vertex == 0) continue;
        const std::vector<EdgeEnd> ends = EndsOf(vertex);
        const auto goes = [&](EdgeEnd end) { return taken.contains(EdgeOf(end)); };
        // A vertex where only taken edges end goes along with them. Otherwise all taken ends there
        // move to one new vertex, so these edges stay joined to each other; the next of them then
        // finds that vertex and is passed over here.
        if (std::ranges::all_of(ends, goes)) continue;
        const int own = CreateVertex(body, PointOf(model, vertex));
        LabelsSplit(vertex, own);
        for (const EdgeEnd end : ends)
          if (goes(end)) LinkEnd(EdgeOf(end), SideOf(end), own);
        result.vertices.push_back({vertex, own});
      }
    }
    std::vector<Piece> pieces = PiecesOf(body), leaving;
    const auto holds = [](const Piece& piece, int edge) {
      return std::ranges::find(piece.edges, edge) != piece.edges.end();
    };
    for (const int edge : edges)
      for (Piece& piece : pieces) {
        // The piece is swapped for an empty one, so a second edge in it does not add it twice.
        if (holds(piece, edge)) leaving.push_back(std::exchange(piece, {}));
      }
    const std::vector<int> own = TakeOut(body, leaving), parts = TakeOutParts(body, before);
    result.bodies.insert(result.bodies.end(), own.begin(), own.end());
    result.others.insert(result.others.end(), parts.begin(), parts.end());
  }
  return result;
}

void DeleteWires(std::span<const int> edges) {
  const Model& model = TheModel();
  RequireWires(edges);
  std::set<int> bodies, vertices;
  // The set keeps an edge that is named twice from being erased twice.
  for (const int edge : std::set<int>(edges.begin(), edges.end())) {
    const Edge& record = model.Get<Edge>(edge);
    bodies.insert(record.body);
    for (const Edge::End& end : record.ends)
      if (end.vertex) vertices.insert(end.vertex);
    EraseEdge(edge);
  }
  for (const int vertex : vertices)
    if (model.Get<Vertex>(vertex).firstEnd == 0) EraseVertex(vertex);
  RenewAll(bodies);
}

namespace {

// An edge that may go on at one end: its curve as far as it can run, and where that end may come to lie.
struct OpenEnd {
  CurvePtr curve;
  Interval reach;
  double at = 0;
  int edge, side;

  OpenEnd(const Model& model, EdgeEnd end, double gap) : edge(EdgeOf(end)), side(SideOf(end)) {
    const Edge& record = model.Get<Edge>(edge);
    curve = CurveOf(model, record);
    if (!curve) return;
    // End 1 of a forward edge lies at the high bound; if the edge or the side is turned, the low
    // one.
    const bool isHigh = record.forward == (side == 1);
    at = isHigh ? record.t1 : record.t0;
    if (const Range range = curve->Parameters(); range.periodic) {
      // The moving end may go once round from the fixed one: an arc from 0 to 1 on a circle
      // reaches from 0 to a full turn.
      reach =
          isHigh ? Interval{record.t0, record.t0 + range.Length()} : Interval{record.t1 - range.Length(), record.t1};
      return;
    }
    Vec3 d[2];
    curve->Evaluate(at, 1, d);
    // Room in the parameter for about 100 gaps of length: with a gap of 0.1 and a speed of 2 that
    // is 5. Where the speed is zero there is none.
    const double room = Length(d[1]) > 0 ? 100 * gap / Length(d[1]) : 0;
    reach = isHigh ? Interval{record.t0, record.t1 + room} : Interval{record.t0 - room, record.t1};
    if (const CurvePtr longer = MakeExtended(curve, reach)) curve = longer;
    const Range range = curve->Parameters();
    // The curve may not have become as long as asked, so the reach is cut to what it has.
    reach = {std::max(reach.low, range.low), std::min(reach.high, range.high)};
  }

  // The model's curve reaches to the place as well.
  void GoOnTo(const Vec3& place) const {
    Model& model = TheModel();
    const int geometry = model.Get<Edge>(edge).curve;
    // Taken from the model and not from the trial curve, so it grows only as far as the place, and
    // keeps what the other end may have added on a shared curve.
    const CurvePtr& now = std::get<CurvePtr>(model.Get<Geometry>(geometry).value);
    const Range range = now->Parameters();
    const double t = curve->Nearest(place, reach);
    if (range.periodic || range.Contains(t)) return;
    const CurvePtr longer = MakeExtended(now, {std::min(range.low, t), std::max(range.high, t)});
    Require(longer != nullptr, BX::Error::CannotDo);
    model.Modify<Geometry>(geometry).value = longer;
  }
};

// The common place of two open ends that asks for the least change.
std::optional<Vec3> MeetingOf(const OpenEnd& a, const OpenEnd& b) {
  const Vec3 p = a.curve->Point(a.at), q = b.curve->Point(b.at);
  std::optional<Vec3> best;
  double least = kEndless;
  for (const CurvesHit& hit : IntersectCurves(*a.curve, a.reach, *b.curve, b.reach)) {
    if (hit.overlaps) {
      // On one curve any place between the ends will do.
      const Range range = a.curve->Parameters();
      // Ends at 4 and 6 on a line meet at 5. On a periodic curve the other parameter is first
      // brought into the turn nearest to a.at.
      const double other = range.WrapNear(a.curve->Nearest(q), a.at);
      return a.curve->Point((a.at + other) / 2);
    }
    const double change = Distance(hit.point, p) + Distance(hit.point, q);
    if (change < least) least = change, best = hit.point;
  }
  return best;
}

bool CloseGap(int a, int b, std::vector<TagPair>& merged) {
  Model& model = TheModel();
  const Vec3 p = PointOf(model, a), q = PointOf(model, b);
  if (!SamePoint(p, q)) {
    const std::vector<EdgeEnd> atA = EndsOf(a), atB = EndsOf(b);
    // With more edges at a vertex it would not be clear which one should go on, and moving the
    // vertex would pull the others along.
    if (atA.size() != 1 || atB.size() != 1) return false;
    const OpenEnd first(model, atA[0], Distance(p, q)), second(model, atB[0], Distance(p, q));
    if (!first.curve || !second.curve) return false;
    if (first.edge == second.edge) {
      // The only neighbour closes when its curve does, and most of that is there.
      const Range range = first.curve->Parameters();
      const Edge& record = model.Get<Edge>(first.edge);
      // Three quarters of a circle close to a full one; a quarter does not.
      if (!range.periodic || 2 * (record.t1 - record.t0) < range.Length() - kAngular) return false;
    } else {
      const std::optional<Vec3> meeting = MeetingOf(first, second);
      if (!meeting) return false;
      for (const OpenEnd* end : {&first, &second}) {
        const int far = model.Get<Edge>(end->edge).ends[1 - end->side].vertex;
        if (SamePoint(PointOf(model, far), *meeting)) return false;  // nothing would be left of it
        end->GoOnTo(*meeting);
      }
      model.Modify<Geometry>(model.Get<Vertex>(a).point).value = *meeting;
    }
  }
  merged.push_back({a, b});
  MergeVertices(a, b);
  // Only now do the curves reach the place and the ends share the vertex that the intervals are
  // fitted to.
  for (const EdgeEnd end : EndsOf(a)) FitInterval(model, EdgeOf(end));
  return true;
}

}  // namespace

bool DeleteWiresAndClose(std::span<const int> edges, std::vector<TagPair>& merged) {
  const Model& model = TheModel();
  RequireWires(edges);
  const std::set<int> gone(edges.begin(), edges.end());
  std::map<int, int> numbers;  // vertices of the gone edges
  std::vector<int> vertices;
  for (const int edge : gone)
    for (const Edge::End& end : model.Get<Edge>(edge).ends)
      if (end.vertex && numbers.emplace(end.vertex, static_cast<int>(vertices.size())).second)
        vertices.push_back(end.vertex);
  Sets chains(static_cast<int>(vertices.size()));
  for (const int edge : gone) {
    const Edge& record = model.Get<Edge>(edge);
    // Numbered and joined before the deletion, while the edges can still be read. Rings have no
    // vertex and leave no gap.
    if (record.ends[0].vertex) chains.Join(numbers[record.ends[0].vertex], numbers[record.ends[1].vertex]);
  }
  DeleteWires(edges);
  std::map<int, std::vector<int>> gaps;  // by chain, the vertices that are left
  for (std::size_t i = 0; i < vertices.size(); ++i)
    if (model.IsLive(vertices[i])) gaps[chains.Of(static_cast<int>(i))].push_back(vertices[i]);
  std::set<int> bodies;
  for (const auto& [chain, ends] : gaps) {
    // Deleting A to B to C takes B along and leaves the gap from A to C. One vertex left is a dead
    // end with nothing to close; three or more have no single meeting.
    if (ends.size() < 2) continue;
    bodies.insert(model.Get<Vertex>(ends[0]).body);
    if (ends.size() > 2 || !CloseGap(ends[0], ends[1], merged)) return false;
  }
  RenewAll(bodies);
  return true;
}

}  // namespace kernel

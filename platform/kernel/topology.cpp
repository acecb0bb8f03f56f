/*
 * Answers questions about the topology of a model and the geometry on it: what belongs to or lies
 * beside an entity, and where a place lies on it. Entry points look up records by tag and walk the
 * chains between them: from a body to its faces, edges and regions, from a face to its loops and
 * from a loop to its fins. Fins join faces to edges, so neighbours are found by going over a
 * face's fins to the edges and back over the other fins there. Only BX_EDGE_is_planar may add to
 * the model, and so runs in Change.
 */
#include <algorithm>
#include <array>
#include <unordered_set>

#include "kernel/bx.h"
#include "kernel/convert.h"
#include "kernel/model/Call.h"
#include "kernel/model/ShortList.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"

using namespace kernel;

namespace {

// The chain says which items of the owner are walked, so one function answers for faces, edges,
// vertices, regions and loops. They come in the order of the chain.
template <class Owner, class Item>
int AskItems(const char* function, const Chain<Owner, Item>& chain, int owner, int* count, int** items) {
  return Ask(function, [&] {
    const Model& model = TheModel();
    HandOut(TagsOf(model, chain, model.Get<Owner>(owner)), count, items);
  });
}

// One field of an entity.
template <class Record, class Field>
int AskField(const char* function, int entity, int* answer, const Field& field) {
  // The cast to int lets the same function hand out tags and enumerated values.
  return Ask(function, [&] { Put(answer, int(field(TheModel().Get<Record>(entity)))); });
}
template <class Record>
int AskBody(const char* function, int entity, int* body) {
  return AskField<Record>(function, entity, body, [](const Record& record) { return record.body; });
}

// Goes loop by loop and fin by fin. An edge with both its fins in this face, such as the seam of a
// cylinder, is visited twice, which is why callers gather tags without repeats.
template <class Visit>
void VisitFins(const Model& model, int face, const Visit& visit) {
  for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) visit(model.Get<Fin>(fin));
}

// The face that has a loop of this vertex alone, as a cone at its apex.
int FaceRound(const Model& model, int vertex) {
  // The vertex does not know its face, so all faces of its body are searched. The answer is 0 if
  // none has such a loop.
  for (const int face : Items(model, kFaces, model.Get<Body>(model.Get<Vertex>(vertex).body)))
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      if (model.Get<Loop>(loop).vertex == vertex) return face;
  return 0;
}

// The size of its boundary in loops and fins, counted up to a limit.
int CountBoundary(const Model& model, int face, int most) {
  // A face with one loop of four edges counts 5. With a limit of 4 the count stops there, so a
  // result equal to the limit means that many or more.
  int count = 0;
  for (const int loop : Items(model, kLoops, model.Get<Face>(face))) {
    if (++count >= most) return most;
    for ([[maybe_unused]] const int fin : FinsIn(model, model.Get<Loop>(loop)))
      if (++count >= most) return most;
  }
  return count;
}

// Costs what the smaller of the two boundaries has.
bool IsSmaller(const Model& model, int a, int b) {
  // The limit doubles until one count stays below it, and that one is exact. Sizes 20 and 1000
  // both give 16 at first; at 32 they give 20 and 32, so the first is smaller. Equal sizes favour
  // the first face.
  for (int most = 16;; most *= 2) {
    const int first = CountBoundary(model, a, most), second = CountBoundary(model, b, most);
    if (first < most || second < most) return first <= second;
  }
}

UniqueTags CommonEdges(const Model& model, int a, int b) {
  // A face has no edges in common with itself in this sense, so the question is refused.
  Require(a != b);
  // Looked for from the face with the smaller boundary; several are put in the order of the first face.
  const bool fromFirst = IsSmaller(model, a, b);
  UniqueTags edges;
  VisitFins(model, fromFirst ? a : b, [&](const Fin& fin) {
    // An edge is common if one of its other fins lies in the other face. An edge can have more
    // than two fins, so all are looked at.
    for (const int other : FinsOn(model, model.Get<Edge>(fin.edge)))
      if (FaceOf(model, model.Get<Fin>(other)) == (fromFirst ? b : a)) edges.Add(fin.edge);
  });
  // The order is right already if the search began at the first face, and it does not matter for
  // fewer than two edges.
  if (fromFirst || edges.Tags().size() < 2) return edges;
  const std::unordered_set<int> common(edges.Tags().begin(), edges.Tags().end());
  UniqueTags ordered;
  // Walks the whole boundary of the first face, which is the larger one here. This price is paid
  // only when there is an order to restore.
  VisitFins(model, a, [&](const Fin& fin) {
    if (common.contains(fin.edge)) ordered.Add(fin.edge);
  });
  return ordered;
}

// Ordinary loops have no vertex of their own and are passed over. Returns 0 if no lone vertex lies
// within kLinear of the point.
int VertexOfLoneLoopAt(const Model& model, int face, const Vec3& p) {
  for (const int loop : Items(model, kLoops, model.Get<Face>(face))) {
    const int vertex = model.Get<Loop>(loop).vertex;
    if (vertex && Distance(PointOf(model, vertex), p) <= kLinear) return vertex;
  }
  return 0;
}

// The edge, or the vertex at one of its ends.
int EntityHolding(const Model& model, int edge, Holding::Place place) {
  const Edge& record = model.Get<Edge>(edge);
  if (place == Holding::OnEdge) return edge;
  // Low and high follow the curve's parameters, while ends follow the edge. AtHigh on a forward
  // edge gives ends[1], on a reversed one ends[0]; AtLow is the other way round.
  const int vertex = record.ends[(place == Holding::AtHigh) == record.forward].vertex;
  // A ring has no vertices, so its ends are held by the edge itself.
  return vertex ? vertex : edge;
}

// A face on a periodic surface is periodic itself only if it goes all the way round: half a
// cylinder is not. The small allowance absorbs rounding in the box.
bool IsPeriodicOver(const Range& range, const Interval& side) {
  return range.periodic && side.Length() >= range.Length() - kAngular;
}

// Whether the boundary of one face runs on that of another.
bool BoundaryLiesOn(const Patch& patch, const Surface& surface, bool forward, const Boundary& other) {
  // Tries four places on each arc and stops at the first that is off. The test relies on the order
  // of the values of Holding: those before OnEdge mean not on the boundary, so reordering them
  // would change the answer.
  for (const auto& loop : patch.loops)
    for (const Arc& arc : loop)
      for (const double share : {0.0, 0.31, 0.5, 0.77})
        if (HoldingOf(surface, forward, other, arc.curve->Point(arc.within.At(share))).place < Holding::OnEdge)
          return false;
  return true;
}

// Takes four steps, each of which can end in No: the surfaces, each boundary on the other, and a
// place inside. Only then does the sense decide between Same and Opposed.
int CoincidenceOf(const Model& model, int a, int b) {
  const Patch first = PatchOf(model, a), second = PatchOf(model, b);
  Require(first.surface && second.surface, BX::Error::CannotDo);
  const Facing facing = Coincident(*first.surface, *second.surface);
  if (facing == Facing::No) return BX::Coincidence::No;
  const Boundary ofFirst = Boundary::Of(first), ofSecond = Boundary::Of(second);
  // Both ways are needed. If one face has a hole that the other lacks, the boundary of the other
  // still lies on that of the first, and only the reverse test notices the hole.
  if (!BoundaryLiesOn(first, *second.surface, second.forward, ofSecond) ||
      !BoundaryLiesOn(second, *first.surface, first.forward, ofFirst))
    return BX::Coincidence::No;
  // Two faces can share surface and boundary and still differ: a circle on a sphere bounds the cap
  // on either side. A point inside the first must therefore lie in the second. If no such point is
  // found, the boundaries alone decide.
  const std::optional<Vec3> inside = InteriorPoint(first);
  if (inside && HoldingOf(*second.surface, second.forward, ofSecond, *inside).place != Holding::In)
    return BX::Coincidence::No;
  // Surfaces that face the same way need equal senses of the faces, and opposed surfaces need
  // different ones. Two reversals cancel out: opposed surfaces with one face forward and one
  // reversed are Same.
  const bool isSame = (facing == Facing::Same) == (first.forward == second.forward);
  return isSame ? BX::Coincidence::Same : BX::Coincidence::Opposed;
}

// The faces beside an edge, without their boundaries: only what is asked at a place of them.
struct Sides {
  Patch patches[2];  // the first two
  // Counts on beyond two, so that an edge where three faces meet can be told from one with two
  // although only two patches are kept.
  int count = 0;
  Arc arc;  // as the first one's fin runs
};
// Goes once round the fins of the edge. A wire edge has none and gives a count of 0 and no arc,
// which callers have to test before they use the patches.
Sides SidesOf(const Model& model, int edge) {
  Sides sides;
  for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
    const Fin& record = model.Get<Fin>(fin);
    // The first fin sets the direction of the arc, which ConvexityOf needs together with the first
    // patch.
    if (sides.count == 0) sides.arc = ArcOf(model, edge, record.forward);
    const Face& face = model.Get<Face>(FaceOf(model, record));
    // A bare pointer that owns nothing: the patches are good only as long as the model keeps these
    // surfaces.
    const Surface* const surface = SurfaceOf(model, face).get();
    // Holds for each face at the edge, including a third one whose patch would not be stored.
    Require(surface, BX::Error::CannotDo);
    if (sides.count < 2)
      sides.patches[sides.count].surface = surface, sides.patches[sides.count].forward = face.forward;
    ++sides.count;
  }
  return sides;
}

// Only an edge with a curve between exactly two fins can be smooth. The angle between the normals
// has to pass at five places, and the first that fails settles it.
bool IsSmooth(const Sides& sides, double angle) {
  if (sides.count != 2 || !sides.arc.curve) return false;
  for (const double share : {0.5, 0.0, 1.0, 0.25, 0.75}) {
    const Vec3 p = sides.arc.curve->Point(sides.arc.within.At(share));
    const Vec3 a = sides.patches[0].NormalAt(p), b = sides.patches[1].NormalAt(p);
    // The angle comes from both sine and cosine, because the arc cosine alone is inexact for small
    // angles. Normals about 10 degrees apart give 0.17 and fail an angle of 0.01; their cosine of
    // 0.98 is above 0.5, so AreSmoothAt has the last word. Beyond 60 degrees it is not asked.
    const double cosine = Dot(a, b);
    if (std::atan2(Length(Cross(a, b)), cosine) <= angle) continue;
    // A face that bends so much that a clear edge may be none would be smaller than a point.
    if (cosine < 0.5 || !AreSmoothAt(p, sides.patches[0], sides.patches[1])) return false;
  }
  return true;
}

// A plane in which the curve lies; of a straight one any.
std::optional<Frame> PlaneOf(const Curve& curve, const Interval& within) {
  // Circles and ellipses bring their plane with them, and a line takes any plane through it. Other
  // curves are sampled, a plane is laid through three of the samples, and the rest must lie in it.
  if (auto* circle = As<Circle>(curve)) return circle->frame;
  if (auto* ellipse = As<Ellipse>(curve)) return ellipse->frame;
  if (auto* line = As<Line>(curve)) return Frame(line->position, AnyAcross(line->direction), line->direction);
  constexpr int kSamples = 64;
  std::vector<Vec3> points;
  for (int i = 0; i <= kSamples; ++i) points.push_back(curve.Point(within.At(double(i) / kSamples)));
  const Vec3 origin = points[0];
  // Picks the sample for which the given measure is largest. The points farthest apart give the
  // most exact directions.
  const auto farthest = [&](const auto& measure) {
    return *std::max_element(points.begin(), points.end(), [&](auto& a, auto& b) { return measure(a) < measure(b); });
  };
  // The farthest sample is used and not the last, since the last one of a closed curve falls on
  // the first and would give no direction.
  const Vec3 along = Unit(farthest([&](const Vec3& p) { return Distance(p, origin); }) - origin);
  const auto offLine = [&](const Vec3& p) { return Cross(along, p - origin); };
  // The length of this product is the distance from the line through the origin, so the sample
  // farthest off the line sets the plane.
  const Vec3 normal = offLine(farthest([&](const Vec3& p) { return Length(offLine(p)); }));
  // If no sample is farther off than kLinear the curve is as good as straight, and any plane
  // through it will do.
  const Frame frame(origin, Length(normal) < kLinear ? AnyAcross(along) : Unit(normal), along);
  // The local z is the distance from the plane. A single sample more than 1e-8 away means that
  // there is none.
  for (const Vec3& p : points)
    if (std::abs(frame.Local(p).z) > kLinear) return std::nullopt;
  return frame;
}

// The defaults are the answer for an edge without a curve: no tag, the null class and a positive
// sense.
struct CurveUse {
  int curve = 0, cls = BX_CLASS_null;
  Vec3 ends[2];
  Interval within;
  bool sense = true;
};
// The ends run in the direction asked for, while the interval is that of the curve. Sense tells
// whether the two agree.
CurveUse UseOf(const Model& model, int edge, bool forward) {
  const Edge& record = model.Get<Edge>(edge);
  CurveUse use;
  if (!record.curve) return use;
  const Arc arc = ArcOf(model, edge, forward);
  return {record.curve, arc.curve->Class(), {arc.Start(), arc.End()}, arc.within, arc.forward};
}
void PutUse(const CurveUse& use, bool wantInterval, int* curve, int* cls, BX_VECTOR_s ends[2], BX_INTERVAL_s* interval,
            BX_LOGICAL_t* sense) {
  Put(curve, use.curve);
  Put(cls, use.cls);
  Put(sense, BX_LOGICAL_t(use.sense));
  // Without a curve the ends and the interval are left as the caller had them, while tag, class
  // and sense are put out in any case.
  if (use.curve && ends) ends[0] = ToBX(use.ends[0]), ends[1] = ToBX(use.ends[1]);
  if (use.curve && wantInterval) Put(interval, ToBX(use.within));
}

int Categorise(int* category) {
  Put(category, int(BX::GeomCategory::Classic));  // nothing here makes a mesh
  return BX::Error::Ok;
}

// An entity without a precision of its own, stored as 0, gets half that of the session: 1e-8 there
// gives 5e-9 here.
double PrecisionOf(double stored) {
  if (stored > 0) return stored;
  double precision = 0;
  BX_SESSION_ask_precision(&precision);
  return precision / 2;
}

}  // namespace

// Bodies, regions, shells

int BX_BODY_ask_type(int body, int* type) {
  return AskField<Body>(__func__, body, type, [](const Body& record) { return record.type; });
}
int BX_BODY_ask_faces(int body, int* count, int** faces) { return AskItems(__func__, kFaces, body, count, faces); }
int BX_BODY_ask_edges(int body, int* count, int** edges) { return AskItems(__func__, kEdges, body, count, edges); }
int BX_BODY_ask_vertices(int body, int* count, int** vertices) {
  return AskItems(__func__, kVertices, body, count, vertices);
}
int BX_BODY_ask_regions(int body, int* count, int** regions) {
  return AskItems(__func__, kRegions, body, count, regions);
}
int BX_BODY_ask_shells(int body, int* count, int** shells) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    std::vector<int> all;
    // A body has no chain of all its shells, so they are gathered region by region and come in
    // that order.
    for (const int region : Items(model, kRegions, model.Get<Body>(body)))
      for (const int shell : Items(model, kShells, model.Get<Region>(region))) all.push_back(shell);
    HandOut(all, count, shells);
  });
}
int BX_BODY_ask_first_face(int body, int* face) {
  return AskField<Body>(__func__, body, face, [](const Body& record) { return record.faces.first; });
}
int BX_BODY_ask_first_edge(int body, int* edge) {
  return AskField<Body>(__func__, body, edge, [](const Body& record) { return record.edges.first; });
}
int BX_BODY_check(int body, const BX_BODY_check_o_s* options, int* count, BX_FAULT_s** faults) {
  return Ask(__func__, [&] { HandOut(CheckBody(body, Chosen(options).maxFaults), count, faults); });
}
int BX_REGION_ask_body(int region, int* body) { return AskBody<Region>(__func__, region, body); }
int BX_SHELL_ask_body(int shell, int* body) { return AskBody<Shell>(__func__, shell, body); }
// A wire edge names its shell in its own record. There is no chain from the shell to it, so all
// edges of the body are gone through.
int BX_SHELL_ask_wireframe_edges(int shell, int* count, int** edges) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    std::vector<int> wires;
    for (const int edge : Items(model, kEdges, model.Get<Body>(model.Get<Shell>(shell).body)))
      if (model.Get<Edge>(edge).shell == shell && !model.Get<Edge>(edge).firstFin) wires.push_back(edge);
    HandOut(wires, count, edges);
  });
}

// Faces

int BX_FACE_ask_body(int face, int* body) { return AskBody<Face>(__func__, face, body); }
int BX_FACE_ask_loops(int face, int* count, int** loops) { return AskItems(__func__, kLoops, face, count, loops); }
int BX_FACE_ask_edges(int face, int* count, int** edges) {
  return Ask(__func__, [&] {
    UniqueTags tags;
    // The two fins of a seam bring the same edge, which is listed once.
    VisitFins(TheModel(), face, [&](const Fin& fin) { tags.Add(fin.edge); });
    HandOut(tags.Tags(), count, edges);
  });
}
int BX_FACE_ask_vertices(int face, int* count, int** vertices) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    UniqueTags tags;
    for (const int loop : Items(model, kLoops, model.Get<Face>(face))) {
      // A lone loop has a vertex but no fins, so the loop below adds nothing for it.
      tags.Add(model.Get<Loop>(loop).vertex);
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const Fin& record = model.Get<Fin>(fin);
        // The end where the fin starts: ends[0] if it runs forward, ends[1] if reversed. As the
        // loop is closed, the end of each fin is the start of the next, so one vertex per fin is
        // enough.
        tags.Add(model.Get<Edge>(record.edge).ends[!record.forward].vertex);
      }
    }
    HandOut(tags.Tags(), count, vertices);
  });
}
int BX_FACE_ask_surf(int face, int* surf) {
  return AskField<Face>(__func__, face, surf, [](const Face& record) { return record.surface; });
}
int BX_FACE_ask_oriented_surf(int face, int* surf, BX_LOGICAL_t* sense) {
  return Ask(__func__, [&] {
    const Face& record = TheModel().Get<Face>(face);
    Put(surf, record.surface);
    Put(sense, BX_LOGICAL_t(record.forward));
  });
}
int BX_FACE_ask_shells(int face, int shells[2]) {
  return Ask(__func__, [&] {
    const Face& record = TheModel().Get<Face>(face);
    if (shells) shells[0] = record.shells[0], shells[1] = record.shells[1];
  });
}
int BX_FACE_ask_faces_adjacent(int count, const int* faces, const BX_FACE_ask_faces_adjacent_o_s*, int* adjacentCount,
                               int** adjacent) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const std::span<const int> given = Given(count, faces);
    UniqueTags tags;
    // The given faces are hidden before the search, so that they do not turn up as neighbours of
    // each other.
    for (const int face : given) tags.Hide(face);
    const auto addAt = [&](int edge) {
      for (const int fin : FinsOn(model, model.Get<Edge>(edge))) tags.Add(FaceOf(model, model.Get<Fin>(fin)));
    };
    for (const int face : given)
      VisitFins(model, face, [&](const Fin& fin) {
        // Faces that share an edge are added first, then those at any edge of the fin's starting
        // vertex. A face that touches at a corner alone counts as adjacent too.
        addAt(fin.edge);
        // The next fin brings the other end.
        if (const int vertex = model.Get<Edge>(fin.edge).ends[!fin.forward].vertex)
          for (const EdgeEnd end : EndsAt(model, model.Get<Vertex>(vertex))) addAt(EdgeOf(end));
      });
    HandOut(tags.Tags(), adjacentCount, adjacent);
  });
}
int BX_FACE_find_outer_loop(int face, const BX_FACE_find_outer_loop_o_s*, int* loop) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    // Only the first loop is looked at, which relies on the model keeping the outer one in front.
    // A face without loops, such as a whole sphere, gives 0.
    const int first = model.Get<Face>(face).loops.first;  // where there is an outer one
    const int type = first ? TypeOfLoop(model, first) : BX::LoopType::Unclear;
    Put(loop, type == BX::LoopType::Outer || type == BX::LoopType::Lone ? first : 0);
  });
}
int BX_FACE_find_edges_common(int a, int b, int* count, int** edges) {
  return Ask(__func__, [&] { HandOut(CommonEdges(TheModel(), a, b).Tags(), count, edges); });
}
int BX_FACE_find_interior_vec(int face, const BX_FACE_find_interior_vec_o_s*, BX_VECTOR_s* position) {
  return Ask(__func__, [&] {
    const Patch patch = PatchOf(TheModel(), face);
    Require(patch.surface, BX::Error::CannotDo);
    const std::optional<Vec3> inside = InteriorPoint(patch);
    Require(inside.has_value(), BX::Error::CannotDo);
    Put(position, ToBX(*inside));
  });
}
int BX_FACE_find_extreme(int face, const BX_VECTOR_s* direction1, const BX_VECTOR_s* direction2,
                         const BX_VECTOR_s* direction3, BX_VECTOR_s* position, int* topol) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    Require(direction1);
    // Only the first direction is required. A missing second or third is passed on as the zero
    // vector and not normalised, as it has no length.
    const auto given = [](const BX_VECTOR_s* direction) { return direction ? Unit(FromBX(*direction)) : Vec3{}; };
    const Peak peak = PeakOf(PatchOf(model, face), {given(direction1), given(direction2), given(direction3)});
    Require(peak.isSet, BX::Error::CannotDo);
    // The face holds the peak unless it lies on an edge; then it is the edge, or the vertex if the
    // peak is at one of its ends.
    int holder = face;
    if (peak.edge) {
      const Arc arc = ArcOf(model, peak.edge);
      // Taken by the low and high parameter and not by the direction of the edge, because
      // EntityHolding sorts out the direction itself.
      const Vec3 ends[2] = {arc.curve->Point(arc.within.low), arc.curve->Point(arc.within.high)};
      holder = EntityHolding(model, peak.edge,
                             Distance(peak.point, ends[0]) <= kLinear   ? Holding::AtLow
                             : Distance(peak.point, ends[1]) <= kLinear ? Holding::AtHigh
                                                                        : Holding::OnEdge);
    }
    Put(position, ToBX(peak.point));
    Put(topol, holder);
  });
}
int BX_FACE_contains_vectors(int face, const BX_FACE_contains_vectors_o_s* options, int* topols) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Face& record = model.Get<Face>(face);
    const SurfacePtr& surface = SurfaceOf(model, record);
    // The positions come inside the options, so these are not optional here. With a count of 0
    // neither array is needed.
    Require(options && options->count >= 0 && (options->count == 0 || (options->positions && topols)));
    Require(surface != nullptr, BX::Error::CannotDo);
    // Built once for all positions, since it does not depend on them.
    const Boundary boundary = BoundaryOf(model, face);
    // Collected first and copied at the end, so a failure at a later position leaves the caller's
    // array untouched.
    std::vector<int> holders;
    for (int i = 0; i < options->count; ++i) {
      const Vec3 p = FromBX(options->positions[i]);
      const Holding holding = HoldingOf(*surface, record.forward, boundary, p);
      // On the boundary it is an edge or vertex, inside it is the face, and outside it is 0.
      int holder = holding.edge ? EntityHolding(model, holding.edge, holding.place) : holding ? face : 0;
      // Lone vertices are apexes; a face with many loops has none.
      if (holder == face && boundary.reach.IsEmpty())
        if (const int vertex = VertexOfLoneLoopAt(model, face, p)) holder = vertex;
      holders.push_back(holder);
    }
    std::copy(holders.begin(), holders.end(), topols);
  });
}
int BX_FACE_find_uvbox(int face, BX_UVBOX_s* box) {
  return Ask(__func__, [&] {
    const Patch outline = OutlineOf(TheModel(), face);
    Require(outline.surface, BX::Error::CannotDo);
    Put(box, ToBX(UvBoxOf(outline)));
  });
}
int BX_FACE_is_periodic(int face, int* u, int* v) {
  return Ask(__func__, [&] {
    const Patch outline = OutlineOf(TheModel(), face);
    Require(outline.surface, BX::Error::CannotDo);
    const Domain domain = outline.surface->Parameters();
    // The box is worked out only if one direction is periodic. Otherwise an empty one will do,
    // because IsPeriodicOver looks at the range first.
    const UvBox box = domain.u.periodic || domain.v.periodic ? UvBoxOf(outline) : UvBox{};
    Put(u, int(IsPeriodicOver(domain.u, box.u) ? BX::Periodic::Yes : BX::Periodic::No));
    Put(v, int(IsPeriodicOver(domain.v, box.v) ? BX::Periodic::Yes : BX::Periodic::No));
  });
}
int BX_FACE_is_coincident(int a, int b, double tolerance, const BX_FACE_is_coincident_o_s*, int* answer) {
  return Ask(__func__, [&] {
    Require(tolerance >= 0);
    Put(answer, CoincidenceOf(TheModel(), a, b));
  });
}

// Loops and fins

int BX_LOOP_ask_type(int loop, int* type) {
  return Ask(__func__, [&] { Put(type, TypeOfLoop(TheModel(), loop)); });
}
int BX_LOOP_ask_fins(int loop, int* count, int** fins) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    ShortList<int> tags;
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) tags.Add(fin);
    HandOut(tags.Items(), count, fins);
  });
}
int BX_LOOP_ask_edges(int loop, int* count, int** edges) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    ShortList<int> tags;
    // One entry for each fin, so the list runs parallel to that of BX_LOOP_ask_fins and names a
    // seam twice.
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) tags.Add(model.Get<Fin>(fin).edge);
    HandOut(tags.Items(), count, edges);
  });
}
int BX_LOOP_ask_vertices(int loop, int* count, int** vertices) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Loop& record = model.Get<Loop>(loop);
    ShortList<int> tags;
    // A lone loop names its vertex itself and has no fins. All other vertices come from the starts
    // of the fins, and a ring brings none.
    if (record.vertex) tags.Add(record.vertex);
    for (const int fin : FinsIn(model, record)) {
      const Fin& f = model.Get<Fin>(fin);
      if (const int vertex = model.Get<Edge>(f.edge).ends[!f.forward].vertex) tags.Add(vertex);
    }
    HandOut(tags.Items(), count, vertices);
  });
}
int BX_FIN_ask_edge(int fin, int* edge) {
  return AskField<Fin>(__func__, fin, edge, [](const Fin& record) { return record.edge; });
}
int BX_FIN_ask_face(int fin, int* face) {
  return AskField<Fin>(__func__, fin, face, [](const Fin& record) { return FaceOf(TheModel(), record); });
}
int BX_FIN_ask_loop(int fin, int* loop) {
  return AskField<Fin>(__func__, fin, loop, [](const Fin& record) { return record.loop; });
}
int BX_FIN_ask_next_in_loop(int fin, int* next) {
  return AskField<Fin>(__func__, fin, next, [](const Fin& record) { return record.inLoop.next; });
}
int BX_FIN_ask_previous_in_loop(int fin, int* previous) {
  return AskField<Fin>(__func__, fin, previous, [](const Fin& record) { return record.inLoop.previous; });
}
int BX_FIN_is_positive(int fin, BX_LOGICAL_t* isPositive) {
  return Ask(__func__, [&] { Put(isPositive, BX_LOGICAL_t(TheModel().Get<Fin>(fin).forward)); });
}
int BX_FIN_ask_geometry(int fin, BX_LOGICAL_t wantInterval, int* curve, int* cls, BX_VECTOR_s ends[2],
                        BX_INTERVAL_s* interval, BX_LOGICAL_t* sense) {
  return Ask(__func__, [&] {
    const Fin& record = TheModel().Get<Fin>(fin);
    // Passes the direction of the fin, so the two fins of one edge report swapped ends and
    // opposite senses. BX_EDGE_ask_geometry asks for the edge's own direction.
    PutUse(UseOf(TheModel(), record.edge, record.forward), wantInterval, curve, cls, ends, interval, sense);
  });
}

// Edges

int BX_EDGE_ask_body(int edge, int* body) { return AskBody<Edge>(__func__, edge, body); }
int BX_EDGE_ask_faces(int edge, int* count, int** faces) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    UniqueTags tags;
    // A face that meets itself along this edge has two fins here but is listed once.
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) tags.Add(FaceOf(model, model.Get<Fin>(fin)));
    HandOut(tags.Tags(), count, faces);
  });
}
int BX_EDGE_ask_fins(int edge, int* count, int** fins) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    ShortList<int> tags;
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) tags.Add(fin);
    HandOut(tags.Items(), count, fins);
  });
}
int BX_EDGE_ask_shells(int edge, int* count, int** shells) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Edge& record = model.Get<Edge>(edge);
    UniqueTags tags;
    // A wire edge has no face to ask and carries its shell itself. Any other edge gets its shells
    // from the two sides of each face that meets there.
    if (!record.firstFin) tags.Add(record.shell);
    for (const int fin : FinsOn(model, record))
      for (const int shell : model.Get<Face>(FaceOf(model, model.Get<Fin>(fin))).shells) tags.Add(shell);
    HandOut(tags.Tags(), count, shells);
  });
}
int BX_EDGE_ask_vertices(int edge, int vertices[2]) {
  return Ask(__func__, [&] {
    const Edge& record = TheModel().Get<Edge>(edge);
    if (vertices) vertices[0] = record.ends[0].vertex, vertices[1] = record.ends[1].vertex;
  });
}
int BX_EDGE_ask_curve(int edge, int* curve) {
  return AskField<Edge>(__func__, edge, curve, [](const Edge& record) { return record.curve; });
}
int BX_EDGE_ask_oriented_curve(int edge, int* curve, BX_LOGICAL_t* sense) {
  return Ask(__func__, [&] {
    const Edge& record = TheModel().Get<Edge>(edge);
    Put(curve, record.curve);
    // Without a curve there is nothing to run against, so the sense is positive.
    Put(sense, BX_LOGICAL_t(!record.curve || record.forward));
  });
}
int BX_EDGE_ask_geometry(int edge, BX_LOGICAL_t wantInterval, int* curve, int* cls, BX_VECTOR_s ends[2],
                         BX_INTERVAL_s* interval, BX_LOGICAL_t* sense) {
  return Ask(__func__, [&] { PutUse(UseOf(TheModel(), edge, true), wantInterval, curve, cls, ends, interval, sense); });
}
int BX_EDGE_find_interval(int edge, BX_INTERVAL_s* interval) {
  return Ask(__func__, [&] {
    const Edge& record = TheModel().Get<Edge>(edge);
    // The interval lies on the curve, so an edge without one has no answer.
    Require(record.curve, BX::Error::CannotDo);
    Put(interval, ToBX(Interval{record.t0, record.t1}));
  });
}
int BX_EDGE_find_end_tangents(int edge, BX_VECTOR_s* start, BX_VECTOR_s* startTangent, BX_VECTOR_s* end,
                              BX_VECTOR_s* endTangent) {
  return Ask(__func__, [&] {
    const Arc arc = ArcOf(TheModel(), edge);
    Require(arc.curve, BX::Error::CannotDo);
    Put(start, ToBX(arc.Start()));
    Put(end, ToBX(arc.End()));
    // The parameter follows the direction of the edge: over the interval from 2 to 5 a forward
    // edge starts at 2 and a reversed one at 5. This keeps the tangents with the points put out
    // above.
    Put(startTangent, ToBX(arc.Tangent(arc.forward ? arc.within.low : arc.within.high)));
    Put(endTangent, ToBX(arc.Tangent(arc.forward ? arc.within.high : arc.within.low)));
  });
}
int BX_EDGE_ask_type(int edge, BX_EDGE_type_s* type) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Edge& record = model.Get<Edge>(edge);
    int fins = 0;
    // Stops at three, because more fins make no difference to the answer.
    for (int fin = record.firstFin; fin && fins < 3; fin = model.Get<Fin>(fin).nextOnEdge) ++fins;
    BX_EDGE_type_s answer;
    // A ring has no vertex, a closed edge has the same one at both ends, and an open edge has two.
    answer.ends = !record.ends[0].vertex                           ? BX::EdgeEnds::Ring
                  : record.ends[0].vertex == record.ends[1].vertex ? BX::EdgeEnds::Closed
                                                                   : BX::EdgeEnds::Open;
    // Relies on the values that follow Wireframe standing in the order of one, two and more fins.
    // An edge with five fins counts to 3 and gives Wireframe + 3.
    answer.sides = BX::EdgeSides::Wireframe + fins;
    Put(type, answer);
  });
}
int BX_EDGE_ask_convexity(int edge, const BX_EDGE_ask_convexity_o_s* options, int* convexity) {
  return Ask(__func__, [&] {
    const Sides sides = SidesOf(TheModel(), edge);
    const double angle = Chosen(options).angularTolerance;
    // Convexity needs exactly two faces and a curve along which to compare them; anything else is
    // Unknown and no error.
    const bool isClear = sides.count == 2 && sides.arc.curve;
    Put(convexity,
        isClear ? ConvexityOf(sides.patches[0], sides.patches[1], sides.arc, angle) : int(BX::Convexity::Unknown));
  });
}
int BX_EDGE_is_smooth(int edge, double angle, BX_LOGICAL_t* isSmooth) {
  return Ask(__func__, [&] { Put(isSmooth, BX_LOGICAL_t(IsSmooth(SidesOf(TheModel(), edge), angle))); });
}
int BX_EDGE_is_planar(int edge, BX_LOGICAL_t wantPlane, BX_LOGICAL_t* isPlanar, int* plane) {
  return Change(__func__, [&] {
    const Arc arc = ArcOf(TheModel(), edge);
    Require(arc.curve, BX::Error::CannotDo);
    const std::optional<Frame> frame = PlaneOf(*arc.curve, arc.within);
    // An entity is made only if the edge is planar, the plane is wanted and there is a place for
    // its tag. Otherwise plane keeps its former value.
    if (frame && wantPlane && plane) {
      Geometry geometry;
      geometry.value = MakePlane(*frame);
      *plane = TheModel().Create(TheModel().Get<Edge>(edge).partition, 0, geometry);
    }
    Put(isPlanar, BX_LOGICAL_t(frame.has_value()));
  });
}
int BX_EDGE_contains_vector(int edge, const BX_VECTOR_s* position, int* topol) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Edge& record = model.Get<Edge>(edge);
    Require(position);
    const Vec3 p = FromBX(*position);
    int holder = 0;
    // The ends are tried first, because a point at a vertex lies on the edge as well and the
    // vertex is the closer answer.
    for (const Edge::End& end : record.ends)
      if (!holder && end.vertex && Distance(PointOf(model, end.vertex), p) <= kLinear) holder = end.vertex;
    // An edge without a curve can hold a point only at its vertices.
    const Arc arc = ArcOf(model, edge);
    if (!holder && arc.curve && Distance(arc.curve->Point(arc.curve->Nearest(p, arc.within)), p) <= kLinear)
      holder = edge;
    Put(topol, holder);
  });
}
int BX_EDGE_ask_precision(int edge, double* precision) {
  return Ask(__func__, [&] { Put(precision, PrecisionOf(TheModel().Get<Edge>(edge).precision)); });
}
int BX_EDGE_check(int edge, const BX_EDGE_check_o_s*, int* count, BX_FAULT_s** faults) {
  return Ask(__func__, [&] { HandOut(CheckEdge(edge), count, faults); });
}

// Vertices

int BX_VERTEX_ask_body(int vertex, int* body) { return AskBody<Vertex>(__func__, vertex, body); }
int BX_VERTEX_ask_point(int vertex, int* point) {
  return AskField<Vertex>(__func__, vertex, point, [](const Vertex& record) { return record.point; });
}
int BX_VERTEX_ask_faces(int vertex, int* count, int** faces) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    const Vertex& record = model.Get<Vertex>(vertex);
    UniqueTags tags;
    for (const EdgeEnd end : EndsAt(model, record))
      for (const int fin : FinsOn(model, model.Get<Edge>(EdgeOf(end)))) tags.Add(FaceOf(model, model.Get<Fin>(fin)));
    // With neither an edge nor a shell the vertex stands alone in the loop of a face, as at the
    // apex of a cone, and that face is searched for.
    if (!record.firstEnd && !record.shell) tags.Add(FaceRound(model, vertex));
    HandOut(tags.Tags(), count, faces);
  });
}
int BX_VERTEX_ask_oriented_edges(int vertex, int* count, int** edges, BX_LOGICAL_t** orients) {
  return Ask(__func__, [&] {
    const Model& model = TheModel();
    ShortList<int> tags;
    ShortList<BX_LOGICAL_t> starts;
    // Goes by ends and not by edges: a closed edge has both ends here and is listed twice, once as
    // starting and once as ending.
    for (const EdgeEnd end : EndsAt(model, model.Get<Vertex>(vertex))) {
      tags.Add(EdgeOf(end));
      starts.Add(SideOf(end) == 0);
    }
    OutList tagsOut(tags.Items(), count, edges);
    // Runs parallel to the edges, whose list has already put out the count.
    OutList startsOut(starts.Items(), static_cast<int*>(nullptr), orients);
    tagsOut.Give(), startsOut.Give();
  });
}
int BX_VERTEX_ask_precision(int vertex, double* precision) {
  return Ask(__func__, [&] { Put(precision, PrecisionOf(TheModel().Get<Vertex>(vertex).precision)); });
}

int BX_TOPOL_categorise_geom(int topol, const BX_TOPOL_categorise_geom_o_s*, int* category, int* second) {
  return Ask(__func__, [&] {
    // Starts at 0, so a tag for which the call below sets nothing is refused as well.
    BX_LOGICAL_t isTopol = 0;
    BX_ENTITY_is_topol(topol, &isTopol);
    Require(isTopol, BX::Error::WrongEntity);
    Categorise(category), Categorise(second);
  });
}
int BX_GEOM_ask_geom_category(int geom, const BX_GEOM_ask_geom_category_o_s*, int* category) {
  return Ask(__func__, [&] {
    // Looked up only to see that the tag belongs to geometry; the answer does not depend on the
    // record.
    TheModel().Get<Geometry>(geom);
    Categorise(category);
  });
}

/*
 * Edits the topology of bodies and the geometry attached to it, and reports to the caller what
 * became of the tags. The functions are thin: they read the given arrays, check what the operation
 * needs, call it inside Change, or inside Ask when only looking, and convert its answer.
 * Operations report through events or pairs of tags, which become track records by way of
 * AddEvents and TrackWriter. Since a tag may be dead once the operation is done, classes needed
 * for the records are read beforehand or passed as constants.
 */
#include <set>

#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Isoline.h"
#include "kernel/model/Tracks.h"
#include "kernel/operations/Attach.h"
#include "kernel/operations/EditWire.h"
#include "kernel/operations/Imprint.h"
#include "kernel/operations/Pieces.h"
#include "kernel/operations/Redundant.h"
#include "kernel/operations/Sheet.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Relink.h"
#include "kernel/topology/Shells.h"

using namespace kernel;

namespace {

int TrackTypeOf(EventKind kind) {
  switch (kind) {
    case EventKind::Deleted:
      return BX::TrackType::Deleted;
    case EventKind::Merged:
      return BX::TrackType::Merged;
    case EventKind::Split:
      return BX::TrackType::Split;
    case EventKind::Replaced:
      return BX::TrackType::Replaced;
    // Any kind without a case of its own is reported as a copy.
    default:
      return BX::TrackType::Copied;
  }
}

// What is gone by now is of the class of what it became, or of a class that is given.
void AddEvents(const std::vector<Event>& events, TrackWriter& track) {
  for (const Event& event : events) {
    // The tags in before may be dead, so the class is read from the first survivor. A split of 5
    // into 5 and 9 takes the class of 5; a deletion leaves nothing to read and passes 0.
    const int like = event.after.empty() ? 0 : ClassOf(TheModel().At(event.after[0]));
    track.Add(TrackTypeOf(event.kind), event.before, event.after, like);
  }
}

}  // namespace

int BX_BODY_disjoin(int body, int* count, int** bodies) {
  return Change(__func__, [&] {
    // The given body keeps the first piece, so the loop starts at 1 and the list starts with the
    // body itself. Three pieces give the body and two new ones; a connected body gives only
    // itself.
    std::vector<int> made = {body};
    const std::vector<Piece> pieces = PiecesOf(body);
    for (std::size_t i = 1; i < pieces.size(); ++i) made.push_back(TakeOut(body, pieces[i]));
    HandOut(made, count, bodies);
  });
}

int BX_REGION_combine_bodies(int region, int body) {
  return Change(__func__, [&] {
    const Region& record = TheModel().Get<Region>(region);
    TheModel().Get<Body>(body);
    // A solid region has no room for another body and is refused before anything changes.
    Require(!record.solid, BX::Error::CannotDo);
    CombineBodies(record.body, body);
  });
}

int BX_BODY_knit(int body, int count, const int* kept, const int* merged, const BX_BODY_knit_o_s*,
                 BX_TOPOL_track_r_s* track) {
  return Change(__func__, [&] {
    const auto stay = Given(count, kept), go = Given(count, merged);
    // Read before Knit, because the merged tags may no longer have a class afterwards.
    std::vector<int> classes;
    for (const int tag : go) classes.push_back(ClassOf(TheModel().At(tag)));
    Knit(body, stay, go, TheSession().generalTopology);
    TrackWriter records;
    // The two arrays are pairs by index: kept 7 with merged 12 is recorded as {7, 12} becoming
    // {7}.
    for (std::size_t i = 0; i < stay.size(); ++i)
      records.Add(BX::TrackType::Merged, {stay[i], go[i]}, {stay[i]}, classes[i]);
    records.Give(track);
  });
}

int BX_EDGE_remove_to_bodies(int count, const int* edges, const BX_EDGE_remove_to_bodies_o_s*, int* bodyCount,
                             int** bodies, int* otherCount, int** others, BX_TOPOL_track_r_s* track) {
  return Change(__func__, [&] {
    const TakenOut result = TakeEdgesOut(Given(count, edges));
    TrackWriter records;
    // One record covers all split vertices, with the copy of old[i] at own[i]. If no vertex was
    // copied, no record is written.
    std::vector<int> old, own;
    for (const auto& [vertex, copy] : result.vertices) old.push_back(vertex), own.push_back(copy);
    if (!old.empty()) records.Add(BX::TrackType::Split, old, own);
    OutList bodiesOut(result.bodies, bodyCount, bodies);
    OutList othersOut(result.others, otherCount, others);
    records.Give(track);
    bodiesOut.Give(), othersOut.Give();
  });
}

int BX_VERTEX_remove_edge(int vertex, int edge, int* newVertex) {
  return Change(__func__, [&] { Put(newVertex, TakeEdgeOff(vertex, edge)); });
}

// Works all or nothing. Edges with fins go by merging the faces beside them, edges without fins go
// as wires. If either part fails, the model is left as before, the track is empty and the local
// status tells of the failure.
int BX_EDGE_delete(int count, const int* edges, const BX_EDGE_delete_o_s*, BX_TOPOL_track_r_s* track,
                   BX_TOPOL_local_r_s* local) {
  return Change(__func__, [&] {
    const Model& model = TheModel();
    const auto given = Given(count, edges);
    std::vector<int> wires, inner;
    // The set drops duplicates, which the comparison of sizes below depends on: edges 5, 5 and 8
    // must count as two, or a full success would look like a failure.
    for (const int edge : std::set<int>(given.begin(), given.end()))
      (model.Get<Edge>(edge).firstFin ? inner : wires).push_back(edge);

    TrackWriter records;
    bool isClosed = false;
    {
      // What cannot be closed is left as it was, and the call succeeds all the same.
      ChangeScope change;
      std::vector<Event> events;
      std::vector<TagPair> merged;
      const std::vector<int> gone = MergeFaces(inner, events);
      // Fewer edges gone than asked for means that some faces could not be merged; the wires are
      // then not touched at all.
      isClosed = gone.size() == inner.size() && DeleteWiresAndClose(wires, merged);
      if (isClosed) {
        // Without this call the end of the scope takes the changes back. The records are filled
        // only after it, so they never tell of changes that were undone.
        change.Keep();
        AddEvents(events, records);
        // The class is passed as a constant, since the edge is gone and cannot be asked.
        for (const int edge : wires) records.Add(BX::TrackType::Deleted, {edge}, {}, BX_CLASS_edge);
        for (const auto& [kept, other] : merged)
          records.Add(BX::TrackType::Merged, {kept, other}, {kept}, BX_CLASS_vertex);
      }
    }
    records.Give(track);
    // A failure names the first given edge on behalf of the whole request.
    Put(local, isClosed ? BX_TOPOL_local_r_s{BX::LocalStatus::Good, 0}
                        : BX_TOPOL_local_r_s{BX::LocalStatus::Failed, given.empty() ? 0 : given[0]});
  });
}

int BX_EDGE_delete_wireframe(int count, const int* edges) {
  return Change(__func__, [&] { DeleteWires(Given(count, edges)); });
}

int BX_EDGE_euler_split(int edge, BX_LOGICAL_t forward, int* newVertex, int* newEdge) {
  return Change(__func__, [&] {
    const SplitOff made = SplitEdgeInTwo(edge, forward);
    Put(newVertex, made.vertex);
    Put(newEdge, made.edge);
  });
}

int BX_VERTEX_euler_merge_edges(int vertex, int keptEdge) {
  return Change(__func__, [&] { MergeEdges(vertex, keptEdge); });
}

int BX_VERTEX_delete_acorn(int count, const int* vertices) {
  return Change(__func__, [&] {
    const Model& model = TheModel();
    // Bodies are collected so that the shells of each are renewed once, after all its given
    // vertices have gone.
    std::set<int> bodies;
    const auto given = Given(count, vertices);
    for (const int vertex : std::set<int>(given.begin(), given.end())) {
      const Vertex& record = model.Get<Vertex>(vertex);
      // Only a vertex that hangs directly in a shell is accepted; others are refused with
      // CannotDo.
      Require(record.shell != 0, BX::Error::CannotDo);
      // The body must be noted before the vertex is erased, because the record belongs to the
      // vertex.
      bodies.insert(record.body);
      EraseVertex(vertex);
    }
    for (const int body : bodies) RenewShells(body);
  });
}

int BX_EDGE_reverse_2(int count, const int* edges, const BX_EDGE_reverse_o_s*) {
  return Change(__func__, [&] {
    const auto given = Given(count, edges);
    // An edge given twice is reversed once; a second reversal would undo the first.
    for (const int edge : std::set<int>(given.begin(), given.end())) ReverseEdge(edge);
  });
}

int BX_TOPOL_detach_geom(int topol) {
  return Change(__func__, [&] { DetachGeometry(topol); });
}

int BX_EDGE_attach_curves_2(int count, const int* edges, const int* curves, const BX_EDGE_attach_curves_o_s* options,
                            BX_ENTITY_track_r_s* track) {
  return Change(__func__, [&] {
    const auto given = Given(count, edges), onto = Given(count, curves);
    const BX_EDGE_attach_curves_o_s o = Chosen(options);
    // Announcing senses without an array is refused, unless there are no edges to read them for.
    Require(!o.haveSenses || o.senses || given.empty());
    TrackWriter copies;
    for (std::size_t i = 0; i < given.size(); ++i) {
      // Called for its check alone: a tag that holds no curve is refused with WrongEntity before
      // it is attached.
      CurveAt(onto[i]);
      // Without given senses, Fitting leaves the choice to AttachCurve. The answer is the tag
      // really used, and when it differs from the given one, it is recorded as a copy.
      const int used = AttachCurve(given[i], onto[i], o.haveSenses ? Sense(o.senses[i] == 1) : Sense::Fitting);
      if (used != onto[i]) copies.Add(BX::TrackType::Copied, {onto[i]}, {used});
    }
    copies.Give(track);
  });
}

int BX_VERTEX_attach_points(int count, const int* vertices, const int* points) {
  return Change(__func__, [&] {
    const auto given = Given(count, vertices), onto = Given(count, points);
    for (std::size_t i = 0; i < given.size(); ++i) {
      // Points are held as plain Vec3 values, so this refuses curves and surfaces.
      Require(std::holds_alternative<Vec3>(TheModel().Get<Geometry>(onto[i]).value), BX::Error::WrongEntity);
      AttachPoint(given[i], onto[i]);
    }
  });
}

int BX_TOPOL_delete_redundant(int count, const int* topols) {
  return Change(__func__, [&] { DeleteRedundant(Given(count, topols)); });
}

int BX_TOPOL_delete_redundant_2(int count, const int* topols, const BX_TOPOL_delete_redundant_o_s*,
                                BX_TOPOL_track_r_s* track) {
  return Change(__func__, [&] {
    TrackWriter records;
    AddEvents(DeleteRedundant(Given(count, topols)), records);
    records.Give(track);
  });
}

int BX_TOPOL_identify_redundant(int count, const int* topols, const BX_TOPOL_identify_redundant_o_s* options,
                                int* redundantCount, int** redundant) {
  return Ask(__func__, [&] {
    const bool bounds = Chosen(options).scope == BX::Redundant::GivenAndBounds;
    HandOut(FindRedundant(Given(count, topols), bounds), redundantCount, redundant);
  });
}

// Imprints the line of constant u or v at t on the face. The outputs hold the edges made and the
// new faces, without the given face.
int BX_FACE_split_at_param(int face, double t, int direction, const BX_FACE_split_at_param_o_s*, int* edgeCount,
                           int** edges, int* faceCount, int** faces) {
  return Change(__func__, [&] {
    Require(direction == BX::ParamDirection::U || direction == BX::ParamDirection::V);
    const Model& model = TheModel();
    const SurfacePtr surface = SurfaceOf(model, model.Get<Face>(face));
    const UvBox box = UvBoxOf(PatchOf(model, face));
    const bool constantU = direction == BX::ParamDirection::U;
    // The bounds are those of the face's own patch, not of its whole surface, so t must fall where
    // the face lies.
    Require((constantU ? box.u : box.v).Contains(t, kLinear));
    std::vector<int> pieces = {face}, made;
    // Somewhat over the rim, where the surface goes on; at a pole it ends.
    const Range range = constantU ? surface->Parameters().v : surface->Parameters().u;
    Interval within = constantU ? box.v : box.u;
    // With v from 0 to 10 the line is widened to -0.01 and 10.01. If the surface itself starts at
    // 0 and is not periodic, the lower end is clamped back to 0.
    const double more = 1e-3 * within.Length();
    within = {within.low - more, within.high + more};
    if (!range.periodic) within = {range.Clamp(within.low), range.Clamp(within.high)};
    // On a face that goes all the way round, the widened line would overlap its own start, so it
    // is cut to one period from its low end.
    if (range.periodic && within.Length() > range.Length()) within.high = within.low + range.Length();
    // Where there is no such line, nothing is imprinted, and the call succeeds with two empty
    // lists.
    if (const auto line = IsolineOf(surface, constantU, t, within))
      made = ImprintOnFaces(pieces, line->curve, line->interval);
    // The list started with the given face, which the caller already knows.
    pieces.erase(pieces.begin());
    OutList edgesOut(made, edgeCount, edges), facesOut(pieces, faceCount, faces);
    edgesOut.Give(), facesOut.Give();
  });
}

int BX_BODY_imprint_plane_2(int body, int plane, const BX_BODY_imprint_plane_o_s*, BX_TOPOL_track_r_s* track) {
  return Change(__func__, [&] {
    const SurfacePtr surface = SurfaceAt(plane);
    // SurfaceAt accepts any surface, so the plane needs a check of its own.
    Require(surface->Class() == BX_CLASS_plane, BX::Error::WrongEntity);
    TrackWriter records;
    // Only splits are reported; other events of the imprint are left out of the track.
    for (const Event& event : ImprintPlane(body, surface))
      if (event.kind == EventKind::Split) AddEvents({event}, records);
    records.Give(track);
  });
}

int BX_FACE_delete_from_sheet(int count, const int* faces, const BX_FACE_delete_from_sheet_o_s*, int* bodyCount,
                              int** bodies) {
  return Change(__func__, [&] { HandOut(DeleteFromSheet(Given(count, faces)), bodyCount, bodies); });
}

int BX_LOOP_delete_from_sheet_body(int count, const int* loops) {
  return Change(__func__, [&] { DeleteHoles(Given(count, loops)); });
}

int BX_GEOM_copy(int count, const int* geoms, const BX_GEOM_copy_o_s* options, int* copyCount, int** copies,
                 BX_ENTITY_track_r_s* track) {
  return Change(__func__, [&] {
    Model& model = TheModel();
    const int owner = Chosen(options).owner;
    // With an owner, the copies go into its partition and are added to it as free geometry.
    // Without one, they go into the current partition.
    const int partition = owner ? model.Get<Body>(owner).partition : model.CurrentPartition();
    std::vector<int> made;
    TrackWriter records;
    for (const int geom : Given(count, geoms)) {
      made.push_back(CreateGeometry(partition, model.Get<Geometry>(geom).value));
      if (owner) AddFreeGeometry(made.back(), owner);
      records.Add(BX::TrackType::Copied, {geom}, {made.back()});
    }
    OutList list(made, copyCount, copies);
    records.Give(track);
    list.Give();
  });
}

int BX_GEOM_check(int geom, const BX_GEOM_check_o_s*, int* count, BX_FAULT_s** faults) {
  return Ask(__func__, [&] { HandOut(CheckGeometry(geom), count, faults); });
}

int BX_TOPOL_track_r_f(BX_TOPOL_track_r_s* track) {
  Release(track);
  return BX::Error::Ok;
}

// The record is filled with a status and a tag, so resetting it is enough.
int BX_TOPOL_local_r_f(BX_TOPOL_local_r_s* local) {
  Put(local, {});
  return BX::Error::Ok;
}

/*
 * Builds wire bodies out of curves, and takes them apart and joins them again through kernel
 * calls. Curves with a length go to the kernel together, while one of no length becomes a
 * temporary edge that gives up its curve, is drawn into a point and is merged into the common
 * body. Vertices are then knitted in pairs, and edges that should not meet there are split off.
 * Labels, offset curve links and copied references are noted before a kernel call and put right
 * after it. Edges come back in the order of the curves, which the later steps rely on.
 */
#include <algorithm>
#include <numbers>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/CurveTies.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

std::vector<QORBody> ToBodies(const KernelArray<int>& tags) {
  std::vector<QORBody> bodies;
  for (const KernelTag tag : tags) bodies.push_back(QORBody::FromTag(tag));
  return bodies;
}

// A kernel call that splits a vertex puts the new one into the groups by which the unit's references hold the old one,
// or, on a piece that leaves the body, into copies of them. This takes it out, and removes the copies.
class CopiedReferences {
 public:
  // Must be constructed before the kernel call that splits, because both the body and the highest
  // tag are taken here as they stand before it.
  CopiedReferences(BXUtils& bx, QOR::Version version, KernelTag entity, KernelTag attdef)
      : bx_(bx), version_(version), startingBody_(QORBody::QORBodyOfEntity(entity)), attdef_(attdef) {
    BX_SESSION_ask_tag_highest(&highestTag_);
  }

  // Does nothing without an attdef, or when the vertex is no newer than this object. A tag counts
  // as new when it is above the one noted at construction: with 500 noted, 501 is handled and 500
  // is left alone.
  void RemoveAt(KernelTag newVertex) {
    if (attdef_ == 0 || newVertex <= highestTag_) return;
    const QORBody body = QORBody::QORBodyOfEntity(newVertex);
    // Still in the starting body, the vertex sits in the original groups, so it is taken out of
    // them and the groups themselves stay.
    if (body == startingBody_) {
      for (const KernelTag group : bx_.EntityGetGroupsWithAttdef(newVertex, attdef_)) {
        bx_.GroupRemoveEntities(group, {newVertex});
      }
      return;
    }
    // In another body the groups are copies. Those whose attrib is newer than the noted tag are
    // deleted whole, through the attrib's owner; older ones are kept.
    for (const KernelTag attrib : body.GetAllAttribs(version_, attdef_)) {
      if (attrib > highestTag_) bx_.EntityDelete(bx_.AttribGetOwner(attrib));
    }
  }

 private:
  BXUtils& bx_;
  QOR::Version version_;
  QORBody startingBody_;
  KernelTag attdef_;
  KernelTag highestTag_ = 0;
};

}  // namespace

// From curves.

KernelTag BXUtils::CurvesMakeWireBody(const KernelTags& curves, const std::vector<Interval>& intervals,
                                      bool generalTopology, KernelTags* edges) {
  const GeneralTopologySwitch topology(generalTopology);
  std::vector<BX_INTERVAL_s> pieces;
  for (const Interval& interval : intervals) pieces.push_back(FromInterval(interval));
  BX_CURVE_make_wire_body_o_s options;
  options.tolerance = LinearTolerance;
  options.generalTopology = ToKernelLogical(generalTopology);
  KernelTag body = 0;
  KernelArray<int> made;
  KernelArray<int> curveOfEdge;
  BX_CURVE_make_wire_body_2(Count(curves), curves.data(), pieces.data(), &options, &body, &made.count, &made.array,
                            &curveOfEdge.array);
  if (body && edges) {
    // The kernel may list the edges in another order than the curves, so they are sorted back by
    // curveOfEdge. With made {e7, e9} and curveOfEdge {1, 0}, edges becomes {e9, e7}. The list is
    // as long as the number of edges made, so a caller that indexes it by curve has to compare the
    // sizes first.
    edges->assign(made.count, 0);
    for (int i = 0; i < made.count; ++i) {
      const int curve = curveOfEdge[i];
      if (curve >= 0 && curve < made.count) (*edges)[curve] = made[i];
    }
  }
  return body;
}

// Works in three steps: read the labels and offset links from the given curves, make the body,
// then write them to the curves that the new edges have. Links are kept as places in the list and
// not as tags, so that they can be looked up among the new edges.
KernelTag BXUtils::CurvesMakeWireBodyKeepingLabels(const KernelTags& curves, const std::vector<Interval>& intervals,
                                                   bool generalTopology, KernelTags& edges) {
  AttdefCache& labels = GetAttdefCache();
  const KernelTag partition = SessionGetCurrentPartition();
  std::vector<std::pair<size_t, size_t>> ties;  // base and offset curve, by their place in the list
  std::vector<std::pair<size_t, LabelledDataRecord>> remembered;
  std::vector<Interval> pieces = intervals;
  for (size_t i = 0; i < curves.size(); ++i) {
    OffsetCurveGroupRecord group;
    if (labels.OffsetCurveGetGroupRecord(curves[i], group)) {
      // A link is remembered only if the base curve is in the list as well; otherwise there is no
      // new edge to tie the offset curve to.
      const auto base = std::ranges::find(curves, group.base);
      if (base != curves.end()) ties.emplace_back(base - curves.begin(), i);
    }
    LabelledDataRecord label;
    if (!labels.LabelledDataRead(curves[i], label)) continue;
    labels.CurveIntervalToKernel(curves[i], pieces[i]);
    remembered.emplace_back(i, std::move(label));
  }
  // Only curves without a body become the edges' own. One that stands for an edge of no length stays with it.
  for (const KernelTag curve : curves) {
    if (labels.ZeroLengthEdgeGroupGetEdge(curve)) continue;
    const QORBody holder = QORBody::QORBodyOfEntity(curve);
    if (holder.IsNotNull() && holder.GetPartition() == partition) GeometryRemoveFromPart(holder, curve);
  }
  const KernelTag body = CurvesMakeWireBody(curves, pieces, generalTopology, &edges);
  // With another number of edges than curves, the remembered places no longer name the right
  // edges, so the body is returned without labels or links.
  if (body == 0 || edges.size() != curves.size()) return body;
  for (const auto& [i, label] : remembered) labels.LabelledDataWrite(EdgeGetCurve(edges[i]), label);
  for (const auto& [base, offsetCurve] : ties) {
    labels.OffsetCurveGroupJoin(EdgeGetCurve(edges[base]), EdgeGetCurve(edges[offsetCurve]));
  }
  return body;
}

// Returns 0 as soon as one step fails, and fills edges only on success. The two lists hold places
// in curves, so that made can be filled in the caller's order whichever way an edge was produced.
KernelTag BXUtils::CurvesMakeKnittedWireBody(QOR::Version version, const KernelTags& curves,
                                             const std::vector<Interval>& intervals, bool generalTopology,
                                             const CurveEndConnections* connections, KernelTags* edges) {
  // The kernel makes open pieces in one go and joins their ends; closed ones and points are made one by one.
  std::vector<size_t> together;
  std::vector<size_t> singly;
  for (size_t i = 0; i < curves.size(); ++i) {
    const bool isClosed = CurveIsZeroLengthOverInterval(intervals[i], curves[i]) || CurveIsZeroRadiusCircle(curves[i]);
    (isClosed ? singly : together).push_back(i);
  }

  QORBody body;
  KernelTags made(curves.size());
  if (!together.empty()) {
    KernelTags open;
    KernelTags openEdges;
    std::vector<Interval> pieces;
    for (const size_t i : together) {
      open.push_back(curves[i]);
      pieces.push_back(intervals[i]);
    }
    body = QORBody::FromTag(CurvesMakeWireBodyKeepingLabels(open, pieces, generalTopology, openEdges));
    if (!body.IsNotNull() || openEdges.size() != together.size()) return 0;
    // Translates back from the shorter list. If the second of three curves is closed, together is
    // {0, 2} and openEdges[1] goes to made[2].
    for (size_t i = 0; i < together.size(); ++i) made[together[i]] = openEdges[i];
  }
  for (const size_t i : singly) {
    made[i] = EdgeCreateZeroLength(curves[i], intervals[i], body.IsNotNull() ? &body : nullptr);
    if (made[i] == 0) return 0;
    // Without any open piece, the body of the first single edge becomes the one that the following
    // edges are merged into.
    if (!body.IsNotNull()) body = QORBody::QORBodyOfEntity(made[i]);
  }
  if (connections) {
    std::map<KernelTag, KernelTag> edgeOfCurve;
    for (size_t i = 0; i < curves.size(); ++i) edgeOfCurve[curves[i]] = made[i];
    // Only the edges made one by one need this, since the kernel has already joined the ends of
    // the open ones.
    for (const size_t i : singly) {
      for (const int end : {0, 1}) {
        const auto wanted = connections->find({curves[i], end});
        if (wanted != connections->end() && !ConnectEdgeEnd(version, body, edgeOfCurve, made[i], end, wanted->second)) {
          return 0;
        }
      }
    }
  }
  if (edges) *edges = std::move(made);
  return body.tag();
}

// Knits one end of the edge to the wanted ends of other curves, then splits off edges that came
// along but were not asked for. An edge without two vertices is left as it is and counts as
// success.
bool BXUtils::ConnectEdgeEnd(QOR::Version version, const QORBody& body,
                             const std::map<KernelTag, KernelTag>& edgeOfCurve, KernelTag edge, int end,
                             const std::vector<CurveEnd>& wanted) {
  const KernelTags ownVertices = EdgeGetVertices(edge);
  if (ownVertices.size() != 2) return true;
  const KernelTag vertex = ownVertices[end];
  // The vertex should hold the edge itself plus one for each wanted end. With two wanted ends and
  // three edges there, it is taken as done.
  if (VertexGetOrientedEdges(vertex).size() == wanted.size() + 1) return true;

  KernelTagSet allowed = {edge};
  KernelTagSet paired;
  EntityPairs pairs;
  for (const auto& [otherCurve, otherEnd] : wanted) {
    const auto other = edgeOfCurve.find(otherCurve);
    if (other == edgeOfCurve.end()) continue;
    allowed.insert(other->second);
    const KernelTags vertices = EdgeGetVertices(other->second);
    if (vertices.size() != 2) continue;
    // The wanted end is an end of the curve, while the vertices follow the edge. If the edge runs
    // against its curve, end 0 is found at vertices[1].
    const KernelTag meeting = vertices[TopolGetGeometrySense(other->second) ? otherEnd : 1 - otherEnd];
    // Several wanted edges may already share a vertex, which must be paired only once. The edge's
    // own vertex goes first in the pair, as the one to keep, because it is asked for its edges
    // after the knit.
    if (meeting != vertex && paired.insert(meeting).second) pairs.emplace_back(vertex, meeting);
  }
  if (!pairs.empty() && !BodyKnit(body, pairs)) return false;

  KernelTags strangers = VertexGetOrientedEdges(vertex);
  if (strangers.size() <= allowed.size()) return true;
  std::erase_if(strangers, [&](KernelTag e) { return allowed.contains(e); });
  // The strangers leave together: with knit set, their new vertices are joined to one another
  // again, so they stay connected among themselves.
  return WireBodyRemoveEdges(version, vertex, strangers, 0, 0, &body, true);
}

// Grows the interval by small steps until the curve has a length over it, for at most ten rounds.
// The result can therefore still be of no length if the curve stays put that long.
Interval BXUtils::CurveWidenZeroLengthInterval(const Interval& interval, KernelTag curve) {
  constexpr int kMaxRounds = 10;
  const EntityClass entityClass = EntityGetClass(curve);
  const bool isBounded = entityClass != EntityClass::Line && entityClass != EntityClass::Circle &&
                         entityClass != EntityClass::Ellipse && !BcurveIsPeriodic(curve);
  Interval whole;
  CurveGetInterval(curve, whole);
  // A line takes its step from the tolerance and not from its full range; other curves move by a
  // hundredth of theirs.
  const double step = entityClass == EntityClass::Line ? 100 * LinearTolerance : whole.Width() / 100;
  Interval wide = interval;
  for (int i = 0; i < kMaxRounds && CurveIsZeroLength(curve, wide.low, wide.high); ++i) {
    // Lines, conics that close and periodic curves can grow upwards freely. Others must stay
    // inside their range: for a range of 0 to 1 and an interval at 1, the upper end cannot move,
    // so one step gives 0.99 to 1.
    if (!isBounded || wide.high + step < whole.high) {
      wide.high += step;
    } else if (wide.low - step > whole.low) {
      wide.low -= step;
    }
  }
  return wide;
}

// Returns 0 if the curve has a length over the interval and is no circle of zero radius, or if no
// single edge could be made. When body is given, the edge ends up in it; otherwise it stays in the
// body made for it.
KernelTag BXUtils::EdgeCreateZeroLength(KernelTag curve, const Interval& interval, const QORBody* body) {
  if (!CurveIsZeroLength(curve, interval.low, interval.high) && !CurveIsZeroRadiusCircle(curve)) return 0;
  // The kernel only makes edges that have a length. This one then gives up its curve and is drawn into one point.
  Interval piece = CurveWidenZeroLengthInterval(interval, curve);
  if (IsEqualAngular(piece.Width(), 2 * std::numbers::pi)) piece.high = piece.Middle();  // a ring has no vertices
  KernelTags edges;
  if (!CurvesMakeWireBodyKeepingLabels({curve}, {piece}, true, edges) || edges.size() != 1) return 0;
  const KernelTag edge = edges.front();
  // The curve has to be fetched now, because the edge no longer leads to it once its geometry is
  // detached.
  const KernelTag edgeCurve = EdgeGetCurve(edge);
  Vec position;
  // The point is evaluated on the original interval, not on the widened piece, whose ends lie
  // elsewhere.
  if (!CurveEvaluatePosition(edgeCurve, interval.high, position) || !TopolDetachGeometry(edge)) return edge;
  for (const KernelTag vertex : EdgeGetVertices(edge)) {
    if (!VertexMoveTo(vertex, position)) return edge;
  }
  // The edge and its former curve move separately, since the curve is no longer attached and does
  // not come along with the edge.
  if (body && body->IsNotNull() &&
      (!QORBody::CombineBodiesIntoFirstRegion(*body, QORBody::QORBodyOfEntity(edge)) ||
       !GeometryMoveToBody(edgeCurve, *body, nullptr, true))) {
    return edge;
  }
  EdgeMarkZeroLength(edge, edgeCurve);
  return edge;
}

// Moves the vertex by shifting its own point, which is detached meanwhile and then attached again.
// The old position must be read first: from (1, 0, 0) to (1, 2, 0) the shift is (0, 2, 0).
bool BXUtils::VertexMoveTo(KernelTag vertex, const Vec& position) {
  const Vec from = VertexGetPosition(vertex);
  const KernelTag point = TopolGetGeometry(vertex);
  if (!TopolDetachGeometry(vertex)) return false;
  const KernelTag transf = TransfCreateTranslation(position - from);
  const bool moved = GeometryTransform(point, transf);
  EntityDelete(transf);
  return moved && VertexAttachPoints(vertex, point);
}

// Taking apart and joining.

bool BXUtils::VertexRemoveEdge(QOR::Version version, KernelTag vertex, KernelTag edge, KernelTag referenceAttdef,
                               KernelTag nonMergeableAttdef, KernelTag& newVertex) {
  // Not used again below, so its work lies in its construction and its end; it has to surround the
  // kernel call.
  const CurveTies ties(*this, QORBody::QORBodyOfEntity(vertex));
  CopiedReferences copied(*this, version, vertex, referenceAttdef);
  newVertex = 0;
  if (BX_VERTEX_remove_edge(vertex, edge, &newVertex) != BX::Error::Ok) return false;
  // No new vertex means that nothing was split, so there are no copied references or attribs to
  // remove.
  if (newVertex == 0) return true;
  copied.RemoveAt(newVertex);
  if (nonMergeableAttdef == 0) return true;
  return EntitiesDelete(EntityGetAttribs(newVertex, nonMergeableAttdef));
}

// Takes the edges off the vertex one at a time and brings a piece that falls away back into the
// home body before the next one. With knit, the new vertices are then joined into the first.
bool BXUtils::WireBodyRemoveEdges(QOR::Version version, KernelTag vertex, const KernelTags& edges,
                                  KernelTag referenceAttdef, KernelTag nonMergeableAttdef, const QORBody* body,
                                  bool knit, KernelTags* newVertices) {
  const QORBody home = body ? *body : QORBody::QORBodyOfEntity(vertex);
  const CurveTies ties(*this, home);  // once all is in one body again
  KernelTags made;
  for (const KernelTag edge : edges) {
    KernelTag newVertex = 0;
    if (!VertexRemoveEdge(version, vertex, edge, referenceAttdef, nonMergeableAttdef, newVertex)) return false;
    made.push_back(newVertex);
    const QORBody piece = QORBody::QORBodyOfEntity(edge);
    if (piece != home && !QORBody::CombineBodiesIntoFirstRegion(home, piece)) return false;
  }
  if (knit && made.size() > 1) {
    EntityPairs pairs;
    // For made {v1, v2, v3} the pairs are (v1, v2) and (v1, v3), and only v1 is reported to the
    // caller.
    for (size_t i = 1; i < made.size(); ++i) pairs.emplace_back(made[0], made[i]);
    if (!BodyKnit(home, pairs)) return false;
    made.resize(1);
  }
  if (newVertices) *newVertices = std::move(made);
  return true;
}

// The kernel wants two parallel lists, so each pair is split up: the first vertex is the one kept,
// the second the one merged into it.
bool BXUtils::BodyKnit(const QORBody& body, const EntityPairs& pairs) {
  const GeneralTopologySwitch topology(true);
  KernelTags kept;
  KernelTags merged;
  for (const auto& [first, second] : pairs) {
    kept.push_back(first);
    merged.push_back(second);
  }
  BXTopolTrackResults track;
  return BX_BODY_knit(body.tag(), Count(pairs), kept.data(), merged.data(), nullptr, &track.held) == BX::Error::Ok;
}

// The three result lists are emptied first, so after a failure or for no edges they hold nothing
// old. Ties and references are taken from the body of the first edge, so the edges are expected to
// share one body.
bool BXUtils::EdgesRemoveToBodies(QOR::Version version, const KernelTags& edges, bool flag,
                                  std::vector<QORBody>& bodies, std::vector<QORBody>& otherBodies, EntityPairs& pairs,
                                  KernelTag referenceAttdef) {
  bodies.clear();
  otherBodies.clear();
  pairs.clear();
  if (edges.empty()) return true;

  const CurveTies ties(*this, QORBody::QORBodyOfEntity(edges.front()));
  CopiedReferences copied(*this, version, edges.front(), referenceAttdef);
  BX_EDGE_remove_to_bodies_o_s options;
  options.carried = ToKernelLogical(flag);
  KernelArray<int> made;
  KernelArray<int> others;
  BXTopolTrackResults changes;
  int error = BX::Error::Ok;
  {
    // The block ends the journal entry right after the call, before the results are worked
    // through.
    const JournalledCall journal("BX_EDGE_remove_to_bodies");
    error = BX_EDGE_remove_to_bodies(Count(edges), edges.data(), &options, &made.count, &made.array, &others.count,
                                     &others.array, &changes.held);
  }
  if (error != BX::Error::Ok) return false;

  for (const TrackRecord& record : changes.GetRecords()) {
    if (record.type != BX::TrackType::Split) continue;
    for (const KernelTag product : record.outputs) {
      if (EntityIsVertex(product)) copied.RemoveAt(product);
    }
    // Pairs old entities with new ones by position: inputs {v1, v2} and outputs {v8, v9} give (v1,
    // v8) and (v2, v9). If one list is longer, its surplus is dropped.
    for (size_t i = 0; i < std::min(record.inputs.size(), record.outputs.size()); ++i) {
      pairs.emplace_back(record.inputs[i], record.outputs[i]);
    }
  }
  bodies = ToBodies(made);
  otherBodies = ToBodies(others);
  return true;
}

bool BXUtils::BodyDisjoin(KernelTag body, std::vector<QORBody>& bodies) {
  bodies.clear();
  const CurveTies ties(*this, QORBody::FromTag(body));
  KernelArray<int> pieces;
  if (BX_BODY_disjoin(body, &pieces.count, &pieces.array) != BX::Error::Ok) return false;
  bodies = ToBodies(pieces);
  return true;
}

// Questions.

KernelTags BXUtils::BodyGetOffsetCurveDataAttribs(QOR::Version version, const QORBody& body) {
  return body.GetAllAttribs(version, GetAttdefCache().MakeOffsetCurveDataAttdef());
}

KernelTags BXUtils::BodyGetOffsetCurveGroupAttribs(QOR::Version version, const QORBody& body) {
  return body.GetAllAttribs(version, GetAttdefCache().MakeOffsetCurveGroupAttdef());
}

KernelTags BXUtils::BodyGetFreeWireEndVertices(QOR::Version version, const QORBody& body) {
  KernelTags vertices = body.GetVertices(version);
  // A tag of 0 means that the vertex has no single open edge, so it is no free end and is dropped.
  std::erase_if(vertices, [this](KernelTag vertex) { return !VertexGetSingleOpenEdge(vertex); });
  return vertices;
}

}  // namespace VOVERAD019

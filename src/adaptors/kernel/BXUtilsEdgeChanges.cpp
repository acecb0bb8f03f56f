/*
 * Deletes edges of a kernel body, replaces chains of them by straight edges and gives edges other
 * curves. Methods that return an int pass on the kernel's error code, or in some cases kRefused,
 * and stop at the first failure without undoing earlier steps. Deleting edges and replacing a
 * single chain both build a CurveTies before the body is touched and hold it until they return, so
 * its declaration must stay ahead of the change. Where the body's type is to be put back, it is
 * likewise asked beforehand.
 */
#include <algorithm>
#include <optional>

#include "adaptors/CallJournal.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/CurveTies.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Tolerances.h"
#include "host/VersionedBX.h"

namespace VOVERAD019 {

namespace {

constexpr int kRefused = 525;  // the kernel did it, but not well

// The kernel may call a body otherwise once its edges have changed.
int RestoreType(const QORBody& body, int type) {
  return body.GetType() == type ? BX::Error::Ok : BX_BODY_set_type(body.tag(), type, nullptr);
}

// Whether a straight edge beside the chain already leads from one of its ends towards the other.
bool IsWayTaken(BXUtils& bx, const KernelTags& chain, KernelTag from, KernelTag to) {
  const Vec start = bx.VertexGetPosition(from);
  const Dir way(bx.VertexGetPosition(to) - start);
  return std::ranges::any_of(bx.VertexGetOrientedEdges(from), [&](KernelTag edge) {
    const std::vector<Vec> ends = bx.EdgeGetVertexPositions(edge);
    if (Contains(chain, edge) || !bx.EntityIsLinear(edge) || ends.size() != 2) return false;
    // One of the two ends is the start itself, so the sum less twice the start is the way to the
    // other end, whichever comes first. With the start at x = 1 and ends at 1 and 4, 5 - 2 gives
    // 3.
    const Vec along = ends[0] + ends[1] - 2 * start;
    return !IsZeroLengthVec(along) && AreDirsEqual(Dir(along), way);
  });
}

int DeleteRedundant(KernelTag vertex) { return BX_TOPOL_delete_redundant(1, &vertex); }

// The track, of several changes, grows.
void AddRecords(const auto& changes, std::vector<TrackRecord>* track) {
  // Appends only, so a caller that wants nothing but its own records has to clear the track first.
  if (track) std::ranges::move(changes.GetRecords(), std::back_inserter(*track));
}

int AttachCurve(KernelTag edge, KernelTag curve, const bool* sense, std::vector<TrackRecord>* track = nullptr) {
  // A null sense switches haveSenses off and leaves the direction to the kernel. The options keep
  // a pointer to this local, which therefore has to outlive the call.
  const BX_LOGICAL_t runsWith = BXUtils::ToKernelLogical(sense && *sense);
  BX_EDGE_attach_curves_o_s options;
  options.haveSenses = BXUtils::ToKernelLogical(sense);
  options.senses = &runsWith;
  BXEntityTrackInfo changes;
  const int error = BX_EDGE_attach_curves_2(1, &edge, &curve, &options, &changes.held);
  // The records are taken before the error is returned, so the track can grow even when attaching
  // failed.
  AddRecords(changes, track);
  return error;
}

}  // namespace

// Deleting.

bool BXUtils::EdgesDelete(const KernelTags& edges) {
  if (edges.empty()) return true;
  const CurveTies ties(*this, QORBody::QORBodyOfEntity(edges.front()));
  // The kernel's other way of deleting would close the gap in a wire.
  return BX_EDGE_delete_wireframe(Count(edges), edges.data()) == BX::Error::Ok &&
         std::ranges::none_of(edges, [this](KernelTag edge) { return EntityIsValid(edge); });
}

int BXUtils::EdgesDeleteWireframe(const KernelTags& edges) {
  if (edges.empty()) return BX::Error::Ok;
  const QORBody body = QORBody::QORBodyOfEntity(edges.front());
  const CurveTies ties(*this, body);
  int type = 0;
  if (const int error = BX_BODY_ask_type(body.tag(), &type)) return error;
  const int error = BX_EDGE_delete_wireframe(Count(edges), edges.data());
  // HasWireType is asked after the deletion. A body that then has a wire type keeps it, and other
  // bodies get back the type they had before.
  return error != BX::Error::Ok || body.HasWireType() ? error : RestoreType(body, type);
}

int BXUtils::EdgesDeleteVersioned(QOR::Version version, const KernelTags& edges, std::vector<TrackRecord>* track) {
  if (track) track->clear();
  if (edges.empty()) return BX::Error::Ok;
  const QORBody body = QORBody::QORBodyOfEntity(edges.front());
  const CurveTies ties(*this, body);
  int type = 0;
  if (const int error = BX_BODY_ask_type(body.tag(), &type)) return error;
  const auto deleteChain = [&](const KernelTags& chain, bool isJournalled) -> int {
    BXTopolTrackResults changes;
    BXTopolLocalResults local;
    std::optional<JournalledCall> journal;
    if (isJournalled) journal.emplace("BX_EDGE_delete");
    const int error =
        QOR::VersionedBX::BX_EDGE_delete(version, Count(chain), chain.data(), nullptr, &changes.held, &local.held);
    // Ends the journal entry straight after the kernel call, so the checks below are not part of
    // it.
    journal.reset();
    AddRecords(changes, track);
    if (error != BX::Error::Ok) return error;
    TopolLocalResult result;
    local.CopyTo(&result);
    // The kernel may report Ok and still leave a local result that is not accepted or a body that
    // fails its check. Both become kRefused.
    return result.IsAccepted() && body.Check() ? BX::Error::Ok : kRefused;
  };

  // What closes or branches goes first. What then runs on through the gap of an open chain becomes one edge.
  std::vector<KernelTags> ends;
  const std::vector<KernelTags> chains = EdgesGroupIntoChains(edges, &ends);
  for (size_t i = 0; i < chains.size(); ++i) {
    // The ends are the vertices met an odd number of times. A loop has none, and three edges
    // meeting in one vertex have four: the three outer ends and the middle, which is met three
    // times.
    if (ends[i].size() == 2) continue;
    if (const int error = deleteChain(chains[i], false)) return error;
  }
  for (size_t i = 0; i < chains.size(); ++i) {
    if (ends[i].size() != 2) continue;
    // Collected before the deletion, because afterwards the chain's ends may no longer exist to be
    // asked.
    KernelTags neighbours = VertexGetOrientedEdges(ends[i][0]);
    Append(neighbours, VertexGetOrientedEdges(ends[i][1]));
    if (const int error = deleteChain(chains[i], true)) return error;
    // The list also holds the chain's own end edges, whose tags the deletion has made invalid.
    // Only when exactly two edges survive is there a pair to join into one.
    std::erase_if(neighbours, [this](KernelTag edge) { return !EntityIsValid(edge); });
    if (neighbours.size() != 2) continue;
    // They may have another corner in common, which others need.
    const KernelTags common = EdgesGetCommonVertices(neighbours[0], neighbours[1]);
    const auto end = std::ranges::find_first_of(common, ends[i]);
    if (end == common.end()) continue;
    const KernelTag meeting = *end;
    if (const int error = DeleteRedundant(meeting)) return error;
    // If the vertex is still valid, the kernel did not find it redundant and the records stay
    // true. If it is gone, records of the deletion that name it as their only output would point
    // to a dead tag, so they are turned into deletions.
    if (!track || EntityIsValid(meeting)) continue;
    for (TrackRecord& record : *track) {
      if (record.outputs != KernelTags{meeting}) continue;
      record.type = BX::TrackType::Deleted;  // both ends that had become one
      record.outputs.clear();
    }
  }
  for (const KernelTag edge : body.GetOwnEdges()) {
    std::vector<Vec> points;
    double rho = 0;
    const bool isLost = EntityGetGeometryClass(edge) == EntityClass::Conic && !ConicGetData(edge, points, rho);
    if (isLost) EntityClearLabelledData(EdgeGetCurve(edge));  // it has run on straight to close the gap
  }
  return RestoreType(body, type);
}

// Replacing chains by straight edges.

int BXUtils::EdgeChainsReplaceByLines(const KernelTags& edges, std::vector<TrackRecord>* track) {
  if (track) track->clear();
  std::vector<KernelTags> ends;
  const std::vector<KernelTags> chains = EdgesGroupIntoChains(edges, &ends);
  for (size_t i = 0; i < chains.size(); ++i) {
    // Asked anew for each chain, since the chains may lie in different bodies.
    const QORBody body = QORBody::QORBodyOfEntity(chains[i].front());
    int type = 0;
    if (const int error = BX_BODY_ask_type(body.tag(), &type)) return error;
    // A chain without two ends gives no pair of vertices to draw a line between, so it is simply
    // deleted, and that adds nothing to the track.
    int error = ends[i].size() < 2 ? EdgesDeleteWireframe(chains[i])
                                   : ChainReplaceByLine(chains[i], ends[i][0], ends[i][1], track);
    if (error == BX::Error::Ok) error = RestoreType(body, type);
    if (error != BX::Error::Ok) return error;
  }
  return BX::Error::Ok;
}

// Turns the chain into one edge by a split and repeated merges, then lays a line through its two
// vertices. The refusals ahead of the split leave the body untouched, while later failures return
// with the chain partly changed.
int BXUtils::ChainReplaceByLine(const KernelTags& chain, KernelTag start, KernelTag end,
                                std::vector<TrackRecord>* track) {
  const bool hasFreeEnd = VertexGetOrientedEdges(start).size() == 1 || VertexGetOrientedEdges(end).size() == 1;
  if (hasFreeEnd || (chain.size() == 1 && EntityIsLinear(chain.front()))) return kRefused;
  if (IsWayTaken(*this, chain, start, end) || IsWayTaken(*this, chain, end, start)) return kRefused;
  const CurveTies ties(*this, QORBody::QORBodyOfEntity(chain.front()));
  KernelTag line = 0;
  // The split yields a fresh edge that belongs to none of the chain's tags. A chain of three edges
  // becomes four, and three merges leave just the new one.
  if (const int error = BX_EDGE_euler_split(chain.front(), 1, nullptr, &line)) return error;
  // The new edge swallows its neighbours within the chain until it is alone.
  for (bool merged = true; merged;) {
    merged = false;
    // This list is a snapshot, and merging makes tags in it invalid, hence the test below.
    // Neighbours that come up only through a merge are found in the next round of the outer loop.
    for (const KernelTag next : EdgeGetAdjacentEdges(line)) {
      if (!Contains(chain, next) || !EntityIsValid(next)) continue;
      if (const int error = BX_VERTEX_euler_merge_edges(EdgesGetCommonVertex(line, next), line)) return error;
      merged = true;
    }
  }
  // It is none of what it was made from.
  for (const KernelTag group : EntityGetOwningGroups(line)) GroupRemoveEntities(group, {line});
  if (const int error = BX_ENTITY_delete_attribs(line, 0, nullptr)) return error;

  const KernelTags vertices = EdgeGetVertices(line);
  if (vertices.size() == 2) {
    const Vec from = VertexGetPosition(vertices[0]);
    const Vec along = VertexGetPosition(vertices[1]) - from;
    if (along.Length() <= 0) return kRefused;
    // Has to stand before LineCreate, so that the line is made while the edge's partition is the
    // current one.
    const CurrentPartitionSwitch partition(EntityGetPartition(line));
    const KernelTag curve = LineCreate(from, Dir(along));
    // The line was built from the edge's first vertex to its second, so no sense needs to be
    // given.
    if (const int error = AttachCurve(line, curve, nullptr, track)) return error;
    for (const KernelTag vertex : vertices) {
      if (const int error = DeleteRedundant(vertex)) return error;
    }
  }
  return BX::Error::Ok;
}

// New curves for edges.

bool BXUtils::EdgeAttachCurveKeepingLabels(KernelTag edge, KernelTag curve, const bool* sense) {
  if (EdgeGetZeroLengthPoint(edge)) return false;
  AttdefCache& labels = GetAttdefCache();
  LabelledDataRecord label;
  bool hasLabel = false;
  std::vector<OffsetCurveGroupRecord> groups;
  // If the curve already belongs to a body, its label and offset groups are read first, then it is
  // taken out of that body, attached, and given both again. A curve without a holder has nothing
  // to carry over.
  const QORBody holder = QORBody::QORBodyOfEntity(curve);
  if (holder.IsNotNull()) {
    hasLabel = labels.LabelledDataRead(curve, label);
    groups = labels.OffsetCurveGroupsGetRecords(curve);
    GeometryRemoveFromPart(holder, curve);
  }
  if (AttachCurve(edge, curve, sense) != BX::Error::Ok) return false;
  const KernelTag attached = EdgeGetCurve(edge);
  if (hasLabel && !labels.LabelledDataWrite(attached, label)) return false;
  if (attached == curve) return groups.empty() || labels.AddEntityToOffsetCurveGroups(curve, groups);
  // The kernel copies a curve that another edge lies on. The copy is offset from the same base.
  std::erase_if(groups, [&](const OffsetCurveGroupRecord& group) { return group.offsetCurve != curve; });
  // With no groups left this is true, so a copied curve that was not an offset curve also
  // succeeds.
  return std::ranges::all_of(
      groups, [&](const OffsetCurveGroupRecord& group) { return labels.OffsetCurveGroupJoin(group.base, attached); });
}

bool BXUtils::EdgeAttachCurve(KernelTag edge, bool sense) {
  const KernelTag attdef = GetAttdefCache().FindZeroLengthEdgeGroupAttdef();
  if (attdef == 0) return false;
  // Has to be read before the group is deleted: the edge has no curve of its own yet, and
  // EdgeGetCurve finds the substitute through that group.
  const KernelTag curve = EdgeGetCurve(edge);
  if (!EntityDelete(EntityGetGroupWithAttdef(edge, attdef))) return false;
  return AttachCurve(edge, curve, &sense) == BX::Error::Ok;
}

bool BXUtils::EdgeReplaceCurve(KernelTag edge, KernelTag circle, int sense) {
  GeometryDefinition present;
  GeometryDefinition next;
  if (EntityGetGeometryDefinition(edge, present) != EntityClass::Circle || !CircleGetLabelledData(circle, next)) {
    return false;
  }
  const bool axesAgree = AreDirsEqual(present.axis, next.axis);
  // The comparison tells whether the edge would run with the new circle. If it runs with its
  // present curve but the axes are opposed, it runs against the new one, so a wanted sense of 1
  // becomes -1 and the edge is reversed.
  if ((TopolGetGeometrySense(edge) == axesAgree ? sense : -sense) < 0 &&
      BX_EDGE_reverse_2(1, &edge, nullptr) != BX::Error::Ok) {
    return false;
  }
  if (BX_TOPOL_detach_geom(edge) != BX::Error::Ok) return false;
  // Detaching can leave the old curve behind without a user, so it is deleted if its tag is still
  // valid.
  if (EntityIsValid(present.geometry) && !EntityDelete(present.geometry)) return false;
  const bool runsWith = sense > 0;
  return AttachCurve(edge, circle, &runsWith) == BX::Error::Ok;
}

}  // namespace VOVERAD019

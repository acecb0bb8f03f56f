/*
 * Makes wire bodies from pieces of curves, deletes edges, and applies new geometry to the edges
 * and vertices of wires. The making of bodies guards itself with its own partition marks. The
 * other jobs go through ModelChange::Run, to which they name the bodies involved and hand a step
 * that does the kernel work. Deletion also supplies functions that find events and add records,
 * and translates the error into a host result.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Interval.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"
#include "modelling/WireEdgeChangeUtils.h"
#include "modelling/options/CreateWireBodiesOptions.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

constexpr int kRefused = 525;  // by the kernel, which could do it but not soundly

// Answers the kernel's error.
int DeleteEdges(BXUtils& kernel, QOR::Version version, const std::vector<int>& edges,
                QOR::DeleteProfileEdgesOptionsHealAction healAction, std::vector<TrackRecord>& track) {
  // Deletion without healing leaves track empty, as its kernel call takes no list for records.
  switch (healAction) {
    case QOR::DeleteProfileEdgesOptionsHealActionAuto:
      return kernel.EdgesDeleteVersioned(version, edges, &track);
    case QOR::DeleteProfileEdgesOptionsHealActionDoNotHeal:
      return kernel.EdgesDeleteWireframe(edges);
    case QOR::DeleteProfileEdgesOptionsHealActionLinearCapOnly:
      return kernel.EdgeChainsReplaceByLines(edges, &track);
  }
  return kRefused;
}

template <class Change>
void CollectBodies(const std::map<int, Change>& changes, std::set<QORBody>& bodies) {
  for (const auto& [entity, change] : changes) bodies.insert(QORBody::QORBodyOfEntity(entity));
}

// Runs step as one change of the bodies. A step's false becomes error 1, and any error from Run
// comes back as false. With no bodies, step is not called and the answer is true.
bool ChangeWires(Interaction* interaction, const std::set<QORBody>& bodies, const std::function<bool()>& step) {
  constexpr int kFailed = 1;
  const auto change = [&step] { return step() ? 0 : kFailed; };
  return bodies.empty() ||
         ModelChange::Run(*interaction, {.bodies = bodies, .step = change, .tracksVertices = true}) == 0;
}

}  // namespace

bool Model::MakeWireBodies(Interaction* interaction, const std::vector<int>& curves,
                           const std::vector<std::pair<double, double>>& intervals,
                           const std::map<CurveEnd, std::vector<CurveEnd>>& connectedEnds, bool asSingleBody,
                           std::vector<int>& bodies, std::vector<int>& edges) {
  // intervals[i] is the piece of curves[i], so the two lists must be equally long.
  if (curves.empty() || curves.size() != intervals.size()) return false;
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  // The current partition and those of the curves are marked before anything is made. Keep is
  // reached only when the bodies are complete; a failure returns without it.
  PartitionMarks marks(kernel);
  if (!marks.Mark(kernel.SessionGetCurrentPartition())) return false;
  for (const int curve : curves) {
    if (!marks.Mark(kernel.EntityGetPartition(curve))) return false;
  }

  std::vector<Interval> pieces;
  for (const auto& [low, high] : intervals) pieces.push_back({low, high});
  BXUtils::CurveEndConnections connections;
  for (const auto& [end, others] : connectedEnds) {
    for (const CurveEnd& other : others) connections[{end.curve, end.end}].emplace_back(other.curve, other.end);
  }
  const int body = kernel.CurvesMakeKnittedWireBody(BaseOf(interaction)->GetInterfaceVersion(), curves, pieces, true,
                                                    &connections, &edges);
  // Starts as the one body made, which is already the answer for asSingleBody. Otherwise
  // BodyDisjoin gets the list to hold the separate parts.
  std::vector<QORBody> made = {QORBody::FromTag(body)};
  if (!body || (!asSingleBody && !kernel.BodyDisjoin(body, made))) {
    edges.clear();
    return false;
  }
  marks.Keep();
  // Tags are added behind those the caller already has; on failure bodies stays as it was.
  for (const QORBody& piece : made) bodies.push_back(piece.tag());
  return true;
}

QOR::ResultType Model::EdgesDelete(Interaction* interaction, const std::vector<int>& edges,
                                   QOR::DeleteProfileEdgesOptionsHealAction healAction) {
  if (edges.empty()) return QOR::ResultTypeSuccess;
  // The test takes Auto as the lowest action and LinearCapOnly as the highest.
  if (healAction < QOR::DeleteProfileEdgesOptionsHealActionAuto ||
      healAction > QOR::DeleteProfileEdgesOptionsHealActionLinearCapOnly) {
    return QOR::ResultTypeFailed;
  }
  const std::set<int> deleted(edges.begin(), edges.end());  // a reference to one of them ends, also when it merges
  // Filled by the step and read when records are added, so it lives outside both lambdas.
  std::vector<TrackRecord> track;
  const auto deleteEdges = [&] {
    InteractionBase& base = *BaseOf(interaction);
    return DeleteEdges(base.GetBXUtils(), base.GetInterfaceVersion(), edges, healAction, track);
  };
  // Vertex events come second, because they leave out the deletions that the reference events have
  // told.
  const auto findEvents = [&deleted](ModelChange& change) {
    if (!change.GenerateReferenceEvents(&deleted)) return false;
    change.GenerateVertexEvents();
    return true;
  };
  const int error =
      ModelChange::Run(*interaction, {.bodies = ModelChange::GetBodiesOf(edges),
                                      .step = deleteEdges,
                                      .findEvents = findEvents,
                                      .addRecords = [&](ModelChange& change) { change.GenerateBXTrackingData(track); },
                                      .tracksVertices = true});
  if (!error) return QOR::ResultTypeSuccess;
  // Failed tracking is a plain failure. A refusal, 525, is told as a gap that was not closed, and
  // any other error as edges not deleted.
  if (error == kTrackingFailed) return QOR::ResultTypeFailed;
  return error == kRefused ? QOR::ResultTypeGapNotClosed : QOR::ResultTypeEdgesNotDeleted;
}

bool Model::EdgeChange(Interaction* interaction, const std::map<int, int>& edges, const std::map<int, Vec>& vertices) {
  std::set<QORBody> bodies;
  CollectBodies(edges, bodies);
  // The bodies come from the edges, so an empty edges map changes nothing and gives true.
  return ChangeWires(interaction, bodies,
                     [&] { return WireEdgeChangeUtils(*interaction).ApplyEdgeChanges(edges, vertices); });
}

bool Model::ApplyProfileEdgeChanges(Interaction* interaction, std::map<int, GeometryChangeForUpdate>& edges,
                                    const std::map<int, GeometryChangeForUpdate>& vertices,
                                    const std::map<int, bool>& senses) {
  std::set<QORBody> bodies;
  CollectBodies(edges, bodies);
  // The bodies of vertices count here too, so a change of vertices alone still runs.
  CollectBodies(vertices, bodies);
  return ChangeWires(interaction, bodies, [&] {
    return WireEdgeChangeUtils(*interaction).ApplyProfileEdgeChanges(edges, vertices, senses);
  });
}

}  // namespace VOVERAD019

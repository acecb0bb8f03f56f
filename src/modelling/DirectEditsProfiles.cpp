/*
 * Deletes edges from a profile, if wanted with the blends that depend on them, and splits a vertex
 * of a wire body into several. Deletion gathers the dependent blends first, refuses to empty the
 * body, and leaves the rest to Model. Splitting takes groups of edges off the vertex one after
 * another within a single run of ModelChange and hands out the new vertices only when all of it
 * has worked.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"
#include "modelling/options/PlainOptions.h"

namespace VOVERAD019 {
namespace {

// An arc that bends the same way as the larger one which it runs into was made after it, and goes with it.
bool IsSmallerWithin(BXUtils& kernel, int blend, int edge) {
  GeometryDefinition arc, blendArc;
  kernel.EntityGetGeometryDefinition(edge, arc);
  kernel.EntityGetGeometryDefinition(blend, blendArc);
  const int vertex = kernel.EdgesGetCommonVertex(edge, blend);
  // Arcs that do not touch, and blends as large as the edge or larger, are ruled out. Radii equal
  // within tolerance count as the same size, so neither of two such arcs takes the other along.
  if (!vertex || blendArc.radius >= arc.radius || IsEqualLinear(blendArc.radius, arc.radius)) return false;
  const Vec meeting = kernel.VertexGetPosition(vertex);
  // Compares the directions from both centres to the shared point. Meeting at (0, 0) with centres
  // (0, 1) and (0, 5) gives 5, so both bend the same way; with the second centre at (0, -5) it
  // gives -5.
  return DotProduct(meeting - blendArc.position, meeting - arc.position) > 0;
}

std::vector<int> CollectDependentBlendEdges(Interaction* interaction, const std::vector<int>& edges) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  // Holds the given edges from the start, so none of them is collected again, and a blend that
  // depends on two edges is collected once.
  std::set<int> handled(edges.begin(), edges.end());
  std::vector<int> collected;
  for (const int edge : edges) {
    std::vector<int> dependents, mutuals;
    if (!BaseOf(interaction)->Model()->EntityGetDependentBlendsWithMutuallyDependent(edge, dependents)) continue;
    // When this query fails, whatever it may have left in the list is dropped and every dependent
    // counts as one-sided.
    if (!BaseOf(interaction)->Model()->EntityGetMutuallyDependentBlends(edge, mutuals)) mutuals.clear();
    for (const int blend : dependents) {
      const bool isMutual = std::ranges::find(mutuals, blend) != mutuals.end();
      // Where blend and edge depend on each other, only the smaller arc follows the larger. A
      // blend passed over here is not marked as handled, so another edge can still bring it in.
      if (handled.contains(blend) || (isMutual && !IsSmallerWithin(kernel, blend, edge))) continue;
      handled.insert(blend);
      collected.push_back(blend);
    }
  }
  return collected;
}

}  // namespace

QOR::ResultType DoDeleteProfileEdges(Interaction* interaction, const std::vector<int>& edges,
                                     DeleteProfileEdgesOptions* options) {
  // Options are read without a test and must not be null.
  const DeleteProfileEdgesSettings& settings = options->GetSettings();
  std::vector<int> all = edges;
  if (settings.includeDependentBlends) {
    const std::vector<int> blends = CollectDependentBlendEdges(interaction, edges);
    all.insert(all.end(), blends.begin(), blends.end());
  }
  if (!edges.empty()) {  // or the profile would be left with a body without edges
    const QORBody body = BaseOf(interaction)->EntityGetParentBody(edges.front());
    const std::size_t count = body.GetEdges(BaseOf(interaction)->GetInterfaceVersion()).size();
    // Counts distinct edges, since the caller may name one twice. In a body with three edges, {1,
    // 2, 2} is two edges and may go on, though the list is as long as the body's count.
    if (std::set<int>(all.begin(), all.end()).size() == count) return QOR::ResultTypeEveryEdgeDeleted;
  }
  return Model::EdgesDelete(interaction, all, settings.healAction);
}

QOR::ResultType DoSplitVertex(Interaction* interaction, int vertex, const std::vector<std::vector<int>>& edgeGroups,
                              std::vector<int>& newVertices) {
  newVertices.clear();
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const QORBody body = BaseOf(interaction)->EntityGetParentBody(vertex);
  if (!kernel.EntityIsVertex(vertex) || !body.IsWireBody()) return QOR::ResultTypeFailed;
  // One group or none leaves nothing to separate, which is success with no new vertices.
  if (edgeGroups.size() < 2) return QOR::ResultTypeSuccess;

  std::vector<int> split;
  const auto splitOff = [&](const std::vector<int>& edges) {
    std::vector<int> made;
    // Each call must yield exactly one new vertex and leave the old one alive, because the next
    // group is split off from the same vertex.
    const bool isSplit = kernel.WireBodyRemoveEdges(
        BaseOf(interaction)->GetInterfaceVersion(), vertex, edges, BaseOf(interaction)->GetReferenceAttDefTag(),
        BaseOf(interaction)->GetNonMergeableVertexAttDefTag(), &body, true, &made);
    // The last edge takes the vertex itself along.
    if (!isSplit || made.size() != 1 || made.front() == vertex || !kernel.EntityIsVertex(vertex)) return false;
    split.push_back(made.front());
    return true;
  };
  // The first group keeps the original vertex, so three groups give two new vertices, in the order
  // of the second and third group. The first failure stops the rest.
  const auto splitAll = [&] { return std::all_of(edgeGroups.begin() + 1, edgeGroups.end(), splitOff) ? 0 : 1; };
  if (ModelChange::RunByMarks(interaction, {body}, splitAll, {})) return QOR::ResultTypeFailed;
  // Passed on only after the run has succeeded, so a failure leaves the caller's list empty.
  newVertices = std::move(split);
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019

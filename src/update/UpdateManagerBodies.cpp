// Bodies as a whole.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/Model.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Construction bodies go with their body.
bool UpdateManager::ApplyBodyTransforms(SolvedChanges& changes) {
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  std::vector<QORBody> bodies;
  std::vector<int> transforms;
  for (const auto& [body, move] : changes.wholeBodies) {
    const int transform = GetOrCreateBXTransform(move.ToKernelTransform());
    // Construction bodies and their body share one transform, so they keep their places relative
    // to each other.
    std::vector<QORBody> moving = body.GetConstructionBodies(version);
    moving.push_back(body);
    for (const QORBody& each : moving) {
      // Both lists grow together: the transform at an index belongs to the body at that index.
      bodies.push_back(each);
      transforms.push_back(transform);
    }
    // Face transforms are recorded only for a preview or when solution data is on; otherwise
    // moving the bodies is enough.
    if (BaseOf(interaction_)->GetPreviewMode() == QOR::PreviewModeOff &&
        BaseOf(interaction_)->GetSolutionDataMode() != QOR::SolutionDataModeOn) {
      continue;
    }
    for (const QORBody& each : moving) {
      for (const int face : each.GetOwnFaces()) changes.solution.AddEntityTransform(face, move.ToKernelTransform());
    }
  }
  // With PreviewModeAlways the model stays untouched and the recorded transforms are the whole
  // result.
  return BaseOf(interaction_)->GetPreviewMode() == QOR::PreviewModeAlways ||
         Model::BodyTransform(interaction_, bodies, transforms, BaseOf(interaction_)->GetModellingTolerance());
}

// Where changed vertices of a profile have met, they become one.
bool UpdateManager::MergeCoincidentProfileVertices(SolvedChanges& changes) {
  if (BaseOf(interaction_)->GetProfileSolverType() == QOR::ProfileSolverType3D) return true;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto hasLength = [&kernel](int edge) { return !kernel.EdgeGetZeroLengthPoint(edge); };
  const auto merge = [&](const QORBody& body) {
    // A body without recorded changes has nothing to merge and counts as success.
    const EntityChangesForUpdate::Changes* const changed = changes.profileEntities.GetBodyChanges(body);
    if (!changed) return true;
    std::set<int> vertices;
    for (const auto& [entity, change] : *changed) {
      if (kernel.EntityIsVertex(entity)) vertices.insert(entity);
      if (!kernel.EntityIsEdge(entity)) continue;
      // A changed edge brings in its end vertices, even if these have no change of their own.
      const std::vector<int> ends = kernel.EdgeGetVertices(entity);
      vertices.insert(ends.begin(), ends.end());
    }
    // Zero names no vertex, so ends of 7 and 0 leave only 7 for the kernel queries below.
    vertices.erase(0);
    // A vertex stays a candidate only if each of its edges has length; one zero-length edge rules
    // it out, while a vertex without edges passes.
    std::erase_if(vertices,
                  [&](int vertex) { return !std::ranges::all_of(kernel.VertexGetOrientedEdges(vertex), hasLength); });
    return BaseOf(interaction_)
        ->GetProfileModelUtils()
        .ProfileBodyMergeCoiVertices(BaseOf(interaction_)->GetInterfaceVersion(), body, &vertices);
  };
  // The first failed merge ends the search, so later bodies and profiles are left unmerged, while
  // earlier merges remain for the caller to deal with.
  return std::ranges::all_of(BaseOf(interaction_)->GetProfiles(), [&merge](const Profile* profile) {
    return std::ranges::all_of(profile->GetWireBodies(), merge);
  });
}

}  // namespace VOVERAD019

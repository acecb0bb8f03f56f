// Bodies as a whole.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/Model.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "update/SolvedChanges.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Construction bodies go with their body.
bool UpdateManager::ApplyBodyTransforms(SolvedChanges& changes) {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  std::vector<QORBody> bodies;
  std::vector<int> transforms;
  for (const auto& [body, move] : changes.wholeBodies) {
    const int transform = GetOrCreateBXTransform(move.ToKernelTransform());
    std::vector<QORBody> moving = body.GetConstructionBodies(version);
    moving.push_back(body);
    for (const QORBody& each : moving) {
      bodies.push_back(each);
      transforms.push_back(transform);
    }
    if (interaction_->GetPreviewMode() == QOR::PreviewModeOff &&
        interaction_->GetSolutionDataMode() != QOR::SolutionDataModeOn) {
      continue;
    }
    for (const QORBody& each : moving) {
      for (const int face : each.GetOwnFaces()) changes.solution.AddEntityTransform(face, move.ToKernelTransform());
    }
  }
  return interaction_->GetPreviewMode() == QOR::PreviewModeAlways ||
         Model::BodyTransform(interaction_, bodies, transforms, interaction_->GetModellingTolerance());
}

// Where changed vertices of a profile have met, they become one.
bool UpdateManager::MergeCoincidentProfileVertices(SolvedChanges& changes) {
  if (interaction_->GetProfileSolverType() == QOR::ProfileSolverType3D) return true;
  BXUtils& kernel = interaction_->GetBXUtils();
  const auto hasLength = [&kernel](int edge) { return !kernel.EdgeGetZeroLengthPoint(edge); };
  const auto merge = [&](const QORBody& body) {
    const EntityChangesForUpdate::Changes* const changed = changes.profileEntities.GetBodyChanges(body);
    if (!changed) return true;
    std::set<int> vertices;
    for (const auto& [entity, change] : *changed) {
      if (kernel.EntityIsVertex(entity)) vertices.insert(entity);
      if (!kernel.EntityIsEdge(entity)) continue;
      const std::vector<int> ends = kernel.EdgeGetVertices(entity);
      vertices.insert(ends.begin(), ends.end());
    }
    vertices.erase(0);
    std::erase_if(vertices,
                  [&](int vertex) { return !std::ranges::all_of(kernel.VertexGetOrientedEdges(vertex), hasLength); });
    return interaction_->GetProfileModelUtils().ProfileBodyMergeCoiVertices(interaction_->GetInterfaceVersion(), body,
                                                                            &vertices);
  };
  return std::ranges::all_of(interaction_->GetProfiles(), [&merge](const Profile* profile) {
    return std::ranges::all_of(profile->GetWireBodies(), merge);
  });
}

}  // namespace VOVERAD019

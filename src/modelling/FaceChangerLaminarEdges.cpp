// Laminar edges that follow the changed faces.

#include <algorithm>

#include "modelling/FaceChanger.h"

namespace VOVERAD019 {

// Finds the laminar edge controls that concern the changed faces and turns them into edge data for
// the options. The controls are kept as indices in the set working_.laminarEdgeControls, so one
// that is reached from several faces is applied once. Collecting has to come before
// ApplyLaminarEdgeControls, which reads that set.
void FaceChanger::CollectLaminarEdgeControls() {
  if (laminarEdgeControls_.GetUnits().empty()) return;
  for (const FaceOperation& operation : working_.operations) CollectLaminarEdgeControlsOfFace(operation.face);
}

void FaceChanger::CollectLaminarEdgeControlsOfFace(int face) {
  std::set<int>& controls = working_.laminarEdgeControls;
  const std::vector<int> following = laminarEdgeControls_.GetLaminarEdgeControlDataUnitIndexByFace(face);
  controls.insert(following.begin(), following.end());
  // Adjacency is only the second choice. A face for which the lookup has found controls does not
  // also bring in those it merely borders.
  if (!following.empty()) return;
  const std::vector<LaminarEdgeControlDataUnit>& units = laminarEdgeControls_.GetUnits();
  for (std::size_t i = 0; i < units.size(); ++i) {
    if (units[i].IsAdjacentFace(face)) controls.insert(static_cast<int>(i));
  }
}

// The edge takes its distance from a face that changes, if any. Its own faces must take part.
void FaceChanger::ApplyLaminarEdgeControls(FaceChangeOptions& options) {
  for (const int place : working_.laminarEdgeControls) {
    const LaminarEdgeControlDataUnit& control = laminarEdgeControls_.GetUnits()[place];
    const auto changed =
        std::ranges::find_if(control.entities, [this](int face) { return working_.processed.IsFaceInProcessed(face); });
    // Without a changed entity the first one serves, and 0 stands for a control that has none.
    int entity = control.entities.empty() ? 0 : control.entities.front();
    if (changed != control.entities.end()) entity = *changed;
    options.AddEdgeData(control.edge, entity, control.sense == QOR::EdgeSenseTypeWithoutSense, control.offset, 0, 0);
    for (const int face : control.adjacentFaces) AddNullOperation(face);
  }
}

}  // namespace VOVERAD019

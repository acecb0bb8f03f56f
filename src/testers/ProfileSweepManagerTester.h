#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "update/drawings/EdgesToSweep.h"
#include "update/drawings/ProfileSweepManager.h"

namespace VOVERAD019 {

class ProfileSweepManagerTester {
 public:
  using Manager = ProfileSweepManager;

  // The last sweep.
  static bool TestCheckPMarks(const Manager& manager);
  static std::vector<int> TestGetSweptPMarks(const Manager& manager) {
    return manager.sweep_ ? manager.sweep_->marks : std::vector<int>();
  }
  static ProfileMappingData TestGetBackupProfileMappingData(const Manager& manager) {
    return manager.sweep_ ? manager.sweep_->mapping : ProfileMappingData();
  }
  static const auto& TestGetSplittingVertexToAssociatedEdgesMap(const Manager& manager) {
    return manager.splittingVertices_;
  }
  static std::multimap<int, int> TestGetSplitVertexToNewVertexMap(const Manager& manager);
  static int TestGetCircularEdgeOrientationDataArraySize(const Manager& manager) {
    return manager.sweep_ ? static_cast<int>(manager.sweep_->roundEdges.size()) : 0;
  }

  // Its steps.
  static std::set<int> TestCollectEdgesToSweep(const Manager& manager, Solver& solver,
                                               const std::set<int>& changedEdges) {
    return CollectEdgesToSweep(manager.interaction_, solver, changedEdges);
  }
  static bool TestSweepWirebodyEdges(Manager& manager, const QORBody& body, const std::vector<int>& edges);
  static bool TestSplitWireBodyAtNonManifoldVertices(Manager& manager, const QORBody& body,
                                                     std::vector<std::pair<int, int>>& separated) {
    return manager.SplitWireBodyAtNonManifoldVertices(body, separated);
  }
};

}  // namespace VOVERAD019

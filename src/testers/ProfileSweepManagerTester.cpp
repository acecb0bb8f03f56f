#include "testers/ProfileSweepManagerTester.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

bool ProfileSweepManagerTester::TestCheckPMarks(const Manager& manager) {
  return std::ranges::all_of(TestGetSweptPMarks(manager),
                             [&manager](int mark) { return manager.kernel_.PmarkIs(mark); });
}

std::multimap<int, int> ProfileSweepManagerTester::TestGetSplitVertexToNewVertexMap(const Manager& manager) {
  std::multimap<int, int> vertices;
  for (const auto& body : TestGetBackupProfileMappingData(manager).sweptBodies) {
    vertices.insert(body.separated.begin(), body.separated.end());
    vertices.insert(body.detached.begin(), body.detached.end());
  }
  return vertices;
}

bool ProfileSweepManagerTester::TestSweepWirebodyEdges(Manager& manager, const QORBody& body,
                                                       const std::vector<int>& edges) {
  if (!manager.sweep_) {
    manager.sweep_ = std::make_unique<Manager::Sweep>(manager.interaction_, std::set<int>(edges.begin(), edges.end()));
  }
  manager.areSwept_ = true;
  return manager.SweepWirebodyEdges(body, edges);
}

}  // namespace VOVERAD019

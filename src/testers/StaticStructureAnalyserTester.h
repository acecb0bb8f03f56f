/*
 * Lets tests run the steps of grouping a structure's members one by one: matching, merging,
 * shrinking and completing. Calls go straight to the analyser and nothing is kept here.
 */
#pragma once

#include <vector>

#include "features/patterns/StaticStructureAnalyser.h"

namespace VOVERAD019 {

class StaticStructureAnalyserTester {
 public:
  using Analyser = StructureAnalyser;
  using RigidGroup = Analyser::RigidGroup;

  static std::vector<RigidGroup> TestFindMatchingRigidGroups(const Analyser& analyser, const RigidGroup& group) {
    return analyser.FindMatchingRigidGroups(group);
  }
  static void TestMergeRigidGroups(std::vector<RigidGroup>& groups) { Analyser::MergeRigidGroups(groups); }
  static void TestShrinkRigidGroupMembersToContainingStructureObjects(const Analyser& analyser,
                                                                      std::vector<RigidGroup>& groups) {
    // The analyser shrinks one group per call, so the loop hands over each by reference and
    // changes it in place.
    for (RigidGroup& group : groups) analyser.ShrinkRigidGroupMembersToContainingStructureObjects(group);
  }
  static void TestCompleteRigidGroup(const Analyser& analyser, RigidGroup& group) {
    analyser.CompleteRigidGroup(group);
  }
};

}  // namespace VOVERAD019

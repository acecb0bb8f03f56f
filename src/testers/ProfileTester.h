#pragma once

#include <utility>
#include <vector>

#include "sheetmetal/Profile.h"

namespace VOVERAD019 {

struct Xform;

class ProfileTester {
 public:
  using Bodies = std::vector<QORBody>;

  // They become part of the only wire body, when there is just one, or stand beside the others.
  static bool TestAddWireBodiesToExistingProfile(Profile& profile, const Bodies& bodies, bool& areCombined);
  // Of a body that has been swept, those from which its faces grew.
  static std::vector<int> TestGetWireBodyEdges(const Profile& profile, const QORBody& body);
  static std::vector<int> TestGetWireBodyVertices(const Profile& profile, const QORBody& body);
  // Each stops at the first body that fails.
  static bool TestSweepToSheetBodies(Profile& profile, double height, std::vector<std::pair<int, int>>& facesOfEdges);
  static bool TestRevertToWireBodies(Profile& profile);
  static bool TestTransformProfile(Profile& profile, const Xform& transform);
};

}  // namespace VOVERAD019

/*
 * Lets tests ask a wrap cut for its base plate and reach the static geometry questions of WrapCut,
 * which need an interaction and tags but no cut.
 */
#pragma once

#include <vector>

#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {

class WrapCutTester {
 public:
  // On which the others hang; 0 without plates.
  static int TestGetBasePlateTag(const WrapCut& cut) {
    const auto tree = cut.GetPlatePlateConnectorTree();
    std::vector<int> plates;
    // Relies on the tree listing a connector of the base plate first, with the base as its parent.
    if (!tree.empty()) return tree.front().parent;
    // A cut without connectors, such as one with a single plate, has an empty tree, so its first
    // plate is the base. The list is read only when GetPlates says yes.
    return cut.GetPlates(plates) ? plates.front() : 0;
  }
  static bool TestGetConnectorPositionAndDirection(Interaction& interaction, int connector, Vec& position,
                                                   Dir& direction) {
    return WrapCut::GetConnectorPositionAndDirection(interaction, connector, position, direction);
  }
  static bool TestFindBendAngle(Interaction& interaction, int face, int other, double& angle, Dir* along,
                                Vec* position) {
    return WrapCut::FindBendAngle(interaction, face, other, angle, along, position);
  }
  static bool TestFacesGetAxisOffsetAndNeutralOffset(Interaction& interaction, int face, int other, double& axisOffset,
                                                     double& neutralOffset, QOR::ResultType& result) {
    return WrapCut::FacesGetAxisOffsetAndNeutralOffset(interaction, face, other, axisOffset, neutralOffset, result);
  }
};

}  // namespace VOVERAD019

#pragma once

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "configure/ConfigureConnectionArray.h"
#include "modelling/FaceChanger.h"
#include "modelling/WireframeEdgeChanger.h"

namespace VOVERAD019 {

class FaceChangerTester {
 public:
  static const ConfigureConnectionArray& TestGetConfigureConnections(const FaceChanger& changer) {
    return *changer.connections_;
  }
  // Whether each changed face is followed by laminar edges, and the change has all of these.
  static bool TestFaceToChangeWithLaminarEdgeControls(const FaceChanger& changer);
  // The new curve, 0 when none can be made.
  static int TestGenerateBcurveForChangedControlPoint(Interaction& interaction, int edge, const Dir& planeNormal,
                                                      const std::map<int, Vec>& positions,
                                                      const std::map<int, Dir>& directions);

  // Which faces have an operation.
  static void TestAddFaceOperation(ProcessedFacesContainer& processed, int face, int token, int alignment) {
    processed.AddFaceOperation(face, token, alignment);
  }
  // Whether these are all: face, token and alignment of each.
  static bool TestCheckAreConsistent(const ProcessedFacesContainer& processed,
                                     const std::vector<std::array<int, 3>>& operations);

  // Of wires, whose edges stand in the place of faces.
  static std::vector<int> TestGetEdgesToChange(const WireframeEdgeChanger& changer) {
    return changer.changer_->GetFacesToChange();
  }
  static std::vector<KYMFaceChangeOperationData*> TestGetEdgeOperations(const WireframeEdgeChanger& changer, int edge);
  static std::optional<Xform> TestGetVertexTransform(const WireframeEdgeChanger& changer, int vertex);
};

}  // namespace VOVERAD019

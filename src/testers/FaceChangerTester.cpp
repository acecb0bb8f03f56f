/*
 * Looks into face and wire changers to check what they have gathered for a change: operations,
 * laminar edge controls and new vertex positions. Wire edges are held in the face slot of an
 * operation, so the same packet serves both kinds of changer. One function stands apart and builds
 * a new profile curve in the kernel from changed points and directions.
 */
#include "testers/FaceChangerTester.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/Xform.h"
#include "interaction/InteractionBase.h"
#include "update/drawings/ProfileCurves.h"
#include "update/solved/CurveChangeData.h"

namespace VOVERAD019 {

bool FaceChangerTester::TestFaceToChangeWithLaminarEdgeControls(const FaceChanger& changer) {
  InteractionBase& interaction = BaseOf(*changer.interaction_);
  std::set<int> met;
  return std::ranges::all_of(changer.working_.operations, [&](const FaceOperation& operation) {
    // A face with several operations is checked at its first one; later ones pass at once. No
    // operations at all also gives true.
    if (!met.insert(interaction.GetBXUtils().EntityGetIdentifier(operation.face)).second) return true;
    std::vector<LaminarEdgeControlDataUnit> controls;
    interaction.Model()->EntityGetLaminarEdgeControls(operation.face, controls);
    return !controls.empty() && std::ranges::all_of(controls, [&changer](const LaminarEdgeControlDataUnit& control) {
      // The working list holds indices into the changer's units, not controls, so each index is
      // looked up before comparing.
      return std::ranges::any_of(changer.working_.laminarEdgeControls,
                                 [&](int place) { return changer.laminarEdgeControls_.GetUnits()[place] == control; });
    });
  });
}

int FaceChangerTester::TestGenerateBcurveForChangedControlPoint(Interaction& interaction, int edge,
                                                                const Dir& planeNormal,
                                                                const std::map<int, Vec>& positions,
                                                                const std::map<int, Dir>& directions) {
  BXUtils& kernel = BaseOf(interaction).GetBXUtils();
  const std::optional<BcurveDef> curve =
      GenerateProfileBcurveDef(kernel, edge, planeNormal, {positions, directions, BcurveDef()});
  // The new curve is made in the body that owns the edge.
  const QORBody body = QORBody::QORBodyOfEntity(edge);
  return curve ? kernel.BcurveCreate(*curve, &body) : 0;
}

bool FaceChangerTester::TestCheckAreConsistent(const ProcessedFacesContainer& processed,
                                               const std::vector<std::array<int, 3>>& operations) {
  ProcessedFacesContainer expected;
  // The expected container is filled through the same AddFaceOperation, so whatever that does with
  // repeated faces applies to both sides of the comparison.
  for (const auto& [face, token, alignment] : operations) expected.AddFaceOperation(face, token, alignment);
  return processed == expected;
}

std::vector<KYMFaceChangeOperationData*> FaceChangerTester::TestGetEdgeOperations(const WireframeEdgeChanger& changer,
                                                                                  int edge) {
  std::vector<KYMFaceChangeOperationData*> operations;
  for (const FaceOperation& operation : changer.changer_->TestGetOperationPacket().operations) {
    // An edge may have several operations; they are returned in packet order, and the list is
    // empty when there are none.
    if (operation.face == edge) operations.push_back(operation.operation);
  }
  return operations;
}

std::optional<Xform> FaceChangerTester::TestGetVertexTransform(const WireframeEdgeChanger& changer, int vertex) {
  const auto position = changer.positions_.find(vertex);
  if (position == changer.positions_.end()) return std::nullopt;
  // A pure translation from where the vertex is now to its new position: from (1, 0, 0) to (1, 2,
  // 0) it is (0, 2, 0). Ask before the model itself is moved, or the offset is no longer the
  // intended one.
  return Xform(Rot(), position->second - BaseOf(changer.interaction_).GetBXUtils().VertexGetPosition(vertex));
}

}  // namespace VOVERAD019

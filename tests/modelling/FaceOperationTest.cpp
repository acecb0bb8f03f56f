/*
 * Checks how a face change operation is filled, copied and mirrored, and how the angle of a blend
 * follows from its two supports. The tests fill an operation through its methods or its change
 * member, then read it back through Get, entityChange or the kernel record. Transforms and planes
 * are real kernel entities, so the fixture holds a session for them.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/KYMOperationDataManager.h"
#include "solver/geometry/GeometryData.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

using Operation = KYMFaceChangeOperationData;

class FaceOperations : public testing::Test {
 protected:
  // Declared first, so that the session is constructed before the members below and destroyed
  // after them.
  KernelSession session_;
  BXUtils kernel_;
  KYMOperationDataManager manager_;
};

TEST_F(FaceOperations, SayHowSizesChange) {
  // Going from 2 to 5e-9 counts as a change of 0, not of about -2: a new radius that is as good as
  // zero yields no difference.
  const struct { double oldRadius, newRadius, change; } cases[] = {{1.5, 2, 0.5}, {2, 5e-9, 0}, {0, 0, 0}};
  for (const auto& c : cases) {
    Operation operation;
    operation.GenerateBlendDataOperation(nullptr, c.oldRadius, c.newRadius, false, false);
    EXPECT_EQ(c.change, operation.entityChange.reblendRadiusChange);
    EXPECT_EQ(KYM::Change::Blend, operation.GetKYMRecord().token);
  }
  for (const int alignment : {KYM::Alignment::Opposed, KYM::Alignment::Aligned}) {
    Operation operation;
    operation.GenerateDependentOffsetDataOperation(3, alignment, 17, KYMFaceChangeType::Offset);
    EXPECT_EQ(alignment == KYM::Alignment::Opposed ? -3 : 3, operation.GetKYMRecord().distance);
    EXPECT_EQ(17, operation.GetOffsetReference());
    EXPECT_EQ(alignment, operation.GetOffsetAlignment());
  }
}

TEST_F(FaceOperations, AreCopiedWithTheirLists) {
  Operation* const taper = Operation::Create(manager_);
  taper->change = FaceTaper{{0, 0, 1}, 0.1, {4, 5}, {}, {}, {}, {6}};
  taper->SetIsFromQOROperation(true);
  Operation* const copy = Operation::DuplicateOperation(manager_, taper);
  EXPECT_FALSE(copy->GetIsFromQOROperation());
  EXPECT_EQ(nullptr, Operation::DuplicateOperation(manager_, nullptr));
  // Emptying the source after the copy was made shows that the copy has lists of its own: it must
  // still hold 4 and 5.
  taper->Get<FaceTaper>()->references.clear();

  const KYM_FACE_change_s record = copy->GetKYMRecord(), emptied = taper->GetKYMRecord();
  ASSERT_EQ(2, record.taper.referenceCount);
  EXPECT_EQ(5, record.taper.references[1]);
  const auto& options = *static_cast<const KYM_FACE_change_taper_o_s*>(record.options);
  ASSERT_EQ(1, options.partingEdgeCount);
  EXPECT_EQ(6, options.partingEdges[0]);
  // An empty list comes out as a null pointer.
  EXPECT_EQ(nullptr, emptied.taper.references);

  // An operation of the edit itself stays one, and a transform is copied with it.
  Operation move;
  move.change = FaceTransform{kernel_.TransfCreateTranslation({1, 2, 3}), {}, {}};
  taper->CopyOperationData(move);
  EXPECT_TRUE(taper->GetIsFromQOROperation());
  ASSERT_TRUE(taper->Get<FaceTransform>());
  // Different tags but equal matrices: the transform itself was copied, not just its tag.
  EXPECT_NE(move.Get<FaceTransform>()->transform, taper->Get<FaceTransform>()->transform);
  EXPECT_TRUE(Xform(taper->Get<FaceTransform>()->transform).IsEqualTo(Xform(Rot(), {1, 2, 3})));
}

TEST_F(FaceOperations, AreSeenInMirrors) {
  Operation operation;
  const int move = kernel_.TransfCreateTranslation({1, 2, 3});
  ASSERT_TRUE(operation.GenerateMirrorSymmetryTransformOperation(move, {50, 0, 0}, GetXAxisDir()));
  // The mirror takes x to 100 - x, the move makes that 101 - x, and mirroring back gives x - 1.
  // Only the x part changes sign, and the place of the mirror cancels out.
  EXPECT_TRUE(Xform(operation.Get<FaceTransform>()->transform).IsEqualTo(Xform(Rot(), {-1, 2, 3})));
  EXPECT_EQ(-1, operation.entityChange.transform[3]);
  EXPECT_FALSE(operation.GenerateMirrorSymmetryTransformOperation(0, {50, 0, 0}, GetXAxisDir()));
  EXPECT_EQ(KYMFaceChangeType::Transform, operation.type) << "as it was";

  ASSERT_TRUE(operation.GenerateMirrorSymmetryReplaceOperation(kernel_.PlaneCreate({10, 0, 0}, GetXAxisDir()), true,
                                                               {50, 0, 0}, GetXAxisDir()));
  GeometryData mirrored(RefDefPair{operation.GetReplacementSurface(), nullptr});
  // 2 * 50 - 10 = 90.
  EXPECT_NEAR(90, mirrored.GetPosition().x, 1e-9);
}

TEST_F(FaceOperations, KnowTheAngleOfABlend) {
  // The plane touches the blend at (2, 0). Counterclockwise about Z from there, a contact at (0,
  // 2) gives 90 degrees and one at (0, -2) gives 270.
  const GeometryData blend = GeometryData::CreateCylinder({0, 0, 0}, GetZAxisDir(), 2);
  const GeometryData right = GeometryData::CreatePlane({2, 7, 0}, GetXAxisDir());
  // The parallel cylinders touch because their axes are 5 = 2 + 3, 5 = 7 - 2 and 1 = 2 - 1 away
  // from that of the blend. The one across and the sphere meet it in a single point, which gives
  // no angle.
  const struct {
    const char* what;
    GeometryData support;
    std::optional<double> degrees;
  } cases[] = {
      {"plane", GeometryData::CreatePlane({5, 2, 0}, GetYAxisDir()), 90},
      {"plane on the other side", GeometryData::CreatePlane({5, -2, 0}, GetYAxisDir()), 270},
      {"plane that is not touched", GeometryData::CreatePlane({5, 2.1, 0}, GetYAxisDir()), {}},
      {"cylinder beside it", GeometryData::CreateCylinder({0, 5, 9}, GetZAxisDir(), 3), 90},
      {"cylinder around it", GeometryData::CreateCylinder({0, 5, 9}, GetZAxisDir(), 7), 270},
      {"cylinder within it", GeometryData::CreateCylinder({0, 1, 9}, GetZAxisDir(), 1), 90},
      {"cylinder across", GeometryData::CreateCylinder({0, 5, 9}, GetXAxisDir(), 3), {}},
      {"sphere", GeometryData::CreateSphere({0, 5, 0}, GetZAxisDir(), 3), {}},
  };
  for (const auto& c : cases) {
    const std::optional<double> angle = ComputeBlendAngle(blend, right, c.support);
    // Ends the test on a mismatch, so that c.degrees is only read below when it has a value.
    ASSERT_EQ(c.degrees.has_value(), angle.has_value()) << c.what;
    if (angle) {
      EXPECT_NEAR(*c.degrees, *angle * 180 / std::numbers::pi, 1e-9) << c.what;
    }
  }
}

}  // namespace

/*
 * Tests the description of analytic geometry that the solver works with: its subtypes, comparison,
 * movement, mirroring and reading from the faces of a body. Most of it uses geometry made directly
 * from positions, directions and sizes; the last test needs a kernel session and a block.
 * Comparisons are about the shape in space, so different data can describe the same thing.
 */
#include "solver/geometry/GeometryData.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Axes.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "support/Kernel.h"

namespace VOVERAD019 {
namespace {

TEST(GeometryData, SubtypesThatAKindHas) {
  const struct {
    const char* what;
    GeometryData data;
    bool hasCentre, hasAxis, hasPlane;
  } cases[] = {
      {"point", GeometryData::CreatePoint({}), true, false, false},
      {"line", GeometryData::CreateLine({}, z), false, true, false},
      {"plane", GeometryData::CreatePlane({}, z), false, false, true},
      {"circle", GeometryData::CreateCircle({}, z, 1), true, true, true},
      {"cylinder", GeometryData::CreateCylinder({}, z, 1), false, true, false},
      {"cone", GeometryData::CreateCone({}, z, 1, 0.5), false, true, false},
      {"sphere", GeometryData::CreateSphere({}, z, 1), true, false, false},
      {"torus", GeometryData::CreateTorus({}, z, 5, 1), true, true, true},
      {"none", GeometryData(), false, false, false},
  };
  for (const auto& c : cases) {
    // Each question is put to a fresh copy, since a subtype that is accepted changes the object
    // and could affect the next answer.
    EXPECT_EQ(c.hasCentre, GeometryData(c.data).SetSubType(GeometrySubtype::Centre)) << c.what;
    EXPECT_EQ(c.hasAxis, GeometryData(c.data).SetSubType(GeometrySubtype::Axis)) << c.what;
    EXPECT_EQ(c.hasPlane, GeometryData(c.data).SetSubType(GeometrySubtype::Plane)) << c.what;
  }
}

TEST(GeometryData, ComparesWhatAGeometryIs) {
  GeometryData axis = GeometryData::CreateCircle({0, 0, 3}, z, 1);
  // From here on the circle stands for its axis and compares as a line does.
  axis.SetSubType(GeometrySubtype::Axis);
  // Both planes are z = 3, the second written as -z = -3. A cone with half angle 0.5 widens by 2 *
  // tan(0.5) over a height of 2; with radius 1 at both heights the cones are shifted copies. Empty
  // data is not identical even to other empty data.
  const struct {
    const char* what;
    GeometryData a, b;
    bool identical;
  } cases[] = {
      {"planes by another point and sense", GeometryData::CreatePlane({1, 2, 3}, z), GeometryData::CreatePlane(-z, -3),
       true},
      {"cones at another height", GeometryData::CreateCone({}, z, 1, 0.5),
       GeometryData::CreateCone({0, 0, 2}, z, 1 + 2 * std::tan(0.5), 0.5), true},
      {"cones one behind the other", GeometryData::CreateCone({}, z, 1, 0.5),
       GeometryData::CreateCone({0, 0, 2}, z, 1, 0.5), false},
      {"cylinders of other radii", GeometryData::CreateCylinder({}, z, 1), GeometryData::CreateCylinder({}, z, 2),
       false},
      {"a circle's axis and a line", axis, GeometryData::CreateLine({0, 0, 9}, -z), true},
      {"a circle and a line", GeometryData::CreateCircle({}, z, 1), GeometryData::CreateLine({}, z), false},
      {"nothing", GeometryData(), GeometryData(), false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.identical, GeometryData::AreGeometriesIdentical(c.a, c.b)) << c.what;
    // The answer must not depend on which of the two comes first.
    EXPECT_EQ(c.identical, GeometryData::AreGeometriesIdentical(c.b, c.a)) << c.what;
  }
}

TEST(GeometryData, MovesAndMirrors) {
  // At 45 degrees the radius shrinks as fast as the height, so the apex is 2 below the position: z
  // = 5 - 2 = 3. Mirrored in z = 0 it is at -3.
  const GeometryData cone = GeometryData::CreateCone({1, 0, 5}, z, 2, 3.14159265358979323846 / 4);
  Vec apex;
  ASSERT_TRUE(cone.GetConeApex(apex));
  EXPECT_TRUE(ArePositionsCoincident({1, 0, 3}, apex));
  const GeometryData image = cone.Mirror(GeometryData::CreatePlane({}, z));
  ASSERT_TRUE(image.GetConeApex(apex));
  EXPECT_TRUE(ArePositionsCoincident({1, 0, -3}, apex));

  const KernelMatrix up = Xform(Rot(), {0, 0, 1}).ToKernelTransform();
  // The kind of change decides which arguments count: a changed radius adds 0.5 to 2 and ignores
  // the shift, while a move takes the shift, from z = 5 to 6.
  const GeometryData changed = cone.ApplyGeometryChange(GeometryData::RadiusChanged, up, 0.5, 9);
  EXPECT_EQ(2.5, changed.GetRadius());
  EXPECT_EQ(5, changed.GetPosition().z);
  EXPECT_EQ(6, cone.ApplyGeometryChange(GeometryData::Moved, up, 0.5, 9).GetPosition().z);
}

TEST(GeometryData, ReadsTheFacesOfABlock) {
  // The session has to be running before the block is made and must outlast the data read from it.
  const KernelSession session;
  const int block = MakeBlock();
  const KernelTags faces = QORBody::FromTag(block).GetOwnFaces();
  ASSERT_EQ(6u, faces.size());
  int tops = 0;
  for (const int face : faces) {
    const GeometryData data({face, nullptr});
    ASSERT_EQ(QOR::GeometricFindGeometryTypePlane, data.GetType());
    // The oriented normal looks out of the material.
    const Vec middle{50, 30, 10};
    // Seen from the middle of the block, each face lies on the side its normal points to. For the
    // top that is 20 - 10 = 10 along z.
    EXPECT_LT(0, DotProduct(data.GetPosition() - middle, data.GetOrientedNormal()));
    // Counts the faces that lie in the plane z = 20; just the top may match.
    tops += GeometryData::AreGeometriesIdentical(data, GeometryData::CreatePlane({0, 0, 20}, z));
  }
  EXPECT_EQ(1, tops);
  // A body is no single geometry, so its tag is refused.
  EXPECT_FALSE(GeometryData().SetGeometryData({block, nullptr}, GeometrySubtype::Whole));

  GeometryData again({faces[0], nullptr});
  // The data is filled again from its own pair and must still name the same face afterwards.
  EXPECT_TRUE(again.SetGeometryData(again.GetRefDefPair(), GeometrySubtype::Plane)) << "what it holds, anew";
  EXPECT_EQ(faces[0], again.GetRefDefPair().entity);
}

}  // namespace
}  // namespace VOVERAD019
